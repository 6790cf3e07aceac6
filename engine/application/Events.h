// What the application tells those who listen, before or after something happens to a model. The observers live on the
// application, which hears of every document, or on one document.
//
// Whoever does such a thing says so in one call, which costs a test while nobody listens:
//   if (!application.raise<FileExportingEventArgs>(&document, path, format)) return Err::Cancelled;
#pragma once
#include "engine/document/IApplication.h"
#include "runtime/Enum.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {

using Tarsil::DB::DocumentType, Tarsil::DB::ElementId, Tarsil::DB::ImportExportFileFormat;
using Tarsil::DB::Events::TarsilAPIEventStatus, Tarsil::DB::Events::UndoOperation;

const EnumInfo& enumInfo(ModelEvent);

struct EventRules {
  unsigned application, document;  // what may not be done meanwhile: see ADocument::APILimitations
  bool cancellable;
  bool changes;  // handlers may change the document
};
const EventRules& rulesOf(ModelEvent event);

// --- what the events carry. It lives as long as its event.

struct TarsilAPIEventArgs : ReferenceableClass {
  const ModelEvent event;
  ADocument* const document;          // null: there is none yet, or none any more
  const TarsilAPIEventStatus status;  // of what is over
  bool cancelled = false;
  explicit TarsilAPIEventArgs(ModelEvent e, ADocument* d, TarsilAPIEventStatus s) : event(e), document(d), status(s) {}
  bool isCancellable() const { return rulesOf(event).cancellable; }
  void cancel();  // throws where it is too late
};
template<ModelEvent which> struct ArgsOf : TarsilAPIEventArgs {
  static constexpr ModelEvent event = which;
  using Head = ArgsOf;
  explicit ArgsOf(ADocument* d, TarsilAPIEventStatus s = TarsilAPIEventStatus::Succeeded)
      : TarsilAPIEventArgs(which, d, s) {}
};

struct DocumentChangedEventArgs : ArgsOf<ModelEvent::DocumentChanged>, DocumentChange {};
struct FailuresProcessingEventArgs : ArgsOf<ModelEvent::FailuresProcessing> {
  FailuresAccessor& failures;
  Tarsil::DB::FailureProcessingResult& result;  // that of the latest handler who set one
};

struct DocumentSavingEventArgs : ArgsOf<ModelEvent::DocumentSaving> {};
struct DocumentSavedEventArgs : ArgsOf<ModelEvent::DocumentSaved> {};
struct DocumentSavingAsEventArgs : ArgsOf<ModelEvent::DocumentSavingAs> {
  std::string pathName;
  bool isSavingAsMasterFile;  // as the central file that others work with
};
struct DocumentSavedAsEventArgs : ArgsOf<ModelEvent::DocumentSavedAs> {
  std::string originalPath;
  bool isSavingAsMasterFile;
};

struct DocumentClosingEventArgs : ArgsOf<ModelEvent::DocumentClosing> {
  int documentId;
};
struct DocumentClosedEventArgs : ArgsOf<ModelEvent::DocumentClosed> {
  int documentId;  // that of its closing
};
struct DocumentCreatingEventArgs : ArgsOf<ModelEvent::DocumentCreating> {
  std::string templatePath;
  DocumentType documentType;
};
struct DocumentCreatedEventArgs : ArgsOf<ModelEvent::DocumentCreated> {};
struct DocumentOpeningEventArgs : ArgsOf<ModelEvent::DocumentOpening> {
  std::string pathName;
  DocumentType documentType;
};
struct DocumentOpenedEventArgs : ArgsOf<ModelEvent::DocumentOpened> {};

struct FileImportingEventArgs : ArgsOf<ModelEvent::FileImporting> {
  std::string path;
  ImportExportFileFormat format;
};
struct FileImportedEventArgs : ArgsOf<ModelEvent::FileImported> {
  std::string path;
  ImportExportFileFormat format;
  ElementId importedInstanceId;
};
struct FileExportingEventArgs : ArgsOf<ModelEvent::FileExporting> {
  std::string path;
  ImportExportFileFormat format;
};
struct FileExportedEventArgs : ArgsOf<ModelEvent::FileExported> {
  std::string path;
  ImportExportFileFormat format;
};

using PrintSetting = Tarsil::Ref<Tarsil::Object>;  // the public object that says how; the model does not look inside
struct DocumentPrintingEventArgs : ArgsOf<ModelEvent::DocumentPrinting> {
  std::vector<ElementId> viewElementIds;
  PrintSetting settings;
};
struct DocumentPrintedEventArgs : ArgsOf<ModelEvent::DocumentPrinted> {
  std::vector<ElementId> printedViewElementIds, failedViewElementIds;
};
struct ViewPrintingEventArgs : ArgsOf<ModelEvent::ViewPrinting> {
  ElementId viewId;
  int index, totalViews;  // the first is 0
  PrintSetting settings;
};
struct ViewPrintedEventArgs : ArgsOf<ModelEvent::ViewPrinted> {
  ElementId viewId;
  int index, totalViews;
};

struct PartitionsSTCOptions {  // what a synchronisation gives back to the others, and how
  bool relinquishProjectStandardWorksets = false, relinquishFamilyWorksets = false, relinquishViewWorksets = false,
       relinquishUserCreatedWorksets = false, saveLocalFile = false, relinquishBorrowedElements = false,
       compactCentralFile = false;
};
struct DocumentSynchronizingWithCentralEventArgs : ArgsOf<ModelEvent::DocumentSynchronizingWithCentral> {
  std::string location, comments;
  PartitionsSTCOptions options;
};
struct DocumentSynchronizedWithCentralEventArgs : ArgsOf<ModelEvent::DocumentSynchronizedWithCentral> {};

// What an event carries that another library of the host defines: see interface/DB/events/eventTable.h.
struct TarsilEventArgs : ReferenceableClass {
  ADocument* document = nullptr;  // null: it concerns none
  EventRules rules = {0, 0, false, false};
  bool before = true;  // of what is about to happen; else of what is over
  int status = 0;      // of that; 84: cancelled
  bool cancelled = false;
};

}  // namespace Vantrel::Engine
