// Walls: a body, and a hole for each thing that stands in it.
#include "engine/cuts/SolidCut.h"
#include "engine/geometry/Interval.h"
#include "engine/hosts/Insert.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/wallServices.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallShape.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Trf, geo::Vec;

// The wall's own axes: x runs level from its start to its end, y to the left, z up. A wall that
// runs along (0, 1) has its y at (-1, 0). For a curved wall x is the straight way between the
// ends.
Trf placeOfWall(const VWall& wall) {
  const WallShape shape = wall.getShape();
  const Vec way = unit(Vec{shape.to.x - shape.from.x, shape.to.y - shape.from.y, 0});
  return {way, {-way.y, way.x, 0}, {0, 0, 1}, shape.from};
}

// What a stack leaves of one of its walls is the wall's own shape, not a hole in it.
static bool isOwnShape(const VWall& wall, const HostOpening& o) { return o.id == wall.getWholeId(); }

static std::optional<WallShape> shapeOf(const VWall& wall) {
  return wall.document().overview<WallJoints>().getShape(wall, ExporterIFCRegistry::get().when());
}
static geo::SolidPtr withoutOpenings(const VWall& wall, std::optional<WallShape> shape) {
  if (!shape) return nullptr;
  const Standpoint when = ExporterIFCRegistry::get().when();
  const auto removed = std::erase_if(shape->openings, [&](const HostOpening& o) { return !isOwnShape(wall, o); });
  // With nothing to leave out, the wall's own solid serves; only otherwise is one built anew from
  // the shape, and grooves and cuts taken off it again.
  if (removed == 0) return solidLessCuts(wall, wall.getSolid(0, when), when);
  try {
    return solidLessCuts(wall, withoutGrooves(wall, *shape, wallSolid(*shape)), when);
  } catch (const geo::GeometryError&) { return nullptr; }
}
geo::SolidPtr wallWithoutOpenings(const VWall& wall) { return withoutOpenings(wall, shapeOf(wall)); }

geo::SolidPtr openingSolid(const WallShape& w, const HostOpening& opening, double depth) {
  geo::Interval along;
  for (const Vec2 p : opening.boundary) along.add(p.u);
  // In a curved wall it goes straight across, and so has to begin before it.
  const double middle = w.bend.radius ? along.middle() : 0, half = along.size() / 2, radius = std::abs(w.bend.radius);
  // The 0.1 is added to the rise of the arc over the opening. With radius 5 and an opening 6 wide,
  // half is 3, the rise is 5 - 4 = 1, and beyond is 1.1. Where the opening is as wide as the
  // circle or wider, the root has no use and the whole radius is taken.
  const double beyond = !radius ? 0
                                : 0.1 + (radius > half ? radius - std::sqrt(radius * radius - half * half) : radius);
  // How far the solid stands out on each side. A depth of 0.5 in a wall of 0.2 gives 0.15; a depth
  // of 0 gives a negative number, so beyond wins.
  const double more = std::max(beyond, (depth - w.width()) / 2);
  const Vec2 foot = w.plan(middle, 0), way = w.line().way(middle);
  const Frame front{{foot.u, foot.v, w.from.z}, {way.u, way.v, 0}, {0, 0, 1}};  // its z leads to the right
  std::vector<Vec> corners;
  // The front's z leads to the right, so the left side lies at -left. With left 0.5, width 1 and
  // more 0.2, the solid begins at -0.7 and its length of 1.4 takes it to 0.7.
  for (const Vec2 p : opening.boundary) corners.push_back(front.at({p.u - middle, p.v}, -w.left - more));
  return geo::extrude(std::array{geo::CurveLoop::polygon(corners)}, front.z(), w.width() + 2 * more);
}

// The opening is placed on the host's placement without any shift, so the body must be in the
// host's coordinates already. The role tells apart the GUIDs of several openings that come from
// one source.
IFCAnyHandle addOpening(ExporterIFC& exporter, const IFCAnyHandle& host, const IFCAnyHandle& placement,
                        const BodyItems& body, ElementId source, const std::string& role) {
  const auto shape = addRepresentation(exporter, "Body", body.type(), body.items);
  const auto opening = exporter.file().create(
      "IfcOpeningElement",
      {exporter.newGuid(source, role), exporter.getOwnerHistory(), std::string("Opening"),
       exporter.place(placement, {}), addProductShape(exporter, {shape})},
      "GlobalId OwnerHistory Name ObjectPlacement Representation");
  exporter.file().create(
      "IfcRelVoidsElement",
      {exporter.relationGuid("IfcRelVoidsElement", opening), exporter.getOwnerHistory(), host, opening},
      "GlobalId OwnerHistory RelatingBuildingElement RelatedOpeningElement");
  return opening;
}

static IFCHandles addHoles(ExporterIFC& exporter, const VWall& wall, const std::optional<WallShape>& shape,
                           const IFCAnyHandle& product, const IFCAnyHandle& placement, const Trf& toWall,
                           const IFCSpan& span, double depth = 0) {
  IFCHandles all;
  if (!shape) return all;
  IFCSpan within = span;  // a door may go on through the next wall of a stack
  within.low = std::max(span.low, shape->from.z);
  within.high = std::min(span.high, shape->from.z + shape->height);
  for (const HostOpening& o : shape->openings) {
    if (isOwnShape(wall, o)) continue;
    const geo::SolidPtr solid = solidWithin(openingSolid(*shape, o, depth), within);
    // The opening does not reach into this piece of the wall.
    if (!solid || solid->faces() == 0) continue;
    BodyItems body;
    addSolid(exporter, body, *solid->transformed(toWall), {});
    const auto* insert = cast<Insert>(wall.document().find(o.id));  // an empty hole is a thing of its own
    all.appendOne(addOpening(exporter, product, placement, body, o.id, insert && insert->isOpening() ? "" : "hole"));
    // A door that reaches through several pieces makes a hole in each; the first one stays on
    // record as its opening, and later ones do not replace it.
    if (!exporter.relations.findOpening(o.id).hasValue()) exporter.relations.addOpening(o.id, all.last());
  }
  return all;
}
IFCHandles addOpeningsToWall(ExporterIFC& exporter, const VWall& wall, const IFCAnyHandle& product,
                             const IFCAnyHandle& placement, const Trf& toWall, const IFCSpan& span, double depth) {
  return addHoles(exporter, wall, shapeOf(wall), product, placement, toWall, span, depth);
}

// The layers from the wall's line on: those of the type begin at the outer side, which may be the right one.
static IFCAnyHandle addLayerUse(ExporterIFC& exporter, const VWall& wall) {
  const IFCAnyHandle layers = acquireLayerSet(exporter, wall.document().at<WallType>(wall.typeId));
  if (!layers.hasValue()) return {};
  // Offsets count to the left. With width 0.3 and left 0.2, the layers start at 0.2 and run
  // NEGATIVE to -0.1; flipped, they start at 0.2 - 0.3 = -0.1 and run POSITIVE to 0.2.
  const double start = wall.flipped ? wall.getLeft() - wall.getWidth() : wall.getLeft();
  return exporter.file().create(
      "IfcMaterialLayerSetUsage",
      {layers, std::string("AXIS2"), std::string(wall.flipped ? "POSITIVE" : "NEGATIVE"), exporter.toFile(start)});
}

// Of layers equally thick the first one counts; a type without layers gives an invalid id.
static ElementId thickestMaterialOf(const WallType& type) {
  const auto thinner = [](const Layer& a, const Layer& b) { return a.width < b.width; };
  return type.layers.empty() ? ElementId()
                             : std::max_element(type.layers.begin(), type.layers.end(), thinner)->materialId;
}

// Each joint once: where two walls end, the elder one says it. Of a stack, each wall that stands there is joined.
static void addJoints(ExporterIFC& exporter, const VWall& wall) {
  using enum IFCConnectedWallDataLocation;
  for (const IFCConnectedWallDataLocation end : {Start, End})
    for (const IFCConnectedWallData& other : connectedWallsOf(wall, end)) {
      // Two walls that meet end to end each see the other: of 5 and 8, only 5 passes this test.
      // Where the other is met along its path, this wall's end tells of it whatever the ids.
      if (other.location != Path && !(wall.getWholeId() < other.elementId)) continue;
      for (const VWall* part : wall.document().at<VWall>(other.elementId).getParts())
        if (part->getFoot() < wall.getFoot() + wall.height && wall.getFoot() < part->getFoot() + part->height)
          exporter.relations.connectWalls(wall.id(), part->id(), end, other.location, {});
    }
}

// Of one height, with upright sides: also where hands have drawn it so, or others leave no more of it.
static bool isUprightPrism(const geo::Solid& solid) {
  // In a prism each corner is at the bottom or at the top; a gable or a step in the upper edge
  // leaves some in between.
  const auto [low, high] = std::ranges::minmax(solid.corners, {}, &Vec::z);
  for (const Vec corner : solid.corners)
    if (corner.z > low.z + geo::kNear && corner.z < high.z - geo::kNear) return false;
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    const double up = plane ? std::abs(plane->frame.z().z) : 0;
    // The z of a plane's normal is 0 for an upright face and 1 for a level one; anything between
    // is a slope. Surfaces that are not planes count as 0 and pass.
    if (up > geo::kParallel && up < 1 - geo::kParallel) return false;
  }
  return true;
}

IFCHandles exportWall(ExporterIFC& exporter, const VWall& wall, const IFCKind& kind) {
  const geo::RepPtr rep = wall.getShapeAt(exporter.when());
  if (!rep) return {};
  const std::optional<WallShape> shape = shapeOf(wall);
  const geo::SolidPtr uncut = withoutOpenings(wall, shape);
  // Without uncut, the body is the one shown, holes included. The same test further down then
  // keeps those holes from being written a second time as openings.
  const geo::SolidPtr whole = uncut ? uncut : std::get<geo::SolidPtr>(rep->nodes[0].shape);  // then with its holes
  const Trf whereItBegins = placeOfWall(wall);
  const ElementId material = thickestMaterialOf(wall.document().at<WallType>(wall.typeId));
  const IFCAnyHandle layers = addLayerUse(exporter, wall);
  IFCHandles products;
  for (const IFCSpan& span : spansOf(exporter, wall)) {
    const geo::SolidPtr solid = solidWithin(whole, span);
    if (!solid || solid->faces() == 0) continue;
    // Each piece stands on its own storey, and is no wall of which others hide all but the top.
    const Trf place = Trf::move({0, 0, std::max(0.0, span.low - whereItBegins.origin.z)}) * whereItBegins,
              toWall = *place.inverse();
    BodyItems body;
    addSolid(exporter, body, *solid->transformed(toWall), material);
    // IfcWallStandardCase promises a single upright extrusion with a layer set, so each of these
    // conditions has to hold. A wall with mouldings has more than one node and stays as it is.
    const bool isPlain = body.anySwept && body.items.size() == 1 && rep->nodes.size() == 1 && isUprightPrism(*solid) &&
                         layers.hasValue() && kind.entity == "IfcWall";
    for (std::size_t i = 1; i < rep->nodes.size(); ++i)  // its mouldings
      if (const auto* more = std::get_if<geo::SolidPtr>(&rep->nodes[i].shape))
        if (const geo::SolidPtr piece = solidWithin(*more, span))
          addSolid(exporter, body, *piece->transformed(toWall), rep->nodes[i].material);
    body.shape = addRepresentation(exporter, "Body", body.type(), body.items);
    const geo::Curve axis = wall.axis->transformed(Trf::move({0, 0, wall.baseOffset})).transformed(toWall);
    const auto line = addRepresentation(exporter, "Axis", "Curve2D", {addCurve(exporter, {&axis, 1}, {})});

    const IFCLevelInfo* level = exporter.findLevel(span.levelId);
    const Trf down = Trf::move({0, 0, -elevationOf(level)});
    // Both heights come together here: for a wall from 0 to 6, the piece that begins at 3 is
    // placed at 3, less the elevation 3 of its storey, so at 0 on that storey.
    const auto placement = exporter.place(exporter.getPlacementOf(span.levelId), down * place);
    IFCKind own = kind;
    if (isPlain) own = {"IfcWallStandardCase", kind.type, kind.literal};
    const auto product = addProduct(exporter, wall, own, placement, addProductShape(exporter, {line, body.shape}), span,
                                    products.empty());
    if (layers.hasValue()) exporter.relations.addMaterial(layers, product);
    describeProduct(exporter, wall, own, product, body, span.levelId);
    if (uncut) {  // others may fill some of its height: its openings do not reach there
      const geo::Outline box = solid->outline();
      // If a ceiling leaves a body only up to 2.5, a door of 2.8 gets a hole that ends at 2.5.
      const IFCSpan room{span.levelId, std::max(span.low, box.min.z), std::min(span.high, box.max.z)};
      addHoles(exporter, wall, shape, product, placement, toWall, room);
    }
    products.appendOne(product);
  }
  // Joints belong to the wall and not to its pieces, so they are told once, and not at all if no
  // piece went out.
  if (!products.empty()) addJoints(exporter, wall);
  return products;
}

}  // namespace Vantrel::Engine
