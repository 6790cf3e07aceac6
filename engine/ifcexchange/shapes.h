// Shapes of the model as items of an IFC file. Points and lengths are feet.
#pragma once
#include <span>
#include "engine/geometry/loop.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

// A row of curves as one, in the two dimensions of a plane.
IFCAnyHandle addCurve(ExporterIFC& exporter, std::span<const geo::Curve> curves, const geo::Frame& plane);
// The area within a loop, less those within the others.
IFCAnyHandle addProfile(ExporterIFC& exporter, std::span<const geo::CurveLoop> loops, const geo::Frame& plane);
IFCAnyHandle addExtrusion(ExporterIFC& exporter, std::span<const geo::CurveLoop> loops, const geo::Frame& plane,
                          geo::Vec direction, double length);
IFCAnyHandle addExtrudedSurface(ExporterIFC& exporter, const geo::Curve& curve, geo::Vec direction, double length);

// The plain extrusions that a solid consists of.
struct Extrusions {
  geo::Frame plane;  // z leads along them
  double length = 0;
  std::vector<std::vector<geo::CurveLoop>> profiles{};  // the outline first; none: it is something else
};
Extrusions findExtrusions(const geo::Solid& solid, geo::Vec along);
Extrusions findExtrusions(const geo::Solid& solid);  // upright ones are found first

// What was turned about an axis, but not all the way round: revolutions.cpp
struct Revolution {
  geo::Frame plane;  // of its profile; it begins on the axis
  geo::Vec axis;
  double angle = 0;
  std::vector<geo::CurveLoop> profile{};  // the outline first
};
std::optional<Revolution> findRevolution(const geo::Solid& solid);
IFCAnyHandle addRevolution(ExporterIFC& exporter, const Revolution& turned);

// Items of a body, and what kinds of them there are.
struct BodyItems {
  IFCHandles items{};
  bool anySwept = false, anyFaceted = false, anySurface = false, anyMapped = false;
  std::set<ElementId> materials{};
  IFCHandles maps{};         // that they repeat
  IFCAnyHandle shape{};      // the representation that they make, once it is written
  const char* type() const;  // as IfcShapeRepresentation names it
};
void addSolid(ExporterIFC& exporter, BodyItems& body, const geo::Solid& solid, ElementId materialId);
std::vector<int> piecesOf(const geo::Solid& solid);  // of each face, the number of the piece to which it belongs
// As IfcFaces. Points that are closer than the tolerance are one.
IFCHandles addFaces(ExporterIFC& exporter, const geo::Solid& solid, double tolerance = 0);
IFCHandles addFaces(ExporterIFC& exporter, const geo::Mesh& mesh, double tolerance = 0);
void addMesh(ExporterIFC& exporter, BodyItems& body, const geo::Mesh& mesh, ElementId materialId);
// All that fills room in a shape, as the finest view shows it. False: nothing does.
inline constexpr geo::Wanted kWritten{geo::DetailLevels::Fine};
bool addShape(ExporterIFC& exporter, BodyItems& body, const geo::Rep& rep, const geo::Trf& placed);

IFCAnyHandle addRepresentation(ExporterIFC& exporter, const char* identifier, const std::string& type,
                               const IFCHandles& items);
IFCAnyHandle addProductShape(ExporterIFC& exporter, const IFCHandles& representations);

}  // namespace Vantrel::Engine
