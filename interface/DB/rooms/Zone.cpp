/*
 * Puts the members of a zone on top of its engine object and keeps no values of its own. Plain
 * fields go straight to the engine, while adding and removing spaces share one template that takes
 * a whole set within one change. Numbers share a setter that checks them before it writes. Gross
 * sizes and calculated loads pass through computed, which throws where there is no value yet.
 */
#include "interface/DB/rooms/Zone.h"
#include "engine/rooms/ZoneElement.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/finding.h"
#include "interface/DB/rooms/Space.h"

namespace Vantrel::Tarsil::DB::Mechanical {

using namespace Exceptions;
using EngineZone = eng::ZoneElement;

void Zone::set_Name(const String& name) { Element::set_Name(name); }
Ref<DB::Phase> Zone::get_Phase() const { return ref<DB::Phase, &EngineZone::phaseId>(this); }
bool Zone::get_IsDefaultZone() const { return get<&EngineZone::isDefault>(this); }
void Zone::set_IsDefaultZone(bool isDefault) { change<&EngineZone::setDefault>(this, ARG(isDefault)); }

// --- its spaces

Ref<SpaceSet> Zone::get_Spaces() const {
  return call([&] {
    const auto all = New<SpaceSet>();
    for (const eng::RoomElem* space : engine(this).getSpaces()) all->Insert(wrap<Space>(space));
    // Locked after the filling, since the loop still has to insert. The set is made anew for each
    // call, so one fetched earlier does not follow later changes of the zone.
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}

template<auto operation> static bool changeSpaces(const Zone* self, const Arg<Ref<SpaceSet>>& spaces) {
  return call(
      self,
      [&](const Ref<SpaceSet>& given) {
        // The loop runs inside a single change, and the first refusal throws out of it. If the
        // second of three spaces is refused, the first does not stay moved and the third is not
        // tried.
        change(self, [&] {
          for (const Ref<Space>& space : given)
            if ((engine(self).*operation)(engine(space)) != eng::Err::None) throw InvalidOperationException("");
        });
        // A refusal leaves as an exception, so false is never returned.
        return true;
      },
      spaces);
}
bool Zone::AddSpaces(const Ref<SpaceSet>& spaces) { return changeSpaces<&EngineZone::addSpace>(this, ARG(spaces)); }
bool Zone::RemoveSpaces(const Ref<SpaceSet>& spaces) {
  return changeSpaces<&EngineZone::removeSpace>(this, ARG(spaces));
}

// --- what they come to

double Zone::get_Area() const { return get<&EngineZone::getArea>(this); }
double Zone::get_GrossArea() const {
  return call([&] { return computed(engine(this).getGrossArea()); });
}
double Zone::get_Volume() const { return get<&EngineZone::getVolume>(this); }
double Zone::get_GrossVolume() const {
  return call([&] { return computed(engine(this).getGrossVolume()); });
}
double Zone::get_Perimeter() const { return get<&EngineZone::getPerimeter>(this); }
Ref<CurveArray> Zone::get_Boundary() const {
  return call([&]() -> Ref<CurveArray> {
    std::vector<Ref<DB::Curve>> curves;
    for (const geo::CurveLoop& loop : engine(this).getBoundary())
      for (const geo::Curve& c : loop.curves) curves.push_back(DB::Curve::of(c));
    // The curves of all loops lie in one flat array, with no mark where one loop ends and the next
    // begins.
    return curves.empty() ? nullptr : arrayOf<CurveArray>(curves);
  });
}

// --- what it shall have

DB::ServiceType Zone::get_ServiceType() const { return get<&EngineZone::serviceType>(this); }
void Zone::set_ServiceType(const DB::ServiceType& value) {
  call([&] {
    requireMember(value);
    set<&EngineZone::serviceType>(this, ARG(value));
  });
}

// Refuses infinities and NaN before the field is touched; the argument keeps what ARG recorded
// about it.
template<auto field> static void setNumber(const Zone* self, const Arg<double>& value) {
  const auto write = [&] {
    requireFinite(value.value, "The value must be a number.", "");
    set<field>(self, value);
  };
  // Hands on the place recorded with the argument, so the call counts as the public setter's and
  // not as this helper's.
  call(write, value.info.at);
}
#define NUMBER(Name, field)                                                 \
  double Zone::get_##Name() const { return get<&EngineZone::field>(this); } \
  void Zone::set_##Name(const double& value) { setNumber<&EngineZone::field>(this, ARG(value)); }
NUMBER(HeatingSetPoint, heatingSetPoint)
NUMBER(CoolingSetPoint, coolingSetPoint)
NUMBER(HeatingAirTemperature, heatingAirTemperature)
NUMBER(CoolingAirTemperature, coolingAirTemperature)
NUMBER(HumidificationSetPoint, humidificationSetPoint)
NUMBER(DehumidificationSetPoint, dehumidificationSetPoint)
NUMBER(OutDoorAirPerPerson, outsideAirPerPerson)
NUMBER(OutDoorAirPerArea, outsideAirPerArea)
NUMBER(OutdoorAirRatePerAirChangesPerHour, airChangesPerHour)
#undef NUMBER

double Zone::get_CalculatedSupplyAirflow() const {
  // The member pointer chooses which figure of the spaces is gathered; the two loads below differ
  // in nothing else.
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedSupplyAirflow)); });
}
double Zone::get_CalculatedHeatingLoad() const {
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedHeatingLoad)); });
}
double Zone::get_CalculatedCoolingLoad() const {
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedCoolingLoad)); });
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
