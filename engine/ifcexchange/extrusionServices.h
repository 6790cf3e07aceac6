// Extrusions for exporters of add-ins.
#pragma once
#include "engine/ifcexchange/extrusionData.h"
#include "engine/ifcexchange/shapes.h"

namespace Vantrel::Engine {

class FamilyInstance;
class Slab;

struct CanExportExtrusionInfo {
  IFCExtrusionAxes axes = IFCExtrusionAxes::TryDefault;
  geo::Vec customAxis{};
  double scale = 1;
};
std::vector<IFCExtrusionData> calculateExtrusionData(const CanExportExtrusionInfo& options, const geo::Solid& solid);

struct IFCFamilyInstanceExtrusionExportResults {
  IFCAnyHandle extrusion{};
  std::vector<IFCExtrusionData> cutPairOpenings{};
  geo::Vec extraOffset{};  // to count from the storey
  ElementId materialId{};
};
// Between two heights, when the second is the greater one. In the coordinates of the model, or in its own.
IFCFamilyInstanceExtrusionExportResults exportAsExtrusion(ExporterIFC& exporter, const FamilyInstance& e,
                                                          bool useInstanceGeometry, geo::Vec2 range, ElementId levelId,
                                                          IFCExportBodyParams& params);

// The areas of a slab, each as a solid without the holes in it.
struct SlabExtrusion {
  std::vector<geo::CurveLoop> loops;  // the outline first
  IFCAnyHandle placement, shape;
  IFCExportBodyParams params;
};
std::vector<SlabExtrusion> exportSlabAsExtrusions(ExporterIFC& exporter, const Element& slab,
                                                  const IFCAnyHandle& placement, const geo::Frame& plane);
// The holes in such a solid.
IFCHandles exportSlabOpenings(ExporterIFC& exporter, const Element& slab, const IFCAnyHandle& product,
                              const IFCAnyHandle& placement, const std::vector<geo::CurveLoop>& loops,
                              const geo::Frame& plane);
void measure(const IFCExtrusionData& data, double scale, IFCExportBodyParams& params);  // its area and its perimeters

}  // namespace Vantrel::Engine
