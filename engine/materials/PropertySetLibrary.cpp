/*
 * Keeps copies of property sets by name, apart from the elements they came from, and puts them
 * back into documents. StoredPropertySet turns an element into values by parameter and back, and
 * leaves out what equals the prototype of the class. The library's members that change it ask
 * requireWritable first, then check names, and edit the shared map last. addToDocument leaves the
 * library as it is, so it works with a read-only one too.
 */
#include "engine/materials/PropertySetLibrary.h"
#include "engine/document/ADocument.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

// --- a set as a library keeps it

// The fields that make up what a set says.
template<class F> static void eachSaying(F f) {
  // Aspect and behavior have no parameter and are stored apart. The name is the key in the
  // library, and links are passed over because they would name elements of a document.
  for (const Field& field : classOf<PropertySetElement>().fields)
    if (field.traits.parameter != BuiltInParameter::INVALID &&
        field.traits.parameter != BuiltInParameter::PROPERTY_SET_NAME && field.traits.link == Link::None)
      f(field);
}

StoredPropertySet StoredPropertySet::of(const PropertySetElement& set) {
  // The prototype tells which values are still as in a new element. Both directions use it, so
  // that a value left out here comes back in applyTo.
  const Element& fresh = *classOf<PropertySetElement>().prototype;
  StoredPropertySet stored{set.aspect, set.behavior, {}};
  stored.values.edit([&](auto& values) {
    eachSaying([&](const Field& f) {
      if (!f.equal(set, fresh)) values[f.traits.parameter] = f.type->get(f.of(set));
    });
  });
  return stored;
}

void StoredPropertySet::applyTo(PropertySetElement& set) const {
  const Element& fresh = *classOf<PropertySetElement>().prototype;
  set.aspect = aspect;
  set.behavior = behavior;
  eachSaying([&](const Field& f) {
    const auto value = values->find(f.traits.parameter);
    // A value that is not stored goes back to that of the prototype. Otherwise a set that is
    // overwritten would keep its former value there.
    f.type->set(f.of(set), value == values->end() ? f.type->get(f.of(fresh)) : value->second);
  });
}

// --- the library

ElementId PropertySetLibrary::create(ADocument& document) {
  const auto made = document.add<PropertySetLibrary>();
  made->name = "Property set library 1";
  makeNameUnique(*made);
  return made->id();
}

ElementId PropertySetLibrary::find(const ADocument& document, const std::string& name) {
  // Stays invalid when no library has the name. If several had it, the last one visited would be
  // the result.
  ElementId found;
  document.each<PropertySetLibrary>([&](const PropertySetLibrary& e) {
    if (e.getName() == name) found = e.id();
  });
  return found;
}

void PropertySetLibrary::requireWritable() const {
  if (isReadOnly()) throw InvalidOperationException("The property set library is read-only.");
}

void PropertySetLibrary::setReadOnly(bool value) {
  // Setting a locked library to read-only is still allowed; taking that back is not.
  if (locked && !value) throw InvalidOperationException("The property set library is locked.");
  readOnly = value;
}

void PropertySetLibrary::setName(const std::string& newName) {
  requireWritable();
  // Trimmed first, so that the check for a free name sees what will be assigned.
  const std::string wanted = trimmed(newName);
  validateNameString(wanted, "name");
  if (!isNameFree(*this, wanted)) throw ArgumentException("Name must be unique.", "name");
  name = wanted;
}

void PropertySetLibrary::addPropertySetWithName(ElementId propertySetId, const std::string& asName) {
  requireWritable();
  const auto* set = document().find<PropertySetElement>(propertySetId);
  if (!set) throw ArgumentException("The element is no property set.", "propertySetId");
  // A given name is trimmed, while the set's own is used as it is.
  const std::string setName = asName.empty() ? set->name : trimmed(asName);
  validateNameString(setName, "name");
  if (hasPropertySet(setName)) throw ArgumentException("Name must be unique.", "name");
  // Takes a copy of the values: the set in the document and the one in the library go separate
  // ways from here.
  sets.edit([&](Sets& all) { all[setName] = StoredPropertySet::of(*set); });
}

bool PropertySetLibrary::removePropertySet(const std::string& setName) {
  requireWritable();
  if (!hasPropertySet(setName)) return false;
  sets.edit([&](Sets& all) { all.erase(setName); });
  return true;
}

bool PropertySetLibrary::renamePropertySet(const std::string& setName, const std::string& newName) {
  requireWritable();
  const std::string wanted = trimmed(newName);
  validateNameString(wanted, "newName");
  // Renaming to the same name passes, as when "Steel" becomes " Steel " and is trimmed. A name
  // that belongs to another set gives false and changes nothing.
  if (!hasPropertySet(setName) || (wanted != setName && hasPropertySet(wanted))) return false;
  sets.edit([&](Sets& all) {
    // Copied out before the erase, which ends the entry.
    const StoredPropertySet set = all[setName];
    all.erase(setName);
    all[wanted] = set;
  });
  return true;
}

int PropertySetLibrary::renameSubclass(const std::string& oldSubclass, const std::string& newSubclass) {
  requireWritable();
  constexpr auto kSubclass = BuiltInParameter::PHY_MATERIAL_PARAM_SUBCLASS;
  // Names are gathered first, and the sets changed afterwards, so that the map is not edited while
  // it is walked.
  std::vector<std::string> concerned;
  for (const auto& [setName, set] : *sets) {
    const auto known = set.values->find(kSubclass);
    // A set without a stored subclass does not match, even if oldSubclass is empty.
    if (known != set.values->end() && known->second == ParameterValue(oldSubclass)) concerned.push_back(setName);
  }
  sets.edit([&](Sets& all) {
    for (const std::string& setName : concerned)
      all[setName].values.edit([&](auto& values) { values[kSubclass] = newSubclass; });
  });
  return int(concerned.size());
}

ElementId PropertySetLibrary::addToDocument(const std::string& setName, ADocument& into, bool overwrite,
                                            const std::string& asName) const {
  const auto stored = sets->find(setName);
  if (stored == sets->end()) throw ArgumentException("The library has no such property set.", "name");
  const std::string wanted = trimmed(asName);
  // An empty asName does not fall back to setName here, unlike in addPropertySetWithName.
  validateNameString(wanted, "addAsName");
  const auto* known = cast<PropertySetElement>(findNamed(into, classOf<PropertySetElement>(), wanted));
  // Nothing of the stored set is applied in this case.
  if (known && !overwrite) return known->id();
  const auto set = known ? into.edit(*known) : into.add<PropertySetElement>();
  set->name = wanted;
  // Leaves the name just given alone, since eachSaying passes over it.
  stored->second.applyTo(*set);
  return set->id();
}

}  // namespace Vantrel::Engine
