/*
 * Builds two tables from the one list in events.inc, the names of the events and their rules, by
 * expanding EVENT differently for each.
 */
#include "engine/application/Events.h"
#include "engine/document/ADocument.h"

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
  // The table has the order of events.inc, so ModelEvent must count from 0 in that same order.
  return rules[int(event)];
}

void TarsilAPIEventArgs::cancel() {
  if (!isCancellable()) throw InvalidOperationException("Event cannot be cancelled!");
  cancelled = true;
}

}  // namespace Vantrel::Engine
