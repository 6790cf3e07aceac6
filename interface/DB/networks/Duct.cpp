/*
 * Reads and sets the types of stiff and flexible ducts and the points of flexible ones, and makes
 * placeholders. The members hand their work to shared helpers, giving them the engine's class or
 * member to use and, for setters, the message of a refusal. The static functions run inside call,
 * which also gets their arguments through ARG.
 */
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/runs.h"

namespace Vantrel::Tarsil::DB::Mechanical {

Ref<Mechanical::DuctType> Duct::get_DuctType() const { return ref<Mechanical::DuctType, &eng::Element::typeId>(this); }
void Duct::set_DuctType(const Ref<Mechanical::DuctType>& value) {
  setType(this, ARG(value), "Duct type is not valid for this duct.");
}
bool Duct::get_IsPlaceholder() const { return get<&eng::QynDuctCurve::isPlaceholder>(this); }
Ref<Duct> Duct::CreatePlaceholder(const Ref<Document>& document, ElementId ductTypeId, ElementId levelId,
                                  const XYZ& firstPoint, const XYZ& secondPoint) {
  // The lambda ignores what call hands it and uses the captured arguments, which are the same
  // ones.
  return call(
      [&](const auto&...) {
        return newPlaceholder<Duct, Mechanical::DuctType>(document, "ductTypeId", ductTypeId, levelId, firstPoint,
                                                          secondPoint);
      },
      ARG(document), ARG(ductTypeId), ARG(levelId), ARG(firstPoint), ARG(secondPoint));
}
bool Duct::IsDuctTypeId(const Ref<Document>& document, ElementId ductTypeId) {
  // Asks what kind of element the id leads to in this document, here an AbsDuctType of the engine.
  return call([&](const auto&...) { return isOf<eng::AbsDuctType>(document, ductTypeId); }, ARG(document),
              ARG(ductTypeId));
}
bool Duct::IsLevelId(const Ref<Document>& document, ElementId levelId) {
  return call([&](const auto&...) { return isOf<eng::Level>(document, levelId); }, ARG(document), ARG(levelId));
}

Ref<Mechanical::FlexDuctType> FlexDuct::get_FlexDuctType() const {
  return ref<Mechanical::FlexDuctType, &eng::Element::typeId>(this);
}
void FlexDuct::set_FlexDuctType(const Ref<Mechanical::FlexDuctType>& value) {
  setType(this, ARG(value), "Flex duct type is not valid for this flex duct.");
}
std::vector<XYZ> FlexDuct::get_Points() const { return pointsOf(this); }
void FlexDuct::set_Points(const std::vector<XYZ>& points) { setPoints(this, points); }

}  // namespace Vantrel::Tarsil::DB::Mechanical
