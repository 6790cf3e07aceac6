#include "engine/walls/checks.h"
#include "engine/checks/warnings.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

FieldSet OverlappingWalls::fieldsOf(const ARuntimeClass& c) {
  return fieldsIn<VWall, &VWall::axis, &VWall::levelId, &VWall::baseOffset>(c);
}
std::optional<Trace> OverlappingWalls::traceOf(const Element& e) const {
  const auto* wall = cast<VWall>(&e);
  const geo::Line* line = wall && wall->axis ? std::get_if<geo::Line>(&wall->axis->shape()) : nullptr;
  if (!line) return {};
  geo::Vec along = line->direction;
  double from = wall->axis->start(), to = wall->axis->end();
  if (along.x < -geo::kNear || (along.x < geo::kNear && along.y < 0)) {  // either way, it is the same line
    along = -along;
    from = -std::exchange(to, -from);
  }
  const geo::Vec& origin = line->origin;
  const double before = origin.x * along.x + origin.y * along.y;
  return Trace{placeOf({numberOf(wall->levelId), coarse(along.x), coarse(along.y),
                        coarse(origin.y * along.x - origin.x * along.y)}),
               before + from, before + to - geo::kShortCurve, wall->baseOffset,
               wall->baseOffset + wall->height - geo::kShortCurve};
}

static void checkOverlaps(ADocument& document) {
  warnOfMeetings<OverlappingWalls>(document, BuiltInFailures::OverlapFailures::WallsOverlap);
}
static void checkAxes(ADocument& document) {
  warnOfInaccurate(document, BuiltInFailures::InaccurateFailures::InaccurateWall, fieldsIn<VWall, &VWall::axis>);
}
std::span<const Check> VWall::getChecks() const {
  static constexpr Check all[]{checkOverlaps, checkAxes};
  return all;
}

}  // namespace Vantrel::Engine
