/*
 * Cuts a body into storeys at the floors, and each storey into zones along its facades and a core.
 * The division is made on a plan: the section at half the storey's height, its curves broken into
 * straight sides. Strips along the sides are shared out to the nearest facade, and what they leave
 * of the plan is the core. The plan regions then become solids, by extrusion where walls stand
 * upright, or by intersecting a column with the storey where they lean. Storey gathers the plan
 * when it is built, and divide reads it.
 */
#include "engine/masses/divideMass.h"
#include <map>
#include "engine/geometry/region.h"
#include "engine/solids/cut.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine::geo {

namespace {

constexpr double kChord = 0.05;  // of round facades, seen from above

// A piece of a facade, seen from above: the storey lies on its left.
struct FacadeSide {
  Vec2 from, to;
  int curve;   // of the section
  int facade;  // its number
  // A unit vector, so from and to must differ. findSection leaves out sides no longer than kNear.
  Vec2 way() const { return (to - from) * (1 / length(to - from)); }
  Vec2 inwards() const { return {-way().v, way().u}; }
  // Negative outside. For a side from (0, 0) to (10, 0), inwards is (0, 1): the point (3, 4) has
  // depth 4, and (3, -4) has -4.
  double depthOf(Vec2 p) const { return dot(p - from, inwards()); }
};

using Polygon = std::vector<Vec2>;
// What of a convex polygon lies where height(p) is not below zero; that is linear.
template<class F> Polygon clip(const Polygon& polygon, F height) {
  Polygon kept;
  for (const auto& [a, b] : sidesOf(polygon)) {
    const double from = height(a), to = height(b);
    if (from >= 0) kept.push_back(a);
    // The height is linear, so with 2 at a and -6 at b the edge crosses zero at 2 / 8 = 0.25 of
    // the way. One end is below zero and the other is not, so the divisor is not 0.
    if ((from >= 0) != (to >= 0)) kept.push_back(a + (b - a) * (from / (from - to)));
  }
  return kept;
}
Ring ringOf(const Polygon& polygon, int label) {
  Ring ring;
  for (const Vec2 p : polygon) ring.push_back({p, label});
  return ring;
}
constexpr double kMerged = 10 * kNear;  // what lies so close to each other on the plan is one
// Finds thin shapes whichever way they lie. A long strip of breadth b has an area of about b / 2
// times the length around it, so it passes when b is more than about twice the width.
bool isWiderThan(double width, const Region& r) { return area(r) > width * lengthAround(r.outer); }
bool isArea(const Region& r) { return isWiderThan(kShortCurve, r); }

// One storey: its solid, and where it is divided.
class Storey {
  const SolidPtr solid_;
  const double low_, high_;
  // The index of a curve here is also FacadeSide::curve and its label in plan_.
  std::vector<Curve> curves_;  // of its section at half its height
  std::vector<FacadeSide> sides_;
  std::vector<std::pair<int, int>> neighbours_;  // of each side on its ring
  // Without duplicates. The index here is FacadeSide::facade, and strips returns its lists in the
  // same order.
  std::vector<Origin> facades_;
  Arrangement plan_{kMerged};
  bool isUpright_ = true;
  // Negative, so that solidsOver can tell it from the labels of curves, which start at 0.
  static constexpr int kInside = -1;  // label of borders between zones

  void findSection() {
    std::map<Origin, int> numbers;
    for (const CurveLoop& loop : section(*solid_, {{0, 0, (low_ + high_) / 2}})) {
      const int first = int(sides_.size());
      for (std::size_t i = 0; i < loop.curves.size(); ++i) {
        // Curves with the same origin make one facade, even on different loops. Those without an
        // origin share the default one, and so a facade.
        const Origin origin = i < loop.origins.size() ? loop.origins[i] : Origin();
        const auto [facade, isNew] = numbers.emplace(origin, int(facades_.size()));
        if (isNew) facades_.push_back(origin);
        const std::vector<Vec> points = loop.curves[i].tessellate(kChord);
        for (std::size_t k = 1; k < points.size(); ++k) {
          const Vec2 a{points[k - 1].x, points[k - 1].y}, b{points[k].x, points[k].y};
          // way() divides by this length. A curve whose pieces are all left out still gets its
          // place in curves_, so the numbering holds.
          if (length(b - a) > kNear) sides_.push_back({a, b, int(curves_.size()), facade->second});
        }
        curves_.push_back(loop.curves[i]);
      }
      const int count = int(sides_.size()) - first;
      // Neighbours wrap around within their own ring: with first 4 and count 3, side 4 has 6
      // before it and 5 after it.
      for (int i = 0; i < count; ++i) neighbours_.push_back({first + (i + count - 1) % count, first + (i + 1) % count});
    }
    for (const FacadeSide& s : sides_) plan_.add(s.from, s.to, s.curve, Arrangement::first);
  }
  void findUpright() {
    // Upright means that one section holds for the whole height. Level faces may lie at the bottom
    // or top; all others must be vertical planes or cylinders. A step halfway up therefore sends
    // the storey the same way as leaning walls.
    for (int face = 0; face < solid_->faces(); ++face) {
      const Surface surface = solid_->surface(face);
      if (const auto* plane = std::get_if<Plane>(&surface)) {
        const double z = plane->frame.origin.z, rise = std::abs(plane->frame.z().z);
        const bool isCap = rise > 1 - 1e-9 && (std::abs(z - low_) < 10 * kNear || std::abs(z - high_) < 10 * kNear);
        isUpright_ &= isCap || rise < 1e-9;
      } else {
        const auto* round = std::get_if<Cylinder>(&surface);
        isUpright_ &= round && std::abs(round->frame.z().z) > 1 - 1e-9;
      }
    }
  }

  // Where a side is the nearest of its ring, between two depths. Convex.
  Polygon stripOf(std::size_t number, double from, double to) const {
    const FacadeSide& s = sides_[number];
    // Far too long on purpose, so that the bisectors have something to cut where they spread
    // apart. With from below to, the corners run counterclockwise, which the clipping in strips
    // relies on.
    const double far = 10 * (to - from) + length(s.to - s.from);
    const Vec2 way = s.way(), in = s.inwards();
    Polygon strip{s.from - way * far + in * from, s.to + way * far + in * from, s.to + way * far + in * to,
                  s.from - way * far + in * to};
    const auto bisect = [&](int other, Vec2 corner, double side) {
      // The sum of both inward normals points along the bisector of the corner. A side from (0, 0)
      // to (20, 0) between walls at right angles, with depths 0 to 5, leaves (0, 0), (20, 0), (15,
      // 5), (5, 5).
      const Vec2 middle = in + sides_[std::size_t(other)].inwards();
      // Where the neighbour runs straight back, the normals cancel and give no direction, so that
      // end stays unclipped.
      if (length(middle) > 1e-6) strip = clip(strip, [&](Vec2 p) { return side * cross(middle, p - corner); });
    };
    bisect(neighbours_[number].first, s.from, -1);
    bisect(neighbours_[number].second, s.to, 1);
    return strip;
  }
  // The strips along each facade, where no other one is nearer. Towards: 1 inside, -1 outside.
  std::vector<std::vector<Region>> strips(double from, double to, double towards) const {
    std::vector<Polygon> all;
    for (std::size_t i = 0; i < sides_.size(); ++i) all.push_back(stripOf(i, from, to));
    std::vector<Arrangement> facades(facades_.size(), Arrangement(kMerged));
    for (std::size_t i = 0; i < all.size(); ++i) {
      if (all[i].size() < 3) continue;
      std::vector<Region> nearer;
      for (std::size_t k = 0; k < all.size(); ++k) {
        // Sides of one facade do not compete. Their strips may overlap, since the facade's
        // arrangement joins them in the end.
        if (sides_[k].facade == sides_[i].facade || all[k].size() < 3) continue;
        // Towards sets the sign so that nearer means the same on both sides of a wall. Inside,
        // depths of 4 from this side and 3 from the other give 1, and the point goes to the other;
        // outside, -4 and -3 give 1 as well. At equal depths kNear keeps both from giving the
        // point up.
        Polygon taken = clip(all[k],
                             [&](Vec2 p) { return towards * (sides_[i].depthOf(p) - sides_[k].depthOf(p)) - kNear; });
        for (std::size_t e = 0; e < all[i].size() && taken.size() >= 3; ++e) {  // what both have
          const Vec2 a = all[i][e], b = all[i][(e + 1) % all[i].size()];
          // Both polygons are convex, so clipping one by the edges of the other leaves what they
          // share.
          taken = clip(taken, [&](Vec2 p) { return cross(b - a, p - a); });
        }
        // However thin: what neither of two left to the other would be in both.
        const Region its{ringOf(taken, kInside), {}};
        if (taken.size() >= 3 && isWiderThan(kMerged, its)) nearer.push_back(its);
      }
      const Region strip{ringOf(all[i], kInside), {}};
      for (const Region& r : nearer.empty() ? std::vector{strip} : subtract(strip, nearer))
        facades[std::size_t(sides_[i].facade)].add(r, Arrangement::second);
    }
    std::vector<std::vector<Region>> found;
    for (const Arrangement& f : facades) found.push_back(f.regions([](int, int n) { return n > 0; }));
    return found;
  }

  std::vector<SolidPtr> solidsOver(const std::vector<Region>& parts) const {
    std::vector<SolidPtr> solids;
    for (const Region& part : parts) {
      if (!isArea(part)) continue;
      // Where walls lean, the column overshoots the solid by 1 at both ends, so that bottom and
      // top come from the solid and not from the column.
      const double low = isUpright_ ? low_ : solid_->outline().min.z - 1;
      const double high = isUpright_ ? high_ : solid_->outline().max.z + 1;
      std::vector<CurveLoop> loops;
      int inner = 0;
      eachRing(part, [&](const Ring& ring) {
        CurveLoop loop = drawnBack(ring, {{0, 0, low}}, curvesAt(low));
        loop.origins.clear();
        // Origins must run parallel to the curves. A label from 0 up leads to its facade; a border
        // between zones gets a number of its own, counted across all rings of the part.
        for (const Side& s : sidesAfter(ring, loop))
          loop.origins.push_back(s.label >= 0 ? originOf(s.label) : Origin{{}, ++inner, kInner, Role::side});
        loops.push_back(std::move(loop));
      });
      const SolidPtr column = extrude(loops, {0, 0, 1}, high - low);
      const SolidPtr own = isUpright_ ? column : combine(*column, std::vector{solid_}, Combine::intersect);
      if (own && own->faces()) solids.push_back(own);
    }
    return solids;
  }
  static constexpr int kInner = 1000000;  // the part that faces between zones name
  std::vector<Curve> curvesAt(double height) const {
    std::vector<Curve> all;
    // The curves lie at half the storey's height: for a storey from 0 to 10, height 0 moves them
    // by -5.
    for (const Curve& c : curves_) all.push_back(c.transformed(Trf::move({0, 0, height - (low_ + high_) / 2})));
    return all;
  }
  Origin originOf(int curve) const {
    for (const FacadeSide& s : sides_)
      if (s.curve == curve) return facades_[std::size_t(s.facade)];
    return {};
  }
  // The sides at which the curves of a loop begin that was drawn back from a ring.
  static std::vector<Side> sidesAfter(const Ring& ring, const CurveLoop& loop) {
    std::vector<Side> sides;
    for (const Curve& c : loop.curves) {
      const Vec from = c.from();
      // Matched by place and not by index, since a curve may stand for several sides of the ring.
      // The ring must not be empty.
      const auto nearest = std::ranges::min_element(ring, {}, [&](const Side& s) {
        return length(s.at - Vec2{from.x, from.y});
      });
      sides.push_back(*nearest);
    }
    return sides;
  }

public:
  Storey(SolidPtr solid, double low, double high) : solid_(std::move(solid)), low_(low), high_(high) {
    findUpright();
    findSection();
  }
  void divide(std::vector<ZoneShape>& zones, int storey, double depth, bool dividesPerimeter) const {
    const auto add = [&](ZoneShape::Place place, const Origin& facade, const std::vector<Region>& parts) {
      std::vector<SolidPtr> solids = solidsOver(parts);
      // Parts too thin to build give no solids, and then no zone either.
      if (!solids.empty()) zones.push_back({storey, place, facade, std::move(solids)});
    };
    // Put this way round, a depth that is not a number also leaves the storey whole, as does a
    // section without sides.
    if (!(depth > 0) || sides_.empty()) {
      zones.push_back({storey, ZoneShape::Place::Whole, {}, {solid_}});
      return;
    }
    // Walls that lean take their zones along.
    double outside = 0;
    const Outline box = solid_->outline();
    // Both sides of the box together reach past whatever leans out: 30 by 20 gives 50. A value of
    // 0 marks an upright storey from here on.
    if (!isUpright_) outside = (box.max - box.min).x + (box.max - box.min).y;
    std::vector<Region> perimeter;  // its strips begin a little outside: so the facade itself keeps its curves
    for (std::size_t f = 0; const std::vector<Region>& strips : strips(-10 * kShortCurve, depth, 1)) {
      Arrangement own = plan_;
      for (const Region& r : strips) own.add(r, Arrangement::second);
      std::vector<Region> parts = own.regions([](int inside, int strip) { return inside > 0 && strip > 0; });
      // Gathered even if the perimeter is not divided, because the core is what these parts leave.
      perimeter.insert(perimeter.end(), parts.begin(), parts.end());
      if (dividesPerimeter && outside == 0) add(ZoneShape::Place::Perimeter, facades_[f], parts);
      ++f;
    }
    Arrangement rest = plan_;
    for (const Region& r : perimeter) rest.add(r, Arrangement::second);
    std::vector<Region> core = rest.regions([](int inside, int strip) { return inside > 0 && strip <= 0; });
    if (outside > 0) {
      addLeaning(zones, storey, depth, outside, dividesPerimeter, core);
      return;
    }
    if (!dividesPerimeter)
      add(ZoneShape::Place::Perimeter, {}, rest.regions([](int inside, int strip) { return inside > 0 && strip > 0; }));
    add(ZoneShape::Place::Core, {}, core);
  }

private:
  // The core goes up as a column. What it leaves belongs to the facade that is nearest, inside and out.
  void addLeaning(std::vector<ZoneShape>& zones, int storey, double depth, double outside, bool dividesPerimeter,
                  const std::vector<Region>& core) const {
    const auto add = [&](ZoneShape::Place place, const Origin& facade, const std::vector<Region>& parts) {
      std::vector<SolidPtr> solids = solidsOver(parts);
      if (!solids.empty()) zones.push_back({storey, place, facade, std::move(solids)});
    };
    std::vector<Region> taken;
    // A core too thin for solidsOver is not taken, so the strips cover its place and its volume is
    // not lost.
    for (const Region& r : core)
      if (isArea(r)) taken.push_back(r);
    std::vector<std::vector<Region>> all = strips(0, depth, 1);
    for (std::size_t f = 0; std::vector<Region> & more : strips(-outside, 0, -1)) {
      all[f].insert(all[f].end(), more.begin(), more.end());
      ++f;
    }
    Arrangement together(kMerged);
    for (std::size_t f = 0; f < all.size(); ++f) {
      Arrangement joined(kMerged);  // what lies inside and outside at half the height is one zone
      for (const Region& strip : all[f])
        for (const Region& piece : taken.empty() ? std::vector{strip} : subtract(strip, taken))
          joined.add(piece, Arrangement::first);
      const std::vector<Region> own = joined.regions([](int n, int) { return n > 0; });
      // What one facade gets is closed to those after it. Where strips still overlap, the facade
      // with the lower number has the place.
      taken.insert(taken.end(), own.begin(), own.end());
      if (dividesPerimeter) add(ZoneShape::Place::Perimeter, facades_[f], own);
      for (const Region& r : own) together.add(r, Arrangement::first);
    }
    if (!dividesPerimeter) add(ZoneShape::Place::Perimeter, {}, together.regions([](int n, int) { return n > 0; }));
    add(ZoneShape::Place::Core, {}, core);
  }
};

}  // namespace

std::vector<ZoneShape> divideMass(const SolidPtr& body, std::span<const double> floors, double depth,
                                  bool dividesPerimeter) {
  std::vector<ZoneShape> zones;
  const auto cap = [](int floor, Role role) { return Origin{{}, floor, 0, role}; };
  const Outline box = body->outline();
  SolidPtr rest = body;
  // Storeys count floors, whether these cut anything or not. With a body from 0 to 10 and floors
  // at -2 and 4, storey 0 is skipped, 1 goes from 0 to 4 and 2 from 4 to 10.
  for (int storey = 0; storey <= int(floors.size()) && rest && rest->faces(); ++storey) {
    const bool isLast = storey == int(floors.size());
    const double low = rest->outline().min.z,
                 high = isLast ? box.max.z : std::min(floors[std::size_t(storey)], box.max.z);
    if (high - low <= kShortCurve) continue;  // nothing stands below that floor
    SolidPtr own = rest;
    // A floor above the top, or within kShortCurve below it, cuts nothing: this storey takes all
    // that is left, and the loop ends.
    if (!isLast && high < box.max.z - kShortCurve) {
      const Frame up{{0, 0, high}}, down{{0, 0, high}, {1, 0, 0}, {0, -1, 0}};
      // The lower part has to be cut first, as the next line replaces rest. The second frame has
      // its y axis reversed, so its z axis points down and the upper part is kept.
      own = cut(rest, up, cap(storey + 1, Role::top));
      rest = cut(rest, down, cap(storey + 1, Role::bottom));
    } else rest = nullptr;
    if (own && own->faces()) Storey(own, low, high).divide(zones, storey, depth, dividesPerimeter);
  }
  return zones;
}

}  // namespace Vantrel::Engine::geo
