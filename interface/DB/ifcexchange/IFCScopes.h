// What frames the writing of one element. Each of these ends when it is disposed.
//
//   const auto wrapper = IFCProductWrapper::Create(exporter, true);
//   const auto setter = IFCPlacementSetter::Create(exporter, wall);
//   const auto made = file->CreateWall(guid, history, name, none, none, setter->GetPlacement(), none, shape);
//   wrapper->AddElement(made, setter, nullptr, true);
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
class IFCAPIPlacementSetter;
class IFCAPIProductWrapper;
class IFCAPITmpTrfSetter;
}
namespace Vantrel::Tarsil::DB {
class Element;
class GeometryObject;
class Transform;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;
class IFCExtrusionCreationData;
class IFCLevelInfo;

// Makes a placement in the element's storey. What is drawn there counts as the model does.
class IFCPlacementSetter : public Owning<Vantrel::Engine::IFCAPIPlacementSetter> {
public:
  using Owning::Owning;
  static Ref<IFCPlacementSetter> Create(const Ref<ExporterIFC>& exporterIFC, const Ref<Element>& element);
  // What is drawn counts in coordinates from which these lead to the model, the orientation first; both may be null. An
  // override that is no storey counts for nothing.
  static Ref<IFCPlacementSetter> Create(const Ref<ExporterIFC>& exporterIFC, const Ref<Element>& element,
                                        const Ref<Transform>& instanceOffsetTrf, const Ref<Transform>& orientationTrf,
                                        ElementId overrideLevelId);
  double get_Offset() const;      // of the storey above the ground, in the units of the file
  double get_BaseOffset() const;  // of the element's foot above the storey
  ElementId get_LevelId() const;
  Ref<IFCAnyHandle> GetPlacement() const;
  // The room in which the element stands, when that has been written, with a placement there. Invalid: it is in none,
  // and the handle has no value.
  ElementId UpdateRoomRelativeCoordinates(const Ref<Element>& element, Ref<IFCAnyHandle>& placementToUse) const;
  Ref<IFCLevelInfo> GetLevelInfo() const;  // null: the building has no storeys
};

// Moves the shapes that the services of ExporterIFCUtils write while it lives. The last one that began ends first.
class IFCTransformSetter : public Owning<Vantrel::Engine::IFCAPITmpTrfSetter> {
public:
  using Owning::Owning;
  static Ref<IFCTransformSetter> Create();
  void Initialize(const Ref<ExporterIFC>& exporterIFC, const Ref<Transform>& transform);
  // So that the lower corner of the shapes comes to the origin. The placement of the body goes the other way, and what
  // is drawn in it stays where it is.
  void InitializeFromBoundingBox(const Ref<ExporterIFC>& exporterIFC,
                                 const std::vector<Ref<GeometryObject>>& geometryList,
                                 const Ref<IFCExtrusionCreationData>& exportBodyParams);
};

// Gathers what is written for an element, and relates it to its storey where both the wrapper and the call want that.
class IFCProductWrapper : public Owning<Vantrel::Engine::IFCAPIProductWrapper> {
public:
  using Owning::Owning;
  static Ref<IFCProductWrapper> Create(const Ref<DB::IFC::ExporterIFC>& ExporterIFC, bool allowRelateToLevel);
  static Ref<IFCProductWrapper> Create(
      const Ref<IFCProductWrapper>& pProductWrapper);  // hands all to that one at its end
  int get_Count() const;
  std::vector<Ref<IFCAnyHandle>> GetAllObjects() const;
  Ref<IFCExtrusionCreationData> FindExtrusionCreationParameters(
      const Ref<IFCAnyHandle>& elementHandle) const;  // or null
  void AddSpace(const Ref<IFCAnyHandle>& spaceHandle, const Ref<IFCLevelInfo>& pLevelInfo,
                const Ref<IFCExtrusionCreationData>& pParams, bool relateToLevel);
  void AddBuilding(const Ref<IFCAnyHandle>& buildingHandle);
  void AddElement(const Ref<IFCAnyHandle>& elementHandle, const Ref<IFCPlacementSetter>& setter,
                  const Ref<IFCExtrusionCreationData>& pParams, bool relateToLevel);
  void AddAnnotation(const Ref<IFCAnyHandle>& annoHnd, const Ref<IFCLevelInfo>& levelInfo, bool relateToLevel);
};

}  // namespace Vantrel::Tarsil::DB::IFC
