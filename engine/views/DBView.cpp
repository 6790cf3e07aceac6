#include "engine/views/DBView.h"
#include "engine/document/ADocument.h"
#include "engine/solids/ray.h"

namespace Vantrel::Engine {

std::optional<geo::Frame> DBView::getPlane() const { return geo::Frame(); }
std::optional<geo::Frame> DBView3d::getPlane() const { return {}; }

static bool belongsElsewhere(const Element& e, const DBView& view) {
  return e.document().find(e.ownerViewId) && !(e.ownerViewId == view.id());
}

bool DBView::canElementBeHidden(ElementId id) const {
  const Element* e = document().find(id);
  return e && e->canBeMoved() && !belongsElsewhere(*e, *this);
}
bool DBView::shows(const Element& e) const { return !isElementHidden(e.id()) && !belongsElsewhere(e, *this); }

std::vector<geo::Pick> DBView::findAlong(const geo::Ray& ray) const {
  std::vector<geo::Pick> all;
  document().elements().each([&](const Element& e) {
    if (e.getCategoryId() == BuiltInCategory::OST_TxlLinks) return;  // rays meet what stands in this model
    geo::Extract shape{shows(e) ? e.getGeometry() : nullptr, {e.id()}};
    if (!shape.rep) return;
    shape.wanted = {detailLevel, true};
    shape.document = WeakPointer(&document());
    addPicks(all, shape, ray);
  });
  std::stable_sort(all.begin(), all.end(),
                   [](const geo::Pick& a, const geo::Pick& b) { return a.proximity < b.proximity; });
  return all;
}

}  // namespace Vantrel::Engine
