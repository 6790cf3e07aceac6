// How symbols and title blocks stand on paper: as their families draw them, with what their labels tell.
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/project/ProjectInfo.h"
#include "engine/styles/GStyleElem.h"
#include "engine/texts/drawn.h"
#include "engine/texts/TextElement.h"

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

// What a label says: of the sheet, or else of the project.
static std::string readLabel(const FamilyInstance& symbol, BuiltInParameter says) {
  const ADocument& document = symbol.document();
  const Element* const holders[]{document.find(symbol.ownerViewId), document.only<ProjectInfo>()};
  for (const Element* holder : holders)
    if (holder && hasParameter(*holder, says)) return getValueText(*holder, says);
  return {};
}

static void writeTexts(Notes& notes, const FamilyInstance& symbol, const Family& family, const geo::Trf& onPaper) {
  Look look;
  look.min = {}, look.scale = 1;
  Notes paper(look, notes.paper, notes.penOf);
  family.definition->getDocument(family.document().application()).elements().each(classOf<TextNote>(), [&](auto& e) {
    const auto& note = static_cast<const TextNote&>(e);
    const bool isLabel = note.says != BuiltInParameter::INVALID;
    Writing writing = isLabel ? note.getWriting(readLabel(symbol, note.says)) : note.getWriting();
    const geo::Frame drawn = writing.place;
    writing.place = {onPaper.point(drawn.origin), onPaper.vector(drawn.x), onPaper.vector(drawn.y)};
    Script script{notes.penOf(symbol.getCategoryId())};
    if (const auto* type = note.document().find<TextElementAttributes>(note.typeId)) type->applyStyleTo(script);
    draw(paper, script.pen, writing);
  });
}

// Title blocks and symbols have no shape in the model: they are written.
static bool isWritten(ElementId category) {
  return category == BuiltInCategory::OST_TitleBlocks || category == BuiltInCategory::OST_GenericAnnotation;
}

bool FamilyInstance::hasNotes() const { return leaders.list.size() > 0 || isWritten(getCategoryId()); }

void FamilyInstance::annotate(Notes& notes) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const bool isTitleBlock = type && type->getCategoryId() == BuiltInCategory::OST_TitleBlocks;
  const Vec2 place = notes.at(geo::toVec(getLocation()));
  const geo::RepPtr shape = type && isWritten(type->getCategoryId()) && isDrawnByFamily(*type) ? getRep() : nullptr;
  if (shape) {
    geo::Trf onPaper = getTrf();  // its axes are those of the view
    onPaper.origin = {place.u, place.v, 0};
    if (isTitleBlock) onPaper = geo::Trf::move(-extentOf(*type).min);  // it is the sheet, wherever its family drew it
    drawCurves(notes, *this, *shape, onPaper);
    try {
      writeTexts(notes, *this, document().at<Family>(type->familyId), onPaper);
    } catch (const std::exception&) {}  // the family is damaged: its shape, which is empty, has told the journal
  }
  for (const Leader& leader : leaders.list) {
    std::vector<Vec2> way{place};
    if (!leader.isStraight) way.push_back(notes.at(geo::toVec(leader.elbow)));
    way.push_back(notes.at(geo::toVec(leader.end)));
    notes.leader(notes.penOf(getCategoryId()), way);
  }
}

}  // namespace Vantrel::Engine
