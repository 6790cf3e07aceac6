// How the bars of a set follow each other.
#pragma once
#include <tuple>
#include "runtime/enumerations/Reinforcement.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::RebarLayoutRule;

struct BarLayout {
  static constexpr int kMostBars = 10'000;
  RebarLayoutRule rule{};
  int number = 1;      // of positions, where the rule asks for it
  double spacing = 1;  // from bar to bar; of a clear spacing, between them
  double length = 0;   // from the first to the last position
  bool onNormalSide = true, hasFirst = true, hasLast = true;

  struct Row {  // positions: as many as there would be; none are laid where these are too many
    double positions = 1, step = 0;
    bool isTooMany() const { return !(positions <= kMostBars); }
  };
  Row lay(double diameter) const;
  int getPositions(double diameter) const;  // 0: too many
  int getQuantity(double diameter) const;   // of the bars that are there
  double getLength() const;                 // as its rule says
  // Where bars are, from the first position on.
  template<class F> void eachBar(double diameter, F f) const {
    const Row row = lay(diameter);
    if (row.isTooMany()) return;
    const int n = int(row.positions);
    for (int i = 0; i < n; ++i)
      if (n == 1 || ((i > 0 || hasFirst) && (i + 1 < n || hasLast))) f(i * row.step);
  }
  bool isPossible() const;
  static constexpr auto members() {
    return std::tuple(&BarLayout::rule, &BarLayout::number, &BarLayout::spacing, &BarLayout::length,
                      &BarLayout::onNormalSide, &BarLayout::hasFirst, &BarLayout::hasLast);
  }
};

}  // namespace Vantrel::Engine
