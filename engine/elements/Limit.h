// Which numbers a field can hold, besides that they must be numbers. A trait of the field:
//   FIELD(double, height, 20.0, {BuiltInParameter::WALL_USER_HEIGHT_PARAM, Limit::Size});
// Parameters refuse any other value, and no transaction commits one.
#pragma once
#include <cstddef>
#include <cstdint>

namespace Vantrel::Engine {

enum class Limit : std::uint8_t {
  None,
  Size,    // of what is there, as a width or a height: no shorter than the shortest curve
  Offset,  // from a level or a line: down, too
  Factor,  // above 0
  Slope,   // an angle from the horizontal: neither level nor upright
};
struct Limits {
  double least, most;
};
extern const Limits limitsOf[];  // in the order of Limit

inline bool isWithin(Limit limit, double value) {
  const Limits& l = limitsOf[std::size_t(limit)];
  return value >= l.least && value <= l.most;
}

}  // namespace Vantrel::Engine
