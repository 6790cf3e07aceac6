// Skins that a program wrote with slips: faces that look inwards among others, and ends that nobody has closed.
#include <algorithm>
#include "engine/ifcfile/faces.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

// Works on its own copy of the faces. edges_ tells which faces use each edge and which way, as
// they were when findEdges last ran: it has to run before turnAlike, and again once faces were
// turned or replaced and edges matter. The public methods use up the state, so each object serves
// for one call.
class Mending {
  struct Use {
    std::size_t face;
    // From the lesser corner number to the greater.
    bool isForward;
  };
  std::vector<IFCFace> faces_;
  std::map<std::array<std::int64_t, 3>, int> numbers_;
  std::vector<Vec> corners_;
  std::map<std::pair<int, int>, std::vector<Use>> edges_;

  int cornerAt(Vec p) {
    const auto cell = [](double x) { return std::int64_t(std::llround(x / kExact)); };
    // The first point in a cell gets the next number and stands for all that round to it later.
    // Numbers outlive findEdges, so they stay the same from one run to the next.
    const auto [known, isNew] = numbers_.try_emplace({cell(p.x), cell(p.y), cell(p.z)}, int(corners_.size()));
    if (isNew) corners_.push_back(p);
    return known->second;
  }
  template<class F> void eachEdge(std::size_t face, F f) {  // f(lesser corner, greater corner, whether it runs so)
    for (const std::vector<Vec>& loop : faces_[face])
      for (const auto& [from, to] : sidesOf(loop)) {
        const int a = cornerAt(from), b = cornerAt(to);
        // A side too short to have two different corners is no edge.
        if (a != b) f(std::min(a, b), std::max(a, b), a < b);
      }
  }

  void turn(std::size_t face) {
    for (std::vector<Vec>& loop : faces_[face]) std::ranges::reverse(loop);
  }
  // Both faces of an edge run along it in opposite directions. Gives the faces of each piece.
  std::vector<std::vector<std::size_t>> turnAlike() {
    // Spreads from one face to its neighbours; the first face of each piece decides how the others
    // are turned.
    std::vector<std::vector<std::size_t>> pieces;
    std::vector<bool> done(faces_.size());
    std::vector<std::size_t> open;
    for (std::size_t first = 0; first < faces_.size(); ++first) {
      if (done[first]) continue;
      done[first] = true;
      pieces.emplace_back();
      for (open = {first}; !open.empty();) {
        const std::size_t face = open.back();
        open.pop_back();
        pieces.back().push_back(face);
        eachEdge(face, [&](int a, int b, bool isForward) {
          const std::vector<Use>& uses = edges_[{a, b}];
          // At an open edge there is no neighbour, and where three or more faces meet nothing
          // tells which two belong together: the piece does not go on there.
          if (uses.size() != 2) return;
          // The comparison is 1 if the first use is this face, and so picks the other one.
          const Use& next = uses[uses[0].face == face];
          if (done[next.face]) return;
          done[next.face] = true;
          // edges_ still tells the truth about the next face, which was not done and so not turned
          // yet, while isForward comes from this face as it runs now.
          if (next.isForward == isForward) turn(next.face);
          open.push_back(next.face);
        });
      }
    }
    return pieces;
  }
  void turnOut(const std::vector<std::size_t>& piece) {
    std::vector<IFCFace> own;
    Vec middle;
    double corners = 0;
    for (const std::size_t face : piece)
      for (const Vec p : own.emplace_back(faces_[face])[0]) middle += p, ++corners;
    for (IFCFace& face : own)
      for (std::vector<Vec>& loop : face)
        for (Vec& p : loop) p = p - middle / corners;
    // One sign speaks for the whole piece only because turnAlike has made its faces agree.
    if (volumeOf(own) < 0)
      for (const std::size_t face : piece) turn(face);
  }

  // Those with the same corners, by the sides to which they look. Where pieces touch, there are two for each.
  bool dropOtherSides() {
    std::map<std::vector<int>, std::array<std::vector<std::size_t>, 2>> same;
    for (std::size_t face = 0; face < faces_.size(); ++face) {
      std::vector<int> corners;
      eachEdge(face, [&](int a, int b, bool) { corners.push_back(a), corners.push_back(b); });
      std::ranges::sort(corners);
      const Vec out = areaVector(faces_[face]);
      // Asks whether the greatest component is positive: (0, 0, 1) goes to the second list, and
      // its other side (0, 0, -1) to the first.
      const double most = std::max({out.x, out.y, out.z}), least = std::min({out.x, out.y, out.z});
      same[corners][most > -least].push_back(face);
    }
    std::vector<IFCFace> kept;
    for (const auto& [corners, sides] : same) {
      // Some face has no other side, so the faces were not written twice: nothing is changed.
      if (sides[0].size() != sides[1].size()) return false;
      // Keeps half of them, from both lists by turns. One pair gives the face of the first list;
      // two pairs, where pieces touch, give one face for each direction.
      for (std::size_t i = 0; i < sides[0].size(); ++i) kept.push_back(faces_[sides[i % 2][i / 2]]);
    }
    faces_ = std::move(kept);
    return true;
  }

  // Loops along which there is but one face. None: some of them go nowhere.
  std::vector<std::vector<Vec>> findGaps() {
    std::map<int, int> next;
    for (const auto& [ends, uses] : edges_)
      if (uses.size() == 1) {
        // The gap is followed against the way in which its face runs, so that a lid made of it
        // agrees with its neighbours.
        const auto [a, b] = uses[0].isForward ? ends : std::pair(ends.second, ends.first);
        // Where two gaps touch in one corner there is no single way on, so none are given.
        if (!next.try_emplace(b, a).second) return {};
      }
    std::vector<std::vector<Vec>> gaps;
    while (!next.empty()) {
      const int first = next.begin()->first;
      std::vector<Vec>& gap = gaps.emplace_back();
      // At the start the corner is the first one too, so the empty gap lets the walk begin.
      for (int at = first; gap.empty() || at != first;) {
        const auto side = next.find(at);
        if (side == next.end()) return {};
        gap.push_back(corners_[std::size_t(at)]);
        at = side->second;
        next.erase(side);
      }
    }
    return gaps;
  }
  void findEdges() {
    edges_.clear();
    for (std::size_t face = 0; face < faces_.size(); ++face)
      eachEdge(face, [&](int a, int b, bool isForward) { edges_[{a, b}].push_back({face, isForward}); });
  }

  // The end of a tube has two loops.
  void close() {
    constexpr double kMost = 0.2;  // of the skin: beyond, it is a bowl
    std::vector<std::vector<Vec>> gaps = findGaps();
    const auto areaOf = [](const std::vector<Vec>& loop) { return length(areaVector({loop})); };
    // From large to small, so that the outer loop of a tube's end has its lid before the inner one
    // looks for it.
    std::ranges::sort(gaps, std::greater(), areaOf);
    std::vector<IFCFace> lids;
    double skin = 0, open = 0;
    for (const IFCFace& f : faces_) skin += length(areaVector(f));
    for (std::vector<Vec>& gap : gaps) {
      const Vec spread = areaVector({gap});
      if (length(spread) <= kExact * lengthAround(gap))
        continue;  // a side has corners that the next face does not know
      const Vec out = unit(spread);
      const auto isIn = [&](Vec p, Vec at) { return std::abs(dot(p - at, out)) <= kRounded; };
      // One gap that is not flat leaves the whole skin open, even if lids were found for others.
      if (!std::ranges::all_of(gap, [&](Vec p) { return isIn(p, gap[0]); })) return;
      // A hole lies in the plane of its lid and turns the other way.
      const auto lid = std::ranges::find_if(
          lids, [&](const IFCFace& f) { return isIn(f[0][0], gap[0]) && dot(unit(areaVector(f)), out) < -0.99; });
      if (lid != lids.end()) lid->push_back(std::move(gap));
      else lids.push_back({std::move(gap)});
    }
    for (const IFCFace& lid : lids) open += length(areaVector(lid));
    // All lids or none. A box of 1 by 1 by 2 without its top has a skin of 9, and a lid of 1 is
    // below 1.8; at a height of 0.5 the skin is 3, and 1 is above 0.6, so it stays open.
    if (open <= kMost * skin) faces_.insert(faces_.end(), lids.begin(), lids.end());
  }
public:
  explicit Mending(std::span<const IFCFace> faces) : faces_(faces.begin(), faces.end()) {}
  std::vector<IFCFace> mend() {
    findEdges();
    turnAlike();
    findEdges();
    close();
    return std::move(faces_);
  }
  std::vector<std::vector<IFCFace>> takeApart() {
    findEdges();
    std::vector<std::vector<IFCFace>> pieces;
    for (const std::vector<std::size_t>& piece : turnAlike()) {
      pieces.emplace_back();
      for (const std::size_t face : piece) pieces.back().push_back(faces_[face]);
    }
    return pieces;
  }
  std::vector<IFCFace> takeOutside() {
    if (!dropOtherSides()) return {};
    findEdges();
    for (const std::vector<std::size_t>& piece : turnAlike()) turnOut(piece);
    return std::move(faces_);
  }
};

}  // namespace

std::vector<IFCFace> mended(std::span<const IFCFace> faces) { return Mending(faces).mend(); }
std::vector<std::vector<IFCFace>> piecesOf(std::span<const IFCFace> faces) { return Mending(faces).takeApart(); }
std::vector<IFCFace> outsideOf(std::span<const IFCFace> faces) {
  double skin = 0;
  for (const IFCFace& f : faces) skin += length(areaVector(f));
  // Opposite faces cancel: a cube of side 1 written twice has volume 0, written once it has 1
  // against a limit of 0.00006. A flat sheet passes as well, but is turned away when its sides are
  // counted.
  const bool mayBe = std::abs(volumeOf(faces)) < kExact * skin;  // both sides of what they enclose
  return mayBe ? Mending(faces).takeOutside() : std::vector<IFCFace>();
}

}  // namespace Vantrel::Engine
