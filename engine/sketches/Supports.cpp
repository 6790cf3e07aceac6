// What instances stand on, or are fixed to, when they have gone elsewhere without it: a table on the floor that lies
// below it now, a socket to the wall that is there.
#include "engine/sketches/Supports.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/places.h"
#include "engine/families/FamilyInstance.h"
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

Supports::Supports(ADocument& document) : Overview(classOf<FamilyInstance>()), document_(document) {}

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

// On which the instance lies, looking where that does.
std::optional<geo::Reference> Supports::faceUnder(const Element& host, const geo::Trf& instance) {
  constexpr double kAway = 0.05;
  const auto [known, isNew] = uncut_.try_emplace(host.id());
  if (isNew) whileUncut(host, [&, &shape = known->second] { shape = host.getGeometry(); });
  if (!known->second) return {};
  const Vec out = unit(instance.z);
  std::vector<geo::Pick> met;
  addPicks(met, geo::Extract{known->second, {host.id()}}, geo::Ray{instance.origin + out * kAway, -out});
  for (const geo::Pick& pick : met)
    if (std::abs(pick.proximity - kAway) <= geo::kShortCurve && pick.name) return geo::Reference(pick);
  return {};
}

void Supports::findFace(const FamilyInstance& e) {
  const Element* known = document_.find(e.faceOfId);
  const geo::Trf place = e.getTrf();
  const std::vector<const HostObj*> hosts = hostsNear(document_, place.origin, 0, true);
  if (!known || !e.workPlane || isAlone(hosts, e.faceOfId) || faceUnder(*known, place)) return;
  for (const HostObj* host : hosts)
    if (const auto face = faceUnder(*host, place))
      if (const Element* plane = document_.find(SketchPlane::on(document_, *face)))
        return document_.edit(e)->putOn(*plane);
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
  uncut_.clear();
  return {};
}

}  // namespace Vantrel::Engine
