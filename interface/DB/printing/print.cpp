// Prints views, without a print manager.
#include <algorithm>
#include "engine/application/TarsilApplication.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/printing/perform.h"
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil {

// The ids are taken by value, so the reversal below leaves the caller's list alone. Session
// choices and parameters both come from settingsOf, which need not be the document whose views are
// printed.
eng::PrintJob newPrintJob(eng::ADocument& settingsOf, std::vector<DB::ElementId> viewIds) {
  eng::PrintService& service = eng::PrintService::of(settingsOf);
  const eng::PrintSession& session = service.sessionOf(settingsOf);
  // Turns the whole job around: ids 4, 7, 9 are printed as 9, 7, 4.
  if (session.choices.reverse) std::reverse(viewIds.begin(), viewIds.end());
  // The wrapper is fetched for two uses: its parameters are checked in the next step, and it
  // travels with the job as the setting that was used.
  const Ref<DB::IPrintSetting> setting = New<DB::PrintSetup>(settingsOf)->get_CurrentPrintSetting();
  setting->get_PrintParameters();  // refuses what the printer does not have
  // This is a copy. fit() adapts it to the device for this job, while the setting in the session
  // keeps the values that the user chose. It is made after the check above, so a refused setting
  // never gets as far as a job.
  eng::PrintParameters parameters = session.setting.get(settingsOf);
  service.deviceOf(settingsOf).fit(parameters);
  return {std::move(viewIds), session.choices, std::move(parameters), {}, as<Object>(setting)};
}

namespace DB {

using namespace Exceptions;
using Status = Events::TarsilAPIEventStatus;

// The settings of the document that the user works with, or of the one that is printed: also where he works with none.
static eng::PrintJob jobFor(eng::ADocument& document, std::vector<ElementId> viewIds, const eng::DBView* viewTemplate,
                            bool useCurrentPrintSettings) {
  // May be null, which the condition below must test before it dereferences the pointer.
  eng::ADocument* active = eng::TarsilApplication::of(document).activeDocument.ptr();
  // The condition covers both operands of &&: only true together with an active document takes the
  // active one. With false, or with no active document, the settings come from the printed
  // document itself.
  eng::PrintJob job = newPrintJob(useCurrentPrintSettings && active ? *active : document, std::move(viewIds));
  if (viewTemplate) job.viewTemplateId = viewTemplate->id();
  return job;
}

// --- one view

bool View::get_CanBePrinted() const { return get<&Engine::canBePrinted>(this); }
// The short forms fill in what is missing, no template and the current settings, and all end in
// the last overload, where the checks are made.
void View::Print() { Print(nullptr, true); }
void View::Print(const Ref<View>& viewTemplate) { Print(viewTemplate, true); }
void View::Print(bool useCurrentPrintSettings) { Print(nullptr, useCurrentPrintSettings); }
void View::Print(const Ref<View>& viewTemplate, bool useCurrentPrintSettings) {
  call(
      this,
      [&](const eng::DBView* settings) {
        eng::ADocument& document = documentOf(this);
        validateNotLimited(document, eng::ADocument::Printing, "Print");
        // Tested before the job is built, so a view that cannot be printed is refused before
        // printer settings are looked at.
        if (!engine(this).canBePrinted()) throw InvalidOperationException("This view can not be printed.");
        const eng::PrintJob job = jobFor(document, {engine(this).id()}, settings, useCurrentPrintSettings);
        // A cancelled print is reported just like a failed one here; Document::Print tells the two
        // apart.
        if (printViews(document, job).status != Status::Succeeded)
          throw InvalidOperationException("Can not print the specified view");
      },
      OPTIONAL(viewTemplate));
}

// --- several

void Document::Print(const Ref<ViewSet>& views) { Print(views, nullptr, true); }
void Document::Print(const Ref<ViewSet>& views, const Ref<View>& viewTemplate) { Print(views, viewTemplate, true); }
void Document::Print(const Ref<ViewSet>& views, bool useCurrentPrintSettings) {
  Print(views, nullptr, useCurrentPrintSettings);
}
// The shorter overloads end here. Limits and views are checked first, then one job is made for the
// whole set, so that reversing applies across all its views.
void Document::Print(const Ref<ViewSet>& views, const Ref<View>& viewTemplate, bool useCurrentPrintSettings) {
  call(
      this,
      [&](const Ref<ViewSet>& given, const eng::DBView* settings) {
        eng::ADocument& document = engine(this);
        validateNotLimited(document, eng::ADocument::Printing, "Print");
        // The whole set is gone through before anything is printed: if the third of three views is
        // unprintable, the first two are not printed either. Unlike printable() for view sheet
        // sets, this stops at the first bad view and names only that one.
        for (const Ref<View>& view : given) {
          if (!view) throw ArgumentException("Set contains a null element!", "views");
          if (!engine(view).canBePrinted())
            throw InvalidOperationException(engine(view).getName() + " is not a printable view!");
        }
        // Only Succeeded returns quietly. Cancelled and Failed throw different exception types, so
        // a caller can tell a print that was called off from one that went wrong.
        switch (printDocument(document, jobFor(document, idsOf(given), settings, useCurrentPrintSettings)).status) {
          case Status::Succeeded:
            return;
          case Status::Cancelled:
            throw OperationCanceledException("The print event is cancelled.");
          case Status::Failed:
            throw ApplicationException("At least one view from the view set could not be printed.");
        }
      },
      ARG(views), OPTIONAL(viewTemplate));
}

}  // namespace DB

}  // namespace Vantrel::Tarsil
