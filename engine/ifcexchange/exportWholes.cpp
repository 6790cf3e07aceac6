#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/properties.h"

namespace Vantrel::Engine {

// They were made after their parts, and are written in that order: none of them is there without any.
void exportWholes(ExporterIFC& exporter) {
  exporter.document().elements().each(classOf<IFCWhole>(), [&](const Element& e) {
    const auto& whole = static_cast<const IFCWhole&>(e);
    IFCHandles parts;
    for (const int number : whole.parts)
      if (const IFCAnyHandle part = exporter.findSpaceBoundingElementHandle(ElementId(number)); part.hasValue())
        parts.appendOne(part);
    if (parts.empty()) return;
    const auto product = addProduct(exporter, e, IFCKind::fromText(whole.kind),
                                    exporter.place(exporter.getPlacementOf(e.levelId), {}), {});
    exporter.file().set(product, "Name", whole.title);
    if (!whole.title.empty()) addPropertySets(exporter, e, product);
    exporter.registerSpaceBoundingElementHandle(product, e.id(), e.levelId);
    exporter.relateToLevel(product, e.levelId);
    for (const IFCAnyHandle& part : parts) exporter.relations.hang(part, e.id());
  });
}

}  // namespace Vantrel::Engine
