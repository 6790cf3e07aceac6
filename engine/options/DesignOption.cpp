#include "engine/options/DesignOption.h"

namespace Vantrel::Engine {

void DesignOptionSet::regenerate(ADocument& document) const {
  if (document.find(primaryOptionId) || !document.isModifiable()) return;
  if (const auto options = document.users<&DesignOption::optionSetId>(id()); !options.empty())
    document.edit(*this)->primaryOptionId = options[0]->id();
}

bool DesignOption::isNamedAmong(const Element& other) const {
  const auto* option = cast<DesignOption>(&other);
  return option && option->optionSetId == optionSetId;
}

bool DesignOption::getIsPrimary() const {
  const auto* set = document().find<DesignOptionSet>(optionSetId);  // null: both are being deleted
  return set && set->primaryOptionId == id();
}

ElementId DesignOption::create(ADocument& document, ElementId optionSetId, const std::string& name) {
  const DesignOptionSet& set = document.at<DesignOptionSet>(optionSetId);
  const auto option = document.add<DesignOption>();
  option->name = name;
  option->optionSetId = optionSetId;
  if (!document.find(set.primaryOptionId)) document.edit(set)->primaryOptionId = option->id();
  return option->id();
}

ElementId DesignOption::getActiveDesignOptionId(const ADocument& document) {
  const auto* manager = document.only<DesignOptionManager>();
  return manager ? manager->activeOptionId : ElementId();
}

void DesignOption::welcome(const ADocument& document, Element& made) {
  const ElementId active = getActiveDesignOptionId(document);
  if (active != ElementId() && made.canBeInDesignOption()) made.designOptionId = active;
}

void DesignOption::activate(ADocument& document, ElementId designOptionId) {
  const auto* manager = document.only<DesignOptionManager>();
  (manager ? document.edit(*manager) : document.add<DesignOptionManager>())->activeOptionId = designOptionId;
}

}  // namespace Vantrel::Engine
