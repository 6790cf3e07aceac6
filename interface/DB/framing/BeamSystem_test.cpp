/*
 * Tests beam systems from layout to dropping: where the rules put the beams, which beams survive a
 * new rule or outline, how systems follow levels, mirrors, copies and girders, and what is
 * refused. Most tests start from newSystem, change it inside changed and then compare positions,
 * lengths or ids. Expected positions are measured across the beams, over the height of the
 * outline. Refusals are also checked for leaving the model or the layout as it was.
 */
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using enum Vantrel::Tarsil::DB::BuiltInParameter;
using Justify = BeamSystemJustifyType;

namespace {

// The default outline is 12 by 6 with beams along x, so a beam is 12 long and the rules divide the
// 6.
struct BeamSystems : FramingModel {
  Ref<BeamSystem> newSystem(double width = 12, double height = 6) {
    return changed([&] {
      const auto made = create->NewBeamSystem(rectangle(0, 0, width, height), level);
      made->set_BeamType(beam);
      return made;
    });
  }
  void lay(const Ref<BeamSystem>& system, const Ref<LayoutRule>& rule) {
    changed([&] { system->set_LayoutRule(rule); });
  }
  // Comparing two of these lists shows whether the very same beams are still there, which
  // positions alone would not tell.
  std::vector<ElementId> idsOf(const Ref<BeamSystem>& system) {
    std::vector<ElementId> ids;
    for (const Ref<Element>& e : system->GetAllBeams()) ids.push_back(e->get_Id());
    return ids;
  }
};

TEST_F(BeamSystems, SpreadTheirBeamsByFourRules) {
  const auto system = newSystem();
  lay(system, New<LayoutRuleFixedNumber>(4));
  // Four beams make five equal bays: 6 / 5 = 1.2.
  expectNear(placesOf(system), {1.2, 2.4, 3.6, 4.8});
  lay(system, New<LayoutRuleFixedDistance>(2.5, Justify::Center));
  // One beam lies in the middle at 3, the others 2.5 to either side of it.
  expectNear(placesOf(system), {0.5, 3, 5.5});
  lay(system, New<LayoutRuleFixedDistance>(2.5, Justify::End));
  // Counted back from 6: 3.5, then 1.
  expectNear(placesOf(system), {1, 3.5});
  lay(system, New<LayoutRuleFixedDistance>(2, Justify::Beginning));
  // The next step would be 6, which is the edge itself and gets no beam.
  expectNear(placesOf(system), {2, 4});
  lay(system, New<LayoutRuleMaximumSpacing>(2.5));
  // 6 / 2.5 = 2.4 is rounded up to three bays, so that none is wider than allowed; each is 2.
  expectNear(placesOf(system), {2, 4});
  lay(system, New<LayoutRuleClearSpacing>(1, Justify::Beginning));
  // The clear distance of 1 is measured between the beams. Their width of 1 comes on top, which
  // makes steps of 2.
  expectNear(placesOf(system), {2, 4});
  EXPECT_EQ(as<LayoutRuleClearSpacing>(system->get_LayoutRule())->get_Spacing(), 1);
  EXPECT_TRUE(system->get_Direction().IsAlmostEqualTo({1, 0, 0}));
  const auto joist = as<FamilyInstance>(*system->GetAllBeams()->begin());
  EXPECT_EQ(joist->get_StructuralUsage(), Structure::StructuralInstanceUsage::Joist);
  EXPECT_EQ(BeamSystem::BeamBelongsTo(joist)->get_Id(), system->get_Id());
}

TEST_F(BeamSystems, RulesRefuseWhatTheyCannotHold) {
  EXPECT_EQ(New<LayoutRuleFixedDistance>(1e-09, Justify::End)->get_Spacing(), 1e-09);
  // A clear spacing may be zero, unlike the maximum spacing below.
  EXPECT_EQ(New<LayoutRuleClearSpacing>(0.0, Justify::End)->get_Spacing(), 0);
  for (const double wrong : {30000.0, -1.0, 0.0, std::nan("")})
    EXPECT_EQ(thrownBy<ArgumentException>([&] { New<LayoutRuleMaximumSpacing>(wrong); }).get_Message(), "") << wrong;
  EXPECT_THROW(New<LayoutRuleFixedNumber>(0), ArgumentException);
  const auto system = newSystem();
  changed([&] {
    // The rule itself accepts a justification that is no member of the enumeration; the system
    // refuses it.
    const auto rule = New<LayoutRuleFixedDistance>(2, Justify(0));
    EXPECT_THROW(system->set_LayoutRule(rule), ArgumentException);
    EXPECT_THROW(system->set_LayoutRule(nullptr), ArgumentException);
  });
  const auto before = placesOf(system);
  Transaction t(document, "Too many");
  t.Start();
  // The setter accepts this spacing, though it would ask for about six thousand million beams. The
  // failure only shows at the commit, which rolls back and leaves the earlier layout.
  system->set_LayoutRule(New<LayoutRuleFixedDistance>(1e-9, Justify::Beginning));
  EXPECT_EQ(t.Commit(), TransactionStatus::RolledBack);
  expectNear(placesOf(system), before);
}

TEST_F(BeamSystems, KeepTheirBeamsWhenOutlinesAndRulesChange) {
  const auto system = newSystem();
  lay(system, New<LayoutRuleFixedNumber>(3));
  const auto ids = idsOf(system);
  // A mark and a load are tied to the middle beam. They would be lost if the system replaced it by
  // a new beam in the same place.
  const auto load = changed([&] {
    const Ref<Element> joist = document->get_Element(ids[1]);
    joist->get_Parameter(ALL_MODEL_MARK)->Set("J2");
    const XYZ down(0, 0, -9), none;
    return create->NewLineLoad(joist->GetAnalyticalModel(), {down, down}, {none, none}, true, false, false, nullptr,
                               nullptr);
  });
  // Each of these rules gives three beams over 6, so none has to come or go. Centred at 1.6 they
  // lie at 1.4, 3 and 4.6; a maximum of 1.5 makes four bays; and a clear 0.5 plus the width of 1
  // makes steps of 1.5.
  for (const Ref<LayoutRule>& rule : std::vector<Ref<LayoutRule>>{
           New<LayoutRuleFixedDistance>(1.6, Justify::Center), New<LayoutRuleMaximumSpacing>(1.5),
           New<LayoutRuleFixedDistance>(1.5, Justify::End), New<LayoutRuleFixedDistance>(1.5, Justify::Beginning),
           New<LayoutRuleClearSpacing>(0.5, Justify::Beginning), New<LayoutRuleFixedNumber>(3)}) {
    lay(system, rule);
    EXPECT_EQ(idsOf(system), ids);
  }
  // The outline grows along the beams, from 12 to 14, so their number stays and only their length
  // changes.
  changed([&] { system->set_Profile(rectangle(0, 0, 14, 6)); });
  EXPECT_EQ(idsOf(system), ids);
  EXPECT_EQ(document->get_Element(ids[1])->get_Parameter(ALL_MODEL_MARK)->AsString(), "J2");
  EXPECT_NEAR(load->get_EndPoint().DistanceTo(load->get_StartPoint()), 14, 1e-6) << "its load grows with it";

  changed([&] { document->Delete(document->get_Element(ids[1])); });
  // Four places are wanted now, but the deleted beam does not return: two are left and one is new.
  // Another outline does not bring it back either.
  lay(system, New<LayoutRuleFixedNumber>(4));
  EXPECT_EQ(system->GetAllBeams()->get_Size(), 3) << "one was taken away, one has come";
  changed([&] { system->set_Profile(rectangle(0, 0, 14, 9)); });
  EXPECT_EQ(system->GetAllBeams()->get_Size(), 3);
}

TEST_F(BeamSystems, FillRandomOutlinesWithHoles) {
  const auto system = newSystem();
  changed([&] {
    // A single loop in the shape of a U: 12 wide and 9 high, with a notch from x = 4 to 8 that
    // reaches down to y = 4.
    system->set_Profile(
        loopOf({{0, 0, 0}, {12, 0, 0}, {12, 9, 0}, {8, 9, 0}, {8, 4, 0}, {4, 4, 0}, {4, 9, 0}, {0, 9, 0}}));
    system->set_LayoutRule(New<LayoutRuleFixedDistance>(1, Justify::Beginning));
  });
  double length = 0;
  // Lines lie at 1 to 8. Those at 1, 2 and 3 cross the full 12. The five from 4 on consist of two
  // pieces of 4 each, as the line at 4 has no beam along the bottom of the notch.
  for (const Ref<Element>& e : system->GetAllBeams()) length += lengthOf(as<FamilyInstance>(e));
  EXPECT_NEAR(length, 3 * 12 + 5 * 8, 1e-6) << "below the notch, and on both sides of it; the line at 4 runs along it";
}

TEST_F(BeamSystems, LieOnLevels) {
  const auto system = newSystem();
  changed([&] { system->set_Elevation(2); });
  const auto heights = placesOf(system, {0, 0, 1});
  EXPECT_NEAR(heights.at(0), 2, 1e-9);
  const auto ids = idsOf(system);
  changed([&] { system->set_Level(upper); });
  // The beams stay at 2 and the upper level is at 10, so the elevation becomes 2 - 10.
  EXPECT_NEAR(system->get_Elevation(), -8, 1e-9);
  EXPECT_EQ(system->get_Level()->get_Id(), upper->get_Id());
  expectNear(placesOf(system, {0, 0, 1}), heights);
  changed([&] { document->Move(system, {500, 0, 3}); });
  // Moving the system up by 3 changes its elevation from -8 to -5 and keeps the level; the beams
  // then lie at 10 - 5 = 5.
  EXPECT_NEAR(system->get_Elevation(), -5, 1e-9);
  EXPECT_EQ(system->get_Level()->get_Id(), upper->get_Id());
  EXPECT_NEAR(placesOf(system, {0, 0, 1}).at(0), 5, 1e-9);
  changed([&] { upper->set_Elevation(12); });
  // Raising the level by 2 takes the system along, since the elevation above the level is what it
  // keeps.
  EXPECT_NEAR(placesOf(system, {0, 0, 1}).at(0), 7, 1e-9);
  EXPECT_EQ(idsOf(system), ids);
  const Ref<Element> joist = document->get_Element(ids[0]);
  EXPECT_TRUE(as<LocationCurve>(joist->get_Location()));
  changed([&] {
    EXPECT_FALSE(joist->get_Location()->Move({0, 0, 1})) << "only the system moves it";
    // Setting a curve throws, whereas Move above only answers false.
    EXPECT_THROW(as<LocationCurve>(joist->get_Location())->set_Curve(Line::get_Bound({}, {1, 0, 0})),
                 ArgumentException);
  });
}

TEST_F(BeamSystems, CountFromTheSameSideInMirrors) {
  const auto system = newSystem();
  lay(system, New<LayoutRuleFixedDistance>(2.5, Justify::Beginning));
  expectNear(placesOf(system), {2.5, 5});
  changed([&] { ElementTransformUtils::MirrorElement(document, system->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ())); });
  // The beams are still counted from the edge at y = 0. Counted anew from the lower edge at -6,
  // they would lie at -3.5 and -1.
  expectNear(placesOf(system), {-5, -2.5});
}

// Two bays between girders; the second one gets a copy of the joists.
TEST_F(BeamSystems, ReachTheirGirdersWhenTheseAreMoved) {
  std::vector<ElementId> right;  // of each bay
  changed([&] {
    for (const double y : {0, 20}) {
      const XYZ corners[]{{0, y, 0}, {12, y, 0}, {12, y + 6, 0}, {0, y + 6, 0}};
      for (int i = 0; i < 4; ++i) {
        const auto girder = newBeam(corners[i], corners[(i + 1) % 4]);
        // Corner 1 to corner 2 is the side at x = 12, where the joists of this bay end.
        if (i == 1) right.push_back(girder->get_Id());
      }
    }
  });
  const auto first = newSystem();
  // The copy lands exactly on the second bay, so its beams have to follow the girders there and
  // not those of the original.
  const auto second = changed([&] {
    const ElementId made = ElementTransformUtils::CopyElement(document, first->get_Id(), {0, 20, 0})[0];
    return as<BeamSystem>(document->get_Element(made));
  });
  const auto expect = [&](const Ref<BeamSystem>& system, double length) {
    // Without this, a system that has lost all its beams would pass the loop unnoticed.
    EXPECT_FALSE(idsOf(system).empty());
    for (const Ref<Element>& e : system->GetAllBeams()) EXPECT_NEAR(lengthOf(as<FamilyInstance>(e)), length, 1e-6);
  };
  const auto move = [&](int bay, double by) {
    changed([&] { ElementTransformUtils::MoveElement(document, right[std::size_t(bay)], {by, 0, 0}); });
  };
  move(0, 4);
  // The joists of the first bay reach 4 further, 12 + 4, and the other bay is not affected.
  expect(first, 16), expect(second, 12);
  document->native().undo();
  expect(first, 12);
  // Both right girders are now moved, each by its own amount: 12 - 3 = 9 and 12 + 2 = 14.
  move(0, -3);
  move(1, 2);
  expect(first, 9), expect(second, 14);
}

TEST_F(BeamSystems, RefuseProfilesThatAreNoLoop) {
  const auto system = newSystem();
  changed([&] {
    // Taken before the refusals and compared after them: a refused outline must leave no trace,
    // even within the running change.
    const std::string before = pictureOf(document->native());
    const auto two = rectangle(0, 0, 4, 4);
    for (const Ref<Curve>& c : rectangle(6, 0, 9, 4)) two->Append(c);
    const auto open = New<CurveArray>();
    open->Append(Line::get_Bound({}, {4, 0, 0}));
    open->Append(Line::get_Bound({4, 0, 0}, {4, 4, 0}));
    // In turn: two loops, a chain that is not closed, a loop that rises from 0 to 4 and so is not
    // parallel to the sketch plane, and no curves at all.
    for (const Ref<CurveArray>& wrong :
         {two, open, loopOf({{0, 0, 0}, {4, 0, 0}, {4, 4, 4}, {0, 4, 4}}), New<CurveArray>()}) {
      const auto refusal = thrownBy<ArgumentException>([&] { system->set_Profile(wrong); });
      EXPECT_EQ(refusal.get_Message(), "");
    }
    EXPECT_THROW(system->set_Profile(nullptr), ArgumentNullException);
    EXPECT_TRUE(pictureOf(document->native()) == before);
  });
}

TEST_F(BeamSystems, LeaveTheirBeamsWhenTheyAreDropped) {
  const auto system = newSystem();
  const auto ids = idsOf(system);
  changed([&] { BeamSystem::DropBeamSystem(system); });
  for (const ElementId id : ids) {
    const auto left = as<FamilyInstance>(document->get_Element(id));
    ASSERT_TRUE(left);
    // The beams outlive the system with the same ids but have no host, so BeamBelongsTo gives
    // null.
    EXPECT_FALSE(BeamSystem::BeamBelongsTo(left));
    // A beam that a system holds answers false to the same move; once dropped, it is free.
    changed([&] { EXPECT_TRUE(left->get_Location()->Move({0, 0, 1})); });
  }
}

TEST_F(BeamSystems, AreDroppedInAllPlacesOfAGroup) {
  const auto system = newSystem();
  const auto group = changed([&] {
    const auto members = New<ElementSet>();
    members->Insert(system);
    return create->NewGroup(members);
  });
  const auto other = changed([&] { return create->PlaceGroup({40, 0, 0}, group->get_GroupType()); });
  // Counts over the whole document, hence the beams in both places of the group. It is only
  // compared with itself, before and after the drop.
  const auto count = [&] {
    return New<FilteredElementCollector>(document)
        ->OfCategory(BuiltInCategory::OST_StructuralFraming)
        ->ToElements()
        .size();
  };
  const std::size_t before = count();
  changed([&] { BeamSystem::DropBeamSystem(system); });
  EXPECT_EQ(count(), before);
  // The system was dropped in one place only, yet the other place must not keep its own.
  EXPECT_TRUE(New<FilteredElementCollector>(document)->OfClass<BeamSystem>()->ToElements().empty());
  (void)other;
}

TEST_F(BeamSystems, NeedAPlanAndALevelInSpace) {
  // A level made this way has no plan view yet, which is what the first refusal is about.
  const auto newLevel = changed([&] { return create->NewLevel(20); });
  changed([&] {
    const std::string before = pictureOf(document->native());
    EXPECT_EQ(thrownBy<ArgumentException>([&] { create->NewBeamSystem(rectangle(0, 0, 4, 4), newLevel); })
                  .get_Message()
                  .substr(0, 51),
              "the input level does not have associated plan view.");
    const auto plane = create->NewReferencePlane({0, 0, 5}, {9, 0, 5}, {0, 1, 0}, document->get_ActiveView());
    const auto sketch = create->NewSketchPlane(plane->get_Plane());
    // The picture is taken again, because the reference plane and the sketch plane have been added
    // since the first one.
    const std::string with = pictureOf(document->native());
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                create->NewBeamSystem(rectangle(0, 0, 4, 4, 5), sketch, {1, 0, 0}, true);
              }).get_Message(),
              "The sketch plane for 3D BeamSystem must be a level.");
    EXPECT_TRUE(pictureOf(document->native()) == with);
    // The plane lies at 5 and the loop at 6. Here a parallel loop at another height is refused,
    // while set_Profile moves it onto the plane.
    EXPECT_EQ(thrownBy<ArgumentException>([&] { create->NewBeamSystem(rectangle(0, 0, 4, 4, 6), sketch); })
                  .get_Message()
                  .substr(0, 38),
              "The profile is not in the sketch plane");
    EXPECT_TRUE(create->NewBeamSystem(rectangle(0, 0, 4, 4, 5), sketch));
  });
}

TEST_F(BeamSystems, InSpaceEndAsHighAsTheirBearers) {
  changed([&] {
    // One bearer is level at 8, the other climbs from 8 to 11 over a length of 10.
    newBeam({0, 0, 8}, {0, 10, 8});
    newBeam({12, 0, 8}, {12, 10, 11});
  });
  const auto system = changed([&] {
    const auto made = create->NewBeamSystem(rectangle(0, 0, 12, 10), level, XYZ(1, 0, 0), true);
    made->set_BeamType(beam);
    // A single beam over 10 lies in the middle, at y = 5.
    made->set_LayoutRule(New<LayoutRuleFixedNumber>(1));
    return made;
  });
  const auto joist = as<LocationCurve>((*system->GetAllBeams()->begin())->get_Location())->get_Curve();
  EXPECT_LT(joist->get_EndPoint(0).DistanceTo({0, 5, 8}), 1e-6);
  // Halfway along the climbing bearer the height is 8 + 3 / 2 = 9.5, so the joist slopes although
  // its outline is flat.
  EXPECT_LT(joist->get_EndPoint(1).DistanceTo({12, 5, 9.5}), 1e-6);
}

}  // namespace
