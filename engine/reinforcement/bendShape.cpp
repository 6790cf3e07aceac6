/*
 * Bends a bar: it turns a shape's constraints and their values into a centre line with corners and
 * radii. bendShape asks isComplete first, then Bender finds the radii, makes a first guess for the
 * segments and corrects them in rounds until measure gives the wanted lengths. measure is both the
 * solver's target and the last check in isWanted, so what it counts as a length decides what fits.
 * Values that cannot be met give an empty result.
 */
#include "engine/reinforcement/SegmentShape.h"

namespace Vantrel::Engine {

using geo::Vec2, geo::kPi;

// Where a length ends, from the corner at that end of a segment: along the segment and out of it, and to its left.
static Vec2 tipOf(const BarLine& line, int corner, RebarShapeSegmentEndReferenceType reference, double diameter) {
  // The radius is that of the centre line. With radius 40, diameter 20 and a right angle, Straight
  // gives -40, where the bend begins, and the outer side gives 50 * 1 - 40 = 10. A turn of 120
  // degrees gives 50 - 69.3 = -19.3, as min holds the tangent at 1.
  const double turn = line.turnAt(corner), radius = line.corners[std::size_t(corner)].radius;
  const double tangent = std::tan(std::abs(turn) / 2);
  if (reference == RebarShapeSegmentEndReferenceType::Straight) return {-radius * tangent, 0};
  // The outer sides meet there; at a bend of more than a right angle, its outermost point counts.
  const double outer = (radius + diameter / 2) * std::min(1.0, tangent) - radius * tangent;
  // A bar that turns left has its outer side on the right, hence the minus.
  return {outer, tangent < 1e-9 ? 0 : (turn > 0 ? -diameter : diameter) / 2};
}

// Adds both tips to the way from corner to corner, then projects the sum. A segment of 200 between
// two right angles, at diameter 20 and measured outside along itself, gives 200 + 10 + 10 = 220.
// The sideways part counts in slanted directions: bends to the same side cancel there, bends to
// opposite sides add up to a diameter.
static double lengthAlong(const BarLine& line, int first, Vec2 direction, const ShapeConstraint& c, double diameter) {
  const Vec2 way = line.corners[std::size_t(first) + 1].at - line.corners[std::size_t(first)].at;
  const Vec2 u = line.directionFrom(first);
  const Vec2 a = tipOf(line, first, c.start, diameter), b = tipOf(line, first + 1, c.end, diameter);
  return dot(way + u * (a.u + b.u) + Vec2{-u.v, u.u} * (b.v - a.v), direction);
}

// FixedDirection and HalfTurn give a deviation, which isWanted compares with 0 if they have no
// value. radiusOf solves the radius cases the other way round, so the two must change together.
double measure(const ShapeConstraint& c, const BarLine& line, int segment, const BarSize& size) {
  const int first = line.cornerOf(segment);
  const double radius = line.corners[std::size_t(first)].radius;
  const Vec2 direction = c.direction * (1 / length(c.direction));
  switch (c.kind) {
    case ShapeConstraint::FixedDirection:
      return angleBetween(direction, line.directionFrom(first));
    case ShapeConstraint::AngleFromDirection:
      return angleBetween(direction, line.directionFrom(first)) * (c.sign < 0 ? -1 : 1);
    case ShapeConstraint::SegmentLength:
      return lengthAlong(line, first, line.directionFrom(first), c, size.diameter);
    case ShapeConstraint::ProjectedLength:
      return lengthAlong(line, first, direction, c, size.diameter);
    case ShapeConstraint::HalfTurn:
      return radius - size.radius;
    case ShapeConstraint::HalfTurnLength:
      return radius * kPi;
    case ShapeConstraint::HalfTurnRadius:
    case ShapeConstraint::Radius:
      return radius + int(c.side) * size.diameter / 2;
    case ShapeConstraint::Diameter:
      return 2 * radius + int(c.side) * size.diameter;
    default:
      return 0;
  }
}

// The distance is taken along the direction and has no sign. A negative end means the middle of
// the segment between its corners; otherwise it is the outer side at its start (0) or its end (1).
double measure(const ListeningDimension& d, const BarLine& line, const BarSize& size) {
  const Vec2 direction = d.direction * (1 / length(d.direction));
  const auto placeOf = [&](int segment, int end) {
    const int first = line.cornerOf(segment);
    const Vec2 from = line.corners[std::size_t(first)].at, to = line.corners[std::size_t(first) + 1].at;
    if (end < 0) return dot((from + to) * 0.5, direction);
    const Vec2 u = line.directionFrom(first);
    const Vec2 tip = tipOf(line, first + end, RebarShapeSegmentEndReferenceType::Exterior, size.diameter);
    return dot((end ? to : from) + u * (end ? tip.u : -tip.u) + Vec2{-u.v, u.u} * tip.v, direction);
  };
  return std::abs(placeOf(d.segment1, d.end1) - placeOf(d.segment0, d.end0));
}

bool SegmentShape::isHalfTurn(int segment) const {
  for (const ShapeConstraint& c : segments[segment].constraints)
    if (c.isHalfTurn()) return true;
  return false;
}

const ShapeConstraint* SegmentShape::findDirection(int segment) const {
  for (const ShapeConstraint& c : segments[segment].constraints)
    if (c.kind == ShapeConstraint::FixedDirection) return &c;
  return nullptr;
}

namespace {
// AsBefore and AsBehind run against the segment two places before or behind, across a half turn.
// Major may lie anywhere, as nothing else in the shape tells a direction.
enum class Held { Not, Directly, ByLengths, AsBefore, AsBehind, Major, HalfTurn };  // in direction

// What one segment is held by.
struct Holds {
  Held held = Held::Not;
  const ShapeConstraint* direction = nullptr;
  const ShapeConstraint* lengths[2]{};  // the second one where they give the direction, too
};
}  // namespace

static bool areApart(const ShapeConstraint& a, const ShapeConstraint& b) {  // they tell of two directions
  if (a.kind != b.kind) return true;
  // Two lengths along the segment say the same thing, and so do projections on parallel
  // directions. lackOf could not solve for a way from such a pair.
  return a.kind == ShapeConstraint::ProjectedLength &&
         std::abs(cross(a.direction, b.direction)) > 1e-6 * length(a.direction) * length(b.direction);
}

static Holds holdsOf(const SegmentShape& shape, int segment) {
  Holds h;
  for (const ShapeConstraint& c : shape.segments[segment].constraints) {
    if (c.isHalfTurn()) h.held = Held::HalfTurn;
    // A fixed direction wins over an angle, whatever their order.
    if (c.kind == ShapeConstraint::FixedDirection || (c.kind == ShapeConstraint::AngleFromDirection && !h.direction))
      h.direction = &c;
    if (!c.isLength()) continue;
    // Lengths beyond these two do not steer the solver, but isWanted still checks them.
    if (!h.lengths[0]) h.lengths[0] = &c;
    else if (!h.lengths[1] && areApart(*h.lengths[0], c)) h.lengths[1] = &c;
  }
  if (h.held == Held::HalfTurn) return h;
  if (h.direction) h.held = Held::Directly;
  else if (h.lengths[1]) h.held = Held::ByLengths;
  return h;
}

// Segments beside a half turn run against each other: one of them tells the other's direction.
static std::vector<Holds> holdsOf(const SegmentShape& shape) {
  const int n = shape.segments.size();
  std::vector<Holds> all;
  bool hasDirection = false;
  for (int i = 0; i < n; ++i) {
    all.push_back(holdsOf(shape, i));
    hasDirection |= all.back().held == Held::Directly || all.back().held == Held::ByLengths;
  }
  // This has to come before the two passes below, as they carry the major segment's direction
  // across half turns.
  if (!hasDirection && shape.major >= 0 && shape.major < n && all[std::size_t(shape.major)].held == Held::Not)
    all[std::size_t(shape.major)].held = Held::Major;
  // Going up passes a direction on in one sweep: with half turns at 1 and 3, segment 2 follows 0,
  // then 4 follows 2. The sweep down does the same towards the start.
  for (int i = 2; i < n; ++i)
    if (all[std::size_t(i)].held == Held::Not && all[std::size_t(i) - 1].held == Held::HalfTurn &&
        all[std::size_t(i) - 2].held != Held::Not)
      all[std::size_t(i)].held = Held::AsBefore;
  for (int i = n - 3; i >= 0; --i)
    if (all[std::size_t(i)].held == Held::Not && all[std::size_t(i) + 1].held == Held::HalfTurn &&
        all[std::size_t(i) + 2].held != Held::Not)
      all[std::size_t(i)].held = Held::AsBehind;
  return all;
}

bool SegmentShape::isComplete() const {
  const std::vector<Holds> all = holdsOf(*this);
  for (std::size_t i = 0; i < all.size(); ++i) {
    if (all[i].held == Held::Not || (all[i].held != Held::HalfTurn && !all[i].lengths[0])) return false;
    if (all[i].held != Held::HalfTurn) continue;
    // A half turn needs a straight neighbour on both sides. Looking back is enough to find two in
    // a row, at the second of them.
    if (i == 0 || i + 1 == all.size() || all[i - 1].held == Held::HalfTurn) return false;
  }
  return !all.empty();
}

namespace {
// Holds references and pointers into its arguments, so it must not outlive them. bend appends to
// ways_ and is meant for one call per object.
class Bender {
  const SegmentShape& shape_;
  const ShapeValues& values_;
  const BarSize& size_;
  const BarLine* const like_;
  const std::vector<Holds> holds_;
  std::vector<Vec2> ways_;  // from corner to corner
  std::vector<double> radii_;

  double valueOf(const ShapeConstraint& c) const {
    const double* v = find(values_, c.parameter);
    return v ? *v : 0;
  }
  Vec2& way(int i) { return ways_[std::size_t(i)]; }
  Vec2 unitOf(int i) const { return ways_[std::size_t(i)] * (1 / length(ways_[std::size_t(i)])); }
  Held heldAt(int i) const { return holds_[std::size_t(i)].held; }

  // Undoes measure: a Radius of 50 where int(side) is 1, at diameter 20, gives (100 - 20) / 2 = 40
  // on the centre line.
  double radiusOf(const ShapeConstraint& c) const {
    const double value = valueOf(c);
    if (c.kind == ShapeConstraint::HalfTurn) return size_.radius;
    if (c.kind == ShapeConstraint::HalfTurnLength) return value / kPi;
    return ((c.kind == ShapeConstraint::Diameter ? value : 2 * value) - int(c.side) * size_.diameter) / 2;
  }
  bool findRadii() {
    radii_.assign(std::size_t(shape_.vertices.size()), size_.radius);
    for (int i = 0; i < shape_.vertices.size(); ++i)
      for (const ShapeConstraint& c : shape_.vertices[i].constraints) radii_[std::size_t(i)] = radiusOf(c);
    // A half turn overrides what its two vertices said. Index i - 1 exists, as isComplete has
    // refused a half turn at either end.
    for (int i = 0; i < shape_.segments.size(); ++i)
      for (const ShapeConstraint& c : shape_.segments[i].constraints)
        if (c.isHalfTurn()) radii_[std::size_t(i) - 1] = radii_[std::size_t(i)] = radiusOf(c);
    // Below half a diameter the bar's inner side would have a negative radius.
    return std::all_of(radii_.begin(), radii_.end(),
                       [&](double r) { return r >= size_.diameter / 2 - geo::kNear && r <= geo::kLongest; });
  }

  // A first direction and length. What is held by two lengths alone begins on the right side.
  Vec2 begin(int i) const {
    const Holds& h = holds_[std::size_t(i)];
    // The first way must not be zero, as unitOf divides by its length. A half turn without a
    // length starts at 1, and turnBack then sets it.
    const double size = h.lengths[0] ? std::max(std::abs(valueOf(*h.lengths[0])), 10 * geo::kShortCurve) : 1;
    if (h.direction) {
      const Vec2 along = h.direction->direction * (size / length(h.direction->direction));
      if (h.direction->kind == ShapeConstraint::FixedDirection) return along;
      return turned(along, valueOf(*h.direction) * (h.direction->sign < 0 ? -1 : 1));
    }
    // Two lengths can allow mirrored answers; starting from a given line leads towards the one it
    // has.
    if (like_) {
      const auto from = std::size_t(like_->cornerOf(i));
      return like_->corners[from + 1].at - like_->corners[from].at;
    }
    return h.held == Held::ByLengths ? beginByLengths(i) : Vec2{size, 0};
  }
  Vec2 beginByLengths(int i) const {  // as the bar would run if it were a thread
    const Holds& h = holds_[std::size_t(i)];
    const bool swap = h.lengths[0]->kind == ShapeConstraint::SegmentLength;
    const ShapeConstraint &a = *h.lengths[swap], &b = *h.lengths[!swap];
    const Vec2 x = a.direction * (1 / length(a.direction));
    const double along = valueOf(a), other = valueOf(b);
    if (b.kind == ShapeConstraint::SegmentLength) {
      // Right triangle: a length of 5 with a projection of 3 leaves 4 across. The floor keeps
      // about 3 percent of the length sideways, so that the two lengths still tell of two
      // directions when the projection is as long as the segment.
      const double across = std::sqrt(std::max(other * other - along * along, 1e-3 * other * other));
      return x * along + Vec2{-x.v, x.u} * (sideOf(i, a) * across);
    }
    const Vec2 y = b.direction * (1 / length(b.direction));
    // Solves both projections at once. Along (1, 0) and (0, 1), the values 3 and 4 give the way
    // (3, 4).
    return Vec2{along * y.v - other * x.v, other * x.u - along * y.u} * (1 / cross(x, y));
  }
  double sideOf(int i, const ShapeConstraint& projected) const {  // 1: the segment lies to the left of the direction
    if (projected.sign != 0) return projected.sign;
    if (i > 0) return shape_.vertices[i - 1].turn == RebarShapeVertexTurn::Right ? -1 : 1;
    return !shape_.vertices.empty() && shape_.vertices[0].turn == RebarShapeVertexTurn::Left ? -1 : 1;
  }

  // A half turn is as long as its two bends need, square to its neighbours, which run against each other.
  void turnBack() {
    // The neighbours are turned first, keeping their lengths, since a half turn takes its
    // direction from the segment before it.
    const int n = int(ways_.size());
    for (int i = 2; i < n; ++i)
      if (heldAt(i) == Held::AsBefore) way(i) = unitOf(i - 2) * -length(way(i));
    for (int i = n - 3; i >= 0; --i)
      if (heldAt(i) == Held::AsBehind) way(i) = unitOf(i + 2) * -length(way(i));
    for (int i = 1; i + 1 < n; ++i) {
      if (heldAt(i) != Held::HalfTurn) continue;
      const Vec2 before = unitOf(i - 1);
      // Each of its two right angles uses up one radius, so nothing straight remains: radius 40
      // gives 80.
      way(i) = Vec2{-before.v, before.u} * (sideOfHalfTurn(i) * 2 * radii_[std::size_t(i)]);
    }
  }
  double sideOfHalfTurn(int i) const {
    double side = int(shape_.vertices[i - 1].turn);
    if (side == 0) side = int(shape_.vertices[i].turn);
    if (const ShapeConstraint* given = shape_.findDirection(i); given && side == 0)
      side = cross(unitOf(i - 1), given->direction);
    if (side == 0 && like_) side = like_->turnAt(like_->cornerOf(i));
    return side < 0 ? -1 : 1;
  }

  BarLine join() const {
    // radii_[i] belongs to the corner between segments i and i + 1, and the last corner gets 0.
    // After withHooks, a segment's corner has to be asked from cornerOf.
    BarLine line;
    line.corners.reserve(ways_.size() + 5);
    line.corners.push_back({});
    for (std::size_t i = 0; i < ways_.size(); ++i)
      line.corners.push_back({line.corners.back().at + ways_[i], i < radii_.size() ? radii_[i] : 0});
    return line.withHooks(size_);
  }

  // How a length grows with its segment's way. At first as if the bends stayed as they are; that leads near. Then they
  // count, too, as they may change as much as a short segment does.
  Vec2 growthOf(const ShapeConstraint& c, int i, const BarLine& line, bool isNear) const {
    if (!isNear) return c.kind == ShapeConstraint::SegmentLength ? unitOf(i) : c.direction * (1 / length(c.direction));
    constexpr double kStep = 1e-6;
    const auto growth = [&](Vec2 by) {
      BarLine aside = line;
      // Moving the corners behind the segment together changes its way alone, while the other
      // segments keep theirs.
      for (std::size_t k = std::size_t(line.cornerOf(i)) + 1; k < aside.corners.size(); ++k)
        aside.corners[k].at = aside.corners[k].at + by * kStep;
      return (measure(c, aside, i, size_) - measure(c, line, i, size_)) / kStep;
    };
    return {growth({1, 0}), growth({0, 1})};
  }
  // What its way lacks to have its lengths, as if its neighbours were right. Nothing: there is none.
  std::optional<Vec2> lackOf(int i, const BarLine& line, bool isNear) const {
    const ShapeConstraint* const* lengths = holds_[std::size_t(i)].lengths;
    const auto lack = [&](const ShapeConstraint& c) { return valueOf(c) - measure(c, line, i, size_); };
    const double p = lack(*lengths[0]);
    // With its direction held, it can only grow along itself. A projection at 60 degrees has a
    // share of 0.5, so a lack of 10 needs 20; at a right angle no growth helps.
    if (heldAt(i) != Held::ByLengths) {
      const Vec2 u = unitOf(i);
      const double share = dot(growthOf(*lengths[0], i, line, false), u);
      if (std::abs(share) < 1e-6) return {};
      return u * (p / share);
    }
    const Vec2 a = growthOf(*lengths[0], i, line, isNear), b = growthOf(*lengths[1], i, line, isNear);
    const double area = cross(a, b), q = lack(*lengths[1]);
    if (std::abs(area) < 1e-9) return {};
    return Vec2{p * b.v - q * a.v, q * a.u - p * b.u} * (1 / area);
  }

  std::optional<BarLine> settle() {  // until no segment moves
    constexpr int kRounds = 40, kFirstRounds = 4;
    for (int round = 0; round < kRounds; ++round) {
      // Written as a negation so that NaN ends the search, too.
      for (const Vec2& w : ways_)
        if (!(length(w) > 1e-9 && length(w) < geo::kFarthest)) return {};
      turnBack();
      BarLine line = join();
      double moved = 0;
      for (int i = 0; i < int(ways_.size()); ++i) {
        if (heldAt(i) == Held::HalfTurn) continue;
        const std::optional<Vec2> lack = lackOf(i, line, round >= kFirstRounds);
        if (!lack) return {};
        Vec2 next = way(i) + *lack;
        // A way of 8 that lacks -10 would end up at -2; it shrinks to 2 instead and is corrected
        // again in the next round.
        if (dot(next, way(i)) <= 0) next = way(i) * 0.25;  // it does not turn round
        moved = std::max(moved, length(next - way(i)));
        way(i) = next;
      }
      // This line is from before the round's corrections, which are all below the limit.
      if (moved < 1e-10) return line;
    }
    return {};
  }

  bool isWanted(const BarLine& line) const {
    for (int i = 0; i < shape_.segments.size(); ++i) {
      const Vec2 u = line.directionFrom(line.cornerOf(i));
      if (length(ways_[std::size_t(i)]) < geo::kShortCurve) return false;
      for (const ShapeConstraint& c : shape_.segments[i].constraints) {
        double off = measure(c, line, i, size_) - valueOf(c);
        // Angles a full turn apart are one direction: -90 degrees against 270 differ by -360,
        // which leaves 0.
        if (c.kind == ShapeConstraint::AngleFromDirection) off = std::remainder(off, 2 * kPi);
        if (std::abs(off) > geo::kNear) return false;
        // The length alone fits two mirrored ways, and the sign picks one; with 0 either will do.
        if (c.kind == ShapeConstraint::ProjectedLength &&
            cross(c.direction, u) * c.sign < -geo::kNear * length(c.direction))
          return false;
      }
    }
    return true;
  }

public:
  Bender(const SegmentShape& shape, const ShapeValues& values, const BarSize& size, const BarLine* like)
      : shape_(shape),
        values_(values),
        size_(size),
        like_(like),
        holds_(holdsOf(shape)) {}

  std::optional<BarLine> bend() {
    for (const ShapeSegment& s : shape_.segments)
      for (const ShapeConstraint& c : s.constraints)
        if ((c.isLength() || c.isHalfTurn()) && valueOf(c) < 0) return {};  // else a line fits that runs the other way
    if (!findRadii()) return {};
    for (int i = 0; i < shape_.segments.size(); ++i) ways_.push_back(begin(i));
    std::optional<BarLine> line = settle();
    return line && isWanted(*line) ? line : std::nullopt;
  }
};
}  // namespace

std::optional<BarLine> bendShape(const SegmentShape& shape, const ShapeValues& values, const BarSize& size,
                                 const BarLine* like) {
  if (!shape.isComplete()) return {};
  // begin looks up the segments of like by the shape's numbers, so a line with another count is
  // left out.
  return Bender(shape, values, size, like && like->segments() == shape.segments.size() ? like : nullptr).bend();
}

}  // namespace Vantrel::Engine
