// All that was measured at one point, and a flag for each measurement. Where a display style shows predefined labels or
// posts, it shows those with a flag other than 0.
#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct ValueAtPointBase;
}
namespace Vantrel::Tarsil::DB {

class ValueAtPointBase : public Owning<Vantrel::Engine::ValueAtPointBase> {
public:
  using Owning::Owning;
  void SetFlags(int flags);  // of all measurements
  void SetFlags(const std::vector<int>& flags);
  void ClearAllFlags();
  void ClearFlagsAt(int measurement);
  int GetFlags(int measurement) const;
};

}  // namespace Vantrel::Tarsil::DB
