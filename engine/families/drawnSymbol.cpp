// Symbols that stand in one view: what their family draws, in its own size on paper, and their leaders.
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/styles/GStyleElem.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static void drawCurves(Notes& notes, const FamilyInstance& symbol, const geo::Rep& shape, const geo::Trf& onPaper) {
  const auto draw = [&](const geo::Node& node) {
    const auto* curve = std::get_if<geo::Curve>(&node.shape);
    if (!curve || !node.visible) return;
    const auto* style = symbol.document().find<GStyleElem>(node.style);
    std::vector<Vec2> path;
    for (const Vec p : curve->transformed(onPaper).tessellate(kMillimetre / 50)) path.push_back({p.x, p.y});
    notes.paper.line(notes.penOf(style ? style->styledCategoryId : symbol.getCategoryId()), path);
  };
  for (const geo::Node& node : shape.nodes) {
    if (const auto* inner = std::get_if<geo::Instance>(&node.shape))
      drawCurves(notes, symbol, *inner->rep, onPaper * inner->trf);
    draw(node);
  }
  for (const geo::Node& node : shape.symbols) draw(node);
}

void FamilyInstance::annotate(Notes& notes) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const bool isDrawn = type && type->getCategoryId() == BuiltInCategory::OST_GenericAnnotation &&
                       document().at<Family>(type->familyId).definition;
  const Vec2 place = notes.at(geo::toVec(getLocation()));
  if (const geo::RepPtr shape = isDrawn ? getRep() : nullptr) {
    geo::Trf onPaper = getTrf();  // its axes are those of the view
    onPaper.origin = {place.u, place.v, 0};
    drawCurves(notes, *this, *shape, onPaper);
  }
  for (const Leader& leader : leaders.list) {
    std::vector<Vec2> way{place};
    if (!leader.isStraight) way.push_back(notes.at(geo::toVec(leader.elbow)));
    way.push_back(notes.at(geo::toVec(leader.end)));
    notes.leader(notes.penOf(getCategoryId()), way);
  }
}

}  // namespace Vantrel::Engine
