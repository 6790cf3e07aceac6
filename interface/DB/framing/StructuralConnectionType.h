// How members are joined at an end: beams and columns name such a type there, and coarse views show its symbol.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {
class StructuralConnectionType;
}
namespace Vantrel::Tarsil::DB::Structure {

class StructuralConnectionType : public ElementType {
public:
  using Engine = Vantrel::Engine::StructuralConnectionType;
  using ElementType::ElementType;
  StructuralConnectionApplyTo get_ApplyTo() const;
  ElementId GetFamilySymbolId() const;
  void SetFamilySymbolId(ElementId familySymbolId);

  static Ref<StructuralConnectionType> Create(const Ref<Document>& doc, StructuralConnectionApplyTo applyTo,
                                              const String& name, ElementId familySymbolId);
  static void GetAllStructuralConnectionTypeIds(const Ref<Document>& cda, std::vector<ElementId>& ids);  // ascending
  static bool ValidFamilySymbolId(const Ref<Document>& doc, StructuralConnectionApplyTo applyTo,
                                  ElementId familySymbolId);
};

}  // namespace Vantrel::Tarsil::DB::Structure
