/*
 * Makes panels and mullions to measure and lets those of equal size share a shape. Each get rounds
 * the place, writes the rounded numbers into a key and hands the type that key with a callback
 * that builds from the same numbers. Apart from this, forget collects the ids of grids and hosts
 * touched by changes, and eachReshaped passes the grids on and empties both sets.
 */
#include "engine/curtains/FittedShapes.h"
#include "engine/curtains/GridInstance.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Vec;

static geo::CurveLoop loopOf(const geo::Ring& ring, FunctionRef<Vec(geo::Vec2)> place) {
  std::vector<Vec> corners;  // cuts beside a corner leave sides that nobody can make
  // A corner closer than kShortCurve to the one kept before it is left out.
  for (const geo::Side& s : ring)
    if (const Vec p = place(s.at); corners.empty() || distance(corners.back(), p) > geo::kShortCurve)
      corners.push_back(p);
  // The loop closes by itself, so the last corner is also held against the first. A triangle keeps
  // its three corners, as fewer enclose nothing.
  if (corners.size() > 3 && distance(corners.front(), corners.back()) <= geo::kShortCurve) corners.pop_back();
  return geo::CurveLoop::polygon(corners);
}

static geo::RepPtr plates(const std::vector<geo::Region>& place, double offset, double thickness, ElementId material) {
  const auto rep = std::make_shared<geo::Rep>();
  // The plate starts half its thickness behind the offset and grows along y: offset 0.5 and
  // thickness 0.2 fill 0.4 to 0.6.
  const auto behind = [&](geo::Vec2 p) { return Vec{p.u, offset - thickness / 2, p.v}; };
  for (const geo::Region& r : place) {
    std::vector<geo::CurveLoop> loops{loopOf(r.outer, behind)};
    for (const geo::Ring& hole : r.holes) loops.push_back(loopOf(hole, behind));
    rep->nodes.push_back({.shape = geo::extrude(loops, {0, 1, 0}, thickness), .material = material});
  }
  return rep;
}

static geo::RepPtr roundBars(const SysMullionFamSym& type, const std::vector<geo::Region>& places) {
  const auto rep = std::make_shared<geo::Rep>();
  for (const geo::Region& place : places) {
    // Corners 0 and 2 are taken as opposite ones, so each place must be a rectangle whose ring
    // begins at the foot, as startBelow leaves it. Only its height counts; the circle stands at u
    // = 0.
    const double low = place.outer[0].at.v, high = place.outer[2].at.v;
    geo::CurveLoop circle;
    circle.append(geo::Curve::arc({{0, type.offset, low}}, type.thickness / 2));
    rep->nodes.push_back({.shape = geo::extrude({&circle, 1}, {0, 0, 1}, high - low), .material = type.materialId});
  }
  return rep;
}

// What a family draws when its type has these measures.
static SymbolShape shapeWith(const FamilySymbol& type, double width, double height, const ParameterValues& own) {
  // The measures are set on a trial object that takes over the fields of a copy, so the type in
  // the document stays as it is. The shape is returned by value because the trial ends with this
  // function.
  const Owner<Element> trial = type.document().sample(type.getRuntimeClass());
  const Owner<Element> copy = ARuntimeClass::copyOf(type);
  type.getRuntimeClass().swapFields(*trial, *copy);
  auto& other = static_cast<FamilySymbol&>(*trial);
  other.width = width, other.height = height;
  return *other.getShape(0, own);
}

static SymbolShape makeShape(const FamilySymbol& type, const std::vector<geo::Region>& place,
                             const ParameterValues& own) {
  if (const auto* panel = cast<SysPanelFamSym>(&type))
    return {plates(place, panel->offset, panel->thickness, panel->materialId)};
  if (const auto* bar = cast<SysMullionFamSym>(&type))
    return {bar->isRound ? roundBars(*bar, place) : plates(place, bar->offset, bar->thickness, bar->materialId)};
  // The order of the tests matters: system panels and mullions can take any outline, other
  // families only a rectangle. For the rest a plain plate without material stands in, as thick as
  // the type.
  if (!isUprightRectangle(place)) return {plates(place, 0, type.thickness, {})};  // a door is one everywhere else
  const auto [low, high] = cornersAround(place);
  return shapeWith(type, high.u - low.u, high.v - low.v, own);
}

// Lengths that differ by rounding alone are one length, or the panels of an even grid would all be different. The shape
// is made from the rounded ones: so it is the same whoever asks first.
static constexpr double kSteps = 1e6;  // in a foot

static double rounded(double length, std::vector<std::int64_t>& key) {
  // 2.9999998 and 3.0000004 both give the key 3000000 and the length 3.
  key.push_back(std::llround(length * kSteps));
  return double(key.back()) / kSteps;
}
static void roundOff(geo::Region& region, std::vector<std::int64_t>& key) {
  const auto round = [&](geo::Ring& ring) {
    key.push_back(std::int64_t(ring.size()));
    // Braces are evaluated from left to right, so u always enters the key before v.
    for (geo::Side& s : ring) s.at = {rounded(s.at.u, key), rounded(s.at.v, key)};
  };
  // The -1 opens a region and each ring is led by its size. So a region with a hole and two
  // separate regions have different keys even when their corners are the same.
  key.push_back(-1);
  round(region.outer);
  for (geo::Ring& hole : region.holes) round(hole);
}

// Only ids are noted here. For a grid it is the host that counts, since all grids on that host are
// to be looked at again.
void FittedShapes::forget(const Element& e) {
  if (const auto* part = cast<GridInstance>(&e)) grids_.insert(part->gridId);
  if (const auto* grid = cast<CGDriver>(&e)) hosts_.insert(grid->hostId);
}
void FittedShapes::eachReshaped(FunctionRef<void(ElementId)> f) {
  // Hosts come first, because they add to the grids. Both sets are emptied before they are walked,
  // so what f causes to be noted waits for the next call instead of disturbing this one. Hosts
  // that are gone are passed over.
  for (const ElementId id : std::exchange(hosts_, {}))
    if (const Element* host = document_.find(id))
      for (const CGDriver* grid : CGDriver::gridsOf(*host)) grids_.insert(grid->id());
  for (const ElementId grid : std::exchange(grids_, {})) f(grid);
}

SymbolShapePtr FittedShapes::get(const FamilySymbol& type, std::vector<geo::Region> place,
                                 const ParameterValues& own) const {
  std::vector<std::int64_t> key;
  // Rounding changes the place itself, so it has to come before the callback builds from it.
  for (geo::Region& r : place) roundOff(r, key);
  return type.getShapeAt(std::move(key), own, [&] { return makeShape(type, place, own); });
}

SymbolShapePtr FittedShapes::get(const SysMullionFamSym& type, geo::Region profile, std::vector<geo::Interval> bars,
                                 const ParameterValues& own) const {
  // The leading -2 keeps these keys apart from those of the other get, where a region begins with
  // -1.
  std::vector<std::int64_t> key{-2};
  roundOff(profile, key);
  for (geo::Interval& bar : bars) bar = {rounded(bar.from, key), rounded(bar.to, key)};
  return type.getShapeAt(std::move(key), own, [&] {
    const auto rep = std::make_shared<geo::Rep>();
    for (const geo::Interval& bar : bars) {
      // The profile lies flat in x and y and each bar rises along z: intervals 0 to 3 and 3.5 to 8
      // give two solids in one shape, 3 and 4.5 long.
      const geo::CurveLoop loop = loopOf(profile.outer, [&](geo::Vec2 p) { return Vec{p.u, p.v, bar.from}; });
      rep->nodes.push_back(
          {.shape = geo::extrude({&loop, 1}, {0, 0, 1}, bar.to - bar.from), .material = type.materialId});
    }
    return SymbolShape{rep};
  });
}

}  // namespace Vantrel::Engine
