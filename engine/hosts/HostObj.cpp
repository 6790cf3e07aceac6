/*
 * Answers for hosts what stands in them, which faces they have on a side and how much of each
 * material, and keeps their inserts in place when the host changes. An insert stores its distance
 * along the host's curve, so it follows a plain move by itself. When the curve is drawn anew,
 * setCurve works out a new distance from the old curve, the new one and where the insert stood.
 * Subclasses refine the answers by overriding what faces, layers and points mean to them.
 */
#include "engine/hosts/HostObj.h"
#include <map>
#include "engine/cuts/SolidCut.h"
#include "engine/document/ADocument.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/HostLine.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

std::vector<ElementId> HostObj::findInserts(bool openings) const {
  std::vector<ElementId> found;
  for (const Insert* i : document().users<&Insert::hostId>(id()))
    if (openings || !i->isOpening()) found.push_back(i->id());
  return found;
}

// Here only the host itself is considered, and only if its curve passes within kShortCurve of the
// point.
const HostObj* HostObj::hostAt(const geo::Vec& at, const Insert&) const {
  return getCurve() && getCurve()->closest(at).distance < geo::kShortCurve ? this : nullptr;
}

double HostObj::getFoot() const { return getCurve() ? getCurve()->from().z : 0; }

std::vector<int> HostObj::getLayerIds() const {
  std::vector<int> ids;
  if (const auto* type = document().find<HostObjAttr>(typeId))
    for (const Layer& l : type->layers)
      if (l.width > 0) ids.push_back(l.id);
  return ids;
}

geo::Role HostObj::getOuterRole() const { return geo::Role::front; }
double HostObj::getOuterArea(const geo::Solid& solid) const {
  double area = 0;
  // Only faces without a source count, that is, those that name no other element as their origin.
  for (int face = 0; face < solid.faces(); ++face)
    if (solid.origin(face).role == getOuterRole() && solid.origin(face).source == ElementId()) area += solid.area(face);
  return area;
}

std::vector<MaterialQuantity> HostObj::getMaterialQuantities() const {
  const auto* type = document().find<HostObjAttr>(typeId);
  if (!type || type->layers.empty()) return Parent::getMaterialQuantities();
  std::map<ElementId, MaterialQuantity> all;
  for (const Layer& l : type->layers) {
    const geo::SolidPtr layer = document().find(l.materialId) && l.width > 0 ? getLayerSolid(l.id) : nullptr;
    const geo::SolidPtr solid = solidLessCuts(*this, layer);
    if (!solid) continue;
    // Layers of one material share an entry: two of area 100 each give 200, as each is seen for
    // itself. The list comes out in the order of the material ids.
    MaterialQuantity& q = all[l.materialId];
    q.materialId = l.materialId;
    q.area += getOuterArea(*solid);
    q.volume += solid->mass().volume;
  }
  std::vector<MaterialQuantity> list;
  for (const auto& [id, quantity] : all) list.push_back(quantity);
  return list;
}

// The host goes first, so that the inserts find it where it now stands.
void HostObj::transform(const geo::Trf& by) {
  Parent::transform(by);
  takeInsertsAlong(by);
}
void HostObj::takeInsertsAlong(const geo::Trf& by) {
  // Other inserts need no edit, as their distance along the curve still holds. A mirrored host
  // changes them all; one that is raised or lowered, only those that count from a level.
  for (const Insert* insert : document().users<&Insert::hostId>(id()))
    if (by.mirrors() || (insert->countsFromLevel && by.origin.z != 0)) document().edit(*insert)->goWithHost(by);
}

static bool isEndKept(const geo::Curve& now, const geo::Curve& before) {
  return near(now.from(), before.from()) || near(now.to(), before.to());
}
// When one end of a wall goes aside, what stands in it turns with it, and so comes back with it. Else it stays.
static geo::Vec placeOn(const geo::Curve& now, const geo::Curve& before, const geo::Vec& at) {
  const auto isLine = [](const geo::Curve& c) { return c.kind() == geo::Curve::Kind::line; };
  // With both ends moved, or with a curve involved, there is no turn to follow, and the point is
  // returned as it was.
  if (!isEndKept(now, before) || !isLine(now) || !isLine(before)) return at;
  const auto way = HostLine{before.from(), before.to()}.wayTo({now.from(), now.to()}, at);
  return way ? way->point(at) : at;
}
// Between the same ends. What stands in it keeps its share of the length, and so comes back with it, too.
static bool isBent(const geo::Curve& now, const geo::Curve& before) {
  const bool isStraight = now.kind() == geo::Curve::Kind::line && before.kind() == geo::Curve::Kind::line;
  return !isStraight && near(now.from(), before.from()) && near(now.to(), before.to());
}
void HostObj::setCurve(const geo::Curve& curve) {
  // Fetched before the parent replaces it: all that follows compares the new curve with this one.
  // The host must have a curve already.
  const CurvePtr before = getCurve();
  Parent::setCurve(curve);
  // The ratio of the lengths, or 0 when the curve was not bent between its ends.
  const double longer = isBent(curve, *before) ? curve.length() / before->length() : 0;
  for (const Insert* insert : document().users<&Insert::hostId>(id())) {
    const geo::Curve::Jet was = before->at(before->parameterAt(insert->along));
    const double there = curve.closest(placeOn(curve, *before, was.point)).parameter, half = insert->getWayToMiddle();
    // When bent, the middle of the insert keeps its share. From length 10 to 12, along 4 with half
    // 1: the middle goes from 5 to 6, so along becomes 5. Otherwise the length up to the nearest
    // point on the new curve counts.
    const double along = longer ? (insert->along + half) * longer - half : curve.length(curve.start(), there);
    // Differences within kNear leave the insert unedited.
    if (std::abs(along - insert->along) > geo::kNear) document().edit(*insert)->along = along;
    // A host drawn from its other end runs the other way at this place, which the negative product
    // shows. With an end kept it has merely swung round, and the insert turns along.
    if (!isEndKept(curve, *before) && dot(curve.at(there).d1, was.d1) < 0) document().edit(*insert)->turnRound();
  }
}

std::vector<geo::Reference> HostObj::getFaces(Side side) const {
  std::vector<geo::Reference> found;
  const geo::RepPtr rep = getGeometry();
  // Without a geometry there is nothing to go through, and the list stays empty. Nodes that are
  // not solids are passed over, and so are faces that cannot be named.
  for (const geo::Node& n : rep ? rep->nodes : std::vector<geo::Node>()) {
    const auto* solid = std::get_if<geo::SolidPtr>(&n.shape);
    for (int face = 0; solid && face < (*solid)->faces(); ++face)
      if ((*solid)->origin(face).source == ElementId() && liesOn(side, **solid, face))
        if (auto name = nameOfFace(**solid, face)) found.push_back({{id()}, std::move(name)});
  }
  return found;
}

bool HostObj::liesOn(Side side, const geo::Solid& solid, int face) const {
  if (side == Side::Interior || side == Side::Exterior) return false;
  const geo::Surface surface = solid.surface(face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  // Only flat faces count. Those within 0.01 of upright belong neither to the top nor to the
  // bottom.
  return plane && (side == Side::Top ? plane->frame.z().z > 0.01 : plane->frame.z().z < -0.01);
}

}  // namespace Vantrel::Engine
