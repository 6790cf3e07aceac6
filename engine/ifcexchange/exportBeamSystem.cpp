// Beam systems: their beams go by themselves. What lays them goes as an outline in the axes of the beams, and as the
// values of its rule.
#include <algorithm>
#include "engine/framing/JoistSystem.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/properties.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

Trf axesOfBeams(const JoistSystem& system) {
  const Frame layout = system.getLayout();
  return {layout.x, layout.y, cross(layout.x, layout.y), layout.origin};
}

IFCAnyHandle addOutline(ExporterIFC& exporter, const JoistSystem& system) {
  const Trf toPlace = *axesOfBeams(system).inverse();
  IFCHandles curves;
  for (geo::CurveLoop loop : system.getProfile()) {
    loop = loop.transformed(toPlace * Trf::move({0, 0, system.elevation}));
    const auto begins = [](const Curve& c) { return std::hypot(c.from().x, c.from().y); };
    std::ranges::rotate(loop.curves, std::ranges::min_element(loop.curves, {}, begins));
    curves.appendOne(addCurve(exporter, loop.curves, {}));
  }
  if (curves.empty()) return {};
  const auto set = exporter.file().create("IfcGeometricCurveSet", {curves});
  return addProductShape(exporter, {addRepresentation(exporter, "FootPrint", "GeometricCurveSet", {set})});
}

void addRule(ExporterIFC& exporter, const JoistSystem& system, const IFCAnyHandle& product) {
  addParameters(exporter, system, product, kBeamSystemSet, {kBeamRule.begin(), kBeamRule.end()});
}

}  // namespace Vantrel::Engine
