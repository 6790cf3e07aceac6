/*
 * Tells from a family's category what its instances are like and what may be made in its document,
 * where most of the answers rest on is2d. The owner family and the current type are found through
 * the document's settings element; without one, both are null.
 */
#include "engine/families/Family.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/NestedType.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

bool Family::is2d() const {
  using enum BuiltInCategory;
  // These count as flat whatever kind infoOf gives them. A category that it does not know counts
  // as standing in space.
  if (category == OST_DetailComponents || category == OST_ProfileFamilies || category == OST_BoundaryConditions)
    return true;
  const Tarsil::DB::CategoryInfo* info = Tarsil::DB::infoOf(category);
  return info && info->kind == Tarsil::DB::CategoryKind::Annotation;
}

bool Family::isColumn() const {
  return category == BuiltInCategory::OST_Columns || category == BuiltInCategory::OST_StructuralColumns;
}
bool Family::hasLength() const {
  return isColumn() || isCurveBased || category == BuiltInCategory::OST_StructuralFraming;
}

// What stands in space has no text and no lines of one view: symbolic lines and model text take their place.
bool Family::allows(FamilyOperation operation) const {
  switch (operation) {
    case FamilyOperation::DetailCurve:
    case FamilyOperation::TextNote:
      return is2d();
    case FamilyOperation::ModelCurve:
    case FamilyOperation::View3D:
    case FamilyOperation::ViewSection:
    case FamilyOperation::Level:
    case FamilyOperation::ViewPlan:
    case FamilyOperation::ReferenceLine:
      return !is2d();
    case FamilyOperation::Form:
      return category == BuiltInCategory::OST_Mass || category == BuiltInCategory::OST_CurtainWallPanels;
    // What is not named above, such as groups and reference planes, fits each kind of family.
    default:
      return true;
  }
}

bool ParamElemFamily::allows(const Element& value) const {
  // An invalid typeCategoryId sets no limit. A NestedType must also be of the same family as the
  // parameter, while other elements pass by their category alone.
  const auto* nested = cast<NestedType>(&value);
  return (typeCategoryId == ElementId() || typeCategoryId == value.getCategoryId()) &&
         (!nested || nested->familyId == familyId);
}

const FamilySymbol* getCurrentType(const ADocument& document) {
  const auto* settings = document.only<FamilyDocumentSettings>();
  return settings ? document.find<FamilySymbol>(settings->currentTypeId) : nullptr;
}
const Family* getOwnerFamily(const ADocument& document) {
  const auto* settings = document.only<FamilyDocumentSettings>();
  return settings ? document.find<Family>(settings->ownerFamilyId) : nullptr;
}

}  // namespace Vantrel::Engine
