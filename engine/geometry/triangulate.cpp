#include <deque>
#include <numeric>
#include <set>
#include "engine/geometry/region.h"

namespace Vantrel::Engine::geo {
namespace {

// Walks over the corners from left to right. What lies open beside the corner just reached is kept in strips, one above
// the other: each between a side of the polygon below and one above. So no corner asks all others.
class Sweep {
  enum Side { Below, Above };

  // The corners of a strip that triangles do not cover yet: the first, and those that came after it on one side.
  class Chain {
    std::vector<int> corners_;
    Side side_ = Below;
  public:
    explicit Chain(int first) : corners_{first} {}
    int last() const { return corners_.back(); }
    Side side() const { return side_; }

    void add(int v, Side side, Sweep& sweep) {
      if (side != side_ && corners_.size() > 1) {
        const int before = last();
        close(v, sweep);
        corners_ = {before};
      }
      side_ = side;
      if (sweep.points_[last()] == sweep.points_[v]) corners_.pop_back();  // holes may touch in a corner
      while (corners_.size() > 1 && sweep.cover(corners_.end()[-2], last(), v, side_)) corners_.pop_back();
      corners_.push_back(v);
    }
    void close(int v, Sweep& sweep) const {  // v sees all of them
      for (std::size_t i = 1; i < corners_.size(); ++i) sweep.cover(corners_[i - 1], corners_[i], v, side_);
    }
  };

  struct Strip;
  struct Order {
    using is_transparent = void;
    const Sweep& sweep;
    bool operator()(const Strip* a, const Strip* b) const {  // of their lower sides, one begins beside the other
      if (a == b) return false;
      return sweep.comesBefore(a->low, b->low) ? sweep.isAbove(b->low, *a) : !sweep.isAbove(a->low, *b);
    }
    bool operator()(int v, const Strip* s) const { return !sweep.isAbove(v, *s); }
    bool operator()(const Strip* s, int v) const { return sweep.isAbove(v, *s); }
  };
  using Strips = std::set<Strip*, Order>;
  struct Strip {
    int low, high;  // corners where its lower side begins, and its upper one: that runs to the left
    Chain chain;
    std::optional<Chain> upper;  // where two strips have met, and no corner has seen the place yet
    Strips::iterator place{};
  };

  std::span<const Vec2> points_;
  std::vector<int> next_, previous_, rank_;
  std::deque<Strip> all_;
  std::vector<Strip*> above_, below_;  // the strips above and below the side that begins, or ends, at a corner
  Strips strips_{Order{*this}};
  std::vector<std::array<int, 3>> triangles_;

  // Above 0 where the way from a over b turns left to c.
  double turn(int a, int b, int c) const { return cross(points_[b] - points_[a], points_[c] - points_[a]); }
  bool comesBefore(int a, int b) const { return rank_[a] < rank_[b]; }
  bool isAbove(int v, const Strip& s) const {
    for (const int at : {v, next_[v], previous_[v]})  // on the side itself, the way onwards tells
      if (const double t = turn(s.low, next_[s.low], at); t != 0) return t > 0;
    return true;
  }
  bool cover(int a, int b, int c, Side side) {  // false: the three enclose nothing of the polygon
    if (side == Above) std::swap(a, b);
    if (turn(a, b, c) <= 0) return false;
    triangles_.push_back({a, b, c});
    return true;
  }

  void reach(Strip& s, int v, Side side) {
    if (s.upper) {
      if (side == Below) {
        s.chain.close(v, *this);
        s.chain = std::move(*s.upper);
      } else s.upper->close(v, *this);
      s.upper.reset();
    }
    s.chain.add(v, side, *this);
  }
  void open(int v, int high, Chain chain, std::optional<Chain> upper = {}) {
    Strip& s = all_.emplace_back(Strip{v, high, std::move(chain), std::move(upper)});
    s.place = strips_.insert(&s).first;
    above_[v] = below_[high] = &s;
  }
  // The strip in which a hole begins. It may touch a side, and lie a little beyond that by rounding.
  Strip* findAround(int v, bool mayLieOutside) {
    const auto next = strips_.upper_bound(v);
    Strip* const above = next == strips_.end() ? nullptr : *next;
    Strip* const below = next == strips_.begin() ? nullptr : *std::prev(next);
    if (below && turn(previous_[below->high], below->high, v) > 0) return below;
    if (mayLieOutside) return nullptr;
    const auto distance = [&](int a, int b) { return std::abs(turn(a, b, v)) / length(points_[b] - points_[a]); };
    if (!above || !below) return above ? above : below;
    return distance(above->low, next_[above->low]) < distance(previous_[below->high], below->high) ? above : below;
  }

  void begin(int v) {  // both sides lead on to the right
    const double t = turn(previous_[v], v, next_[v]);
    Strip* const around = t > 0 ? nullptr : findAround(v, t == 0);
    if (!around) return open(v, v, Chain(v));
    // The strip is divided: between v and the corner that saw it last nothing lies.
    // Heads of windows in a row leave long chains: they are handed on, not copied.
    const bool goesUp = !around->upper && around->chain.side() == Below;
    Chain above(around->chain.last()), below = above;
    if (around->upper) above = std::move(*around->upper), around->upper.reset();
    (goesUp ? above : below) = std::move(around->chain);
    above.add(v, Below, *this), below.add(v, Above, *this);
    const int high = std::exchange(around->high, v);
    around->chain = std::move(below), below_[v] = around;
    open(v, high, std::move(above));
  }
  void end(int v) {  // both sides come from the left
    Strip &upper = *above_[previous_[v]], &lower = *below_[next_[v]];
    if (&upper != &lower) {  // they meet, and the next corner between them will see v
      reach(upper, v, Below), reach(lower, v, Above);
      lower.upper = std::move(upper.chain);
      lower.high = upper.high, below_[lower.high] = &lower;
    } else {
      upper.chain.close(v, *this);
      if (upper.upper) upper.upper->close(v, *this);
    }
    strips_.erase(upper.place);
  }

public:
  Sweep(std::span<const Vec2> points, std::span<const std::vector<int>> rings)
      : points_(points),
        next_(points.size(), -1),
        previous_(next_),
        rank_(next_),
        above_(points.size()),
        below_(points.size()) {
    std::vector<int> order;
    for (const std::vector<int>& ring : rings)
      for (std::size_t i = 0; i < ring.size() && ring.size() > 2; ++i) {
        order.push_back(ring[i]);
        next_[ring[i]] = ring[(i + 1) % ring.size()], previous_[next_[ring[i]]] = ring[i];
      }
    // Those above each other by their heights, then by their numbers: so upright sides need no case of their own.
    std::sort(order.begin(), order.end(), [&](int a, int b) {
      return std::tuple(points[a].u, points[a].v, a) < std::tuple(points[b].u, points[b].v, b);
    });
    for (std::size_t i = 0; i < order.size(); ++i) rank_[order[i]] = int(i);
    triangles_.reserve(order.size() + 2 * rings.size());

    for (const int v : order) {
      const int from = previous_[v], to = next_[v];
      if (comesBefore(v, from) && comesBefore(v, to)) begin(v);
      else if (comesBefore(from, v) && comesBefore(to, v)) end(v);
      else if (comesBefore(from, v)) {
        Strip& s = *above_[from];
        reach(s, v, Below);
        s.low = v, above_[v] = &s;
      } else {
        Strip& s = *below_[to];
        reach(s, v, Above);
        s.high = v, below_[v] = &s;
      }
    }
  }
  std::vector<std::array<int, 3>> take() { return std::move(triangles_); }
};

}  // namespace

std::vector<std::array<int, 3>> triangulate(std::span<const Vec2> points, std::vector<std::vector<int>> rings) {
  return Sweep(points, rings).take();
}

}  // namespace Vantrel::Engine::geo
