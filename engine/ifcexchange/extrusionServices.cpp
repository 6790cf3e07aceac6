/*
 * Finds solids that are a profile swept along a direction, and writes them to the file as
 * extrusions. calculateExtrusionData tries the axes one after another; exportAsExtrusion builds on
 * it for a family instance, while the slab functions sweep along the normal of the plane they are
 * given. Lengths go to addExtrusion in model units, and only the measures kept in
 * IFCExportBodyParams and IFCExtrusionData are scaled. In each profile the first loop is the
 * outline and the rest are holes, which both measure and the openings rely on.
 */
#include "engine/ifcexchange/extrusionServices.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

// One made by default does not pass, since its length is 0 and it has no loops. A single open or
// empty loop spoils the whole profile.
bool IFCExtrusionData::isValid() const {
  return scaledLength > 0 && length(direction) > geo::kParallel && !loops.empty() &&
         std::ranges::none_of(loops, [](const geo::CurveLoop& l) { return l.curves.empty() || l.isOpen(); });
}

std::vector<IFCExtrusionData> calculateExtrusionData(const CanExportExtrusionInfo& options, const geo::Solid& solid) {
  const struct {
    int bit;
    IFCExtrusionBasis basis;
    Vec way;
  } axes[] = {{4, IFCExtrusionBasis::BasisZ, {0, 0, 1}},
              {1, IFCExtrusionBasis::BasisX, {1, 0, 0}},
              {2, IFCExtrusionBasis::BasisY, {0, 1, 0}},
              {8, IFCExtrusionBasis::InvalidBasis, options.customAxis}};
  // The axes are a mask of bits: 7 is 4, 1 and 2 together, so the default tries Z, then X, then Y,
  // but not the custom axis, which needs bit 8. The first axis with a profile wins, so a solid
  // that can be swept along both Z and X comes back along Z.
  const int wanted = options.axes == IFCExtrusionAxes::TryDefault ? 7 : int(options.axes);
  for (const auto& [bit, basis, way] : axes) {
    // A custom axis that was never set is a zero vector, which has no direction to make a unit of.
    if (!(wanted & bit) || length(way) < geo::kParallel) continue;
    const Extrusions found = findExtrusions(solid, unit(way));
    std::vector<IFCExtrusionData> all;
    for (const std::vector<geo::CurveLoop>& loops : found.profiles)
      all.push_back({loops, found.plane.z(), basis, found.length * options.scale});
    if (!all.empty()) return all;
  }
  return {};
}

// The normal must have unit length, since its z is compared with nearly 1. For a profile facing
// up, only the height is taken from the loop and the origin stays at x = 0, y = 0, so the profile
// keeps its x and y.
static geo::Frame through(const geo::CurveLoop& loop, Vec normal) {
  if (normal.z > 1 - geo::kParallel) return {{0, 0, loop.curves[0].from().z}};
  return geo::Frame::onNormal(loop.curves[0].from(), normal);
}
void measure(const IFCExtrusionData& data, double scale, IFCExportBodyParams& params) {
  params.scaledLength = data.scaledLength;
  // The sums start again from zero because params may hold those of an earlier body. Width, height
  // and slope are left as they were.
  params.scaledArea = params.scaledInnerPerimeter = params.scaledOuterPerimeter = 0;
  for (const geo::CurveLoop& loop : data.loops) {
    const bool isOutline = &loop == &data.loops[0];
    // The length of the area vector has no sign, so holes are subtracted whichever way they run.
    // An outline of 4 by 3 with a hole of 1 by 1 at scale 2 gives (12 - 1) * 4 = 44, an outer
    // perimeter of 28 and an inner one of 8.
    params.scaledArea += (isOutline ? 1 : -1) * length(areaVector(loop)) * scale * scale;
    (isOutline ? params.scaledOuterPerimeter : params.scaledInnerPerimeter) += loop.length() * scale;
  }
}

IFCFamilyInstanceExtrusionExportResults exportAsExtrusion(ExporterIFC& exporter, const FamilyInstance& e,
                                                          bool useInstanceGeometry, geo::Vec2 range, ElementId levelId,
                                                          IFCExportBodyParams& params) {
  const std::vector<geo::SolidPtr> solids = solidsOf(e);
  const IFCSpan span = range.v > range.u ? IFCSpan{{}, range.u, range.v} : IFCSpan();
  // An element with several solids, or with nothing left between the heights, returns results
  // without an extrusion.
  geo::SolidPtr solid = solids.size() == 1 ? solidWithin(solids[0], span) : nullptr;
  IFCFamilyInstanceExtrusionExportResults results;
  if (!solid) return results;
  // This comes after the clipping, because the heights of the range are measured in the
  // coordinates of the model.
  if (!useInstanceGeometry) solid = solid->transformed(*e.getTrf().inverse());
  const CanExportExtrusionInfo options{params.axes, params.customAxis.value_or(Vec()), exporter.getLinearScale()};
  const std::vector<IFCExtrusionData> found = calculateExtrusionData(options, *solid);
  if (found.size() != 1) return results;
  const Vec way = found[0].direction;
  const geo::Frame plane = through(found[0].loops[0], way);
  std::vector<geo::CurveLoop> profile = found[0].loops;
  if (params.innersAreOpenings)
    for (; profile.size() > 1; profile.pop_back()) {
      // Holes are taken from the back until only the outline is left, so the openings stand in
      // reverse order of the loops. found[0] keeps all its loops, and the area measured below is
      // still without the holes.
      IFCExtrusionData hole = found[0];
      hole.loops = {profile.back()};
      results.cutPairOpenings.push_back(hole);
    }
  // The length found is already scaled, so the scale is divided out again here.
  results.extrusion = addExtrusion(exporter, profile, plane, way, found[0].scaledLength / exporter.getLinearScale());
  measure(found[0], exporter.getLinearScale(), params);
  if (const geo::RepPtr rep = e.getRep())
    eachPiece(*rep, kWritten, [&](const geo::Node& piece, const geo::Trf&) {
      // Each piece with a material overwrites the one before, so the last one counts.
      if (piece.material != ElementId()) results.materialId = piece.material;
    });
  exporter.createStyle(results.extrusion, results.materialId);
  if (const IFCLevelInfo* level = exporter.findLevel(levelId); level && useInstanceGeometry)
    results.extraOffset = {0, 0, -level->elevation};
  return results;
}

// --- slabs

std::vector<SlabExtrusion> exportSlabAsExtrusions(ExporterIFC& exporter, const Element& slab,
                                                  const IFCAnyHandle& placement, const geo::Frame& plane) {
  const std::vector<geo::SolidPtr> solids = solidsOf(slab);
  if (solids.size() != 1) return {};
  // The solid is shifted before the search, so the loops are already in the shifted coordinates
  // when they are written.
  const Extrusions found = findExtrusions(*solids[0]->transformed(exporter.shift), plane.z());
  std::vector<SlabExtrusion> all;
  for (const std::vector<geo::CurveLoop>& loops : found.profiles) {
    SlabExtrusion& piece = all.emplace_back();
    piece.loops = loops;
    // Only the outline is written. The holes remain in piece.loops, from which exportSlabOpenings
    // can cut them, and measure gets all loops, so the area is the net one.
    const auto solid = addExtrusion(exporter, {loops.data(), 1}, through(loops[0], plane.z()), plane.z(), found.length);
    exporter.createStyle(solid, exporter.getMaterialId());
    // The first piece takes the given placement itself; each further one gets its own, made from
    // it.
    piece.placement = all.size() == 1 ? placement : exporter.placeAlike(placement, {});
    piece.shape = addRepresentation(exporter, "Body", "SweptSolid", {solid});
    measure({loops, plane.z(), {}, found.length * exporter.getLinearScale()}, exporter.getLinearScale(), piece.params);
    piece.params.placement = piece.placement;
  }
  return all;
}
IFCHandles exportSlabOpenings(ExporterIFC& exporter, const Element& slab, const IFCAnyHandle& product,
                              const IFCAnyHandle& placement, const std::vector<geo::CurveLoop>& loops,
                              const geo::Frame& plane) {
  const auto* own = cast<Slab>(&slab);
  const double depth = own ? own->getThickness() : slab.getExtent().max.z - slab.getExtent().min.z;
  IFCHandles holes;
  for (std::size_t i = 1; i < loops.size(); ++i) {
    // A hole may run against the normal, so it is turned where needed to make its area vector
    // point along the sweep.
    const std::array outline{dot(areaVector(loops[i]), plane.z()) < 0 ? loops[i].reversed() : loops[i]};
    BodyItems body;
    body.anySwept = true;
    body.items.appendOne(addExtrusion(exporter, outline, through(loops[i], plane.z()), plane.z(), depth));
    holes.appendOne(addOpening(exporter, product, placement, body, slab.id(), "hole"));
  }
  return holes;
}

}  // namespace Vantrel::Engine
