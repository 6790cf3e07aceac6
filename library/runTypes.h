// Which fittings the types of ducts, pipes, trays and conduits begin with.
#pragma once
#include "library/Draft.h"

namespace library {

void chooseFittings(const Ref<Document>& project);  // which has all families

}  // namespace library
