// Masses divided into zones, and what is thought of their faces.
#include <filesystem>
#include <random>
#include "engine/energy/EnergyModel.h"
#include "engine/families/Family.h"
#include "engine/masses/MassEnergyModel.h"
#include "engine/masses/MassLevelData.h"
#include "engine/project/ProjectInfo.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/ConceptualConstructionType.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/readTags.h"
#include "interface/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// Divides a box of 30 by 20 by 30 ft into zones and checks the energy model that belongs to it:
// the zones, the surfaces with their categories and glazing, and the gbXML written from them.
// SetUp switches the analytical model on and puts floors at 0, 10 and 20. After that a test
// changes the project's settings, a level or the mass, and the model follows. The helpers modelOf,
// zonesOf and volumes start from the mass on each call, so they give the zones as they are after
// the last change.
struct MassZones : TestModel {
  // The settings of the whole project. A mass model goes by them until it is given values of its
  // own.
  const Ref<EnergyDataSettings> settings = EnergyDataSettings::GetFromDocument(document);
  std::vector<Ref<Level>> levels;
  // Has to stand above mass: members are set up in this order, and newMass already counts this up
  // while it makes the first one.
  int drawn = 0;
  // Made before SetUp runs, so it has no floors at first. Its volume is 30 * 20 * 30 = 18000 cubic
  // feet.
  Ref<FamilyInstance> mass = newMass(30, 20, 30);

  Ref<FamilyInstance> newMass(double width, double depth, double height) {
    return newMass(profileOf({{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}}), height);
  }
  Ref<FamilyInstance> newMass(const Ref<CurveArrArray>& profile, double height) {
    return newMass([&](const Ref<Creation::FamilyItemFactory>& create) {
      create->NewExtrusion(true, profile, create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), height);
    });
  }
  // The other two end up here: they turn sizes or a profile into a drawing, and this one makes a
  // family of it, loads it and places it at the origin.
  Ref<FamilyInstance> newMass(Vantrel::FunctionRef<void(const Ref<Creation::FamilyItemFactory>&)> draw) {
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_Mass);
    // The count gives each family a name of its own, so one project can load several.
    made.edit(*eng::getOwnerFamily(made))->name = "Block " + std::to_string(++drawn);
    draw(Document::of(made)->get_FamilyCreate());
    t.commit();
    return changed([&] {
      const Ref<Family> family = Document::of(made)->LoadFamily(document);
      return document->get_Create()->NewFamilyInstance(XYZ(), as<FamilySymbol>(*family->get_Symbols()->begin()), level,
                                                       Structure::StructuralType::NonStructural);
    });
  }
  void SetUp() override {
    changed([&] {
      settings->SetCreateAnalyticalModel(true);
      // Without an offset there is no core, and each storey is a single zone. Tests that want a
      // core set their own offset.
      settings->set_MassZoneCoreOffset(0);
      levels = {level, document->get_Create()->NewLevel(10), document->get_Create()->NewLevel(20)};
      for (const Ref<Level>& on : levels)
        MassInstanceUtils::AddMassLevelDataToMassInstance(document, mass->get_Id(), on->get_Id());
    });
  }
  Ref<MassEnergyAnalyticalModel> modelOf(const Ref<Element>& of) {
    return as<MassEnergyAnalyticalModel>(document->get_Element(
        MassEnergyAnalyticalModel::GetMassEnergyAnalyticalModelIdForMassInstance(document, of->get_Id())));
  }
  // Collects the zones in the order in which the model lists their ids. Tests that pick one by its
  // index rely on that order.
  std::vector<Ref<MassZone>> zonesOf(const Ref<Element>& of) {
    std::vector<Ref<MassZone>> all;
    for (const ElementId id : modelOf(of)->GetMassZoneIds()) all.push_back(as<MassZone>(document->get_Element(id)));
    return all;
  }
  // Rounded and sorted, so that lists can be compared whatever order the zones come in.
  std::vector<long> volumes() {
    std::vector<long> all;
    for (const Ref<MassZone>& z : zonesOf(mass)) all.push_back(std::lround(z->get_Volume()));
    std::ranges::sort(all);
    return all;
  }
};

TEST_F(MassZones, AreStoreysWithACoreAndFacades) {
  // Each storey is 30 * 20 * 10.
  EXPECT_EQ(volumes(), (std::vector<long>{6000, 6000, 6000}));
  // Each storey now has a core of 20 by 10, which is 2000 cubic feet, and a zone along each side,
  // cut off aslant at the corners. The long ones have (30 + 20) / 2 * 5 * 10 = 1250, the short
  // ones (20 + 10) / 2 * 5 * 10 = 750.
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  EXPECT_EQ(volumes(),
            (std::vector<long>{750, 750, 750, 750, 750, 750, 1250, 1250, 1250, 1250, 1250, 1250, 2000, 2000, 2000}));
  // The core of the middle storey: the volume tells it from the facades, which have 1250 at most,
  // and the lower level from the other cores.
  const Ref<MassZone> core = [&] {
    for (const Ref<MassZone>& z : zonesOf(mass))
      if (z->get_Volume() > 1900 && z->get_LowerLevelId() == levels[1]->get_Id()) return z;
    return Ref<MassZone>();
  }();
  ASSERT_TRUE(core);
  EXPECT_EQ(core->get_UpperLevelId(), levels[2]->get_Id());
  EXPECT_EQ(core->get_CutByLowerLevel(), MassZoneLevelCutState::Cut);
  changed([&] { core->set_SpaceType(gbXMLSpaceType::Lobby); });
  // The storey shrinks from 10 to 8 ft, so the core has 20 * 10 * 8 = 1600. It is still the same
  // element and keeps the space type that was set on it.
  changed([&] { levels[1]->set_Elevation(12); });
  EXPECT_NEAR(core->get_Volume(), 1600, 1e-6);
  EXPECT_EQ(core->get_SpaceType(), gbXMLSpaceType::Lobby);

  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElement(document, mass->get_Id(), {100, 0, 0});
  });
  const Ref<Element> copy = document->get_Element(copies[0]);
  int lobbies = 0;
  // Three storeys of five zones: the copy has its floors too, and the one lobby.
  ASSERT_EQ(zonesOf(copy).size(), 15u);
  for (const Ref<MassZone>& z : zonesOf(copy)) lobbies += z->get_SpaceType() == gbXMLSpaceType::Lobby;
  EXPECT_EQ(lobbies, 1);
  // The mass is 20 ft deep, so 15 ft from both sides leave nothing in the middle. The four facades
  // remain on each of three storeys.
  changed([&] { modelOf(copy)->set_MassZoneCoreOffset(15); });
  EXPECT_EQ(zonesOf(copy).size(), 12u) << "there is no core";
  EXPECT_EQ(zonesOf(mass).size(), 15u);
  // The four facades of a storey become one ring. With the core that makes two zones on each of
  // three storeys. The copy got its own offset above and no longer listens to the project.
  changed([&] { settings->set_MassZoneDividePerimeter(false); });
  EXPECT_EQ(zonesOf(mass).size(), 6u);
  EXPECT_EQ(zonesOf(copy).size(), 12u) << "it has its own";
}

TEST_F(MassZones, LeadFromTheirFacesToWhatLiesThere) {
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  // Each face of each zone is counted from the zone's side, so a face between two zones is met
  // twice.
  int walls = 0, floors = 0, inner = 0;
  for (const Ref<MassZone>& zone : zonesOf(mass))
    for (const Ref<Reference>& face : zone->GetReferencesToEnergyAnalysisFaces()) {
      // The id leads to a floor, to a surface of the mass, or to no element at all. The last is so
      // for the walls between zones of one storey.
      const Ref<Element> data = document->get_Element(zone->GetMassDataElementIdForZoneFaceReference(face));
      const bool hasNeighbour = zone->GetCoincidentReferenceFromAdjacentZone(face) != nullptr;
      if (!data) {
        EXPECT_TRUE(hasNeighbour) << "it lies within a storey";
        ++inner;
      } else if (as<MassLevelData>(data)) ++floors;
      else {
        const auto surface = as<MassSurfaceData>(data);
        walls += surface->get_CategoryIdForConceptualSurfaceType() == ElementId(BuiltInCategory::OST_MassExteriorWall);
        // A face on the skin leads back to the mass itself, not to the zone that was asked.
        EXPECT_EQ(zone->GetEquivalentReferenceFromMassOrLevel(face)->get_ElementId(), mass->get_Id());
      }
    }
  // One facade zone on each of four sides, on three storeys.
  EXPECT_EQ(walls, 12);
  // The floors at 10 and 20 are each seen from two sides, by five zones a side. The faces on the
  // ground and under the roof are no floors here: they belong to surfaces of the mass.
  EXPECT_EQ(floors, 4 * 5) << "from above and from below";
  // A storey has four walls around its core and four across its corners. Each of the eight is seen
  // from both of its sides, on three storeys.
  EXPECT_EQ(inner, 3 * 2 * 8);
  const auto model = modelOf(mass);
  ElementId recommended;
  const Ref<Reference> roof = [&] {
    for (const Ref<Reference>& f : model->GetReferencesToAllFaces()) {
      // Wanted here for its second result, the category recommended for the face. The list it
      // returns is not used.
      model->GetValidSurfaceCategoryIdsForReference(f, recommended);
      if (recommended == ElementId(BuiltInCategory::OST_MassRoof)) return f;
    }
    return Ref<Reference>();
  }();
  ASSERT_TRUE(roof);
  const auto surface = as<MassSurfaceData>(document->get_Element(model->GetMassSurfaceDataIdForReference(roof)));
  EXPECT_NEAR(surface->get_Area(), 600, 1e-6);
  EXPECT_EQ(surface->get_PercentageGlazing(), 0.4);
  changed([&] {
    // The value is refused with an exception that thrownBy catches, so the change goes on and the
    // next value is taken.
    thrownBy<ArgumentOutOfRangeException>([&] { surface->set_PercentageSkylights(0.96); });
    surface->set_PercentageSkylights(0.1);
  });
  // A value set on the surface itself makes the surface the source of its data, in place of the
  // model.
  EXPECT_EQ(surface->get_SurfaceDataSource(), MassSurfaceDataSource::Surface);
}

TEST_F(MassZones, KnowTheFacadeOfARoundTower) {
  const auto profile = New<CurveArrArray>();
  const auto circle = New<CurveArray>();
  // Two half circles of radius 20, each drawn from one end through a third point. The side turns
  // them about, so that together they close.
  for (const double side : {1.0, -1.0})
    circle->Append(Creation::Application().NewArc(XYZ(side * 20, 0, 0), XYZ(-side * 20, 0, 0), XYZ(0, side * 20, 0)));
  profile->Append(circle);
  const Ref<FamilyInstance> tower = newMass(profile, 30);
  changed([&] {
    for (const Ref<Level>& on : levels)
      MassInstanceUtils::AddMassLevelDataToMassInstance(document, tower->get_Id(), on->get_Id());
  });
  const auto zones = zonesOf(tower);
  // The offset is still 0 from SetUp, so there is one zone to a storey and no wall within it. That
  // is why each face below must lead to some element.
  EXPECT_EQ(zones.size(), 3u);
  for (const Ref<MassZone>& zone : zones) {
    int walls = 0;
    for (const Ref<Reference>& face : zone->GetReferencesToEnergyAnalysisFaces()) {
      const Ref<Element> data = document->get_Element(zone->GetMassDataElementIdForZoneFaceReference(face));
      EXPECT_TRUE(data);
      // Floors between storeys are passed over. What is left lies on the skin of the tower.
      if (!as<MassSurfaceData>(data)) continue;
      EXPECT_EQ(zone->GetEquivalentReferenceFromMassOrLevel(face)->get_ElementId(), tower->get_Id());
      walls += as<MassSurfaceData>(data)->get_CategoryIdForConceptualSurfaceType() ==
               ElementId(BuiltInCategory::OST_MassExteriorWall);
    }
    EXPECT_EQ(walls, 2) << "one for each half of the circle";
  }
}

TEST_F(MassZones, KnowTheGroundAndTheNextMass) {
  using enum BuiltInCategory;
  // Reads the surfaces from the engine's model, looked up anew on each call, and counts those of
  // one category.
  const auto count = [&](BuiltInCategory part) {
    const std::vector<const eng::MassSurfaceData*> all =
        document->native().at<eng::MassEnergyAnalyticalModel>(modelOf(mass)->get_Id()).getSurfaces();
    return std::ranges::count(all, ElementId(part), &eng::MassSurfaceData::subcategoryId);
  };
  // A side of the mass is one surface over its full height, whatever the number of storeys.
  EXPECT_EQ(count(OST_MassExteriorWall), 4);
  // The walls reach from 0 to 30. With the ground at 20 most of each lies below it and the whole
  // wall counts as underground. With the ground at 12 less than half does, and they are exterior
  // walls again.
  changed([&] { settings->set_GroundPlane(levels[2]->get_Id()); });
  EXPECT_EQ(count(OST_MassExteriorWallUnderground), 4);
  changed([&] { levels[2]->set_Elevation(12); });
  EXPECT_EQ(count(OST_MassExteriorWall), 4);

  // The second mass is set down at x = 20 and overlaps the first by 10 ft. The first cuts it, so
  // it begins at x = 30, where the two then share a face.
  const auto next = changed([&] {
    const auto made = document->get_Create()->NewFamilyInstance(XYZ(20, 0, 0), mass->get_Symbol(), level,
                                                                Structure::StructuralType::NonStructural);
    // One floor, and with no offset one zone, which is why index 0 is enough for it further down.
    MassInstanceUtils::AddMassLevelDataToMassInstance(document, made->get_Id(), level->get_Id());
    SolidSolidCutUtils::AddCutBetweenSolids(document, made, mass);
    return made;
  });
  EXPECT_EQ(count(OST_MassInteriorWall), 1) << "the other one ends there";
  EXPECT_EQ(modelOf(mass)->GetJoinedMassEnergyAnalyticalModelElementIds(), std::vector{modelOf(next)->get_Id()});
  // Of the faces of that zone, the one at x = 30 has a zone of the other mass behind it.
  int across = 0;
  for (const Ref<Reference>& face : zonesOf(next)[0]->GetReferencesToEnergyAnalysisFaces())
    across += zonesOf(next)[0]->GetCoincidentReferenceFromAdjacentZone(face) != nullptr;
  EXPECT_EQ(across, 1);
  // Finds the shared face on either mass by its category. It gives null where there is none.
  const auto cutFaceOf = [&](const Ref<Element>& of) {
    for (const eng::MassSurfaceData* s :
         document->native().at<eng::MassEnergyAnalyticalModel>(modelOf(of)->get_Id()).getSurfaces())
      if (s->subcategoryId == OST_MassInteriorWall) return wrap<MassSurfaceData>(s);
    return Ref<MassSurfaceData>();
  };
  changed([&] { cutFaceOf(next)->set_PercentageGlazing(0.25); });
  // Both are copied in one go, so the copies cut each other as well and have a shared face to
  // carry the glazing.
  const auto copies = changed([&] {
    const std::vector both{mass->get_Id(), next->get_Id()};
    return ElementTransformUtils::CopyElements(document, both, {0, 100, 0});
  });
  // The copies may hold more than the two masses, so each is cast before it is asked. The glazing
  // was set on one side of the cut, so one copy has it.
  const auto isKept = [&](ElementId id) {
    const auto copied = as<FamilyInstance>(document->get_Element(id));
    return copied && cutFaceOf(copied)->get_PercentageGlazing() == 0.25;
  };
  EXPECT_EQ(std::ranges::count_if(copies, isKept), 1) << "what was said of it comes along";
  // Without its neighbour the side at x = 30 is an exterior wall again.
  changed([&] { document->Delete(next); });
  EXPECT_EQ(count(OST_MassExteriorWall), 4);

  // Gives each storey inner walls. They have no data of their own, but the model can still
  // recommend a category for them, and it is among those that it allows.
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  const auto zone = zonesOf(mass)[0];
  for (const Ref<Reference>& face : zone->GetReferencesToEnergyAnalysisFaces())
    if (zone->GetMassDataElementIdForZoneFaceReference(face) == ElementId()) {
      ElementId recommended;
      const auto valid = modelOf(mass)->GetValidSurfaceCategoryIdsForReference(face, recommended);
      EXPECT_EQ(recommended, ElementId(OST_MassInteriorWall));
      EXPECT_NE(std::ranges::find(valid, recommended), valid.end());
    }
}

TEST_F(MassZones, TellTablesWhatTheyAre) {
  using enum BuiltInParameter;
  // A surface lacks the parameters that do not go with its category, so those are skipped. An area
  // is thus summed over the surfaces of one kind.
  const auto sumOf = [&](BuiltInParameter id) {
    double sum = 0;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<MassSurfaceData>())
      if (const auto parameter = e->get_Parameter(id)) sum += parameter->AsDouble();
    return sum;
  };
  // The outline of 100 ft times a height of 30 gives 3000. The glazing of 0.4 makes 1200 of that
  // windows, and the roof has 30 * 20 = 600.
  EXPECT_NEAR(sumOf(MASS_DATA_MASS_EXTERIOR_WALL_AREA), 3000, 1e-6);
  EXPECT_NEAR(sumOf(MASS_DATA_MASS_WINDOW_AREA), 1200, 1e-6);
  EXPECT_NEAR(sumOf(MASS_DATA_MASS_ROOF_AREA), 600, 1e-6);
  const auto roof = [&] {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<MassSurfaceData>())
      if (as<MassSurfaceData>(e)->get_CategoryIdForConceptualSurfaceType() == ElementId(BuiltInCategory::OST_MassRoof))
        return e;
    return Ref<Element>();
  }();
  changed([&] {
    // The parameter takes only categories that suit the face and says so by its result. A refused
    // one leaves the roof as it was.
    EXPECT_FALSE(roof->get_Parameter(MASS_DATA_SUBCATEGORY)->Set(BuiltInCategory::OST_MassSlab));
    EXPECT_TRUE(roof->get_Parameter(MASS_DATA_SUBCATEGORY)->Set(BuiltInCategory::OST_MassOpening));
  });
  // Moving the ground has the surfaces classed anew, and the category chosen by hand outlives
  // that.
  changed([&] { settings->set_GroundPlane(levels[1]->get_Id()); });
  EXPECT_NEAR(sumOf(MASS_DATA_MASS_OPENING_AREA), 600, 1e-6) << "a court without a roof";
  EXPECT_NEAR(sumOf(MASS_DATA_MASS_ROOF_AREA), 0, 1e-6);
  const auto zone = zonesOf(mass)[0];
  EXPECT_NEAR(zone->get_Parameter(MASS_ZONE_VOLUME)->AsDouble(), 6000, 1e-6);
  const auto model = modelOf(mass);
  // Taken before the changes, and it still tells the current value after each of them.
  const auto follows = model->get_Parameter(ENERGY_ANALYSIS_MASSZONE_USEENERGYDATASETTINGS);
  // A value given to the model itself ends its following the project. Set back to 1, it reads the
  // project's offset of 0 again and not the 7.
  changed([&] { model->set_MassZoneCoreOffset(7); });
  EXPECT_EQ(follows->AsInteger(), 0);
  changed([&] { follows->Set(1); });
  EXPECT_EQ(model->get_MassZoneCoreOffset(), 0) << "as the project has it";
}

TEST_F(MassZones, GoToOtherPrograms) {
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  const std::string folder = testing::TempDir() + "zones" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  // The name gets its ending from the export: the file read next is zones.xml in that folder.
  document->Export(folder, "zones", New<MassGBXMLExportOptions>(modelOf(mass)->GetMassZoneIds()));
  const Tag file = readTags(folder + "/zones.xml");
  std::map<std::string, double> sums;
  expectIdsHold(file);
  const auto sizeOf = [](const Tag& t) {
    const Tag& rectangle = t.one("RectangularGeometry");
    return rectangle.number("Width") * rectangle.number("Height");
  };
  // Openings lie within their surface and are summed apart. The walls keep their full area and the
  // glass is not taken off.
  for (const Tag* s : file.all("Surface")) {
    sums[s->attributes.at("surfaceType")] += sizeOf(*s);
    for (const Tag* o : s->all("Opening")) sums["glass"] += sizeOf(*o);
  }
  EXPECT_EQ(file.all("Space").size(), 15u);
  EXPECT_NEAR(sums["ExteriorWall"], 3000, 0.01);
  EXPECT_NEAR(sums["glass"], 1200, 0.01);
  // Two floors between storeys of 600 each. A surface between two spaces is written once, not once
  // for each space.
  EXPECT_NEAR(sums["InteriorFloor"], 1200, 0.01);
  // The core's walls have 2 * (20 + 10) * 10 = 600 on a storey. The four across the corners are 5
  // * sqrt(2) ft long and 10 high, about 283 together. Three storeys make 2648.5.
  EXPECT_NEAR(sums["InteriorWall"], 2648.5, 0.1);
  const auto refusal = [&](const char* name, const std::vector<ElementId>& zones) {
    const auto options = New<MassGBXMLExportOptions>(zones);
    return thrownBy<InvalidOperationException>([&] { document->Export(folder, name, options); }).get_Message();
  };
  // A folder that has the name of the file stands in the way, so the file cannot be written.
  std::filesystem::create_directory(folder + "/taken.xml");
  const std::string internal = "Failed to export gbxml files due to internal errors.";
  EXPECT_EQ(refusal("taken", modelOf(mass)->GetMassZoneIds()), internal);
  // An empty list and an id that belongs to no zone fail with the same message, and neither leaves
  // a file behind.
  EXPECT_EQ(refusal("none", {}), internal);
  EXPECT_EQ(refusal("none", {mass->get_Id()}), internal);
  EXPECT_FALSE(std::filesystem::exists(folder + "/none.xml"));
  EXPECT_EQ(int(gbXMLSpaceType::Plenum), 104);
  EXPECT_EQ(int(gbXMLSpaceType::NoOfSpaceTypes), 125);
  EXPECT_EQ(int(MassZoneMaterialType::MaterialBySurfaceType), -2);
  std::filesystem::remove_all(folder);
}

// Each surface that no other zone has as well lies on the mass, and each zone is closed.
TEST_F(MassZones, OfLeaningAndTwistedMassesHaveTheSkinOfTheMass) {
  // The towers below are to stand alone, so the box goes. Without glazing there are no openings to
  // reckon with.
  changed([&] {
    document->Delete(mass);
    settings->set_MassZoneCoreOffset(8);
    settings->set_PercentageGlazing(0);
  });
  const std::string folder = testing::TempDir() + "leaning" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  // A fixed seed, so each run draws the same masses and a failure can be repeated.
  std::mt19937 random(1);
  const auto upTo = [&](double most) { return most * double(random()) / std::mt19937::max(); };
  for (int i = 0; i < Vantrel::rounds(6); ++i) {
    // The values are drawn in the order they are written, and the turn takes a number in odd
    // rounds only. Another order would give other masses. The size above is 0.6 to 1.2 of that
    // below, so some widen upward.
    const double width = 30 + upTo(40), size = 0.6 + upTo(0.6), turn = i % 2 ? upTo(0.3) : 0, lean = upTo(10);
    const int corners = 3 + i % 4;
    SCOPED_TRACE("mass " + std::to_string(i) + ": " + std::to_string(corners) + " corners, " + std::to_string(width) +
                 " wide, " + std::to_string(size) + " of that above, turned by " + std::to_string(turn));
    // A regular polygon with its middle at x and its first corner at the angle by. The width is
    // handed in as the radius.
    const auto around = [&](double radius, double by, double x, double z) {
      std::vector<XYZ> points;
      for (int k = 0; k < corners; ++k) {
        const double angle = by + 2 * M_PI * k / corners;
        points.push_back({x + radius * std::cos(angle), radius * std::sin(angle), z});
      }
      return loopOf(points);
    };
    const Ref<FamilyInstance> tower = newMass([&](const Ref<Creation::FamilyItemFactory>& create) {
      // The upper outline is smaller or larger, shifted along x and, in odd rounds, turned. A turn
      // twists the sides, so they are no longer plane.
      create->NewBlend(true, around(width * size, turn, lean, 30), around(width, 0, 0, 0), nullptr);
    });
    changed([&] {
      for (const Ref<Level>& on : levels)
        MassInstanceUtils::AddMassLevelDataToMassInstance(document, tower->get_Id(), on->get_Id());
    });
    double volume = 0;
    // The zones must fill the body without gaps or overlaps, to one part in a thousand.
    for (const Ref<MassZone>& z : zonesOf(tower)) volume += z->get_Volume();
    const eng::geo::SolidPtr body = eng::bodyOf(*eng::cast<eng::FamilyInstance>(&tower->native()));
    EXPECT_NEAR(volume, body->mass().volume, 1e-3 * volume);
    document->Export(folder, "zones", New<MassGBXMLExportOptions>(modelOf(tower)->GetMassZoneIds()));
    const Tag file = readTags(folder + "/zones.xml");
    double skin = 0;
    std::map<std::string, eng::geo::Vec> sums;
    for (const Tag* s : file.all("Surface")) {
      std::vector<eng::geo::Vec> points;
      for (const Tag* p : s->one("PlanarGeometry").all("CartesianPoint"))
        points.push_back({std::stod(p->parts[0].text), std::stod(p->parts[1].text), std::stod(p->parts[2].text)});
      // A vector square to the polygon whose length is its area, so areas can be added together
      // with their directions.
      const eng::geo::Vec spread = eng::geo::areaVector(points);
      const auto spaces = s->all("AdjacentSpaceId");
      // A surface with a single space beside it is on the outside, and those together should be
      // the skin of the body. One percent is allowed, since twisted sides are written as plane
      // polygons.
      if (spaces.size() == 1) skin += length(spread);
      // The second space sees the surface from behind, hence the minus. Around a closed space
      // these vectors cancel out, as opposite sides of a cube do, and a missing or reversed
      // surface would leave a remainder.
      for (std::size_t k = 0; k < spaces.size(); ++k)
        sums[spaces[k]->attributes.at("spaceIdRef")] += spread * (k ? -1 : 1);
    }
    EXPECT_NEAR(skin, body->totalArea(), 0.01 * skin);
    for (const auto& [space, sum] : sums) EXPECT_LT(length(sum), 1) << space;
    // The next tower is placed at the origin as well, so this one has to go first.
    changed([&] { document->Delete(tower); });
  }
  std::filesystem::remove_all(folder);
}

TEST_F(MassZones, ShowWhereSomebodyWantsToSeeThem) {
  using enum MassDisplayTemporaryOverrideType;
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  const Ref<View> view = first<View>();
  const auto surface = first<MassSurfaceData>();
  // Asks the view three times over and looks the zones up on each call. The tuple makes one
  // comparison of it.
  const auto shown = [&] {  // the mass, its zones, its surfaces
    const auto shows = [&](const Ref<Element>& e) { return call([&] { return engine(view).shows(e->native()); }); };
    return std::tuple(shows(mass), shows(zonesOf(mass)[0]), shows(surface));
  };
  EXPECT_EQ(shown(), std::tuple(true, false, false));
  // An override shows its own kind and hides the mass, whatever the view's settings are. It is set
  // on the document, outside a change.
  document->set_MassDisplayTemporaryOverride(ShowMassSurfaceTypes);
  EXPECT_EQ(shown(), std::tuple(false, false, true));
  document->set_MassDisplayTemporaryOverride(ShowMassZonesAndShades);
  EXPECT_EQ(shown(), std::tuple(false, true, false));
  // From here on the categories of the view decide. Zones are off there to begin with, and
  // switching them on does not hide the mass.
  document->set_MassDisplayTemporaryOverride(ShowMassByViewSettings);
  const auto zones = document->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_MassZone);
  EXPECT_FALSE(zones->get_Visible(view));
  changed([&] { zones->set_Visible(view, true); });
  EXPECT_EQ(shown(), std::tuple(true, true, false));
  changed([&] { zones->set_Visible(view, false); });
  EXPECT_EQ(shown(), std::tuple(true, false, false));
}

TEST_F(MassZones, ComeBackFromFilesAndAreUndone) {
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  // A value that a zone does not have by itself, to tell after the undo and the file whether it is
  // the same zone.
  changed([&] { zonesOf(mass)[3]->set_ConditionType(gbXMLConditionType::Unconditioned); });
  const ElementId marked = zonesOf(mass)[3]->get_Id();
  const std::vector<long> before = volumes();
  // This level already has its floor, so adding it once more must not divide the mass any further.
  changed([&] { MassInstanceUtils::AddMassLevelDataToMassInstance(document, mass->get_Id(), levels[0]->get_Id()); });
  // Without the level at 10 two storeys are left, from 0 to 20 and from 20 to 30, with five zones
  // each. Together they still fill the 18000 cubic feet.
  changed([&] { document->Delete(levels[1]->get_Id()); });
  EXPECT_EQ(zonesOf(mass).size(), 10u);
  double sum = 0;
  for (const Ref<MassZone>& z : zonesOf(mass)) sum += z->get_Volume();
  EXPECT_NEAR(sum, 18000, 1e-6);
  // Takes back the deletion. The zones return with their ids, so the marked one is found under the
  // id noted before.
  document->native().undo();
  EXPECT_EQ(volumes(), before);
  EXPECT_TRUE(document->get_Element(marked));
  const std::string path = testing::TempDir() + "zones" + std::to_string(getpid()) + ".tarsil";
  const ElementId id = mass->get_Id();
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  // Closing ends the old document, so the mass is fetched from the new one by its id, and volumes
  // goes on from there. The settings and levels of the fixture still belong to the closed one and
  // are not used after this.
  mass = as<FamilyInstance>(document->get_Element(id));
  EXPECT_EQ(volumes(), before);
  EXPECT_EQ(as<MassZone>(document->get_Element(marked))->get_ConditionType(), gbXMLConditionType::Unconditioned);
  std::filesystem::remove(path);
}

}  // namespace
