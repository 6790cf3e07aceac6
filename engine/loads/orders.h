// What orders the loads of a project: their natures, the cases they belong to, and combinations of these with their
// usages.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class LoadNatureElem : public ElementClass<LoadNatureElem, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::LOAD_NATURE_NAME, Concerns::Nobody});
  static ElementId create(ADocument& document, const std::string& name);  // or that which has the name
  std::string getName() const override { return name; }
  bool canBeMoved() const override { return false; }
  bool canBeValueOf(ElementId parameter, Tarsil::DB::ParameterType) const override {
    return parameter == BuiltInParameter::LOAD_CASE_NATURE;
  }
};

class LoadUsageElem : public ElementClass<LoadUsageElem, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::LOAD_USAGE_NAME, Concerns::Nobody});
  static ElementId create(ADocument& document, const std::string& name);  // or that which has the name
  std::string getName() const override { return name; }
  bool canBeMoved() const override { return false; }
};

class LoadCaseElem : public ElementClass<LoadCaseElem, Element> {
public:
  FIELD(std::string, name, {}, BuiltInParameter::LOAD_CASE_NAME);
  FIELD(int, number);  // from 1 on; no two cases share one
  FIELD(ElementId, natureId, {}, {Link::Uses, BuiltInParameter::LOAD_CASE_NATURE});
  FIELD(ElementId, category, BuiltInCategory::OST_LoadCases, Link::Needs);  // as a rule one of those below it

  // Invalid: another nature or category has a case of that name.
  static ElementId create(ADocument& document, const std::string& name, ElementId natureId, ElementId category);
  static const LoadCaseElem* getFirst(const ADocument& document);  // with the lowest number; null: there is none
  std::string getNatureName() const;
  ElementId getCategoryId() const override { return category; }
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element& other) const override;  // whatever its category
  bool canBeMoved() const override { return false; }
  bool canBeValueOf(ElementId parameter, Tarsil::DB::ParameterType) const override {
    return parameter == BuiltInParameter::LOAD_CASE_ID;
  }
  static void properties(Properties<LoadCaseElem>& p);
};

// Cases and other combinations, each with a factor.
class LoadCombinationElem : public ElementClass<LoadCombinationElem, Element> {
public:
  struct Component {
    double factor = 0;
    ElementId id{};  // invalid: it was deleted; the factor stays
    static constexpr auto members() { return std::tuple(&Component::factor, &Component::id); }
    friend bool operator==(const Component&, const Component&) = default;
  };
  FIELD(std::string, name, {}, {BuiltInParameter::LOAD_COMBINATION_NAME, Concerns::Nobody});
  FIELD(int, type);   // 0: combination, 1: envelope
  FIELD(int, state);  // 0: serviceability, 1: ultimate
  FIELD(Arr<Component>, components, {}, Link::Needs);
  FIELD(Arr<ElementId>, usages, {}, Link::Needs);

  struct Plan {
    int type, state;
    Arr<Component> components;
    Arr<ElementId> usages;
  };
  static ElementId create(ADocument& document, const std::string& name, const Plan& plan);  // Invalid: as for cases
  const Component& getComponent(int index) const;
  std::string getComponentName(int index) const;
  std::string getComponentNatureName(int index) const;  // a combination has none
  std::string getUsageName(int index) const;
  std::string getName() const override { return name; }
  bool canBeMoved() const override { return false; }
};

void addLoadOrders(ADocument& document);  // those with which a project begins

}  // namespace Vantrel::Engine
