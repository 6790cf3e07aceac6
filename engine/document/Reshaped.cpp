#include "engine/document/Reshaped.h"
#include <algorithm>
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

// An overview that nobody has used is not there, and names nobody: so it is in each model that was just opened.
void Reshaped::requireAll() {
  if (std::exchange(hasAll_, true)) return;
  for (const auto& c : ARuntimeClass::all())
    if (const OverviewOf overview = c->prototype ? c->prototype->getOverview() : nullptr) overview(document_);
}

// The first answer names all whose shapes follow from others, and later ones what has happened in between.
void Reshaped::begin(ADocument& document) {
  IApplication& application = document.application();
  const bool isWatched = application.hears(ModelEvent::DocumentChanged, &document) ||
                         (application.dynamicUpdate && application.dynamicUpdate->watchesShapes(document));
  if (!isWatched || document.number() == 0) return;
  auto& reshaped = document.overview<Reshaped>();
  reshaped.isListening_ = false;
  reshaped.requireAll();
  document.tellReshaped();
  reshaped.all_ = {}, reshaped.news_ = {};
  reshaped.isListening_ = true;
}

const kvx::set<ElementId>* Reshaped::sinceBegin(ADocument& document) {
  auto& reshaped = document.overview<Reshaped>();
  if (!reshaped.isListening_) return nullptr;
  document.tellReshaped();
  return &reshaped.all_;
}

kvx::set<ElementId> Reshaped::takeNews(ADocument& document) {
  auto& reshaped = document.overview<Reshaped>();
  if (reshaped.isListening_) document.tellReshaped();
  return std::exchange(reshaped.news_, {});
}

}  // namespace Vantrel::Engine
