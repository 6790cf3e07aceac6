// A bar's shape as a chain of straight segments: from the values of its parameters to a line, and back.
#pragma once
#include "engine/reinforcement/BarLine.h"
#include "engine/reinforcement/ShapeConstraint.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::RebarShapeBendAngle, Tarsil::DB::Structure::RebarShapeVertexTurn;
using ShapeConstraints = Arr<ShapeConstraint>;

struct ShapeSegment {
  ShapeConstraints constraints;
  static constexpr auto members() { return std::tuple(&ShapeSegment::constraints); }
};
struct ShapeVertex {  // a bend between two segments
  RebarShapeVertexTurn turn{};
  RebarShapeBendAngle angle = RebarShapeBendAngle::Right;
  ShapeConstraints constraints;  // a radius, or nothing: then it bends as the bar's type says
  static constexpr auto members() {
    return std::tuple(&ShapeVertex::turn, &ShapeVertex::angle, &ShapeVertex::constraints);
  }
};
// A dimension that holds nothing: its parameter tells what it measures of the finished line.
struct ListeningDimension {
  ElementId parameter;
  geo::Vec2 direction;
  int segment0 = 0, end0 = -1;  // an end: its bend; -1: the segment itself
  int segment1 = 0, end1 = -1;
  static constexpr auto members() {
    return std::tuple(&ListeningDimension::parameter, &ListeningDimension::direction, &ListeningDimension::segment0,
                      &ListeningDimension::end0, &ListeningDimension::segment1, &ListeningDimension::end1);
  }
};

struct SegmentShape {
  Arr<ShapeSegment> segments;
  Arr<ShapeVertex> vertices;  // one less
  int major = 0;              // keeps its direction where no segment has a fixed one
  Arr<ListeningDimension> listening;

  bool isComplete() const;  // each segment is held in direction and in length, or is a half turn
  bool isPossible() const;
  bool isHalfTurn(int segment) const;
  const ShapeConstraint* findDirection(int segment) const;  // that fixes it; null: it has none
  static constexpr auto members() {
    return std::tuple(&SegmentShape::segments, &SegmentShape::vertices, &SegmentShape::major, &SegmentShape::listening);
  }
};

double measure(const ShapeConstraint& constraint, const BarLine& line, int segment, const BarSize& size);
ShapeValues measureAll(const SegmentShape& shape, const BarLine& line, const BarSize& size);
double measure(const ListeningDimension& dimension, const BarLine& line, const BarSize& size);

// The line that has these values, from its first corner on. Like: a line that it had before, or nearly has; two lengths
// may have two lines. Nothing: there is no such line.
std::optional<BarLine> bendShape(const SegmentShape& shape, const ShapeValues& values, const BarSize& size,
                                 const BarLine* like = nullptr);

// How a line lies that has this shape, wherever it is drawn, from whichever end and side.
struct ShapeMatch {
  ShapeValues values;
  BarLine line;      // as the shape draws it
  geo::Vec2 origin;  // where that line's own origin lies, and how its x runs
  geo::Vec2 x{1, 0};
  bool mirrored = false;  // its y runs to the right of x
  bool reversed = false;  // it starts where the other one ends
  geo::Vec2 at(geo::Vec2 own) const {
    return origin + x * own.u + (mirrored ? geo::Vec2{x.v, -x.u} : geo::Vec2{-x.v, x.u}) * own.v;
  }
};
// First: the line of the shape's first values, by which a shape without fixed directions is turned. Complete works out
// the values that follow from others by formulas.
std::optional<ShapeMatch> matchShape(
    const SegmentShape& shape, const BarLine& line, const BarSize& size, const BarLine* first = nullptr,
    FunctionRef<void(ShapeValues&)> complete = [](ShapeValues&) {});

}  // namespace Vantrel::Engine
