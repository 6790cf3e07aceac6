/*
 * Writes a curve as an annotation of its own, and adds further curves to one that exists. The
 * first function builds the chain from the curve through a geometric set and a shape to the
 * annotation; the second follows that chain back to the set and extends it.
 */
#include "engine/ifcexchange/noteServices.h"
#include "engine/ifcexchange/shapes.h"

namespace Vantrel::Engine {

IFCAnyHandle addCurveAnnotation(ExporterIFC& exporter, ElementId categoryId, ElementId sourceId,
                                const geo::Frame& plane, const IFCAnyHandle& style, const IFCAnyHandle& placement,
                                const IFCAnyHandle& curve) {
  IFCFileOwner& file = exporter.file();
  if (style.hasValue()) {
    // A style that is already an assignment is used as it is; a bare one is wrapped, since IFC2X3
    // styles an item through an assignment.
    const auto looks = file.isA(style, "IfcPresentationStyleAssignment")
                           ? style
                           : file.create("IfcPresentationStyleAssignment", {IFCHandles{style}});
    file.create("IfcStyledItem", {curve, IFCHandles{looks}});
  }
  const auto set = file.create("IfcGeometricCurveSet", {IFCHandles{curve}});
  const auto shape = addRepresentation(exporter, "Annotation", "GeometricCurveSet", {set});
  exporter.relations.addToLayer(categoryId, shape);
  // The plane becomes a placement relative to the given one, so the curve's coordinates are those
  // within the plane.
  const auto at = exporter.place(placement, {plane.x, plane.y, plane.z(), plane.origin});
  return file.create(
      "IfcAnnotation",
      {exporter.newGuid(sourceId, "note"), exporter.getOwnerHistory(), at, addProductShape(exporter, {shape})},
      "GlobalId OwnerHistory ObjectPlacement Representation");
}

Err addCurveToAnnotation(const IFCAnyHandle& annotation, const IFCAnyHandle& curve) {
  // Handles without a value are turned away first, because the file is taken from the annotation's
  // handle.
  if (!annotation.hasValue() || !curve.hasValue()) return Err::Unfit;
  IFCFileOwner& file = annotation.file();
  if (!file.isA(annotation, "IfcAnnotation") || !file.isA(curve, "IfcCurve")) return Err::Unfit;
  const IFCAnyHandle whole = file.getHandle(annotation, "Representation");
  if (!whole.hasValue()) return Err::Unfit;
  // The curve goes into the first geometric set that is found, and the search ends there. Shapes
  // without such a set are passed over.
  for (const IFCAnyHandle& shape : file.getHandles(whole, "Representations"))
    for (const IFCAnyHandle& set : file.getHandles(shape, "Items")) {
      if (!file.isA(set, "IfcGeometricSet")) continue;
      IFCHandles curves = file.getHandles(set, "Elements");
      // The list is read, extended and set again as a whole, so curves that were there keep their
      // order.
      curves.appendOne(curve);
      file.set(set, "Elements", curves);
      return Err::None;
    }
  return Err::Unfit;
}

}  // namespace Vantrel::Engine
