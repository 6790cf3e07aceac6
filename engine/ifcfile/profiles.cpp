// The areas that solids in an IFC file are drawn out of.
#include <algorithm>
#include <array>
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Sides that are too short are left out, so corners may coincide: a trapezium with an upper side
// of 0 becomes a triangle.
static std::vector<Curve> around(const std::vector<Vec>& corners) {
  std::vector<Curve> all;
  for (const auto& [a, b] : sidesOf(corners))
    if (distance(a, b) > geo::kShortCurve) all.push_back(Curve::line(a, b));
  return all;
}
// Two halves, so that no curve ends where it begins. Circles pass the same number twice, which is
// why an exact comparison is enough to make them arcs.
static std::vector<Curve> ellipseAround(double x, double y) {
  std::vector<Curve> all;
  for (const double start : {0.0, geo::kPi})
    all.push_back(x == y ? Curve::arc(geo::Frame{}, x, start, start + geo::kPi)
                         : Curve::ellipse(geo::Frame{}, x, y, start, start + geo::kPi));
  return all;
}

namespace {

// The profiles of steel, around the middle of their boxes. The small roundings in their corners are left out.
struct SteelProfile {
  // Corners are told in order around the area, without repeating the first. Measures that an
  // entity does not use stay null at the end of its list, and reading stops at the first of them.
  const char* entity;
  std::array<const char*, 6> measures;  // one that the file does not tell is that before it
  std::vector<Vec> (*corners)(const std::array<double, 6>& measures);
};
using M = const std::array<double, 6>&;
// The first entry that fits is taken, so a special kind has to stand before a more general one
// that would fit it too. The order of measures matters as well: a top flange without its own width
// or thickness takes that of the lower one, which is named just before it.
constexpr SteelProfile steelProfiles[] = {
    {"IfcAsymmetricIShapeProfileDef",
     {"OverallDepth", "WebThickness", "OverallWidth", "TopFlangeWidth", "FlangeThickness", "TopFlangeThickness"},
     [](M m) -> std::vector<Vec> {
       // With a depth of 10 and flanges 1 and 2 thick, the lower one reaches up to low = 1 - 5 =
       // -4 and the upper one down to high = 5 - 2 = 3.
       const double y = m[0] / 2, web = m[1] / 2, x = m[2] / 2, top = m[3] / 2, low = m[4] - y, high = y - m[5];
       return {{-x, -y, 0}, {x, -y, 0},   {x, low, 0},     {web, low, 0},   {web, high, 0}, {top, high, 0},
               {top, y, 0}, {-top, y, 0}, {-top, high, 0}, {-web, high, 0}, {-web, low, 0}, {-x, low, 0}};
     }},
    {"IfcIShapeProfileDef",
     {"OverallDepth", "OverallWidth", "WebThickness", "FlangeThickness"},
     [](M m) -> std::vector<Vec> {
       const double y = m[0] / 2, x = m[1] / 2, web = m[2] / 2, flange = y - m[3];
       return {{-x, -y, 0}, {x, -y, 0}, {x, -flange, 0}, {web, -flange, 0}, {web, flange, 0},   {x, flange, 0},
               {x, y, 0},   {-x, y, 0}, {-x, flange, 0}, {-web, flange, 0}, {-web, -flange, 0}, {-x, -flange, 0}};
     }},
    {"IfcLShapeProfileDef",
     {"Depth", "Width", "Thickness"},
     [](M m) -> std::vector<Vec> {
       // A depth of 8, a width of 6 and a thickness of 1 put the inner corner at {1 - 3, 1 - 4} =
       // {-2, -3}.
       const double y = m[0] / 2, x = m[1] / 2, leg = m[2];
       return {{-x, -y, 0}, {x, -y, 0}, {x, leg - y, 0}, {leg - x, leg - y, 0}, {leg - x, y, 0}, {-x, y, 0}};
     }},
    {"IfcUShapeProfileDef",
     {"Depth", "FlangeWidth", "WebThickness", "FlangeThickness"},
     [](M m) -> std::vector<Vec> {
       // Here web is not half a thickness but where the web ends: 4 wide with a web of 1, it
       // reaches from -2 to -1, and the profile is open towards x.
       const double y = m[0] / 2, x = m[1] / 2, web = m[2] - x, flange = y - m[3];
       return {{-x, -y, 0},      {x, -y, 0},     {x, -flange, 0}, {web, -flange, 0},
               {web, flange, 0}, {x, flange, 0}, {x, y, 0},       {-x, y, 0}};
     }},
    {"IfcCShapeProfileDef",
     {"Depth", "Width", "WallThickness", "Girth"},
     [](M m) -> std::vector<Vec> {
       // The lips reach inwards from both ends by the girth: with a depth of 10 and a girth of 2
       // they end at 3 and -3.
       const double y = m[0] / 2, x = m[1] / 2, wall = m[2], lip = y - m[3];
       return {{-x, -y, 0},
               {x, -y, 0},
               {x, -lip, 0},
               {x - wall, -lip, 0},
               {x - wall, wall - y, 0},
               {wall - x, wall - y, 0},
               {wall - x, y - wall, 0},
               {x - wall, y - wall, 0},
               {x - wall, lip, 0},
               {x, lip, 0},
               {x, y, 0},
               {-x, y, 0}};
     }},
    {"IfcZShapeProfileDef",
     {"Depth", "FlangeWidth", "WebThickness", "FlangeThickness"},
     [](M m) -> std::vector<Vec> {
       // Each flange is measured from the far side of the web. One of 5 with a web of 1 runs from
       // -0.5 to 4.5 below, and from 0.5 to -4.5 above.
       const double y = m[0] / 2, web = m[2] / 2, x = m[1] - web, flange = y - m[3];
       return {{-web, -y, 0}, {x, -y, 0}, {x, -flange, 0}, {web, -flange, 0},
               {web, y, 0},   {-x, y, 0}, {-x, flange, 0}, {-web, flange, 0}};
     }},
    {"IfcTShapeProfileDef",
     {"Depth", "FlangeWidth", "WebThickness", "FlangeThickness"},
     [](M m) -> std::vector<Vec> {
       const double y = m[0] / 2, x = m[1] / 2, web = m[2] / 2, flange = y - m[3];
       return {{-web, -y, 0}, {web, -y, 0}, {web, flange, 0}, {x, flange, 0},
               {x, y, 0},     {-x, y, 0},   {-x, flange, 0},  {-web, flange, 0}};
     }},
    {"IfcTrapeziumProfileDef",
     {"BottomXDim", "TopXDim", "YDim", "TopXOffset"},
     [](M m) -> std::vector<Vec> {
       // With 6 below, 2 above and an offset of 1, the upper side runs from -2 to 0.
       const double x = m[0] / 2, y = m[2] / 2, top = m[3] - x;  // how far its upper side begins behind the lower one
       return {{-x, -y, 0}, {x, -y, 0}, {top + m[1], y, 0}, {top, y, 0}};
     }},
};

}  // namespace

// The outline first. None: it is of a kind that encloses nothing.
std::vector<std::vector<Curve>> IFCSource::loopsOf(const IFCAnyHandle& profile, int depth) {
  std::vector<std::vector<Curve>> loops;
  // A measure that is not told becomes 0, and the tests for more than 0 below then make no loop of
  // it.
  const auto measure = [&](const char* attribute) { return lengthOf(profile, attribute).value_or(0); };
  if (file.isA(profile, "IfcArbitraryClosedProfileDef")) {
    loops.push_back(curvesOf(need(profile, "OuterCurve")));
    if (file.isA(profile, "IfcArbitraryProfileDefWithVoids"))
      for (const IFCAnyHandle& hole : file.getHandles(profile, "InnerCurves")) loops.push_back(curvesOf(hole));
  } else if (file.isA(profile, "IfcRectangleProfileDef")) {
    const double x = measure("XDim") / 2, y = measure("YDim") / 2;
    const double wall = file.isA(profile, "IfcRectangleHollowProfileDef") ? measure("WallThickness") : 0;
    // The first round makes the outline, the second the hole, if there is a wall. 4 by 3 with a
    // wall of 0.5 leaves a hole of 3 by 2; a wall that takes up half the width or more leaves
    // none, and the area is full.
    for (const double in : {0.0, wall})
      if (const double u = x - in, v = y - in; u > 0 && v > 0 && (loops.empty() || in > 0))
        loops.push_back(around({{-u, -v, 0}, {u, -v, 0}, {u, v, 0}, {-u, v, 0}}));
  } else if (file.isA(profile, "IfcCircleProfileDef")) {
    const double radius = measure("Radius");
    const double wall = file.isA(profile, "IfcCircleHollowProfileDef") ? measure("WallThickness") : 0;
    if (radius > 0) loops.push_back(ellipseAround(radius, radius));
    if (wall > 0 && wall < radius) loops.push_back(ellipseAround(radius - wall, radius - wall));
  } else if (file.isA(profile, "IfcEllipseProfileDef")) {
    const double x = measure("SemiAxis1"), y = measure("SemiAxis2");
    if (x > 0 && y > 0) loops.push_back(ellipseAround(x, y));
  } else if (file.isA(profile, "IfcDerivedProfileDef") && depth < kDeepest) {
    // The loops of the parent come back placed and closed, so only the operator is left to apply.
    // Parents that lead in a circle end at kDeepest: the branch is then passed over, no steel
    // profile fits, and there are no loops.
    const geo::Trf to = operatorOf(need(profile, "Operator"));
    loops = loopsOf(need(profile, "ParentProfile"), depth + 1);
    for (std::vector<Curve>& loop : loops)
      for (Curve& c : loop) c = c.transformed(to);
  } else
    for (const SteelProfile& steel : steelProfiles) {
      if (!file.isA(profile, steel.entity)) continue;
      std::array<double, 6> measures{};
      // The first measure has none before it and falls back to 0, which yields no loop. Later ones
      // can take a value that was itself taken from the one before.
      for (std::size_t i = 0; i < measures.size() && steel.measures[i]; ++i)
        measures[i] = lengthOf(profile, steel.measures[i]).value_or(i > 0 ? measures[i - 1] : 0);
      if (measures[0] > 0) loops.push_back(around(steel.corners(measures)));
      break;
    }
  for (std::vector<Curve>& loop : loops) {
    // Only these kinds have a position of their own. The closing line is added afterwards, between
    // ends that are already in place.
    if (file.isA(profile, "IfcParameterizedProfileDef"))
      for (Curve& c : loop) c = c.transformed(placeOf(need(profile, "Position")));
    if (!loop.empty() && distance(loop.back().to(), loop[0].from()) > geo::kShortCurve)  // some leave out the last side
      loop.push_back(Curve::line(loop.back().to(), loop[0].from()));
  }
  return loops;
}

}  // namespace Vantrel::Engine
