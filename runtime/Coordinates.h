// What XYZ and UV have in common. A value never changes; every result is a new one, and its coordinates are finite.
#pragma once
#include <concepts>
#include <cstddef>
#include "runtime/FunctionId.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {

template<class N> concept Null = std::same_as<N, std::nullptr_t>;  // a template, so that 0 is never taken for null

struct CoordinateTexts {  // what exceptions say of one of the classes
  const char *names[3], *indexes, *tolerance;
  const char *constructor, *item, *plus, *minus, *times, *over;  // functions that the compiler names otherwise
};

template<class Self, int size> class Coordinates {
  double at_[size]{};
public:
  bool IsNull() const { return at_[0] != at_[0]; }
  bool isPossible() const;  // asked of what comes from a file
  double get_Item(int idx) const;

  bool IsZeroLength() const;  // each coordinate is below 1e-09
  bool IsUnitLength() const;
  double GetLength() const;
  Self Normalize() const;  // zero when it is too short to have a direction
  Self Add(const Self& source) const;
  Self Subtract(const Self& source) const;
  Self Negate() const;
  Self Multiply(double value) const;
  Self Divide(double value) const;
  double DotProduct(const Self& source) const;
  double DistanceTo(const Self& source) const;
  // The tolerance is a share of both sizes, no distance: 1000 and 1000.000001 are almost equal, 0 and 0.000001 not.
  bool IsAlmostEqualTo(const Self& source, double tolerance = 1e-9) const;
  String ToString() const;  // "(1.000000000, 2.000000000, 3.000000000)", whatever the locale

  friend Self operator+(const Self& left, const Self& right) { return plus(left, right); }
  friend Self operator-(const Self& left, const Self& right) { return minus(left, right); }
  friend Self operator-(const Self& source) { return minus(source); }
  friend Self operator*(const Self& left, double value) { return times(left, value, "left"); }
  friend Self operator*(double value, const Self& right) { return times(right, value, "right"); }
  friend Self operator/(const Self& left, double value) { return over(left, value); }

protected:
  Coordinates() = default;
  explicit Coordinates(std::nullptr_t) : at_{__builtin_nan("")} {}
  template<std::same_as<double>... D>
  requires(sizeof...(D) == size) explicit Coordinates(D... values) : at_{values...} {
    for (int i = 0; i < size; ++i)
      if (at_[i] - at_[i] != 0) [[unlikely]]
        refuse(i);
  }
  double at(int coordinate) const { return at_[coordinate]; }

private:
  [[noreturn]] static void refuse(int coordinate);
  template<class F> static Self make(F coordinate);
  static Self plus(const Self& left, const Self& right);
  static Self minus(const Self& left, const Self& right);
  static Self minus(const Self& source);
  static Self times(const Self& vector, double value, const char* name);
  static Self over(const Self& left, double value);
};

}  // namespace Vantrel::Tarsil::DB
