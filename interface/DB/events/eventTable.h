// The handlers of events that other libraries of the host define, by the classes of their arguments. The application
// has one table, and each document has one. Not for add-ins.
//   EventTable::of(application).registerEvent(typeOf<SheetPrintedEventArgs>(), handler);
//   EventTable::of(application).RaiseTarsilEvent(ApplicationServices::Application::of(application),
//                                                New<SheetPrintedEventArgs>(args));
#pragma once
#include "engine/application/TarsilApplication.h"
#include "interface/core/Call.h"
#include "interface/DB/events/TarsilEventArgs.h"
#include "runtime/Delegate.h"

namespace Vantrel::Tarsil {

struct EventReturnCode {  // how the raising of an event went
  enum Code { Succeeded, NotNeeded, TransactionFailed, CancelledByUser, Disabled } code;
  const char* toString() const;
  friend bool operator==(const EventReturnCode&, const EventReturnCode&) = default;
};

class EventTable {
public:
  using Handler = EventHandler<DB::Events::TarsilEventArgs>;
  static EventTable& of(eng::TarsilApplication& application);
  static EventTable& of(eng::ADocument& document);

  void registerEvent(Type eventArgsType, const Handler& handler);
  void unRegisterEvent(Type eventArgsType, const Handler& handler);  // the latest of equal ones
  void unRegisterAll(const eng::AddIn& addIn);                       // that it registered
  static void DisableEventsForUILess();                              // throws where nobody looks at the application
  template<class Args> EventReturnCode RaiseTarsilEvent(const Ref<Object>& sender, const Ref<Args>& args) {
    return RaiseTarsilEvent(sender, typeOf<Args>(), args);
  }
  EventReturnCode RaiseTarsilEvent(const Ref<Object>& sender, Type key, const Ref<DB::Events::TarsilEventArgs>& args);

private:
  struct Entry {
    Type event;
    Handler handler;
    const eng::AddIn* addIn;
  };
  std::vector<Entry> entries_;
  std::optional<WeakPointer<eng::ADocument>> document_;  // none: the application's
};

struct MacroRegistration {
  Type event;
  EventTable::Handler handler;
  std::optional<WeakPointer<eng::ADocument>> document;  // none: at the application
  ~MacroRegistration();
};
// What macro code registers while it runs: it is taken back when the last reference goes, or Dispose is called.
class MacroEventInfo : public Owning<MacroRegistration> {
public:
  using Owning::Owning;
  using List = std::vector<Ref<MacroEventInfo>>;
  static void MarkMacroCodeExecuting(List& list);  // which gets the registrations from now on
  static void MarkMacroCodeNotExecuting();
  static bool IsMacroCodeExecuting();
};

}  // namespace Vantrel::Tarsil
