#include "engine/solids/cut.h"
#include <algorithm>
#include <map>
#include "engine/geometry/region.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {
namespace {

using Polygon = std::vector<int>;  // corners of the new solid

class Cutting {
  const Solid& solid_;
  const Frame plane_;
  std::vector<double> heights_;
  std::vector<Vec> points_;          // of the new solid
  std::vector<int> kept_, crossed_;  // its corners for those of the old one, and for edges that pass the plane
  std::vector<std::pair<int, int>> sides_;
  PlanarBuilder out_;

  int add(Vec p) {
    points_.push_back(p);
    return out_.corner(p);
  }
  // What lies on the plane does not count as below it: so a hole that reaches up to there is a notch of what is left.
  bool isKept(int corner) const { return heights_[corner] < -kNear; }
  int keep(int corner) {
    int& number = kept_[corner];
    return number < 0 ? number = add(solid_.corners[corner]) : number;
  }
  // Where an edge reaches the plane: one corner for both of its faces.
  int cross(int half, int from, int to) {
    const int low = isKept(from) ? from : to, high = isKept(from) ? to : from;
    if (heights_[high] <= kNear) return keep(high);
    int& number = crossed_[half / 2];
    const double t = heights_[low] / (heights_[low] - heights_[high]);
    return number < 0 ? number = add(solid_.corners[low] + (solid_.corners[high] - solid_.corners[low]) * t) : number;
  }

  // The pieces of a loop that lie below, each from where it comes down to where it goes up again.
  void follow(int first, std::vector<Polygon>& closed, std::vector<Polygon>& open) {
    const std::vector<int> loop = solid_.loop(first);
    const std::size_t n = loop.size();
    const auto corner = [&](std::size_t i) { return solid_.halves[loop[i % n]].from; };
    std::size_t start = 0;
    while (start < n && (isKept(corner(start)) || !isKept(corner(start + 1)))) ++start;
    if (start == n) {  // it never comes down
      if (!isKept(corner(0))) return;
      closed.emplace_back();
      for (std::size_t i = 0; i < n; ++i) closed.back().push_back(keep(corner(i)));
      return;
    }
    const auto append = [&](int c) {
      if (open.back().empty() || open.back().back() != c) open.back().push_back(c);
    };
    for (std::size_t i = start; i < start + n; ++i) {
      const int from = corner(i), to = corner(i + 1);
      if (isKept(from) != isKept(to)) {
        if (isKept(to)) open.emplace_back();
        append(cross(loop[i % n], from, to));
      }
      if (isKept(to)) append(keep(to));
    }
  }

  // Along the plane, every piece goes on with the next one that comes down.
  void connect(std::vector<Polygon> open, Vec along, std::vector<Polygon>& closed) const {
    std::erase_if(open, [](const Polygon& p) { return p.size() < 2; });
    std::vector<std::size_t> ups(open.size()), downs;
    for (std::size_t i = 0; i < open.size(); ++i) ups[i] = i;
    downs = ups;
    const auto at = [&](int corner) { return dot(points_[corner], along); };
    std::sort(ups.begin(), ups.end(), [&](auto a, auto b) { return at(open[a].back()) < at(open[b].back()); });
    std::sort(downs.begin(), downs.end(), [&](auto a, auto b) { return at(open[a].front()) < at(open[b].front()); });
    std::vector<std::size_t> next(open.size());
    for (std::size_t i = 0; i < open.size(); ++i) next[ups[i]] = downs[i];
    for (std::size_t i = 0; i < open.size(); ++i) {
      Polygon ring;
      for (std::size_t k = i; !open[k].empty(); k = next[k])
        for (const int c : std::exchange(open[k], {}))
          if (ring.empty() || ring.back() != c) ring.push_back(c);
      while (ring.size() > 1 && ring.front() == ring.back()) ring.pop_back();
      if (ring.size() > 2) closed.push_back(std::move(ring));
    }
  }

  // Rings that run counterclockwise are faces, the others holes in them.
  void emit(const Origin& origin, const Frame& frame, const std::vector<Polygon>& rings) {
    std::vector<Ring> flat;
    for (const Polygon& p : rings) {
      flat.emplace_back();
      for (const int c : p) flat.back().push_back({frame.in(points_[c])});
      for (const auto& [a, b] : geo::sidesOf(p)) sides_.push_back({a, b});
    }
    for (std::size_t i = 0; i < rings.size(); ++i) {
      if (area(flat[i]) < 0) continue;
      out_.face(origin, frame, rings[i]);
      for (std::size_t k = 0; k < rings.size(); ++k)
        if (area(flat[k]) < 0 && contains({flat[i], {}}, (flat[k][0].at + flat[k][1].at) * 0.5)) out_.hole(rings[k]);
    }
  }

  std::vector<Polygon> openRings() {  // sides that one face alone has, the other way round
    std::sort(sides_.begin(), sides_.end());
    std::multimap<int, int> ways;
    for (const auto& [from, to] : sides_)
      if (!std::binary_search(sides_.begin(), sides_.end(), std::pair(to, from))) ways.insert({to, from});
    std::vector<Polygon> rings;
    while (!ways.empty()) {
      rings.emplace_back();
      for (auto way = ways.begin(); way != ways.end(); way = ways.find(rings.back().back())) {
        rings.back().push_back(way->second);
        ways.erase(way);
      }
    }
    return rings;
  }

public:
  Cutting(const Solid& solid, const Frame& plane) : solid_(solid), plane_(plane) {
    for (const Vec p : solid.corners) heights_.push_back(plane.height(p));
    kept_.assign(solid.corners.size(), -1);
    crossed_.assign(std::size_t(solid.edges()), -1);
  }
  SolidPtr run(const SolidPtr& whole, const Origin& cap) {
    const auto [lowest, highest] = std::minmax_element(heights_.begin(), heights_.end());
    if (heights_.empty() || *lowest >= -kNear) return nullptr;
    if (*highest <= kNear) return whole;
    for (int face = 0; face < solid_.faces(); ++face) {
      const Frame frame = std::get<Plane>(solid_.surface(face)).frame;
      std::vector<Polygon> closed, open;
      for (const int first : solid_.loops(face)) follow(first, closed, open);
      connect(std::move(open), geo::cross(frame.z(), plane_.z()), closed);
      emit(solid_.origin(face), frame, closed);
    }
    emit(cap, plane_, openRings());
    return out_.finish();
  }
};

}  // namespace

namespace {
struct Spread {  // of a solid about a plane
  Frame middle;  // on the plane, under the middle of its box
  double reach, low, high;
  Spread(const Solid& solid, const Frame& plane) {
    const Outline box = solid.outline();
    const Vec at = (box.min + box.max) * 0.5, half = box.max - at, up = plane.z();
    const double height = plane.height(at),
                 span = std::abs(up.x) * half.x + std::abs(up.y) * half.y + std::abs(up.z) * half.z;
    middle = {at - up * height, plane.x, plane.y};
    reach = length(half) + 1;
    low = height - span, high = height + span;
  }
};
}  // namespace

// The kernel takes away a block above the plane.
static SolidPtr cutRound(const SolidPtr& solid, const Frame& plane, const Origin& cap) {
  const Spread s(*solid, plane);
  if (s.low >= -kNear) return nullptr;
  if (s.high <= kNear) return solid;
  std::vector<Vec> corners;
  for (const Vec2 c : {Vec2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) corners.push_back(s.middle.at(c * s.reach));
  const SolidPtr block = extrude(std::array{CurveLoop::polygon(corners)}, plane.z(), 2 * s.reach);
  const SolidPtr tool = renamed(*block, [&](Origin o) { return o.role == Role::start ? cap : o; });
  const SolidPtr left = combine(*solid, std::array{tool}, Combine::subtract);
  return left->faces() ? left : nullptr;
}

static bool isPlane(const Solid& solid, int face) { return std::holds_alternative<Plane>(solid.surface(face)); }
static bool isRound(const Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face)
    if (!isPlane(solid, face)) return true;
  return false;
}

SolidPtr cut(const SolidPtr& solid, const Frame& plane, const Origin& cap) {
  return isRound(*solid) ? cutRound(solid, plane, cap) : Cutting(*solid, plane).run(solid, cap);
}

Halves halve(const SolidPtr& solid, const Frame& plane, const Origin& capBelow, const Origin& capAbove) {
  if (const Spread s(*solid, plane); s.low >= 0) return {nullptr, solid};  // as most of those in a long row
  else if (s.high <= 0) return {solid, nullptr};
  if (isRound(*solid))
    if (const Spread s(*solid, plane); s.low < -kNear && s.high > kNear) try {
        const auto [below, above] = kernel::halves(*solid, s.middle, s.reach, capBelow, capAbove);
        const auto volumeOf = [](const SolidPtr& part) { return part ? part->mass().volume : 0; };
        const double volume = volumeOf(solid);
        if (std::abs(volumeOf(below) + volumeOf(above) - volume) <= 1e-6 * (1 + volume)) return {below, above};
      } catch (const GeometryError&) {}  // one after the other, then
  return {cut(solid, plane, capBelow), cut(solid, backOf(plane), capAbove)};
}

// --- faces that move

// Where a corner goes when one of its faces moves and the others stay. None: they leave it no way.
static std::optional<Vec> wayOfCorner(Vec moved, double by, std::span<const Vec> others) {
  const Vec* side = nullptr;  // the one that stands most upright on the moved face
  for (const Vec& n : others)
    if (!side || std::abs(dot(n, moved)) < std::abs(dot(*side, moved))) side = &n;
  if (!side || length(cross(*side, moved)) < kParallel) return {};
  Vec way = moved - *side * dot(moved, *side);  // within that one
  for (const Vec& n : others)
    if (const Vec edge = cross(*side, n); length(edge) > kParallel) way = edge;
  const double rise = dot(way, moved);
  if (std::abs(rise) < kParallel) return {};
  way = way * (by / rise);
  const bool fits = std::all_of(others.begin(), others.end(), [&](Vec n) { return std::abs(dot(n, way)) < kNear; });
  return fits ? std::optional(way) : std::nullopt;
}

SolidPtr withFaceMoved(const Solid& solid, int face, double by) {
  std::vector<Frame> frames;
  std::vector<Vec> normals;
  for (int f = 0; f < solid.faces(); ++f) {
    if (!isPlane(solid, f)) return nullptr;
    frames.push_back(std::get<Plane>(solid.surface(f)).frame);
    normals.push_back(frames.back().z());
  }
  std::map<int, std::vector<Vec>> around;  // the corners of the face, and what else meets there
  for (const int first : solid.loops(face))
    for (const int half : solid.loop(first)) around[solid.halves[std::size_t(half)].from];
  for (const Solid::Half& h : solid.halves)
    if (const auto at = around.find(h.from); at != around.end() && h.face != face)
      at->second.push_back(normals[std::size_t(h.face)]);

  const Frame plane = frames[std::size_t(face)];
  for (int corner = 0; corner < int(solid.corners.size()); ++corner) {  // what it would run into
    const Vec p = solid.corners[std::size_t(corner)];
    const double height = plane.height(p);
    if (!around.contains(corner) && std::abs(height) > kNear && (height > 0) == (by > 0) &&
        std::abs(height) <= std::abs(by) + kNear && solid.where(face, plane.in(p)).at != Place::outside)
      return nullptr;
  }
  const std::shared_ptr<Solid> tables = solid.copy();
  for (const auto& [corner, others] : around) {
    const std::optional<Vec> way = wayOfCorner(plane.z(), by, others);
    if (!way) return nullptr;
    tables->corners[std::size_t(corner)] += *way;
  }
  for (int edge = 0; edge < solid.edges(); ++edge) {
    const auto along = [&](const Solid& s) {
      return s.corners[std::size_t(s.halves[std::size_t(2 * edge + 1)].from)] -
             s.corners[std::size_t(s.halves[std::size_t(2 * edge)].from)];
    };
    const Vec now = along(*tables);
    if (length(now) < kNear || dot(now, along(solid)) <= 0) return nullptr;
  }
  frames[std::size_t(face)].origin += plane.z() * by;
  return planarSolid(*tables, std::move(frames));
}

}  // namespace Vantrel::Engine::geo
