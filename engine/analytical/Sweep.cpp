/*
 * Reduces a straight framing member to a profile swept along its line. The member must consist of
 * one solid with a single flat cap at each end of its own axis; the caps are compared only by area
 * and number of edges. The first cap's border is placed in the model and shifted to the start of
 * the line, and the distances from the line's ends to the caps become the set-backs. A condition
 * that is not met gives an empty result.
 */
#include "engine/analytical/Sweep.h"
#include "engine/analytical/Bone.h"
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// The flat face that closes the solid there, square to the direction. -1: there is no single one.
static int capOf(const geo::Solid& solid, Vec out) {
  int found = -1;
  for (int f = 0; f < solid.faces(); ++f) {
    const geo::Surface surface = solid.surface(f);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane || dot(plane->frame.z(), out) < 1 - 1e-6) continue;
    // Two flat faces that look the same way, as at a notched end, leave no single cap.
    if (found >= 0) return -1;
    found = f;
  }
  return found;
}
static std::vector<Curve> borderOf(const geo::Solid& solid, int face) {
  std::vector<Curve> all;
  for (const int half : solid.loops(face))
    for (const int h : solid.loop(half)) all.push_back(solid.curveAlong(h));
  return all;
}

std::optional<AnalyticalSweep> sweepOf(const FamilyInstance& member) {
  const std::optional<Bone> bone = boneOf(member);
  const geo::RepPtr rep = bone && isFraming(bone->kind) ? member.getRep() : nullptr;
  if (!rep || bone->line.kind() != Curve::Kind::line) return {};
  const std::vector<geo::SolidPtr> solids = solidsOf(*rep);
  if (solids.size() != 1) return {};
  const geo::Solid* solid = solids[0].get();
  const bool isColumn = bone->kind == BoneKind::Column;
  const Vec along = isColumn ? Vec{0, 0, 1} : Vec{1, 0, 0};
  const int first = capOf(*solid, -along), last = capOf(*solid, along);
  if (first < 0 || last < 0 || std::abs(solid->area(first) - solid->area(last)) > 1e-6) return {};
  const std::vector<Curve> border = borderOf(*solid, first);
  if (border.empty() || border.size() != borderOf(*solid, last).size()) return {};
  const geo::Trf placed = member.getTrf();
  // A cap is square to the line, so one corner gives its place. On a line of 20 with caps at 0.5
  // and 19 the set-backs become 0.5 and 1; a cap beyond the line's end makes its set-back
  // negative.
  const auto alongLine = [&](int face) {
    const Vec at = placed.point(borderOf(*solid, face)[0].from());
    return dot(at - bone->end(0), unit(bone->end(1) - bone->end(0)));
  };
  AnalyticalSweep sweep{bone->line, {}, alongLine(first), bone->line.length() - alongLine(last)};
  if (sweep.startSetBack > sweep.endSetBack + bone->line.length()) return {};
  const Vec back = -unit(bone->end(1) - bone->end(0)) * sweep.startSetBack;
  // Placed first, because the shift is given in the model's directions and not in the member's
  // own.
  for (const Curve& c : border) sweep.profile.push_back(c.transformed(placed).transformed(geo::Trf::move(back)));
  return sweep;
}

}  // namespace Vantrel::Engine
