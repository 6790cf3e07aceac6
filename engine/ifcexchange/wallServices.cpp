/*
 * Answers what exporters ask about a wall: its line and outlines, its foot, the walls and columns
 * at it, and how planes cut its top. The trimmed line and the openings come from the shape that
 * WallJoints gives, foot and cuts from the faces of a solid, which is the wall without its
 * openings where that can be had. Walls are only read; addClippings alone writes, and it does so
 * into the exporter's file.
 */
#include "engine/ifcexchange/wallServices.h"
#include "engine/document/places.h"
#include "engine/elements/Joint.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"
#include "engine/walls/StackedWallMember.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Trf, geo::Vec;

// A bent wall, or one without a shape, gives its own axis, lifted by the base offset but not
// trimmed. Both ends of a trimmed line take the height of shape->from, so it is level.
Curve trimmedCurveOf(const VWall& wall) {
  const std::optional<WallShape> shape = wall.document().overview<WallJoints>().getShape(
      wall, ExporterIFCRegistry::get().when());
  if (!shape || shape->bend.radius) return wall.axis->transformed(Trf::move({0, 0, wall.baseOffset}));
  const auto at = [&](double along) {
    const Vec2 p = shape->plan(along, 0);
    return Vec{p.u, p.v, shape->from.z};
  };
  return Curve::line(at(shape->ends[0].at(0)), at(shape->ends[1].at(0)));
}

std::vector<CurveLoop> elevationProfileOf(const VWall& wall) {
  if (wall.profile.empty()) return {};
  const Trf place = placeOfWall(wall);
  // The profile is drawn along the wall and upwards: its second coordinate becomes the height. For
  // x = (1,0,0) the third axis is (0,-1,0), which keeps the frame right-handed.
  const Trf upright{place.x, {0, 0, 1}, cross(place.x, {0, 0, 1}), place.origin};
  CurveLoop loop;
  for (const CurvePtr& c : wall.profile) loop.curves.push_back(c->transformed(upright));
  return {loop};
}

// Also below its doors: whoever makes the wall of it cuts these out.
std::vector<CurveLoop> footOf(const VWall& wall) {
  const geo::SolidPtr whole = wallWithoutOpenings(wall),
                      solid = whole ? whole : wall.getSolid(0, ExporterIFCRegistry::get().when());
  std::vector<CurveLoop> loops;
  const double foot = solid ? solid->outline().min.z : 0;
  for (int face = 0; solid && face < solid->faces(); ++face) {
    const geo::Surface surface = solid->surface(face);  // of one with an outline of its own, nothing else tells it
    const auto* plane = std::get_if<geo::Plane>(&surface);
    // A level face looking down counts by itself only at the lowest height; one further up, or one
    // that slopes, needs the bottom role.
    const bool isLowest = plane && near(plane->frame.z(), {0, 0, -1}) &&
                          std::abs(plane->frame.origin.z - foot) < geo::kNear;
    if (!isLowest && solid->origin(face).role != geo::Role::bottom) continue;
    for (const int half : solid->loops(face)) {
      CurveLoop& loop = loops.emplace_back();
      for (const int side : solid->loop(half)) loop.curves.push_back(solid->curveAlong(side));
    }
  }
  return loops;
}
bool isFootRectangular(const VWall& wall) {
  const std::vector<CurveLoop> foot = footOf(wall);
  const Trf place = placeOfWall(wall);
  return foot.size() == 1 && foot[0].rectangle({place.origin, place.x, place.y});
}

std::vector<IFCConnectedWallData> connectedWallsOf(const VWall& wall, IFCConnectedWallDataLocation at) {
  using enum IFCConnectedWallDataLocation;
  std::vector<IFCConnectedWallData> all;
  // Here where tells the place on the other wall. A stack stands for its members, and of these
  // only the ones beside this wall in height count: with this one from 0 to 10, a member that
  // begins at 10 fails 10 < 10. What is no wall is left out.
  const auto add = [&](ElementId id, IFCConnectedWallDataLocation where) {
    const auto members = wall.document().users<&StackedWallMember::stackId>(id);  // these go out, and not the stack
    for (const StackedWallMember* member : members)
      if (member->getFoot() < wall.getFoot() + wall.height && wall.getFoot() < member->getFoot() + member->height)
        all.push_back({member->id(), where});
    if (members.empty() && wall.document().find<VWall>(id)) all.push_back({id, where});
  };
  for (const int end : {0, 1}) {
    if (at != NotDefined && at != (end ? End : Start)) continue;
    const Joint joint = wall.getJoint(end);
    for (const CurveEnd& other : joint.ends) add(other.elementId, other.number ? End : Start);
    for (const ElementId id : joint.passing) add(id, Path);
  }
  if (at == NotDefined || at == Path)
    for (const CurveEnd& other : wall.getEndsBetween()) add(other.elementId, other.number ? End : Start);
  return all;
}

std::vector<const FamilyInstance*> columnsIn(const VWall& wall) {
  std::vector<const FamilyInstance*> columns;
  const WallLine line = wall.getLine();
  const geo::Extent box = wall.getExtent();
  wall.document().overview<Places>().eachNear<FamilyInstance>(box, [&](const FamilyInstance& column) {
    const ElementId category = column.getCategoryId();
    if (category != BuiltInCategory::OST_Columns && category != BuiltInCategory::OST_StructuralColumns) return;
    const geo::Extent own = column.getExtent();
    if (!own.intersects(box)) return;
    const Vec2 at = line.unrolled(flat(own.middle()));  // its offset to the left, and how far along
    // The middle of the column has to lie between the two faces: with getLeft 0.5 and a width of
    // 1, from 0.5 to -0.5. One that only touches the wall is left out.
    const bool isWithin = at.u <= wall.getLeft() + geo::kNear && at.u >= wall.getLeft() - wall.getWidth() - geo::kNear;
    if (isWithin && at.v >= -geo::kNear && at.v <= line.length() + geo::kNear) columns.push_back(&column);
  });
  return columns;
}

// Subtracts the outline and the openings from the hull of the outline's corners: if nothing is
// left, it counts as convex. A door at the foot makes a notch in the outline, which its opening
// fills again. Without a shape the answer of formOf stands.
LoopForm formIn(const VWall& wall, const CurveLoop& outline, geo::Vec2 range) {
  LoopForm form = formOf(outline);
  const std::optional<WallShape> shape = wall.document().overview<WallJoints>().getShape(
      wall, ExporterIFCRegistry::get().when());
  if (form.isConvex || form.isDegenerate || !shape) return form;
  const Trf place = placeOfWall(wall);
  const geo::Frame front{place.origin, place.x, {0, 0, 1}};
  const auto counterclockwise = [](geo::Ring ring) {
    if (geo::area(ring) < 0) std::ranges::reverse(ring);
    return geo::Region{std::move(ring), {}};
  };
  std::vector<geo::Region> filled{counterclockwise(ringOf(outline, front))};
  std::vector<geo::Vec2> corners;
  for (const geo::Side& s : filled[0].outer) corners.push_back(s.at);
  const IFCSpan span = spanOf(range);
  for (const HostOpening& o : shape->openings) {
    geo::Ring hole;
    // With the wall's origin at height 0 and a range from 3 to 10, an opening from 0 to 7 fills 3
    // to 7; one from 0 to 2 shrinks to a line and is dropped for its area.
    for (const geo::Vec2 p : o.boundary)
      hole.push_back({{p.u, std::clamp(p.v, span.low - place.origin.z, span.high - place.origin.z)}});
    if (std::abs(geo::area(hole)) > geo::kNear) filled.push_back(counterclockwise(hole));
  }
  geo::Ring hull;
  for (const geo::Vec2 p : hullOf(corners)) hull.push_back({p});
  double rest = 0;
  for (const geo::Region& r : geo::subtract({hull, {}}, filled)) rest += geo::area(r);
  form.isConvex = rest < geo::kNear;
  return form;
}

// An element that is no wall must consist of exactly one solid, or there is none to ask about.
static geo::SolidPtr bodyOf(const Element& e, geo::Vec2 range) {
  if (const auto* wall = cast<VWall>(&e)) return solidWithin(wallWithoutOpenings(*wall), spanOf(range));
  const std::vector<geo::SolidPtr> solids = solidsOf(e);
  return solids.size() == 1 ? solidWithin(solids[0], spanOf(range)) : nullptr;
}
bool isExtrusion(const Element& e, geo::Vec2 range) {
  const geo::SolidPtr solid = bodyOf(e, range);
  return solid && findExtrusions(*solid).profiles.size() == 1;
}
// A wall for which no solid can be had counts as clipped too.
bool isCompletelyClipped(const VWall& wall, geo::Vec2 range) {
  const geo::SolidPtr solid = bodyOf(wall, range);
  return !solid || solid->faces() == 0;
}

// Each sloping plane wraps the last result in a further one, so rest grows from the inside out;
// without such planes the body comes back as it was.
IFCAnyHandle addClippings(ExporterIFC& exporter, const VWall& wall, Vec offset, geo::Vec2 range,
                          const IFCAnyHandle& body) {
  const geo::SolidPtr solid = bodyOf(wall, range);
  IFCAnyHandle rest = body;
  for (int face = 0; solid && face < solid->faces(); ++face) {
    const geo::Surface surface = solid->surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane) continue;
    const Vec up = plane->frame.z().z < 0 ? -plane->frame.z() : plane->frame.z();
    if (up.z < geo::kParallel || up.z > 1 - geo::kParallel) continue;  // upright or level
    const geo::Frame at = geo::Frame::onNormal(plane->frame.origin, up);
    // A corner above the plane, as at a valley between two roofs, would be cut off though it
    // belongs to the wall. Heights are compared in the model, and offset is added only to what is
    // written.
    for (const Vec corner : solid->corners)
      if (at.height(corner) > geo::kNear) return {};  // the wall goes on above the plane
    const auto position = exporter.axes({at.x, at.y, at.z(), at.origin + offset});
    const auto surfaceOf = exporter.file().create("IfcPlane", {position});
    const auto above = exporter.file().create("IfcHalfSpaceSolid", {surfaceOf, false});  // the side of the normal
    rest = exporter.file().create("IfcBooleanClippingResult", {std::string("DIFFERENCE"), rest, above});
  }
  return rest;
}

}  // namespace Vantrel::Engine
