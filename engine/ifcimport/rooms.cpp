// Rooms. What their outlines show and no wall does, such as the end of an open kitchen, becomes a line that bounds
// them.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/geometry/heights.h"
#include "engine/geometry/segment.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcimport/subjects.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/placing.h"
#include "engine/rooms/PlanTopology.h"
#include "engine/rooms/RoomBounds.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/rooms/roomSlabs.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Its outline, and what it goes around: other rooms, or shafts.
using Foot = std::vector<std::vector<Curve>>;

// In the middles of the widest pieces of lines through the foot: a column may stand in the first one.
static std::vector<geo::Vec2> pointsWithin(const Foot& foot) {
  geo::Region area;
  Interval across;
  for (const std::vector<Curve>& loop : foot) {
    geo::Ring& ring = area.outer.empty() ? area.outer : area.holes.emplace_back();
    for (const Vec p : cornersOf(loop)) ring.push_back({flat(p)}), across.add(p.y);
  }
  std::vector<geo::Vec2> points;
  for (const double share : {0.4871, 0.7193, 0.2647, 0.8839, 0.1161}) {  // seldom through a corner
    const double y = across.from + across.size() * share;
    const std::vector<Interval> ways = stretchesAt(area, y);
    if (ways.empty()) continue;
    const Interval& widest = *std::ranges::max_element(ways, {}, &Interval::size);
    if (widest.size() > 0) points.push_back({widest.middle(), y});
  }
  return points;
}

// Of a body that is given by its faces: the largest piece of all that looks down at its foot. In a hall, the floor
// rises, or people stand on a stage; what looks down higher up hangs over a thicker wall.
static Foot footOf(const IFCBody& body, double low) {
  if (!body.foot.empty()) return body.foot;
  geo::Arrangement under(kRounded);
  const auto isUnder = [&](const IFCFace& face) {
    return areaVector(face).z < -kExact && std::ranges::min(face[0], {}, &Vec::z).z < low + kStage;
  };
  if (body.faces.size() <= kMostFaces)
    for (const IFCFace& face : mended(body.faces))
      for (const std::vector<Vec>& loop : isUnder(face) ? face : IFCFace())
        for (const auto& [from, to] : sidesOf(loop)) under.add(flat(to), flat(from), 0, geo::Arrangement::first);
  std::vector<geo::Region> regions = under.regions([](int times, int) { return times > 0; });
  std::erase_if(regions, [](geo::Region& r) { return !simplify(r, kRounded); });
  if (regions.empty()) regions = outlinesAt(low, body.faces);
  Foot foot;
  if (regions.empty()) return foot;
  const auto areaOf = [](const geo::Region& r) { return area(r); };
  eachRing(*std::ranges::max_element(regions, {}, areaOf), [&](const geo::Ring& ring) {
    std::vector<Curve>& outline = foot.emplace_back();
    for (const auto& [a, b] : sidesOf(ring)) outline.push_back(Curve::line({a.u, a.v, low}, {b.u, b.v, low}));
  });
  return foot;
}

using Chord = std::pair<Vec2, Vec2>;
// Those of its sides that may come as near to a curve.
static std::vector<Chord> sidesBeside(const geo::Region& region, const Curve& curve, double near) {
  geo::Outline box;
  for (const Vec p : curve.tessellate()) box.add(p);
  std::vector<Chord> beside;
  eachRing(region, [&](const geo::Ring& ring) {
    for (const auto& [a, b] : sidesOf(ring))
      if (std::min(a.u, b.u) <= box.max.x + near && std::max(a.u, b.u) >= box.min.x - near &&
          std::min(a.v, b.v) <= box.max.y + near && std::max(a.v, b.v) >= box.min.y - near)
        beside.emplace_back(a, b);
  });
  return beside;
}

constexpr double kPlaster = 0.2;  // outlines may run within the plaster, or end at it

// As far as the wall behind the plaster at which a side ends.
static Vec upToWall(Vec end, Vec way, const std::vector<Chord>& walls) {
  double least = INFINITY;
  for (const auto& [a, b] : walls) {
    const Vec2 wall = b - a, to = a - flat(end);
    const double turn = cross(flat(way), wall), ahead = cross(to, wall) / turn, share = cross(to, flat(way)) / turn;
    if (std::abs(turn) > geo::kParallel * length(wall) && ahead > 0 && share >= 0 && share <= 1)
      least = std::min(least, ahead);
  }
  return least < 1.5 * kPlaster ? end + way * (least + geo::kShortCurve) : end;
}

// The pieces of a side that run through the space between the walls.
static std::vector<Curve> openPieces(const Circuit* circuit, const Curve& side) {
  if (!circuit) return {side};
  const geo::Region& between = circuit->region;
  constexpr double kStep = 0.25, kMostSteps = 400;
  std::vector<Curve> pieces;
  const double length = side.length();
  const int steps = int(std::clamp(length / kStep, 1.0, kMostSteps));
  const std::vector<Chord> walls = sidesBeside(between, side, kPlaster);
  const auto isOpen = [&](int step) {
    const Vec p = side.at(side.parameterAt(length * (step + 0.5) / steps)).point;
    const auto isAside = [&](const Chord& wall) {
      return geo::distanceToSegment({p.x, p.y}, wall.first, wall.second) > kPlaster;
    };
    return std::ranges::all_of(walls, isAside) && geo::contains(between, {p.x, p.y});
  };
  for (int from = 0, to; from < steps; from = to + 1) {
    for (to = from; to < steps && isOpen(to);) ++to;
    if (to == from) continue;
    // It goes on to the wall at which it ends.
    const double more = kPlaster + length / steps, start = length * from / steps, end = length * to / steps;
    const Vec a = start < 2 * more ? side.from() : side.at(side.parameterAt(start - more)).point,
              b = end > length - 2 * more ? side.to() : side.at(side.parameterAt(end + more)).point;
    if (distance(a, b) <= 2 * kPlaster) continue;
    const Vec way = unit(b - a);
    pieces.push_back(Curve::line(upToWall(a, -way, walls), upToWall(b, way, walls)));
  }
  return pieces;
}

// Outlines follow the ends of walls, so they jump aside by some centimetres: there, lines would miss each other, or the
// wall at which they end. What is between them is closed.
static void joinEnds(std::vector<Curve>& lines, const geo::Region& between) {
  constexpr double kMost = 3 * kPlaster, kThere = 2 * geo::kShortCurve;
  const std::size_t count = lines.size();
  for (std::size_t i = 0; i < count; ++i)
    for (const Vec end : {lines[i].from(), lines[i].to()}) {
      Vec2 nearest;
      double least = INFINITY;
      const auto lookAt = [&](Vec2 a, Vec2 b) {
        const Vec2 way = b - a;
        const double share = std::clamp(dot(flat(end) - a, way) / dot(way, way), 0.0, 1.0);
        if (const double away = length(a + way * share - flat(end)); away < least)
          least = away, nearest = a + way * share;
      };
      for (std::size_t other = 0; other < lines.size(); ++other)
        if (other != i) lookAt(flat(lines[other].from()), flat(lines[other].to()));
      for (const auto& [a, b] : sidesBeside(between, lines[i], kMost)) lookAt(a, b);
      if (least < kThere || least > kMost) continue;
      const Vec2 beyond = nearest + (nearest - flat(end)) * (geo::kShortCurve / least);
      lines.push_back(Curve::line(end, {beyond.u, beyond.v, end.z}));
    }
}

static void drawOpenSides(ADocument& document, const RoomElem& room, const Foot& foot) {
  const PlanTopology& plan = document.overview<PlanTopologies>().of(room.getPlanKey());
  const Circuit* circuit = plan.at({room.point.get_X(), room.point.get_Y()});  // null: nothing encloses it
  const double height = document.at<Level>(room.levelId).elevation;
  std::vector<Curve> lines;
  for (const std::vector<Curve>& outline : foot)
    for (const Curve& side : outline)
      for (const Curve& c : openPieces(circuit, side))
        lines.push_back(c.transformed(geo::Trf::move({0, 0, height - c.from().z})));
  if (lines.empty()) return;
  if (circuit) joinEnds(lines, circuit->region);
  const ElementId plane = SketchPlane::create(document, {{0, 0, height}, {1, 0, 0}, {0, 1, 0}});
  for (const Curve& c : lines) {
    const ElementId made = CurveElem::create(document.at<SketchPlane>(plane), c, CurveElementType::RoomSeparation);
    const auto line = document.edit(document.at<CurveElem>(made));
    line->levelId = room.levelId;
    line->phaseCreated = room.phaseId;
  }
}

// Where a column stands, or a wall, another one of its points is free.
static void placeFreely(const RoomElem& room, const std::vector<geo::Vec2>& points) {
  const PlanTopology& plan = room.document().overview<PlanTopologies>().of(room.getPlanKey());
  if (plan.at({room.point.get_X(), room.point.get_Y()})) return;
  const auto isFree = [&](Vec2 p) { return plan.at(p) != nullptr; };
  if (const auto free = std::ranges::find_if(points, isFree); free != points.end())
    room.document().edit(room)->point = XYZ(free->u, free->v, room.point.get_Z());
}

namespace {
struct Shown {  // a room as its file shows it
  Foot foot;
  std::vector<geo::Vec2> points;  // none: people can place it
  geo::Heights heights;
  bool hasSlopes;
  ElementId levelId{};
};
}  // namespace

static Shown read(IFCSource& from, const IFCAnyHandle& space) {
  const IFCBody body = from.getCutBody(space);
  geo::Heights heights;
  for (const Vec p : body.points) heights.add({p.z, p.z});
  Foot foot = footOf(body, heights.low);
  if (body.points.empty()) {
    foot = {from.getAxis(space, "FootPrint")};
    const double height = foot[0].empty() ? 0 : foot[0][0].from().z;
    heights = {height, height};
  }
  std::vector<geo::Vec2> points = pointsWithin(foot);
  if (points.empty() && !body.points.empty()) throw InvalidOperationException("It has no level floor.");
  return {std::move(foot), std::move(points), heights, std::ranges::any_of(body.faces, hasSlope)};
}

using ShownRooms = std::map<IFCAnyHandle, Shown>;

// The plan of a level is cut at one height. Where one storey of the file holds two of rooms, the upper ones get a level
// of their own: else the lines that end them would cut those below.
static void findLevels(IFCImport& in, ShownRooms& rooms) {
  std::map<ElementId, std::vector<Shown*>> byStorey;
  for (auto& [space, room] : rooms) byStorey[in.levelOf(space, room.heights.low).id()].push_back(&room);
  for (auto& [storeyId, all] : byStorey) {
    std::ranges::stable_sort(all, {}, [](const Shown* room) { return room->heights.low; });
    const auto& storey = in.document.at<Level>(storeyId);
    ElementId levelId = storeyId;
    double head = INFINITY;  // of the lowest room on that level
    for (Shown* const room : all) {
      const auto& [low, high] = room->heights;
      if (low > RoomBounds::heightOf(in.document, levelId) && low > head - geo::kShortCurve) {
        levelId = addLevelWithin(in, storey, low).id();
        head = INFINITY;
      }
      room->levelId = levelId;
      if (!room->points.empty()) head = std::min(head, high);
    }
  }
}

static ElementId addRoom(IFCImport& in, const IFCAnyHandle& space, const Shown& shown) {
  ADocument& document = in.document;
  const auto& [low, high] = shown.heights;
  const bool isOfServices = in.from.textOf(space, "ObjectType") == kServiceSpace;
  const RoomElem::Plan plan{.kind = isOfServices ? RoomKind::Space : RoomKind::Room,
                            .phaseId = AllProjectPhases::getLastPhaseId(document)};
  const auto& level = document.at<Level>(shown.levelId);
  const bool isPlaced = !shown.points.empty();
  const ElementId made = isPlaced ? addRoom(document, plan, level.id(), shown.points[0])
                                  : RoomElem::create(document, plan);
  const std::string number = in.from.textOf(space, "Name"), name = in.from.textOf(space, "LongName");
  {
    const auto room = document.edit(document.at<RoomElem>(made));
    if (!number.empty()) room->number = number;
    if (!name.empty()) room->name = name;
    if (!isPlaced) {
      room->levelId = room->upperLevelId = level.id();
      return made;
    }
    room->baseOffset = low - level.elevation;
    if (high - low > geo::kShortCurve) room->upperOffset = high - level.elevation;  // else it is but an outline
    else room->upperOffset += room->baseOffset;
  }
  const auto& room = document.at<RoomElem>(made);
  document.regenerate();
  placeFreely(room, shown.points);
  drawOpenSides(document, room, shown.foot);
  placeFreely(room, shown.points);  // its own sides may be the first that enclose it
  return made;
}

void importRooms(IFCImport& in) {
  ShownRooms rooms;
  in.ledger.each("IfcSpace", [&](const IFCAnyHandle& space) {
    rooms.emplace(space, read(in.from, space));
    return ElementId();  // not yet
  });
  findLevels(in, rooms);
  for (const auto& [space, shown] : rooms) in.ledger.take(space, [&] { return addRoom(in, space, shown); });
  if (std::ranges::any_of(rooms, [](const auto& room) { return room.second.hasSlopes; }))  // roofs end them
    RoomSettings::set(in.document, RoomSettings::getBoundaryLocation(in.document), true);
}

}  // namespace Vantrel::Engine
