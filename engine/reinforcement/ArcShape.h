// A bar's shape as an arc, as a circle whose ends lap, or as a spiral.
#pragma once
#include "engine/reinforcement/BarLine.h"
#include "engine/reinforcement/BarPiece.h"
#include "engine/reinforcement/ShapeConstraint.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::RebarShapeDefinitionByArcType;

struct Spiral {  // of the middle of the bar
  double height = 10, pitch = 0.5;
  int baseTurns = 1, topTurns = 1;  // level ones at its foot and its head
  bool isPossible() const;
  static constexpr auto members() {
    return std::tuple(&Spiral::height, &Spiral::pitch, &Spiral::baseTurns, &Spiral::topTurns);
  }
};

struct ArcShape {
  RebarShapeDefinitionByArcType type{};
  Arr<ShapeConstraint> constraints;
  Spiral spiral;  // which a set begins with
  bool isComplete() const;
  bool isPossible() const;
  static constexpr auto members() { return std::tuple(&ArcShape::type, &ArcShape::constraints, &ArcShape::spiral); }
};

struct ArcLine {
  double radius = 0, angle = 0;  // of the middle; more than a turn where ends lap
  double getChord() const { return 2 * radius * std::sin(std::min(angle, 2 * geo::kPi) / 2); }
  double getSagitta() const { return radius * (1 - std::cos(angle / 2)); }
};
double measure(const ShapeConstraint& constraint, const ArcLine& line, const BarSize& size);
ShapeValues measureAll(const ArcShape& shape, const ArcLine& line, const BarSize& size);
// Like: what it was before; a radius and a chord may have two arcs. Nothing: there is no such arc.
std::optional<ArcLine> bendArc(const ArcShape& shape, const ShapeValues& values, const BarSize& size,
                               const ArcLine* like = nullptr);
// Around the frame's origin, counterclockwise; an arc has its middle in the direction of y.
BarPieces piecesOf(const ArcLine& line, const geo::Frame& frame);
BarPieces piecesOf(const Spiral& spiral, double radius, const geo::Frame& frame);

}  // namespace Vantrel::Engine
