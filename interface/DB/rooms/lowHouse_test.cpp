// A house as people live in it: storeys of 8 feet over a cellar, walls that stand on each other, and stairs through the
// floors. What its doors and walls say of its rooms is known by hand.
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room;

// A plan of 20 by 20 feet, cut in two by a wall along x = 10. The constructor fills the storeys
// from the top down: first the upper one, then the ground, then the cellar.
struct LowHouse : TestModel {
  struct Storey {
    Ref<Level> level;
    Ref<Room> west, east;
    Ref<Wall> between;
    Ref<FamilyInstance> door;
  };
  const Ref<Creation::Document> create = document->get_Create();
  std::vector<Storey> storeys;

  Ref<WallType> stacked() {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Stacked) return type;
    return nullptr;
  }
  Ref<Wall> wall(const XYZ& from, const XYZ& to, const Ref<WallType>& type, const Ref<Level>& on, double height) {
    return create->NewWall(Line::get_Bound(from, to), type, on, height, 0, false, false);
  }
  // The remainder closes the ring: the last wall runs from the fourth corner back to the first.
  void box(const Ref<WallType>& type, const Ref<Level>& on, double height) {
    const XYZ corners[]{{0, 0, 0}, {0, 20, 0}, {20, 20, 0}, {20, 0, 0}};  // the outer sides look out
    for (int i = 0; i < 4; ++i) wall(corners[i], corners[(i + 1) % 4], type, on, height);
  }
  // The sides of a room, by what bounds them.
  std::map<ElementId, double> areasOf(const Ref<Room>& room) const {
    std::map<ElementId, double> areas;
    const auto results = New<SpatialElementGeometryCalculator>(document)->CalculateSpatialElementGeometry(room);
    // Faces can be bounded by several elements, and an element can bound several faces, so parts
    // are summed under the id of their host. Tops and bottoms are left out.
    for (const Ref<Face>& face : results->GetGeometry()->get_Faces())
      for (const auto& part : results->GetBoundaryFaceInfo(face))
        if (part->get_SubfaceType() == SubfaceType::Side)
          areas[part->get_SpatialBoundaryElement().get_HostElementId()] += part->GetSubface()->get_Area();
    return areas;
  }

  LowHouse() {
    changed([&] {
      const Ref<Level> cellar = create->NewLevel(-8), upper = create->NewLevel(8);
      box(wallType, cellar, 8);
      box(stacked(), level, 16);  // through both storeys
      const auto outline = loopOf({{0, 0, 0}, {0, 20, 0}, {20, 20, 0}, {20, 0, 0}});
      for (const Ref<Level>& on : {upper, level, cellar}) {
        const Ref<Wall> between = wall({10, 0, 0}, {10, 20, 0}, wallType, on, 8);
        const Ref<Floor> floor = create->NewFloor(outline, nullptr, on, false);
        // Brings the new wall and floor up to date before the opening and the door are put into
        // them.
        document->Regenerate();
        // The stairs take 3 by 10 feet, from x = 2 to 5, and so lie wholly in the west room. The
        // cellar's own floor stays whole.
        if (on != cellar) create->NewOpening(floor, loopOf({{2, 4, 0}, {2, 14, 0}, {5, 14, 0}, {5, 4, 0}}), true);
        const auto door = create->NewFamilyInstance(XYZ(10, 17, on->get_Elevation()), doorType, between, on,
                                                    Structure::StructuralType::NonStructural);
        // The west point, at (6, 2), lies beside the hole for the stairs and not in it.
        storeys.push_back({on, create->NewRoom(on, UV(6, 2)), create->NewRoom(on, UV(15, 10)), between, door});
        for (const Ref<Room>& room : {storeys.back().west, storeys.back().east}) room->set_LimitOffset(8);
      }
    });
  }
};

TEST_F(LowHouse, TellsItsDoorsWhichRoomsTheyJoin) {
  for (const Storey& s : storeys) {
    // Either direction will do, as which room is From depends on how the door faces.
    const Ref<Room> from = s.door->get_FromRoom(), to = s.door->get_ToRoom();
    EXPECT_TRUE((from == s.west && to == s.east) || (from == s.east && to == s.west)) << s.level->get_Elevation();
  }
}

TEST_F(LowHouse, KnowsHowMuchOfEachWallItsRoomsSee) {
  // The door's area, the thickness of a floor, and the length of the edge around the stairs: 2 *
  // (3 + 10) = 26 feet.
  constexpr double kDoor = 2.5 * 7, kFloor = 1, kStairsAround = 2 * (3 + 10);
  for (const bool endAtFloors : {false, true}) {
    changed([&] {
      const auto options = New<VolumeCalculationOptions>();
      options->set_VolumeComputationEnable(endAtFloors);
      document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
    });
    for (const Storey& s : storeys) {
      // With volumes on, the cellar and the ground storey end under the floor above, at 7 feet.
      // Nothing lies over the upper storey, which keeps its 8.
      const double foot = s.level->get_Elevation(), height = endAtFloors && foot < 8 ? 8 - kFloor : 8;
      // From the middle of a wall to its face. The stacked ones are thinner.
      const double half = 7.0 / 12, outer = foot < 0 ? half : 3.75 / 12;
      // In the cellar the depth is 20 - 14/12 = 18.83 and the width 10 - 14/12 = 8.83 feet.
      const double depth = 20 - 2 * outer, width = 10 - outer - half;
      for (const Ref<Room>& room : {s.west, s.east}) {
        SCOPED_TRACE("at " + std::to_string(foot) + (room == s.west ? ", west" : ", east"));
        // A west room reaches up into the hole above it and sees the edge of that floor as one
        // more side, 26 * 1 square feet.
        const double hole = endAtFloors && foot < 8 && room == s.west ? kStairsAround * kFloor : 0;
        const std::map<ElementId, double> seen = areasOf(room);
        double all = 0;
        for (const auto& [wall, area] : seen) all += area;
        // The cellar's west room with volumes on: 2 * (18.83 + 8.83) * 7 - 17.5 + 26 = 395.83. The
        // door is taken off once, since it stands in the wall between.
        EXPECT_NEAR(all, 2 * (depth + width) * height - kDoor + hole, 1e-6);
        EXPECT_NEAR(seen.at(s.between->get_Id()), depth * height - kDoor, 1e-6);
        // Three outer walls in two parts each and the wall between make 7; the pierced floor adds
        // one where its edge is seen.
        EXPECT_EQ(seen.size(), (foot == 0 ? 7u : 4u) + (hole > 0)) << "on the ground, two parts of each outer wall";
      }
    }
  }
}
