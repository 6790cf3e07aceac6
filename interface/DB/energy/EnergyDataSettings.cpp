/*
 * Carries a project's energy settings between callers and the engine's settings element; no values
 * are kept on this side. Reads go through get with a field or getter of that element. Writes go
 * through setChecked, which asks the engine first and opens the element in its document only for
 * an accepted value. Macros generate the accessor pairs, which ties together a setting's name, its
 * field and the argument name that a refusal reports. The static checks work without a settings
 * element, while the member checks ask the one this object holds.
 */
#include "interface/DB/energy/EnergyDataSettings.h"
#include "engine/datums/Level.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/rooms/ConstructionSet.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Analysis {

using Settings = eng::EnergyDataSettings;

Ref<EnergyDataSettings> EnergyDataSettings::GetFromDocument(const Ref<Document>& cda) {
  return call(
      [](const eng::ADocument& document) {
        // The lookup may give null, unlike Settings::in below, which yields a reference; so it has
        // to be tested before it is wrapped.
        const Settings* own = Settings::of(document);
        return own ? New<EnergyDataSettings>(*own) : nullptr;
      },
      ARG(cda));
}
bool EnergyDataSettings::IsDocumentUsingEnergyDataAnalyticalModel(const Ref<Document>& ccda) {
  return call([](const eng::ADocument& document) { return Settings::in(document).createAnalyticalModel; }, ARG(ccda));
}
bool EnergyDataSettings::EnableConceptualEnergyAnalyticalModel() { return true; }
ElementId EnergyDataSettings::GetBuildingConstructionSetElementId(const Ref<Document>& ccda) {
  return call(
      [](const eng::ADocument& document) {
        // A project without a construction set gets a default ElementId, not an exception.
        const auto* set = eng::ConstructionSetBase::findOfProject(document);
        return set ? set->id() : ElementId();
      },
      ARG(ccda));
}

// --- settings: what a check refuses changes nothing

template<auto field, class T> static void setChecked(const EnergyDataSettings* self, const Arg<T>& argument) {
  // The field is a template argument, so the member that canBe judges is the same one that is
  // written afterwards.
  call(
      [&](const T& value) {
        if (!engine(self).template canBe<field>(value))
          throw Exceptions::ArgumentOutOfRangeException(argument.info.argName, "The setting cannot have this value.",
                                                        FunctionId::ofMember());
        // Reached only with an accepted value. The element is held as const, so writing goes
        // through its document, which is told which field is about to change.
        documentOf(self).open(engine(self), field) = value;
      },
      argument);
}
// The setter's parameter bears the field's name because ARG passes that name on to the exception:
// a refused set_PercentageGlazing reports "percentageGlazing". Renaming a field therefore changes
// what callers see.
#define SETTING_AS(T, Name, field, read)                                          \
  T EnergyDataSettings::get_##Name() const { return get<&Settings::read>(this); } \
  void EnergyDataSettings::set_##Name(const T& field) { setChecked<&Settings::field>(this, ARG(field)); }
// For settings that are read straight from the field they are written to; the last two in the list
// are read through a getter instead.
#define SETTING(T, Name, field) SETTING_AS(T, Name, field, field)
SETTING(double, MassZoneCoreOffset, massZoneCoreOffset)
SETTING(bool, MassZoneDividePerimeter, massZoneDividePerimeter)
SETTING(double, PercentageGlazing, percentageGlazing)
SETTING(double, SillHeight, sillHeight)
SETTING(bool, IsGlazingShaded, isGlazingShaded)
SETTING(double, ShadeDepth, shadeDepth)
SETTING(double, PercentageSkylights, percentageSkylights)
SETTING(double, SkylightWidth, skylightWidth)
SETTING(gbXMLBuildingType, BuildingType, buildingType)
SETTING(gbXMLServiceType, ServiceType, serviceType)
SETTING(gbXMLBuildingOperatingSchedule, BuildingOperatingSchedule, buildingOperatingSchedule)
SETTING(gbXMLBuildingHVACSystem, BuildingHVACSystem, buildingHVACSystem)
SETTING(HVACLoadConstructionClass, BuildingConstructionClass, buildingConstructionClass)
SETTING(HVACLoadLoadsReportType, ProjectReportType, projectReportType)
SETTING(bool, UseHeatingCredits, useHeatingCredits)
SETTING(double, OutsideAirPerPerson, outsideAirPerPerson)
SETTING(double, OutsideAirPerArea, outsideAirPerArea)
SETTING(double, OutsideAirChangesRatePerHour, outsideAirChangesRatePerHour)
SETTING(bool, UseOutsideAirPerPerson, useOutsideAirPerPerson)
SETTING(bool, UseOutsideAirPerArea, useOutsideAirPerArea)
SETTING(bool, UseAirChangesPerHour, useAirChangesPerHour)
SETTING(gbXMLExportComplexity, ExportComplexity, exportComplexity)
SETTING(bool, ExportDefaults, exportDefaults)
SETTING(ElementId, ExportCategory, exportCategory)
SETTING(double, SliverSpaceTolerance, sliverSpaceTolerance)
SETTING_AS(ElementId, GroundPlane, groundPlane, getGroundPlane)
SETTING_AS(ElementId, ProjectPhase, projectPhase, getProjectPhase)
#undef SETTING
#undef SETTING_AS

bool EnergyDataSettings::get_CreateAnalyticalModel() const { return get<&Settings::createAnalyticalModel>(this); }
// Written out because its name lacks the underscore that the macro would put in; the check and the
// write are the same.
void EnergyDataSettings::SetCreateAnalyticalModel(bool createAnalyticalModel) {
  setChecked<&Settings::createAnalyticalModel>(this, ARG(createAnalyticalModel));
}
// This and the next two have no setter: they change with ExportComplexity.
// ComplexWithMullionsAndShadingSurfaces, for example, turns shades and mullions on and simplified
// curtains off.
bool EnergyDataSettings::get_IsExportShadingSurfacesEnabled() const { return get<&Settings::exportsShades>(this); }
bool EnergyDataSettings::get_IsExportSimplifiedCurtainSystemsEnabled() const {
  return get<&Settings::exportsSimpleCurtains>(this);
}
bool EnergyDataSettings::get_IsExportMullionsEnabled() const { return get<&Settings::exportsMullions>(this); }

// --- checks

bool EnergyDataSettings::CheckRangeOfSliverSpaceTolerance(double silverSpaceTolerance) {
  // The member pointer selects which range applies, so no document is needed. It stands apart from
  // RANGE because its argument is not named like the field.
  return Settings::isInRange(&Settings::sliverSpaceTolerance, silverSpaceTolerance);
}
#define RANGE(Name, field) \
  bool EnergyDataSettings::CheckRangeOf##Name(double field) { return Settings::isInRange(&Settings::field, field); }
RANGE(PercentageGlazing, percentageGlazing)
RANGE(SillHeight, sillHeight)
RANGE(ShadeDepth, shadeDepth)
RANGE(PercentageSkylights, percentageSkylights)
RANGE(SkylightWidth, skylightWidth)
RANGE(MassZoneCoreOffset, massZoneCoreOffset)
#undef RANGE
#define CHOICE(Name, T, argument) \
  bool EnergyDataSettings::Check##Name(T argument) { return Settings::isChoice(argument); }
CHOICE(ExportComplexity, gbXMLExportComplexity, exportComplexity)
CHOICE(BuildingConstructionClass, HVACLoadConstructionClass, buildingConstructionClass)
CHOICE(ProjectReportType, HVACLoadLoadsReportType, projectReportType)
CHOICE(BuildingOperatingSchedule, gbXMLBuildingOperatingSchedule, buildingOperatingSchedule)
CHOICE(BuildingHVACSystem, gbXMLBuildingHVACSystem, buildingHVACSystem)
CHOICE(BuildingType, gbXMLBuildingType, buildingType)
CHOICE(ServiceType, gbXMLServiceType, serviceType)
#undef CHOICE
bool EnergyDataSettings::CheckExportCategory(ElementId exportCategoryId) {
  return call([](ElementId id) { return Settings::isExportCategory(id); }, ARG(exportCategoryId));
}
bool EnergyDataSettings::CheckGroundPlane(const Ref<Document>& ccda, ElementId groundPlaneId) {
  // An id that leads to no level in this document gives null, and so false.
  return call([](const eng::ADocument& document, ElementId id) { return document.find<eng::Level>(id) != nullptr; },
              ARG(ccda), ARG(groundPlaneId));
}
bool EnergyDataSettings::CheckGroundPlane(ElementId groundPlaneId) const {
  // Needs no document argument, since the settings element itself judges the id.
  return call([&](ElementId id) { return engine(this).isGroundPlane(id); }, ARG(groundPlaneId));
}
bool EnergyDataSettings::CheckProjectPhase(ElementId projectPhaseId) const {
  return call([&](ElementId id) { return engine(this).isProjectPhase(id); }, ARG(projectPhaseId));
}
bool EnergyDataSettings::CheckConstructionSetElement(ElementId constructionSetElementId) const {
  return call([&](ElementId id) { return engine(this).isConstructionSet(id); }, ARG(constructionSetElementId));
}

}  // namespace Vantrel::Tarsil::DB::Analysis
