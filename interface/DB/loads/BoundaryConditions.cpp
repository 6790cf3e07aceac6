/*
 * Answers questions about a support from the geometry the engine gives for it: points and curves
 * are picked out of that geometry's nodes on each call, so nothing is kept here. The host and the
 * associated load are looked up by ids that the engine element holds. Associating a load is the
 * one call that edits the element.
 */
#include "interface/DB/loads/BoundaryConditions.h"
#include "engine/loads/BoundaryConditions.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

// Keeps the order of the nodes, so curve indexes follow it. Without geometry the list is empty.
template<class Shape> static std::vector<Shape> shapesOf(const eng::BoundaryConditions& support) {
  std::vector<Shape> all;
  if (const geo::RepPtr rep = support.getGeometry())
    for (const geo::Node& n : rep->nodes)
      if (const auto* shape = std::get_if<Shape>(&n.shape)) all.push_back(*shape);
  return all;
}

Ref<Element> BoundaryConditions::get_HostElement() const {
  return ref<Element, &eng::BoundaryConditions::hostId>(this);
}
int BoundaryConditions::get_NumCurves() const {
  return call([&] { return int(shapesOf<geo::Curve>(engine(this)).size()); });
}
XYZ BoundaryConditions::get_Point() const {
  return call([&] {
    const std::vector<geo::Vec> points = shapesOf<geo::Vec>(engine(this));
    // Having no points is an answer only where there are curves; with neither, there is no place
    // to give.
    if (points.empty() && get_NumCurves() == 0) throw Exceptions::InvalidOperationException("");
    return points.empty() ? XYZ() : geo::toXYZ(points.back());
  });
}
Ref<DB::Curve> BoundaryConditions::get_Curve(int curveIndex) const {
  return call([&]() -> Ref<DB::Curve> {
    const std::vector<geo::Curve> curves = shapesOf<geo::Curve>(engine(this));
    const bool isThere = curveIndex >= 0 && std::size_t(curveIndex) < curves.size();
    return isThere ? DB::Curve::of(curves[std::size_t(curveIndex)]) : nullptr;
  });
}
Ref<Element> BoundaryConditions::get_AssociatedLoad() const {
  return ref<Element, &eng::BoundaryConditions::loadId>(this);
}
bool BoundaryConditions::associateWithLoad(ElementId elementToAssociateId) {
  return call([&] {
    // A null id is refused before the element is opened for editing.
    if (elementToAssociateId.IsNull()) return false;
    return edit(this)->associate(elementToAssociateId) == eng::Err::None;
  });
}

}  // namespace Vantrel::Tarsil::DB
