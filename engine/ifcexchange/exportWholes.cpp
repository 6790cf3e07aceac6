#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/properties.h"

namespace Vantrel::Engine {

// They were made after their parts, and are written in that order: none of them is there without any.
void exportWholes(ExporterIFC& exporter) {
  exporter.document().each<IFCWhole>([&](const IFCWhole& whole) {
    IFCHandles parts;
    for (const int number : whole.parts)
      if (const IFCAnyHandle part = exporter.findSpaceBoundingElementHandle(ElementId(number)); part.hasValue())
        parts.appendOne(part);
    if (parts.empty()) return;
    const auto product = addProduct(exporter, whole, IFCKind::fromText(whole.kind),
                                    exporter.place(exporter.getPlacementOf(whole.levelId), {}), {});
    exporter.file().set(product, "Name", whole.title);
    if (!whole.title.empty()) addPropertySets(exporter, whole, product);
    exporter.registerSpaceBoundingElementHandle(product, whole.id(), whole.levelId);
    exporter.relateToLevel(product, whole.levelId);
    for (const IFCAnyHandle& part : parts) exporter.relations.hang(part, whole.id());
  });
}

}  // namespace Vantrel::Engine
