// Elements that a rule asks for and that people change by hand, such as the panels of a curtain wall. The rule names
// places in a way that lasts: "behind these two lines", never "the 17th". Who stands at a place that is still wanted
// stays, with its id and with all that was done to it.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// What a rule takes away goes from here alone. Where a group repeats it, the rule does so in each place by itself.
inline void removeHere(ADocument& document, const std::vector<ElementId>& ids) {
  for (ElementId id : ids)
    if (const Element* e = document.find(id); e && !(e->groupId == ElementId())) document.edit(*e)->groupId = {};
  document.remove(ids);
}

// A place has < (is it another one?) and == (is all the same that is said of it?). make(place) adds the new element, or
// leaves the place empty. Where nothing is to be changed, nothing is.
template<class E, class Place, class Make>
void occupy(ADocument& document, std::vector<const E*> there, Place E::*place, std::vector<Place> wanted, Make make) {
  std::sort(wanted.begin(), wanted.end());
  std::stable_sort(there.begin(), there.end(), [&](const E* a, const E* b) { return a->*place < b->*place; });
  std::vector<ElementId> left;
  auto next = there.begin();
  for (const Place& p : wanted) {
    for (; next != there.end() && (*next)->*place < p; ++next) left.push_back((*next)->id());
    if (next == there.end() || p < (*next)->*place) make(p);
    else if (const E& e = **next++; !(e.*place == p)) (*document.edit(e)).*place = p;
  }
  for (; next != there.end(); ++next) left.push_back((*next)->id());
  if (!left.empty()) removeHere(document, left);
}

}  // namespace Vantrel::Engine
