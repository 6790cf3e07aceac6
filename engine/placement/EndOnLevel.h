// Says in the source of a class which of its fields names a second level, with which one end of its line goes, as that
// of a brace which reaches up to the next storey. What repeats such elements asks it: each ends where its storey does.
//   static const EndOnLevel endOfBraces([](const Element& e) { … });
#pragma once
#include <cmath>
#include <vector>
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class EndOnLevel {
  using Told = ElementId (*)(const Element&);
  static std::vector<Told>& all() {
    static std::vector<Told> all;
    return all;
  }
public:
  static constexpr double kNearLevel = 3;  // a beam may lie so far below
  explicit EndOnLevel(Told levelOf) { all().push_back(levelOf); }
  static ElementId levelOf(const Element& e) {  // invalid: all of it goes with its own
    for (const Told levelOf : all())
      if (const ElementId id = levelOf(e); id != ElementId()) return id;
    return {};
  }
  // Which end of a line that is.
  static int endOf(const geo::Curve& line, bool isUpper) { return (line.to().z > line.from().z) == isUpper; }
  // Whether the other end stands nowhere near its own level: a knee brace hangs below its beam, and goes as a whole.
  static bool hangs(const geo::Curve& line, int end, double ownLevel) {
    return std::abs((end ? line.from() : line.to()).z - ownLevel) > kNearLevel + geo::kNear;
  }
  static geo::Curve raised(const geo::Curve& line, int end, double by, bool hangs) {
    const geo::Vec up{0, 0, by};
    if (hangs) return geo::Curve::line(line.from() + up, line.to() + up);
    return geo::Curve::line(end ? line.from() : line.from() + up, end ? line.to() + up : line.to());
  }
};

}  // namespace Vantrel::Engine
