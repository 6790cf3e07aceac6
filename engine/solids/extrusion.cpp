/*
 * Takes solids back to the flat curves they could be drawn from: those where a plane cuts them,
 * and the outline they show along a direction. Flat-sided sections and all outlines pass through
 * an Arrangement, whose rings of labelled chords are then turned into loops of true curves again;
 * sections with anything curved are left to the solid kernel. For an outline, faces are projected
 * onto the plane while a list of their level round edges grows, and chords carry indexes into it,
 * so the list must keep its order until the loops are drawn back. The outline is then extruded,
 * and each face of the solid is compared with it.
 */
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine::geo {

// Joins neighbouring chords with the same round curve into one piece of that curve. A label
// outside `byLabel`, or one that names a line, leaves its side straight, and such sides are not
// joined. `labels`, if given, is emptied and gets one entry per curve of the result, in the same
// order.
CurveLoop drawnBack(const Ring& ring, const Frame& plane, std::span<const Curve> byLabel, std::vector<int>* labels) {
  const std::size_t n = ring.size();
  const auto curve = [&](int label) -> const Curve* {
    const bool known = label >= 0 && label < int(byLabel.size());
    return known && byLabel[std::size_t(label)].kind() != Curve::Kind::line ? &byLabel[std::size_t(label)] : nullptr;
  };
  const auto goesOn = [&](std::size_t side) {  // the side before has the same curve
    const int label = ring[side].label;
    return curve(label) && ring[(side + n - 1) % n].label == label;
  };
  // Where a chord was cut, it has left its curve a little, and so has the corner.
  const auto cornerAt = [&](std::size_t side) {
    const Vec at = plane.at(ring[side].at);
    const std::size_t before = (side + n - 1) % n;
    const Curve* const curves[]{curve(ring[before].label), curve(ring[side].label)};
    // A straight side has no curve here and so cannot be missed.
    const auto isOn = [&](const Curve* c) { return !c || c->closest(at).distance < kNear; };
    if (isOn(curves[0]) && isOn(curves[1])) return at;
    const auto lineFrom = [&](std::size_t i) {
      const Vec from = plane.at(ring[i].at);
      return Curve::unboundLine(from, plane.at(ring[(i + 1) % n].at) - from);
    };
    // A straight side takes part as an unbound line, since the true corner may lie beyond the end
    // of its chord. A crossing 10 * kSag away or further is taken for another one, and the corner
    // then stays where it is.
    const Crossings met = intersect(curves[0] ? *curves[0] : lineFrom(before), curves[1] ? *curves[1] : lineFrom(side));
    Vec nearest = at;
    double least = 10 * kSag;
    for (const Crossing& c : met.points)
      if (const double away = distance(c.point, at); away < least) least = away, nearest = c.point;
    return nearest;
  };
  // Begin where a curve begins, or a run of chords across the end of the ring would be split. With
  // the round label 0 and sides labelled 0, -1, -1, 0, this starts at side 1 and gives three
  // curves, the last from sides 3 and 0.
  std::size_t first = 0;
  while (first < n && goesOn(first)) ++first;
  CurveLoop loop;
  if (labels) labels->clear();
  if (first == n) {  // one closed curve, all around
    if (labels) labels->push_back(ring[0].label);
    const Curve& c = *curve(ring[0].label);
    // With no corner to start from, only the sense of rotation is left to compare: a clockwise
    // ring reverses a curve that runs counterclockwise about the plane's normal.
    loop.curves.push_back((area(ring) > 0) == (dot(areaVector({{c}}), plane.z()) > 0) ? c : c.reversed());
    return loop;
  }
  for (std::size_t i = 0, next; i < n; i = next) {
    for (next = i + 1; next < n && goesOn((first + next) % n);) ++next;
    const int label = ring[(first + i) % n].label;
    const Vec a = cornerAt((first + i) % n), b = cornerAt((first + next) % n);
    if (labels) labels->push_back(label);
    if (const Curve* whole = curve(label)) {
      double start = whole->closest(a).parameter, end = whole->closest(b).parameter;
      const Vec inner = plane.at(ring[(first + i + 1) % n].at);
      // Two ends alone do not tell which way round a closed curve the run goes, so its first inner
      // corner decides. In degrees, from 10 by way of 5 to 350 goes against the curve: the ends
      // are swapped, 10 becomes 370, and the piece from 350 to 370 is reversed.
      const double middle = next == i + 1 ? (start + end) / 2 : whole->closest(inner).parameter;
      const bool against = next == i + 1 ? end < start : middle < start;
      if (against) std::swap(start, end);
      if (end <= start && whole->period()) end += *whole->period();
      loop.curves.push_back(against ? whole->bound(start, end).reversed() : whole->bound(start, end));
    } else loop.curves.push_back(Curve::unboundLine(a, b - a).bound(0, distance(a, b)));
  }
  return loop;
}

// --- sections

// The cut goes through the solid kernel wherever a face or edge is curved: half of the solid is taken away, and what
// the tool's face left behind is the section.
static std::vector<CurveLoop> cutOff(const Solid& solid, const Frame& plane) {
  const Outline box = solid.outline();
  // No point of the box is further from the plane's origin than its middle is, plus half the
  // diagonal, so the block covers all that lies above. With a diagonal of 10 and the middle 20
  // away, that is 25 at most, and the reach is 31.
  const double reach = distance(box.min, box.max) + distance(plane.origin, (box.min + box.max) / 2) + 1;
  const std::array corners{plane.at({-reach, -reach}), plane.at({reach, -reach}), plane.at({reach, reach}),
                           plane.at({-reach, reach})};
  // The number by which the tool's faces are found again below, so the solid must not have faces
  // from an element with it.
  const ElementId tool(INT32_MAX);
  const SolidPtr half = extrude(std::array{CurveLoop::polygon(corners, tool)}, plane.z(), reach);
  const SolidPtr rest = combine(solid, std::array{half}, Combine::subtract);
  std::vector<CurveLoop> all;
  for (int f = 0; f < rest->faces(); ++f) {
    if (!(rest->origin(f).source == tool)) continue;
    for (const int first : rest->loops(f)) {
      CurveLoop loop;
      for (const int h : rest->loop(first)) {
        loop.curves.push_back(rest->curveAlong(h));
        // The two halves of an edge differ in the last bit, so this is the face on the other side:
        // a curve of the section is named after the face that was cut there.
        loop.origins.push_back(rest->origin(rest->halves[std::size_t(h ^ 1)].face));
      }
      all.push_back(std::move(loop));
    }
  }
  return all;
}

std::vector<CurveLoop> section(const Solid& solid, const Frame& plane) {
  for (int f = 0; f < solid.faces(); ++f)
    if (!std::holds_alternative<Plane>(solid.surface(f))) return cutOff(solid, plane);
  for (int e = 0; e < solid.edges(); ++e)
    if (solid.curve(e).kind() != Curve::Kind::line) return cutOff(solid, plane);
  // Corners on the plane count as above it, so that each face is cut an even number of times.
  const auto height = [&](int half) {
    return plane.height(solid.corners[std::size_t(solid.halves[std::size_t(half)].from)]);
  };
  const auto above = [&](int half) { return height(half) >= -kNear; };
  Arrangement cuts;
  for (int f = 0; f < solid.faces(); ++f) {
    const Vec normal = std::get<Plane>(solid.surface(f)).frame.z();
    // A face parallel to the plane has no such line and is skipped; where it lies in the plane,
    // its neighbours supply the border.
    const Vec way = cross(plane.z(), normal);  // with the solid on the left
    if (length(way) < kParallel) continue;
    std::vector<std::pair<double, Vec>> points;
    for (const int first : solid.loops(f))
      for (const int h : solid.loop(first)) {
        const int next = solid.halves[std::size_t(h)].next;
        if (above(h) == above(next)) continue;
        const Vec a = solid.corners[std::size_t(solid.halves[std::size_t(h)].from)];
        const Vec b = solid.corners[std::size_t(solid.halves[std::size_t(next)].from)];
        // `down` is more than kNear, as only such corners count as below, so the division is
        // sound. A corner within kNear under the plane gives up = 0 and is itself the point.
        // Heights 3 and -1 give 3 / 4 of the way from the upper corner.
        const double up = std::max(height(above(h) ? h : next), 0.0), down = -height(above(h) ? next : h);
        const Vec p = above(h) ? a + (b - a) * (up / (up + down)) : b + (a - b) * (up / (up + down));
        points.push_back({dot(p, way), p});
      }
    // Along the line, the face is entered and left in turn, so the points pair up as first with
    // second, third with fourth. This holds across notches and holes too, since each loop passes
    // the plane an even number of times.
    std::sort(points.begin(), points.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (std::size_t i = 0; i + 1 < points.size(); i += 2)
      cuts.add(plane.in(points[i].second), plane.in(points[i + 1].second), f, Arrangement::first);
  }
  std::vector<CurveLoop> all;
  const auto add = [&](const Ring& ring) {
    // Without curves nothing is joined: the loop has one line per side, starting with side 0, and
    // the origins below match the curves one to one. The labels are face numbers here.
    CurveLoop loop = drawnBack(ring, plane, {});
    for (const Side& s : ring) loop.origins.push_back(solid.origin(s.label));
    all.push_back(std::move(loop));
  };
  const std::vector<Region> cut = cuts.regions([](int n, int) { return n > 0; });
  eachRing(cut, add);
  return all;
}

// --- extrusions

namespace {

// A solid seen along a direction, on a plane.
struct View {
  const Solid& solid;
  Frame plane;
  Vec way;
  // Taken from the two members above, which must stay ahead of it. It must not be 0, as `along`
  // divides by it: a point 3 above the plane with a slope of 0.5 is 6 away along the direction.
  double slope = dot(way, plane.z());

  double along(Vec p) const { return plane.height(p) / slope; }
  Vec onPlane(Vec p) const { return p - way * along(p); }
  Vec2 seen(Vec p) const { return plane.in(onPlane(p)); }
  double facing(int face, Vec near) const {  // above zero: it looks the way we look
    return dot(solid.at(face, solid.project(face, near).value()).normal, way);
  }
};

constexpr double kAligned = 1e-6;

// A loop of a plane face as it is seen. What is level and round looks like itself: that is added to the curves, and its
// chords are labelled with it.
Ring seenLoop(const View& view, int first, std::vector<Curve>& curves) {
  Ring ring;
  for (const int h : view.solid.loop(first)) {
    const Curve c = view.solid.curveAlong(h);
    const std::vector<Vec> points = c.tessellate(kSag / 10);
    const double height = view.along(points[0]);
    const bool isLevel = std::all_of(points.begin(), points.end(),
                                     [&](Vec p) { return std::abs(view.along(p) - height) < kNear; });
    const bool staysRound = isLevel && c.kind() != Curve::Kind::line;
    if (staysRound) curves.push_back(c.transformed(Trf::move(view.way * -height)));
    // The last point of each edge is left out, because the next edge begins with it.
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
      ring.push_back({view.seen(points[i]), staysRound ? int(curves.size()) - 1 : -1});
  }
  return ring;
}
Ring turnedRound(const Ring& ring) {
  Ring back;
  // A label belongs to the side that starts at its corner, so turned round it moves to the side's
  // other end. Corners A, B, C with labels 1, 2, 3 become A, C, B with 3, 2, 1.
  for (std::size_t i = ring.size(); i-- > 0;) back.push_back({ring[(i + 1) % ring.size()].at, ring[i].label});
  return back;
}

// Draws all that looks along the direction; its union is the outline.
std::vector<Region> outlineOf(const View& view, std::vector<Curve>& curves) {
  const Solid& solid = view.solid;
  Arrangement plan;
  for (int f = 0; f < solid.faces(); ++f) {
    const Surface surface = solid.surface(f);
    if (const auto* flat = std::get_if<Plane>(&surface)) {
      if (dot(flat->frame.z(), view.way) < kAligned) continue;
      const std::span<const int> loops = solid.loops(f);
      for (const int first : loops) {
        const Ring ring = seenLoop(view, first, curves);
        // The first loop has to run counterclockwise and the holes clockwise, so that holes take
        // away from the count of what covers a point. Seen against its normal, a loop may come out
        // the other way.
        const bool isFromBehind = (area(ring) < 0) == (first == loops[0]);
        plan.add(isFromBehind ? turnedRound(ring) : ring, Arrangement::first);
      }
      continue;
    }
    const Mesh mesh = solid.mesh(f, kSag / 10);
    for (const auto& [a, b, c] : mesh.triangles) {
      const Vec p = mesh.points[std::size_t(a)], q = mesh.points[std::size_t(b)], r = mesh.points[std::size_t(c)];
      if (view.facing(f, (p + q + r) / 3) < kAligned) continue;
      Ring ring{{view.seen(p), -1}, {view.seen(q), -1}, {view.seen(r), -1}};
      // Swapping two corners is enough here, as all three sides have the same label.
      if (area(ring) < 0) std::swap(ring[0], ring[1]);
      plan.add(ring, Arrangement::first);
    }
  }
  return plan.regions([](int n, int) { return n > 0; });
}

// How much of a side face lies on the extrusion's sides: points along its edges are looked up in the outline.
Extrusion::Alignment alignment(const View& view, int face, const std::vector<CurveLoop>& outline, double start,
                               double end) {
  const Solid& solid = view.solid;
  int on = 0, off = 0;
  const auto ask = [&](Vec p) {
    const Vec foot = view.onPlane(p);
    double away = 1e300;
    for (const CurveLoop& l : outline)
      for (const Curve& c : l.curves) away = std::min(away, c.closest(foot).distance);
    // Each point is counted once, by its distance to the nearest curve of any loop, holes
    // included.
    ++(away < 1e-5 ? on : off);
  };
  const Surface surface = solid.surface(face);
  const bool flat = std::holds_alternative<Plane>(surface);
  const Vec normal = flat ? std::get<Plane>(surface).frame.z() : Vec{};
  if (flat && std::abs(dot(normal, view.way)) > kAligned) {  // it may be the bottom or the top
    const bool isBottom = dot(normal, view.way) < 0;
    for (const int first : solid.loops(face))
      for (const int h : solid.loop(first)) {
        const double at = view.along(solid.corners[std::size_t(solid.halves[std::size_t(h)].from)]);
        // One corner at another height is enough to make the face a slanted one, or a step between
        // bottom and top.
        if (std::abs(at - (isBottom ? start : end)) > 1e-5) return Extrusion::unaligned;
      }
    return Extrusion::fully;
  }
  for (const int first : solid.loops(face))
    for (const int h : solid.loop(first)) {
      const Curve c = solid.curve(h / 2);
      // A round face belongs to the sides only if it is seen edge-on, which is tested in the
      // middle of each of its edges.
      if (!flat && std::abs(view.facing(face, c.at((c.start() + c.end()) / 2).point)) > 1e-5)
        return Extrusion::unaligned;
      if (length(cross(c.to() - c.from(), view.way)) < kNear && c.kind() == Curve::Kind::line) continue;  // one point
      // Points are taken from the middle of 32 equal parts, from 1/64 to 63/64, and so never at
      // the ends, where other edges meet this one.
      for (int i = 0; i < 32; ++i) ask(c.at(c.start() + (c.end() - c.start()) * (i + 0.5) / 32).point);
    }
  return off == 0 ? Extrusion::fully : on == 0 ? Extrusion::unaligned : Extrusion::partly;
}

}  // namespace

Extrusion analyse(const Solid& solid, const Frame& plane, Vec direction) {
  if (solid.faces() == 0) throw GeometryError("A solid of nothing has no outline.");
  const View view{solid, plane, unit(direction)};
  if (std::abs(view.slope) < kAligned) throw GeometryError("The direction lies in the plane.");
  // The range starts inside out, so that the first point sets both ends.
  Extrusion out{view.way, 1e300, -1e300, {}, -1, {}};
  for (int e = 0; e < solid.edges(); ++e)
    for (const Vec p : solid.curve(e).tessellate(kSag / 10)) {
      out.start = std::min(out.start, view.along(p));
      out.end = std::max(out.end, view.along(p));
    }
  std::vector<Curve> curves;
  const std::vector<Region> seen = outlineOf(view, curves);
  if (seen.size() != 1) throw GeometryError("The solid has no single outline in this direction.");
  std::vector<CurveLoop> outline{drawnBack(seen[0].outer, plane, curves)};
  for (const Ring& hole : seen[0].holes) outline.push_back(drawnBack(hole, plane, curves));
  // The outline lies on the plane, whatever `start` is; only the length comes from the range.
  out.solid = extrude(outline, view.way, out.end - out.start);
  for (int f = 0; f < out.solid->faces(); ++f)
    if (out.solid->origin(f).role == Role::start) out.base = f;
  // One entry for each face of the given solid, under the same index, not for the faces of the
  // extrusion.
  for (int f = 0; f < solid.faces(); ++f) out.faces.push_back(alignment(view, f, outline, out.start, out.end));
  return out;
}

}  // namespace Vantrel::Engine::geo
