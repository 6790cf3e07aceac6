/*
 * Gathers the geometry of elements in two ways. IFCAPIGeometryInfo walks a tree of nodes,
 * multiplies the transformations of nested instances on its way down, and writes curves or faces
 * to the file as it meets them. Its kind must be set before collect, along with plane and
 * projection for curves or epsilon for faces. IFCSolidMeshGeometryInfo writes nothing: add fills
 * its lists with transformed copies, and split and clip then replace the list of solids and leave
 * the meshes alone.
 */
#include "engine/ifcexchange/geometryServices.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Node, geo::SolidPtr, geo::Trf, geo::Vec;

// --- instances

// Along the direction onto the plane, as a row of lines.
static std::vector<Curve> projected(const Curve& curve, const geo::Frame& plane, Vec direction) {
  std::vector<Curve> rows;
  const double down = dot(direction, plane.z());
  if (std::abs(down) < geo::kParallel) throw InvalidOperationException("The projection runs along the plane.");
  // The direction need not have unit length, as down shrinks or grows with it. With a direction of
  // (0, 0, -2) and a point 6 above a level plane, 6 / -2 = -3, and the point moves down by 6 onto
  // the plane.
  const auto onto = [&](Vec p) { return p - direction * (plane.height(p) / down); };
  const std::vector<Vec> points = curve.tessellate(geo::kSag / 10);
  for (std::size_t i = 1; i < points.size(); ++i)
    if (const Vec from = onto(points[i - 1]), to = onto(points[i]); !geo::near(from, to, geo::kShortCurve))
      rows.push_back(Curve::line(from, to));
  // A line that runs along the direction shrinks to a point and leaves no rows; collect then
  // writes no curve.
  return rows;
}

void IFCAPIGeometryInfo::collect(ExporterIFC& exporter, const Node& node, const Trf& placed, bool forceVisible) {
  // A hidden instance hides all that is in it, unless forceVisible is set, which is handed down to
  // every level.
  if (!node.visible && !forceVisible) return;
  if (const auto* instance = std::get_if<geo::Instance>(&node.shape)) {
    if (!instance->rep) return;
    // The inner transformation stands on the right and so is applied first, then those of the
    // instances around it.
    for (const Node& inner : instance->rep->nodes) collect(exporter, inner, placed * instance->trf, forceVisible);
    if (kind == Curves)
      for (const Node& symbol : instance->rep->symbols) collect(exporter, symbol, placed * instance->trf, forceVisible);
    return;
  }
  if (const auto* curve = std::get_if<Curve>(&node.shape)) {
    if (kind != Curves || (planViewOnly && !(node.sides & geo::kInPlans))) return;
    const std::vector<Curve> rows = projected(curve->transformed(placed), plane, projection);
    if (!rows.empty()) curves.appendOne(addCurve(exporter, rows, plane));
    return;
  }
  const auto* solid = std::get_if<SolidPtr>(&node.shape);
  const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&node.shape);
  if (kind == Curves || (!solid && !mesh) || !geo::kAllThere.shows(node)) return;
  const IFCHandles made = solid ? addFaces(exporter, *(*solid)->transformed(placed), epsilon)
                                : addFaces(exporter, geo::transformed(**mesh, placed), epsilon);
  // IFC does not allow a connected face set without faces, and an empty set in the list of faces
  // would stand for no body.
  if (made.empty()) return;
  if (kind == Faces) faces.emplace_back(made.begin(), made.end());
  else {
    const auto set = exporter.file().create("IfcConnectedFaceSet", {made});
    surfaces.insert(exporter.file().create("IfcFaceBasedSurfaceModel", {IFCHandles{set}}));
  }
}

// --- solids and meshes

void IFCSolidMeshGeometryInfo::add(const geo::Extract& shape, const Trf& placed) {
  // Works on copies in the coordinates of the target, so the source stays as it is. Solids without
  // faces are dropped, and nodes that are neither solid nor mesh are passed over.
  const auto addPiece = [&](const geo::Extract& piece, const Trf& at) {
    if (const auto* solid = std::get_if<SolidPtr>(&piece.node->shape)) {
      if ((*solid)->faces() > 0) solids.push_back((*solid)->transformed(at));
    } else if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&piece.node->shape))
      meshes.push_back(std::make_shared<const geo::Mesh>(geo::transformed(**mesh, at)));
  };
  eachPiece(shape, addPiece, placed);
}

// One that has something round stays whole: only the kernel knows its faces.
static std::vector<SolidPtr> piecesAlone(const SolidPtr& solid) {
  const std::vector<int> pieces = piecesOf(*solid);
  // piecesOf gives each face the number of its piece, counted from 0, so faces numbered 0, 0, 1
  // make two pieces.
  const int count = pieces.empty() ? 0 : *std::ranges::max_element(pieces) + 1;
  if (count < 2 || !solid->isPlanar()) return {solid};
  std::vector<SolidPtr> all;
  for (int piece = 0; piece < count; ++piece) {
    geo::PlanarBuilder builder;
    // From corners of the solid to those of the builder, new for each piece. It lets neighbouring
    // faces share a corner; if each ring added its own, they would no longer be joined.
    std::map<int, int> corners;
    const auto ringOf = [&](int half) {
      std::vector<int> ring;
      for (const int side : solid->loop(half)) {
        const int corner = solid->halves[std::size_t(side)].from;
        const auto [known, isNew] = corners.try_emplace(corner);
        if (isNew) known->second = builder.corner(solid->corners[std::size_t(corner)]);
        ring.push_back(known->second);
      }
      return ring;
    };
    for (int face = 0; face < solid->faces(); ++face) {
      if (pieces[std::size_t(face)] != piece) continue;
      const std::span<const int> loops = solid->loops(face);
      builder.face(solid->origin(face), std::get<geo::Plane>(solid->surface(face)).frame, ringOf(loops[0]));
      // Holes must follow their face at once, since the builder is not told to which face they
      // belong.
      for (const int hole : loops.subspan(1)) builder.hole(ringOf(hole));
    }
    all.push_back(builder.finish());
  }
  return all;
}
void IFCSolidMeshGeometryInfo::split() {
  std::vector<SolidPtr> all;
  for (const SolidPtr& solid : solids)
    for (SolidPtr& piece : piecesAlone(solid)) all.push_back(std::move(piece));
  solids = std::move(all);
}
void IFCSolidMeshGeometryInfo::clip(const IFCSpan& span) {
  std::vector<SolidPtr> all;
  // A solid that has nothing within the span disappears from the list.
  for (const SolidPtr& solid : solids)
    if (SolidPtr rest = solidWithin(solid, span); rest && rest->faces() > 0) all.push_back(std::move(rest));
  solids = std::move(all);
}

}  // namespace Vantrel::Engine
