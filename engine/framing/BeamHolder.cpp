/*
 * Keeps the beams of a holder in step with the places its rule asks for. layBeams takes the wanted
 * stretches, lets occupy match beams to places, adds beams where it may and then brings lines,
 * levels and locked properties up to date. What it records in filled tells a place that never had
 * a beam from one that users have emptied, so renumber shifts filled and the beams together. drop
 * instead frees the beams and removes the holder.
 */
#include "engine/framing/BeamHolder.h"
#include <cmath>
#include "engine/document/occupy.h"
#include "engine/document/wholes.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

geo::Curve evenLine(geo::Vec from, geo::Vec to) {
  // A length of 10.0000004 becomes 10, so the end may miss the given point by up to half a
  // millionth.
  const double length = std::round(distance(from, to) * 1e6) / 1e6;
  return geo::Curve::unboundLine(from, unit(to - from)).bound(0, length);
}

std::vector<const HeldBeam*> BeamHolder::getBeams() const { return document().users<&HeldBeam::holderId>(id()); }

ElementId BeamHolder::firstBeamType(const ADocument& document) {
  ElementId first;
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    if (first == ElementId() && e.getCategoryId() == BuiltInCategory::OST_StructuralFraming) first = e.id();
  });
  return first;
}

void BeamHolder::renumber(std::int64_t shift) const {
  const auto move = [&](BeamPlace& p) {
    constexpr std::int64_t kMost = 1'000'000'000;  // some files begin anywhere
    p.line = int(std::clamp(p.line + shift, -kMost, kMost));
  };
  PagedSet<BeamPlace> moved;
  // Place by place into a new set, with the same shift for the beams below: were only one of the
  // two moved, emptied places could fill again.
  for (BeamPlace p : filled) move(p), moved.insert(p);
  document().edit(*this)->filled = moved;
  for (const HeldBeam* b : getBeams()) move(document().edit(*b)->place);
}

static bool isSame(double angle, double other) { return std::abs(std::remainder(angle - other, 2 * geo::kPi)) < 1e-9; }
// Lengths are rounded, and may fall to either side when all of it has gone elsewhere.
static bool isSame(const CurvePtr& known, const geo::Curve& line) {
  constexpr double kUnseen = 2 * geo::kNear;
  return known && known->kind() == line.kind() && near(known->from(), line.from(), kUnseen) &&
         near(known->to(), line.to(), kUnseen) && std::abs(known->length() - line.length()) <= kUnseen;
}

void BeamHolder::layBeams(std::vector<Stretch> stretches) const {
  ADocument& d = document();
  // The lookup below is a binary search, so it needs this order, and it expects the place to be
  // among the stretches.
  std::sort(stretches.begin(), stretches.end(), [](const Stretch& a, const Stretch& b) { return a.place < b.place; });
  const auto at = [&](const BeamPlace& place) -> const Stretch& {
    return *std::lower_bound(stretches.begin(), stretches.end(), place,
                             [](const Stretch& s, const BeamPlace& p) { return s.place < p; });
  };
  std::vector<BeamPlace> wanted;
  PagedSet<BeamPlace> now;
  for (const Stretch& s : stretches) wanted.push_back(s.place);
  occupy(d, getBeams(), &HeldBeam::place, std::move(wanted), [&](const BeamPlace& place) {
    const Stretch& s = at(place);
    const auto* type = d.find<FamilySymbol>(s.typeId);
    if (!type || filled.find(place) != filled.end()) return;  // somebody has taken it away
    const auto made = d.add<HeldBeam>();
    made->holderId = id();
    made->place = place;
    made->typeId = s.typeId;
    made->boundParameters = type->instanceValues;
    made->driver = s.line;
    made->structuralType = StructuralType::Beam;
    made->structUsage = s.usage;
    made->isLocked = s.isLocked;
    made->usualModel = s.usualModel;
    // Only now, as the beam's own flip decides which way the turn counts.
    made->angle = s.angleOf(*made);
    made->levelId = levelId;
    followWhole(*made, *this);
    made->workset = workset;
  });
  for (const HeldBeam* b : getBeams()) {
    const Stretch& s = at(b->place);
    if (!isSame(b->driver, s.line)) d.edit(*b)->driver = s.line;
    if (!(b->levelId == levelId)) d.edit(*b)->levelId = levelId;
    if (!b->isLocked) continue;
    if (!(b->typeId == s.typeId) && d.find(s.typeId)) d.edit(*b)->typeId = s.typeId;
    if (!(b->usualModel == s.usualModel)) d.edit(*b)->usualModel = s.usualModel;
    if (!isSame(b->angle, s.angleOf(*b))) d.edit(*b)->angle = s.angleOf(*b);
  }
  // A place whose type is missing is left out, so it can get its beam once there is a type. Places
  // no longer wanted go too, and may be filled afresh if they return.
  for (const Stretch& s : stretches)
    if (d.find(s.typeId)) now.insert(s.place);
  if (!(now == filled)) d.edit(*this)->filled = now;
}

void BeamHolder::drop() const {
  ADocument& d = document();
  std::vector<ElementId> all{id()};
  if (const Element* group = d.find(groupId))
    for (const ElementId twin : group->getTwins(id()))
      if (!(twin == id())) all.push_back(twin);
  for (const ElementId holder : all) {
    const auto& each = d.at<BeamHolder>(holder);
    for (const HeldBeam* b : each.getBeams()) {
      const auto own = d.edit(*b);
      // Freed before the holders are removed, since holderId makes a beam part of its holder.
      own->holderId = {}, own->place = {}, own->isLocked = false;
      own->groupId = each.groupId;
    }
  }
  d.remove(all);
}

}  // namespace Vantrel::Engine
