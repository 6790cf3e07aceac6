// How splines become Bézier pieces, and what those are worth at a parameter.
#pragma once
#include "engine/geometry/curve.h"

namespace Vantrel::Engine::geo {

inline constexpr int kMaxDegree = 15;

Curve::Jet evaluate(const Spline&, double parameter);
void split(NurbSpline&);                            // fills in breaks and points
void connect(HermiteSpline&);                       // the same, from its points, breaks and tangents
void smooth(HermiteSpline&, bool start, bool end);  // finds the tangents; start, end: that one too
std::vector<double> evenKnots(std::size_t points, int degree);

}  // namespace Vantrel::Engine::geo
