// What the events of documents and of the application tell their handlers.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Events.h"
#include "runtime/failures/Failures.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
struct PartitionsSTCOptions;
struct TarsilAPIEventArgs;
}
namespace Vantrel::Tarsil::DB {
class Document;
class FailuresAccessor;
class IPrintSetting;
class View;
}
namespace Vantrel::Tarsil::DB::Events {

// What every event says. Arguments can be read while their event runs, not later.
class TarsilAPIEventArgs : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::TarsilAPIEventArgs> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::TarsilAPIEventArgs;
  explicit TarsilAPIEventArgs(Engine& args);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  bool get_Cancellable() const;
  bool IsCancelled() const;
};

class TarsilAPIPreEventArgs : public TarsilAPIEventArgs {  // of what is about to happen
public:
  using TarsilAPIEventArgs::TarsilAPIEventArgs;
  void Cancel();  // it does not happen, and no later handler hears of it
};
class TarsilAPIPreDocEventArgs : public TarsilAPIPreEventArgs {
public:
  using TarsilAPIPreEventArgs::TarsilAPIPreEventArgs;
  Ref<DB::Document> get_Document() const;
};

class TarsilAPIPostEventArgs : public TarsilAPIEventArgs {  // of what has happened, or has not
public:
  using TarsilAPIEventArgs::TarsilAPIEventArgs;
  TarsilAPIEventStatus get_Status() const;
};
class TarsilAPIPostDocEventArgs : public TarsilAPIPostEventArgs {
public:
  using TarsilAPIPostEventArgs::TarsilAPIPostEventArgs;
  Ref<DB::Document> get_Document() const;  // null when none came of it
};

class TarsilAPISingleEventArgs : public TarsilAPIEventArgs {  // of what has no before and after
public:
  using TarsilAPIEventArgs::TarsilAPIEventArgs;
};

// Events in the life of a document.
class DocumentChangedEventArgs : public TarsilAPISingleEventArgs {  // a transaction has ended, or was undone or redone
public:
  using Engine = Vantrel::Engine::DocumentChangedEventArgs;
  using TarsilAPISingleEventArgs::TarsilAPISingleEventArgs;
  UndoOperation get_Operation() const;
  // By this operation. What a transaction had added that is undone or rolled back is among the deleted; of one that is
  // rolled back, nobody had heard before: who keeps count leaves it out. Each ascending.
  std::vector<ElementId> GetAddedElementIds() const;
  std::vector<ElementId> GetDeletedElementIds() const;
  std::vector<ElementId> GetModifiedElementIds() const;
  Ref<DB::Document> GetDocument() const;
  std::vector<String> GetTransactionNames() const;
};

class DocumentSavingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSavingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
};
class DocumentSavedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSavedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};
class DocumentSavingAsEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSavingAsEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  String get_PathName() const;            // of the new file
  bool get_IsSavingAsMasterFile() const;  // as the central model of several people
};
class DocumentSavedAsEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSavedAsEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  String get_OriginalPath() const;  // empty when it had no file before
  bool get_IsSavingAsMasterFile() const;
};

class DocumentClosingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentClosingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  int get_DocumentId() const;
};
class DocumentClosedEventArgs : public TarsilAPIPostEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentClosedEventArgs;
  using TarsilAPIPostEventArgs::TarsilAPIPostEventArgs;
  int get_DocumentId() const;  // the one that its closing told
};

class DocumentCreatingEventArgs : public TarsilAPIPreEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentCreatingEventArgs;
  using TarsilAPIPreEventArgs::TarsilAPIPreEventArgs;
  String get_Template() const;  // its file; empty: there is none
  DB::DocumentType get_DocumentType() const;
};
class DocumentCreatedEventArgs : public TarsilAPIPostDocEventArgs {  // also of one that could not be made: it is null
public:
  using Engine = Vantrel::Engine::DocumentCreatedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};
class DocumentOpeningEventArgs : public TarsilAPIPreEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentOpeningEventArgs;
  using TarsilAPIPreEventArgs::TarsilAPIPreEventArgs;
  String get_PathName() const;
  DB::DocumentType get_DocumentType() const;
};
class DocumentOpenedEventArgs : public TarsilAPIPostDocEventArgs {  // also of one that could not be opened: it is null
public:
  using Engine = Vantrel::Engine::DocumentOpenedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};

// Events of files that a document reads or writes beside its own, and of the central file that several work with.
class FileImportingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::FileImportingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  String get_Path() const;
  ImportExportFileFormat get_Format() const;
};
class FileImportedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::FileImportedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  String get_Path() const;
  ImportExportFileFormat get_Format() const;
  ElementId get_ImportedInstanceId() const;  // invalid: the file became no single element
};
class FileExportingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::FileExportingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  String get_Path() const;
  ImportExportFileFormat get_Format() const;
};
class FileExportedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::FileExportedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  String get_Path() const;
  ImportExportFileFormat get_Format() const;
};

// What a synchronisation gives back to the others, and how. A copy: it may outlive the event.
class SynchronizeWithCentralOptions : public Owning<Vantrel::Engine::PartitionsSTCOptions> {
public:
  using Owning::Owning;
  bool get_RelinquishProjectStandardWorksets() const;
  bool get_RelinquishFamilyWorksets() const;
  bool get_RelinquishViewWorksets() const;
  bool get_RelinquishUserCreatedWorksets() const;
  bool get_SaveLocalFile() const;
  bool get_RelinquishBorrowedElements() const;
  bool get_CompactCentralFile() const;
};
class DocumentSynchronizingWithCentralEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSynchronizingWithCentralEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  String get_Location() const;  // of the central file
  String get_Comments() const;
  Ref<SynchronizeWithCentralOptions> get_Options() const;
};
class DocumentSynchronizedWithCentralEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentSynchronizedWithCentralEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};

// Events of a document that is printed, as a whole and view by view.
class DocumentPrintingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentPrintingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  Ref<IPrintSetting> get_Settings() const;
  std::vector<ElementId> GetViewElementIds() const;
};
class DocumentPrintedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentPrintedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  std::vector<ElementId> GetPrintedViewElementIds() const;
  std::vector<ElementId> GetFailedViewElementIds() const;
};

class ViewPrintingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::ViewPrintingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  int get_Index() const;  // of this view; the first is 0
  int get_TotalViews() const;
  Ref<IPrintSetting> get_Settings() const;
  Ref<DB::View> get_View() const;
};
class ViewPrintedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::ViewPrintedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  int get_Index() const;
  int get_TotalViews() const;
  Ref<DB::View> get_View() const;
};

// A transaction ends with failures that its own preprocessor has left.
class FailuresProcessingEventArgs : public TarsilAPISingleEventArgs {
public:
  using Engine = Vantrel::Engine::FailuresProcessingEventArgs;
  using TarsilAPISingleEventArgs::TarsilAPISingleEventArgs;
  Ref<FailuresAccessor> GetFailuresAccessor() const;
  FailureProcessingResult GetProcessingResult() const;  // Continue, unless a handler has set another
  void SetProcessingResult(FailureProcessingResult result);
};

}  // namespace Vantrel::Tarsil::DB::Events
