/*
 * Reads and writes the wiring type and the conductor numbers of a wire in its engine element,
 * checking a new value before the element is changed.
 */
#include "interface/DB/circuits/Wire.h"
#include "engine/circuits/QynWireCurve.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/Connector.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;

Electrical::WiringType Wire::get_WiringType() const { return get<&Engine::type>(this); }
void Wire::set_WiringType(Electrical::WiringType wiringType) {
  call([&] {
    requireMember(wiringType);
    set<&Engine::type>(this, ARG(wiringType));
  });
}

// One body for three setters: the template argument names the field, and refusal carries the
// message. A number below zero throws before the change begins, so the wire stays as it was; zero
// passes and adds no conductors to what the circuit needs.
template<int eng::QynWireCurve::*adjustment> static void setNumber(const Wire* wire, int number, const char* refusal) {
  if (number < 0) throw ArgumentException(refusal, "", FunctionId::ofMember());
  change(wire, [&] { (*edit(wire)).*adjustment = number; });
}
int Wire::get_HotConductorNum() const { return get<&Engine::hotAdjustment>(this); }
void Wire::set_HotConductorNum(int number) {
  call([&] { setNumber<&Engine::hotAdjustment>(this, number, "Hot conductor number must be positive."); });
}
int Wire::get_NeutralConductorNum() const { return get<&Engine::neutralAdjustment>(this); }
void Wire::set_NeutralConductorNum(int number) {
  call([&] { setNumber<&Engine::neutralAdjustment>(this, number, "Neutral conductor number must be positive."); });
}
int Wire::get_GroundConductorNum() const { return get<&Engine::groundAdjustment>(this); }
void Wire::set_GroundConductorNum(int number) {
  call([&] { setNumber<&Engine::groundAdjustment>(this, number, "Ground conductor number must be positive."); });
}

Ref<DB::ConnectorManager> Wire::get_ConnectorManager() const {
  // A new manager is made on each call, over a wrapper taken from the engine element.
  return call([&] { return New<DB::ConnectorManager>(wrap<Element>(&engine(this))); });
}

}  // namespace Vantrel::Tarsil::DB::Electrical
