/*
 * Keeps who watches whom as elements of their own, and finds what an element watches through the
 * records that name it as watcher. Links and local elements share one search, told apart by
 * isLinked.
 */
#include "engine/monitoring/Monitoring.h"

namespace Vantrel::Engine {

void Monitoring::start(ADocument& document, ElementId watcherId, ElementId watchedId, bool isLinked) {
  const auto made = document.add<Monitoring>();
  made->watcherId = watcherId;
  made->watchedId = watchedId;
  made->isLinked = isLinked;
}

static std::vector<ElementId> watchedBy(const Element& watcher, bool isLinked) {
  std::vector<ElementId> ids;
  for (const Monitoring* m : watcher.document().users<&Monitoring::watcherId>(watcher.id()))
    if (m->isLinked == isLinked) ids.push_back(m->watchedId);
  return ids;
}
std::vector<ElementId> getMonitoredLinkElementIds(const Element& watcher) { return watchedBy(watcher, true); }
std::vector<ElementId> getMonitoredLocalElementIds(const Element& watcher) { return watchedBy(watcher, false); }

}  // namespace Vantrel::Engine
