// Connectors of cable trays and conduits. They have no public member: here they are made.
#pragma once
#include "library/Draft.h"

namespace library {

Ref<Element> newTrayConnector(const Ref<Document>& family, const Ref<Reference>& face, bool isRound);

}  // namespace library
