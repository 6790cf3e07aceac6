/*
 * Treats what a trigger watches for as a sorted set of items, which can be united and asked
 * whether it covers another. differs() answers the matching question for two states of an element,
 * choosing the comparison by where the parameter's value lives.
 */
#include "engine/updaters/ChangeType.h"
#include <algorithm>
#include "engine/document/Reshaped.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

ChangeType::ChangeType(ElementId parameter) : items_{{Parameter, parameter}} {
  if (parameter == ElementId()) throw ArgumentException("The id names no parameter.", "parameterId");
}

// std::set_union needs both lists ascending and keeps the result so, with shared items once;
// isIdentical relies on that. The copy is emptied because a ChangeType cannot be constructed
// empty.
ChangeType ChangeType::concatenateChangeTypes(const ChangeType& first, const ChangeType& second) {
  ChangeType both = first;
  both.items_.clear();
  std::set_union(first.items_.begin(), first.items_.end(), second.items_.begin(), second.items_.end(),
                 std::back_inserter(both.items_));
  return both;
}

bool ChangeType::contains(const Item& item) const {
  const bool ofStaying = item.kind != Addition && item.kind != Deletion;
  return std::any_of(items_.begin(), items_.end(),
                     [&](const Item& own) { return own == item || (own.kind == Any && ofStaying); });
}

bool ChangeType::contains(const ChangeType& other) const {
  return std::all_of(other.items_.begin(), other.items_.end(), [&](const Item& i) { return contains(i); });
}

// The class of the present state serves both states. A missing value equals a default
// ParameterValue, so adding an empty one is no difference.
bool differs(const Element& before, const Element& now, ElementId parameter) {
  const ARuntimeClass& c = now.getRuntimeClass();
  const auto differIn = [&](const ParameterValues& a, const ParameterValues& b) {
    const auto value = [&](const ParameterValues& all) {
      const auto own = all->find(parameter);
      return own == all->end() ? ParameterValue() : own->second;
    };
    return !a.isSameAs(b) && value(a) != value(b);
  };
  if (parameter.get_IntegerValue() >= 0) return differIn(before.boundParameters, now.boundParameters);
  const auto id = BuiltInParameter(parameter.get_IntegerValue());
  // Fields go before properties; isOfShapes in the registry follows the same order.
  if (const Field* f = c.field(id)) return !f->equal(before, now);
  const Property* p = c.property(id);
  if (p && p->from) return !almostEqual(p->get(before), p->get(now));
  return p ? differsInShape(before, now) : differIn(before.keptParameters, now.keptParameters);
}

}  // namespace Vantrel::Engine
