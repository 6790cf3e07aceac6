// Who deals with failures in the whole application, and what kinds of them there are.
#include "engine/document/FailuresAccessor.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailureDefinition.h"
#include "interface/DB/failures/FailuresAccessor.h"

namespace Vantrel::Tarsil::ApplicationServices {

// Lets the engine call an add-in's processor: it takes the engine's types, wraps them as interface
// objects and hands them to the processor it was made with.
class IFailuresProcessorBridge final : public eng::IFailuresProcessor, Bridge<DB::IFailuresProcessor> {
public:
  using Bridge::Bridge;
  DB::FailureProcessingResult processFailures(eng::FailuresAccessor& failures) override {
    // Each call gets a new interface accessor around the engine's failures.
    return out([&] { return object().ProcessFailures(New<DB::FailuresAccessor>(failures)); });
  }
  void dismiss(eng::ADocument& document) override {
    out([&] { object().Dismiss(DB::Document::of(document)); });
  }
};

Ref<DB::FailureDefinitionRegistry> Application::GetFailureDefinitionRegistry() {
  return call([] { return New<DB::FailureDefinitionRegistry>(eng::FailureDefinitionRegistry::get()); });
}
void Application::RegisterFailuresProcessor(const Ref<DB::IFailuresProcessor>& processor) {
  call(
      [](const Ref<DB::IFailuresProcessor>& p) {
        eng::TarsilApplication& application = *eng::TarsilApplication::getApplication_();
        auto& failures = application.service<eng::FailuresProcessing>();
        // There is one slot for the whole application, so a later registration replaces the
        // processor before it.
        failures.processor = RefPtr(new IFailuresProcessorBridge(p));
        // The add-in active at this moment is kept beside its processor. Both have to change
        // together, or the processor would be credited to another add-in.
        failures.addIn = application.activeAddIn();
      },
      ARG(processor));
}

}  // namespace Vantrel::Tarsil::ApplicationServices
