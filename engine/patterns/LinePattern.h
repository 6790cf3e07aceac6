// Lines of dashes, spaces and dots. Lengths are feet on paper.
#pragma once
#include "engine/elements/FieldType.h"
#include "runtime/enumerations/Patterns.h"

namespace Vantrel::Engine {

using Tarsil::DB::LinePatternSegmentType;

struct LineSeg {
  LinePatternSegmentType type = LinePatternSegmentType::Invalid;
  double data = 0;  // its length; that of a dot has no meaning
  LineSeg() = default;
  LineSeg(LinePatternSegmentType t, double length) {
    setType(t);
    setData(length);
  }
  void setType(LinePatternSegmentType value) {
    if (!isMember(value)) throw ArgumentOutOfRangeException("type", "");
    type = value;
  }
  void setData(double value) {
    if (!(value >= 0 && value < 1e30)) throw ArgumentException("The length must not be negative.", "length");
    data = value;
  }
  static constexpr auto members() { return std::tuple(&LineSeg::type, &LineSeg::data); }
};

struct LinePattern {
  std::string name;
  Arr<LineSeg> segments;  // none: the line is solid
  static constexpr auto members() { return std::tuple(&LinePattern::name, &LinePattern::segments); }
};

}  // namespace Vantrel::Engine
