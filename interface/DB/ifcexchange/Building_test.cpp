// What our own exporter makes of a building.
#include <chrono>
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/guid.h"
#include "engine/materials/MaterialElem.h"
#include "engine/options/DesignOption.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/slabs/SlabEditor.h"
#include "engine/solids/extent.h"
#include "engine/terrain/SiteSurface.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/ifcexchange/IFCValues.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Buildings are made in a model, exported, and read back, and the products in the file are
// compared with the bodies and quantities of the elements they came from. The two are matched by
// the GUID that is derived from an element. The model is in feet and the file in metres, so
// lengths, areas and volumes are multiplied by 0.3048 once, twice or three times. Some properties
// are set on the engine's elements directly, inside the same changes as the rest. A test's options
// are kept from one export to the next, so a setting made for one holds for those after it.
struct BuildingAsIfc : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  const std::string folder = testing::TempDir() + "house" + std::to_string(getpid());
  eng::ADocument& model = document->native();
  Ref<IFCExportOptions> options = New<IFCExportOptions>();
  // From cubic feet to cubic metres: one cubic foot is about 0.0283 cubic metres.
  static constexpr double kCubic = 0.3048 * 0.3048 * 0.3048;

  BuildingAsIfc() { std::filesystem::create_directory(folder); }
  ~BuildingAsIfc() override { std::filesystem::remove_all(folder); }

  // Adds a family with the single type "One" and ties them by id. It writes to the model and must
  // be called inside a change. In the file the type appears under both names, as in "Tisch:One".
  Ref<FamilySymbol> newType(const char* name, eng::BuiltInCategory category, double width, double height) {
    const auto family = model.add<eng::Family>();
    family->name = name, family->category = category;
    const auto type = model.add<eng::FamilySymbol>();
    type->name = "One", type->familyId = family->id(), type->width = width, type->height = height;
    return wrap<FamilySymbol>(&*type);
  }
  // With a host the piece is placed in or on it; without one it is placed on the fixture's level.
  Ref<FamilyInstance> place(const Ref<FamilySymbol>& type, const XYZ& at, const Ref<Element>& host = nullptr) {
    using enum Structure::StructuralType;
    return host ? make->NewFamilyInstance(at, type, host, NonStructural)
                : make->NewFamilyInstance(at, type, level, NonStructural);
  }
  // Exports and reads back in one step. Tests that need two files side by side give them different
  // names; otherwise the later one takes the place of the earlier.
  WrittenIfc written(const char* name = "house") {
    EXPECT_TRUE(document->Export(folder, name, options));
    const WrittenIfc file = WrittenIfc::read(folder + "/" + name + ".ifc");
    EXPECT_TRUE(file.isValid);
    return file;
  }
  // The element must really be an E, since the result of the cast is dereferenced without a test.
  template<class E> static const E& in(const Ref<Element>& e) { return *eng::cast<E>(&e->native()); }
  std::string complaints() const {  // of exports
    std::string all;
    // The journal has other lines too, and those about exports are told by how they begin.
    for (const std::string& line : host.journal)
      if (line.starts_with("The IFC file")) all += line + "\n";
    return all;
  }
  // Throws with the element's name when it has no product, which ends the test with a readable
  // reason. The result points into the file that was passed, so it must not be kept longer than
  // that file.
  static const WrittenIfc::Product& of(const WrittenIfc& file, const Ref<Element>& e) {
    const auto found = file.products.find(IFC::IFCLabel::CreateGUID(e)->get_String());
    if (found == file.products.end()) throw std::runtime_error("the file is without " + std::string(e->get_Name()));
    return found->second;
  }
  std::vector<Ref<Wall>> newBox(double width, double depth) {
    const XYZ corners[]{{}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}};
    std::vector<Ref<Wall>> walls;
    // The remainder closes the ring: the fourth wall runs from corner 3 back to corner 0. The
    // first wall lies along y = 0, which is where doors and windows are put.
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    return walls;
  }
};

// All that has a body has the same one in the file, at the same place. Gives how many there are.
int compareBodies(const eng::ADocument& model, const WrittenIfc& file) {
  constexpr double kScale = 0.3048;
  int bodies = 0;
  model.elements().each([&](const eng::Element& e) {
    const auto found = file.products.find(eng::ifcGuidOf(model, e.id()));
    // Elements without a product are passed over in silence. The number returned is what shows a
    // caller that none of the expected bodies is missing.
    if (found == file.products.end()) return;
    const WrittenIfc::Product& product = found->second;
    SCOPED_TRACE(product.entity + " " + product.name);
    double volume = 0;
    eng::geo::Extent box;
    for (const eng::geo::SolidPtr& solid : solidsOf(e)) volume += solid->mass().volume, box.add(*solid);
    volume *= kScale * kScale * kScale;
    // The tolerance is a share of the volume, 0.1 for a body of 50. Without a body it is 0, and
    // the product must have no volume at all.
    EXPECT_NEAR(product.volume, volume, volume * 0.002);
    // Without solids the box was never filled, so there are no corners to compare.
    if (volume == 0) return;
    ++bodies;
    const double low[]{box.min.x, box.min.y, box.min.z}, high[]{box.max.x, box.max.y, box.max.z};
    for (int i = 0; i < 3; ++i) {
      // Volumes alone would not show a body that is in the wrong place, so the corners of its box
      // must agree as well, to 4 mm.
      EXPECT_NEAR(product.low[i], low[i] * kScale, 0.004);
      EXPECT_NEAR(product.high[i], high[i] * kScale, 0.004);
    }
  });
  return bodies;
}

TEST_F(BuildingAsIfc, ArrivesWhole) {
  std::vector<Ref<Wall>> walls;
  Ref<FamilyInstance> door, window, table;
  Ref<Floor> floor;
  Ref<Architecture::Room> room;
  changed([&] {
    walls = newBox(30, 20);
    door = place(doorType, {8, 0, 0}, walls[0]);
    window = place(newType("Fenster \"groß\"", eng::BuiltInCategory::OST_Windows, 4, 3), {20, 0, 0}, walls[0]);
    // Raises the window to 3 feet above the level, so that the comparison also covers an opening
    // that does not start at the foot of the wall.
    model.edit(model.at<eng::FamilyInstance>(window->get_Id()))->sill = 3;
    table = place(newType("Tisch", eng::BuiltInCategory::OST_Furniture, 5, 2), {10, 10, 0});
    floor = make->NewFloor(loopOf({{}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}}), false);
    room = make->NewRoom(level, UV(15, 10));
  });
  changed([&] {
    // Names and comments have umlauts, an ampersand, apostrophes and a colon, to see that text
    // survives the way through the file.
    room->set_Name("Küche & 'Bad'");
    walls[1]->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("Größe: 7");
    walls[1]->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("W-7");
  });
  options->set_ExportBaseQuantities(true);
  options->set_SpaceBoundaryLevel(1);
  const WrittenIfc file = written();

  // Four walls, the door, the window, the table, the floor and the room make nine.
  EXPECT_EQ(compareBodies(model, file), 9);
  EXPECT_EQ(complaints(), "");
  for (const Ref<Wall>& w : walls) {
    const auto& wall = of(file, w);
    EXPECT_EQ(wall.entity, "IFCWALLSTANDARDCASE");
    EXPECT_NEAR(wall.volume, in<eng::VWall>(w).getVolume() * kCubic, 1e-6);
    // The door and the window are both in the first wall; the other three have no openings.
    EXPECT_EQ(wall.openings, w == walls[0] ? 2 : 0);
    EXPECT_EQ(wall.storey, "Level 1");
    EXPECT_EQ(wall.properties.at("Pset_WallCommon.IsExternal"), "yes");
    EXPECT_FALSE(wall.material.empty() || wall.type.empty());
  }
  EXPECT_EQ(of(file, walls[1]).properties.at("Parameters.Comments"), "Größe: 7");
  EXPECT_EQ(of(file, walls[1]).properties.at("Parameters.Mark"), "W-7");
  // The first pair is written out in full, and the braces after it take their type from that one.
  for (const auto& [piece, entity] :
       {std::pair(door, "IFCDOOR"), {window, "IFCWINDOW"}, {table, "IFCFURNISHINGELEMENT"}}) {
    const auto& product = of(file, piece);
    EXPECT_EQ(product.entity, entity);
    // A door or a window fills one opening. The table stands free and fills none.
    EXPECT_EQ(product.fills, piece == table ? 0 : 1);
    EXPECT_NEAR(product.volume, in<eng::FamilyInstance>(piece).getVolume() * kCubic, 1e-6);
    EXPECT_FALSE(product.type.empty());
  }
  EXPECT_EQ(of(file, window).type, "Fenster \"groß\":One");
  const auto& slab = of(file, floor);
  EXPECT_EQ(slab.entity, "IFCSLAB");
  EXPECT_NEAR(slab.volume, in<eng::Floor>(floor).getVolume() * kCubic, 1e-6);
  const auto& space = of(file, room);
  EXPECT_EQ(space.entity, "IFCSPACE");
  const auto& inside = in<eng::RoomElem>(room);
  // The space is expected to have the room's area times its height, taken from the engine's room.
  EXPECT_NEAR(space.volume, inside.getArea() * inside.getHeight() * kCubic, 1e-6);
  EXPECT_EQ(file.count.at("IFCRELCONNECTSPATHELEMENTS"), 4) << "at each corner of the walls";
  // One for the floor, four for the walls and one for the open top, as the model has no ceiling or
  // roof, make six.
  EXPECT_EQ(file.count.at("IFCRELSPACEBOUNDARY"), 6) << "its floor, its walls, and nothing above";
  char area[32];
  // Properties are read as text, so the area is brought to square metres and then to the same
  // three decimals before the comparison.
  std::snprintf(area, sizeof area, "%.3f", inside.getArea() * 0.3048 * 0.3048);
  EXPECT_EQ(space.properties.at("BaseQuantities.NetFloorArea"), area);
}

// Of a floor that falls to a drain, one with a hole, and a hipped roof: creases do not count.
TEST_F(BuildingAsIfc, PerimetersGoAroundTheirOutlines) {
  // The outline is 2 * (30 + 20) = 100 feet long, which is 30.48 metres, and this is the perimeter
  // expected of all three.
  const auto outline = loopOf({{}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}});
  Ref<Element> drained, roof, pierced;
  changed([&] {
    drained = make->NewFloor(outline, false);
    const auto& floor = in<eng::Floor>(drained);
    model.edit(floor)->shape.isAwake = true;
    const int drain = eng::SlabEditor::of(floor).addPoint({15, 10});
    // The point in the middle is lowered by a quarter of a foot. The top then has creases that run
    // to it, which must not be added to the perimeter.
    eng::SlabEditor::of(floor).setOffset(drain, -0.25);
    pierced = make->NewFloor(outline, false);
    // Counted in, the sides of this hole would add 4 * 4 = 16 feet, or 4.88 metres, far more than
    // the tolerance allows.
    make->NewOpening(pierced, loopOf({{5, 5, 0}, {9, 5, 0}, {9, 9, 0}, {5, 9, 0}}), false);
    const auto eaves = New<ModelCurveArray>();
    const auto made = make->NewFootPrintRoof(outline, level, first<RoofType>(), eaves);
    // The roof fills eaves with its lines when it is made. Giving a slope to all four makes a
    // hipped roof, which has edges within its outline.
    for (const Ref<ModelCurve>& line : eaves) made->set_DefinesSlope(line, true), made->set_SlopeAngle(line, 0.6);
    roof = made;
  });
  options->set_ExportBaseQuantities(true);
  const WrittenIfc file = written();
  // The two floors must agree to a millimetre, while the roof may differ by 0.6 metres, about two
  // in a hundred.
  for (const Ref<Element>& slab : {drained, pierced, roof})
    EXPECT_NEAR(std::stod(of(file, slab).properties.at("BaseQuantities.Perimeter")), 100 * 0.3048,
                slab == roof ? 0.6 : 1e-3);
}

// Curtain walls, hipped roofs, gables, round slabs and walls: whatever has a body has the same one in the file.
TEST_F(BuildingAsIfc, MayHaveAnyShape) {
  Ref<Wall> curtain;
  changed([&] {
    // If the model has no such type the wall stays null, which is tested after the change.
    for (const auto& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Curtain)
        curtain = make->NewWall(Line::get_Bound({0, 100, 0}, {20, 100, 0}), type, level, 10, 0, false, false);
    const auto outline = loopOf({{}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}});
    const auto eaves = New<ModelCurveArray>();
    const auto roof = make->NewFootPrintRoof(outline, level, first<RoofType>(), eaves);
    for (const Ref<ModelCurve>& line : eaves) {
      roof->set_DefinesSlope(line, true);
      roof->set_SlopeAngle(line, 0.6);
    }
    const auto gable = New<CurveArray>();
    // A wall drawn by its outline: 8 high at both ends and 14 in the middle. The remainder in the
    // loop closes it from the fifth point to the first.
    const XYZ points[]{{50, 0, 0}, {70, 0, 0}, {70, 0, 8}, {60, 0, 14}, {50, 0, 8}};
    for (int i = 0; i < 5; ++i) gable->Append(Line::get_Bound(points[i], points[(i + 1) % 5]));
    make->NewWall(gable, false);
    const auto round = New<CurveArray>();
    const auto arc = [&](const XYZ& from, const XYZ& to, const XYZ& on) {
      round->Append(application->get_Create()->NewArc(from, to, on));
    };
    // Two half circles about (60, 50) with a radius of 10 make a full circle. The last argument is
    // a point on the arc and decides on which side it bulges.
    arc({50, 50, 0}, {70, 50, 0}, {60, 40, 0});
    arc({70, 50, 0}, {50, 50, 0}, {60, 60, 0});
    make->NewFloor(round, false);
    make->NewWall(application->get_Create()->NewArc({100, 0, 0}, {120, 0, 0}, {110, 10, 0}), level, false);
    // Starts where the curved wall ends, at (120, 0), so that a straight and a curved wall meet in
    // a corner.
    newWall({120, 0, 0}, {120, 30, 0});
    const auto upper = wrap<Level>(model.find(eng::Level::create(model, 12)));
    const auto turned = make->NewWall(Line::get_Bound({0, 150, 12}, {10, 160, 12}), upper, false);
    // The wall runs at 45 degrees on a level 12 feet up. Of its two doors one is mirrored, which
    // would show a placement that loses its turn, its height or its handedness.
    for (const bool flips : {false, true}) {
      const auto door = newDoor(turned, {flips ? 3.0 : 8.0, flips ? 153.0 : 158.0, 12});
      if (flips) door->flipHand();
    }
  });
  ASSERT_TRUE(curtain);
  const ElementId ground = changed([&] {
    return eng::SiteSurface::create(model, {{-50, -50, 0}, {150, -50, 2}, {150, 150, 5}, {-50, 150, 1}});
  });
  const WrittenIfc file = written();
  // A lower bound is enough here, since the parts of the curtain wall count as bodies too.
  EXPECT_GT(compareBodies(model, file), 8);
  EXPECT_EQ(complaints(), "");
  // The comparison does not count a terrain surface, as it has no volume, so its presence is
  // tested on its own.
  EXPECT_TRUE(file.products.contains(eng::ifcGuidOf(model, ground))) << "a surface without a volume";
  const auto& frame = of(file, curtain);
  EXPECT_EQ(frame.entity, "IFCCURTAINWALL");
  EXPECT_EQ(frame.storey, "Level 1");
  ASSERT_FALSE(file.all("IFCPLATE").empty());
  for (const auto& panel : file.all("IFCPLATE")) EXPECT_EQ(panel.storey, "") << "it is part of the curtain wall";
}

// It stands for the walls of which it consists: these are exported, and a door goes through them all.
TEST_F(BuildingAsIfc, MayHaveStackedWalls) {
  Ref<Wall> stack;
  Ref<FamilyInstance> door;
  changed([&] {
    for (const auto& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Stacked)
        stack = make->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), type, level, 12, 0, false, false);
    // This leaves the callback only. The test goes on, and the door, being made after it, would
    // then be null.
    ASSERT_TRUE(stack);
    door = newDoor(stack, {10, 0, 0});
  });
  const WrittenIfc file = written();
  // The stack must have no product of its own, or its walls would be in the file twice.
  EXPECT_FALSE(file.products.contains(IFC::IFCLabel::CreateGUID(stack)->get_String()));
  EXPECT_GE(file.all("IFCWALLSTANDARDCASE").size(), 2u);
  // At least two walls and the door. The door still fills a single opening although it passes
  // through more than one wall.
  EXPECT_GE(compareBodies(model, file), 3);
  EXPECT_EQ(of(file, door).fills, 1);
  EXPECT_EQ(complaints(), "");
}

TEST_F(BuildingAsIfc, KeepsItsIds) {
  changed([&] { newBox(30, 20); });
  // The two exports have different names, but a product that was there before must have the same
  // id and entity in both.
  const WrittenIfc first = written("a");
  changed([&] { newWall({50, 0, 0}, {60, 0, 0}); });
  const WrittenIfc second = written("b");
  for (const auto& [id, product] : first.products) {
    ASSERT_TRUE(second.products.contains(id)) << product.entity;
    EXPECT_EQ(second.products.at(id).entity, product.entity);
  }
  // One more wall is one more product; nothing else may appear or vanish because of it.
  EXPECT_EQ(second.products.size(), first.products.size() + 1);
}

TEST_F(BuildingAsIfc, IsCutAtItsStoreysWhenAskedTo) {
  Ref<Wall> wall;
  changed([&] {
    eng::Level::create(model, 10);
    // The wall is 20 feet high and levels lie at 0 and 10, so cutting gives two pieces of 10 feet.
    wall = newWall(20);
    model.edit(model.at<eng::VWall>(wall->get_Id()))->height = 20;
    const auto door = newDoor(wall, {10, 0, 0});
    model.edit(model.at<eng::FamilyInstance>(door->get_Id()))->sill = 7;  // it reaches through both
  });
  // Exported before the option is set, to show that the wall stays whole without it.
  EXPECT_EQ(written().all("IFCWALLSTANDARDCASE").size(), 1u);
  options->set_WallAndColumnSplitting(true);
  const auto pieces = written().all("IFCWALLSTANDARDCASE");
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_NE(pieces[0].storey, pieces[1].storey);
  // The one door leaves an opening in both pieces, and their volumes together must still be that
  // of the whole wall.
  EXPECT_EQ(pieces[0].openings + pieces[1].openings, 2);
  EXPECT_NEAR(pieces[0].volume + pieces[1].volume, in<eng::VWall>(wall).getVolume() * kCubic, 1e-6);
}

TEST_F(BuildingAsIfc, PutsWhatHasNoLevelOnTheStoreyBelowIt) {
  struct Case {
    double height;
    const char* storey;
  };
  // The levels lie at -10, 0 and 10. A table at -12 is below them all and goes to the lowest, and
  // one at 25 goes to the highest. At -0.001 it still counts as standing on the level at 0, so a
  // tiny difference in height does not send it to the cellar.
  constexpr Case cases[]{{-12, "Cellar"}, {-9, "Cellar"}, {-0.001, "Level 1"}, {9, "Level 1"}, {25, "Attic"}};
  std::vector<Ref<FamilyInstance>> tables;
  changed([&] {
    model.edit(model.at<eng::Level>(eng::Level::create(model, 10)))->name = "Attic";
    model.edit(model.at<eng::Level>(eng::Level::create(model, -10)))->name = "Cellar";  // later than the others
    const auto type = newType("Table", eng::BuiltInCategory::OST_Furniture, 5, 2);
    for (const Case& c : cases)
      tables.push_back(make->NewFamilyInstance({0, 0, c.height}, type, Structure::StructuralType::NonStructural));
  });
  const WrittenIfc file = written();
  for (std::size_t i = 0; i < tables.size(); ++i)
    EXPECT_EQ(of(file, tables[i]).storey, cases[i].storey) << cases[i].height;
}

// They are no parts of the slab, which other programs would show without them.
TEST_F(BuildingAsIfc, HasWhatStandsOnFloorsInItsStoreys) {
  const auto table = changed([&] {
    const auto floor = make->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), false);
    return place(newType("Table", eng::BuiltInCategory::OST_Furniture, 3, 2), {5, 5, 0}, floor);
  });
  // Makes sure that the table really stands on the floor; without that the expectation below would
  // say nothing about hosted pieces.
  ASSERT_NE(in<eng::FamilyInstance>(table).floorId, ElementId());
  EXPECT_EQ(of(written(), table).storey, std::string(level->get_Name()));
}
TEST_F(BuildingAsIfc, SaysWhereItCannotBeWritten) {
  // A folder with something in it has the name of the file, so no file can be put there. What it
  // holds must survive the failed export.
  std::filesystem::create_directories(folder + "/taken.ifc/in the way");
  EXPECT_THROW(document->Export(folder, "taken", options), FileAccessException);
  EXPECT_TRUE(std::filesystem::exists(folder + "/taken.ifc/in the way"));
  // The iterator does not go into folders, so the one entry is the folder in the way.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "no other file stays behind";
}

TEST_F(BuildingAsIfc, LeavesOutWhatIsNotThere) {
  Ref<Wall> round, other;
  Ref<FamilyInstance> door;
  changed([&] {
    round = make->NewWall(application->get_Create()->NewArc({0, 0, 0}, {20, 0, 0}, {10, 10, 0}), level, false);
    // The curved wall is half a circle about (10, 0), and (10, 10) is its highest point, where the
    // door goes.
    door = newDoor(round, {10, 10, 0});
    other = newWall({0, 50, 0}, {10, 50, 0});
    const auto set = model.add<eng::DesignOptionSet>();
    eng::DesignOption::create(model, set->id(), "Built");
    // The wall is put into the second option of the set, and the file is expected to be without
    // it.
    model.edit(model.at<eng::VWall>(other->get_Id()))->designOptionId = eng::DesignOption::create(model, set->id(),
                                                                                                  "Not");
    newWall({0, 80, 0}, {10, 80, 0});
  });
  // No walls stand around (200, 200), so the room has no area and cannot become a space.
  const auto room = changed([&] { return make->NewRoom(level, UV(200, 200)); });
  const WrittenIfc file = written();
  // The line about the room is the last but one in the journal, as one more line follows it.
  EXPECT_EQ(host.journal[host.journal.size() - 2], "The IFC file is without Room 1 (" +
                                                       std::to_string(room->get_Id().get_IntegerValue()) +
                                                       "): nothing encloses it, or another room is there.");
  EXPECT_FALSE(file.products.contains(IFC::IFCLabel::CreateGUID(other)->get_String())) << "of another option";
  // The curved wall and the plain one at y = 80. The wall of the other option would be a third.
  EXPECT_EQ(file.all("IFCWALLSTANDARDCASE").size(), 2u);
  const auto& curved = of(file, round);
  EXPECT_EQ(curved.openings, 1);
  EXPECT_EQ(of(file, door).fills, 1);

  const std::string mapping = folder + "/mapping.txt";
  // A line gives a category, a tab and what becomes of it; a line with # is passed over. The
  // stream is a temporary and is closed at the end of the statement, so the text is in the file
  // before the export reads it.
  std::ofstream(mapping) << "# as our office has it\nDoors\tNot Exported\nWalls\tIfcBuildingElementProxy\n";
  options->set_FamilyMappingFile(mapping);
  const WrittenIfc mapped = written();
  EXPECT_TRUE(mapped.all("IFCDOOR").empty());
  EXPECT_EQ(mapped.all("IFCBUILDINGELEMENTPROXY").size(), 2u);
  std::ofstream(mapping) << "Walls\tIfcWal\n";
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->Export(folder, "x", options); }).get_Message(),
            mapping + ", line 1: IFC2X3 has no elements called \"IfcWal\".");
  // A mapping that cannot be used stops the export without leaving a file under the new name.
  EXPECT_FALSE(std::filesystem::exists(folder + "/x.ifc"));
}

// Ten thousand of anything take ten times as long as a thousand. To see how long:
//   build/interface_tests --gtest_also_run_disabled_tests --gtest_filter=BuildingAsIfc.DISABLED_CanBeLarge
TEST_F(BuildingAsIfc, DISABLED_CanBeLarge) {
  // The model grows by 2500 walls with doors in each round and is exported after each, so the four
  // times can be compared: for 2500, 5000, 7500 and 10000 walls.
  for (int row = 0; row < 4; ++row) {
    changed([&] {
      for (int i = 0; i < 2500; ++i) {
        // Walls of 10 feet begin 12 feet apart, in rows 20 feet apart, so that no two of them meet
        // and joins do not add to the work.
        const auto wall = newWall({12.0 * i, 20.0 * row, 0}, {12.0 * i + 10, 20.0 * row, 0});
        newDoor(wall, {12.0 * i + 5, 20.0 * row, 0});
      }
    });
    // The clock starts after the walls are made, so the time is that of the export alone.
    const auto start = std::chrono::steady_clock::now();
    document->Export(folder, "large", options);
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    // The shift by 20 bits turns bytes into whole units of 1048576 bytes and drops the rest.
    std::printf("%d walls with doors: %.2f s, %zu MB\n", 2500 * (row + 1), taken.count(),
                std::filesystem::file_size(folder + "/large.ifc") >> 20);
  }
}
