// The functions by which the schema computes directions and vectors, on plain values: they make no instances. Whoever
// is asked for what there is not answers an unset value, and one that is given goes through to the result.
#pragma once
#include <array>
#include <vector>
#include "ifc/values/values.h"

namespace IfcSchemaFunctions {

using Direction = std::vector<double>;  // its ratios; none: it is unset

struct Vector {  // unset without an orientation
  Vector() = default;
  Vector(Direction d, double magnitude = 1) : Orientation(std::move(d)), Magnitude(magnitude) {}
  bool HasValue() const { return !Orientation.empty(); }
  Direction Orientation;
  double Magnitude = 0;
};

inline std::size_t Dim(const Direction& d) { return d.size(); }
inline std::size_t Dim(const Vector& v) { return v.Orientation.size(); }
Direction Normalise(Direction);
Vector Normalise(const Vector&);                          // of length 1
Direction OrthogonalComplement(const Direction&);         // a quarter turn to the left, in the plane
Vector CrossProduct(const Direction&, const Direction&);  // of both at length 1, in space
IfcReal DotProduct(const Direction&, const Direction&);   // likewise
Vector ScalarTimesVector(const IfcReal&, const Vector&);  // whose length is never negative
Vector VectorDifference(const Vector&, const Vector&);

// The x axis that belongs to a z axis: as near to the wanted one as a right angle allows.
Direction FirstProjAxis(const Direction& z, const Direction& wanted);
// All axes, x first, each of length 1. Where none is given, they are those of the coordinates.
std::array<Direction, 2> Build2Axes(const Direction& x);
std::array<Direction, 3> BuildAxes(const Direction& z, const Direction& x);

}  // namespace IfcSchemaFunctions
