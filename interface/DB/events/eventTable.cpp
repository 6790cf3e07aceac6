/*
 * Keeps the handlers in registration order, one table for the application and one for each
 * document, all inside a single service of the application. Raising an event copies the matching
 * entries, runs them under the event's rules and stops at the first cancellation. While macro code
 * runs, each registration is also recorded in the macro's list, and destroying that record removes
 * the handler again.
 */
#include "interface/DB/events/eventTable.h"
#include <algorithm>
#include <map>
#include "interface/core/exports.h"
#include "interface/core/Observer.h"

namespace Vantrel::Tarsil {

const char* EventReturnCode::toString() const {
  static constexpr const char* texts[] = {"Succeeded", "NotNeeded", "TransactionFailed", "CancelledByUser", "Disabled"};
  // The check comes before the indexing because a code can be cast from any number: 7 gives the
  // unknown text. The texts must stay in the order of Code.
  return code >= Succeeded && code <= Disabled ? texts[code] : "** UNKNOWN EVENT RETURN CODE **";
}

struct EventTables : eng::Service {
  EventTable application;
  std::map<int, EventTable> documents;    // by their numbers
  MacroEventInfo::List* macro = nullptr;  // while macro code runs
  void dismiss(const eng::AddIn& addIn) override {
    application.unRegisterAll(addIn);
    for (auto& [number, table] : documents) table.unRegisterAll(addIn);
  }
};

EventTable& EventTable::of(eng::TarsilApplication& application) {
  return application.service<EventTables>().application;
}
EventTable& EventTable::of(eng::ADocument& document) {
  auto& tables = document.application().service<EventTables>().documents;
  // Swept whenever a document's table is asked for. Erasing from a std::map leaves references to
  // the remaining tables valid.
  std::erase_if(tables, [&](const auto& table) {  // those of closed documents
    return std::ranges::none_of(eng::TarsilApplication::of(document).documents(),
                                [&](const auto& open) { return open->number() == table.first; });
  });
  EventTable& table = tables[document.number()];
  table.document_.emplace(&document);
  return table;
}

void EventTable::registerEvent(Type eventArgsType, const Handler& handler) {
  eng::TarsilApplication& application = *eng::TarsilApplication::getApplication_();
  // The add-in active now is noted as the owner, by which unRegisterAll finds the entry later.
  entries_.push_back({eventArgsType, handler, application.activeAddIn()});
  if (MacroEventInfo::List* macro = application.service<EventTables>().macro)
    macro->push_back(New<MacroEventInfo>(Owner(new MacroRegistration{eventArgsType, handler, document_})));
}
void EventTable::unRegisterEvent(Type eventArgsType, const Handler& handler) {
  const auto found = std::find_if(entries_.rbegin(), entries_.rend(),
                                  [&](const Entry& e) { return e.event == eventArgsType && e.handler == handler; });
  // The search runs backwards, and base() of a reverse iterator points one past its element, so
  // the step by next is needed to erase the entry found and not its neighbour.
  if (found != entries_.rend()) entries_.erase(std::next(found).base());
}
void EventTable::unRegisterAll(const eng::AddIn& addIn) {
  std::erase_if(entries_, [&](const Entry& e) { return e.addIn == &addIn; });
}

MacroRegistration::~MacroRegistration() {
  // A record can outlive the application, and then there is no table left to look up.
  if (!eng::IApplication::running()) return;
  if (!document) EventTable::of(*eng::TarsilApplication::getApplication_()).unRegisterEvent(event, handler);
  else if (eng::ADocument* d = document->ptr()) EventTable::of(*d).unRegisterEvent(event, handler);
}
static MacroEventInfo::List*& macroList() {
  return eng::TarsilApplication::getApplication_()->service<EventTables>().macro;
}
// Only the address is kept, so the list must live until MarkMacroCodeNotExecuting is called.
void MacroEventInfo::MarkMacroCodeExecuting(List& list) { macroList() = &list; }
void MacroEventInfo::MarkMacroCodeNotExecuting() { macroList() = nullptr; }
bool MacroEventInfo::IsMacroCodeExecuting() { return macroList(); }

void EventTable::DisableEventsForUILess() {
  if (!eng::TarsilApplication::getApplication_()->showToUser)
    throw Exceptions::InvalidOperationException("Can not register event in UI-less mode");
}

EventReturnCode EventTable::RaiseTarsilEvent(const Ref<Object>& sender, Type key,
                                             const Ref<DB::Events::TarsilEventArgs>& args) {
  std::vector<Entry> handlers = entries_;  // a handler may take away itself or others
  std::erase_if(handlers, [&](const Entry& e) { return e.event != key; });
  if (handlers.empty()) return {EventReturnCode::NotNeeded};
  eng::TarsilEventArgs& native = args->native();
  std::string event = key.get_FullName();
  event.erase(0, event.rfind('.') + 1);
  // Reduces the full class name to the event's name: a class SheetPrintingEventArgs gives
  // "SheetPrinting", whatever namespace stands before it.
  event = event.substr(0, event.find("EventArgs"));
  const APIControlScope control;
  eng::EventRules rules = native.rules;
  // Changes the local copy; the rules in the arguments stay as the raiser set them.
  rules.document |= eng::ADocument::Closing;
  eng::TarsilApplication::getApplication_()->limited(rules, native.document, [&] {
    for (const Entry& e : handlers) {
      runHandler(native.document, event, e.addIn, native.cancelled, [&] { e.handler(sender, args); });
      if (native.cancelled) break;
    }
  });
  return {native.cancelled ? EventReturnCode::CancelledByUser : EventReturnCode::Succeeded};
}

}  // namespace Vantrel::Tarsil
