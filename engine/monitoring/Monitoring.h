// Elements that watch others, so that users hear of it when those change: a wall that was copied from the architect's
// model, or from another place in this one.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Monitoring : public ElementClass<Monitoring, InternalElement> {
public:
  FIELD(ElementId, watcherId, {}, Link::DiesWith);
  FIELD(ElementId, watchedId, {}, Link::DiesWith);  // in this model, or the link to the model that it stands in
  FIELD(bool, isLinked);

  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const Monitoring&>(other);
    return watcherId == o.watcherId && watchedId == o.watchedId;
  }
  static void start(ADocument& document, ElementId watcherId, ElementId watchedId, bool isLinked = false);
};

std::vector<ElementId> getMonitoredLinkElementIds(const Element& watcher);
std::vector<ElementId> getMonitoredLocalElementIds(const Element& watcher);

}  // namespace Vantrel::Engine
