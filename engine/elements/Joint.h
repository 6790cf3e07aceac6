// How elements meet where their curves end: walls in a corner, beams at a column, ducts at their connectors.
#pragma once
#include <optional>
#include <vector>
#include "runtime/enumerations/Elements.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::JoinType;

struct CurveEnd {
  Tarsil::DB::ElementId elementId;
  int number;  // 0: where its curve starts
  bool operator==(const CurveEnd&) const = default;
};

struct Joint {
  std::vector<CurveEnd> ends;                  // of others, in the same point
  std::vector<CurveEnd> beside;                // that end there, too, and concern nobody's end, as glass beside a wall
  std::vector<Tarsil::DB::ElementId> passing;  // others that go on there
  std::vector<Tarsil::DB::ElementId> passingBeside;  // that do so, and concern nobody's end, either
  std::optional<JoinType> type;                      // how the element ends there; none: such elements just meet
  bool isCorner() const { return ends.size() == 1 && passing.empty(); }
};

}  // namespace Vantrel::Engine
