/*
 * Measures the lines of a symbol's shape and draws them on paper. The drawing overload that takes
 * a point and an angle builds a transform and hands the shape to the other, which walks it
 * recursively through nested instances. Only visible curves are drawn, each with the pen of its
 * style's category, or of the symbol's own category if the style is not found.
 */
#include "engine/families/drawnSymbol.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/styles/GStyleElem.h"

namespace Vantrel::Engine {

bool isDrawnByFamily(const FamilySymbol& flat) { return bool(flat.document().at<Family>(flat.familyId).definition); }

geo::Extent extentOf(const FamilySymbol& flat) {
  geo::Extent all;
  // A symbol without a shape yields the extent as it was created, with nothing added.
  const geo::RepPtr shape = flat.getRep();
  if (!shape) return all;
  all.add(*shape);
  for (const geo::Node& node : shape->symbols)
    if (const auto* curve = std::get_if<geo::Curve>(&node.shape); curve && node.visible) all.add(*curve);
  return all;
}

void drawSymbol(Notes& notes, const FamilySymbol& flat, const geo::Rep& shape, const geo::Trf& onPaper) {
  const auto draw = [&](const geo::Node& node) {
    const auto* curve = std::get_if<geo::Curve>(&node.shape);
    if (!curve || !node.visible) return;
    const auto* style = flat.document().find<GStyleElem>(node.style);
    std::vector<geo::Vec2> path;
    // Curves are transformed before they are split, so the tolerance of a fiftieth of a millimetre
    // holds on paper at whatever scale the transform brings.
    for (const geo::Vec p : curve->transformed(onPaper).tessellate(kMillimetre / 50)) path.push_back({p.x, p.y});
    notes.paper.line(notes.penOf(style ? style->styledCategoryId : flat.getCategoryId()), path);
  };
  for (const geo::Node& node : shape.nodes) {
    // Nested transforms multiply on the right, so the innermost acts first. An instance is no
    // curve, so the call of draw below passes over it.
    if (const auto* inner = std::get_if<geo::Instance>(&node.shape))
      drawSymbol(notes, flat, *inner->rep, onPaper * inner->trf);
    draw(node);
  }
  for (const geo::Node& node : shape.symbols) draw(node);
}
void drawSymbol(Notes& notes, const FamilySymbol& flat, geo::Vec2 at, double angle) {
  geo::Trf onPaper = geo::Trf::turn({}, {0, 0, 1}, angle);
  onPaper.origin = {at.u, at.v, 0};
  if (const geo::RepPtr shape = flat.getRep()) drawSymbol(notes, flat, *shape, onPaper);
}

}  // namespace Vantrel::Engine
