/*
 * Cuts the openings of a file into walls and sets doors and windows in them. An opening is
 * measured along each piece of its wall, and the piece that holds most of it gets either the
 * insert or a bare hole. The ledger's record of what was made decides which openings still need a
 * hole, so the fillings have to be placed before the empty openings are cut. Doors and windows
 * that were not tried by then go into the nearest wall around them. The last part draws a family
 * for an insert: its hole, its fixed sizes and the swings of its leaves.
 */
#include "engine/ifcimport/inserts.h"
#include <algorithm>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/families/ControlIconElem.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/loop.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/openings/openings.h"
#include "engine/parameters/parameters.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/styles/GStyleElem.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

constexpr double kFrame = 0.25;  // a door may be so much larger or smaller than the hole that it fills

// --- holes

// Along a wall, whose left side is told. None: they are an upright rectangle, or enclose nothing.
static std::vector<Curve> ownOutline(std::vector<Curve> curves, Vec left) {
  const geo::CurveLoop loop{std::move(curves), {}};
  // Left × up is the wall's own direction, so the frame has its x axis along the wall and its z
  // axis upright. A rectangle that stands askew in it is no box and keeps its outline.
  if (loop.curves.empty() || loop.rectangle({{}, cross(left, {0, 0, 1}), {0, 0, 1}})) return {};
  // The profile is built only for its checks. A loop that it rejects yields no outline, and
  // addHole then cuts the rectangle of the hole's extents instead.
  try {
    geo::Profile({&loop, 1}, left);
  } catch (const geo::GeometryError&) { return {}; }
  return loop.curves;
}

// The ring lies in the plane of a wall, with u along it. The extents count from start, so a corner
// at u = 12 with start 10 is 2 along; heights and outline stay in the coordinates of the document.
WallHole holeAlong(const geo::Frame& plane, const geo::Ring& ring, double start) {
  WallHole hole;
  std::vector<Vec> corners;
  for (const geo::Side& side : ring) {
    hole.along.add(side.at.u - start), hole.height.add(plane.at(side.at).z);
    corners.push_back(plane.at(side.at));
  }
  hole.outline = ownOutline(geo::CurveLoop::polygon(corners).curves, -plane.z());
  return hole;
}

// For straight walls only, as it takes the direction from the two ends of the axis. In this plane
// u is the way from the start of the axis and v the height above the foot. Its z axis points to
// the right of the wall, which is why others negate it to get the left.
geo::Frame middleOf(const VWall& wall) {
  const Vec from = wall.axis->from(), way = unit(wall.axis->to() - from), up{0, 0, 1};
  return {Vec{from.x, from.y, wall.getFoot()} + cross(up, way) * wall.getMiddle(), way, up};
}

// To the left of a straight wall's line: from where to where the wall itself lies, and a body.
static Interval sidesOf(const VWall& wall) { return {wall.getLeft() - wall.getWidth(), wall.getLeft()}; }
// The z part of way × offset is the distance to the left, negative to the right. For a wall along
// x, a corner that lies 0.5 further in y gives 0.5, which can be compared with sidesOf.
static Interval acrossWall(const VWall& wall, const IFCBody& body) {
  const Vec from = wall.axis->from(), way = unit(wall.axis->to() - from);
  Interval across;
  for (const Vec p : body.points) across.add(cross(way, p - from).z);
  return across;
}

// Measures a body along the wall. None: it has no points or lies beyond an end. It keeps two
// measures apart: within is how much of the wall's line the body covers, by which addOpenings
// picks a piece, and along is where the hole really goes, which may pass the ends.
static std::optional<WallHole> holeIn(const VWall& wall, const IFCBody& body) {
  if (body.points.empty()) return {};
  WallHole hole;
  const Curve& line = *wall.axis;
  Interval inside;
  for (const Vec p : body.points) {
    hole.height.add(p.z);
    inside.add(line.length(line.start(), line.closest({p.x, p.y, line.from().z}).parameter));
  }
  // Taken from the closest points on the line, so that of several pieces the one that the opening
  // covers most has the largest value.
  hole.within = inside.size();
  if (line.kind() == Curve::Kind::line) {
    const Interval across = acrossWall(wall, body), sides = sidesOf(wall);
    // Such a hole is still returned, but with nothing within it loses to a piece that really holds
    // some of the opening.
    if (across.from > sides.to || across.to < sides.from) hole.within = 0;  // it is another side's
  }
  // It goes straight across, also in a round wall.
  const double middle = line.kind() == Curve::Kind::line ? 0 : inside.middle();
  // A straight wall is measured from its start. A round one is measured on the tangent at the
  // middle of what is covered: with the middle at 10, a corner 2 further on that tangent is at 12.
  const auto foot = line.at(line.parameterAt(middle));
  for (const Vec p : body.points) hole.along.add(middle + dot(p - foot.point, unit(foot.d1)));
  const double beyond = wall.getWidth();  // so far a corner may go on
  // With a width of 1 and a length of 20, a hole that begins at 20.5 still belongs to the wall,
  // and one that begins at 21.5 does not.
  const bool isBeside = hole.along.to < -beyond || hole.along.from > line.length() + beyond;
  return isBeside ? std::nullopt : std::optional(hole);
}

// Whether nothing but corners of the box lies in it, as in most holes.
static bool isBox(const WallHole& hole, const VWall& wall, const IFCBody& body) {
  constexpr double kSlip = 0.005;
  const Vec from = wall.axis->from(), way = unit(wall.axis->to() - from);
  int corners = 0;  // a bit for each
  for (const Vec p : body.points) {
    const double u = dot(p - from, way);
    const bool isRight = u > hole.along.middle(), isHigh = p.z > hole.height.middle();
    if (std::abs(u - (isRight ? hole.along.to : hole.along.from)) > kSlip ||
        std::abs(p.z - (isHigh ? hole.height.to : hole.height.from)) > kSlip)
      return false;
    // The number of the corner is 0 to 3, twice isRight plus isHigh, so the upper right one sets
    // bit 3, which is 8.
    corners |= 1 << (2 * isRight + isHigh);
  }
  // All four bits must be there, 1 + 2 + 4 + 8. A triangle that uses just three corners of its box
  // passes the test in the loop but ends here with a bit missing.
  return corners == 15;
}

// As it is drawn through the wall, or as the middle of that cuts it. Of a round wall, all holes are rectangles.
static std::vector<Curve> outlineIn(const VWall& wall, const WallHole& hole, IFCSource& from,
                                    const IFCAnyHandle& opening, const IFCBody& body) {
  // An empty outline stands for a rectangle, which addHole cuts from the extents alone.
  if (wall.axis->kind() != Curve::Kind::line || isBox(hole, wall, body)) return {};
  const geo::Frame plane = middleOf(wall);
  const Vec left = -plane.z();
  // A single sweep straight across the wall, in either direction, has the same outline at every
  // depth, so its loop can be taken as drawn, with its arcs. Other bodies are cut by the middle
  // plane below and give a polygon.
  if (body.isSwept() && body.sweeps.size() == 1 && std::abs(dot(unit(body.sweeps[0].by), left)) > 1 - geo::kNear)
    return ownOutline(body.sweeps[0].loops.at(0), left);
  const std::vector<geo::Region> section = from.getSection(opening, plane);
  if (section.empty()) return {};
  const auto sizeOf = [](const geo::Region& r) { return area(r.outer); };
  // Where the cut falls into several regions, the largest by its outer ring counts. The start is 0
  // because only the outline is used, not the extents along the wall.
  return holeAlong(plane, std::ranges::max_element(section, {}, sizeOf)->outer, 0).outline;
}

static Vec pointAt(const VWall& wall, double along, double height) {
  const Vec p = wall.axis->at(wall.axis->parameterAt(along)).point;
  return {p.x, p.y, height};
}

// An outline goes before the rectangle. For the rectangle, heights are turned into heights above
// the foot: with the foot at 10, a hole from 13 to 17 goes from 3 to 7. On a round wall the
// extents come from a tangent and can pass the ends of the axis, so they are cut to its length.
ElementId addHole(ADocument& document, const VWall& wall, const WallHole& hole) {
  if (!hole.outline.empty()) return FamilyOpening::create(document, wall, hole.outline);
  const bool isRound = wall.axis->kind() != Curve::Kind::line;
  const Interval along = isRound ? hole.along.common({0, wall.axis->length()}) : hole.along;
  const double foot = wall.getFoot();
  return WallRectOpening::create(document, wall, geo::Vec2{along.from, hole.height.from - foot},
                                 geo::Vec2{along.to, hole.height.to - foot});
}

// What has cut that hole already, as a door does that stands in another wall at the same place. Invalid: nothing.
static ElementId cutterOf(const VWall& wall, const WallHole& hole) {
  const auto shape = wall.document().overview<WallJoints>().getShape(wall);
  if (!shape) return {};
  constexpr double kSlip = 0.02;
  // The openings of the shape are measured from where the shape begins, which need not be where
  // the axis does; start makes up for the difference.
  const double start = dot(shape->from - wall.axis->from(), unit(wall.axis->to() - wall.axis->from()));
  for (const HostOpening& o : shape->openings) {
    Interval along, height;
    for (const geo::Vec2 p : o.boundary) along.add(start + p.u), height.add(shape->from.z + p.v);
    const auto isAll = [](const Interval& there, const Interval& cut, double from,
                          double to) {  // of it within the wall
      return std::abs(there.from - std::max(cut.from, from)) < kSlip &&
             std::abs(there.to - std::min(cut.to, to)) < kSlip;
    };
    // Along the wall both ends must agree as they are. In height the cut is first limited to the
    // wall: in a wall from 0 to 10, a door that cuts from 0 to 12 matches a hole from 0 to 10.
    if (isAll(hole.along, along, -INFINITY, INFINITY) &&
        isAll(hole.height, height, shape->from.z, shape->from.z + shape->height))
      return o.id;
  }
  return {};
}

// --- doors and windows

std::string operationOf(const IFCSource& from, const IFCAnyHandle& door) {
  const IFCAnyHandle style = from.getType(door);
  const std::string told = from.file.isA(style, "IfcDoorStyle") ? from.literalOf(style, "OperationType") : "";
  return told == "NOTDEFINED" ? "" : told;
}
// Compares without underscores and in capitals, so SINGLE_SWING_LEFT becomes SINGLESWINGLEFT
// before it meets the name of the type's own operation, seen as it is or mirrored.
bool opensAs(const FamilySymbol& type, bool isMirrored, std::string operation) {
  std::erase(operation, '_');
  std::string own = nameOf(operationOf(type, isMirrored));
  for (char& c : own) c = char(std::toupper(c));
  return own == operation;
}

// It opens to where the y axis of its placement leads, as ours do to their front, and has its hinges on the same side.
static void turnInsert(ADocument& document, const FamilyInstance& made, const Trf& place, bool isMirrored) {
  document.regenerate();  // now it stands in its wall
  // The front of a family is on the negative side of its y axis, as drawSwings has it. So the
  // instance is right when its y axis points against that of the placement, and has to be turned
  // when both point the same way.
  const bool isTurned = dot(made.getTrf().y, place.y) > 0;
  if (!isTurned && !isMirrored) return;
  const auto insert = document.edit(made);
  // Turning by half a circle flips both axes, since flipping y alone would also move the hinges to
  // the other side. Mirroring flips x once more: turned and mirrored leaves only y flipped,
  // mirrored alone only x.
  insert->flippedX = isTurned != isMirrored;
  insert->flippedY = isTurned;
}

// What a door or a window measures: as it is told, where its hole or its body bear that out. In a stack of walls, each
// has but a part of the hole; some doors have none.
static Interval spanOf(double told, const Interval* hole, const Interval& body) {
  const auto fits = [](double size, const Interval& span) { return std::abs(size - span.size()) < kFrame; };
  const bool hasBody = body.size() > 0;
  // The hole counts if there is no body to compare, or if the body or the told size is about as
  // large as it. Otherwise the body does, as with a hole that is only part of a larger one.
  const bool isWhole = hole && (!hasBody || fits(hole->size(), body) || fits(told, *hole));
  Interval own = isWhole ? *hole : body;
  // A size that is not told arrives as 0 and seldom fits, so what was measured is kept.
  if (!fits(told, own)) return own;
  // Where the wall ends, so does the hole: the body tells to which side more of it would be.
  const auto [low, high] = std::minmax({own.from + told / 2, own.to - told / 2});
  // The told size may slide between both ends of the span. A hole from 0 to 3 with 3.2 told allows
  // middles from 1.4 to 1.6; a body from 0 to 3.2 pulls it to 1.6, so the result is 0 to 3.2.
  const double middle = isWhole && hasBody ? std::clamp(body.middle(), low, high) : own.middle();
  return {middle - told / 2, middle + told / 2};
}

static std::vector<Curve> upright(double left, double right, double low, double high) {
  const Vec corners[]{{left, 0, low}, {right, 0, low}, {right, 0, high}, {left, 0, high}};
  return geo::CurveLoop::polygon(corners).curves;
}

// In the axes of what fills it: as the file shows it, where that is all of it.
static std::vector<Curve> holeFor(const WallHole* hole, const Interval& along, const Interval& height,
                                  const Trf& toFamily, Vec way) {
  const auto fits = [](const Interval& a, const Interval& b) {
    return std::abs(a.from - b.from) < kFrame && std::abs(a.to - b.to) < kFrame;
  };
  const double width = along.size();
  // The origin of the family is at the middle of the insert and at its foot, so a hole made from
  // the sizes alone goes from minus half the width to plus half, and up from 0.
  if (!hole || !fits(hole->along, along) || !fits(hole->height, height))
    return upright(-width / 2, width / 2, 0, height.size());
  if (hole->outline.empty()) {  // there can be room around a door
    // If the wall runs against the x axis of the family, left and right change places. A hole from
    // 4 to 7.3 around a door with its middle at 5.6 is -1.6 to 1.7, or -1.7 to 1.6 in a wall that
    // runs the other way.
    const double side = toFamily.vector(way).x < 0 ? -1 : 1;
    const auto [left, right] = std::minmax(
        {side * (hole->along.from - along.middle()), side * (hole->along.to - along.middle())});
    return upright(left, right, hole->height.from - height.from, hole->height.to - height.from);
  }
  std::vector<Curve> outline;
  for (const Curve& c : hole->outline) outline.push_back(c.transformed(toFamily));
  return outline;
}

// Places a door or window in the wall; hole is null if no opening leads to it, and then its own
// body gives place and size. Invalid: it is neither of the two, has no width along the wall, or no
// type was found for it. A type of its own, shaped as in the file, is tried first, and one chosen
// by operation and size after that.
static ElementId addInsert(IFCImport& in, const VWall& wall, const IFCAnyHandle& product, const WallHole* hole) {
  IFCSource& from = in.from;
  ADocument& document = in.document;
  const bool isDoor = from.file.isA(product, "IfcDoor");
  if (!isDoor && !from.file.isA(product, "IfcWindow")) return {};
  const IFCBody body = from.getCutBody(product);
  const WallHole room = holeIn(wall, body).value_or(WallHole());
  if (!hole && !(room.along.size() > 0)) return {};
  const auto told = [&](const char* attribute) { return from.lengthOf(product, attribute).value_or(0); };
  const Interval along = spanOf(told("OverallWidth"), hole ? &hole->along : nullptr, room.along),
                 height = spanOf(told("OverallHeight"), hole ? &hole->height : nullptr, room.height);
  const Vec at = pointAt(wall, along.middle(), height.from);
  const ElementId storey = in.levelOf(product, height.from).id();
  const auto add = [&](const FamilySymbol& symbol, bool isMirrored) -> const FamilyInstance& {
    const ElementId made = FamilyInstance::create(document, geo::toXYZ(at), symbol, &wall, storey,
                                                  StructuralType::NonStructural);
    turnInsert(document, document.at<FamilyInstance>(made), from.getPlace(product), isMirrored);
    return document.at<FamilyInstance>(made);
  };
  const BuiltInCategory category = isDoor ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Windows;
  IFCInsert own{along.size(), height.size(), {}, operationOf(from, product)};
  if (const FamilySymbol* some = in.types.insert(category, product, own)) {
    const FamilyInstance& made = add(*some, false);
    const Vec way = unit(wall.axis->at(wall.axis->parameterAt(along.middle())).d1);
    // The hole is needed in the axes of the family, which are known only from an instance that
    // already stands and is turned. That is why it is filled in after add.
    own.hole = holeFor(hole, along, height, *made.getTrf().inverse(), way);
    if (in.pieces.shapeInsert(made, product, body, own)) return made.id();
    // The first try has to go before another type is placed, or two inserts would stand in the
    // same hole.
    document.remove({made.id()});
  }
  const FamilySymbol* symbol = in.types.symbol(category, product, own.operation, own.width, own.height);
  if (!symbol) return {};
  // Mirrored only if the type opens as told when mirrored and not as it is. If neither fits, it
  // stays unmirrored.
  return add(*symbol, !opensAs(*symbol, false, own.operation) && opensAs(*symbol, true, own.operation)).id();
}

// Some files cut one opening out of two walls, and what fills it stands in one of them.
static bool fillsAnother(const IFCImport& in, const IFCAnyHandle& insert, std::span<const VWall* const> walls) {
  const auto* made = in.ledger.findMade<FamilyInstance>(insert);
  return made && !(made->hostId == ElementId()) &&
         std::ranges::none_of(walls, [&](const VWall* w) { return w->id() == made->hostId; });
}

// The depth of the opening is compared with what the shape of the host and the sides of the wall
// element have in common, so a wall that is thinner in the file than the element is judged by the
// thinner one. Round walls are never taken for niches here.
static bool isNiche(const VWall& wall, const IFCBody& host, const IFCBody& opening) {
  if (wall.axis->kind() != Curve::Kind::line) return false;
  const Interval whole = acrossWall(wall, host), sides = sidesOf(wall);
  return !leadsThrough(acrossWall(wall, opening), whole.common(sides));
}

// Goes over the openings of one product, whose wall may stand as several pieces; there must be at
// least one. Without areEmpty it places what fills them. With it, it cuts those that nothing made
// has filled, so this run has to follow the other, also for the walls that share an opening.
void addOpenings(IFCImport& in, std::span<const VWall* const> pieces, const IFCAnyHandle& product, bool areEmpty) {
  for (const IFCAnyHandle& opening : in.from.getOpenings(product)) {
    const VWall* wall = pieces[0];
    std::optional<WallHole> hole;
    const IFCAnyHandle insert = in.from.getInsert(opening);
    const auto findHole = [&] {
      const IFCBody body = in.from.getBody(opening);
      if (body.points.empty()) throw InvalidOperationException("The file shows no shape of the hole.");
      for (const VWall* piece : pieces) {
        const std::optional<WallHole> there = holeIn(*piece, body);
        // Only a larger share replaces a piece, so the earlier one wins a tie. For an opening that
        // covers 0.5 of one piece and 2.5 of the next, the second is taken.
        if (there && (!hole || there->within > hole->within)) hole = there, wall = piece;
      }
      if (!hole) throw InvalidOperationException("The hole lies beside its wall.");
      // This waits until the wall is chosen, as the outline is cut in the middle plane of that
      // wall.
      hole->outline = outlineIn(*wall, *hole, in.from, opening, body);
    };
    if (!areEmpty && insert.hasValue() && !in.ledger.isMade(insert))
      in.ledger.take(insert, [&] {
        findHole();
        return addInsert(in, *wall, insert, &*hole);
      });
    const bool isFilled = insert.hasValue() && in.ledger.isMade(insert),
               isBeside = isFilled && fillsAnother(in, insert, pieces);
    // An insert cuts its own wall, so its opening needs nothing more there. If it stands in
    // another wall, this one still needs the hole.
    if (areEmpty && (!isFilled || isBeside))
      in.ledger.take(opening, [&] {
        findHole();
        if (!insert.hasValue() && isNiche(*wall, in.from.getBody(product), in.from.getBody(opening)))
          throw InvalidOperationException(kNiche);
        // A hole that something else has cut already is not cut twice: the opening is then
        // answered by the id of its cutter. Where an insert was told but not made, a hole is cut
        // without that search.
        const ElementId cutter = insert.hasValue() && !isBeside ? ElementId() : cutterOf(*wall, *hole);
        return cutter != ElementId() ? cutter : addHole(in.document, *wall, *hole);
      });
  }
}

// Has to come after addOpenings, since it passes over what the ledger has tried. The walls are
// sorted into a grid by their boxes in plan, so that each door or window is compared only with
// those near its middle.
void addInsertsWithoutOpenings(IFCImport& in, std::span<const VWall* const> walls) {
  geo::PlanGrid nearby;
  for (std::size_t i = 0; i < walls.size(); ++i) {
    geo::Outline box;
    for (const Vec p : walls[i]->axis->tessellate()) box.add(p);
    nearby.insert(int(i), geo::Box2{{box.min.x, box.min.y}, {box.max.x, box.max.y}}.grown(walls[i]->getWidth()));
  }
  for (const char* const entity : {"IfcDoor", "IfcWindow"})
    for (const IFCAnyHandle& product : in.from.all(entity)) {
      if (in.ledger.isTried(product)) continue;
      in.ledger.take(product, [&]() -> ElementId {
        const geo::Outline box = in.from.getBody(product).box();
        if (box.isEmpty()) throw InvalidOperationException(kNoShape);
        const Vec middle = (box.min + box.max) / 2;
        const VWall* host = nullptr;
        double least = INFINITY;
        nearby.eachNear({{middle.x, middle.y}, {middle.x, middle.y}}, [&](int number) {
          const VWall& wall = *walls[std::size_t(number)];
          const auto foot = wall.axis->at(wall.axis->closest({middle.x, middle.y, wall.axis->from().z}).parameter);
          // From the middle of the body to the middle of the wall's thickness, not to its axis,
          // which may lie at a side.
          const Vec beside = foot.point + cross(Vec{0, 0, 1}, unit(foot.d1)) * wall.getMiddle() - middle;
          const double away = length(Vec{beside.x, beside.y, 0});
          // With a width of 0.5, the middle of the body may be up to 0.5 away from that of the
          // wall: half the width and kFrame. Of several such walls the nearest is taken.
          const bool isWithin = away < wall.getWidth() / 2 + kFrame && middle.z > wall.getFoot() &&
                                middle.z < wall.getFoot() + wall.height;
          if (isWithin && away < least) least = away, host = &wall;
        });
        if (!host) throw InvalidOperationException("It stands in no wall.");
        return addInsert(in, *host, product, nullptr);
      });
    }
}

// --- their families

namespace {

struct Leaf {  // seen along the way into which the door opens
  const char* operation;
  double hinge, edge;              // -1: at the left end of its hole, 1: at the right one
  bool isAhead, isBehind = false;  // to where it opens
};
// A door with two leaves has two rows, each with its edge at 0, the middle of the hole. An
// operation without a row gets no swing.
constexpr Leaf leaves[] = {
    {"SINGLE_SWING_LEFT", -1, 1, true},
    {"SINGLE_SWING_RIGHT", 1, -1, true},
    {"DOUBLE_SWING_LEFT", -1, 1, true, true},
    {"DOUBLE_SWING_RIGHT", 1, -1, true, true},
    {"DOUBLE_DOOR_SINGLE_SWING", -1, 0, true},
    {"DOUBLE_DOOR_SINGLE_SWING", 1, 0, true},
    {"DOUBLE_DOOR_DOUBLE_SWING", -1, 0, true, true},
    {"DOUBLE_DOOR_DOUBLE_SWING", 1, 0, true, true},
    {"DOUBLE_DOOR_SINGLE_SWING_OPPOSITE_LEFT", -1, 0, true},
    {"DOUBLE_DOOR_SINGLE_SWING_OPPOSITE_LEFT", 1, 0, false, true},
    {"DOUBLE_DOOR_SINGLE_SWING_OPPOSITE_RIGHT", -1, 0, false, true},
    {"DOUBLE_DOOR_SINGLE_SWING_OPPOSITE_RIGHT", 1, 0, true},
};

}  // namespace

// For plans: each leaf as it stands open, and the way that it takes. A door opens to the front of its family.
static void drawSwings(ADocument& family, const IFCInsert& door, const geo::Outline& body) {
  const SketchPlane* plane = nullptr;
  const auto draw = [&](const Curve& line, BuiltInCategory part) {
    // The plane is made with the first line, so a family without swings gets none.
    if (!plane) plane = &family.at<SketchPlane>(SketchPlane::create(family, {}));
    const auto made = family.edit(
        family.at<CurveElem>(CurveElem::create(*plane, line, CurveElementType::SymbolicCurve)));
    made->visibility.model = false;
    const auto category = Category::find(family, part);
    const GStyleElem* style = category ? category->getGStyle(Tarsil::DB::GraphicsStyleType::Projection) : nullptr;
    if (style) made->styleId = style->id();
  };
  for (const Leaf& leaf : leaves) {
    if (door.operation != leaf.operation) continue;
    // The table looks towards the front, along negative y, where left is positive x; hence the
    // minus signs. For a single leaf hinged left in a width of 3, the hinge is at 1.5, the edge at
    // -1.5 and the leaf 3 wide.
    const double hinge = -leaf.hinge * door.width / 2, edge = -leaf.edge * door.width / 2,
                 wide = std::abs(edge - hinge);
    const double side = edge > hinge ? 1 : -1, part = std::sqrt(0.5) * wide;
    for (const double way : {-1.0, 1.0}) {
      if (!(way < 0 ? leaf.isAhead : leaf.isBehind)) continue;
      const double foot = way < 0 ? body.min.y : body.max.y;
      const Vec open{hinge, foot + way * wide, 0};
      draw(Curve::line({hinge, foot, 0}, open), BuiltInCategory::OST_DoorsPanelProjection);
      // A quarter circle around the hinge, from the end of the open leaf to the closed edge. The
      // third point lies on it at 45 degrees, √0.5 of the leaf's width away from the hinge in both
      // directions: about 2.12 for a leaf of 3.
      draw(Curve::arc(open, {edge, foot, 0}, {hinge + side * part, foot + way * part, 0}),
           BuiltInCategory::OST_DoorsOpeningProjection);
    }
  }
}

// The operation must have RIGHT in it, as replace throws when nothing is found. Hole and operation
// change together, so SINGLE_SWING_RIGHT becomes SINGLE_SWING_LEFT with its outline mirrored too.
IFCInsert IFCInsert::mirrored() const {
  IFCInsert other = *this;
  for (Curve& c : other.hole) c = c.transformed(kMirror);
  other.operation.replace(other.operation.find("RIGHT"), 5, "LEFT");
  return other;
}

// "Single swing left"
static std::string wordsOf(std::string operation) {
  for (std::size_t i = 0; i < operation.size(); ++i)
    operation[i] = operation[i] == '_' ? ' ' : i > 0 ? char(std::tolower(operation[i])) : operation[i];
  return operation;
}

// Arcs count with their bulge, not just their ends. Without curves the box stays empty.
geo::Outline IFCInsert::boxOfHole() const {
  geo::Outline box;
  for (const Curve& c : hole)
    for (const Vec p : c.tessellate()) box.add(p);
  return box;
}

// Expects a family document with exactly one wall and one plan view, and a hole that is already in
// the axes of the family.
void IFCInsert::drawIn(ADocument& family, const FamilySymbol& type, const geo::Outline& body) const {
  const auto own = family.edit(*getOwnerFamily(family));  // it is as large as it is drawn: nobody can change that
  for (const auto& [id, size] : {std::pair(BuiltInParameter::FAMILY_WIDTH_PARAM, width),
                                 {BuiltInParameter::FAMILY_HEIGHT_PARAM, height},
                                 {BuiltInParameter::FAMILY_THICKNESS_PARAM, body.max.y - body.min.y}})
    if (size > geo::kShortCurve) own->formulas[id] = {FormulaStep{.number = size, .text = {}, .parameterId = {}}};
  FamilyOpening::create(family, *family.only<VWall>(), hole);
  for (const bool isLevel : {false, true}) {  // users can flip it both ways
    const auto control = family.add<ControlIconElem>();
    control->shape = isLevel ? ControlShape::DoubleHorizontalArrow : ControlShape::DoubleVerticalArrow;
    control->ownerViewId = family.only<DBViewPlan>()->id();
    if (isLevel) control->baseDir = XYZ(1, 0, 0);
  }
  // Windows, and doors whose operation is not told, are finished here.
  if (operation.empty()) return;
  setParameterValue(type, BuiltInParameter::DOOR_OPERATION_TYPE, wordsOf(operation));
  drawSwings(family, *this, body);
}

}  // namespace Vantrel::Engine
