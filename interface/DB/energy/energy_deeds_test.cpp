// What can be done to what is said of a project's energy, and to the zones of its masses.
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/energy/ConceptualConstructionType.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

// Looks for a type whose family is named "Block"; when the lookup throws because there is none,
// draws that family in a document of its own, loads it and returns its first type.
static Ref<FamilySymbol> blockType(Doer& d) {
  try {
    return d.one<FamilySymbol>([](const Ref<FamilySymbol>& s) { return s->get_Family()->get_Name() == "Block"; });
  } catch (const Exceptions::InvalidOperationException&) {  // it is not loaded yet
    const auto drawn = d.newFamilyOf(BuiltInCategory::OST_Mass);
    Transaction t(drawn, "Draw");
    t.Start();
    const auto create = drawn->get_FamilyCreate();
    create->NewExtrusion(true, profileOf({{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}}),
                         create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 30);
    // The lookup above compares this name. Without it, later calls would miss the loaded family
    // and draw another.
    drawn->get_OwnerFamily()->set_Name("Block");
    t.Commit();
    const Ref<Family> family = drawn->LoadFamily(d.document);
    // Closed only after loading, which reads from it. The type returned below comes from the
    // family as loaded into d.document.
    d.host.closeDocument(drawn->native());
    return as<FamilySymbol>(*family->get_Symbols()->begin());
  }
}
static Ref<EnergyDataSettings> settingsOf(Doer& d) { return EnergyDataSettings::GetFromDocument(d.document); }

static void addEnergy(Doer& d) {
  const XYZ at = d.plot();
  const auto settings = settingsOf(d);
  settings->SetCreateAnalyticalModel(true);
  settings->set_MassZoneCoreOffset(5);
  const auto mass = d.create()->NewFamilyInstance(at, blockType(d), Structure::StructuralType::NonStructural);
  // Two separate picks, which nothing here keeps apart: the same level may come twice and is then
  // added twice. The braces make the left pick run first.
  for (const ElementId level : {d.one<Level>()->get_Id(), d.one<Level>()->get_Id()})
    MassInstanceUtils::AddMassLevelDataToMassInstance(d.document, mass->get_Id(), level);
}

// Builds one row: SAYS(GroundPlane, x) is named "EnergyDataSettings.GroundPlane" and calls
// set_GroundPlane(x). The arguments are pasted into the lambda, so they are worked out anew at
// each run and must call the doer d.
#define SAYS(Property, ...)                                                                      \
  {                                                                                              \
    "EnergyDataSettings." #Property, [](Doer& d) { settingsOf(d)->set_##Property(__VA_ARGS__); } \
  }
static const Deed toEnergy[] = {
    SAYS(PercentageGlazing, d.number(0, 0.9)),
    SAYS(MassZoneCoreOffset, d.number(0, 12)),
    SAYS(MassZoneDividePerimeter, d.perhaps()),
    SAYS(GroundPlane, d.one<Level>()->get_Id()),
    SAYS(BuildingType, gbXMLBuildingType(d.pick(20))),
    {"SetCreateAnalyticalModel", [](Doer& d) { settingsOf(d)->SetCreateAnalyticalModel(d.perhaps()); }},
    {"ConceptualSurfaceType.DefaultConstructionTypeId",
     [](Doer& d) {
       const auto part = ConceptualSurfaceType::GetByMassSubCategoryId(d.document,
                                                                       BuiltInCategory::OST_MassExteriorWall);
       const std::vector<ElementId> all = part->GetConstructionTypeIds();
       // The index is drawn from the part's own list, so the new default is one it offers. This
       // needs at least one type: an empty list has no valid index.
       part->set_DefaultConstructionTypeId(all[std::size_t(d.pick(int(all.size())))]);
     }},
    {"AddMassLevelDataToMassInstance",
     [](Doer& d) {
       // Reaches the mass through an analytical model, so only a mass that has one gets a further
       // level.
       const auto model = d.one<MassEnergyAnalyticalModel>();
       MassInstanceUtils::AddMassLevelDataToMassInstance(d.document, model->get_MassId(), d.one<Level>()->get_Id());
     }},
    SETS(MassEnergyAnalyticalModel, MassZoneCoreOffset, d.number(0, 12)),
    SETS(MassZone, SpaceType, gbXMLSpaceType(d.pick(99))),
    SETS(MassZone, ConditionType, d.oneOf({gbXMLConditionType::Heated, gbXMLConditionType::Unconditioned})),
    SETS(MassSurfaceData, PercentageGlazing, d.number(0, 0.9)),
    SETS(MassSurfaceData, IsGlazingShaded, d.perhaps()),
    {"MASS_DATA_SUBCATEGORY",
     [](Doer& d) {
       const auto subcategory = d.one<MassSurfaceData>()->get_Parameter(BuiltInParameter::MASS_DATA_SUBCATEGORY);
       // The parameter takes an element id, so the built-in category is wrapped in one.
       subcategory->Set(ElementId(BuiltInCategory::OST_MassOpening));
     }},
};
// Must stay below the table and addEnergy, whose names it uses.
static const Subject energy("Energy", addEnergy, toEnergy);
