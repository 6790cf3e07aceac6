#include "engine/geometry/BoxTree.h"
#include <algorithm>

namespace Vantrel::Engine::geo {

static void add(Outline& to, const Outline& box) {
  if (!box.isEmpty()) to.add(box.min), to.add(box.max);
}

void BoxTree::note(int number) {
  const int group = number / kGroup;
  if (!noted_.empty() && noted_.back() == group) return;
  noted_.push_back(group);
  if (noted_.size() < mostNoted_) return;
  sortNoted();
  mostNoted_ = 2 * noted_.size() + 1000;
}
void BoxTree::sortNoted() {
  std::sort(noted_.begin(), noted_.end());
  noted_.erase(std::unique(noted_.begin(), noted_.end()), noted_.end());
}

// As a rule they come last. Where they come between others, all above them moves.
void BoxTree::addNewGroups() {
  std::vector<int> fresh;
  std::set_difference(noted_.begin(), noted_.end(), groups_.begin(), groups_.end(), std::back_inserter(fresh));
  if (fresh.empty()) return;
  if (levels_.empty()) levels_.emplace_back();
  if (!groups_.empty() && fresh[0] < groups_.back()) {
    std::vector<int> all;
    std::merge(groups_.begin(), groups_.end(), fresh.begin(), fresh.end(), std::back_inserter(all));
    groups_ = std::move(all);
    noted_ = groups_;
  } else groups_.insert(groups_.end(), fresh.begin(), fresh.end());
  levels_[0].resize(groups_.size());
  for (std::size_t level = 0; levels_[level].size() > 1; ++level) {
    if (level + 1 == levels_.size()) levels_.emplace_back();
    levels_[level + 1].resize((levels_[level].size() + kGroup - 1) / kGroup);
  }
}

void BoxTree::renew(FunctionRef<Outline(int number)> boxOf) {
  if (noted_.empty()) return;
  sortNoted();
  addNewGroups();
  std::vector<std::size_t> changed;
  for (const int group : noted_) {
    const auto at = std::size_t(std::lower_bound(groups_.begin(), groups_.end(), group) - groups_.begin());
    Outline& all = levels_[0][at] = {};
    for (int i = 0; i < kGroup; ++i) add(all, boxOf(group * kGroup + i));
    changed.push_back(at);
  }
  noted_.clear();
  for (std::size_t level = 1; level < levels_.size(); ++level) {
    for (std::size_t& i : changed) i /= kGroup;
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    const std::vector<Outline>& below = levels_[level - 1];
    for (const std::size_t i : changed) {
      Outline& all = levels_[level][i] = {};
      for (std::size_t k = i * kGroup; k < std::min((i + 1) * kGroup, below.size()); ++k) add(all, below[k]);
    }
  }
}

void BoxTree::search(std::size_t level, std::size_t from, const double& least,
                     FunctionRef<double(const Outline&)> worth, FunctionRef<void(int)> visit) const {
  const std::vector<Outline>& boxes = levels_[level];
  std::array<std::pair<double, std::size_t>, kGroup> good;
  std::size_t count = 0;
  for (std::size_t i = from; i < std::min(from + kGroup, boxes.size()); ++i)
    if (!boxes[i].isEmpty())
      if (const double w = worth(boxes[i]); w > least) good[count++] = {w, i};
  std::sort(good.begin(), good.begin() + count, [](const auto& a, const auto& b) { return a.first > b.first; });
  for (std::size_t i = 0; i < count && good[i].first > least; ++i)
    if (level == 0) visit(groups_[good[i].second] * kGroup);
    else search(level - 1, good[i].second * kGroup, least, worth, visit);
}
void BoxTree::eachBest(const double& least, FunctionRef<double(const Outline&)> worth,
                       FunctionRef<void(int first)> visit) const {
  if (!levels_.empty()) search(levels_.size() - 1, 0, least, worth, visit);
}

}  // namespace Vantrel::Engine::geo
