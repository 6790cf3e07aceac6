// Drains that fall, and ducts that bend by any angle: what is joined meets again when an outlet or a main has moved.
#include <random>
#include "interface/testing/networkModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Checks that joined runs keep their directions while what they serve is moved. SEED replaces the
// usual seed of 5; the rounds of a test share one generator, so each round depends on the choices
// of those before it.
struct AnySlope : NetworkModel {
  std::mt19937 random{unsigned(std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 5)};
  int below(int n) { return int(random() % unsigned(n)); }
  double from(double least, double most) { return std::uniform_real_distribution<double>(least, most)(random); }

  // Gives the first sanitary pipe connector, or null if the family has none. The callers use the
  // result unchecked, so this suits families that have a drain.
  static Ref<Connector> drainOf(const Ref<FamilyInstance>& e) {
    for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == Domain::DomainPiping && c->get_PipeSystemType() == Plumbing::PipeSystemType::Sanitary)
        return c;
    return nullptr;
  }
  // Joins the two connectors directly in the engine and adds no fitting. The callers first move
  // the fixture so that both already lie at one point.
  static void joinTo(const Ref<Connector>& one, const Ref<Connector>& other) {
    eng::join(one->get_Owner()->native(), one->key(), other->get_Owner()->native(), other->key());
  }
  static std::vector<XYZ> waysOf(const std::vector<Ref<MEPCurve>>& runs) {  // in which they lead
    std::vector<XYZ> all;
    for (const auto& run : runs) all.push_back((at(run, 1) - at(run, 0)).Normalize());
    return all;
  }
  // Runs may slide, stretch or shrink, but must not tilt. Between unit vectors the distance is
  // nearly the angle in radians, so 1e-5 allows almost nothing, while a run that flips over gives
  // 2.
  void expectMet(const std::vector<Ref<MEPCurve>>& runs, const std::vector<XYZ>& ways) const {
    EXPECT_EQ(openJoints(), 0);
    const std::vector<XYZ> now = waysOf(runs);
    for (std::size_t i = 0; i < ways.size(); ++i)
      EXPECT_LT(now[i].DistanceTo(ways[i]), 1e-5) << "run " << i << " leads elsewhere";
  }
};

// Toilets on both sides of a main that falls by a quarter of an inch per foot.
TEST_F(AnySlope, DrainsFollowTheirToiletsAndTheirMains) {
  // A quarter of an inch in twelve is 1/48, so ten feet of main drop by about 0.208 feet.
  constexpr double kFall = 1.0 / 48;
  for (int round = 0, last = Vantrel::rounds(20); round < last; ++round) {
    SCOPED_TRACE(round);
    const double y0 = 100.0 * round, turn = from(0, 6.28);
    const XYZ along(std::cos(turn), std::sin(turn), 0), aside(-std::sin(turn), std::cos(turn), 0);
    const XYZ o(300, y0, 20);
    std::vector<Ref<MEPCurve>> runs;
    std::vector<Ref<FamilyInstance>> toilets;
    std::vector<ElementId> mains;
    changed([&] {
      const int count = 1 + below(4);
      // The point x feet along the main, measured level, and lowered by the fall up to there.
      const auto onMain = [&](double x) { return o + along * x - XYZ(0, 0, x * kFall); };
      auto main = pipe(onMain(0), onMain(10));
      mains.push_back(main->get_Id()), runs.push_back(main);
      for (int i = 1; i <= count; ++i) {
        const XYZ at = onMain(10 * i);
        const double side = below(2) ? 1 : -1, length = from(3, 7), lean = below(2) ? 0 : 1;  // or by 45 degrees
        // With lean 1 the branch points back up the main at 45 degrees, otherwise square to it.
        // Its far end lies higher by the same fall, so water runs towards the main: a branch of 6
        // feet rises by 0.125.
        const XYZ out = (aside * side - along * lean).Normalize(), far = at + out * length + XYZ(0, 0, length * kFall);
        const auto next = pipe(at, onMain(10 * i + 10)), branch = pipe(at, far), drop = pipe(far, far + XYZ(0, 0, 2));
        // The tees belong to the list as well as the pipes, so that the whole main can be moved as
        // one piece while branches and drops have to follow.
        mains.push_back(create->NewTeeFitting(end(main, 1), end(next, 0), end(branch, 0))->get_Id());
        mains.push_back(next->get_Id());
        create->NewElbowFitting(end(branch, 1), end(drop, 0));
        const auto toilet = put("Toilet", far + XYZ(0, 0, 2));
        const XYZ down = drainOf(toilet)->get_Origin();
        // What must meet the drop is the drain, not the insertion point of the toilet. So it is
        // placed first and then shifted by the distance that its drain is off.
        ElementTransformUtils::MoveElement(document, toilet->get_Id(), far + XYZ(0, 0, 2) - down);
        joinTo(drainOf(toilet), end(drop, 1));
        toilets.push_back(toilet);
        for (const auto& run : {next, branch, drop}) runs.push_back(run);
        // The next tee joins the far end of the newest piece of the main.
        main = next;
      }
    });
    ASSERT_EQ(openJoints(), 0);
    // Taken once, before the first move. Each step is compared with these and not with the step
    // before, so small deviations cannot add up unseen.
    const std::vector<XYZ> ways = waysOf(runs);
    for (int step = 0; step < 6; ++step) {
      const double inches = (1 + below(6)) / 12.0;
      // A toilet goes sideways, up, or along the main, by one to six inches; the main itself moves
      // only up or down.
      const XYZ steps[]{XYZ(inches, 0, 0), XYZ(0, -inches, 0), XYZ(0, 0, inches), along * inches};
      const bool isMain = below(3) == 0;
      changed([&] {
        if (isMain) ElementTransformUtils::MoveElements(document, mains, XYZ(0, 0, below(2) ? -inches : inches));
        else document->Move(toilets[std::size_t(below(int(toilets.size())))], steps[below(4)]);
      });
      SCOPED_TRACE((isMain ? "main " : "toilet ") + std::to_string(step));
      expectMet(runs, ways);
    }
    changed([&] {
      for (const auto& e : toilets) document->Delete(e);
    });
  }
}

// From a diffuser to the air handler, around corners of 30, 45, 60 and 90 degrees.
TEST_F(AnySlope, DuctsFollowTheirOutletsAroundAnyBend) {
  for (int round = 0, last = Vantrel::rounds(20); round < last; ++round) {
    SCOPED_TRACE(round);
    const XYZ o(900, 100.0 * round, 9);
    std::vector<Ref<MEPCurve>> runs;
    Ref<FamilyInstance> outlet;
    changed([&] {
      outlet = put("Supply diffuser", o);
      const Ref<Connector> neck = of(outlet, Domain::DomainHvac);
      XYZ at = neck->get_Origin() + XYZ(0, 0, 4), way(1, 0, 0);
      double heading = from(0, 6.28);
      // This duct starts four feet above the diffuser and ends at its neck. Its free end is
      // therefore 0, unlike that of the later ducts, which explains the choice of end at the first
      // elbow.
      runs.push_back(create->NewDuct(at, neck, nullptr));
      for (int bends = 2 + below(4); bends > 0; --bends) {
        const double angles[]{30, 45, 60, 90};
        // Degrees become radians: 45 / 57.2958 is 0.785. The first bend is a right angle whatever
        // is chosen, because it leads from the vertical duct into a level one.
        heading += (below(2) ? 1 : -1) * angles[below(4)] / 57.29577951308232;
        way = XYZ(std::cos(heading), std::sin(heading), 0);
        const auto next = duct(at, at + way * 9, "Round duct");
        // The new duct takes the diameter of the neck before the elbow is made, so that both sides
        // of each elbow are equal.
        next->get_Parameter(BuiltInParameter::QYN_CURVE_DIAMETER_PARAM)->Set(2 * neck->get_Radius());
        create->NewElbowFitting(end(runs.back(), runs.size() == 1 ? 0 : 1), end(next, 0));
        runs.push_back(next);
        at = at + way * 9;
      }
      const auto handler = put("Duct fan", at);
      for (const Ref<Connector>& c : handler->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        if (c->get_Domain() == Domain::DomainHvac && c->get_AssignedFlowDirection() == FlowDirectionType::Out) {
          const XYZ out = c->get_CoordinateSystem()->get_BasisZ();
          // Joined connectors face each other, so the fan's outlet must look against the last
          // duct. The angle is the wanted heading less the present one: if the duct leads along X
          // and the outlet looks along Y, 180 - 90 gives a quarter turn.
          ElementTransformUtils::RotateElement(
              document, handler->get_Id(), Line::get_Unbound(at, {0, 0, 1}),
              std::atan2(-way.get_Y(), -way.get_X()) - std::atan2(out.get_Y(), out.get_X()));
          // Must follow the turn, which carries the outlet around the axis; its origin is read
          // anew here.
          ElementTransformUtils::MoveElement(document, handler->get_Id(), at - c->get_Origin());
          joinTo(c, end(runs.back(), 1));
          break;
        }
    });
    ASSERT_EQ(openJoints(), 0);
    const std::vector<XYZ> ways = waysOf(runs);
    for (int step = 0; step < 5; ++step) {
      const double feet = 0.25 * (1 + below(3)) * (below(2) ? 1 : -1);
      changed([&] { document->Move(outlet, below(2) ? XYZ(feet, 0, 0) : XYZ(0, feet, 0)); });
      SCOPED_TRACE(step);
      expectMet(runs, ways);
    }
    // Widening a single run may call for other fittings where sizes differ. Once it is back at its
    // old radius, the number must be as before, with none left over or lost.
    const std::size_t count = fittings().size();
    for (const auto& run : runs) {    // wider, and as it was
      if (run == runs.back()) break;  // which meets a wider fan
      const double radius = end(run, 0)->get_Radius();
      for (const double to : {1.5 * radius, radius}) {
        changed([&] { end(run, 0)->set_Radius(to); });
        expectMet(runs, ways);
      }
      EXPECT_EQ(fittings().size(), count);
    }
  }
}

// Around a yard: sides at any angle, an elbow at each corner, and a basin that hangs on one of them.
TEST_F(AnySlope, RingsStayClosed) {
  for (int round = 0, last = Vantrel::rounds(20); round < last; ++round) {
    SCOPED_TRACE(round);
    const XYZ o(1500, 100.0 * round, 9);
    std::vector<XYZ> corners;
    for (int i = 0, count = 3 + below(4); i < count; ++i) {
      // Each corner strays from its even place by at most a fifth of the spacing, so the order
      // around the yard holds. With four corners the spacing is 90 degrees, and neighbours stay at
      // least 54 apart.
      const double angle = (i + from(-0.2, 0.2)) * 6.283 / count;
      corners.push_back(o + XYZ(std::cos(angle), std::sin(angle), 0) * from(18, 22));
    }
    std::vector<Ref<MEPCurve>> runs;
    Ref<FamilyInstance> basin;
    changed([&] {
      const XYZ middle = (corners[0] + corners[1]) * 0.5, out = (middle - o).Normalize();
      const auto first = pipe(corners[0], middle), second = pipe(middle, corners[1]);
      const XYZ along = (corners[1] - corners[0]).Normalize();
      // Removes from the outward direction its part along the side, which leaves a branch square
      // to the side, as the tee needs.
      const XYZ aside = (out - along * out.DotProduct(along)).Normalize(), far = middle + aside * 6;
      const auto branch = pipe(middle, far), drop = pipe(far, far + XYZ(0, 0, 3));
      create->NewTeeFitting(end(first, 1), end(second, 0), end(branch, 0));
      create->NewElbowFitting(end(branch, 1), end(drop, 0));
      basin = put("Toilet", far);
      ElementTransformUtils::MoveElement(document, basin->get_Id(), far + XYZ(0, 0, 3) - drainOf(basin)->get_Origin());
      joinTo(drainOf(basin), end(drop, 1));
      // The order matters to the moves below: four runs around the tee come first, then the whole
      // sides.
      runs = {first, second, branch, drop};
      Ref<MEPCurve> before = second;
      // The side from corner 0 to corner 1 is already drawn in two halves, so this begins at
      // corner 1. The remainder leads the last side back to corner 0.
      for (std::size_t i = 1; i < corners.size(); ++i) {
        const auto next = pipe(corners[i], corners[(i + 1) % corners.size()]);
        create->NewElbowFitting(end(before, 1), end(next, 0));
        runs.push_back(next);
        before = next;
      }
      // Closes the ring. From here on, moving any side has to be taken up by its neighbours on
      // both hands.
      create->NewElbowFitting(end(before, 1), end(first, 0));
    });
    ASSERT_EQ(openJoints(), 0);
    const std::vector<XYZ> ways = waysOf(runs);
    for (int step = 0; step < 6; ++step) {
      const double feet = 0.25 * (1 + below(4)) * (below(2) ? 1 : -1);
      const XYZ by = below(2) ? XYZ(feet, 0, 0) : XYZ(0, feet, 0);
      // With four corners there are seven runs, so this gives 0 to 3, and 1 to 3 become the
      // indices 4 to 6. The halves beside the tee are never picked themselves.
      const int which = below(int(runs.size()) - 3);  // 0: the basin; else a side of the yard
      changed([&] { document->Move(which == 0 ? Ref<Element>(basin) : runs[std::size_t(which) + 3], by); });
      SCOPED_TRACE(which == 0 ? "basin" : "side " + std::to_string(which));
      expectMet(runs, ways);
    }
  }
}
