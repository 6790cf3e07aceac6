// The arguments of events that other libraries of the host define and raise. An event is known by the class of its
// arguments.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Enum.h"
#include "runtime/Type.h"

namespace Vantrel::Engine {
struct TarsilEventArgs;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Events {

ENUM(EventStatus, Succeeded = 0, Failed = -1, Cancelled = 1)

class TarsilEventArgs : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::TarsilEventArgs> m_pEventArgs;
public:
  using Engine = Vantrel::Engine::TarsilEventArgs;
  explicit TarsilEventArgs(Engine& args);
  Engine& native() const { return m_pEventArgs.getValidPtr(); }
  bool get_Cancellable() const;
  bool get_Cancel() const;
  void set_Cancel(bool cancel);                    // what is cancelled stays so
  Ref<DB::Document> documentForOperation() const;  // null: it concerns none
};

class PreEventArgs : public TarsilEventArgs {
public:
  using TarsilEventArgs::TarsilEventArgs;
};
class PreDocEventArgs : public PreEventArgs {
public:
  using PreEventArgs::PreEventArgs;
  Ref<DB::Document> get_Document() const;
};
class PostEventArgs : public TarsilEventArgs {
public:
  using TarsilEventArgs::TarsilEventArgs;
  EventStatus get_Status() const;
};
class PostDocEventArgs : public PostEventArgs {
public:
  using PostEventArgs::PostEventArgs;
  Ref<DB::Document> get_Document() const;
};

}  // namespace Vantrel::Tarsil::DB::Events
