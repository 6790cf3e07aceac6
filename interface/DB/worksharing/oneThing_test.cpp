// Two people add the same to one model, each in his copy, as add-ins and habits make them do; or something else in the
// same place.
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/networks/Run.h"
#include "engine/parameters/ParamElem.h"
#include "engine/rooms/ZoneElement.h"
#include "engine/views/DBView.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/colleagues.h"
#include "interface/testing/electricFamily.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/networkModel.h"

namespace {

using namespace Vantrel::Tarsil;

// Lets two people make like or clashing changes in their own copies, brings the copies together
// and asks each of them whether one sound model has come out. Mostly eachChanges runs a lambda
// once for each person, with who as 0 or 1, synchronise exchanges the work, and let takes up the
// copies in turn for the checks. Elements go from copy to copy by id and are looked up again
// there. Where the order may matter, give(first) comes before synchronise and the case is run both
// ways. wasTold shows whether anybody had to hear of a loss.
struct TwoColleagues : Colleagues<FamilyModel> {
  void SetUp() override { share(); }
};

TEST_F(TwoColleagues, HaveOneParameterOfTheOffice) {
  const Ref<Definition> maker = newSharedParameter("Maker");
  const Guid guid = as<ExternalDefinition>(maker)->get_GUID();
  ElementId walls[2];
  const int before = count(eng::classOf<eng::ParamElemExternal>());
  eachChanges([&](int who) {
    const auto categories = New<CategorySet>();
    categories->Insert(document->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Walls));
    EXPECT_TRUE(document->get_ParameterBindings()->Insert(maker, New<InstanceBinding>(categories)));
    const auto wall = newWall({0, 10.0 * who, 0}, {8, 10.0 * who, 0});
    EXPECT_TRUE(wall->get_Parameter(guid)->Set(kNames[who]));
    walls[who] = wall->get_Id();
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    // Both people insert the same definition, one by its GUID, so the second parameter element and
    // the second binding have to merge into the first. The values written under them must survive
    // that and be readable in both copies.
    EXPECT_EQ(count(eng::classOf<eng::ParamElemExternal>()), before + 1);
    EXPECT_EQ(count(eng::classOf<eng::ParamBinding>()), 1);
    for (const int who : {0, 1})
      EXPECT_EQ(document->get_Element(walls[who])->get_Parameter(guid)->AsString(), String(kNames[who]));
  }
  EXPECT_FALSE(wasTold("Others have changed"));
}

TEST_F(TwoColleagues, LoadFamiliesWhoseParametersKeepTheirNames) {
  eachChanges([&](int who) { newTable(who ? "Table" : "Desk")->LoadFamily(document); });
  synchronise();
  int found = 0;
  for (const int reader : {0, 1}) {
    let(reader);
    document->native().elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& e) {
      if (e.getName() != "A") return;
      ++found;
      const Ref<Parameter> width = document->get_Element(e.id())->get_Parameter("W");
      // This leaves just the visit to one symbol, not the test. The symbol has been counted by
      // then, so the number at the end does not show a lacking parameter.
      ASSERT_TRUE(width);
      EXPECT_EQ(width->AsDouble(), 3);
    });
  }
  // Each of the two copies has to show both families with their type A: 2 * 2 = 4.
  EXPECT_EQ(found, 4);
}

// What the others have given keeps its name and its number.
TEST_F(TwoColleagues, CallNoTwoThingsAlike) {
  Ref<ViewSheet> sheets[2];
  const ElementId old = wallType->get_Id();
  eachChanges([&](int who) {
    sheets[who] = document->get_Create()->NewViewSheet(nullptr);
    const auto type = as<WallType>(document->get_Element(old));
    // Anna makes a new type called Twin, Ben gives that name to the old one. The cast is there
    // because both arms of the choice need one type, and Duplicate returns something while
    // set_Name does not.
    who ? type->set_Name("Twin") : void(type->Duplicate("Twin"));
  });
  EXPECT_EQ(sheets[0]->get_SheetNumber(), sheets[1]->get_SheetNumber()) << "neither knows of the other";
  synchronise();
  EXPECT_NE(sheets[0]->get_SheetNumber(), sheets[1]->get_SheetNumber());
  for (const int reader : {0, 1}) {
    let(reader);
    int twins = 0;
    for (const auto& type : document->get_WallTypes()) twins += type->get_Name() == String("Twin");
    EXPECT_EQ(twins, 1);
    // Anna's Twin was there first and keeps its name, so Ben's new name for the old type has to
    // give way.
    EXPECT_NE(document->get_Element(old)->get_Name(), String("Twin"));
  }
  EXPECT_TRUE(wasTold("Names that were there twice"));
}

// One sets the scale of a plan, the other deletes a wall that this plan hides.
TEST_F(TwoColleagues, DoNotLoseAPlanWithAWall) {
  const ElementId plan = first<ViewPlan>()->get_Id();
  // Looked up afresh on each call, since let changes document and a reference kept from one copy
  // would say nothing of the other.
  const auto planOf = [&]() -> const eng::DBView& { return document->native().at<eng::DBView>(plan); };
  for (const int first : {0, 1}) {
    let(0);
    const ElementId wall = changed([&] { return newWall({0, 50, 0}, {8, 50, 0})->get_Id(); });
    // The plan now holds the id of the wall, so Ben's deletion concerns the very element whose
    // scale Anna sets. Neither change may cost the other.
    changed([&] { document->native().edit(planOf())->hiddenIds.insert(wall); });
    synchronise();
    eachChanges([&](int who) {
      if (who) document->Delete(wall);
      else document->native().edit(planOf())->scale.ratio = 30 + first;
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      // 30 in the first pass and 31 in the second, so a scale left over from the first cannot pass
      // for the new one.
      EXPECT_EQ(planOf().scale.ratio, 30 + first);
      EXPECT_FALSE(document->native().find(wall));
    }
  }
  EXPECT_FALSE(wasTold("Others have"));
}

TEST_F(TwoColleagues, PurgeATypeThatIsInUseMeanwhile) {
  ElementId table, other;
  let(0);
  changed([&] {
    const auto family = newTable()->LoadFamily(document);
    // The table starts with type A, so nothing placed here uses B and Ben can delete it. Meanwhile
    // Anna gives the table just that type: B has to stay, or the table would point to a type that
    // is gone.
    other = type(family, "B")->get_Id();
    table = place(type(family, "A"))->get_Id();
  });
  synchronise();
  eachChanges([&](int who) {
    if (who) document->Delete(other);
    else document->get_Element(table)->ChangeTypeId(other);
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    EXPECT_EQ(document->get_Element(table)->GetTypeId(), other);
    EXPECT_EQ(document->get_Element(other)->get_Name(), String("B"));
  }
}

// One draws a floor anew, the other moves the table on it, in a group as well: that needs no floor, and the old one
// stays away.
TEST_F(TwoColleagues, ReplaceAFloorUnderATable) {
  const auto draw = [&](double x) {
    const auto corners = loopOf({{x, 0, 0}, {x + 20, 0, 0}, {x + 20, 20, 0}, {x, 20, 0}});
    return document->get_Create()->NewFloor(corners, nullptr, level, false);
  };
  let(0);
  const auto tableType = changed([&] { return type(newTable()->LoadFamily(document), "A")->get_Id(); });
  for (const int round : {0, 1, 2, 3}) {
    // Rounds 0 and 1 have the table alone, 2 and 3 have it in a group, and each pair is run with
    // either person first. The floors are 20 wide and 50 apart, so the rounds do not overlap.
    const int first = round % 2;
    const double x = 50 * round;
    ElementId floor, table;
    let(0);
    changed([&] {
      const auto made = draw(x);
      floor = made->get_Id();
      table = document->get_Create()
                  ->NewFamilyInstance({x + 9, 9, 0}, as<FamilySymbol>(document->get_Element(tableType)), made, level,
                                      StructuralType::NonStructural)
                  ->get_Id();
      if (round < 2) return;
      const auto members = New<ElementSet>();
      members->Insert(document->get_Element(table));
      document->get_Create()->NewGroup(members);
    });
    synchronise();
    eachChanges([&](int who) {
      // The table was placed on the old floor. Ben's move from x + 9 to x + 10 may neither bring
      // that floor back nor be lost along with it.
      if (who) document->Move(table, {1, 0, 0});
      else document->Delete(floor), draw(x);
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      EXPECT_FALSE(document->get_Element(floor));
      EXPECT_EQ(as<LocationPoint>(document->get_Element(table)->get_Location())->get_Point().get_X(), x + 10);
    }
  }
  EXPECT_FALSE(wasTold("Others"));
}

// One puts a door into a wall, the other moves the front at which that begins.
TEST_F(TwoColleagues, FindEachDoorWhereItWasDrawn) {
  let(0);
  ElementId front, inner;
  changed([&] {
    front = newWall({-20, 0, 0}, {20, 0, 0})->get_Id();
    // Starts on the front wall. If that start follows the front to y = -2, a door that kept its
    // distance of 8 from it would land at 6, but it has to stay at 8.
    inner = newWall({0, 0, 0}, {0, 30, 0})->get_Id();
  });
  for (const int first : {0, 1}) {
    synchronise();
    ElementId door;
    const double y = 8 + 8 * first;
    eachChanges([&](int who) {
      if (who) document->Move(front, {0, -2, 0});
      else door = newDoor(as<Wall>(document->get_Element(inner)), {0, y, 0})->get_Id();
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      EXPECT_NEAR(as<LocationPoint>(document->get_Element(door)->get_Location())->get_Point().get_Y(), y, 1e-9);
    }
  }
  EXPECT_FALSE(wasTold("Others"));
}

// One draws a wall up to another one, the other moves that.
TEST_F(TwoColleagues, LeaveNoGapBetweenTheirWalls) {
  let(0);
  const ElementId inner = changed([&] { return newWall({20, 0, 0}, {20, 30, 0})->get_Id(); });
  for (const int first : {0, 1}) {
    synchronise();
    ElementId made;
    // Ben shifts inner by 1 in each pass, so Anna finds it at 20 and then at 19 and draws up to
    // there. Afterwards it stands at x - 1, and her wall has to end there too: 19 long, then 18.
    const double x = 20 - first, y = 10 + 10 * first;
    eachChanges([&](int who) {
      if (who) document->Move(inner, {-1, 0, 0});
      else made = newWall({0, y, 0}, {x, y, 0})->get_Id();
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      EXPECT_NEAR(as<LocationCurve>(document->get_Element(made)->get_Location())->get_Curve()->get_Length(), x - 1,
                  1e-9);
    }
  }
}

// Each chooses another one of two that are there.
TEST_F(TwoColleagues, HaveOneDefaultZone) {
  ElementId zones[2];
  let(0);
  changed([&] {
    eng::ADocument& d = document->native();
    // The zone that is the default from here on is counted at the end as well, so neither it nor
    // the zone that Ben chose may still have the flag then.
    eng::ZoneElement::getOrAddDefault(d);
    for (ElementId& zone : zones) zone = eng::ZoneElement::create(d, level->get_Id(), {});
  });
  synchronise();
  eachChanges([&](int who) {
    eng::ADocument& d = document->native();
    d.edit(d.at<eng::ZoneElement>(zones[who]))->setDefault(true);
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    int defaults = 0;
    document->native().each<eng::ZoneElement>([&](const eng::ZoneElement& zone) { defaults += zone.isDefault; });
    EXPECT_EQ(defaults, 1);
    EXPECT_TRUE(document->native().at<eng::ZoneElement>(zones[0]).isDefault) << "who gave first";
  }
}

// One chooses another type for a wall, of which its doors report how thick it is. The other works on these doors.
struct TwoArchitects : Colleagues<TestModel> {};
TEST_F(TwoArchitects, ChangeAWallAndItsDoors) {
  document = application->NewProjectDocument("Default");
  level = as<Level>(*New<FilteredElementCollector>(document)->OfClass<Level>()->begin());
  // The second argument is a null that is never read: its type alone tells the lambda what T is.
  const auto typeCalled = [&]<class T>(const char* name, T*) {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<T>())
      if (e->get_Name() == String(name)) return as<T>(e);
    throw std::logic_error(name);
  };
  ElementId wall, doors[4];
  changed([&] {
    const auto made = newWall({0, 0, 0}, {60, 0, 0});
    // Begins with the type that the first pass replaces and the second brings back, so each pass
    // really changes it.
    made->ChangeTypeId(typeCalled("Inner wall 5 in", (WallType*)nullptr)->get_Id());
    wall = made->get_Id();
    doorType = typeCalled("36 x 84 in", (FamilySymbol*)nullptr);
    for (int i = 0; i < 4; ++i) doors[i] = newDoor(made, {10.0 + 12 * i, 0, 0})->get_Id();
  });
  share();
  for (const int first : {0, 1}) {
    synchronise();
    // The doors stand at 10, 22, 34 and 46. The first pass moves one from 10 to 12 and deletes
    // that at 22; the second moves one from 34 to 36 and deletes that at 46. Hence 12 + 24 * first
    // below.
    const ElementId moved = doors[2 * first], gone = doors[2 * first + 1];
    eachChanges([&](int who) {
      const char* const type = first ? "Inner wall 5 in" : "Plain wall 8 in";
      if (!who)
        return document->get_Element(wall)->ChangeTypeId(typeCalled(type, (WallType*)nullptr)->get_Id()), void();
      document->Move(moved, {2, 0, 0});
      document->Delete(gone);
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      const auto at = as<LocationPoint>(document->get_Element(moved)->get_Location())->get_Point();
      EXPECT_NEAR(at.get_X(), 12 + 24 * first, 1e-9);
      EXPECT_FALSE(document->get_Element(gone));
    }
  }
}

// --- in one place

struct TwoElectricians : Colleagues<ElectricModel> {};
TEST_F(TwoElectricians, FeedTheirCircuitsSideBySide) {
  const auto lamp = loadElectricFamily(host, document, {});
  const auto board = loadElectricFamily(host, document, {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  // Ids and not handles, because each person has to find the panel and the lamp in his own copy.
  const ElementId panel = changed([&] { return place(board, {})->get_Id(); }), lampId = lamp->get_Id();
  share();
  ElementId circuits[2];
  eachChanges([&](int who) {
    const auto thing = place(as<FamilySymbol>(document->get_Element(lampId)), {5.0 + 5 * who, 0, 0}, 100);
    const auto circuit = circuitOf({thing});
    // In each copy this is the first circuit on the panel and takes number 1. After the exchange
    // Anna keeps it, Ben's circuit goes to 2, and a message says so.
    circuit->SelectPanel(as<FamilyInstance>(document->get_Element(panel)));
    circuits[who] = circuit->get_Id();
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    const auto numberOf = [&](int who) {
      return std::string(as<Electrical::ElectricalSystem>(document->get_Element(circuits[who]))->get_CircuitNumber());
    };
    EXPECT_EQ(numberOf(0) + " " + numberOf(1), "1 2");
  }
  EXPECT_TRUE(wasTold("Others have taken the places of these elements."));
}

struct TwoPlanners : Colleagues<NetworkModel> {};
TEST_F(TwoPlanners, BranchOffFromOneMain) {
  const ElementId main = changed([&] { return duct({0, 0, 0}, {40, 0, 0}, "Round duct")->get_Id(); });
  share();
  ElementId branches[2];
  eachChanges([&](int who) {
    // create belongs to one document, so it is taken anew in each copy before duct draws with it.
    create = document->get_Create();
    const auto branch = duct({10.0 + 10 * who, 0, 0}, {10.0 + 10 * who, 9, 0}, "Round duct");
    const auto& run = document->native().at<eng::Run>(main);
    EXPECT_EQ(eng::join(run, document->native().edit(run)->addTap(), branch->native(), 0), eng::Err::None);
    branches[who] = branch->get_Id();
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    const eng::ADocument& d = document->native();
    for (const ElementId branch : branches) {
      // Both have added a tap to the same main, so no fixed number is expected. The branch says at
      // which number it hangs, and the main must name this branch alone there: two branches on one
      // tap would fail.
      const auto joined = eng::getJoined(*d.find(branch), 0);
      ASSERT_EQ(joined.size(), 1u);
      EXPECT_EQ(joined[0].ownerId, main);
      EXPECT_EQ(eng::getJoined(*d.find(main), joined[0].number), (std::vector<eng::ConnectorId>{{branch, 0}}));
    }
  }
  EXPECT_FALSE(wasTold("Others have changed"));
}

// One copies a branch along a main. The other, who does not know of it, makes that main wider or angular: so a
// transition leads to it from the fan.
TEST_F(TwoPlanners, KeepTheAirInAMainThatBothChange) {
  ElementId main;
  const std::vector<ElementId> branch = changed([&] {
    const auto fan = put("Duct fan", {0, 0, 9});
    const auto neck = of(put("Supply diffuser", {3, 0, 5}), Domain::DomainHvac);
    Ref<Connector> from;
    for (const Ref<Connector>& c : fan->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == Domain::DomainHvac && c->get_AssignedFlowDirection() == FlowDirectionType::Out) from = c;
    const auto run = create->NewDuct(from->get_Origin() + XYZ(40, 0, 0), from, nullptr);
    const auto drop = create->NewDuct({3, 0, from->get_Origin().get_Z()}, neck, nullptr);
    const auto tap = create->NewTakeoffFitting(end(drop, 0), run);
    const auto members = New<ConnectorSet>();
    members->Insert(neck);
    main = run->get_Id();
    create->NewMechanicalSystem(from, members, Mechanical::DuctSystemType::SupplyAir);
    // Drop, takeoff and diffuser are what Anna copies later. The main is not among them, so each
    // copy has to find its joint on the main that is there.
    return std::vector{drop->get_Id(), tap->get_Id(), neck->get_Owner()->get_Id()};
  });
  share();
  const auto flow = [&] {
    return document->get_Element(main)->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_PARAM)->AsDouble();
  };
  // The flow with one diffuser is the measure for the rest: with three branches the main has to
  // carry three times as much, or one of them has come loose.
  const double one = flow();
  ASSERT_GT(one, 0);
  int branches = 1;
  for (const char* const type : {"", "Rectangular duct", "Round duct"})
    for (const int first : {0, 1}) {
      SCOPED_TRACE(std::string(type) + (first ? ", and Ben gives first" : ""));
      eachChanges([&](int who) {
        const auto run = as<Mechanical::Duct>(document->get_Element(main));
        // The six passes put the copies 5, 10 and so on up to 30 along the main, so each gets a
        // place of its own.
        if (!who) ElementTransformUtils::CopyElements(document, branch, {5.0 * branches, 0, 0});
        else if (*type && !first) run->set_DuctType(named<Mechanical::DuctType>(type));
        else if (end(run, 0)->get_Shape() == ConnectorProfileType::RoundProfile)
          end(run, 0)->set_Radius(end(run, 0)->get_Radius() + 0.25);
        else end(run, 0)->set_Width(end(run, 0)->get_Width() + 0.25);
      });
      ++branches;
      give(first);
      synchronise();
      for (const int reader : {0, 1}) {
        let(reader);
        EXPECT_NEAR(flow(), branches * one, 1e-9) << kNames[reader];
        EXPECT_EQ(openJoints(), 0) << kNames[reader];
      }
    }
}

// A transition comes in each copy. One of them is enough.
TEST_F(TwoPlanners, LeadOverOnceToADuctThatBothMakeWider) {
  const ElementId run = changed([&] {
    const auto from = duct({0, 0, 9}, {20, 0, 9});
    create->NewElbowFitting(end(from, 1), end(duct({20, 0, 9}, {20, 20, 9}), 0));
    return from->get_Id();
  });
  share();
  for (const double width : {1.5, 2.0}) {
    eachChanges([&](int who) {
      // In the first pass both set 1.5. In the second Anna sets 2.0 and Ben 2.0 + 0.1 * 0.5 =
      // 2.05, so their widths differ, and still one transition has to be enough.
      end(as<Mechanical::Duct>(document->get_Element(run)), 0)->set_Width(width + 0.1 * who * (width - 1.5));
    });
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      EXPECT_EQ(fittings().size(), 2u) << "the elbow, and a transition";
      EXPECT_EQ(openJoints(), 0);
    }
  }
}

// One makes a run longer behind a corner. The other makes the main before it wider: so a transition comes there, and
// needs room.
TEST_F(TwoPlanners, LeaveAMainWhereItLies) {
  ElementId mains[2], runs[2];
  changed([&] {
    for (const int i : {0, 1}) {
      // Two like corners 100 apart, one for each order, so the second pass begins with a pair that
      // nobody has changed.
      const double y = 100 * i;
      const auto main = duct({0, y, 9}, {40, y, 9}, "Round duct"),
                 run = duct({40, y, 9}, {40, y + 20, 9}, "Round duct");
      create->NewElbowFitting(end(main, 1), end(run, 0));
      mains[i] = main->get_Id(), runs[i] = run->get_Id();
    }
  });
  share();
  for (const int first : {0, 1}) {
    eachChanges([&](int who) {
      const auto changing = as<MEPCurve>(document->get_Element((who ? mains : runs)[first]));
      if (who) return end(changing, 0)->set_Radius(end(changing, 0)->get_Radius() + 0.25);
      // The near end stays where it is now, and the far one goes on by 10: in the first pair from
      // y = 20 to 30.
      const XYZ from = end(changing, 0)->get_Origin(), to = end(changing, 1)->get_Origin() + XYZ(0, 10, 0);
      as<LocationCurve>(changing->get_Location())->set_Curve(Line::get_Bound(from, to));
    });
    give(first);
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      const auto main = as<MEPCurve>(document->get_Element(mains[first]));
      const auto run = as<MEPCurve>(document->get_Element(runs[first]));
      EXPECT_NEAR(end(main, 0)->get_Origin().get_Y(), 100 * first, 1e-9) << kNames[reader];
      // Anna's longer run stays when she gives first. When Ben does, the main keeps its place and
      // the joints hold, but her 10 are lost, and the message at the end names that run.
      if (!first) { EXPECT_NEAR(end(run, 1)->get_Origin().get_Y(), 30, 1e-9) << kNames[reader]; }
      EXPECT_TRUE(end(run, 0)->get_IsConnected()) << kNames[reader];
      EXPECT_EQ(openJoints(), 0) << kNames[reader];
    }
  }
  EXPECT_TRUE(wasTold(("(" + runs[1].ToString() + ")").c_str())) << "it was made longer, and is not";
}

// Anna raises a storey and hangs a duct higher. Ben raises it as well, while she draws another duct there.
TEST_F(TwoPlanners, FindEachDuctAsHighAsItWasHung) {
  const auto draw = [&](double y) {
    const auto made = duct({0, y, 9}, {40, y, 9}, "Round duct");
    made->set_ReferenceLevel(level);
    return made->get_Id();
  };
  const ElementId first = changed([&] { return draw(0); });
  share();
  // Synchronises before it looks, so a call is itself a step in the course of the test and cannot
  // be moved or left out like a mere check.
  const auto expect = [&](ElementId id, double height) {
    synchronise();
    for (const int reader : {0, 1}) {
      let(reader);
      EXPECT_NEAR(at(as<MEPCurve>(document->get_Element(id)), 0).get_Z(), height, 1e-9) << kNames[reader];
    }
  };
  let(0);
  changed([&] {
    // Raising the level by 2 takes the duct from 9 to 11, and the move adds 1. Both copies have to
    // show 12, with neither step lost nor counted twice.
    level->set_Elevation(2);
    document->Move(first, {0, 0, 1});
  });
  expect(first, 12);
  // expect ends in Ben's copy, so Anna's has to be taken up again, and create with it.
  let(0);
  create = document->get_Create();
  const ElementId second = changed([&] { return draw(5); });
  let(1);
  // The level stood at 2, so this lifts by 3. The second duct, drawn at 9 without Ben's knowledge,
  // has to come to 12, and the first goes from 12 to 15.
  changed([&] { level->set_Elevation(5); });
  expect(second, 12);
  expect(first, 15);
}

}  // namespace
