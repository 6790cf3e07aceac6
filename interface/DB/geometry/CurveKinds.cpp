/*
 * Creates lines and gives each kind of curve access to the data particular to it. Getters take the
 * matching alternative out of the engine curve's shape variant and convert it to API values.
 * Setters on splines copy or rebuild the spline data, make a new engine curve from it and pass
 * that to the inherited replace, so a refused edit leaves the old curve in place. The variant
 * lookups rely on Curve::of having chosen the wrapper class by kind, and on edits keeping that
 * kind.
 */
#include "interface/DB/geometry/CurveKinds.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

Ref<Line> Line::get_Bound(const XYZ& startPoint, const XYZ& endPoint) {
  return call(
      [](const XYZ& start, const XYZ& end) {
        // The engine builds the line inside shapeOf, so a pair of points it cannot join is
        // reported against endPoint. The cast holds because a line shape gets the Line wrapper in
        // of.
        return as<Line>(of(shapeOf([&] { return geo::Curve::line(geo::toVec(start), geo::toVec(end)); }, "endPoint")));
      },
      ARG(startPoint), ARG(endPoint));
}
Ref<Line> Line::get_Unbound(const XYZ& origin, const XYZ& vector) {
  return call(
      [](const XYZ& start, const XYZ& direction) {
        // A zero vector gives no direction to run in, so it is turned away before the engine sees
        // it.
        require(!direction.IsZeroLength());
        return as<Line>(of(geo::Curve::unboundLine(geo::toVec(start), geo::toVec(direction))));
      },
      ARG(origin), ARG(vector));
}

static const geo::Line& line(const Line* curve) { return std::get<geo::Line>(engine(curve).shape()); }
XYZ Line::get_Origin() const {
  return call([&] { return geo::toXYZ(line(this).origin); });
}
XYZ Line::get_Direction() const {
  return call([&] { return geo::toXYZ(line(this).direction); });
}

// --- Arc

static const geo::Ellipse& circle(const Arc* arc) { return std::get<geo::Ellipse>(engine(arc).shape()); }
XYZ Arc::get_Center() const {
  return call([&] { return geo::toXYZ(circle(this).frame.origin); });
}
XYZ Arc::get_Normal() const {
  return call([&] { return geo::toXYZ(circle(this).frame.z()); });
}
double Arc::get_Radius() const {
  // Arcs share the engine's ellipse shape, so there are two radii in it; the first one serves as
  // the arc's radius.
  return call([&] { return circle(this).rx; });
}

// --- Ellipse

static const geo::Ellipse& ellipse(const Ellipse* curve) { return std::get<geo::Ellipse>(engine(curve).shape()); }
XYZ Ellipse::get_Center() const {
  return call([&] { return geo::toXYZ(ellipse(this).frame.origin); });
}
XYZ Ellipse::get_Normal() const {
  return call([&] { return geo::toXYZ(ellipse(this).frame.z()); });
}
double Ellipse::get_RadiusX() const {
  return call([&] { return ellipse(this).rx; });
}
double Ellipse::get_RadiusY() const {
  return call([&] { return ellipse(this).ry; });
}

// --- HermiteSpline

static const geo::HermiteSpline& spline(const HermiteSpline* curve) { return *std::get<2>(engine(curve).shape()); }

bool HermiteSpline::get_IsPeriodic() const {
  return call([&] { return spline(this).periodic; });
}
std::vector<XYZ> HermiteSpline::get_ControlPoints() const {
  return call([&] { return pointsOf(spline(this).through); });
}
std::vector<XYZ> HermiteSpline::get_Tangents() const {
  return call([&] { return pointsOf(spline(this).tangents); });
}
Ref<DoubleArray> HermiteSpline::get_Parameters() const {
  return call([&] { return arrayOf<DoubleArray>(spline(this).breaks); });
}

void HermiteSpline::set_ControlPoints(const std::vector<XYZ>& ctrlPoints) {
  call(
      [&](const std::vector<XYZ>& points) {
        // Only the construction sits inside the try. A refusal by replace, such as for a read-only
        // curve, therefore keeps its own exception instead of being reported as bad points.
        const auto made = [&] {
          try {
            // Only the periodic flag is carried over from the old spline. Tangents and parameters
            // come from the new construction, so values read before this call no longer apply.
            return geo::Curve::hermite(pointsOf(points), spline(this).periodic);
          } catch (const geo::GeometryError&) {
            throw Exceptions::ApplicationException("Can't construct Hermite spline using given ctrlPoints.");
          }
        };
        replace(made(), "Unable to modify the curve.");
      },
      ARG(ctrlPoints));
}

// --- NurbSpline

static const geo::NurbSpline& spline(const NurbSpline* curve) { return *std::get<3>(engine(curve).shape()); }

// The same curve with another spline in it. Its bounds stay as long as there is something between them.
static geo::Curve changed(const geo::Curve& curve, geo::NurbSpline spline) {
  // The engine checks the spline as it builds the curve, before anything held by the wrapper is
  // touched.
  const geo::Curve whole = shapeOf([&] { return geo::Curve::nurbs(std::move(spline)); }, "");
  if (!curve.isBound()) return whole.unbound();
  // Old bounds survive only if the new parameter range covers them entirely. Bounds 0.2 and 0.8
  // stay when the new range is 0 to 1; bounds 2 and 5 do not fit there, and the whole new curve is
  // returned.
  const bool fits = whole.start() <= curve.start() && curve.end() <= whole.end();
  return fits ? whole.bound(curve.start(), curve.end()) : whole;
}

bool NurbSpline::get_isClosed() const {
  return call([&] { return spline(this).closed; });
}
void NurbSpline::set_isClosed(bool isClosed) {
  call([&] {
    // A copy is edited, as the held spline is reachable only as const and must stay intact if the
    // rebuild fails.
    geo::NurbSpline s = spline(this);
    s.closed = isClosed;
    replace(changed(engine(this), std::move(s)), "Unable to modify the curve.");
  });
}
bool NurbSpline::get_isRational() const {
  return call([&] { return spline(this).rational; });
}
int NurbSpline::get_Degree() const {
  return call([&] { return spline(this).degree; });
}

std::vector<XYZ> NurbSpline::get_CtrlPoints() const {
  return call([&] {
    std::vector<XYZ> points;
    // Weights are stored beside the points and read separately by get_Weights, in the same order,
    // so the two lists match index by index.
    for (const geo::Weighted& c : spline(this).control) points.push_back(geo::toXYZ(c.p));
    return points;
  });
}
Ref<DoubleArray> NurbSpline::get_Weights() const {
  return call([&] {
    std::vector<double> weights;
    for (const geo::Weighted& c : spline(this).control) weights.push_back(c.w);
    return arrayOf<DoubleArray>(weights);
  });
}
void NurbSpline::SetControlPointsAndWeights(const std::vector<XYZ>& ctrlPoints, const Ref<DoubleArray>& weights) {
  call(
      [&](const std::vector<XYZ>& points, const Ref<DoubleArray>& shares) {
        // One weight for each point, and at least two points, since the degree is later limited to
        // the count minus one and would otherwise reach 0.
        require(points.size() >= 2 && shares->get_Size() == int(points.size()));
        geo::NurbSpline s = spline(this);
        if (points.size() != s.control.size()) {  // the knots no longer fit: they become evenly spaced
          s.knots.clear();
          // A spline needs more control points than its degree: going from degree 3 to three
          // points lowers it to min(3, 2) = 2. More points never raise it.
          s.degree = std::min(s.degree, int(points.size()) - 1);
        }
        s.control.clear();
        // The size of the list before the push is the index of the point being added, which pairs
        // it with its weight.
        for (const XYZ& p : points) s.control.push_back({shares->get_Item(int(s.control.size())), geo::toVec(p)});
        // Equal weights cancel out, so only a weight unlike the first one matters: 1, 1, 2
        // switches the flag on. A flag that was already set stays set.
        for (const geo::Weighted& c : s.control) s.rational |= c.w != s.control[0].w;
        replace(changed(engine(this), std::move(s)), "Unable to modify the curve.");
      },
      ARG(ctrlPoints), ARG(weights));
}

Ref<DoubleArray> NurbSpline::get_Knots() const {
  return call([&] { return arrayOf<DoubleArray>(spline(this).knots); });
}
void NurbSpline::set_Knots(const Ref<DoubleArray>& knots) {
  call(
      [&](const Ref<DoubleArray>& values) {
        geo::NurbSpline s = spline(this);
        // The number of knots cannot change here, because it is tied to the degree and the control
        // points. To change the number of points, go through SetControlPointsAndWeights.
        require(values->get_Size() == int(s.knots.size()));
        s.knots.clear();
        for (const double knot : values) s.knots.push_back(knot);
        replace(changed(engine(this), std::move(s)), "Unable to modify the curve.");
      },
      ARG(knots));
}

}  // namespace Vantrel::Tarsil::DB
