/*
 * Models solids whose faces are all flat: a face is a frame plus loops of half edges, and an edge
 * is a straight line between two corners. PlanarBuilder gathers frames and rings of corner numbers
 * face by face; finish() hands them to a PlanarSolid, whose constructor links the sides of the
 * faces into edges, and then checks that the corners lie in their planes. Queries such as area,
 * place and mass walk the loops through eachSide(), so corners, frames and the direction of the
 * loops must agree. Transforming changes a copy and leaves the solid as it was.
 */
#include "engine/geometry/region.h"
#include "engine/geometry/segment.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {
namespace {

class PlanarSolid final : public Solid {
public:
  PlanarSolid(const Solid& tables, std::vector<Frame> f) : Solid(tables), frames(std::move(f)) {}
  // Edges are told by their corners.
  PlanarSolid(std::vector<Frame> f, std::span<const int> rings, std::span<const int> firstCorner,
              std::vector<int> firstRing)
      : frames(std::move(f)) {
    firstLoop = std::move(firstRing);
    std::vector<Use> uses;
    uses.reserve(rings.size());
    for (int face = 0; face + 1 < int(firstLoop.size()); ++face)
      for (int r = firstLoop[face]; r < firstLoop[std::size_t(face) + 1]; ++r) {
        const int begin = firstCorner[r], end = firstCorner[std::size_t(r) + 1];
        loopHalves.push_back(begin);
        for (int i = begin; i < end; ++i) {
          const int next = i + 1 == end ? begin : i + 1, a = rings[i], b = rings[next];
          // The smaller corner fills the upper half of the key, so both directions of an edge
          // share it: 3 to 7 and 7 to 3 both give 3 << 32 | 7, and a < b tells them apart.
          uses.push_back({std::int64_t(std::min(a, b)) << 32 | std::max(a, b), a, face, next, a < b});
        }
      }
    link(uses);
  }
  std::vector<Frame> frames;  // of each face; z points out

  template<class F> void eachSide(int face, const F& f) const {  // f(half, from, to)
    for (const int first : loops(face)) {
      int h = first;
      do {
        const int next = halves[h].next;
        f(h, corners[halves[h].from], corners[halves[next].from]);
        h = next;
      } while (h != first);
    }
  }
  const Frame& frame(int face) const { return frames[face]; }

  bool isPlanar() const override { return true; }
  Surface surface(int face) const override { return Plane{frame(face)}; }
  Curve curve(int edge) const override {
    // Halves 2e and 2e + 1 run along edge e in opposite directions, so the second starts where the
    // first ends.
    const Vec a = corners[halves[2 * edge].from], b = corners[halves[2 * edge + 1].from];
    return Curve::unboundLine(a, b - a).bound(0, distance(a, b));  // an edge may be shorter than a drawn line
  }
  SurfacePoint at(int face, Vec2 uv) const override {
    const Frame& f = frame(face);
    return {f.at(uv), f.x, f.y, f.z()};
  }
  std::optional<Vec2> project(int face, Vec p) const override { return frame(face).in(p); }

  Place where(int face, Vec2 uv) const override {
    const Frame& f = frame(face);
    Place place;
    bool inside = false;
    eachSide(face, [&](int h, Vec from, Vec to) {
      const Vec2 a = f.in(from), b = f.in(to), d = b - a;
      if (distanceToSegment(uv, a, b) <= kNear) place = {Place::border, h / 2};
      // Counts the sides that a line from uv towards greater u crosses; an odd count is inside, so
      // holes drop out. With <= on one end only, a corner at the height of uv counts once. In a
      // square from 0 to 4, the point (1, 2) crosses only the right side. The border, if found,
      // wins over this count.
      if ((a.v <= uv.v) != (b.v <= uv.v) && (cross(d, uv - a) > 0) == (b.v > a.v)) inside = !inside;
    });
    if (place.at == Place::outside && inside) place.at = Place::inside;
    return place;
  }

  // Meets the plane of the face, not the face itself: a caller has to ask where() whether a hit
  // lies within the loops. A line along the plane gives no hits, even if it lies in it.
  std::vector<Hit> hits(int face, const Curve& c) const override {
    const Frame& f = frame(face);
    std::vector<Hit> out;
    const auto add = [&](double t) {
      const Vec p = c.at(t).point;
      if (std::abs(f.height(p)) <= kNear && (out.empty() || !near(out.back().point, p))) out.push_back({t, f.in(p), p});
    };
    if (c.kind() == Curve::Kind::line) {
      const Line& l = std::get<Line>(c.shape());
      const double slope = dot(l.direction, f.z());
      if (std::abs(slope) <= kParallel) return out;
      const double t = -f.height(l.origin) / slope;
      if (!c.isBound() || (t >= c.start() - kNear && t <= c.end() + kNear)) add(t);
      return out;
    }
    const int n = 64;  // between two samples the height over the plane changes sign once at most
    const auto height = [&](double t) { return f.height(c.at(t).point); };
    for (int i = 0; i < n; ++i) {
      double a = c.start() + (c.end() - c.start()) * i / n, b = c.start() + (c.end() - c.start()) * (i + 1) / n;
      if (i == 0) add(a);
      // A height of exactly 0 at a sample gives no negative product; it is caught by add(b), or by
      // add(a) at the very start.
      if (height(a) * height(b) < 0) {
        const bool rising = height(a) < 0;
        // Moves the end whose height has the same sign as the middle, so the crossing stays
        // between a and b; 60 halvings use up the precision of a double.
        for (int k = 0; k < 60; ++k) ((height((a + b) / 2) < 0) == rising ? a : b) = (a + b) / 2;
        add((a + b) / 2);
      } else add(b);
    }
    return out;
  }

  std::array<Vec2, 2> envelope(int face) const override {
    std::array<Vec2, 2> box{Vec2{1e300, 1e300}, {-1e300, -1e300}};
    eachSide(face, [&](int, Vec corner, Vec) {
      const Vec2 p = frame(face).in(corner);
      box = {Vec2{std::min(box[0].u, p.u), std::min(box[0].v, p.v)},
             {std::max(box[1].u, p.u), std::max(box[1].v, p.v)}};
    });
    return box;
  }

  // Loops counterclockwise about z add and clockwise ones subtract, so holes come off. The sum
  // gives twice the area: a rectangle of 2 by 3 sums to 12 and gives 6.
  double area(int face) const override {
    const Vec o = corners[halves[loops(face)[0]].from];
    Vec sum;
    eachSide(face, [&](int, Vec a, Vec b) { sum += cross(a - o, b - o); });
    return dot(sum, frame(face).z()) / 2;
  }

  Outline outline() const override {
    Outline box;
    for (const Vec p : corners) box.add(p);
    return box;
  }

  Mass mass() const override {  // a tetrahedron over every side of every face
    if (corners.empty()) return {};
    const Vec o = corners[0];
    double volume = 0;
    Vec moment;
    for (int f = 0; f < faces(); ++f) {
      const Vec c = corners[halves[loops(f)[0]].from] - o;
      eachSide(f, [&](int, Vec from, Vec to) {
        const Vec a = from - o, b = to - o;
        // Signed, so parts outside the solid cancel out. Faces through o add nothing: in a cube of
        // side 1 the three others give 1/3 each. The centre of a tetrahedron with one corner at o
        // is (a + b + c) / 4, hence the moment.
        const double v = dot(c, cross(a, b)) / 6;
        volume += v;
        moment += (a + b + c) * (v / 4);
      });
    }
    return {volume, o + moment / volume};
  }

  Mesh mesh(int face, double) const override;

  void turnLoops() {  // in a mirror they run the other way round
    const std::vector<Half> old = halves;
    // Each half swaps its ends and points back to its predecessor, read from the old copy because
    // the loop overwrites both. Halves 0, 1, 2 from A, B, C then start at B, C, A and run 0, 2, 1.
    // Flipping y afterwards keeps z pointing out.
    for (std::size_t h = 0; h < old.size(); ++h) {
      halves[h].from = old[std::size_t(old[h].next)].from;
      halves[std::size_t(old[h].next)].next = int(h);
    }
    for (Frame& f : frames) f.y = -f.y;
  }
  std::shared_ptr<Solid> copy() const override { return std::make_shared<PlanarSolid>(*this); }
  SolidPtr transformed(const Trf& t) const override {
    auto s = std::make_shared<PlanarSolid>(*this);
    for (Vec& p : s->corners) p = t.point(p);
    const double k = t.scale();
    for (Frame& f : s->frames) f = {t.point(f.origin), t.vector(f.x) / k, t.vector(f.y) / k};
    if (t.mirrors()) s->turnLoops();
    return s;
  }
};

Mesh PlanarSolid::mesh(int face, double) const {
  const Frame& f = frame(face);
  Mesh m;
  std::vector<Vec2> p;
  std::vector<std::vector<int>> rings;
  for (const int first : loops(face)) {
    rings.emplace_back();
    // Points and their plane coordinates grow in step, so one index serves both. Flat faces need
    // no finer division, so the sag is ignored.
    for (const int h : loop(first)) {
      rings.back().push_back(int(p.size()));
      m.points.push_back(corners[halves[h].from]);
      p.push_back(f.in(m.points.back()));
    }
  }
  m.triangles = triangulate(p, std::move(rings));
  return m;
}

}  // namespace

void PlanarBuilder::face(const Origin& o, const Frame& f, std::span<const int> ring) {
  if (frames_.empty()) {  // most have as many as a box
    constexpr std::size_t kFaces = 6, kCorners = 4;
    origins_.reserve(kFaces), frames_.reserve(kFaces), rings_.reserve(kFaces * kCorners);
    firstCorner_.reserve(kFaces + 1), firstRing_.reserve(kFaces + 1);
  }
  origins_.push_back(o);
  frames_.push_back(f);
  // The new face starts with no rings, and hole() moves its end on, for the outer ring as well.
  // From {0}, a face with one hole gives {0, 2} and a plain one after it {0, 2, 3}. The first
  // entry must be there before the first face.
  firstRing_.push_back(firstRing_.back());
  hole(ring);
}
void PlanarBuilder::hole(std::span<const int> ring) {
  rings_.insert(rings_.end(), ring.begin(), ring.end());
  firstCorner_.push_back(int(rings_.size()));
  ++firstRing_.back();
}

void PlanarBuilder::merge(std::span<const Origin> others) {
  // Belongs to the face added last, so face() has to come first.
  for (const Origin& o : others) merged_.emplace_back(int(origins_.size()) - 1, o);
}

SolidPtr PlanarBuilder::finish() {
  // Moves the builder's lists out, so a builder is good for one solid.
  auto s = std::make_shared<PlanarSolid>(std::move(frames_), rings_, firstCorner_, std::move(firstRing_));
  s->corners = std::move(corners_);
  s->origins = std::move(origins_);
  s->merged = std::move(merged_);
  // Needs both the linked halves and the corners, so it can only run once these have been moved
  // in.
  for (const Solid::Half& h : s->halves)
    if (std::abs(s->frames[h.face].height(s->corners[h.from])) > 10 * kNear)
      throw GeometryError("A face is not plane.");
  return s;
}

SolidPtr planarSolid(const Solid& tables, std::vector<Frame> frames) {
  return std::make_shared<PlanarSolid>(tables, std::move(frames));
}

}  // namespace Vantrel::Engine::geo
