// How symbols and title blocks stand on paper: as their families draw them, with what their labels tell.
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/membersOnPaper.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/project/ProjectInfo.h"
#include "engine/texts/drawn.h"
#include "engine/texts/TextElement.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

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

bool FamilyInstance::hasNotes() const {
  return leaders.list.size() > 0 || structuralType == StructuralType::Brace || ends || isWritten(getCategoryId());
}

void FamilyInstance::annotate(Notes& notes) const {
  if (structuralType != StructuralType::NonStructural) annotateMember(*this, notes);
  const FamilySymbol* type = getMasterFamilySymbol();
  const bool isTitleBlock = type && type->getCategoryId() == BuiltInCategory::OST_TitleBlocks;
  const Vec2 place = notes.at(geo::toVec(getLocation()));
  const geo::RepPtr shape = type && isWritten(type->getCategoryId()) && isDrawnByFamily(*type) ? getRep() : nullptr;
  if (shape) {
    geo::Trf onPaper = getTrf();  // its axes are those of the view
    onPaper.origin = {place.u, place.v, 0};
    if (isTitleBlock) onPaper = geo::Trf::move(-extentOf(*type).min);  // it is the sheet, wherever its family drew it
    drawSymbol(notes, *type, *shape, onPaper);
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
