#include "engine/families/FamilySymbol.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/parameters/ParamDef.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

ElementId FamilySymbol::getCategoryId() const { return document().at<Family>(familyId).category; }

std::string FamilySymbol::getFamilyName() const { return document().at<Family>(familyId).name; }

bool FamilySymbol::isNamedAmong(const Element& other) const {
  const auto* symbol = cast<FamilySymbol>(&other);
  return symbol && symbol->familyId == familyId;
}

Err FamilySymbol::setTagNotes(const Arr<TagNote>& rows) {
  for (const TagNote& row : rows)
    if (!getParamDef(document(), row.parameterId)) return Err::Failed;
  tagNotes = rows;
  return Err::None;
}

geo::RepPtr FamilySymbol::getRep() const {
  if (!rep_ && !document().at<Family>(familyId).is2d()) {
    const double x = width / 2, y = thickness / 2;
    const geo::Vec foot[]{{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}};
    const geo::SolidPtr panel = geo::extrude(std::array{geo::CurveLoop::polygon(foot, id())}, {0, 0, 1}, height);
    rep_ = std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{panel}}});
  }
  return rep_;
}

}  // namespace Vantrel::Engine
