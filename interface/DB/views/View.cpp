#include "interface/DB/views/View.h"
#include "engine/categories/Category.h"
#include "engine/solids/ray.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

// --- what a view shows

bool Element::IsHidden(const Ref<View>& pView) const {
  return call(
      this, [&](const eng::DBView& view) { return view.isElementHidden(engine(this).id()); }, ARG(pView));
}
bool Element::CanBeHidden(const Ref<View>& pView) const {
  return call(
      this, [&](const eng::DBView& view) { return view.canElementBeHidden(engine(this).id()); }, ARG(pView));
}

bool Category::get_AllowsVisibilityControl(const Ref<View>& view) const {
  return call(
      Document::of(document()).ptr(),
      [&](const eng::DBView&) {
        const CategoryKind kind = getCategory().getCategoryType();
        return kind != CategoryKind::Hidden && kind != CategoryKind::Internal;
      },
      ARG(view));
}
bool Category::get_Visible(const Ref<View>& view) const {
  return call(
      Document::of(document()).ptr(), [&](const eng::DBView& v) { return !v.isElementHidden(m_categoryId); },
      ARG(view));
}
void Category::set_Visible(const Ref<View>& view, bool visible) {
  call(
      Document::of(document()).ptr(),
      [&](const eng::DBView& v) {
        if (v.isElementHidden(m_categoryId) != visible) return;
        const auto writable = document().edit(v);
        if (visible) writable->hiddenIds.erase(m_categoryId);
        else writable->hiddenIds.insert(m_categoryId);
      },
      ARG(view));
}

// --- what a ray comes upon in a view

// Adds a public object for each pick to a list.
template<class P, class Add> static void eachAlong(const Document* document, const Arg<Ref<View3D>>& view,
                                                   const Arg<XYZ>& origin, const Arg<XYZ>& direction, Add add) {
  call(
      document,
      [&](const eng::DBView3d& shown, const XYZ& from, const XYZ& way) {
        if (way.IsZeroLength()) throw Exceptions::ArgumentException("The direction has no length.", "pDirection");
        for (const geo::Pick& pick : shown.findAlong({geo::toVec(from), unit(geo::toVec(way))}))
          add(New<P>(Owner(new geo::Pick(pick))));
      },
      view, origin, direction);
}

Ref<ReferenceArray> Document::FindReferencesByDirection(const XYZ& pOrigin, const XYZ& pDirection,
                                                        const Ref<View3D>& pView) const {
  const auto all = New<ReferenceArray>();
  eachAlong<Reference>(this, ARG(pView), ARG(pOrigin), ARG(pDirection), [&](const auto& r) { all->Append(r); });
  all->set_IsReadOnlyInternal(true);
  return all;
}
std::vector<Ref<ReferenceWithContext>> Document::FindReferencesWithContextByDirection(const XYZ& pOrigin,
                                                                                      const XYZ& pDirection,
                                                                                      const Ref<View3D>& pView) const {
  std::vector<Ref<ReferenceWithContext>> all;
  eachAlong<ReferenceWithContext>(this, ARG(pView), ARG(pOrigin), ARG(pDirection),
                                  [&](const auto& r) { all.push_back(r); });
  return all;
}

}  // namespace Vantrel::Tarsil::DB
