// How elements of the model are written by the engine itself: all of them when no add-in has an exporter of its own,
// and those for which the exporter of an add-in asks.
#pragma once
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcexchange/shapes.h"

namespace Vantrel::Engine {

class FamilyInstance;
class HostObjAttr;
class JoistSystem;
class Rebar;
class ReinforcementRegion;
class RoomElem;
class Slab;
class VWall;
struct HostOpening;
struct WallShape;

// A part of the building's height. Walls and columns are cut there when that was asked for.
struct IFCSpan {
  ElementId levelId;
  double low = -INFINITY, high = INFINITY;
  bool isWhole() const { return low == -INFINITY && high == INFINITY; }
};
std::vector<IFCSpan> spansOf(const ExporterIFC& exporter, const Element& e);  // one, as a rule
geo::SolidPtr solidWithin(const geo::SolidPtr& solid, const IFCSpan& span);   // null: nothing of it is there

// Writes an element with its type, materials and properties, and relates it to its storey or its room. None: it is not
// exported, or has no shape; then the journal will say so. Several: it was cut at the storeys.
IFCHandles exportElement(ExporterIFC& exporter, const Element& e);
IFCHandles exportWall(ExporterIFC& exporter, const VWall& wall, const IFCKind& kind);
// What the spaces of building services are called, to tell them from the rooms that lie in the same places.
inline constexpr const char* kServiceSpace = "Service space";
IFCHandles exportRoom(ExporterIFC& exporter, const RoomElem& room);
IFCHandles exportSlab(ExporterIFC& exporter, const Slab& slab, const IFCKind& kind);
IFCHandles exportMember(ExporterIFC& exporter, const FamilyInstance& member, const IFCKind& kind);
IFCHandles exportBars(ExporterIFC& exporter, const Rebar& rebar, const IFCKind& kind);
IFCHandles exportBars(ExporterIFC& exporter, const ReinforcementRegion& region, const IFCKind& kind);
void exportSystems(ExporterIFC& exporter);  // with those of their things that are there
void exportJoints(ExporterIFC& exporter);   // between such things
// What a hose goes through, in those axes: by its body alone, nobody knows it again. None: it is no hose.
IFCAnyHandle addAxisOfHose(ExporterIFC& exporter, const Element& e, const geo::Trf& to);
void exportGrids(ExporterIFC& exporter);
// Of a beam system: x leads along its beams, y from the first of them to the others. In a mirror, z looks down.
geo::Trf axesOfBeams(const JoistSystem& system);
IFCAnyHandle addOutline(ExporterIFC& exporter, const JoistSystem& system);  // in these axes
void addRule(ExporterIFC& exporter, const JoistSystem& system, const IFCAnyHandle& product);
void exportWholes(ExporterIFC& exporter);  // that came from a file, with those of their parts that are there
void exportSpaceBoundaries(ExporterIFC& exporter, const RoomElem& room);
// Whatever it is, with its own shape or the one that is given.
IFCHandles exportPlain(ExporterIFC& exporter, const Element& e, const IFCKind& kind, geo::RepPtr shape = nullptr);
IFCHandles exportCurtainWall(ExporterIFC& exporter, const Element& e);  // with all that stands in its grids

// An instance for an element, with all that the schema wants. Span: which part of it.
IFCAnyHandle addProduct(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const IFCAnyHandle& placement,
                        const IFCAnyHandle& shape, const IFCSpan& span = {}, bool isFirst = true);
// What every product gets: its type, its materials, its properties, its layer and its place in the building.
void describeProduct(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const IFCAnyHandle& product,
                     const BodyItems& body, ElementId levelId);
IFCAnyHandle acquireLayerSet(ExporterIFC& exporter, const HostObjAttr& type);  // none: no layer is thick

// What an opening takes out of a wall, as deep as that is, or deeper.
geo::SolidPtr openingSolid(const WallShape& wall, const HostOpening& opening, double depth = 0);
// A hole for each thing that stands in the wall. Gives them.
IFCHandles addOpeningsToWall(ExporterIFC& exporter, const VWall& wall, const IFCAnyHandle& product,
                             const IFCAnyHandle& placement, const geo::Trf& toWall, const IFCSpan& span,
                             double depth = 0);
// A hole in an element, with the relation between them. Role: what makes it differ from others of the same source.
IFCAnyHandle addOpening(ExporterIFC& exporter, const IFCAnyHandle& host, const IFCAnyHandle& placement,
                        const BodyItems& body, ElementId source, const std::string& role);
geo::SolidPtr wallWithoutOpenings(const VWall& wall);  // null: it cannot be told from its openings
geo::Trf placeOfWall(const VWall& wall);               // where it starts; x along it, z up

// Our own exporter.
RefPtr<IExporterIFC> makeStandardExporter();

}  // namespace Vantrel::Engine
