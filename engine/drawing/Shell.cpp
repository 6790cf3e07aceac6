#include "engine/drawing/Shell.h"
#include <algorithm>
#include <bit>
#include <map>
#include "engine/drawing/hidden.h"
#include "foundation/hash.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static Vec normalOf(Vec a, Vec b, Vec c) {
  const Vec n = cross(b - a, c - a);
  const double l = length(n);
  return l > 0 ? n / l : Vec();
}

static constexpr double kSmooth = 0.9;  // cosine of the bend between pieces of a round surface

// The place in a list that holds its number, or would hold it: there is none.
int& Shell::find(const Ends& ends) {
  std::uint64_t hash = 0;
  for (const auto& end : ends)
    for (const long long x : end) hash = mixed(hash, std::uint64_t(x));
  int* at = &lists_[hash & (lists_.size() - 1)];
  while (*at >= 0 && open_[std::size_t(*at)].ends != ends) at = &open_[std::size_t(*at)].next;
  return *at;
}

struct LongestSide {
  std::size_t from = 0;
  double length = 0;
  explicit LongestSide(const std::array<Vec, 3>& t) {
    for (std::size_t i = 0; i < 3; ++i)
      if (const double own = distance(t[i], t[(i + 1) % 3]); own > length) from = i, length = own;
  }
};

// What is curved is drawn as its triangles, which share their corners: an edge is where they bend, or turn away from
// the viewer. A surface without an inside may end anywhere. Three corners in one line say nothing of the way that their
// triangle looks: it does so as the one at its longest side.
void Shell::addEdges(bool mayEnd) {
  constexpr int kNone = -1, kClosed = -2;
  open_.clear();
  lists_.assign(std::bit_ceil(2 * triangles.size() + 1), kNone);
  std::vector<std::pair<double, std::size_t>> thin;  // the longest first: others lie along it
  const auto take = [&](std::size_t t, bool isThin) {
    const std::array<Vec, 3>& corners = triangles[t];
    std::array<std::array<long long, 3>, 3> places;
    for (std::size_t i = 0; i < 3; ++i)
      places[i] = {std::llround(corners[i].x * 1e5), std::llround(corners[i].y * 1e5),
                   std::llround(corners[i].z * 1e5)};
    // At the top of a cone, corners fall together: then the triangles at both sides meet each other.
    if (places[0] == places[1] || places[1] == places[2] || places[2] == places[0]) return;
    Vec n = normalOf(corners[0], corners[1], corners[2]);
    const LongestSide side(corners);
    if (isThin) {
      const int beside = find({places[(side.from + 1) % 3], places[side.from]});
      if (beside >= 0) n = open_[std::size_t(beside)].edge.left;
    } else if (length(cross(corners[1] - corners[0], corners[2] - corners[0])) < 1e-5 * side.length) {
      thin.emplace_back(-side.length, t);
      return;
    }
    const double bend = isRound(faces[t]) ? Faces::bendOf(corners[0], corners[1], corners[2]) : 0;
    for (std::size_t i = 0; i < 3; ++i) {
      const std::size_t j = (i + 1) % 3;
      int& twin = find({places[j], places[i]});
      if (twin < 0) {
        const Ends ends{places[i], places[j]};
        if (int& own = find(ends); own < 0) {
          own = int(open_.size());
          open_.push_back({ends, {corners[i], corners[j], n, {}, bend}, kNone});
        }
        continue;
      }
      Open& first = open_[std::size_t(twin)];
      twin = std::exchange(first.next, kClosed);
      Edge e = first.edge;
      e.right = n, e.rightBend = bend;
      if (dot(e.left, n) < kSmooth || looksUp(e.left) != looksUp(n)) edges.push_back(e);
    }
  };
  for (std::size_t t = 0; t < triangles.size(); ++t) take(t, false);
  std::ranges::sort(thin);
  for (const auto& [length, t] : thin) take(t, true);
  if (!mayEnd) return;
  std::erase_if(open_, [](const Open& o) { return o.next == kClosed; });
  std::sort(open_.begin(), open_.end(), [](const Open& a, const Open& b) { return a.ends < b.ends; });
  for (const Open& o : open_) edges.push_back(o.edge);
}

// Plane pieces of one round surface, as the cone over a round eave: only an outline of that is a line.
static bool goesOnIn(const geo::Solid& solid, const geo::Solid::Half& a, const geo::Solid::Half& b, Vec left,
                     Vec right) {
  const double bend = dot(left, right);
  if (bend < kSmooth || bend > 1 - 1e-9 || Shell::looksUp(left) != Shell::looksUp(right)) return false;
  geo::Origin here = solid.origin(a.face);
  const geo::Origin there = solid.origin(b.face);
  here.part = there.part;
  return here == there;
}

SharedMeshes::SharedMeshes(const Scene& scene, const std::vector<char>& wanted) {
  std::unordered_map<const geo::Solid*, int> users;
  for (std::size_t i = 0; i < wanted.size(); ++i)
    if (const geo::Solid* solid = scene.bodies[i].solid.get(); solid && wanted[i] && ++users[solid] == 2)
      for (int face = 0; face < solid->faces(); ++face) known_[solid].push_back(scene.bodies[i].mesh(face));
}

void Shell::take(const Scene::Body& body, const Look& look, const SharedMeshes& meshes) {
  triangles.clear();
  faces.clear();
  edges.clear();
  box = {};
  const geo::Trf& placed = body.placed;
  const auto see = [&](Vec p) {
    Vec seen = look.see(placed.point(p));
    if (look.cuts && std::abs(seen.z) < geo::kNear) seen.z = 0;  // rounding alone does not reach through the plane
    return seen;
  };
  const bool turned = look.mirrored != placed.mirrors();  // in a mirror, what ran counterclockwise runs clockwise
  const std::vector<geo::Mesh>* shared = meshes.of(body);
  for (int f = 0; f < body.faces(); ++f) {
    const geo::Mesh own = shared ? geo::Mesh() : body.mesh(f);
    const geo::Mesh& mesh = shared ? (*shared)[std::size_t(f)] : own;
    faces.insert(faces.end(), mesh.triangles.size(), f);
    for (const auto& [a, b, c] : mesh.triangles) {
      triangles.push_back(
          {see(mesh.points[std::size_t(a)]), see(mesh.points[std::size_t(b)]), see(mesh.points[std::size_t(c)])});
      if (turned) std::swap(triangles.back()[1], triangles.back()[2]);
    }
  }
  for (const auto& t : triangles)
    for (const Vec p : t) box.add(p);
  if (!body.seen) return;  // it only fills what is cut
  areRound_.clear();       // asked once for each face: the kernel makes curves to answer
  for (int f = 0; f < body.faces(); ++f) areRound_.push_back(body.isRound(f));
  if (!body.solid || std::ranges::count(areRound_, true)) return addEdges(!body.solid);
  const geo::Solid& solid = *body.solid;
  std::vector<Vec> normals;
  for (int f = 0; f < solid.faces(); ++f) {
    const geo::Surface surface = solid.surface(f);
    const geo::Frame& frame = std::get<geo::Plane>(surface).frame;
    const Vec normal = normalOf(see(frame.origin), see(frame.origin + frame.x), see(frame.origin + frame.y));
    normals.push_back(turned ? -normal : normal);
  }
  for (std::size_t h = 0; h < solid.halves.size(); h += 2) {
    const geo::Solid::Half &a = solid.halves[h], &b = solid.halves[h + 1];
    const Vec left = normals[std::size_t(a.face)], right = normals[std::size_t(b.face)];
    if (goesOnIn(solid, a, b, left, right)) continue;
    edges.push_back({see(solid.corners[std::size_t(a.from)]), see(solid.corners[std::size_t(b.from)]), left, right});
    if (turned) std::swap(edges.back().from, edges.back().to);
  }
}

// From corner to corner of a border, with the solid on the left. A border may pass a corner of the solid twice.
struct FromLeft {
  bool operator()(Vec2 a, Vec2 b) const { return a.u != b.u ? a.u < b.u : a.v < b.v; }
};
using Pieces = std::multimap<Vec2, Vec2, FromLeft>;

// Each triangle that reaches through the plane leaves a piece of border. Neighbours compute their common point from the
// same two corners in the same order, so it is the very same, and the pieces link up without any tolerance.
static Pieces cutTriangles(const std::vector<std::array<Vec, 3>>& triangles) {
  Pieces pieces;
  const auto meet = [](Vec low, Vec high) {
    const double t = -low.z / (high.z - low.z);
    return Vec2{low.x + (high.x - low.x) * t, low.y + (high.y - low.y) * t};
  };
  for (const auto& p : triangles) {
    const bool up[]{p[0].z >= 0, p[1].z >= 0, p[2].z >= 0};  // in the plane counts as above: there are no special cases
    if (up[0] == up[1] && up[1] == up[2]) continue;
    Vec2 from, to;
    for (std::size_t i = 0; i < 3; ++i) {
      const std::size_t j = (i + 1) % 3;
      if (up[i] && !up[j]) from = meet(p[j], p[i]);  // it goes down: the solid will lie on the left
      if (!up[i] && up[j]) to = meet(p[i], p[j]);
    }
    if (from.u != to.u || from.v != to.v) pieces.emplace(from, to);
  }
  return pieces;
}

static geo::Ring takeRing(Pieces& pieces) {
  geo::Ring ring;
  for (auto at = pieces.begin(); at != pieces.end(); at = pieces.find(ring.back().at)) {
    ring.push_back({at->second});
    pieces.erase(at);
  }
  // All sides that end at a corner in the plane meet it there, but for rounding: that is one point.
  const auto isOne = [](const geo::Side& a, const geo::Side& b) { return length(a.at - b.at) < geo::kNear; };
  ring.erase(std::unique(ring.begin(), ring.end(), isOne), ring.end());
  while (ring.size() > 1 && isOne(ring.front(), ring.back())) ring.pop_back();
  return turnsOf(ring);
}

std::vector<geo::Region> Shell::cut() const {
  Pieces pieces = cutTriangles(triangles);
  std::vector<geo::Region> regions;
  std::vector<geo::Ring> holes;
  while (!pieces.empty()) {
    geo::Ring ring = takeRing(pieces);
    if (ring.size() < 3) continue;
    if (area(ring) > 0) regions.push_back({std::move(ring), {}});
    else holes.push_back(std::move(ring));
  }
  for (geo::Ring& hole : holes) {
    const auto around = std::find_if(regions.begin(), regions.end(),
                                     [&](const geo::Region& r) { return contains(r, hole[0].at); });
    if (around != regions.end()) around->holes.push_back(std::move(hole));
  }
  return regions;
}

}  // namespace Vantrel::Engine
