// What large faces stand before: most of a building. What lies wholly behind them is not seen, so nobody works out its
// lines, its surfaces, or what it would hide.
#pragma once
#include <atomic>
#include <span>
#include <vector>
#include "engine/geometry/box.h"

namespace Vantrel::Engine {

// A flat face of any outline, as its triangles in the picture.
struct LargeFace {
  std::vector<std::array<geo::Vec, 3>> triangles;
  std::vector<std::array<geo::Vec, 2>> border;
};

class Foreground {
  class Lines {  // of a grid over the picture
    std::vector<double> at_;
    std::vector<int> known_;  // the last line before each piece of equal width
    double piece_ = 1;
  public:
    Lines() = default;
    explicit Lines(std::vector<double> at);
    double operator[](int i) const { return at_[std::size_t(i)]; }
    int cells() const { return int(at_.size()) - 1; }
    int before(double x) const;  // the last line that lies there
    std::pair<int, int> cellsBetween(double low, double high) const;
  };
  std::atomic_ref<double> depthOf(int column, int row) const {
    return std::atomic_ref(depths_[std::size_t(row) * std::size_t(columns_.cells()) + std::size_t(column)]);
  }
  Lines columns_, rows_;
  mutable std::vector<double> depths_;  // up to which height all is hidden in each cell
public:
  static constexpr double kSteepest = 0.02;  // of its normal: faces that turn away further hide next to nothing
  Foreground() = default;                    // before which nothing stands
  // With cells as large as that, or smaller. Where large things end, the grid has a line.
  Foreground(std::span<const geo::Outline> large, const geo::Outline& picture, double cell);
  // Any thread may add a face that looks at the viewer, and hides what lies behind it. The cells are its own, to work
  // in.
  void lay(const LargeFace& face, std::vector<char>& cells);
  bool hides(const geo::Outline& seen) const;
  bool hides(geo::Vec from, geo::Vec to) const {
    geo::Outline box;
    box.add(from), box.add(to);
    return hides(box);
  }
};

}  // namespace Vantrel::Engine
