/*
 * Stores the values of an intersection or projection and throws when one is read that was not set.
 * Points use their own null state for this, the other values a std::optional.
 */
#include "interface/DB/geometry/IntersectionResult.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

// For an optional this overload is the more specialized one and wins over the one for points
// below.
template<class T> static const T& given(const std::optional<T>& value) {
  if (!value) throw Exceptions::InvalidOperationException("");
  return *value;
}
template<class P> static const P& given(const P& point) {
  if (point.IsNull()) throw Exceptions::InvalidOperationException("");
  return point;
}

XYZ IntersectionResult::get_XYZPoint() const {
  return call([&] { return given(point_); });
}
void IntersectionResult::set_XYZPoint(const XYZ& point) {
  call([&](const XYZ& value) { point_ = value; }, ARG(point));
}
UV IntersectionResult::get_UVPoint() const {
  return call([&] { return given(uv_); });
}
void IntersectionResult::set_UVPoint(const UV& point) {
  call([&](const UV& value) { uv_ = value; }, ARG(point));
}
double IntersectionResult::get_Parameter() const {
  return call([&] { return given(parameter_); });
}
// Any number counts as given once set, also 0 or NaN.
void IntersectionResult::set_Parameter(double parameter) { parameter_ = parameter; }
double IntersectionResult::get_Distance() const {
  return call([&] { return given(distance_); });
}
void IntersectionResult::set_Distance(double distance) { distance_ = distance; }
Ref<Edge> IntersectionResult::get_EdgeObject() const {
  return call([&] { return given(edge_); });
}
// A null edge that was set counts as given: the getter then returns null instead of throwing.
void IntersectionResult::set_EdgeObject(const Ref<Edge>& edge) { edge_ = edge; }
double IntersectionResult::get_EdgeParameter() const {
  return call([&] { return given(edgeParameter_); });
}
void IntersectionResult::set_EdgeParameter(double parameter) { edgeParameter_ = parameter; }

}  // namespace Vantrel::Tarsil::DB
