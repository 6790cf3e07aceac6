/*
 * Answers for connectors of wires: the domain is fixed, the system type is kept in a parameter,
 * and each question about shape or size throws the same InvalidOperationException through
 * throwShapeless.
 */
#include "interface/DB/connectors/ElectricalConnector.h"
#include "interface/DB/connectors/drawn.h"

namespace Vantrel::Tarsil::DB::Electrical {

using enum BuiltInParameter;

DB::Domain ElectricalConnector::get_Domain() const { return DB::Domain::DomainElectrical; }
[[noreturn]] static void throwShapeless() {
  throw Exceptions::InvalidOperationException("Electrical connectors have no shape.", FunctionId::ofMember());
}
ConnectorProfileType ElectricalConnector::get_Shape() const {
  // The lambda needs its return type spelled out: with no return statement it would be deduced as
  // void, and there would be no value for the getter to return. The same goes for the three below.
  return call([]() -> ConnectorProfileType { throwShapeless(); });
}
double ElectricalConnector::get_Width() const {
  return call([]() -> double { throwShapeless(); });
}
double ElectricalConnector::get_Height() const {
  return call([]() -> double { throwShapeless(); });
}
double ElectricalConnector::get_Radius() const {
  return call([]() -> double { throwShapeless(); });
}

ElectricalSystemType ElectricalConnector::get_SystemType() const { return parameter<QYN_ELEC_CIRCUIT_TYPE>(this); }
void ElectricalConnector::set_SystemType(ElectricalSystemType systemType) {
  call([&] { setSystemType(this, QYN_ELEC_CIRCUIT_TYPE, systemType, "Invalid System type."); });
}

}  // namespace Vantrel::Tarsil::DB::Electrical
