// Masses divided into zones, and what is thought of their faces.
#include <filesystem>
#include "engine/families/Family.h"
#include "engine/project/ProjectInfo.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/ConceptualConstructionType.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/readTags.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

struct MassZones : TestModel {
  const Ref<EnergyDataSettings> settings = EnergyDataSettings::GetFromDocument(document);
  std::vector<Ref<Level>> levels;
  Ref<FamilyInstance> mass = newMass(30, 20, 30);

  Ref<FamilyInstance> newMass(double width, double depth, double height) {
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_Mass);
    made.edit(*eng::getOwnerFamily(made))->name = "Block";
    const Ref<Creation::FamilyItemFactory> create = Document::of(made)->get_FamilyCreate();
    create->NewExtrusion(true, profileOf({{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}}),
                         create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), height);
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
  std::vector<Ref<MassZone>> zonesOf(const Ref<Element>& of) {
    std::vector<Ref<MassZone>> all;
    for (const ElementId id : modelOf(of)->GetMassZoneIds()) all.push_back(as<MassZone>(document->get_Element(id)));
    return all;
  }
  std::vector<long> volumes() {
    std::vector<long> all;
    for (const Ref<MassZone>& z : zonesOf(mass)) all.push_back(std::lround(z->get_Volume()));
    std::ranges::sort(all);
    return all;
  }
};

TEST_F(MassZones, AreStoreysWithACoreAndFacades) {
  EXPECT_EQ(volumes(), (std::vector<long>{6000, 6000, 6000}));
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  EXPECT_EQ(volumes(),
            (std::vector<long>{750, 750, 750, 750, 750, 750, 1250, 1250, 1250, 1250, 1250, 1250, 2000, 2000, 2000}));
  const Ref<MassZone> core = [&] {
    for (const Ref<MassZone>& z : zonesOf(mass))
      if (z->get_Volume() > 1900 && z->get_LowerLevelId() == levels[1]->get_Id()) return z;
    return Ref<MassZone>();
  }();
  ASSERT_TRUE(core);
  EXPECT_EQ(core->get_UpperLevelId(), levels[2]->get_Id());
  EXPECT_EQ(core->get_CutByLowerLevel(), MassZoneLevelCutState::Cut);
  changed([&] { core->set_SpaceType(gbXMLSpaceType::Lobby); });
  changed([&] { levels[1]->set_Elevation(12); });
  EXPECT_NEAR(core->get_Volume(), 1600, 1e-6);
  EXPECT_EQ(core->get_SpaceType(), gbXMLSpaceType::Lobby);

  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElement(document, mass->get_Id(), {100, 0, 0});
  });
  const Ref<Element> copy = document->get_Element(copies[0]);
  int lobbies = 0;
  ASSERT_EQ(zonesOf(copy).size(), 15u);
  for (const Ref<MassZone>& z : zonesOf(copy)) lobbies += z->get_SpaceType() == gbXMLSpaceType::Lobby;
  EXPECT_EQ(lobbies, 1);
  changed([&] { modelOf(copy)->set_MassZoneCoreOffset(15); });
  EXPECT_EQ(zonesOf(copy).size(), 12u) << "there is no core";
  EXPECT_EQ(zonesOf(mass).size(), 15u);
  changed([&] { settings->set_MassZoneDividePerimeter(false); });
  EXPECT_EQ(zonesOf(mass).size(), 6u);
  EXPECT_EQ(zonesOf(copy).size(), 12u) << "it has its own";
}

TEST_F(MassZones, LeadFromTheirFacesToWhatLiesThere) {
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  int walls = 0, floors = 0, inner = 0;
  for (const Ref<MassZone>& zone : zonesOf(mass))
    for (const Ref<Reference>& face : zone->GetReferencesToEnergyAnalysisFaces()) {
      const Ref<Element> data = document->get_Element(zone->GetMassDataElementIdForZoneFaceReference(face));
      const bool hasNeighbour = zone->GetCoincidentReferenceFromAdjacentZone(face) != nullptr;
      if (!data) {
        EXPECT_TRUE(hasNeighbour) << "it lies within a storey";
        ++inner;
      } else if (as<MassLevelData>(data)) ++floors;
      else {
        const auto surface = as<MassSurfaceData>(data);
        walls += surface->get_CategoryIdForConceptualSurfaceType() == ElementId(BuiltInCategory::OST_MassExteriorWall);
        EXPECT_EQ(zone->GetEquivalentReferenceFromMassOrLevel(face)->get_ElementId(), mass->get_Id());
      }
    }
  EXPECT_EQ(walls, 12);
  EXPECT_EQ(floors, 4 * 5) << "from above and from below";
  EXPECT_EQ(inner, 3 * 2 * 8);
  const auto model = modelOf(mass);
  ElementId recommended;
  const Ref<Reference> roof = [&] {
    for (const Ref<Reference>& f : model->GetReferencesToAllFaces()) {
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
    thrownBy<ArgumentOutOfRangeException>([&] { surface->set_PercentageSkylights(0.96); });
    surface->set_PercentageSkylights(0.1);
  });
  EXPECT_EQ(surface->get_SurfaceDataSource(), MassSurfaceDataSource::Surface);
}

TEST_F(MassZones, GoToOtherPrograms) {
  changed([&] { settings->set_MassZoneCoreOffset(5); });
  const std::string folder = testing::TempDir() + "zones" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  document->Export(folder, "zones", New<MassGBXMLExportOptions>(modelOf(mass)->GetMassZoneIds()));
  const Tag file = readTags(folder + "/zones.xml");
  std::map<std::string, double> sums;
  std::set<std::string> ids;
  std::vector<std::string> named;
  const std::function<void(const Tag&)> check = [&](const Tag& tag) {
    for (const auto& [name, value] : tag.attributes) {
      if (name == "id") { EXPECT_TRUE(ids.insert(value).second) << value; }
      if (name.ends_with("IdRef")) named.push_back(value);
    }
    for (const Tag& part : tag.parts) check(part);
  };
  check(file);
  for (const std::string& id : named) EXPECT_TRUE(ids.contains(id)) << id;
  const auto sizeOf = [](const Tag& t) {
    const Tag& rectangle = t.one("RectangularGeometry");
    return rectangle.number("Width") * rectangle.number("Height");
  };
  for (const Tag* s : file.all("Surface")) {
    sums[s->attributes.at("surfaceType")] += sizeOf(*s);
    for (const Tag* o : s->all("Opening")) sums["glass"] += sizeOf(*o);
  }
  EXPECT_EQ(file.all("Space").size(), 15u);
  EXPECT_NEAR(sums["ExteriorWall"], 3000, 0.01);
  EXPECT_NEAR(sums["glass"], 1200, 0.01);
  EXPECT_NEAR(sums["InteriorFloor"], 1200, 0.01);
  EXPECT_NEAR(sums["InteriorWall"], 2648.5, 0.1);
  for (const std::vector<ElementId>& none : {std::vector<ElementId>(), std::vector{mass->get_Id()}})
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                document->Export(folder, "none", New<MassGBXMLExportOptions>(none));
              }).get_Message(),
              "Failed to export gbxml files due to internal errors.");
  EXPECT_FALSE(std::filesystem::exists(folder + "/none.xml"));
  EXPECT_EQ(int(gbXMLSpaceType::Plenum), 104);
  EXPECT_EQ(int(gbXMLSpaceType::NoOfSpaceTypes), 125);
  EXPECT_EQ(int(MassZoneMaterialType::MaterialBySurfaceType), -2);
  std::filesystem::remove_all(folder);
}

}  // namespace
