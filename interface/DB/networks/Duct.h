// Ducts, stiff and flexible, and their types.
#pragma once
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Engine {
// Declared by name alone, which is enough for the aliases below. Code that looks into an engine
// class has to include that class's own header.
class AbsDuctType;
class AbsFlexDuctType;
class QynDuctCurve;
class QynFlexDuctCurve;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class DuctType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::AbsDuctType;
  using MEPCurveType::MEPCurveType;
};
class FlexDuctType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::AbsFlexDuctType;
  using MEPCurveType::MEPCurveType;
};

// Engine names the class behind this one, as in the other classes here.
class Duct : public MEPCurve {
public:
  using Engine = Vantrel::Engine::QynDuctCurve;
  using MEPCurve::MEPCurve;
  Ref<Mechanical::DuctType> get_DuctType() const;
  // A type that does not fit is refused with a message that speaks of this duct; FlexDuct has a
  // message of its own.
  void set_DuctType(const Ref<Mechanical::DuctType>& value);
  // A placeholder is a sketch of a duct: see MechanicalUtils
  bool get_IsPlaceholder() const;
  // The type and the level are given as ids; IsDuctTypeId and IsLevelId let a caller ask about
  // them beforehand.
  static Ref<Duct> CreatePlaceholder(const Ref<Document>& document, ElementId ductTypeId, ElementId levelId,
                                     const XYZ& firstPoint, const XYZ& secondPoint);
  static bool IsDuctTypeId(const Ref<Document>& document, ElementId ductTypeId);
  static bool IsLevelId(const Ref<Document>& document, ElementId levelId);
};

class FlexDuct : public MEPCurve {
public:
  using Engine = Vantrel::Engine::QynFlexDuctCurve;
  using MEPCurve::MEPCurve;
  Ref<Mechanical::FlexDuctType> get_FlexDuctType() const;
  void set_FlexDuctType(const Ref<Mechanical::FlexDuctType>& value);
  std::vector<XYZ> get_Points() const;  // through which it runs smoothly
  void set_Points(const std::vector<XYZ>& points);
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
