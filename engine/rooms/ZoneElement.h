// Zones: the spaces that are heated and cooled alike.
#pragma once
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

using Tarsil::DB::ServiceType;

class ZoneElement : public ElementClass<ZoneElement, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::ZONE_NAME, Concerns::Nobody});
  FIELD(ElementId, phaseId, {}, Link::Remarks);  // when that goes, the last one that is left
  FIELD(bool, isDefault, {}, Concerns::Nobody);
  FIELD(ServiceType, serviceType, ServiceType::kNoServiceType,
        {BuiltInParameter::ZONE_SERVICE_TYPE_PARAM, Concerns::Nobody});
  // Temperatures are kelvins
  FIELD(double, heatingSetPoint, 294.26, {BuiltInParameter::ZONE_HEATING_SET_POINT_PARAM, Concerns::Nobody});
  FIELD(double, coolingSetPoint, 296.48, {BuiltInParameter::ZONE_COOLING_SET_POINT_PARAM, Concerns::Nobody});
  FIELD(double, heatingAirTemperature, 305.37,
        {BuiltInParameter::ZONE_HEATING_AIR_TEMPERATURE_PARAM, Concerns::Nobody});
  FIELD(double, coolingAirTemperature, 285.37,
        {BuiltInParameter::ZONE_COOLING_AIR_TEMPERATURE_PARAM, Concerns::Nobody});
  FIELD(double, humidificationSetPoint, {}, {BuiltInParameter::ZONE_HUMIDIFICATION_SET_POINT_PARAM, Concerns::Nobody});
  FIELD(double, dehumidificationSetPoint, 0.7,
        {BuiltInParameter::ZONE_DEHUMIDIFICATION_SET_POINT_PARAM, Concerns::Nobody});
  FIELD(double, outsideAirPerPerson, {}, {BuiltInParameter::ZONE_OUTSIDE_AIR_PER_PERSON_PARAM, Concerns::Nobody});
  FIELD(double, outsideAirPerArea, {}, {BuiltInParameter::ZONE_OUTSIDE_AIR_PER_AREA_PARAM, Concerns::Nobody});
  FIELD(double, airChangesPerHour, {}, {BuiltInParameter::ZONE_OA_RATE_PER_ACH_PARAM, Concerns::Nobody});

  static ElementId create(ADocument& document, ElementId levelId, ElementId phaseId);
  // In which spaces are that nobody has put into another one.
  static const ZoneElement* findDefault(const ADocument& document);  // null: the document never had spaces
  static ElementId getOrAddDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_HVAC_Zones; }
  std::string getName() const override { return name; }
  Needed getNeeded() const override { return isDefault ? Needed::Always : Needed::No; }
  bool isSameThingAs(const Element& other) const override {
    return isDefault && static_cast<const ZoneElement&>(other).isDefault;
  }
  Err setDefault(bool is);  // there is always one: another one takes its place, or none does

  std::vector<const RoomElem*> getSpaces() const;  // by ascending ids
  bool isOnLevelOf(const RoomElem& space) const;   // as its spaces are; those of the default one lie anywhere
  Err addSpace(const RoomElem& space) const;       // refuses those of other levels and phases
  Err removeSpace(const RoomElem& space) const;    // which goes into the default zone

  // Net: of its spaces. Gross: up to the middle of the walls around and between them; none without spaces.
  double getArea() const;
  double getVolume() const;
  double getPerimeter() const;
  std::optional<double> getGrossArea() const;
  std::optional<double> getGrossVolume() const;
  std::optional<double> getCalculated(double RoomElem::*what) const;  // for all of them; none: one has no such value
  std::vector<geo::CurveLoop> getBoundary() const;                    // around all of them together
  void regenerate(ADocument& document) const override;
  static void properties(Properties<ZoneElement>& p);
};

}  // namespace Vantrel::Engine
