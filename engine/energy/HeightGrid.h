// Finds what lies near in the plan and at the same height: storeys lie above each other, and a tower has many.
#pragma once
#include <map>
#include "engine/geometry/box.h"
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine {

class HeightGrid {
  static constexpr double kBand = 12;  // about a storey
  std::map<int, geo::PlanGrid> bands_;
  static geo::Box2 planOf(const geo::Outline& box) { return {{box.min.x, box.min.y}, {box.max.x, box.max.y}}; }
  static int bandOf(double height) { return int(std::floor(std::clamp(height, -1e6, 1e6) / kBand)); }
  std::vector<geo::Outline> boxes_;  // by number

public:
  void insert(int number, const geo::Outline& box) {
    if (number >= int(boxes_.size())) boxes_.resize(std::size_t(number) + 1);
    boxes_[std::size_t(number)] = box;
    for (int band = bandOf(box.min.z); band <= bandOf(box.max.z); ++band) bands_[band].insert(number, planOf(box));
  }
  template<class F> void eachNear(const geo::Outline& box, F f) const {  // f(number), once for each
    const int first = bandOf(box.min.z);
    for (auto band = bands_.lower_bound(first); band != bands_.end() && band->first <= bandOf(box.max.z); ++band)
      band->second.eachNear(planOf(box), [&](int number) {
        const geo::Outline& own = boxes_[std::size_t(number)];
        const bool isFirst = band->first == std::max(first, bandOf(own.min.z));  // the first band that both share
        if (isFirst && own.intersects(box)) f(number);
      });
  }
};

}  // namespace Vantrel::Engine
