// How much of a building is room: under roofs of all kinds, over what lies on floors, and between the walls of linked
// models. The sums are those of the drawn plan.
#include "engine/links/TxlLink.h"
#include "engine/slabs/Floor.h"
#include "interface/Creation/Application.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::BoundaryLocationType, Architecture::Room;

namespace {

constexpr double kPi = eng::geo::kPi;

// Walls half a foot thick, around rooms that are measured with all that hangs above them.
struct MeasuredRooms : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<FloorType> floorType = first<FloorType>();

  // The walls stand with their middle on the drawn line, so a room loses a quarter of a foot at
  // each side: a box of 10 by 8 holds 9.5 by 7.5.
  MeasuredRooms() {
    setThickness(wallType, 0.5);
    measure(BoundaryLocationType::WallFinish);
  }
  // Changes the type itself, so whatever is already built of it changes too.
  void setThickness(const Ref<HostObjAttributes>& type, double feet) {
    changed([&] {
      type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
          MaterialFunctionAssignment::Structure, feet, ElementId()));
    });
  }
  // Works on a copy, so that floors of the common type keep their thickness.
  Ref<FloorType> floorOf(const char* name, double feet) {
    const auto type = changed([&] { return as<FloorType>(floorType->Duplicate(name)); });
    setThickness(type, feet);
    return type;
  }
  // Starts from the options in force and replaces both values. Volumes must be on, or the rooms
  // would not end at floors and roofs.
  void measure(BoundaryLocationType boundary) {
    changed([&] {
      const auto setting = document->get_Settings()->get_VolumeCalculationSetting();
      const auto options = setting->get_VolumeCalculationOptions();
      options->set_RoomAreaBoundaryLocation(boundary);
      options->set_VolumeComputationEnable(true);
      setting->set_VolumeCalculationOptions(options);
    });
  }
  // Runs counterclockwise from the corner at (x, y), so curve 0 is the side with the lowest y. The
  // shed roof below names its eave by that index.
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // Gives the walls back in the order south, east, north, west. Tests pick single ones by index,
  // so the order of the corners matters.
  std::vector<Ref<Wall>> newBox(double x, double y, double width, double depth, double height = 10) {
    const XYZ corners[]{{x, y, 0}, {x + width, y, 0}, {x + width, y + depth, 0}, {x, y + depth, 0}};
    std::vector<Ref<Wall>> walls;
    for (int i = 0; i < 4; ++i)
      walls.push_back(
          create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), wallType, level, height, 0, false, false));
    return walls;
  }
  // The given height is that of the upper side; the thickness goes down from there.
  Ref<Floor> newFloor(const Ref<CurveArray>& outline, const Ref<FloorType>& type, double top = 0) {
    const auto floor = create->NewFloor(outline, type, level, false);
    floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(top);
    return floor;
  }
};

// Of 9.5 by 7.5 feet, 10 feet high.
TEST_F(MeasuredRooms, StandOnTheirFinishes) {
  setThickness(floorType, 1);
  const auto thin = floorOf("Carpet", 0.04), panel = floorOf("Raised floor", 0.1);
  // The floor's upper side lies on the level, so it takes nothing: 9.5 * 7.5 * 10 = 712.5 cubic
  // feet.
  const Ref<Room> room = changed([&] {
    newBox(0, 0, 10, 8);
    newFloor(rectangle(0, 0, 10, 8), floorType);
    return create->NewRoom(level, UV(7, 4));
  });
  // What each floor takes from the room. The space under a low one is lost with it: the hollow
  // stage is 0.1 thick but takes 3 * 4 * 1.5 = 18. Under the gallery the room stays, up to its
  // underside at 5.9 feet, and loses what is above that: 12 * (10 - 5.9) = 49.2.
  const struct {
    const char* what;
    Ref<CurveArray> outline;
    Ref<FloorType> type;
    double top, taken;
  } rows[]{
      {"half an inch of carpet", rectangle(0.25, 0.25, 9.5, 7.5), thin, 0.04, 71.25 * 0.04},
      {"a raised floor and what is below it", rectangle(0, 0, 10, 8), panel, 1, 71.25 * 1},
      {"a stage, over which the room goes on", rectangle(1, 1, 3, 4), floorType, 1, 12},
      {"a hollow stage", rectangle(1, 1, 3, 4), panel, 1.5, 18},
      {"a gallery, under which it ends", rectangle(1, 1, 3, 4), panel, 6, 12 * 4.1},
  };
  EXPECT_NEAR(room->get_Volume(), 712.5, 1e-6);
  for (const auto& row : rows) {
    const Ref<Floor> floor = changed([&] { return newFloor(row.outline, row.type, row.top); });
    EXPECT_NEAR(room->get_Volume(), 712.5 - row.taken, 1e-6) << row.what;
    // The energy model is built anew for each row and has to come to the same volume as the room.
    const auto energy = Analysis::EnergyAnalysisDetailModel::Create(document,
                                                                    New<Analysis::EnergyAnalysisDetailModelOptions>());
    ASSERT_EQ(energy->GetAnalyticalSpaces().size(), 1u) << row.what;
    EXPECT_NEAR(energy->GetAnalyticalSpaces()[0]->get_InnerVolume(), room->get_Volume(), 1e-6) << row.what;
    // Leaves the bare room for the next row, as each is measured against the full 712.5.
    changed([&] { document->Delete(floor); });
  }
}

// The slab above ends in the middle of a facade. Close before that stands a wall, and there is room between them.
TEST_F(MeasuredRooms, GoOnBehindAWallThatStandsBeforeAnother) {
  setThickness(floorType, 1);
  // Once along the axes and once turned by about 36.9 degrees, where coordinates are no longer
  // round. The volume must not depend on it.
  for (const double turn : {0.0, std::atan2(3, 4)}) {
    const Ref<Room> room = changed([&] {
      const auto box = newBox(0, 0, 20, 20);
      // This wall fills x from 19 to 19.5 while the facade's inner face is at 19.75, which leaves
      // a gap a quarter of a foot wide. It starts at y = 6, so the gap is open to the room there.
      const auto wall = create->NewWall(Line::get_Bound({19.25, 6, 0}, {19.25, 20, 0}), wallType, level, 10, 0, false,
                                        false);
      std::vector<ElementId> all{wall->get_Id(), newFloor(rectangle(0, 0, 20, 20), floorType, 10)->get_Id()};
      for (const auto& side : box) all.push_back(side->get_Id());
      const auto made = create->NewRoom(level, UV(10, 10));
      // The limit lies above the underside of the slab, at 9 feet, so that it is the slab that
      // ends the room.
      made->set_LimitOffset(10);
      // The room is turned with the rest, or its point would stay behind while the walls move.
      all.push_back(made->get_Id());
      if (turn > 0) ElementTransformUtils::RotateElements(document, all, Line::get_Bound({}, {0, 0, 1}), turn);
      return made;
    });
    // Of the wall, 19.75 - 6 = 13.75 feet stand inside the room. That gives (380.25 - 6.875) * 9 =
    // 3360.375, with the gap counted as room.
    EXPECT_NEAR(room->get_Volume(), (19.5 * 19.5 - 0.5 * 13.75) * 9, 1e-6) << turn;
    // Takes back the whole house, so that the next turn builds on an empty plan.
    EXPECT_TRUE(document->native().undo());
  }
}

// On the flat roof of the storey below, whose underside lies on its level.
TEST_F(MeasuredRooms, StandOnRoofs) {
  const auto roofType = first<RoofType>();
  setThickness(roofType, 1);
  const Ref<Room> room = changed([&] {
    newBox(0, 0, 10, 8);
    // The outline reaches 5 feet and more beyond the box, so its edges play no part.
    create->NewFootPrintRoof(rectangle(-5, -5, 30, 30), level, roofType, New<ModelCurveArray>());
    return create->NewRoom(level, UV(7, 4));
  });
  // The roof is a foot thick and fills the lowest foot of the room, so 9 of the 10 feet are left.
  EXPECT_NEAR(room->get_Volume(), 71.25 * 9, 1e-6);
}

// The door leads from room to room, though a step lies before it.
TEST_F(MeasuredRooms, AreFoundBesideDoorsWithRaisedFloors) {
  const auto panel = floorOf("Raised floor", 0.1);
  const auto [left, right, door] = changed([&] {
    newBox(0, 0, 10, 8);
    const auto across = create->NewWall(Line::get_Bound({5, 0, 0}, {5, 8, 0}), wallType, level, 10, 0, false, false);
    // One floor runs under both rooms, a foot above the level on which the door stands.
    newFloor(rectangle(0, 0, 10, 8), panel, 1);
    return std::tuple(create->NewRoom(level, UV(2, 4)), create->NewRoom(level, UV(8, 4)), newDoor(across, {5, 4, 0}));
  });
  // Compared as sets, since the direction of the door does not matter here.
  const std::set<ElementId> beside{door->get_FromRoom()->get_Id(), door->get_ToRoom()->get_Id()};
  EXPECT_EQ(beside, (std::set<ElementId>{left->get_Id(), right->get_Id()}));
}

TEST_F(MeasuredRooms, EndUnderRoundAndGlassRoofs) {
  const auto roofType = first<RoofType>();
  setThickness(roofType, 1);
  Ref<RoofType> glass;
  for (const Ref<Element>& type : New<FilteredElementCollector>(document)->OfClass<RoofType>())
    if (type->get_Name() == String("Sloped glazing")) glass = as<RoofType>(type);
  // The rows below build with this type, so there is no going on without it.
  ASSERT_TRUE(glass);
  const Ref<Room> room = changed([&] {
    newBox(0, 0, 20, 20);
    const auto made = create->NewRoom(level, UV(10, 10));
    // Higher than the top of each roof below: the barrel's underside peaks at 25 feet and the
    // cone's at 20. What ends the room is thus the roof and not its limit.
    made->set_LimitOffset(40);
    return made;
  });
  const double inner = 19.5 * 19.5;
  // With nothing above it the room goes up to its limit. This shows that the smaller volumes below
  // come from the roofs.
  EXPECT_NEAR(room->get_Volume(), inner * 40, 1e-6);
  // The eaves are indices of curves in the outline, by way of the model lines that the new roof
  // hands back. An empty set gives a level roof.
  const auto footprint = [&](const Ref<RoofType>& type, const Ref<CurveArray>& outline, std::set<int> eaves) {
    const auto lines = New<ModelCurveArray>();
    const auto roof = create->NewFootPrintRoof(outline, create->NewLevel(10), type, lines);
    for (const int i : eaves) {
      // The angle has a tangent of 0.5: the roof rises half a foot with each foot from its eave.
      roof->set_DefinesSlope(lines->get_Item(i), true);
      roof->set_SlopeAngle(lines->get_Item(i), std::atan(0.5));
    }
    return as<Element>(roof);
  };
  // Half a circle of 15 feet over the middle of the hall, along y. Its underside lies 10 feet up at the sides.
  const auto barrel = [&]() -> Ref<Element> {
    const auto profile = New<CurveArray>();
    profile->Append(application->get_Create()->NewArc(XYZ(-5, 0, 10), XYZ(25, 0, 10), XYZ(10, 0, 25)));
    const auto plane = create->NewReferencePlane({0, 0, 0}, {10, 0, 0}, {0, 0, 1}, nullptr);
    // From -30 to 30 it covers the hall, whichever way the plane looks along y.
    return create->NewExtrusionRoof(profile, plane, level, roofType, -30, 30);
  };
  // Two half circles of 20 feet around the middle of the hall, both of them eaves. At a distance r
  // from the middle the underside is at 10 + (20 - r) / 2 = 20 - r / 2 feet.
  const auto cone = [&]() -> Ref<Element> {
    const auto outline = New<CurveArray>();
    outline->Append(application->get_Create()->NewArc(XYZ(30, 10, 10), XYZ(-10, 10, 10), XYZ(10, 30, 10)));
    outline->Append(application->get_Create()->NewArc(XYZ(-10, 10, 10), XYZ(30, 10, 10), XYZ(10, -10, 10)));
    return footprint(roofType, outline, {0, 1});
  };
  const double half = 19.5 / 2;
  // Of a circle's upper half, over the part from -half to half.
  const double underArc = half * std::sqrt(225 - half * half) + 225 * std::asin(half / 15);
  // The mean distance from the middle of a square to its points, times its area.
  const double distances = 8 * half * half * half / 3 * (std::sqrt(2) + std::log(1 + std::sqrt(2))) / 2;
  // The volumes follow from the mean height over the hall. The barrel has 10 feet of wall below
  // the arc, 3802.5 + 270.35 * 19.5 = about 9074. The cone loses half the mean distance from its
  // peak height of 20. The shed's eave is at y = -1, 11 feet from the middle, where the glass is
  // at 15.5 feet; for a plane that is also the mean.
  const struct {
    const char* what;
    std::function<Ref<Element>()> build;
    double volume;
  } rows[]{
      {"a barrel", barrel, 10 * inner + underArc * 19.5},
      {"a cone", cone, 20 * inner - distances / 2},
      {"a shed of glass", [&] { return footprint(glass, rectangle(-1, -1, 22, 22, 10), {0}); },
       inner * (10 + 11 * 0.5)},
      {"level glass", [&] { return footprint(glass, rectangle(-1, -1, 22, 22, 10), {}); }, inner * 10},
  };
  for (const auto& row : rows) {
    const Ref<Element> roof = changed([&] { return row.build(); });
    // Allows two thousandths of the volume, about 18 cubic feet for the barrel, where the other
    // tests ask for 1e-6.
    EXPECT_NEAR(room->get_Volume(), row.volume, 2e-3 * row.volume) << row.what;
    changed([&] { document->Delete(roof); });
  }
}

// It does not matter to which face of its walls a slab was drawn.
TEST_F(MeasuredRooms, EndUnderSlabsThatReachToTheirWalls) {
  setThickness(floorType, 1);
  const Ref<Room> room = changed([&] {
    newBox(0, 0, 20, 20);
    const auto made = create->NewRoom(level, UV(10, 10));
    made->set_LimitOffset(10);
    return made;
  });
  // The slab ends at the outer faces of the walls, at their middle, and at their inner faces:
  // 20.5, 20 and 19.5 feet wide.
  for (const double from : {-0.25, 0.0, 0.25}) {
    const Ref<Floor> slab = changed(
        [&] { return newFloor(rectangle(from, from, 20 - 2 * from, 20 - 2 * from), floorType, 10); });
    // Measured to the finish the room has 19.5 * 19.5 * 9 = 3422.25, to the middle of the walls 20
    // * 20 * 9 = 3600. The second holds even for the smallest slab, which does not reach that
    // middle.
    for (const auto& [boundary, width] :
         {std::pair(BoundaryLocationType::WallFinish, 19.5), std::pair(BoundaryLocationType::WallCenter, 20.0)}) {
      measure(boundary);
      EXPECT_NEAR(room->get_Volume(), width * width * 9, 1e-6) << from << ", " << width;
    }
    changed([&] { document->Delete(slab); });
  }
}

// A house whose model is linked twice, as it is and mirrored; or by a model that is itself linked.
TEST_F(MeasuredRooms, LieBetweenTheWallsOfLinkedModels) {
  const Ref<Document> house = newProject(), street = newProject();
  // Draws into the given document and saves it, since a link is made from the path of a file.
  const auto save = [&](const Ref<Document>& made, const char* name, const std::function<void()>& draw) {
    in(made, draw);
    made->SaveAs(folder + name);
    return folder + name;
  };
  const auto link = [](const Ref<Document>& in, const std::string& path, const eng::geo::Trf& trf) {
    eng::ADocument& model = in->native();
    const ElementId type = eng::TxlLinkSymbol::create(model, path);
    // The flag is set on the type before its instance is made.
    model.edit(model.at<eng::TxlLinkSymbol>(type))->boundsRooms = true;
    return eng::TxlLinkInstance::create(model, type, trf);
  };
  const std::string housePath = save(house, "house.txl", [&] {  // an L
    eng::ADocument& model = house->native();
    const auto type = wrap<WallType>(model.only<eng::WallType>());
    // Each document has its own types, so the half foot set by the fixture does not reach the
    // house.
    model.edit(model.at<eng::WallType>(type->get_Id()))->layers = {{0.5, {}}};
    const auto on = wrap<Level>(model.only<eng::Level>());
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 8, 0}, {10, 8, 0}, {10, 16, 0}, {0, 16, 0}};
    for (int i = 0; i < 6; ++i)
      house->get_Create()->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 6]), type, on, 10, 0, false, false);
    // The floor covers the full 20 by 16 feet, also the corner that the L leaves out; the walls
    // alone give the room its shape.
    house->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 16, 0}, {0, 16, 0}}), nullptr,
                                  house->get_Create()->NewLevel(9), false);
  });
  const std::string streetPath = save(street, "street.txl", [&] {
    link(street, housePath, eng::geo::Trf::move({100, 0, 0}));
  });
  // The inside of the L: 19.5 * 7.5 for the long arm and 9.5 * 8 for what goes on above it,
  // together 222.25 square feet.
  const double area = 19.5 * 7.5 + 9.5 * 8, thickness = house->native().only<eng::FloorAttributes>()->getWidth();
  // All three points are (5, 4) of the house, carried along by its placement. The mirror at x =
  // -10 takes x to -20 - x, so 5 becomes -25; through the street it is 100 + 5 and 200 + 4.
  const struct {
    const char* what;
    std::string path;
    eng::geo::Trf trf;
    UV at;
  } rows[]{
      {"as it is", housePath, eng::geo::Trf::move({500, 300, 0}), UV(505, 304)},
      {"mirrored", housePath, eng::geo::Trf::mirror({{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}}), UV(-25, 4)},
      {"linked by what is linked", streetPath, eng::geo::Trf::move({0, 200, 0}), UV(105, 204)},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.what);
    ElementId shown;
    const Ref<Room> room = changed([&] {
      shown = link(document, row.path, row.trf);
      return create->NewRoom(level, row.at);
    });
    EXPECT_NEAR(room->get_Area(), area, 1e-6);
    EXPECT_NEAR(room->get_Volume(), area * (9 - thickness), 1e-6) << "up to the floor that is linked, too";
    // The link held all the walls around the room, so without it the room stands open. One warning
    // is expected, and it names that room alone.
    const Warnings heard = warningsAfter(document, [&] { document->Delete(shown); });
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].first, BuiltInFailures::RoomFailures::RoomNotEnclosedRooms);
    EXPECT_EQ(heard[0].second, std::vector{room->get_Id()});
    changed([&] { document->Delete(room); });
  }
}

// --- what stands at their walls

TEST_F(MeasuredRooms, HoldWhatHangsOnTheirBorder) {
  const Ref<Document> drawn = newFamily("Socket", BuiltInCategory::OST_ElectricalFixtures);
  // The socket's point is in the middle of its back, and its body reaches from there along +y.
  // Placed on a wall, the point lies exactly on the border of the room.
  in(drawn, [&] { box(drawn, true, {-0.2, 0, 0}, {0.2, 0.1, 0}); });
  const Ref<Family> family = changed([&] { return drawn->LoadFamily(document); });
  const Ref<FamilySymbol> socket = *family->get_Symbols()->begin();
  const Ref<Document> hung = newFamily("Lamp", BuiltInCategory::OST_LightingFixtures);
  // The lamp hangs down 0.3 feet from its point, which thus lies on the border above.
  in(hung, [&] { box(hung, true, {-0.5, -0.5, 0}, {0.5, 0.5, 0}, {0, 0, 1}, -0.3); });
  const Ref<Family> lamps = changed([&] { return hung->LoadFamily(document); });
  const Ref<FamilySymbol> lamp = *lamps->get_Symbols()->begin();
  setThickness(floorType, 1);
  const auto [room, other] = changed([&] {
    // The boxes meet at y = 8, so the first room ends at 7.75 and the second begins at 8.25.
    newBox(0, 0, 10, 8), newBox(0, 8, 10, 8);
    newFloor(rectangle(0, 0, 10, 16), floorType, 10);
    return std::pair(create->NewRoom(level, UV(5, 4)), create->NewRoom(level, UV(5, 12)));
  });
  // The places are on the finished faces of the walls, and the lamp's on the underside of the
  // slab, at 9 feet. The turn swings the body from +y into the room: at the eastern wall a quarter
  // turn makes it -x.
  const struct {
    const char* what;
    Ref<FamilySymbol> type;
    XYZ at;
    double turn;
    Ref<Room> in;
  } rows[]{{"its back at the southern wall", socket, {5, 0.25, 1}, 0, room},
           {"at the eastern one", socket, {9.75, 4, 1}, kPi / 2, room},
           {"at the northern one", socket, {5, 7.75, 1}, kPi, room},
           {"at the western one", socket, {0.25, 4, 1}, -kPi / 2, room},
           {"on the other side of the wall between", socket, {5, 8.25, 1}, 0, other},
           {"under the ceiling", lamp, {5, 4, 9}, 0, room}};
  std::vector<Ref<FamilyInstance>> things;
  std::vector<ElementId> all;
  changed([&] {
    for (const auto& row : rows) {
      things.push_back(place(row.type, row.at));
      ElementTransformUtils::RotateElement(document, things.back()->get_Id(),
                                           Line::get_Bound(row.at, row.at + XYZ(0, 0, 1)), row.turn);
      all.push_back(things.back()->get_Id());
    }
    // Walls, floors and rooms join the things already listed, so that all of them turn as one and
    // nothing shifts against the rest.
    for (const BuiltInCategory c :
         {BuiltInCategory::OST_Walls, BuiltInCategory::OST_Floors, BuiltInCategory::OST_Rooms})
      for (const ElementId id :
           New<FilteredElementCollector>(document)->OfCategory(c)->WhereElementIsNotElementType()->ToElementIds())
        all.push_back(id);
  });
  // The turns add up, as each starts from where the last one ended: the house stands at 0, then
  // 0.3, then an eighth of a full turn.
  for (const double turn : {0.0, 0.3, kPi / 4 - 0.3}) {  // the whole house
    changed([&] { ElementTransformUtils::RotateElements(document, all, Line::get_Bound({}, {0, 0, 1}), turn); });
    for (std::size_t i = 0; i < things.size(); ++i) {
      const Ref<Room> found = things[i]->get_Room();
      // An empty id stands for no room, so a thing that finds none fails its row without ending
      // the test.
      EXPECT_EQ(found ? found->get_Id() : ElementId(), rows[i].in->get_Id()) << rows[i].what << ", turned by " << turn;
    }
  }
}

// --- who has lost his place

TEST_F(MeasuredRooms, SayWhenWallsLeaveThemNoPlace) {
  using RoomFailures = BuiltInFailures::RoomFailures;
  // The left room is made first, which decides below who keeps a shared place.
  const auto [outer, across, left, right] = changed([&] {
    const auto box = newBox(0, 0, 20, 8);
    const auto between = create->NewWall(Line::get_Bound({10, 0, 0}, {10, 8, 0}), wallType, level, 10, 0, false, false);
    return std::tuple{box, between, create->NewRoom(level, UV(8, 4)), create->NewRoom(level, UV(15, 4))};
  });
  const std::vector<ElementId> both{left->get_Id(), right->get_Id()};
  // Exactly one warning, with its rooms in the given order. The assertion on the count guards the
  // access to the first one.
  const auto expectOne = [](const Warnings& heard, const FailureDefinitionId& id, const std::vector<ElementId>& of) {
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].first, id);
    EXPECT_EQ(heard[0].second, of);
  };
  // The wall moves over the point of the left room: that stays on the side where nobody is.
  const auto moveBy = [&, wall = across](double x) {
    return warningsAfter(document, [&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {x, 0, 0}); });
  };
  // The wall now stands at x = 8, right on the point of the left room. That room keeps 7.75 - 0.25
  // = 7.5 feet of width, and the right one grows to 19.75 - 8.25 = 11.5.
  EXPECT_TRUE(moveBy(-2).empty());
  EXPECT_NEAR(left->get_Area(), 7.5 * 7.5, 1e-6);
  EXPECT_NEAR(right->get_Area(), 11.5 * 7.5, 1e-6);
  // At x = 6 the wall has passed the left room's point, so both points lie on its eastern side.
  expectOne(moveBy(-2), RoomFailures::RoomsInSameRegionRooms, both);
  EXPECT_EQ(right->get_Area(), 0) << "the elder one is there";
  // Back at x = 10, where it was drawn, each room has its own side again.
  EXPECT_TRUE(moveBy(4).empty()) << "all is well again";

  expectOne(warningsAfter(document, [&, wall = across] { document->Delete(wall); }),
            RoomFailures::RoomsInSameRegionRooms, both);
  // Brings the wall back, as the next steps need both rooms apart.
  document->native().undo();
  // The wall is given the type it already has. A change that alters no room must not raise a
  // warning.
  EXPECT_TRUE(warningsAfter(document, [&, wall = outer[0]] { wall->set_WallType(wallType); }).empty());
  // The eastern wall bounds the right room alone; the wall between still closes the left one.
  expectOne(warningsAfter(document, [&, wall = outer[1]] { document->Delete(wall); }),
            RoomFailures::RoomNotEnclosedRooms, {right->get_Id()});
  document->native().undo();

  // In a model that was just opened, nobody knows yet which rooms were in order.
  document->SaveAs(folder + "rooms.tarsil");
  // The id is kept instead of the wall, as the wall belongs to the document that is closed next.
  // The ids in both serve the reopened model in the same way.
  const ElementId wall = across->get_Id();
  document->Close(false);
  const auto opened = application->OpenDocumentFile(folder + "rooms.tarsil");
  // This is the first change after opening, and it must be reported like the same deletion above.
  expectOne(warningsAfter(opened, [&] { opened->Delete(wall); }), RoomFailures::RoomsInSameRegionRooms, both);
}

}  // namespace
