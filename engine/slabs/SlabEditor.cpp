/*
 * Keeps a working picture of one slab, with its outline, points, creases and a mesh over them, and
 * answers questions and makes changes by tag. Each use begins at of(), where follow() compares the
 * slab's shape with the one last seen and takes in just the differences, or begins anew if the
 * outline or a known point has moved. The lists of points run in parallel and share one index,
 * which the grid of points uses too. Changes go to the slab's shape and not into this picture, so
 * of() must be called again before they show. Mesh and creases are made when first needed.
 */
#include "engine/slabs/SlabEditor.h"
#include <set>

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// How far a point lies off a line between two others; far beyond its ends.
static double offLine(Vec2 p, Vec2 from, Vec2 to) {
  // Divides by the length, so the two ends must differ. From (0, 0) to (4, 0), the point (1, 2)
  // lies 1 along and 8 / 4 = 2 off.
  const Vec2 way = to - from;
  const double length = geo::length(way), along = dot(p - from, way) / length;
  return along < 0 || along > length ? 1e300 : std::abs(cross(way, p - from)) / length;
}

// What lies between two points only is named by their numbers. Beyond 15 bits there is no name.
static int tagBetween(int a, int b) {
  // Tags of points are even, so their halves are enough, and the order of the two does not matter.
  // Tags 6 and 4 give 2 << 15 | 3 = 65539, and so the name -65540.
  const int low = std::min(a, b) / 2, high = std::max(a, b) / 2;
  // With both halves below 1 << 15 the name fits into 30 bits and cannot overflow. Zero stands for
  // no name, and findCrease refuses it.
  return high < 1 << 15 ? -1 - (low << 15 | high) : 0;
}

bool SlabEditor::isApplicable(const Slab& slab) { return slab.canBeFolded(); }

const SlabEditor& SlabEditor::of(const Slab& slab) {
  // An editor holds a reference to the slab that it reads. One that belongs to another slab object
  // is replaced here.
  if (!slab.editor_ || &slab.editor_->slab_ != &slab) slab.editor_.reset(new SlabEditor(slab));
  slab.editor_->follow();
  return *slab.editor_;
}

// --- what follows from the slab

template<class F> static void eachSide(const std::vector<geo::Region>& plan, F f) {
  eachRing(plan, [&](const geo::Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring)) f(from, to);
  });
}

// Corners have even numbers, other points have odd ones. A file may say any number.
static int twice(int number) { return int(2u * unsigned(number)); }

// Each corner is named by the side that starts there; in a mirror, that one ends there.
std::vector<SlabEditor::End> SlabEditor::endsOf(const SketchPlan& drawn, bool isMirrored) {
  std::vector<End> ends;
  eachRing(drawn.regions, [&](const geo::Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // In a mirror it takes the side before, which ends at this corner: in a ring of four, corner
      // 0 is named by side 3.
      const geo::Side& named = ring[isMirrored ? (i + ring.size() - 1) % ring.size() : i];
      const Vec at = drawn.plane.at(ring[i].at);
      // The mark for the first of a ring tells outlines apart whose corners agree but are divided
      // into rings in another way.
      ends.push_back({twice(drawn.curves[std::size_t(named.label)]->tag), {at.x, at.y}, i == 0});
    }
  });
  return ends;
}
// Of the corners that the slab remembers, how many lie where they would be then.
static int countKnown(const SlabShape& shape, const auto& ends) {
  int count = 0;
  for (const SlabShape::Point& p : shape.points)
    count += p.isCorner && std::ranges::any_of(ends, [&](const auto& end) {
               // Tag and place must both agree, since the two ways of naming give the same tags to
               // different corners.
               return end.tag == p.tag && length(end.at - p.place()) <= geo::kNear;
             });
  return count;
}
// Whether the outline, which always runs counterclockwise, follows the eldest of its curves. In a mirror it turns
// round.
static bool followsCurves(const SketchPlan& drawn) {
  if (drawn.regions.empty()) return true;
  const geo::Ring& ring = drawn.regions[0].outer;
  const auto tagOf = [&](const geo::Side& s) { return drawn.curves[std::size_t(s.label)]->tag; };
  // New numbers count upwards, so the eldest curve has the lowest tag.
  const auto eldest = std::ranges::min_element(ring, {}, tagOf);
  const geo::Vec2 to = ring[std::size_t(eldest - ring.begin() + 1) % ring.size()].at;
  const geo::Curve& drawnAs = *drawn.curves[std::size_t(eldest->label)]->curve;
  // A side may be just a part of its curve, so the directions are compared and not the ends. Above
  // zero, both run the same way.
  return dot(drawn.plane.at(to) - drawn.plane.at(eldest->at), drawnAs.to() - drawnAs.from()) > 0;
}

void SlabEditor::follow() {
  const SketchPlan drawn = Sketch::of(slab_).getPlan();
  // While the outline keeps its direction, the last answer about the mirror stands. At the first
  // look followsCurves_ is empty and differs from both values, so the corners are counted then
  // too.
  if (const bool follows = followsCurves(drawn); followsCurves_ != follows) {
    followsCurves_ = follows;
    // On a tie it is no mirror, as for a slab that remembers no corners: 0 against 0.
    isMirrored_ = countKnown(slab_.shape, endsOf(drawn, true)) > countKnown(slab_.shape, endsOf(drawn, false));
  }
  std::vector<End> outline = endsOf(drawn, isMirrored_);
  const SlabShape& now = slab_.shape;
  const bool isNew = outline != outline_ || !goesOn(now);
  if (isNew) {
    // This comes before beginAnew, which reads the corners from outline_.
    outline_ = std::move(outline);
    beginAnew(drawn);
  } else if (now.isAwake == shape_.isAwake && now.points == shape_.points && now.creases == shape_.creases) return;
  // After beginAnew the old shape is empty, so everything in the slab's shape counts as different
  // and is taken in.
  const SlabShape before = std::exchange(shape_, now);
  // Points go first, because takeCrease looks up the ends of a crease by their tags.
  shape_.points.eachUnlike(before.points, [&](int number) { takePoint(number); });
  shape_.creases.eachUnlike(before.creases, [&](int number) { takeCrease(number); });
  // Creases and mesh depend on what has just changed. The plain triangulation stays: it knows
  // places in plan only, and add() lets it grow.
  creases_.reset();
  mesh_.reset();
}

void SlabEditor::beginAnew(const SketchPlan& drawn) {
  shape_ = {};
  sides_.clear(), points_.clear(), kinds_.clear(), stored_.clear(), numbers_.clear(), offsets_.clear();
  lines_.clear();
  grid_ = lineGrid_ = {};
  plain_.reset();
  // The label of a side is an index into the curves, so sides_ must keep their order.
  for (const CurveElem* c : drawn.curves) sides_.push_back({{}, c->tag, 0, geo::Role::side});
  plan_ = drawn.regions;
  const End* end = outline_.data();
  // Visits the corners in the same order as endsOf, so the next entry of outline_ is the one for
  // this side. Its place in the model replaces the one in the plane of the sketch.
  eachRing(plan_, [&](geo::Ring& ring) {
    for (geo::Side& s : ring) {
      s.at = end->at;
      // Every corner gets an index before any other point, lifted or not. takePoint fills in its
      // number in the shape later.
      add({end->tag, end->at, 0}, Corner, -1);
      ++end;
    }
  });
}

bool SlabEditor::goesOn(const SlabShape& now) const {
  // Points may be added at the end or get another offset, but not vanish, move or change their
  // tag. Creases may change in place, as takeCrease replaces the old line, but they may not become
  // fewer.
  bool all = now.points.size() >= shape_.points.size() && now.creases.size() >= shape_.creases.size();
  now.points.eachUnlike(shape_.points,
                        [&](int i) { all &= i >= shape_.points.size() || now.points[i].standsLike(shape_.points[i]); });
  return all;
}

void SlabEditor::add(const geo::FoldPoint& point, Kind kind, int stored) {
  // The index is the size before push_back, so this and the grid come first. If a tag comes twice,
  // insert keeps the first point under it.
  numbers_.insert({point.tag, int(points_.size())});
  grid_.insert(int(points_.size()), {point.at, point.at});
  ++offsets_[point.offset];
  // A triangulation that is already there gets the point at once, so that its numbers stay those
  // of points_.
  if (plain_) plain_->add(point.at);
  points_.push_back(point);
  kinds_.push_back(kind);
  stored_.push_back(stored);
}

// Where the outline was drawn anew, a point may lie beside it, or on a corner: it rests until that comes back.
void SlabEditor::takePoint(int number) {
  const SlabShape::Point& p = shape_.points[number];
  // A known tag is a corner of the outline or a point taken before. Offset and number are taken
  // over, while the place stays as it is here, even if a corner was stored elsewhere.
  if (const int known = indexOf(p.tag); known >= 0) {
    double& offset = points_[std::size_t(known)].offset;
    // An offset that no point has any more must go, since offsetAt takes a single entry to mean
    // that the slab is plane.
    if (--offsets_[offset] == 0) offsets_.erase(offset);
    ++offsets_[offset = p.offset];
    stored_[std::size_t(known)] = number;
    return;
  }
  const Vec2 at = p.place();
  const bool isEdge = !p.isCorner && isOnEdge(at);
  const int taken = findNear(at, geo::kNear);
  // A corner that gets here has a tag that the outline does not know. What is left out gets no
  // index, so creases that end there rest too.
  if (p.isCorner || (!isEdge && !isInside(at)) || (taken >= 0 && kinds_[std::size_t(taken)] == Corner)) return;
  add({p.tag, at, p.offset}, isEdge ? Edge : Interior, number);
}

static geo::Box2 boxAround(Vec2 a, Vec2 b) {
  return {{std::min(a.u, b.u), std::min(a.v, b.v)}, {std::max(a.u, b.u), std::max(a.v, b.v)}};
}

void SlabEditor::takeCrease(int number) {
  const auto box = [&](const std::array<int, 2>& line) {
    return boxAround(points_[std::size_t(line[0])].at, points_[std::size_t(line[1])].at);
  };
  const SlabShape::Crease& c = shape_.creases[number];
  // Entry i of lines_ belongs to crease i of the shape, so a new crease must come right behind the
  // last one.
  if (std::size_t(number) == lines_.size()) lines_.push_back({-1, -1});
  std::array<int, 2>& line = lines_[std::size_t(number)];
  // The old line leaves the grid by the same box that it came in with. That can be worked out
  // again because known points do not move until beginAnew clears everything.
  if (line[0] >= 0) lineGrid_.erase(number, box(line));
  line = {indexOf(c.from), indexOf(c.to)};
  // If one end is unknown the whole crease rests, but it keeps its entry, so that the numbers of
  // those behind it still hold.
  if (line[0] < 0 || line[1] < 0) line = {-1, -1};
  else lineGrid_.insert(number, box(line));
}

// --- where its points are

int SlabEditor::indexOf(int tag) const {
  const auto known = numbers_.find(tag);
  return known == numbers_.end() ? -1 : known->second;
}
int SlabEditor::findNear(Vec2 at, double tolerance) const {
  int found = -1;  // the first: corners come before all others
  grid_.eachNear(geo::Box2{at, at}.grown(tolerance), [&](int i) {
    if (length(points_[std::size_t(i)].at - at) <= tolerance && (found < 0 || i < found)) found = i;
  });
  return found;
}
bool SlabEditor::isOnEdge(Vec2 at) const {
  bool is = false;
  eachSide(plan_, [&](Vec2 from, Vec2 to) { is |= offLine(at, from, to) <= geo::kNear; });
  return is;
}
bool SlabEditor::isInside(Vec2 at) const {
  return std::any_of(plan_.begin(), plan_.end(), [&](const geo::Region& r) { return contains(r, at); });
}

std::vector<int> SlabEditor::creasesNear(Vec2 from, Vec2 to) const {
  std::vector<int> all;
  // The grid goes by boxes, so these are candidates and the callers measure for themselves.
  // Resting creases are not in it, so both ends of each one found are valid indices.
  lineGrid_.eachNear(boxAround(from, to).grown(geo::kNear), [&](int number) { all.push_back(number); });
  // Sorted, so that new tags given out along the way follow the order of the creases and not that
  // of the grid.
  std::sort(all.begin(), all.end());
  return all;
}

std::vector<std::array<int, 2>> SlabEditor::getLines() const {
  std::vector<std::array<int, 2>> lines;
  // Resting creases are dropped, so a position in this list is not a number in the shape.
  std::ranges::copy_if(lines_, std::back_inserter(lines), [](const auto& line) { return line[0] >= 0; });
  return lines;
}

const geo::FoldMesh& SlabEditor::getMesh() const {
  if (!mesh_) {
    std::vector<std::array<int, 2>> lines = getLines();
    // The outline goes in as lines beside the creases. A point on an edge divides its side, so
    // each piece runs from point to point.
    for (const geo::Border& b : geo::borderOf(plan_, points_)) lines.push_back({b.from, b.to});
    mesh_ = geo::meshOf(points_, std::move(lines));
  }
  return *mesh_;
}

// Whether a line runs through the triangle between these points, and not only along its sides.
static bool runsThrough(Vec2 from, Vec2 to, const std::array<Vec2, 3>& corners) {
  const auto sideOf = [](Vec2 p, Vec2 a, Vec2 b) {
    const double away = cross(b - a, p - a) / length(b - a);
    return std::abs(away) <= geo::kNear ? 0 : away > 0 ? 1 : -1;
  };
  // A side is crossed if its ends lie clearly on either side of the line, and the line's ends are
  // not both on one side of it. With corners (0, 0), (4, 0) and (0, 4), a line from (1, -1) to (1,
  // 5) runs through; one along the bottom has two corners at 0 and does not.
  for (const auto& [a, b] : sidesOf(corners))
    if (sideOf(a, from, to) * sideOf(b, from, to) < 0 && sideOf(from, a, b) * sideOf(to, a, b) <= 0) return true;
  return false;
}

// Nothing: only the whole mesh tells.
std::optional<std::array<int, 3>> SlabEditor::cornersAround(Vec2 at) const {
  if (!plain_) {
    std::vector<Vec2> spots;
    // In the order of points_, so that the numbers in a triangle found are indices there.
    for (const geo::FoldPoint& p : points_) spots.push_back(p.at);
    plain_ = std::make_unique<geo::GrowingTriangulation>(spots);
  }
  const std::optional<std::array<int, 3>> found = plain_->around(at);
  if (!found) return {};
  std::array<Vec2, 3> corners;
  for (std::size_t i = 0; i < 3; ++i) corners[i] = points_[std::size_t((*found)[i])].at;
  bool isCut = false;
  // The plain triangulation knows no lines. Where a side or crease runs through the triangle, the
  // mesh is divided in another way and could give another offset.
  eachSide(plan_, [&](Vec2 from, Vec2 to) { isCut |= runsThrough(from, to, corners); });
  // A crease goes from point to point and cannot end within the triangle, so one that runs through
  // it is found near one of its sides.
  for (const auto& [a, b] : sidesOf(corners))
    for (const int crease : creasesNear(a, b)) {
      const auto [from, to] = lines_[std::size_t(crease)];
      isCut |= runsThrough(points_[std::size_t(from)].at, points_[std::size_t(to)].at, corners);
    }
  return isCut ? std::nullopt : found;
}

double SlabEditor::offsetAt(Vec2 at) const {
  if (offsets_.size() == 1) return points_[0].offset;  // it is plane
  const auto offsetOf = [&](int i) { return points_[std::size_t(i)].offset; };
  // A mesh that is there is used. Without one, a single triangle is tried first, which spares
  // making the whole mesh for each point added.
  if (const auto corners = mesh_ ? std::nullopt : cornersAround(at)) {
    std::array<Vec2, 3> spots;
    for (std::size_t i = 0; i < 3; ++i) spots[i] = points_[std::size_t((*corners)[i])].at;
    return geo::Triangulation(spots)
        .at(at, [&](int i) { return offsetOf((*corners)[std::size_t(i)]); })
        .value_or(offsetOf((*corners)[0]));
  }
  // The mesh has its own numbers for its corners, and order leads back to those in points_. Where
  // the mesh has no answer, the offset is 0.
  const auto& [order, mesh] = getMesh();
  return mesh.at(at, [&, &order = order](int i) { return offsetOf(order[std::size_t(i)]); }).value_or(0);
}

// --- its creases

const std::vector<SlabEditor::Crease>& SlabEditor::getCreases() const {
  if (!creases_) creases_ = findCreases();
  return *creases_;
}

// Along the outline, those that were drawn, and those that follow from the points.
std::vector<SlabEditor::Crease> SlabEditor::findCreases() const {
  std::vector<Crease> all, drawn;
  for (int i = 0; i < shape_.creases.size(); ++i)
    if (const SlabShape::Crease& c = shape_.creases[i]; lines_[std::size_t(i)][0] >= 0)
      drawn.push_back({c.tag, Drawn, {c.from, c.to}});
  if (!shape_.isAwake) return drawn;
  std::map<int, int> pieces;  // of each side
  const std::vector<geo::Border> border = geo::borderOf(plan_, points_);
  for (const geo::Border& b : border) ++pieces[b.side];
  std::set<std::pair<int, int>> known;
  for (const auto& [a, b] : getLines()) known.insert(std::minmax(a, b));
  for (const geo::Border& b : border) {
    const int from = points_[std::size_t(b.from)].tag, to = points_[std::size_t(b.to)].tag;
    // A side in one piece is named by its curve: 3 gives 2 * 3 + 1 = 7. If points divide it, that
    // name would fit several pieces, so each is named by its ends.
    all.push_back({pieces[b.side] == 1 ? twice(sides_[std::size_t(b.side)].curve) + 1 : tagBetween(from, to),
                   Boundary,
                   {from, to}});
    known.insert(std::minmax(b.from, b.to));
  }
  all.insert(all.end(), drawn.begin(), drawn.end());
  const auto lift = [&](int i) {
    const geo::FoldPoint& p = points_[std::size_t(i)];
    return Vec{p.at.u, p.at.v, p.offset};
  };
  std::vector<geo::Triangulation::Triangle> triangles = getMesh().triangulation.triangles;
  // Works on a copy whose corners become indices into points_. The neighbours in beside remain
  // numbers of triangles.
  for (geo::Triangulation::Triangle& t : triangles)
    for (int& corner : t.corners) corner = getMesh().order[std::size_t(corner)];
  for (std::size_t t = 0; t < triangles.size(); ++t)
    for (std::size_t k = 0; k < 3; ++k) {
      const auto& [corners, beside] = triangles[t];
      // Side k lies opposite corner k: for k = 0 it runs between corners 1 and 2.
      const int a = corners[(k + 1) % 3], b = corners[(k + 2) % 3], other = beside[k];
      if (other < int(t)) continue;  // each once, and none at the rim
      if (known.contains(std::minmax(a, b))) continue;
      // A fold whose middle lies in a hole or beside the outline has no slab to fold.
      if (!isInside((points_[std::size_t(a)].at + points_[std::size_t(b)].at) * 0.5)) continue;
      const auto& far = triangles[std::size_t(other)].corners;
      const int tip = *std::find_if(far.begin(), far.end(), [&](int c) { return c != a && c != b; });
      const Vec from = lift(corners[k]), normal = cross(lift(a) - from, lift(b) - from);
      // Measures how far the neighbour's third corner lies off the plane of this triangle. Beside
      // a level triangle, a tip 50 higher gives 50 and so a crease; a tip at the same offset gives
      // 0 and none.
      if (std::abs(dot(lift(tip) - from, unit(normal))) <= geo::kNear) continue;  // they lie in one plane
      const int one = points_[std::size_t(a)].tag, two = points_[std::size_t(b)].tag;
      all.push_back({tagBetween(one, two), Auto, {one, two}});
    }
  return all;
}

// --- reading

const SlabEditor::Crease* SlabEditor::findCrease(int tag) const {
  const std::vector<Crease>& all = getCreases();
  const auto found = std::find_if(all.begin(), all.end(), [&](const Crease& c) { return c.tag == tag; });
  // The pointer leads into creases_, so it holds only until follow() takes in a change.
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

// The slab remembers where its corners are, at least one of them: so it knows itself in a mirror.
void SlabEditor::noteCorners() const {
  std::vector<std::pair<int, SlabShape::Point>> changed;  // their numbers in the shape
  bool knowsAny = false;
  for (std::size_t i = 0; i < points_.size(); ++i) {
    if (kinds_[i] != Corner || stored_[i] < 0) continue;
    knowsAny = true;
    SlabShape::Point now = shape_.points[stored_[i]];
    // A corner that has hardly moved is left alone, so that renewing the slab does not edit it
    // without need.
    if (length(now.place() - points_[i].at) <= geo::kNear) continue;
    now.at = XYZ(points_[i].at.u, points_[i].at.v, 0);
    changed.emplace_back(stored_[i], now);
  }
  if ((knowsAny || points_.empty()) && changed.empty()) return;
  const auto slab = slab_.document().edit(slab_);
  // None is remembered, so the first point is stored with offset 0. It is a corner, as these come
  // first, and the return above has ruled out an empty list.
  if (!knowsAny) slab->shape.points.appendOne({points_[0].tag, XYZ(points_[0].at.u, points_[0].at.v, 0), 0, true});
  for (const auto& [number, now] : changed) slab->shape.points.set(number, now);
}

int SlabEditor::nextNumber() const {
  const auto sketch = slab_.document().edit(Sketch::of(slab_));
  // Counts in unsigned, so that the highest number wraps round instead of overflowing.
  return sketch->lastTag = int(unsigned(sketch->lastTag) + 1);
}

// The layer that fills what lies between the points and the layers below it, which stay level. None: all are folded.
struct VariableLayer {
  // The foot is measured from the slab's underside, as the heights in makeSolid are.
  double foot, thickness;
};
static std::optional<VariableLayer> variableLayerOf(const Slab& slab) {
  const auto* type = slab.document().find<HostObjAttr>(slab.typeId);
  const int variable = type ? type->core.variableLayer : -1;
  if (variable < 0 || variable >= type->layers.size()) return {};
  double foot = 0;
  // Adds up the layers behind the variable one: with widths 50, 200 and 30 and the second
  // variable, the foot is 30 and the thickness 200.
  for (int i = variable + 1; i < type->layers.size(); ++i) foot += type->layers[i].width;
  return VariableLayer{foot, type->layers[variable].width};
}

Err SlabEditor::setOffset(int tag, double offset) const {
  const std::optional<VariableLayer> variable = variableLayerOf(slab_);
  // The variable layer takes up the whole offset and must keep some thickness: at 200 thick, an
  // offset of -200 would leave 0 and is refused.
  if (!isWithin(Limit::Offset, offset) || (variable && offset + variable->thickness < geo::kShortCurve))
    return Err::Failed;
  std::vector<int> lifted{tag};
  // A tag is sought among the points first. An unknown one stays in the list and fails below.
  if (const Crease* c = indexOf(tag) < 0 ? findCrease(tag) : nullptr) lifted = {c->ends[0], c->ends[1]};
  const auto slab = slab_.document().edit(slab_);
  for (const int t : lifted) {
    const int i = indexOf(t);
    if (i < 0) return Err::Failed;
    const Vec2 at = points_[std::size_t(i)].at;
    const int stored = stored_[std::size_t(i)];
    // Without a number in the shape it must be a corner, since other points come from there. It is
    // stored now that it has an offset.
    if (stored < 0) slab->shape.points.appendOne({t, XYZ(at.u, at.v, 0), offset, true});
    else {
      SlabShape::Point now = slab->shape.points[stored];
      now.offset = offset;
      slab->shape.points.set(stored, now);
    }
  }
  return Err::None;
}

// Creases go from point to point: one that runs over a new one becomes two.
void SlabEditor::splitCreases(SlabShape& shape, int tag, Vec2 at) const {
  for (const int i : creasesNear(at, at)) {
    const SlabShape::Crease c = shape.creases[i];
    const int from = indexOf(c.from), to = indexOf(c.to);
    // The grid gave candidates only. Those that do not run over the spot, or have an end that this
    // editor does not know, stay whole.
    if (from < 0 || to < 0 || offLine(at, points_[std::size_t(from)].at, points_[std::size_t(to)].at) > geo::kNear)
      continue;
    // The first piece keeps the tag. Crease 9 from 4 to 6, split at 12, becomes 9 from 4 to 12
    // and, if the next number is 7, 15 from 12 to 6.
    shape.creases.set(i, {c.tag, c.from, tag});
    shape.creases.appendOne({twice(nextNumber()) + 1, tag, c.to});
  }
}

int SlabEditor::addPoint(Vec2 at) const {
  double least = geo::kShortCurve;  // closer to an edge, it lies on that
  Vec2 on = at;
  eachSide(plan_, [&](Vec2 from, Vec2 to) {
    const double away = offLine(at, from, to);
    // The nearest side wins, and the point is moved square onto it.
    if (away < least) least = away, on = from + (to - from) * (dot(at - from, to - from) / dot(to - from, to - from));
  });
  // If least is unchanged, no side is close and the spot must lie inside. Another point within
  // kShortCurve rules it out in either case.
  if ((least == geo::kShortCurve && !isInside(at)) || findNear(on, geo::kShortCurve) >= 0) return -1;
  // The new point takes the height that the slab has there, so that adding it lifts nothing.
  const double offset = offsetAt(on);
  const int tag = twice(nextNumber());
  const auto slab = slab_.document().edit(slab_);
  slab->shape.points.appendOne({tag, XYZ(on.u, on.v, 0), offset, false});
  splitCreases(slab->shape, tag, on);
  return tag;
}

bool SlabEditor::leavesSlab(Vec2 from, Vec2 to) const {
  std::vector<double> cuts{0, 1};  // where it meets the outline
  const Vec2 way = to - from;
  eachSide(plan_, [&](Vec2 a, Vec2 b) {
    const Vec2 side = b - a;
    const double turn = cross(way, side);
    // A parallel side gives no cut. If the line runs along it, the test of the middles below finds
    // that.
    if (std::abs(turn) < geo::kParallel) return;
    // Here t is the part of the way along the line and s the part along the side, both from 0 to
    // 1.
    const double t = cross(a - from, side) / turn, s = cross(a - from, way) / turn;
    if (t > 0 && t < 1 && s >= -geo::kNear && s <= 1 + geo::kNear) cuts.push_back(t);
  });
  std::sort(cuts.begin(), cuts.end());
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    if ((cuts[i] - cuts[i - 1]) * length(way) <= 4 * geo::kNear) continue;
    const Vec2 middle = from + way * ((cuts[i] + cuts[i - 1]) / 2);
    // Between two cuts the line stays on one side of the outline, so the middle speaks for the
    // whole piece. Cuts at 0.4 and 0.6 across a notch give the middle 0.5, which lies outside.
    // Running along an edge counts as leaving too.
    if (isOnEdge(middle) || !isInside(middle)) return true;
  }
  return false;
}

std::vector<int> SlabEditor::addCrease(int from, int to) const {
  const int a = indexOf(from), b = indexOf(to);
  if (a < 0 || b < 0 || a == b) return {};
  const Vec2 start = points_[std::size_t(a)].at, end = points_[std::size_t(b)].at, way = end - start;
  if (leavesSlab(start, end)) return {};
  std::vector<std::pair<double, int>> stops{{0, from}, {1, to}};  // points that it runs over, or where it meets others
  grid_.eachNear(boxAround(start, end).grown(geo::kNear), [&](int i) {
    const geo::FoldPoint& p = points_[std::size_t(i)];
    if (i != a && i != b && offLine(p.at, start, end) <= geo::kNear)
      stops.emplace_back(dot(p.at - start, way) / dot(way, way), p.tag);
  });
  const auto slab = slab_.document().edit(slab_);
  // Collected before anything is split. The loop changes the shape but not lines_, so these
  // numbers and their ends hold throughout.
  const std::vector<int> near = creasesNear(start, end);
  for (const int crease : near) {
    const std::array<int, 2>& line = lines_[std::size_t(crease)];
    const geo::FoldPoint &one = points_[std::size_t(line[0])], &two = points_[std::size_t(line[1])];
    const Vec2 other = two.at - one.at;
    const double turn = cross(way, other);
    if (std::abs(turn) < geo::kParallel) continue;
    const double t = cross(one.at - start, other) / turn, s = cross(one.at - start, way) / turn;
    const double room = 4 * geo::kNear;
    // Also drops crossings beyond either line, where the smaller part is below zero. Close to an
    // end no new point is needed, as one is there already.
    if (std::min(t, 1 - t) * length(way) <= room || std::min(s, 1 - s) * length(other) <= room) continue;
    const Vec2 at = start + way * t;
    const int tag = twice(nextNumber());
    // The new point lies on the crease that is crossed: between offsets 0 and 100, at s = 0.25, it
    // gets 25.
    slab->shape.points.appendOne({tag, XYZ(at.u, at.v, 0), one.offset + (two.offset - one.offset) * s, false});
    splitCreases(slab->shape, tag, at);
    stops.emplace_back(t, tag);
  }
  // By their part of the way, so that neighbours in the list are the ends of one piece.
  std::sort(stops.begin(), stops.end());
  std::vector<int> made;
  for (std::size_t i = 1; i < stops.size(); ++i) {
    const int first = stops[i - 1].second, second = stops[i].second;
    PagedList<SlabShape::Crease>& all = slab->shape.creases;
    const auto isSame = [&](int i) {
      const SlabShape::Crease& c = all[i];
      return (c.from == first && c.to == second) || (c.from == second && c.to == first);
    };
    // Looks at the old creases nearby, some of them shortened by now, and then at those appended
    // since the last follow(), which begin at lines_.size(). A piece that is there in either
    // direction is not made again.
    bool isThere = std::any_of(near.begin(), near.end(), isSame);
    for (int i = int(lines_.size()); i < all.size(); ++i) isThere |= isSame(i);
    if (isThere) continue;
    made.push_back(2 * nextNumber() + 1);
    all.appendOne({made.back(), first, second});
  }
  return made;
}

bool SlabEditor::runsAlongSide(Vec2 from, Vec2 to) const {
  bool is = false;
  eachSide(plan_, [&](Vec2 a, Vec2 b) { is |= std::max(offLine(from, a, b), offLine(to, a, b)) <= geo::kNear; });
  return is;
}

bool SlabEditor::canLieOn(Vec from, Vec to) const {
  const Vec2 a{from.x, from.y}, b{to.x, to.y};
  const auto isOn = [&](Vec2 p) { return isInside(p) || isOnEdge(p) || findNear(p, geo::kNear) >= 0; };
  // Along a side leavesSlab would say yes, so that case is allowed first.
  return length(b - a) >= geo::kShortCurve && isOn(a) && isOn(b) && (runsAlongSide(a, b) || !leavesSlab(a, b));
}

Err SlabEditor::lieOn(Vec from, Vec to) const {
  // The underside as it is with all offsets at zero. With it at 3.0, an end of the line at 3.5
  // needs the offset 0.5.
  const double underside = slab_.getHeight() + slab_.getTopAboveHeight() - slab_.getThickness();
  std::array<int, 2> ends{};
  for (const int end : {0, 1}) {
    // The round before may have added and lifted a point, so the editor is asked for again.
    const SlabEditor& now = of(slab_);
    const Vec p = end ? to : from;
    const Vec2 at{p.x, p.y};
    // Uses the same distance at which addPoint refuses a spot because of another point, so that
    // point is taken instead.
    const int known = now.findNear(at, geo::kShortCurve);
    const int tag = known < 0 ? now.addPoint(at) : now.points_[std::size_t(known)].tag;
    if (tag < 0 || of(slab_).setOffset(tag, p.z - underside) != Err::None) return Err::Failed;
    ends[std::size_t(end)] = tag;
  }
  if (runsAlongSide({from.x, from.y}, {to.x, to.y})) return Err::None;  // there it folds by itself
  return of(slab_).addCrease(ends[0], ends[1]).empty() ? Err::Failed : Err::None;
}

geo::SolidPtr SlabEditor::makeSolid(double low, double high) const {
  // Both heights count from the underside of the slab, so this is where high lies before any
  // folding.
  const double top = slab_.getHeight() + slab_.getTopAboveHeight() - slab_.getThickness() + high;
  const std::optional<VariableLayer> variable = variableLayerOf(slab_);
  // Without a variable layer nothing stays level. With its foot at 30, the part from 0 to 30 is
  // level on both sides, while the one from 30 to 230 has a level underside and a folded top.
  const auto staysLevel = [&](double height) { return variable && height <= variable->foot + geo::kEqual; };
  std::vector<geo::FoldPoint> points = points_;
  if (staysLevel(high))
    for (geo::FoldPoint& p : points) p.offset = 0;
  return geo::folded(plan_, sides_, points, getLines(), top, high - low,
                     staysLevel(low) ? geo::Underside::Level : geo::Underside::Folded);
}

}  // namespace Vantrel::Engine
