// The events that a document tells of itself.
#include "interface/DB/Events/DocumentEvents.h"
#include "interface/core/Observer.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/Events/PrintEvents.h"

namespace Vantrel::Tarsil::DB {

// Each entry of the included list that invokes this becomes an add and remove pair. Both hand the
// document itself and the caller's handler to subscribe or unsubscribe, so nothing is stored here.
#define DOCUMENT_EVENT(Name, ...)                                                                               \
  void Document::add_##Name(const EventHandler<Events::Name##EventArgs>& handler) { subscribe(this, handler); } \
  void Document::remove_##Name(const EventHandler<Events::Name##EventArgs>& handler) { unsubscribe(this, handler); }
#include "runtime/vocabulary/events.inc"

}  // namespace Vantrel::Tarsil::DB
