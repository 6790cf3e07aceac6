/*
 * Makes a roof by cutting it out of its plan drawn up: for each eave with a slope, Above gives a
 * solid that fills the room over that slope, and taking them all away leaves what lies under the
 * lowest. roundRoof does this for the upper side and again for the underside, and subtracts the
 * second from the first. cutSquare trims the eaves with the same tools, made upside down and
 * mirrored back. Both compare the result with the roof on chords and return null where it strays
 * too far, so a caller must be ready for that.
 */
#include "engine/roofs/roundRoof.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {
namespace {

// All that lies above a slope, as far as it matters. It has the name of the slope's face.
class Above {
  double reach_, head_;  // farther than any part of the roof; higher than all of it
  Role role_;
  double lift_;  // of the slope, measured across it

  // The lift is measured across the slope, so upright it is longer: 1 at 60 degrees becomes 2. The
  // eave must have a slope.
  double heightOf(const Eave& e) const { return e.height + lift_ / std::cos(*e.slope); }
  SolidPtr named(const SolidPtr& solid, const Eave& e) const {
    return renamed(*solid, [&](const Origin&) { return withRole(e.origin, role_); });
  }

public:
  Above(double reach, double head, Role role, double lift) : reach_(reach), head_(head), role_(role), lift_(lift) {}

  SolidPtr plane(const Eave& e) const {
    const Vec2 along = (e.to - e.from) * (1 / length(e.to - e.from));
    const double c = std::cos(*e.slope), s = std::sin(*e.slope);
    // The second axis climbs to the left of the eave, so the roof must lie on that side. The third
    // then points up and out of the slope, and extruding along it fills all above.
    const Frame slope{{e.from.u, e.from.v, heightOf(e)}, {along.u, along.v, 0}, {-along.v * c, along.u * c, s}};
    std::vector<Vec> corners;
    for (const Vec2 p : {Vec2{-reach_, -reach_}, Vec2{reach_, -reach_}, Vec2{reach_, reach_}, Vec2{-reach_, reach_}})
      corners.push_back(slope.at(p));
    const CurveLoop outline = CurveLoop::polygon(corners);
    return named(extrude({&outline, 1}, slope.z(), reach_), e);
  }
  SolidPtr cone(const RoundEave& e) const {
    const Ellipse& arc = *e.arc;
    const Vec2 middle{arc.frame.origin.x, arc.frame.origin.y};
    // With the centre on the roof's side of the chord, the slope climbs towards the centre and the
    // cone has its tip on the axis; otherwise it climbs outwards. For a radius of 5 at 45 degrees
    // with its foot at 0, the first gives 5 at the axis and -1 at radius 6, a little past the
    // eave.
    const bool isInside = cross(e.chord.to - e.chord.from, middle - e.chord.from) > 0;  // the roof, of the circle
    const double rise = std::tan(*e.chord.slope) * (isInside ? -1 : 1), foot = heightOf(e.chord);
    const double from = isInside ? 0 : std::max(0.0, arc.rx - 1), to = arc.rx + (isInside ? 1 : reach_);
    const auto heightAt = [&](double radius) { return foot + (radius - arc.rx) * rise; };
    // Above both ends of the slope as well as the roof, so that the profile cannot cross itself.
    const double top = std::max({head_, heightAt(from), heightAt(to)}) + 1;
    // An arc that runs about a downward axis is turned to an upward one. That reverses its angles:
    // from 0.2 to 0.9 becomes from -0.9 to -0.2.
    const bool isUp = arc.frame.z().z > 0;
    const Frame axis{{middle.u, middle.v, 0}, arc.frame.x, isUp ? arc.frame.y : -arc.frame.y};
    std::vector<Vec> corners;
    for (const auto& [radius, height] : {std::pair(from, heightAt(from)), {to, heightAt(to)}, {to, top}, {from, top}})
      corners.push_back(axis.origin + axis.x * radius + Vec{0, 0, height});
    const CurveLoop outline = CurveLoop::polygon(corners);
    return named(revolve(axis, {&outline, 1}, isUp ? e.start : -e.end, isUp ? e.end : -e.start), e.chord);
  }
};

// Eaves without a slope give no tool, so the plan's side goes straight up there.
std::vector<SolidPtr> allAbove(const Above& above, std::span<const RoundEave> eaves) {
  std::vector<SolidPtr> all;
  for (const RoundEave& e : eaves)
    if (e.chord.slope) all.push_back(e.arc ? above.cone(e) : above.plane(e.chord));
  return all;
}

double reachOf(const Outline& box) {
  const Vec size = box.max - box.min;
  return 4 * (size.x + size.y + size.z + 10);
}

}  // namespace

SolidPtr roundRoof(FunctionRef<SolidPtr(double foot, double head)> drawUp, std::span<const RoundEave> eaves,
                   const RoofBody& body, const Solid& onChords) {
  const Outline box = onChords.outline();
  // Without a soffit the body starts below the whole roof, so its level bottom falls away with the
  // underside. With one, the bottom stays as the level cut.
  const double foot = body.soffit ? std::max(*body.soffit, box.min.z) : box.min.z - 1, head = box.max.z + 1;
  const auto below = [&](double from, Role role, double lift) {
    const Above above(reachOf(box), head, role, lift);
    return combine(*drawUp(from, head), allAbove(above, eaves), Combine::subtract);
  };
  // The part to take away starts 1 deeper, so that the two bottoms do not coincide.
  const SolidPtr roof = combine(*below(foot, Role::end, body.high), std::array{below(foot - 1, Role::start, body.low)},
                                Combine::subtract);
  const auto isKnown = [&](Vec corner) {  // chords meet a little beside it
    return std::ranges::any_of(onChords.corners, [&](Vec other) { return distance(corner, other) < 0.5; });
  };
  // As much as a layer of 0.01 over the whole surface: with an area of 600, the volumes may differ
  // by 6.01. Arcs and chords differ a little anyway.
  const double missed = 0.01 * (1 + roof->totalArea());
  const bool isSame = std::abs(roof->mass().volume - onChords.mass().volume) < missed &&
                      std::ranges::all_of(roof->corners, isKnown);
  return isSame ? roof : nullptr;
}

// A cut runs as steeply against its slope: seen upside down, all above it goes.
SolidPtr cutSquare(const Solid& roof, std::span<const RoundEave> eaves, double high, const Solid& onChords) {
  const Outline box = roof.outline();
  // Upside down, the roof's lowest point becomes its highest, and the tools must reach past that.
  const Above beyond(reachOf(box), 1 - box.min.z, Role::side, 0);
  std::vector<RoundEave> turned(eaves.begin(), eaves.end());
  for (RoundEave& e : turned)
    if (e.chord.slope) {
      // The height needs the old slope, so it comes first. Height 2, slope 60 degrees and a
      // thickness of 1 give -(2 + 2) = -4 and a slope of 30 degrees, which stands square to the
      // old one once mirrored back.
      e.chord.height = -(e.chord.height + high / std::cos(*e.chord.slope));
      e.chord.slope = kPi / 2 - *e.chord.slope;
    }
  std::vector<SolidPtr> tools = allAbove(beyond, turned);
  // Mirrored at height 0, what filled the room above the turned slopes fills the room below the
  // cuts.
  for (SolidPtr& t : tools) t = t->transformed(Trf::mirror({{}, {1, 0, 0}, {0, 1, 0}}));
  const SolidPtr cut = combine(roof, tools, Combine::subtract);
  const double missed = 0.01 * (1 + cut->totalArea());
  return std::abs(cut->mass().volume - onChords.mass().volume) < missed ? cut : nullptr;
}

}  // namespace Vantrel::Engine::geo
