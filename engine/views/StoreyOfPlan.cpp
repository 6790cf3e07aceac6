#include "engine/views/StoreyOfPlan.h"
#include "engine/datums/Level.h"
#include "engine/document/wholes.h"
#include "engine/solids/extent.h"
#include "engine/views/reach.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

using enum BuiltInCategory;

StoreyOfPlan::StoreyOfPlan(const DBView* view) {
  const auto* plan = cast<DBViewPlan>(view);
  if (!plan || !looksDown(plan->getAim())) return;
  plan_ = plan;
  level_ = plan->getFrame().origin.z, cut_ = plan->getAim().plane.origin.z;
  const Level *lowest = findLowestLevel(plan->document()), *next = findNextLevel(plan->document(), cut_);
  heights_ = geo::Heights::all();
  if (lowest && lowest->elevation < level_ - geo::kNear) heights_.low = level_ - geo::kSag;
  if (next) heights_.high = next->elevation - geo::kSag;
}

// A floor, a roof or a beam, or the one in which something is fixed, as a bar: these lie on their level and hang below
// it. Null: it stands between two levels.
static const Element* findSlab(const Element& e) {
  constexpr auto isSlab = [](const Element& one) {
    return isAnyOf({OST_Floors, OST_Roofs, OST_StructuralFraming, OST_StructuralFoundation}, builtAs(one));
  };
  const Element* found = isSlab(e) ? &e : nullptr;
  if (!found)
    eachSupport(e, [&](const Element& on) {
      if (!found && isSlab(on)) found = &on;
    });
  return found ? &originalOf(*found).getWhole() : nullptr;
}

// At which it belongs to a storey.
static double heightOf(const Element& e, const geo::Outline& box) {
  const Element* slab = findSlab(e);
  if (!slab) return (box.min.z + topOf(e, box)) / 2;
  const geo::Extent around = slab->getExtent();
  const geo::Outline& whole = around.isEmpty() ? box : around;
  const Level* own = e.document().find<Level>(getLevelIdOf(*slab));
  const bool isOnOwn = own && own->elevation > whole.min.z - geo::kSag && own->elevation < whole.max.z + kBeside;
  return isOnOwn ? own->elevation : whole.max.z;  // it was moved to another storey
}

bool StoreyOfPlan::holds(const Element& e) const {
  if (!plan_ || !plan_->canShow(e)) return false;
  geo::Outline box = placeOf(e);
  if (box.isEmpty()) return false;
  const double height = heightOf(e, box);
  const bool isHere = height >= heights_.low && height < heights_.high;
  if (isHere) box.min.z = level_, box.max.z = cut_;                      // only the crop region is left to ask
  else if (!isAnyOf({OST_Floors, OST_Roofs}, builtAs(e))) return false;  // slabs may have levels of their own
  return plan_->shows(e) && plan_->reaches(e, box);
}

}  // namespace Vantrel::Engine
