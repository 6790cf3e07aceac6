// What energy models know of glass, dormers and the ground.
#include <map>
#include "engine/links/TxlLink.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

namespace {

// Draws small buildings in feet and checks the surfaces, openings, spaces and shading that their
// energy models report. Each test edits the document inside changed, builds an energy model from
// the result and compares summed polygon areas with figures worked out from the plan. The
// constructor sets the common wall type to half a foot, so the faces of such a wall lie 0.25 to
// either side of its axis. Analytical areas go by these axes, the volume of a room by the inner
// faces. Two tests run several variants and undo each one before the next is drawn.
struct EnergySurroundings : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();

  EnergySurroundings() {
    changed([&] { setThickness(wallType, 0.5); });
  }
  static void setThickness(const Ref<HostObjAttributes>& type, double feet) {
    type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
        MaterialFunctionAssignment::Structure, feet, ElementId()));
  }
  // Gives null when no type bears the name, so tests that need one assert it before they draw.
  template<class T> Ref<T> typeCalled(const char* name) {
    for (const Ref<Element>& type : New<FilteredElementCollector>(document)->OfClass<T>())
      if (type->get_Name() == String(name)) return as<T>(type);
    return nullptr;
  }
  Ref<Wall> newWall(const XYZ& from, const XYZ& to, double height, const Ref<WallType>& type, double offset = 0) {
    return create->NewWall(Line::get_Bound(from, to), type, level, height, offset, false, false);
  }
  // The axes run counterclockwise from the origin and (i + 1) % 4 closes the ring, so the first
  // wall returned is the southern one along y = 0.
  std::vector<Ref<Wall>> newBox(double width, double depth, double height, double offset = 0) {
    const XYZ corners[]{{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}};
    std::vector<Ref<Wall>> walls;
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4], height, wallType, offset));
    return walls;
  }
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // The slope is rise over run, which atan turns into an angle. Only the first line of the outline
  // gets it; with rectangle that is the southern edge, so the roof rises to the north.
  Ref<FootPrintRoof> newRoof(const Ref<CurveArray>& outline, double height, const Ref<RoofType>& type, double slope) {
    const auto lines = New<ModelCurveArray>();
    const auto roof = create->NewFootPrintRoof(outline, create->NewLevel(height), type, lines);
    if (slope == 0) return roof;
    roof->set_DefinesSlope(lines->get_Item(0), true);
    roof->set_SlopeAngle(lines->get_Item(0), std::atan(slope));
    return roof;
  }
  Ref<EnergyAnalysisDetailModel> modelOf(bool simplified = true) {
    const auto options = New<EnergyAnalysisDetailModelOptions>();
    options->set_SimplifyCurtainSystems(simplified);
    return EnergyAnalysisDetailModel::Create(document, options);
  }
  // Types that the model lacks are absent from the map: reading them with [] gives 0, while at
  // throws.
  static std::map<gbXMLSurfaceType, double> areasOf(const Ref<EnergyAnalysisDetailModel>& model) {
    std::map<gbXMLSurfaceType, double> areas;
    for (const auto& s : model->GetAnalyticalSurfaces()) areas[s->get_Type()] += s->GetPolyloop()->ComputeArea();
    return areas;
  }
};

TEST_F(EnergySurroundings, ShopFrontsInWallsAndGlassRoofsAreGlass) {
  const auto glass = typeCalled<WallType>("Shop front");
  const auto glazing = typeCalled<RoofType>("Sloped glazing");
  ASSERT_TRUE(glass && glazing);
  const auto [front, roof] = changed([&] {
    newBox(20, 10, 10);
    const auto made = newWall({4, 0, 0}, {16, 0, 0}, 8, glass);
    // The limit lies above the highest edge of the roof, 10 + 12 * 0.5 = 16 feet at y = 11, so
    // that the glazing and not the limit ends the room.
    create->NewRoom(level, UV(10, 5))->set_LimitOffset(30);
    return std::pair(made, newRoof(rectangle(-1, -1, 22, 12, 10), 10, glazing, 0.5));
  });
  for (const bool simplified : {true, false}) {
    const auto model = modelOf(simplified);
    double windows = 0, skylights = 0;
    for (const auto& o : model->GetAnalyticalOpenings())
      (o->get_OpeningType() == EnergyAnalysisOpeningType::Skylight ? skylights
                                                                   : windows) += o->GetPolyloop()->ComputeArea();
    // The shop front runs from x = 4 to 16 and is 8 feet high: 12 * 8 = 96.
    EXPECT_NEAR(windows, 96, 1e-3);
    // The 20 by 10 feet between the wall axes, stretched by sqrt(1 + 0.5 * 0.5) for the slope,
    // give about 223.6. The overhang of 1 foot does not count.
    EXPECT_NEAR(skylights, 200 * std::sqrt(1.25), 0.1);
    for (const auto& s : model->GetAnalyticalSurfaces())
      if (s->get_Type() == gbXMLSurfaceType::Roof) {
        EXPECT_EQ(s->get_OriginatingElementId().get_HostElementId(), roof->get_Id());
      }
  }
  EXPECT_EQ(modelOf()->GetAnalyticalOpenings()[0]->get_OriginatingElementId().get_HostElementId(), front->get_Id());
}

// The roof rises by half from y = -1, where its underside lies 8 feet up. Over the hole in it stands a box with a flat
// roof, which meets it where the hole ends.
TEST_F(EnergySurroundings, RoomsReachIntoTheirDormers) {
  const auto roofType = first<RoofType>();
  const auto [room, window] = changed([&] {
    setThickness(roofType, 0.5);
    const auto options = New<VolumeCalculationOptions>();
    options->set_VolumeComputationEnable(true);
    document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
    newBox(20, 20, 8);
    const auto roof = newRoof(rectangle(-1, -1, 22, 22, 8), 8, roofType, 0.5);
    const auto made = create->NewRoom(level, UV(10, 10));
    made->set_LimitOffset(40);
    // The roof was made in this same edit, so the document is regenerated before the roof is cut.
    // Walls that get openings in the tests below follow the same order.
    document->Regenerate();
    create->NewOpening(roof, rectangle(7, 4, 6, 8, 8), false);
    // The underside at the southern end of the hole, y = 4: 8 + 5 * 0.5 = 10.5. Walls of 4 feet
    // reach 14.5 from there, which is where the underside lies at y = 12, the other end.
    const double foot = 10.5;
    // The axes lie 0.25 outside the hole of 7 to 13 by 4 to 12, so the inner faces of the dormer
    // are flush with its edges.
    newWall({6.75, 3.75, 0}, {6.75, 12, 0}, 4, wallType, foot);
    newWall({13.25, 3.75, 0}, {13.25, 12, 0}, 4, wallType, foot);
    const auto front = newWall({6.75, 3.75, 0}, {13.25, 3.75, 0}, 4, wallType, foot);
    newRoof(rectangle(6, 3, 8, 9, 14.5), 14.5, roofType, 0);
    const auto type = document->native().edit(document->native().at<eng::FamilySymbol>(doorType->get_Id()));
    type->width = 3, type->height = 2;
    return std::pair(made, newDoor(front, {10, 3.75, foot + 0.5}));
  });
  // Under the roof, and the triangle between the roof and that of the dormer.
  const double under = 19.5 * 19.5 * (8 + 11 * 0.5), dormer = 6 * 8 * 4 / 2;
  // The inner faces leave 19.5 by 19.5 feet, and the mean height is the one at y = 10, 11 feet
  // from the eaves: 13.5. The dormer adds a wedge 6 wide and 8 long that falls from 4 feet to
  // nothing: 96 cubic feet.
  EXPECT_NEAR(room->get_Volume(), under + dormer, 1e-3);
  const auto model = modelOf();
  ASSERT_EQ(model->GetAnalyticalSpaces().size(), 1u);
  EXPECT_NEAR(model->GetAnalyticalSpaces()[0]->get_InnerVolume(), room->get_Volume(), 1e-6);
  // A surface of air would mean that the hole was taken for a boundary, with the dormer as a space
  // of its own.
  EXPECT_FALSE(areasOf(model).contains(gbXMLSurfaceType::SurfaceAir));
  ASSERT_EQ(model->GetAnalyticalOpenings().size(), 1u);
  EXPECT_EQ(model->GetAnalyticalOpenings()[0]->get_OriginatingElementId().get_HostElementId(), window->get_Id());
  EXPECT_NEAR(model->GetAnalyticalOpenings()[0]->GetPolyloop()->ComputeArea(), 6, 1e-6);
}

// A storey from 8 feet below its level up to 4 above it: 12 feet. The ground lies at 0 all around.
TEST_F(EnergySurroundings, OutsideIsWhatSeesTheSky) {
  using enum gbXMLSurfaceType;
  changed([&] {
    EnergyDataSettings::GetFromDocument(document)->set_GroundPlane(level->get_Id());
    newBox(20, 10, 12, -8);
    const auto room = create->NewRoom(level, UV(10, 5));
    room->set_BaseOffset(-8);
    room->set_LimitOffset(4);
  });
  changed([&] {  // in the garden
    // Two walls against the southern front, at a third and two thirds of its length. The strip
    // between them is open to the sky, so the areas must stay what they would be without these
    // walls.
    for (const double x : {20.0 / 3, 40.0 / 3}) newWall({x, 0, 0}, {x, -15, 0}, 4, wallType);
  });
  // The perimeter between the axes, 2 * (20 + 10). It gives 480 square feet below the ground and
  // 240 above.
  const double around = 60;
  const auto expectWalls = [&](const char* what) {
    auto areas = areasOf(modelOf());
    EXPECT_NEAR(areas[UndergroundWall], around * 8, 0.1) << what;
    EXPECT_NEAR(areas[ExteriorWall], around * 4, 0.1) << what;
  };
  expectWalls("the level is the ground");
  // Dug out along the outer faces of the walls.
  const auto pit = [](double ground) {
    // Three rings of four points each: level ground from 40 feet out to 0.6, then a drop of 8 feet
    // to a ring 0.5 beside the axes. The outer faces lie at 0.25, so a narrow gap remains around
    // the cellar, and it must not make the buried walls exterior ones.
    std::vector<XYZ> points;
    for (const auto& [beside, z] : {std::pair(40.0, ground), std::pair(0.6, ground), std::pair(0.5, ground - 8)})
      for (const double x : {-beside, 20 + beside})
        for (const double y : {-beside, 10 + beside}) points.push_back({x, y, z});
    return points;
  };
  const auto own = changed([&] { return create->NewTopographySurface(pit(0)); });
  expectWalls("the pit of the cellar");
  // Deleted before the site is linked, so that the last figure rests on the linked terrain.
  changed([&] { document->Delete(own); });

  const Ref<Document> site = newProject();
  // Drawn at 100 and linked 98 lower, the terrain lies at 2 in this document. The walls are then
  // buried from -8 to 2, which is 60 * 10 = 600, and this holds only if the transform of the link
  // is applied.
  in(site, [&] { site->get_Create()->NewTopographySurface(pit(100)); });
  // The link type below is created from this path, so the file has to be written first.
  site->SaveAs(folder + "site.txl");
  changed([&] {
    eng::ADocument& model = document->native();
    eng::TxlLinkInstance::create(model, eng::TxlLinkSymbol::create(model, folder + "site.txl"),
                                 eng::geo::Trf::move({0, 0, -98}));
  });
  auto areas = areasOf(modelOf());
  EXPECT_NEAR(areas[UndergroundWall], around * 10, 0.1) << "the linked ground lies 2 feet higher";
}

// In a new project, nobody has said where the ground lies.
TEST_F(EnergySurroundings, CellarsLieInTheGround) {
  using enum gbXMLSurfaceType;
  changed([&] {
    create->NewLevel(10);
    const Ref<Level> cellar = create->NewLevel(-10);
    newBox(20, 10, 10);
    // Stands on the same level as the box above it, but 10 feet lower by its offset; only its room
    // is placed on the cellar level.
    newBox(20, 10, 10, -10);
    create->NewRoom(level, UV(10, 5));
    create->NewRoom(cellar, UV(10, 5));
  });
  auto areas = areasOf(modelOf());
  // The boundary is expected at the level at 0, with 60 * 10 feet of wall above it and as much
  // below. No floor is drawn, yet the bottom of the cellar counts as a slab of 20 by 10.
  EXPECT_NEAR(areas[UndergroundWall], 600, 0.1);
  EXPECT_NEAR(areas[ExteriorWall], 600, 0.1);
  EXPECT_NEAR(areas[UndergroundSlab], 200, 0.1);
}

// The window of 3 by 4 feet, whose sill lies 5 feet up, is all that lets light in, and no layer gives it shade.
TEST_F(EnergySurroundings, RefurbishedWallsKeepTheirWindows) {
  const auto glass = typeCalled<WallType>("Shop front");
  ASSERT_TRUE(glass);
  changed([&] {
    // This is an edit of its own, so that the undo at the end of each round takes back the walls
    // but not the size of the window.
    const auto type = document->native().edit(document->native().at<eng::FamilySymbol>(doorType->get_Id()));
    type->width = 3, type->height = 4;
  });
  // One bit for each layer, so counting up to All runs through all 16 combinations; 5, for
  // instance, is Insulation with PreWall.
  enum Layers { Insulation = 1, Lining = 2, PreWall = 4, Skin = 8, All = 16 };
  for (int layers = 0; layers < All; ++layers) {
    SCOPED_TRACE("layers " + std::to_string(layers));
    const auto window = changed([&] {
      const Ref<Wall> south = newBox(20, 10, 10)[0];
      const auto made = newDoor(south, {7, 0, 5});
      // Cuts the outline of the window out of the layer: 3 feet about x = 7 are 5.5 to 8.5, and 4
      // feet above the sill are 5 to 9.
      const auto layer = [&](double y) {
        const Ref<Wall> wall = newWall({0, y, 0}, {20, y, 0}, 10, wallType);
        document->Regenerate();
        create->NewOpening(wall, {5.5, y, 5}, {8.5, y, 9});
      };
      if (layers & Insulation) layer(-0.5);
      if (layers & Lining) layer(0.5);
      // Moves in to y = 1 when the lining already stands at 0.5. With 4 feet of height it ends
      // below the sill at 5 and needs no opening.
      if (layers & PreWall) newWall({0, layers & Lining ? 1 : 0.5, 0}, {20, layers & Lining ? 1 : 0.5, 0}, 4, wallType);
      // Stands about 3 feet in front of the house and runs past both ends. Being glass, it must
      // neither count as shade nor add an opening.
      if (layers & Skin) newWall({-1, -3, 0}, {21, -3, 0}, 10, glass);
      create->NewRoom(level, UV(10, 5));
      return made;
    });
    const auto model = modelOf();
    EXPECT_EQ(model->GetAnalyticalShadingSurfaces().size(), 0u);
    ASSERT_EQ(model->GetAnalyticalOpenings().size(), 1u);
    const auto opening = model->GetAnalyticalOpenings()[0];
    EXPECT_EQ(opening->get_OriginatingElementId().get_HostElementId(), window->get_Id());
    EXPECT_NEAR(opening->GetPolyloop()->ComputeArea(), 12, 1e-6);
    document->native().undo();
  }
}

// A door between two rooms, in a wall with a lining on one side.
TEST_F(EnergySurroundings, LinedDoorsAreDoors) {
  // The second round places the eastern room first, so the result may not depend on the order of
  // the rooms.
  for (const double first : {5.0, 15.0}) {
    const auto door = changed([&] {
      newBox(20, 10, 10);
      const auto made = newDoor(newWall({10, 0, 0}, {10, 10, 0}, 10, wallType), {10, 5, 0});
      const Ref<Wall> lining = newWall({10.5, 0, 0}, {10.5, 10, 0}, 10, wallType);
      document->Regenerate();
      // Wider than the door, which takes 3.75 to 6.25 of these 3 to 7 feet. The opening in the
      // model must still have the size of the door.
      create->NewOpening(lining, {10.5, 3, 0}, {10.5, 7, 7});
      create->NewRoom(level, UV(first, 5));
      create->NewRoom(level, UV(20 - first, 5));
      return made;
    });
    const auto model = modelOf();
    ASSERT_EQ(model->GetAnalyticalOpenings().size(), 1u);
    const auto opening = model->GetAnalyticalOpenings()[0];
    EXPECT_EQ(opening->get_OriginatingElementId().get_HostElementId(), door->get_Id());
    EXPECT_NEAR(opening->GetPolyloop()->ComputeArea(), 2.5 * 7, 1e-6);
    // 10 by 10 feet, once: wall and lining make a single boundary, and the door is not taken off
    // its area.
    EXPECT_EQ(areasOf(model).at(gbXMLSurfaceType::InteriorWall), 100);
    document->native().undo();
  }
}

TEST_F(EnergySurroundings, GardenWallsShadeWithTheirHoles) {
  changed([&] {
    newBox(20, 10, 10);
    create->NewRoom(level, UV(10, 5));
    newDoor(newWall({0, -10, 0}, {20, -10, 0}, 8, wallType), {10, -10, 0});
  });
  double shade = 0;
  const auto model = modelOf();
  for (const auto& s : model->GetAnalyticalShadingSurfaces()) shade += s->GetPolyloop()->ComputeArea();
  // Here the hole is taken off, and one face of the wall counts: 160 - 17.5 = 142.5.
  EXPECT_NEAR(shade, 20 * 8 - 2.5 * 7, 1e-3);
}

}  // namespace
