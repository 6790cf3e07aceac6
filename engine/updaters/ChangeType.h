// What a trigger watches for: elements that come, that go, or something about those that stay.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class ChangeType {
public:
  enum Kind { Addition, Deletion, Any, Geometry, Parameter };
  struct Item {
    Kind kind;
    ElementId parameter = {};  // negative: a built-in one
    friend bool operator==(const Item&, const Item&) = default;
    friend bool operator<(const Item& a, const Item& b) {
      return a.kind != b.kind ? a.kind < b.kind : a.parameter < b.parameter;
    }
  };
  // Any: whatever changes about an element that stays, its parameters and its geometry included.
  explicit ChangeType(Kind kind) : items_{{kind}} {}
  explicit ChangeType(ElementId parameter);
  static ChangeType concatenateChangeTypes(const ChangeType& first, const ChangeType& second);
  bool contains(const ChangeType& other) const;
  bool contains(const Item& item) const;
  bool isIdentical(const ChangeType& other) const { return items_ == other.items_; }
  const std::vector<Item>& items() const { return items_; }
private:
  std::vector<Item> items_;  // ascending, each once
};

// Whether two states of an element differ in a parameter. One that is calculated from several elements is taken to
// differ with the shape: nobody knows what it was before.
bool differs(const Element& before, const Element& now, ElementId parameter);

}  // namespace Vantrel::Engine
