/*
 * Keeps the active view and the display of masses for each document in one service of the
 * application, outside the document itself. Setters overwrite the entry under the document's
 * number; getters add none when it is missing.
 */
#include "engine/views/activeView.h"
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

struct ActiveViews : Service {  // by the number of the document, which no other one ever has
  kvx::map<int, ElementId> ofDocument;
  kvx::map<int, MassDisplayTemporaryOverrideType> masses;
};

const DBView* getActiveView(const ADocument& document) {
  const auto& views = document.application().service<ActiveViews>().ofDocument;
  const auto found = views.find(document.number());
  // The id is looked up in the document each time, so no pointer to a deleted view is kept.
  return found == views.end() ? nullptr : document.find<DBView>((*found).second);
}
void setActiveView(const DBView& view) {
  view.document().application().service<ActiveViews>().ofDocument[view.document().number()] = view.id();
}

MassDisplayTemporaryOverrideType getMassDisplay(const ADocument& document) {
  const auto& masses = document.application().service<ActiveViews>().masses;
  const auto found = masses.find(document.number());
  // Until somebody sets it, the settings of the view decide.
  return found == masses.end() ? MassDisplayTemporaryOverrideType::ShowMassByViewSettings : (*found).second;
}
void setMassDisplay(const ADocument& document, MassDisplayTemporaryOverrideType how) {
  document.application().service<ActiveViews>().masses[document.number()] = how;
}

}  // namespace Vantrel::Engine
