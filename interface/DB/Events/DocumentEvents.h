// Events in the life of a document.
#pragma once
#include <vector>
#include "interface/DB/Events/TarsilAPIEventArgs.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB::Events {

class DocumentChangedEventArgs : public TarsilAPISingleEventArgs {  // a transaction has ended, or was undone or redone
public:
  using Engine = Vantrel::Engine::DocumentChangedEventArgs;
  using TarsilAPISingleEventArgs::TarsilAPISingleEventArgs;
  // Ask this first: the same ids mean different things after an undo than after a commit.
  UndoOperation get_Operation() const;
  // By this operation. What an undone transaction had added is among the deleted. Each ascending.
  std::vector<ElementId> GetAddedElementIds() const;
  // Undoing a transaction that had added 15 and 12 gives 12, 15 here.
  std::vector<ElementId> GetDeletedElementIds() const;
  std::vector<ElementId> GetModifiedElementIds() const;
  Ref<DB::Document> GetDocument() const;
  // A list, so a handler mustn't count on a single name.
  std::vector<String> GetTransactionNames() const;
};

// Adds nothing to its base, yet must be a type of its own, since handlers are told apart by the
// type of their arguments.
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
  // The saving event tells the new path, the saved one below tells the old.
  String get_PathName() const;  // of the new file
  bool get_IsSavingAsMasterFile() const;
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
  // A handler that must recognise the document after it has closed should note this number now.
  int get_DocumentId() const;
};
// Built on the base without Doc, unlike the other events here that come after the fact: the
// document is gone, and the number is all that tells which one it was.
class DocumentClosedEventArgs : public TarsilAPIPostEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentClosedEventArgs;
  using TarsilAPIPostEventArgs::TarsilAPIPostEventArgs;
  int get_DocumentId() const;  // the one that its closing told
};

// There is no document yet, hence the base without Doc; the template and the kind of document are
// told instead.
class DocumentCreatingEventArgs : public TarsilAPIPreEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentCreatingEventArgs;
  using TarsilAPIPreEventArgs::TarsilAPIPreEventArgs;
  String get_Template() const;
  DB::DocumentType get_DocumentType() const;
};
// From here on there is a document, so the base is the one with Doc again.
class DocumentCreatedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentCreatedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};
// As with creating, only the path and the kind can be told, since the document isn't open yet.
class DocumentOpeningEventArgs : public TarsilAPIPreEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentOpeningEventArgs;
  using TarsilAPIPreEventArgs::TarsilAPIPreEventArgs;
  String get_PathName() const;
  DB::DocumentType get_DocumentType() const;
};
// Follows the opening event and has the document in place of its path and kind.
class DocumentOpenedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentOpenedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
};

}  // namespace Vantrel::Tarsil::DB::Events
