// What every event says. Arguments can be read while their event runs, not later.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Events.h"

namespace Vantrel::Engine {
struct TarsilAPIEventArgs;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Events {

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

}  // namespace Vantrel::Tarsil::DB::Events
