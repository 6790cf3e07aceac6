// Slabs that slope or are folded. Their openings are holes of their own: where these cross an edge or a ridge, nobody
// could tell from the rest what was there.
#include "engine/cuts/SolidCut.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/openings/openings.h"
#include "engine/slabs/Slab.h"

namespace Vantrel::Engine {

static std::optional<Slab::Opened> openedOf(const Slab& slab) {
  try {
    return slab.getOpened();
  } catch (const geo::GeometryError&) { return {}; }  // then it goes out as it is
}

IFCHandles exportSlab(ExporterIFC& exporter, const Slab& slab, const IFCKind& kind) {
  const geo::RepPtr shown = slab.getShapeAt(exporter.when());
  const std::optional<Slab::Opened> opened = shown ? openedOf(slab) : std::nullopt;
  if (!opened) return exportPlain(exporter, slab, kind);
  geo::Rep whole = *shown;
  whole.nodes[0].shape = solidLessCuts(slab, opened->whole, exporter.when());
  const IFCHandles products = exportPlain(exporter, slab, kind, std::make_shared<const geo::Rep>(std::move(whole)));
  if (products.empty()) return products;
  const IFCLevelInfo* level = exporter.findLevel(exporter.getLevelOf(slab));
  const geo::Trf down = geo::Trf::move({0, 0, -elevationOf(level)});
  for (const Slab::Hole& hole : opened->holes) {
    BodyItems body;
    for (const geo::SolidPtr& solid : hole.solids) addSolid(exporter, body, *solid->transformed(down), {});
    const IFCAnyHandle placement = exporter.file().getHandle(products[0], "ObjectPlacement");
    const bool isOwn = cast<Opening>(slab.document().find(hole.id));  // a shaft passes others, too
    const std::string role = isOwn ? "" : "through " + ifcGuidOf(slab.document(), slab.id());
    if (!body.items.empty()) addOpening(exporter, products[0], placement, body, hole.id, role);
  }
  return products;
}

}  // namespace Vantrel::Engine
