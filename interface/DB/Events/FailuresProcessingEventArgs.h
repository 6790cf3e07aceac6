#pragma once
#include "interface/DB/Events/TarsilAPIEventArgs.h"
#include "runtime/Failures.h"

namespace Vantrel::Tarsil::DB {
class FailuresAccessor;
}
namespace Vantrel::Tarsil::DB::Events {

// A transaction ends with failures that its own preprocessor has left.
class FailuresProcessingEventArgs : public TarsilAPISingleEventArgs {
public:
  using Engine = Vantrel::Engine::FailuresProcessingEventArgs;
  using TarsilAPISingleEventArgs::TarsilAPISingleEventArgs;
  Ref<FailuresAccessor> GetFailuresAccessor() const;
  FailureProcessingResult GetProcessingResult() const;  // Continue, unless a handler has set another
  void SetProcessingResult(FailureProcessingResult result);
};

}  // namespace Vantrel::Tarsil::DB::Events
