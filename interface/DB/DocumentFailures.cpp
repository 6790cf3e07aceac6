// What a document says of its failures.
#include "engine/failures/FailureMessage.h"
#include "interface/core/Call.h"
#include "interface/DB/Document.h"
#include "interface/DB/FailureMessage.h"

namespace Vantrel::Tarsil::DB {

// Keep the returned key: it is what UnpostFailure needs to take the message back.
FailureMessageKey Document::PostFailure(const Ref<FailureMessage>& failure) {
  return call([&](const eng::FailureMessage& f) { return engine(this).postFailure(f); }, ARG(failure));
}
// Goes by the key alone, so the FailureMessage itself need not be kept.
void Document::UnpostFailure(const FailureMessageKey& messageKey) {
  call([&](const FailureMessageKey& key) { engine(this).unpostFailure(key); }, ARG(messageKey));
}

}  // namespace Vantrel::Tarsil::DB
