// What a bar's shape consists of, apart from any model: the parameters that measure it, and what they hold.
#pragma once
#include "engine/families/Formula.h"
#include "engine/reinforcement/ArcShape.h"
#include "engine/reinforcement/SegmentShape.h"

namespace Vantrel::Engine {

struct ShapeParameter {
  ElementId id;
  double value = 0;  // which a new bar begins with
  Formula formula;   // empty: users choose the value
  static constexpr auto members() {
    return std::tuple(&ShapeParameter::id, &ShapeParameter::value, &ShapeParameter::formula);
  }
};

// A bar as it is bent, in the plane of its shape: it leaves that along z only.
struct BentBar {
  std::optional<BarLine> line;  // by segments
  std::optional<ArcLine> arc;
  BarPieces pieces;
  bool isTight = false;  // its bends have no room, and are narrower than they should be
};

// Beside the flat shape there may be a second copy of it, and straight pieces that lead away at its ends.
struct SeveralPlanes {
  double bendDiameter = 0;  // of the inner side
  ElementId depthParamId;
  bool hasDuplicate = false, hasStart = false, hasEnd = false;
  bool isPossible() const;  // all of it is one bar
  static constexpr auto members() {
    return std::tuple(&SeveralPlanes::bendDiameter, &SeveralPlanes::depthParamId, &SeveralPlanes::hasDuplicate,
                      &SeveralPlanes::hasStart, &SeveralPlanes::hasEnd);
  }
};

geo::Vec2 sizeOf(const BentBar& bar, double diameter);  // outside to outside, along x and y

struct ShapeDefinition {
  bool isArc = false;
  Arr<ShapeParameter> parameters;
  SegmentShape bySegments;
  ArcShape byArc;

  ShapeDefinition() = default;
  explicit ShapeDefinition(int segments);
  explicit ShapeDefinition(RebarShapeDefinitionByArcType type);

  const ShapeParameter* findParameter(ElementId id) const;  // null: there is none
  bool isComplete() const { return isArc ? byArc.isComplete() : bySegments.isComplete(); }
  bool isPossible() const;
  bool hasCircles() const;  // its formulas need their own results
  ShapeValues getFirstValues() const;
  // Works out what follows by formulas. Throws where there is no number, as for 1 / 0.
  void complete(ShapeValues& values) const;

  // Nothing: there is no such bar. Its values are complete.
  std::optional<BentBar> bend(const ShapeValues& values, const BarSize& size, const Spiral& spiral,
                              const SeveralPlanes* planes = nullptr, const BentBar* like = nullptr) const;
  // The values of a bar that is so wide and so high, outside to outside. Nothing: it cannot be.
  std::optional<ShapeValues> stretch(const ShapeValues& values, const BarSize& size, geo::Vec2 wanted) const;
  void listen(ShapeValues& values, const BentBar& bar, const BarSize& size) const;  // what its dimensions only tell
  static constexpr auto members() {
    return std::tuple(&ShapeDefinition::isArc, &ShapeDefinition::parameters, &ShapeDefinition::bySegments,
                      &ShapeDefinition::byArc);
  }
};

}  // namespace Vantrel::Engine
