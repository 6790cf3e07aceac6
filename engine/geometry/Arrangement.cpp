#include <numeric>
#include "engine/geometry/BoxTree.h"
#include "engine/geometry/region.h"
#include "engine/geometry/stretches.h"

namespace Vantrel::Engine::geo {

void Arrangement::add(Vec2 from, Vec2 to, int label, Shape shape) { segments_.push_back({from, to, label, shape}); }
void Arrangement::add(const Ring& r, Shape shape) {
  for (const auto& [a, b, side] : labelledSidesOf(r)) add(a, b, side, shape);
}
void Arrangement::add(const Region& r, Shape shape) {
  add(r.outer, shape);
  for (const Ring& h : r.holes) add(h, shape);
}

namespace {

// Many lines that do not cross. Finds the first one west of a point, at its height.
class Sides {
  struct Line {
    Vec2 low, high;
    int owner;
    bool isUp;
    double at(double v) const { return low.u + (high.u - low.u) * ((v - low.v) / (high.v - low.v)); }
    bool isEastOf(const Line& o, double v) const {  // just above that height: many meet in corners
      const double turn = cross(o.high - o.low, high - low);
      if (low.u == o.low.u && low.v == o.low.v) return turn < 0;
      if (high.u == o.high.u && high.v == o.high.v) return turn > 0;
      return at(v) > o.at(v);
    }
  };
  std::vector<Line> lines_;
  BoxTree tree_;
public:
  void add(Vec2 a, Vec2 b, int owner) {
    if (a.v < b.v) lines_.push_back({a, b, owner, true});
    if (a.v > b.v) lines_.push_back({b, a, owner, false});
  }
  void close() {  // all are there
    std::vector<int> all(lines_.size());
    std::iota(all.begin(), all.end(), 0);
    tree_.put(std::move(all), [&](int i) {
      const auto& [low, high, owner, isUp] = lines_[std::size_t(i)];
      return Outline{{std::min(low.u, high.u), low.v, 0}, {std::max(low.u, high.u), high.v, 0}};
    });
  }
  // Its owner, or -1. Only those count for which counts(owner, whether it runs up) holds.
  template<class F> int westOf(Vec2 p, F counts) const {
    const Line* found = nullptr;
    double least = -1e300;
    const auto worth = [&](const Outline& box) {
      return box.min.y <= p.v && box.max.y > p.v && box.min.x < p.u ? std::min(box.max.x, p.u) : -1e300;
    };
    tree_.eachBest(least, worth, [&](std::span<const int> group) {
      for (const int i : group) {
        const Line& l = lines_[std::size_t(i)];
        if (l.low.v > p.v || l.high.v <= p.v || cross(l.high - l.low, p - l.low) >= 0 || !counts(l.owner, l.isUp))
          continue;
        if (found && !l.isEastOf(*found, p.v)) continue;
        found = &l;
        least = l.at(p.v) - kNear;  // others may leave the same corner
      }
    });
    return found ? found->owner : -1;
  }
};

// The plane, divided into cells by edges. Halves 2e and 2e+1 are the two sides of edge e.
struct Plan {
  struct Edge {
    int a, b;                           // a < b
    std::array<int, 2> turns{};         // how much more often a shape covers the left of a-b than the right
    std::array<int, 3> by{-1, -1, -1};  // the segment it comes from, per shape
  };
  std::vector<Vec2> at;
  std::vector<Edge> edges;
  std::vector<int> next, cell;             // per half: the next around the cell on its left, and that cell
  std::vector<std::array<int, 2>> inside;  // per cell: how often each shape covers it

  int from(int h) const { return h & 1 ? edges[h / 2].b : edges[h / 2].a; }
  int to(int h) const { return from(h ^ 1); }
  int turns(int h, std::size_t shape) const {
    const int t = edges[h / 2].turns[shape];
    return h & 1 ? -t : t;
  }

  // Edges that lie on each other are one. One between two shapes bounds nothing, but it keeps the drawing connected.
  void merge() {
    std::sort(edges.begin(), edges.end(),
              [](const Edge& a, const Edge& b) { return std::pair(a.a, a.b) < std::pair(b.a, b.b); });
    std::vector<Edge> merged;
    for (const Edge& e : edges) {
      if (merged.empty() || e.a != merged.back().a || e.b != merged.back().b) {
        merged.push_back(e);
        continue;
      }
      Edge& kept = merged.back();
      for (int s : {0, 1}) kept.turns[s] += e.turns[s];
      for (int s : {0, 1, 2})
        if (kept.by[s] < 0 || (e.by[s] >= 0 && e.by[s] < kept.by[s])) kept.by[s] = e.by[s];
    }
    edges = std::move(merged);
  }

  void connect() {  // finds the next half after each
    const std::size_t halves = edges.size() * 2;
    std::vector<int> around(halves), place(halves), first(at.size() + 1);
    for (std::size_t h = 0; h < halves; ++h) ++first[std::size_t(from(int(h))) + 1];
    std::partial_sum(first.begin(), first.end(), first.begin());
    std::vector<int> fill = first;
    for (std::size_t h = 0; h < halves; ++h) around[fill[from(int(h))]++] = int(h);
    const auto direction = [&](int h) { return at[to(h)] - at[from(h)]; };
    const auto isUpper = [](Vec2 d) { return d.v > 0 || (d.v == 0 && d.u > 0); };
    for (std::size_t v = 0; v < at.size(); ++v)
      std::sort(around.begin() + first[v], around.begin() + first[v + 1], [&](int g, int h) {
        const Vec2 d = direction(g), e = direction(h);
        return isUpper(d) != isUpper(e) ? isUpper(d) : cross(d, e) > 0;
      });
    for (std::size_t i = 0; i < halves; ++i) place[around[i]] = int(i);
    next.resize(halves);
    for (std::size_t h = 0; h < halves; ++h) {  // turn clockwise from the way back
      const int v = to(int(h)), i = place[h ^ 1];
      next[h] = around[i == first[v] ? first[std::size_t(v) + 1] - 1 : i - 1];
    }
  }

  // --- how often shapes cover each cell

  std::vector<int> start_;  // a half of each cell
  std::vector<int> part_;   // of each edge: the connected part of the drawing to which it belongs

  void numberCells() {
    cell.assign(next.size(), -1);
    for (std::size_t h = 0; h < next.size(); ++h) {
      if (cell[h] >= 0) continue;
      for (int g = int(h); cell[g] < 0; g = next[g]) cell[g] = int(start_.size());
      start_.push_back(int(h));
    }
  }

  bool isWestOf(int g, int h) const {
    const Vec2 p = at[from(g)], q = at[from(h)];
    return p.u < q.u || (p.u == q.u && p.v < q.v);
  }
  // Of each connected part, a half that leaves its westmost corner; from west to east.
  std::vector<int> findParts() {
    part_.assign(edges.size(), -1);
    std::vector<int> parts, members;
    for (std::size_t seed = 0; seed < edges.size(); ++seed) {
      if (part_[seed] >= 0) continue;
      int west = int(seed) * 2;
      members.assign(1, int(seed));
      part_[seed] = int(seed);
      for (std::size_t i = 0; i < members.size(); ++i)
        for (const int h : {members[i] * 2, members[i] * 2 + 1}) {
          if (isWestOf(h, west)) west = h;
          const int e = next[h] / 2;
          if (part_[e] < 0) part_[e] = int(seed), members.push_back(e);
        }
      parts.push_back(west);
    }
    std::sort(parts.begin(), parts.end(), [&](int g, int h) { return isWestOf(g, h); });
    return parts;
  }

  void cover() {
    numberCells();
    const std::vector<int> parts = findParts();
    Sides sides;
    for (std::size_t e = 0; e < edges.size() && parts.size() > 1; ++e)
      sides.add(at[edges[e].a], at[edges[e].b], int(e));
    sides.close();
    inside.assign(start_.size(), {});
    std::vector<bool> known(start_.size());
    for (const int west : parts) {
      int outside = west;  // the steepest half there has the surroundings on its left
      for (int h = next[west ^ 1]; h != west; h = next[h ^ 1])
        if (slope(h) > slope(outside)) outside = h;
      const auto c = std::size_t(cell[outside]);
      const int beside = sides.westOf(at[from(west)], [&](int e, bool) { return part_[e] != part_[west / 2]; });
      if (beside >= 0) {  // it lies in the cell there
        const bool isUp = at[edges[beside].a].v < at[edges[beside].b].v;
        inside[c] = inside[cell[2 * beside + isUp]];
      }
      coverFrom(c, known);
    }
  }
  void coverFrom(std::size_t first, std::vector<bool>& known) {  // from one cell to all that are connected with it
    known[first] = true;
    std::vector<int> todo{start_[first]};
    while (!todo.empty()) {
      const int last = todo.back();
      todo.pop_back();
      int h = last;
      do {
        const auto here = std::size_t(cell[h]), there = std::size_t(cell[h ^ 1]);
        if (!known[there]) {
          known[there] = true;
          for (std::size_t s = 0; s < 2; ++s) inside[there][s] = inside[here][s] - turns(h, s);
          todo.push_back(start_[there]);
        }
        h = next[h];
      } while (h != last);
    }
  }
  double slope(int h) const {
    const Vec2 d = at[to(h)] - at[from(h)];
    return std::atan2(d.v, d.u);
  }

  // --- the way round what is kept

  // The rings around those cells, and along the dividers between them. Each side has the label of its segment.
  template<class F> std::vector<Ring> borders(const std::vector<bool>& kept, const F& labelOf) const {
    constexpr std::size_t kDivider = Arrangement::divider;
    const auto in = [&](int h) { return bool(kept[cell[h]]); };
    const auto isInner = [&](int h) { return in(h) && in(h ^ 1) && edges[h / 2].by[kDivider] < 0; };
    std::vector<bool> done(next.size());
    std::vector<Ring> rings;
    for (int start = 0; start < int(done.size()); ++start) {
      if (done[start] || !in(start) || isInner(start)) continue;
      Ring ring;
      int first = -1, before = -1, h = start, last = -1;
      const auto turnsBack = [&] { return h == (last ^ 1); };  // where a divider ends
      do {
        done[h] = true;
        const Edge& e = edges[h / 2];
        int by = e.by[e.turns[0] ? 0 : e.turns[1] ? 1 : kDivider];
        if (by < 0) by = std::max(e.by[0], e.by[1]);  // outlines that are open can end where no shape does
        if (by != before || turnsBack()) ring.push_back({at[from(h)], labelOf(by)});  // else the same side goes on
        if (first < 0) first = by;
        before = by;
        last = h;
        h = next[h];
        while (isInner(h)) h = next[h ^ 1];
      } while (h != start);
      if (ring.size() > 2 && first == before && !turnsBack()) ring.erase(ring.begin());
      rings.push_back(std::move(ring));
    }
    return rings;
  }
};

// Each hole goes to the region that lies around it; the outside of the whole drawing goes nowhere.
std::vector<Region> nest(std::vector<Ring> outers, std::vector<Ring> holes) {
  const std::size_t count = outers.size();
  std::vector<int> homes(count + holes.size());  // of all rings
  std::iota(homes.begin(), homes.end(), 0);
  if (!holes.empty()) {
    Sides sides;
    std::vector<std::pair<Vec2, int>> corners;  // the westmost of each hole
    const auto add = [&](const Ring& r, std::size_t owner) {
      for (const auto& [from, to] : sidesOf(r)) sides.add(from, to, int(owner));
    };
    for (std::size_t i = 0; i < count; ++i) add(outers[i], i);
    for (std::size_t i = 0; i < holes.size(); ++i) {
      add(holes[i], count + i);
      const auto isWest = [](const Side& a, const Side& b) { return a.at.u < b.at.u; };
      corners.push_back({std::min_element(holes[i].begin(), holes[i].end(), isWest)->at, int(count + i)});
    }
    sides.close();
    std::sort(corners.begin(), corners.end(), [](const auto& a, const auto& b) { return a.first.u < b.first.u; });
    for (const auto& [corner, hole] : corners) {  // regions lie east of sides that run down
      const int beside = sides.westOf(corner, [&](int ring, bool isUp) { return !isUp && ring != hole; });
      homes[std::size_t(hole)] = beside < 0 ? -1 : homes[std::size_t(beside)];
    }
  }
  std::vector<Region> out;
  for (Ring& r : outers) out.push_back({std::move(r), {}});
  for (std::size_t i = 0; i < holes.size(); ++i)
    if (const int home = homes[count + i]; home >= 0) out[std::size_t(home)].holes.push_back(std::move(holes[i]));
  return out;
}

}  // namespace

std::vector<Region> Arrangement::regions(const std::function<bool(int, int)>& keep) const {
  MergedPoints points(tolerance_, 4 * segments_.size());
  std::vector<Stretch> pieces;
  pieces.reserve(4 * segments_.size());
  for (std::size_t i = 0; i < segments_.size(); ++i)
    pieces.push_back({points.find(segments_[i].a), points.find(segments_[i].b), int(i)});
  for (int pass = 0; pass < 8 && cutWhereTheyMeet(pieces, points); ++pass) {}  // cuts may bend a piece into another

  Plan plan;
  plan.edges.reserve(pieces.size());
  for (const Stretch& p : pieces) {
    const Shape shape = segments_[p.segment].shape;
    Plan::Edge e{std::min(p.a, p.b), std::max(p.a, p.b)};
    if (shape != divider) e.turns[shape] = p.a < p.b ? 1 : -1;
    e.by[shape] = p.segment;
    plan.edges.push_back(e);
  }
  plan.at = std::move(points.at);
  plan.merge();
  plan.connect();
  plan.cover();

  std::vector<bool> kept;
  for (const auto& [inFirst, inSecond] : plan.inside) kept.push_back(keep(inFirst, inSecond));
  std::vector<Ring> outers, holes;
  for (Ring& ring : plan.borders(kept, [&](int segment) { return segments_[segment].label; }))
    (area(ring) > 0 ? outers : holes).push_back(std::move(ring));
  return nest(std::move(outers), std::move(holes));
}

}  // namespace Vantrel::Engine::geo
