/*
 * Turns elements into traces, so that those standing in one place can be found by comparing a
 * place and, for walls and levels, ranges. For each kind, fieldsOf gives the bits of the fields
 * whose change calls for a new look, and traceOf builds the trace, or gives none for an element
 * that cannot meet others. The two belong together: a change to a field that fieldsOf leaves out
 * does not by itself bring an element into the check.
 */
#include "engine/checks/meetings.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

// The same bits mean the same fields in all classes below E.
template<class E, auto... fields> static FieldSet fieldsIn(const ARuntimeClass& c) {
  static const FieldSet all = (classOf<E>().bitOf(fields) | ...);
  return c.isKindOf(classOf<E>()) ? all : 0;
}
static std::int64_t number(ElementId id) { return id.get_IntegerValue(); }

// --- marks

FieldSet SameMarks::fieldsOf(const ARuntimeClass& c) {
  const Field* mark = c.field(BuiltInParameter::ALL_MODEL_MARK);
  return mark ? mark->bit : 0;
}
const std::string& SameMarks::markOf(const Element& e) {
  // Static, because the caller gets a reference that must outlive this call.
  static const std::string none;
  const Field* mark = e.getRuntimeClass().field(BuiltInParameter::ALL_MODEL_MARK);
  return mark ? *static_cast<const std::string*>(mark->of(e)) : none;
}
std::optional<Trace> SameMarks::traceOf(const Element& e) const {
  const std::string& mark = markOf(e);
  // Without this, all unmarked elements of a category would share one place.
  if (mark.empty()) return {};
  return Trace{placeOf({number(e.getCategoryId()), std::int64_t(std::hash<std::string>()(mark))})};
}

// --- instances

FieldSet SamePlaces::fieldsOf(const ARuntimeClass& c) {
  using I = FamilyInstance;
  return fieldsIn<I, &I::typeId, &I::hostId, &I::along, &I::position, &I::angle, &I::flippedX, &I::flippedY>(c);
}
std::optional<Trace> SamePlaces::traceOf(const Element& e) const {
  const auto* i = cast<FamilyInstance>(&e);
  if (!i) return {};
  const XYZ& at = i->getLocation();
  return Trace{placeOf({number(i->typeId), number(i->hostId), coarse(at.get_X()), coarse(at.get_Y()),
                        coarse(at.get_Z()), coarse(i->angle), i->flippedX, i->flippedY})};
}

// --- walls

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
  // Curve parameters count from the line's own origin; adding how far that origin lies along the
  // direction makes those of different walls comparable. A wall with origin (10, 0) and direction
  // (-1, 0) from 2 to 5 is turned to (1, 0) with -5 to -2, and with 10 added covers 5 to 8.
  const double before = origin.x * along.x + origin.y * along.y;
  // The last part of the place is the sideways distance of the line from the zero point. The upper
  // ends are drawn in by kShortCurve, so walls that only touch end to end, or stand one on
  // another, share no piece.
  return Trace{placeOf({number(wall->levelId), coarse(along.x), coarse(along.y),
                        coarse(origin.y * along.x - origin.x * along.y)}),
               before + from, before + to - geo::kShortCurve, wall->baseOffset,
               wall->baseOffset + wall->height - geo::kShortCurve};
}

// --- levels

FieldSet SameElevations::fieldsOf(const ARuntimeClass& c) { return fieldsIn<Level, &Level::elevation>(c); }
std::optional<Trace> SameElevations::traceOf(const Element& e) const {
  const auto* level = cast<Level>(&e);
  if (!level) return {};
  // All levels have the same place, so the range alone decides: two meet when their elevations lie
  // less than kNear apart.
  return Trace{0, level->elevation, level->elevation + geo::kNear};
}

}  // namespace Vantrel::Engine
