// Finds what lies near in space. Storeys lie above each other: whoever looks for neighbours says at which height.
#pragma once
#include <map>
#include "engine/geometry/heights.h"
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine::geo {

inline Outline over(const Box2& plan, const Heights& heights) {
  return {{plan.min.u, plan.min.v, heights.low}, {plan.max.u, plan.max.v, heights.high}};
}

// A plan for each piece of the height. What reaches through several lies in each of them, and is told in the first that
// it shares with the question. Numbers are places in somebody's list, from 0 on.
class SpaceGrid {
public:
  void insert(int number, const Outline& box);  // an empty box lies nowhere
  void erase(int number, const Outline& box);   // the one that it was put in with
  void move(int number, const Outline& from, const Outline& to);
  template<class F> void eachNear(const Outline& box, F f) const {  // f(number), once for each; some are not that near
    if (box.isEmpty()) return;
    const Box2 plan = planOf(box);
    const HeightPieces asked = piecesOf(box);
    tall_.eachNear(plan, f);
    for (auto i = pieces_.lower_bound(asked.low); i != pieces_.end() && i->first <= asked.high; ++i)
      i->second.eachNear(plan, [&](int number) {
        if (i->first == std::max(lowest_[std::size_t(number)], asked.low)) f(number);
      });
  }

private:
  static HeightPieces piecesOf(const Outline& box) { return HeightPieces({box.min.z, box.max.z}); }
  static Box2 planOf(const Outline& box);

  std::map<int, PlanGrid> pieces_;
  PlanGrid tall_;            // what goes through many pieces
  std::vector<int> lowest_;  // piece of each number
};

}  // namespace Vantrel::Engine::geo
