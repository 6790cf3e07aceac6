// What exporters and the engine tell each other about doors, types, rooms and walls. All of these are copies: a change
// reaches the export when the record is registered again.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/IFC.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
struct IFCConnectedWallData;
struct IFCDoorWindowInfo;
struct IFCSpaceBoundary;
struct IFCTypeInfo;
}
namespace Vantrel::Tarsil::DB {
class FamilyInstance;
class FamilySymbol;
class HostObject;
class Transform;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;

class IFCDoorWindowInfo : public Owning<Vantrel::Engine::IFCDoorWindowInfo> {  // how it stands in its host
  using Handle = const Ref<IFCAnyHandle>&;
public:
  using Owning::Owning;
  static Ref<IFCDoorWindowInfo> CreateDoorInfo(const Ref<ExporterIFC>& exporterIFC,
                                               const Ref<FamilyInstance>& familyInstance,
                                               const Ref<FamilySymbol>& familyType, const Ref<HostObject>& hostObj,
                                               ElementId overrideLevelId, const Ref<Transform>& trf);
  static Ref<IFCDoorWindowInfo> CreateWindowInfo(const Ref<ExporterIFC>& exporterIFC,
                                                 const Ref<FamilyInstance>& familyInstance,
                                                 const Ref<FamilySymbol>& FamilyType, const Ref<HostObject>& hostObj,
                                                 ElementId overrideLevelId, const Ref<Transform>& trf);
  ElementId get_HostId() const;
  ElementId get_InsertId() const;
  ElementId get_AssignedLevelId() const;
  bool get_RepresentsDoor() const;  // else a window
  bool get_IsFlippedInX() const;
  bool get_IsFlippedInY() const;
  PROPERTY(bool, IsSymbolFlipped);  // it is the mirror image of its type
  PROPERTY(bool, NeedsOpening);
  PROPERTY(double, OpeningHeight);  // feet
  PROPERTY(double, OpeningWidth);
  IFCDoorStyleOperation get_DoorOperationType() const;  // as its type says
  Ref<IFCAnyHandle> GetOpening() const;
  Ref<IFCAnyHandle> GetLocalPlacement() const;
  void SetLocalPlacement(Handle localPlacement);
  // It was written before its opening, and will fill that. False: it needs none.
  bool SetDelayedFamilyInstance(Handle instanceHandle, Handle localPlacement, ElementId levelId);
};

class IFCTypeInfo : public Owning<Vantrel::Engine::IFCTypeInfo> {  // an element type that was written
  using Handle = const Ref<IFCAnyHandle>&;
public:
  using Owning::Owning;
  IFCTypeInfo();
  ElementId get_MaterialId() const;
  void set_MaterialId(ElementId elemId);
  PROPERTY(double, ScaledArea);  // this and the next in the units of the file
  PROPERTY(double, ScaledDepth);
  PROPERTY(double, ScaledInnerPerimeter);
  PROPERTY(double, ScaledOuterPerimeter);
  bool IsValid() const;  // it has a style or a shape
  Ref<IFCAnyHandle> GetStyle() const;
  void SetStyle(Handle typeProductHandle);
  Ref<IFCAnyHandle> Get2DMapHandle() const;
  void Set2DMapHandle(Handle representationMapHandle);
  Ref<IFCAnyHandle> Get3DMapHandle() const;
  void Set3DMapHandle(Handle representationMapHandle);
  Ref<Transform> GetStyleTransform() const;
  void SetStyleTransform(const Ref<Transform>& trf);
};

class IFCSpaceBoundary : public Owning<Vantrel::Engine::IFCSpaceBoundary> {  // between a room and what bounds it
public:
  using Owning::Owning;
  static Ref<IFCSpaceBoundary> Create(ElementId spatialElementId, ElementId buildingElementId,
                                      const Ref<IFCAnyHandle>& connectionGeom, IFCSpaceBoundaryType spaceBoundaryType,
                                      bool isExternal);
  ElementId get_SpatialElementId() const;
  ElementId get_BuildingElementId() const;
  bool get_IsExternal() const;
  IFCSpaceBoundaryType get_SpaceBoundaryType() const;
  Ref<IFCAnyHandle> GetConnectionGeometry() const;
};

class IFCConnectedWallData : public Owning<Vantrel::Engine::IFCConnectedWallData> {  // a wall that meets another one
public:
  using Owning::Owning;
  DB::ElementId get_ElementId() const;
  IFCConnectedWallDataLocation get_Location() const;  // of the joint, on that wall
};

}  // namespace Vantrel::Tarsil::DB::IFC
