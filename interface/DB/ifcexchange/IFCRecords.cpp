/*
 * Carries door, type, room and wall data between exporters and the engine. Every class here holds
 * an engine struct, and its methods read or write that struct through get, set, call and the
 * PROPERTY_OF macros. IFC handles go out through handleOf and come in through setHandle, which is
 * told at compile time which member to fill. Records come from a factory such as Create, from a
 * constructor, or from an engine service that has computed them. Doors and windows share one
 * factory, infoOf, and differ there by a flag.
 */
#include "interface/DB/ifcexchange/IFCRecords.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/HostObj.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "interface/core/Geometry.h"
#include "interface/core/Property.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"

namespace Vantrel::Tarsil::DB::IFC {

// The member pointer is a template argument, so one body serves the four plain handle setters
// below. The record comes in as pointer to const, yet its engine struct is assigned to: constness
// of the interface object says nothing about the data behind it.
template<auto field, class P> static void setHandle(const P* record, const Arg<Ref<IFCAnyHandle>>& handle) {
  call([&](const eng::IFCAnyHandle& value) { engine(record).*field = value; }, handle);
}

// --- doors and windows

template<class... A> static Ref<IFCDoorWindowInfo> infoOf(bool isDoor, const Arg<A>&... arguments) {
  // The parameter types of the lambda decide how each argument arrives. The host is a pointer
  // because it may be absent, the others are references and have to be there.
  return callChecked(
      [&](eng::ExporterIFC& exporter, const eng::FamilyInstance& e, const eng::FamilySymbol& type,
          const eng::HostObj* host, ElementId level, const geo::Trf& trf) {
        // isDoor is not among the unwrapped arguments. It is captured, and goes last to the
        // engine, which works out the rest of the record from the instance, its type and the
        // transform. copyOut makes the result an interface record of its own.
        return copyOut<IFCDoorWindowInfo>(eng::IFCDoorWindowInfo::create(exporter, e, type, host, level, trf, isDoor));
      },
      arguments...);
}
// hostObj is the one argument that may be null. The record can name a host even then: a door in a
// wall, described with a null host, gives the id of that wall from get_HostId.
Ref<IFCDoorWindowInfo> IFCDoorWindowInfo::CreateDoorInfo(const Ref<ExporterIFC>& exporterIFC,
                                                         const Ref<FamilyInstance>& familyInstance,
                                                         const Ref<FamilySymbol>& familyType,
                                                         const Ref<HostObject>& hostObj, ElementId overrideLevelId,
                                                         const Ref<Transform>& trf) {
  return infoOf(true, ARG(exporterIFC), ARG(familyInstance), ARG(familyType), OPTIONAL(hostObj), ARG(overrideLevelId),
                ARG(trf));
}
// Same path as for a door, with the flag false, so a change to the argument list has to be made in
// both methods and in infoOf.
Ref<IFCDoorWindowInfo> IFCDoorWindowInfo::CreateWindowInfo(const Ref<ExporterIFC>& exporterIFC,
                                                           const Ref<FamilyInstance>& familyInstance,
                                                           const Ref<FamilySymbol>& FamilyType,
                                                           const Ref<HostObject>& hostObj, ElementId overrideLevelId,
                                                           const Ref<Transform>& trf) {
  return infoOf(false, ARG(exporterIFC), ARG(familyInstance), ARG(FamilyType), OPTIONAL(hostObj), ARG(overrideLevelId),
                ARG(trf));
}
ElementId IFCDoorWindowInfo::get_HostId() const { return get<&Engine::hostId>(this); }
ElementId IFCDoorWindowInfo::get_InsertId() const { return get<&Engine::insertId>(this); }
ElementId IFCDoorWindowInfo::get_AssignedLevelId() const { return get<&Engine::levelId>(this); }
bool IFCDoorWindowInfo::get_RepresentsDoor() const { return get<&Engine::isDoor>(this); }
bool IFCDoorWindowInfo::get_IsFlippedInX() const { return get<&Engine::flippedX>(this); }
bool IFCDoorWindowInfo::get_IsFlippedInY() const { return get<&Engine::flippedY>(this); }
// In this macro the interface name of the property comes first and the engine member behind it
// second, so the two can differ in spelling without harm.
PROPERTY_OF(IFCDoorWindowInfo, bool, IsSymbolFlipped, isSymbolFlipped)
PROPERTY_OF(IFCDoorWindowInfo, bool, NeedsOpening, needsOpening)
PROPERTY_OF(IFCDoorWindowInfo, double, OpeningHeight, openingHeight)
PROPERTY_OF(IFCDoorWindowInfo, double, OpeningWidth, openingWidth)
IFCDoorStyleOperation IFCDoorWindowInfo::get_DoorOperationType() const { return get<&Engine::operation>(this); }
// The opening is asked of the engine struct by a method, while the placement below is a plain
// member. Ask for it after the openings of the host were written.
Ref<IFCAnyHandle> IFCDoorWindowInfo::GetOpening() const {
  return call([&] { return handleOf(engine(this).getOpening()); });
}
Ref<IFCAnyHandle> IFCDoorWindowInfo::GetLocalPlacement() const {
  return call([&] { return handleOf(engine(this).placement); });
}
void IFCDoorWindowInfo::SetLocalPlacement(Handle localPlacement) {
  setHandle<&Engine::placement>(this, ARG(localPlacement));
}
// The values are forwarded in the order in which they come. The first two are both handles, so
// exchanging instance and placement would compile and go unnoticed.
bool IFCDoorWindowInfo::SetDelayedFamilyInstance(Handle instanceHandle, Handle localPlacement, ElementId levelId) {
  return call([&](const auto&... values) { return engine(this).setDelayedInstance(values...); }, ARG(instanceHandle),
              ARG(localPlacement), ARG(levelId));
}

// --- types

IFCTypeInfo::IFCTypeInfo() : Owning(make<Engine>()) {}
ElementId IFCTypeInfo::get_MaterialId() const { return get<&Engine::materialId>(this); }
// Written out by hand, unlike the scaled sizes below, so here the parameter keeps its own name,
// elemId, which ARG is given.
void IFCTypeInfo::set_MaterialId(ElementId elemId) { set<&Engine::materialId>(this, ARG(elemId)); }
PROPERTY_OF(IFCTypeInfo, double, ScaledArea, scaledArea)
PROPERTY_OF(IFCTypeInfo, double, ScaledDepth, scaledDepth)
PROPERTY_OF(IFCTypeInfo, double, ScaledInnerPerimeter, scaledInnerPerimeter)
PROPERTY_OF(IFCTypeInfo, double, ScaledOuterPerimeter, scaledOuterPerimeter)
bool IFCTypeInfo::IsValid() const { return get<&Engine::isValid>(this); }
// An unset style comes back as a handle without a value, the same form that IFCAnyHandle::Create
// gives, so test get_HasValue and not the reference. This holds for the two map handles as well.
Ref<IFCAnyHandle> IFCTypeInfo::GetStyle() const {
  return call([&] { return handleOf(engine(this).style); });
}
void IFCTypeInfo::SetStyle(Handle typeProductHandle) { setHandle<&Engine::style>(this, ARG(typeProductHandle)); }
Ref<IFCAnyHandle> IFCTypeInfo::Get2DMapHandle() const {
  return call([&] { return handleOf(engine(this).map2d); });
}
void IFCTypeInfo::Set2DMapHandle(Handle representationMapHandle) {
  setHandle<&Engine::map2d>(this, ARG(representationMapHandle));
}
Ref<IFCAnyHandle> IFCTypeInfo::Get3DMapHandle() const {
  return call([&] { return handleOf(engine(this).map3d); });
}
void IFCTypeInfo::Set3DMapHandle(Handle representationMapHandle) {
  setHandle<&Engine::map3d>(this, ARG(representationMapHandle));
}
// The caller gets a copy. Changing it leaves the record as it was until it is handed to
// SetStyleTransform.
Ref<Transform> IFCTypeInfo::GetStyleTransform() const {
  return call([&] { return copyOut<Transform>(engine(this).styleTransform); });
}
// The transform is assigned by value, so later changes to trf do not reach the record. It is taken
// by ARG and not by OPTIONAL: a transform must be given.
void IFCTypeInfo::SetStyleTransform(const Ref<Transform>& trf) {
  call([&](const geo::Trf& value) { engine(this).styleTransform = value; }, ARG(trf));
}

// --- space boundaries and connected walls

Ref<IFCSpaceBoundary> IFCSpaceBoundary::Create(ElementId spatialElementId, ElementId buildingElementId,
                                               const Ref<IFCAnyHandle>& connectionGeom,
                                               IFCSpaceBoundaryType spaceBoundaryType, bool isExternal) {
  // The braces build the engine struct from the values by position, so the order of the ARG lines
  // is the order of its parts. The two ids have the same type, and exchanging them would silently
  // swap the room and the element that bounds it.
  return call([](const auto&... values) { return copyOut<IFCSpaceBoundary>({values...}); }, ARG(spatialElementId),
              ARG(buildingElementId), ARG(connectionGeom), ARG(spaceBoundaryType), ARG(isExternal));
}
ElementId IFCSpaceBoundary::get_SpatialElementId() const { return get<&Engine::spaceId>(this); }
ElementId IFCSpaceBoundary::get_BuildingElementId() const { return get<&Engine::buildingElementId>(this); }
bool IFCSpaceBoundary::get_IsExternal() const { return get<&Engine::isExternal>(this); }
IFCSpaceBoundaryType IFCSpaceBoundary::get_SpaceBoundaryType() const { return get<&Engine::type>(this); }
Ref<IFCAnyHandle> IFCSpaceBoundary::GetConnectionGeometry() const {
  return call([&] { return handleOf(engine(this).connectionGeometry); });
}
// These records have no factory of their own; GetConnectedWalls of ExporterIFCUtils gives them
// out. Where the end of one wall meets the start of another, asking the first about its end gives
// a record with the id of the second and the location Start.
DB::ElementId IFCConnectedWallData::get_ElementId() const { return get<&Engine::elementId>(this); }
IFCConnectedWallDataLocation IFCConnectedWallData::get_Location() const { return get<&Engine::location>(this); }

}  // namespace Vantrel::Tarsil::DB::IFC
