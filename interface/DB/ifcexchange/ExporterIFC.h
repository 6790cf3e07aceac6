// How an add-in takes the place of the built-in export to IFC.
//
//   class MyExporter : public IFC::IExporterIFC { void ExportIFC(…) override { … } };
//   IFC::ExporterIFCRegistry::RegisterIFCExporter(New<MyExporter>());
//
// The file begins with the building and its storeys. What the exporter registers here is written at its end.
#pragma once
#include <map>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Exchange.h"
#include "runtime/enumerations/IFC.h"
#include "runtime/Object.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class ExporterIFC;
class IFCTransaction;
struct IFCLevelInfo;
}
namespace Vantrel::Tarsil::DB {
class Document;
class Element;
class GeometryElement;
class View;
}
namespace Vantrel::Tarsil::DB::IFC {

class IFCAnyHandle;
class IFCDoorWindowInfo;
class IFCFile;
class IFCLabel;
class IFCSpaceBoundary;
class IFCTypeInfo;

class IFCLevelInfo : public Object {  // a storey
  TarsilAPIManagedWeakPointer<Vantrel::Engine::IFCLevelInfo> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::IFCLevelInfo;
  explicit IFCLevelInfo(Engine& info);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }
  double get_Elevation() const;            // feet
  double get_DistanceToNextLevel() const;  // feet; 0: it is the last one
};

// One running export: what was asked of it, its file, and what all elements share. It can be used while ExportIFC runs.
class ExporterIFC : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ExporterIFC> m_wpRefObject;
  using Handle = const Ref<IFCAnyHandle>&;
public:
  using Engine = Vantrel::Engine::ExporterIFC;
  explicit ExporterIFC(Engine& exporter);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }

  bool get_ExportAs2x2() const;
  bool get_ExportAs2x3() const;
  IFCVersion get_FileVersion() const;
  bool get_ExportBaseQuantities() const;
  int get_SpaceBoundaryLevel() const;                 // 0: no space boundaries
  bool get_WallAndColumnSplitting() const;            // at each storey
  double get_LinearScale() const;                     // from feet to the units of the file
  std::vector<ElementId> GetViewIdsToExport() const;  // whose notes and lines are to be exported

  Ref<IFCFile> GetFile() const;
  Ref<IFCAnyHandle> GetOwnerHistoryHandle() const;
  Ref<IFCAnyHandle> Get2DContextHandle() const;
  Ref<IFCAnyHandle> Get3DContextHandle() const;
  Ref<IFCLevelInfo> GetLevelInfo(ElementId levelId) const;  // null: it is no storey
  std::map<ElementId, Ref<IFCLevelInfo>> GetLevelInfos() const;

  // What was written for elements. The handle of one that was not registered has no value.
  void RegisterSpaceBoundingElementHandle(Handle instanceHandle, ElementId id, ElementId levelId);
  Ref<IFCAnyHandle> FindSpaceBoundingElementHandle(ElementId id) const;
  void RegisterSpatialElementHandle(ElementId id, Handle hnd);  // of a room, a space or an area
  Ref<IFCAnyHandle> FindSpatialElementHandle(ElementId id) const;
  void AddType(ElementId id, bool flipped, const Ref<IFCTypeInfo>& typeInfo);  // those of mirrored elements are others
  Ref<IFCTypeInfo> FindType(ElementId elemId, bool flipped) const;
  void RegisterMaterialHandle(ElementId materialId, Handle material);
  Ref<IFCAnyHandle> FindMaterialHandle(ElementId materialId) const;

  // What belongs together
  void RelateSpatialElement(ElementId roomId, Handle elemHnd);  // the element stands in the room, which is registered
  void RegisterMaterialRelation(Handle material, Handle instance);
  void AddTypeRelation(Handle styleHandle, Handle instanceHandle);
  void RegisterShapeForPresentationLayer(ElementId categoryId, Handle newShapeRepresentation);
  // It fills the hole that AddOpeningsToWall makes for it, before or after.
  void RegisterDoorWindowForUncreatedOpening(ElementId familyInstanceId, Handle instanceHandle);
  void RegisterDoorWindowForOpeningUpdate(const Ref<IFCDoorWindowInfo>& info);  // likewise, where it has an instance
  void RegisterIFCSpaceBoundary(const Ref<IFCSpaceBoundary>& boundary);         // of elements that are registered
  void RegisterWallConnectionData(ElementId wallId, ElementId otherId, IFCConnectedWallDataLocation firstConnection,
                                  IFCConnectedWallDataLocation secondConnection, Handle endConnectionGeometries);

  // The element that is being exported. It can have others within it.
  void PushExportState(const Ref<Element>& Elem, const Ref<GeometryElement>& GRep);  // the shape may be null
  void PopExportState();
  Ref<IFCLabel> GetNameFromExportState() const;
  Ref<IFCLabel> GetFamilyNameFromExportState() const;
  void SetMaterialIdForCurrentExportState(ElementId elementId);  // how its shapes look
};

// Takes back what was made and changed in the file since it began, unless it is committed.
class IFCTransaction : public Owning<Vantrel::Engine::IFCTransaction> {
public:
  explicit IFCTransaction(const Ref<IFCFile>& file);
  void Commit();
  void RollBack();
};

// Implemented by add-ins that write documents as IFC.
class IExporterIFC : public virtual Object {
public:
  // Both views may be null. Only what the second shows is exported.
  virtual void ExportIFC(const Ref<Document>& document, const Ref<ExporterIFC>& exporter, const Ref<View>& view,
                         const Ref<View>& filterView) = 0;
};

class ExporterIFCRegistry {
public:
  static void RegisterIFCExporter(const Ref<IExporterIFC>& exporter);  // in place of an earlier one
  static bool IsIFCExporterRegistered();
};

}  // namespace Vantrel::Tarsil::DB::IFC
