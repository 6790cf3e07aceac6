/*
 * Works out the radius and angle of a bar bent as an arc from the values of its constraints, and
 * turns arcs and spirals into pieces. bendArc takes a radius constraint plus at most one other, or
 * two others without a radius, and solves for the centre line. It then measures the result against
 * every constraint, so contradictory or unreachable values end in no bar. measure and bendArc have
 * to treat the side of a radius in opposite ways, or that last check would fail.
 */
#include "engine/reinforcement/ArcShape.h"

namespace Vantrel::Engine {

using geo::kPi;

bool Spiral::isPossible() const {
  // The lower limit of the pitch comes before the division, which it keeps from zero. A height of
  // 0 is allowed, and NaN fails.
  return height >= 0 && height <= geo::kLongest && pitch >= geo::kShortCurve && pitch <= geo::kLongest &&
         baseTurns >= 0 && topTurns >= 0 && baseTurns <= 1000 && topTurns <= 1000 && height / pitch <= 10'000;
}

// Relies on the order of the kinds: those that tell a radius must stay next to each other.
static bool tellsRadius(const ShapeConstraint& c) {
  return c.kind >= ShapeConstraint::Radius && c.kind <= ShapeConstraint::Circumference;
}

static const ShapeConstraint* findRadius(const ArcShape& shape) {
  for (const ShapeConstraint& c : shape.constraints)
    if (tellsRadius(c)) return &c;
  return nullptr;
}

// Besides the radius, each kind once.
static std::vector<const ShapeConstraint*> othersOf(const ArcShape& shape) {
  std::vector<const ShapeConstraint*> others;
  for (const ShapeConstraint& c : shape.constraints)
    if (!tellsRadius(c) &&
        std::none_of(others.begin(), others.end(), [&](const ShapeConstraint* o) { return o->kind == c.kind; }))
      others.push_back(&c);
  return others;
}

bool ArcShape::isComplete() const {
  const bool hasRadius = findRadius(*this);
  // An arc needs two facts, and the radius counts as one of them. The other types need a radius,
  // since their angle can default to a full turn.
  return type == RebarShapeDefinitionByArcType::Arc ? hasRadius + othersOf(*this).size() >= 2 : hasRadius;
}

bool ArcShape::isPossible() const {
  if (!isMember(type) || !spiral.isPossible()) return false;
  for (const ShapeConstraint& c : constraints)
    if (!c.isPossible() || !c.isOfArcs()) return false;
  return true;
}

double measure(const ShapeConstraint& c, const ArcLine& line, const BarSize& size) {
  // The side moves the radius by half a bar: with 100, a bar of 10 and a side of +1, the radius is
  // 105 and the diameter 210. Length, chord and sagitta ignore it.
  const double radius = line.radius + int(c.side) * size.diameter / 2;
  switch (c.kind) {
    case ShapeConstraint::Radius:
      return radius;
    case ShapeConstraint::Diameter:
      return 2 * radius;
    case ShapeConstraint::Circumference:
      return 2 * kPi * radius;
    case ShapeConstraint::ArcLength:
      return line.radius * line.angle;
    case ShapeConstraint::ChordLength:
      return line.getChord();
    case ShapeConstraint::SagittaLength:
      return line.getSagitta();
    default:
      return 0;
  }
}

ShapeValues measureAll(const ArcShape& shape, const ArcLine& line, const BarSize& size) {
  ShapeValues values;
  for (const ShapeConstraint& c : shape.constraints)
    if (!find(values, c.parameter)) values.appendOne({c.parameter, measure(c, line, size)});
  return values;
}

// The half angle at which f, which grows or falls all the way, has the value.
template<class F> static double solve(F f, double value, double low, double high) {
  // Halves the range 60 times, which is as fine as a double can tell. A value that f never reaches
  // ends at a border of the range, and bendArc refuses it later.
  const bool grows = f(high) > f(low);
  for (int i = 0; i < 60; ++i) {
    const double middle = (low + high) / 2;
    ((f(middle) < value) == grows ? low : high) = middle;
  }
  return (low + high) / 2;
}

static double angleOf(ShapeConstraint::Kind kind, double value, double radius, const ArcLine* like) {
  if (kind == ShapeConstraint::ArcLength) return value / radius;
  // Clamping avoids NaN for a sagitta above the diameter; the final check then finds the mismatch.
  if (kind == ShapeConstraint::SagittaLength) return 2 * std::acos(std::clamp(1 - value / radius, -1.0, 1.0));
  // A chord fits two angles: 100 with a radius of 100 gives 60 or 300 degrees. The bar passed as
  // like decides, so one that was more than a half circle stays so.
  const double angle = 2 * std::asin(std::clamp(value / (2 * radius), -1.0, 1.0));
  return like && like->angle > kPi ? 2 * kPi - angle : angle;
}

// Without a radius: from two of length, chord and sagitta, the lesser kind first.
static ArcLine fromTwo(ShapeConstraint::Kind a, double x, ShapeConstraint::Kind b, double y) {
  double half = 0;
  // Chord and sagitta: a chord of 2 and a sagitta of 1 give a half angle of 90 degrees, and below
  // a radius of 1.
  if (a != ShapeConstraint::ArcLength) half = 2 * std::atan2(2 * y, x);
  else if (b == ShapeConstraint::ChordLength) half = solve([](double h) { return std::sin(h) / h; }, y / x, 1e-9, kPi);
  else half = solve([](double h) { return (1 - std::cos(h)) / h; }, 2 * y / x, 1e-9, 2.331122370414423);
  const double radius = a == ShapeConstraint::ArcLength ? x / (2 * half) : x / (2 * std::sin(half));
  return {radius, 2 * half};
}

std::optional<ArcLine> bendArc(const ArcShape& shape, const ShapeValues& values, const BarSize& size,
                               const ArcLine* like) {
  if (!shape.isComplete()) return {};
  const auto valueOf = [&](const ShapeConstraint& c) {
    const double* v = find(values, c.parameter);
    return v ? *v : 0;
  };
  std::vector<const ShapeConstraint*> others = othersOf(shape);
  // fromTwo expects its two kinds in this order.
  std::sort(others.begin(), others.end(), [](auto* a, auto* b) { return a->kind < b->kind; });
  ArcLine line{0, 2 * kPi};
  if (const ShapeConstraint* c = findRadius(shape)) {
    const double share = c->kind == ShapeConstraint::Radius ? 1 : c->kind == ShapeConstraint::Diameter ? 2 : 2 * kPi;
    line.radius = valueOf(*c) / share - int(c->side) * size.diameter / 2;
    // Must come before angleOf, which divides by the radius.
    if (line.radius < size.diameter / 2) return {};
    if (!others.empty()) line.angle = angleOf(others[0]->kind, valueOf(*others[0]), line.radius, like);
  } else line = fromTwo(others[0]->kind, valueOf(*others[0]), others[1]->kind, valueOf(*others[1]));
  // A plain arc ends at one full turn, while the other types may go round up to ten times.
  const double most = shape.type == RebarShapeDefinitionByArcType::Arc ? 2 * kPi : 20 * kPi;
  const double least = shape.type == RebarShapeDefinitionByArcType::LappedCircle ? 2 * kPi - geo::kNear : 0;
  if (line.angle < least) return {};  // its ends would not meet
  if (!(line.radius >= size.diameter / 2 && line.radius <= geo::kLongest && line.angle > 0 && line.angle <= most &&
        line.angle * line.radius >= geo::kShortCurve))
    return {};
  // At most two constraints went into the line; any further ones have to agree with it, within
  // kNear.
  for (const ShapeConstraint& c : shape.constraints)
    if (std::abs(measure(c, line, size) - valueOf(c)) > geo::kNear) return {};
  return line;
}

BarPieces piecesOf(const ArcLine& line, const geo::Frame& frame) {
  // An open arc is centred on the y axis: 90 degrees run from 45 to 135. From a full turn on, it
  // begins at x.
  const double start = line.angle < 2 * kPi ? (kPi - line.angle) / 2 : 0;
  const geo::Vec x = frame.x * std::cos(start) + frame.y * std::sin(start);
  return {{frame.origin, x, cross(frame.z(), x), line.radius, line.angle, 0}};
}

BarPieces piecesOf(const Spiral& s, double radius, const geo::Frame& frame) {
  BarPieces pieces;
  const geo::Vec up = frame.z();
  const auto add = [&](double height, double turns, double rise) {  // each begins where the one before has ended
    // Parts without turns are left out, and the next one then joins the last that was added.
    if (turns * 2 * kPi * radius < geo::kShortCurve) return;
    const double start = pieces.empty() ? 0 : pieces.back().size;
    // Turned on by what the part before has covered, so the ends meet. A height of 5 with a pitch
    // of 2 makes 2.5 turns, and the top turns begin half way round.
    const geo::Vec x = pieces.empty() ? frame.x : pieces.back().x * std::cos(start) + pieces.back().y * std::sin(start);
    pieces.push_back({frame.origin + up * height, x, cross(up, x), radius, turns * 2 * kPi, rise});
  };
  add(0, s.baseTurns, 0);
  add(0, s.height / s.pitch, s.height);
  add(s.height, s.topTurns, 0);
  return pieces;
}

}  // namespace Vantrel::Engine
