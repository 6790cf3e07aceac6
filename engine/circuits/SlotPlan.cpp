/*
 * Turns slot numbers into rows and columns and back, and finds or swaps the places of circuits by
 * that. placeOf and slotAt undo each other, and slotsFrom uses both to walk down a column.
 * findFree and moveTo ask slotsFrom for the slots of a circuit and occupy for who holds them.
 */
#include "engine/circuits/SlotPlan.h"
#include <algorithm>

namespace Vantrel::Engine {

// Of 42 slots in two columns, slot 24 lies in row 11, column 1 if numbered across (23 / 2, 23 %
// 2), but in row 2, column 1 if numbered down, with 21 rows (23 % 21, 23 / 21).
SlotPlan::Place SlotPlan::placeOf(int slot) const {
  const int at = slot - 1;
  if (configuration == PanelConfiguration::TwoColumnsCircuitsAcross) return {at / 2, at % 2};
  return {at % rows(), at / rows()};
}
int SlotPlan::slotAt(Place place) const {
  if (place.row < 0 || place.row >= rows() || place.column < 0 || place.column >= columns()) return 0;
  const bool isAcross = configuration == PanelConfiguration::TwoColumnsCircuitsAcross;
  const int slot = (isAcross ? place.row * 2 + place.column : place.column * rows() + place.row) + 1;
  // With an odd count the last row is not full: of 41 slots across, row 20, column 1 would be slot
  // 42, which does not exist.
  return has(slot) ? slot : 0;
}
std::vector<int> SlotPlan::slotsFrom(int first, int poles) const {
  std::vector<int> slots;
  if (!has(first)) return slots;
  // One row down for each pole: numbered across, three poles from slot 1 take 1, 3 and 5. If one
  // is missing, none are returned.
  Place place = placeOf(first);
  for (int i = 0; i < poles; ++i, ++place.row) {
    slots.push_back(slotAt(place));
    if (slots.back() == 0) return {};
  }
  return slots;
}

// Who stands in each slot: a place in the list, or -1.
static std::vector<int> occupy(const SlotPlan& plan, const std::vector<InSlots>& all) {
  // One longer than the count, as slots are numbered from 1; entry 0 stays unused.
  std::vector<int> owners(std::size_t(plan.count) + 1, -1);
  for (std::size_t i = 0; i < all.size(); ++i)
    for (const int slot : plan.slotsFrom(all[i].first, all[i].poles)) owners[std::size_t(slot)] = int(i);
  return owners;
}

int findFree(const SlotPlan& plan, const std::vector<InSlots>& taken, int poles) {
  const std::vector<int> owners = occupy(plan, taken);
  // The lowest number wins. With 1 and 3 taken across, two poles go to 2 and 4.
  for (int first = 1; first <= plan.count; ++first) {
    const std::vector<int> slots = plan.slotsFrom(first, poles);
    if (!slots.empty() &&
        std::all_of(slots.begin(), slots.end(), [&](int slot) { return owners[std::size_t(slot)] < 0; }))
      return first;
  }
  return 0;
}

static std::vector<int> without(const std::vector<int>& slots, const std::vector<int>& others) {
  std::vector<int> left;
  for (const int slot : slots)
    if (std::find(others.begin(), others.end(), slot) == others.end()) left.push_back(slot);
  return left;
}

// The slots that it wants and does not have yet are as many as those that it leaves, and both lie in one piece.
bool moveTo(const SlotPlan& plan, std::vector<InSlots>& all, int number, int first) {
  // The number must be in the list, as moved is used without a test.
  const auto moved = std::find_if(all.begin(), all.end(), [&](const InSlots& c) { return c.number == number; });
  const std::vector<int> wanted = plan.slotsFrom(first, moved->poles);
  if (wanted.empty()) return false;
  if (moved->first == first) return true;
  if (moved->stays) return false;
  // Slots that it keeps count in neither list. Three poles that go from 1 to 3, across, enter 7
  // and leave 1, so a single pole at 7 goes to 1.
  const std::vector<int> had = plan.slotsFrom(moved->first, moved->poles), entered = without(wanted, had),
                         left = without(had, wanted), owners = occupy(plan, all);
  std::vector<std::pair<int, int>> firsts{{int(moved - all.begin()), first}};
  for (std::size_t i = 0; i < entered.size(); ++i) {
    const int owner = owners[std::size_t(entered[i])];
    if (owner < 0) continue;
    const InSlots& other = all[std::size_t(owner)];
    // left is empty if the moved circuit had no valid place; then there is nothing to offer in
    // exchange.
    if (other.stays || left.empty()) return false;
    const std::vector<int> its = plan.slotsFrom(other.first, other.poles);
    // The other circuit must lie wholly within the entered slots, or part of it would stay behind.
    if (!without(its, entered).empty()) return false;
    // Noted only at its first slot, so each circuit moves once; the same index in left gives its
    // new place.
    if (entered[i] == other.first) firsts.push_back({owner, left[i]});
  }
  // Written only after every test has passed, so a refusal leaves the list untouched.
  for (const auto& [index, to] : firsts) all[std::size_t(index)].first = to;
  return true;
}

}  // namespace Vantrel::Engine
