// Transitions come by themselves, and are in nobody's way: who places fittings himself does so as if there were none.
#include "engine/networks/refit.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Mechanical::DuctType;

// Checks that a transition fitting appears by itself where a duct meets a neck or a fitting of
// another size or shape, and that it goes, gives way or stays as the model around it changes. Most
// tests place a machine with neckOf, run a duct from its connector with draw, and let changed
// commit the edit, since the transition is expected after the commit and not before. expectLedOver
// then compares the number of transitions in the current document and demands that no joint is
// open. The fixture's document, level and create are shared by these helpers, so tests that loop
// over cases call clear first, and must fetch necks and ducts again after it.
struct Transitions : NetworkModel {
  struct Neck {
    Ref<FamilyInstance> thing;
    Ref<Connector> connector;
    // BasisZ of a connector points out of its owner, so a positive distance lies where a duct
    // would run: 8 gives the point 8 ft in front of the neck.
    XYZ ahead(double feet) const {
      return connector->get_Origin() + connector->get_CoordinateSystem()->get_BasisZ() * feet;
    }
  };
  Neck neckOf(const char* family, const XYZ& at = {0, 0, 9}) const {
    const auto thing = put(family, at);
    return {thing, of(thing, Domain::DomainHvac)};
  }
  // The duct goes from the free point to the connector and is joined there at once. Tests don't
  // count on which end index is at the neck, but look for it by distance, height or what is joined
  // there.
  Ref<Mechanical::Duct> draw(const Neck& neck, double feet, const char* type = "Rectangular duct") const {
    return create->NewDuct(neck.ahead(feet), neck.connector, named<DuctType>(type));
  }
  // The end of a run that is joined there, as add-ins look for it.
  static Ref<Connector> joinedTo(const Ref<Connector>& c) {
    // Takes the first reference and ignores further ones, which is enough for ends joined to one
    // partner. An unjoined end gives null, so callers that go on to get_Owner need a joined one.
    for (const Ref<Connector>& other : c->get_AllRefs()) return other;
    return nullptr;
  }
  int transitions() const {
    // Asks the engine what the fitting is, so elbows and tees don't count, whatever their families
    // are called.
    return int(std::ranges::count_if(fittings(), [](const auto& e) { return eng::isTransition(e->native()); }));
  }
  // The count is exact and covers what earlier steps left in the document. Open joints are checked
  // as well, because a transition could be there and yet not be joined to its neighbours.
  void expectLedOver(int count = 1) const {
    EXPECT_EQ(transitions(), count);
    EXPECT_EQ(openJoints(), 0);
  }
  void clear() {
    // All three change together: level and create belong to a document, and old ones would go on
    // working on the one before.
    document = application->NewProjectDocument("Default");
    level = first<Level>();
    create = document->get_Create();
  }
};

// In one transaction, where Regenerate is no end, or in several.
TEST_F(Transitions, MayBePlacedByHand) {
  for (const char* const family : {"Supply diffuser", "Duct fan", "Air handler"})
    for (const char* const type : {"Rectangular duct", "Oval duct"})
      for (const bool isLater : {false, true}) {
        SCOPED_TRACE(std::string(family) + ", " + type + (isLater ? ", later" : ""));
        clear();
        Neck neck;
        Ref<Mechanical::Duct> run;
        const auto place = [&] {
          document->Regenerate();
          // The nearer end is sought, not one at the same point: in the later case a transition
          // already stands between, so the duct no longer has to reach the neck.
          const auto near = std::ranges::min(std::vector{end(run, 0), end(run, 1)}, {}, [&](const Ref<Connector>& c) {
            return c->get_Origin().DistanceTo(neck.connector->get_Origin());
          });
          const auto made = create->NewTransitionFitting(near, neck.connector);
          ASSERT_TRUE(made);
          EXPECT_TRUE(eng::isTransition(made->native()));
        };
        changed([&] {
          neck = neckOf(family);
          run = draw(neck, 8, type);
          document->Regenerate();
          // Regenerate inside the open transaction must not bring a transition yet: the neck is
          // still joined to the duct itself, so whoever places a fitting now finds the two ends he
          // expects.
          EXPECT_EQ(joinedTo(neck.connector)->get_Owner()->get_Id(), run->get_Id());
          if (!isLater) place();
        });
        expectLedOver();
        // Here the commit has already brought a transition. Placing one by hand must still
        // succeed, and the count has to stay at 1 and not become 2.
        if (isLater) changed(place);
        expectLedOver();
      }
}

TEST_F(Transitions, GoWhenWhatTheyJoinIsTakenApart) {
  for (const bool isLater : {false, true}) {
    SCOPED_TRACE(isLater);
    clear();
    Neck neck;
    Ref<Connector> start;
    // Runs both before a transition has come and after. In the second case the two ends must still
    // count as connected through it, and once parted the duct end must be back at the neck, not
    // where the transition ended.
    const auto takeOff = [&] {
      EXPECT_TRUE(start->IsConnectedTo(neck.connector));
      start->DisconnectFrom(neck.connector);
      EXPECT_FALSE(start->get_IsConnected());
      EXPECT_FALSE(neck.connector->get_IsConnected());
      EXPECT_NEAR(start->get_Origin().DistanceTo(neck.connector->get_Origin()), 0, 1e-9);
    };
    changed([&] {
      neck = neckOf("Supply diffuser");
      draw(neck, 8);
      // Fetched before the commit, while the neck's partner is still the duct's own end.
      // Afterwards joinedTo would give the transition's connector.
      start = joinedTo(neck.connector);
      if (!isLater) takeOff();
    });
    if (isLater) changed(takeOff);
    expectLedOver(0);
    changed([&] { start->ConnectTo(neck.connector); });
    expectLedOver();
    EXPECT_TRUE(neck.connector->IsConnectedTo(start));
    // Looking through the transition for what lies beyond must not lead back to the neck it
    // started from.
    EXPECT_FALSE(neck.connector->IsConnectedTo(neck.connector));
    // As add-ins do who ask what is joined there.
    changed([&] { neck.connector->DisconnectFrom(joinedTo(neck.connector)); });
    // This time the neck was parted from the transition's connector, not from the duct's. Joining
    // the duct again must still end with one transition, with none left over from before.
    changed([&] { start->ConnectTo(neck.connector); });
    expectLedOver();
  }
}

TEST_F(Transitions, GoWithTheirDuctsAndMachines) {
  Neck neck = changed([&] { return neckOf("Duct fan"); });
  const auto branch = [&] {  // with a corner, so that what is left is joined elsewhere
    const auto run = draw(neck, 8);
    const auto on = duct(neck.ahead(8), neck.ahead(8) + XYZ(0, 0, 9));
    // The upright duct takes both sizes of the run at both ends, so the elbow fits without a
    // transition and the one at the neck is the only one counted.
    for (const char c : {'w', 'h'})
      for (const int i : {0, 1})
        c == 'w' ? end(on, i)->set_Width(run->get_Width()) : end(on, i)->set_Height(run->get_Height());
    const auto far = std::ranges::max(std::vector{end(run, 0), end(run, 1)}, {}, [&](const Ref<Connector>& c) {
      return c->get_Origin().DistanceTo(neck.connector->get_Origin());
    });
    create->NewElbowFitting(far, end(on, 0));
    return run;
  };
  auto run = changed(branch);
  expectLedOver();
  changed([&] { document->Delete(run); });
  expectLedOver(0);
  run = changed(branch);
  expectLedOver();
  // The duct end beside the transition is found by comparing owners, and this has to happen before
  // the machine is deleted: afterwards the joins that lead there are gone.
  const Ref<Connector> start = changed([&] {
    const auto transition = joinedTo(neck.connector)->get_Owner();
    Ref<Connector> found;
    for (const int i : {0, 1})
      if (joinedTo(end(run, i))->get_Owner()->get_Id() == transition->get_Id()) found = end(run, i);
    document->Delete(neck.thing);
    return found;
  });
  expectLedOver(0);
  changed([&] {
    neck = neckOf("Duct fan");
    start->ConnectTo(neck.connector);
  });
  expectLedOver();
  // The neck's partner is now the new transition, and it must sit exactly on the new machine's
  // connector.
  EXPECT_NEAR(joinedTo(neck.connector)->get_Origin().DistanceTo(neck.connector->get_Origin()), 0, 1e-9);
  // Two steps back take away the new machine with its join, then the deletion of the old one. The
  // old machine, duct and transition must be there again, joined as before.
  document->native().undo();
  document->native().undo();
  expectLedOver();
}

// Then another damper or elbow can take the place of that one.
TEST_F(Transitions, StayBesideOtherFittings) {
  for (const bool isMachine : {false, true}) {
    SCOPED_TRACE(isMachine);
    clear();
    const auto [neck, elbow] = changed([&] {
      const Neck fan = neckOf("Duct fan");
      const auto transition = put("Rectangular to round duct", fan.ahead(1)), next = put("Rectangular duct elbow", {});
      // The round side goes to the fan, the other one to the elbow. No duct takes part, which is
      // what sets this case apart from those where a transition goes with its neighbour.
      for (const Ref<Connector>& c : transition->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        c->ConnectTo(c->get_Shape() == ConnectorProfileType::RoundProfile ? fan.connector
                                                                          : of(next, Domain::DomainHvac));
      return std::pair(fan, next);
    });
    changed([&] { document->Delete(isMachine ? neck.thing : elbow); });
    // Only the count is checked, not open joints, as the side whose neighbour was deleted now ends
    // free.
    EXPECT_EQ(transitions(), 1);
  }
}

// Of two machines that come as close to each other as they were when the duct between them was drawn.
TEST_F(Transitions, GiveWayAtBothEndsOfADuct) {
  const auto [other, run] = changed([&] {
    const auto toward = [&](const Ref<FamilyInstance>& fan, double way) {
      // A fan has more than one neck, so the one that faces the other fan is chosen. With way -1 a
      // BasisZ of (-1, 0, 0) gives 1, which is above 0.5; the opposite neck gives -1 and is passed
      // over.
      for (const Ref<Connector>& c : fan->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        if (c->get_Domain() == Domain::DomainHvac && c->get_CoordinateSystem()->get_BasisZ().get_X() * way > 0.5)
          return c;
      throw std::logic_error("no neck there");
    };
    const auto west = put("Duct fan", {0, 0, 9}), east = put("Duct fan", {2.5, 0, 9});
    return std::pair(east, create->NewDuct(toward(west, 1), toward(east, -1), named<DuctType>("Rectangular duct")));
  });
  expectLedOver(0);
  const double length = at(run, 0).DistanceTo(at(run, 1));
  // The moves add up from 2.5 ft between the fans: 5.5, 2.5, 8.5, 2.5. At the wider distances both
  // ends have room for a transition, at 2.5 neither has, and the duct then joins the necks
  // directly.
  for (const double way : {3.0, -3.0, 6.0, -6.0}) {
    changed([&] { document->Move(other, {way, 0, 0}); });
    expectLedOver(way > 0 ? 2 : 0);
  }
  // After two rounds there and back the duct must have its first length, so nothing of the
  // transitions' lengths may be left in it.
  EXPECT_NEAR(at(run, 0).DistanceTo(at(run, 1)), length, 1e-9);
}

// Above a ceiling there is room for an elbow or a takeoff, or for a transition.
TEST_F(Transitions, GiveWayWhereSomethingElseNeedsTheirRoom) {
  for (const bool isTap : {false, true})
    for (const bool isLater : {false, true}) {
      SCOPED_TRACE((isTap ? "a takeoff" : "an elbow") + std::string(isLater ? ", later" : ""));
      clear();
      const double length = isTap ? 1 : 1.2;
      Neck neck;
      Ref<Mechanical::Duct> drop;
      const auto lead = [&] {
        // For a takeoff the main duct passes through the corner, 10 ft to either side; for an
        // elbow it starts there.
        const XYZ corner = neck.ahead(length), aside(10, 0, 0);
        const auto on = isTap ? duct(corner - aside, corner + aside) : duct(corner, corner + aside);
        // The upper end is the one away from the diffuser. It is told by height, as the order of
        // the ends is not relied upon.
        const Ref<Connector> top = end(drop, at(drop, 1).get_Z() > at(drop, 0).get_Z() ? 1 : 0);
        for (const Ref<Connector>& c : {end(on, 0)}) c->set_Width(top->get_Width()), c->set_Height(top->get_Height());
        EXPECT_TRUE(isTap ? create->NewTakeoffFitting(top, on) : create->NewElbowFitting(top, end(on, 0)));
      };
      changed([&] {
        neck = neckOf("Supply diffuser");
        drop = draw(neck, length);
        if (!isLater) lead();
      });
      // The drop was committed alone before, so whatever transition came then has to make room for
      // the elbow or takeoff.
      if (isLater) changed(lead);
      expectLedOver(0);
      EXPECT_EQ(joinedTo(neck.connector)->get_Owner()->get_Id(), drop->get_Id());
      // Lowering the diffuser by 2 ft makes the way to an elbow 3.2 ft instead of 1.2, and a
      // transition comes; raising it takes that away again. The third pass shows that this can be
      // repeated. isFar serves as the expected count, 1 or 0.
      for (const bool isFar : {true, false, true}) {
        changed([&] { document->Move(neck.thing, {0, 0, isFar ? -2.0 : 2.0}); });
        expectLedOver(isFar);
      }
    }
}

// What has come too close may go back, and finds all as it was.
TEST_F(Transitions, StayWherePeopleHaveInsulatedThemOrSaidSomethingOfThem) {
  const Neck neck = changed([&] { return neckOf("Supply diffuser"); });
  changed([&] {
    const auto drop = draw(neck, 3), on = duct(neck.ahead(3), neck.ahead(3) + XYZ(10, 0, 0));
    const Ref<Connector> top = end(drop, at(drop, 1).get_Z() > at(drop, 0).get_Z() ? 1 : 0), next = end(on, 0);
    next->set_Width(top->get_Width()), next->set_Height(top->get_Height());
    create->NewElbowFitting(top, next);
  });
  // Moving up 2 ft leaves 1 ft of the 3 to the corner, too little for a transition; moving down
  // restores it. Each move is a change of its own, so the transition could be dropped in between.
  // What is joined to the neck at the end tells whether it is the same one.
  const auto thereAndBack = [&] {
    for (const double way : {2.0, -2.0}) changed([&] { document->Move(neck.thing, {0, 0, way}); });
    expectLedOver();
    return joinedTo(neck.connector)->get_Owner();
  };
  // The first trip is made with nothing said of the transition, so it may be replaced. The id to
  // compare with is therefore taken after it.
  const Ref<Element> transition = thereAndBack();
  changed([&] { transition->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("Tight"); });
  EXPECT_EQ(thereAndBack()->get_Id(), transition->get_Id());
  changed([&] {
    // The comment is emptied again, so that the insulation alone has to keep the transition.
    transition->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("");
    Mechanical::DuctInsulation::Create(document, transition->get_Id(),
                                       first<Mechanical::DuctInsulationType>()->get_Id(), 0.1);
  });
  EXPECT_EQ(thereAndBack()->get_Id(), transition->get_Id());
}

// They belong to what they join, in each place of a group.
TEST_F(Transitions, ComeOnceToEachPlaceOfAGroup) {
  for (const bool isAtOnce : {true, false}) {
    SCOPED_TRACE(isAtOnce);
    clear();
    Neck neck;
    Ref<Mechanical::Duct> run;
    const auto group = [&] {
      // Only the diffuser and the duct are put into the group. With isAtOnce no transition exists
      // yet; otherwise one already stands between them. Both ways must end with one in each of the
      // three places.
      const auto members = New<ElementSet>();
      members->Insert(neck.thing);
      members->Insert(run);
      const auto made = create->NewGroup(members);
      const XYZ at = as<LocationPoint>(made->get_Location())->get_Point();
      create->PlaceGroup(at + XYZ(0, 30, 0), made->get_GroupType());
      create->PlaceGroup(at + XYZ(0, 60, 0), made->get_GroupType());
    };
    changed([&] {
      neck = neckOf("Supply diffuser");
      run = draw(neck, 8);
      if (isAtOnce) group();
    });
    if (!isAtOnce) changed(group);
    expectLedOver(3);
    // Changed in one place, the type reaches the other two as well. A round duct needs no
    // transition at this neck, so all three go; an oval one brings them back.
    changed([&] { run->set_DuctType(named<DuctType>("Round duct")); });
    expectLedOver(0);
    changed([&] { run->set_DuctType(named<DuctType>("Oval duct")); });
    expectLedOver(3);
    document->native().undo();
    expectLedOver(0);
  }
}

// Ducts of a new type with tees of its own keep what people have said of the transitions beside these.
TEST_F(Transitions, StayAsTheyAreWhereTheirDuctsGetAnotherType) {
  const auto [runs, transition] = changed([&] {
    const auto own = as<DuctType>(named<DuctType>("Rectangular duct")->Duplicate("Sealed"));
    own->set_Tee(as<FamilySymbol>(own->get_Tee()->Duplicate("Sealed")));
    const std::vector all{duct({0, 0, 9}, {20, 0, 9}), duct({20, 0, 9}, {40, 0, 9}), duct({20, 0, 9}, {20, 20, 9})};
    // The tee's sides no longer all match this duct, so placing the tee also puts a transition
    // between them. It can be fetched within the same transaction.
    end(all[1], 0)->set_Width(0.5);
    create->NewTeeFitting(end(all[0], 1), end(all[1], 0), end(all[2], 0));
    const auto between = joinedTo(end(all[1], 0))->get_Owner();
    Mechanical::DuctInsulation::Create(document, between->get_Id(), first<Mechanical::DuctInsulationType>()->get_Id(),
                                       0.1);
    return std::pair(all, between);
  });
  ASSERT_TRUE(eng::isTransition(transition->native()));
  // One change for each duct, so for a while the tee joins ducts of two types. The insulated
  // transition has to come through each of these steps.
  for (const auto& run : runs) changed([&] { run->set_DuctType(named<DuctType>("Sealed")); });
  expectLedOver();
  EXPECT_EQ(joinedTo(end(runs[1], 0))->get_Owner()->get_Id(), transition->get_Id());
  EXPECT_EQ(InsulationLiningBase::GetInsulationIds(document, transition->get_Id()).size(), 1u);
  // The new type has a tee of its own, so the tee takes that symbol. A count of 1 also shows that
  // the transition has not been given it.
  int sealed = 0;
  for (const auto& e : fittings()) sealed += e->get_Symbol()->get_Name() == String("Sealed");
  EXPECT_EQ(sealed, 1) << "the tee";
}

// One whose ends are not in one line, as the bottom of a drain has to run on.
TEST_F(Transitions, MayStandOnTheirHeads) {
  eng::ADocument& made = host.newDocument();
  const Ref<Document> family = Document::of(made);
  constexpr double kAside = 0.1;
  {
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_PipeFitting);
    made.edit(*eng::getOwnerFamily(made))->partType = PartType::Transition;
    const auto draws = family->get_FamilyCreate();
    const auto ground = draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const auto nozzle = [&](double y, const XYZ& way, double radius) {
      const auto square = profileOf({{-0.3, y - 0.3, 0}, {0.3, y - 0.3, 0}, {0.3, y + 0.3, 0}, {-0.3, y + 0.3, 0}});
      const auto box = draws->NewExtrusion(true, square, ground, 1);
      draws->NewPipeConnector(FanFamily::faceOf(box, way), Plumbing::PipeSystemType::Global)
          ->get_Parameter(BuiltInParameter::CONNECTOR_RADIUS)
          ->Set(radius);
    };
    // The ends face down and up and are 0.1 ft out of line. With radii 0.25 and 0.15 both reach y
    // = 0.25, so the pipes are flush on that side.
    nozzle(0, {0, 0, -1}, 0.25), nozzle(kAside, {0, 0, 1}, 0.15);
    family->get_FamilyManager()->NewType("Standard");
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  const auto type = changed([&] { return as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin()); });
  for (const double turn : {0.0, 1.0, 2.0, 3.0}) {  // by right angles about the pipes
    SCOPED_TRACE(turn);
    const double y = 30 * turn, angle = turn * std::acos(0);
    const auto reducer = changed([&] {
      const auto e = create->NewFamilyInstance({0, y, 9}, type, level, Structure::StructuralType::NonStructural);
      // The first turn lays the reducer down, so that its pipes run along X; the second then turns
      // it about them. In the other order the angle would not be one about the pipes. The 30 ft
      // steps in y keep the four cases apart.
      ElementTransformUtils::RotateElement(document, e->get_Id(), Line::get_Unbound({0, y, 9}, {0, 1, 0}),
                                           std::acos(0));
      ElementTransformUtils::RotateElement(document, e->get_Id(), Line::get_Unbound({0, y, 9}, {1, 0, 0}), angle);
      // The connectors have to show where they are after the turns before pipes are drawn from
      // them.
      document->Regenerate();
      for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        create->NewPipe(c->get_Origin() + c->get_CoordinateSystem()->get_BasisZ() * 10, c, nullptr);
      return e;
    });
    EXPECT_EQ(openJoints(), 0);
    // The move is along the pipes, so one has to become shorter and the other longer for both
    // joints to hold.
    changed([&] { document->Move(reducer, {2, 0, 0}); });
    EXPECT_EQ(openJoints(), 0);
  }
}
