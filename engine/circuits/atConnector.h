// What the family of a thing says of an electrical connector.
#pragma once
#include "engine/connectors/sayings.h"

namespace Vantrel::Engine {

inline ElectricalSystemType carriedAt(const Element& owner, const Connector& connector) {
  return kindOfCircuit(ElectricalSystemType(valueAt<int>(owner, connector, BuiltInParameter::QYN_ELEC_CIRCUIT_TYPE)));
}
inline int polesAt(const Element& owner, const Connector& connector) {
  return std::clamp(valueAt<int>(owner, connector, BuiltInParameter::QYN_ELEC_NUMBER_OF_POLES), 1, 3);
}

}  // namespace Vantrel::Engine
