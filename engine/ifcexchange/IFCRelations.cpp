/*
 * Writes the gathered relations as records of the file. write() first decides for each contained
 * element whether it belongs to its container or to the frame it hangs in, then goes through the
 * groups one kind after another. Inserts, space boundaries and wall connections were noted by
 * element ids and find their handles only here, so the elements have to be written before. A
 * relation with an end that has no handle is left out, except a space boundary, which needs only
 * its space.
 */
#include "engine/ifcexchange/IFCRelations.h"
#include "engine/categories/Category.h"
#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

IFCAnyHandle IFCRelations::findOpening(ElementId insertId) const {
  const auto found = openings_.find(insertId);
  return found == openings_.end() ? IFCAnyHandle() : found->second;
}

// What an exporter has deleted since belongs to nobody.
static IFCHandles left(const std::set<IFCAnyHandle>& all) {
  IFCHandles list;
  for (const IFCAnyHandle& h : all)
    if (h.hasValue()) list.appendOne(h);
  return list;
}

void IFCRelations::write(ExporterIFC& exporter) const {
  IFCFileOwner& file = exporter.file();
  // Puts the global id, the owner history and two unset values in front, then what is special to
  // the entity. The id is made from the entity and first, so first has to tell relations of one
  // kind apart.
  const auto relate = [&](const char* entity, const IFCAnyHandle& first, const Arr<IFCValue>& more) {
    Arr<IFCValue> values{exporter.relationGuid(entity, first), exporter.getOwnerHistory(), kUnset, kUnset};
    values.append(more);
    file.create(entity, values);
  };
  // A copy, as panels join the parts already noted: a whole with two parts and three panels gets
  // one aggregation of five.
  Groups contents, wholes = parts_;
  for (const auto& [element, container] : containers_) {
    const auto hung = frames_.find(element);
    // A panel whose frame was not exported finds no handle here and stays in its own container, so
    // it is not lost.
    const IFCAnyHandle frame = hung == frames_.end() ? IFCAnyHandle()
                                                     : exporter.findSpaceBoundingElementHandle(hung->second);
    (frame.hasValue() ? wholes[frame] : contents[container]).insert(element);
  }
  for (const auto& [container, elements] : contents)
    if (const IFCHandles all = left(elements); !all.empty() && container.hasValue())
      relate("IfcRelContainedInSpatialStructure", container, {all, container});
  for (const auto& [whole, parts] : wholes)
    if (const IFCHandles all = left(parts); !all.empty() && whole.hasValue())
      relate("IfcRelAggregates", whole, {whole, all});
  for (const auto& [group, members] : groups_)
    if (const IFCHandles all = left(members); !all.empty() && group.hasValue())
      relate("IfcRelAssignsToGroup", group, {all, kUnset, group});
  for (const auto& [type, elements] : byType_)
    if (const IFCHandles all = left(elements); !all.empty() && type.hasValue())
      relate("IfcRelDefinesByType", type, {all, type});
  // A material has no global id of its own in the schema, so the relation takes its id from the
  // first element that is left.
  for (const auto& [material, elements] : byMaterial_)
    if (const IFCHandles all = left(elements); !all.empty() && material.hasValue())
      relate("IfcRelAssociatesMaterial", all[0], {all, material});
  for (const auto& [id, insert] : inserts_)
    if (const IFCAnyHandle opening = findOpening(id); opening.hasValue() && insert.hasValue())
      relate("IfcRelFillsElement", insert, {opening, insert});
  for (const IFCSpaceBoundary& b : boundaries_) {
    const IFCAnyHandle space = exporter.findSpatialElementHandle(b.spaceId),
                       element = exporter.findSpaceBoundingElementHandle(b.buildingElementId);
    // Nothing physical is there without an element.
    const bool isLost = b.type == IFCSpaceBoundaryType::Physical && !element.hasValue();
    if (space.hasValue())
      relate("IfcRelSpaceBoundary", space,
             {space, element, b.connectionGeometry, int(isLost ? IFCSpaceBoundaryType::Undefined : b.type),
              std::string(b.isExternal ? "EXTERNAL" : "INTERNAL")});
  }
  // The schema wants the end of the related wall before that of the relating one, hence atOther
  // before atOne, though the walls themselves go the other way round.
  for (const WallConnection& c : connections_) {
    const IFCAnyHandle one = exporter.findSpaceBoundingElementHandle(c.one),
                       other = exporter.findSpaceBoundingElementHandle(c.other);
    if (one.hasValue() && other.hasValue())
      relate("IfcRelConnectsPathElements", one,
             {c.geometry, one, other, Arr<int>(), Arr<int>(), int(c.atOther), int(c.atOne)});
  }
  // A layer is no relation and has neither global id nor owner history, so it does not go through
  // relate().
  for (const auto& [categoryId, shapes] : layers_) {
    const auto category = Category::find(exporter.document(), categoryId);
    if (const IFCHandles all = left(shapes); !all.empty() && category)
      file.create("IfcPresentationLayerAssignment", {category->getName(), kUnset, all});
  }
}

}  // namespace Vantrel::Engine
