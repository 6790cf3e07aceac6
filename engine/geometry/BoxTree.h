// Finds what lies near or outermost among many boxes.
#pragma once
#include <span>
#include <unordered_map>
#include <vector>
#include "engine/geometry/box.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

// Numbers that lie near each other stand side by side, and share a box by sixteens: a number takes seven bytes. What
// comes or changes makes a small tree of its own, which takes in those before it that are not much larger. So one
// number may stand in several, and in boxes that it has left.
class BoxTree {
public:
  std::size_t size() const;
  // These are new, or their boxes may have changed. Empty: it has none any more.
  void put(std::vector<int> numbers, FunctionRef<Outline(int number)> boxOf);
  // Visits groups whose boxes are worth more than the least, the best of each tree first. Visitors may raise the least.
  // No box may be worth more than one around it.
  void eachBest(const double& least, FunctionRef<double(const Outline&)> worth,
                FunctionRef<void(std::span<const int> numbers)> visit) const;

private:
  static constexpr std::size_t kGroup = 16;
  struct Tree {
    std::vector<int> numbers;
    std::vector<std::vector<Outline>> levels;  // around sixteen numbers; around sixteen of these; the last around all
    void search(std::size_t level, std::size_t from, const double& least, FunctionRef<double(const Outline&)> worth,
                FunctionRef<void(std::span<const int>)> visit) const;
  };
  std::vector<Tree> trees_;                 // the largest first
  std::unordered_map<int, Outline> boxes_;  // of what stands in the others: nobody measures it again when they merge
};

}  // namespace Vantrel::Engine::geo
