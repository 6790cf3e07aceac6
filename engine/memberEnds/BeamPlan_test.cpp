/*
 * Puts members into a BeamPlan, asks it for the cuts at their ends and checks what is left of
 * them, by length, by planes or by counting the grid points that lie in one member or in several.
 * The fixture builds members from two points and a section, and its Left joins a member with its
 * two cuts to tell whether a point still belongs to it. Neighbours have to be put before a cut is
 * asked for, since it depends on whom the plan knows by then. Cases that share a plan lie at
 * heights of their own, so that they don't meet.
 */
#include "engine/memberEnds/BeamPlan.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/memberEnds/MemberEnds.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine;
using geo::Vec, geo::Vec2, geo::kPi;

namespace {

// Members with upright sides. What is left of each is where it lies within its section, its ends and their planes.
struct Beams : testing::Test {
  // Every neighbour counts here, whatever its stay.
  BeamPlan plan{[](const Stay&, const Stay&) { return true; }};
  int last = 0;

  // Only builds the place; the caller puts it. For a beam y is level and to the left of its way:
  // along x it is {0, 1, 0}. The cross product would vanish for an upright line, so a column gets
  // a fixed y instead.
  MemberPlace member(Vec from, Vec to, Vec2 low, Vec2 high, MemberPlace::Kind kind = MemberPlace::Beam) {
    MemberPlace m{.id = ElementId(++last), .kind = kind, .line = geo::Curve::line(from, to)};
    const Vec way = unit(to - from);
    const Vec y = kind == MemberPlace::Column ? Vec{1, 0, 0} : unit(cross({0, 0, 1}, way));
    m.frame = {geo::Frame{from, way, y}, geo::Frame{to, way, y}};
    m.low = low, m.high = high;
    return m;
  }
  // One foot wide, and a foot below its line.
  ElementId beam(Vec from, Vec to, double left = -0.5, std::array<int, 2> extending = {}) {
    // With left = -0.5 the section lies evenly about the line, from -0.5 to 0.5; with 0 it lies
    // wholly to the left of it, from 0 to 1.
    MemberPlace m = member(from, to, {left, -1}, {left + 1, 0});
    m.extending = extending;
    plan.put(m);
    return m.id;
  }
  // The head is the end of its line, 10 above the start, as a column's line has to lead up.
  ElementId column(Vec head, double width = 1.5) {
    const MemberPlace m = member(head - Vec{0, 0, 10}, head, {-width / 2, -width / 2}, {width / 2, width / 2},
                                 MemberPlace::Column);
    plan.put(m);
    return m.id;
  }

  // Holds the pointer that the plan gave out, so it is for use at once and not across later
  // changes to that plan.
  struct Left {
    const MemberPlace* member;
    std::array<BeamEndCut, 2> ends;
    bool has(Vec p) const {
      // Both ends are measured in the frame at the start: x runs from 0 to the length of the line,
      // and each reach shifts its own limit. A reach of -0.5 at the start drops whatever has x
      // below 0.5.
      const geo::Frame& f = member->frame[0];
      const double x = dot(p - f.origin, f.x), y = dot(p - f.origin, f.y), z = f.height(p);
      if (x < -ends[0].reach || x > member->line.length() + ends[1].reach || y < member->low.u || y > member->high.u ||
          z < member->low.v || z > member->high.v)
        return false;
      // A plane of either end cuts the whole member, not just the part near that end. A point
      // exactly on a plane still belongs to it.
      for (const BeamEndCut& end : ends)
        for (const geo::Frame& plane : end.planes)
          if (plane.height(p) > 0) return false;
      return true;
    }
  };
  Left left(ElementId id) const {
    const MemberPlace& m = *plan.find(id);
    return {&m, {plan.cutOf(m, 0), plan.cutOf(m, 1)}};
  }
  // Of all members at one height, counted in a fine grid around the origin: how much of them is filled, and how much
  // twice.
  struct Room {
    double once = 0, twice = 0;
  };
  // The default height lies within beams that hang from 0 to -1 and clear of their faces.
  Room measure(const std::vector<ElementId>& ids, double reach = 6, double z = -0.437) const {
    std::vector<Left> all;
    for (const ElementId id : ids) all.push_back(left(id));
    // One point stands for 0.043 * 0.043 = 0.00185 of area, so a limit of 0.01 lets 5 points pass
    // as shared, and one of 0.05 lets 27.
    constexpr double kStep = 0.043;
    Room room;
    for (double x = -reach; x < reach; x += kStep)
      for (double y = -reach; y < reach; y += kStep) {
        int in = 0;
        // The small shift keeps points off edges at round coordinates, where two members that only
        // touch would both claim them.
        for (const Left& l : all) in += l.has({x + 1e-5, y + 1e-5, z});
        room.once += in > 0 ? kStep * kStep : 0;
        room.twice += in > 1 ? kStep * kStep : 0;
      }
    return room;
  }
  // Leaves the planes out of account: at a mitre this would give the length up to its outermost
  // corner.
  double lengthOf(ElementId id) const {  // in the middle of what is left
    const Left l = left(id);
    return l.member->line.length() + l.ends[0].reach + l.ends[1].reach;
  }
};

TEST_F(Beams, InACornerTheElderGoesOn) {
  // The first fills y from 0 to 1 and the second x from 9 to 10. The first, with the lower id,
  // keeps its 10, and the second starts at y = 1, which leaves 9.
  const ElementId a = beam({0, 0, 0}, {10, 0, 0}, 0), b = beam({10, 0, 0}, {10, 10, 0}, 0);
  EXPECT_NEAR(lengthOf(a), 10, 1e-9) << "they lie inside the corner";
  EXPECT_NEAR(lengthOf(b), 9, 1e-9);
  // Now the lines run in the middle: the elder goes on by half the other's width, to 10.5, and the
  // younger stops half a width early, at 9.5. It is drawn towards the corner this time, so two
  // ends meet instead of an end and a start.
  const ElementId c = beam({0, 0, 20}, {10, 0, 20}), d = beam({10, 10, 20}, {10, 0, 20});
  EXPECT_NEAR(lengthOf(c), 10.5, 1e-9);
  EXPECT_NEAR(lengthOf(d), 9.5, 1e-9);
  // Never at the elder's end turns the order round: the younger goes on.
  const ElementId e = beam({0, 0, 40}, {10, 0, 40}, -0.5, {0, MemberEnd::Never}), f = beam({10, 0, 40}, {10, 10, 40});
  EXPECT_NEAR(lengthOf(e), 9.5, 1e-9);
  EXPECT_NEAR(lengthOf(f), 10.5, 1e-9);
}

TEST_F(Beams, StopAtColumnsAndAtBeamsThatGoOn) {
  // The joist starts on the girder's middle line and loses half its width, 0.5. The line of the
  // third is 1 higher, so its underside just touches the girder's top at 0, and it loses nothing.
  const ElementId girder = beam({-10, 0, 0}, {10, 0, 0}), joist = beam({0, 0, 0}, {0, 8, 0}),
                  upon = beam({5, 0, 1}, {5, 8, 1}), short_ = beam({7, 0.5, 0}, {7, 8, 0});
  // Put after the girder, and yet it stops at both: each takes half its width of 1.5, together 1.5
  // of 20.
  column({10, 0, 0}), column({-10, 0, 0});
  EXPECT_NEAR(lengthOf(girder), 20 - 1.5, 1e-9);
  EXPECT_NEAR(lengthOf(joist), 7.5, 1e-9);
  EXPECT_NEAR(lengthOf(upon), 8, 1e-9) << "it lies on the girder";
  EXPECT_NEAR(lengthOf(short_), 7.5, 1e-9) << "it ends at the girder's side anyway";
}

// A mitre takes from one what it gives to the other.
TEST_F(Beams, MeetInMitresWhereBothGoOn) {
  for (int degrees = -170; degrees <= 170; degrees += 10)
    for (const bool turned : {false, true}) {
      // At 0 degrees both would lie in the same place. The sum gives each case a number of its
      // own, from 0 to 341.
      if (degrees == 0 || !Vantrel::isTried(degrees + 170 + turned)) continue;
      SCOPED_TRACE(std::to_string(degrees) + (turned ? " turned" : ""));
      // Cases are at least 5 apart in height, and the beams 1 deep.
      const double angle = degrees * kPi / 180, z = degrees * 10.0 + turned * 5;
      const Vec at{0, 0, z}, end = at + Vec{std::cos(angle), std::sin(angle), 0} * 30;
      const std::array<int, 2> always{MemberEnd::Always, MemberEnd::Always};
      const ElementId a = beam({30, 0, z}, at, -0.5, always),
                      b = turned ? beam(end, at, -0.5, always) : beam(at, end, -0.5, always);
      // The far ends lie 30 away, outside the grid, so only the corner is measured.
      const Room room = measure({a, b}, 16, z - 0.437);
      EXPECT_LT(room.twice, 0.05);
      // The outer corner of the mitre lies half a width times the cotangent of half the angle
      // beyond the point: 0.5 at 90 degrees, 0.866 at 60. At 10 and 170 degrees, too near to
      // folded or straight, the sine is below 0.3 and only the shared room is checked.
      const double sine = std::abs(std::sin(angle)), inner = 1 / std::tan(std::abs(angle) / 2) / 2;
      if (sine < 0.3) continue;
      EXPECT_EQ(plan.meetingAt(*plan.find(a), 1).extended(), 2);
      // Both strips as far as the grid goes would overlap by what their mitre leaves out.
      const double cut = left(a).ends[1].reach;
      EXPECT_NEAR(cut, std::abs(inner), 1e-6);
    }
}

// Up to three ends in one point, with and without a column and a beam that passes.
TEST_F(Beams, NeverShareRoom) {
  // Counts skipped cases too: 28 pairs of first and second times 8 variants make 224.
  int tried = 0;
  for (int first = 1; first < 8; ++first)
    for (int second = first + 1; second <= 8; ++second)
      for (const bool hasColumn : {false, true})
        for (const bool hasPassing : {false, true})
          for (const bool reversed : {false, true}) {
            if (!Vantrel::isTried(tried++)) continue;
            const double z = 100.0 * tried;  // each in a storey of its own
            std::vector<ElementId> all;
            std::vector<int> ways{0, first};
            // 8 would be the same way as 0 and stands for no third end.
            if (second < 8) ways.push_back(second);
            for (const int way : ways) {
              const Vec far{5 * std::cos(way * kPi / 4), 5 * std::sin(way * kPi / 4), z};
              all.push_back(reversed ? beam(far, {0, 0, z}) : beam({0, 0, z}, far));
            }
            std::vector<ElementId> withPassing = all, withColumn = all;
            // About 67 degrees from the x axis, between two of the eighths, so the passing beam is
            // never in line with an end.
            const Vec way{std::sin(0.4), std::cos(0.4), 0}, at{0, 0, z};
            if (hasPassing) withPassing.push_back(beam(at - way * 5, at + way * 5));
            if (hasColumn) withColumn.push_back(column(at));
            // Ends that stop at a side may share nothing at all; mitres among themselves get a few
            // points of the grid.
            const double most = hasColumn || hasPassing ? 0 : 0.01;
            for (const auto& some : {withPassing, withColumn})  // these two cross each other, and end nowhere
              EXPECT_LE(measure(some, 6, z - 0.437).twice, most)
                  << first << ' ' << second << ' ' << hasColumn << hasPassing << reversed;
          }
  EXPECT_GT(tried, 200);
}

// Rafters from both eaves, drawn in any order.
TEST_F(Beams, ReachTheRidgeFromBothSides) {
  beam({0, -10, 0}, {0, 10, 0});
  const double rise = 9 * std::tan(31 * kPi / 180);
  const ElementId west = beam({-9, 0, -rise}, {0, 0, 0}), east = beam({0, 0, 0}, {9, 0, -rise});
  // One is drawn up to the ridge and the other down from it, which must make no difference.
  EXPECT_NEAR(lengthOf(west), lengthOf(east), 1e-9);
  // Half the ridge's width, measured along the slope, is 0.5 / cos 31° = 0.583, just under the 0.6
  // allowed.
  EXPECT_GT(lengthOf(east), std::hypot(9, rise) - 0.6) << "it ends at the side of the ridge";
}

// From the heads of two columns to where they meet, with nothing between them: both are as long, and end upright.
TEST_F(Beams, RaftersReachFromColumnsToEachOther) {
  for (int degrees = 5; degrees <= 40; degrees += 5) {
    SCOPED_TRACE(degrees);
    const double z = 100.0 * degrees, rise = std::tan(degrees * kPi / 180);
    const Vec ridge{0, 0, z + 9 * rise}, west{-9, 0, z}, east{9, 0, z};
    column(west), column(east);
    const ElementId a = beam(west, ridge), b = degrees % 2 ? beam(east, ridge) : beam(ridge, east);
    for (const double side : {-1, 1})
      for (double x = 0.005; x < 9; x += 0.01) {
        // Follows the slope 0.4 below the line. The steps start at half their size, so no point
        // falls on the ridge at 0 or on the column's side at 9 - 0.75 = 8.25.
        const Vec p{x * side, 0, ridge.z - x * rise - 0.4};
        ASSERT_EQ(left(side < 0 ? a : b).has(p), x < 9 - 0.75) << x * side;
        ASSERT_FALSE(left(side < 0 ? b : a).has(p)) << x * side;
      }
  }
  // Two slopes of 45 degrees meet at a right angle. The first goes on and hangs 1 below its line,
  // so the second stops at its underside, 1 before the point.
  beam({-9, 0, 0}, {0, 0, 9}, -0.5, {0, MemberEnd::Always});
  EXPECT_NEAR(left(beam({9, 0, 0}, {0, 0, 9})).ends[1].reach, -1, 1e-9) << "somebody has said that the other goes on";
}

// Lean-to roofs, stringers, ramps and purlins, of any two sections that hang below their lines or have them in their
// middle: they end at the side of the beam that bears them.
TEST_F(Beams, EndAtTheSideOfWhatBearsThemWhateverTheirSlope) {
  const Vec2 sections[]{{4 / 12., 4 / 12.}, {4 / 12., 8 / 12.}, {8 / 12., 16 / 12.}, {1, 1}, {1, 2}};
  for (const Vec2 bearer : sections)
    for (const Vec2 own : sections)
      for (const double above : {0.0, 0.5})
        for (const int degrees : {-30, -20, -12, -8, -3, 3, 8, 12, 20, 30}) {
          SCOPED_TRACE(std::to_string(own.v) + " at " + std::to_string(bearer.v) + ", " + std::to_string(degrees));
          // Takes a number for the height as well, and member() counts on from it, so neither
          // heights nor ids repeat.
          const double z = 100.0 * ++last, rise = 20 * std::tan(degrees * kPi / 180);
          const auto put = [&](Vec from, Vec to, Vec2 size) {
            // With above = 0 a height of 2 runs from -2 to 0, with 0.5 from -1 to 1.
            plan.put(member(from, to, {-size.u / 2, (above - 1) * size.v}, {size.u / 2, above * size.v}));
            return *plan.find(ElementId(last));
          };
          put({0, -10, z}, {0, 10, z}, bearer);
          const BeamEndCut cut = plan.cutOf(put({-20, 0, z - rise}, {0, 0, z}, own), 1);
          // A single upright plane at the near side of the bearer, not one square to the slope:
          // for a bearer 1 wide it stands at x = -0.5.
          ASSERT_EQ(cut.planes.size(), 1u);
          EXPECT_TRUE(near(cut.planes[0].z(), {1, 0, 0}));
          EXPECT_NEAR(cut.planes[0].origin.x, -bearer.u / 2, 1e-9);
        }
}

// Of all slopes, around posts, ridges and girders: no two share any room, and each gives way to others only where they
// would. What somebody left beside its post or its ridge alone, and nobody fills with the others there, is a gap.
TEST_F(Beams, ReachWhatTheyEndAtWhateverTheirSlopes) {
  // The fixed seed repeats the same rounds; one more draw anywhere changes all that follow.
  std::mt19937 random(5);
  const auto from = [&](double least, double most) {
    return std::uniform_real_distribution<double>(least, most)(random);
  };
  double gaps = 0, filled = 0;
  for (int round = 0, last = Vantrel::rounds(60); round < last; ++round) {
    SCOPED_TRACE(round);
    std::vector<MemberPlace> ends, all;
    const double first = from(0, 2 * kPi);
    const int count = 2 + int(random() % 3);
    for (int i = 0; i < count; ++i) {
      // Each strays by up to a quarter of its share of the circle, so neighbours stay at least
      // half a share apart: 45 degrees with four of them.
      const double angle = first + (i + from(-0.25, 0.25)) * 2 * kPi / count, width = from(0.15, 0.8),
                   height = from(0.3, 1.5), top = random() % 2 ? 0 : height / 2;
      const Vec far = Vec{std::cos(angle), std::sin(angle), std::tan(from(-0.7, 0.7))} * 8;
      const bool isReversed = random() % 2;
      ends.push_back(
          member(isReversed ? Vec() : far, isReversed ? far : Vec(), {-width / 2, top - height}, {width / 2, top}));
    }
    const Vec along{-std::sin(first), std::cos(first), 0};
    const double half = from(0.15, 0.6);
    // The column's head is above the common point and the beam runs 9 to both sides of it, so the
    // host goes on there in either case.
    const MemberPlace host = random() % 2 ? member({0, 0, -10}, {0, 0, from(0.2, 2)}, {-half, -half}, {half, half},
                                                   MemberPlace::Column)
                                          : member(along * -9, along * 9, {-half, -1}, {half, 0.5});
    all = ends, all.push_back(host);
    std::shuffle(all.begin(), all.end(), random);
    const auto planOf = [](const std::vector<MemberPlace>& members) {
      BeamPlan made{[](const Stay&, const Stay&) { return true; }};
      for (const MemberPlace& m : members) made.put(m);
      return made;
    };
    const auto leftIn = [](const BeamPlan& among, const MemberPlace& m) {
      const MemberPlace* place = among.find(m.id);
      return Left{place, {among.cutOf(*place, 0), among.cutOf(*place, 1)}};
    };
    for (std::size_t i = 0; i < all.size(); ++i) {  // in any order
      // Ids follow the shuffled order, as the lower one leads. The copy in ends is matched by the
      // old id, so it has to change before the one in all does.
      for (MemberPlace& m : ends)
        if (m.id == all[i].id) m.id = ElementId(1000 + int(i));
      all[i].id = ElementId(1000 + int(i));
    }
    const BeamPlan together = planOf(all);
    std::vector<BeamPlan> plans;
    // The host is looked up by its line, as its id in all is a new one by now.
    for (const MemberPlace& m : ends)
      plans.push_back(planOf({m, *std::ranges::find(all, host.line, &MemberPlace::line)}));
    std::vector<Left> left, alone;
    for (const MemberPlace& m : all) left.push_back(leftIn(together, m));
    // Only now that plans has stopped growing: each Left points into its plan, which a growing
    // vector would move or copy elsewhere.
    for (std::size_t i = 0; i < ends.size(); ++i) alone.push_back(leftIn(plans[i], ends[i]));
    constexpr double kReach = 1.8, kStep = 0.09;
    int shared = 0;
    for (double x = -kReach; x < kReach; x += kStep)
      for (double y = -kReach; y < kReach; y += kStep)
        for (double z = -kReach; z < kReach; z += kStep) {
          // A different shift on each axis keeps points off diagonal planes such as x = y too.
          const Vec p{x + 1e-5, y + 2e-5, z + 3e-5};
          const auto has = [&](const Left& l) { return l.has(p); };
          const auto in = std::count_if(left.begin(), left.end(), has);
          const bool wasFilled = std::any_of(alone.begin(), alone.end(), has);
          shared += in > 1;
          // A gap is a point that some end would fill if it were alone with the host, but that
          // nobody fills with all of them there.
          filled += wasFilled, gaps += wasFilled && in == 0;
        }
    EXPECT_EQ(shared, 0);
  }
  // Gaps are weighed over all rounds together, while shared room is forbidden in each.
  EXPECT_LT(gaps, 0.01 * filled);
}

}  // namespace
