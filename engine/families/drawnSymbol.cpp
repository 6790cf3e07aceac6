#include "engine/families/drawnSymbol.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

bool isDrawnByFamily(const FamilySymbol& flat) { return bool(flat.document().at<Family>(flat.familyId).definition); }

geo::Extent extentOf(const FamilySymbol& flat) {
  geo::Extent all;
  const geo::RepPtr shape = flat.getRep();
  if (!shape) return all;
  all.add(*shape);
  for (const geo::Node& node : shape->symbols)
    if (const auto* curve = std::get_if<geo::Curve>(&node.shape); curve && node.visible) all.add(*curve);
  return all;
}

}  // namespace Vantrel::Engine
