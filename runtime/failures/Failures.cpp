/*
 * Gives each built-in failure the GUID from its vocabulary row, and compares message keys.
 */
#include "runtime/Exceptions.h"
#include "runtime/failures/BuiltInFailures.h"

namespace Vantrel::Tarsil::DB {

bool FailureMessageKey::IsEqual(const FailureMessageKey& other) const {
  if (other.IsNull()) throw Exceptions::ArgumentNullException("other");
  return *this == other;
}

#define FAILURES(group)
#define END
// constinit fixes the ids before any dynamic initializer can read them.
#define ROW(severity, group, name, high, low, ...) \
  constinit const FailureDefinitionId BuiltInFailures::group::name{Tarsil::Guid(high, low)};
#include "runtime/vocabulary/failures.inc"

}  // namespace Vantrel::Tarsil::DB
