/*
 * Calculates with points and vectors of two or three coordinates, and refuses what has no finite
 * result. The shared template does the work for XYZ and UV; what differs between them in messages
 * and function names comes from their texts. Results that are vectors pass through the
 * constructor, which throws when a coordinate is not finite, so an overflow is caught there.
 * Operators check their operands first, under their own name, and then hand over to the named
 * methods, which check again.
 */
#include "runtime/Coordinates.h"
#include <charconv>
#include <cmath>
#include <numbers>
#include "runtime/Exceptions.h"
#include "runtime/UV.h"
#include "runtime/XYZ.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

namespace {

// Used on different measures: on single coordinates, on divisors, on the distance of a length from
// 1, and in Normalize on the square of a length.
constexpr double kTolerance = 1e-9;

// Returns its argument, so that a check can stand inside an expression. Where the caller leaves
// out the last argument, the exception names the calling method, as the tests expect of
// DotProduct.
template<class P> const P& given(const P& value, const char* name, const FunctionId& at = {}) {
  if (value.IsNull()) throw ArgumentNullException(name, "Value cannot be null.", at);
  return value;
}
double finite(double value, const FunctionId& at = {}) {
  if (!std::isfinite(value)) throw ArgumentException("value must be a finite number.", "value", at);
  return value;
}
// Finite comes first, because NaN compares as false and would pass the test for zero. It gets the
// same function id, so that both failures name one function. 1e-10 is refused, 2e-9 is accepted.
double divisor(double value, const FunctionId& at = {}) {
  if (std::abs(finite(value, at)) < kTolerance) throw ArgumentException("Cannot devide by zero.", "value", at);
  return value;
}
// A negative result of atan2 moves up by a full turn: sine -1 and cosine 0 give -pi/2, which
// becomes 3 pi/2.
double turn(double sine, double cosine) {  // 0 to 2 pi
  const double angle = std::atan2(sine, cosine);
  return angle < 0 ? angle + 2 * std::numbers::pi : angle;
}

}  // namespace

// The order is that of the fields in CoordinateTexts; all are strings, so the compiler would not
// notice two that are swapped.
const CoordinateTexts XYZ::texts{{"x", "y", "z"},
                                 "idx can be only 0, 1, 2.",
                                 "tolerance must be greater than zero.",
                                 "Vantrel::Tarsil::DB::XYZ::XYZ",
                                 "Vantrel::Tarsil::DB::XYZ::default::get",
                                 "Vantrel::Tarsil::DB::XYZ::operator +",
                                 "Vantrel::Tarsil::DB::XYZ::operator -",
                                 "Vantrel::Tarsil::DB::XYZ::operator *",
                                 "Vantrel::Tarsil::DB::XYZ::operator /"};
const CoordinateTexts UV::texts{{"u", "v"},
                                "idx can be only 0 or 1.",
                                "tolerance must be no less than zero.",
                                "Vantrel::Tarsil::DB::UV::UV",
                                "Vantrel::Tarsil::DB::UV::default::get",
                                "Vantrel::Tarsil::DB::UV::operator +",
                                "Vantrel::Tarsil::DB::UV::operator -",
                                "Vantrel::Tarsil::DB::UV::operator *",
                                "Vantrel::Tarsil::DB::UV::operator /"};

// --- both classes

template<class Self, int size> void Coordinates<Self, size>::refuse(int coordinate) {
  // Called by the constructor for the first coordinate that is NaN or infinite: XYZ(1, NaN,
  // infinity) complains about y.
  const char* name = Self::texts.names[coordinate];
  throw ArgumentException(std::string(name) + " must be a finite number.", name, FunctionId(Self::texts.constructor));
}
// Calls the function once for each index and passes the results to the constructor, which takes
// exactly as many numbers as the class has coordinates.
template<class Self, int size> template<class F> Self Coordinates<Self, size>::make(F coordinate) {
  if constexpr (size == 3) return {coordinate(0), coordinate(1), coordinate(2)};
  else return {coordinate(0), coordinate(1)};
}

// Null is a NaN in the first coordinate, so that is let through even though it is not finite. A
// NaN or infinity elsewhere is not.
template<class Self, int size> bool Coordinates<Self, size>::isPossible() const {
  bool finite = true;
  for (const double c : at_) finite &= std::isfinite(c);
  return finite || IsNull();
}
template<class Self, int size> double Coordinates<Self, size>::get_Item(int idx) const {
  if (idx < 0 || idx >= size)
    throw ArgumentOutOfRangeException("idx", Self::texts.indexes, FunctionId(Self::texts.item));
  return at_[idx];
}

template<class Self, int size> bool Coordinates<Self, size>::IsZeroLength() const {
  bool zero = true;
  for (const double c : at_) zero &= std::abs(c) < kTolerance;
  return zero;
}
template<class Self, int size> bool Coordinates<Self, size>::IsUnitLength() const {
  return std::abs(GetLength() - 1) < kTolerance;
}
template<class Self, int size> double Coordinates<Self, size>::GetLength() const {
  double squares = 0;
  for (const double c : at_) squares += c * c;
  return std::sqrt(squares);
}
// Compares the squared length, so the limit for the length is about 3.2e-5: 1e-5 gives the zero
// vector, 1e-4 a unit vector. What passes is long enough for Divide to accept. Null throws in
// DotProduct.
template<class Self, int size> Self Coordinates<Self, size>::Normalize() const {
  const Self& self = static_cast<const Self&>(*this);
  return DotProduct(self) < kTolerance ? Self() : Divide(GetLength());
}

// Only the argument is checked for null. If this vector itself is null, its NaN reaches the
// constructor, which refuses it as a coordinate.
template<class Self, int size> Self Coordinates<Self, size>::Add(const Self& source) const {
  given(source, "source");
  return make([&](int i) { return at_[i] + source.at_[i]; });
}
template<class Self, int size> Self Coordinates<Self, size>::Subtract(const Self& source) const {
  given(source, "source");
  return make([&](int i) { return at_[i] - source.at_[i]; });
}
template<class Self, int size> Self Coordinates<Self, size>::Negate() const {
  return make([&](int i) { return -at_[i]; });
}
template<class Self, int size> Self Coordinates<Self, size>::Multiply(double value) const {
  finite(value);
  return make([&](int i) { return at_[i] * value; });
}
template<class Self, int size> Self Coordinates<Self, size>::Divide(double value) const {
  divisor(value);
  return make([&](int i) { return at_[i] / value; });
}

template<class Self, int size> double Coordinates<Self, size>::DotProduct(const Self& source) const {
  given(source, "source");
  double sum = 0;
  for (int i = 0; i < size; ++i) sum += at_[i] * source.at_[i];
  return sum;
}
template<class Self, int size> double Coordinates<Self, size>::DistanceTo(const Self& source) const {
  given(source, "source");
  return Subtract(source).GetLength();
}
template<class Self, int size>
bool Coordinates<Self, size>::IsAlmostEqualTo(const Self& source, double tolerance) const {
  given(source, "source");
  if (tolerance < 0) throw ArgumentException(Self::texts.tolerance, "tolerance");
  // The gap is measured against the sizes, all squared to do without roots. For 1000 and
  // 1000.000001 the gap is 1e-12 and the limit about 2e-12, so they are equal. For 0 and 1e-6 the
  // limit is only 1e-30. The first comparison in the result covers two vectors that are both close
  // to zero, where the limit itself all but vanishes.
  double sizes = 0, gap = 0;
  for (int i = 0; i < size; ++i) {
    sizes += at_[i] * at_[i] + source.at_[i] * source.at_[i];
    gap += (at_[i] - source.at_[i]) * (at_[i] - source.at_[i]);
  }
  return sizes < tolerance * tolerance || gap < sizes * tolerance * tolerance;
}

template<class Self, int size> String Coordinates<Self, size>::ToString() const {
  std::string text;
  for (const double c : at_) {
    char digits[400];  // the greatest number has 309 before the point
    const std::string_view number(digits, std::to_chars(digits, std::end(digits), c, std::chars_format::fixed, 9).ptr);
    // Small negative numbers such as -1e-12 round to a zero with a sign, which is cut off. The
    // comparison is made on the text, because only there is the rounding done.
    text.append(text.empty() ? "(" : ", ").append(number == "-0.000000000" ? number.substr(1) : number);
  }
  return text + ")";
}

// The left operand is checked before the right one, so null + null complains about "left".
template<class Self, int size> Self Coordinates<Self, size>::plus(const Self& left, const Self& right) {
  const FunctionId at(Self::texts.plus);
  return given(left, "left", at).Add(given(right, "right", at));
}
template<class Self, int size> Self Coordinates<Self, size>::minus(const Self& left, const Self& right) {
  const FunctionId at(Self::texts.minus);
  return given(left, "left", at).Subtract(given(right, "right", at));
}
template<class Self, int size> Self Coordinates<Self, size>::minus(const Self& source) {
  return given(source, "source", FunctionId(Self::texts.minus)).Negate();
}
// The name tells on which side of the operator the vector stood. It is checked before the number:
// NaN * null is reported as a null vector.
template<class Self, int size> Self Coordinates<Self, size>::times(const Self& vector, double value, const char* name) {
  const FunctionId at(Self::texts.times);
  return given(vector, name, at).Multiply(finite(value, at));
}
template<class Self, int size> Self Coordinates<Self, size>::over(const Self& left, double value) {
  const FunctionId at(Self::texts.over);
  return given(left, "left", at).Divide(divisor(value, at));
}

// The bodies of the template stand only in this file, so these two lines make the code that other
// files link to. Another class or size would need a line too.
template class Coordinates<XYZ, 3>;
template class Coordinates<UV, 2>;

// --- one alone

XYZ XYZ::CrossProduct(const XYZ& source) const {
  given(source, "source");
  return {at(1) * source.at(2) - at(2) * source.at(1), at(2) * source.at(0) - at(0) * source.at(2),
          at(0) * source.at(1) - at(1) * source.at(0)};
}
// Checks both here, so that an exception names this method and its own parameters instead of the
// "source" of the methods it calls.
double XYZ::TripleProduct(const XYZ& middle, const XYZ& right) const {
  given(middle, "middle");
  given(right, "right");
  return CrossProduct(middle).DotProduct(right);
}
// From 0 to pi, without a direction, since a length is not negative. Neither vector has to be a
// unit vector: their lengths scale both arguments of atan2 alike.
double XYZ::AngleTo(const XYZ& source) const {
  given(source, "source");
  return std::atan2(CrossProduct(source).GetLength(), DotProduct(source));
}
double XYZ::AngleOnPlaneTo(const XYZ& right, const XYZ& normal) const {
  given(right, "right");
  given(normal, "normal");
  if (!normal.IsUnitLength()) throw ArgumentException("norm vector must be normal.", "normal");
  // Measures the angle between the shadows of both vectors on the plane. The triple product
  // ignores what lies along the normal; from the dot product it is subtracted. For (1, 0, 1) and
  // (0, 1, -1) about z the sine is 1 and the cosine -1 + 1 = 0, so the angle is pi/2. A normal of
  // another length would scale the two parts differently.
  return turn(TripleProduct(right, normal), DotProduct(right) - DotProduct(normal) * right.DotProduct(normal));
}

double UV::CrossProduct(const UV& source) const {
  given(source, "source");
  return at(0) * source.at(1) - at(1) * source.at(0);
}
// Unlike the angle of XYZ this one has a direction: from V to U it is 3 pi/2, from U to V pi/2.
double UV::AngleTo(const UV& source) const {
  given(source, "source");
  return turn(CrossProduct(source), DotProduct(source));
}

}  // namespace Vantrel::Tarsil::DB
