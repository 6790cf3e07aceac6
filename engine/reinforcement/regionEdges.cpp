// How bars over areas and along paths keep to the edges of their slab: what was drawn up to one reaches it again when
// that goes elsewhere, as single bars keep to their covers.
#include "engine/elements/Joint.h"
#include "engine/reinforcement/Region.h"
#include "engine/sketches/moveSides.h"
#include "engine/sketches/Sketch.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec;

// Signed: positive on the side to which the face looks.
static double awayFrom(const HostFace& f, Vec at) { return dot(at - f.plane.at, f.plane.out); }
static bool isAt(const HostFace& f, const Curve& side) {
  // Absolute values, so that ends on either side of the face do not cancel out. The face counts as
  // endless here; its corners are not asked.
  return std::abs(awayFrom(f, side.from())) + std::abs(awayFrom(f, side.to())) < geo::kNear;
}
static Vec middleOf(const Curve& c) { return (c.from() + c.to()) * 0.5; }
// All that cut the plane: where walls meet in a corner, these are mitred.
static std::vector<HostFace> edgesOf(const std::vector<HostFace>& faces, const Frame& plane) {
  std::vector<HostFace> edges;
  for (const HostFace& f : faces)
    if (f.isOwn && !f.isRound && length(cross(f.plane.out, plane.z())) > 0.1) edges.push_back(f);
  return edges;
}
static const HostFace* findEdge(const std::vector<HostFace>& edges, const geo::Reference& name) {
  // The result points into the given list, which must stay alive and unchanged as long as it is
  // used.
  const auto found = std::ranges::find_if(edges, [&](const HostFace& f) { return f.isCalled(name); });
  return found == edges.end() ? nullptr : &*found;
}
static geo::Reference edgeAlong(const std::vector<HostFace>& edges, const Curve& side) {
  geo::Reference name;
  // If several faces fit, the last one names the side; if none, the name stays empty.
  for (const HostFace& f : edges)
    if (isAt(f, side)) name = f.name;
  return name;
}
static Curve lineAlong(const HostFace& edge, const Frame& plane, Vec beside) {
  const Vec out = edge.plane.out - plane.z() * dot(edge.plane.out, plane.z());  // within the plane
  // On a slanted face a step within the plane gains less than its length. With a normal of (0.8,
  // 0, 0.6) over a level plane, out is (0.8, 0, 0); a distance of 0.32 divided by 0.64 gives half
  // of out, a step of 0.4, and 0.4 * 0.8 is 0.32 again.
  const Vec at = beside - out * (awayFrom(edge, beside) / dot(out, out));
  return Curve::line(at, at + unit(cross(plane.z(), out)));
}
// What was drawn up to an end of the host's line goes with that. None: it ends elsewhere, or the line has not changed.
static std::optional<Curve> lineAtEnd(std::span<const StretchedEnd> ends, const Frame& plane, Vec from, Vec to) {
  for (const StretchedEnd& end : ends)
    if (const Vec way = unit(end.by); std::abs(dot(from - end.at, way)) + std::abs(dot(to - end.at, way)) < geo::kNear)
      return Curve::line(from + end.by, from + end.by + unit(cross(plane.z(), way)));
  return {};
}

// --- areas

FieldSet ReinforcementCurve::getFollowing() const {
  return getRuntimeClass().curve()->bit | getRuntimeClass().bitOf(&ReinforcementCurve::edge);
}
void ReinforcementCurve::followNeighbours() const {
  // Marks the present place of each side as settled, so that followEdges takes it to its edge
  // again instead of treating it as moved by hand.
  for (const CurveElem* c : document().at<Sketch>(sketchId).getCurves())
    if (const auto* side = cast<ReinforcementCurve>(c))
      document().edit(*side)->settledAt = geo::toXYZ(middleOf(*side->curve));  // nobody has moved it from its edge
}

// Works in two rounds: first the sides that have left their edges are brought back to them, then
// each side notes the edge at which it now lies. The notes must come last, as they are read from
// the moved curves.
void AreaReinforcement::followEdges(const std::vector<HostFace>& faces, std::span<const StretchedEnd> ends) const {
  const Sketch& sketch = Sketch::of(*this);
  const std::optional<Frame> plane = getPlane();
  if (!plane) return;
  const std::vector<HostFace> edges = edgesOf(faces, *plane);
  const auto eachSide = [&](auto&& f) {
    for (const CurveElem* c : sketch.getCurves())
      if (const auto* side = cast<ReinforcementCurve>(c); side && c->curve->kind() == Curve::Kind::line) f(*side);
  };
  // Gathered first and moved together, so that each side is judged by the sketch as it was, not by
  // one half moved.
  std::map<int, Curve> lines;
  eachSide([&](const ReinforcementCurve& side) {
    const Vec middle = middleOf(*side.curve);
    // A side that is no longer where it settled was moved on purpose and is not pulled back to its
    // edge.
    const HostFace* edge = near(middle, geo::toVec(side.settledAt)) ? findEdge(edges, side.edge) : nullptr;
    if (edge && isAt(*edge, *side.curve)) return;
    const std::optional<Curve> line = edge ? lineAlong(*edge, *plane, middle)
                                           : lineAtEnd(ends, *plane, side.curve->from(), side.curve->to());
    if (line) lines.insert_or_assign(side.tag, *line);
  });
  if (!lines.empty()) moveSides(sketch, lines);
  eachSide([&](const ReinforcementCurve& side) {
    const geo::Reference edge = edgeAlong(edges, *side.curve);
    const Vec middle = middleOf(*side.curve);
    // Unchanged sides are not opened for editing.
    if (edge == side.edge && near(middle, geo::toVec(side.settledAt))) return;
    const Edit<ReinforcementCurve> own = document().edit(side);
    own->edge = edge, own->settledAt = geo::toXYZ(middle);
  });
}

// --- paths

static Arr<XYZ> cornersOf(const std::vector<Curve>& path) {
  Arr<XYZ> corners{geo::toXYZ(path[0].from())};
  for (const Curve& c : path) corners.appendOne(geo::toXYZ(c.to()));
  return corners;
}
static bool areNear(const Arr<XYZ>& a, const Arr<XYZ>& b) {
  // Lists of different lengths are unlike as well, so a path that has never settled counts as
  // moved.
  return std::ranges::equal(a, b, [](const XYZ& p, const XYZ& q) { return near(geo::toVec(p), geo::toVec(q)); });
}

// At which a path ends that runs across it.
static geo::Reference edgeAcross(const std::vector<HostFace>& edges, const Frame& plane, Vec end, Vec way) {
  for (const HostFace& f : edges) {
    // The end must touch the face, and the path must run through it rather than alongside.
    if (std::abs(awayFrom(f, end)) > geo::kNear || std::abs(dot(f.plane.out, way)) < 0.1) continue;
    const Vec along = cross(plane.z(), f.plane.out);
    // The stretch the face covers along the edge; the end has to lie within it, since the plane of
    // a face goes on past its corners.
    const auto [low, high] = std::ranges::minmax(f.corners, {}, [&](Vec c) { return dot(c, along); });
    if (dot(end - low, along) > -geo::kNear && dot(end - high, along) < geo::kNear) return f.name;
  }
  return {};
}

static Arr<geo::Reference> edgesAround(const std::vector<HostFace>& edges, const Frame& plane,
                                       const std::vector<Curve>& path) {
  const auto wayOf = [](const Curve& c) { return unit(c.to() - c.from()); };
  // Two names more than there are lines: first the edge across the start, then one along each
  // line, last the edge across the end. A path of two lines has four.
  Arr<geo::Reference> all{edgeAcross(edges, plane, path.front().from(), wayOf(path.front()))};
  for (const Curve& c : path) all.appendOne(edgeAlong(edges, c));
  all.appendOne(edgeAcross(edges, plane, path.back().to(), wayOf(path.back())));
  return all;
}

// The lines of a path, from its start on. Some may have been drawn the other way.
namespace {
struct PathSide {
  const CurveElem* drawn;
  bool isBack;
  const PathCurve* at() const { return cast<PathCurve>(drawn); }
  geo::Reference getEdge(int number) const {
    // A curve names its edges as start, along and end. For one drawn backwards 2 - number swaps
    // the ends and leaves the middle.
    return at() ? at()->getEdge(isBack ? 2 - number : number) : geo::Reference();
  }
};
}  // namespace
// Keeps the order of the row, so one index serves for sides, curves and names.
static std::vector<PathSide> sidesOf(const Sketch& sketch, const geo::CurveLoop& row) {
  std::vector<PathSide> sides;
  for (std::size_t i = 0; i < row.curves.size(); ++i) {
    const CurveElem* drawn = sketch.findCurve(row.origins[i].curve);
    const Vec way = row.curves[i].to() - row.curves[i].from();
    sides.push_back({drawn, dot(drawn->curve->to() - drawn->curve->from(), way) < 0});
  }
  return sides;
}

// The path between its edges as they lie now. As it was: there is no room.
static std::vector<Curve> drawnTo(const std::vector<HostFace>& edges, const Arr<geo::Reference>& names,
                                  std::span<const StretchedEnd> ends, const Frame& plane,
                                  const std::vector<Curve>& path) {
  const auto lineAt = [&](int number, Vec from, Vec to) {  // none: it ends anywhere
    const HostFace* edge = findEdge(edges, names[number]);
    return edge ? std::optional(lineAlong(*edge, plane, (from + to) * 0.5)) : lineAtEnd(ends, plane, from, to);
  };
  const int count = int(path.size());
  std::vector<Curve> lines;
  for (int i = 0; i < count; ++i) {
    const Curve& side = path[std::size_t(i)];
    // A line without an edge stays where it is. All are made endless, so that neighbours can meet
    // beyond their old ends.
    lines.push_back(lineAt(i + 1, side.from(), side.to()).value_or(side).unbound());
  }
  const auto cornerOf = [&](int i) {
    const Vec old = i ? path[std::size_t(i) - 1].to() : path[0].from();
    // Corner i is where line i - 1 ends and line i starts. At the two ends of the path an edge
    // across it takes the place of the missing neighbour.
    const Curve& line = lines[std::size_t(i ? i - 1 : 0)];
    const std::optional<Curve> other = i == 0       ? lineAt(0, old, old)
                                       : i == count ? lineAt(count + 1, old, old)
                                                    : std::optional(lines[std::size_t(i)]);
    const geo::Crossings met = other ? intersect(line, other->unbound()) : geo::Crossings();
    // Without a crossing, as for a free end or parallel lines, the corner goes to the nearest
    // point on its line.
    return met.points.empty() ? line.closest(old).point : met.points[0].point;
  };
  std::vector<Curve> now;
  for (int i = 0; i < count; ++i) {
    const Curve& side = path[std::size_t(i)];
    const Vec from = cornerOf(i), to = cornerOf(i + 1);
    // One line that would vanish or turn round gives up the whole path, since its neighbours were
    // reckoned with the same corners.
    if (distance(from, to) < geo::kShortCurve || dot(to - from, side.to() - side.from()) < 0) return path;
    now.push_back(Curve::line(from, to));
  }
  return now;
}

void PathReinforcement::followEdges(const std::vector<HostFace>& faces, std::span<const StretchedEnd> ends) const {
  const Sketch& sketch = Sketch::of(*this);
  const std::optional<Frame> plane = getPlane();
  const std::vector<geo::CurveLoop> rows = sketch.getRows();
  // Paths in several rows or with curved lines do not follow.
  if (!plane || rows.size() != 1 || !rows[0].isStraight()) return;
  const std::vector<HostFace> around = edgesOf(faces, *plane);
  const std::vector<PathSide> sides = sidesOf(sketch, rows[0]);
  std::vector<Curve> path = rows[0].curves;
  // A path whose corners are no longer where they settled was moved by hand: it stays, and just
  // its edges are named anew below.
  if (areNear(cornersOf(path), settledAt)) {
    // In the order drawnTo expects. Of the names across, those at the two outer ends count; at
    // inner corners the neighbouring lines decide.
    Arr<geo::Reference> edges{sides.front().getEdge(0)};
    for (const PathSide& side : sides) edges.appendOne(side.getEdge(1));
    edges.appendOne(sides.back().getEdge(2));
    path = drawnTo(around, edges, ends, *plane, path);
    for (std::size_t i = 0; i < path.size(); ++i) {
      const Curve &before = rows[0].curves[i], &now = path[i];
      if (near(before.from(), now.from()) && near(before.to(), now.to())) continue;
      // The path runs from its start on, so a curve drawn backwards gets its line turned back
      // again.
      document().edit(*sides[i].drawn)->curve = sides[i].isBack ? now.reversed() : now;
    }
  }
  const Arr<geo::Reference> names = edgesAround(around, *plane, path);
  for (int i = 0; i < int(sides.size()); ++i) {
    const auto& [drawn, isBack] = sides[std::size_t(i)];
    const PathCurve* side = cast<PathCurve>(drawn);
    // Side i lies along names[i + 1], with its neighbours' edges before and after. A first side
    // drawn backwards therefore stores names 2, 1, 0.
    const Arr<geo::Reference> own{names[isBack ? i + 2 : i], names[i + 1], names[isBack ? i : i + 2]};
    if (side && !std::ranges::equal(own, side->edges)) document().edit(*side)->edges = own;
  }
  // Comes last: it records the place the path has reached, against which the next call tells
  // whether someone moved it.
  if (const Arr<XYZ> corners = cornersOf(path); !areNear(corners, settledAt))
    document().edit(*this)->settledAt = corners;
}

FieldSet PathCurve::getFollowing() const {
  return getRuntimeClass().curve()->bit | getRuntimeClass().bitOf(&PathCurve::edges);
}
void PathCurve::followNeighbours() const {
  const Sketch& sketch = document().at<Sketch>(sketchId);
  const std::vector<geo::CurveLoop> rows = sketch.getRows();
  // The place is kept for the whole path and not for a single line, so it is the path that gets
  // edited.
  if (const auto* path = document().find<PathReinforcement>(sketch.userId); path && rows.size() == 1)
    document().edit(*path)->settledAt = cornersOf(rows[0].curves);  // nobody has moved it from its edges
}
bool PathCurve::isLike(const Element& state) const {
  const auto& other = static_cast<const PathCurve&>(state);
  // Nothing to compare along unless both states are at an edge and have a curve.
  if (!AtEdge::is(*this) || !AtEdge::is(other) || !curve || !other.curve) return true;  // its line tells
  const Vec way = unit(curve->to() - curve->from());
  const auto isNear = [&](int end, Vec here, Vec there) {
    const bool isHeld = !getEdge(2 * end).path.empty() && !other.getEdge(2 * end).path.empty();
    // Ends are compared along the line alone. For a line along x, an end that went from (5, 0) to
    // (5, 0.3) is still alike; one at (5.2, 0) is not, unless an edge holds it in both states or
    // another line joins there.
    return isHeld || std::abs(dot(here - there, way)) < geo::kNear ||
           !getJoint(end).ends.empty();  // the next line tells
  };
  return isNear(0, curve->from(), other.curve->from()) && isNear(1, curve->to(), other.curve->to());
}

}  // namespace Vantrel::Engine
