/*
 * Decides as which kind a load counts and how much of it is needed, with the figures left to the
 * definition of demand factors that the classification names.
 */
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/demand/createNamed.h"

namespace Vantrel::Engine {

ElementId ElectricalLoadClassification::create(ADocument& document, const std::string& name) {
  return createNamed<ElectricalLoadClassification>(document, name);
}

const ElectricalLoadClassification* ElectricalLoadClassification::findFor(const ADocument& document, ElementId named) {
  if (const auto* own = document.find<ElectricalLoadClassification>(named)) return own;
  return cast<ElectricalLoadClassification>(findNamed(document, classOf<ElectricalLoadClassification>(), kOther));
}

void ElectricalLoadClassification::setDemandFactorId(ElementId id) {
  // An empty id passes and takes the definition away.
  if (!(id == ElementId()) && !document().find<ElectricalDemandFactorDefinition>(id))
    throw ArgumentException("The element is no definition of demand factors.", "demandFactorId");
  demandFactorId = id;
}

double ElectricalLoadClassification::getDemand(double load, int count) const {
  // Looked up by its id at each call, so a definition that has been deleted counts as none and the
  // load is needed in full.
  const auto* definition = document().find<ElectricalDemandFactorDefinition>(demandFactorId);
  return definition ? definition->getDemand(load, count) : load;
}

}  // namespace Vantrel::Engine
