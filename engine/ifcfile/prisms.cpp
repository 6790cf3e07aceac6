// A body is made of prisms when each of its faces lies square to one direction, or runs along it. Then nothing changes
// between two heights at which faces lie: what they enclose there, seen along that direction, is drawn out so far.
#include "engine/ifcfile/prisms.h"
#include <algorithm>
#include <numeric>
#include "engine/geometry/box.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/regions.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Curve, geo::Frame, geo::Region, geo::Ring, geo::Side, geo::Vec, geo::Vec2;

namespace {

constexpr std::size_t kMostLayers = 50;
constexpr std::size_t kMostPieces = 200;

// Points to its face without owning it, so the faces must stay where they are until the search
// ends. Spread stands square to the face and is as long as the face is large.
struct Facet {
  const IFCFace* face;
  Vec spread;
  double around = 0;  // how long its sides are
  explicit Facet(const IFCFace& f) : face(&f), spread(areaVector(f)) {
    for (const std::vector<Vec>& loop : f) around += lengthAround(loop);
  }
};
using Facets = std::vector<Facet>;

// Neither the first corner nor the sense of running counts, only how many corners there are and
// where they lie.
bool isSameRing(const Ring& a, const Ring& b, double within) {
  return a.size() == b.size() && std::ranges::all_of(a, [&](const Side& s) {
           return std::ranges::any_of(b, [&](const Side& t) { return length(s.at - t.at) <= within; });
         });
}
bool isSameRegion(const Region& a, const Region& b, double within) {
  return isSameRing(a.outer, b.outer, within) && a.holes.size() == b.holes.size() &&
         std::ranges::all_of(a.holes, [&](const Ring& hole) {
           return std::ranges::any_of(b.holes, [&](const Ring& other) { return isSameRing(hole, other, within); });
         });
}

// What stands between two heights, in a direction.
class Stack {
  struct Layer {
    Region region;
    Interval height;
  };
  std::vector<Layer> layers_;
  Frame plane_;
  double within_;
  double sides_ = 0;  // how large the faces are that run along it

  // Each region goes on where the one below it was the same.
  void lay(std::vector<Region> regions, double low, double high) {
    for (Region& r : regions) {
      if (!simplify(r, within_)) continue;
      // The lower end is compared exactly, which works because it is the middle of the same level
      // that ended the layer below. Equal outlines from 0 to 1 and from 1 to 3 become one layer
      // from 0 to 3.
      const auto goesOn = [&](const Layer& l) { return l.height.to == low && isSameRegion(l.region, r, 2 * within_); };
      if (const auto below = std::ranges::find_if(layers_, goesOn); below != layers_.end()) below->height.to = high;
      else layers_.push_back({std::move(r), {low, high}});
    }
  }
  struct Level {  // faces at one height
    Interval height;
    std::vector<const IFCFace*> faces;
  };
  // Goes up level by level. The outlines keep what was added below, so after level i they tell
  // what is enclosed between it and the next. A failed try can leave layers_ half filled, which is
  // why each one clears it.
  bool fill(const std::vector<Level>& levels, bool isAnyWay) {
    layers_.clear();
    Outlines outlines(within_, isAnyWay);
    double needed = 0;
    for (std::size_t i = 0; i < levels.size(); ++i) {
      for (const IFCFace* face : levels[i].faces) outlines.add(*face, plane_);
      std::optional<std::vector<Region>> regions = outlines.regions();
      if (!regions) return false;
      // A long strip of width w has an area of w times its length and a rim of about twice its
      // length, so strips up to about twice the tolerance wide are dropped. Otherwise they would
      // count as still open above the last level.
      std::erase_if(*regions, [&](const Region& r) { return area(r) <= within_ * lengthAround(r.outer); });
      if (i + 1 == levels.size()) {
        if (!regions->empty()) return false;  // it is open
        break;
      }
      const double low = levels[i].height.middle(), high = levels[i + 1].height.middle();
      geo::eachRing(*regions, [&](const Ring& ring) { needed += lengthAround(ring) * (high - low); });
      lay(std::move(*regions), low, high);
    }
    // Compares the sides that the layers would need with those the body has. An outline of 20 by
    // 12 around a hole of 5 by 2, drawn out by 1, needs 64 + 14 = 78. Too few mean that walls are
    // missing; too many are refused only where faces may look either way.
    const double some = 0.01 * needed;
    return !layers_.empty() && needed <= sides_ + some && (!isAnyWay || needed >= sides_ - some);
  }
public:
  bool build(const Facets& facets, Vec way, double within) {
    within_ = within;
    plane_ = way == Vec{0, 0, 1} ? Frame() : Frame::onNormal({}, way);
    sides_ = 0;
    std::vector<std::pair<double, const IFCFace*>> level;
    for (const Facet& f : facets) {
      // Seen along the direction, such a face is no more than a rim as wide as the tolerance. It
      // adds to the sides and to no level.
      if (std::abs(dot(f.spread, way)) <= within * f.around) {
        sides_ += length(f.spread);
        continue;
      }
      Interval height;
      for (const std::vector<Vec>& loop : *f.face)
        for (const Vec p : loop) height.add(dot(p, way));
      // Neither square nor along: one such face rules the direction out.
      if (height.size() > 2 * within) return false;
      level.emplace_back(height.middle(), f.face);
    }
    std::ranges::sort(level, {}, &std::pair<double, const IFCFace*>::first);
    std::vector<Level> levels;
    for (const auto& [height, face] : level) {
      // Each height is measured against the highest of the level so far, so a level can grow step
      // by step: within 0.01, the heights 0, 0.015 and 0.03 are one level.
      if (levels.empty() || height - levels.back().height.to > 2 * within) levels.emplace_back();
      levels.back().height.add(height);
      levels.back().faces.push_back(face);
    }
    return levels.size() > 1 && levels.size() <= kMostLayers && (fill(levels, false) || fill(levels, true));
  }
  std::size_t size() const { return layers_.size(); }
  void addTo(std::vector<IFCSweep>& sweeps) const {
    for (const Layer& layer : layers_) {
      Frame foot = plane_;
      foot.origin = plane_.z() * layer.height.from;
      IFCSweep& sweep = sweeps.emplace_back();
      sweep.by = plane_.z() * layer.height.size();
      geo::eachRing(layer.region, [&](const Ring& ring) { sweep.loops.push_back(curvesAround(ring, foot)); });
    }
  }
};

// The one that differs most from the direction.
Vec mostLeaning(const Facets& facets, Vec way) {
  // Facets must not be empty, as the result of the search is read at once. The product grows with
  // the size of a face as well as with its angle, so a large face that leans little can win over a
  // small one that leans much.
  return std::ranges::max_element(facets, {}, [&](const Facet& f) { return length(cross(f.spread, way)); })->spread;
}

// A direction to which all faces are square, or along which they run, is that of the largest face, that of the face
// which leans most to it, or that of the edge between both. Corners that were rounded move it: so each is told as its
// ends show it, and as its sides do. The better of both have the larger faces.
std::vector<Vec> waysOf(const Facets& facets, double within) {
  const Vec first = std::ranges::max_element(facets, {}, [](const Facet& f) { return length(f.spread); })->spread;
  const Vec other = mostLeaning(facets, first);
  // All faces are parallel and can enclose nothing.
  if (length(cross(first, other)) <= 1e-12) return {};
  std::vector<Vec> ways;
  for (const Vec about : {unit(first), unit(other), unit(cross(first, other))}) {
    Vec ends;
    Facets sides;
    for (const Facet& f : facets) {
      const double up = dot(f.spread, about);
      // Within about 8 degrees of the direction, a cosine of 0.99, a face is an end. Floor and
      // roof look opposite ways: without the change of sign, -12 and +12 would add up to nothing.
      if (std::abs(up) > 0.99 * length(f.spread)) ends += f.spread * std::copysign(1.0, up);
      else sides.push_back(f);
    }
    if (length(ends) > 1e-12) ways.push_back(unit(ends));
    if (sides.empty()) continue;
    const Vec side = mostLeaning(sides, about), next = mostLeaning(sides, side);
    if (const Vec along = cross(side, next); length(along) > 1e-12) ways.push_back(unit(along));
  }
  geo::Outline box;
  for (const Facet& f : facets)
    for (const Vec p : (*f.face)[0]) box.add(p);
  // A direction counts as upright when its lean over the diagonal of the body stays within the
  // tolerance: 0.00001 over 100 is 0.001. It has to be exactly {0, 0, 1}, since Stack::build
  // compares with that to choose its frame.
  for (Vec& way : ways) {
    if (way.z < 0) way = -way;
    if (std::hypot(way.x, way.y) * distance(box.min, box.max) <= within) way = {0, 0, 1};
  }
  std::ranges::stable_sort(ways, std::greater(), &Vec::z);  // upright ones are found first
  return ways;
}

// Adds to the sweeps only on success. The second tolerance is tried where no direction fits with
// the first. The fewest layers win, and on a tie the earlier direction: an upright box is one
// layer in three directions and is drawn upwards.
bool addWhole(const Facets& facets, std::vector<IFCSweep>& sweeps) {
  for (const double within : {kExact, kRounded}) {
    std::optional<Stack> best;
    for (const Vec way : waysOf(facets, within)) {
      if (Stack stack; stack.build(facets, way, within) && (!best || stack.size() < best->size()))
        best = std::move(stack);
      if (best && best->size() == 1) break;
    }
    if (!best) continue;
    best->addTo(sweeps);
    return true;
  }
  return false;
}

// Faces that share corners belong together.
std::vector<Facets> connectedPieces(const Facets& facets) {
  struct Corner {
    Vec at;
    std::size_t facet;
  };
  std::vector<Corner> corners;
  for (std::size_t i = 0; i < facets.size(); ++i)
    for (const std::vector<Vec>& loop : *facets[i].face)
      for (const Vec p : loop) corners.push_back({p, i});
  const auto key = [](const Corner& c) { return std::tuple(c.at.x, c.at.y, c.at.z); };
  // Equal corners stand side by side once sorted, so comparing neighbours is enough to join the
  // faces that meet in a point.
  std::ranges::sort(corners, {}, key);
  std::vector<std::size_t> home(facets.size());
  std::iota(home.begin(), home.end(), 0);
  // Leads from a facet to the one that stands for its piece, and shortens the path on the way.
  const auto find = [&](std::size_t i) {
    while (home[i] != i) i = home[i] = home[home[i]];
    return i;
  };
  for (std::size_t i = 1; i < corners.size(); ++i)
    if (corners[i].at == corners[i - 1].at) home[find(corners[i].facet)] = find(corners[i - 1].facet);
  std::vector<Facets> pieces;
  std::vector<std::size_t> numbers(facets.size(), facets.size());
  for (std::size_t i = 0; i < facets.size(); ++i) {
    // The number of facets is no index of a piece, so it marks a piece that was not met yet.
    std::size_t& number = numbers[find(i)];
    if (number == facets.size()) number = pieces.size(), pieces.emplace_back();
    pieces[number].push_back(facets[i]);
  }
  return pieces;
}

}  // namespace

std::vector<Curve> curvesAround(const Ring& ring, const Frame& plane) {
  constexpr std::size_t kFewestChords = 16;
  std::vector<Curve> all;
  if (ring.size() >= kFewestChords) {
    Vec2 middle;
    // The mean of the corners is the centre only where they stand evenly, so the chords are tested
    // as well as the radii. 36 corners on a radius of 1 have chords of 0.174 all around.
    for (const Side& s : ring) middle = middle + s.at * (1.0 / double(ring.size()));
    Interval radius, chord;
    for (const auto& [from, to] : sidesOf(ring)) {
      radius.add(length(from - middle));
      chord.add(length(to - from));
    }
    if (radius.size() < 0.005 * radius.to && chord.size() < 0.05 * chord.to) {
      // A ring that runs clockwise gets a mirrored frame, so that its arcs run clockwise too.
      // Start only tells both cases apart; the arcs begin at 0 and at pi in either.
      const double start = area(ring) > 0 ? 0 : geo::kPi;
      Frame circle{plane.at(middle), plane.x, plane.y};
      if (start > 0) circle.y = -circle.y;
      for (const double from : {0.0, geo::kPi})
        all.push_back(Curve::arc(circle, radius.middle(), from, from + geo::kPi));
      return all;
    }
  }
  for (const auto& [a, b] : sidesOf(ring)) all.push_back(Curve::line(plane.at(a), plane.at(b)));
  return all;
}

std::vector<IFCSweep> findPrisms(std::span<const IFCFace> faces) {
  Facets facets;
  for (const IFCFace& f : faces)
    if (!f.empty() && f[0].size() > 2) facets.emplace_back(f);
  std::vector<IFCSweep> sweeps;
  if (facets.size() < 4 || addWhole(facets, sweeps)) return sweeps;
  const std::vector<Facets> pieces = connectedPieces(facets);
  // A single piece would be the whole again, which has just failed. From here it is all or
  // nothing: one piece that is no prism discards the sweeps of the others.
  if (pieces.size() < 2 || pieces.size() > kMostPieces) return {};
  for (const Facets& piece : pieces)
    if (piece.size() < 4 || !addWhole(piece, sweeps)) return {};
  return sweeps;
}

bool haveOneFoot(const std::vector<IFCSweep>& sweeps) {
  // Needs at least one sweep, and a curve in the first loop of each.
  const Vec by = sweeps[0].by;
  return std::ranges::all_of(sweeps, [&](const IFCSweep& s) {
    return std::hypot(s.by.x, s.by.y) <= geo::kNear && near(s.by, by, kExact) &&
           std::abs(s.loops[0][0].from().z - sweeps[0].loops[0][0].from().z) <= kExact;
  });
}

// Builds the list of faces anew, shell by shell. Shells must come in rising order without overlap,
// since taken only moves forward. Faces outside of them go over as they are, and shells that stay
// get new places in the list. The check of reach throws before anything has changed.
void findPrisms(IFCBody& body) {
  if (body.isCombined || body.shells.empty()) return;
  if (!areInReach(body.faces)) throw InvalidOperationException("It lies too far from the building.");
  std::vector<IFCBody::Shell> others;
  std::vector<IFCFace> faces;
  std::size_t taken = 0;
  const auto takeTo = [&](std::size_t end) {
    for (; taken < end; ++taken) faces.push_back(std::move(body.faces[taken]));
  };
  for (const IFCBody::Shell& shell : body.shells) {
    takeTo(shell.first);
    const auto given = std::span(body.faces).subspan(shell.first, shell.last - shell.first);
    std::vector<IFCSweep> found = shell.turn ? std::vector<IFCSweep>() : findPrisms(given);
    if (shell.turn) {
      others.push_back({faces.size(), faces.size() + given.size(), shell.item, shell.turn});
      std::ranges::copy(given, std::back_inserter(faces));
    } else if (found.empty()) {
      constexpr std::size_t kMostMended = 5000;
      std::vector<IFCFace> skin = given.size() <= kMostMended ? mended(given)
                                                              : std::vector<IFCFace>(given.begin(), given.end());
      // Only a skin that gained a face is searched again. If that fails too, the mended skin is
      // kept, so a shell may end with more faces than it had.
      if (skin.size() > given.size()) found = findPrisms(skin);
      if (found.empty()) {
        others.push_back({faces.size(), faces.size() + skin.size(), shell.item});
        std::ranges::move(skin, std::back_inserter(faces));
      }
    }
    taken = shell.last;
    for (IFCSweep& sweep : found) {
      sweep.item = shell.item;
      // Has to read the sweep before it is moved into the body. The faces it adds belong to no
      // shell.
      addSweep(faces, sweep);
      body.sweeps.push_back(std::move(sweep));
    }
  }
  takeTo(body.faces.size());
  body.faces = std::move(faces);
  body.shells = std::move(others);
  if (body.foot.empty() && body.isSwept() && haveOneFoot(body.sweeps))
    for (const IFCSweep& sweep : body.sweeps) body.foot.insert(body.foot.end(), sweep.loops.begin(), sweep.loops.end());
}

}  // namespace Vantrel::Engine
