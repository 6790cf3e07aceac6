// Where the slots of a panel are: in one column or two, numbered across or down. The row says on which line a slot is.
#pragma once
#include <tuple>
#include <vector>
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::PanelConfiguration;

struct SlotPlan {
  static constexpr int most = 10'000;
  int count = 42;  // they are numbered from 1
  PanelConfiguration configuration = PanelConfiguration::TwoColumnsCircuitsAcross;
  static constexpr auto members() { return std::tuple(&SlotPlan::count, &SlotPlan::configuration); }
  friend bool operator==(const SlotPlan&, const SlotPlan&) = default;
  bool isPossible() const { return count >= 1 && count <= most && isMember(configuration); }

  struct Place {
    int row = 0, column = 0;
  };
  int columns() const { return configuration == PanelConfiguration::OneColumn ? 1 : 2; }
  int rows() const { return (count + columns() - 1) / columns(); }
  bool has(int slot) const { return slot >= 1 && slot <= count; }
  Place placeOf(int slot) const;
  int slotAt(Place place) const;  // 0: there is none
  // That a circuit of so many poles takes from its first one down, on the same side. Empty: it has no room there.
  std::vector<int> slotsFrom(int first, int poles) const;
};

struct InSlots {  // a circuit, by a number that its user gives it
  int number = 0, first = 0, poles = 1;
  bool stays = false;  // nobody may move it
};
// The first place that is free for so many poles; 0: there is none.
int findFree(const SlotPlan& plan, const std::vector<InSlots>& taken, int poles);
// Moves one of them: whoever stands there takes what it leaves. False: somebody would be split or has to stay, or there
// is no room; then nothing has changed.
bool moveTo(const SlotPlan& plan, std::vector<InSlots>& all, int number, int first);

}  // namespace Vantrel::Engine
