// Zones: spaces that are heated and cooled alike.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/Property.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {
class ZoneElement;
}
namespace Vantrel::Tarsil::DB {
class CurveArray;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class SpaceSet;

class Zone : public Element {
public:
  using Engine = Vantrel::Engine::ZoneElement;
  using Element::Element;
  void set_Name(const String& name) override;
  Ref<DB::Phase> get_Phase() const;
  bool get_IsDefaultZone() const;          // in which spaces are that nobody has put into another one
  void set_IsDefaultZone(bool isDefault);  // another one can take its place, but there is always one

  Ref<SpaceSet> get_Spaces() const;             // read-only
  bool AddSpaces(const Ref<SpaceSet>& spaces);  // of its phase. All of them or none, as the next
  bool RemoveSpaces(const Ref<SpaceSet>& spaces);

  // Of its spaces; gross: up to the middle of their walls
  double get_Area() const;
  double get_GrossArea() const;
  double get_Volume() const;
  double get_GrossVolume() const;
  double get_Perimeter() const;
  Ref<CurveArray> get_Boundary() const;  // around all of them together; null: none is enclosed

  PROPERTY(DB::ServiceType, ServiceType);
  PROPERTY(double, HeatingSetPoint);  // temperatures are kelvins
  PROPERTY(double, CoolingSetPoint);
  PROPERTY(double, HeatingAirTemperature);
  PROPERTY(double, CoolingAirTemperature);
  PROPERTY(double, HumidificationSetPoint);  // a share, from 0 to 1, as the next
  PROPERTY(double, DehumidificationSetPoint);
  PROPERTY(double, OutDoorAirPerPerson);  // cubic feet per second; the next for each square foot
  PROPERTY(double, OutDoorAirPerArea);
  PROPERTY(double, OutdoorAirRatePerAirChangesPerHour);
  // "Not Computed!" until a program has told these of each of its spaces: see Document::Import
  double get_CalculatedSupplyAirflow() const;
  double get_CalculatedHeatingLoad() const;
  double get_CalculatedCoolingLoad() const;
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
