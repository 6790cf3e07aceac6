/*
 * Finds out whether a drawn bar can be made with a given shape, and how it then lies. The line is
 * tried forwards and reversed, plain and mirrored. Each try is turned to lie as the shape does,
 * its parameters are measured, the caller completes them, and the shape is bent from these values.
 * The first try whose bent line comes near the drawn one is the match; values alone prove nothing,
 * as they may describe another line.
 */
#include "engine/reinforcement/SegmentShape.h"

namespace Vantrel::Engine {

using geo::Vec2;

static BarLine mirrored(BarLine line) {
  for (BarLine::Corner& c : line.corners) c.at.v = -c.at.v;
  return line;
}
static BarLine reversed(BarLine line) {
  std::reverse(line.corners.begin(), line.corners.end());
  std::swap(line.hooks[0], line.hooks[1]);
  return line;
}
static BarLine turned(BarLine line, double angle) {  // about its start, which becomes 0
  const Vec2 start = line.corners.front().at;
  for (BarLine::Corner& c : line.corners) c.at = turned(c.at - start, angle);
  return line;
}

static BarSize sizeOf(BarSize size, bool isReversed, bool isMirrored) {  // hooks are seen from the start
  if (isReversed) std::swap(size.hooks[0], size.hooks[1]);
  // Walking the bar backwards swaps left and right, and so does a mirror; both together cancel
  // out.
  if (isReversed != isMirrored)
    for (BarHook& h : size.hooks) h.turn = -h.turn;
  return size;
}

ShapeValues measureAll(const SegmentShape& shape, const BarLine& line, const BarSize& size) {
  ShapeValues values;
  const auto add = [&](const ShapeConstraint& c, int segment) {
    // Negative ids are not measured. A parameter used by several constraints takes its value from
    // the first; if the others disagree, the bent line shows it in matchShape.
    if (c.parameter.get_IntegerValue() < 0 || find(values, c.parameter)) return;
    values.appendOne({c.parameter, measure(c, line, segment, size)});
  };
  for (int i = 0; i < shape.segments.size(); ++i)
    for (const ShapeConstraint& c : shape.segments[i].constraints) add(c, i);
  for (int i = 0; i < shape.vertices.size(); ++i)
    for (const ShapeConstraint& c : shape.vertices[i].constraints) add(c, i + 1);  // the bend where that one starts
  return values;
}

// By which the line is turned so that it lies as the shape draws it.
static double findTurn(const SegmentShape& shape, const BarLine& line, const BarLine* first) {
  // The first segment with a fixed direction decides, half turns aside. Without one, the major
  // segment is laid along that of first, or along {1, 0}.
  for (int i = 0; i < shape.segments.size(); ++i)
    if (const ShapeConstraint* c = shape.findDirection(i); c && !shape.isHalfTurn(i))
      return angleBetween(line.directionFrom(line.cornerOf(i)), c->direction);
  // A major of -1 becomes 0, one too high the last. There must be at least one segment for this
  // range to exist.
  const int major = std::clamp(shape.major, 0, shape.segments.size() - 1);
  const Vec2 wanted = first ? first->directionFrom(first->cornerOf(major)) : Vec2{1, 0};
  return angleBetween(line.directionFrom(line.cornerOf(major)), wanted);
}

std::optional<ShapeMatch> matchShape(const SegmentShape& shape, const BarLine& drawn, const BarSize& drawnSize,
                                     const BarLine* first, FunctionRef<void(ShapeValues&)> complete) {
  const BarLine line = drawn.withoutHooks();
  // Hooks are taken off before counting, since the segments of a shape do not include them.
  if (line.segments() != shape.segments.size() || !shape.isComplete()) return {};
  for (const bool isReversed : {false, true})
    for (const bool isMirrored : {false, true}) {
      BarLine own = isReversed ? reversed(line) : line;
      if (isMirrored) own = mirrored(std::move(own));
      const Vec2 start = own.corners.front().at;
      const BarSize size = sizeOf(drawnSize, isReversed, isMirrored);
      const double turn = findTurn(shape, own, first);
      // Hooks go on after the turn and with the swapped sizes, so that they fit this way of
      // reading the line.
      own = turned(std::move(own), turn).withHooks(size);
      ShapeMatch match;
      match.values = measureAll(shape, own, size);
      complete(match.values);
      const std::optional<BarLine> bent = bendShape(shape, match.values, size, &own);
      if (!bent || !bent->isNear(own)) continue;
      match.line = *bent;
      match.mirrored = isMirrored;
      match.reversed = isReversed;
      // The direction in the drawing that turn brings to {1, 0}, which tells how the shape lies
      // there.
      match.x = turned(Vec2{1, 0}, -turn);
      match.origin = start;
      // Start and direction were taken from the mirrored line; the second flip brings them back to
      // the drawn one.
      if (isMirrored) match.x.v = -match.x.v, match.origin.v = -match.origin.v;
      return match;
    }
  return {};
}

}  // namespace Vantrel::Engine
