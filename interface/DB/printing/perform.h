// What the members have in common that keep choices for prints under names: those of PrintSetup and ViewSheetSetting.
#pragma once
#include "engine/printing/printViews.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil {

struct PrintRefusals {
  const char* inSession;  // the current choice has no name; null: it needs none
  const char* occupied;   // the host's own dialog is open
  const char* refused;
};
// With what the user of that document has chosen.
eng::PrintJob newPrintJob(eng::ADocument& settingsOf, std::vector<DB::ElementId> viewIds);
void requirePrintDialog(const eng::ADocument& document, const char* occupied);

// Writes what was changed in the current choice, performs the operation on it, and reads what is current then.
template<auto which, class P, class F> bool performChecked(P* self, const PrintRefusals& texts, F operation) {
  eng::ADocument& document = engine(self);
  auto& choice = eng::PrintService::of(document).sessionOf(document).*which;
  if (texts.inSession && !choice.getNamed(document)) throw Exceptions::InvalidOperationException(texts.inSession);
  requirePrintDialog(document, texts.occupied);
  self->write();
  if constexpr (std::is_void_v<decltype(operation(choice, document))>) operation(choice, document);
  else change(document, texts.refused, [&] { return operation(choice, document); });
  self->read();
  return true;
}

// perform<&eng::PrintSession::setting>(this, {…}, [](auto& choice, auto& document) { return choice.save(document); });
template<auto which, class P, class F>
bool perform(P* self, const PrintRefusals& texts, F operation, SourceLocation at = SourceLocation::current()) {
  return call([&] { return performChecked<which>(self, texts, operation); }, at);
}
template<auto which, class P, class F>
bool perform(P* self, const PrintRefusals& texts, F operation, const Arg<String>& name) {
  return call(
      [&](const std::string& text) {
        return performChecked<which>(
            self, texts, [&](auto& choice, eng::ADocument& document) { return operation(choice, document, text); });
      },
      name);
}

}  // namespace Vantrel::Tarsil
