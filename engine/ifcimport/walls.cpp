// Walls. What stands in them comes with them: inserts.cpp
#include <algorithm>
#include "engine/curtains/CurtainWallType.h"
#include "engine/datums/Level.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/box.h"
#include "engine/geometry/loop.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcimport/faces.h"
#include "engine/ifcimport/gaps.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/regions.h"
#include "engine/ifcimport/WallOutlines.h"
#include "engine/ifcimport/wallStrips.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

struct WallBody {  // its middle line at height 0, and how far it reaches
  Curve line;
  double width = 0;
  Reach height;
  bool isUpright = true;  // seen from its side, it is a rectangle
  std::array<WallOutlines::End, 2> ends{};
  geo::Vec aside{};      // from there to the middle of its layers, of which others have taken some
  double thickness = 0;  // of these
  geo::Outline box{};
  bool slopes = false;     // some of its sides: a gable, and no wall that others have cut
  double foot = INFINITY;  // at which the file draws its axis
  bool isAxisTold = false;
};

Vec level(Vec v) { return {v.x, v.y, 0}; }

// From where to where its layers lie, across its axis. Another wall in the same place can have taken some of them.
Reach layersOf(const IFCSource& from, const IFCAnyHandle& product, Vec origin, Vec left) {
  const IFCAnyHandle use = from.getMaterial(product);
  Reach layers;
  if (!from.file.isA(use, "IfcMaterialLayerSetUsage") || from.literalOf(use, "LayerSetDirection") != "AXIS2")
    return layers;
  const double thickness = from.getThickness(from.file.getHandle(use, "ForLayerSet"));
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
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const geo::Ellipse *first = circleOf(pieces[0]), *next = circleOf(pieces[i]);
    constexpr double kSame = 1e-3;
    if (!next || distance(first->frame.origin, next->frame.origin) > kSame || std::abs(first->rx - next->rx) > kSame ||
        (i > 0 && distance(pieces[i - 1].to(), pieces[i].from()) > kSame))
      return {};
  }
  if (pieces.empty() || distance(pieces.front().from(), pieces.back().to()) < geo::kShortCurve) return {};
  return Curve::arc(pieces.front().from(), pieces.back().to(), pieces.front().to());
}

struct WallWay {  // in which it runs
  std::optional<Curve> axis{};
  bool isTold = false;  // by the file, which may say as well where its layers lie
  Vec otherwise{};      // where there is no axis
};

WallBody bodyOfWall(IFCSource& from, const IFCAnyHandle& product, const WallWay& told) {
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  WallBody wall;
  wall.isAxisTold = told.isTold;
  wall.isUpright = body.isSwept() && body.sweeps.size() == 1 && !body.foot.empty();
  for (const Vec p : body.points) wall.height.add(p.z), wall.box.add(p);
  wall.slopes = !wall.isUpright && (body.isCombined || std::ranges::any_of(body.faces, hasSlope));
  const std::optional<Curve>& axis = told.axis;
  if (axis && axis->kind() == Curve::Kind::arc) {
    const auto& circle = std::get<geo::Ellipse>(axis->shape());
    Reach across;
    for (const Vec p : body.points) across.add(length(level(p - circle.frame.origin)));
    geo::Frame middle = circle.frame;
    middle.origin = level(middle.origin);
    wall.width = wall.thickness = across.size();
    wall.line = Curve::arc(middle, across.middle(), axis->start(), axis->end());
    wall.isUpright = true;  // no plane runs through its middle
    for (const int end : {0, 1}) wall.ends[std::size_t(end)].at = flat(end ? axis->to() : axis->from());
    return wall;
  }
  const bool isStraight = axis && axis->kind() == Curve::Kind::line;
  const Vec way = level(isStraight ? axis->to() - axis->from() : told.otherwise);
  if (length(way) < geo::kNear) throw InvalidOperationException("It has no length.");
  const Vec along = unit(way), left{-along.y, along.x, 0};
  Reach reach, across;
  for (const Vec p : body.points) reach.add(dot(p, along)), across.add(dot(p, left));
  if (isStraight) {  // walls that meet do so with their axes: their bodies reach further, or not so far
    wall.foot = axis->from().z;
    const Reach ends{dot(axis->from(), along), dot(axis->to(), along)};
    std::array<Reach, 2> sides;
    for (const Vec p : body.points) sides[dot(p, left) > across.middle()].add(dot(p, along));
    const double start = (sides[0].from + sides[1].from) / 2, stop = (sides[0].to + sides[1].to) / 2;
    wall.ends = {{{flat(axis->from()), ends.from - reach.from, ends.from - start},
                  {flat(axis->to()), reach.to - ends.to, stop - ends.to}}};
    reach = ends;
    const Reach layers = told.isTold ? layersOf(from, product, axis->from(), left) : Reach();
    const double before = across.from - layers.from, behind = layers.to - across.to;
    constexpr double kExactly = 0.005;
    if (layers.size() > across.size() + kExactly && std::min(before, behind) > -kExactly &&
        std::min(before, behind) < kExactly)
      wall.aside = left * (layers.middle() - across.middle()), wall.thickness = layers.size();
  }
  wall.width = across.size();
  wall.thickness = std::max(wall.thickness, wall.width);
  wall.line = Curve::line(along * reach.from + left * across.middle(), along * reach.to + left * across.middle());
  return wall;
}

std::vector<geo::Region> sectionAt(IFCSource& from, const IFCAnyHandle& product, const Reach& height, double part) {
  return from.getSection(product, {{0, 0, height.from + part * height.size()}, {1, 0, 0}, {0, 1, 0}});
}

// Where a file says nothing of its axis, its plan does. What is no wall here stays what the file shows.
std::vector<WallBody> bodiesOfWall(IFCSource& from, const IFCAnyHandle& product) {
  if (const std::optional<Curve> axis = axisOf(from, product)) return {bodyOfWall(from, product, {axis, true})};
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  Reach height;
  geo::Outline box;
  for (const Vec p : body.points) height.add(p.z), box.add(p);
  if (height.size() < geo::kShortCurve) throw InvalidOperationException("It has no height.");
  std::vector<geo::Region> plan;
  for (const double part : {0.03, 0.2, 0.35, 0.5, 0.65, 0.8, 0.97})  // doors and slopes take some of it
    plan = united(std::move(plan), sectionAt(from, product, height, part));
  std::vector<WallStrip> strips;
  for (geo::Region& piece : plan) {
    if (!simplify(piece, kRounded)) continue;
    const std::vector<WallStrip> its = stripsOf(piece);
    if (its.empty()) strips.clear();
    if (its.empty()) break;
    strips.insert(strips.end(), its.begin(), its.end());
  }
  const auto isAsThickInTheMiddle = [&](const WallStrip& s) {
    Reach across;
    const Vec way = unit(s.line.to() - s.line.from());
    for (const geo::Region& r : sectionAt(from, product, height, 0.5))
      for (const geo::Side& side : r.outer) across.add(cross(flat(way), side.at));
    return across.size() > 0.95 * s.width;
  };
  if (strips.size() == 1 && strips[0].line.kind() == Curve::Kind::line && isAsThickInTheMiddle(strips[0]))
    return {bodyOfWall(from, product, {.otherwise = strips[0].line.to() - strips[0].line.from()})};
  if (strips.size() < 2 && (strips.empty() || strips[0].line.kind() == Curve::Kind::line)) {
    const IFCBody whole = from.getCutBody(product);
    if (whole.isKnown && !whole.isCombined) throw InvalidOperationException("No wall here is of such a shape.");
    return {bodyOfWall(from, product, {.otherwise = from.getPlace(product).x})};
  }
  std::vector<WallBody> bodies;
  for (const WallStrip& s : strips) {
    WallBody& wall = bodies.emplace_back(WallBody{s.line, s.width, height});
    wall.thickness = s.width;
    wall.box = box;
    wall.isUpright = s.line.kind() != Curve::Kind::line ||
                     (body.sweeps.size() == 1 && body.isSwept() && !body.foot.empty());
  }
  return bodies;
}

using WallBodies = std::map<IFCAnyHandle, std::vector<WallBody>>;

// Axes end where they meet. So do the lines of walls of which the file tells none: it shows where their bodies end.
void endWhereOthersAre(IFCSource& from, WallBodies& bodies) {
  std::vector<std::pair<IFCAnyHandle, WallBody*>> all;
  geo::PlanGrid nearby;
  const auto boxOf = [](const WallBody& w) {
    geo::Outline box;
    for (const Vec p : w.line.tessellate()) box.add(p);
    return geo::Box2{{box.min.x, box.min.y}, {box.max.x, box.max.y}}.grown(w.width);
  };
  for (auto& [product, its] : bodies)
    for (WallBody& body : its) nearby.insert(int(all.size()), boxOf(body)), all.emplace_back(product, &body);
  std::vector<std::pair<std::size_t, std::array<Vec, 2>>> moved;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const WallBody& own = *all[i].second;
    if (own.isAxisTold || own.line.kind() != Curve::Kind::line) continue;
    const std::array<Vec, 2> ends{own.line.from(), own.line.to()};
    std::array<Vec, 2> meets = ends;
    std::array<double, 2> nearest{INFINITY, INFINITY};
    const Vec2 start = flat(ends[0]), way = flat(unit(ends[1] - ends[0]));
    nearby.eachNear(boxOf(own), [&](int number) {
      const WallBody& other = *all[std::size_t(number)].second;
      const bool isAside = other.height.from > own.height.to - kNarrow || other.height.to < own.height.from + kNarrow;
      if (&other == &own || isAside || other.line.kind() != Curve::Kind::line) return;
      const Vec2 its = flat(unit(other.line.to() - other.line.from())), away = flat(other.line.from()) - start;
      const double turn = cross(way, its);
      if (std::abs(turn) < kAskew) return;
      const double here = cross(away, its) / turn, there = cross(away, way) / turn,
                   reach = (own.width + other.width) / 2 / std::abs(turn) + kNarrow;
      if (there < -reach || there > other.line.length() + reach) return;
      for (const std::size_t end : {0, 1}) {
        const double apart = std::abs(here - (end ? own.line.length() : 0));
        if (apart > reach || apart >= nearest[end]) continue;
        nearest[end] = apart;
        meets[end] = ends[0] + unit(ends[1] - ends[0]) * here;
      }
    });
    if (distance(meets[0], meets[1]) > geo::kShortCurve && meets != ends) moved.emplace_back(i, meets);
  }
  for (const auto& [number, ends] : moved) try {
      const auto& [product, body] = all[number];
      const Vec foot{0, 0, body->height.from};
      if (bodies.at(product).size() > 1) body->line = Curve::line(ends[0], ends[1]);
      else *body = bodyOfWall(from, product, {Curve::line(ends[0] + foot, ends[1] + foot)});
    } catch (const std::exception&) {}  // it ends where its body does
}

}  // namespace

// The walls as which a body stands here: one, as a rule. Holes that no opening names are seen in its outline alone.
namespace {
struct WallPiece {
  VWall::Plan plan;
  std::vector<WallHole> holes{};
};
}  // namespace
// Upright, along its middle.
static geo::Frame planeOf(const WallBody& body) {
  return {body.line.from(), unit(body.line.to() - body.line.from()), {0, 0, 1}};
}
static std::vector<WallPiece> piecesOf(WallOutlines& outlines, std::size_t number, const WallBody& body) {
  const auto upright = [&](double from, double to) {
    return VWall::Plan{body.line.transformed(geo::Trf::move({0, 0, from})), to - from};
  };
  if (body.isUpright) {
    const geo::Heights all = outlines.heightsOf(number);
    return {{upright(all.low, all.high)}};
  }
  const geo::Frame plane = planeOf(body);
  const Vec left = cross(Vec{0, 0, 1}, plane.x);
  std::vector<WallPiece> pieces;
  for (const geo::Region& piece : outlines.find(number)) {
    std::vector<Vec> corners;
    for (const geo::Side& side : piece.outer) corners.push_back(plane.at(side.at));
    const auto plan = VWall::planOf(geo::CurveLoop::polygon(corners), left);
    if (!plan) continue;
    WallPiece& made = pieces.emplace_back(*plan);
    const double start = std::ranges::min(piece.outer, {}, [](const geo::Side& s) { return s.at.u; }).at.u;
    for (const geo::Ring& ring : piece.holes) made.holes.push_back(holeAlong(plane, ring, start));
  }
  if (pieces.empty()) pieces.push_back({upright(body.height.from, body.height.to)});
  return pieces;
}

// Walls that end in one point form a corner, unless the file tells of joints, but of none there, and shows none.
static void freeEnds(IFCImporter& importer, const std::map<IFCAnyHandle, int>& stops) {
  const IFCSource& from = importer.from;
  std::set<std::pair<IFCAnyHandle, std::string>> joined;
  for (const IFCAnyHandle& joint : from.all("IfcRelConnectsPathElements"))
    for (const std::string side : {"Relating", "Related"})
      joined.emplace(from.file.getHandle(joint, side + "Element"), from.literalOf(joint, side + "ConnectionType"));
  std::set<std::pair<ElementId, int>> freed;
  for (const auto& [product, ends] : stops)
    for (const int end : {0, 1}) {
      const VWall* wall = ends >> end & 1 ? importer.findMade<VWall>(product) : nullptr;
      if (joined.empty() || !wall || joined.contains({product, end ? "ATEND" : "ATSTART"})) continue;
      const auto wayOf = [](const VWall& w) { return unit(w.axis->to() - w.axis->from()); };
      const auto endOf = [](const VWall& w, int number) { return number ? w.axis->to() : w.axis->from(); };
      const auto isCorner = [&](const CurveEnd& other) {  // or they run past each other
        const auto* its = importer.document.find<VWall>(other.elementId);
        return its && !freed.contains({its->id(), other.number}) &&
               (length(cross(wayOf(*wall), wayOf(*its))) > 0.1 ||
                distance(endOf(*wall, end), endOf(*its, other.number)) > kMiss);
      };
      if (std::ranges::any_of(wall->getJoint(end).ends, isCorner)) freed.emplace(wall->id(), end);
    }
  if (freed.empty()) return;
  importer.attempt([&] {
    for (const auto& [id, end] : freed) importer.document.edit(importer.document.at<VWall>(id))->unjoined |= 1 << end;
    return freed.begin()->first;
  });
}

// As it will stand, where nobody meets it.
static WallPlace placeOf(const WallBody& body) {
  WallPlace place;
  const Curve line = body.line.transformed(geo::Trf::move(body.aside));
  place.line = {flat(line.from()), flat(line.to())};
  if (const auto* arc = std::get_if<geo::Ellipse>(&line.shape()))
    place.line.bend = {flat(arc->frame.origin), std::copysign(arc->rx, arc->frame.z().z)};
  place.left = body.thickness / 2, place.width = body.thickness;
  place.base = body.height.from, place.top = body.height.to;
  place.isOutlined = body.slopes;
  return place;
}

static int bitsOf(FunctionRef<bool(int end)> isSo) { return int(isSo(0)) + 2 * int(isSo(1)); }

// Curtain walls cut the wall in which they stand. Those of a type of which the file shows none that does so don't.
static ElementId spareWholeWalls(IFCImporter& importer, const std::map<IFCAnyHandle, std::vector<ElementId>>& pieces) {
  ADocument& document = importer.document;
  std::map<ElementId, bool> types;  // whether any of them cuts
  const auto isOpen = [&](const IFCAnyHandle& product, const geo::Frame& plane, Vec2 at) {
    for (const IFCAnyHandle& opening : importer.from.getOpenings(product)) {
      geo::Outline box;
      for (const Vec p : importer.from.getBody(opening).points) box.add(p);
      if (box.contains(plane.at(at))) return true;
    }
    return std::ranges::none_of(importer.from.getSection(product, plane),
                                [&](const geo::Region& r) { return contains(r, at); });
  };
  for (const auto& [product, ids] : pieces)
    for (const ElementId id : ids) {
      const VWall* wall = document.find<VWall>(id);
      if (!wall || wall->axis->kind() != Curve::Kind::line) continue;
      const Vec from = wall->axis->from(), way = unit(wall->axis->to() - from);
      const geo::Frame plane{{from.x, from.y, wall->getFoot()}, way, {0, 0, 1}};
      for (const HostOpening& glass : document.overview<WallJoints>().getGlass(*wall)) {
        Vec2 middle;
        for (const Vec2 p : glass.boundary) middle = middle + p * (1.0 / double(glass.boundary.size()));
        types[document.at<VWall>(glass.id).typeId] |= isOpen(product, plane, middle);
      }
    }
  ElementId spares;
  for (const auto& [id, cuts] : types)
    if (const auto* type = document.find<CurtainWallType>(id); type && !cuts)
      document.edit(*type)->cutsWalls = false, spares = id;
  return spares;
}

bool isOuterRight(const IFCSource& from, const IFCAnyHandle& product) {
  const IFCAnyHandle use = from.getMaterial(product);
  return from.file.isA(use, "IfcMaterialLayerSetUsage") && from.literalOf(use, "DirectionSense") == "POSITIVE";
}

void IFCImporter::importWalls() {
  IFCHandles loose;
  for (const IFCAnyHandle& product : from.all("IfcWall"))
    if (!isInGrid(product)) loose.appendOne(product);
  importWallsAmong(loose, true);
}
void IFCImporter::importWallsLeft() {
  IFCHandles left;
  for (const IFCAnyHandle& product : from.all("IfcWall"))
    if (isInGrid(product) && !isMade(product)) left.appendOne(product);
  if (!left.empty()) importWallsAmong(left, false);
}

void IFCImporter::importWallsAmong(const IFCHandles& products, bool withGlass) {
  WallOutlines outlines(from);
  struct Known {
    std::size_t number;  // among the outlines
    WallBody body;
  };
  WallBodies bodies;
  for (const IFCAnyHandle& product : products) try {
      bodies.emplace(product, bodiesOfWall(from, product));
    } catch (const std::exception&) {}  // it is tried again below, and says why it is left out
  endWhereOthersAre(from, bodies);
  std::map<IFCAnyHandle, std::vector<Known>> all;
  for (const IFCAnyHandle& product : products) try {
      for (const WallBody& body : bodies[product])
        all[product].push_back(
            {outlines.add({product, planeOf(body), body.width, placeOf(body), body.isUpright, body.ends, body.foot},
                          body.box),
             body});
    } catch (const geo::GeometryError&) { all.erase(product); }
  std::map<IFCAnyHandle, std::vector<ElementId>> pieces;
  std::map<IFCAnyHandle, int> stops;
  const auto add = [&](const IFCAnyHandle& product, const Known& known) {
    const WallBody& body = known.body;
    if (body.width < geo::kShortCurve) throw InvalidOperationException("It has no thickness.");
    const Level& level = levelOf(product, body.height.from);
    const auto& type = static_cast<const WallType&>(typeOf(classOf<WallType>(), product, body.thickness, "Wall"));
    const int stopped = bitsOf([&](int end) {  // it may begin inside of another one, which has taken more of it
      const double beyond = body.ends[std::size_t(end)].beyond;
      return beyond < 0.005 && std::isfinite(beyond);
    });
    if (stopped) stops[product] = stopped;
    const int leading = bitsOf([&](int end) { return outlines.leadsAt(known.number, end); });
    for (auto& [plan, holes] : piecesOf(outlines, known.number, body)) {
      const double foot = plan.axis.from().z;
      plan.axis = plan.axis.transformed(geo::Trf::move(body.aside + Vec{0, 0, level.elevation - foot}));
      plan.offset = foot - level.elevation;
      const ElementId id = VWall::create(document, plan, type, level.id(), isOuterRight(from, product), false);
      pieces[product].push_back(id);
      if (leading) document.edit(document.at<VWall>(id))->leading = leading;
      if (from.getOpenings(product).empty())
        for (const WallHole& hole : holes) addHole(document, document.at<VWall>(id), hole);
    }
  };
  for (const IFCAnyHandle& product : products)
    take(product, [&] {
      pieces[product].clear();
      if (!all.contains(product)) {
        bodiesOfWall(from, product);  // says why not
        throw InvalidOperationException("It has no length.");
      }
      for (const Known& known : all.at(product)) add(product, known);
      return pieces[product].at(0);
    });
  freeEnds(*this, stops);
  std::vector<const VWall*> made;
  std::map<IFCAnyHandle, std::size_t> firsts;
  for (const auto& [product, ids] : pieces) {
    if (!isMade(product)) continue;
    firsts[product] = made.size();
    for (const ElementId id : ids) made.push_back(&document.at<VWall>(id));
  }
  for (const bool areEmpty : {false, true}) {
    if (areEmpty && withGlass) {
      importCurtainWalls();  // some stand in walls, and cut them themselves
      attempt([&] { return spareWholeWalls(*this, pieces); });
    }
    for (const auto& [product, first] : firsts)
      addOpenings(*this, std::span(made).subspan(first, pieces.at(product).size()), product, areEmpty);
  }
  addInsertsWithoutOpenings(*this, made);
}

}  // namespace Vantrel::Engine
