#include "engine/slabs/SlabEditor.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static Vec2 fromAbove(const XYZ& p) { return {p.get_X(), p.get_Y()}; }

// How far a point lies off a line between two others; far beyond its ends.
static double offLine(Vec2 p, Vec2 from, Vec2 to) {
  const Vec2 way = to - from;
  const double length = geo::length(way), along = dot(p - from, way) / length;
  return along < 0 || along > length ? 1e300 : std::abs(cross(way, p - from)) / length;
}

// What lies between two points only is named by their numbers. Beyond 15 bits there is no name.
static int tagBetween(int a, int b) {
  const int low = std::min(a, b) / 2, high = std::max(a, b) / 2;
  return high < 1 << 15 ? -1 - (low << 15 | high) : 0;
}

bool SlabEditor::isApplicable(const Slab& slab) { return slab.canBeFolded(); }

SlabEditor::SlabEditor(const Slab& slab) : slab_(slab), sketch_(Sketch::of(slab)) {
  const SketchPlan drawn = sketch_.getPlan();
  const auto lifted = [&](int tag) {
    for (const SlabShape::Point& p : slab.shape.points)
      if (p.tag == tag) return p.offset;
    return 0.0;
  };
  for (const CurveElem* c : drawn.curves) sides_.push_back({{}, c->tag, 0, geo::Role::side});
  plan_ = drawn.regions;
  for (geo::Region& r : plan_) {
    const auto read = [&](geo::Ring& ring) {
      for (geo::Side& s : ring) {
        const Vec at = drawn.plane.at(s.at);
        s.at = {at.x, at.y};
        const int tag = 2 * drawn.curves[std::size_t(s.label)]->tag;
        points_.push_back({tag, s.at, lifted(tag)});
        kinds_.push_back(Corner);
      }
    };
    read(r.outer);
    for (geo::Ring& hole : r.holes) read(hole);
  }
  const std::size_t corners = points_.size();
  for (const SlabShape::Point& p : slab.shape.points) {
    if (p.isCorner) continue;
    const Vec2 at = fromAbove(p.at);
    bool isOnEdge = false;
    for (const geo::Region& r : plan_) {
      const auto look = [&](const geo::Ring& ring) {
        for (std::size_t i = 0; i < ring.size(); ++i)
          isOnEdge |= offLine(at, ring[i].at, ring[(i + 1) % ring.size()].at) <= geo::kNear;
      };
      look(r.outer);
      for (const geo::Ring& hole : r.holes) look(hole);
    }
    const bool isInside = std::any_of(plan_.begin(), plan_.end(),
                                      [&](const geo::Region& r) { return contains(r, at); });
    const bool isCorner = std::any_of(points_.begin(), points_.begin() + std::ptrdiff_t(corners),
                                      [&](const geo::FoldPoint& c) { return length(c.at - at) <= geo::kNear; });
    if ((!isOnEdge && !isInside) || isCorner) continue;  // the outline was drawn anew: it rests until that comes back
    points_.push_back({p.tag, at, p.offset});
    kinds_.push_back(isOnEdge ? Edge : Interior);
  }
  for (const SlabShape::Crease& c : slab.shape.creases)
    if (const int from = indexOf(c.from), to = indexOf(c.to); from >= 0 && to >= 0) {
      lines_.push_back({from, to});
      drawn_.push_back({c.tag, Drawn, {c.from, c.to}});
    }
}

geo::Triangulation SlabEditor::getMesh() const {
  std::vector<Vec2> spots;
  for (const geo::FoldPoint& p : points_) spots.push_back(p.at);
  std::vector<std::array<int, 2>> lines = lines_;
  for (const geo::Border& b : geo::borderOf(plan_, points_)) lines.push_back({b.from, b.to});
  return geo::Triangulation(spots, lines);
}

const std::vector<SlabEditor::Crease>& SlabEditor::getCreases() const {
  if (!creases_) creases_ = slab_.shape.isAwake ? findCreases() : drawn_;
  return *creases_;
}

// Along the outline, those that were drawn, and those that follow from the points.
std::vector<SlabEditor::Crease> SlabEditor::findCreases() const {
  std::vector<Crease> all;
  std::map<int, int> pieces;  // of each side
  const std::vector<geo::Border> border = geo::borderOf(plan_, points_);
  for (const geo::Border& b : border) ++pieces[b.side];
  std::vector<std::array<int, 2>> known = lines_;
  for (const geo::Border& b : border) {
    const int from = points_[std::size_t(b.from)].tag, to = points_[std::size_t(b.to)].tag;
    all.push_back(
        {pieces[b.side] == 1 ? 2 * sides_[std::size_t(b.side)].curve + 1 : tagBetween(from, to), Boundary, {from, to}});
    known.push_back({b.from, b.to});
  }
  all.insert(all.end(), drawn_.begin(), drawn_.end());
  const auto lift = [&](int i) {
    const geo::FoldPoint& p = points_[std::size_t(i)];
    return Vec{p.at.u, p.at.v, p.offset};
  };
  const geo::Triangulation mesh = getMesh();
  for (std::size_t t = 0; t < mesh.triangles.size(); ++t)
    for (std::size_t k = 0; k < 3; ++k) {
      const auto& [corners, beside] = mesh.triangles[t];
      const int a = corners[(k + 1) % 3], b = corners[(k + 2) % 3], other = beside[k];
      if (other < int(t)) continue;  // each once, and none at the rim
      const auto isSame = [&](const std::array<int, 2>& l) { return l == std::array{a, b} || l == std::array{b, a}; };
      if (std::any_of(known.begin(), known.end(), isSame)) continue;
      const Vec2 middle = (points_[std::size_t(a)].at + points_[std::size_t(b)].at) * 0.5;
      if (std::none_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) { return contains(r, middle); })) continue;
      const auto& far = mesh.triangles[std::size_t(other)].corners;
      const int tip = *std::find_if(far.begin(), far.end(), [&](int c) { return c != a && c != b; });
      const Vec from = lift(corners[k]), normal = cross(lift(a) - from, lift(b) - from);
      if (std::abs(dot(lift(tip) - from, unit(normal))) <= geo::kNear) continue;  // they lie in one plane
      const int one = points_[std::size_t(a)].tag, two = points_[std::size_t(b)].tag;
      all.push_back({tagBetween(one, two), Auto, {one, two}});
    }
  return all;
}

// --- reading

int SlabEditor::indexOf(int tag) const {
  const auto found = std::find_if(points_.begin(), points_.end(), [&](const auto& p) { return p.tag == tag; });
  return found == points_.end() ? -1 : int(found - points_.begin());
}
const SlabEditor::Crease* SlabEditor::findCrease(int tag) const {
  const std::vector<Crease>& all = getCreases();
  const auto found = std::find_if(all.begin(), all.end(), [&](const Crease& c) { return c.tag == tag; });
  return found == all.end() || tag == 0 ? nullptr : &*found;
}
SlabEditor::Kind SlabEditor::getKind(int tag) const {
  if (const int point = indexOf(tag); point >= 0) return kinds_[std::size_t(point)];
  const Crease* crease = findCrease(tag);
  return crease ? crease->kind : None;
}
std::optional<Vec> SlabEditor::getPosition(int tag) const {
  const int i = indexOf(tag);
  if (i < 0) return {};
  const geo::FoldPoint& p = points_[std::size_t(i)];
  return Vec{p.at.u, p.at.v, slab_.getHeight() + slab_.getTopAboveHeight() + p.offset};
}

// --- changes

int SlabEditor::nextNumber() const { return ++slab_.document().edit(sketch_)->lastTag; }

Err SlabEditor::setOffset(int tag, double offset) const {
  if (!isWithin(Limit::Offset, offset)) return Err::Failed;
  std::vector<int> lifted{tag};
  if (const Crease* c = indexOf(tag) < 0 ? findCrease(tag) : nullptr) lifted = {c->ends[0], c->ends[1]};
  const auto slab = slab_.document().edit(slab_);
  for (const int t : lifted) {
    const int i = indexOf(t);
    if (i < 0) return Err::Failed;
    Arr<SlabShape::Point>& points = slab->shape.points;
    SlabShape::Point* known = std::find_if(points.begin(), points.end(), [&](const auto& p) { return p.tag == t; });
    if (known == points.end()) {
      const Vec2 at = points_[std::size_t(i)].at;
      known = &points.appendOne({t, XYZ(at.u, at.v, 0), 0, true});
    }
    known->offset = offset;
  }
  return Err::None;
}

// Creases go from point to point: one that runs over a new one becomes two.
void SlabEditor::splitCreases(SlabShape& shape, int tag, Vec2 at) const {
  const auto placeOf = [&](int t) {
    for (const SlabShape::Point& p : shape.points)
      if (p.tag == t && !p.isCorner) return fromAbove(p.at);
    return points_[std::size_t(indexOf(t))].at;
  };
  const Arr<SlabShape::Crease> before = std::exchange(shape.creases, {});
  for (const SlabShape::Crease& c : before) {
    const bool isHere = c.from != tag && c.to != tag && indexOf(c.from) >= 0 && indexOf(c.to) >= 0 &&
                        offLine(at, placeOf(c.from), placeOf(c.to)) <= geo::kNear;
    if (!isHere) {
      shape.creases.appendOne(c);
      continue;
    }
    shape.creases.appendOne({c.tag, c.from, tag});
    shape.creases.appendOne({2 * nextNumber() + 1, tag, c.to});
  }
}

int SlabEditor::addPoint(Vec2 at) const {
  double least = geo::kShortCurve;  // closer to an edge, it lies on that
  Vec2 on = at;
  for (const geo::Border& b : geo::borderOf(plan_, points_)) {
    const Vec2 from = points_[std::size_t(b.from)].at, way = points_[std::size_t(b.to)].at - from;
    const double away = offLine(at, from, from + way);
    if (away < least) least = away, on = from + way * (dot(at - from, way) / dot(way, way));
  }
  const bool isInside = least < geo::kShortCurve ||
                        std::any_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) { return contains(r, at); });
  const bool isTaken = std::any_of(points_.begin(), points_.end(),
                                   [&](const geo::FoldPoint& p) { return length(p.at - on) < geo::kShortCurve; });
  if (!isInside || isTaken) return -1;
  const auto isAsFirst = [&](const geo::FoldPoint& p) { return p.offset == points_[0].offset; };
  const double offset = std::all_of(points_.begin(), points_.end(), isAsFirst)  // it is plane: as a rule, all are drawn
                            ? points_[0].offset                                 // before the first is lifted
                            : getMesh().at(on, [&](int i) { return points_[std::size_t(i)].offset; }).value_or(0);
  const int tag = 2 * nextNumber();
  const auto slab = slab_.document().edit(slab_);
  slab->shape.points.appendOne({tag, XYZ(on.u, on.v, 0), offset, false});
  splitCreases(slab->shape, tag, on);
  return tag;
}

bool SlabEditor::leavesSlab(Vec2 from, Vec2 to) const {
  std::vector<double> cuts{0, 1};  // where it meets the outline
  const Vec2 way = to - from;
  for (const geo::Border& b : geo::borderOf(plan_, points_)) {
    const Vec2 a = points_[std::size_t(b.from)].at, side = points_[std::size_t(b.to)].at - a;
    const double turn = cross(way, side);
    if (std::abs(turn) < geo::kParallel) continue;
    const double t = cross(a - from, side) / turn, s = cross(a - from, way) / turn;
    if (t > 0 && t < 1 && s >= -geo::kNear && s <= 1 + geo::kNear) cuts.push_back(t);
  }
  std::sort(cuts.begin(), cuts.end());
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    if ((cuts[i] - cuts[i - 1]) * length(way) <= 4 * geo::kNear) continue;
    const Vec2 middle = from + way * ((cuts[i] + cuts[i - 1]) / 2);
    const bool isOnEdge = std::any_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) {
      bool on = false;
      const auto look = [&](const geo::Ring& ring) {
        for (std::size_t k = 0; k < ring.size(); ++k)
          on |= offLine(middle, ring[k].at, ring[(k + 1) % ring.size()].at) <= geo::kNear;
      };
      look(r.outer);
      for (const geo::Ring& hole : r.holes) look(hole);
      return on;
    });
    if (isOnEdge || std::none_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) { return contains(r, middle); }))
      return true;
  }
  return false;
}

std::vector<int> SlabEditor::addCrease(int from, int to) const {
  const int a = indexOf(from), b = indexOf(to);
  if (a < 0 || b < 0 || a == b) return {};
  const Vec2 start = points_[std::size_t(a)].at, end = points_[std::size_t(b)].at, way = end - start;
  if (leavesSlab(start, end)) return {};
  std::vector<std::pair<double, int>> stops{{0, from}, {1, to}};  // points that it runs over, or where it meets others
  for (std::size_t i = 0; i < points_.size(); ++i)
    if (int(i) != a && int(i) != b && offLine(points_[i].at, start, end) <= geo::kNear)
      stops.emplace_back(dot(points_[i].at - start, way) / dot(way, way), points_[i].tag);
  const auto slab = slab_.document().edit(slab_);
  for (const std::array<int, 2>& l : lines_) {
    const geo::FoldPoint &one = points_[std::size_t(l[0])], &two = points_[std::size_t(l[1])];
    const Vec2 other = two.at - one.at;
    const double turn = cross(way, other);
    if (std::abs(turn) < geo::kParallel) continue;
    const double t = cross(one.at - start, other) / turn, s = cross(one.at - start, way) / turn;
    const double room = 4 * geo::kNear;
    if (std::min(t, 1 - t) * length(way) <= room || std::min(s, 1 - s) * length(other) <= room) continue;
    const Vec2 at = start + way * t;
    const int tag = 2 * nextNumber();
    slab->shape.points.appendOne({tag, XYZ(at.u, at.v, 0), one.offset + (two.offset - one.offset) * s, false});
    splitCreases(slab->shape, tag, at);
    stops.emplace_back(t, tag);
  }
  std::sort(stops.begin(), stops.end());
  std::vector<int> made;
  for (std::size_t i = 1; i < stops.size(); ++i) {
    const int first = stops[i - 1].second, second = stops[i].second;
    const auto isSame = [&](const SlabShape::Crease& c) {
      return (c.from == first && c.to == second) || (c.from == second && c.to == first);
    };
    Arr<SlabShape::Crease>& all = slab->shape.creases;
    if (std::any_of(all.begin(), all.end(), isSame)) continue;
    made.push_back(2 * nextNumber() + 1);
    all.appendOne({made.back(), first, second});
  }
  return made;
}

bool SlabEditor::canLieOn(Vec from, Vec to) const {
  const Vec2 a{from.x, from.y}, b{to.x, to.y};
  const auto isOn = [&](Vec2 p) {
    return std::any_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) { return contains(r, p); }) ||
           std::any_of(points_.begin(), points_.end(), [&](const auto& c) { return length(c.at - p) <= geo::kNear; });
  };
  return length(b - a) >= geo::kShortCurve && isOn(a) && isOn(b) && !leavesSlab(a, b);
}

Err SlabEditor::lieOn(Vec from, Vec to) const {
  const double underside = slab_.getHeight() + slab_.getTopAboveHeight() - slab_.getThickness();
  std::array<int, 2> ends{};
  for (const int end : {0, 1}) {
    const SlabEditor now(slab_);
    const Vec p = end ? to : from;
    const Vec2 at{p.x, p.y};
    const auto known = std::find_if(now.points_.begin(), now.points_.end(),
                                    [&](const geo::FoldPoint& c) { return length(c.at - at) < geo::kShortCurve; });
    const int tag = known == now.points_.end() ? now.addPoint(at) : known->tag;
    if (tag < 0 || SlabEditor(slab_).setOffset(tag, p.z - underside) != Err::None) return Err::Failed;
    ends[std::size_t(end)] = tag;
  }
  return SlabEditor(slab_).addCrease(ends[0], ends[1]).empty() ? Err::Failed : Err::None;
}

geo::SolidPtr SlabEditor::makeSolid(double low, double high) const {
  const double top = slab_.getHeight() + slab_.getTopAboveHeight() - slab_.getThickness() + high;
  return geo::folded(plan_, sides_, points_, lines_, top, high - low);
}

}  // namespace Vantrel::Engine
