/*
 * Computes directions and vectors on plain lists of doubles, up to the complete axes of a
 * placement. Products and differences bring their directions to length 1 first. An unset direction
 * is an empty list, so the tests on dimension also pass on what is unset. BuildAxes and Build2Axes
 * fill in default axes and derive the others from them.
 */
#include "ifc/values/functions.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace IfcSchemaFunctions {
namespace {

double length(const Direction& d) { return std::sqrt(std::inner_product(d.begin(), d.end(), d.begin(), 0.0)); }

}  // namespace

Direction Normalise(Direction d) {
  const double l = length(d);
  // Written this way round, the test also catches a length that is not a number, besides zero and
  // the empty direction.
  if (!(l > 0)) return {};
  for (double& ratio : d) ratio /= l;
  return d;
}

Vector Normalise(const Vector& v) { return v.Magnitude == 0 ? Vector() : Vector(Normalise(v.Orientation)); }

Direction OrthogonalComplement(const Direction& d) { return Dim(d) == 2 ? Direction{-d[1], d[0]} : Direction(); }

Vector CrossProduct(const Direction& a, const Direction& b) {
  const Direction v = Normalise(a), w = Normalise(b);
  if (Dim(v) < 3 || Dim(w) < 3) return {};
  Direction product{v[1] * w[2] - v[2] * w[1], v[2] * w[0] - v[0] * w[2], v[0] * w[1] - v[1] * w[0]};
  const double l = length(product);
  // A zero product still has a value, with magnitude 0, unlike the unset answer above.
  return l > 0 ? Vector(std::move(product), l) : Vector(a, 0);
}

IfcReal DotProduct(const Direction& a, const Direction& b) {
  const Direction v = Normalise(a), w = Normalise(b);
  // The sum runs over the ratios of v, so w must have at least as many.
  if (v.empty() || Dim(w) < Dim(v)) return {};
  return std::inner_product(v.begin(), v.end(), w.begin(), 0.0);
}

Vector ScalarTimesVector(const IfcReal& factor, const Vector& v) {
  if (!factor.HasValue()) return {};
  Direction d = Normalise(v.Orientation);
  const double magnitude = v.Magnitude * factor.GetValue();
  if (magnitude < 0) std::ranges::transform(d, d.begin(), std::negate());
  return {std::move(d), std::fabs(magnitude)};
}

Vector VectorDifference(const Vector& a, const Vector& b) {
  const Direction v = Normalise(a.Orientation), w = Normalise(b.Orientation);
  if (Dim(v) != Dim(w)) return {};
  Direction difference;
  for (std::size_t i = 0; i < v.size(); ++i) difference.push_back(a.Magnitude * v[i] - b.Magnitude * w[i]);
  const double l = length(difference);
  return l > 0 ? Vector(std::move(difference), l) : Vector(v, 0);
}

Direction FirstProjAxis(const Direction& z, const Direction& wanted) {
  const Direction axis = Normalise(z);
  if (Dim(axis) != 3) return {};
  Direction x;
  if (wanted.empty()) {
    x = std::fabs(axis[0]) == 1 ? Direction{0, 1, 0} : Direction{1, 0, 0};
  } else {
    // Magnitude is 0 both for parallel directions and for an unset product, so one test covers
    // both.
    if (Dim(wanted) != 3 || CrossProduct(wanted, axis).Magnitude == 0) return {};
    x = Normalise(wanted);
  }
  // Subtracts from x its share along the axis, which leaves the part at a right angle to it.
  return Normalise(VectorDifference(x, ScalarTimesVector(DotProduct(x, axis), axis)).Orientation);
}

std::array<Direction, 2> Build2Axes(const Direction& x) {
  Direction first = Normalise(x);
  if (first.empty()) first = {1, 0};
  Direction second = OrthogonalComplement(first);
  return {std::move(first), std::move(second)};
}

std::array<Direction, 3> BuildAxes(const Direction& z, const Direction& x) {
  Direction third = Normalise(z);
  if (third.empty()) third = {0, 0, 1};
  // The order matters: x is fitted to z, then y is z cross x, which makes the axes right-handed.
  Direction first = FirstProjAxis(third, x);
  Direction second = Normalise(CrossProduct(third, first)).Orientation;
  return {std::move(first), std::move(second), std::move(third)};
}

}  // namespace IfcSchemaFunctions
