/*
 * Builds small models from walls, floors, doors and frames, groups or repeats them over several
 * storeys, changes one thing and prints what came of it. The tests compare no values themselves:
 * their results are the printed boxes, counts and times. Each works in the same order: draw inside
 * changed, group, place copies relative to the first group's location, then edit and print.
 * Drawing, grouping and printing are shared through one fixture, whose helpers leave it to the
 * caller to open the change.
 */
#include <chrono>
#include <ctime>
#include "engine/groups/ElementGroup.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/elements/shapes.h"
#include "engine/parts/DPart.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;
namespace {
// This is processor time, in seconds, so time spent waiting is not counted. Just differences
// between two calls are used.
double now() { return double(std::clock()) / CLOCKS_PER_SEC; }

struct Scratch : FrameModel {
  // Draws a closed rectangle and the floor within it. The order of the result matters to callers:
  // the walls are 0 to 3, beginning with the one along the lower y, and the floor is 4.
  std::vector<Ref<Element>> flat(const XYZ& at, double w = 20, double d = 30) {
    std::vector<Ref<Element>> all;
    const XYZ c[]{at, at + XYZ(w, 0, 0), at + XYZ(w, d, 0), at + XYZ(0, d, 0)};
    for (int i = 0; i < 4; ++i) all.push_back(newWall(c[i], c[(i + 1) % 4]));
    // The height is set directly on the engine's wall. At 9 the walls end 1 below the next storey,
    // as the storeys in these tests are 10 apart.
    for (auto& e : all) call([&] { document->native().edit(document->native().at<eng::VWall>(e->get_Id()))->height = 9; });
    all.push_back(document->get_Create()->NewFloor(loopOf({c[0], c[1], c[2], c[3]}), false));
    return all;
  }
  // Opens no change of its own, so it has to be called within changed.
  Ref<Group> grouped(const std::vector<Ref<Element>>& elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return document->get_Create()->NewGroup(set);
  }
  void show(const char* when) {
    std::printf("--- %s\n", when);
    document->native().elements().each([&](const eng::Element& e) {
      // Left out are things that cannot be moved, the groups or arrays that repeat others, and
      // what belongs to a single view. What remains are the building's parts, each with its id,
      // level and box, so two listings can be compared line by line.
      if (!e.canBeMoved() || eng::cast<eng::Repeating>(&e) || e.ownerViewId != ElementId()) return;
      const eng::geo::Extent box = e.getExtent();
      if (box.isEmpty()) return;
      std::printf("%5d %-18s level %d  %.3f %.3f %.3f  to %.3f %.3f %.3f\n", e.id().get_IntegerValue(), e.getRuntimeClass().name.c_str(), e.levelId.get_IntegerValue(), box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z);
    });
  }
  // Prints the latest entry alone, and nothing if the journal is empty.
  void journal() { if (host.journal.size()) std::printf("journal: %s\n", host.journal.back().c_str()); }
};

TEST_F(Scratch, RowsUpwards) {
  for (int n : {8, 16, 32, 64, 128, 200}) {
    std::vector<ElementId> ids;
    // The rows stand 100 apart for each unit of n, which is more than the 20 of a flat's width, so
    // they do not touch. Earlier rows stay in the model: the last one, of 200, is made beside 248
    // flats.
    changed([&] { for (auto& e : flat({n * 100.0, 0, 0})) ids.push_back(e->get_Id()); });
    double t = now();
    Ref<LinearArray> row;
    // The step of 10 goes upwards, so each flat stands on the one below.
    changed([&] { LinearArray::Create(document, first<View>(), ids, n, {0, 0, 10}, ArrayAnchorMember::Second); });
    double made = now() - t;
    t = now();
    // The first id is the lowest flat's wall along y = 0. The time covers the whole change, with
    // whatever has to follow in the other flats of the row.
    changed([&] { ElementTransformUtils::MoveElement(document, ids[0], {0, -1, 0}); });
    std::printf("%d flats: %.3f s, moved %.3f s\n", n, made, now() - t);
  }
}

TEST_F(Scratch, Frame7) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  std::vector<Ref<Element>> all;
  changed([&] {
    for (const double height : {10, 20, 30}) levels.push_back(create->NewLevel(height));
    all.push_back(beam({0, 0, 10}, {20, 0, 10}));
    all.push_back(create->NewFamilyInstance(XYZ(0, 0, 0), columnType, level, StructuralType::Column));
    all.push_back(create->NewFamilyInstance(XYZ(20, 0, 0), columnType, level, StructuralType::Column));
  });
  // The floor is made once beams and columns exist, and the table once the floor does, each in a
  // change of its own, so that each finds the finished thing it rests on.
  changed([&] {
    all.push_back(create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}}), false));
  });
  changed([&] { all.push_back(place(table, {4, 8, 0})); });
  Ref<Group> g = changed([&] { return grouped(all); });
  const XYZ at = as<LocationPoint>(g->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { return create->PlaceGroup(at + XYZ(0, 0, up), g->get_GroupType()); });
  show("drawn");
  // All three levels rise by 2 in one change. The lowest storey becomes 12 high, while those above
  // keep their 10: 22 - 12 and 32 - 22.
  changed([&] { levels[1]->set_Elevation(12); levels[2]->set_Elevation(22); levels[3]->set_Elevation(32); });
  show("ground storey 2 higher");
  journal();
}

TEST_F(Scratch, Facade11) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<Element>> all;
  changed([&] {
    for (const double height : {10, 20, 30}) levels.push_back(create->NewLevel(height));
    all = flat({0, 0, 0});
  });
  // The group holds the floor alone. The walls stay outside it and are copied separately for each
  // storey, so each floor has facades of its own.
  Ref<Group> g = changed([&] { return grouped({all[4]}); });
  const XYZ at = as<LocationPoint>(g->get_Location())->get_Point();
  std::vector<ElementId> walls;
  for (int i = 0; i < 4; ++i) walls.push_back(all[std::size_t(i)]->get_Id());
  for (const double up : {10, 20}) changed([&] { 
    ElementTransformUtils::CopyElements(document, walls, {0, 0, up});
    return create->PlaceGroup(at + XYZ(0, 0, up), g->get_GroupType()); });
  show("drawn");
  // Moves the front of the lowest storey. The listing then shows which floors went with it and
  // which stayed.
  changed([&] { ElementTransformUtils::MoveElement(document, walls[0], {0, -2, 0}); });
  show("ground facade 2 out");
  journal();
}

TEST_F(Scratch, Corridor9) {
  const auto create = document->get_Create();
  // facades outside, partitions in groups. north y=50..  south y=0
  Ref<Element> south, north, corrS, corrN, p;
  Ref<FamilySymbol> none;
  changed([&] {
    south = newWall({0, 0, 0}, {60, 0, 0}); corrS = newWall({0, 20, 0}, {60, 20, 0});
    corrN = newWall({0, 30, 0}, {60, 30, 0}); north = newWall({0, 50, 0}, {60, 50, 0});
    // Drawn from the corridor to the facade, so the axis ends at the facade and not at its start.
    p = newWall({20, 20, 0}, {20, 0, 0});
  });
  Ref<Group> g = changed([&] { return grouped({p}); });
  changed([&] {
    // The frame lies at y = 25 with its axes along x and z. Mirrored there, the partition from 20
    // to 0 becomes one from 30 to 50 and reaches the northern facade.
    eng::ElementTransformUtils::copyElements(document->native(), std::vector{g->get_Id()}, eng::geo::Trf::mirror({{0, 25, 0}, {1, 0, 0}, {0, 0, 1}}));
  });
  show("drawn");
  changed([&] { ElementTransformUtils::MoveElement(document, north->get_Id(), {0, 1, 0}); });
  show("north out");
  journal();
}

TEST_F(Scratch, Parts5) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<Element>> all;
  changed([&] {
    for (const double height : {10, 20, 30}) levels.push_back(create->NewLevel(height));
    all = flat({0, 0, 0});
    // The door is not added to the list that is grouped; it is tied to the group through its wall.
    newDoor(as<Wall>(all[0]), {5, 0, 0});
  });
  Ref<Group> g = changed([&] { return grouped(all); });
  const XYZ at = as<LocationPoint>(g->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { return create->PlaceGroup(at + XYZ(0, 0, up), g->get_GroupType()); });
  std::vector<ElementId> walls, doors, parts;
  document->native().each<eng::VWall>([&](const eng::VWall& w) { walls.push_back(w.id()); });
  // The pointer serves to name the type to be counted. It is null and is not read.
  const auto count = [&]<class E>(const E*) { int n = 0; document->native().each<E>([&](const E&) { ++n; }); return n; };
  // The ids are gathered before anything is changed, so no list is altered while it is being
  // walked through.
  document->native().each<eng::Floor>([&](const eng::Floor& w) { parts.push_back(w.id()); });
  parts.insert(parts.end(), walls.begin(), walls.end());
  changed([&] { PartUtils::CreateParts(document, parts); });
  std::printf("parts %d of %zu\n", count((eng::DPart*)nullptr), parts.size());
  document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& w) { doors.push_back(w.id()); });
  // The copies go 6 further along their walls. The number printed next counts all doors
  // afterwards, against those there were before.
  changed([&] { ElementTransformUtils::CopyElements(document, doors, {6, 0, 0}); });
  std::printf("doors %d of %zu\n", count((eng::FamilyInstance*)nullptr), doors.size());
  journal();
}
TEST_F(Scratch, Loop6) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<Element>> all;
  changed([&] {
    for (const double height : {10, 20, 30}) levels.push_back(create->NewLevel(height));
    all = flat({0, 0, 0});
    newDoor(as<Wall>(all[0]), {5, 0, 0});
  });
  Ref<Group> g = changed([&] { return grouped(all); });
  const XYZ at = as<LocationPoint>(g->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { return create->PlaceGroup(at + XYZ(0, 0, up), g->get_GroupType()); });
  std::vector<ElementId> doors;
  document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& w) { doors.push_back(w.id()); });
  // Each door is moved in turn within one change. The printed places tell whether the moves add
  // up: from 5 a door comes to 7 if just its own move counts, and to 11 if those of three doors
  // reach it.
  changed([&] { for (auto id : doors) ElementTransformUtils::MoveElement(document, id, {2, 0, 0}); });
  for (auto id : doors) std::printf("door at %.3f\n", document->native().at<eng::Insert>(id).along);
  // An odd number of flips ends like a single one, so if each flip reached all three doors they
  // would look the same as after one flip each.
  changed([&] { for (auto id : doors) as<FamilyInstance>(document->get_Element(id))->flipFacing(); });
  for (auto id : doors) std::printf("flipped %d\n", document->native().at<eng::FamilyInstance>(id).flippedY);
  journal();
}
}
