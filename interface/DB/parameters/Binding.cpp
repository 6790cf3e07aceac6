/*
 * Shows which categories the parameters of a document are bound to, and changes that. A key is
 * first resolved to the engine's parameter by parameterOf, and the bindings of that parameter
 * decide whether the key counts as present. Insert is for keys without bindings, ReInsert and
 * Remove for those that have some. Their checks come before change(), so a call that is turned
 * down leaves the document as it was. In the other direction, renew() builds the visible map from
 * the engine's bindings.
 */
#include "interface/DB/parameters/Binding.h"
#include "engine/parameters/bindings.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using eng::ElemOrSymbol, eng::ParamElemExternal;
using Exceptions::ArgumentException, Exceptions::InvalidOperationException;

BindingMap::BindingMap(eng::ADocument& document) : m_wpDocument(&document) {}

// The shared parameter of this document that the definition stands for; null when there is none.
const ParamElemExternal* BindingMap::parameterOf(const Definition& key) const {
  const eng::ADocument& document = m_wpDocument.getValidPtr();
  // An internal definition leads to the parameter by id, an external one by GUID, so both kinds of
  // key can reach the same parameter. Other definitions give null.
  if (const auto* internal = dynamic_cast<const InternalDefinition*>(&key))
    return document.find<ParamElemExternal>(internal->paramIdIn(document));
  const auto* external = dynamic_cast<const ExternalDefinition*>(&key);
  return external ? ParamElemExternal::find(document, external->get_GUID()) : nullptr;
}

// The engine has one binding for each pair of parameter and category; here they are gathered by
// parameter. Three bindings of one parameter become one entry with three categories.
void BindingMap::renew() {
  eng::ADocument& document = m_wpDocument.getValidPtr();
  std::map<Ref<Definition>, Ref<Binding>, ByComparison> now;
  document.elements().each(eng::classOf<eng::ParamBinding>(), [&](const eng::Element& e) {
    const auto& b = static_cast<const eng::ParamBinding&>(e);
    // The definition is made anew each time, so entries are found by comparison and not by
    // address. The first binding met decides whether the entry is for instances or types; later
    // ones add their category.
    Ref<Binding>& binding = now[New<InternalDefinition>(document, b.parameterId)];
    if (!binding && b.kind == ElemOrSymbol::Element) binding = New<InstanceBinding>();
    else if (!binding) binding = New<TypeBinding>();
    as<ElementBinding>(binding)->get_Categories()->Insert(New<Category>(document, b.boundCategoryId));
  });
  show(std::move(now));
}

static void requireKey(const Ref<Definition>& key, const char* message = "Input key is null.") {
  if (!key) throw ArgumentException(message, "");
}

bool BindingMap::Contains(const Ref<Definition>& key) const {
  return call([&] {
    requireKey(key);
    // A parameter that exists but has no bindings counts as absent.
    const ParamElemExternal* parameter = parameterOf(*key);
    return parameter && !parameter->getBindingIds().empty();
  });
}
Ref<Binding> BindingMap::get_Item(const Ref<Definition>& key) const {
  return call([&]() -> Ref<Binding> {
    if (!Contains(key)) return nullptr;
    // The map's own keys are internal definitions, so an external key is exchanged for the
    // internal one of the same parameter.
    return DefinitionBindingMap::get_Item(New<InternalDefinition>(m_wpDocument.getValidPtr(), parameterOf(*key)->id()));
  });
}

// --- changes

// The categories of the binding, each of which must take the parameter.
static eng::CategoryIds categoriesFor(const eng::ADocument& document, const Definition& key, const Ref<Binding>& item) {
  const auto binding = as<ElementBinding>(item);
  if (!binding) throw ArgumentException("Input item is null or it is not an ElementBinding instance.", "");
  eng::CategoryIds ids;
  // Whether a category allows bound parameters matters for visible ones alone; a hidden one may be
  // bound to the others, too.
  const bool visible = key.get_Visible();
  if (binding->get_Categories())
    for (const Ref<Category>& category : binding->get_Categories()) {
      if (&category->document() != &document)
        throw ArgumentException("The element belongs to another document.", "item");
      if (visible && !category->get_AllowsBoundParameters())
        throw InvalidOperationException("Binding the parameter to the category " + std::string(category->get_Name()) +
                                        " is not allowed");
      ids.insert(category->get_Id());
    }
  // A binding without a set of categories and one whose set is empty both end here.
  if (ids.empty()) throw ArgumentException("No categories found in the input item.", "");
  return ids;
}

// An unknown group is no error: the parameter is bound with INVALID instead.
static BuiltInParameterGroup known(BuiltInParameterGroup group) {
  return isMember(group) ? group : BuiltInParameterGroup::INVALID;
}
static ElemOrSymbol kindOf(const Ref<Binding>& item) {
  return as<InstanceBinding>(item) ? ElemOrSymbol::Element : ElemOrSymbol::Symbol;
}

bool BindingMap::Insert(const Ref<Definition>& key, const Ref<Binding>& item, BuiltInParameterGroup parameterGroup) {
  return call([&] {
    requireKey(key, "Input key is null or it is not a Definition instance.");
    eng::ADocument& document = m_wpDocument.getValidPtr();
    // Comes before the key is looked up, so a bad item throws even if the key is bound already.
    // ReInsert does it the other way round: without a bound key it returns false and does not look
    // at the item.
    const eng::CategoryIds categories = categoriesFor(document, *key, item);
    const ParamElemExternal* parameter = parameterOf(*key);
    const auto external = as<ExternalDefinition>(key);
    // A parameter that has bindings is left to ReInsert. Where there is no parameter yet, only an
    // external definition can supply one.
    if (parameter ? !parameter->getBindingIds().empty() : !external) return false;
    if (!parameter && eng::storageOf(external->native().type) == DB::StorageType::None) return false;
    change(document, [&] {
      if (!parameter) parameter = &eng::acquireParameter(document, external->native());
      eng::bindParameter(document, *parameter, categories, kindOf(item), known(parameterGroup));
    });
    return true;
  });
}
bool BindingMap::Insert(const Ref<Definition>& key, const Ref<Binding>& item) {
  return Insert(key, item, BuiltInParameterGroup::INVALID);
}

bool BindingMap::ReInsert(const Ref<Definition>& key, const Ref<Binding>& item, BuiltInParameterGroup parameterGroup) {
  return call([&] {
    requireKey(key);
    if (!Contains(key)) return false;
    eng::ADocument& document = m_wpDocument.getValidPtr();
    const eng::CategoryIds categories = categoriesFor(document, *key, item);
    const ParamElemExternal& parameter = *parameterOf(*key);
    change(document, [&] {
      // The old bindings go first, so the new categories replace them and are not added. Bound to
      // A and B, then reinserted with B, the parameter keeps B alone.
      eng::removeBindings(document, parameter);
      eng::bindParameter(document, parameter, categories, kindOf(item), known(parameterGroup));
    });
    return true;
  });
}
bool BindingMap::ReInsert(const Ref<Definition>& key, const Ref<Binding>& item) {
  return ReInsert(key, item, BuiltInParameterGroup::INVALID);
}

// Two maps are the same if they belong to the same living document, whatever they show. Once the
// document is gone, a map is not even the same as itself.
bool BindingMap::isSameAs(const Object& other) const {
  const auto* bindings = dynamic_cast<const BindingMap*>(&other);
  return bindings && m_wpDocument.ptr() && m_wpDocument.ptr() == bindings->m_wpDocument.ptr();
}

bool BindingMap::Remove(const Ref<Definition>& key) {
  return call([&] {
    // A null key does not return false: Contains throws for it.
    if (!Contains(key)) return false;
    eng::ADocument& document = m_wpDocument.getValidPtr();
    change(document, [&] { eng::removeBindings(document, *parameterOf(*key)); });
    return true;
  });
}

// The inherited ways to change a map are closed, so that changes go through Insert, ReInsert and
// Remove, which write to the document.
void BindingMap::set_Item(const Ref<Definition>&, const Ref<Binding>&) { throw InvalidOperationException(""); }
void BindingMap::Clear() { throw InvalidOperationException(""); }
int BindingMap::Erase(const Ref<Definition>&) { throw InvalidOperationException(""); }

Ref<BindingMap> Document::get_ParameterBindings() const {
  return call([&] { return New<BindingMap>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
