/*
 * Gives exporters access to shapes in two ways. The static functions work on instances that are
 * already in a file: the readers check the entity first, follow one attribute or two, and wrap
 * what they find as handles, while the writers set an attribute in the file that owns the
 * instance. The info classes wrap engine records instead. Their Create functions fill in only the
 * kind and the settings, and the getters later turn the lists the record holds by then into
 * handles, solids or meshes.
 */
#include "interface/DB/ifcexchange/IFCGeometry.h"
#include "engine/ifcexchange/geometryServices.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB::IFC {

// --- instances of the file

template<class F> static auto withInstance(const char* entity, const Arg<Ref<IFCAnyHandle>>& handle, F f) {
  // The entity is tested before f runs, so f can read attributes by name without testing the kind
  // of its instance again. The return type follows f, which lets one helper serve flags, single
  // handles and lists.
  return call(
      [&](const eng::IFCAnyHandle& instance) {
        // The argument name travels with the handle from the ARG in the public method, so the
        // exception names that method's parameter, such as boundary or localPlacement, and not
        // this helper's.
        if (!instance.file().isA(instance, entity))
          throw Exceptions::ArgumentException(std::string("The handle refers to no ") + entity + ".",
                                              handle.info.argName, FunctionId::ofMember());
        return f(instance.file(), instance);
      },
      handle);
}
using File = eng::IFCFileOwner;
using Instance = eng::IFCAnyHandle;

static std::vector<Ref<IFCAnyHandle>> listIn(const char* entity, const char* attribute,
                                             const Arg<Ref<IFCAnyHandle>>& handle) {
  // For attributes that hold a list; one that holds a single reference goes through instanceIn.
  return withInstance(entity, handle,
                      [&](File& file, const Instance& i) { return handlesOf(file.getHandles(i, attribute)); });
}
static Ref<IFCAnyHandle> instanceIn(const char* entity, const char* attribute, const Arg<Ref<IFCAnyHandle>>& handle) {
  return withInstance(entity, handle,
                      [&](File& file, const Instance& i) { return handleOf(file.getHandle(i, attribute)); });
}

bool IFCGeometryUtils::BoundaryHasSameSense(Handle boundary) {
  // The attribute is compared as STEP text, where true is written .T. and false .F., so whatever
  // is not exactly .T. gives false.
  return withInstance("IfcFaceBound", ARG(boundary),
                      [](File& file, const Instance& i) { return file.read(i, "Orientation") == ".T."; });
}
std::vector<Ref<IFCAnyHandle>> IFCGeometryUtils::GetBoundaryPolygon(Handle boundary) {
  return withInstance("IfcFaceBound", ARG(boundary), [](File& file, const Instance& i) {
    // Two steps are needed: the bound refers to a loop, and the loop refers to the points.
    const Instance loop = file.getHandle(i, "Bound");
    // Only a poly loop has a Polygon attribute. For another kind, such as an edge loop, the list
    // is empty and nothing is thrown.
    return file.isA(loop, "IfcPolyLoop") ? handlesOf(file.getHandles(loop, "Polygon"))
                                         : std::vector<Ref<IFCAnyHandle>>();
  });
}
std::vector<Ref<IFCAnyHandle>> IFCGeometryUtils::GetFaceBounds(Handle face) {
  return listIn("IfcFace", "Bounds", ARG(face));
}
Ref<IFCAnyHandle> IFCGeometryUtils::GetFaceOuterBoundary(Handle face) {
  return withInstance("IfcFace", ARG(face), [](File& file, const Instance& i) {
    // The first bound that is marked as outer wins, and the rest are not looked at.
    for (const Instance& bound : file.getHandles(i, "Bounds"))
      if (file.isA(bound, "IfcFaceOuterBound")) return handleOf(bound);
    // The result is a handle without a value, so callers test the handle itself for a value.
    return handleOf({});
  });
}
std::vector<Ref<IFCAnyHandle>> IFCGeometryUtils::GetClosedShellFaces(Handle face) {
  // Despite the parameter's name, the handle must refer to an IfcClosedShell; a handle to a face
  // is refused.
  return listIn("IfcClosedShell", "CfsFaces", ARG(face));
}
void IFCGeometryUtils::AddItemsToShape(Handle shape, const Handles& items) {
  call(
      [&](const Instance& representation, const Handles& more) {
        File& file = representation.file();
        // Setting the attribute replaces the whole list, so the present items are read first and
        // the new ones put behind them. With two items there and three given, five are written
        // back; without this read the first two would be lost from the shape.
        eng::IFCHandles all = file.getHandles(representation, "Items");
        all.append(handlesIn(more));
        file.set(representation, "Items", all);
      },
      ARG(shape), ARG(items));
}
Ref<IFCAnyHandle> IFCGeometryUtils::GetPlacementRelToFromLocalPlacement(Handle localPlacement) {
  return instanceIn("IfcLocalPlacement", "PlacementRelTo", ARG(localPlacement));
}
Ref<IFCAnyHandle> IFCGeometryUtils::GetRelativePlacementFromLocalPlacement(Handle localPlacement) {
  return instanceIn("IfcLocalPlacement", "RelativePlacement", ARG(localPlacement));
}
std::vector<Ref<IFCAnyHandle>> IFCGeometryUtils::GetRepresentationMaps(Handle typeProduct) {
  return listIn("IfcTypeProduct", "RepresentationMaps", ARG(typeProduct));
}
void IFCGeometryUtils::SetRelativePlacement(Handle localPlacement, Handle newRelativePlacement) {
  // The file is taken from the placement, and only its reference changes: the axes it referred to
  // before are not touched here.
  call([](const Instance& placement,
          const Instance& axes) { placement.file().set(placement, "RelativePlacement", axes); },
       ARG(localPlacement), ARG(newRelativePlacement));
}

// --- what is gathered

Ref<IFCGeometryInfo> IFCGeometryInfo::CreateCurveGeometryInfo(const Ref<DB::IFC::ExporterIFC>& ExporterIFC,
                                                              const Ref<Plane>& plane, const XYZ& projectionDir,
                                                              bool planViewOnly) {
  return callChecked(
      [](eng::ExporterIFC&, const geo::Frame& onto, const XYZ& direction, bool onlyPlans) {
        Engine info;
        info.kind = Engine::Curves;
        // The direction is brought to length one, so (0, 0, 2) is stored as (0, 0, 1) and its
        // length has no influence on the projection. The epsilon keeps the record's default, as
        // curves are not given one.
        info.plane = onto, info.projection = unit(geo::toVec(direction)), info.planViewOnly = onlyPlans;
        // The record is a local of this lambda, so the wrapper needs a copy of its own that
        // outlives it.
        return copyOut<IFCGeometryInfo>(info);
      },
      ARG(ExporterIFC), ARG(plane), ARG(projectionDir), ARG(planViewOnly));
}
static Ref<IFCGeometryInfo> infoFor(eng::IFCAPIGeometryInfo::Kind kind, double epsilon) {
  eng::IFCAPIGeometryInfo info;
  // Just these two fields differ between surfaces and faces; plane, projection and plan view keep
  // the record's defaults, since they are settings for curves.
  info.kind = kind, info.epsilon = epsilon;
  return copyOut<IFCGeometryInfo>(info);
}
Ref<IFCGeometryInfo> IFCGeometryInfo::CreateSurfaceGeometryInfo(double epsilon) {
  return infoFor(Engine::Surfaces, epsilon);
}
Ref<IFCGeometryInfo> IFCGeometryInfo::CreateFaceGeometryInfo(double epsilon) { return infoFor(Engine::Faces, epsilon); }
std::vector<Ref<IFCAnyHandle>> IFCGeometryInfo::GetCurves() const {
  // The kind is not consulted: each getter reads its own list, whichever Create function made the
  // record. The handles are gathered anew at each call.
  return call([&] { return handlesOf(engine(this).curves); });
}
std::vector<Ref<IFCAnyHandle>> IFCGeometryInfo::GetSurfaces() const {
  return call([&] { return handlesOf(engine(this).surfaces); });
}
std::vector<std::vector<Ref<IFCAnyHandle>>> IFCGeometryInfo::GetFaces() const {
  return call([&] {
    std::vector<std::vector<Ref<IFCAnyHandle>>> all;
    // The grouping is kept, one inner list for each set. Sets of six and four faces give two
    // lists, not one of ten.
    for (const auto& set : engine(this).faces) all.push_back(handlesOf(set));
    return all;
  });
}

template<class P, class Shapes> static std::vector<Ref<P>> shapesOf(const Shapes& shapes) {
  std::vector<Ref<P>> all;
  // Each shape is put into an extract of its own, so it becomes a geometry object by itself and
  // not part of a common one. P must fit the list that is passed: Solid for solids, Mesh for
  // meshes.
  for (const auto& shape : shapes) all.push_back(as<P>(GeometryObject::of(geo::Extract::own({shape}))));
  return all;
}
std::vector<Ref<Solid>> IFCSolidMeshGeometryInfo::GetSolids() const {
  return call([&] { return shapesOf<Solid>(engine(this).solids); });
}
std::vector<Ref<Mesh>> IFCSolidMeshGeometryInfo::GetMeshes() const {
  return call([&] { return shapesOf<Mesh>(engine(this).meshes); });
}

}  // namespace Vantrel::Tarsil::DB::IFC
