// Alternatives for a part of the building. Each set of them has one primary option, which stands when nobody asks.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class DesignOptionSet : public ElementClass<DesignOptionSet, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ElementId, primaryOptionId, {}, Link::Remarks);
  std::string getName() const override { return name; }
  void regenerate(ADocument& document) const override;  // where the primary option has gone, the eldest takes its place
};

class DesignOption : public ElementClass<DesignOption, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ElementId, optionSetId, {}, Link::DiesWith);
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element& other) const override;  // each set has names of its own
  bool getIsPrimary() const;

  static ElementId create(ADocument& document, ElementId optionSetId, const std::string& name);  // the first is primary
  static ElementId getActiveDesignOptionId(const ADocument& document);  // invalid: the main model
  static void activate(ADocument& document, ElementId designOptionId);  // for those who edit
  static void welcome(const ADocument& document, Element& made);        // what is made belongs to the active one
};

class DesignOptionManager : public ElementClass<DesignOptionManager, InternalElement> {
public:
  FIELD(ElementId, activeOptionId, {}, Link::Remarks);
  bool staysBehind() const override { return true; }  // everybody edits what he likes
};

}  // namespace Vantrel::Engine
