// How conceptual forms are changed by hand: all of it comes down to the corners and lines of their profiles.
#include "engine/forms/FormDrawing.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/geometry/segment.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Trf, geo::Vec;

[[noreturn]] static void refuse(const char* why) { throw InvalidOperationException(why); }

// --- moved corners

bool FormElem::canManipulateProfile(int profile) const {
  if (profile < 0 || profile >= getProfileCount()) return false;
  const std::vector<const CurveElem*> lines = getProfiles()[std::size_t(profile)]->getCurves();
  return std::none_of(lines.begin(), lines.end(), [](const CurveElem* c) { return cast<FollowingCurve>(c); });
}
// No corners at all give false, since all_of alone would be true for an empty list.
bool FormElem::canManipulate(const FormCorners& corners) const {
  return !corners.empty() &&
         std::all_of(corners.begin(), corners.end(), [&](auto& c) { return canManipulateProfile(c.profile); });
}

// A curve between other ends, in the shape that it has: turned by the shortest way, and larger or smaller.
static Curve stretchedBetween(const Curve& c, Vec from, Vec to) {
  const Vec before = c.to() - c.from(), now = to - from;
  if (length(now) < geo::kShortCurve) refuse("A curve of the profile would have no length.");
  if (c.kind() == Curve::Kind::line) return Curve::line(from, to);
  Trf by = geo::shortestTurn(before, now);
  // One factor on all three axes keeps the shape: an arc over a chord of 2 that is stretched to 3
  // grows by 1.5. The origin is set after that, from the scaled axes, so that c.from() lands on
  // from.
  for (Vec* axis : {&by.x, &by.y, &by.z}) *axis = *axis * (length(now) / length(before));
  by.origin = from - by.vector(c.from());
  return c.transformed(by);
}

// The corners must be sorted, by profile first: isMoved searches them by halves, and the outer
// loop takes each run with one profile as a group. A line with both ends moved goes through by as
// a whole, one with a single moved end is stretched to it, and the others stay. In a closed loop
// the last line ends at corner 0 again; an open row has one corner more than it has lines.
void FormElem::transformCorners(const FormCorners& corners, const Trf& by) const {
  if (corners.empty()) refuse("The reference names no part of the form.");
  if (!canManipulate(corners)) refuse("The profile follows references, and can only be changed with them.");
  const FormDrawing drawing(*this);
  const auto isMoved = [&](const FormCorner& c) { return std::binary_search(corners.begin(), corners.end(), c); };
  // Gathered first and written after the loop, because stretchedBetween may refuse, and then no
  // curve has been edited yet.
  std::vector<std::pair<const CurveElem*, Curve>> changed;
  for (std::size_t first = 0; first < corners.size();) {
    const int profile = corners[first].profile;
    while (first < corners.size() && corners[first].profile == profile) ++first;
    for (const FormCorner& corner : drawing.cornersOf(profile)) {
      if (drawing.isEnd(corner)) continue;
      const CurveLoop& loop = drawing.loopOf(corner);
      const int count = int(loop.curves.size());
      const bool start = isMoved(corner),
                 end = isMoved({profile, corner.loop, loop.isOpen() ? corner.number + 1 : (corner.number + 1) % count});
      const CurveElem& line = drawing.lineFrom(corner);
      const Curve& c = drawing.curveFrom(corner);
      if (start && end) changed.emplace_back(&line, line.curve->transformed(by));
      else if (start || end)
        changed.emplace_back(
            &line, stretchedBetween(c, start ? by.point(c.from()) : c.from(), end ? by.point(c.to()) : c.to()));
    }
  }
  for (const auto& [line, curve] : changed) document().edit(*line)->curve = curve;
  if (!isLocked()) return;
  // What happens to one of locked profiles happens to all: it leads them from now on.
  const int leader = corners.back().profile;
  const Edit<FormElem> own = document().edit(*this);
  const Trf still{};
  // Unchanged x and y mean a plain move, whose shift is by.origin. A change of size counts as a
  // turn here but fails the test of the scale below, so it leaves the steps as they are.
  const bool isTurn = !near(by.x, still.x, geo::kEqual) || !near(by.y, still.y, geo::kEqual);
  const Vec at = geo::toVec(lockedSteps[leader]);
  if (isTurn && std::abs(by.scale() - 1) < geo::kEqual) {
    // Each step turns about that of the leader, which itself stays. With the leader at (0, 0, 0),
    // a quarter turn about x takes a step of (0, 0, 3) to (0, -3, 0).
    for (XYZ& step : own->lockedSteps) step = geo::toXYZ(at + by.vector(geo::toVec(step) - at));
  } else if (!isTurn && corners.size() == drawing.cornersOf(leader).size()) {
    // Only the part of the shift along the normal goes into the step: a move by (2, 0, 3) with the
    // normal along z adds 3.
    const Vec normal = unit(areaVector(drawing.shapes[std::size_t(leader)][0]));
    own->lockedSteps[leader] = geo::toXYZ(at + normal * dot(by.origin, normal));  // aside, all go along
  }
  own->masterProfile = leader;
}
void FormElem::transformProfile(int profile, const Trf& by) const {
  requireProfile(profile);
  transformCorners(FormDrawing(*this).cornersOf(profile), by);
}

void FormElem::moveAll(const Trf& by) const {
  document().edit(*this)->transform(by);
  for (const SketchBase* s : document().users<&SketchBase::userId>(id()))
    for (const CurveElem* c : s->getCurves()) document().edit(*c)->transform(by);
}

static Vec footOf(const FormElem& form) { return form.getShapes()[0][0].curves[0].from(); }
// Records the plane's frame and the form's foot as they are now, for followPlane to compare with
// later ones. The element must have a plane.
static Shared<WorkPlane> standingOn(const Element& plane, Vec foot) {
  const geo::Frame f = *plane.getPlane();
  return WorkPlane{plane.id(), geo::toXYZ(f.origin), geo::toXYZ(f.x), geo::toXYZ(f.y), geo::toXYZ(foot)};
}

// Turns and moves the whole form so that the middle of its first profile comes to the location,
// which must lie in the plane of the new host. The host must be an element that has a plane.
void FormElem::rehost(const Element& on, Vec location) const {
  const geo::Frame plane = *on.getPlane();
  if (std::abs(plane.height(location)) > geo::kNear) refuse("The location does not lie in the plane.");
  const FormDrawing drawing(*this);
  FormCorners all;
  for (int i = 0; i < int(drawing.shapes.size()); ++i)
    for (const FormCorner& c : drawing.cornersOf(i)) all.push_back(c);
  if (!canManipulate(all)) refuse("The form follows references, and stays with them.");
  const std::optional<geo::Frame> foot = drawing.shapes[0][0].plane();
  if (!foot) refuse("The first profile does not lie in a plane.");
  // middle is the mean of the points where the curves start. body sums the ways from there to all
  // corners, so its sign against the normal tells on which side the rest of the form stands.
  Vec middle, body;
  for (const Curve& c : drawing.shapes[0][0].curves) middle += c.from() / double(drawing.shapes[0][0].curves.size());
  for (const FormCorner& c : all) body += drawing.pointOf(c) - middle;
  const Vec up = dot(foot->z(), body) < 0 ? -foot->z() : foot->z();  // it stands on the side to which the normal points
  Trf by = geo::shortestTurn(up, plane.z());
  by.origin = location - by.vector(middle);
  // Worked out before moveAll, as footOf reads the shapes at their present place.
  const Vec stands = by.point(footOf(*this));
  moveAll(by);
  document().edit(*this)->workPlane = standingOn(on, stands);
}

// Whoever has gone with it already, as when a whole mass is moved, stays.
void FormElem::followPlane() const {
  // Nothing happens without a recorded plane, when its element is gone or has no plane, or when
  // the document cannot be modified now.
  const Element* plane = workPlane ? document().find(workPlane->planeId) : nullptr;
  const std::optional<geo::Frame> now = plane ? plane->getPlane() : std::nullopt;
  if (!now || !document().isModifiable()) return;
  const geo::Frame before{geo::toVec(workPlane->origin), geo::toVec(workPlane->x), geo::toVec(workPlane->y)};
  const Vec here = footOf(*this), earlier = geo::toVec(workPlane->at);
  const auto same = [](Vec a, Vec b) { return near(a, b, geo::kEqual); };
  const bool isStill = same(before.origin, now->origin) && same(before.x, now->x) && same(before.y, now->y);
  if (isStill && same(here, earlier)) return;
  const auto seenFrom = [](const geo::Frame& f, Vec p) { return Vec{f.in(p).u, f.in(p).v, f.height(p)}; };
  // The form has gone along if its foot has moved and lies in the new frame as it lay in the old
  // one. When a plane rises from 0 to 3 and the foot goes from (1, 1, 0) to (1, 1, 3), both frames
  // see (1, 1, 0), and only the record is renewed.
  const bool wasTaken = !same(here, earlier) && near(seenFrom(*now, here), seenFrom(before, earlier));
  const auto back = Trf{before.x, before.y, before.z(), before.origin}.inverse();
  // Otherwise back takes points into the plane's old frame, and the new frame takes them out
  // again. Where the plane is still and only the form has moved, by changes nothing and the new
  // foot is recorded.
  const Trf by = isStill || wasTaken || !back ? Trf() : Trf{now->x, now->y, now->z(), now->origin} * *back;
  if (!by.isNear({})) moveAll(by);
  document().edit(*this)->workPlane = standingOn(*plane, by.point(here));
}

// --- profiles

void FormElem::deleteProfile(int profile) const {
  requireProfile(profile);
  const std::vector<const Path3d*> all = getProfiles();
  if (all.size() < 2) refuse("A form keeps one profile at least.");
  if (!diagonals.empty()) document().edit(*this)->diagonals = {};  // there were two profiles
  document().remove({all[std::size_t(profile)]->id()});
  // The profiles behind it move down by one, so that the numbers have no gap: when 1 of 0 to 3
  // goes, 2 and 3 become 1 and 2.
  for (std::size_t i = std::size_t(profile) + 1; i < all.size(); ++i) document().edit(*all[i])->number = int(i) - 1;
  if (!isLocked()) return;
  const Edit<FormElem> own = document().edit(*this);
  int number = 0;
  own->lockedSteps.removeIf([&](const XYZ&) { return number++ == profile; });
  // A master behind the deleted profile goes on leading under its lower number. If the master
  // itself is deleted, the one before it leads, or the new first one.
  if (masterProfile >= profile) own->masterProfile = std::max(0, masterProfile - 1);
}

// Where a plane cuts a surface that consists of plane pieces: a row of lines, each with the number of its piece.
static FormElem::Profile rowAcross(const geo::Solid& surface, const geo::Frame& plane) {
  std::vector<Curve> lines;
  std::vector<geo::Origin> origins;
  for (int face = 0; face < surface.faces(); ++face) {
    if (surface.origin(face).role == geo::Role::back) continue;
    if (!std::holds_alternative<geo::Plane>(surface.surface(face))) refuse("A round surface cannot be cut there.");
    std::vector<Vec> ends;
    for (const int first : surface.loops(face))
      for (const int half : surface.loop(first)) {
        const Curve side = surface.curveAlong(half);
        const double from = plane.height(side.from()), to = plane.height(side.to());
        // A point in the plane counts as above it, so an outline that passes through the plane at
        // a corner is cut there once, not twice. Heights of 1 and -3 cut the side at 1 / (1 + 3),
        // a quarter of the way.
        if ((from >= 0) != (to >= 0)) ends.push_back(side.from() + (side.to() - side.from()) * (from / (from - to)));
      }
    if (ends.size() != 2) continue;
    lines.push_back(Curve::line(ends[0], ends[1]));
    origins.push_back(surface.origin(face));
  }
  FormElem::Profile rows;
  // The lines come in the order of the faces. chainsOf joins them end to end, and each keeps the
  // origin of its piece, from which addProfile takes the tags.
  for (const geo::Chain& chain : geo::chainsOf(lines).all) {
    CurveLoop& row = rows.emplace_back();
    for (const geo::Step& s : chain.steps) {
      const Curve& line = lines[std::size_t(s.curve)];
      row.curves.push_back(s.back ? line.reversed() : line);
      row.origins.push_back(origins[std::size_t(s.curve)]);
    }
  }
  return rows;
}

// A surface between two rows runs straight from each point of the one to that of the other.
static CurveLoop rowBetween(const CurveLoop& one, const CurveLoop& other, double share) {
  if (one.curves.size() != other.curves.size()) refuse("A round surface cannot be cut there.");
  CurveLoop row{{}, one.origins};
  for (std::size_t i = 0; i < one.curves.size(); ++i) {
    constexpr int kPieces = 8;
    std::vector<Vec> points;
    for (int k = 0; k <= kPieces; ++k) {
      const auto on = [&](const Curve& c) { return c.at(c.start() + (c.end() - c.start()) * k / kPieces).point; };
      points.push_back(on(one.curves[i]) * (1 - share) + on(other.curves[i]) * share);
    }
    const Vec from = points.front(), middle = points[kPieces / 2], to = points.back();
    // The middle point decides between a line and an arc through it. That curve is kept only if
    // all nine points lie on it; otherwise a Hermite curve is made from the points.
    const bool isStraight = length(cross(middle - from, to - from)) <= geo::kNear * length(to - from);
    const Curve plain = isStraight ? Curve::line(from, to) : Curve::arc(from, to, middle);
    const auto isOn = [&](Vec p) { return plain.closest(p).distance <= geo::kNear; };
    row.curves.push_back(std::all_of(points.begin(), points.end(), isOn) ? plain : Curve::hermite(points));
  }
  return row;
}
static bool isRound(const geo::Solid& surface) {
  for (int face = 0; face < surface.faces(); ++face)
    if (!std::holds_alternative<geo::Plane>(surface.surface(face))) return true;
  return false;
}

// Cuts the form across at a share of the edge's parameter range and makes the cut a new profile,
// whose number is returned. The stops tell between which two profiles the cut falls. The cut comes
// from rowBetween for a surface with round faces between two profiles, from rowAcross for other
// surfaces, and from geo::section for volumes.
int FormElem::addProfile(const geo::Reference& edge, double at) const {
  const FormDrawing drawing(*this);
  if (!drawing.isConnectingEdge(edge)) refuse("A profile is added at an edge that leads from one profile to another.");
  if (!(at > 0 && at < 1)) refuse("A profile is added between the ends of an edge.");
  if (!diagonals.empty()) refuse("A form with edges between corners that do not correspond has two profiles.");
  const geo::Located found = *drawing.locate(edge);
  const Curve along = found.solid().curve(found.edge);
  const double place = along.start() + (along.end() - along.start()) * at;
  struct Stop {
    double parameter;
    int profile;
  };
  std::vector<Stop> stops;  // where the edge passes the profiles
  for (const FormCorner& c : drawing.getCorners(edge))
    stops.push_back({along.closest(drawing.pointOf(c)).parameter, c.profile});
  std::sort(stops.begin(), stops.end(), [](const Stop& a, const Stop& b) { return a.parameter < b.parameter; });
  const auto next = std::find_if(stops.begin(), stops.end(), [&](const Stop& s) { return s.parameter > place; });
  // Without a stop before the place, next[-1] below would reach in front of the list.
  if (next == stops.begin() || next == stops.end()) refuse("The edge leads from no profile to another there.");
  const Stop &before = next[-1], &behind = *next;
  // With stops at 0, 4 and 10 on an edge from 0 to 10, at 0.7 gives place 7, so the share is (7 -
  // 4) / (10 - 4) = 0.5.
  const double share = (place - before.parameter) / (behind.parameter - before.parameter);
  const auto normalOf = [&](int profile) { return unit(areaVector(drawing.shapes[std::size_t(profile)][0])); };
  const bool isSurface = drawing.shapes[0][0].isOpen();
  // A surface is cut square to the edge. For a volume the normal passes from that of one profile
  // to that of the other.
  const Vec normal = isSurface ? unit(along.at(place).d1)
                               : normalOf(before.profile) * (1 - share) + normalOf(behind.profile) * share;
  const geo::Frame plane = geo::Frame::onNormal(along.at(place).point, normal);
  const auto rowOf = [&](int profile) { return drawing.shapes[std::size_t(profile)][0]; };
  const bool isRuled = isSurface && drawing.shapes.size() == 2 && isRound(found.solid());
  Profile cut = isRuled     ? Profile{rowBetween(rowOf(before.profile), rowOf(behind.profile), share)}
                : isSurface ? rowAcross(found.solid(), plane)
                            : geo::section(found.solid(), plane);
  if (cut.size() != drawing.shapes[0].size()) refuse("The form cannot be cut into one profile there.");
  std::set<int> taken;
  for (const CurveLoop& l : drawing.shapes[0])
    for (const geo::Origin& o : l.origins) taken.insert(o.curve);
  int last = *taken.rbegin();
  for (CurveLoop& loop : cut)  // each curve has the number of the side on which it lies
    for (geo::Origin& o : loop.origins) {
      // The first piece on a side takes the side's number, further ones get new numbers. With
      // sides 1, 2 and 3 and pieces on 1, 2, 2 and 3, the tags become 1, 2, 4 and 3.
      const bool isFirst = o.part == 0 && taken.erase(o.curve);
      o = {{}, isFirst ? o.curve : ++last};
    }
  // The profiles from this number on move up by one before the new sketch takes it: between 1 and
  // 2 the new one is 2, and the old 2 becomes 3.
  const int made = std::min(before.profile, behind.profile) + 1;
  const std::vector<const Path3d*> all = getProfiles();
  for (std::size_t i = std::size_t(made); i < all.size(); ++i) document().edit(*all[i])->number = int(i) + 1;
  const Path3d& sketch = document().at<Path3d>(Path3d::create(*this, made));
  for (const CurveLoop& loop : cut)
    for (std::size_t i = 0; i < loop.curves.size(); ++i) sketch.draw(loop.curves[i])->tag = loop.origins[i].curve;
  document().edit(sketch)->lastTag = last;
  // Locked profiles have a step each, so the new one gets its share of the way between its
  // neighbours. A master at or behind the new number moves up along with its profile.
  if (isLocked()) {
    const Edit<FormElem> own = document().edit(*this);
    const Vec from = geo::toVec(lockedSteps[before.profile]), to = geo::toVec(lockedSteps[behind.profile]);
    own->lockedSteps.insertOne(geo::toXYZ(from + (to - from) * share), made);
    if (masterProfile >= made) ++own->masterProfile;
  }
  return made;
}

// --- edges from profile to profile

// In each profile a curve becomes two.
void FormElem::split(int loop, int curve, const std::vector<double>& shares) const {
  // shares has an entry for each profile: where on the curve's parameter range it is cut. The
  // curve that is there keeps its tag and becomes the first part; a new curve is drawn for the
  // second.
  const FormDrawing drawing(*this);
  const std::vector<const Path3d*> profiles = getProfiles();
  const int side = drawing.shapes[0][std::size_t(loop)].origins[std::size_t(curve)].curve;
  // A diagonal runs over the whole side from corner to corner, so an edge that divides the side
  // would have to cross it.
  if (std::any_of(diagonals.begin(), diagonals.end(), [&](const FormDiagonal& d) { return d.curve == side; }))
    refuse("The edge would cross another one.");
  // The sketches may have counted up to different tags. The greatest is set in all of them, as one
  // tag must stand for the same side in each profile.
  int tag = 0;
  for (const Path3d* p : profiles) tag = std::max(tag, p->lastTag);
  for (int i = 0; i < int(profiles.size()); ++i) {
    const FormCorner corner{i, loop, curve};
    if (!canManipulateProfile(i)) refuse("The profile follows references, and can only be changed with them.");
    const Curve c = drawing.curveFrom(corner);
    const double at = c.start() + (c.end() - c.start()) * shares[std::size_t(i)];
    if (c.length(c.start(), at) < geo::kShortCurve || c.length(at, c.end()) < geo::kShortCurve)
      refuse("There is an edge already, or as good as.");
    document().edit(drawing.lineFrom(corner))->curve = c.bound(c.start(), at);
    const Path3d& sketch = *profiles[std::size_t(i)];
    document().edit(sketch)->lastTag = tag;
    sketch.draw(c.bound(at, c.end()));  // which gets the next number, the same in all profiles
  }
}

// Over a side whose corners are there already.
void FormElem::addDiagonal(const FormCorner& side, bool fromEnd) const {
  // fromEnd says where the diagonal meets the first profile: at the end of the side's curve, and
  // then at its start in the second one. The side is remembered by its tag, not by its place in
  // the loop.
  const FormDrawing drawing(*this);
  if (drawing.shapes.size() != 2 || !getPathCurves().empty())
    refuse("Corners that do not correspond can be connected where a form has two profiles.");
  const int curve = drawing.loopOf({0, side.loop, side.number}).origins[std::size_t(side.number)].curve;
  for (const FormDiagonal& d : diagonals)
    if (d.curve == curve)
      refuse(d.fromEnd == fromEnd ? "There is an edge already, or as good as." : "The edge would cross another one.");
  document().edit(*this)->diagonals.appendOne({curve, fromEnd});
}

void FormElem::addCrease(Vec from, Vec to) const {
  const FormDrawing drawing(*this);
  struct Spot {
    FormCorner curve;
    double share;
  };
  // A point at a corner lies on both curves that meet there and so gives more than one spot. The
  // loops below look for two spots on the same side in different profiles.
  const auto spotsAt = [&](Vec p) {
    std::vector<Spot> all;
    for (int i = 0; i < int(drawing.shapes.size()); ++i)
      for (const FormCorner& corner : drawing.cornersOf(i)) {
        if (drawing.isEnd(corner)) continue;
        const Curve& c = drawing.curveFrom(corner);
        const Curve::Foot foot = c.closest(p);
        if (foot.distance <= 10 * geo::kNear)
          all.push_back({corner, (foot.parameter - c.start()) / (c.end() - c.start())});
      }
    return all;
  };
  for (const Spot& a : spotsAt(from))
    for (const Spot& b : spotsAt(to)) {
      if (a.curve.profile == b.curve.profile || a.curve.loop != b.curve.loop || a.curve.number != b.curve.number)
        continue;
      const auto isCorner = [&](const Spot& s) {
        const Curve& c = drawing.curveFrom(s.curve);
        return std::min(s.share, 1 - s.share) * c.length() < geo::kShortCurve;
      };
      // Two corners at opposite ends of a side, with shares near 0 and 1, give a diagonal. Its
      // fromEnd is read from the spot in the lower profile.
      if (isCorner(a) && isCorner(b) && std::abs(a.share - b.share) > 0.5)
        return addDiagonal(a.curve, (a.curve.profile < b.curve.profile ? a : b).share > 0.5);
      // The share changes evenly from profile to profile, also beyond the two given ones: 0.2 in
      // profile 0 and 0.6 in profile 2 give 0.4 in profile 1.
      std::vector<double> shares;
      for (int i = 0; i < int(drawing.shapes.size()); ++i)
        shares.push_back(a.share + (b.share - a.share) * (i - a.curve.profile) / (b.curve.profile - a.curve.profile));
      return split(a.curve.loop, a.curve.number, shares);
    }
  refuse("An edge leads over one side of the form, from a point on a profile to one on another.");
}

// The share of a side's width at which a point lies is found between the profiles around it.
void FormElem::addCrease(Vec p) const {
  const FormDrawing drawing(*this);
  double least = 1e300, best = 0;
  FormCorner on;
  for (int i = 0; i + 1 < int(drawing.shapes.size()); ++i)
    for (const FormCorner& corner : drawing.cornersOf(i)) {
      const FormCorner above{i + 1, corner.loop, corner.number};
      if (drawing.isEnd(corner) || corner.loop >= int(drawing.shapes[std::size_t(i) + 1].size()) ||
          corner.number >= int(drawing.loopOf(above).curves.size()))
        continue;
      const Curve &a = drawing.curveFrom(corner), &b = drawing.curveFrom(above);
      // How far p is from the straight piece that joins the points at the same share of both
      // curves.
      const auto away = [&](double share) {
        return geo::distanceToSegment(p, a.at(a.start() + (a.end() - a.start()) * share).point,
                                      b.at(b.start() + (b.end() - b.start()) * share).point);
      };
      // The distance may have several low points along a side, so the search sets out from 65
      // places. Each window, at most 1/32 wide, loses a third in every step, and after 60 steps
      // about 3e-11 of it is left.
      for (int k = 0; k <= 64; ++k) {
        double low = std::max(0.0, (k - 1) / 64.0), high = std::min(1.0, (k + 1) / 64.0);
        if (away(k / 64.0) > least + length(b.from() - a.from()) / 8) continue;
        for (int step = 0; step < 60; ++step) {
          const double third = (high - low) / 3;
          (away(low + third) < away(high - third) ? high : low) = away(low + third) < away(high - third) ? high - third
                                                                                                         : low + third;
        }
        if (const double d = away((low + high) / 2); d < least) least = d, best = (low + high) / 2, on = corner;
      }
    }
  if (least > 1e299) refuse("An edge needs two profiles.");
  // The share found between two neighbours is used in all profiles.
  split(on.loop, on.number, std::vector<double>(drawing.shapes.size(), best));
}

// The curves that meet there become one, in each profile.
void FormElem::removeCorner(const FormCorner& corner) const {
  const FormDrawing drawing(*this);
  std::vector<ElementId> gone;
  for (int i = 0; i < int(drawing.shapes.size()); ++i) {
    const FormCorner here{i, corner.loop, corner.number};
    const CurveLoop& loop = drawing.loopOf(here);
    const int count = int(loop.curves.size());
    // A closed loop of lines must keep three of them, one with bends two. An open row cannot lose
    // its ends.
    const bool isInner = loop.isOpen() ? corner.number > 0 && corner.number < count
                                       : count > (loop.isStraight() ? 3 : 2);
    if (!isInner || corner.number >= count) refuse("The profile needs this corner.");
    if (!canManipulateProfile(i)) refuse("The profile follows references, and can only be changed with them.");
    const FormCorner before{i, corner.loop, (corner.number + count - 1) % count};
    const Curve &a = drawing.curveFrom(before), &b = drawing.curveFrom(here);
    // Two lines give the straight line between their outer ends, whatever their angle. Arcs are
    // joined by prolonging the first by the span of the second: 0 to 90 degrees and another 90
    // give 0 to 180. The end and the middle of the second must then lie on the whole, which shows
    // that both belong to one circle and turn the same way.
    std::optional<Curve> joined;
    if (a.kind() == Curve::Kind::line && b.kind() == Curve::Kind::line) joined = Curve::line(a.from(), b.to());
    else if (const double end = a.end() + b.end() - b.start();
             a.kind() == Curve::Kind::arc && b.kind() == Curve::Kind::arc)
      if (const Curve whole = a.bound(a.start(), end);
          near(whole.to(), b.to()) && near(whole.at((a.end() + end) / 2).point, b.at((b.start() + b.end()) / 2).point))
        joined = whole;
    if (!joined) refuse("The curves that meet in this corner cannot become one.");
    document().edit(drawing.lineFrom(before))->curve = *joined;
    gone.push_back(drawing.lineFrom(here).id());
  }
  document().remove(gone);
  // The joined curve keeps the tag of the one before the corner. The other tag is gone, and a
  // diagonal over that side goes with it.
  std::set<int> left;
  for (const CurveElem* c : getProfiles()[0]->getCurves()) left.insert(c->tag);
  if (!diagonals.empty())
    document().edit(*this)->diagonals.removeIf([&](const FormDiagonal& d) { return !left.contains(d.curve); });
}

// What goes depends on the part: a vertex or an edge between profiles takes away a diagonal or a
// corner, a part within one profile takes that whole profile, and a side between profiles is
// refused.
void FormElem::deleteSubElement(const geo::Reference& part) const {
  const FormDrawing drawing(*this);
  const FormCorners corners = drawing.getCorners(part);
  const FormDrawing::Part is = drawing.getPart(part);
  if (is == FormDrawing::Part::None || corners.empty()) refuse("The reference names no part of the form.");
  if (is == FormDrawing::Part::Vertex || drawing.isConnectingEdge(part)) {
    const FormCorner &low = corners.front(), &high = corners.back();
    const CurveLoop& loop = drawing.loopOf(low);
    const int count = int(loop.curves.size());
    for (const FormDiagonal& d : diagonals) {
      // A diagonal joins the start of its side in one profile to the end of it in the other. begin
      // is the corner at the start, so end must be the next corner, which is 0 after the last one
      // of a closed loop.
      const FormCorner &begin = d.fromEnd ? high : low, &end = d.fromEnd ? low : high;
      if (drawing.isEnd(begin) || loop.origins[std::size_t(begin.number)].curve != d.curve ||
          end.number != (loop.isOpen() ? begin.number + 1 : (begin.number + 1) % count))
        continue;
      // Copied, as removeIf changes the array that d refers to. The loop is left at once for the
      // same reason.
      const int curve = d.curve;
      document().edit(*this)->diagonals.removeIf([&](const FormDiagonal& e) { return e.curve == curve; });
      return;
    }
    return removeCorner(low);
  }
  if (corners.front().profile != corners.back().profile) refuse("A side goes with its edges, not alone.");
  deleteProfile(corners[0].profile);
}

// --- locked profiles

void FormElem::setMasterProfileIndex(int profile) const {
  const Edit<FormElem> own = document().edit(*this);
  // The old lock is taken off first, and a negative number leaves the form unlocked.
  own->masterProfile = -1;
  own->lockedSteps = {};
  if (profile < 0) return;
  requireProfile(profile);
  const std::vector<Profile> shapes = getShapes();
  for (int i = 0; i < int(shapes.size()); ++i)
    if (i != profile && !canManipulateProfile(i)) refuse("A profile follows references, and keeps its own shape.");
  // From the master's plane, each stays as high as it is.
  const Vec normal = unit(areaVector(shapes[std::size_t(profile)][0])),
            foot = shapes[std::size_t(profile)][0].curves[0].from();
  // Only the height along the normal is kept, not a shift aside. With the master at 2 and the
  // others at 0 and 5, the steps are -2, 0 and 3 along the normal.
  for (const Profile& shape : shapes)
    own->lockedSteps.appendOne(geo::toXYZ(normal * dot(shape[0].curves[0].from() - foot, normal)));
  own->masterProfile = profile;
}

static Vec upwards(const FormElem& form) {  // the master's normal, on the side where the last profile stands
  // The sign of the normal depends on how the loop runs, so it is turned to point from the first
  // step to the last.
  const Vec normal = unit(areaVector(form.getShapes().at(std::size_t(form.masterProfile))[0]));
  const Vec way = geo::toVec(form.lockedSteps.last()) - geo::toVec(form.lockedSteps[0]);
  return dot(normal, way) < 0 ? -normal : normal;
}
// The height of the last or first profile over the master: steps of -2, 0 and 3 give a base offset
// of -2 and a top offset of 3. Empty where the form is not locked.
std::optional<double> FormElem::getOffset(bool top) const {
  if (!isLocked() || lockedSteps.empty()) return {};
  return dot(geo::toVec(top ? lockedSteps.last() : lockedSteps[0]), upwards(*this));
}
void FormElem::setOffset(bool top, double offset) {
  const std::optional<double> now = getOffset(top);
  if (!now) refuse("The profiles of the form are not locked.");
  const int last = lockedSteps.size() - 1, moved = top ? last : 0;
  if (!canManipulateProfile(moved)) refuse("The profile follows references, and can only be changed with them.");
  // Only the difference is added, so a top offset that goes from 3 to 5 lengthens the step by 2.
  lockedSteps[moved] = geo::toXYZ(geo::toVec(lockedSteps[moved]) + upwards(*this) * (offset - *now));
  if (masterProfile == moved) masterProfile = top ? 0 : last;  // they are all alike: another one leads, and it follows
}
std::optional<double> FormElem::getTopOffset() const { return getOffset(true); }
std::optional<double> FormElem::getBaseOffset() const { return getOffset(false); }
void FormElem::setTopOffset(double offset) { setOffset(true, offset); }
void FormElem::setBaseOffset(double offset) { setOffset(false, offset); }

// --- drawn out

void FormElem::drawOut(Vec by) const {
  copyShape(0, 1, Trf::move(by));
  if (canManipulateProfile(0)) return;
  const Edit<FormElem> own = document().edit(*this);  // what follows a reference takes the other end along
  own->masterProfile = 0;
  own->lockedSteps = {XYZ(), geo::toXYZ(by)};
}

void FormElem::thicken(Vec by) const {
  if (!isOpen()) refuse("The form has a volume already.");
  if (length(by) < geo::kShortCurve) refuse("A form of no thickness.");
  // Read once before anything is drawn, so each row is closed from the shape that it had at the
  // start.
  const std::vector<Profile> shapes = getShapes();
  if (!shapes[0][0].isOpen()) return drawOut(by);
  for (int i = 0; i < int(shapes.size()); ++i) {  // each row gets another side, at that distance
    if (!canManipulateProfile(i)) refuse("The profile follows references, and can only be changed with them.");
    Profile closed = shapes[std::size_t(i)];
    CurveLoop& row = closed[0];
    // Taken before the row grows, and reversed so that the outline runs on: a row from (0, 0) to
    // (4, 0) with by (0, 1) goes up to (4, 1), back to (0, 1) and down to (0, 0).
    const CurveLoop back = row.transformed(Trf::move(by)).reversed();
    int tag = 0;
    // The curves of the row keep their tags, and the new sides count on from the greatest one.
    for (const geo::Origin& o : row.origins) tag = std::max(tag, o.curve);
    const auto add = [&](const Curve& c) {
      row.curves.push_back(c);
      row.origins.push_back({{}, ++tag});
    };
    const Vec start = row.curves[0].from(), end = row.curves.back().to();
    add(Curve::line(end, end + by));
    for (const Curve& c : back.curves) add(c);
    add(Curve::line(start + by, start));
    draw(i, closed);
  }
}

}  // namespace Vantrel::Engine
