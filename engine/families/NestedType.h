// A type of a family within a loaded one, when instances of that are no elements of the building. The building knows
// its name alone, so that parameters can choose it.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class NestedType : public ElementClass<NestedType, Element> {
public:
  FIELD(ElementId, familyId, {}, Link::DiesWith);  // the loaded one
  FIELD(BuiltInCategory, category, BuiltInCategory::INVALID);
  FIELD(std::string, name, {}, Concerns::Nobody);  // with that of its own family
  std::string getName() const override { return name; }
  ElementId getCategoryId() const override { return category; }
  bool isNamedAmong(const Element& other) const override {
    const auto* type = cast<NestedType>(&other);
    return type && type->familyId == familyId;
  }
  bool canBeValueOf(ElementId, Tarsil::DB::ParameterType type) const override {
    return type == Tarsil::DB::ParameterType::FamilyType;
  }
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::FamilyWorkset; }
};

}  // namespace Vantrel::Engine
