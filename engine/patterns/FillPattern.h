// Hatches: families of parallel lines, each dashed or not. Lengths are feet, on paper or in the model.
#pragma once
#include "engine/elements/FieldType.h"
#include "engine/geometry/vec.h"
#include "runtime/enumerations/Patterns.h"

namespace Vantrel::Engine {

using Tarsil::DB::FillPatternHostOrientation, Tarsil::DB::FillPatternTarget;

class FillGrid {
  Arr<double> segments_;  // lengths of dashes and spaces, in turns; none: the lines are not dashed
  double drawnShare() const;
public:
  double angle = 0;   // of the lines, counterclockwise from u
  double offset = 0;  // from each line to the next; 0: there are no lines
  double shift = 0;   // of each line against the one before, along itself
  geo::Vec2 origin;   // where a dash of the first line begins

  FillGrid() = default;
  FillGrid(double lineAngle, double spacing);
  const Arr<double>& getSegments() const { return segments_; }
  void setSegments(Arr<double> lengths);
  bool isEqual(const FillGrid& other) const;

  double calculateLinesPerLength() const;  // across the lines
  double calculateLengthPerArea() const;   // of dashes
  double calculateStrokesPerArea() const;  // how many dashes; lines that are not dashed count for none
  geo::Vec2 getSegmentDirection() const;   // along the lines
  geo::Vec2 getHatchingDirection() const;  // square to them, towards the next
  int getPointLineZone(geo::Vec2 point, geo::Vec2* nearest = nullptr) const;  // the closest line, from 0 at the origin
  bool expandDots();

  static constexpr auto members() {
    return std::tuple(&FillGrid::segments_, &FillGrid::angle, &FillGrid::offset, &FillGrid::shift, &FillGrid::origin);
  }
};

class FillPattern {
  Arr<FillGrid> grids_;
  double sum(double (FillGrid::*measure)() const) const;
public:
  std::string name;
  FillPatternTarget target = FillPatternTarget::Drafting;
  FillPatternHostOrientation hostOrientation = FillPatternHostOrientation::ToView;

  FillPattern() = default;
  FillPattern(std::string patternName, FillPatternTarget on, FillPatternHostOrientation orientation);
  const Arr<FillGrid>& getFillGrids() const { return grids_; }
  void setFillGrids(Arr<FillGrid> grids) { grids_ = std::move(grids); }
  const FillGrid& getFillGrid(int gridIdx) const;
  void setFillGrid(int gridIdx, const FillGrid& grid);
  int getNumGrids() const { return grids_.size(); }
  bool isSolidFill() const { return grids_.empty(); }
  bool isEqual(const FillPattern& other) const;
  double getLengthPerArea() const { return sum(&FillGrid::calculateLengthPerArea); }
  double getStrokesPerArea() const { return sum(&FillGrid::calculateStrokesPerArea); }
  double getLinesPerLength() const { return sum(&FillGrid::calculateLinesPerLength); }
  bool expandDots();  // makes short dashes of those without a length; false: there was none
  FillPattern turned(double angle) const;

  static constexpr auto members() {
    return std::tuple(&FillPattern::grids_, &FillPattern::name, &FillPattern::target, &FillPattern::hostOrientation);
  }
};

}  // namespace Vantrel::Engine
