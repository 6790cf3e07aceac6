// How faces and edges are named, and found again. Where several bear one name, what touches them tells them apart.
#include <algorithm>
#include <map>
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

// Of several that fit a name alike, the greatest is found: that is the same one wherever the solid stands, and in a
// mirror. Hundredths of a millimetre do not count, or each move would choose anew.
static std::int64_t smallness(double size) { return -std::llround(size * 3e4); }

struct Solid::Pieces {
  using Touching = std::vector<Origin>;
  struct FacePiece {
    Origin origin;
    int face;
    std::int64_t smallness = 0;  // where others have that origin, too: the greatest comes first
    Touching near = {};          // the same: all faces around it, in order
    Touching telling = {};       // without those that all of them touch
    bool isKnown = true;         // these find it again
  };
  struct EdgePiece {
    Origin face, other;  // the lesser first
    // Walking with the first face on the left, the faces across the edges before and after it. Where these are the same
    // two, as all around a surface: which of their edges it is.
    std::array<Origin, 3> near;
    std::int64_t smallness;  // where others lie between these faces, too
    int edge;
    auto operator<=>(const EdgePiece&) const = default;
  };
  std::vector<FacePiece> faces;  // by origin; a merged face has several
  std::vector<EdgePiece> edges;  // ascending; the same
  std::vector<int> before;       // of each half, the one that leads to it

  explicit Pieces(const Solid& s) : before(s.halves.size()) {
    for (std::size_t h = 0; h < s.halves.size(); ++h) before[std::size_t(s.halves[h].next)] = int(h);
    std::vector<std::vector<Origin>> all(std::size_t(s.faces()));
    for (int f = 0; f < s.faces(); ++f) all[std::size_t(f)].push_back(s.origin(f));
    for (const auto& [face, origin] : s.merged) all[std::size_t(face)].push_back(origin);
    for (int f = 0; f < s.faces(); ++f)
      for (const Origin& o : all[std::size_t(f)]) faces.push_back({o, f});
    std::sort(faces.begin(), faces.end(), [](const FacePiece& a, const FacePiece& b) {
      return a.origin != b.origin ? a.origin < b.origin : a.face < b.face;
    });
    const auto isSame = [](const FacePiece& a, const FacePiece& b) { return a.origin == b.origin && a.face == b.face; };
    faces.erase(std::unique(faces.begin(), faces.end(), isSame), faces.end());
    edges.reserve(std::size_t(s.edges()));
    for (int e = 0; e < s.edges(); ++e)
      for (const Origin& a : all[std::size_t(s.halves[std::size_t(2 * e)].face)])
        for (const Origin& b : all[std::size_t(s.halves[std::size_t(2 * e + 1)].face)]) {
          const int left = a <= b ? 2 * e : 2 * e + 1;
          const std::array<Origin, 2> near = around(s, left);
          edges.push_back({std::min(a, b), std::max(a, b), {near[0], near[1]}, 0, e});
        }
    std::sort(edges.begin(), edges.end());
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    for (auto first = edges.begin(); first != edges.end();) {
      const auto end = std::find_if(
          first, edges.end(), [&](const EdgePiece& e) { return e.face != first->face || e.other != first->other; });
      if (end - first > 1) {
        const auto isOfThem = [&](const Origin& o) { return o == first->face || o == first->other; };
        int number = 0;  // they come in the order in which they were drawn
        for (auto e = first; e != end; ++e) {
          e->smallness = geo::smallness(s.curveAlong(2 * e->edge).length());
          if (isOfThem(e->near[0]) && isOfThem(e->near[1])) e->near[2] = {{}, ++number, 0, Role::curve};
        }
        std::sort(first, end);
      }
      first = end;
    }
    for (auto first = faces.begin(); first != faces.end();) {
      const auto end = std::find_if(first, faces.end(), [&](const FacePiece& f) { return f.origin != first->origin; });
      if (end - first > 1) tellApart(s, {first, end});
      first = end;
    }
  }

  std::array<Origin, 2> around(const Solid& s, int half) const {
    const auto across = [&](int h) { return s.origin(s.halves[std::size_t(h ^ 1)].face); };
    return {across(before[std::size_t(half)]), across(s.halves[std::size_t(half)].next)};
  }
  std::span<const FacePiece> facesOf(const Origin& o) const {
    const auto [first, end] = std::equal_range(
        faces.begin(), faces.end(), FacePiece{o, 0},
        [](const FacePiece& a, const FacePiece& b) { return a.origin < b.origin; });
    return {first, end};
  }
  std::span<const EdgePiece> edgesOf(const Origin& a, const Origin& b) const {
    const auto [first, end] = std::equal_range(
        edges.begin(), edges.end(), EdgePiece{std::min(a, b), std::max(a, b), {}, 0, 0},
        [](const EdgePiece& a, const EdgePiece& b) { return std::tie(a.face, a.other) < std::tie(b.face, b.other); });
    return {first, end};
  }

private:
  // What all pieces touch tells nothing. One whose faces an earlier piece touches, too, would find that.
  static void tellApart(const Solid& s, std::span<FacePiece> twins) {
    for (FacePiece& t : twins) t.smallness = geo::smallness(s.area(t.face));
    std::stable_sort(twins.begin(), twins.end(),
                     [](const FacePiece& a, const FacePiece& b) { return a.smallness < b.smallness; });
    for (FacePiece& t : twins) {
      for (const int first : s.loops(t.face))
        for (const int h : s.loop(first)) t.near.push_back(s.origin(s.halves[std::size_t(h ^ 1)].face));
      std::sort(t.near.begin(), t.near.end());
      t.near.erase(std::unique(t.near.begin(), t.near.end()), t.near.end());
    }
    std::map<Origin, std::vector<int>> touching;  // the pieces, by their places here
    for (int i = 0; i < int(twins.size()); ++i)
      for (const Origin& o : twins[std::size_t(i)].near) touching[o].push_back(i);
    for (int i = 0; i < int(twins.size()); ++i) {
      FacePiece& own = twins[std::size_t(i)];
      const std::vector<int>* fewest = nullptr;
      for (const Origin& o : own.near) {
        const std::vector<int>& those = touching[o];
        if (those.size() == twins.size()) continue;
        own.telling.push_back(o);
        if (!fewest || those.size() < fewest->size()) fewest = &those;
      }
      const auto hasAll = [&](int earlier) {
        const Touching& its = twins[std::size_t(earlier)].near;
        return std::includes(its.begin(), its.end(), own.telling.begin(), own.telling.end());
      };
      own.isKnown = fewest ? std::none_of(fewest->begin(), std::lower_bound(fewest->begin(), fewest->end(), i), hasAll)
                           : i == 0;
    }
  }
};

std::shared_ptr<const Solid::Pieces> Solid::pieces() const {
  std::shared_ptr<const Pieces> known = (*pieces_).load();
  if (!known) (*pieces_).store(known = std::make_shared<const Pieces>(*this));
  return known;
}

std::optional<Name> nameOfFace(const Solid& s, int face) {
  const auto all = s.pieces();
  const auto twins = all->facesOf(s.origin(face));
  const auto own = std::find_if(twins.begin(), twins.end(), [&](const auto& f) { return f.face == face; });
  if (!own->isKnown) return {};  // better no name than one that finds a twin
  return Name{s.origin(face), {}, own->telling};
}

std::optional<Name> nameOfEdge(const Solid& s, int edge) {
  const Origin a = s.origin(s.halves[2 * edge].face), b = s.origin(s.halves[2 * edge + 1].face);
  const auto all = s.pieces();
  const auto twins = all->edgesOf(a, b);
  if (twins.size() < 2) return Name{std::min(a, b), std::max(a, b), {}};
  const auto own = std::ranges::find_if(twins, [&](const auto& e) { return e.edge == edge; });
  const auto first = std::ranges::find_if(twins, [&](const auto& e) { return e.near == own->near; });
  if (first->edge != edge) return {};
  const bool hasNumber = own->near[2].role != Role::none;
  return Name{std::min(a, b), std::max(a, b), {own->near.begin(), own->near.end() - !hasNumber}};
}

Origin tipOf(const Solid& s, int edge, int end) {
  const Origin a = s.origin(s.halves[2 * edge].face), b = s.origin(s.halves[2 * edge + 1].face);
  const bool isForward = a <= b;  // the way on which the first face of its name lies on the left
  return s.pieces()->around(s, isForward ? 2 * edge : 2 * edge + 1)[std::size_t(isForward ? end : 1 - end)];
}

std::vector<int> find(const Solid& s, const Name& name) {
  struct Fit {
    int count = 0, first = 0;  // how much of the name it touches, and how early in the list
    bool isMirrored = false;   // it does so the other way round
    std::int64_t smallness = 0;
    int piece = 0;
    auto order() const { return std::tuple(-count, isMirrored, -first, smallness, piece); }
  };
  std::vector<Fit> fits;
  const auto fitOf = [&](const auto& piece, int number, bool isMirrored, auto touches) {
    Fit fit{0, 0, isMirrored, piece.smallness, number};
    for (std::size_t i = name.near.size(); i-- > 0;)
      if (touches(i)) ++fit.count, fit.first = -int(i);
    return fit;
  };
  const auto all = s.pieces();
  if (name.isEdge())
    for (const auto& e : all->edgesOf(name.face, name.other)) {
      const auto touches = [&](std::size_t i, std::size_t at) { return at < 3 && e.near[at] == name.near[i]; };
      const Fit own = fitOf(e, e.edge, false, [&](std::size_t i) { return touches(i, i); }),
                mirrored = fitOf(e, e.edge, true, [&](std::size_t i) { return touches(i, i < 2 ? 1 - i : i); });
      fits.push_back(std::min(own, mirrored, [](const Fit& a, const Fit& b) { return a.order() < b.order(); }));
    }
  else
    for (const auto& f : all->facesOf(name.face))
      fits.push_back(fitOf(f, f.face, false, [&](std::size_t i) {
        return std::binary_search(f.near.begin(), f.near.end(), name.near[i]);
      }));
  std::sort(fits.begin(), fits.end(), [](const Fit& a, const Fit& b) { return a.order() < b.order(); });
  std::vector<int> found;
  for (const Fit& f : fits)  // who has several origins may come twice
    if (s.merged.empty() || std::find(found.begin(), found.end(), f.piece) == found.end()) found.push_back(f.piece);
  return found;
}

}  // namespace Vantrel::Engine::geo
