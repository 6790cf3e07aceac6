/*
 * Makes runs, their insulation and their fittings from a file, then starts the steps that join
 * them and form systems. What is made goes through the ledger, where later steps look it up. The
 * ids of ports are collected from connectors_ at the end, for connectors that still exist.
 */
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcexchange/ports.h"
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

// A failure leaves no reason in the ledger, so isTried stays false unless somebody else noted the
// product.
void IFCServices::tryAs(const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
  if (in_.ledger.isMade(product)) return;
  if (const ElementId made = in_.ledger.attempt(make); made != ElementId()) in_.ledger.note(product, made);
}

void IFCServices::importRuns() {
  for (const IFCAnyHandle& product : from_.all("IfcFlowSegment")) tryAs(product, [&] { return addRun(product); });
  // Insulation needs the run that it covers, so the segments must all have had their turn before
  // this loop.
  for (const IFCAnyHandle& r : from_.all("IfcRelCoversBldgElements")) {
    const IFCAnyHandle host = from_.file.getHandle(r, "RelatingBuildingElement");
    for (const IFCAnyHandle& product : from_.file.getHandles(r, "RelatedCoverings"))
      if (in_.ledger.findMade<Run>(host)) tryAs(product, [&] { return addInsulation(product, host); });
  }
  for (const IFCAnyHandle& product : from_.all("IfcFlowFitting")) tryAs(product, [&] { return addFitting(product); });
}

void IFCServices::importSystems() {
  findConnectors();
  importJoints();
  refusePorts();
  importGroups();
}

// An id enters taken only after it proved to be valid, and a second port with the same id is left
// out.
IFCIds::Texts IFCServices::getPortIds(std::set<std::string>& taken) const {
  std::map<ElementId, std::string> lines;
  for (const auto& [port, connector] : connectors_)
    if (from_.file.isA(port, "IfcPort"))
      if (const Element* e = document_.find(connector.ownerId); e && Connector::find(*e, connector.number))
        if (const std::string id = from_.textOf(port, "GlobalId"); isIfcGuid(id) && taken.insert(id).second)
          addPortId(lines[connector.ownerId], {connector.number, id, from_.textOf(port, "Name")});
  return IFCIds::textsOf(lines);
}

void IFCServices::tellOmissions(const std::string& path) const {
  if (openJoints_ > 0)
    in_.ledger.tell(path, std::to_string(openJoints_) + " joints of ducts, pipes or cables left out.");
}

}  // namespace Vantrel::Engine
