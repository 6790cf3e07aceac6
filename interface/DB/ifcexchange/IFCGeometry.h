// Shapes for exporters: those that are in the file already, and those of the model.
#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct IFCAPIGeometryInfo;
struct IFCSolidMeshGeometryInfo;
}
namespace Vantrel::Tarsil::DB {
class Mesh;
class Plane;
class Solid;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;

// Reads and changes instances of the file. A handle to another kind of instance than the name says is refused.
class IFCGeometryUtils : public Object {
  IFCGeometryUtils() = delete;
  using Handle = const Ref<IFCAnyHandle>&;
  using Handles = std::vector<Ref<IFCAnyHandle>>;
public:
  static bool BoundaryHasSameSense(Handle boundary);   // it runs as its loop does
  static Handles GetBoundaryPolygon(Handle boundary);  // the points of its loop
  static Handles GetFaceBounds(Handle face);
  static Ref<IFCAnyHandle> GetFaceOuterBoundary(Handle face);  // without a value: none is marked as such
  static Handles GetClosedShellFaces(Handle face);             // of the shell
  static void AddItemsToShape(Handle shape, const Handles& items);
  static Ref<IFCAnyHandle> GetPlacementRelToFromLocalPlacement(Handle localPlacement);
  static Ref<IFCAnyHandle> GetRelativePlacementFromLocalPlacement(Handle localPlacement);
  static Handles GetRepresentationMaps(Handle typeProduct);
  static void SetRelativePlacement(Handle localPlacement, Handle newRelativePlacement);
};

// Gathers curves, surfaces or faces of the file: ExporterIFCUtils::CollectGeometryInfo makes them from a shape.
class IFCGeometryInfo : public Owning<Vantrel::Engine::IFCAPIGeometryInfo> {
public:
  using Owning::Owning;
  // Lines and curves, projected onto the plane. Plan view only: those that show in plans.
  static Ref<IFCGeometryInfo> CreateCurveGeometryInfo(const Ref<DB::IFC::ExporterIFC>& ExporterIFC,
                                                      const Ref<Plane>& plane, const XYZ& projectionDir,
                                                      bool planViewOnly);
  static Ref<IFCGeometryInfo> CreateSurfaceGeometryInfo(double epsilon);  // feet: points that are closer are one
  static Ref<IFCGeometryInfo> CreateFaceGeometryInfo(double epsilon);
  std::vector<Ref<IFCAnyHandle>> GetCurves() const;
  std::vector<Ref<IFCAnyHandle>> GetSurfaces() const;
  std::vector<std::vector<Ref<IFCAnyHandle>>> GetFaces() const;  // of each solid and mesh
};

class IFCSolidMeshGeometryInfo : public Owning<Vantrel::Engine::IFCSolidMeshGeometryInfo> {  // of the model
public:
  using Owning::Owning;
  std::vector<Ref<Solid>> GetSolids() const;
  std::vector<Ref<Mesh>> GetMeshes() const;
};

}  // namespace Vantrel::Tarsil::DB::IFC
