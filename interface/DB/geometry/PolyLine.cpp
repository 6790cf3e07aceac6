/*
 * Makes polylines from points, reads them and measures along them. The points live in the engine's
 * shape, where points() reads them; through() wraps a new list in an extract of its own, and
 * Create, GetTransformed and Clone all make their results with it. No method here changes the line
 * it is called on.
 */
#include "interface/DB/geometry/PolyLine.h"
#include "engine/geometry/box.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Outline.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Gives a reference into the line's own shape, so whoever wants to change points copies the list
// first, as GetTransformed does.
static const std::vector<geo::Vec>& points(const PolyLine* line) { return engine(line).as<geo::PolyLine>().points; }
static Ref<PolyLine> through(std::vector<geo::Vec> points) {
  return copyOut<PolyLine>(geo::Extract::own({geo::PolyLine{std::move(points)}}));
}

Ref<PolyLine> PolyLine::Create(const std::vector<XYZ>& coordinates) {
  return call(
      [](const std::vector<XYZ>& all) {
        if (all.size() < 2) throw ArgumentException("There must be no less than 2 coordinates.", "coordinates");
        return through(pointsOf(all));
      },
      ARG(coordinates));
}

int PolyLine::get_NumberOfCoordinates() const {
  return call([&] { return int(points(this).size()); });
}
XYZ PolyLine::GetCoordinate(int index) const {
  return call([&] {
    if (index < 0 || index >= int(points(this).size()))
      throw ArgumentOutOfRangeException("index", "The value should be in the range of [0, NumberOfCoordinates -1].");
    return geo::toXYZ(points(this)[index]);
  });
}
std::vector<XYZ> PolyLine::GetCoordinates() const {
  return call([&] { return pointsOf(points(this)); });
}

XYZ PolyLine::Evaluate(double param) const {
  return call([&] {
    const std::vector<geo::Vec>& p = points(this);
    if (p.size() < 2) throw InternalException("The number of coordinates is less than 2.");
    // Put as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(param >= 0 && param <= 1))
      throw ArgumentOutOfRangeException("param", "The param value must between 0.0 and 1.0.");
    double whole = 0;
    for (std::size_t i = 1; i < p.size(); ++i) whole += distance(p[i - 1], p[i]);
    // What is left to walk. With sides of 3 and 1, a param of 0.875 gives 3.5; the first side
    // takes off 3, and 0.5 leads to the middle of the second.
    double left = whole * param;
    for (std::size_t i = 1; i < p.size(); ++i) {
      const double side = distance(p[i - 1], p[i]);
      // The strict comparison passes over sides of zero length, so this never divides by zero.
      if (left < side) return geo::toXYZ(p[i - 1] + (p[i] - p[i - 1]) * (left / side));
      left -= side;
    }
    // Reached when no side holds the rest, as when all points coincide and whole is 0.
    return geo::toXYZ(p.back());
  });
}
Ref<Outline> PolyLine::GetOutline() const {
  return call([&] {
    geo::Outline outline;
    for (const geo::Vec p : points(this)) outline.add(p);
    if (outline.isEmpty())
      throw InternalException("Failed to get outline as there is less than 1 coordinates for the polyline.");
    return copyOut<Outline>(outline);
  });
}

Ref<PolyLine> PolyLine::GetTransformed(const Ref<Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) {
        std::vector<geo::Vec> moved = points(this);
        for (geo::Vec& p : moved) p = trf.point(p);
        return through(std::move(moved));
      },
      ARG(transform));
}
Ref<PolyLine> PolyLine::Clone() const {
  return call([&] { return through(points(this)); });
}

}  // namespace Vantrel::Tarsil::DB
