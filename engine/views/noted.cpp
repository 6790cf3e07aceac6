/*
 * Decides whether a note shows, from the references it holds. Each reference is first checked by
 * its local element, or by what replaces that, and then by the element it leads to, which may lie
 * in a link. That one must not be of a hidden category, and its box must be reached by the view.
 */
#include "engine/views/noted.h"
#include <algorithm>
#include "engine/geometry/name.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

// Or what is shown in its place, as the parts of a wall that was divided.
static bool showsInAnyForm(const DBView& view, const Element& e, const DBView& settings) {
  if (belongsInto(view, e, settings)) return true;
  bool shown = false;
  const auto ask = [&](const Element& user) {
    // A replacement may itself be replaced, hence the recursion. The answer gathers in shown, as
    // ask returns false throughout.
    shown = shown || (user.replaces(e.id()) && showsInAnyForm(view, user, settings));
    return false;
  };
  e.document().elements().eachUser(e.id(), nullptr, ask, [](const Element&, const Field&) {});
  return shown;
}

bool showsNoted(const DBView& view, const DBView& settings, const geo::Reference& noted) {
  const Element* local = noted.path.empty() ? nullptr : view.document().find(noted.path[0]);
  if (!local) return true;
  if (!showsInAnyForm(view, *local, settings)) return false;
  const Target there = follow(view.document(), noted);
  if (!there.element || there.element->getPlane()) return true;  // grids and levels go on for ever
  const ElementId category = there.element->getCategoryId();
  if (there.element != local && category.get_IntegerValue() < 0 && settings.isElementHidden(category)) return false;
  const auto* space = cast<DBView3d>(&view);
  const geo::Extent own = there.element->getExtent();
  if (own.isEmpty() || (space && space->perspective)) return true;
  geo::Outline box = geo::BoundedSpace{there.trf, own.min, own.max}.outline();
  // A flat box on the cut would only touch what the view reaches, so it gets some thickness.
  if (there.element->ownerViewId == view.id()) box = box.grown(geo::kSag);  // it is drawn on the plane of the cut
  return view.reaches(*there.element, box);
}

bool showsWhatIsNoted(const DBView& view, const DBView& settings, const Element& note) {
  const std::vector<geo::Reference> noted = note.getNoted();
  // None noted: shows. One: that one must show. Five: any two are enough, and the loop stops
  // there.
  std::size_t missing = std::min<std::size_t>(noted.size(), 2);
  for (std::size_t i = 0; missing > 0 && i < noted.size(); ++i) missing -= showsNoted(view, settings, noted[i]);
  return missing == 0;
}

}  // namespace Vantrel::Engine
