// Events of files that a document reads or writes beside its own, and of the central file that several work with.
#pragma once
#include "interface/DB/Events/TarsilAPIEventArgs.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
struct PartitionsSTCOptions;
}
namespace Vantrel::Tarsil::DB::Events {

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
  ElementId get_ImportedInstanceId() const;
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

}  // namespace Vantrel::Tarsil::DB::Events
