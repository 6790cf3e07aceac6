// Energy settings, the catalogue of constructions, and the detailed energy model of a building.
#include <map>
#include <random>
#include "engine/energy/EnergyDataSettings.h"
#include "engine/project/ProjectInfo.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/DB/energy/ConceptualConstructionType.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/readTags.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// Ground shared by the tests. The settings are fetched once and still show later changes, because
// EnergyDataSettings points to the engine's element and copies no values. Edits to the document
// are made inside changed.
struct Energy : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<EnergyDataSettings> settings = EnergyDataSettings::GetFromDocument(document);

  // The corners run counterclockwise seen from above, as long as width and depth are positive.
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // The corners lie on the axes of the walls, so the room inside is smaller than width by depth by
  // one wall thickness each way.
  void newBox(double x, double y, double width, double depth, const Ref<Level>& on) {
    const double z = on->get_Elevation();
    const XYZ corners[]{{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}};
    // The modulo closes the ring: the fourth wall runs from corner 3 back to corner 0. The first
    // one is the south wall, and tests that ask for first<Wall>() count on that order.
    for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4], on);
  }
  Ref<Wall> newWall(const XYZ& from, const XYZ& to, const Ref<Level>& on) {
    return create->NewWall(Line::get_Bound(from, to), wallType, on, 10, 0, false, false);
  }
  // Each call takes a new snapshot, which the returned Ref owns. Keep that Ref for as long as
  // spaces, surfaces or openings of the model are in use.
  Ref<EnergyAnalysisDetailModel> modelOf(EnergyAnalysisDetailModelTier tier = EnergyAnalysisDetailModelTier::Final) {
    const auto options = New<EnergyAnalysisDetailModelOptions>();
    options->set_Tier(tier);
    return EnergyAnalysisDetailModel::Create(document, options);
  }
  // A type that does not occur has no entry, so comparing whole maps also rules out surfaces of
  // unexpected types.
  static std::map<gbXMLSurfaceType, int> countsOf(const Ref<EnergyAnalysisDetailModel>& model) {
    std::map<gbXMLSurfaceType, int> counts;
    for (const auto& s : model->GetAnalyticalSurfaces()) ++counts[s->get_Type()];
    return counts;
  }
  // The surfaces of each space add up to its shell, and leave no hole.
  static void expectClosed(const Ref<EnergyAnalysisDetailModel>& model) {
    for (const auto& space : model->GetAnalyticalSpaces()) {
      XYZ sum;
      double area = 0, shell = 0;
      for (const auto& s : space->GetAnalyticalSurfaces()) {
        // The normal points out of the first space and hence into the second one. For the second
        // space its sign must be turned, or a shared wall would spoil the sum.
        const bool isFirst = s->GetAnalyticalSpace()->get_SpatialElementId() == space->get_SpatialElementId();
        const double size = s->GetPolyloop()->ComputeArea();
        // Area times outward normal, summed over a closed body, is zero. If a 10 by 10 wall were
        // missing, a vector of length 100 would be left.
        sum = sum + s->get_Normal() * (isFirst ? size : -size);
        area += size;
      }
      for (const auto& loop : space->GetClosedShell()) shell += loop->ComputeArea();
      EXPECT_NEAR(sum.GetLength(), 0, 1e-4) << space->get_ComposedName().c_str();
      // Two equal faces missing on opposite sides would cancel out in the vector sum, so the plain
      // areas are compared with the shell as well.
      EXPECT_NEAR(area, shell, 1e-3) << space->get_ComposedName().c_str();
    }
  }
};

TEST_F(Energy, SettingsTakeOnlyWhatTheirChecksAllow) {
  EXPECT_EQ(settings->get_PercentageGlazing(), 0.4);
  EXPECT_EQ(settings->get_MassZoneCoreOffset(), 15);
  EXPECT_EQ(settings->get_BuildingType(), gbXMLBuildingType::Office);
  EXPECT_EQ(settings->get_GroundPlane(), level->get_Id());
  // Just above what is allowed; 0.5 and 0.6 are accepted further down.
  EXPECT_FALSE(EnergyDataSettings::CheckRangeOfPercentageGlazing(0.96));
  // A thirty-second of an inch, given in feet: about 0.0026.
  EXPECT_FALSE(EnergyDataSettings::CheckRangeOfSkylightWidth(1.0 / 32 / 12));
  EXPECT_FALSE(EnergyDataSettings::CheckRangeOfSillHeight(NAN));
  EXPECT_TRUE(EnergyDataSettings::CheckServiceType(gbXMLServiceType::NoServiceType));
  // Both are named values of the enumeration, but only NoServiceType is a choice. The cast 99 in
  // the next check must be refused too.
  EXPECT_FALSE(EnergyDataSettings::CheckServiceType(gbXMLServiceType::NoOfServiceTypes));
  EXPECT_FALSE(EnergyDataSettings::CheckBuildingType(gbXMLBuildingType(99)));
  // The same percentage as a parameter of the project information, used below to see the setting
  // from its other side.
  const auto glazing = first<ProjectInfo>()->get_Parameter(BuiltInParameter::ENERGY_ANALYSIS_PERCENTAGE_GLAZING);
  changed([&] {
    EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { settings->set_PercentageGlazing(1e200); }).get_ParamName(),
              "percentageGlazing");
    // A valid category and a valid level are still refused here: only rooms or spaces can be
    // exported, and a level is no phase.
    thrownBy<ArgumentOutOfRangeException>([&] { settings->set_ExportCategory(BuiltInCategory::OST_Walls); });
    thrownBy<ArgumentOutOfRangeException>([&] { settings->set_ProjectPhase(level->get_Id()); });
    // After three refusals the stored value is still the initial one, so 1e200 was never written.
    EXPECT_EQ(glazing->AsDouble(), 0.4);
    settings->set_PercentageGlazing(0.5);
    EXPECT_EQ(glazing->AsDouble(), 0.5) << "one store, two roads";
    glazing->Set(0.6);
    EXPECT_EQ(settings->get_PercentageGlazing(), 0.6);
    settings->set_ExportComplexity(gbXMLExportComplexity::ComplexWithMullionsAndShadingSurfaces);
  });
  // None of these flags was set directly; they follow from the complexity chosen above.
  EXPECT_TRUE(settings->get_IsExportMullionsEnabled() && settings->get_IsExportShadingSurfacesEnabled());
  EXPECT_FALSE(settings->get_IsExportSimplifiedCurtainSystemsEnabled());
}

TEST_F(Energy, ACatalogueOfConstructionsComesWithEachProject) {
  const ElementId wall = ConceptualConstructionType::GetWallConstructionType(
      document, ConceptualConstructionWallType::HighMassConstructionHighInsulation);
  const auto type = as<ConceptualConstructionType>(document->get_Element(wall));
  ASSERT_TRUE(type);
  EXPECT_EQ(type->get_MassSurfaceSubCategoryId(), ElementId(BuiltInCategory::OST_MassExteriorWall));
  EXPECT_TRUE(document->get_Element(type->get_MaterialId()));
  EXPECT_EQ(type->GetQesId(BuiltInCategory::OST_MassExteriorWall), 6);
  // A wall construction has no such id for roofs, which is reported as -1 and not by an exception.
  EXPECT_EQ(type->GetQesId(BuiltInCategory::OST_MassRoof), -1);
  // This enumerator names no construction, and the answer is an empty id.
  EXPECT_EQ(ConceptualConstructionType::GetShadeConstructionType(
                document, ConceptualConstructionShadeType::NumShadeTypeConstruction),
            ElementId());
  // Whatever default a part of the mass starts with has to be among the constructions it allows.
  for (const ElementId part : ConceptualSurfaceType::GetAllMassSubCategoryIds()) {
    const auto surface = ConceptualSurfaceType::GetByMassSubCategoryId(document, part);
    const auto allowed = surface->GetConstructionTypeIds();
    EXPECT_NE(std::find(allowed.begin(), allowed.end(), surface->get_DefaultConstructionTypeId()), allowed.end());
  }
  // Ordinary walls are not a part of a mass, so null comes back.
  EXPECT_EQ(ConceptualSurfaceType::GetByMassSubCategoryId(document, BuiltInCategory::OST_Walls), nullptr);
  changed([&] {
    const auto walls = ConceptualSurfaceType::GetByMassSubCategoryId(document, BuiltInCategory::OST_MassExteriorWall);
    const auto roofs = ConceptualSurfaceType::GetByMassSubCategoryId(document, BuiltInCategory::OST_MassRoof);
    // Roofs refuse the construction that exterior walls accept on the next line.
    thrownBy<ArgumentException>([&] { roofs->set_DefaultConstructionTypeId(wall); });
    walls->set_DefaultConstructionTypeId(wall);
    EXPECT_EQ(walls->get_DefaultConstructionTypeId(), wall);
    // By now the construction is the default of the exterior walls; Delete refuses it by returning
    // false.
    EXPECT_FALSE(document->Delete(wall));
  });
}

TEST_F(Energy, TwoRoomsInFourTiers) {
  changed([&] {
    // One box divided at x = 10 gives two cells of 10 by 10 feet between wall axes, with a room in
    // the middle of each.
    newBox(0, 0, 20, 10, level);
    newWall({10, 0, 0}, {10, 10, 0}, level);
    for (const double x : {5.0, 15.0}) create->NewRoom(level, UV(x, 5));
  });
  const auto model = modelOf();
  ASSERT_EQ(model->GetAnalyticalSpaces().size(), 2u);
  const auto space = model->GetAnalyticalSpaces()[0];
  // The walls are 14 inches thick, so 10 - 14/12 = 8.833 feet are left between faces, and 8.833
  // squared is 78.03. Over a height of 10 that makes 780.28, while measuring to the wall axes
  // gives 10 * 10 * 10 = 1000.
  EXPECT_NEAR(space->get_Area(), 78.03, 0.01);
  EXPECT_NEAR(space->get_InnerVolume(), 780.28, 0.01);
  EXPECT_NEAR(space->get_AnalyticalVolume(), 1000, 1e-6);
  // The partition is one surface shared by both rooms. It also divides each long wall in two, so
  // four pieces and the two ends make six exterior walls. With two roofs and two slabs there are
  // 11 surfaces.
  EXPECT_EQ(countsOf(model), (std::map<gbXMLSurfaceType, int>{{gbXMLSurfaceType::InteriorWall, 1},
                                                              {gbXMLSurfaceType::ExteriorWall, 6},
                                                              {gbXMLSurfaceType::Roof, 2},
                                                              {gbXMLSurfaceType::SlabOnGrade, 2}}));
  expectClosed(model);
  for (const auto& s : model->GetAnalyticalSurfaces()) {
    const bool isInner = s->get_Type() == gbXMLSurfaceType::InteriorWall;
    EXPECT_EQ(bool(s->GetAdjacentAnalyticalSpace()), isInner);
    EXPECT_EQ(s->get_SurfaceType() == EnergyAnalysisSurfaceType::InteriorWall, isInner);
  }
  // The model is a temporary and dies at the end of this statement, while the surfaces taken from
  // it live on. That is what the loop below needs.
  const auto own = modelOf(EnergyAnalysisDetailModelTier::FirstLevelBoundaries)->GetAnalyticalSurfaces();
  // In this tier each room has its own six surfaces. The partition counts twice, which gives 12
  // where the final model has 11.
  EXPECT_EQ(own.size(), 12u);
  for (const auto& s : own)
    EXPECT_THROW(s->GetAdjacentAnalyticalSpace(), InvalidObjectException) << "its model is gone";
  EXPECT_TRUE(modelOf(EnergyAnalysisDetailModelTier::NotComputed)->GetAnalyticalSpaces().empty());

  // Taken before the model is destroyed, to show that an outline does not depend on it.
  const auto loop = model->GetAnalyticalSurfaces()[0]->GetPolyloop();
  const double area = loop->ComputeArea();
  EnergyAnalysisDetailModel::Destroy(model);
  // Destroying an empty model again must do no harm.
  EnergyAnalysisDetailModel::Destroy(model);
  EXPECT_TRUE(model->GetAnalyticalSurfaces().empty());
  // The space was taken while the model was full; with its part gone, it throws when asked.
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { space->get_Area(); }).get_Message(),
            "Object has not been initialized yet.");
  EXPECT_EQ(loop->ComputeArea(), area);
}

TEST_F(Energy, NarrowGapsBetweenWallsAreNoOutside) {
  changed([&] {
    newBox(0, 0, 20, 10, level);
    // Each wall reaches 7 inches beyond its axis. Axes that are 14/12 + 0.5 = 1.667 feet apart
    // therefore leave 0.5 feet between the faces.
    newBox(20 + 14 / 12.0 + 0.5, 0, 20, 10, level);  // half a foot between the faces of their walls
    for (const double x : {5.0, 30.0}) create->NewRoom(level, UV(x, 5));
  });
  // Builds a new model on each call, so a changed tolerance takes effect. The index operator gives
  // 0 when there is no interior wall at all.
  const auto inner = [&] { return countsOf(modelOf())[gbXMLSurfaceType::InteriorWall]; };
  // At the initial tolerance the gap is bridged, and the two facing walls become one surface
  // between the rooms.
  EXPECT_EQ(inner(), 1);
  expectClosed(modelOf());
  // Less than the gap of 0.5 feet, so the gap counts as outside again and both walls become outer
  // ones.
  changed([&] { settings->set_SliverSpaceTolerance(0.4); });
  EXPECT_EQ(inner(), 0);
}

TEST_F(Energy, ZonesGoToOtherPrograms) {
  changed([&] {
    newBox(0, 0, 20, 10, level);
    newWall({10, 0, 0}, {10, 10, 0}, level);
    const Ref<Phase> phase = document->get_Phases()->get_Item(1);  // the last one
    const auto zone = create->NewZone(level, phase);
    zone->set_Name("East");
    // Set on this zone only, so the file shows whether one zone's own value leaks into the other.
    zone->set_OutDoorAirPerPerson(0.5);  // cubic feet per second
    const auto east = New<Mechanical::SpaceSet>();
    east->Insert(create->NewSpace(level, phase, UV(15, 5)));
    // This space is left out of the set and so never joins "East".
    create->NewSpace(level, phase, UV(5, 5));
    zone->AddSpaces(east);
  });
  ASSERT_TRUE(document->Export(folder, "zones", New<GBXMLExportOptions>()));
  const Tag file = readTags(folder + "zones.xml");
  expectIdsHold(file);
  // Only one zone was made here; the space outside it is exported in a second one.
  ASSERT_EQ(file.all("Zone").size(), 2u);
  for (const Tag* zone : file.all("Zone")) {
    const bool isOwn = zone->one("Name").text == "East";
    EXPECT_EQ(zone->all("OAFlowPerPerson").size(), isOwn ? 1u : 0u);
    // The file has cubic feet per minute: 0.5 per second times 60 is 30.
    if (isOwn) { EXPECT_NEAR(zone->number("OAFlowPerPerson"), 30, 1e-6); }
    // No temperature was set in this test, so both zones carry the initial one.
    EXPECT_NEAR(zone->number("DesignHeatT"), 70, 0.01);
  }
}

TEST_F(Energy, FilesFollowTheSettings) {
  const Ref<Phase> before = document->get_Phases()->get_Item(0), last = document->get_Phases()->get_Item(1);
  const Ref<Level> upper = changed([&] {
    newBox(0, 0, 20, 10, level);
    // A room and a space share the same place but not a name, so the name in the file tells which
    // of the two was exported.
    create->NewRoom(level, UV(10, 5))->set_Name("Room");
    create->NewSpace(level, last, UV(10, 5))->set_Name("Space");
    newWall({30, 0, 0}, {42, 0, 0}, level);  // in the garden
    return create->NewLevel(10);
  });
  // Applies one change of settings, exports and reads the result back. Each call writes over the
  // same file, so what was read is returned as a value and earlier results stay usable.
  const auto file = [&](auto set) {
    changed([&] { set(); });
    EXPECT_TRUE(document->Export(folder, "set", New<GBXMLExportOptions>()));
    Tag read = readTags(folder + "set.xml");
    expectIdsHold(read);
    return read;
  };
  const auto nameIn = [](const Tag& read) { return read.all("Space").at(0)->one("Name").text; };
  const auto count = [](const Tag& read, const std::string& type) {
    return std::ranges::count_if(read.all("Surface"), [&](auto* s) { return s->attributes.at("surfaceType") == type; });
  };
  // Only the building type is changed here, so the other expectations show the initial settings:
  // spaces are exported, and the garden wall appears neither as a shade nor as an exterior wall.
  const Tag first = file([&] { settings->set_BuildingType(gbXMLBuildingType::Library); });
  EXPECT_NE(nameIn(first).find("Space"), std::string::npos);
  EXPECT_EQ(first.one("Campus").one("Building").attributes.at("buildingType"), "Library");
  EXPECT_EQ(count(first, "Shade"), 0);
  EXPECT_EQ(count(first, "ExteriorWall"), 4);
  EXPECT_GT(first.all("Construction").size(), 0u);
  for (const Tag* c : first.all("Construction")) EXPECT_GT(c->number("U-value"), 0);
  const Tag rooms = file([&] {
    settings->set_ExportCategory(BuiltInCategory::OST_Rooms);
    settings->set_ExportComplexity(gbXMLExportComplexity::SimpleWithShadingSurfaces);
    // Lifts the ground to the level at 10 feet. The walls reach from 0 to 10, so all four then lie
    // below it.
    settings->set_GroundPlane(upper->get_Id());
  });
  EXPECT_NE(nameIn(rooms).find("Room"), std::string::npos);
  EXPECT_EQ(count(rooms, "Shade"), 1);
  EXPECT_EQ(count(rooms, "UndergroundWall"), 4);
  // The walls were created in the last phase, so at the end of the earlier one there is nothing to
  // export, and Export returns false.
  changed([&] { settings->set_ProjectPhase(before->get_Id()); });
  EXPECT_FALSE(document->Export(folder, "none", New<GBXMLExportOptions>())) << "nothing stood there yet";
}

TEST_F(Energy, ShowsTheBuildingAtTheEndOfItsPhase) {
  const Ref<Phase> before = document->get_Phases()->get_Item(0), last = document->get_Phases()->get_Item(1);
  changed([&] {
    newBox(0, 0, 20, 10, level);
    const auto garden = newWall({30, 0, 0}, {42, 0, 0}, level);
    // Reaches 3 feet beyond the wall axes on each side, so it can give shade around the building.
    const auto roof = create->NewFloor(rectangle(-3, -3, 26, 16, 10), nullptr, create->NewLevel(10), false);
    const auto door = newDoor(first<Wall>(), {7, 0, 0});
    // New walls belong to the last phase. Moving them to the earlier one makes the box stand in
    // both.
    for (const Ref<Element>& wall : New<FilteredElementCollector>(document)->OfClass<Wall>())
      wall->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
    // These three exist at the end of the first phase only: they are demolished in the last one.
    for (const ElementId id : {garden->get_Id(), roof->get_Id(), door->get_Id()}) {
      const Ref<Element> gone = document->get_Element(id);
      gone->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
      gone->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(last->get_Id());
    }
    // A space belongs to one phase, so each phase needs its own at the same point.
    for (const Ref<Phase>& phase : {before, last}) create->NewSpace(level, phase, UV(10, 5));
  });
  // Switches the project to a phase and returns the number of openings with the total area of
  // shades, rounded so that it can be compared exactly.
  const auto openingsAndShades = [&](const Ref<Phase>& phase) {
    changed([&] { settings->set_ProjectPhase(phase->get_Id()); });
    const auto model = modelOf();
    double shades = 0;
    for (const auto& s : model->GetAnalyticalShadingSurfaces()) shades += s->GetPolyloop()->ComputeArea();
    // The space of the other phase stands at the same point and must not be counted.
    EXPECT_EQ(model->GetAnalyticalSpaces().size(), 1u);
    expectClosed(model);
    return std::pair(model->GetAnalyticalOpenings().size(), std::lround(shades));
  };
  // The roof measures 26 * 16 = 416, of which 20 * 10 = 200 lie over the building, leaving 216 as
  // shade. The garden wall adds 12 * 10 = 120.
  EXPECT_EQ(openingsAndShades(before), std::pair(std::size_t(1), 216L + 120));
  // The box still stands, but door, roof and garden wall are gone.
  EXPECT_EQ(openingsAndShades(last), std::pair(std::size_t(0), 0L));
}

// Whether a ceiling hangs in it.
TEST_F(Energy, SpacesReachToWhatStandsInTheirPhase) {
  const Ref<Phase> before = document->get_Phases()->get_Item(0), last = document->get_Phases()->get_Item(1);
  // The slab lies at 8 feet, below the tops of the 10 foot walls, so the height of a space shows
  // whether the slab was there for it.
  const Ref<Floor> slab = changed([&] {
    newBox(0, 0, 20, 10, level);
    for (const Ref<Element>& wall : New<FilteredElementCollector>(document)->OfClass<Wall>())
      wall->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
    for (const Ref<Phase>& phase : {before, last}) create->NewSpace(level, phase, UV(10, 5));
    return create->NewFloor(rectangle(-3, -3, 26, 16, 8), nullptr, create->NewLevel(8), false);
  });
  const auto heights = [&](const Ref<Phase>& created, const Ref<Phase>& demolished) {  // at the end of each phase
    changed([&] {
      slab->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(created->get_Id());
      // An empty id as the demolition phase means that the slab stays.
      slab->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(demolished ? demolished->get_Id() : ElementId());
    });
    std::vector<double> all;
    for (const Ref<Phase>& phase : {before, last}) {
      changed([&] { settings->set_ProjectPhase(phase->get_Id()); });
      const auto model = modelOf();
      expectClosed(model);
      // The base is 20 by 10 feet, so volume over 200 is the height. Rounding the volume first
      // makes the quotient exact: 1500 gives 7.5 and 2000 gives 10, which the comparisons with ==
      // below need.
      all.push_back(std::round(model->GetAnalyticalSpaces().at(0)->get_AnalyticalVolume()) / 200);
    }
    return all;
  };
  EXPECT_EQ(heights(before, nullptr), (std::vector{7.5, 7.5}));
  // The slab is demolished in the last phase, so at the end of that one the space reaches up to
  // 10. The next case is the reverse: the slab comes only in the last phase.
  EXPECT_EQ(heights(before, last), (std::vector{7.5, 10.0}));
  EXPECT_EQ(heights(last, nullptr), (std::vector{10.0, 7.5}));
}

TEST_F(Energy, WhatGivesShade) {
  changed([&] {
    newBox(0, 0, 20, 10, level);
    create->NewRoom(level, UV(10, 5));
    create->NewFloor(rectangle(-3, -3, 26, 16, 10), nullptr, create->NewLevel(10), false);
    newWall({30, 0, 0}, {42, 0, 0}, level);
  });
  // Shades are sorted by their normals: a mostly vertical one belongs to the flat roof, another to
  // the upright wall.
  double ofRoof = 0, ofWall = 0;
  const auto model = modelOf();
  for (const auto& s : model->GetAnalyticalShadingSurfaces()) {
    EXPECT_EQ(s->get_Type(), gbXMLSurfaceType::Shade);
    EXPECT_EQ(s->GetAnalyticalSpace(), nullptr);
    (std::abs(s->get_Normal().get_Z()) > 0.5 ? ofRoof : ofWall) += s->GetPolyloop()->ComputeArea();
  }
  // Only the overhang counts. The whole slab would give 416.
  EXPECT_NEAR(ofRoof, 216, 1e-3);
  // The wall counts with one face; both together would give 240.
  EXPECT_NEAR(ofWall, 120, 1e-3);
}

// In the middle of walls, the boundary of the hall runs to the lift shaft and back.
TEST_F(Energy, AHallAroundALiftShaftIsASpace) {
  changed([&] {
    newBox(0, 0, 40, 30, level);
    newBox(15, 12, 7, 7, level);
    // Ties the shaft to the south wall. The hall still reaches around the other side of the shaft,
    // so it remains one room with this wall standing in it.
    newWall({18, 0, 0}, {18, 12, 0}, level);
    create->NewRoom(level, UV(5, 5));
    create->NewRoom(level, UV(18, 15));
  });
  const auto model = modelOf();
  ASSERT_EQ(model->GetAnalyticalSpaces().size(), 2u);
  // The shaft takes 7 * 7 = 49 square feet, which leaves 1151 and, over 10 feet, 11510 cubic feet.
  // The connecting wall takes nothing away, since volumes are measured to wall axes. The hall is
  // expected as the first space.
  EXPECT_NEAR(model->GetAnalyticalSpaces()[0]->get_AnalyticalVolume(), (40 * 30 - 49) * 10, 1e-3);
  expectClosed(model);
}

// A bow at one end, a round wall between two rooms, and a tower that stands free in one.
TEST_F(Energy, RoundWallsCloseSpaces) {
  // The third point lies on the arc and decides to which side it bulges, and how far.
  const auto bow = [&](const XYZ& from, const XYZ& to, const XYZ& over) {
    create->NewWall(application->get_Create()->NewArc(from, to, over), wallType, level, 10, 0, false, false);
  };
  changed([&] {
    // Three straight walls leave the east side open; the first bow closes it, bulging 7 feet
    // outwards.
    newWall({0, 0, 0}, {40, 0, 0}, level), newWall({40, 20, 0}, {0, 20, 0}, level),
        newWall({0, 20, 0}, {0, 0, 0}, level);
    bow({40, 0, 0}, {40, 20, 0}, {47, 10, 0});
    bow({20, 0, 0}, {20, 20, 0}, {24, 10, 0});
    // Two half circles of radius 2 around (10, 10) make the tower, which touches no other wall.
    bow({8, 10, 0}, {12, 10, 0}, {10, 12, 0}), bow({12, 10, 0}, {8, 10, 0}, {10, 8, 0});
    // One point each to the left of the tower, inside it, and beyond the round partition.
    for (const double x : {3.0, 10.0, 35.0}) create->NewRoom(level, UV(x, 10));
  });
  const auto model = modelOf();
  EXPECT_EQ(model->GetAnalyticalSpaces().size(), 3u);
  expectClosed(model);
  for (const auto& s : model->GetAnalyticalSurfaces()) {
    const bool isInner = s->get_Type() == gbXMLSurfaceType::InteriorWall;
    // A round wall is split into flat pieces or not, but either way a surface is an interior wall
    // exactly when there is a space behind it.
    EXPECT_EQ(isInner, bool(s->GetAdjacentAnalyticalSpace())) << s->get_Name().c_str();
  }
}

TEST_F(Energy, SurfacesKeepTheirNamesWhenOthersCome) {
  const Ref<Level> upper = changed([&] { return create->NewLevel(10); });
  // Builds a house of two storeys with two rooms on each and a floor between them, starting at the
  // given x.
  const auto build = [&](double x) {
    changed([&] {
      for (const Ref<Level>& on : {level, upper}) {
        newBox(x, 0, 20, 10, on);
        newWall({x + 10, 0, on->get_Elevation()}, {x + 10, 10, on->get_Elevation()}, on);
        for (const double at : {5.0, 15.0}) create->NewRoom(on, UV(x + at, 5));
      }
      create->NewFloor(rectangle(x, 0, 20, 10, 10), nullptr, upper, false);
    });
  };
  build(0);
  const auto before = modelOf();
  const std::map<gbXMLSurfaceType, int> counts = countsOf(before);
  // Each storey has six outer pieces and one partition, as in a single divided box. The floor
  // between the storeys is split by the rooms into two surfaces.
  EXPECT_EQ(counts.at(gbXMLSurfaceType::ExteriorWall), 12);
  EXPECT_EQ(counts.at(gbXMLSurfaceType::InteriorWall), 2);
  EXPECT_EQ(counts.at(gbXMLSurfaceType::InteriorFloor), 2);
  expectClosed(before);
  // A second house 100 feet away touches nothing of the first, so the first one's surfaces must
  // keep their ids.
  build(100);
  std::set<std::string> now;
  const auto after = modelOf();
  // insert reports false for an id that is already there, so this also proves that no two surfaces
  // share one.
  for (const auto& s : after->GetAnalyticalSurfaces()) EXPECT_TRUE(now.insert(s->get_Id()).second);
  for (const auto& s : before->GetAnalyticalSurfaces()) EXPECT_TRUE(now.contains(s->get_Id())) << s->get_Id().c_str();
}

TEST_F(Energy, OpeningsAndTrueNorth) {
  changed([&] {
    newBox(0, 0, 20, 10, level);
    create->NewRoom(level, UV(10, 5));
    // Gives the door type a known size through the engine, so that the opening must measure 3 * 4
    // = 12.
    const auto type = document->native().edit(document->native().at<eng::FamilySymbol>(doorType->get_Id()));
    type->width = 3, type->height = 4;
  });
  const Ref<Wall> south = first<Wall>();
  const auto door = changed([&] { return newDoor(south, {7, 0, 0}); });
  const auto model = modelOf();
  ASSERT_EQ(model->GetAnalyticalOpenings().size(), 1u);
  const auto opening = model->GetAnalyticalOpenings()[0];
  EXPECT_NEAR(opening->GetPolyloop()->ComputeArea(), 12, 1e-6);
  EXPECT_EQ(opening->get_OriginatingElementId().get_HostElementId(), door->get_Id());
  EXPECT_EQ(opening->GetAnalyticalSurface()->get_OriginatingElementId().get_HostElementId(), south->get_Id());
  // Azimuths run clockwise from north, so a wall that looks south has 180.
  EXPECT_NEAR(opening->GetAnalyticalSurface()->get_Azimuth(), 180, 1e-6);

  changed([&] {
    // Moves the project's origin to (500, 300, 20) and turns it by 30 degrees.
    document->get_ActiveProjectLocation()->set_ProjectPosition(XYZ(), New<ProjectPosition>(500, 300, 20, M_PI / 6));
  });
  const auto turned = modelOf();
  const auto there = [&] { return turned->GetAnalyticalOpenings()[0]->GetPolyloop()->get_Centroid(); };
  // A new model still uses the project's axes, whatever the location. The door is 4 feet high and
  // starts at 0, so its centre is at height 2.
  EXPECT_LT(there().DistanceTo({7, 0, 2}), 1e-6);
  turned->TransformModel();
  const XYZ now = there();
  // The distance from the moved origin does not depend on the sense of rotation: the centre stays
  // hypot(7, 2), about 7.28 feet, away.
  EXPECT_NEAR(now.DistanceTo({500, 300, 20}), std::hypot(7, 2), 1e-6);
  // The turn must reach directions as well as points; either sense of rotation passes.
  EXPECT_NEAR(std::abs(turned->GetAnalyticalOpenings()[0]->GetAnalyticalSurface()->get_Azimuth() - 180), 30, 1e-6);
  turned->TransformModel();
  EXPECT_LT(there().DistanceTo(now), 1e-9) << "it is there already";
}

TEST_F(Energy, CurtainWallsAreWindows) {
  changed([&] {
    newBox(0, 0, 20, 10, level);
    create->NewRoom(level, UV(10, 5));
    for (const Ref<Element>& type : New<FilteredElementCollector>(document)->OfClass<WallType>())
      if (type->get_Name() == String("Shop front")) first<Wall>()->set_WallType(as<WallType>(type));
  });
  // Gives the number of openings and their total area for one combination of options.
  const auto glassOf = [&](bool simplified, bool mullions) {
    const auto options = New<EnergyAnalysisDetailModelOptions>();
    options->set_SimplifyCurtainSystems(simplified);
    options->set_ExportMullions(mullions);
    const auto model = EnergyAnalysisDetailModel::Create(document, options);
    double sum = 0;
    for (const auto& o : model->GetAnalyticalOpenings()) sum += o->GetPolyloop()->ComputeArea();
    return std::pair(model->GetAnalyticalOpenings().size(), sum);
  };
  const auto [one, whole] = glassOf(true, false);
  const auto [panels, together] = glassOf(false, false);
  const auto [panes, glass] = glassOf(false, true);
  EXPECT_EQ(one, 1u);
  // The wall is 20 by 10 feet; the tolerance leaves room for how its ends are treated.
  EXPECT_NEAR(whole, 200, 10);
  EXPECT_EQ(panels, 8u);
  // Without mullions the panels together cover just what the single window does.
  EXPECT_NEAR(together, whole, 1e-3);
  EXPECT_EQ(panes, 8u);
  // With mullions there are as many panes, but each is smaller. The two limits keep the loss
  // between 3 and 20 percent.
  EXPECT_LT(glass, 0.97 * whole);
  EXPECT_GT(glass, 0.8 * whole);
}

// Storeys of cells, some of them missing and more so higher up; walls stand between some, and others end in a room.
struct RandomHouse {
  // Seeded by the constructor, so a house that fails can be built again from its number. The order
  // of calls matters, since each draw moves the generator on.
  std::mt19937 random;
  static constexpr int kWide = 4, kDeep = 3;
  std::array<double, kWide + 1> x{};
  std::array<double, kDeep + 1> y{};
  // Cells count from 1. The ring of empty cells around them lets eachWall look at both sides of an
  // outer wall without leaving the array.
  bool has[kWide + 2][kDeep + 2]{};  // with nothing around

  // True with about the given probability: the draw is compared with that share of the generator's
  // largest value.
  bool isTrue(double share) { return double(random()) < share * std::mt19937::max(); }
  RandomHouse(int seed, double at) : random(unsigned(seed)) {
    x[0] = at;
    // The remainder is 0 to 8, so cells are 8 to 16 feet wide, and a house is at most 4 * 16 = 64
    // feet long.
    for (int i = 0; i < kWide; ++i) x[i + 1] = x[i] + 8 + random() % 9;
    for (int j = 0; j < kDeep; ++j) y[j + 1] = y[j] + 8 + random() % 9;
    // The sum is 2 only for cell (1, 1), which is always there, so the lowest storey is never
    // empty.
    for (int i = 1; i <= kWide; ++i)
      for (int j = 1; j <= kDeep; ++j) has[i][j] = i + j == 2 || isTrue(0.9);
  }
  template<class F> void eachWall(F build) {
    // A wall is a must where a cell meets emptiness, and comes with a chance of 60 percent between
    // two cells. Between two empty places there is none.
    const auto isBuilt = [&](bool a, bool b) { return a != b || (a && isTrue(0.6)); };
    for (int i = 0; i <= kWide; ++i)
      for (int j = 0; j <= kDeep; ++j) {
        // The wall between cell (i, j) and its neighbour to the east lies on x[i]; the next line
        // does the same for the neighbour to the north. Rows and columns 0 belong to the empty
        // ring and get no walls along them.
        if (j > 0 && isBuilt(has[i][j], has[i + 1][j])) build(XYZ(x[i], y[j - 1], 0), XYZ(x[i], y[j], 0));
        if (i > 0 && isBuilt(has[i][j], has[i][j + 1])) build(XYZ(x[i - 1], y[j], 0), XYZ(x[i], y[j], 0));
      }
  }
  template<class F> void eachCell(F build) {
    for (int i = 1; i <= kWide; ++i)
      for (int j = 1; j <= kDeep; ++j)
        if (has[i][j]) build(x[i - 1], y[j - 1], x[i] - x[i - 1], y[j] - y[j - 1]);
  }
  // Only takes cells away, each with a chance of 20 percent, so a cell higher up always has one
  // below it.
  void shrink() {
    for (auto& row : has)
      for (bool& cell : row) cell = cell && isTrue(0.8);
  }
};

TEST_F(Energy, RandomHousesAreClosedAndKnowTheirNeighbours) {
  std::vector<Ref<Architecture::Room>> rooms;
  changed([&] {
    std::vector<Ref<Level>> levels{level, create->NewLevel(10), create->NewLevel(20)};
    for (int i = 0; i < Vantrel::rounds(6); ++i) {
      // At 100 feet apart, houses of at most 64 feet cannot touch.
      RandomHouse house(i, 100 * i);
      for (const Ref<Level>& on : levels) {
        const XYZ up(0, 0, on->get_Elevation());
        house.eachWall([&](const XYZ& from, const XYZ& to) { newWall(from + up, to + up, on); });
        house.eachCell([&](double x, double y, double width, double depth) {
          create->NewFloor(rectangle(x, y, width, depth, up.get_Z()), nullptr, on, false);
        });
        // Must come after walls and floors of this storey are built, so that the smaller outline
        // applies to the next one.
        house.shrink();
      }
    }
    for (const Ref<Level>& on : levels) create->NewViewPlan("Rooms on " + on->get_Name(), on, ViewPlanType::FloorPlan);
    for (const Ref<Level>& on : levels)
      for (const Ref<Element>& made : create->NewRooms(on)) rooms.push_back(as<Architecture::Room>(made));
  });
  document->Export(folder, "houses", New<GBXMLExportOptions>());
  expectIdsHold(readTags(folder + "houses.xml"));
  const auto model = modelOf();
  expectClosed(model);
  EXPECT_EQ(model->GetAnalyticalSpaces().size(), rooms.size());
  // Gives an empty id where there is no room, which stands for outside in the comparisons below.
  const auto roomAt = [&](const XYZ& p) {
    for (const Ref<Architecture::Room>& r : rooms)
      if (r->IsPointInRoom(p)) return r->get_Id();
    return ElementId();
  };
  int looked = 0;
  for (const auto& s : model->GetAnalyticalSurfaces()) {
    const std::vector<XYZ> points = s->GetPolyloop()->GetPoints();
    // The point farthest from another one is a convex corner of the outline, so stepping inwards
    // between its two edges leads into the surface.
    const auto far = std::ranges::max_element(points, {}, [&](const XYZ& p) { return p.DistanceTo(points[0]); });
    const std::size_t at = std::size_t(far - points.begin()), count = points.size();
    // Adding count before subtracting 1 keeps the unsigned index from wrapping when the corner is
    // the first point.
    const XYZ back = points[(at + count - 1) % count] - *far, on = points[(at + 1) % count] - *far;
    // With shorter edges, the point chosen below could fall outside the surface or too close to
    // another wall.
    if (back.GetLength() < 4 || on.GetLength() < 4) continue;
    // Goes 1.5 feet along each edge. At a right angle that is 1.5 feet away from both, clear of
    // the 7 inches by which adjoining walls reach inwards.
    const XYZ within = *far + (back.Normalize() + on.Normalize()) * 1.5;
    const auto there = s->GetAdjacentAnalyticalSpace();
    // A step of 1.2 feet leaves the wall, whose half is 0.583 thick. The normal points out of the
    // first space, so going against it must lead into that space's room, and going along it to the
    // neighbour or outside.
    EXPECT_EQ(roomAt(within - s->get_Normal() * 1.2), s->GetAnalyticalSpace()->get_SpatialElementId());
    EXPECT_EQ(roomAt(within + s->get_Normal() * 1.2), there ? there->get_SpatialElementId() : ElementId())
        << s->get_Name().c_str();
    ++looked;
  }
  // Guards against a run that passes because nearly every surface was skipped.
  EXPECT_GT(looked, 10 * Vantrel::rounds(6));
}

}  // namespace
