// Types: what elements of one kind have in common, and how an element changes from one to another.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class ElementType : public ElementClass<ElementType, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::ALL_MODEL_TYPE_NAME, Concerns::Nobody});
  std::string getName() const override { return name; }
  bool canBeValueOf(ElementId, Tarsil::DB::ParameterType type) const override {
    return type == Tarsil::DB::ParameterType::FamilyType;
  }

  // The family that it belongs to. Invalid: one that every model has, as that of plain walls; it has a name all the
  // same.
  virtual ElementId getFamilyId() const { return {}; }
  virtual std::string getFamilyName() const;  // as a rule that of the category

  // Whether its elements could be of the other type instead. As a rule: of the same category and kindred class.
  virtual bool isSimilarTo(const ElementType& other) const;
  virtual const ARuntimeClass& getKindred() const { return getRuntimeClass(); }  // the class below which they all are
  virtual geo::RepPtr getSample() const { return nullptr; }                      // what its preview shows
  virtual void applyTo(const Element& e) const;                                  // makes it one of this type
  bool isSimilarType(ElementId typeId) const;
  std::vector<ElementId> getSimilarTypes() const;  // ascending, itself among them

  ElementId createIdenticalAndAddNamed(ADocument& document, const std::string& newName) const;
  void reName(const std::string& newName) const;  // refuses a name that is taken
};

class InsertableObj : public ElementClass<InsertableObj, ElementType> {};  // its elements are placed one by one

// The types that an element, or each of several, may have. None: it has no type, or they share none.
std::vector<ElementId> getValidTypes(const ADocument& document, const kvx::set<ElementId>& elementIds);
std::vector<ElementId> getValidTypes(const Element& e);
bool isValidType(const Element& e, ElementId typeId);
void changeTypeId(const Element& e, ElementId typeId);

// The document's type of that class for those who name none. It gets one of this name when it has none.
template<class T> ElementId firstOrNew(ADocument& document, const char* name) {
  if (const T* type = document.only<T>()) return type->id();
  const Edit<T> made = document.add<T>();
  made->name = name;
  return made->id();
}

}  // namespace Vantrel::Engine
