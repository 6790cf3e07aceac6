/*
 * Writes how the building is used: one schedule, one air loop, and the zones that the spaces of
 * the energy model belong to. Each space is traced through its room element to a zone; where that
 * leads nowhere, a single zone for the whole building stands in. The id given out for a space and
 * the id of the written zone come from the same two functions, so that references in the file meet
 * their target.
 */
#include "engine/exchange/gbxmlZones.h"
#include <set>
#include "engine/energy/EnergyDataSettings.h"
#include "engine/energy/EnergyModel.h"
#include "engine/files/XmlWriter.h"
#include "engine/rooms/ZoneElement.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

static constexpr const char* kBuilding = "zone";

static const ZoneElement* zoneOf(const ADocument& document, const EnergySpace& space) {
  const auto* room = document.find<RoomElem>(space.elementId);
  // Null stands for the building's zone: for rooms, for elements that are gone and for spaces
  // whose zoneId finds nothing.
  return room && room->kind == RoomKind::Space ? document.find<ZoneElement>(room->zoneId) : nullptr;
}
static std::string idOf(const ZoneElement* zone) {
  // Zone 417 becomes "zone-417", and null becomes plain "zone", which cannot collide with a
  // numbered one.
  return zone ? kBuilding + ("-" + std::to_string(zone->id().get_IntegerValue())) : kBuilding;
}
std::string gbxmlZoneIdOf(const ADocument& document, const EnergySpace& space) { return idOf(zoneOf(document, space)); }

// 0: nobody has said how much.
static void writeOutsideAir(XmlWriter& to, double perPerson, double perArea, double changesPerHour) {
  const auto write = [&](const char* name, double value, const XmlWriter::Attributes& attributes) {
    // Zero and negative values leave the element out altogether, so a reader sees no figure
    // instead of a zero.
    if (value > 0) to.number(name, value, attributes);
  };
  write("AirChangesPerHour", changesPerHour, {});
  write("OAFlowPerArea", toDisplay(DisplayUnitType::DUT_CUBIC_FEET_PER_MINUTE_SQUARE_FOOT, perArea),
        {{"unit", "CFMPerSquareFoot"}});
  write("OAFlowPerPerson", toDisplay(DisplayUnitType::DUT_CUBIC_FEET_PER_MINUTE, perPerson), {{"unit", "CFM"}});
}

void writeOperation(XmlWriter& to, const ADocument& document, const EnergyModel& model) {
  const EnergyDataSettings& settings = EnergyDataSettings::in(document);
  to.element("Schedule", {{"id", "schedule"}, {"type", "Fraction"}},
             [&] { to.text("Name", nameOf(settings.buildingOperatingSchedule)); });
  to.element("AirLoop", {{"id", "system"}}, [&] {
    to.text("Name", nameOf(settings.buildingHVACSystem));
    if (settings.serviceType != analysis::gbXMLServiceType::NoServiceType)
      to.text("Description", nameOf(settings.serviceType));
  });
  // Holds null as well, so the building's zone is written once, and only if some space needs it.
  // Zones follow the order in which spaces first lead to them.
  std::set<const ZoneElement*> zones;
  for (const EnergySpace& s : model.spaces)
    if (const ZoneElement* zone = zoneOf(document, s); zones.insert(zone).second)
      to.element("Zone", {{"id", idOf(zone)}}, [&] {
        to.text("Name", zone ? zone->name : "Building");
        // The building has no set points here. Its outside air comes from the settings, where a
        // switch that is off is passed as 0 and so writes nothing.
        if (zone) {
          writeOutsideAir(to, zone->outsideAirPerPerson, zone->outsideAirPerArea, zone->airChangesPerHour);
          to.number("DesignHeatT", toDisplay(DisplayUnitType::DUT_FAHRENHEIT, zone->heatingSetPoint), {{"unit", "F"}});
          to.number("DesignCoolT", toDisplay(DisplayUnitType::DUT_FAHRENHEIT, zone->coolingSetPoint), {{"unit", "F"}});
        } else
          writeOutsideAir(to, settings.useOutsideAirPerPerson ? settings.outsideAirPerPerson : 0,
                          settings.useOutsideAirPerArea ? settings.outsideAirPerArea : 0,
                          settings.useAirChangesPerHour ? settings.outsideAirChangesRatePerHour : 0);
        // Must repeat the id that the AirLoop above was given.
        to.empty("AirLoopId", {{"airLoopIdRef", "system"}});
      });
}

}  // namespace Vantrel::Engine
