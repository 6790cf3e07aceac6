// What flows through connectors.
#include "engine/networks/Flows.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

using enum BuiltInParameter;

// Piping passes in any case, air only with alsoAir, and other domains throw with the caller's
// message. For a duct connector get_Flow passes true and goes on; get_Demand passes false, so the
// same connector is refused there.
static void requireDomains(const Connector* c, bool alsoAir, const char* refusal) {
  const eng::Domain domain = engine(c).domain;
  if (domain != Domain::DomainPiping && !(alsoAir && domain == Domain::DomainHvac))
    throw Exceptions::InvalidOperationException(refusal, FunctionId::ofMember());
}
static const eng::Element& carrierOf(const Connector* c) { return engine(c->owner()); }
// The figures come from the Flows overview of the document that holds the carrier, not from the
// connector, which only supplies its key().
static eng::Flows& flowsOf(const Connector* c) { return carrierOf(c).document().overview<eng::Flows>(); }

double Connector::get_Flow() const {
  return call([&] {
    // The domain is checked before Flows is touched, so an unsuitable connector is refused without
    // a look at the network; the four getters below keep to this order.
    requireDomains(this, true, "Flow is available only for connectors of DomainHavc and DomainPiping.");
    return flowsOf(this).getFlow(carrierOf(this), key());
  });
}
double Connector::get_Demand() const {
  return call([&] {
    requireDomains(this, false, "Demand is available only for connector of DomainPiping.");
    return flowsOf(this).getDemand(carrierOf(this), key());
  });
}
double Connector::get_Coefficient() const {
  return call([&] {
    requireDomains(this, true, "Coefficient is available only for connectors of DomainHavc and DomainPiping.");
    return flowsOf(this).getLossCoefficient(carrierOf(this), key());
  });
}
double Connector::get_VelocityPressure() const {
  return call([&] {
    requireDomains(this, true, "Velocity pressure is available only for connectors of DomainHavc and DomainPiping.");
    return flowsOf(this).getVelocityPressure(carrierOf(this), key());
  });
}
double Connector::get_PressureDrop() const {
  return call([&] {
    requireDomains(this, true, "Pressure drop is available only for connectors of DomainHavc and DomainPiping.");
    return flowsOf(this).getPressureDrop(carrierOf(this), key());
  });
}

}  // namespace Vantrel::Tarsil::DB
