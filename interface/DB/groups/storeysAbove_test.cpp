// One storey with all that hangs and lies above it, on storeys of other heights: as copies and as groups.
#include "engine/groups/ElementGroup.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Copied lifts the loose elements themselves, GroupCopied lifts a group made of them, and
// GroupPlaced sets that group's type down at a computed point. The heights expected afterwards are
// the same for all three.
enum class Way { Copied, GroupCopied, GroupPlaced };

// The steps build on each other through levels and storey: stand sets the elevations, draw stores
// the ids of what it makes from height 0 up, repeat takes these ids upwards, and expectTops reads
// the heights back from the native model. Two levels must stand before draw, which reads levels[1]
// for the top of the storey.
struct StoreysAbove : NetworkModel {
  std::vector<Ref<Level>> levels;
  std::vector<ElementId> storey;

  StoreysAbove() {
    document->native().each<eng::Level>([&](const eng::Level& l) { levels.push_back(wrap<Level>(&l)); });
  }
  // Pairs elevations with levels by index: with one level in the list, {0, 10} moves that one to 0
  // and makes a second at 10. Levels beyond the end of a shorter list stay where they are. It
  // opens no transaction, so callers wrap it in changed.
  void stand(const std::vector<double>& elevations) {
    for (std::size_t i = 0; i < elevations.size(); ++i)
      if (i < levels.size()) levels[i]->set_Elevation(elevations[i]);
      else levels.push_back(create->NewLevel(elevations[i]));
  }
  // Runs f in a transaction of its own and expects the commit to succeed. A result of f is held
  // until after the commit; a void f has nothing to hold, hence the two branches.
  template<class F> auto changed(F f) {
    Transaction t(document, "Change");
    t.Start();
    const auto commit = [&] { EXPECT_EQ(t.Commit(), TransactionStatus::Committed); };
    if constexpr (std::is_void_v<decltype(f())>) f(), commit();
    else {
      auto made = f();
      commit();
      return made;
    }
  }
  // Hands the element back, so that a new one is recorded and used in one expression. What doesn't
  // pass through here is not taken along by repeat.
  template<class E> E add(E e) {
    storey.push_back(e->get_Id());
    return e;
  }
  // Its slab, on the next level, with a beam below and a lamp; walls; a duct, and a diffuser that hangs from it.
  void draw() {
    const auto wall = add(newWall({0, 0, 0}, {20, 0, 0}));
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    const double top = levels[1]->get_Elevation();
    const auto slab = add(
        create->NewFloor(loopOf({{0, 0, top}, {20, 0, top}, {20, 15, top}, {0, 15, top}}), nullptr, levels[1], false));
    // The slab needs its geometry before its lower face and its extent can be read.
    document->Regenerate();
    const auto under = HostObjectUtils::GetBottomFaces(slab)[0];
    const double height = slab->native().getExtent().min.z;
    // put stands an instance at x = 50 just to get at its type. That one isn't added to storey,
    // and expectTops passes over it because it lies beyond x = 40.
    for (const char* hanging : {"Ceiling lamp", "Smoke detector"})
      add(create->NewFamilyInstance(under, XYZ(5, 5, height), XYZ(1, 0, 0), put(hanging, {50, 0, 0})->get_Symbol()));
    // Its axis runs half a foot below the top of the slab, at 11.5 for a top at 12. expectTops
    // adds the half foot again, so the two numbers must change together.
    add(create->NewFamilyInstance(Line::get_Bound({0, 10, top - 0.5}, {20, 10, top - 0.5}), typeOf("Steel beam"),
                                  levels[1], Structure::StructuralType::Beam));
    const auto main = add(duct({4, 8, 8}, {14, 8, 8}, "Round duct"));
    const auto neck = of(add(put("Supply diffuser", {8, 8, 6})), Domain::DomainHvac);
    const auto drop = add(create->NewDuct(XYZ(8, 8, 8), neck, nullptr));
    add(create->NewTakeoffFitting(end(drop, 0), main));
  }
  // Takes the first type whose family has this name. A missing family throws and is named, so no
  // null type reaches the calls that follow.
  Ref<FamilySymbol> typeOf(const char* family) const {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (as<FamilySymbol>(e)->get_Family()->get_Name() == String(family)) return as<FamilySymbol>(e);
    throw std::runtime_error(std::string("there is no ") + family);
  }
  // The heights are distances to go up, not elevations. As the storey is drawn from 0, {12, 22}
  // brings it to the levels at 12 and 22. Each step is a transaction of its own, so a later copy
  // meets the earlier ones already committed.
  void repeat(Way way, const std::vector<double>& heights) {
    if (way == Way::Copied) {
      for (const double up : heights)
        changed([&] { ElementTransformUtils::CopyElements(document, storey, {0, 0, up}); });
      return;
    }
    const auto all = New<ElementSet>();
    for (const ElementId id : storey) all->Insert(document->get_Element(id));
    const auto group = changed([&] { return create->NewGroup(all); });
    const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
    for (const double up : heights)
      changed([&] {
        if (way == Way::GroupPlaced) create->PlaceGroup(at + XYZ(0, 0, up), group->get_GroupType());
        else ElementTransformUtils::CopyElements(document, {group->get_Id()}, {0, 0, up});
      });
  }
  // Of each storey: what hangs below its slab touches that, the wall ends there, the beam lies in it.
  void expectTops(const std::vector<double>& tops) {
    // Counts five things by the top of the slab they belong to: the slab, the wall, the beam, the
    // lamp and the smoke detector. Their own heights differ, so each is first converted to that
    // top. The ducts and the diffuser aren't counted by height and enter only through openJoints.
    EXPECT_EQ(openJoints(), 0);
    const eng::ADocument& model = document->native();
    std::map<long, int> ends;  // by heights in hundredths
    const auto at = [](double height) { return std::lround(100 * height); };
    double depth = 0;
    // The last floor visited gives the thickness for all, which holds as long as the slabs are
    // copies of one.
    model.each<eng::Floor>([&](const eng::Floor& f) { depth = f.getThickness(); });
    model.elements().each([&](const eng::Element& e) {
      const ElementId category = e.getCategoryId();
      const auto* thing = eng::cast<eng::FamilyInstance>(&e);
      if (e.getExtent().max.x > 40) return;  // only there for their types
      if (const auto* f = eng::cast<eng::Floor>(&e)) {
        ++ends[at(f->getHeight())];
        // Above the highest storey there may be no level at this height, and then the owner of the
        // slab isn't checked. Where there is one, the slab must belong to it and not to the level
        // it was drawn on.
        const eng::Level* there = eng::findLevelAt(model, f->getHeight());
        EXPECT_TRUE(!there || f->levelId == there->id());
      }
      if (const auto* w = eng::cast<eng::VWall>(&e)) ++ends[at(w->getFoot() + w->height)];
      if (thing && thing->driver) ++ends[at(thing->driver->from().z + 0.5)];
      // The origin lies on the underside, so adding the thickness gives the top: 11 + 1 = 12 for a
      // slab one foot thick. A lamp that has come off its slab falls under another key.
      if (thing &&
          (category == BuiltInCategory::OST_LightingFixtures || category == BuiltInCategory::OST_FireAlarmDevices))
        ++ends[at(thing->getTrf().origin.z + depth)];
    });
    std::map<long, int> wanted;
    // The maps must match entirely, so a thing that is missing, doubled or at a height of its own
    // fails the test. The tops must differ from each other, since two equal ones would share a key
    // and still want just five.
    for (const double top : tops) wanted[at(top)] = 5;
    EXPECT_EQ(ends, wanted);
  }
};

// Each case pairs a way with the height of the drawn storey, which is also the first elevation of
// levels[1].
struct StoreysOfAnyHeight : StoreysAbove, testing::WithParamInterface<std::tuple<Way, double>> {};

TEST_P(StoreysOfAnyHeight, StayWhole) {
  const auto [way, ground] = GetParam();
  const auto [low, high] = std::pair(ground + 10, ground + 19);
  // With ground 12 the levels are at 0, 12, 22 and 31. The storey is drawn 12 high, but its copies
  // on 12 and 22 must end at 22 and 31, so they become 10 and 9 high.
  changed([&, g = ground] { stand({0, g, g + 10, g + 19}); });
  changed([&] { draw(); });
  repeat(way, {ground, low});
  expectTops({ground, low, high});
  // For ground 12 the storeys are 14, 10 and 9 high, then 14, 11 and 8. At last the lowest level
  // rises to 1 while the others go back, which leaves 11 for the ground storey.
  for (const std::vector<double>& heights : std::vector<std::vector<double>>{
           {0, ground + 2, low + 2, high + 2}, {0, ground + 2, low + 3, high + 2}, {1, ground, low, high}}) {
    changed([&] { stand(heights); });
    expectTops({heights.begin() + 1, heights.end()});
  }
}
// Nothing is left of the one that was drawn on the ground floor.
TEST_F(StoreysAbove, StandOnTheirLevelsWhenTheFirstHasGone) {
  changed([&] { stand({0, 12, 22, 31}); });
  changed([&] { draw(); });
  const auto all = New<ElementSet>(), other = New<ElementSet>();
  for (const ElementId id : storey) all->Insert(document->get_Element(id));
  const auto group = changed([&] { return create->NewGroup(all); });
  const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
  const auto type = group->get_GroupType();
  changed([&] { document->Delete(group->get_Id()); });
  const auto placed = changed([&] { return create->PlaceGroup(at + XYZ(0, 0, 22), type); });
  expectTops({31});
  changed([&] { document->Delete(placed->get_Id()); });
  changed([&] { other->Insert(newWall({5, 5, 0}, {9, 5, 0})); });
  const auto first = changed([&] { return create->NewGroup(other); });
  // The small group is placed from the origin of the drawn storey and not from its own, since the
  // storey takes its place when the type changes below.
  const auto second = changed([&] { return create->PlaceGroup(at + XYZ(0, 0, 12), first->get_GroupType()); });
  changed([&] { document->Delete(first->get_Id()); });
  changed([&] { second->set_GroupType(type); });
  expectTops({22});
  changed([&] { stand({0, 14, 24, 33}); });
  expectTops({24});
}

// Two storeys in one group: what lies below the upper floor stays joined to what stands on it.
TEST_F(StoreysAbove, StayWholeInTwos) {
  changed([&] { stand({0, 10, 20, 30, 40}); });
  changed([&] {
    for (const int s : {0, 1}) {
      const double foot = levels[std::size_t(s)]->get_Elevation();
      level = levels[std::size_t(s)];
      const auto basin = add(put("Wash basin", {5, 5, foot}));
      for (const Ref<Connector>& c : basin->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        if (c->get_Domain() == Domain::DomainPiping) {
          const XYZ tap = c->get_Origin();
          // Each pipe ends a foot below its own floor. For the upper basin that is at 9, within
          // the height of the lower storey, yet the pipe has to go with the basin when the level
          // at 10 moves.
          add(create->NewPipe(XYZ(tap.get_X(), tap.get_Y(), foot - 1), c, nullptr));
        }
    }
    add(newWall({0, 0, 0}, {20, 0, 0}));
  });
  changed([&] { add(pipe({10, 5, 9.5}, {15, 5, 9.5})); });  // alone, below the upper floor
  repeat(Way::GroupPlaced, {20});
  EXPECT_EQ(openJoints(), 0);
  changed([&] { stand({0, 12, 22, 32, 42}); });
  EXPECT_EQ(openJoints(), 0);
  // The placed group has its floors at 22 and 33 now: the lower half stays and the upper half goes
  // up by one, so a pipe that went with the wrong half would come off its basin.
  changed([&] { stand({0, 12, 22, 33, 44}); });
  EXPECT_EQ(openJoints(), 0);
}
// Above the upper one, there is no level yet.
TEST_P(StoreysOfAnyHeight, GoUpToTheHighestLevel) {
  const auto [way, ground] = GetParam();
  changed([&, g = ground] { stand({0, g}); });
  changed([&] { draw(); });
  repeat(way, {ground});
  // No level limits the copy, so it keeps the height it was drawn with: for ground 12 it stands on
  // 12 and ends at 24.
  expectTops({ground, 2 * ground});
  std::map<ElementId, int> walls;
  document->native().each<eng::VWall>([&](const eng::VWall& w) { ++walls[w.levelId]; });
  EXPECT_EQ(walls, (std::map<ElementId, int>{{levels[0]->get_Id(), 1}, {levels[1]->get_Id(), 1}}));
  changed([&] {
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      if (w.levelId == levels[1]->get_Id()) ElementTransformUtils::MoveElement(document, w.id(), {0, -1, 0});
    });
  });
  // For ground 12 the upper level goes to 13. The lower storey grows to 13, while the upper one
  // rises by 1, keeps its 12 and ends at 25, which is 2 * 12 + 1.
  changed([&, g = ground + 1] { stand({0, g}); });
  expectTops({ground + 1, 2 * ground + 1});
}
INSTANTIATE_TEST_SUITE_P(Any, StoreysOfAnyHeight,
                         testing::Combine(testing::Values(Way::Copied, Way::GroupCopied, Way::GroupPlaced),
                                          testing::Values(10, 12, 14)));

// --- what is done to them later

struct StoreysLater : StoreysAbove {
  // Of all that stands there: its level, its foot and its head, in hundredths.
  template<class E> std::string heightsOf(double most = 60) {
    // The set keeps one of several equal rows and sorts them as text, so the result tells which
    // heights there are and not how many elements have them.
    std::set<std::string> rows;
    document->native().each<E>([&](const E& e) {
      const eng::geo::Extent box = e.getExtent();
      if (box.isEmpty() || box.max.x > most) return;
      // An element whose level can't be found gets -99 as its elevation, so it shows up in the
      // comparison.
      const eng::Level* own = document->native().template find<eng::Level>(e.levelId);
      char row[60];
      std::snprintf(row, sizeof row, "%g: %g to %g", own ? own->elevation : -99., std::round(100 * box.min.z) / 100,
                    std::round(100 * box.max.z) / 100);
      rows.insert(row);
    });
    std::string all;
    for (const std::string& row : rows) all += (all.empty() ? "" : ", ") + row;
    return all;
  }
  Ref<Group> grouped(const std::vector<Ref<Element>>& elements) {
    const auto all = New<ElementSet>();
    for (const Ref<Element>& e : elements) all->Insert(e);
    return changed([&] { return create->NewGroup(all); });
  }
  // Ties the head to levels[1] wherever the foot is, so it suits walls of the lowest storey. Tests
  // that draw a second one tie its walls to levels[2] themselves. It needs an open transaction.
  Ref<Wall> newHighWall(const XYZ& from, const XYZ& to) {
    const auto wall = newWall(from, to);
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    return wall;
  }
  // What follows sees just what was stored in the file. create and levels belong to the closed
  // document and are fetched anew; other references from before are not, so the tests carry ids
  // across. The process id in the name keeps runs at the same time apart.
  void reopen() {
    const std::string path = testing::TempDir() + "storeys" + std::to_string(getpid()) + ".tarsil";
    document->SaveAs(path);
    document->Close(false);
    document = application->OpenDocumentFile(path);
    std::filesystem::remove(path);
    create = document->get_Create();
    levels.clear();
    document->native().each<eng::Level>([&](const eng::Level& l) { levels.push_back(wrap<Level>(&l)); });
  }
};

// One flat after the other becomes one of another kind, which has fewer members, on as many days.
TEST_F(StoreysLater, KeepTheirLevelsWhenTheirFlatsBecomeOthers) {
  changed([&] { stand({0, 12, 22}); });
  std::vector<Ref<Element>> rich, poor;
  changed([&] {
    for (const double y : {0, 4, 8, 12, 16}) rich.push_back(newHighWall({0, y, 0}, {20, y, 0}));
    poor.push_back(newHighWall({100, 0, 0}, {120, 0, 0}));
  });
  std::vector<ElementId> flats{grouped(rich)->get_Id()};
  const ElementId other = grouped(poor)->get_GroupType()->get_Id();
  for (const double up : {12, 22})
    flats.push_back(changed([&] { return ElementTransformUtils::CopyElement(document, flats[0], {0, 0, up})[0]; }));
  for (const ElementId flat : flats) {
    changed(
        [&] { as<Group>(document->get_Element(flat))->set_GroupType(as<GroupType>(document->get_Element(other))); });
    reopen();
  }
  // No level lies above 22, so the highest wall keeps the 12 it was drawn with and ends at 34.
  // Once its level is at 24, it ends at 36.
  EXPECT_EQ(heightsOf<eng::VWall>(), "0: 0 to 12, 12: 12 to 22, 22: 22 to 34");
  changed([&] { stand({0, 13, 24}); });
  EXPECT_EQ(heightsOf<eng::VWall>(), "0: 0 to 13, 13: 13 to 24, 24: 24 to 36");
}

// Above the highest one there is no level: its column is moved there and back.
TEST_F(StoreysLater, KeepTheLevelsOfColumnsThatAreMovedOnTheHighest) {
  changed([&] { stand({0, 12, 22}); });
  const auto column = changed([&] {
    const auto made = create->NewFamilyInstance(XYZ(5, 5, 0), typeOf("Rectangular concrete column"), levels[0],
                                                Structure::StructuralType::Column);
    made->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(levels[1]->get_Id());
    made->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(0.0);
    return made;
  });
  storey = {column->get_Id(), changed([&] { return newHighWall({0, 0, 0}, {20, 0, 0}); })->get_Id()};
  repeat(Way::GroupPlaced, {12, 22});
  ElementId highest;
  document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) { highest = e.id(); });
  const auto expect = [&](const char* heights, double x) {
    EXPECT_EQ(heightsOf<eng::FamilyInstance>(), heights);
    document->native().each<eng::FamilyInstance>(
        [&](const eng::FamilyInstance& e) { EXPECT_NEAR(e.getTrf().origin.x, x, 1e-6); });
  };
  expect("0: 0 to 12, 12: 12 to 22, 22: 22 to 34", 5);
  // The moves add up: the columns go from 5 to 6, back to 5 and on to 7, in all three groups
  // although just one column is moved.
  for (const double by : {1, -1, 2}) {
    changed([&] { ElementTransformUtils::MoveElement(document, highest, {by, 0, 0}); });
    expect("0: 0 to 12, 12: 12 to 22, 22: 22 to 34", by == 1 ? 6 : by == 2 ? 7 : 5);
    changed([&] { stand({0, 13, 24}); });
    expect("0: 0 to 13, 13: 13 to 24, 24: 24 to 36", by == 1 ? 6 : by == 2 ? 7 : 5);
    // Takes back the change of the levels alone, so the next move starts from 0, 12 and 22 while
    // the shift in x remains.
    document->native().undo();
  }
}

TEST_F(StoreysLater, HaveTheirJoistsAboveThemselves) {
  changed([&] { stand({0, 12, 22}); });
  changed([&] {
    add(newHighWall({0, 0, 0}, {20, 0, 0}));
    add(create->NewBeamSystem(loopOf({{0, 0, 12}, {20, 0, 12}, {20, 15, 12}, {0, 15, 12}}), levels[1]));
  });
  repeat(Way::GroupPlaced, {12, 22});
  const auto heights = [&] {
    std::set<double> all;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      if (e.driver) all.insert(std::round(100 * e.driver->from().z) / 100);
    });
    return all;
  };
  // Joists lie at the top of their storey: 12 and 22 are levels, and 34 is 22 plus the 12 of the
  // storey as drawn.
  EXPECT_EQ(heights(), (std::set<double>{12, 22, 34}));
  changed([&] { stand({0, 13, 24}); });
  EXPECT_EQ(heights(), (std::set<double>{13, 24, 36}));
  ElementId flat;
  document->native().each<eng::ElementGroup>([&](const eng::ElementGroup& e) { flat = e.id(); });
  const auto wall = New<Plane>(XYZ(1, 0, 0), XYZ(40, 0, 0));
  changed([&] { ElementTransformUtils::MirrorElement(document, flat, wall); });
  EXPECT_EQ(heights(), (std::set<double>{13, 24, 36}));
  changed([&] { stand({0, 12, 22}); });
  EXPECT_EQ(heights(), (std::set<double>{12, 22, 34}));
}

// What hangs from the slab above goes with that, and so does all that leads to it.
TEST_F(StoreysLater, KeepTheRunsToWhatHangsFromTheirSlab) {
  for (const bool isAir : {false, true}) {
    changed([&] { stand({0, 12, 22, 31}); });
    storey.clear();
    changed([&] {
      const auto slab = add(
          create->NewFloor(loopOf({{0, 0, 12}, {20, 0, 12}, {20, 15, 12}, {0, 15, 12}}), nullptr, levels[1], false));
      slab->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(-1.5);  // between them lie the runs
      add(newHighWall({0, 0, 0}, {20, 0, 0}));
      document->Regenerate();
      const auto type = put(isAir ? "Supply diffuser" : "Sprinkler", {100, 0, 0})->get_Symbol();
      const double height = slab->native().getExtent().min.z;
      const auto hanging = add(
          create->NewFamilyInstance(HostObjectUtils::GetBottomFaces(slab)[0], XYZ(5, 5, height), XYZ(1, 0, 0), type));
      document->Regenerate();
      const auto to = of(hanging, isAir ? Domain::DomainHvac : Domain::DomainPiping);
      // With a slab one foot thick, the offset puts its top at 10.5 and its underside at 9.5. The
      // corner is then at 11.5, above the slab but still below the level at 12.
      const XYZ corner(to->get_Origin().get_X(), to->get_Origin().get_Y(), height + 2);
      // Both parts begin at the corner, so their ends 0 meet there and the elbow can join them.
      // The level part first gets the radius of the connector, and the model is regenerated before
      // the elbow is made.
      const auto lead = [&](const auto& up, const auto& along) {
        add(up), add(along);
        end(along, 0)->set_Radius(to->get_Radius());
        document->Regenerate();
        add(create->NewElbowFitting(end(up, 0), end(along, 0)));
      };
      if (isAir) lead(create->NewDuct(corner, to, nullptr), duct(corner, corner + XYZ(9, 0, 0), "Round duct"));
      else lead(create->NewPipe(corner, to, nullptr), pipe(corner, corner + XYZ(9, 0, 0)));
    });
    repeat(Way::GroupPlaced, {12, 22});
    EXPECT_EQ(openJoints(), 0);
    for (const std::vector<double>& heights :
         std::vector<std::vector<double>>{{0, 13, 23, 32}, {0, 13, 25, 34}, {0, 12, 22, 31}}) {
      changed([&] { stand(heights); });
      EXPECT_EQ(openJoints(), 0) << heights[2];
    }
    // The drawn storey has become a group as well, so this clears it together with its copies
    // before the second pass.
    changed([&] {
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Group>()) document->Delete(e);
    });
  }
}

// Two storeys, each a group of its own, go up together to storeys of other heights.
TEST_F(StoreysLater, StandAboveEachOtherWhereverTheyAreCopied) {
  changed([&] { stand({0, 10, 20, 32, 41}); });
  std::vector<Ref<Element>> low, high;
  changed([&] {
    low.push_back(newHighWall({0, 0, 0}, {20, 0, 0}));
    level = levels[1];
    const auto wall = newWall({0, 0, 10}, {20, 0, 10});
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[2]->get_Id());
    high.push_back(wall);
  });
  const std::vector<ElementId> both{grouped(low)->get_Id(), grouped(high)->get_Id()};
  // Going up by 20 takes the lower group to the level at 20. The upper one would come to 30, where
  // there is no level; it must stand on 32, since the storey below it is 12 high there instead of
  // 10.
  changed([&] { ElementTransformUtils::CopyElements(document, both, {0, 0, 20}); });
  EXPECT_EQ(heightsOf<eng::VWall>(), "0: 0 to 10, 10: 10 to 20, 20: 20 to 32, 32: 32 to 41");
  changed([&] { stand({0, 11, 22, 35, 45}); });
  EXPECT_EQ(heightsOf<eng::VWall>(), "0: 0 to 11, 11: 11 to 22, 22: 22 to 35, 35: 35 to 45");
}

// Below the door of the upper storey, another wall crosses its own.
TEST_F(StoreysLater, KeepDoorsInTheirWalls) {
  changed([&] { stand({0, 10, 20, 32, 41}); });
  std::vector<Ref<Element>> both;
  Ref<Wall> upper;
  changed([&] {
    both.push_back(newHighWall({5, 0, 0}, {5, 20, 0}));
    level = levels[1];
    both.push_back(upper = newWall({0, 10, 10}, {20, 10, 10}));
    upper->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[2]->get_Id());
  });
  both.push_back(changed([&] {
    return create->NewFamilyInstance(XYZ(5, 10, 10), typeOf("Single door"), upper, levels[1],
                                     Structure::StructuralType::NonStructural);
  }));
  const ElementId group = grouped(both)->get_Id();
  const auto heights = [&] {  // of all doors, where these stand in walls along x
    std::vector<double> all;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      const auto* wall = document->native().find<eng::VWall>(e.hostId);
      // The upper wall ends at y = 10 and the lower one at y = 20, so a door that had gone into
      // the wall below it would be missing from the list.
      if (wall && std::abs(wall->axis->to().y - 10) < 1e-6) all.push_back(e.getSillAt());
    });
    return all;
  };
  EXPECT_EQ(heights(), std::vector{10.0});
  changed([&] { ElementTransformUtils::CopyElement(document, group, {0, 0, 10}); });
  EXPECT_EQ(heights(), (std::vector{10.0, 20.0}));
  changed([&] { ElementTransformUtils::CopyElement(document, group, {0, 0, 20}); });
  EXPECT_EQ(heights(), (std::vector{10.0, 20.0, 32.0}));
  changed([&] { stand({0, 11, 22, 35, 45}); });
  EXPECT_EQ(heights(), (std::vector{11.0, 22.0, 35.0}));
}

// There is a level above the lower storey, and none above the upper one.
TEST_F(StoreysLater, StandOnEachOtherWhereOneLevelLiesAbove) {
  changed([&] { stand({0, 10, 20, 32, 41}); });
  std::vector<Ref<Element>> both;
  changed([&] {
    both.push_back(newHighWall({0, 0, 0}, {20, 0, 0}));
    level = levels[1];
    const auto wall = newWall({0, 0, 10}, {20, 0, 10});
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[2]->get_Id());
    both.push_back(wall);
    both.push_back(
        create->NewFloor(loopOf({{0, 0, 20}, {20, 0, 20}, {20, 15, 20}, {0, 15, 20}}), nullptr, levels[2], false));
  });
  both.push_back(changed([&] {
    return create->NewFamilyInstance(XYZ(5, 0, 10), typeOf("Single door"), both[1], levels[1],
                                     Structure::StructuralType::NonStructural);
  }));
  both.push_back(changed([&] {
    const auto column = create->NewFamilyInstance(XYZ(9, 5, 10), typeOf("Rectangular concrete column"), levels[1],
                                                  Structure::StructuralType::Column);
    column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(levels[2]->get_Id());
    column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(0.0);
    return column;
  }));
  const ElementId first = grouped(both)->get_Id();
  // Up by 32, the lower storey fits between 32 and 41. The upper one would come to 42 but has to
  // stand on 41, and with no level above it keeps its 10 and ends at 51.
  const ElementId high = changed([&] { return ElementTransformUtils::CopyElement(document, first, {0, 0, 32})[0]; });
  const auto expect = [&](const char* walls, const char* doors, const char* floors) {
    EXPECT_EQ(heightsOf<eng::VWall>(), walls);
    EXPECT_EQ(heightsOf<eng::FamilyInstance>(), doors);
    EXPECT_EQ(heightsOf<eng::Floor>(), floors);
  };
  const auto expectAll = [&] {
    // The door is 7 high and the slab 1 thick. The copied slab ends at 51 but belongs to the level
    // at 41, as there is none higher.
    expect("0: 0 to 10, 10: 10 to 20, 32: 32 to 41, 41: 41 to 51",
           "10: 10 to 17, 10: 10 to 20, 41: 41 to 48, 41: 41 to 51", "20: 19 to 20, 41: 50 to 51");
  };
  expectAll();
  for (const ElementId group : {high, first})  // what is edited in one place, the other one has as well
    for (const double by : {1, -1}) {
      reopen();
      ElementId upper;
      document->native().each<eng::VWall>([&](const eng::VWall& w) {
        if (w.groupId == group) upper = w.id();
      });
      changed([&] { ElementTransformUtils::MoveElement(document, upper, {0, by, 0}); });
      expectAll();
    }
  changed([&] { stand({0, 11, 22, 35, 45}); });
  expect("0: 0 to 11, 11: 11 to 22, 35: 35 to 45, 45: 45 to 55",
         "11: 11 to 18, 11: 11 to 22, 45: 45 to 52, 45: 45 to 55", "22: 21 to 22, 45: 54 to 55");
}

// Only the lowest storey has them.
TEST_F(StoreysLater, TakeFootingsAlongWithColumnsThatAreMovedUpstairs) {
  changed([&] { stand({0, 12, 22}); });
  const auto put = [&](const char* type, const Ref<Element>& on, Structure::StructuralType as) {
    return changed([&] { return create->NewFamilyInstance(XYZ(5, 5, 0), typeOf(type), on, levels[0], as); });
  };
  const auto column = put("Rectangular concrete column", nullptr, Structure::StructuralType::Column);
  storey = {column->get_Id(), put("Isolated footing", column, Structure::StructuralType::Footing)->get_Id(),
            changed([&] {
              return newHighWall({0, 0, 0}, {20, 0, 0});
            })->get_Id()};
  repeat(Way::GroupPlaced, {12, 22});
  ElementId highest;
  // Besides listing the places it sets highest, so it has to run before the first move.
  const auto places = [&] {
    std::vector<double> all;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      all.push_back(std::round(100 * e.getTrf().origin.x) / 100);
      highest = e.id();
    });
    return all;
  };
  // Three columns and one footing make four: the two placed storeys have their column but no
  // footing.
  EXPECT_EQ(places(), std::vector<double>(4, 5));
  // The columns go from 5 to 8, then to 6 and back to 5. The footing on the ground must follow
  // each time, although the column that is moved belongs to another storey.
  for (const double by : {3, -2, -1}) {
    const double x = places()[0] + by;
    changed([&] { ElementTransformUtils::MoveElement(document, highest, {by, 0, 0}); });
    EXPECT_EQ(places(), std::vector<double>(4, x));
  }
}

}  // namespace
