/*
 * Builds and queries chains of curves, profiles and polylines on top of engine shapes. Curve loops
 * own an engine loop that Append and Flip change in place, while the factories return new objects
 * made from copies. Profiles and polylines hold an extract instead: their transforms and clones
 * make a fresh owned extract and leave the source as it was. Questions that not every loop can
 * answer, such as its plane or rectangle, come back from the engine as optionals and become
 * exceptions here.
 */
#include "interface/DB/geometry/CurveLoop.h"
#include "engine/geometry/box.h"
#include "engine/geometry/loop.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

CurveLoop::CurveLoop() : CurveLoop(Owner(new geo::CurveLoop)) {}
Ref<CurveLoop> CurveLoop::Create(const std::vector<Ref<Curve>>& curves) {
  return call(
      [](const std::vector<Ref<Curve>>& chain) {
        geo::CurveLoop loop;
        // Curves are added in the given order and the engine checks each against the chain so far,
        // so an unordered list fails. The loop is local until the end: if one curve is refused,
        // the caller gets nothing.
        for (const Ref<Curve>& c : chain) shapeOf([&] { loop.append(engine(c)); }, "curves");
        return copyOut<CurveLoop>(loop);
      },
      ARG(curves));
}
Ref<CurveLoop> CurveLoop::CreateViaCopy(const Ref<CurveLoop>& original) {
  return call([](const geo::CurveLoop& loop) { return copyOut<CurveLoop>(loop); }, ARG(original));
}
Ref<CurveLoop> CurveLoop::CreateViaThicken(const Ref<Curve>& pCurve, double thickness, const XYZ& normal) {
  return call(
      [&](const geo::Curve& curve, const XYZ& up) {
        // Only finiteness is tested here; whether the thickness and normal suit the curve is left
        // to the engine, whose refusal is reported against pCurve.
        requireFinite(thickness, "thickness must be finite", "thickness");
        return copyOut<CurveLoop>(
            shapeOf([&] { return geo::CurveLoop::thicken(curve, thickness, geo::toVec(up)); }, "pCurve"));
      },
      ARG(pCurve), ARG(normal));
}

void CurveLoop::Append(const Ref<Curve>& curve) {
  call([&](const geo::Curve& next) { shapeOf([&] { engine(this).append(next); }, "curve"); }, ARG(curve));
}
void CurveLoop::Flip() {
  // The reversed loop is built in full before it is assigned over the one it was made from.
  call([&] { engine(this) = engine(this).reversed(); });
}

bool CurveLoop::IsOpen() const { return get<&geo::CurveLoop::isOpen>(this); }
bool CurveLoop::IsCounterclockwise(const XYZ& normal) const {
  return call(
      [&](const XYZ& up) {
        if (engine(this).isOpen()) throw InvalidOperationException("The curve loop is open.");
        // The area vector points to the side from which the loop runs counterclockwise, so only
        // the sign of the dot product counts and the normal need not have unit length. A square
        // that is counterclockwise seen from above gives true for (0,0,1) and false for (0,0,-1).
        // A normal lying in the loop's plane gives 0, hence false.
        return dot(areaVector(engine(this)), geo::toVec(up)) > 0;
      },
      ARG(normal));
}
Ref<Plane> CurveLoop::GetPlane() const {
  return call([&] {
    const auto plane = engine(this).plane();
    if (!plane) throw InvalidOperationException("The curve loop does not lie in one plane.");
    return copyOut<Plane>(*plane);
  });
}
double CurveLoop::GetExactLength() const { return get<&geo::CurveLoop::length>(this); }

bool CurveLoop::IsRectangular(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return engine(this).rectangle(frame).has_value(); }, ARG(plane));
}
// Width and height go through the same engine test as IsRectangular, so they throw exactly where
// that returns false for the same plane.
static geo::CurveLoop::Rectangle rectangle(const CurveLoop* loop, const geo::Frame& plane) {
  const auto found = engine(loop).rectangle(plane);
  if (!found) throw InvalidOperationException("The curve loop is not rectangular.");
  return *found;
}
double CurveLoop::GetRectangularWidth(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return rectangle(this, frame).width; }, ARG(plane));
}
double CurveLoop::GetRectangularHeight(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return rectangle(this, frame).height; }, ARG(plane));
}

// --- Profile

static Ref<Profile> own(const geo::PolyCurve& shape) { return copyOut<Profile>(geo::Extract::own({shape})); }

bool Profile::get_Filled() const {
  return call([&] { return engine(this).as<geo::PolyCurve>().filled; });
}
void Profile::set_Filled(bool filled) {
  call([&] {
    if (get_IsReadOnly()) throw InvalidOperationException("");
    // The curves are copied into the new shape before the assignment replaces the extract they are
    // read from.
    engine(this) = geo::Extract::own({geo::PolyCurve{engine(this).as<geo::PolyCurve>().curves, filled}});
  });
}

Ref<CurveArray> Profile::get_Curves() const {
  return call([&] { return getCurveArrayByCurveLoop({engine(this).as<geo::PolyCurve>().curves}); });
}

Ref<Profile> Profile::get_Transformed(const Ref<DB::Transform>& transform) const {
  return call([&] {
    if (!transform) throw ArgumentNullException("");
    const geo::Trf& trf = engine(transform);
    // The same condition as for single curves: an arc in the profile could not follow an uneven
    // scaling.
    if (!trf.isConformal()) throw InvalidOperationException("");
    // Taken by value, so the loop below moves copies, and the filled flag comes along unchanged.
    geo::PolyCurve moved = engine(this).as<geo::PolyCurve>();
    for (geo::Curve& c : moved.curves) c = c.transformed(trf);
    return own(moved);
  });
}
Ref<Profile> Profile::Clone() const {
  return call([&] { return own(engine(this).as<geo::PolyCurve>()); });
}

// --- PolyLine

static const std::vector<geo::Vec>& points(const PolyLine* line) { return engine(line).as<geo::PolyLine>().points; }
// Does not check the number of points. Create does so for input from outside; transforming and
// cloning reuse the points of an existing polyline.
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
    // Written as a negated range so that NaN, which fails both comparisons, is refused as well.
    if (!(param >= 0 && param <= 1))
      throw ArgumentOutOfRangeException("param", "The param value must between 0.0 and 1.0.");
    double whole = 0;
    for (std::size_t i = 1; i < p.size(); ++i) whole += distance(p[i - 1], p[i]);
    // The length still to walk. With sides of 3 and 5 and a param of 0.5, it starts at 4; the
    // first side takes 3, and the remaining 1 lies 1 / 5 = 0.2 along the second side.
    double left = whole * param;
    for (std::size_t i = 1; i < p.size(); ++i) {
      const double side = distance(p[i - 1], p[i]);
      // The strict comparison means that a side of zero length, from a repeated point, is never
      // divided by; it is simply passed over.
      if (left < side) return geo::toXYZ(p[i - 1] + (p[i] - p[i - 1]) * (left / side));
      left -= side;
    }
    // Reached at param 1, where the walk uses up every side, and when rounding leaves a small
    // remainder.
    return geo::toXYZ(p.back());
  });
}
Ref<Outline> PolyLine::GetOutline() const {
  return call([&] {
    geo::Outline outline;
    for (const geo::Vec p : points(this)) outline.add(p);
    // An outline that is still empty after the loop means there were no points to add.
    if (outline.isEmpty())
      throw InternalException("Failed to get outline as there is less than 1 coordinates for the polyline.");
    return copyOut<Outline>(outline);
  });
}

Ref<PolyLine> PolyLine::GetTransformed(const Ref<Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) {
        std::vector<geo::Vec> moved = points(this);
        // Only the corner points are moved and the sides stay straight between them, so unlike
        // curves and profiles no conformal transform is required.
        for (geo::Vec& p : moved) p = trf.point(p);
        return through(std::move(moved));
      },
      ARG(transform));
}
Ref<PolyLine> PolyLine::Clone() const {
  return call([&] { return through(points(this)); });
}

// --- Point

XYZ Point::get_Coord() const {
  return call([&] { return geo::toXYZ(engine(this).as<geo::Vec>()); });
}

}  // namespace Vantrel::Tarsil::DB
