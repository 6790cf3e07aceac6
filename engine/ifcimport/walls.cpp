// Walls, and all that stands in them.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/box.h"
#include "engine/geometry/loop.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/regions.h"
#include "engine/ifcimport/WallOutlines.h"
#include "engine/openings/openings.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallShape.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

constexpr double kFrame = 0.25;  // a door may be so much larger or smaller than the hole that it fills

struct WallBody {  // its middle line at height 0, and how far it reaches
  Curve line;
  double width = 0;
  Reach height;
  bool isUpright = true;  // seen from its side, it is a rectangle
  int leads = 0;          // bits 1 and 2: that end goes through a corner, beyond its axis
  int stops = 0;          // the same bits: it ends there where its axis does
  geo::Vec aside{};       // from there to the middle of its layers, of which others have taken some
  double thickness = 0;   // of these
};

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
  const IFCAnyHandle set = from.file.getHandle(use, "ForLayerSet");
  if (!set.hasValue()) return layers;  // a damaged file has lost them
  double thickness = 0;
  for (const IFCAnyHandle& layer : from.file.getHandles(set, "MaterialLayers"))
    thickness += from.lengthOf(layer, "LayerThickness").value_or(0);
  const double side = dot(from.getPlace(product).y, left) < 0 ? -1 : 1,
               start = from.lengthOf(use, "OffsetFromReferenceLine").value_or(0),
               end = start + (from.literalOf(use, "DirectionSense") == "NEGATIVE" ? -thickness : thickness);
  for (const double at : {start, end}) layers.add(dot(origin, left) + side * at);
  return layers;
}

WallBody bodyOfWall(IFCSource& from, const IFCAnyHandle& product) {
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) throw InvalidOperationException(kNoShape);
  WallBody wall;
  wall.isUpright = body.isSwept() && body.sweeps.size() == 1 && !body.foot.empty();
  for (const Vec p : body.points) wall.height.add(p.z);
  const std::vector<Curve> axis = from.getAxis(product);
  const bool hasAxis = axis.size() == 1;
  if (hasAxis && axis[0].kind() == Curve::Kind::arc) {
    const auto& circle = std::get<geo::Ellipse>(axis[0].shape());
    Reach across;
    for (const Vec p : body.points) across.add(length(level(p - circle.frame.origin)));
    geo::Frame middle = circle.frame;
    middle.origin = level(middle.origin);
    wall.width = wall.thickness = across.size();
    wall.line = Curve::arc(middle, across.middle(), axis[0].start(), axis[0].end());
    wall.isUpright = true;  // no plane runs through its middle
    return wall;
  }
  const bool isStraight = hasAxis && axis[0].kind() == Curve::Kind::line;
  const Vec way = level(isStraight ? axis[0].to() - axis[0].from() : longestSide(body, from.getPlace(product).x));
  if (length(way) < geo::kNear) throw InvalidOperationException("It has no length.");
  const Vec along = unit(way), left{-along.y, along.x, 0};
  Reach reach, across;
  for (const Vec p : body.points) reach.add(dot(p, along)), across.add(dot(p, left));
  if (isStraight) {  // walls that meet do so with their axes: their bodies reach further, or not so far
    constexpr double kSlip = 0.05;
    const Reach ends{dot(axis[0].from(), along), dot(axis[0].to(), along)};
    wall.leads = (reach.from < ends.from - kSlip) + 2 * (reach.to > ends.to + kSlip);
    constexpr double kExactly = 0.005;
    wall.stops = (std::abs(reach.from - ends.from) < kExactly) + 2 * (std::abs(reach.to - ends.to) < kExactly);
    reach = ends;
    const Reach layers = layersOf(from, product, axis[0].from(), left);
    const double before = across.from - layers.from, behind = layers.to - across.to;
    if (layers.size() > across.size() + kExactly && std::min(before, behind) > -kExactly &&
        std::min(before, behind) < kExactly)
      wall.aside = left * (layers.middle() - across.middle()), wall.thickness = layers.size();
  }
  wall.width = across.size();
  wall.thickness = std::max(wall.thickness, wall.width);
  wall.line = Curve::line(along * reach.from + left * across.middle(), along * reach.to + left * across.middle());
  return wall;
}

// What an opening takes out of a wall: from where to where along its line, and how high.
struct Hole {
  Reach along, height;
  double within = 0;  // so much of its width lies between the ends
};
std::optional<Hole> holeIn(const VWall& wall, const IFCBody& body) {
  Hole hole;
  const Curve& line = *wall.axis;
  Reach inside;
  for (const Vec p : body.points) {
    hole.height.add(p.z);
    inside.add(line.length(line.start(), line.closest({p.x, p.y, line.from().z}).parameter));
    if (line.kind() == Curve::Kind::line) hole.along.add(dot(p - line.from(), unit(line.to() - line.from())));
  }
  if (line.kind() != Curve::Kind::line) hole.along = inside;
  hole.within = inside.size();
  return body.points.empty() || hole.within < geo::kShortCurve ? std::nullopt : std::optional(hole);
}

Vec pointAt(const VWall& wall, double along, double height) {
  const Vec p = wall.axis->at(wall.axis->parameterAt(along)).point;
  return {p.x, p.y, height};
}

}  // namespace

// It opens to where the y axis of its placement leads, as ours do to their front, and has its hinges on the same side.
static void turnInsert(ADocument& document, const FamilyInstance& made, const geo::Trf& place, bool isMirrored) {
  document.regenerate();  // now it stands in its wall
  const bool isTurned = dot(made.getTrf().y, place.y) > 0;
  if (!isTurned && !isMirrored) return;
  const auto insert = document.edit(made);
  insert->flippedX = isTurned != isMirrored;
  insert->flippedY = isTurned;
}

// What a door or a window measures: as it is told, where its hole or its body bear that out. In a stack of walls, each
// has but a part of the hole; some doors have none.
static Reach spanOf(double told, const Reach* hole, const Reach& body) {
  const auto fits = [](double size, const Reach& span) { return std::abs(size - span.size()) < kFrame; };
  const bool hasBody = body.size() > 0;
  const bool isWhole = hole && (!hasBody || fits(hole->size(), body) || fits(told, *hole));
  Reach own = isWhole ? *hole : body;
  if (!fits(told, own)) return own;
  const double middle = own.middle();
  return {middle - told / 2, middle + told / 2};
}

static ElementId addInsert(IFCImporter& importer, const VWall& wall, const IFCAnyHandle& product, const Hole* hole,
                           const IFCAnyHandle& opening = {}) {
  IFCSource& from = importer.from;
  const bool isDoor = from.file.isA(product, "IfcDoor");
  if (!isDoor && !from.file.isA(product, "IfcWindow")) return {};
  const std::string operation = importer.operationOf(product);
  const Hole body = holeIn(wall, from.getBody(product)).value_or(Hole());
  if (!hole && !(body.along.size() > 0)) return {};
  const auto told = [&](const char* attribute) { return from.lengthOf(product, attribute).value_or(0); };
  const Reach along = spanOf(told("OverallWidth"), hole ? &hole->along : nullptr, body.along),
              height = spanOf(told("OverallHeight"), hole ? &hole->height : nullptr, body.height);
  const Vec at = pointAt(wall, along.middle(), height.from);
  const ElementId storey = importer.levelOf(product, height.from).id();
  const auto add = [&](const FamilySymbol& symbol) -> const FamilyInstance& {
    const ElementId made = FamilyInstance::create(importer.document, geo::toXYZ(at), symbol, &wall, storey,
                                                  StructuralType::NonStructural);
    const bool isMirrored = !opensAs(symbol, false, operation) && opensAs(symbol, true, operation);
    turnInsert(importer.document, importer.document.at<FamilyInstance>(made), from.getPlace(product), isMirrored);
    return importer.document.at<FamilyInstance>(made);
  };
  if (const FamilySymbol* some = isDoor ? nullptr : importer.findWindow(product)) {
    const FamilyInstance& window = add(*some);
    if (importer.shapeWindow(window, product, opening, along.size(), height.size())) return window.id();
    importer.document.remove({window.id()});
  }
  const FamilySymbol* symbol = importer.symbolOf(isDoor ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Windows,
                                                 product, operation, along.size(), height.size());
  return symbol ? add(*symbol).id() : ElementId();
}

static ElementId addHole(ADocument& document, const VWall& wall, const Hole& hole) {
  return WallRectOpening::create(document, wall, pointAt(wall, hole.along.from, hole.height.from),
                                 pointAt(wall, hole.along.to, hole.height.to));
}

// What has cut it there already, as a door does that stands in another wall at the same place. Invalid: nothing.
static ElementId cutterOf(const VWall& wall, const Hole& hole) {
  const auto shape = wall.document().overview<WallJoints>().getShape(wall);
  if (!shape) return {};
  constexpr double kSlip = 0.02;
  const double start = dot(shape->from - wall.axis->from(), unit(wall.axis->to() - wall.axis->from()));
  for (const HostOpening& o : shape->openings) {
    Reach along, height;
    for (const geo::Vec2 p : o.boundary) along.add(start + p.u), height.add(shape->from.z + p.v);
    const auto isWithin = [](const Reach& inner, const Reach& outer) {
      return inner.from > outer.from - kSlip && inner.to < outer.to + kSlip;
    };
    if (isWithin(hole.along, along) && isWithin(hole.height, height)) return o.id;
  }
  return {};
}

// A product can have become several walls: each opening lies in one of them. Empty ones come when all doors are there.
static void addOpenings(IFCImporter& importer, std::span<const VWall* const> pieces, const IFCAnyHandle& product,
                        bool areEmpty) {
  for (const IFCAnyHandle& opening : importer.from.getOpenings(product)) {
    const VWall* wall = pieces[0];
    std::optional<Hole> hole;
    const IFCAnyHandle insert = importer.from.getInsert(opening);
    const auto findHole = [&] {
      const IFCBody body = importer.from.getBody(opening);
      if (body.points.empty()) throw InvalidOperationException("The file shows no shape of the hole.");
      for (const VWall* piece : pieces) {
        const std::optional<Hole> there = holeIn(*piece, body);
        if (there && (!hole || there->within > hole->within)) hole = there, wall = piece;
      }
      if (!hole) throw InvalidOperationException("The hole lies beside its wall.");
    };
    if (!areEmpty && insert.hasValue() && !importer.isMade(insert))
      importer.take(insert, [&] {
        findHole();
        return addInsert(importer, *wall, insert, &*hole, opening);
      });
    if (areEmpty && (!insert.hasValue() || !importer.isMade(insert)))
      importer.take(opening, [&] {
        findHole();
        const ElementId cutter = insert.hasValue() ? ElementId() : cutterOf(*wall, *hole);
        return cutter != ElementId() ? cutter : addHole(importer.document, *wall, *hole);
      });
  }
}

// Some programs name no opening for their doors: each stands in the wall that holds its middle.
static void addInsertsWithoutOpenings(IFCImporter& importer, std::span<const VWall* const> walls) {
  geo::PlanGrid nearby;
  for (std::size_t i = 0; i < walls.size(); ++i) {
    geo::Outline box;
    for (const Vec p : walls[i]->axis->tessellate()) box.add(p);
    nearby.insert(int(i), geo::Box2{{box.min.x, box.min.y}, {box.max.x, box.max.y}}.grown(walls[i]->getWidth()));
  }
  for (const char* const entity : {"IfcDoor", "IfcWindow"})
    for (const IFCAnyHandle& product : importer.from.all(entity)) {
      if (importer.isTried(product)) continue;
      importer.take(product, [&]() -> ElementId {
        geo::Outline box;
        for (const Vec p : importer.from.getBody(product).points) box.add(p);
        if (box.isEmpty()) throw InvalidOperationException(kNoShape);
        const Vec middle = (box.min + box.max) / 2;
        const VWall* host = nullptr;
        double least = INFINITY;
        nearby.eachNear({{middle.x, middle.y}, {middle.x, middle.y}}, [&](int number) {
          const VWall& wall = *walls[std::size_t(number)];
          const double away = distance(level(wall.axis->closest({middle.x, middle.y, wall.axis->from().z}).point),
                                       level(middle));
          const bool isWithin = away < wall.getWidth() / 2 + kFrame && middle.z > wall.getFoot() &&
                                middle.z < wall.getFoot() + wall.height;
          if (isWithin && away < least) least = away, host = &wall;
        });
        if (!host) throw InvalidOperationException("It stands in no wall.");
        return addInsert(importer, *host, product, nullptr);
      });
    }
}

// The walls as which a body stands here: one, as a rule. Holes that no opening names are seen in its outline alone.
namespace {
struct WallPiece {
  VWall::Plan plan;
  std::vector<Hole> holes{};
};
}  // namespace
static Hole boxOf(const geo::Ring& ring) {
  Hole box;
  for (const geo::Side& side : ring) box.along.add(side.at.u), box.height.add(side.at.v);
  return box;
}
static std::vector<WallPiece> piecesOf(WallOutlines& outlines, const IFCAnyHandle& product, const WallBody& body) {
  const auto upright = [&] {
    return VWall::Plan{body.line.transformed(geo::Trf::move({0, 0, body.height.from})), body.height.size()};
  };
  if (body.isUpright) return {{upright()}};
  const Vec along = unit(body.line.to() - body.line.from()), left{-along.y, along.x, 0};
  const geo::Frame plane{body.line.from(), along, {0, 0, 1}};
  std::vector<WallPiece> pieces;
  for (const geo::Region& piece : outlines.find({product, plane, body.line.length(), body.width})) {
    std::vector<Vec> corners;
    for (const geo::Side& side : piece.outer) corners.push_back(plane.at(side.at));
    const auto plan = VWall::planOf(geo::CurveLoop::polygon(corners), left);
    if (!plan) continue;
    WallPiece& made = pieces.emplace_back(*plan);
    const double start = boxOf(piece.outer).along.from;
    for (const geo::Ring& ring : piece.holes) {
      Hole& hole = made.holes.emplace_back(boxOf(ring));
      hole.along = {hole.along.from - start, hole.along.to - start};
    }
  }
  if (pieces.empty()) pieces.push_back({upright()});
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
      const auto isCorner = [&](const CurveEnd& other) {
        const auto* its = importer.document.find<VWall>(other.elementId);
        return its && !freed.contains({its->id(), other.number}) && length(cross(wayOf(*wall), wayOf(*its))) > 0.1;
      };
      if (std::ranges::any_of(wall->getJoint(end).ends, isCorner)) freed.emplace(wall->id(), end);
    }
  if (freed.empty()) return;
  importer.attempt([&] {
    for (const auto& [id, end] : freed) importer.document.edit(importer.document.at<VWall>(id))->unjoined |= 1 << end;
    return freed.begin()->first;
  });
}

void IFCImporter::importWalls() {
  WallOutlines outlines(from);
  std::map<IFCAnyHandle, std::vector<ElementId>> pieces;
  std::map<IFCAnyHandle, int> stops;
  each("IfcWall", [&](const IFCAnyHandle& product) -> ElementId {
    const WallBody body = bodyOfWall(from, product);
    if (body.width < geo::kShortCurve) throw InvalidOperationException("It has no thickness.");
    const Level& level = levelOf(product, body.height.from);
    const auto& type = static_cast<const WallType&>(typeOf(classOf<WallType>(), product, body.thickness, "Wall"));
    const IFCAnyHandle use = from.getMaterial(product);
    const bool isOuterRight = from.file.isA(use, "IfcMaterialLayerSetUsage") &&
                              from.literalOf(use, "DirectionSense") == "POSITIVE";
    std::vector<ElementId>& made = pieces[product] = {};
    if (body.stops) stops[product] = body.stops;
    for (auto& [plan, holes] : piecesOf(outlines, product, body)) {
      const double foot = plan.axis.from().z;
      plan.axis = plan.axis.transformed(geo::Trf::move(body.aside + Vec{0, 0, level.elevation - foot}));
      plan.offset = foot - level.elevation;
      made.push_back(VWall::create(document, plan, type, level.id(), isOuterRight, false));
      if (body.leads) document.edit(document.at<VWall>(made.back()))->leading = body.leads;
      if (from.getOpenings(product).empty())
        for (const Hole& hole : holes) addHole(document, document.at<VWall>(made.back()), hole);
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
    if (areEmpty) importCurtainWalls();  // some stand in walls, and cut them themselves
    for (const auto& [product, first] : firsts)
      addOpenings(*this, std::span(all).subspan(first, pieces.at(product).size()), product, areEmpty);
  }
  addInsertsWithoutOpenings(*this, all);
}

}  // namespace Vantrel::Engine
