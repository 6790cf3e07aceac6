/*
 * Gives exporters three scoped objects to hold while they write an element: one makes its
 * placement, one moves shapes for a time, and one gathers the products. Each owns an engine
 * object, which does the work and ends with it. A placement setter comes before the element, since
 * its handle goes into that element, and both are then given to the wrapper. Arguments reach the
 * engine unwrapped by call or callChecked, with OPTIONAL for those that may be null.
 */
#include "interface/DB/ifcexchange/IFCScopes.h"
#include "engine/ifcexchange/scopes.h"
#include "engine/solids/extent.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/GeometryObject.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/ifcexchange/IFCExtrusion.h"

namespace Vantrel::Tarsil::DB::IFC {

// --- placements

Ref<IFCPlacementSetter> IFCPlacementSetter::Create(const Ref<ExporterIFC>& exporterIFC, const Ref<Element>& element) {
  // The exporter appears twice: as a bare pointer ahead of the lambda, and among the arguments
  // that the lambda receives unwrapped. The longer Create below does the same.
  return call(
      exporterIFC.ptr(),
      [](eng::ExporterIFC& exporter, const eng::Element& e) {
        // The Owner takes the new engine object at once, so the interface object is what holds it
        // and ends it on disposal.
        return New<IFCPlacementSetter>(Owner(new Engine(exporter, e)));
      },
      ARG(exporterIFC), ARG(element));
}
Ref<IFCPlacementSetter> IFCPlacementSetter::Create(const Ref<ExporterIFC>& exporterIFC, const Ref<Element>& element,
                                                   const Ref<Transform>& instanceOffsetTrf,
                                                   const Ref<Transform>& orientationTrf, ElementId overrideLevelId) {
  return call(
      exporterIFC.ptr(),
      [](eng::ExporterIFC& exporter, const eng::Element& e, const geo::Trf* offset, const geo::Trf* orientation,
         ElementId level) {
        // The two transforms have the same pointer type and are told apart by position alone: the
        // offset goes first, although the orientation is applied first. Null pointers are passed
        // on as they are.
        return New<IFCPlacementSetter>(Owner(new Engine(exporter, e, offset, orientation, level)));
      },
      ARG(exporterIFC), ARG(element), OPTIONAL(instanceOffsetTrf), OPTIONAL(orientationTrf), ARG(overrideLevelId));
}
// get accepts a member function as well as a data member. Once the setter is disposed, reading
// throws InvalidObjectException.
double IFCPlacementSetter::get_Offset() const { return get<&Engine::getOffset>(this); }
double IFCPlacementSetter::get_BaseOffset() const { return get<&Engine::getBaseOffset>(this); }
ElementId IFCPlacementSetter::get_LevelId() const { return get<&Engine::getLevelId>(this); }
Ref<IFCAnyHandle> IFCPlacementSetter::GetPlacement() const {
  return call([&] { return handleOf(engine(this).getPlacement()); });
}
ElementId IFCPlacementSetter::UpdateRoomRelativeCoordinates(const Ref<Element>& element,
                                                            Ref<IFCAnyHandle>& placementToUse) const {
  return callChecked(
      [&](const eng::Element& e) {
        // Starts without a value and stays so when the element is in no room.
        eng::IFCAnyHandle placement;
        const ElementId room = engine(this).updateRoomRelativeCoordinates(e, placement);
        // The caller's handle is replaced in either case, also by one without a value, so keep the
        // former placement elsewhere if it is to serve as a fallback. If the engine throws, this
        // line is not reached and the handle stays as it was.
        placementToUse = handleOf(placement);
        return room;
      },
      ARG(element));
}
Ref<IFCLevelInfo> IFCPlacementSetter::GetLevelInfo() const {
  return call([&] {
    eng::IFCLevelInfo* info = engine(this).getLevelInfo();
    // A null pointer from the engine becomes a null reference, so test the result before reading
    // an elevation from it.
    return info ? New<IFCLevelInfo>(*info) : nullptr;
  });
}

// --- transforms

Ref<IFCTransformSetter> IFCTransformSetter::Create() { return New<IFCTransformSetter>(Owner(new Engine)); }
// Create leaves the object idle. Nothing is moved until this method or InitializeFromBoundingBox
// is called, and services also accept a setter that was left idle.
void IFCTransformSetter::Initialize(const Ref<ExporterIFC>& exporterIFC, const Ref<Transform>& transform) {
  callChecked([&](eng::ExporterIFC& exporter, const geo::Trf& trf) { engine(this).initialize(exporter, trf); },
              ARG(exporterIFC), ARG(transform));
}
void IFCTransformSetter::InitializeFromBoundingBox(const Ref<ExporterIFC>& exporterIFC,
                                                   const std::vector<Ref<GeometryObject>>& geometryList,
                                                   const Ref<IFCExtrusionCreationData>& exportBodyParams) {
  callChecked(
      [&](eng::ExporterIFC& exporter, const std::vector<Ref<GeometryObject>>& shapes, eng::IFCExportBodyParams& body) {
        geo::Extent box;
        for (const Ref<GeometryObject>& shape : shapes) {
          const geo::Extract& own = engine(shape);
          // A geometry object stands either for one node or for a whole body. A single node is
          // wrapped in a Rep of one item so that both go the same way into the box. Without a
          // node, rep is dereferenced and has to be set.
          box.add(own.node ? geo::Rep{{*own.node}} : *own.rep);
        }
        // body is a reference that can be written to, so the counter-move lands in the caller's
        // own parameters. Pass that same object on when the body is placed.
        engine(this).initializeFromBoundingBox(exporter, box, body);
      },
      ARG(exporterIFC), ARG(geometryList), ARG(exportBodyParams));
}

// --- products

Ref<IFCProductWrapper> IFCProductWrapper::Create(const Ref<DB::IFC::ExporterIFC>& ExporterIFC,
                                                 bool allowRelateToLevel) {
  return callChecked([](eng::ExporterIFC& exporter,
                        bool relate) { return New<IFCProductWrapper>(Owner(new Engine(exporter, relate))); },
                     ARG(ExporterIFC), ARG(allowRelateToLevel));
}
Ref<IFCProductWrapper> IFCProductWrapper::Create(const Ref<IFCProductWrapper>& pProductWrapper) {
  // The parent stays unchanged while the inner wrapper gathers. After one wall is written through
  // the inner one the parent counts 0, and 1 once the inner one is disposed, so dispose it before
  // reading the parent.
  return call([](Engine& parent) { return New<IFCProductWrapper>(Owner(new Engine(parent))); }, ARG(pProductWrapper));
}
int IFCProductWrapper::get_Count() const { return get<&Engine::count>(this); }
std::vector<Ref<IFCAnyHandle>> IFCProductWrapper::GetAllObjects() const {
  return call([&] { return handlesOf(engine(this).getAllObjects()); });
}
Ref<IFCExtrusionCreationData> IFCProductWrapper::FindExtrusionCreationParameters(
    const Ref<IFCAnyHandle>& elementHandle) const {
  return call(
      [&](const eng::IFCAnyHandle& element) {
        const eng::IFCExportBodyParams* params = engine(this).findParams(element);
        // Null means that nothing was recorded for this handle. Otherwise it is a copy: if a
        // length of 3 was added and the copy is set to 4, the next search still finds 3.
        return params ? copyOut<IFCExtrusionCreationData>(*params) : nullptr;
      },
      ARG(elementHandle));
}
void IFCProductWrapper::AddSpace(const Ref<IFCAnyHandle>& spaceHandle, const Ref<IFCLevelInfo>& pLevelInfo,
                                 const Ref<IFCExtrusionCreationData>& pParams, bool relateToLevel) {
  // The generic lambda lets references, the pointer from OPTIONAL and the flag through unchanged.
  // The level is required here, while AddAnnotation takes it as optional.
  call([&](auto&&... values) { engine(this).addSpace(values...); }, ARG(spaceHandle), ARG(pLevelInfo),
       OPTIONAL(pParams), ARG(relateToLevel));
}
void IFCProductWrapper::AddBuilding(const Ref<IFCAnyHandle>& buildingHandle) {
  // A building goes in as a plain object, with neither a level nor a flag, so no relation to a
  // storey is asked for.
  call([&](const eng::IFCAnyHandle& building) { engine(this).addObject(building); }, ARG(buildingHandle));
}
// Takes the placement setter where spaces and annotations take a level, so the setter must not be
// disposed before this call.
void IFCProductWrapper::AddElement(const Ref<IFCAnyHandle>& elementHandle, const Ref<IFCPlacementSetter>& setter,
                                   const Ref<IFCExtrusionCreationData>& pParams, bool relateToLevel) {
  call([&](auto&&... values) { engine(this).addElement(values...); }, ARG(elementHandle), ARG(setter),
       OPTIONAL(pParams), ARG(relateToLevel));
}
void IFCProductWrapper::AddAnnotation(const Ref<IFCAnyHandle>& annoHnd, const Ref<IFCLevelInfo>& levelInfo,
                                      bool relateToLevel) {
  call([&](auto&&... values) { engine(this).addAnnotation(values...); }, ARG(annoHnd), OPTIONAL(levelInfo),
       ARG(relateToLevel));
}

}  // namespace Vantrel::Tarsil::DB::IFC
