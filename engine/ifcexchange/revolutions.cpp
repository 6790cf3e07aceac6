// Bends of ducts and pipes: a few numbers in the file, in place of thousands of triangles.
#include "engine/ifcexchange/shapes.h"

namespace Vantrel::Engine {

using geo::CurveLoop, geo::Frame, geo::Solid, geo::Vec;

namespace {
// Held against the length of a cross product, which is the sine of the angle, and against a
// cosine.
constexpr double kSame = 1e-7;  // of unit vectors

// The way must have length 1, or the cross product would not give the distance.
struct Axis {
  Vec at, way;
  double distance(Vec p) const { return length(cross(p - at, way)); }
};
}  // namespace

// None: a plane belongs to all axes that are square to it.
static std::optional<Frame> turnedFrame(const geo::Surface& surface) {
  if (const auto* cylinder = std::get_if<geo::Cylinder>(&surface)) return cylinder->frame;
  if (const auto* cone = std::get_if<geo::Cone>(&surface)) return cone->frame;
  if (const auto* revolved = std::get_if<geo::Revolved>(&surface)) return revolved->frame;
  return {};
}

// Takes the axis from the first turned face, demands it of all others, then looks for two flat
// ends through it. A straight pipe gives nothing: its ends are square to the axis.
std::optional<Revolution> findRevolution(const Solid& solid) {
  if (solid.isPlanar()) return {};
  std::optional<Axis> axis;
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    const std::optional<Frame> frame = turnedFrame(surface);
    if (!frame && !std::holds_alternative<geo::Plane>(surface)) return {};
    if (frame && !axis) axis = Axis{frame->origin, frame->z()};
    // The sine ignores the sign, so frames may point opposite ways, and their origins may lie
    // anywhere along the axis.
    if (frame && (length(cross(frame->z(), axis->way)) > kSame || axis->distance(frame->origin) > geo::kNear))
      return {};
  }
  if (!axis) return {};
  std::vector<std::pair<int, Vec>> ends;  // with what looks out of them
  for (int face = 0; face < solid.faces(); ++face) {
    if (!std::holds_alternative<geo::Plane>(solid.surface(face))) continue;
    const Vec corner = solid.corners[std::size_t(solid.halves[std::size_t(solid.loops(face)[0])].from)];
    const Vec out = solid.at(face, solid.project(face, corner).value_or(geo::Vec2())).normal;
    const double along = std::abs(dot(out, axis->way));
    // A face square to the axis is swept by a straight edge of the profile, so it is no end.
    if (along > 1 - kSame) continue;
    // An end must contain the axis, not merely run parallel to it.
    if (along > kSame || std::abs(dot(corner - axis->at, out)) > geo::kNear) return {};
    ends.emplace_back(face, out);
  }
  if (ends.size() != 2) return {};

  const auto& [start, back] = ends[0];
  const Vec into = -back, corner = solid.corners[std::size_t(solid.halves[std::size_t(solid.loops(start)[0])].from)];
  Revolution found;
  // Turning about the axis must carry the profile into the solid. With the corner at +X and into =
  // +Y, that is +Z.
  found.axis = dot(cross(axis->way, corner - axis->at), into) > 0 ? axis->way : -axis->way;
  // This order makes the z of the plane equal to into: for into +Y and axis +Z, x is +X and y is
  // -Z.
  found.plane = {axis->at, unit(cross(into, found.axis)), -found.axis};
  const Vec last = ends[1].second;
  found.angle = std::atan2(dot(cross(into, last), found.axis), dot(into, last));
  // atan2 stops at half a turn: a bend of 270 degrees comes out as -90 and is put right here.
  if (found.angle <= geo::kEqual) found.angle += 2 * geo::kPi;
  for (const int half : solid.loops(start)) {  // they run clockwise, seen from inside
    CurveLoop& loop = found.profile.emplace_back();
    for (const int side : solid.loop(half)) loop.curves.insert(loop.curves.begin(), solid.curveAlong(side).reversed());
  }
  return found;
}

// The file wants the axis in the coordinates of the profile's plane. From findRevolution it is (0,
// -1, 0) through the origin.
IFCAnyHandle addRevolution(ExporterIFC& exporter, const Revolution& turned) {
  const Frame& plane = turned.plane;
  const IFCAnyHandle profile = addProfile(exporter, turned.profile, plane);
  const IFCAnyHandle position = exporter.axes({plane.x, plane.y, plane.z(), plane.origin});
  const Vec way{dot(turned.axis, plane.x), dot(turned.axis, plane.y), 0};
  const IFCAnyHandle axis = exporter.file().create("IfcAxis1Placement", {exporter.point({}), exporter.direction(way)});
  return exporter.file().create("IfcRevolvedAreaSolid", {profile, position, axis, ExporterIFC::rounded(turned.angle)});
}

}  // namespace Vantrel::Engine
