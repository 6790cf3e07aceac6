// Prints views: into a file, or on a printer.
#pragma once
#include "engine/application/Events.h"
#include "engine/printing/PrintService.h"

namespace Vantrel::Engine {

struct PrintJob {
  std::vector<ElementId> viewIds;  // in their order
  PrintChoices choices;
  PrintParameters parameters;
  ElementId viewTemplateId{};  // all look as it says; invalid: each as it is
  PrintSetting settings{};     // for the handlers of its events
};
struct PrintOutcome {
  TarsilAPIEventStatus status;  // Failed: one of them, at least
  std::vector<ElementId> printed{}, failed{};
};

// A view that a handler cancels counts as failed. The journal says why something failed. Where it is clear from the
// beginning that nothing can be printed, these throw, and no handler hears of it.
PrintOutcome printViews(ADocument& document, const PrintJob& job);     // with an event for each view
PrintOutcome printDocument(ADocument& document, const PrintJob& job);  // and one for them all

}  // namespace Vantrel::Engine
