// Finds solids whose skin passes through itself: the kernel makes them without a word, closed and of a good volume.
#include "engine/geometry/PointIndex.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine::geo {
namespace {

constexpr double kOnePoint = 100 * kNear;  // corners of the triangles of two faces, along their common edge

// Collects the triangles of all faces, then looks for two that pass through each other. Corners
// are numbers in points_, so triangles of different faces know a common corner by its number. All
// calls of add() must come before passThroughEachOther(), which sorts the triangles into a tree of
// boxes to avoid comparing every pair.
class SkinTriangles {
  struct Triangle {
    std::array<int, 3> corners;
    Outline box;
    // Twice the middle, which is enough for comparing.
    Vec middle() const { return box.min + box.max; }
  };
  PointIndex points_{kOnePoint};
  std::vector<Triangle> all_;

  // Whether a line from corner to corner passes through the triangle, its border included. One in its plane does not.
  bool pierces(int from, int to, const Triangle& t) const {
    const Vec a = points_[t.corners[0]], b = points_[t.corners[1]], c = points_[t.corners[2]];
    const Vec p = points_[from], way = points_[to] - p, normal = cross(b - a, c - a);
    const double pace = dot(way, normal);
    if (std::abs(pace) <= 1e-6 * length(way) * length(normal)) return false;
    const double at = dot(a - p, normal) / pace;
    // Leaves out the ends of the line: a corner that merely touches the triangle does not pass
    // through it.
    if (at < 1e-6 || at > 1 - 1e-6) return false;
    const Vec meeting = p + way * at;
    // The three products add up to the square of the normal, so each one's share is its weight in
    // the triangle. The slack allows a weight of -1e-9, whatever the triangle's size.
    const double slack = -1e-9 * dot(normal, normal);
    return dot(cross(b - a, meeting - a), normal) >= slack && dot(cross(c - b, meeting - b), normal) >= slack &&
           dot(cross(a - c, meeting - c), normal) >= slack;
  }
  bool meet(const Triangle& a, const Triangle& b) const {
    const auto isOf = [](int corner, const Triangle& t) {
      return std::find(t.corners.begin(), t.corners.end(), corner) != t.corners.end();
    };
    // Two common corners make neighbours along an edge, which are left out. With one common
    // corner, only the sides away from it are tested below.
    if (std::count_if(a.corners.begin(), a.corners.end(), [&](int c) { return isOf(c, b); }) > 1) return false;
    const auto enters = [&](const Triangle& one, const Triangle& other) {
      for (const auto& [from, to] : sidesOf(one.corners))
        if (!isOf(from, other) && !isOf(to, other) && pierces(from, to, other)) return true;
      return false;
    };
    // Both ways are needed, since a side of one may pierce the other while none of the other's
    // sides pierces back.
    return enters(a, b) || enters(b, a);
  }

  // Halves the triangles along the longest side of their box. Gives that box.
  using Part = std::span<Triangle>;
  struct Branch {
    Outline box;
    int first = 0, count = 0, halves = -1;  // the number of the first of its two branches; -1: it has none
  };
  std::vector<Branch> branches_;
  void divide(std::size_t number) {
    Outline box;
    // Copies, not references: the push_back calls below may move the branches. For the same reason
    // a branch is passed by its number.
    const auto [first, count] = std::pair(branches_[number].first, branches_[number].count);
    const Part part = Part(all_).subspan(std::size_t(first), std::size_t(count));
    for (const Triangle& t : part) box.add(t.box.min), box.add(t.box.max);
    branches_[number].box = box;
    if (count <= 8) return;
    const Vec size = box.max - box.min;
    const auto axis = size.x >= size.y && size.x >= size.z ? &Vec::x : size.y >= size.z ? &Vec::y : &Vec::z;
    // Reorders the triangles so that each half is one unbroken stretch of all_. It splits by
    // count, not by place, so the halves shrink even if all middles coincide: 20 become 10 and 10,
    // then 5 each, which stay whole.
    std::nth_element(part.begin(), part.begin() + count / 2, part.end(),
                     [&](const Triangle& a, const Triangle& b) { return a.middle().*axis < b.middle().*axis; });
    const std::size_t halves = branches_.size();
    branches_[number].halves = int(halves);
    branches_.push_back({{}, first, count / 2});
    branches_.push_back({{}, first + count / 2, count - count / 2});
    divide(halves);
    divide(halves + 1);
  }
  bool meet(int one, int other) const {
    const Branch &a = branches_[std::size_t(one)], &b = branches_[std::size_t(other)];
    if (!a.box.intersects(b.box)) return false;
    // A branch against itself needs three comparisons: each half within itself, and the two with
    // each other. Otherwise the larger branch is split first, as long as it has halves.
    if (one == other && a.halves >= 0)
      return meet(a.halves, a.halves) || meet(a.halves + 1, a.halves + 1) || meet(a.halves, a.halves + 1);
    if (a.halves >= 0 && (b.halves < 0 || a.count >= b.count))
      return meet(a.halves, other) || meet(a.halves + 1, other);
    if (b.halves >= 0) return meet(one, b.halves) || meet(one, b.halves + 1);
    for (int i = a.first; i < a.first + a.count; ++i)
      for (int k = one == other ? i + 1 : b.first; k < b.first + b.count; ++k)
        if (all_[std::size_t(i)].box.intersects(all_[std::size_t(k)].box) &&
            meet(all_[std::size_t(i)], all_[std::size_t(k)]))
          return true;
    return false;
  }
public:
  void add(const Mesh& mesh) {
    std::vector<int> numbers;
    // Faces are meshed one by one and repeat the points on their common edges; points closer than
    // kOnePoint get one number here. A triangle that shrinks to a line by this is dropped below.
    for (const Vec p : mesh.points) numbers.push_back(points_.numberOf(p));
    for (const auto& [i, j, k] : mesh.triangles) {
      const int a = numbers[std::size_t(i)], b = numbers[std::size_t(j)], c = numbers[std::size_t(k)];
      if (a == b || b == c || c == a) continue;
      Triangle t{{a, b, c}, {}};
      for (const int corner : t.corners) t.box.add(points_[corner]);
      all_.push_back(t);
    }
  }
  bool passThroughEachOther() {
    if (all_.empty()) return false;
    branches_ = {{{}, 0, int(all_.size())}};
    divide(0);
    return meet(0, 0);
  }
};

}  // namespace

bool crossesItself(const Solid& solid) {
  const Outline box = solid.outline();
  // The sag grows with the solid: a diagonal of 20000 allows 10, unless kSag is more.
  const double sag = std::max(kSag, distance(box.min, box.max) / 2000);  // finer triangles take most of the time
  SkinTriangles triangles;
  // Faces with the back role are left out, so a crossing that involves one of them is not
  // reported.
  for (int f = 0; f < solid.faces(); ++f)
    if (solid.origin(f).role != Role::back) triangles.add(solid.mesh(f, sag));
  return triangles.passThroughEachOther();
}

}  // namespace Vantrel::Engine::geo
