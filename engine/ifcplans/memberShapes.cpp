// What a file shows of a beam or a column: its line, its section, and how its ends are cut.
#include <algorithm>
#include <cmath>
#include "engine/families/notches.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/prisms.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcplans/IFCMember.h"
#include "engine/solids/bend.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

// In the box, x and y are measured across and z along the normal of the frame.
static geo::Outline sectionBox(const IFCBody& body, const Frame& across) {
  return body.box(*Trf{across.x, across.y, across.z(), across.origin}.inverse());
}

static bool isLonger(const IFCBody& body, Vec way) {  // than it is wide
  const geo::Outline box = sectionBox(body, Frame::onNormal({}, way));
  return box.max.z - box.min.z > std::max(box.max.x - box.min.x, box.max.y - box.min.y);
}

// Where all of it is drawn out the same way.
static std::optional<Vec> wayOfMember(const IFCBody& body) {
  // Sweeps count as one member when they share direction, length and starting plane; then the
  // first stands for all. A plate drawn out through its thickness fails at isLonger: 4 wide and 1
  // deep is not a member.
  if (!body.isKnown || !body.shells.empty() || body.sweeps.empty()) return {};
  const Vec by = body.sweeps[0].by, way = unit(by);
  const double start = dot(body.sweeps[0].loops[0][0].from(), way);
  for (const IFCSweep& s : body.sweeps)
    if (!near(s.by, by, kRounded) || std::abs(dot(s.loops[0][0].from(), way) - start) > kRounded) return {};
  return isLonger(body, way) ? std::optional(way) : std::nullopt;
}
// Of a body that is given by its faces alone, the longest edge leads along it.
static std::optional<Vec> wayOfLongestEdge(const IFCBody& body) {
  const Vec longest = longestEdgeOf(body.faces);
  return length(longest) > geo::kShortCurve && isLonger(body, unit(longest)) ? std::optional(unit(longest))
                                                                             : std::nullopt;
}

// Its placement says how it is turned about its line: else one profile would be another in each direction.
static Trf axesAlong(Vec way, const Trf& own, bool isColumn) {
  // Finds a second direction that is not parallel to the way, so that the cross products below
  // have a length. The way becomes z for a column and x for a beam. The origin stays zero: callers
  // set it to the start of the line before they use the inverse.
  const auto isAlong = [&](Vec axis) { return length(cross(unit(axis), way)) < 1e-6; };
  Vec aside = isAlong(own.x) ? own.z : isAlong(own.z) ? own.y : isAlong(own.y) ? own.z : Vec{0, 0, 1};
  if (isColumn) aside = isAlong(own.x) ? own.y : own.x;
  if (isAlong(aside)) aside = isColumn ? Vec{1, 0, 0} : Vec{0, 1, 0};
  // Takes off what runs along the way, which makes the two directions square to each other even
  // where the placement is skew.
  aside = unit(aside - way * dot(aside, way));
  return isColumn ? Trf{aside, cross(way, aside), way, {}} : Trf{way, cross(aside, way), aside, {}};
}

// Sections are kept at this standard length, not at that of the member; whoever needs the real
// body extrudes by the length of the line.
static Vec usualLengthOf(const IFCMember& member) {
  return Vec{member.isColumn ? 0.0 : 1.0, 0, member.isColumn ? 1.0 : 0.0} * kUsualLength;
}
// Gives it with the chords that the file has for its bends.
static IFCFace drawSection(IFCMember& member, const IFCAnyHandle& item, const std::vector<std::vector<Curve>>& loops) {
  const Vec by = usualLengthOf(member), way = unit(by);
  const Trf toFamily = *member.axes.inverse();
  // Slides the profile along the way until its first point lies in the plane of zero. A profile
  // drawn 0.5 along the member moves back by 0.5, while its place across stays.
  const Trf toStart = Trf::move(-way * dot(toFamily.point(loops[0][0].from()), way)) * toFamily;
  IFCSweep& drawn = member.section.emplace_back(IFCSweep{{}, by, item});
  IFCFace chords;
  for (const std::vector<Curve>& loop : loops) {
    chords.push_back(cornersOf(loop, toStart));
    drawn.loops.emplace_back();
    for (const Curve& c : loop) drawn.loops.back().push_back(c.transformed(toStart));
  }
  return chords;
}
// Where profiles are drawn, their bends consist of other chords than in the file: so those of the file are asked.
static bool isWhatIsLeft(const IFCMember& member, std::vector<IFCFace> sections) {
  // Extrudes the file's own chords to the length of the line, takes the notches away and compares
  // the rest with what the file shows. If they agree, section and notches explain the whole body.
  // If no solid is left, they do not.
  const Vec end = unit(usualLengthOf(member)) * member.line.length();
  std::vector<IFCFace> whole, left;
  for (IFCFace& section : sections) addSweep(whole, std::move(section), end);
  const geo::SolidPtr solid = withoutNotches(solidOf(whole), member.notches, {}, end);
  if (solid) addFaces(left, *solid);
  return solid && isSameProfile(bulkOf(left, {}), member.shown);
}

static IFCFace drawSection(IFCMember& member, const geo::Region& region) {
  // The region is measured from the line of the member, with the same two axes as the plane in
  // which readMember cuts it: x and y for a column, y and z for a beam.
  const Frame start = member.isColumn ? Frame() : Frame{{}, {0, 1, 0}, {0, 0, 1}};
  IFCSweep& drawn = member.section.emplace_back(IFCSweep{{}, usualLengthOf(member), {}});
  IFCFace chords;
  geo::eachRing(region, [&](const geo::Ring& ring) {
    drawn.loops.push_back(curvesAround(ring, start));
    chords.emplace_back();
    for (const geo::Side& side : ring) chords.back().push_back(start.at(side.at));
  });
  return chords;
}
// Of what will be drawn. None: it cannot be drawn so.
static std::optional<IFCBulk> bulkAsDrawn(const IFCMember& member) try {
  // Notches are taken off while the member is still straight, and bending comes last. A missing
  // solid, a failed bend or a GeometryError gives none, so callers need another measure to fall
  // back on.
  const Vec end = unit(usualLengthOf(member)) * member.line.length();
  geo::Rep drawn;
  for (const IFCSweep& section : member.section) {
    std::vector<geo::CurveLoop> loops;
    for (const std::vector<Curve>& loop : section.loops)
      for (loops.emplace_back(); const Curve& c : loop) loops.back().append(c);
    geo::SolidPtr solid = withoutNotches(geo::extrude(loops, unit(end), length(end)), member.notches, {}, end);
    if (!solid) return {};
    drawn.nodes.push_back({.shape = std::move(solid)});
  }
  if (!member.isBent()) return bulkOf(drawn);
  const geo::RepPtr bent = geo::bent(drawn, member.whole().transformed(*member.axes.inverse()));
  return bent ? std::optional(bulkOf(*bent)) : std::nullopt;
} catch (const geo::GeometryError&) { return {}; }
static bool isRound(const IFCMember& member) {
  const auto isBend = [](const Curve& c) { return c.kind() != Curve::Kind::line; };
  const auto hasBends = [&](const std::vector<Curve>& loop) { return std::ranges::any_of(loop, isBend); };
  return std::ranges::any_of(member.section, [&](const IFCSweep& s) { return std::ranges::any_of(s.loops, hasBends); });
}

// A rectangle on an arc may be told by its plan, which is drawn out to its height. None: it is another one.
static std::optional<IFCTurn> turnOfPlan(const IFCSweep& sweep) {
  // The plan must have exactly two straight ends, and its other curves must be arcs about one
  // centre. The larger radius marks the outer edge, which may be split into several arcs. The
  // result is the rectangle that stands on one end, with the angle by which it turns about the
  // upright axis to the other.
  if (sweep.loops.size() != 1) return {};
  const Vec up = unit(sweep.by);
  std::vector<const Curve*> arcs, ends;
  for (const Curve& c : sweep.loops[0]) (c.kind() == Curve::Kind::line ? ends : arcs).push_back(&c);
  if (ends.size() != 2 || arcs.size() < 2) return {};
  const auto circleOf = [](const Curve* c) { return std::get_if<geo::Ellipse>(&c->shape()); };
  const auto isAround = [&](const Curve* c) {
    const geo::Ellipse* circle = circleOf(c);
    return c->kind() == Curve::Kind::arc && near(circle->frame.origin, circleOf(arcs[0])->frame.origin, kExact);
  };
  // The first arc is itself tested first, so its centre is not asked for unless it is an arc.
  if (!std::ranges::all_of(arcs, isAround)) return {};
  const Vec middle = circleOf(arcs[0])->frame.origin;
  const auto radiusOf = [&](const Curve* c) { return circleOf(c)->rx; };
  const double outer = radiusOf(*std::ranges::max_element(arcs, {}, radiusOf));
  double angle = 0;
  const Curve* first = nullptr;  // of its outer arcs, counterclockwise
  for (const Curve* c : arcs) {
    // Just the outer arcs add to the angle: the inner ones cover it a second time.
    if (radiusOf(c) < outer - kExact) continue;
    angle += c->end() - c->start();
    for (const Curve* end : ends)
      for (const Vec p : {end->from(), end->to()}) {
        const bool begins = near(p, c->from(), kExact);
        if (!begins && !near(p, c->to(), kExact)) continue;
        // The direction in which the arc leaves this point. If it agrees with the counterclockwise
        // tangent, the turn starts here, and the straight end that touches it becomes the
        // rectangle's foot.
        const Vec way = begins ? c->at(c->start()).d1 : -c->at(c->end()).d1;
        if (dot(cross(up, p - middle), way) > 0) first = end;
      }
  }
  // That end must point at the centre. Otherwise the section would not be square to the arc.
  if (!first || length(cross(first->to() - first->from(), first->from() - middle)) > kExact * outer) return {};
  const Vec a = first->from(), b = first->to();
  return IFCTurn{{geo::CurveLoop::polygon(std::array{a, b, b + sweep.by, a + sweep.by}).curves}, middle, up, angle};
}

// On an arc that its section follows.
static std::optional<IFCMember> readBent(IFCSource& from, const IFCAnyHandle& product, const IFCBody& body,
                                         const IFCTurn& turn, const IFCAnyHandle& item) {
  // A negative angle turns the axis over, so that from here on the member runs counterclockwise
  // about up and the size of the angle is enough.
  const Vec up = unit(turn.along) * std::copysign(1.0, turn.angle);
  const auto asideOf = [&](Vec p) { return p - turn.from - up * dot(p - turn.from, up); };
  // The farthest start of a curve gives the direction from the axis of the turn to the section. A
  // section that lies on the axis has none, and more than half a circle is refused.
  Vec out;
  for (const Curve& c : turn.loops[0])
    if (const Vec aside = asideOf(c.from()); length(aside) > length(out)) out = aside;
  if (length(out) < geo::kShortCurve || std::abs(turn.angle) > geo::kPi + geo::kNear) return {};
  const Frame start{turn.from, unit(out), up};
  geo::Outline section;
  for (const Vec p : cornersOf(turn.loops[0])) section.add({start.in(p).u, start.in(p).v, 0});
  const std::vector<Curve> drawn = from.getAxis(product);
  const Trf own = from.getPlace(product);
  // Its line runs through its section, where the file says so.
  geo::Vec2 at{(section.min.x + section.max.x) / 2, (section.min.y + section.max.y) / 2};
  for (const Vec told : {own.origin, drawn.size() == 1 ? drawn[0].from() : own.origin}) {
    // Radius and height alone are compared, so a point anywhere along the arc will do, not just
    // one at its start. The start of a single drawn axis comes second and wins over the placement
    // if both lie within the section.
    const geo::Vec2 there{length(asideOf(told)), dot(told - turn.from, up)};
    if (there.u > section.min.x - kRounded && there.u < section.max.x + kRounded &&
        there.v > section.min.y - kRounded && there.v < section.max.y + kRounded)
      at = there;
  }
  IFCMember m;
  const Vec middle = turn.from + up * at.v, way = cross(up, start.x);
  // The arc starts at zero in the direction of the section. With a radius of 10 and a quarter
  // turn, the line is about 15.7 long.
  m.line = Curve::arc({middle, start.x, way}, at.u, 0, std::abs(turn.angle));
  m.axes = axesAlong(way, own, false);
  m.axes.origin = m.line.from();
  drawSection(m, item, turn.loops);
  const auto* arc = drawn.size() == 1 ? std::get_if<geo::Ellipse>(&drawn[0].shape()) : nullptr;
  // A drawn arc is taken as the axis if centre and radius agree; it may still start or end
  // elsewhere than the body. It is reversed where it runs the other way round.
  if (arc && near(arc->frame.origin, middle, kRounded) && std::abs(arc->rx - at.u) < kRounded) {
    const bool isAgainst = dot(arc->frame.z(), up) < 0;
    m.axis = isAgainst ? drawn[0].reversed() : drawn[0];
    const Vec from = m.axis->from() - middle;  // there, its axes have turned
    // If the drawn arc starts 10 degrees before the body, this turns the axes back by 10 degrees.
    // The section is stored in these axes and needs no change.
    m.axes = Trf::turn(middle, up, std::atan2(dot(from, way), dot(from, start.x))) * m.axes;
  }
  m.shown = bulkAsDrawn(m).value_or(bulkOf(body.faces, *m.axes.inverse()));
  return m;
}

// A column without this property counts as not bearing. Other members are not asked.
bool bears(IFCSource& from, const IFCAnyHandle& column) {
  return std::ranges::any_of(from.getProperties(column), [](const IFCProperty& p) {
    return p.set == "Pset_ColumnCommon" && p.name == "LoadBearing" && p.value == ParameterValue(1);
  });
}

// Reads direction, line, section and notches in that order, since each step builds on those
// before. Arcs go their own way through readBent. None comes back for a body that is unknown,
// combined or empty, and where no direction or no section is found.
std::optional<IFCMember> readMember(IFCSource& from, const IFCAnyHandle& product) {
  const IFCBody body = from.getCutBody(product);
  if (!body.isKnown || body.isCombined || body.points.empty()) return {};
  const bool isColumn = from.file.isA(product, "IfcColumn");
  if (!isColumn && body.sweeps.empty() && body.shells.size() == 1 && body.shells[0].turn)
    return readBent(from, product, body, *body.shells[0].turn, body.shells[0].item);
  if (!isColumn && body.shells.empty() && body.sweeps.size() == 1)
    if (const auto turn = turnOfPlan(body.sweeps[0])) return readBent(from, product, body, *turn, body.sweeps[0].item);
  const std::vector<Curve> drawn = from.getAxis(product);
  const std::optional<Vec> square = wayOfMember(body);
  // Cuts can hide how a member was drawn out, so the body before them is asked when the cut one
  // shows no single way.
  const IFCBody uncut = square ? body : from.getBody(product);
  const std::optional<Vec> swept = square ? square : wayOfMember(uncut);
  IFCMember m;
  // A drawn line that is not parallel to the sweep, to about 1 in 10000, is not taken as the axis.
  if (drawn.size() == 1 && drawn[0].kind() == Curve::Kind::line &&
      (!swept || length(cross(unit(drawn[0].to() - drawn[0].from()), *swept)) < 1e-4))
    m.axis = drawn[0];
  const Trf own = from.getPlace(product);
  const std::optional<Vec> told = m.axis ? unit(m.axis->to() - m.axis->from()) : swept;
  // The order of trust is the drawn axis, then the sweep, then the longest edge.
  const std::optional<Vec> found = told ? told : wayOfLongestEdge(body);
  if (!found) return {};
  Vec way = *found;
  m.isColumn = isColumn;
  m.isBearing = !m.isColumn || bears(from, product);
  // A column is made to run upwards even against its axis. A beam keeps the direction of its axis;
  // without one, it follows the positive directions of its placement.
  if (m.isColumn ? way.z < 0 : !m.axis && dot(way, own.x + own.y + own.z) < 0) way = -way;
  m.axes = axesAlong(way, own, m.isColumn);
  // The frame starts at the origin of the model, so the box, the start and the ends of the axis
  // are all measured alike. Its normal is the way of the member.
  const Frame across = m.isColumn ? Frame{{}, m.axes.x, m.axes.y} : Frame{{}, m.axes.y, m.axes.z};
  const geo::Outline box = sectionBox(body, across);
  // On the line of its own placement, where that does not lie aside.
  const Vec start = m.axis ? m.axis->from() : own.origin;
  geo::Vec2 at = across.in(start);
  const bool isWithin = at.u > box.min.x - kRounded && at.u < box.max.x + kRounded && at.v > box.min.y - kRounded &&
                        at.v < box.max.y + kRounded;
  // A drawn axis keeps its place even outside the section; a mere placement that lies outside
  // gives way to the middle of the box.
  if (!m.axis && !isWithin) at = {(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
  Interval reach{box.min.z, box.max.z};
  // Taken before the axis widens the reach, so that the cut for the section lies halfway along the
  // body itself. With a body from 0.5 to 9.5 and an axis from 0 to 10, the line then runs from 0
  // to 10.
  const Vec middle = across.at(at, reach.middle());
  if (m.axis)
    for (const Vec end : {m.axis->from(), m.axis->to()}) reach.add(across.height(end));
  m.line = Curve::line(across.at(at, reach.from), across.at(at, reach.to));
  // Must be set before sections and notches, which are both brought into these axes by their
  // inverse.
  m.axes.origin = m.line.from();
  std::vector<IFCFace> sections;
  if (swept && length(cross(*swept, way)) < 1e-4)
    for (const IFCSweep& s : uncut.sweeps) sections.push_back(drawSection(m, s.item, s.loops));
  else
    for (geo::Region& region : from.getSection(product, {middle, across.x, across.y}))
      if (simplify(region, kExact)) sections.push_back(drawSection(m, region));
  // Without a section there is nothing to draw, and notchesOf would have no full width to compare
  // with.
  if (sections.empty()) return {};
  m.notches = notchesOf(m, body);
  m.shown = bulkOf(body.faces, *m.axes.inverse());
  // Bends drawn anew would differ from the chords in the file. Where the file's own chords prove
  // that section and notches are right, shown is therefore measured from what will be drawn.
  if (isRound(m) && isWhatIsLeft(m, std::move(sections))) m.shown = bulkAsDrawn(m).value_or(m.shown);
  return m;
}

}  // namespace Vantrel::Engine
