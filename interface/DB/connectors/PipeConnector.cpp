/*
 * Answers for connectors of pipes, whose shape is fixed as round rather than read from a
 * parameter. So width and height throw through throwRound, and the radius is read with no check of
 * the shape. System type and link go through the templates of drawn.h.
 */
#include "interface/DB/connectors/PipeConnector.h"
#include "interface/DB/connectors/drawn.h"

namespace Vantrel::Tarsil::DB::Plumbing {

using Exceptions::InvalidOperationException;
using enum BuiltInParameter;

DB::Domain PipeConnector::get_Domain() const { return DB::Domain::DomainPiping; }
ConnectorProfileType PipeConnector::get_Shape() const { return ConnectorProfileType::RoundProfile; }
[[noreturn]] static void throwRound() {
  throw InvalidOperationException("pipe connector is round.", FunctionId::ofMember());
}
double PipeConnector::get_Width() const {
  return call([]() -> double { throwRound(); });
}
double PipeConnector::get_Height() const {
  return call([]() -> double { throwRound(); });
}
double PipeConnector::get_Radius() const { return parameter<CONNECTOR_RADIUS>(this); }

PipeSystemType PipeConnector::get_SystemType() const {
  return parameter<QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM>(this);
}
void PipeConnector::set_SystemType(PipeSystemType systemType) {
  call(
      [&] { setSystemType(this, QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM, systemType, "Invalid System type."); });
}
Ref<PipeConnector> PipeConnector::get_LinkedConnector() const {
  return call([&] { return getLinked(this); });
}
void PipeConnector::set_LinkedConnector(const Ref<PipeConnector>& otherConnector) {
  // Both ends are PipeConnector by type, so a pipe cannot be linked to a duct here; null removes
  // the link.
  call([&] { setLinked(this, otherConnector, "It is an invalid or illegal pipe connector."); });
}

}  // namespace Vantrel::Tarsil::DB::Plumbing
