// Finds the outermost of many boxes, whichever side is asked about.
#pragma once
#include <vector>
#include "engine/geometry/box.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

// It knows the boxes of sixteen successive numbers only together, then those of sixteen such groups, and so on. What
// was made one after the other stands side by side, as a rule; any other order costs time, and changes no answer.
class BoxTree {
public:
  static constexpr int kGroup = 16;
  static constexpr Outline kAnywhere{{-1e30, -1e30, -1e30}, {1e30, 1e30, 1e30}};  // of what nobody has measured

  void note(int number);                               // its box may have changed, or it is new, or gone
  void renew(FunctionRef<Outline(int number)> boxOf);  // of those that were noted, and of their groups. Empty: gone
  // Visits the groups whose boxes are worth more than the least, the best first, until there are none. Visitors may
  // raise the least. No box may be worth more than one around it.
  void eachBest(const double& least, FunctionRef<double(const Outline&)> worth,
                FunctionRef<void(int first)> visit) const;

private:
  std::vector<int> groups_;                   // their numbers, ascending: only those that hold something
  std::vector<std::vector<Outline>> levels_;  // of groups; of sixteen of these; the last one is around all
  std::vector<int> noted_;                    // groups
  std::size_t mostNoted_ = 1000;

  void sortNoted();
  void addNewGroups();
  void search(std::size_t level, std::size_t from, const double& least, FunctionRef<double(const Outline&)> worth,
              FunctionRef<void(int)> visit) const;
};

// An overview of elements that keeps such a tree, by their ids.
struct KnowsBoxes {
  virtual const BoxTree& getBoxes() const = 0;
protected:
  ~KnowsBoxes() = default;
};

}  // namespace Vantrel::Engine::geo
