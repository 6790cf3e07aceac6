// A file may bring any shape: it is refused, or bent, or has no line. Nothing hangs, and nothing is read beyond its
// end.
#include <gtest/gtest.h>
#include <random>
#include "engine/elements/fieldTypes.h"
#include "engine/reinforcement/ShapeDefinition.h"
#include "runtime/rounds.h"

namespace Vantrel::Engine {
namespace {

// Makes a shape and the numbers around it from one seeded generator. Every draw moves that
// generator on, so the order of the calls decides what comes out: adding a draw in the middle
// changes the shapes of the seeds.
struct AnyFile {
  std::mt19937 random;
  // From 0 to count - 1. The count must be above 0, as it divides.
  int pick(int count) { return int(random() % unsigned(count)); }
  double number() {
    static constexpr double all[]{0,    -1,    1,      2,        0.5,  10,   1e-9, 1e5, 3.14159265358979,
                                  -1e5, 1e200, 1e-300, INFINITY, -0.0, 0.04, 7,    1000};
    // Three draws of four give a plain 1 to 5, so that enough shapes pass the checks and are bent.
    // The rest come from the table, with a NaN once in twenty.
    if (pick(4)) return 1 + pick(5);
    return pick(20) ? all[pick(int(std::size(all)))] : std::nan("");
  }
  // Mostly 0 to 4, the ids that definition() gives its parameters; now and then up to 8, which may
  // name none of them.
  ElementId id() { return ElementId(pick(pick(50) ? 5 : 9)); }
  ShapeConstraint constraint(int from, int to) {
    ShapeConstraint c;
    c.kind = ShapeConstraint::Kind(pick(100) ? from + pick(to - from + 1) : pick(20) - 3);
    c.parameter = id();
    c.direction = pick(20) ? geo::Vec2{double(pick(3) - 1), 1} : geo::Vec2{number(), number()};
    c.sign = pick(100) ? pick(3) - 1 : pick(100) - 50;
    c.side = RebarShapeArcReferenceType(pick(3));
    c.start = c.end = RebarShapeSegmentEndReferenceType(pick(2));
    return c;
  }
  ShapeDefinition definition() {
    ShapeDefinition d;
    d.isArc = !pick(4);
    for (int i = 0; i < 5; ++i) d.parameters.appendOne({pick(100) ? ElementId(i) : id(), number(), {}});
    d.byArc.type = RebarShapeDefinitionByArcType(pick(5));
    d.byArc.spiral = {number(), number(), pick(50) ? pick(3) : pick(1 << 30), pick(3)};
    for (int i = pick(4); i > 0; --i)
      d.byArc.constraints.appendOne(constraint(ShapeConstraint::Radius, ShapeConstraint::SagittaLength));
    d.bySegments.segments.resize(pick(8));
    // An open line has one vertex fewer than segments. Once in twenty the difference is 0, 1 or 2
    // instead, and no segments give 0 rather than -1.
    d.bySegments.vertices.resize(std::max(0, d.bySegments.segments.size() - (pick(20) ? 1 : pick(3))));
    for (ShapeSegment& s : d.bySegments.segments)
      for (int i = pick(4); i > 0; --i)
        s.constraints.appendOne(constraint(ShapeConstraint::FixedDirection, pick(9) ? ShapeConstraint::ProjectedLength
                                                                                    : ShapeConstraint::HalfTurnLength));
    for (ShapeVertex& v : d.bySegments.vertices) {
      v.turn = RebarShapeVertexTurn(pick(3) - 1);
      v.angle = RebarShapeBendAngle(pick(4));
      if (!pick(4)) v.constraints.appendOne(constraint(ShapeConstraint::Radius, ShapeConstraint::Diameter));
    }
    d.bySegments.major = pick(4) - 1;
    if (!pick(4)) d.bySegments.listening.appendOne({id(), {number(), number()}, pick(9) - 1, -1, pick(9) - 1, pick(3)});
    return d;
  }
};

TEST(BarShapes, ComeToAnEndWhateverAFileBrings) {
  int refused = 0, bent = 0, lineless = 0;
  for (int seed = 0; seed < rounds(20'000); ++seed) {
    SCOPED_TRACE(seed);
    AnyFile file{std::mt19937(unsigned(seed))};
    const ShapeDefinition shape = file.definition();
    const BarSize size{.diameter = 0.04, .radius = 0.12};
    SeveralPlanes planes{file.number(), file.id(), !file.pick(2), !file.pick(2), !file.pick(2)};
    // What is refused here must not reach bend, listen or stretch; those are tried with accepted
    // input alone.
    if (!isPossible(shape) || !isPossible(planes)) {
      ++refused;
      continue;
    }
    ShapeValues values = shape.getFirstValues();
    const std::optional<BentBar> bar = shape.bend(values, size, shape.byArc.spiral, file.pick(3) ? nullptr : &planes);
    ++(bar ? bent : lineless);
    if (!bar) continue;
    ASSERT_LE(bar->pieces.size(), 200u);
    ASSERT_LE(curvesOf(bar->pieces).size(), 20'000u);
    shape.listen(values, *bar, size);
    shape.stretch(values, size, {file.number(), file.number()});
  }
  // Guards the test itself: were nearly all shapes refused, the loop would prove little. With
  // 20'000 rounds each outcome must come more than 100 times.
  EXPECT_GT(std::min({refused, bent, lineless}), rounds(20'000) / 200);
}

}  // namespace
}  // namespace Vantrel::Engine
