/*
 * Passes an add-in's IFC export calls on to the engine and wraps what comes back. The registry
 * puts an add-in's exporter behind a bridge; when the engine runs an export, the bridge hands the
 * add-in an ExporterIFC around the engine's own exporter. From there calls go the other way: each
 * method reaches the engine object through engine(this), inside call, which also converts the
 * arguments. Handles and types are registered by element id and found again by it, and relations
 * then join what was registered, so registering a room has to come before relating elements to it.
 */
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/views/DBView.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/ifcexchange/IFCFile.h"
#include "interface/DB/ifcexchange/IFCRecords.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB::IFC {

// Keeps a pointer to the engine's level, not a copy, so elevation and height are read from the
// engine each time they are asked for.
IFCLevelInfo::IFCLevelInfo(Engine& info) : m_wpRefObject(&info) {}
double IFCLevelInfo::get_Elevation() const { return get<&Engine::elevation>(this); }
double IFCLevelInfo::get_DistanceToNextLevel() const { return get<&Engine::height>(this); }

// --- what was asked for

ExporterIFC::ExporterIFC(Engine& exporter) : m_wpRefObject(&exporter) {}

// The options stay in the engine's exporter and are read at each call; nothing is cached in this
// wrapper.
IFCVersion ExporterIFC::get_FileVersion() const {
  return call([&] { return engine(this).options().fileVersion; });
}
bool ExporterIFC::get_ExportBaseQuantities() const {
  return call([&] { return engine(this).options().exportBaseQuantities; });
}
int ExporterIFC::get_SpaceBoundaryLevel() const {
  return call([&] { return engine(this).options().spaceBoundaryLevel; });
}
bool ExporterIFC::get_WallAndColumnSplitting() const {
  return call([&] { return engine(this).options().wallAndColumnSplitting; });
}
bool ExporterIFC::get_ExportAs2x2() const { return get<&Engine::exportsAs2x2>(this); }
// Defined as the opposite of 2x2, so exactly one of the two is true. A file version that the
// engine does not count as 2x2 is reported as 2x3 here.
bool ExporterIFC::get_ExportAs2x3() const { return !get_ExportAs2x2(); }
double ExporterIFC::get_LinearScale() const { return get<&Engine::getLinearScale>(this); }
std::vector<ElementId> ExporterIFC::GetViewIdsToExport() const { return get<&Engine::getViewIdsToExport>(this); }

// --- the file and its skeleton

Ref<IFCFile> ExporterIFC::GetFile() const {
  // Each call makes a new IFCFile object, so two results are different objects though they come
  // from the same engine file.
  return call([&] { return New<IFCFile>(engine(this).file()); });
}
Ref<IFCAnyHandle> ExporterIFC::GetOwnerHistoryHandle() const {
  return call([&] { return handleOf(engine(this).getOwnerHistory()); });
}
Ref<IFCAnyHandle> ExporterIFC::Get2DContextHandle() const {
  return call([&] { return handleOf(engine(this).get2DContext()); });
}
Ref<IFCAnyHandle> ExporterIFC::Get3DContextHandle() const {
  return call([&] { return handleOf(engine(this).get3DContext()); });
}
Ref<IFCLevelInfo> ExporterIFC::GetLevelInfo(ElementId levelId) const {
  return call(
      [&](ElementId id) {
        eng::IFCLevelInfo* info = engine(this).findLevel(id);
        // An id that is no level makes findLevel return null, and the caller gets null instead of
        // an exception.
        return info ? New<IFCLevelInfo>(*info) : nullptr;
      },
      ARG(levelId));
}
std::map<ElementId, Ref<IFCLevelInfo>> ExporterIFC::GetLevelInfos() const {
  return call([&] {
    std::map<ElementId, Ref<IFCLevelInfo>> all;
    // The wrapper keeps a pointer to a level it may change, while the entry bound by this loop is
    // const. So the level is fetched again by its id, which relies on findLevel knowing each id
    // that getLevels lists.
    for (const auto& [id, info] : engine(this).getLevels()) all[id] = New<IFCLevelInfo>(*engine(this).findLevel(id));
    return all;
  });
}

// --- what was written

template<auto member, class... A> static void tell(const ExporterIFC* exporter, const Arg<A>&... arguments) {
  // The engine method is a template argument, so a wrong signature fails to compile. Its result,
  // if it has one, is dropped.
  call([&](const auto&... values) { (engine(exporter).*member)(values...); }, arguments...);
}
template<auto member, class... A> static void relate(const ExporterIFC* exporter, const Arg<A>&... arguments) {
  // Like tell, but the method belongs to the exporter's relations object, which holds the links
  // between handles rather than the handles themselves.
  call([&](const auto&... values) { (engine(exporter).relations.*member)(values...); }, arguments...);
}
template<auto member> static Ref<IFCAnyHandle> findIn(const ExporterIFC* exporter, const Arg<ElementId>& id) {
  return call([&](ElementId wanted) { return handleOf((engine(exporter).*member)(wanted)); }, id);
}

void ExporterIFC::RegisterSpaceBoundingElementHandle(Handle instanceHandle, ElementId id, ElementId levelId) {
  // id and levelId have the same type, so the compiler would not notice if they were swapped.
  tell<&Engine::registerSpaceBoundingElementHandle>(this, ARG(instanceHandle), ARG(id), ARG(levelId));
}
Ref<IFCAnyHandle> ExporterIFC::FindSpaceBoundingElementHandle(ElementId id) const {
  return findIn<&Engine::findSpaceBoundingElementHandle>(this, ARG(id));
}
void ExporterIFC::RegisterSpatialElementHandle(ElementId id, Handle hnd) {
  tell<&Engine::registerSpatialElementHandle>(this, ARG(id), ARG(hnd));
}
Ref<IFCAnyHandle> ExporterIFC::FindSpatialElementHandle(ElementId id) const {
  return findIn<&Engine::findSpatialElementHandle>(this, ARG(id));
}
void ExporterIFC::AddType(ElementId id, bool flipped, const Ref<IFCTypeInfo>& typeInfo) {
  // The flag is part of the lookup: a type added for an id with flipped true has to be asked for
  // in FindType with flipped true as well.
  tell<&Engine::addType>(this, ARG(id), ARG(flipped), ARG(typeInfo));
}
Ref<IFCTypeInfo> ExporterIFC::FindType(ElementId elemId, bool flipped) const {
  return call(
      [&](ElementId id, bool isMirrored) { return copyOut<IFCTypeInfo>(engine(this).findType(id, isMirrored)); },
      ARG(elemId), ARG(flipped));
}
void ExporterIFC::RegisterMaterialHandle(ElementId materialId, Handle material) {
  tell<&Engine::registerMaterialHandle>(this, ARG(materialId), ARG(material));
}
Ref<IFCAnyHandle> ExporterIFC::FindMaterialHandle(ElementId materialId) const {
  return findIn<&Engine::findMaterialHandle>(this, ARG(materialId));
}

// --- what belongs together

void ExporterIFC::RelateSpatialElement(ElementId roomId, Handle elemHnd) {
  call(
      [&](ElementId room, const eng::IFCAnyHandle& element) {
        Engine& exporter = engine(this);
        // The room's handle is looked up now, not when the file ends, so
        // RegisterSpatialElementHandle must already have run for this room.
        exporter.relations.contain(exporter.findSpatialElementHandle(room), element);
      },
      ARG(roomId), ARG(elemHnd));
}
void ExporterIFC::RegisterMaterialRelation(Handle material, Handle instance) {
  relate<&eng::IFCRelations::addMaterial>(this, ARG(material), ARG(instance));
}
void ExporterIFC::AddTypeRelation(Handle styleHandle, Handle instanceHandle) {
  relate<&eng::IFCRelations::addType>(this, ARG(styleHandle), ARG(instanceHandle));
}
void ExporterIFC::RegisterShapeForPresentationLayer(ElementId categoryId, Handle newShapeRepresentation) {
  relate<&eng::IFCRelations::addToLayer>(this, ARG(categoryId), ARG(newShapeRepresentation));
}
void ExporterIFC::RegisterDoorWindowForUncreatedOpening(ElementId familyInstanceId, Handle instanceHandle) {
  relate<&eng::IFCRelations::addInsert>(this, ARG(familyInstanceId), ARG(instanceHandle));
}
void ExporterIFC::RegisterDoorWindowForOpeningUpdate(const Ref<IFCDoorWindowInfo>& info) {
  call(
      [&](const eng::IFCDoorWindowInfo& known) {
        // An info without an instance is skipped silently. With insertId 42 and an instance, the
        // effect is that of RegisterDoorWindowForUncreatedOpening(42, instance).
        if (known.instance.hasValue()) engine(this).relations.addInsert(known.insertId, known.instance);
      },
      ARG(info));
}
void ExporterIFC::RegisterIFCSpaceBoundary(const Ref<IFCSpaceBoundary>& boundary) {
  relate<&eng::IFCRelations::add>(this, ARG(boundary));
}
void ExporterIFC::RegisterWallConnectionData(ElementId wallId, ElementId otherId,
                                             IFCConnectedWallDataLocation firstConnection,
                                             IFCConnectedWallDataLocation secondConnection,
                                             Handle endConnectionGeometries) {
  // The two ids share one type and so do the two locations; keep this order, as a swap would still
  // compile.
  relate<&eng::IFCRelations::connectWalls>(this, ARG(wallId), ARG(otherId), ARG(firstConnection), ARG(secondConnection),
                                           ARG(endConnectionGeometries));
}

// --- the element that is being exported

void ExporterIFC::PushExportState(const Ref<Element>& Elem, const Ref<GeometryElement>& GRep) {
  // The shape may be null, so it arrives as a pointer, and only the element goes to the engine.
  // Each push needs its own PopExportState: after pushing a wall and then a door within it, the
  // names are the door's until the pop.
  callChecked([&](const eng::Element& e, auto*) { engine(this).pushExportState(e); }, ARG(Elem), OPTIONAL(GRep));
}
void ExporterIFC::PopExportState() {
  call([&] { engine(this).popExportState(); });
}
Ref<IFCLabel> ExporterIFC::GetNameFromExportState() const {
  return call([&] { return copyOut<IFCLabel>({engine(this).getName()}); });
}
Ref<IFCLabel> ExporterIFC::GetFamilyNameFromExportState() const {
  return call([&] { return copyOut<IFCLabel>({engine(this).getFamilyName()}); });
}
void ExporterIFC::SetMaterialIdForCurrentExportState(ElementId elementId) {
  // Acts on the state pushed last, so call it between PushExportState and the matching pop.
  tell<&Engine::setMaterialId>(this, ARG(elementId));
}

// --- transactions

IFCTransaction::IFCTransaction(const Ref<IFCFile>& file) : Owning(make<Engine>(ARG(file))) {}
// Unlike the wrappers above, which point at objects of the engine, a transaction owns its engine
// object, made from the file in the constructor.
void IFCTransaction::Commit() {
  call([&] { engine(this).commit(); });
}
void IFCTransaction::RollBack() {
  call([&] { engine(this).rollBack(); });
}

// --- exporters of add-ins

class IExporterIFCBridge final : public eng::IExporterIFC, Bridge<IExporterIFC> {
public:
  using Bridge::Bridge;
  // Called by the engine, with engine types. The ExporterIFC is made anew for each run and only
  // points at the engine's exporter, so an add-in must not keep it for later.
  void exportIFC(eng::ADocument& document, eng::ExporterIFC& exporter, const eng::DBView* view,
                 const eng::DBView* filterView) override {
    out([&] {
      // The views come as pointers because either may be null; document and exporter are
      // references and are always there.
      object().ExportIFC(Document::of(document), New<ExporterIFC>(exporter), wrap<View>(view), wrap<View>(filterView));
    });
  }
};

void ExporterIFCRegistry::RegisterIFCExporter(const Ref<IExporterIFC>& exporter) {
  // The engine knows only its own interface, so the add-in's object goes in behind a new bridge,
  // held by a RefPtr that is handed to the registry.
  call([](auto& e) { eng::ExporterIFCRegistry::get().registerIFCExporter(RefPtr(new IExporterIFCBridge(e))); },
       ARG(exporter));
}
bool ExporterIFCRegistry::IsIFCExporterRegistered() {
  return call([] { return eng::ExporterIFCRegistry::get().isIFCExporterRegistered(); });
}

}  // namespace Vantrel::Tarsil::DB::IFC
