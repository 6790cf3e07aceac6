// What instances stand on, or are fixed to, when they have gone elsewhere without it: a table on the floor that lies
// below it now, a socket to the wall that is there.
#include "engine/sketches/Supports.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/places.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObj.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/ray.h"

namespace Vantrel::Engine {

using geo::Vec;

static geo::Outline around(Vec at, double below) {
  return geo::Outline{at - Vec{0, 0, below}, at}.grown(geo::kShortCurve);
}

// The highest that lies below, on the same storey; null: there is none.
static const HostObj* floorBelow(ADocument& document, Vec at) {
  constexpr double kFinish = 1;  // a floor may lie so far below its level
  const Level* level = findLevelBelow(document, at.z);
  const HostObj* found = nullptr;
  double highest = level ? level->elevation - kFinish : -HUGE_VAL;
  const double farthest = level ? std::max(at.z - highest, 0.0) : 2 * kFinish;
  document.overview<Places>().eachNear<HostObj>(around(at, farthest), [&](const HostObj& floor) {
    const std::optional<geo::Frame> top = floor.getCurve() ? std::nullopt : floor.getSideAt(geo::toXYZ(at), true);
    if (!top) return;
    const double height = at.z - top->height(at) / top->z().z;
    if (height > at.z + geo::kShortCurve || height < highest) return;
    highest = height;
    found = &floor;
  });
  return found;
}

// The face that looks where the instance does, and on which it lies.
static std::optional<geo::Reference> faceUnder(const Element& e, const geo::Trf& instance) {
  constexpr double kAway = 0.05;
  std::vector<geo::Pick> met;
  whileUncut(e, [&] {
    const geo::Extract shape{e.getGeometry(), {e.id()}};
    if (shape.rep) addPicks(met, shape, geo::Ray{instance.origin + unit(instance.z) * kAway, -unit(instance.z)});
  });
  for (const geo::Pick& pick : met)
    if (std::abs(pick.proximity - kAway) <= geo::kShortCurve && pick.name) return geo::Reference(pick);
  return {};
}

Supports::Supports(ADocument& document) : Overview(classOf<FamilyInstance>()), document_(document) {}

void Supports::findFloor(const FamilyInstance& e) {
  const HostObj* floor = floorBelow(document_, geo::toVec(e.position));
  const ElementId now = floor ? floor->id() : ElementId();
  if (now != e.floorId) document_.edit(e)->floorId = now;
}

void Supports::findFace(const FamilyInstance& e) {
  const Element* known = document_.find(e.faceOfId);
  const geo::Trf place = e.getTrf();
  if (!known || !e.workPlane || faceUnder(*known, place)) return;
  std::optional<geo::Reference> face;
  document_.overview<Places>().eachNear<HostObj>(around(place.origin, 0), [&](const HostObj& host) {
    if (!face) face = faceUnder(host, place);
  });
  if (!face) return;
  if (const Element* plane = document_.find(SketchPlane::on(document_, *face))) document_.edit(e)->putOn(*plane);
}

void Supports::changed(const Element& e) {
  const auto& instance = static_cast<const FamilyInstance&>(e);
  if (document_.isModifiable() && (instance.floorId != ElementId() || instance.faceOfId != ElementId()))
    changed_.push_back(e.id());
}

std::vector<ElementId> Supports::hold(bool) {
  for (const ElementId id : std::exchange(changed_, {}))
    if (const auto* e = document_.isModifiable() ? document_.find<FamilyInstance>(id) : nullptr) {
      if (e->floorId != ElementId()) findFloor(*e);
      else if (e->faceOfId != ElementId()) findFace(*e);
    }
  return {};
}

}  // namespace Vantrel::Engine
