// Bodies that are told by their measures alone: blocks, cylinders, cones, balls, pyramids, and mere boxes.
#include "engine/geometry/loop.h"
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

// It begins at the origin and is not centred there, so places are those of a corner.
static std::vector<Curve> rectangleOf(double width, double depth) {
  const Vec corners[]{{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}};
  return geo::CurveLoop::polygon(corners).curves;
}

// False, with the body untouched, if the item is none of these shapes.
bool IFCSource::addPrimitive(IFCBody& body, const IFCAnyHandle& item, const Trf& at) {
  const auto isIt = [&](const char* entity) { return file.isA(item, entity); };
  // A measure that is missing counts as 0.
  const auto measure = [&](const char* attribute) { return lengthOf(item, attribute).value_or(0); };
  if (isIt("IfcBoundingBox")) {
    // The box has only a corner and no axes of its own, so it keeps the directions of what it
    // belongs to.
    const Trf corner = at * Trf::move(pointOf(need(item, "Corner")));
    addDrawnOut(body, item, corner, {rectangleOf(measure("XDim"), measure("YDim"))}, {0, 0, measure("ZDim")});
    return true;
  }
  if (!isIt("IfcCsgPrimitive3D")) return false;
  const Trf place = at * placeOf(need(item, "Position"));
  if (isIt("IfcBlock"))
    addDrawnOut(body, item, place, {rectangleOf(measure("XLength"), measure("YLength"))}, {0, 0, measure("ZLength")});
  else if (isIt("IfcRightCircularCylinder")) {
    // Two half circles, each beginning where the other ends, make the closed loop.
    std::vector<Curve> around;
    for (const double start : {0.0, geo::kPi})
      around.push_back(Curve::arc({}, measure("Radius"), start, start + geo::kPi));
    addDrawnOut(body, item, place, {around}, {0, 0, measure("Height")});
  } else if (isIt("IfcRectangularPyramid")) {
    const std::size_t first = body.faces.size();
    const double width = measure("XLength"), depth = measure("YLength"), height = measure("Height");
    // The tip stands over the middle: a foot of 4 by 2 and a height of 3 give (2, 1, 3).
    const Vec foot[]{{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}}, tip{width / 2, depth / 2, height};
    const auto add = [&](std::vector<Vec> corners) {
      for (Vec& p : corners) p = place.point(p);
      // Before the next line, which moves the corners away.
      body.points.insert(body.points.end(), corners.begin(), corners.end());
      body.faces.push_back({std::move(corners)});
    };
    // The foot runs counterclockwise seen from above; backwards it looks down, and the sides
    // below, which take it forwards, look outwards.
    add({foot[3], foot[2], foot[1], foot[0]});
    for (const auto& [from, to] : sidesOf(foot)) add({from, to, tip});
    body.shells.push_back({first, body.faces.size(), item});
  } else {
    // Whatever is left and no ball is taken as a cone.
    const bool isBall = isIt("IfcSphere");
    const double radius = measure(isBall ? "Radius" : "BottomRadius");
    // A ball lies around its place, while a cone stands on it.
    const Vec low{0, 0, isBall ? -radius : 0}, high{0, 0, isBall ? radius : measure("Height")}, side{radius, 0, 0};
    // Half of the section, closed along the axis: for a ball an arc from pole to pole and the line
    // back, for a cone the triangle of middle, rim and tip. A full turn about the axis makes the
    // body.
    const std::vector<Curve> half = isBall ? std::vector{Curve::arc(low, high, side), Curve::line(high, low)}
                                           : geo::CurveLoop::polygon(std::array{low, side, high}).curves;
    addTurnedAbout(body, item, place, {half}, place.origin, place.vector({0, 0, 1}), 2 * geo::kPi);
  }
  return true;
}

}  // namespace Vantrel::Engine
