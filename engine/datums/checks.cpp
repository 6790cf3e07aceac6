// What datums check about themselves.
#include "engine/checks/warnings.h"
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/datums/RefPlane.h"

namespace Vantrel::Engine {

namespace {
// Reduces a level to a place, its coarse elevation, and a span from its elevation to geo::kNear
// above it, by which warnOfMeetings can compare levels at about the same height.
class SameElevations final : public Traces {  // of levels
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) { return fieldsIn<Level, &Level::elevation>(c); }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* level = cast<Level>(&e);
    if (!level) return {};
    return Trace{placeOf({coarse(level->elevation)}), level->elevation, level->elevation + geo::kNear};
  }
};
}  // namespace

static void checkLevels(ADocument& document) {
  warnOfMeetings<SameElevations>(document, BuiltInFailures::OverlapFailures::LevelsOverlap);
}
std::span<const Check> Level::getChecks() const {
  // The span that is returned points into this array, so it has to be static: a local one would be
  // gone when the caller reads it.
  static constexpr Check all[]{checkLevels};
  return all;
}

static void checkGrids(ADocument& document) {
  warnOfInaccurate(document, BuiltInFailures::InaccurateFailures::InaccurateGrid, fieldsIn<Grid, &Grid::line>);
}
std::span<const Check> Grid::getChecks() const {
  static constexpr Check all[]{checkGrids};
  return all;
}

static void checkPlanes(ADocument& document) {
  // A reference plane keeps one end, a direction and a reach, so its other end is worked out here.
  // The cast is unchecked and needs elements of that class.
  const auto ends = [](const Element& e) {
    const auto& plane = static_cast<const RefPlane&>(e);
    return Ends(geo::toVec(plane.freeEnd), geo::toVec(plane.getBubbleEnd()));
  };
  warnOfInaccurate(document, BuiltInFailures::InaccurateFailures::InaccurateRefPlane,
                   fieldsIn<RefPlane, &RefPlane::xVec>, ends);
}
std::span<const Check> RefPlane::getChecks() const {
  static constexpr Check all[]{checkPlanes};
  return all;
}

}  // namespace Vantrel::Engine
