/*
 * Handlers work on the engine's own argument object here, not on a copy, so a cancellation set
 * through set_Cancel is what EventTable::RaiseTarsilEvent reads once the handler returns.
 */
#include "interface/DB/events/TarsilEventArgs.h"
#include "engine/application/Events.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Events {

TarsilEventArgs::TarsilEventArgs(Engine& args) : m_pEventArgs(&args) {}
bool TarsilEventArgs::get_Cancellable() const {
  return call([&] { return engine(this).rules.cancellable; });
}
bool TarsilEventArgs::get_Cancel() const {
  return call([&] { return engine(this).before && engine(this).cancelled; });
}
void TarsilEventArgs::set_Cancel(bool cancel) {
  call([&] {
    if (cancel && !get_Cancellable()) throw Exceptions::InvalidOperationException("Event cannot be cancelled!");
    // Setting false while nothing is cancelled passes without effect; only taking back a
    // cancellation throws.
    if (!cancel && get_Cancel()) throw Exceptions::InvalidOperationException("Event cannot be un-cancelled!");
    // Takes the value of before, so an event raised after the fact stays uncancelled even where
    // its rules allow cancelling.
    if (cancel) engine(this).cancelled = engine(this).before;
  });
}
Ref<DB::Document> TarsilEventArgs::documentForOperation() const {
  return call([&]() -> Ref<DB::Document> {
    eng::ADocument* document = engine(this).document;
    return document ? DB::Document::of(*document) : nullptr;
  });
}
Ref<DB::Document> PreDocEventArgs::get_Document() const { return documentForOperation(); }
Ref<DB::Document> PostDocEventArgs::get_Document() const { return documentForOperation(); }

EventStatus PostEventArgs::get_Status() const {
  return call([&] {
    const int status = engine(this).status;
    // 0 is success and 84 a cancellation; other values, such as 5, count as failure.
    return status == 0 ? EventStatus::Succeeded : status == 84 ? EventStatus::Cancelled : EventStatus::Failed;
  });
}

}  // namespace Vantrel::Tarsil::DB::Events
