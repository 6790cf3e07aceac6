/*
 * Ties spaces of the model to their ids in gbXML, and lists in one table the figures that are
 * exchanged for a space. Each row joins an element's name and units to a get and a set, so that
 * code which walks the rows needs no case for a single figure. Setting a figure of people, lights
 * or devices also switches the basis or unit by which the space counts it; a result goes straight
 * into its field.
 */
#include "engine/exchange/gbxmlSpaces.h"
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

static constexpr std::string_view kOwn = "space-";

std::string gbxmlIdOf(const Element& space) {
  return std::string(kOwn) + space.document().getTimeInvariantId(space.id()).toString();
}
const RoomElem* findGbxmlSpace(const ADocument& document, const std::string& id, ElementId number) {
  const bool isOwn = id.starts_with(kOwn);
  // The number counts only for ids without the prefix. One that has the prefix but cannot be
  // parsed becomes ElementId(), not number, so it is not matched to a space by number.
  const auto name = isOwn ? ElementBasis::fromString(std::string_view(id).substr(kOwn.size())) : std::nullopt;
  const auto* found = document.find<RoomElem>(name ? document.currentId(*name) : isOwn ? ElementId() : number);
  return found && found->kind == RoomKind::Space ? found : nullptr;
}

// --- its figures

using Figure = SpaceFigure;
using enum DisplayUnitType;

static constexpr Figure::Unit kPeople[]{{"NumberOfPeople", DUT_GENERAL}};
static constexpr Figure::Unit kGain[]{{"WattPerPerson", DUT_WATTS},
                                      {"BtuPerHourPerson", DUT_BRITISH_THERMAL_UNITS_PER_HOUR}};
static constexpr Figure::Unit kDensity[]{{"WattPerSquareFoot", DUT_WATTS_PER_SQUARE_FOOT},
                                         {"WattPerSquareMeter", DUT_WATTS_PER_SQUARE_METER}};
static constexpr Figure::Unit kPower[]{
    {"Watt", DUT_WATTS}, {"Kilowatt", DUT_KILOWATTS}, {"BtuPerHour", DUT_BRITISH_THERMAL_UNITS_PER_HOUR}};
static constexpr Figure::Unit kFlow[]{
    {"CFM", DUT_CUBIC_FEET_PER_MINUTE}, {"LPerSec", DUT_LITERS_PER_SECOND}, {"CubicMPerHr", DUT_CUBIC_METERS_PER_HOUR}};

// Both gains of a person follow the same choice.
static void enterGains(RoomElem& space, double sensible, double latent) {
  // Both gains share this basis, so the one that stays must be entered too. Callers read it
  // through its getter before the basis switches here.
  space.heatGainBasis = BaseLoadOn::kUseEnteredLoad;
  space.sensibleGain = sensible, space.latentGain = latent;
}
template<auto load> static std::optional<double> perArea(const RoomElem& space) {
  const double area = space.getArea();
  // Without an area there is no density, and nothing is divided by zero. A load of 300 on an area
  // of 20 gives 15.
  return area > 0 ? std::optional((space.*load)() / area) : std::nullopt;
}
template<auto basis, auto load> static void enterPerArea(RoomElem& space, double value) {
  space.*basis = BaseLoadOn::kUseEnteredLoad;
  // The space keeps the total, not the density: 15 on an area of 20 is stored as 300, and a later
  // change of the area does not alter it.
  space.*load = value * space.getArea();
}
template<auto field> static constexpr Figure result(const char* name, std::span<const Figure::Unit> units) {
  return {"Results",
          name,
          true,
          units,
          [](const RoomElem& s) { return s.getCalculated(field); },
          [](RoomElem& s, double value) { s.*field = value; }};
}

std::span<const Figure> Figure::all() {
  using R = RoomElem;
  // The import keeps the addresses of these rows as keys, so each call must return the same array.
  static const Figure figures[]{
      {"PeopleNumber", nullptr, false, kPeople, [](const R& s) { return std::optional(s.getNumberOfPeople()); },
       [](R& s, double value) { s.occupancyUnit = mep::OccupancyUnit::NumberOfPeople, s.people = value; }},
      {"PeopleHeatGain", "Sensible", false, kGain, [](const R& s) { return std::optional(s.getSensibleGain()); },
       [](R& s, double value) { enterGains(s, value, s.getLatentGain()); }},
      {"PeopleHeatGain", "Latent", false, kGain, [](const R& s) { return std::optional(s.getLatentGain()); },
       [](R& s, double value) { enterGains(s, s.getSensibleGain(), value); }},
      {"LightPowerPerArea", nullptr, false, kDensity, perArea<&R::getLightingLoad>,
       enterPerArea<&R::lightingLoadBasis, &R::lightingLoad>},
      {"EquipPowerPerArea", nullptr, false, kDensity, perArea<&R::getPowerLoad>,
       enterPerArea<&R::powerLoadBasis, &R::powerLoad>},
      result<&R::calculatedHeatingLoad>("HeatLoad", kPower),
      result<&R::calculatedCoolingLoad>("CoolingLoad", kPower),
      result<&R::calculatedSupplyAirflow>("Flow", kFlow),
  };
  return figures;
}

}  // namespace Vantrel::Engine
