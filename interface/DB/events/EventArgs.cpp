/*
 * Answers what event handlers ask by reading the engine's own argument objects, and gives
 * documents the methods that subscribe and unsubscribe handlers. Simple values are fetched with
 * get and a member pointer; what has to be wrapped, converted or changed runs inside call. The
 * argument wrappers keep no values themselves, so a result that is set or a cancellation goes
 * straight to the engine's object. Documents are handed out through one shared helper, which
 * passes on their absence as null.
 */
#include "interface/DB/events/EventArgs.h"
#include "engine/application/Events.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/core/Observer.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/printing/IPrintSetting.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

// The events that a document tells of itself.
#define DOCUMENT_EVENT(Name, ...)                                                                               \
  void Document::add_##Name(const EventHandler<Events::Name##EventArgs>& handler) { subscribe(this, handler); } \
  void Document::remove_##Name(const EventHandler<Events::Name##EventArgs>& handler) { unsubscribe(this, handler); }
#include "runtime/vocabulary/events.inc"

}  // namespace Vantrel::Tarsil::DB

namespace Vantrel::Tarsil::DB::Events {

// --- FailuresProcessingEventArgs

Ref<FailuresAccessor> FailuresProcessingEventArgs::GetFailuresAccessor() const {
  // Each call makes a new wrapper, so two accessors of the same event are different objects.
  return call([&] { return New<FailuresAccessor>(engine(this).failures); });
}
FailureProcessingResult FailuresProcessingEventArgs::GetProcessingResult() const {
  return call([&] { return engine(this).result; });
}
void FailuresProcessingEventArgs::SetProcessingResult(FailureProcessingResult result) {
  // Goes through edit, not engine, because it writes. It is a plain assignment: the last result
  // set replaces any earlier one, and GetProcessingResult then returns it.
  call([&] { edit(this)->result = result; });
}

// --- EventArgs

static Ref<DB::Document> documentIn(const eng::TarsilAPIEventArgs& args) {
  // Takes the base type of the engine's arguments, so events of different kinds can share it. The
  // test comes before the dereference because an event may have no document, as when opening one
  // has failed.
  return args.document ? DB::Document::of(*args.document) : nullptr;
}

// --- what all have in common

TarsilAPIEventArgs::TarsilAPIEventArgs(Engine& args) : m_wpRefObject(&args) {}
// Engine means the alias of the class whose method this is, or the nearest inherited one. The same
// expression therefore reads a different engine type in different classes, and a new class with
// fields of its own needs its own alias.
bool TarsilAPIEventArgs::get_Cancellable() const { return get<&Engine::isCancellable>(this); }
bool TarsilAPIEventArgs::IsCancelled() const { return get<&Engine::cancelled>(this); }
void TarsilAPIPreEventArgs::Cancel() {
  // Asks the engine to cancel instead of setting the flag that IsCancelled reads, so what
  // cancelling involves stays in one place.
  call([&] { engine(this).cancel(); });
}
Ref<DB::Document> TarsilAPIPreDocEventArgs::get_Document() const {
  return call([&] { return documentIn(engine(this)); });
}
Ref<DB::Document> TarsilAPIPostDocEventArgs::get_Document() const {
  return call([&] { return documentIn(engine(this)); });
}
// This class has no Engine alias of its own, so the base one applies: status has to be a member of
// the engine's base arguments, not of a single event's.
TarsilAPIEventStatus TarsilAPIPostEventArgs::get_Status() const { return get<&Engine::status>(this); }

// --- documents

UndoOperation DocumentChangedEventArgs::get_Operation() const { return get<&Engine::operation>(this); }
// This list and the two below are returned by value, so a handler may keep them after the event,
// when the arguments themselves can no longer be read.
std::vector<ElementId> DocumentChangedEventArgs::GetAddedElementIds() const { return get<&Engine::added>(this); }
std::vector<ElementId> DocumentChangedEventArgs::GetDeletedElementIds() const { return get<&Engine::deleted>(this); }
std::vector<ElementId> DocumentChangedEventArgs::GetModifiedElementIds() const { return get<&Engine::modified>(this); }
Ref<DB::Document> DocumentChangedEventArgs::GetDocument() const {
  return call([&] { return documentIn(engine(this)); });
}
std::vector<String> DocumentChangedEventArgs::GetTransactionNames() const {
  return call([&] {
    const std::vector<std::string>& names = engine(this).transactionNames;
    // The engine holds std::string and the interface gives out String, so the range constructor
    // converts name by name and keeps the order: "Draw", "Move" stay first and second. No names
    // give an empty vector.
    return std::vector<String>(names.begin(), names.end());
  });
}

String DocumentSavingAsEventArgs::get_PathName() const { return get<&Engine::pathName>(this); }
bool DocumentSavingAsEventArgs::get_IsSavingAsMasterFile() const { return get<&Engine::isSavingAsMasterFile>(this); }
String DocumentSavedAsEventArgs::get_OriginalPath() const { return get<&Engine::originalPath>(this); }
bool DocumentSavedAsEventArgs::get_IsSavingAsMasterFile() const { return get<&Engine::isSavingAsMasterFile>(this); }
int DocumentClosingEventArgs::get_DocumentId() const { return get<&Engine::documentId>(this); }
// The closed event offers no document, so this number is the only link to it. A handler that keeps
// data by document has to note the number at closing, while get_Document can still be asked.
int DocumentClosedEventArgs::get_DocumentId() const { return get<&Engine::documentId>(this); }
// Creating and opening offer no document either, as it does not exist yet; the handler has only
// the template or path and the type to decide by.
String DocumentCreatingEventArgs::get_Template() const { return get<&Engine::templatePath>(this); }
DocumentType DocumentCreatingEventArgs::get_DocumentType() const { return get<&Engine::documentType>(this); }
String DocumentOpeningEventArgs::get_PathName() const { return get<&Engine::pathName>(this); }
DocumentType DocumentOpeningEventArgs::get_DocumentType() const { return get<&Engine::documentType>(this); }

// --- other files

String FileImportingEventArgs::get_Path() const { return get<&Engine::path>(this); }
ImportExportFileFormat FileImportingEventArgs::get_Format() const { return get<&Engine::format>(this); }
String FileImportedEventArgs::get_Path() const { return get<&Engine::path>(this); }
ImportExportFileFormat FileImportedEventArgs::get_Format() const { return get<&Engine::format>(this); }
ElementId FileImportedEventArgs::get_ImportedInstanceId() const { return get<&Engine::importedInstanceId>(this); }
String FileExportingEventArgs::get_Path() const { return get<&Engine::path>(this); }
ImportExportFileFormat FileExportingEventArgs::get_Format() const { return get<&Engine::format>(this); }
String FileExportedEventArgs::get_Path() const { return get<&Engine::path>(this); }
ImportExportFileFormat FileExportedEventArgs::get_Format() const { return get<&Engine::format>(this); }

using Options = eng::PartitionsSTCOptions;
// Takes the name in both spellings because the preprocessor cannot change the case of a letter:
// OPTION(SaveLocalFile, saveLocalFile) defines get_SaveLocalFile, which reads saveLocalFile.
#define OPTION(Name, name) \
  bool SynchronizeWithCentralOptions::get_##Name() const { return get<&Options::name>(this); }
OPTION(RelinquishProjectStandardWorksets, relinquishProjectStandardWorksets)
OPTION(RelinquishFamilyWorksets, relinquishFamilyWorksets)
OPTION(RelinquishViewWorksets, relinquishViewWorksets)
OPTION(RelinquishUserCreatedWorksets, relinquishUserCreatedWorksets)
OPTION(SaveLocalFile, saveLocalFile)
OPTION(RelinquishBorrowedElements, relinquishBorrowedElements)
OPTION(CompactCentralFile, compactCentralFile)
#undef OPTION
String DocumentSynchronizingWithCentralEventArgs::get_Location() const { return get<&Engine::location>(this); }
String DocumentSynchronizingWithCentralEventArgs::get_Comments() const { return get<&Engine::comments>(this); }
Ref<SynchronizeWithCentralOptions> DocumentSynchronizingWithCentralEventArgs::get_Options() const {
  // Copies the engine's options to the heap and hands the copy to the new object, which owns it.
  // Each call gives another copy, and nothing done to one reaches the synchronisation.
  return call([&] { return New<SynchronizeWithCentralOptions>(Owner(new Options(engine(this).options))); });
}

// --- printing

std::vector<ElementId> DocumentPrintingEventArgs::GetViewElementIds() const {
  return get<&Engine::viewElementIds>(this);
}
Ref<IPrintSetting> DocumentPrintingEventArgs::get_Settings() const {
  return call([&] { return as<IPrintSetting>(engine(this).settings); });
}
std::vector<ElementId> DocumentPrintedEventArgs::GetPrintedViewElementIds() const {
  return get<&Engine::printedViewElementIds>(this);
}
// Kept apart from the printed views, so a handler that wants the whole outcome has to read both
// lists.
std::vector<ElementId> DocumentPrintedEventArgs::GetFailedViewElementIds() const {
  return get<&Engine::failedViewElementIds>(this);
}
// Counts from 0: of 3 views the last has index 2, so a text such as "3 of 3" needs the index plus
// 1.
int ViewPrintingEventArgs::get_Index() const { return get<&Engine::index>(this); }
int ViewPrintingEventArgs::get_TotalViews() const { return get<&Engine::totalViews>(this); }
Ref<IPrintSetting> ViewPrintingEventArgs::get_Settings() const {
  return call([&] { return as<IPrintSetting>(engine(this).settings); });
}
Ref<DB::View> ViewPrintingEventArgs::get_View() const {
  // The event carries just the id of the view, which is looked up in the document at each call.
  // The document is used without a test for null, so this event must have one.
  return call([&] { return wrap<DB::View>(engine(this).document->find(engine(this).viewId)); });
}
int ViewPrintedEventArgs::get_Index() const { return get<&Engine::index>(this); }
int ViewPrintedEventArgs::get_TotalViews() const { return get<&Engine::totalViews>(this); }
Ref<DB::View> ViewPrintedEventArgs::get_View() const {
  return call([&] { return wrap<DB::View>(engine(this).document->find(engine(this).viewId)); });
}

}  // namespace Vantrel::Tarsil::DB::Events
