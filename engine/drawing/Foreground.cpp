#include "engine/drawing/Foreground.h"
#include <atomic>
#include "engine/drawing/hidden.h"

namespace Vantrel::Engine {

using geo::Vec;

// Faces reach a little over their borders, so two that meet at a line of the grid leave nothing open between them.
static constexpr double kSeam = Faces::kReach / 2;

// Between walls that stand above each other, and from house to house, faces end along one line: where many do, the grid
// has a line as well. Else all along it no cell would be filled by one face.
static std::vector<double> linesOf(std::vector<std::pair<double, double>> ends /* place and length */, double low,
                                   double high, double cell) {
  std::sort(ends.begin(), ends.end());
  std::vector<std::pair<double, double>> longest;  // length and place
  for (const auto& [at, length] : ends)
    if (longest.empty() || at - longest.back().second > geo::kNear) longest.emplace_back(length, at);
    else longest.back().first += length;
  std::sort(longest.rbegin(), longest.rend());
  longest.resize(std::min(longest.size(), 16 + std::size_t((high - low) / cell)));
  std::vector<double> own{high};
  for (const auto& [length, at] : longest) own.push_back(at);
  std::sort(own.begin(), own.end());
  std::vector<double> lines{low};
  for (const double next : own) {
    const double from = lines.back();
    if (next - from < 100 * kSeam) continue;
    const int pieces = int(std::ceil((next - from) / cell));
    for (int i = 1; i < pieces; ++i) lines.push_back(from + (next - from) * i / pieces);
    lines.push_back(next);
  }
  return lines;
}

Foreground::Lines::Lines(std::vector<double> at)
    : at_(std::move(at)),
      known_(2 * at_.size()),
      piece_((at_.back() - at_.front()) / double(known_.size())) {
  for (std::size_t i = 0, line = 0; i < known_.size(); ++i) {
    while (line + 1 < at_.size() && at_[line + 1] <= at_.front() + piece_ * double(i)) ++line;
    known_[i] = int(line);
  }
}
int Foreground::Lines::before(double x) const {
  if (!(x > at_.front())) return x < at_.front() ? -1 : 0;
  const double piece = (x - at_.front()) / piece_;
  int line = known_[std::min(known_.size() - 1, std::size_t(std::min(piece, 1e9)))];
  while (line < cells() && at_[std::size_t(line) + 1] <= x) ++line;
  while (line > 0 && at_[std::size_t(line)] > x) --line;  // for rounding
  return line;
}
// The first and the last cell between two places, of which more than a seam lies there. What runs along a line of the
// grid lies in none: then the last one comes before the first.
std::pair<int, int> Foreground::Lines::cellsBetween(double low, double high) const {
  return {std::max(before(low + kSeam), 0), std::min(before(high - kSeam), cells() - 1)};
}

Foreground::Foreground(std::span<const geo::Outline> large, const geo::Outline& picture, double cell) {
  std::vector<std::pair<double, double>> upright, level;
  for (const geo::Outline& box : large) {
    const Vec size = box.max - box.min;
    for (const Vec corner : {box.min, box.max}) {
      upright.emplace_back(corner.x, size.y);
      level.emplace_back(corner.y, size.x);
    }
  }
  columns_ = Lines(linesOf(std::move(upright), picture.min.x, picture.max.x, cell));
  rows_ = Lines(linesOf(std::move(level), picture.min.y, picture.max.y, cell));
  depths_.assign(std::size_t(columns_.cells()) * std::size_t(rows_.cells()), -geo::Outline::kNowhere);
}

// A cell that the border does not pass lies inside when its middle does.
void Foreground::lay(const LargeFace& face, std::vector<char>& cells) {
  enum : char { Open, Crossed, Filled };
  geo::Outline box;
  Vec normal;
  for (const auto& [a, b, c] : face.triangles) {
    box.add(a), box.add(b), box.add(c);
    normal += cross(b - a, c - a);
  }
  const double size = length(normal);
  if (!(normal.z > kSteepest * size) || box.isEmpty()) return;
  const auto [left, right] = columns_.cellsBetween(box.min.x, box.max.x);
  const auto [low, high] = rows_.cellsBetween(box.min.y, box.max.y);
  const int across = right - left + 1;
  if (across <= 0 || high < low) return;
  cells.assign(std::size_t(across) * std::size_t(high - low + 1), Open);
  const auto cell = [&](int column, int row) -> char& {
    return cells[std::size_t(row - low) * std::size_t(across) + std::size_t(column - left)];
  };

  for (const auto& [from, to] : face.border) {
    const Vec a = from.y < to.y ? from : to, b = from.y < to.y ? to : from;
    const auto [first, last] = rows_.cellsBetween(a.y, b.y);
    const double slope = b.y - a.y > 1e-12 ? (b.x - a.x) / (b.y - a.y) : 0;
    for (int r = first; r <= last; ++r) {
      double u = a.x, v = b.x;
      if (slope != 0 && rows_[r] > a.y) u = a.x + (rows_[r] - a.y) * slope;
      if (slope != 0 && rows_[r + 1] < b.y) v = a.x + (rows_[r + 1] - a.y) * slope;
      const auto [begin, end] = columns_.cellsBetween(std::min(u, v), std::max(u, v));
      for (int c = begin; c <= end; ++c) cell(c, r) = Crossed;
    }
  }
  const Vec at = face.triangles[0][0];
  const double dx = -normal.x / normal.z, dy = -normal.y / normal.z;
  const double behind = (Faces::kBehindRound * size / normal.z) + (std::abs(dx) + std::abs(dy) + 1) * 2 * Faces::kReach;
  for (const auto& p : face.triangles) {
    const auto [lowest, highest] = std::minmax({p[0].y, p[1].y, p[2].y});
    const auto [first, last] = rows_.cellsBetween(lowest, highest);
    for (int r = first; r <= last; ++r) {
      const double y = (rows_[r] + rows_[r + 1]) / 2;
      double from = 1e300, to = -1e300;
      for (const auto& [a, b] : sidesOf(p)) {
        if (std::min(a.y, b.y) > y || std::max(a.y, b.y) < y || a.y == b.y) continue;
        const double x = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
        from = std::min(from, x), to = std::max(to, x);
      }
      if (from > to) continue;
      const auto [begin, end] = columns_.cellsBetween(from, to);
      for (int c = begin; c <= end; ++c) {
        const double x = (columns_[c] + columns_[c + 1]) / 2;
        if (x < from - geo::kNear || x > to + geo::kNear || cell(c, r) != Open) continue;
        cell(c, r) = Filled;
        const double depth = at.z + (x - at.x) * dx + (y - at.y) * dy -
                             std::abs(dx) * (columns_[c + 1] - columns_[c]) / 2 -
                             std::abs(dy) * (rows_[r + 1] - rows_[r]) / 2 - behind;
        std::atomic_ref<double> known = depthOf(c, r);
        for (double now = known; now < depth && !known.compare_exchange_weak(now, depth);) {}
      }
    }
  }
}

bool Foreground::hides(const geo::Outline& seen) const {
  if (depths_.empty()) return false;
  const auto [left, right] = columns_.cellsBetween(seen.min.x, seen.max.x);
  const auto [low, high] = rows_.cellsBetween(seen.min.y, seen.max.y);
  if (low > high || left > right) return false;  // it runs along a line of the grid
  for (int r = low; r <= high; ++r)
    for (int c = left; c <= right; ++c)
      if (!(seen.max.z < depthOf(c, r).load(std::memory_order_relaxed))) return false;
  return true;
}

}  // namespace Vantrel::Engine
