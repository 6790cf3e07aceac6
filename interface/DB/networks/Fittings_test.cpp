// Runs and their fittings: what is joined stays joined.
#include "engine/families/FamilyInstance.h"
#include "engine/networks/fittingLosses.h"
#include "engine/networks/Run.h"
#include "engine/runs/hydraulics.h"
#include "engine/solids/extent.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/DB/networks/Equipment.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// In these tests end(run, n) is a connector and at(run, n) the point where a run ends. One call of
// changed is one step to undo. Free ends do not count in openJoints(), so it can be 0 while runs
// end in the open.
struct Fittings : NetworkModel {};

TEST_F(Fittings, ElbowsLieWhereRunsMeet) {
  const auto [first, second, elbow] = changed([&] {
    const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, {10, 8, 3});
    return std::tuple(a, b, create->NewElbowFitting(end(a, 1), end(b, 0)));
  });
  EXPECT_EQ(as<Mechanical::MechanicalFitting>(elbow->get_MEPModel())->get_PartType(), PartType::Elbow);
  // An elbow takes one and a half diameters from each run: 1.5 * 0.5 = 0.75, so the first pipe
  // ends at 10 - 0.75 and the second starts at 0.75.
  EXPECT_NEAR(at(first, 1).get_X(), 9.25, 1e-9);
  EXPECT_NEAR(at(second, 0).get_Y(), 0.75, 1e-9);
  // The first pipe moves across itself and takes the corner along to (10, 2). The second pipe gets
  // shorter, starting at 2 + 0.75, and its far end stays.
  changed([&, first = first] { document->Move(first, {0, 2, 0}); });
  EXPECT_TRUE(at(second, 0).IsAlmostEqualTo({10, 2.75, 3}));
  EXPECT_TRUE(at(second, 1).IsAlmostEqualTo({10, 8, 3}));
  EXPECT_TRUE(at(first, 0).IsAlmostEqualTo({0, 2, 3}));
  // Now the first pipe moves along itself and pushes the corner to x = 11. The second cannot
  // follow by its length, so it moves as a whole, far end included.
  changed([&, first = first] { document->Move(first, {1, 0, 0}); });
  EXPECT_TRUE(at(second, 1).IsAlmostEqualTo({11, 8, 3}));
  EXPECT_EQ(openJoints(), 0);
  // Two moves were two changes, so two steps back lead to the corner as it was first made.
  document->native().undo();
  document->native().undo();
  EXPECT_NEAR(at(second, 0).get_Y(), 0.75, 1e-9);
}

TEST_F(Fittings, KeepUpWithTheSizesOfRuns) {
  const auto [first, second, elbow] = changed([&] {
    const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, {10, 8, 3});
    return std::tuple(a, b, create->NewElbowFitting(end(a, 1), end(b, 0)));
  });
  const auto radiusOf = [](const Ref<FamilyInstance>& e) { return e->get_Parameter("Radius")->AsDouble(); };
  // Setting the far end sets the whole pipe, and the elbow follows it. The first pipe keeps its
  // 0.5, so a transition has to come between it and the elbow.
  changed([&, second = second] { end(second, 1)->set_Radius(0.5); });
  EXPECT_EQ(second->get_Diameter(), 1);
  EXPECT_NEAR(radiusOf(elbow), 0.5, 1e-9);
  EXPECT_EQ(first->get_Diameter(), 0.5);
  EXPECT_EQ(fittings().size(), 2u) << "with a transition between";
  EXPECT_EQ(openJoints(), 0);
  // Both pipes are one foot wide now, so the transition goes and the elbow remains.
  changed([&, first = first] { end(first, 0)->set_Radius(0.5); });
  EXPECT_EQ(fittings().size(), 1u);
  // The first pipe reaches the elbow itself again, which is larger now: 10 - 1.5 * 1 = 8.5.
  EXPECT_NEAR(at(first, 1).get_X(), 8.5, 1e-9);
  EXPECT_EQ(openJoints(), 0);
}

// A riser, drawn piece by piece.
TEST_F(Fittings, ComeBetweenPiecesOfTwoSizes) {
  const auto [low, middle, high] = changed([&] {
    // A pipe drawn from a point to a connector has its end 0 at the point. That is why the third
    // piece goes on from end 0 of the second, at a height of 40.
    const auto a = pipe({500, 300, 20}, {500, 300, 30}), b = create->NewPipe({500, 300, 40}, end(a, 1), nullptr);
    return std::tuple(a, b, create->NewPipe({500, 300, 50}, end(b, 0), nullptr));
  });
  // Equal pieces in one line are joined directly, without a fitting.
  EXPECT_TRUE(fittings().empty());
  // The middle piece now differs from both its neighbours, so it gets a transition at either end.
  changed([&, b = middle] { b->get_Parameter(BuiltInParameter::QYN_PIPE_DIAMETER_PARAM)->Set(0.25); });
  EXPECT_EQ(fittings().size(), 2u);
  EXPECT_EQ(openJoints(), 0);
  EXPECT_EQ(low->get_Diameter(), 0.5);
  EXPECT_EQ(middle->get_Diameter(), 0.25);
  // The lowest and the middle piece are alike again and lose their transition; the one below the
  // highest piece stays.
  changed([&, a = low] { a->get_Parameter(BuiltInParameter::QYN_PIPE_DIAMETER_PARAM)->Set(0.25); });
  EXPECT_EQ(fittings().size(), 1u) << "two sizes are one again";
  // The pipe gets back what a transition may have taken from it and ends where it was drawn to.
  EXPECT_NEAR(at(low, 1).get_Z(), 30, 1e-9);
  EXPECT_EQ(openJoints(), 0);
}

TEST_F(Fittings, LeaveToiletsAWideDrain) {
  const auto toilet = changed([&] { return put("Toilet", {0, 0, 9}); });
  for (const Ref<Connector>& c : toilet->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    if (c->get_PipeSystemType() == Plumbing::PipeSystemType::Sanitary) {
      const auto drain = changed([&] { return create->NewPipe(c->get_Origin() - XYZ(0, 0, 3), c, nullptr); });
      // Three inches are 0.25 feet; the small amount taken off allows for rounding.
      EXPECT_GE(drain->get_Diameter(), 3.0 / 12 - 1e-9);
    }
}

// What ends a network has a size of its own.
TEST_F(Fittings, ComeBetweenRunsAndWhatTheyWereDrawnFrom) {
  double x = 0;
  for (const char* const name : {"Supply diffuser", "Duct fan", "Air handler", "Radiator", "Boiler", "Pump",
                                 "Wash basin", "Toilet", "Sprinkler"}) {
    // Things stand 50 feet apart, so the runs drawn from one do not come near the next.
    const auto thing = changed([&] { return put(name, {x += 50, 0, 9}); });
    for (const Ref<Connector>& c : thing->get_MEPModel()->get_ConnectorManager()->get_Connectors()) {
      const bool isAir = c->get_Domain() == Domain::DomainHvac;
      // Some things have connectors for neither air nor water, and no run is drawn from those.
      if (!isAir && c->get_Domain() != Domain::DomainPiping) continue;
      SCOPED_TRACE(name);
      const XYZ start = c->get_Origin(), far = start + c->get_CoordinateSystem()->get_BasisZ() * 8;
      // Ducts and pipes come back as references of different types, so the lambda names the one
      // type that holds both.
      const Ref<MEPCurve> run = changed([&]() -> Ref<MEPCurve> {
        if (isAir) return create->NewDuct(far, c, nullptr);
        return create->NewPipe(far, c, nullptr);
      });
      // Counted once the run is there, as fittings() also counts things such as a diffuser. What
      // matters below is the difference.
      const std::size_t before = fittings().size();
      const double radius = c->get_Radius();
      const auto resize = [&](double to) { changed([&] { end(run, 0)->set_Radius(to); }); };
      resize(radius * 1.5);
      EXPECT_EQ(fittings().size(), before + 1) << "a transition";
      EXPECT_EQ(openJoints(), 0);
      EXPECT_NEAR(c->get_Radius(), radius, 1e-9);
      // Another size changes the transition that is there; a second one must not come.
      resize(radius * 2);
      EXPECT_EQ(fittings().size(), before + 1);
      resize(radius);
      EXPECT_EQ(fittings().size(), before) << "both are alike again";
      EXPECT_EQ(openJoints(), 0);
      // With the transition gone the run reaches the connector again. The lesser distance is
      // taken, so it does not matter which end of the run lies there.
      EXPECT_NEAR(std::min(at(run, 0).DistanceTo(start), at(run, 1).DistanceTo(start)), 0, 1e-6);
    }
  }
}

TEST_F(Fittings, RefuseWhatDoesNotFit) {
  changed([&] {
    const auto a = duct({0, 0, 3}, {10, 0, 3}), b = duct({10, 5, 3}, {10, 12, 3}), low = duct({20, 3, 0}, {20, 9, 0});
    const auto p = pipe({0, 5, 3}, {9, 5, 3});
    // Checks three things: the kind of exception, its exact message, and that a refusal leaves the
    // model just as it was. The exception's type comes in as an empty argument, because a lambda
    // called by name cannot be given it in angle brackets.
    const auto refuses = [&]<class X>(const char* message, std::type_identity<X>, const std::function<void()>& f) {
      const std::string before = pictureOf(document->native());
      EXPECT_EQ(thrownBy<X>(f).get_Message(), message);
      EXPECT_TRUE(pictureOf(document->native()) == before) << message;
    };
    const std::type_identity<ArgumentException> argument;
    const std::type_identity<InvalidOperationException> operation;
    refuses("The connectors can not be from the same element.", argument,
            [&] { create->NewElbowFitting(end(a, 0), end(a, 1)); });
    refuses("The connectors are not the same domain.", argument,
            [&] { create->NewTeeFitting(end(a, 0), end(p, 1), end(b, 0)); });
    // These two ducts run at heights of 3 and 0, so their lines pass three feet apart and have no
    // corner in common.
    refuses(
        "Fitting cannot be created between the input connectors because they are not close enough for intersection.",
        operation, [&] { create->NewElbowFitting(end(a, 1), end(low, 0)); });
    const auto hose = create->NewFlexDuct({{0, 20, 3}, {5, 22, 3}, {10, 20, 3}}, nullptr);
    // A takeoff needs a stiff main, and a flexible duct is refused even though it carries air as
    // well.
    refuses("the curve should be a duct or pipe.", argument, [&] { create->NewTakeoffFitting(end(b, 0), hose); });
    refuses("the connector and the curve's domain do not match.", argument,
            [&] { create->NewTakeoffFitting(end(p, 0), a); });
    const auto handler = put("Air handler", {40, 40, 0});
    // The connector is one for air, so the domain is no obstacle. It belongs to equipment and not
    // to a run, and the message names which of the three arguments that was.
    const auto refused = thrownBy<ArgumentException>(
        [&] { create->NewTeeFitting(end(a, 1), of(handler, Domain::DomainHvac), end(b, 0)); });
    EXPECT_EQ(refused.get_Message(), "The owner should be (flex) duct or pipe.\nParameter name: connector2");
  });
}

// A branch may lean. When it is turned, the tee bends with it.
TEST_F(Fittings, LetBranchesLean) {
  // One way to draw for each shape: round, rectangular, oval and a pipe. The test below is the
  // same for them all.
  const std::function<Ref<MEPCurve>(const XYZ&, const XYZ&)> kinds[]{
      [&](const XYZ& a, const XYZ& b) { return duct(a, b, "Round duct"); },
      [&](const XYZ& a, const XYZ& b) { return duct(a, b); },
      [&](const XYZ& a, const XYZ& b) { return duct(a, b, "Oval duct"); },
      [&](const XYZ& a, const XYZ& b) { return pipe(a, b); },
  };
  double y = 0;
  for (const auto& run : kinds) {
    const XYZ o(30, y += 100, 9);
    for (const double degrees : {45.0, 60.0, 120.0, 90.0}) {
      SCOPED_TRACE(degrees);
      // Turns degrees into radians, as acos(0) is a right angle: 45 / 90 * 1.5708 = 0.785.
      const double turn = degrees / 90 * std::acos(0.0);
      const XYZ way(std::cos(turn), std::sin(turn), 0);
      const auto [branch, tee] = changed([&] {
        const auto west = run(o - XYZ(20, 0, 0), o), east = run(o, o + XYZ(20, 0, 0)), side = run(o, o + way * 20);
        // The branch comes second here, between the two halves of the main. Elsewhere it is given
        // last, so its place among the arguments does not make it the branch.
        return std::pair(side, create->NewTeeFitting(end(west, 1), end(side, 0), end(east, 0)));
      });
      EXPECT_EQ(openJoints(), 0);
      // Both directions have length 1, so their product is 1 just when the branch still leans as
      // it was drawn.
      EXPECT_NEAR((at(branch, 1) - at(branch, 0)).Normalize().DotProduct(way), 1, 1e-9);
      const eng::Profile across = *static_cast<const eng::Run&>(branch->native()).getProfile();
      // How far the tee reaches along each of its three arms. At 90 degrees it is 0.75 widths, at
      // 120 degrees (0.25 + 0.75) / 0.866 = 1.155 widths, at 45 degrees 1.56. The absolute value
      // makes 60 and 120 degrees alike.
      const double reach = across.width * (0.5 * std::abs(way.get_X()) + 0.75) / way.get_Y();
      const double volume = static_cast<const eng::FamilyInstance&>(tee->native()).getVolume();
      EXPECT_NEAR(volume / (eng::areaOf(across) * 3 * reach), 1, 0.02) << "it is as wide as they are";
      // The branch moves two feet along the main, and the tee and both halves of the main have to
      // come along.
      changed([&, branch = branch] { document->Move(branch, {2, 0, 0}); });
      EXPECT_EQ(openJoints(), 0);
      // The next angle is drawn around the same point, so this tee makes room for it.
      changed([&, tee = tee] { document->Delete(tee); });
    }
  }
  changed([&] {  // it would run along its main
    // The third pipe leaves the second by one foot in ten, less than 6 degrees, which is too flat
    // for a tee.
    const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, {20, 0, 3}), c = pipe({10, 0, 3}, {20, 1, 3});
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                create->NewTeeFitting(end(a, 1), end(b, 0), end(c, 0));
              }).get_Message(),
              "failed to insert tee.");
  });
}

TEST_F(Fittings, LetBranchesOfTraysLean) {
  double y = 0;
  for (const char* const type : {"Ladder tray", "Channel tray"})
    for (const double degrees : {45.0, 120.0, 90.0}) {
      SCOPED_TRACE(std::string(type) + ' ' + std::to_string(degrees));
      const double turn = degrees / 90 * std::acos(0.0);
      // Here y grows with each angle too, so no two tees share a place.
      const XYZ o(30, y += 100, 9), way(std::cos(turn), std::sin(turn), 0);
      const auto run = [&](const XYZ& from, const XYZ& to) {
        return Electrical::CableTray::Create(document, named<Electrical::CableTrayType>(type)->get_Id(), from, to,
                                             level->get_Id());
      };
      const auto [branch, tee] = changed([&] {
        const auto west = run(o - XYZ(20, 0, 0), o), east = run(o, o + XYZ(20, 0, 0)), side = run(o, o + way * 20);
        return std::pair(side, create->NewTeeFitting(end(west, 1), end(side, 0), end(east, 0)));
      });
      EXPECT_EQ(openJoints(), 0);
      EXPECT_NEAR((at(branch, 1) - at(branch, 0)).Normalize().DotProduct(way), 1, 1e-9);
      // Rails that lean reach as far as the run; nothing lies beyond.
      const eng::geo::Extent box = tee->native().getExtent();
      const double half = static_cast<const eng::Run&>(branch->native()).getProfile()->width / 2;
      // A run that leans has a slanting end, and its outer edge lies half * |cos| further than its
      // middle: 0.707 of half the width at 45 degrees, 0.5 at 120, and nothing at 90.
      EXPECT_NEAR(box.max.y, at(branch, 0).get_Y() + half * std::abs(way.get_X()), 0.01);
    }
}

// By the table, a pipe elbow loses as much as thirty diameters of pipe, and half of that when it bends by half.
TEST_F(Fittings, HaveLossesInATable) {
  // Draws a new bend from the same first pipe to the given point and reads the loss between the
  // elbow's two connectors.
  const auto lossOf = [&](const XYZ& to) {
    const auto elbow = changed([&] {
      const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, to);
      return create->NewElbowFitting(end(a, 1), end(b, 0));
    });
    const auto& fitting = static_cast<const eng::FamilyInstance&>(elbow->native());
    return eng::tabledCoefficient(fitting, fitting.getConnectors()[1], &fitting.getConnectors()[0]);
  };
  EXPECT_NEAR(lossOf({10, 8, 3}), 30 * 0.01494, 0.001);
  // From (10, 0) to (18, 8) the pipe turns by 45 degrees, half of a right angle, so 0.224 is
  // expected where the bend before had 0.448.
  EXPECT_NEAR(lossOf({18, 8, 3}), 15 * 0.01494, 0.001);
}

// Every kind for round, rectangular and oval ducts and for pipes, on the third storey, 500 feet away, and turned as a
// whole.
TEST_F(Fittings, StandInEveryKindOfRun) {
  const std::function<Ref<MEPCurve>(const XYZ&, const XYZ&)> kinds[]{
      [&](const XYZ& a, const XYZ& b) { return duct(a, b, "Round duct"); },
      [&](const XYZ& a, const XYZ& b) { return duct(a, b); },
      [&](const XYZ& a, const XYZ& b) { return duct(a, b, "Oval duct"); },
      [&](const XYZ& a, const XYZ& b) { return pipe(a, b); },
  };
  double y = 500;
  for (const auto& run : kinds) {
    SCOPED_TRACE(y);
    const XYZ o(500, y += 100, 30);
    // Filled in the order of the calls below, which the index used at the end depends on: west is
    // 0, the cross 4, the tee 9, and the run beyond the union 10.
    std::vector<Ref<Element>> all;
    // Takes both points as distances from o, and keeps the run in the list so that it is turned,
    // copied and mirrored with the rest.
    const auto from = [&](const XYZ& a, const XYZ& b) {
      all.push_back(run(o + a, o + b));
      return as<MEPCurve>(all.back());
    };
    changed([&] {
      const auto west = from({0, 0, 0}, {18, 0, 0}), east = from({22, 0, 0}, {40, 0, 0});
      const auto north = from({20, 2, 0}, {20, 20, 0}), south = from({20, -2, 0}, {20, -20, 0});
      // The four runs stop two feet short of the middle at (20, 0), so the cross has to close
      // these gaps.
      all.push_back(create->NewCrossFitting(end(west, 1), end(east, 0), end(north, 0), end(south, 0)));
      const auto up = from({40, 0, 0}, {40, 0, 10});
      all.push_back(create->NewElbowFitting(end(east, 1), end(up, 0)));
      const auto far = from({22, 20, 0}, {40, 20, 0}), back = from({18, 20, 0}, {0, 20, 0});
      all.push_back(create->NewTeeFitting(end(far, 0), end(back, 0), end(north, 1)));
      const auto on = from({60, 20, 0}, {40, 20, 0});
      // The last run was drawn backwards, from x = 60 to 40, so both runs meet with their end 1.
      all.push_back(create->NewUnionFitting(end(far, 1), end(on, 1)));
      const auto branch = from({13, 8, 0}, {10, 1, 0});  // it leans
      // The branch ends one foot beside the middle line of the main, and the takeoff has to bridge
      // that. It is not an end of the main: the main gets a third connector beside its own two.
      all.push_back(create->NewTakeoffFitting(end(branch, 1), west));
      EXPECT_EQ(west->get_ConnectorManager()->get_Connectors()->get_Size(), 3);
    });
    EXPECT_EQ(openJoints(), 0);
    std::vector<ElementId> ids;
    for (const auto& e : all) ids.push_back(e->get_Id());
    // The axis leans and so does the result: afterwards runs no longer lie level or along x and y,
    // and joints may not depend on that.
    changed([&] { ElementTransformUtils::RotateElements(document, ids, Line::get_Unbound(o, {0, 1, 1}), 0.7); });
    EXPECT_EQ(openJoints(), 0);
    changed([&] { ElementTransformUtils::CopyElements(document, ids, {0, 0, 60}); });
    EXPECT_EQ(openJoints(), 0);
    // Mirroring turns left into right, which a mere rotation cannot do. The plane's normal has
    // length 1, as 0.36 + 0.64 = 1.
    changed([&] { ElementTransformUtils::MirrorElements(document, ids, New<Plane>(XYZ(0.6, 0.8, 0), o)); });
    EXPECT_EQ(openJoints(), 0);
    changed([&] { document->Delete(all[10]); });  // the branch at the side
    EXPECT_EQ(openJoints(), 0);
  }
}

// Nobody draws a transition: it comes with another size, and goes with it, in all places of a group.
TEST_F(Fittings, ComeAndGoInAllPlacesOfAGroup) {
  const auto members = New<ElementSet>();
  const auto wide = changed([&] {
    const auto a = duct({0, 0, 9}, {20, 0, 9}, "Round duct"), b = duct({20, 0, 9}, {20, 30, 9}, "Round duct");
    for (const Ref<Element>& e :
         {Ref<Element>(a), Ref<Element>(b), Ref<Element>(create->NewElbowFitting(end(a, 1), end(b, 0)))})
      members->Insert(e);
    const auto group = create->NewGroup(members);
    // The second place of the group is 100 feet away. The duct returned below belongs to the
    // first, and changes to it have to show in both.
    create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(100, 0, 0), group->get_GroupType());
    return b;
  });
  // Counts connectors that have a partner, in the whole model, so each joint counts twice.
  const auto countJoined = [&] {
    int count = 0;
    document->native().elements().each([&](const eng::Element& e) {
      if (const auto* owner = eng::ConnectorOwner::find(e))
        for (const eng::Connector& c : owner->getConnectors()) count += eng::isJoined(e, c.number);
    });
    return count;
  };
  const auto resize = [&](double diameter) { changed([&] { end(wide, 0)->set_Radius(diameter / 2); }); };
  // In each place the elbow is joined to two ducts: two joints, four connectors.
  EXPECT_EQ(countJoined(), 2 * 4);
  resize(2);
  EXPECT_EQ(fittings().size(), 2u * 2);
  // The transition stands between the elbow and the duct that kept its size. That makes three
  // joints, six connectors in each place.
  EXPECT_EQ(countJoined(), 2 * 6);
  EXPECT_EQ(openJoints(), 0);
  resize(1);
  EXPECT_EQ(fittings().size(), 2u * 1);
  EXPECT_EQ(countJoined(), 2 * 4);
  EXPECT_EQ(openJoints(), 0);
}

// Who picks runs and their elbow means the transition between them as well.
TEST_F(Fittings, BringTheirTransitions) {
  // The second pipe is one foot wide and the first half a foot, so a transition comes with the
  // elbow. Its id is not among the three returned.
  std::vector<ElementId> picked = changed([&] {
    const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, {10, 8, 3}, 1);
    return std::vector{a->get_Id(), b->get_Id(), create->NewElbowFitting(end(a, 1), end(b, 0))->get_Id()};
  });
  // The rest has no meaning without that transition, so the test stops here if it is missing.
  ASSERT_EQ(fittings().size(), 2u);
  changed([&] { ElementTransformUtils::CopyElements(document, picked, {50, 0, 0}); });
  EXPECT_EQ(fittings().size(), 4u);
  EXPECT_EQ(openJoints(), 0);
  // Of four fittings the picked elbow goes, and the transition that nobody picked goes with it.
  // The copies keep theirs.
  changed([&] { document->Delete(picked); });
  EXPECT_EQ(fittings().size(), 2u);
}

// A flat duct turns up, whichever way it came.
TEST_F(Fittings, TurnUpFlatDuctsWithoutATwist) {
  for (const XYZ& way : {XYZ(20, 0, 0), XYZ(0, 20, 0)}) {
    const std::size_t before = fittings().size();
    const auto riser = changed([&] {
      // The corners are at (100, 0, 0) and (0, 100, 0), so the two bends stand apart.
      const XYZ corner = way * 5;
      const auto flat = duct(corner, corner + way), up = duct(corner, corner + XYZ(0, 0, 10));
      for (const auto& run : {flat, up}) end(run, 0)->set_Width(2), end(run, 0)->set_Height(0.5);
      create->NewElbowFitting(end(flat, 0), end(up, 0));
      return up;
    });
    EXPECT_EQ(fittings().size(), before + 1) << "no transition";
    const XYZ wide = end(riser, 1)->get_CoordinateSystem()->get_BasisX();
    // The wide side of the flat duct lies across its way. It has to lie so in the riser too, since
    // otherwise the elbow would have to twist.
    EXPECT_NEAR(wide.DotProduct(way), 0, 1e-9);
  }
}

// A riser from a ceiling down to the one below. Whichever level each piece counts from, a higher storey makes it
// longer, and opens nothing.
TEST_F(Fittings, StayJoinedWhereStoreysBecomeHigher) {
  for (const bool areNamed : {true, false}) {  // else ducts count from the nearest level, that above the ceiling
    SCOPED_TRACE(areNamed);
    // Each pass needs fresh storeys. The helpers work on the document, create and level of the
    // fixture, so all three are replaced.
    document = application->NewProjectDocument("Default");
    create = document->get_Create();
    std::vector<Ref<Level>> levels;
    changed([&] {
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Level>())
        levels.push_back(as<Level>(e));
      level = levels[0];
      levels[1]->set_Elevation(12);
      // Drops further levels that the new document may have, so that the list holds the storeys at
      // 0, 12 and 24.
      levels.resize(2);
      levels.push_back(create->NewLevel(24));
    });
    const auto on = [&](int storey, const XYZ& from, const XYZ& to) {
      const auto made = duct(from, to, "Round duct");
      if (areNamed) made->set_ReferenceLevel(levels[std::size_t(storey)]);
      return made;
    };
    Ref<MEPCurve> low, riser, high;
    changed([&] {
      low = on(0, {0, 0, 10}, {20, 0, 10}), high = on(1, {0, 0, 22}, {20, 0, 22});
      riser = on(1, {0, 0, 22}, {0, 0, 10});
      create->NewElbowFitting(end(riser, 1), end(low, 0));
      create->NewElbowFitting(end(riser, 0), end(high, 0));
      const auto cap = put("Round duct cap", at(low, 1));  // on the lowest level
      of(cap, Domain::DomainHvac)->ConnectTo(end(low, 1));
    });
    // The storeys were 12 feet high and become 14, so the upper levels rise by 2 and by 4.
    changed([&] {
      levels[2]->set_Elevation(28);
      levels[1]->set_Elevation(14);
    });
    EXPECT_EQ(openJoints(), 0);
    // Named, the lower duct counts from the level at 0 and stays at 10. Otherwise it hangs 2 below
    // the level at 12, and goes with it to 14 - 2 = 12.
    EXPECT_NEAR(at(low, 0).get_Z(), areNamed ? 10 : 12, 1e-9);
    // Named, it is 10 above the level that is now at 14. Otherwise it is 2 below the one that is
    // now at 28.
    EXPECT_NEAR(at(high, 0).get_Z(), areNamed ? 24 : 26, 1e-9);
    // From duct to duct it is 14 either way, 24 - 10 or 26 - 12. Each elbow takes 1.5 times the
    // diameter of 1, which leaves 11.
    EXPECT_NEAR(at(riser, 0).get_Z() - at(riser, 1).get_Z(), 14 - 2 * 1.5, 1e-9);
  }
}

TEST_F(Fittings, LeadFromOneShapeIntoAnother) {
  const auto [first, second, third] = changed([&] {
    // Two feet are left between the first duct and the round one, and the transition fills them.
    const auto a = duct({0, 0, 9}, {10, 0, 9}), b = duct({12, 0, 9}, {30, 0, 9}, "Round duct"),
               c = duct({30, 0, 9}, {30, 20, 9});
    EXPECT_TRUE(create->NewTransitionFitting(end(a, 1), end(b, 0)));
    EXPECT_TRUE(create->NewElbowFitting(end(b, 1), end(c, 0)));
    return std::tuple(a, b, c);
  });
  // The elbow joins a round duct to a rectangular one. It can match just one of them, so a second
  // transition comes along unasked.
  EXPECT_EQ(fittings().size(), 3u) << "behind the elbow, too";
  EXPECT_EQ(openJoints(), 0);
  changed([&, b = second] { b->set_DuctType(named<Mechanical::DuctType>("Rectangular duct")); });
  EXPECT_EQ(fittings().size(), 2u) << "the elbow has become angular, too";
  EXPECT_EQ(openJoints(), 0);
  // The third duct moves along the second, which gets longer, and keeps its own place across.
  changed([&, c = third] { document->Move(c, {3, 0, 0}); });
  EXPECT_EQ(openJoints(), 0);
  EXPECT_NEAR(at(third, 1).get_X(), 33, 1e-9);
}

TEST_F(Fittings, AreAsWideAsTheirRunsWhateverTheShapes) {
  // In inches, and for round connectors the diameter, so that both shapes can be compared.
  const auto widthOf = [](const Ref<Connector>& c) {
    return (c->get_Shape() == ConnectorProfileType::RoundProfile ? 2 * c->get_Radius() : c->get_Width()) * 12;
  };
  changed([&] {
    const auto a = duct({0, 0, 9}, {20, 0, 9}), b = duct({21, 0, 9}, {40, 0, 9});
    for (const auto& run : {a, b}) end(run, 0)->set_Width(1.5), end(run, 0)->set_Height(1);
    const auto damper = put("Duct damper", {20.5, 0, 9});
    const auto necks = damper->get_MEPModel()->get_ConnectorManager()->get_Connectors();
    // The damper sits in the gap between x = 20 and 21; the connector on the left goes to the
    // first duct and the other to the second.
    for (const Ref<Connector>& c : necks) c->ConnectTo(c->get_Origin().get_X() < 20.5 ? end(a, 1) : end(b, 0));
    // Sizes are read within the same change, so the model has to be brought up to date first.
    document->Regenerate();
    // The ducts are 18 by 12 inches, and the round damper is as wide as their lesser side.
    for (const Ref<Connector>& c : necks) EXPECT_NEAR(widthOf(c), 12, 1e-6);
  });
  EXPECT_EQ(openJoints(), 0);
  // The damper itself is one of the three.
  EXPECT_EQ(fittings().size(), 3u) << "with a transition on each side";
}

// What ends a network keeps its neck, and a transition leads from that to the run, as soon as they differ.
TEST_F(Fittings, LeadFromRoundNecksToAngularDucts) {
  const auto neck = changed([&] { return of(put("Supply diffuser", {0, 0, 9}), Domain::DomainHvac); });
  const auto drop = changed([&] {
    return create->NewDuct(neck->get_Origin() + XYZ(0, 0, 9), neck, named<Mechanical::DuctType>("Rectangular duct"));
  });
  // The diffuser counts as one; the other is the transition from its round neck to the rectangular
  // duct.
  EXPECT_EQ(fittings().size(), 2u);
  EXPECT_EQ(openJoints(), 0);
  changed([&] { drop->set_DuctType(named<Mechanical::DuctType>("Round duct")); });
  EXPECT_EQ(fittings().size(), 1u) << "they are alike again";
  EXPECT_EQ(openJoints(), 0);
  changed([&] { drop->set_DuctType(named<Mechanical::DuctType>("Rectangular duct")); });
  EXPECT_EQ(fittings().size(), 2u);
  // A round duct has a single size, and a rectangular one made from it gets that size both ways.
  EXPECT_NEAR(drop->get_Width(), drop->get_Height(), 1e-9) << "it was round";
}

// Each next room gets what the first one has.
TEST_F(Fittings, BranchOffAgainWhereABranchIsCopiedAlongItsMain) {
  Ref<Mechanical::MechanicalSystem> system;
  Ref<Mechanical::Duct> main;
  const std::vector<ElementId> branch = changed([&] {
    const auto fan = put("Duct fan", {0, 0, 9});
    const auto outlet = put("Supply diffuser", {5, 0, 5});
    Ref<Connector> from;
    // The fan has more than one connector, so the one where air leaves is sought by its direction.
    for (const Ref<Connector>& c : fan->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == Domain::DomainHvac && c->get_AssignedFlowDirection() == FlowDirectionType::Out) from = c;
    main = create->NewDuct(from->get_Origin() + XYZ(20, 0, 0), from, nullptr);
    const auto neck = of(outlet, Domain::DomainHvac);
    const auto drop = create->NewDuct({5, 0, from->get_Origin().get_Z()}, neck, nullptr);
    // The drop was drawn from the height of the main down to the diffuser, so its end 0 is the one
    // that meets the main.
    const auto tap = create->NewTakeoffFitting(end(drop, 0), main);
    const auto members = New<ConnectorSet>();
    members->Insert(neck);
    system = create->NewMechanicalSystem(from, members, Mechanical::DuctSystemType::SupplyAir);
    // The main is not among these. A copy has to find it by its place.
    return std::vector{drop->get_Id(), tap->get_Id(), outlet->get_Id()};
  });
  const double flow = system->get_Flow();
  // With no flow, twice the flow would be the same number, and the checks below would show
  // nothing.
  ASSERT_GT(flow, 0);
  const auto flowInMain = [&] { return main->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_PARAM)->AsDouble(); };
  // The copy stands at x = 10, still along the main, and takes off from it: two ends and two
  // takeoffs make four connectors. It joins the system as well, so the flow doubles.
  changed([&] { ElementTransformUtils::CopyElements(document, branch, {5, 0, 0}); });
  EXPECT_EQ(main->get_ConnectorManager()->get_Connectors()->get_Size(), 4);
  EXPECT_EQ(openJoints(), 0);
  EXPECT_NEAR(system->get_Flow(), 2 * flow, 1e-9);
  EXPECT_NEAR(flowInMain(), 2 * flow, 1e-9);
  changed([&] { ElementTransformUtils::CopyElements(document, branch, {30, 0, 0}); });
  // Five feet along would fit again, but this copy is three feet to the side of the main and stays
  // apart.
  changed([&] { ElementTransformUtils::CopyElements(document, branch, {5, 3, 0}); });
  EXPECT_EQ(main->get_ConnectorManager()->get_Connectors()->get_Size(), 4) << "these stand elsewhere";
  EXPECT_EQ(openJoints(), 0);
  // Who copies a branch in its place has not yet said where it belongs.
  for (const XYZ& way : {XYZ(0, 0, 12), XYZ(3, 0, 0)}) {
    const auto copies = changed([&] { return ElementTransformUtils::CopyElements(document, branch, {}); });
    // The second way ends at x = 8, which is along the main, yet the copies do not join it: moving
    // does not connect what copying left alone.
    changed([&] { ElementTransformUtils::MoveElements(document, copies, way); });
    EXPECT_EQ(main->get_ConnectorManager()->get_Connectors()->get_Size(), 4);
    EXPECT_EQ(openJoints(), 0);
  }
  EXPECT_NEAR(flowInMain(), 2 * flow, 1e-9);
}

// What a type names goes with the type, and what somebody has chosen stays.
TEST_F(Fittings, AreOfTheMakeThatTheirRunsName) {
  const auto [first, second, elbow, chosen] = changed([&] {
    // The new type names an elbow of its own. Both are duplicates, so Steel 40 and its elbow stay
    // as they are.
    const auto pressed = as<Plumbing::PipeType>(named<Plumbing::PipeType>("Steel 40")->Duplicate("Pressed"));
    pressed->set_Elbow(as<FamilySymbol>(pressed->get_Elbow()->Duplicate("Pressed")));
    const auto a = pipe({0, 0, 3}, {20, 0, 3}), b = pipe({20, 0, 3}, {20, 20, 3}), c = pipe({20, 20, 3}, {0, 20, 3});
    const auto own = create->NewElbowFitting(end(b, 1), end(c, 0));
    // This elbow gets its symbol by hand, which no later change of a pipe's type may undo.
    own->set_Symbol(as<FamilySymbol>(own->get_Symbol()->Duplicate("Chosen")));
    return std::tuple(a, b, create->NewElbowFitting(end(a, 1), end(b, 0)), own);
  });
  const auto nameOf = [](const Ref<FamilyInstance>& e) { return std::string(e->get_Symbol()->get_Name()); };
  const auto press = [&](const Ref<Plumbing::Pipe>& run) {
    changed([&] { run->set_PipeType(named<Plumbing::PipeType>("Pressed")); });
  };
  // The second pipe has an elbow at either end, the one that follows the types and the chosen one,
  // so this change tries both.
  press(second);
  EXPECT_EQ(nameOf(elbow), "Standard") << "the other pipe still names it";
  press(first);
  EXPECT_EQ(nameOf(elbow), "Pressed");
  EXPECT_EQ(nameOf(chosen), "Chosen");
  EXPECT_EQ(openJoints(), 0);
}

// A round damper in an angular main may be narrower than that.
TEST_F(Fittings, KeepTheSizesThatPeopleGiveThem) {
  const auto damper = changed([&] {
    const auto a = duct({0, 0, 9}, {20, 0, 9}), b = duct({21, 0, 9}, {40, 0, 9});
    // The main is 18 by 12 inches, and the damper gets 10 inches below, less than either side.
    for (const auto& run : {a, b}) end(run, 0)->set_Width(1.5), end(run, 0)->set_Height(1);
    const auto made = put("Duct damper", {20.5, 0, 9});
    for (const Ref<Connector>& c : made->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      c->ConnectTo(c->get_Origin().get_X() < 20.5 ? end(a, 1) : end(b, 0));
    return made;
  });
  changed([&] { of(damper, Domain::DomainHvac)->set_Radius(5.0 / 12); });
  EXPECT_NEAR(of(damper, Domain::DomainHvac)->get_Radius(), 5.0 / 12, 1e-9);
  // Moving the damper makes its neighbours fit themselves to it again. That must not bring back
  // the size it would take from them.
  changed([&] { document->Move(damper, {1, 0, 0}); });
  EXPECT_NEAR(of(damper, Domain::DomainHvac)->get_Radius(), 5.0 / 12, 1e-9);
  EXPECT_EQ(openJoints(), 0);
}
