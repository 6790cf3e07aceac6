// Walls, and all that stands in them.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/openings/openings.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

constexpr double kFrame = 0.25;  // a door may be so much larger or smaller than the hole that it fills

struct Span {
  double from = INFINITY, to = -INFINITY;
  void add(double x) { from = std::min(from, x), to = std::max(to, x); }
  double size() const { return to - from; }
  double middle() const { return (from + to) / 2; }
};

struct WallBody {  // its middle line at height 0, and how far it reaches
  Curve line;
  double width = 0;
  Span height;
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

std::optional<WallBody> bodyOfWall(IFCSource& from, const IFCAnyHandle& product) {
  const IFCBody body = from.getBody(product);
  if (body.points.empty()) return {};
  WallBody wall;
  for (const Vec p : body.points) wall.height.add(p.z);
  const std::vector<Curve> axis = from.getAxis(product);
  const bool hasAxis = axis.size() == 1;
  if (hasAxis && axis[0].kind() == Curve::Kind::arc) {
    const auto& circle = std::get<geo::Ellipse>(axis[0].shape());
    Span across;
    for (const Vec p : body.points) across.add(length(level(p - circle.frame.origin)));
    geo::Frame middle = circle.frame;
    middle.origin = level(middle.origin);
    wall.width = across.size();
    wall.line = Curve::arc(middle, across.middle(), axis[0].start(), axis[0].end());
    return wall;
  }
  const bool isStraight = hasAxis && axis[0].kind() == Curve::Kind::line;
  const Vec way = level(isStraight ? axis[0].to() - axis[0].from() : longestSide(body, from.getPlace(product).x));
  if (length(way) < geo::kNear) return {};
  const Vec along = unit(way), left{-along.y, along.x, 0};
  Span reach, across;
  for (const Vec p : body.points) reach.add(dot(p, along)), across.add(dot(p, left));
  if (isStraight) {  // walls that meet do so with their axes: their bodies reach further, or not so far
    reach = {dot(axis[0].from(), along), dot(axis[0].to(), along)};
  }
  wall.width = across.size();
  wall.line = Curve::line(along * reach.from + left * across.middle(), along * reach.to + left * across.middle());
  return wall;
}

// What an opening takes out of a wall: from where to where along its line, and how high.
struct Hole {
  Span along, height;
};
std::optional<Hole> holeIn(const VWall& wall, const IFCBody& body) {
  Hole hole;
  const Curve& line = *wall.axis;
  for (const Vec p : body.points) {
    hole.height.add(p.z);
    hole.along.add(line.length(line.start(), line.closest({p.x, p.y, line.from().z}).parameter));
  }
  return body.points.empty() || hole.along.size() < geo::kShortCurve ? std::nullopt : std::optional(hole);
}

Vec pointAt(const VWall& wall, double along, double height) {
  const Vec p = wall.axis->at(wall.axis->parameterAt(along)).point;
  return {p.x, p.y, height};
}

}  // namespace

// It opens to where the y axis of its placement leads, and has its hinges on the same side.
static void turnInsert(ADocument& document, const FamilyInstance& made, const geo::Trf& place, bool isMirrored) {
  document.regenerate();  // now it stands in its wall
  const bool isTurned = dot(made.getTrf().y, place.y) < 0;
  if (!isTurned && !isMirrored) return;
  const auto insert = document.edit(made);
  insert->flippedX = isTurned != isMirrored;
  insert->flippedY = isTurned;
}

static ElementId addInsert(IFCImporter& importer, const VWall& wall, const IFCAnyHandle& product, const Hole& hole) {
  IFCSource& from = importer.from;
  const bool isDoor = from.file.isA(product, "IfcDoor");
  if (!isDoor && !from.file.isA(product, "IfcWindow")) return {};
  const IFCAnyHandle style = from.getType(product);
  const std::string operation = from.file.isA(style, "IfcDoorStyle") ? from.literalOf(style, "OperationType") : "";
  const auto measure = [&](std::string_view attribute, const Span& span) {  // some programs mistake one for the other
    const double told = from.lengthOf(product, attribute).value_or(0);
    return std::abs(told - span.size()) < kFrame ? told : span.size();
  };
  const FamilySymbol* symbol = importer.symbolOf(isDoor ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Windows,
                                                 operation, measure("OverallWidth", hole.along),
                                                 measure("OverallHeight", hole.height));
  if (!symbol) return {};
  const Vec at = pointAt(wall, hole.along.middle(), hole.height.from);
  const ElementId made = FamilyInstance::create(importer.document, geo::toXYZ(at), *symbol, &wall, wall.levelId,
                                                StructuralType::NonStructural);
  const bool isMirrored = !opensAs(*symbol, false, operation) && opensAs(*symbol, true, operation);
  turnInsert(importer.document, importer.document.at<FamilyInstance>(made), from.getPlace(product), isMirrored);
  return made;
}

static void addOpenings(IFCImporter& importer, const VWall& wall, const IFCAnyHandle& product) {
  for (const IFCAnyHandle& opening : importer.from.getOpenings(product)) {
    std::optional<Hole> hole;
    const IFCAnyHandle insert = importer.from.getInsert(opening);
    const ElementId made = importer.attempt([&]() -> ElementId {
      hole = holeIn(wall, importer.from.getBody(opening));
      return hole && insert.hasValue() ? addInsert(importer, wall, insert, *hole) : ElementId();
    });
    if (!(made == ElementId())) importer.note(insert, made);
    else
      importer.take(opening, [&]() -> ElementId {
        if (!hole) return {};
        return WallRectOpening::create(importer.document, wall, pointAt(wall, hole->along.from, hole->height.from),
                                       pointAt(wall, hole->along.to, hole->height.to));
      });
  }
}

void IFCImporter::importWalls() {
  each("IfcWall", [&](const IFCAnyHandle& product) -> ElementId {
    const auto body = bodyOfWall(from, product);
    if (!body || body->width < geo::kShortCurve) return {};
    const Level& level = levelOf(product, body->height.from);
    const auto& type = static_cast<const WallType&>(typeOf(classOf<WallType>(), product, body->width, "Wall"));
    const IFCAnyHandle use = from.getMaterial(product);
    const bool isOuterRight = from.file.isA(use, "IfcMaterialLayerSetUsage") &&
                              from.literalOf(use, "DirectionSense") == "POSITIVE";
    return VWall::create(document,
                         {.axis = body->line.transformed(geo::Trf::move({0, 0, level.elevation})),
                          .height = body->height.size(),
                          .offset = body->height.from - level.elevation},
                         type, level.id(), isOuterRight, false);
  });
  for (const IFCAnyHandle& product : from.all("IfcWall"))
    if (const VWall* wall = findMade<VWall>(product)) addOpenings(*this, *wall, product);
}

}  // namespace Vantrel::Engine
