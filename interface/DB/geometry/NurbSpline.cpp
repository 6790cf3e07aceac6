/*
 * Reads and edits a spline given by degree, knots and weighted control points. Setters copy the
 * engine spline, change the copy, build a new curve from it and swap that in with replace, so a
 * spline that cannot be built leaves the curve as it was.
 */
#include "interface/DB/geometry/NurbSpline.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

static const geo::NurbSpline& spline(const NurbSpline* curve) { return *std::get<3>(engine(curve).shape()); }

// The same curve with another spline in it. Its bounds stay as long as there is something between them.
static geo::Curve changed(const geo::Curve& curve, geo::NurbSpline spline) {
  const geo::Curve whole = shapeOf([&] { return geo::Curve::nurbs(std::move(spline)); }, "");
  if (!curve.isBound()) return whole.unbound();
  // Bounds of 0.2 to 0.8 survive if the new spline runs from 0 to 1; if it ends at 0.5, the curve
  // takes the new spline's whole range.
  const bool fits = whole.start() <= curve.start() && curve.end() <= whole.end();
  return fits ? whole.bound(curve.start(), curve.end()) : whole;
}

bool NurbSpline::get_isClosed() const {
  return call([&] { return spline(this).closed; });
}
void NurbSpline::set_isClosed(bool isClosed) {
  call([&] {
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
        // At least two points are needed, with one weight for each.
        require(points.size() >= 2 && shares->get_Size() == int(points.size()));
        geo::NurbSpline s = spline(this);
        if (points.size() != s.control.size()) {  // the knots no longer fit: they become evenly spaced
          s.knots.clear();
          // A spline needs more points than its degree: degree 2 with two points drops to 1.
          s.degree = std::min(s.degree, int(points.size()) - 1);
        }
        s.control.clear();
        // The number of points added so far is also the index of the next weight.
        for (const XYZ& p : points) s.control.push_back({shares->get_Item(int(s.control.size())), geo::toVec(p)});
        // One weight that differs from the first, as in 1, 2, 1, makes the spline rational; equal
        // weights leave the flag as it was.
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
        // The values may change but not their number, which is tied to the degree and the control
        // points.
        require(values->get_Size() == int(s.knots.size()));
        s.knots.clear();
        for (const double knot : values) s.knots.push_back(knot);
        replace(changed(engine(this), std::move(s)), "Unable to modify the curve.");
      },
      ARG(knots));
}

}  // namespace Vantrel::Tarsil::DB
