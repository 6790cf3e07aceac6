/*
 * Posts the warnings about laid areas and paths: too many bars, none at all, a host too thin for
 * its layers, and areas that collide. The checks read what getBars and getGround give and change
 * no region. Two areas collide when they lie on the same face, share a layer that is on in both,
 * and enclose common ground; the cheap comparisons come before the drawing of both outlines.
 */
#include "engine/document/FailureMessage.h"
#include "engine/reinforcement/HeldBars.h"
#include "engine/reinforcement/Region.h"
#include "engine/sketches/Sketch.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using Failures = BuiltInFailures::RebarSystemFailures;

std::span<const Check> ReinforcementRegion::getChecks() const {
  // Static, because the span that is returned points into it.
  static constexpr Check all[]{HeldBars::checkRegions};
  return all;
}

// What both enclose, on the face of one of them.
static bool overlap(const AreaReinforcement& a, const AreaReinforcement& b) {
  const std::optional<geo::Frame> plane = a.getPlane();
  if (!plane) return false;
  geo::Arrangement drawing;
  const auto add = [&](const AreaReinforcement& area, geo::Arrangement::Shape as) {
    const SketchPlan plan = Sketch::of(area).getPlan();
    for (geo::Region r : plan.regions) {
      geo::eachRing(r, [&](geo::Ring& ring) {
        // The sketches may have different planes, so corners go out to space and back into the
        // plane of a.
        for (geo::Side& s : ring) s.at = plane->in(plan.plane.at(s.at));
      });
      // A plane that faces the other way turns the outline over, which shows as a negative area.
      // Holes are reversed along with it, so they still run against their outline.
      if (geo::area(r.outer) < 0) geo::eachRing(r, [](geo::Ring& ring) { std::reverse(ring.begin(), ring.end()); });
      drawing.add(r, as);
    }
  };
  add(a, geo::Arrangement::first);
  add(b, geo::Arrangement::second);
  return !drawing.regions([](int inA, int inB) { return inA > 0 && inB > 0; }).empty();
}

static bool shareLayers(const AreaReinforcement& a, const AreaReinforcement& b) {
  if (!(a.face == b.face)) return false;
  // Layers are compared by number: one area with just layer 0 and another with just layer 1 may
  // lie over each other.
  for (int i = 0; i < AreaReinforcement::kLayers; ++i)
    if (a.getLayer(i).isOn && b.getLayer(i).isOn) return true;
  return false;
}

void AreaReinforcement::warn() const {
  ADocument& in = document();
  const auto post = [&](const FailureDefinitionId& what) {
    in.postFailure(FailureMessage(what).setFailingElement(id()));
  };
  const LaidBars& bars = getBars();
  const std::optional<Ground> ground = getGround();
  // At most one of these is posted. Too many bars comes first, because it may itself be why there
  // are no rows.
  if (bars.isTooMany)
    post(rule == RebarLayoutRule::FixedNumber ? Failures::BarsTooCloseNumber : Failures::BarsTooCloseSpacing);
  else if (ground && ground->area.empty()) post(Failures::AreaReinforcementOutSideOfHost);
  else if (bars.rows.empty()) post(Failures::CannotPlaceAreaReinforcementWarn);
  if (ground && ground->thickness > 0 && isTooThin(*ground))
    post(cast<VWall>(in.find(hostId)) ? Failures::ThinHostWall : Failures::ThinHostFloor);
  for (const ReinforcementRegion* other : in.users<&ReinforcementRegion::hostId>(hostId))
    if (const auto* area = cast<AreaReinforcement>(other);
        area && area != this && shareLayers(*this, *area) && overlap(*this, *area))
      in.postFailure(FailureMessage(Failures::AreaReinforcementsCollision).setFailingElements({id(), area->id()}));
}

// The layers at both sides reach into each other.
bool AreaReinforcement::isTooThin(const Ground& ground) const {
  // Adds up what both sides need: depths of 0.03 each and four layers of 0.02 make 0.14, too much
  // for a thickness of 0.12. At exactly 0.14 they still fit.
  double depth = ground.depths[0] + offset + ground.depths[1] + oppositeOffset;
  for (int i = 0; i < kLayers; ++i)
    if (const auto* type = document().find<RebarBarType>(getLayer(i).barTypeId); type && getLayer(i).isOn)
      depth += type->barDiameter;
  return depth > ground.thickness + geo::kNear;
}

void PathReinforcement::warn() const {
  // Without rows but with too many bars, the spacing is named as the cause.
  const LaidBars& bars = getBars();
  if (bars.isTooMany || bars.rows.empty())
    document().postFailure(
        FailureMessage(bars.isTooMany ? Failures::BarsTooCloseSpacing : Failures::CannotPlacePathReinforcementWarn)
            .setFailingElement(id()));
}

}  // namespace Vantrel::Engine
