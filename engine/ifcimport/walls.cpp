// Walls. What stands in them comes with them: inserts.cpp
#include <algorithm>
#include "engine/curtains/CurtainWallType.h"
#include "engine/datums/Level.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/box.h"
#include "engine/geometry/loop.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcimport/faces.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/regions.h"
#include "engine/ifcimport/WallOutlines.h"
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
  double middle = 0;           // where that lies: to the left of the axis in the file
  bool slopes = false;         // some of its sides: a gable, and no wall that others have cut
  double foot = INFINITY;      // at which the file draws its axis
  std::array<bool, 2> free{};  // ends that the file keeps from joining others
};

constexpr double kOff = 1e-4;  // files round their numbers: walls are in the middle of their lines, or this far off

Vec level(Vec v) { return {v.x, v.y, 0}; }

// The direction of a wall that says nothing of its axis: that of its longest side.
Vec longestSide(const IFCBody& body, Vec otherwise) {
  Vec longest = otherwise;
  double most = 0;
  if (!body.foot.empty())
    for (const Curve& c : body.foot[0])
      if (c.kind() == Curve::Kind::line && c.length() > most) most = c.length(), longest = c.to() - c.from();
  return longest;
}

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

std::array<bool, 2> freeEndsOf(IFCSource& from, const IFCAnyHandle& product) {
  std::array<bool, 2> free{};
  for (const IFCProperty& p : from.getProperties(product, kWallEndSet))
    for (const std::size_t end : {0, 1}) free[end] |= p.name == kJoinsAt[end] && p.value == ParameterValue(0);
  return free;
}

WallBody bodyOfWall(IFCSource& from, const IFCAnyHandle& product) {
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  WallBody wall;
  wall.free = freeEndsOf(from, product);
  wall.isUpright = body.isSwept() && body.sweeps.size() == 1 && !body.foot.empty();
  for (const Vec p : body.points) wall.height.add(p.z), wall.box.add(p);
  wall.slopes = !wall.isUpright && (body.isCombined || std::ranges::any_of(body.faces, hasSlope));
  const std::optional<Curve> axis = axisOf(from, product);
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
  const Vec way = level(isStraight ? axis->to() - axis->from() : longestSide(body, from.getPlace(product).x));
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
    const Reach layers = layersOf(from, product, axis->from(), left);
    const double before = across.from - layers.from, behind = layers.to - across.to;
    constexpr double kExactly = 0.005;
    if (layers.size() > across.size() + kExactly && std::min(before, behind) > -kExactly &&
        std::min(before, behind) < kExactly)
      wall.aside = left * (layers.middle() - across.middle()), wall.thickness = layers.size();
  }
  wall.width = across.size();
  wall.thickness = std::max(wall.thickness, wall.width);
  const double middle = isStraight ? across.middle() + dot(wall.aside - axis->from(), left) : 0;
  if (std::abs(middle) > kOff && std::abs(middle) < wall.thickness / 2 + kOff) wall.middle = middle;
  wall.line = Curve::line(along * reach.from + left * across.middle(), along * reach.to + left * across.middle());
  return wall;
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
static std::vector<WallPiece> piecesOf(WallOutlines& outlines, const IFCAnyHandle& product, const WallBody& body) {
  const auto upright = [&](double from, double to) {
    return VWall::Plan{body.line.transformed(geo::Trf::move({0, 0, from})), to - from};
  };
  if (body.isUpright) {
    const geo::Heights all = outlines.heightsOf(product);
    return {{upright(all.low, all.high)}};
  }
  const geo::Frame plane = planeOf(body);
  const Vec left = cross(Vec{0, 0, 1}, plane.x);
  std::vector<WallPiece> pieces;
  for (const geo::Region& piece : outlines.find(product)) {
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

// Walls that end in one point form a corner, and one that ends within another stops at its side; unless the file tells
// of joints, but of none there, and shows none.
namespace {
struct StoppedEnds {  // by bits, as in VWall::unjoined
  int all = 0;        // the body goes no further than the axis
  int exactly = 0;    // and no less far
};
}  // namespace
static void freeEnds(IFCImporter& importer, const std::map<IFCAnyHandle, StoppedEnds>& stops) {
  const IFCSource& from = importer.from;
  std::set<std::pair<IFCAnyHandle, std::string>> joined;
  for (const IFCAnyHandle& joint : from.all("IfcRelConnectsPathElements"))
    for (const std::string side : {"Relating", "Related"})
      joined.emplace(from.file.getHandle(joint, side + "Element"), from.literalOf(joint, side + "ConnectionType"));
  std::set<std::pair<ElementId, int>> freed;
  for (const auto& [product, ends] : stops)
    for (const int end : {0, 1}) {
      const VWall* wall = ends.all >> end & 1 ? importer.findMade<VWall>(product) : nullptr;
      if (joined.empty() || !wall || joined.contains({product, end ? "ATEND" : "ATSTART"})) continue;
      const auto wayOf = [](const VWall& w) { return unit(w.axis->to() - w.axis->from()); };
      const auto endOf = [](const VWall& w, int number) { return number ? w.axis->to() : w.axis->from(); };
      const auto isCorner = [&](const CurveEnd& other) {  // or they run past each other
        const auto* its = importer.document.find<VWall>(other.elementId);
        return its && !freed.contains({its->id(), other.number}) &&
               (length(cross(wayOf(*wall), wayOf(*its))) > 0.1 ||
                distance(endOf(*wall, end), endOf(*its, other.number)) > kMiss);
      };
      const auto holdsEnd = [&](ElementId id) {  // it is not its side that stops the body
        constexpr double kInside = 0.02;
        const auto* its = importer.document.find<VWall>(id);
        const double aside = its ? its->getLine().unrolled(flat(endOf(*wall, end))).u : 0;
        return its && aside < its->getLeft() - kInside && aside > its->getLeft() - its->getWidth() + kInside;
      };
      const Joint joint = wall->getJoint(end);
      if (std::ranges::any_of(joint.ends, isCorner) ||
          (ends.exactly >> end & 1 && std::ranges::any_of(joint.passing, holdsEnd)))
        freed.emplace(wall->id(), end);
    }
  if (freed.empty()) return;
  importer.attempt([&] {
    for (const auto& [id, end] : freed) importer.document.edit(importer.document.at<VWall>(id))->unjoined |= 1 << end;
    return freed.begin()->first;
  });
}

// From the middle of its body to the line that it will have.
static Vec toLine(const WallBody& body) {
  return body.middle ? body.aside - cross(Vec{0, 0, 1}, planeOf(body).x) * body.middle : body.aside;
}
// A line lies at one of its faces, as a rule, or in a stack of walls, in the middle of another one.
static void setMiddle(const VWall& wall, double middle) {
  using enum WallLocationLine;
  const auto made = wall.document().edit(wall);
  for (const WallLocationLine line : {FinishFaceExterior, FinishFaceInterior, CoreExterior, CoreInterior}) {
    made->locationLine = line;
    if (std::abs(wall.getMiddle() - middle) < kOff) return;
  }
  made->locationLine = WallCenterline;
  made->aside = middle;
}

// As it will stand, where nobody meets it.
static WallPlace placeOf(const WallBody& body) {
  WallPlace place;
  const Curve line = body.line.transformed(geo::Trf::move(toLine(body)));
  place.line = {flat(line.from()), flat(line.to())};
  if (const auto* arc = std::get_if<geo::Ellipse>(&line.shape()))
    place.line.bend = {flat(arc->frame.origin), std::copysign(arc->rx, arc->frame.z().z)};
  place.left = body.middle + body.thickness / 2, place.width = body.thickness;
  place.base = body.height.from, place.top = body.height.to;
  place.isOutlined = body.slopes;
  place.free = body.free;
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
      const geo::Frame plane = middleOf(*wall);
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

void IFCImporter::importWalls() {
  WallOutlines outlines(from);
  std::map<IFCAnyHandle, WallBody> bodies;
  for (const IFCAnyHandle& product : from.all("IfcWall")) try {
      const WallBody body = bodyOfWall(from, product);
      outlines.add({product, planeOf(body), body.width, placeOf(body), body.isUpright, body.ends, body.foot}, body.box);
      bodies.emplace(product, body);
    } catch (const std::exception&) {}  // it is tried again below, and says why it is left out
  std::map<IFCAnyHandle, std::vector<ElementId>> pieces;
  std::map<IFCAnyHandle, StoppedEnds> stops;
  each("IfcWall", [&](const IFCAnyHandle& product) -> ElementId {
    const auto known = bodies.find(product);
    const WallBody body = known == bodies.end() ? bodyOfWall(from, product) : known->second;
    if (body.width < geo::kShortCurve) throw InvalidOperationException("It has no thickness.");
    const Level& level = levelOf(product, body.height.from);
    const auto& type = static_cast<const WallType&>(typeOf(classOf<WallType>(), product, body.thickness, "Wall"));
    const IFCAnyHandle use = from.getMaterial(product);
    const bool isOuterRight = from.file.isA(use, "IfcMaterialLayerSetUsage") &&
                              from.literalOf(use, "DirectionSense") == "POSITIVE";
    std::vector<ElementId>& made = pieces[product] = {};
    constexpr double kSlip = 0.005;
    const auto beyond = [&](int end) { return body.ends[std::size_t(end)].beyond; };
    const StoppedEnds stopped{// it may begin inside of another one, which has taken more of it
                              bitsOf([&](int end) { return beyond(end) < kSlip && std::isfinite(beyond(end)); }),
                              bitsOf([&](int end) { return std::abs(beyond(end)) < kSlip; })};
    if (stopped.all) stops[product] = stopped;
    const int free = bitsOf([&](int end) { return body.free[std::size_t(end)]; });
    const int leading = bitsOf([&](int end) { return outlines.leadsAt(product, end); });
    for (auto& [plan, holes] : piecesOf(outlines, product, body)) {
      const double foot = plan.axis.from().z;
      plan.axis = plan.axis.transformed(geo::Trf::move(toLine(body) + Vec{0, 0, level.elevation - foot}));
      plan.offset = foot - level.elevation;
      made.push_back(VWall::create(document, plan, type, level.id(), isOuterRight, false));
      if (body.middle) setMiddle(document.at<VWall>(made.back()), body.middle);
      if (leading) document.edit(document.at<VWall>(made.back()))->leading = leading;
      if (free) document.edit(document.at<VWall>(made.back()))->unjoined = free;
      if (from.getOpenings(product).empty())
        for (const WallHole& hole : holes) addHole(document, document.at<VWall>(made.back()), hole);
    }
    return made.front();
  });
  freeEnds(*this, stops);
  std::vector<const VWall*> all;
  std::map<IFCAnyHandle, std::size_t> firsts;
  for (const auto& [product, ids] : pieces) {
    if (!isMade(product)) continue;
    firsts[product] = all.size();
    for (const ElementId id : ids) all.push_back(&document.at<VWall>(id));
  }
  for (const bool areEmpty : {false, true}) {
    if (areEmpty) {
      importCurtainWalls();  // some stand in walls, and cut them themselves
      attempt([&] { return spareWholeWalls(*this, pieces); });
    }
    for (const auto& [product, first] : firsts)
      addOpenings(*this, std::span(all).subspan(first, pieces.at(product).size()), product, areEmpty);
  }
  addInsertsWithoutOpenings(*this, all);
}

}  // namespace Vantrel::Engine
