// Finds what stands at a height, wherever that is on the plan.
#pragma once
#include <map>
#include <set>
#include "engine/geometry/heights.h"

namespace Vantrel::Engine::geo {

// A list for each piece of the height. What reaches through several lies in each of them, and is told in the first that
// it shares with the question.
class HeightLists {
public:
  bool isEmpty() const { return pieces_.empty() && tall_.empty(); }
  void insert(int number, const Heights& heights);
  void erase(int number, const Heights& heights);                       // those that it was put in with
  template<class F> void eachNear(const Heights& heights, F f) const {  // f(number), once for each; some are not there
    for (const int number : tall_) f(number);
    const HeightPieces asked(heights);
    for (auto i = pieces_.lower_bound(asked.low); i != pieces_.end() && i->first <= asked.high; ++i)
      for (const auto& [number, lowest] : i->second)
        if (i->first == std::max(lowest, asked.low)) f(number);
  }

private:
  std::map<int, std::map<int, int>> pieces_;  // the numbers in each, with their lowest pieces
  std::set<int> tall_;                        // what goes through many pieces
};

}  // namespace Vantrel::Engine::geo
