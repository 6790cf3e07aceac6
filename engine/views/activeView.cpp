#include "engine/views/activeView.h"
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

struct ActiveViews : Service {
  kvx::map<int, ElementId> ofDocument;  // by its number, which no other document ever has
};

const DBView* getActiveView(const ADocument& document) {
  const auto& views = document.application().service<ActiveViews>().ofDocument;
  const auto found = views.find(document.number());
  return found == views.end() ? nullptr : document.find<DBView>((*found).second);
}
void setActiveView(const DBView& view) {
  view.document().application().service<ActiveViews>().ofDocument[view.document().number()] = view.id();
}

}  // namespace Vantrel::Engine
