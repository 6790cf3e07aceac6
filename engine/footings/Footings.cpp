/*
 * Keeps every strip that can be placed in a plan of walls and makes its solid when asked. A change
 * or removal marks the strips near the old and new places as reshaped and drops their solids;
 * getSolid makes them again from the plan, and eachReshaped hands out the marked ids once. The
 * plan must therefore be up to date before a solid is asked for.
 */
#include "engine/footings/Footings.h"
#include "engine/footings/ContFooting.h"
#include "engine/footings/underside.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

// Under the middle of its wall, and as long as that.
static std::optional<WallPlace> placeOf(const ContFooting& e) {
  const VWall* wall = e.document().find<VWall>(e.wallId);
  const ContFootingType* type = e.document().find<ContFootingType>(e.typeId);
  // Written as "not greater than" so that a length that is not a number is refused as well.
  if (!wall || !type || !wall->axis || !(wall->axis->length() > 0)) return {};
  WallPlace place{e.id(), wall->levelId, Stay::of(e), wall->getLine()};
  place.width = type->footingWidth, place.left = wall->getMiddle() + place.width / 2;
  place.top = wall->getFoot(), place.base = place.top - type->thickness;
  // Raises the top to the highest corner of the outline, whose heights count from the base. Asking
  // where each side starts is enough, since the sides form a ring. With the foot at 0, thickness 1
  // and a step of 3, the outline reaches 4 above the base at -1, so the top is 3.
  for (const geo::Curve& c : outlineUnder(*wall, type->thickness))
    place.top = std::max(place.top, place.base + c.from().y), place.isOutlined = true;
  place.free = {!wall->joinsAt(0), !wall->joinsAt(1)}, place.leads = {wall->leadsAt(0), wall->leadsAt(1)};
  place.mirrored = wall->mirrored;
  place.whole = e.id();
  return place;
}

Footings::Footings(const ADocument& document)
    : Overview(classOf<ContFooting>()),
      document_(document),
      plan_([&document](const Stay& a, const Stay& b) { return coexist(document, a, b); }) {
  document.each<ContFooting>([&](const ContFooting& e) { changed(e); });
}

void Footings::concern(const WallPlace& changed) {
  plan_.eachNear(plan_.concernedBy(changed), [&](const WallPlace& place) {
    reshaped_.insert(place.id);
    solids_.erase(place.id);
  });
}
void Footings::changed(const Element& e) {
  const std::optional<WallPlace> place = placeOf(static_cast<const ContFooting&>(e));
  const WallPlace* known = plan_.find(e.id());
  if (!place) return gone(e);
  // An outlined place holds only its top, not the outline: the wall's profile can change while the
  // places compare equal, so such a strip is always renewed.
  if (known && *known == *place && !place->isOutlined) return;
  // The old neighbours come first, because put replaces the place by which they are found.
  if (known) concern(*known);
  plan_.put(*place);
  concern(*place);
}
void Footings::gone(const Element& e) {
  const WallPlace* known = plan_.find(e.id());
  if (!known) return;
  concern(*known);
  plan_.remove(e.id());
}
void Footings::eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const {
  const auto* footing = cast<ContFooting>(&state);
  // Worked out from the state passed in, which need not be the one that the plan holds.
  const std::optional<WallPlace> place = footing ? placeOf(*footing) : std::nullopt;
  if (place)
    plan_.eachNear(plan_.concernedBy(*place), [&](const WallPlace& other) {
      if (other.id != place->id) f(other.id);
    });
}
void Footings::eachReshaped(FunctionRef<void(ElementId)> f) {
  // The set is emptied before the first call, so ids marked while f runs are kept for the next
  // time.
  for (const ElementId id : std::exchange(reshaped_, {})) f(id);
}

geo::SolidPtr Footings::getSolid(const ContFooting& e) {
  const WallPlace* place = plan_.find(e.id());
  if (!place) return nullptr;
  // A null solid is kept as well: a strip that cannot be made is not tried again until concern
  // drops its entry.
  const auto [known, isNew] = solids_.insert({e.id(), nullptr});
  if (isNew) known->second = makeSolid(*place);
  return known->second;
}
geo::SolidPtr Footings::makeSolid(const WallPlace& place) const {
  const auto at = [&](Vec2 p) { return geo::Vec{p.u, p.v, place.base}; };
  WallShape shape{
      place.id, at(place.line.from), at(place.line.to), place.top - place.base, place.left, {{1, place.width}}, {}, {}};
  shape.bend = place.line.bend;
  if (place.isOutlined) {
    const auto& strip = static_cast<const ContFooting&>(*document_.find(place.id));
    if (const VWall* wall = document_.find<VWall>(strip.wallId))
      shape.profile = outlineUnder(*wall, document_.at<ContFootingType>(strip.typeId).thickness);
  }
  shape.free = place.free, shape.leads = place.leads, shape.mirrored = place.mirrored;
  // Only neighbours that are there together with this strip may shape its ends.
  plan_
      .when([&](const Stay& a, const Stay& b) {
        return isThereBeside(document_, a, place.stay) && isThereBeside(document_, b, place.stay);
      })
      .fit(shape);
  // Joints can ask for a shape that cannot be built. Then the strip is made once more without its
  // neighbours, and if that fails too there is no solid.
  try {
    return wallSolid(shape);
  } catch (const geo::GeometryError&) { shape.standAlone(); }
  try {
    return wallSolid(shape);
  } catch (const geo::GeometryError&) { return nullptr; }
}

}  // namespace Vantrel::Engine
