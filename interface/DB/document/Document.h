// An open model: its elements, its file, and the way to everything else in it.
#pragma once
#include <optional>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Delegate.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/enumerations/Events.h"
#include "runtime/failures/Failures.h"
#include "runtime/String.h"
#include "runtime/Units.h"
#include "runtime/Values.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::ApplicationServices {
class Application;
}
namespace Vantrel::Tarsil::Creation {
class Document;
class FamilyItemFactory;
}
namespace Vantrel::Tarsil::DB::Analysis {
class MassGBXMLExportOptions;
}
namespace Vantrel::Tarsil::DB {

class AnnotationSymbolTypeSet;
class BeamSystemTypeSet;
class BindingMap;
class BuildingSiteExportOptions;
class CombinableElementArray;
class ContFootingTypeSet;
class CurtainSystemTypeSet;
class DetailCurveArray;
class DGNExportOptions;
class DimensionTypeSet;
class DocumentPreviewSettings;
class DWFExportOptions;
class DWGExportOptions;
class DWGImportOptions;
class DXFExportOptions;
class Element;
class ElementSet;
class FailureMessage;
class Family;
class FamilyManager;
class FamilySymbol;
class FamilySymbolSet;
class FBXExportOptions;
class GBXMLExportOptions;
class GBXMLImportOptions;
class FloorTypeSet;
class GeomCombination;
class GridTypeSet;
class IFamilyLoadOptions;
class IFCExportOptions;
class ImageExportOptions;
class ImageImportOptions;
class Level;
class LevelTypeSet;
class Line;
class LinearArray;
class ModelCurveArray;
class MullionTypeSet;
class PanelTypeSet;
class Phase;
class PhaseArray;
class PlanTopology;
class PlanTopologySet;
class PrintManager;
class ProjectInfo;
class ProjectLocation;
class ProjectLocationSet;
class ProjectUnit;
class RadialArray;
class Reference;
class ReferenceArray;
class ReferenceWithContext;
class RoofTypeSet;
class SATExportOptions;
class SaveAsOptions;
class SaveOptions;
class Settings;
class SiteLocation;
class SlabEdgeTypeSet;
class SpotDimensionTypeSet;
class SymbolicCurveArray;
class TextNoteTypeSet;
class View3D;
class View;
class ViewPlan;
class ViewSet;
class ViewSheetSets;
class WallTypeSet;
class WorksetTable;
namespace Architecture {
class FasciaTypeSet;
class GutterTypeSet;
class Room;
class RoomTagTypeSet;
}
namespace Mechanical {
class Space;
class SpaceTagTypeSet;
}
namespace Structure {
class RebarBarTypeSet;
class RebarCoverTypeSet;
class RebarHookTypeSet;
class RebarShapeSet;
class TrussTypeSet;
}

// An open model. There is one object for each; once the model is closed, every member says so.
class Document : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::ADocument;
  using Ids = std::vector<ElementId>;
  explicit Document(Engine& document);
  static Ref<Document> of(Engine& document);  // the one object for this open document
  Engine& native() const { return m_wpRefObject.getValidPtr(); }

  Ref<ApplicationServices::Application> get_Application() const;
  String get_PathName() const;      // empty when it was never saved
  String get_Title() const;         // the name of its file
  bool get_IsModifiable() const;    // a transaction is open
  bool get_IsModified() const;      // there are changes that its file does not have
  bool get_IsReadOnly() const;      // no transaction can be started now
  bool get_IsReadOnlyFile() const;  // when it was opened

  // The project and its site. All are null in a family
  Ref<ProjectInfo> get_ProjectInformation() const;
  Ref<ProjectLocationSet> get_ProjectLocations() const;
  Ref<ProjectLocation> get_ActiveProjectLocation() const;
  void set_ActiveProjectLocation(const Ref<ProjectLocation>& projectLocation);
  Ref<DB::SiteLocation> get_SiteLocation() const;  // of the active location
  Ref<DocumentPreviewSettings> GetDocumentPreviewSettings() const;

  // Views, as long as it is open
  Ref<View> get_ActiveView() const;  // that the user looks at; null: he looks at another document, or there is no user
  MassDisplayTemporaryOverrideType get_MassDisplayTemporaryOverride() const;  // shows masses where they are hidden
  void set_MassDisplayTemporaryOverride(MassDisplayTemporaryOverrideType overrideType);

  // Shared models: see worksharing/Workset.h
  bool get_IsWorkshared() const;                  // others work on the model, too
  String get_WorksharingCentralFilename() const;  // the file in which their work comes together; empty: there is none
  Ref<WorksetTable> GetWorksetTable() const;
  WorksetId GetWorksetId(ElementId id) const;  // invalid: there is no such element

  // Elements
  Ref<DB::Element> get_Element(ElementId id) const;                        // null when there is none
  Ref<DB::Element> get_Element(const String& uniqueId) const;              // which holds in every copy of the file
  Ref<DB::Element> GetElement(const Ref<DB::Reference>& reference) const;  // null when it is gone
  Ref<PhaseArray> get_Phases() const;                                      // the earliest first
  // Types, each time in a new set: those of one class, and those of all families for a purpose
  Ref<DB::WallTypeSet> get_WallTypes() const;
  Ref<DB::DimensionTypeSet> get_DimensionTypes() const;
  Ref<DB::SpotDimensionTypeSet> get_SpotDimensionTypes() const;
  Ref<TextNoteTypeSet> get_TextNoteTypes() const;
  Ref<AnnotationSymbolTypeSet> get_AnnotationSymbolTypes() const;
  Ref<GridTypeSet> get_GridTypes() const;
  Ref<LevelTypeSet> get_LevelTypes() const;
  Ref<FamilySymbolSet> get_TitleBlocks() const;
  Ref<FamilySymbolSet> get_DeckProfiles() const;  // whose one outline can run along a floor as its deck
  Ref<FamilySymbolSet> get_ElectricalEquipmentTypes() const;
  Ref<FamilySymbolSet> get_LightingDeviceTypes() const;
  Ref<FamilySymbolSet> get_LightingFixtureTypes() const;
  Ref<FamilySymbolSet> get_MechanicalEquipmentTypes() const;
  Ref<DB::FloorTypeSet> get_FloorTypes() const;
  Ref<DB::RoofTypeSet> get_RoofTypes() const;
  Ref<DB::ContFootingTypeSet> get_ContFootingTypes() const;
  Ref<DB::BeamSystemTypeSet> get_BeamSystemTypes() const;
  Ref<Structure::TrussTypeSet> get_TrussTypes() const;
  Ref<Structure::RebarBarTypeSet> get_RebarBarTypes() const;
  Ref<Structure::RebarHookTypeSet> get_RebarHookTypes() const;
  Ref<Structure::RebarCoverTypeSet> get_RebarCoverTypes() const;
  Ref<Structure::RebarShapeSet> get_RebarShapes() const;
  Ref<DB::SlabEdgeTypeSet> get_SlabEdgeTypes() const;
  Ref<Architecture::FasciaTypeSet> get_FasciaTypes() const;
  Ref<Architecture::GutterTypeSet> get_GutterTypes() const;
  Ref<CurtainSystemTypeSet> get_CurtainSystemTypes() const;
  Ref<PanelTypeSet> get_PanelTypes() const;
  Ref<MullionTypeSet> get_MullionTypes() const;
  Ref<Architecture::RoomTagTypeSet> get_RoomTagTypes() const;
  Ref<Mechanical::SpaceTagTypeSet> get_SpaceTagTypes() const;
  // Rooms: what lies at a point, and the circuits of levels in which rooms can be. Without a phase, in the last one.
  Ref<Architecture::Room> GetRoomAtPoint(const XYZ& point) const;  // null: there is none, as in the next
  Ref<Architecture::Room> GetRoomAtPoint(const XYZ& point, const Ref<Phase>& phase) const;
  Ref<Mechanical::Space> GetSpaceAtPoint(const XYZ& point) const;
  Ref<Mechanical::Space> GetSpaceAtPoint(const XYZ& point, const Ref<Phase>& phase) const;
  Ref<DB::PlanTopology> get_PlanTopology(const Ref<Level>& level) const;  // null in a family
  Ref<DB::PlanTopology> get_PlanTopology(const Ref<Level>& level, const Ref<Phase>& phase) const;
  Ref<PlanTopologySet> get_PlanTopologies() const;
  Ref<PlanTopologySet> get_PlanTopologies(const Ref<Phase>& phase) const;
  StorageType get_TypeOfStorage(BuiltInParameter parameterId) const;  // of its values, whichever element has them
  // The faces that a ray comes upon in the view, the nearest first.
  Ref<ReferenceArray> FindReferencesByDirection(const XYZ& pOrigin, const XYZ& pDirection,
                                                const Ref<View3D>& pView) const;
  std::vector<Ref<ReferenceWithContext>> FindReferencesWithContextByDirection(const XYZ& pOrigin, const XYZ& pDirection,
                                                                              const Ref<View3D>& pView) const;
  // Deletes elements and all that cannot be without them. The result names what is gone, in ascending order; without a
  // value, nothing was deleted.
  std::optional<Ids> Delete(const Ids& ids);
  std::optional<Ids> Delete(const Ref<ElementSet>& elements);
  std::optional<Ids> Delete(const Ref<DB::Element>& element);
  std::optional<Ids> Delete(ElementId id);

  // Elements in any of four forms. Move, Rotate and Mirror give false for what cannot be done.
  bool Move(const Ref<ElementSet>& elements, const XYZ& translationVec);
  bool Move(const std::vector<ElementId>& ids, const XYZ& xyz);
  bool Move(const Ref<DB::Element>& element, const XYZ& translationVec);
  bool Move(ElementId elementId, const XYZ& translationVec);
  bool Rotate(const Ref<ElementSet>& elements, const Ref<Line>& axis, double angle);
  bool Rotate(const std::vector<ElementId>& ids, const Ref<Line>& axis, double angle);
  bool Rotate(const Ref<DB::Element>& element, const Ref<Line>& axis, double angle);
  bool Rotate(ElementId elementId, const Ref<Line>& axis, double angle);
  bool Mirror(const Ref<ElementSet>& elements, const Ref<Reference>& reference);
  bool Mirror(const std::vector<ElementId>& ids, const Ref<Reference>& reference);
  bool Mirror(const Ref<DB::Element>& element, const Ref<Reference>& reference);
  bool Mirror(ElementId elementId, const Ref<Reference>& reference);
  bool Mirror(const Ref<ElementSet>& elements, const Ref<Line>& line);  // in plan
  // In a row, or around the middle of the elements. The last or the second member goes where it is said.
  Ref<LinearArray> Array(const Ref<ElementSet>& elements, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(const Ref<DB::Element>& element, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec);
  Ref<RadialArray> Array(const Ref<ElementSet>& elements, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(const Ref<DB::Element>& element, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(ElementId elementId, int number, bool moveToLast, double angle);
  // The same, but the copies stand on their own.
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast, double angle);
  Ref<ElementSet> ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                        double angle);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast, double angle);
  Ref<ElementSet> ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, double angle);

  // Lines of the model become lines of a view, or of a family's symbol, and back: as they are seen in the view. The old
  // ones go. The result is read-only.
  Ref<DetailCurveArray> ConvertModelToDetailCurves(const Ref<View>& view, const Ref<ModelCurveArray>& modelCurves);
  Ref<ModelCurveArray> ConvertDetailToModelCurves(const Ref<View>& view, const Ref<DetailCurveArray>& detailCurves);
  Ref<SymbolicCurveArray> ConvertModelToSymbolicCurves(const Ref<View>& view, const Ref<ModelCurveArray>& modelCurves);
  Ref<ModelCurveArray> ConvertSymbolicToModelCurves(const Ref<View>& view,
                                                    const Ref<SymbolicCurveArray>& symbolicCurve);

  Ref<Creation::Document> get_Create() const;                 // of a project
  Ref<Creation::FamilyItemFactory> get_FamilyCreate() const;  // of a family document
  bool get_IsFamilyDocument() const;
  Ref<FamilyManager> get_FamilyManager() const;  // of its types and parameters
  Ref<Family> get_OwnerFamily() const;           // that a family document draws; null in a project
  // Loads this family into another document, in a transaction of that. What bears the same names there keeps its ids.
  // Without options it is refused where there is a family of its name.
  Ref<Family> LoadFamily(const Ref<Document>& targetDocument);
  Ref<Family> LoadFamily(const Ref<Document>& targetDocument, const Ref<IFamilyLoadOptions>& familyLoadOptions);
  // Loads a family from its file, or one of its types. A list of types beside the file, "Window.txt", comes in place of
  // those that the family brings: its first line begins with a tab and names parameters, each other line has the name
  // of a type and its values as people type them, with tabs between. False: it is no such file, or was refused.
  bool LoadFamily(const String& filename);
  bool LoadFamily(const String& filename, Ref<Family>& family);
  bool LoadFamily(const String& filename, const Ref<IFamilyLoadOptions>& familyLoadOptions, Ref<Family>& family);
  bool LoadFamilySymbol(const String& filename, const String& name);
  bool LoadFamilySymbol(const String& filename, const String& name, Ref<FamilySymbol>& symbol);
  bool LoadFamilySymbol(const String& filename, const String& name, const Ref<IFamilyLoadOptions>& familyLoadOptions,
                        Ref<FamilySymbol>& symbol);
  Ref<Document> EditFamily(const Ref<Family>& loadedFamily);  // a new document, to be loaded again

  void Regenerate();                      // brings up to date what follows from the changes so far
  bool get_ReactionsAreUpToDate() const;  // what the structure gives follows from the model as it is now
  Ref<DB::Settings> get_Settings() const;
  Ref<BindingMap> get_ParameterBindings() const;
  // In families: joins forms to one body, from which the voids among them are cut; or takes them out of it.
  Ref<GeomCombination> CombineElements(const Ref<CombinableElementArray>& members);
  void SeparateElements(const Ref<CombinableElementArray>& members);
  DisplayUnit get_DisplayUnitSystem() const;
  Ref<DB::ProjectUnit> get_ProjectUnit() const;  // how it shows measured values
  void AutoJoinElements();                       // and joins the elements that meet

  // Says what is wrong with the changes of the open transaction. Its commit deals with that: see FailuresAccessor.
  FailureMessageKey PostFailure(const Ref<FailureMessage>& failure);
  void UnpostFailure(const FailureMessageKey& messageKey);

  // Drawings of other programs: see links/ImportInstance.h. Both take DXF files. A linked drawing is shown as its file
  // is. False: a handler did not let it happen.
  bool Import(const String& file, const Ref<DWGImportOptions>& options, const Ref<View>& pDBView, ElementId& elementId);
  bool Link(const String& file, const Ref<DWGImportOptions>& options, const Ref<View>& pDBView, ElementId& elementId);

  // Files. False: the host or a handler did not let it happen.
  bool Save();
  bool Save(const Ref<SaveOptions>& options);
  bool SaveAs(const String& fileName);
  bool SaveAs(const String& fileName, bool changeDocumentFilename);
  bool SaveAs(const String& fileName, const Ref<SaveAsOptions>& options);
  bool Close();  // after saving it
  bool Close(bool saveModified);

  // Lays a picture into a view: a PNG, a JPEG or a bitmap. False: a handler did not let it happen.
  bool Import(const String& file, const Ref<ImageImportOptions>& options, const Ref<View>& view,
              Ref<DB::Element>& element);
  // What a program has calculated from an exported energy model: the spaces take their loads and airflows from its file
  // (gbXML), and what was changed there of their people, lights, devices and conditions.
  bool Import(const String& file, const Ref<GBXMLImportOptions>& options);
  // Prints these views as one job, as the user's settings for this document say. Settings: those of the active document
  // instead. With a template, they look as it says; the views themselves stay as they are.
  void Print(const Ref<ViewSet>& views);
  void Print(const Ref<ViewSet>& views, bool useCurrentPrintSettings);
  void Print(const Ref<ViewSet>& views, const Ref<View>& viewTemplate);
  void Print(const Ref<ViewSet>& views, const Ref<View>& viewTemplate, bool useCurrentPrintSettings);
  Ref<DB::PrintManager> get_PrintManager() const;  // a new one
  Ref<ElementSet> get_PrintSettings() const;       // those with a name, as the next
  Ref<DB::ViewSheetSets> get_ViewSheetSets() const;
  // Views as files: pictures, and drawings for other programs. An empty name is that of the document; several views add
  // their own. What fails leaves the files that were there.
  void ExportImage(const Ref<ImageExportOptions>& options) const;
  ElementId SaveToProjectAsImage(const Ref<ImageExportOptions>& options);  // a view that shows the picture for good
  bool Export(const String& folder, const String& name, const std::vector<ElementId>& views,
              const Ref<DXFExportOptions>& options) const;
  bool Export(const String& folder, const String& name, const std::vector<ElementId>& views,
              std::nullptr_t) const;  // the same, as usual
  // Of views in space, for programs that render. False: one of them could not be written.
  bool Export(const String& folder, const String& name, const Ref<ViewSet>& views,
              const Ref<FBXExportOptions>& options) const;
  // The building as <name>.ifc, by the exporter of an add-in when one has registered it (see IFC::ExporterIFCRegistry).
  // Without options, all that stands when the building is finished. False: a handler did not let it happen.
  bool Export(const String& folder, const String& name, const Ref<IFCExportOptions>& options) const;
  // The building's spaces, and the surfaces and openings between them, as <name>.xml for programs that calculate its
  // energy (gbXML). False: nothing is enclosed, as the journal says, or a handler did not let it happen.
  bool Export(const String& folder, const String& name, const Ref<GBXMLExportOptions>& options) const;
  // Zones of masses in the same way. Throws when that cannot be done.
  void Export(const String& folder, const String& name, const Ref<Analysis::MassGBXMLExportOptions>& options) const;
  // The ground that a view shows, the outlines of the building on a plan of its gross areas, and its figures, as
  // <name>.xml. Without options there are no property line and no figures.
  bool Export(const String& folder, const String& name, const Ref<View3D>& view, const Ref<ViewPlan>& grossAreaPlan,
              const Ref<BuildingSiteExportOptions>& options) const;
  // These formats cannot be written. The first gives false, the others say so: see OptionalFunctionalityUtils.
  bool Export(const String& folder, const String& name, const std::vector<ElementId>& views,
              const Ref<DWGExportOptions>& options) const;
  bool Export(const String& folder, const String& name, const Ref<ViewSet>& views,
              const Ref<DWFExportOptions>& options) const;
  bool Export(const String& folder, const String& name, const Ref<ViewSet>& views,
              const Ref<SATExportOptions>& options) const;
  bool Export(const String& folder, const String& name, const Ref<ViewSet>& views,
              const Ref<DGNExportOptions>& options) const;

  // Events of this document alone: add_DocumentSaving(handler), remove_DocumentSaving(handler), and so on
#define DOCUMENT_EVENT(Name, ...)                                        \
  void add_##Name(const EventHandler<Events::Name##EventArgs>& handler); \
  void remove_##Name(const EventHandler<Events::Name##EventArgs>& handler);
#include "runtime/vocabulary/events.inc"
};

}  // namespace Vantrel::Tarsil::DB
