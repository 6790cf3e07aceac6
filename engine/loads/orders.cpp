/*
 * Keeps the names, numbers and links by which loads are grouped into cases, natures, usages and
 * combinations. Each create goes by name: an element that has the name already is given back
 * instead of a second one. For cases and combinations it must also match what was asked for, or
 * the result is an invalid id. Links are ids that are looked up at each reading, so a deleted
 * target gives an empty name and no error. The setters check a value before they store it, and
 * addLoadOrders uses the same create methods to fill a project.
 */
#include "engine/loads/orders.h"
#include "engine/categories/Category.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

// The name must match exactly. Of several with the same name the first one visited wins, and null
// means there is none.
template<class E> static const E* findNamed(const ADocument& document, const std::string& name) {
  const E* found = nullptr;
  document.each<E>([&](const E& e) {
    if (!found && e.name == name) found = &e;
  });
  return found;
}
// Looks before it adds, so that asking again for a name changes nothing in the document.
template<class E> static ElementId findOrAdd(ADocument& document, const std::string& name) {
  if (const E* there = findNamed<E>(document, name)) return there->id();
  const Edit<E> made = document.add<E>();
  made->name = name;
  return made->id();
}

ElementId LoadNatureElem::create(ADocument& document, const std::string& name) {
  return findOrAdd<LoadNatureElem>(document, name);
}
ElementId LoadUsageElem::create(ADocument& document, const std::string& name) {
  return findOrAdd<LoadUsageElem>(document, name);
}

// --- cases

static int nextNumber(const ADocument& document) {  // the smallest that is free
  // Gaps are filled: with 1, 2 and 4 taken the next is 3, so the number of a deleted case can come
  // back.
  kvx::set<int> taken;
  document.each<LoadCaseElem>([&](const LoadCaseElem& e) { taken.insert(e.number); });
  int number = 1;
  while (taken.find(number) != taken.end()) ++number;
  return number;
}

// The same name with another nature or category gives an invalid id and leaves the existing case
// untouched, so callers have to check the result.
ElementId LoadCaseElem::create(ADocument& document, const std::string& name, ElementId natureId, ElementId category) {
  if (const auto* there = findNamed<LoadCaseElem>(document, name))
    return there->natureId == natureId && there->category == category ? there->id() : ElementId();
  // Taken before the case is added, so that the number the new element starts with does not count
  // as taken.
  const int number = nextNumber(document);
  const Edit<LoadCaseElem> made = document.add<LoadCaseElem>();
  made->name = name;
  made->number = number;
  made->natureId = natureId;
  made->category = category;
  return made->id();
}

// First by number and not by the order in which they were made; null in a document without cases.
const LoadCaseElem* LoadCaseElem::getFirst(const ADocument& document) {
  const LoadCaseElem* first = nullptr;
  document.each<LoadCaseElem>([&](const LoadCaseElem& one) {
    if (!first || one.number < first->number) first = &one;
  });
  return first;
}

std::string LoadCaseElem::getNatureName() const {
  const auto* nature = document().find<LoadNatureElem>(natureId);
  return nature ? nature->name : std::string();
}

// True for every load case, whatever its nature or category, and for no other element.
bool LoadCaseElem::isNamedAmong(const Element& other) const { return cast<LoadCaseElem>(&other); }

static void setNumber(LoadCaseElem& e, int to) {
  // Numbers below 1 are refused by the same flag as taken ones. The case itself is left out, so
  // setting the number it already has passes. Nothing is stored before the throw.
  bool isTaken = to < 1;
  e.document().each<LoadCaseElem>([&](const LoadCaseElem& other) { isTaken |= &other != &e && other.number == to; });
  if (isTaken) throw ArgumentException("Another load case has this number.", "value");
  e.number = to;
}
static void setCategory(LoadCaseElem& e, ElementId to) {
  if (!Category::find(e.document(), to)) throw ArgumentException("There is no such category.", "value");
  e.category = to;
}

void LoadCaseElem::properties(Properties<LoadCaseElem>& p) {
  p.add<&LoadCaseElem::number, &setNumber>(BuiltInParameter::LOAD_CASE_NUMBER);
  p.add<&LoadCaseElem::category, &setCategory>(BuiltInParameter::LOAD_CASE_CATEGORY);
}

// --- combinations

static bool isLike(const LoadCombinationElem& e, const LoadCombinationElem::Plan& plan) {
  // Components may come in any order. The sizes are compared first, since a plan holding only some
  // of the components would otherwise pass.
  return e.type == plan.type && e.state == plan.state && e.components.size() == plan.components.size() &&
         e.usages.size() == plan.usages.size() &&
         std::all_of(plan.components.begin(), plan.components.end(),
                     [&](const auto& component) { return isInArr(e.components, component); });
}

// As with cases, a name in use gives its id only for a like plan, and else an invalid one.
ElementId LoadCombinationElem::create(ADocument& document, const std::string& name, const Plan& plan) {
  if (const auto* there = findNamed<LoadCombinationElem>(document, name))
    return isLike(*there, plan) ? there->id() : ElementId();
  const Edit<LoadCombinationElem> made = document.add<LoadCombinationElem>();
  made->name = name;
  made->components = plan.components;
  made->usages = plan.usages;
  made->type = plan.type;
  made->state = plan.state;
  return made->id();
}

// The one place where an index from outside is checked. The result refers into the list, so it
// must not outlive a change to it.
template<class T> static const T& at(const Arr<T>& list, int index) {
  if (index < 0 || index >= list.size()) throw ArgumentOutOfRangeException("index", "There is no such entry.");
  return list[index];
}
const LoadCombinationElem::Component& LoadCombinationElem::getComponent(int index) const {
  return at(components, index);
}
std::string LoadCombinationElem::getComponentName(int index) const {
  // Looks for any element, so a component need not be a load case to have a name here. A wrong
  // index throws, but a deleted component gives an empty name.
  const Element* component = document().find(getComponent(index).id);
  return component ? component->getName() : std::string();
}
std::string LoadCombinationElem::getComponentNatureName(int index) const {
  // Only a load case has a nature; for any other component the result is empty.
  const auto* loadCase = document().find<LoadCaseElem>(getComponent(index).id);
  return loadCase ? loadCase->getNatureName() : std::string();
}
std::string LoadCombinationElem::getUsageName(int index) const {
  const auto* usage = document().find<LoadUsageElem>(at(usages, index));
  return usage ? usage->name : std::string();
}

// --- what a project begins with

void addLoadOrders(ADocument& document) {
  using enum BuiltInCategory;
  struct Row {
    const char *nature, *loadCase;
    BuiltInCategory category;
  };
  // The order counts: in a document without cases the rows get the numbers 1 to 8, which makes DL1
  // the one that getFirst gives.
  static constexpr Row rows[]{{"Dead", "DL1", OST_LoadCasesDead},
                              {"Live", "LL1", OST_LoadCasesLive},
                              {"Wind", "WIND1", OST_LoadCasesWind},
                              {"Snow", "SNOW1", OST_LoadCasesSnow},
                              {"Roof live", "LR1", OST_LoadCasesRoofLive},
                              {"Accidental", "ACC1", OST_LoadCasesAccidental},
                              {"Temperature", "TEMP1", OST_LoadCasesTemperature},
                              {"Seismic", "SEIS1", OST_LoadCasesSeismic}};
  // The nature is made first, as its id goes into the case. Running this twice adds nothing,
  // because each name is found again with the same nature and category.
  for (const Row& row : rows)
    LoadCaseElem::create(document, row.loadCase, LoadNatureElem::create(document, row.nature), row.category);
  LoadUsageElem::create(document, "All");
}

}  // namespace Vantrel::Engine
