// One IFC export: its file, with the skeleton of the building in it, and what exporters share while it runs.
//
// exportIFC() writes the skeleton, calls the exporter of an add-in, or our own when there is none, then writes what
// belongs together, and puts the new file in the old one's place.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/elements/Standpoint.h"
#include "engine/exchange/options.h"
#include "engine/ifcexchange/IFCRelations.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcexchange/store/measures.h"
#include "engine/ifcexchange/store/placements.h"
#include "engine/solids/graphics.h"
#include "engine/views/StoreyOfPlan.h"

namespace Vantrel::Engine {

inline constexpr const char* kNamelessBuilding = "Building";

struct IFCShapeMap {    // a shape that many elements repeat
  IFCAnyHandle handle;  // none: it has no body
  std::set<ElementId> materials;
  bool isMade = false;
};

double linearScaleOf(const ADocument& document);  // its files have feet, or metres, as the project has

class ExporterIFC : public ReferenceableClass {
  struct State {  // of the element that is being written
    std::string name, familyName;
    ElementId materialId;
  };
  struct Bounding {
    ElementId levelId;
    IFCAnyHandle handle;
  };
  ADocument& document_;
  const IFCExportOptions options_;
  const DBView* const filterView_;
  const StoreyOfPlan storey_;  // when that is a floor plan
  const Standpoint when_;
  const IFCKinds kinds_;
  const double scale_;
  IFCFileOwner file_;
  IFCAnyHandle ownerHistory_, model_, plan_, project_, site_, building_, buildingPlacement_;
  std::map<ElementId, IFCLevelInfo> levels_;
  std::map<ElementId, IFCAnyHandle> materials_, styles_, spatialElements_;
  std::map<ElementId, std::vector<Bounding>> bounding_;
  std::map<std::pair<ElementId, bool>, IFCTypeInfo> types_;
  std::vector<State> states_;
  std::map<std::pair<std::string, std::vector<double>>, IFCAnyHandle> common_;
  std::unordered_map<std::size_t, int> relationsNamed_;           // how many, by the hashes of their names
  std::map<std::string, std::pair<int, std::string>> omissions_;  // by their reasons: how many, and the first

  void addOrigin();
  void addContexts();
  void addBuilding();
  void addStoreys();
public:
  // A filter view: only what that shows is exported; of a floor plan, its whole storey.
  ExporterIFC(ADocument& document, const IFCExportOptions& options, const DBView* filterView);
  ADocument& document() const { return document_; }
  IFCFileOwner& file() { return file_; }
  IFCRelations relations;

  // --- what was asked for

  const IFCExportOptions& options() const { return options_; }
  bool exportsAs2x2() const { return options_.fileVersion == IFCVersion::IFC2x2; }
  double getLinearScale() const { return scale_; }  // from feet to the units of the file
  const IFCKinds& kinds() const { return kinds_; }
  std::vector<ElementId> getViewIdsToExport() const;  // whose notes and lines belong to it
  bool includes(const Element& e) const;  // the filter view shows it, and it stands there at the end of its phase
  const Standpoint& when() const { return when_; }  // all shapes are as they stood then

  // --- the skeleton

  IFCAnyHandle getOwnerHistory() const { return ownerHistory_; }
  IFCAnyHandle get3DContext() const { return model_; }
  IFCAnyHandle get2DContext() const { return plan_; }
  IFCAnyHandle getBuilding() const { return building_; }
  IFCAnyHandle getSite() const { return site_; }
  IFCAnyHandle getProject() const { return project_; }
  const std::map<ElementId, IFCLevelInfo>& getLevels() const { return levels_; }
  IFCLevelInfo* findLevel(ElementId id);                 // null: it is no storey
  ElementId getLevelOf(const Element& e) const;          // its own, that of its host, or the one below it
  IFCAnyHandle getPlacementOf(ElementId levelId) const;  // of the building, where that is no storey
  void relateToLevel(const IFCAnyHandle& element, ElementId levelId);

  // --- points and placements, from feet

  double toFile(double feet) const { return rounded(feet * getLinearScale()); }
  static double rounded(double value) { return std::round(value * 1e9) / 1e9 + 0.0; }  // -0 becomes 0
  geo::Trf shift;  // of the shapes that it writes for the exporter of an add-in: see IFCAPITmpTrfSetter
  IFCAnyHandle point(geo::Vec p);
  IFCAnyHandle direction(geo::Vec d);
  IFCAnyHandle axes(const geo::Trf& at);
  IFCAnyHandle place(const IFCAnyHandle& relativeTo, const geo::Trf& at);
  // In the axes of another placement, but without it: each belongs to one product.
  IFCAnyHandle placeAlike(const IFCAnyHandle& other, const geo::Trf& at);

  // --- what is written once for many

  IFCAnyHandle common(const char* entity, const Arr<double>& numbers);  // a point or a direction, as it stands there

  std::map<geo::RepPtr, IFCShapeMap> shapeMaps;
  std::map<ElementId, IFCAnyHandle> layerSets;  // by types
  struct TypeProperties {                       // each product has its own, which say the same
    std::vector<IFCFileOwner::Record> records;
    std::vector<std::size_t> inSet;  // in that order
    std::size_t position;            // of the document: since then nothing has changed
  };
  std::map<ElementId, TypeProperties> typeProperties;
  struct Style {
    std::string name;
    IFCAnyHandle style;
  };
  std::map<std::string, Style> styles;  // of types, by their global ids
  void registerMaterialHandle(ElementId id, const IFCAnyHandle& material) { materials_[id] = material; }
  IFCAnyHandle findMaterialHandle(ElementId id) const;
  IFCAnyHandle acquireMaterial(ElementId id);                                // none: there is no such material
  IFCAnyHandle createStyle(const IFCAnyHandle& item, ElementId materialId);  // how it looks; none where nobody said it
  void registerSpatialElementHandle(ElementId id, const IFCAnyHandle& h) { spatialElements_[id] = h; }
  IFCAnyHandle findSpatialElementHandle(ElementId id) const;
  void registerSpaceBoundingElementHandle(const IFCAnyHandle& h, ElementId id, ElementId levelId);
  IFCAnyHandle findSpaceBoundingElementHandle(ElementId id) const;  // of several, that of the lowest storey
  // Types of mirrored elements are others.
  void addType(ElementId id, bool flipped, const IFCTypeInfo& info) { types_[{id, flipped}] = info; }
  IFCTypeInfo findType(ElementId id, bool flipped) const;

  // --- the element that is being written

  void pushExportState(const Element& e);
  void popExportState();
  std::string getName() const { return states_.empty() ? "" : states_.back().name; }
  std::string getFamilyName() const { return states_.empty() ? "" : states_.back().familyName; }
  ElementId getMaterialId() const { return states_.empty() ? ElementId() : states_.back().materialId; }
  void setMaterialId(ElementId id);

  std::string newGuid(ElementId element, const std::string& role);  // another one each time, in the same order
  std::string relationGuid(std::string_view role, const IFCAnyHandle& first);
  void omit(const Element& e, const std::string& why);  // the journal will say so
  void finish();                                        // writes what belongs together
};

// What writes the elements.
class IExporterIFC : public ThreadSafeReferenceCount {
public:
  virtual ~IExporterIFC() = default;
  // Both views may be null. Only what the second shows is exported.
  virtual void exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view, const DBView* filterView) = 0;
};

class ExporterIFCRegistry : public Service {
  RefPtr<IExporterIFC> exporter_;
  const AddIn* addIn_ = nullptr;  // whose it is
  mutable WeakPointer<ExporterIFC> running_;
public:
  static ExporterIFCRegistry& get() { return TarsilApplication::getApplication_()->service<ExporterIFCRegistry>(); }
  void registerIFCExporter(const RefPtr<IExporterIFC>& exporter);  // in place of an earlier one
  bool isIFCExporterRegistered() const { return bool(exporter_); }
  ExporterIFC& running() const;  // the latest export; refuses when there is none
  Standpoint when() const { return running_ ? running_.ptr()->when() : Standpoint(); }  // it looks at the building
  // By our own exporter when there is no other one.
  void exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view, const DBView* filterView) const;
  void dismiss(const AddIn& addIn) override;
};

IFCFileOwner::Header headerOf(const ADocument& document);
// Writes a file as a whole, or leaves the old one as it was.
void exportIFC(ADocument& document, const std::string& path, const IFCExportOptions& options);

}  // namespace Vantrel::Engine
