/*
 * Works out by which parameters the elements of a category can be filtered, and holds the rules of
 * a filter to the parameters that its categories share. The parameters of a category are gathered
 * from runtime classes, from the types in the document, from kept parameters and from bindings;
 * for several categories these sets are intersected. create and the two setters check against that
 * intersection before they store categories or rules. The setters first leave out of the check
 * those rules whose parameter has been lost since.
 */
#include "engine/filters/ParameterFilterElement.h"
#include <set>
#include "engine/document/names.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/keptParameters.h"

namespace Vantrel::Engine {

namespace ParameterFilterUtilities {

bool isFilterable(ElementId categoryId) {
  const auto* info = infoOf(BuiltInCategory(categoryId.get_IntegerValue()));
  // An id without info counts as not filterable; it is no error here.
  return info && info->takesParameters();
}

Categories getAllFilterableCategories() {
  Categories all;
  for (const auto& info : Tarsil::DB::allCategories())
    if (info.takesParameters()) all.insert(info.id);
  return all;
}

// Fields are read from c alone, but properties from c and all its ancestors.
static void addBuiltIn(kvx::set<ElementId>& all, const ARuntimeClass& c) {
  for (const Field& f : c.fields)
    if (f.traits.parameter != BuiltInParameter::INVALID) all.insert(f.traits.parameter);
  for (const ARuntimeClass* k = &c; k; k = k->parent)
    for (const Property& p : k->properties) all.insert(p.id);
}

static bool isCategoryOf(ADocument& document, const ARuntimeClass& c, ElementId categoryId) {
  try {
    return document.sample(c)->getCategoryId() == categoryId;
  } catch (const InvalidObjectException&) { return false; }  // it follows from others, which a sample lacks
}

// The classes of the elements and types of a category have the built-in parameters. What has no class of its own is
// made of families; and so may be some of what has one, as footings are: the types that the document has tell.
kvx::set<ElementId> getFilterableParameters(ADocument& document, ElementId categoryId) {
  kvx::set<ElementId> all;
  if (!isFilterable(categoryId)) return all;
  // Ends up true only if a class other than a type belongs to the category and no type of it in
  // the document is a family symbol. If footings have a class of their own, it becomes true in the
  // loop below; one family type among them turns it false again, and the family parameters are
  // added as well.
  bool hasClass = false;
  const ARuntimeClass& ofFamilies = classOf<FamilyInstance>();
  for (const auto& c : ARuntimeClass::all())
    if (c->parent && !c->internal && !c->isKindOf(ofFamilies) && isCategoryOf(document, *c, categoryId)) {
      addBuiltIn(all, *c);
      hasClass |= !c->isKindOf(classOf<ElementType>());
    }
  // A set of classes, so that a thousand types of one class cost one call of addBuiltIn.
  std::set<const ARuntimeClass*> types;
  document.each<ElementType>([&](const ElementType& type) {
    if (type.getCategoryId() == categoryId) types.insert(&type.getRuntimeClass());
  });
  for (const ARuntimeClass* c : types) {
    addBuiltIn(all, *c);
    hasClass &= !c->isKindOf(classOf<FamilySymbol>());
  }
  if (!hasClass) {
    addBuiltIn(all, ofFamilies);
    addBuiltIn(all, classOf<FamilySymbol>());
  }
  for (const ElemOrSymbol kind : {ElemOrSymbol::Element, ElemOrSymbol::Symbol})
    for (ElementId id : getKeptParameters(kind, categoryId)) all.insert(id);
  document.elements().each(classOf<ParamBinding>(), [&](const Element& e) {
    const auto& binding = static_cast<const ParamBinding&>(e);
    if (binding.boundCategoryId == categoryId) all.insert(binding.parameterId);
  });
  return all;
}

// The optional tells "no category yet" from "nothing in common". From {1, 2, 3}, {2, 3} and {3, 4}
// it leaves {3}; once it is empty it stays empty, instead of being filled anew by the next
// category. No categories at all give an empty set.
kvx::set<ElementId> getFilterableParametersInCommon(ADocument& document, const Categories& categories) {
  std::optional<kvx::set<ElementId>> common;
  for (ElementId category : categories) {
    const kvx::set<ElementId> own = getFilterableParameters(document, category);
    if (!common) {
      common = own;
      continue;
    }
    kvx::set<ElementId> both;
    for (ElementId id : *common)
      if (own.find(id) != own.end()) both.insert(id);
    common = both;
  }
  return common.value_or(kvx::set<ElementId>());
}

// A Carries rule passes whatever its parameter is. Without rules the answer is true, even for no
// categories.
bool areApplicable(ADocument& document, const Categories& categories, const std::vector<FilterRule>& rules) {
  const kvx::set<ElementId> known = getFilterableParametersInCommon(document, categories);
  return std::all_of(rules.begin(), rules.end(), [&](const FilterRule& r) {
    return r.comparison == Comparison::Carries || known.find(r.parameter) != known.end();
  });
}

}  // namespace ParameterFilterUtilities

using namespace ParameterFilterUtilities;

static void requireFilterable(const ParameterFilterElement::Categories& categories) {
  for (ElementId id : categories)
    if (!isFilterable(id))
      throw ArgumentException("Elements of the category " + std::to_string(id.get_IntegerValue()) +
                                  " cannot be filtered by their parameters.",
                              "categories");
}
static void requireApplicable(ADocument& document, const ParameterFilterElement::Categories& categories,
                              const std::vector<FilterRule>& rules, const char* argName) {
  if (!areApplicable(document, categories, rules))
    throw ArgumentException("A rule asks for a parameter that some of the categories do not have.", argName);
}

ElementId ParameterFilterElement::create(ADocument& document, const std::string& name, const Categories& categories,
                                         const std::vector<FilterRule>& rules) {
  validateNameString(name, "name");
  requireFilterable(categories);
  requireApplicable(document, categories, rules, "rules");
  const auto filter = document.add<ParameterFilterElement>();
  // isNameFree is asked about the element that is to bear the name, so the filter is added first
  // and named only after the check.
  if (!isNameFree(*filter, name)) throw ArgumentException("The name is in use by another filter.", "name");
  filter->name = name;
  filter->categories = categories;
  filter->rules = rules;
  return filter->id();
}

// Those of the rules whose parameter has not been lost since they came: deleted, or taken from the categories. Such a
// rule stays, or the filter would let more through than it did; but it keeps nobody from changing the rest.
std::vector<FilterRule> ParameterFilterElement::withoutLost(std::vector<FilterRule> of) const {
  const kvx::set<ElementId> known = getFilterableParametersInCommon(document(), categories);
  const std::vector<ElementId> own = getRuleParameters();
  // Only a rule without a parameter, or on one that the stored rules already use, can count as
  // lost. With stored rules on 5 and 7, and 7 no longer known, a new list on 5, 7 and 9 is checked
  // for 5 and 9 only: an unknown 9 is still refused.
  std::erase_if(of, [&](const FilterRule& r) {
    const bool isOwn = r.parameter == ElementId() || std::find(own.begin(), own.end(), r.parameter) != own.end();
    return isOwn && known.find(r.parameter) == known.end();
  });
  return of;
}

void ParameterFilterElement::setCategories(const Categories& value) {
  requireFilterable(value);
  // Whether a rule is lost is judged by the old categories, whether it applies by the new ones. So
  // a rule that works now and would lose its parameter through this change is refused.
  requireApplicable(document(), value, withoutLost({rules.begin(), rules.end()}), "categories");
  categories = value;
}
void ParameterFilterElement::setRules(const std::vector<FilterRule>& value) {
  requireApplicable(document(), categories, withoutLost(value), "rules");
  // The whole list is stored; the lost rules were missing only from the copy that was checked.
  rules = value;
}

// Each parameter comes once, in the order of its first rule: rules on 5, 7 and 5 give 5, 7.
std::vector<ElementId> ParameterFilterElement::getRuleParameters() const {
  std::vector<ElementId> all;
  for (const FilterRule& r : rules)
    if (!(r.parameter == ElementId()) && std::find(all.begin(), all.end(), r.parameter) == all.end())
      all.push_back(r.parameter);
  return all;
}

}  // namespace Vantrel::Engine
