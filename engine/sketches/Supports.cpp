// What instances stand on, or are fixed to, when they have gone elsewhere without it: a table on the floor that lies
// below it now, a socket to the wall that is there.
#include "engine/sketches/Supports.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/places.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/planes.h"
#include "engine/hosts/HostObj.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"
#include "engine/solids/ray.h"

namespace Vantrel::Engine {

using geo::Vec;

static std::vector<const HostObj*> hostsNear(ADocument& document, Vec at, double below, bool areUpright) {
  std::vector<const HostObj*> all;
  document.overview<Places>().eachNear<HostObj>(geo::Outline{at - Vec{0, 0, below}, at}.grown(geo::kShortCurve),
                                                [&](const HostObj& host) {
                                                  if (areUpright || !host.getCurve()) all.push_back(&host);
                                                });
  return all;
}
// Then nobody needs to look at shapes: thousands of tables go with their house.
static bool isAlone(const std::vector<const HostObj*>& hosts, ElementId known) {
  return hosts.size() == 1 && hosts[0]->id() == known;
}

Supports::Supports(ADocument& document) : Holder(Turn::Supports, classOf<FamilyInstance>()), document_(document) {}

bool Supports::hasGone(const FamilyInstance& e) {
  Vec at = e.getTrf().origin;
  const Element* plane = e.workPlane ? document_.find(e.workPlane->planeId) : nullptr;
  if (const std::optional<geo::Frame> frame = plane ? plane->getPlane() : std::nullopt)
    at = {frame->in(at).u, frame->in(at).v, frame->height(at)};
  const auto [known, isNew] = places_.try_emplace(e.id().get_IntegerValue(), at);
  return isNew || !near(std::exchange(known->second, at), at);
}

// The highest that lies below, on the same storey.
void Supports::findFloor(const FamilyInstance& e) {
  constexpr double kFinish = 1;  // a floor may lie so far below its level
  const Vec at = geo::toVec(e.position);
  const Level* level = findLevelBelow(document_, at.z);
  double highest = level ? std::min(level->elevation, at.z) - kFinish : at.z - kFinish;
  const std::vector<const HostObj*> floors = hostsNear(document_, at, at.z - highest, false);
  if (isAlone(floors, e.floorId)) return;
  ElementId found;
  for (const HostObj* floor : floors) {
    const std::optional<geo::Frame> top = floor->getSideAt(e.position, true);
    const double height = top ? at.z - top->height(at) / top->z().z : -HUGE_VAL;
    if (height > at.z + geo::kShortCurve || height < highest) continue;
    highest = height;
    found = floor->id();
  }
  if (found != e.floorId) document_.edit(e)->floorId = found;
}

// A footing goes with the column under which it is now.
void Supports::findColumn(const FamilyInstance& e) {
  const auto boxOf = [](const Element& of) { return geo::Outline(of.getExtent()).grown(geo::kShortCurve); };
  const geo::Outline own = boxOf(e);
  if (boxOf(document_.at<FamilyInstance>(e.floorId)).intersects(own)) return;
  ElementId found;
  document_.overview<Places>().eachNear<FamilyInstance>(own, [&](const FamilyInstance& other) {
    if (other.structuralType == StructuralType::Column && boxOf(other).intersects(own)) found = other.id();
  });
  document_.edit(e)->floorId = found;
}

const geo::RepPtr& Supports::uncutShapeOf(const Element& host) {
  const auto [known, isNew] = uncut_.try_emplace(host.id());
  if (isNew) whileUncut(host, [&, &shape = known->second] { shape = host.getGeometry(); });
  return known->second;
}

// On which the instance lies, looking out of the plane on which it was put: what is drawn for walls stands upright in
// that.
std::optional<geo::Reference> Supports::faceUnder(const Element& host, geo::Vec at, geo::Vec out) {
  constexpr double kAway = 0.05;
  const geo::RepPtr& shape = uncutShapeOf(host);
  if (!shape) return {};
  std::vector<geo::Pick> met;
  addPicks(met, geo::Extract{shape, {host.id()}}, geo::Ray{at + out * kAway, -out});
  for (const geo::Pick& pick : met)
    if (std::abs(pick.proximity - kAway) <= geo::kShortCurve && pick.name) return geo::Reference(pick);
  return {};
}

void Supports::findFace(const FamilyInstance& e) {
  const Element *known = document_.find(e.faceOfId), *on = e.workPlane ? document_.find(e.workPlane->planeId) : nullptr;
  const std::optional<geo::Frame> plane = on ? on->getPlane() : std::nullopt;
  const Vec at = e.getTrf().origin;
  const std::vector<const HostObj*> hosts = hostsNear(document_, at, 0, true);
  if (!known || !plane || isAlone(hosts, e.faceOfId) || faceUnder(*known, at, plane->z())) return;
  // A wall that another one in the same place leaves no volume keeps what hangs on it. Else that would go to the other.
  if (const geo::RepPtr& shape = uncutShapeOf(*known); !shape || volumeOf(*shape) <= 0) return;
  for (const HostObj* host : hosts)
    if (const auto face = faceUnder(*host, at, plane->z()))
      if (const Element* plane = document_.find(SketchPlane::on(document_, *face)))
        return document_.edit(e)->putOn(*plane);
}

// Over or under it, where that looks the same way.
void Supports::findOtherFace(const FamilyInstance& e) {
  const HostObj* host = document_.find<HostObj>(e.faceOfId);
  const geo::RepPtr shape = host && !host->getCurve() ? uncutShapeOf(*host) : nullptr;
  if (!shape || !e.workPlane) return;
  const geo::Frame before{geo::toVec(e.workPlane->origin), geo::toVec(e.workPlane->x), geo::toVec(e.workPlane->y)};
  const geo::Outline box(host->getExtent());
  if (std::abs(before.z().z) <= geo::kNear || !(box.min.z < box.max.z)) return;
  const bool isAbove = before.z().z > 0;
  const Vec at = e.getTrf().origin, out{0, 0, isAbove ? 1.0 : -1.0};
  std::vector<geo::Pick> met;
  addPicks(met, geo::Extract{shape, {host->id()}},
           geo::Ray{{at.x, at.y, isAbove ? box.max.z + 1 : box.min.z - 1}, -out});
  const geo::Pick* nearest = nullptr;
  for (const geo::Pick& pick : met)
    if (pick.name && (!nearest || pick.proximity < nearest->proximity)) nearest = &pick;
  const Element* plane = nearest ? document_.find(SketchPlane::on(document_, geo::Reference(*nearest))) : nullptr;
  if (!plane) return;
  const geo::Frame turned = geo::laidOn(*plane->getPlane(), before);  // so it is not turned in its new plane
  document_.edit(e)->workPlane = WorkPlane{plane->id(), geo::toXYZ(turned.origin), geo::toXYZ(turned.x),
                                           geo::toXYZ(turned.y), e.workPlane->at};
}

void Supports::loseFace(const Element& plane) {
  document_.elements().eachUser(plane.id(), classOf<FamilyInstance>(),
                                [&](const Element& user, const Field&) { withoutFace_.push_back(user.id()); });
}

void Supports::changed(const Element& e) {
  const auto& instance = static_cast<const FamilyInstance&>(e);
  if (document_.isModifiable() && (instance.floorId != ElementId() || instance.faceOfId != ElementId()))
    changed_.push_back(e.id());
}

std::vector<ElementId> Supports::hold(bool) {
  for (const ElementId id : std::exchange(changed_, {}))
    if (const auto* e = document_.isModifiable() ? document_.find<FamilyInstance>(id) : nullptr; e && hasGone(*e)) {
      if (document_.find<FamilyInstance>(e->floorId)) findColumn(*e);
      else if (e->floorId != ElementId()) findFloor(*e);
      else if (e->faceOfId != ElementId()) findFace(*e);
    }
  for (const ElementId id : std::exchange(withoutFace_, {}))
    if (const auto* e = document_.isModifiable() ? document_.find<FamilyInstance>(id) : nullptr) findOtherFace(*e);
  uncut_.clear();
  return {};
}

}  // namespace Vantrel::Engine
