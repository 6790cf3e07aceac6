#include "engine/application/Events.h"
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

namespace {

constexpr unsigned closing = ADocument::Closing, saving = ADocument::Saving,
                   files = ADocument::Creating | ADocument::Opening,
                   output = ADocument::Saving | ADocument::Printing | ADocument::Exporting;

struct EventRow {
  ModelEvent event;
  EventRules rules;
};
using enum ModelEvent;
// In the order of the enumeration. A handler that closed its document would take it from under those who work with it.
constexpr EventRow rows[] = {
    // event, limits of the application and of the document, cancellable, handlers may change the document
    {DocumentChanged, {0, closing | saving, false, false}},
    {FailuresProcessing, {0, closing | saving, false, true}},
    {DocumentSaving, {0, closing | saving, true, true}},
    {DocumentSaved, {0, closing | saving, false, true}},
    {DocumentSavingAs, {0, closing | saving, true, true}},
    {DocumentSavedAs, {0, closing | saving, false, true}},
    {DocumentPrinting, {output, closing, true, true}},
    {DocumentPrinted, {output, closing, false, true}},
    {ViewPrinting, {output, closing, true, true}},
    {ViewPrinted, {output, closing, false, true}},
    {DocumentClosing, {0, closing, true, true}},
    {DocumentClosed, {0, 0, false, false}},
    {DocumentCreating, {files, 0, true, false}},
    {DocumentCreated, {files, closing, false, true}},
    {FileImporting, {0, closing | ADocument::Importing, true, true}},
    {FileImported, {0, closing | ADocument::Importing, false, true}},
    {FileExporting, {0, closing | ADocument::Exporting, true, true}},
    {FileExported, {0, closing | ADocument::Exporting, false, true}},
    {DocumentOpening, {files, 0, true, false}},
    {DocumentOpened, {files, closing, false, true}},
    {DocumentSynchronizingWithCentral, {0, closing | saving, true, true}},
    {DocumentSynchronizedWithCentral, {0, closing | saving, false, true}},
};
constexpr bool inOrder() {
  int i = 0;
  for (const EventRow& row : rows)
    if (int(row.event) != i++) return false;
  return i == int(Count);
}
static_assert(inOrder());

}  // namespace

const EnumInfo& enumInfo(ModelEvent) {
  static constexpr EnumInfo::Member members[]{
#define EVENT(Name) {int(Name), #Name},
#include "runtime/vocabulary/events.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EventRules& rulesOf(ModelEvent event) { return rows[int(event)].rules; }

void TarsilAPIEventArgs::cancel() {
  if (!isCancellable()) throw InvalidOperationException("Event cannot be cancelled!");
  cancelled = true;
}

}  // namespace Vantrel::Engine
