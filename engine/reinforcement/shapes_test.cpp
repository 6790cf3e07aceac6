// Any line that can be bent is recognised, whatever holds it, and wherever and from whichever end it is drawn.
#include <gtest/gtest.h>
#include <random>
#include "engine/reinforcement/ArcShape.h"
#include "engine/reinforcement/SegmentShape.h"
#include "runtime/rounds.h"

namespace Vantrel::Engine {
namespace {

using geo::kPi, geo::Vec2;
using Kind = ShapeConstraint::Kind;

// A line of up to seven segments, and a shape whose segments are held in every way that there is.
class AnyBar {
  // Seeded by the number of the round, so a failing seed gives the same bar again. Another draw
  // put in between changes what follows.
  std::mt19937 random_;
  // The last parameter id given out. Counting up gives each constraint that needs a value a
  // parameter of its own, from 101 on.
  int parameters_ = 100;
public:
  BarSize size;
  BarLine line;  // without hooks
  SegmentShape shape;

  // The generator gives 32 bits, and 4294967296 is 2^32, so the fraction runs from 0 to just below
  // 1.
  double number(double from, double to) { return from + (to - from) * (random_() / 4294967296.0); }
  // From 0 to count - 1. The count must not be 0.
  int pick(int count) { return int(random_() % unsigned(count)); }

  // The order matters: draw needs the radius and the hooks, and hold needs the finished line for
  // its directions.
  explicit AnyBar(int seed) : random_(unsigned(seed)) {
    size.diameter = number(0.02, 0.12);
    size.radius = size.diameter * number(2, 4);
    // About half of the ends get a hook, turned by 90, 135 or 180 degrees to either side: 2, 3 or
    // 4 quarters of pi.
    for (BarHook& hook : size.hooks)
      if (pick(2) == 1)
        hook = {(pick(2) ? 1 : -1) * kPi * (2 + pick(3)) / 4, number(0.1, 0.5), size.diameter * number(2, 4)};
    draw(1 + pick(7));
    for (int i = 0; i < shape.segments.size(); ++i) hold(i);
  }

private:
  // Index k in these arrays is the corner before segment k. Entries 0 and count are the free ends
  // and stay zero, so that the lengths below can ask for both corners of any segment.
  void draw(int count) {
    std::vector<double> radii(std::size_t(count + 1));
    std::vector<double> turns(std::size_t(count + 1));
    std::vector<bool> isHalfTurn(std::size_t(count + 1));
    shape.segments.resize(count);
    shape.vertices.resize(count - 1);
    for (int i = 1; i < count; ++i) {
      const auto k = std::size_t(i);
      // Segment k is then a half turn, made of the corners k and k + 1. So it cannot be the last
      // segment, nor follow another half turn.
      isHalfTurn[k] = i + 1 < count && !isHalfTurn[k - 1] && pick(6) == 0;
      radii[k] = size.radius;
      // The second corner of a half turn repeats the first, 90 degrees to the same side, which
      // makes 180 together. Other corners turn by 0.15 to 2.6 radians.
      turns[k] = isHalfTurn[k - 1] ? turns[k - 1] : (pick(2) ? 1 : -1) * (isHalfTurn[k] ? kPi / 2 : number(0.15, 2.6));
      if (isHalfTurn[k - 1]) radii[k] = radii[k - 1];
      else if (pick(3) == 0) radii[k] = size.diameter * number(1, 8);
      // A radius that is not the usual one has to be told to the shape. Half turns tell theirs on
      // the segment instead.
      if (radii[k] != size.radius && !isHalfTurn[k] && !isHalfTurn[k - 1])
        shape.vertices[i - 1].constraints.appendOne(with(pick(2) ? Kind::Radius : Kind::Diameter));
      if (isHalfTurn[k]) shape.vertices[i - 1].turn = RebarShapeVertexTurn(turns[k] > 0 ? 1 : -1);
      if (isHalfTurn[k])
        shape.segments[i].constraints.appendOne(with(radii[k] == size.radius ? Kind::HalfTurn
                                                     : pick(2)               ? Kind::HalfTurnRadius
                                                                             : Kind::HalfTurnLength));
    }
    // What a bend takes from the straight on either side: with radius 0.12 and 90 degrees, 0.12 *
    // tan(45°) = 0.12.
    const auto taken = [&](std::size_t k) { return radii[k] * std::tan(std::abs(turns[k]) / 2); };
    Vec2 way = turned({1, 0}, number(0, 2 * kPi));
    line.corners.push_back({});
    for (std::size_t i = 0; i < std::size_t(count); ++i) {
      if (i > 0) way = turned(way, turns[i]);
      // Two bends of 90 degrees take one radius each, so a half turn is two radii long and has no
      // straight left. Other segments keep a straight of at least 0.05 between their bends.
      double length = isHalfTurn[i] ? 2 * radii[i] : number(0.05, 4) + taken(i) + taken(i + 1);
      if (i == 0) length += size.hooks[0].radius;
      if (i + 1 == std::size_t(count)) length += size.hooks[1].radius;
      line.corners.push_back({line.corners.back().at + way * length, i + 1 < std::size_t(count) ? radii[i + 1] : 0});
    }
  }

  ShapeConstraint with(Kind kind) {
    ShapeConstraint c;
    c.kind = kind;
    if (c.needsParameter()) c.parameter = ElementId(++parameters_);
    c.side = RebarShapeArcReferenceType(pick(3) - 1);
    c.start = RebarShapeSegmentEndReferenceType(pick(2));
    c.end = RebarShapeSegmentEndReferenceType(pick(2));
    return c;
  }
  void hold(int segment) {
    ShapeConstraints& all = shape.segments[segment].constraints;
    // Only half turns have a constraint on the segment by now, and it settles them.
    if (!all.empty()) return;  // a half turn
    const Vec2 way = line.directionFrom(segment);
    const double side = pick(2) ? 1 : -1;
    const auto add = [&](Kind kind, Vec2 direction) {
      ShapeConstraint c = with(kind);
      c.direction = direction;
      // Says on which side of the given direction the segment runs, which an angle or a projection
      // alone leaves open.
      c.sign = cross(direction, way) > 0 ? 1 : -1;
      all.appendOne(c);
    };
    // Two conditions fix a segment, a direction with a length or two lengths. The angles for
    // projections stay below 90 degrees, so that the projected direction is not square to the
    // segment.
    switch (pick(4)) {
      case 0:
        add(Kind::FixedDirection, way * number(0.5, 3));
        return add(pick(2) ? Kind::SegmentLength : Kind::ProjectedLength, turned(way, number(-1.2, 1.2)));
      case 1:
        add(Kind::AngleFromDirection, turned(way, number(-3, 3)));
        return add(Kind::SegmentLength, way);
      case 2:
        add(Kind::SegmentLength, way);
        return add(Kind::ProjectedLength, turned(way, side * number(0.2, 1.3)));
      default:
        // One direction on either side of the segment, 0.4 to 2.6 radians apart. They are not
        // parallel, so the two projections determine it.
        add(Kind::ProjectedLength, turned(way, side * number(0.2, 1.3)));
        add(Kind::ProjectedLength, turned(way, -side * number(0.2, 1.3)));
    }
  }
};

// The same bar as somebody else may have drawn it.
BarLine drawnElsewhere(AnyBar& bar, BarSize& size) {
  const bool isMirrored = bar.pick(2), isReversed = bar.pick(2);
  const double turn = bar.number(0, 2 * kPi);
  BarLine line = bar.line;
  for (BarLine::Corner& c : line.corners) {
    // Turned and moved first, mirrored last. The mirror therefore also changes the sign of the
    // -70.
    c.at = turned(c.at, turn) + Vec2{300, -70};
    if (isMirrored) c.at.v = -c.at.v;
  }
  if (isReversed) {
    std::reverse(line.corners.begin(), line.corners.end());
    std::swap(size.hooks[0], size.hooks[1]);
  }
  // Mirroring swaps left and right for the hooks, and so does drawing from the other end. Both
  // together cancel out.
  if (isReversed != isMirrored)
    for (BarHook& h : size.hooks) h.turn = -h.turn;
  return line;
}

TEST(BarShapes, GiveAnyLineFromItsValuesAndRecogniseIt) {
  int lines = 0, foundAlone = 0;
  for (int seed = 0; seed < rounds(3000); ++seed) {
    SCOPED_TRACE(seed);
    AnyBar bar(seed);
    // Measured with its hooks, as bendShape gives the line with hooks, too.
    const BarLine whole = bar.line.withHooks(bar.size);
    const ShapeValues values = measureAll(bar.shape, whole, bar.size);
    const bool isPossible = std::all_of(bar.shape.segments.begin(), bar.shape.segments.end(), [&](auto& s) {
      return std::all_of(s.constraints.begin(), s.constraints.end(),
                         [&](auto& c) { return !c.isLength() || *find(values, c.parameter) > 0; });
    });
    if (!isPossible) continue;  // seen along a direction, so short a piece runs backwards
    ++lines;
    // With the whole line as a hint it must come out right. Without the hint another line may fit
    // the same values, so those are counted.
    const std::optional<BarLine> bent = bendShape(bar.shape, values, bar.size, &whole);
    ASSERT_TRUE(bent && bent->isNear(whole));
    const std::optional<BarLine> alone = bendShape(bar.shape, values, bar.size);
    foundAlone += alone && alone->isNear(whole);

    // A copy, because drawnElsewhere swaps and turns its hooks while bar.size has to stay as it
    // was.
    BarSize size = bar.size;
    const BarLine drawn = drawnElsewhere(bar, size);
    const std::optional<ShapeMatch> match = matchShape(bar.shape, drawn, size, &whole);
    ASSERT_TRUE(match);
    // The match is carried back to where the line was drawn and compared corner by corner. If it
    // was found from the other end, the corners are turned round first so that equal indices meet.
    std::vector<BarLine::Corner> corners = match->line.withoutHooks().corners;
    if (match->reversed) std::reverse(corners.begin(), corners.end());
    for (std::size_t i = 0; i < corners.size(); ++i)
      ASSERT_LT(length(match->at(corners[i].at) - drawn.corners[i].at), 1e-5);
  }
  EXPECT_GT(foundAlone, lines * 0.97);  // two lengths may have two lines
}

TEST(BarShapes, MeasureToWhereOuterSidesMeet) {
  struct Row {
    double degrees, exterior, straight;
  };
  // Radius 0.12 and half a diameter of 0.02. At 90 degrees the straight ends at 5 - 0.12 = 4.88
  // and the outer sides meet at 5 + 0.02. At 135 degrees the straight ends at 4.710294, and the
  // exterior is 0.12 + 0.02 further, at 4.850294: the outermost point of the bend, not the far
  // corner of the sides.
  for (const Row& row : {Row{90, 5.02, 4.88}, {45, 5.008284, 4.950294}, {135, 4.850294, 4.710294}}) {
    BarLine line;
    line.corners = {{{0, 0}}, {{5, 0}, 0.12}, {Vec2{5, 0} + turned({3, 0}, row.degrees * kPi / 180)}};
    ShapeConstraint c;
    c.kind = Kind::SegmentLength;
    EXPECT_NEAR(measure(c, line, 0, {0.04, 0.12}), row.straight, 1e-6);
    c.end = RebarShapeSegmentEndReferenceType::Exterior;
    EXPECT_NEAR(measure(c, line, 0, {0.04, 0.12}), row.exterior, 1e-6);
  }
}

TEST(BarShapes, FindArcsFromAnyTwoOfTheirMeasures) {
  const ArcLine arc{3, 1.7};
  const BarSize size{0.04, 0.12};
  // Walks the kinds by their numeric order, so it relies on Radius, ArcLength and SagittaLength
  // keeping their places in the enum. The number also serves as parameter id.
  for (int a = Kind::Radius; a <= Kind::SagittaLength; ++a)
    for (int b = Kind::ArcLength; b <= Kind::SagittaLength; ++b) {
      ArcShape shape;
      ShapeValues values;
      for (const int kind : {a, b}) {
        ShapeConstraint c;
        c.kind = Kind(kind);
        c.parameter = ElementId(kind);
        c.side = RebarShapeArcReferenceType::External;
        shape.constraints.appendOne(c);
        values.appendOne({c.parameter, measure(c, arc, size)});
      }
      // The same measure twice says nothing new, so such a shape is not complete and is not bent.
      EXPECT_EQ(shape.isComplete(), a != b);
      if (a == b) continue;
      const std::optional<ArcLine> bent = bendArc(shape, values, size);
      ASSERT_TRUE(bent) << a << " " << b;
      EXPECT_NEAR(bent->radius, 3, 1e-6);
      EXPECT_NEAR(bent->angle, 1.7, 1e-6);
    }
  // Half the angle has the sine 0.5, so the sagitta is 3 * (1 - cos 30°) = 0.401924.
  EXPECT_NEAR((ArcLine{3, 2 * std::asin(0.5)}.getSagitta()), 0.401924, 1e-6);
  EXPECT_NEAR(lengthOf(piecesOf(Spiral{10, 0.5, 1, 1}, 1, {})), 138.627, 1e-3);
}

}  // namespace
}  // namespace Vantrel::Engine
