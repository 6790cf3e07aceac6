/*
 * Gives forms their common way of being built and shown. draw puts outlines into a sketch that
 * belongs to the form, regenerate fills the cached solids_ through the virtual makeSolids, and
 * getGeometry hands that cache out as bodies or voids. What getGeometry and getSolids return is
 * therefore the state of the last regenerate. The category is the form's own subcategory, or else
 * that of its family.
 */
#include "engine/forms/GenSweep.h"
#include "engine/categories/Category.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/subcategories.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

ElementId GenSweep::getCategoryId() const {
  if (!(subcategoryId == ElementId())) return subcategoryId;
  const Family* family = getOwnerFamily(document());
  return family ? ElementId(family->category) : ElementId();
}

static void setSubcategory(GenSweep& e, ElementId id) {
  requireSubcategory(e.document(), id);
  e.subcategoryId = id;
}
void GenSweep::properties(Properties<GenSweep>& p) {
  p.add<&GenSweep::subcategoryId, &setSubcategory>(BuiltInParameter::FAMILY_ELEM_SUBCATEGORY);
}

const Sketch& GenSweep::draw(const SketchPlane& plane, std::span<const geo::Curve> curves, int number) const {
  const Sketch& sketch = document().at<Sketch>(Sketch::create(*this, plane, number));
  for (const geo::Curve& c : curves) sketch.draw(c);
  return sketch;
}

void GenSweep::regenerate(ADocument& document) const {
  // Emptied first, so that a throw from here or from makeSolids leaves no solids of an earlier
  // state.
  solids_.clear();
  for (const SketchBase* sketch : document.users<&SketchBase::userId>(id()))
    if (sketch->isInsideOut) throw geo::GeometryError("Its outline is turned inside out.");
  solids_ = makeSolids();
}

// What is combined with others is seen there.
geo::RepPtr GenSweep::getGeometry() const {
  const auto rep = std::make_shared<geo::Rep>();
  const bool isCombined = document().find(combinationId);
  // A combined void yields nothing here, while a combined solid stays as an invisible node.
  for (const geo::SolidPtr& solid : solids_)
    if (isCutting && !isCombined) rep->voids.push_back(solid);
    else if (!isCutting)
      rep->nodes.push_back({.shape = solid,
                            .material = materialId,
                            .levels = visibility.getLevels(),
                            .visible = isVisible && !isCombined,
                            .sides = visibility.getSides()});
  return rep;
}

}  // namespace Vantrel::Engine
