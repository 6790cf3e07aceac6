// The solids of floors and ceilings: what their sketch encloses, between two parallel planes that may slope.
#include "engine/slabs/Floor.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// The x axis climbs along the arrow and the y axis stays level. An arrow towards (1, 0) with a
// slope of 30 degrees gives x = (0.866, 0, 0.5) and the normal (-0.5, 0, 0.866).
geo::Frame CeilingAndFloor::getUpperSide() const {
  const geo::Frame level{{0, 0, getHeight()}, {1, 0, 0}, {0, 1, 0}};
  const SlopeArrow* arrow = getSlopeArrow();
  if (!arrow || arrow->slope == 0) return level;
  // Only the direction in plan counts. Heights of the arrow's own ends are left out, as the slope
  // is given by its angle.
  const Vec from = arrow->curve->from(), to = arrow->curve->to(), way = unit(Vec{to.x - from.x, to.y - from.y, 0});
  const Vec across{-way.y, way.x, 0}, up = way * std::cos(arrow->slope) + Vec{0, 0, std::sin(arrow->slope)};
  return {{from.x, from.y, getHeight()}, up, across};
}

namespace {

// What lies between two depths under the upper side, measured across the slope.
struct Sheet {
  geo::Frame top;
  // Over is the smaller depth and under the greater one, as makeSolid passes them.
  double over, under;

  bool isSloped() const { return top.z().z < 1 - geo::kParallel; }
  double heightAt(Vec2 p, double depth) const {
    const Vec normal = top.z();
    // Solves the equation of the plane for the height, so the slope must stay short of upright.
    // Where the normal's z is 0.5, a depth of 0.2 lies 0.4 lower.
    return top.origin.z - (normal.x * (p.u - top.origin.x) + normal.y * (p.v - top.origin.y) + depth) / normal.z;
  }
  geo::Outline boxAround(const std::vector<geo::Region>& regions) const {
    geo::Outline box;
    // Outer rings are enough, because holes lie within them.
    for (const geo::Region& r : regions)
      for (const geo::Side& s : r.outer)
        for (const double depth : {over, under}) box.add({s.at.u, s.at.v, heightAt(s.at, depth)});
    return box;
  }
  // Upright sides between both planes.
  geo::SolidPtr draw(std::span<const geo::Region> regions, std::span<const geo::Skin> sides) const {
    // The origins move along the normal and not straight down, since depths are measured across
    // the slope. The lower frame has its y axis turned round, so that its normal points down and
    // out of the solid.
    const Vec down = -top.z();
    return drawOut(regions, {{{}, 0, 0, geo::Role::start}, {top.origin + down * under, top.x, -top.y}},
                   {{{}, 0, 0, geo::Role::end}, {top.origin + down * over, top.x, top.y}}, sides,
                   [&](Vec2 p, std::vector<Vec>& way) {
                     way = {{p.u, p.v, heightAt(p, under)}, {p.u, p.v, heightAt(p, over)}};
                   });
  }
  geo::SolidPtr drawWithin(const geo::Outline& box) const {
    const std::array<Vec2, 4> corners{
        {{box.min.x, box.min.y}, {box.max.x, box.min.y}, {box.max.x, box.max.y}, {box.min.x, box.max.y}}};
    geo::Region all;
    std::vector<geo::Skin> sides;
    // The label of each side is its index in the list of skins, and the corners run
    // counterclockwise.
    for (std::size_t i = 0; i < 4; ++i) {
      const Vec2 a = corners[i], b = corners[(i + 1) % 4];
      all.outer.push_back({a, int(i)});
      sides.push_back({{{}, int(i), 0, geo::Role::side}, geo::sweptBy({a.u, a.v, 0}, {b.u, b.v, 0}, {0, 0, 1})});
    }
    return draw({&all, 1}, sides);
  }
};

}  // namespace

geo::SolidPtr CeilingAndFloor::makeSolid(const Plan& plan, double low, double high) const {
  // Turns heights above the underside into depths under the upper side: at a thickness of 0.3, the
  // part from 0 to 0.1 lies between the depths 0.2 and 0.3.
  const Sheet sheet{getUpperSide(), getThickness() - high, getThickness() - low};
  if (!plan.isRound) {
    std::vector<geo::Skin> sides;
    for (const Side& s : plan.sides)
      sides.push_back(
          {withRole(s.origin, geo::Role::side), geo::sweptBy({s.from.u, s.from.v, 0}, {s.to.u, s.to.v, 0}, {0, 0, 1})});
    return sheet.draw(plan.regions, sides);
  }
  if (!sheet.isSloped())
    return drawUp(plan, sheet.heightAt({}, sheet.under), sheet.heightAt({}, sheet.over), getOwnRight());
  // A round plan on a slope is drawn upright first and then cut by the sheet. The room of 1 all
  // round keeps the sheet's upright sides away from those of the plan, and the ends of the upright
  // solid beyond the planes that cut it.
  const geo::Outline box = sheet.boxAround(plan.regions).grown(1);
  return combine(*drawUp(plan, box.min.z, box.max.z), std::array{sheet.drawWithin(box)}, geo::Combine::intersect);
}

geo::SolidPtr CeilingAndFloor::drawUp(const Plan& plan, double foot, double head, Vec right) {
  const geo::Trf turned{right, cross({0, 0, 1}, right), {0, 0, 1}, {}}, back = *turned.inverse();
  const bool isTurned = !turned.isNear({});
  std::vector<geo::Curve> curves;
  std::vector<geo::Origin> names;
  std::map<const CurveElem*, int> numbers;
  for (const Side& s : plan.sides) {
    // Several sides may come from one curve, which is taken once. Its number is its place in both
    // curves and names.
    if (!numbers.emplace(s.curve, int(curves.size())).second) continue;
    const geo::Curve& drawn = *s.curve->curve;
    // A curve without ends, such as a full circle, gets those of its whole range, so that it has a
    // start to measure from.
    const geo::Curve bound = drawn.isBound() ? drawn : drawn.bound(drawn.start(), drawn.end());
    curves.push_back(bound.transformed(geo::Trf::move({0, 0, foot - bound.from().z})));
    names.push_back({s.origin.source, s.origin.curve, 0, geo::Role::side});
  }
  const auto loopOf = [&](geo::Ring ring) {
    // The labels come in as indices of plan sides and must become numbers of curves, since
    // drawnBack gets the list of curves.
    for (geo::Side& s : ring) s.label = numbers[plan.sides[std::size_t(s.label)].curve];
    std::vector<int> pieces;
    geo::CurveLoop loop = drawnBack(ring, {{0, 0, foot}, {1, 0, 0}, {0, 1, 0}}, curves, &pieces);
    // Each piece carries the number of its curve through the extrusion. The renaming below looks
    // up the real name by it.
    for (const int number : pieces) loop.origins.push_back({{}, number});
    return loop;
  };
  std::vector<geo::SolidPtr> parts;
  for (const geo::Region& r : plan.regions) {
    std::vector<geo::CurveLoop> loops{loopOf(r.outer)};
    for (const geo::Ring& hole : r.holes) loops.push_back(loopOf(hole));
    // Turned back before the extrusion and forward again after it, the solid ends up in the same
    // place but is built along its own axes.
    if (isTurned)  // it is drawn along the axes of the model
      for (geo::CurveLoop& loop : loops) loop = loop.transformed(back);
    geo::SolidPtr solid = geo::extrude(loops, {0, 0, 1}, head - foot);
    if (isTurned) solid = solid->transformed(turned);
    parts.push_back(renamed(*solid, [&](geo::Origin o) -> geo::Origin {
      return o.role == geo::Role::side ? names[std::size_t(o.curve)] : geo::Origin{{}, 0, 0, o.role};
    }));
  }
  if (parts.empty()) throw geo::GeometryError("Nothing is left of the slab.");
  return unite(parts);
}

}  // namespace Vantrel::Engine
