#include "engine/ifcexchange/store/placements.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

// As other programs write it, our exporter, or that of an add-in.
Trf trfOfAxes(const IFCAnyHandle& axes, double fromFile) {
  if (!axes.hasValue()) return {};
  IFCFileOwner& file = axes.file();
  const auto vectorOf = [&](const IFCAnyHandle& of, const char* attribute, Vec otherwise) {
    if (!of.hasValue()) return otherwise;
    std::vector<double> v = file.getNumbers(of, attribute);
    v.resize(3);
    return Vec{v[0], v[1], v[2]};
  };
  const IFCAnyHandle location = file.getHandle(axes, "Location");
  Trf trf;
  trf.origin = vectorOf(location, "Coordinates", {}) * fromFile;
  trf.x = vectorOf(file.getHandle(axes, "RefDirection"), "DirectionRatios", {1, 0, 0});
  if (file.isA(axes, "IfcAxis2Placement3D"))
    trf.z = unit(vectorOf(file.getHandle(axes, "Axis"), "DirectionRatios", {0, 0, 1}));
  if (length(cross(trf.z, trf.x)) < geo::kParallel) trf.x = geo::Frame::onNormal({}, trf.z).x;
  trf.x = unit(trf.x - trf.z * dot(trf.x, trf.z));  // it need not be square to the axis
  trf.y = cross(trf.z, trf.x);
  return trf;
}

Trf totalTrfOf(const IFCAnyHandle& placement, double fromFile) {
  Trf total;
  int steps = 0;  // an add-in can have made a circle
  for (IFCAnyHandle at = placement; at.hasValue() && at.file().isA(at, "IfcLocalPlacement") && ++steps < 1000;
       at = at.file().getHandle(at, "PlacementRelTo"))
    total = trfOfAxes(at.file().getHandle(at, "RelativePlacement"), fromFile) * total;
  return total;
}

}  // namespace Vantrel::Engine
