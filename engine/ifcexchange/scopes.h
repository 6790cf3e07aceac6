// What frames the writing of one element, for exporters of add-ins: each of these ends when it is disposed.
#pragma once
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/extrusionData.h"

namespace Vantrel::Engine {

// The placement of an element in its storey. What is drawn in it counts in coordinates of the model, or in those that
// the transforms lead from.
class IFCAPIPlacementSetter : public ReferenceableClass {
  WeakPointer<ExporterIFC> exporter_;
  ElementId levelId_;
  IFCAnyHandle placement_;
  double offset_ = 0, baseOffset_ = 0;
public:
  IFCAPIPlacementSetter(ExporterIFC& exporter, const Element& e, const geo::Trf* offset = nullptr,
                        const geo::Trf* orientation = nullptr, ElementId overrideLevelId = {});
  ExporterIFC& exporter() const;
  double getOffset() const { return offset_; }          // of the storey above the ground, in the units of the file
  double getBaseOffset() const { return baseOffset_; }  // of the element's foot above the storey
  ElementId getLevelId() const { return levelId_; }
  IFCAnyHandle getPlacement() const { return placement_; }
  IFCLevelInfo* getLevelInfo() const { return exporter().findLevel(levelId_); }
  // The room in which the element stands, when that has been written, and a placement there. Invalid: it is in none.
  ElementId updateRoomRelativeCoordinates(const Element& e, IFCAnyHandle& placement) const;
};

// While it lives, the shapes that the engine writes for an exporter are moved.
class IFCAPITmpTrfSetter : public ReferenceableClass {
  WeakPointer<ExporterIFC> exporter_;
  geo::Trf before_;
  void end();
public:
  ~IFCAPITmpTrfSetter() { end(); }
  void initialize(ExporterIFC& exporter, const geo::Trf& trf);
  // So that the lower corner of the shapes comes to the origin; the placement of the body is moved the other way.
  void initializeFromBoundingBox(ExporterIFC& exporter, const geo::Outline& box, IFCExportBodyParams& body);
};

// What was written for an element.
class IFCAPIProductWrapper : public ReferenceableClass {
  WeakPointer<ExporterIFC> exporter_;
  WeakPointer<IFCAPIProductWrapper> parent_;  // which gets all of it at the end
  bool relatesToLevels_;
  std::map<IFCAnyHandle, std::optional<IFCExportBodyParams>> objects_;
public:
  IFCAPIProductWrapper(ExporterIFC& exporter, bool allowRelateToLevel)
      : exporter_(&exporter),
        relatesToLevels_(allowRelateToLevel) {}
  explicit IFCAPIProductWrapper(IFCAPIProductWrapper& parent)
      : ReferenceableClass(),
        exporter_(parent.exporter_),
        parent_(&parent),
        relatesToLevels_(parent.relatesToLevels_) {}
  ~IFCAPIProductWrapper();
  int count() const { return int(objects_.size()); }
  std::vector<IFCAnyHandle> getAllObjects() const;
  const IFCExportBodyParams* findParams(const IFCAnyHandle& element) const;  // null: it has none
  void addObject(const IFCAnyHandle& object, const IFCExportBodyParams* params = nullptr);
  void addObjects(const IFCHandles& objects) {
    for (const IFCAnyHandle& o : objects) addObject(o);
  }
  void addSpace(const IFCAnyHandle& space, const IFCLevelInfo& level, const IFCExportBodyParams* params, bool relate);
  void addElement(const IFCAnyHandle& element, const IFCAPIPlacementSetter& setter, const IFCExportBodyParams* params,
                  bool relate);
  void addAnnotation(const IFCAnyHandle& note, const IFCLevelInfo* level, bool relate);
};

}  // namespace Vantrel::Engine
