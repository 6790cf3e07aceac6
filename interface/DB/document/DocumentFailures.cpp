// What a document says of its failures.
#include "engine/document/FailureMessage.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailureMessage.h"

namespace Vantrel::Tarsil::DB {

// The lambda receives the engine's form of the failure, which call takes out of the Ref. The key
// returned here is what UnpostFailure needs to withdraw the message again.
FailureMessageKey Document::PostFailure(const Ref<FailureMessage>& failure) {
  return call([&](const eng::FailureMessage& f) { return engine(this).postFailure(f); }, ARG(failure));
}
void Document::UnpostFailure(const FailureMessageKey& messageKey) {
  call([&](const FailureMessageKey& key) { engine(this).unpostFailure(key); }, ARG(messageKey));
}

}  // namespace Vantrel::Tarsil::DB
