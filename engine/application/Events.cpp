#include "engine/application/Events.h"
#include <optional>
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Engine {

const EnumInfo& enumInfo(ModelEvent) {
  static constexpr EnumInfo::Member members[]{
#define EVENT(Name, ...) {int(ModelEvent::Name), #Name},
#include "runtime/vocabulary/events.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EventRules& rulesOf(ModelEvent event) {
  using enum ADocument::APILimitations;
  static constexpr EventRules rules[] = {
#define EVENT(Name, application, document, cancellable, changes) {application, document, cancellable, changes},
#include "runtime/vocabulary/events.inc"
  };
  return rules[int(event)];
}

void TarsilAPIEventArgs::cancel() {
  if (!isCancellable()) throw InvalidOperationException("Event cannot be cancelled!");
  cancelled = true;
}

void TarsilApplication::limited(const EventRules& rules, ADocument* document, FunctionRef<void()> handlers) {
  const struct Limits {
    unsigned& now;
    const unsigned outer = now;
    ~Limits() { now = outer; }
  } limits{limitations_};
  limitations_ |= rules.application;
  std::optional<ADocument::APILimitationSetter> meanwhile;
  if (document) meanwhile.emplace(*document, rules.document | (rules.changes ? 0u : ADocument::Changing));
  handlers();
}

void TarsilApplication::tell(TarsilAPIEventArgs& args) {
  const auto hear = [&](Observers& observers) {
    if (const RefPtr<EventObserver> o = observers.of(args.event); o && !args.cancelled) o->handleBaseEvent(args);
  };
  limited(rulesOf(args.event), args.document, [&] {
    hear(observers);
    if (args.document) hear(args.document->observers);
  });
}

}  // namespace Vantrel::Engine
