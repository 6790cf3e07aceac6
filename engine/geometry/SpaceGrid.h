// Finds what lies near in space. Storeys lie above each other: whoever looks for neighbours says at which height.
#pragma once
#include <map>
#include "engine/geometry/heights.h"
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine::geo {

inline Outline over(const Box2& plan, const Heights& heights) {
  return {{plan.min.u, plan.min.v, heights.low}, {plan.max.u, plan.max.v, heights.high}};
}

// A plan for each piece of the height. What is higher has pieces of its own, twice as high, or four times, and so on.
// So it lies in two of them at most, and is told in the first that it shares with the question. Numbers are places in
// somebody's list, from 0 on.
class SpaceGrid {
public:
  void insert(int number, const Outline& box);  // an empty box lies nowhere
  void erase(int number, const Outline& box);   // the one that it was put in with
  void move(int number, const Outline& from, const Outline& to);
  template<class F> void eachNear(const Outline& box, F f) const {  // f(number), once for each; some are not that near
    if (box.isEmpty()) return;
    const Box2 plan = planOf(box);
    for (std::size_t size = 0; size < sizes_.size(); ++size) {
      const Pieces& pieces = sizes_[size];
      if (pieces.empty()) continue;
      const HeightPieces asked = piecesOf(box, size);
      for (auto i = pieces.lower_bound(asked.low); i != pieces.end() && i->first <= asked.high; ++i)
        i->second.eachNear(plan, [&](int number) {
          if (i->first == std::max(lowest_[std::size_t(number)], asked.low)) f(number);
        });
    }
  }

private:
  using Pieces = std::map<int, PlanGrid>;
  static std::size_t sizeOf(const Outline& box);
  static HeightPieces piecesOf(const Outline& box, std::size_t size) {
    return HeightPieces({box.min.z, box.max.z}, HeightPieces::kFeet * (1U << size));
  }
  static Box2 planOf(const Outline& box);

  std::vector<Pieces> sizes_;
  std::vector<int> lowest_;  // piece of each number
};

}  // namespace Vantrel::Engine::geo
