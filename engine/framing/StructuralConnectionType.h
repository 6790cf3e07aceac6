// How members are joined at an end: a type that names the symbol which stands for it in coarse views.
#pragma once
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::StructuralConnectionApplyTo;

class StructuralConnectionType : public ElementClass<StructuralConnectionType, ElementType> {
public:
  FIELD(StructuralConnectionApplyTo, applyTo, {}, BuiltInParameter::STRUCT_CONNECTION_APPLY_TO);
  FIELD(ElementId, familySymbolId, {}, Link::DiesWith);
  // On paper: so far before what it meets the line of a member ends that has the connection there.
  FIELD(double, cutback, 1.0 / 96, {BuiltInParameter::STRUCT_CONNECTION_CUTBACK, Limit::Offset});

  static ElementId create(ADocument& document, StructuralConnectionApplyTo applyTo, const std::string& name,
                          ElementId familySymbolId);
  static bool validFamilySymbolId(const ADocument& document, StructuralConnectionApplyTo applyTo, ElementId id);
  Err setFamilySymbolId(ElementId id);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructConnectionSymbols; }
  bool isParameterModifiable(ElementId id) const override {
    return !(id == BuiltInParameter::STRUCT_CONNECTION_APPLY_TO) && Parent::isParameterModifiable(id);
  }
  static void properties(Properties<StructuralConnectionType>& p);
};

}  // namespace Vantrel::Engine
