// Rooms, and what lies between them and the building around.
#include "engine/hosts/HostObj.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/measures.h"
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

IFCHandles exportRoom(ExporterIFC& exporter, const RoomElem& room) {
  if (!room.isPlaced) return {};
  const geo::SolidPtr solid = room.getCircuit() ? room.getSolid(BoundaryLocationType::WallFinish) : nullptr;
  if (!solid || solid->faces() == 0) {
    exporter.omit(room, "nothing encloses it, or another room is there.");
    return {};
  }
  const IFCLevelInfo* level = exporter.findLevel(room.levelId);
  BodyItems body;
  addSolid(exporter, body, *solid->transformed(Trf::move({0, 0, level ? -level->elevation : 0})), {});
  const auto placement = exporter.place(exporter.getPlacementOf(room.levelId), {});
  const auto shape = addRepresentation(exporter, "Body", body.type(), body.items);
  const auto space = exporter.file().create(
      "IfcSpace", {ifcGuidOf(room.document(), room.id()), exporter.getOwnerHistory(),
                   room.number.empty() ? room.name : room.number, kUnset, kUnset, placement,
                   addProductShape(exporter, {shape}), room.name, std::string("ELEMENT"), std::string("INTERNAL")});
  exporter.registerSpatialElementHandle(room.id(), space);
  exporter.relations.addPart(level ? level->handle : exporter.getBuilding(), space);
  addPropertySets(exporter, room, space);
  addBaseQuantities(exporter, room, space);
  if (exporter.options().spaceBoundaryLevel > 0) exportSpaceBoundaries(exporter, room);
  return {space};
}

// Each side of the room, as high as that is, with the element behind it.
void exportSpaceBoundaries(ExporterIFC& exporter, const RoomElem& room) {
  const IFCLevelInfo* level = exporter.findLevel(room.levelId);
  const Trf down = Trf::move({0, 0, (level ? -level->elevation : 0)});
  for (const geo::CurveLoop& loop : room.getBoundary(BoundaryLocationType::WallFinish))
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      geo::Curve side = loop.curves[i].transformed(down);
      side = side.transformed(Trf::move({0, 0, room.baseOffset}));
      const ElementId behind = i < loop.origins.size() ? loop.origins[i].source : ElementId();
      const Element* element = room.document().find<HostObj>(behind);
      const auto surface = addExtrudedSurface(exporter, side, {0, 0, 1}, room.getHeight());
      exporter.relations.add({.spaceId = room.id(),
                              .buildingElementId = behind,
                              .connectionGeometry = exporter.file().create("IfcConnectionSurfaceGeometry", {surface}),
                              .type = element ? IFCSpaceBoundaryType::Physical : IFCSpaceBoundaryType::Virtual,
                              .isExternal = element && isExternal(*element)});
    }
}

}  // namespace Vantrel::Engine
