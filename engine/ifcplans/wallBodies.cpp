/*
 * Finds out where the walls of an IFC file run, how thick they are and how they end. bodiesOfWall
 * takes the file's own axis if that is one line or arc; failing that, it cuts the body at several
 * heights and has stripsOf look for straight or round pieces in the united plan. bodyOfWall
 * measures the body's points along and across the direction found. Once the walls have been read,
 * endWhereOthersAre compares their lines with each other and moves ends to where they cross.
 * WallBody::place comes last and moves the line by toLine.
 */
#include "engine/ifcplans/wallBodies.h"
#include <algorithm>
#include "engine/geometry/box.h"
#include "engine/geometry/loop.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcplans/gaps.h"
#include "engine/ifcplans/wallStrips.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

geo::Frame WallBody::plane() const { return {line.from(), unit(line.to() - line.from()), {0, 0, 1}}; }

// middle is counted to the left, where the cross product points. If the layers have their middle
// 0.1 to the left of the file's axis, the line goes back by 0.1 to the right.
Vec WallBody::toLine() const { return middle ? aside - cross(Vec{0, 0, 1}, plane().x) * middle : aside; }

WallPlace WallBody::place() const {
  WallPlace place;
  const Curve its = line.transformed(geo::Trf::move(toLine()));
  place.line = {flat(its.from()), flat(its.to())};
  // The radius carries the way round as its sign: it is negative where the circle's own z points
  // down.
  if (const auto* arc = std::get_if<geo::Ellipse>(&its.shape()))
    place.line.bend = {flat(arc->frame.origin), std::copysign(arc->rx, arc->frame.z().z)};
  // The left face as seen from the moved line: middle 0.1 and thickness 0.3 give 0.25, which
  // leaves 0.05 on the right.
  place.left = middle + thickness / 2, place.width = thickness;
  place.base = height.from, place.top = height.to;
  place.isOutlined = slopes;
  place.free = free;
  return place;
}

// --- how it is read

namespace {

Vec level(Vec v) { return {v.x, v.y, 0}; }

// From where to where its layers lie, across its axis. Another wall in the same place can have taken some of them.
Interval layersOf(const IFCSource& from, const IFCAnyHandle& product, Vec origin, Vec left) {
  // Positions count along left from the origin of the coordinates, like those of the body's points
  // in bodyOfWall, so both can be compared. Without a layer set usage, or with layers in another
  // direction than AXIS2, the interval stays empty.
  const IFCAnyHandle use = from.getMaterial(product);
  Interval layers;
  if (!from.file.isA(use, "IfcMaterialLayerSetUsage") || from.literalOf(use, "LayerSetDirection") != "AXIS2")
    return layers;
  const double thickness = from.getThickness(from.file.getHandle(use, "ForLayerSet"));
  // side turns offsets along the wall's own y into offsets to the left. An offset of 0.1 and a
  // thickness of 0.3 with NEGATIVE run from 0.1 to -0.2.
  const double side = dot(from.getPlace(product).y, left) < 0 ? -1 : 1,
               start = from.lengthOf(use, "OffsetFromReferenceLine").value_or(0),
               end = start + (from.literalOf(use, "DirectionSense") == "NEGATIVE" ? -thickness : thickness);
  for (const double at : {start, end}) layers.add(dot(origin, left) + side * at);
  return layers;
}

// Its axis, if that is a line or an arc. More than half a circle comes in pieces.
std::optional<Curve> axisOf(IFCSource& from, const IFCAnyHandle& product) {
  const std::vector<Curve> pieces = from.getAxis(product);
  if (pieces.size() == 1) return pieces[0];
  const auto circleOf = [](const Curve& c) {
    return c.kind() == Curve::Kind::arc ? std::get_if<geo::Ellipse>(&c.shape()) : nullptr;
  };
  // At i = 0 the first piece is compared with itself, which turns away one that is no arc before
  // the others are held against it. They must share its centre and radius, and begin where the one
  // before ends.
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const geo::Ellipse *first = circleOf(pieces[0]), *next = circleOf(pieces[i]);
    constexpr double kSame = 1e-3;
    if (!next || distance(first->frame.origin, next->frame.origin) > kSame || std::abs(first->rx - next->rx) > kSame ||
        (i > 0 && distance(pieces[i - 1].to(), pieces[i].from()) > kSame))
      return {};
  }
  // Start, end and a point between them tell an arc only while the ends lie apart, so a closed
  // circle is refused. The end of the first piece serves as the point between.
  if (pieces.empty() || distance(pieces.front().from(), pieces.back().to()) < geo::kShortCurve) return {};
  return Curve::arc(pieces.front().from(), pieces.back().to(), pieces.front().to());
}

std::array<bool, 2> freeEndsOf(IFCSource& from, const IFCAnyHandle& product) {
  std::array<bool, 2> free{};
  // An end is free only if its property is there and is 0; without the property it may join.
  for (const IFCProperty& p : from.getProperties(product, kWallEndSet))
    for (const std::size_t end : {0, 1}) free[end] |= p.name == kJoinsAt[end] && p.value == ParameterValue(0);
  return free;
}

void requireLength(const Curve& line) {  // a full circle has none, either
  // Put as a negation so that a length which is not a number is refused as well.
  if (!(distance(line.from(), line.to()) >= geo::kShortCurve)) throw InvalidOperationException("It has no length.");
}

struct WallWay {  // in which it runs
  std::optional<Curve> axis{};
  bool isTold = false;  // by the file, which may say as well where its layers lie
  Vec otherwise{};      // where there is no axis
};

// A straight axis gives the direction, otherwise told.otherwise does; an arc has its own branch
// and returns early. It throws where there are no points or no length.
WallBody bodyOfWall(IFCSource& from, const IFCAnyHandle& product, const WallWay& told) {
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  WallBody wall;
  wall.free = freeEndsOf(from, product);
  wall.isAxisTold = told.isTold;
  wall.isUpright = body.isSwept() && body.sweeps.size() == 1 && !body.foot.empty();
  for (const Vec p : body.points) wall.height.add(p.z), wall.box.add(p);
  wall.slopes = !wall.isUpright && (body.isCombined || std::ranges::any_of(body.faces, hasSlope));
  const std::optional<Curve>& axis = told.axis;
  if (axis && axis->kind() == Curve::Kind::arc) {
    const auto& circle = std::get<geo::Ellipse>(axis->shape());
    // The distances of the points from the centre span the wall: 9 to 10 gives a width of 1 and a
    // line of radius 9.5. Its angles stay those of the axis.
    Interval across;
    for (const Vec p : body.points) across.add(length(level(p - circle.frame.origin)));
    geo::Frame middle = circle.frame;
    middle.origin = level(middle.origin);
    wall.width = wall.thickness = across.size();
    wall.line = Curve::arc(middle, across.middle(), axis->start(), axis->end());
    wall.isUpright = true;  // no plane runs through its middle
    for (const int end : {0, 1}) wall.ends[std::size_t(end)].at = flat(end ? axis->to() : axis->from());
    requireLength(wall.line);
    return wall;
  }
  const bool isStraight = axis && axis->kind() == Curve::Kind::line;
  const Vec way = level(isStraight ? axis->to() - axis->from() : told.otherwise);
  if (length(way) < geo::kNear) throw InvalidOperationException("It has no length.");
  const Vec along = unit(way), left{-along.y, along.x, 0};
  Interval reach, across;
  for (const Vec p : body.points) reach.add(dot(p, along)), across.add(dot(p, left));
  if (isStraight) {  // walls that meet do so with their axes: their bodies reach further, or not so far
    wall.foot = axis->from().z;
    const Interval ends{dot(axis->from(), along), dot(axis->to(), along)};
    // An end cut askew stops at a different place on each face, so the points are parted into the
    // right and the left one. With faces that start at -0.2 and 0 and an axis that starts at 0,
    // the body goes 0.2 beyond it at most and 0.1 in the mean.
    std::array<Interval, 2> sides;
    for (const Vec p : body.points) sides[dot(p, left) > across.middle()].add(dot(p, along));
    const double start = (sides[0].from + sides[1].from) / 2, stop = (sides[0].to + sides[1].to) / 2;
    Interval foot;
    for (const Vec p : body.points)
      if (p.z < wall.height.from + kRounded) foot.add(dot(p, along));
    wall.ends = {{{flat(axis->from()), ends.from - reach.from, ends.from - start, ends.from - foot.from},
                  {flat(axis->to()), reach.to - ends.to, stop - ends.to, foot.to - ends.to}}};
    // From here on the axis tells the length. The ends above need the reach of the body, so they
    // must be taken before.
    reach = ends;
    const Interval layers = told.isTold ? layersOf(from, product, axis->from(), left) : Interval();
    // Layers count if they are wider than the body and flush with it on one side. With a body from
    // 0 to 0.3 and layers from 0 to 0.5, before is 0 and behind 0.2: aside becomes 0.1 to the
    // left, and thickness 0.5.
    const double before = across.from - layers.from, behind = layers.to - across.to;
    constexpr double kExactly = 0.005;
    if (layers.size() > across.size() + kExactly && std::min(before, behind) > -kExactly &&
        std::min(before, behind) < kExactly)
      wall.aside = left * (layers.middle() - across.middle()), wall.thickness = layers.size();
  }
  wall.width = across.size();
  wall.thickness = std::max(wall.thickness, wall.width);
  // How far the middle of the layers lies to the left of the axis. An offset within kOffLine is
  // dropped as rounding, and so is one that puts the axis outside the layers: the line then runs
  // through their middle.
  const double middle = isStraight && told.isTold ? across.middle() + dot(wall.aside - axis->from(), left) : 0;
  if (std::abs(middle) > kOffLine && std::abs(middle) < wall.thickness / 2 + kOffLine) wall.middle = middle;
  // along and left are both level, so the line lies at height 0 wherever the axis was drawn.
  wall.line = Curve::line(along * reach.from + left * across.middle(), along * reach.to + left * across.middle());
  requireLength(wall.line);
  return wall;
}

std::vector<geo::Region> sectionAt(IFCSource& from, const IFCAnyHandle& product, const Interval& height, double part) {
  return from.getSection(product, {{0, 0, height.from + part * height.size()}, {1, 0, 0}, {0, 1, 0}});
}

}  // namespace

std::vector<WallBody> bodiesOfWall(IFCSource& from, const IFCAnyHandle& product) {
  if (const std::optional<Curve> axis = axisOf(from, product)) return {bodyOfWall(from, product, {axis, true})};
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  Interval height;  // of what is left of it: many programs draw it far higher than the roof that cuts it
  const geo::Outline box = body.box();
  const IFCBody rest = from.getCutBody(product);
  for (const Vec p : rest.points.empty() ? body.points : rest.points) height.add(p.z);
  if (height.size() < geo::kShortCurve) throw InvalidOperationException("It has no height.");
  std::vector<geo::Region> plan;
  // A door of 2.1 in a wall 3 high does not reach the cuts at 2.4 and 2.91, so these close the gap
  // it leaves in the lower ones.
  for (const double part : {0.03, 0.2, 0.35, 0.5, 0.65, 0.8, 0.97})  // doors and slopes take some of it
    plan = united(std::move(plan), sectionAt(from, product, height, part));
  std::vector<WallStrip> strips;
  for (geo::Region& piece : plan) {
    if (!simplify(piece, kRounded)) continue;
    const std::vector<WallStrip> its = stripsOf(piece);
    // A single piece that gives no strips discards those of the others too, as they would show
    // only a part of the wall.
    if (its.empty()) strips.clear();
    if (its.empty()) break;
    strips.insert(strips.end(), its.begin(), its.end());
  }
  // The union of the cuts can be wider than each of them, for instance where a body leans. For a
  // strip 1 wide, the cut at half height must span more than 0.95.
  const auto isAsThickInTheMiddle = [&](const WallStrip& s) {
    Interval across;
    const Vec way = unit(s.line.to() - s.line.from());
    for (const geo::Region& r : sectionAt(from, product, height, 0.5))
      for (const geo::Side& side : r.outer) across.add(cross(flat(way), side.at));
    return across.size() > 0.95 * s.width;
  };
  // Only the direction of the strip is passed on; length and width come from the points of the
  // body.
  if (strips.size() == 1 && strips[0].line.kind() == Curve::Kind::line && isAsThickInTheMiddle(strips[0]))
    return {bodyOfWall(from, product, {.otherwise = strips[0].line.to() - strips[0].line.from()})};
  // Here are no strips, or one straight strip that failed the test above. The x axis of the wall's
  // placement is the last resort for its direction. A single arc goes on to the loop below.
  if (strips.size() < 2 && (strips.empty() || strips[0].line.kind() == Curve::Kind::line)) {
    const IFCBody whole = from.getCutBody(product);
    if (whole.isKnown && !whole.isCombined) throw InvalidOperationException("No wall here is of such a shape.");
    return {bodyOfWall(from, product, {.otherwise = from.getPlace(product).x})};
  }
  std::vector<WallBody> bodies;
  for (const WallStrip& s : strips) {
    // Each strip gets the height and the box of the whole body. isAxisTold stays false, so
    // endWhereOthersAre may move both ends freely.
    WallBody& wall = bodies.emplace_back(WallBody{s.line, s.width, height});
    wall.thickness = s.width;
    wall.box = box;
    wall.isUpright = s.line.kind() != Curve::Kind::line ||
                     (body.sweeps.size() == 1 && body.isSwept() && !body.foot.empty());
  }
  return bodies;
}

constexpr double kSlip = 0.05;  // of programs that end axes
// Whether it goes on from its axis, and further at one of its sides: another wall has cut it there.
static bool isAskewAt(const WallBody& wall, std::size_t end) {
  // A square end reaches equally far on both sides, so beyond equals middle. Values of 0.4 and 0.2
  // tell of a slant.
  const WallOutlines::End& its = wall.ends[end];
  return its.beyond > kSlip && its.beyond - its.middle > kSlip;
}

void endWhereOthersAre(IFCSource& from, WallBodies& bodies) {
  // These pointers lead into the vectors of bodies, which must not grow while they are in use. The
  // index here is also the number in the grid, so each body is inserted there before it is
  // appended here.
  std::vector<std::pair<IFCAnyHandle, WallBody*>> all;
  geo::PlanGrid nearby;
  const auto boxOf = [](const WallBody& w) {
    geo::Outline box;
    for (const Vec p : w.line.tessellate()) box.add(p);
    return geo::Box2{{box.min.x, box.min.y}, {box.max.x, box.max.y}}.grown(w.width);
  };
  for (auto& [product, its] : bodies)
    for (WallBody& body : its) nearby.insert(int(all.size()), boxOf(body)), all.emplace_back(product, &body);
  // New ends are applied only after the loop, so that each wall is compared with the lines as they
  // were, in whatever order they come.
  std::vector<std::pair<std::size_t, std::array<Vec, 2>>> moved;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const WallBody& own = *all[i].second;
    if (own.line.kind() != Curve::Kind::line) continue;
    if (own.isAxisTold && !isAskewAt(own, 0) && !isAskewAt(own, 1)) continue;
    const Vec aside = own.isAxisTold ? own.toLine() : Vec{};
    const std::array<Vec, 2> ends{own.line.from() + aside, own.line.to() + aside};
    std::array<Vec, 2> meets = ends;
    std::array<double, 2> nearest{INFINITY, INFINITY};
    const Vec2 start = flat(ends[0]), way = flat(unit(ends[1] - ends[0]));
    nearby.eachNear(boxOf(own), [&](int number) {
      const WallBody& other = *all[std::size_t(number)].second;
      // Walls on different storeys do not meet: their heights have to overlap by more than
      // kNarrow.
      const bool isAside = other.height.from > own.height.to - kNarrow || other.height.to < own.height.from + kNarrow;
      if (&other == &own || isAside || other.line.kind() != Curve::Kind::line) return;
      const Vec2 its = flat(unit(other.line.to() - other.line.from())),
                 away = flat(other.line.from() + other.toLine()) - start;
      const double turn = cross(way, its);
      if (std::abs(turn) < kAskew) return;
      // Distances from the start of each line to the crossing. Apart from kNarrow, widths of 0.4
      // and 0.6 give a reach of 0.5 at a right angle, but 1 at 30 degrees, where the bodies
      // overlap for longer.
      const double here = cross(away, its) / turn, there = cross(away, way) / turn,
                   reach = (own.width + other.width) / 2 / std::abs(turn) + kNarrow;
      if (there < -reach || there > other.line.length() + reach) return;
      for (const std::size_t end : {0, 1}) {
        const double apart = std::abs(here - (end ? own.line.length() : 0));
        if (apart > reach || apart >= nearest[end]) continue;
        nearest[end] = apart;
        // Twice the excess over the mean is the step between the two faces. A cut along the other
        // wall makes a step of the width times the cotangent of the angle: 1 for a width of 1 at
        // 45 degrees.
        const double askew = 2 * (own.ends[end].beyond - own.ends[end].middle);
        const bool isCutAlong = std::abs(askew - own.width * std::abs(dot(way, its) / turn)) < kSlip,
                   goesOn = isAskewAt(own, end) && isCutAlong && apart > kSlip &&
                            (end ? here > own.line.length() : here < 0);
        // An axis from the file moves only outwards, to a wall that has cut its body. A line that
        // the file does not tell goes to the crossing, be it further in or out.
        meets[end] = own.isAxisTold && !goesOn ? ends[end] : ends[0] + unit(ends[1] - ends[0]) * here;
      }
    });
    if (distance(meets[0], meets[1]) > geo::kShortCurve && meets != ends) moved.emplace_back(i, meets);
  }
  for (const auto& [number, ends] : moved) try {
      const auto& [product, body] = all[number];
      const Vec foot{0, 0, body->isAxisTold ? body->foot : body->height.from};
      // One of several pieces only gets its new line. A single body is measured again, as its
      // ends, aside and middle depend on the axis; if that throws, the assignment has not happened
      // and the old body stays.
      if (bodies.at(product).size() > 1) body->line = Curve::line(ends[0], ends[1]);
      else *body = bodyOfWall(from, product, {Curve::line(ends[0] + foot, ends[1] + foot), body->isAxisTold});
    } catch (const std::exception&) {}  // it ends where its body does
}

}  // namespace Vantrel::Engine
