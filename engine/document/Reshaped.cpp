#include "engine/document/Reshaped.h"
#include <algorithm>
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

static FieldSet valuesIn(const ARuntimeClass& c) { return c.bitOf(&Element::boundParameters); }
FieldSet fieldsOfShape(const ARuntimeClass& c) { return c.shaping | valuesIn(c); }

// Texts draw nothing, and the parameters of a project no more than they.
static bool drawsOtherwise(const Element& before, const Element& now) {
  const ParameterValues &old = before.boundParameters, &own = now.boundParameters;
  const auto differ = [&](const ParameterValues& these, const ParameterValues& others) {
    return std::any_of(these->begin(), these->end(), [&](const auto& entry) {
      const auto& [id, value] = entry;
      if (std::holds_alternative<std::string>(value)) return false;
      const auto other = others->find(id);
      const bool isSame = other != others->end() && other->second == value;
      return !isSame && (id.get_IntegerValue() < 0 || now.hasOwnParameter(id));
    });
  };
  return !old.isSameAs(own) && (differ(own, old) || differ(old, own));
}
bool differsInShape(const Element& before, const Element& now) {
  const ARuntimeClass& c = now.getRuntimeClass();
  const FieldSet differing = c.differences(before, now, fieldsOfShape(c));
  return differing & c.shaping || (differing & valuesIn(c) && drawsOtherwise(before, now));
}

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
