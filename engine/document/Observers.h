// Those who listen to events, of one document or of the application, which hears of all. What an event tells them is in
// engine/application/Events.h.
#pragma once
#include "foundation/Ownership.h"

namespace Vantrel::Engine {

struct AddIn;
struct TarsilAPIEventArgs;

enum class ModelEvent {
#define EVENT(Name, ...) Name,
#include "runtime/vocabulary/events.inc"
  Count
};

class EventObserver : public ThreadSafeReferenceCount {  // counted: a handler may take away the last one of its event
public:
  virtual ~EventObserver() = default;
  virtual bool hasDelegates() const = 0;
  virtual void removeDelegates(const AddIn& addIn) = 0;  // all that it registered
  virtual void handleBaseEvent(TarsilAPIEventArgs& args) = 0;
};

class Observers {  // of one owner, one for each event
  RefPtr<EventObserver> byEvent_[int(ModelEvent::Count)];
public:
  void removeDelegates(const AddIn& addIn) {
    for (const RefPtr<EventObserver>& o : byEvent_)
      if (o) o->removeDelegates(addIn);
  }
  RefPtr<EventObserver>& of(ModelEvent event) { return byEvent_[int(event)]; }
  bool hear(ModelEvent event) const {
    const RefPtr<EventObserver>& o = byEvent_[int(event)];
    return o && o->hasDelegates();
  }
};

}  // namespace Vantrel::Engine
