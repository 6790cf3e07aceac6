#include "engine/roofs/roundRoof.h"
#include "engine/solids/make.h"

#include <map>

namespace Vantrel::Engine::geo {
namespace {

// All that lies above a slope, as far as it matters. It has the name of the slope's face.
class Above {
  double reach_, head_;  // farther than any part of the roof; higher than all of it
  Role role_;
  double lift_;  // of the slope, measured across it

  double heightOf(const Eave& e) const { return e.height + lift_ / std::cos(*e.slope); }
  SolidPtr named(const SolidPtr& solid, const Eave& e, int part = 0) const {
    Origin name = withRole(e.origin, role_);
    name.part = part;
    return renamed(*solid, [&](const Origin&) { return name; });
  }

public:
  Above(double reach, double head, Role role, double lift) : reach_(reach), head_(head), role_(role), lift_(lift) {}

  SolidPtr plane(const Eave& e, int part = 0) const {
    const Vec2 along = (e.to - e.from) * (1 / length(e.to - e.from));
    const double c = std::cos(*e.slope), s = std::sin(*e.slope);
    const Frame slope{{e.from.u, e.from.v, heightOf(e)}, {along.u, along.v, 0}, {-along.v * c, along.u * c, s}};
    std::vector<Vec> corners;
    for (const Vec2 p : {Vec2{-reach_, -reach_}, Vec2{reach_, -reach_}, Vec2{reach_, reach_}, Vec2{-reach_, reach_}})
      corners.push_back(slope.at(p));
    const CurveLoop outline = CurveLoop::polygon(corners);
    return named(extrude({&outline, 1}, slope.z(), reach_), e, part);
  }
  SolidPtr cone(const RoundEave& e) const {
    const Ellipse& arc = *e.arc;
    const Vec2 middle{arc.frame.origin.x, arc.frame.origin.y};
    const bool isInside = cross(e.chord.to - e.chord.from, middle - e.chord.from) > 0;  // the roof, of the circle
    const double rise = std::tan(*e.chord.slope) * (isInside ? -1 : 1), foot = heightOf(e.chord);
    // At a valley, nothing may touch the walls beside the arc.
    const double beside = !isInside ? reach_ : e.beyond.empty() ? 1 : 0;
    const double from = isInside ? 0 : std::max(0.0, arc.rx - 1), to = arc.rx + beside;
    const auto heightAt = [&](double radius) { return foot + (radius - arc.rx) * rise; };
    const double top = std::max({head_, heightAt(from), heightAt(to)}) + 1;
    const bool isUp = arc.frame.z().z > 0;
    const Frame axis{{middle.u, middle.v, 0}, arc.frame.x, isUp ? arc.frame.y : -arc.frame.y};
    std::vector<Vec> corners;
    for (const auto& [radius, height] : {std::pair(from, heightAt(from)), {to, heightAt(to)}, {to, top}, {from, top}})
      corners.push_back(axis.origin + axis.x * radius + Vec{0, 0, height});
    const CurveLoop outline = CurveLoop::polygon(corners);
    return named(revolve(axis, {&outline, 1}, isUp ? e.start : -e.end, isUp ? e.end : -e.start), e.chord);
  }
};

// The solids to take away for all slopes. In a valley the higher slope counts: only what is above both goes.
std::vector<SolidPtr> allAbove(const Above& above, std::span<const RoundEave> eaves) {
  std::map<int, SolidPtr> valleys;
  for (const RoundEave& e : eaves) {
    if (!e.chord.slope) continue;
    std::vector<SolidPtr> own{e.arc ? above.cone(e) : above.plane(e.chord)};
    for (const Eave& b : e.beyond) own.push_back(above.plane(b, b.origin.part));
    const SolidPtr whole = unite(own);
    const auto [place, isFirst] = valleys.try_emplace(e.valley, whole);
    if (!isFirst) place->second = combine(*place->second, {&whole, 1}, Combine::intersect);
  }
  std::vector<SolidPtr> all;
  for (const auto& [valley, solid] : valleys)
    if (solid->faces() > 0) all.push_back(solid);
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
  const double foot = body.soffit ? std::max(*body.soffit, box.min.z) : box.min.z - 1, head = box.max.z + 1;
  const auto below = [&](double from, Role role, double lift) {
    const Above above(reachOf(box), head, role, lift);
    return combine(*drawUp(from, head), allAbove(above, eaves), Combine::subtract);
  };
  const SolidPtr roof = combine(*below(foot, Role::end, body.high), std::array{below(foot - 1, Role::start, body.low)},
                                Combine::subtract);
  const auto isKnown = [&](Vec corner) {  // chords meet a little beside it
    return std::ranges::any_of(onChords.corners, [&](Vec other) { return distance(corner, other) < 0.5; });
  };
  const double missed = 0.01 * (1 + roof->totalArea());
  const bool isSame = std::abs(roof->mass().volume - onChords.mass().volume) < missed &&
                      std::ranges::all_of(roof->corners, isKnown);
  return isSame ? roof : nullptr;
}

// A cut runs as steeply against its slope: seen upside down, all above it goes.
SolidPtr cutSquare(const Solid& roof, std::span<const RoundEave> eaves, double high, const Solid& onChords) {
  const Outline box = roof.outline();
  const Above beyond(reachOf(box), 1 - box.min.z, Role::side, 0);
  std::vector<RoundEave> turned(eaves.begin(), eaves.end());
  const auto turn = [&](Eave& e) {
    if (!e.slope) return;
    e.height = -(e.height + high / std::cos(*e.slope));
    e.slope = kPi / 2 - *e.slope;
  };
  for (RoundEave& e : turned) {
    turn(e.chord);
    for (Eave& b : e.beyond) turn(b);
  }
  std::vector<SolidPtr> tools = allAbove(beyond, turned);
  for (SolidPtr& t : tools) t = t->transformed(Trf::mirror({{}, {1, 0, 0}, {0, 1, 0}}));
  const SolidPtr cut = combine(roof, tools, Combine::subtract);
  const double missed = 0.01 * (1 + cut->totalArea());
  return std::abs(cut->mass().volume - onChords.mass().volume) < missed ? cut : nullptr;
}

}  // namespace Vantrel::Engine::geo
