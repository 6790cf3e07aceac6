/*
 * Answers what a duct connector is asked by reading and writing parameters of its engine element.
 * Sizes pass through sizeOf, which first checks the shape, while the system type and the link go
 * through the templates of drawn.h.
 */
#include "interface/DB/connectors/DuctConnector.h"
#include "interface/DB/connectors/drawn.h"

namespace Vantrel::Tarsil::DB::Mechanical {

using Exceptions::InvalidOperationException;
using enum BuiltInParameter;

static double sizeOf(const DuctConnector* c, bool isRound, BuiltInParameter id) {
  // Width and height pass isRound as false, radius passes true. On a rectangular connector the
  // comparison yields false, so get_Width goes on and get_Radius throws.
  if ((c->get_Shape() == ConnectorProfileType::RoundProfile) != isRound)
    throw InvalidOperationException(
        isRound ? "The shape of the connector is either rectangular or oval!" : "The shape of the connector is round!",
        FunctionId::ofMember());
  return std::get<double>(eng::getParameterValue(engine(c), id));
}

DB::Domain DuctConnector::get_Domain() const { return DB::Domain::DomainHvac; }
ConnectorProfileType DuctConnector::get_Shape() const { return parameter<CONNECTOR_PROFILE_TYPE>(this); }
double DuctConnector::get_Width() const {
  return call([&] { return sizeOf(this, false, CONNECTOR_WIDTH); });
}
double DuctConnector::get_Height() const {
  return call([&] { return sizeOf(this, false, CONNECTOR_HEIGHT); });
}
double DuctConnector::get_Radius() const {
  return call([&] { return sizeOf(this, true, CONNECTOR_RADIUS); });
}

DuctSystemType DuctConnector::get_SystemType() const {
  return parameter<QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM>(this);
}
void DuctConnector::set_SystemType(DuctSystemType systemType) {
  call(
      [&] { setSystemType(this, QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM, systemType, "Invalid system type."); });
}
Ref<DuctConnector> DuctConnector::get_LinkedConnector() const {
  return call([&] { return getLinked(this); });
}
void DuctConnector::set_LinkedConnector(const Ref<DuctConnector>& otherConnector) {
  // Null removes the link. The message is for a connector linked to itself; linking again to the
  // present partner changes nothing.
  call([&] { setLinked(this, otherConnector, "It is an invalid or illegal duct connector."); });
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
