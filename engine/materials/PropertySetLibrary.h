// Property sets that people keep to use them again, also in other documents.
#pragma once
#include "engine/materials/MaterialProperties.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

struct StoredPropertySet {  // as a library has it: by its parameters, and without those that nobody has set
  MaterialAspect aspect{};
  MaterialBehaviourType behavior{};
  ParameterValues values;
  static constexpr auto members() {
    return std::tuple(&StoredPropertySet::aspect, &StoredPropertySet::behavior, &StoredPropertySet::values);
  }
  static StoredPropertySet of(const PropertySetElement& set);
  void applyTo(PropertySetElement& set) const;
};

// By their names. What is kept in a library names no elements of the document.
struct StoredPropertySets : PagedMap<std::string, StoredPropertySet> {
  void readIds(ReadId) const {}
  void mapIds(MapId) {}
};

// Members that change it refuse to do so while it is read-only.
class PropertySetLibrary : public ElementClass<PropertySetLibrary, Element> {
public:
  using Sets = StoredPropertySets;
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(bool, readOnly, {}, Concerns::Nobody);
  FIELD(bool, locked, {}, Concerns::Nobody);  // its publisher wants it to stay as it is: read-only for good
  FIELD(Shared<Sets>, sets, {}, {Link::Needs, Concerns::Nobody});

  static ElementId create(ADocument& document);
  static ElementId find(const ADocument& document, const std::string& name);  // invalid: there is none
  std::string getName() const override { return name; }
  bool isReadOnly() const { return readOnly || locked; }
  void setReadOnly(bool value);
  void setName(const std::string& newName);

  bool hasPropertySet(const std::string& setName) const { return sets->find(setName) != sets->end(); }
  void addPropertySet(ElementId propertySetId) { addPropertySetWithName(propertySetId, {}); }
  void addPropertySetWithName(ElementId propertySetId, const std::string& asName);  // empty: with its own
  bool removePropertySet(const std::string& setName);                               // false: it has none of that name
  bool renamePropertySet(const std::string& setName, const std::string& newName);   // or the new name is taken
  int renameSubclass(const std::string& oldSubclass, const std::string& newSubclass);  // gives how many sets had it
  // Copies a set into a document. One that has the name there is overwritten, or stays as it is and is the result.
  ElementId addToDocument(const std::string& setName, ADocument& into, bool overwrite, const std::string& asName) const;

  // A library that has the name already is overwritten, or the new one gets the next free name.
  static ElementId importXml(ADocument& document, const std::string& fileName, bool overwriteExisting);
  void exportXml(const std::string& fileName) const;
private:
  void requireWritable() const;
};

}  // namespace Vantrel::Engine
