// How a segment, a bend or an arc of a bar's shape is held. Each of the kinds can be measured of any line: that gives
// the values of a line that is there, and tells when a line has the wanted ones.
#pragma once
#include <tuple>
#include "engine/geometry/vec.h"
#include "foundation/Arr.h"
#include "runtime/enumerations/Reinforcement.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementId, Tarsil::DB::Structure::RebarShapeArcReferenceType,
    Tarsil::DB::Structure::RebarShapeSegmentEndReferenceType;

struct ShapeConstraint {
  enum Kind : int {  // numbers in files: they stay as they are
    FixedDirection,
    AngleFromDirection,
    SegmentLength,
    ProjectedLength,
    HalfTurn,  // bent as the bar's type says
    HalfTurnRadius,
    HalfTurnLength,
    Radius,  // from here on of bends and arcs
    Diameter,
    Circumference,
    ArcLength,
    ChordLength,
    SagittaLength,
  };
  Kind kind = FixedDirection;
  ElementId parameter;  // that has the value; invalid: the kind needs none
  geo::Vec2 direction{1, 0};
  int sign = 0;  // the side of the direction on which a segment lies, or the way in which an angle grows; 1: left
  RebarShapeArcReferenceType side = RebarShapeArcReferenceType::Centerline;
  RebarShapeSegmentEndReferenceType start{}, end{};

  bool isLength() const { return kind == SegmentLength || kind == ProjectedLength; }
  bool isHalfTurn() const { return kind >= HalfTurn && kind <= HalfTurnLength; }
  bool needsParameter() const { return kind != FixedDirection && kind != HalfTurn; }
  bool isOfArcs() const { return kind >= Radius; }
  bool isPossible() const;  // by itself
  static constexpr auto members() {
    return std::tuple(&ShapeConstraint::kind, &ShapeConstraint::parameter, &ShapeConstraint::direction,
                      &ShapeConstraint::sign, &ShapeConstraint::side, &ShapeConstraint::start, &ShapeConstraint::end);
  }
};

struct ShapeValue {
  ElementId parameter;
  double value = 0;
  static constexpr auto members() { return std::tuple(&ShapeValue::parameter, &ShapeValue::value); }
};
using ShapeValues = Arr<ShapeValue>;
const double* find(const ShapeValues& values, ElementId parameter);  // null: there is none
void set(ShapeValues& values, ElementId parameter, double value);

}  // namespace Vantrel::Engine
