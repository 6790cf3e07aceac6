// Points, directions and placements: feet become the units of the file here.
#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

IFCAnyHandle ExporterIFC::point(Vec p) {
  return file_.create("IfcCartesianPoint", {Arr<double>{toFile(p.x), toFile(p.y), toFile(p.z)}});
}
IFCAnyHandle ExporterIFC::direction(Vec d) {
  const Vec u = unit(d);
  return file_.create("IfcDirection", {Arr<double>{rounded(u.x), rounded(u.y), rounded(u.z)}});
}
IFCAnyHandle ExporterIFC::axes(const Trf& at) {
  const IFCAnyHandle origin = point(at.origin);
  if (geo::near(unit(at.x), {1, 0, 0}, geo::kEqual) && geo::near(unit(at.z), {0, 0, 1}, geo::kEqual))
    return file_.create("IfcAxis2Placement3D", {origin});
  const IFCAnyHandle up = direction(at.z);
  return file_.create("IfcAxis2Placement3D", {origin, up, direction(at.x)});
}
IFCAnyHandle ExporterIFC::place(const IFCAnyHandle& relativeTo, const Trf& at) {
  return file_.create("IfcLocalPlacement", {relativeTo, axes(at)});
}

IFCAnyHandle ExporterIFC::placeAlike(const IFCAnyHandle& other, const Trf& at) {
  if (!file_.isA(other, "IfcLocalPlacement")) return place({}, at);
  const Trf own = trfOfAxes(file_.getHandle(other, "RelativePlacement"), 1 / getLinearScale());
  return place(file_.getHandle(other, "PlacementRelTo"), own * at);
}

// What axes() has written, or an exporter of an add-in.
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
