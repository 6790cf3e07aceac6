// Straight walls that are not the same all the way up, as where a lower wall meets them, or where openings reach into
// their joints.
#include "engine/solids/stack.h"
#include "engine/walls/solids/StraightWall.h"

namespace Vantrel::Engine {

using namespace geo;

namespace {

// All its sides are upright: so it is one plan above the other, and so is what openings leave of it.
class CoursedWall {
  const StraightWall straight_;
  const std::vector<WallCourse> courses_;
  std::vector<UprightHole> holes_;
  std::vector<Skin> skins_;  // labels of the plans are indexes into these

  // --- faces

  int add(Skin skin) {
    for (std::size_t i = 0; i < skins_.size(); ++i) {
      const auto& [origin, frame, next] = skins_[i];
      if (origin != skin.origin) continue;
      const bool isSame = std::abs(frame.height(skin.frame.origin)) < 10 * kNear &&
                          geo::length(cross(frame.z(), skin.frame.z())) < kNear;
      if (isSame) return int(i);
      ++skin.origin.form, i = std::size_t(-1);  // another plane must have another name
    }
    skins_.push_back(skin);
    return int(skins_.size()) - 1;
  }

  int addJamb(const UprightHole& h, double at) {
    const std::vector<Vec2>& around = h.opening->boundary;
    for (std::size_t i = 0; i < 4; ++i)
      if (around[i].u == at && around[(i + 1) % 4].u == at) return add(straight_.jamb(*h.opening, i));
    return 0;
  }

  // A level face that lies at this height belongs to the wall's top or foot, to a sill or a head, or to the neighbour
  // that reaches up or down to it.
  Skin levelSkin(double z, bool looksUp, Vec2 p) const {
    const Vec across = straight_.front.z(), out{0, 0, looksUp ? 1.0 : -1.0};
    const Frame frame{straight_.at(0, z, 0), across, geo::cross(out, across)};
    if (std::abs(z - (looksUp ? straight_.wall.height : 0)) < kNear)
      return {straight_.origin(looksUp ? kTop : kBottom), frame};
    for (const UprightHole& h : holes_) {
      const double edge = looksUp ? h.low : h.high;
      if (p.u <= h.from || p.u >= h.to || std::abs(z - edge) >= kNear) continue;
      const std::vector<Vec2>& around = h.opening->boundary;
      for (std::size_t i = 0; i < 4; ++i)
        if (around[i].v == edge && around[(i + 1) % 4].v == edge) return straight_.jamb(*h.opening, i);
    }
    Origin origin = straight_.origin(looksUp ? kBottom : kTop);
    origin.source = neighbourAt(z, p);
    return {origin, frame};
  }
  ElementId neighbourAt(double z, Vec2 p) const {
    ElementId found = straight_.wall.id;
    const std::size_t end = p.u > straight_.wall.length() / 2;
    const auto touches = [&](const WallCourse& c) { return c.from < z + kNear && c.to > z - kNear; };
    for (const WallCourse& c : courses_)
      if (touches(c) && c.beside[end] != ElementId()) found = c.beside[end];
    for (const WallCourse& c : courses_)
      for (const WallCourse::Filled& f : c.filled)
        if (touches(c) && contains({f.outline, {}}, straight_.wall.plan(p.u, p.v))) found = f.by;
    return found;
  }

  // --- plans: along the wall, and to its left

  std::vector<Side> endOf(const WallCourse& c, int end) {  // from the left side to the right
    const double left = straight_.left, right = straight_.right;
    const EndCut& cut = c.ends[std::size_t(end)];
    const std::vector<Vec2>& line = cut.line;
    const auto label = [&](std::size_t part) {
      Skin skin = straight_.endSkin(end, cut, part);
      skin.origin.source = c.beside[std::size_t(end)];
      return add(skin);
    };
    std::size_t first = 0;
    while (first + 2 < line.size() && line[first + 1].u >= left - kNear) ++first;
    std::vector<Side> sides{{{cut.at(left), left}}};
    for (std::size_t i = first + 1; i + 1 < line.size() && line[i].u > right + kNear; ++i)
      sides.push_back({{line[i].v, line[i].u}});
    const std::size_t count = sides.size();  // the first of a name has no number
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t part = seenFromFront(i, count, straight_.wall.mirrored);
      sides[part].label = label(first + part);
    }
    sides.push_back({{cut.at(right), right}, 0});
    return sides;
  }
  Region footOf(const WallCourse& c) {
    Ring ring = endOf(c, 0);
    const std::vector<Side> end = endOf(c, 1);
    ring.back().label = add(straight_.side(false));
    for (std::size_t i = end.size(); i-- > 0;)
      ring.push_back({end[i].at, i ? end[i - 1].label : add(straight_.side(true))});
    return {ring, {}};
  }

  Region filledBy(const WallCourse::Filled& f) {
    Region r;
    const WallLine line = straight_.wall.line();
    const auto inWall = [&](const Side& s) {
      const Vec2 p = line.unrolled(s.at);
      return Vec2{p.v, p.u};
    };
    for (std::size_t i = 0; i < f.outline.size(); ++i) {
      const Vec2 a = inWall(f.outline[i]), b = inWall(f.outline[(i + 1) % f.outline.size()]);
      if (geo::length(b - a) < kNear) continue;
      const Vec from = straight_.at(a.u, 0, a.v), way = unit(straight_.at(b.u, 0, b.v) - from);
      const Vec foot = from + way * dot(straight_.wall.from - from, way);  // wherever the side begins
      Skin skin{originOf(f.outline[i].label, straight_.layer), sweptBy(foot, foot + Vec{0, 0, 1}, way)};
      skin.origin.source = f.by;
      r.outer.push_back({a, add(skin)});
    }
    return r;
  }

  Region cutBy(const UprightHole& h) {
    const double left = straight_.left + 1, right = straight_.right - 1;  // right through
    const int atEnd = addJamb(h, h.to), atStart = addJamb(h, h.from);
    return {{{{h.from, right}, 0}, {{h.to, right}, atEnd}, {{h.to, left}, 0}, {{h.from, left}, atStart}}, {}};
  }

  std::vector<Region> planAt(const WallCourse& course, double height) {
    const Region foot = footOf(course);
    std::vector<Region> less;
    for (const WallCourse::Filled& f : course.filled) less.push_back(filledBy(f));
    for (const UprightHole& h : holes_)
      if (h.low < height && h.high > height) less.push_back(cutBy(h));
    return less.empty() ? std::vector{foot} : subtract(foot, less);
  }

  std::vector<double> heights() const {  // where the plan may change, and the wall's top
    const double top = straight_.wall.height;
    std::vector<double> all{top};
    for (const WallCourse& c : courses_) all.push_back(c.from);
    for (const UprightHole& h : holes_)
      for (const double z : {h.low, h.high})
        if (z > kNear && z < top - kNear) all.push_back(z);
    std::sort(all.begin(), all.end());
    all.erase(std::unique(all.begin(), all.end(), [](double a, double b) { return b - a < kNear; }), all.end());
    return all;
  }

public:
  CoursedWall(const WallShape& w, int layer, std::span<const HostOpening> openings)
      : straight_(w, layer),
        courses_(w.courses.empty() ? std::vector<WallCourse>{{0, w.height, w.ends}} : w.courses) {
    for (const HostOpening& o : openings)
      if (const auto hole = uprightHoleOf(o)) holes_.push_back(*hole);
  }

  SolidPtr solid() {
    const std::vector<double> z = heights();
    std::vector<Tier> tiers;
    for (std::size_t i = 1; i < z.size(); ++i) {
      const double middle = (z[i - 1] + z[i]) / 2;
      const auto course = std::find_if(courses_.begin(), courses_.end(),
                                       [&](const WallCourse& c) { return c.from < middle && c.to > middle; });
      if (course != courses_.end()) tiers.push_back({z[i - 1], z[i], planAt(*course, middle)});
    }
    const Frame ground{straight_.wall.from, straight_.front.x, -straight_.front.z()};
    return stack(tiers, ground, skins_, [&](double at, bool looksUp, Vec2 p) { return levelSkin(at, looksUp, p); });
  }
};

}  // namespace

SolidPtr coursedSolid(const WallShape& w, int layer, Road road) {
  const bool areUpright = road == Road::fitting &&
                          std::all_of(w.openings.begin(), w.openings.end(),
                                      [](const HostOpening& o) { return uprightHoleOf(o).has_value(); });
  try {
    if (areUpright) return CoursedWall(w, layer, w.openings).solid();
    return cutOpenings(w, layer, CoursedWall(w, layer, {}).solid());
  } catch (const GeometryError&) {  // walls that cross by hair's breadths; the kernel takes them one by one
    return cutOpenings(w, layer, roundSolid(w, layer));
  }
}

}  // namespace Vantrel::Engine
