// Rooms, and what lies between them and the building around.
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/measures.h"
#include "engine/rooms/SpatialElementGeometry.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

// It had no shape in the file from which it came either, and nobody has placed it since.
static bool isListOnly(const RoomElem& room) {
  // A placed room never gets as far as the lookup: known stays null and the answer is no.
  const IFCIds* known = room.isPlaced ? nullptr : room.document().only<IFCIds>();
  return known && known->find(room.id().get_IntegerValue());
}

IFCHandles exportRoom(ExporterIFC& exporter, const RoomElem& room) {
  if (!room.isPlaced && !isListOnly(room)) return {};
  const geo::SolidPtr solid = room.getCircuit() ? room.getSolid(BoundaryLocationType::WallFinish) : nullptr;
  const bool hasShape = solid && solid->faces() > 0;
  // The two ways to have no shape part here. A placed room without one is reported and left out;
  // an unplaced one that passed the test above goes on as a space with an empty shape.
  if (room.isPlaced && !hasShape) {
    exporter.omit(room, "nothing encloses it, or another room is there.");
    return {};
  }
  const IFCLevelInfo* level = exporter.findLevel(room.levelId);
  IFCAnyHandle shape;
  if (hasShape) {
    BodyItems body;
    // The solid has heights of the whole building, while the space is placed on its storey, so the
    // storey's elevation is taken off.
    addSolid(exporter, body, *solid->transformed(Trf::move({0, 0, -elevationOf(level)})), {});
    shape = addProductShape(exporter, {addRepresentation(exporter, "Body", body.type(), body.items)});
  }
  const auto placement = exporter.place(exporter.getPlacementOf(room.levelId), {});
  const IFCValue type = room.kind == RoomKind::Space ? IFCValue(std::string(kServiceSpace)) : IFCValue(kUnset);
  // No attribute names are given, so the values must stand in the order that IfcSpace has them.
  // The number serves as Name, with the room's name in its stead if there is none; LongName is the
  // room's name in either case.
  const auto space = exporter.file().create(
      "IfcSpace",
      {ifcGuidOf(room.document(), room.id()), exporter.getOwnerHistory(), room.number.empty() ? room.name : room.number,
       kUnset, type, placement, shape, room.name, std::string("ELEMENT"), std::string("INTERNAL")});
  exporter.registerSpatialElementHandle(room.id(), space);
  exporter.relations.addPart(level ? level->handle : exporter.getBuilding(), space);
  addPropertySets(exporter, room, space);
  if (hasShape) addBaseQuantities(exporter, room, space);
  // The space and its properties are complete by now, so a failure here costs no more than
  // boundaries: those added before it stay, and the message goes into the report.
  if (exporter.options().spaceBoundaryLevel > 0) try {
      exportSpaceBoundaries(exporter, room);
    } catch (const ApplicationException& x) { exporter.omit(room, "some of what bounds it. " + x.get_Message()); }
  return {space};
}

static double areaOf(const geo::Extract& face) { return face.solid().area(face.face); }

// At level 1 each face of the room, with the element that covers most of it; above that, what each element covers.
void exportSpaceBoundaries(ExporterIFC& exporter, const RoomElem& room) {
  const SpatialElementGeometryCalculator calculator(exporter.document(), {.storeFreeBoundaryFaces = true});
  if (!calculator.canCalculate(room)) return;
  const Owner<SpatialElementGeometryResults> results = calculator.calculate(room);
  if (!results) return;
  const IFCLevelInfo* level = exporter.findLevel(room.levelId);
  const Trf down = Trf::move({0, 0, -elevationOf(level)});
  const auto add = [&](const geo::Extract& face, const SpatialElementBoundarySubface* piece) {
    const ElementId behind = piece ? piece->element.get_HostElementId() : ElementId();
    // An element counts only where the piece arises from one of its faces. Otherwise the boundary
    // is virtual and not external, though it may still name the element behind it.
    const Element* element = piece && piece->arisesFromFace ? room.document().find(behind) : nullptr;
    // Meshing to within kSag turns curved faces into flat ones, which a face set can hold.
    const IFCHandles faces = addFaces(exporter, geo::transformed(face.solid().mesh(face.face, geo::kSag), down));
    if (faces.empty()) return;
    const auto set = exporter.file().create("IfcConnectedFaceSet", {faces});
    const auto surface = exporter.file().create("IfcFaceBasedSurfaceModel", {IFCHandles{set}});
    exporter.relations.add({.spaceId = room.id(),
                            .buildingElementId = behind,
                            .connectionGeometry = exporter.file().create("IfcConnectionSurfaceGeometry", {surface}),
                            .type = element ? IFCSpaceBoundaryType::Physical : IFCSpaceBoundaryType::Virtual,
                            .isExternal = element && isExternal(*element)});
  };
  for (int face = 0; face < results->solid.solid().faces(); ++face) {
    const auto& pieces = results->subfaces[std::size_t(face)];
    if (exporter.options().spaceBoundaryLevel > 1)
      for (const SpatialElementBoundarySubface& piece : pieces) add(piece.subface, &piece);
    else {
      // The boundary has the shape of the whole face but names one element: with pieces of 6 and
      // 2, a face of 8 goes to the element of the 6. A face without pieces still gives a virtual
      // boundary here, whereas above level 1 it gives none.
      const auto largest = std::ranges::max_element(
          pieces, {}, [](const SpatialElementBoundarySubface& piece) { return areaOf(piece.subface); });
      add(results->solid.ofFace(face), largest == pieces.end() ? nullptr : &*largest);
    }
  }
}

}  // namespace Vantrel::Engine
