// The accessors of all events.
#include "engine/document/FailuresAccessor.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Observer.h"
#include "interface/DB/events/EventArgs.h"

namespace Vantrel::Tarsil::ApplicationServices {

// Each EVENT line in events.inc expands to two methods: add_ hands the handler to subscribe, and
// remove_ hands it to unsubscribe. The event's name also fixes the argument type, so
// DocumentSaving takes handlers of DocumentSavingEventArgs.
#define EVENT(Name, ...)                                                                                               \
  void Application::add_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler) { subscribe(this, handler); } \
  void Application::remove_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler) {                          \
    unsubscribe(this, handler);                                                                                        \
  }
#include "runtime/vocabulary/events.inc"

}  // namespace Vantrel::Tarsil::ApplicationServices
