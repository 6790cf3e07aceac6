// What air and water systems carry, as classifications.inc says it.
#pragma once
#include <cstdint>
#include <span>
#include "runtime/enumerations/Connectors.h"

namespace Vantrel::Engine {

using Tarsil::DB::Domain, Tarsil::DB::FlowDirectionType, Tarsil::DB::MEPSystemClassification;

struct ClassificationInfo {
  MEPSystemClassification id;
  Domain domain;
  FlowDirectionType toMembers;
  const char *abbreviation, *name;
  std::uint32_t color;  // red in the lowest byte
};
std::span<const ClassificationInfo> getClassifications();
const ClassificationInfo* find(MEPSystemClassification id);  // null: it is neither air nor water

}  // namespace Vantrel::Engine
