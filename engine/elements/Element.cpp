/*
 * Supplies what an element does unless its class overrides it: quantities, extent, what dimensions
 * measure, moving and the curve that it follows. Most of it is worked out from the field
 * descriptions in the runtime class, above all from places and curve(), so a class gets this
 * behaviour by how it declares its fields. Several defaults build on others: getWorksetKind asks
 * canBeMoved, and isParameterModifiable asks getWorksetKind.
 */
#include "engine/elements/Element.h"
#include "engine/elements/Joint.h"
#include "engine/elements/shapes.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

// Keeps the list sorted by material with one entry for each, inserting where lower_bound points.
// An insertion may move the entries, so use the reference before the next call.
static MaterialQuantity& quantityOf(std::vector<MaterialQuantity>& all, ElementId material) {
  const auto before = [](const MaterialQuantity& q, ElementId id) { return q.materialId < id; };
  const auto at = std::lower_bound(all.begin(), all.end(), material, before);
  return at != all.end() && at->materialId == material ? *at : *all.insert(at, {material});
}

// Volume goes to the material of the piece, area to the material that each face shows. If a solid
// of material 5 shows 9 on one face, 9 gets that area and no volume.
void addQuantities(std::vector<MaterialQuantity>& all, const geo::Node& piece) {
  const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape);
  if (!solid) return;
  if (!(piece.material == ElementId())) quantityOf(all, piece.material).volume += (*solid)->mass().volume;
  for (int face = 0; face < (*solid)->faces(); ++face)
    if (const ElementId shown = piece.materialOf((*solid)->origin(face)); !(shown == ElementId()))
      quantityOf(all, shown).area += (*solid)->area(face);
}

bool Element::isNamedAmong(const Element& other) const {
  return &getRuntimeClass() == &other.getRuntimeClass() && getCategoryId() == other.getCategoryId();
}

std::vector<MaterialQuantity> Element::getMaterialQuantities() const {
  std::vector<MaterialQuantity> all;
  if (const geo::RepPtr shape = shapeNow(*this))
    eachPiece(*shape, geo::kAllThere, [&](const geo::Node& piece, const geo::Trf&) { addQuantities(all, piece); });
  return all;
}

geo::RepPtr Element::getShapeIn(const DBView&) const { return getGeometry(); }
std::vector<geo::Reference> Element::getNoted() const { return {}; }
std::optional<geo::Frame> Element::getSideAt(const XYZ&, bool) const { return {}; }

geo::Extent Element::getExtent() const {
  geo::Extent around;
  around.lasts = tryToDraw(*this, [&] {  // it may have a shape again without a word
    if (const geo::RepPtr shape = getGeometry()) around.add(*shape);
  });
  return around;
}

// For the whole element the first of these that exists decides: its plane, its curve, its place.
// On a curve, a negative end means all of it, 0 its start and any other its finish.
geo::Feature Element::getFeature(const geo::Reference& part) const {
  if (part.name) {
    const auto found = geo::locate(getGeometry(), part);
    return found ? featureOf(*found, part) : geo::Feature();
  }
  if (const auto plane = getPlane()) return {*plane};
  if (const CurvePtr& curve = getCurve())
    return part.end < 0 ? featureOf(*curve) : geo::Feature{part.end ? curve->to() : curve->from()};
  // Checking the type as well as the trait is what makes the cast to XYZ valid.
  for (const Field& f : getRuntimeClass().places)
    if (f.traits.placed == Placed::Point && f.type == &fieldType<XYZ>())
      return {geo::toVec(*static_cast<const XYZ*>(f.of(*this)))};
  return {};
}

bool Element::canBeMoved() const { return !getRuntimeClass().places.empty(); }

bool Element::isParameterModifiable(ElementId id) const {
  using enum Tarsil::DB::WorksetKind;
  if (id == BuiltInParameter::PHASE_CREATED || id == BuiltInParameter::PHASE_DEMOLISHED)
    return &getWhole() == this;  // a part stands as long as its whole
  if (!(id == BuiltInParameter::ELEM_PARTITION_PARAM)) return true;
  // A new element has workset -1 and so refuses the change until it has been given one.
  return workset >= 0 && getWorksetKind() == UserWorkset;  // a user can sort it into another workset
}

// The order matters: an element with an owner view is ViewWorkset even if it can be moved.
Tarsil::DB::WorksetKind Element::getWorksetKind() const {
  using enum Tarsil::DB::WorksetKind;
  if (getRuntimeClass().internal) return OtherWorkset;
  if (!(ownerViewId == ElementId())) return ViewWorkset;
  return canBeMoved() ? UserWorkset : StandardWorkset;
}

void Element::transform(const geo::Trf& by) {
  for (const Field& f : getRuntimeClass().places) f.type->carry(f.of(*this), by, f.traits.placed);
}

std::optional<geo::Frame> Element::getPlane() const { return {}; }

// --- the curve that it follows

const CurvePtr& Element::getCurve() const {
  // The result is a reference, so the empty curve has to outlive the call.
  static const CurvePtr none;
  const Field* curve = getRuntimeClass().curve();
  return curve ? *static_cast<const CurvePtr*>(curve->of(*this)) : none;
}
bool Element::allowsCurve(const geo::Curve& curve) const {
  return getCurve() && curve.isBound() && curve.length() >= geo::kShortCurve;
}
// Needs a class with a curve field, since curve() is dereferenced unasked; the default allowsCurve
// refuses all others.
void Element::setCurve(const geo::Curve& curve) {
  *static_cast<CurvePtr*>(getRuntimeClass().curve()->of(*this)) = curve;
}

Joint Element::getJoint(int) const { return {}; }
std::vector<CurveEnd> Element::getEndsBetween() const { return {}; }
bool Element::setJoinType(int, JoinType) const { return false; }

}  // namespace Vantrel::Engine
