// Points, directions and placements: feet become the units of the file here.
#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

IFCAnyHandle ExporterIFC::point(Vec p) {
  return file_.create("IfcCartesianPoint", {Arr<double>{toFile(p.x), toFile(p.y), toFile(p.z)}});
}
// The vector may have any length but 0, as it is made a unit vector first. Directions are ratios
// and take no scale of units.
IFCAnyHandle ExporterIFC::direction(Vec d) {
  const Vec u = unit(d);
  return file_.create("IfcDirection", {Arr<double>{rounded(u.x), rounded(u.y), rounded(u.z)}});
}
IFCAnyHandle ExporterIFC::axes(const Trf& at) {
  const IFCAnyHandle origin = point(at.origin);
  // IFC reads missing axes as z up and x along x, so an unturned placement is written with its
  // origin alone.
  if (geo::near(unit(at.x), {1, 0, 0}, geo::kEqual) && geo::near(unit(at.z), {0, 0, 1}, geo::kEqual))
    return file_.create("IfcAxis2Placement3D", {origin});
  const IFCAnyHandle up = direction(at.z);
  return file_.create("IfcAxis2Placement3D", {origin, up, direction(at.x)});
}
IFCAnyHandle ExporterIFC::place(const IFCAnyHandle& relativeTo, const Trf& at) {
  return file_.create("IfcLocalPlacement", {relativeTo, axes(at)});
}

// The new placement becomes a sibling of the other: it has the same parent, and its own transform
// follows that of the other.
IFCAnyHandle ExporterIFC::placeAlike(const IFCAnyHandle& other, const Trf& at) {
  if (!file_.isA(other, "IfcLocalPlacement")) return place({}, at);
  // The inverse scale brings the other's origin back to feet, because place scales the product
  // again.
  const Trf own = trfOfAxes(file_.getHandle(other, "RelativePlacement"), 1 / getLinearScale());
  return place(file_.getHandle(other, "PlacementRelTo"), own * at);
}

}  // namespace Vantrel::Engine
