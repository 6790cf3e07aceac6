// What a project says of its energy: what building it will be, how masses are divided and glazed, and what goes into
// files for other programs.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Energy.h"

namespace Vantrel::Engine {

namespace analysis = Tarsil::DB::Analysis;

class EnergyDataSettings : public ElementClass<EnergyDataSettings, InternalElement> {
public:
  // --- what is thought of masses
  FIELD(bool, createAnalyticalModel, {}, Concerns::Nobody);
  FIELD(double, massZoneCoreOffset, 15);
  FIELD(bool, massZoneDividePerimeter, true);
  FIELD(double, percentageGlazing, 0.4);  // these two as shares of 1
  FIELD(double, percentageSkylights);
  FIELD(double, sillHeight, 2.5);
  FIELD(double, skylightWidth, 3);
  FIELD(bool, isGlazingShaded);
  FIELD(double, shadeDepth, 1.5);
  FIELD(Arr<ElementId>, constructionIds, {}, Link::Needs);  // by MassPart; invalid or none: as the catalogue has it
  // --- the building
  FIELD(analysis::gbXMLBuildingType, buildingType, analysis::gbXMLBuildingType::Office, Concerns::Nobody);
  FIELD(analysis::gbXMLServiceType, serviceType, analysis::gbXMLServiceType::NoServiceType, Concerns::Nobody);
  FIELD(analysis::gbXMLBuildingOperatingSchedule, buildingOperatingSchedule, {}, Concerns::Nobody);
  FIELD(analysis::gbXMLBuildingHVACSystem, buildingHVACSystem, {}, Concerns::Nobody);
  FIELD(analysis::HVACLoadConstructionClass, buildingConstructionClass, {}, Concerns::Nobody);
  FIELD(analysis::HVACLoadLoadsReportType, projectReportType, {}, Concerns::Nobody);
  FIELD(bool, useHeatingCredits, {}, Concerns::Nobody);
  FIELD(double, outsideAirPerPerson, {}, Concerns::Nobody);
  FIELD(double, outsideAirPerArea, {}, Concerns::Nobody);
  FIELD(double, outsideAirChangesRatePerHour, {}, Concerns::Nobody);
  FIELD(bool, useOutsideAirPerPerson, {}, Concerns::Nobody);
  FIELD(bool, useOutsideAirPerArea, {}, Concerns::Nobody);
  FIELD(bool, useAirChangesPerHour, {}, Concerns::Nobody);
  // --- what other programs get
  FIELD(analysis::gbXMLExportComplexity, exportComplexity, {}, Concerns::Nobody);
  FIELD(bool, exportDefaults, {}, Concerns::Nobody);
  FIELD(ElementId, exportCategory, BuiltInCategory::OST_MEPSpaces, {Link::Needs, Concerns::Nobody});
  FIELD(double, sliverSpaceTolerance, 1, Concerns::Nobody);
  FIELD(ElementId, groundPlane, {}, Link::Needs);                       // invalid: the level nearest to 0
  FIELD(ElementId, projectPhase, {}, {Link::Needs, Concerns::Nobody});  // invalid: the last one

  static const EnergyDataSettings* of(const ADocument& document) { return document.only<EnergyDataSettings>(); }
  static const EnergyDataSettings& in(const ADocument& document);  // the first values where there are none
  static void add(ADocument& document);                            // with the catalogue; to a new project
  Needed getNeeded() const override { return Needed::Always; }

  // Whether a field may have the value.
  static bool isInRange(double EnergyDataSettings::*field, double value);
  template<class E> static bool isChoice(E value) {  // none of those that only count the others
    return isMember(value) && !nameOf(value).starts_with("NoOf");
  }
  static bool isExportCategory(ElementId id);
  bool isGroundPlane(ElementId id) const;
  bool isProjectPhase(ElementId id) const;
  bool isConstructionSet(ElementId id) const;

  template<auto field, class T> bool canBe(const T& value) const {
    if constexpr (std::is_same_v<T, double>) return isInRange(field, value);
    else if constexpr (std::is_enum_v<T>) return isChoice(value);
    else if constexpr (std::is_same_v<T, bool>) return true;
    else if constexpr (field == &EnergyDataSettings::exportCategory) return isExportCategory(value);
    else return field == &EnergyDataSettings::groundPlane ? isGroundPlane(value) : isProjectPhase(value);
  }

  ElementId getGroundPlane() const;
  ElementId getProjectPhase() const;
  bool exportsShades() const;
  bool exportsSimpleCurtains() const;  // a curtain wall as one window
  bool exportsMullions() const;        // glass without them

  ElementId getConstructionId(int part) const;  // with which such parts of masses begin
  void setConstructionId(int part, ElementId to);
};

// The settings that have a built-in parameter are parameters of the project's information, too.
void addEnergyParameters();

}  // namespace Vantrel::Engine
