// What a project says of its energy: what building it will be, how its masses are divided and glazed, and what goes
// into files for other programs. Lengths are in feet, percentages from 0 to 1. Ask a check first: other values are
// refused.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Energy.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class EnergyDataSettings;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Analysis {

class EnergyDataSettings : public Object {
  TarsilAPIManagedWeakPointer<const Vantrel::Engine::Element> settings_;
public:
  using Engine = Vantrel::Engine::EnergyDataSettings;
  explicit EnergyDataSettings(const Vantrel::Engine::Element& settings) : settings_(&settings) {}
  const Vantrel::Engine::Element& native() const { return settings_.getValidPtr(); }
  void Dispose() { settings_.Dispose(); }
  static Ref<EnergyDataSettings> GetFromDocument(const Ref<DB::Document>& cda);  // null: a family has none

  // --- masses
  bool get_CreateAnalyticalModel() const;  // whether they are divided into zones
  void SetCreateAnalyticalModel(bool createAnalyticalModel);
  static bool IsDocumentUsingEnergyDataAnalyticalModel(const Ref<DB::Document>& ccda);
  static bool EnableConceptualEnergyAnalyticalModel();
  PROPERTY(double, MassZoneCoreOffset);  // how deep the zones along the facades are
  PROPERTY(bool, MassZoneDividePerimeter);
  PROPERTY(double, PercentageGlazing);
  PROPERTY(double, SillHeight);
  PROPERTY(bool, IsGlazingShaded);
  PROPERTY(double, ShadeDepth);
  PROPERTY(double, PercentageSkylights);
  PROPERTY(double, SkylightWidth);

  // --- the building
  PROPERTY(gbXMLBuildingType, BuildingType);
  PROPERTY(gbXMLServiceType, ServiceType);
  PROPERTY(gbXMLBuildingOperatingSchedule, BuildingOperatingSchedule);
  PROPERTY(gbXMLBuildingHVACSystem, BuildingHVACSystem);
  PROPERTY(HVACLoadConstructionClass, BuildingConstructionClass);
  PROPERTY(HVACLoadLoadsReportType, ProjectReportType);
  PROPERTY(bool, UseHeatingCredits);
  PROPERTY(double, OutsideAirPerPerson);  // cubic feet per second; the next for each square foot
  PROPERTY(double, OutsideAirPerArea);
  PROPERTY(double, OutsideAirChangesRatePerHour);
  PROPERTY(bool, UseOutsideAirPerPerson);
  PROPERTY(bool, UseOutsideAirPerArea);
  PROPERTY(bool, UseAirChangesPerHour);
  static ElementId GetBuildingConstructionSetElementId(const Ref<DB::Document>& ccda);  // an MEPBuildingConstruction

  // --- what other programs get
  PROPERTY(gbXMLExportComplexity, ExportComplexity);
  bool get_IsExportShadingSurfacesEnabled() const;  // these three follow from it
  bool get_IsExportSimplifiedCurtainSystemsEnabled() const;
  bool get_IsExportMullionsEnabled() const;
  PROPERTY(bool, ExportDefaults);
  PROPERTY(ElementId, ExportCategory);  // rooms or spaces
  PROPERTY(ElementId, GroundPlane);     // a level
  PROPERTY(ElementId, ProjectPhase);
  PROPERTY(double, SliverSpaceTolerance);

  // --- whether a setting can have a value
  static bool CheckRangeOfSliverSpaceTolerance(double silverSpaceTolerance);
  static bool CheckRangeOfPercentageGlazing(double percentageGlazing);
  static bool CheckRangeOfSillHeight(double sillHeight);
  static bool CheckRangeOfShadeDepth(double shadeDepth);
  static bool CheckRangeOfPercentageSkylights(double percentageSkylights);
  static bool CheckRangeOfSkylightWidth(double skylightWidth);
  static bool CheckRangeOfMassZoneCoreOffset(double massZoneCoreOffset);
  static bool CheckExportCategory(ElementId exportCategoryId);
  bool CheckConstructionSetElement(ElementId constructionSetElementId) const;
  static bool CheckGroundPlane(const Ref<DB::Document>& ccda, ElementId groundPlaneId);
  bool CheckGroundPlane(ElementId groundPlaneId) const;
  bool CheckProjectPhase(ElementId projectPhaseId) const;
  static bool CheckExportComplexity(gbXMLExportComplexity exportComplexity);
  static bool CheckBuildingConstructionClass(HVACLoadConstructionClass buildingConstructionClass);
  static bool CheckProjectReportType(HVACLoadLoadsReportType projectReportType);
  static bool CheckBuildingOperatingSchedule(gbXMLBuildingOperatingSchedule buildingOperatingSchedule);
  static bool CheckBuildingHVACSystem(gbXMLBuildingHVACSystem buildingHVACSystem);
  static bool CheckBuildingType(gbXMLBuildingType buildingType);
  static bool CheckServiceType(gbXMLServiceType serviceType);
};

}  // namespace Vantrel::Tarsil::DB::Analysis
