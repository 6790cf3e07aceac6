/*
 * Keeps the choices for taking an element's shape. Most live in the engine's Wanted, while the
 * view and the mark that a level was set are kept beside it. The two shut each other out: with one
 * in place, the setter of the other throws.
 */
#include "interface/DB/solids/Options.h"
#include "engine/solids/graphics.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using Wanted = eng::geo::Wanted;

Options::Options() : Owning(Owner(new Wanted)) {}
Options::Options(const Ref<Options>& pOptions) : Owning(make<Wanted>(ARG(pOptions))) {
  // The base copies only the Wanted. Without these two lines the copy of an object with a level
  // would still accept a view.
  view_ = pOptions->view_;
  levelIsSet_ = pOptions->levelIsSet_;
}

DetailLevels Options::get_DetailLevel() const {
  return view_ ? get<&eng::DBView::detailLevel>(view_.ptr()) : get<&Wanted::level>(this);
}
void Options::set_DetailLevel(DetailLevels detailLevel) {
  call([&] {
    if (!isMember(detailLevel)) throw Exceptions::ArgumentOutOfRangeException("detailLevel", "");
    if (view_)
      throw Exceptions::InvalidOperationException(
          "View is already set. When View is set the detail level of the view is used.");
    engine(this).level = detailLevel;
    // Marked only after the checks, so a refused level doesn't bar a later view.
    levelIsSet_ = true;
  });
}
void Options::set_View(const Ref<DB::View>& view) {
  call([&] {
    // Null throws here too once a level is set. Before that, null takes the view away and lets
    // set_DetailLevel work again.
    if (levelIsSet_)
      throw Exceptions::InvalidOperationException(
          "DetailLevel is already set. When DetailLevel is set view-specific geometry can't be extracted.");
    view_ = view;
  });
}
bool Options::get_ComputeReferences() const { return get<&Wanted::references>(this); }
void Options::set_ComputeReferences(bool computeReferences) {
  set<&eng::geo::Wanted::references>(this, ARG(computeReferences));
}
bool Options::get_IncludeNonVisibleObjects() const { return get<&Wanted::invisible>(this); }
void Options::set_IncludeNonVisibleObjects(bool includeNonVisibleObjects) {
  set<&eng::geo::Wanted::invisible>(this, ARG(includeNonVisibleObjects));
}

}  // namespace Vantrel::Tarsil::DB
