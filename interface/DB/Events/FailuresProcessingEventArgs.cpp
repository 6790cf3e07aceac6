#include "interface/DB/Events/FailuresProcessingEventArgs.h"
#include "engine/document/FailuresAccessor.h"
#include "interface/core/Call.h"
#include "interface/DB/failures/FailuresAccessor.h"

namespace Vantrel::Tarsil::DB::Events {

Ref<FailuresAccessor> FailuresProcessingEventArgs::GetFailuresAccessor() const {
  return call([&] { return New<FailuresAccessor>(engine(this).failures); });
}
FailureProcessingResult FailuresProcessingEventArgs::GetProcessingResult() const {
  return call([&] { return engine(this).result; });
}
void FailuresProcessingEventArgs::SetProcessingResult(FailureProcessingResult result) {
  call([&] { edit(this)->result = result; });
}

}  // namespace Vantrel::Tarsil::DB::Events
