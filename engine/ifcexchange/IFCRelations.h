// What belongs to what. It is gathered during an export and written at its end: a list that grew in the file would be
// copied each time.
#pragma once
#include <map>
#include <set>
#include "engine/ifcexchange/records.h"

namespace Vantrel::Engine {

class ExporterIFC;

class IFCRelations {
  using Groups = std::map<IFCAnyHandle, std::set<IFCAnyHandle>>;  // who belongs to the first
  struct WallConnection {
    ElementId one, other;
    IFCConnectedWallDataLocation atOne, atOther;
    IFCAnyHandle geometry;
  };
  std::map<IFCAnyHandle, IFCAnyHandle> containers_;  // the storey or the room in which it stands
  std::map<IFCAnyHandle, ElementId> frames_;         // the curtain wall that it is part of
  Groups parts_, byMaterial_, byType_, groups_;
  std::set<IFCAnyHandle> made_;                         // of a material
  std::map<ElementId, std::set<IFCAnyHandle>> layers_;  // shapes by their categories
  std::map<ElementId, IFCAnyHandle> openings_, inserts_;
  std::vector<IFCSpaceBoundary> boundaries_;
  std::vector<WallConnection> connections_;
public:
  void contain(const IFCAnyHandle& container, const IFCAnyHandle& element) { containers_[element] = container; }
  // Of a panel: it is part of that element, if that is exported, and so in no other container.
  void hang(const IFCAnyHandle& panel, ElementId frameId) { frames_[panel] = frameId; }
  void addPart(const IFCAnyHandle& whole, const IFCAnyHandle& part) { parts_[whole].insert(part); }
  void addToGroup(const IFCAnyHandle& group, const std::set<IFCAnyHandle>& members) { groups_[group] = members; }
  void addMaterial(const IFCAnyHandle& material, const IFCAnyHandle& element) {
    byMaterial_[material].insert(element);
    made_.insert(element);
  }
  bool hasMaterial(const IFCAnyHandle& element) const { return made_.contains(element); }
  void addType(const IFCAnyHandle& type, const IFCAnyHandle& element) { byType_[type].insert(element); }
  void addToLayer(ElementId categoryId, const IFCAnyHandle& shape) { layers_[categoryId].insert(shape); }
  // The hole in a host that a door or a window fills, and that one itself. Whichever comes last, they find each other.
  void addOpening(ElementId insertId, const IFCAnyHandle& opening) { openings_[insertId] = opening; }
  void addInsert(ElementId insertId, const IFCAnyHandle& insert) { inserts_[insertId] = insert; }
  IFCAnyHandle findOpening(ElementId insertId) const;
  void add(const IFCSpaceBoundary& boundary) { boundaries_.push_back(boundary); }
  void connectWalls(ElementId one, ElementId other, IFCConnectedWallDataLocation atOne,
                    IFCConnectedWallDataLocation atOther, const IFCAnyHandle& geometry) {
    connections_.push_back({one, other, atOne, atOther, geometry});
  }
  void write(ExporterIFC& exporter) const;
};

}  // namespace Vantrel::Engine
