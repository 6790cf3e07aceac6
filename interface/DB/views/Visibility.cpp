// What views show, and what a ray comes upon in them.
#include "engine/categories/Category.h"
#include "engine/solids/ray.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/ViewKinds.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// --- what a view shows

bool Element::IsHidden(const Ref<View>& pView) const {
  // The view answers, not the element: call() hands the lambda the engine's view that stands for
  // pView, and this element comes in by its id alone.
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
        // The view takes no part in the answer, which hangs on the category's type alone: Hidden
        // and Internal give false, other types true.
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
        // Hidden and visible are opposites, so if they differ the view is already as wished:
        // hidden = true with visible = false gives true != false, and the method returns without a
        // change to the document.
        if (v.isElementHidden(m_categoryId) != visible) return;
        change(document(), [&] { document().edit(v)->hide(m_categoryId, !visible); });
      },
      ARG(view));
}

// Shared gate of getVisibility() and setVisibility(): it throws InvalidOperationException when the
// category allows no control, and returns quietly otherwise. The refusal is the first part of the
// message and must end in a space, since the category's name is put right after it. The category
// must not be null.
static void requireControl(const View* view, const Ref<DB::Category>& category, const char* refusal) {
  if (!category->get_AllowsVisibilityControl(wrap<View>(&engine(view))))
    throw InvalidOperationException(refusal + std::string(category->get_Name()) + " because it is user hidden",
                                    FunctionId::ofMember());
}
bool View::getVisibility(const Ref<DB::Category>& category) const {
  return call(
      [&](const Ref<DB::Category>& given) {
        requireControl(this, given, "Cannot get the visible attribute of the category ");
        return !engine(this).isElementHidden(given->get_Id());
      },
      ARG(category));
}
void View::setVisibility(const Ref<DB::Category>& category, bool visible) {
  call(
      [&](const Ref<DB::Category>& given) {
        requireControl(this, given, "Cannot set the visible attribute of the category ");
        // Goes through Category::set_Visible(), which leaves the document alone if nothing would
        // change.
        given->set_Visible(wrap<View>(&engine(this)), visible);
      },
      ARG(category));
}

// The elements of a set that are not yet hidden, or shown, as it is wanted; refuses what cannot be.
static std::vector<ElementId> toChange(const View* view, const ElementSet& elements, bool hide) {
  const std::string verb = hide ? "hidden" : "unhidden";
  // refuse() throws, so the lines below it may count on what has been tested: past the first check
  // in the loop, e is not null.
  const auto refuse = [&](const std::string& text) {
    throw ArgumentException(text, "elemSet", FunctionId::ofMember());
  };
  if (elements.get_IsEmpty()) refuse("The set of elements to be " + verb + " is empty.");
  std::vector<ElementId> ids;
  for (const Ref<Element>& e : elements) {
    // The test for null comes first because the second half follows e. Whether an element can be
    // hidden is asked just for hiding; to unhide, being there is enough.
    if (!e || (hide && !engine(view).canElementBeHidden(e->get_Id())))
      refuse("One of the elements cannot be " + verb + ".");
    if (hide && e->get_Id() == view->get_Id()) refuse("The set of elements to be hidden includes the view itself.");
    // Leaves out what is already as wanted. With hide = true, an element hidden before gives true
    // != true and is skipped; a visible one gives false != true and its id is kept.
    if (engine(view).isElementHidden(e->get_Id()) != hide) ids.push_back(e->get_Id());
  }
  return ids;
}
static void setHidden(const View* view, const std::vector<ElementId>& ids, bool hide) {
  // One attempt covers the whole list, with a single writable view. Its outcome is looked at
  // afterwards, and anything but Done turns into an exception that carries the reasons in
  // outcome.why.
  const Outcome outcome = attempt(documentOf(view), [&] {
    const auto writable = edit(view);
    for (const ElementId id : ids) writable->hide(id, hide);
  });
  if (outcome != Outcome::Done)
    throw RegenerationFailedException(inSentences("Document regeneration failed.", outcome.why),
                                      FunctionId::ofMember());
}
// toChange() is evaluated as an argument, so the whole set has been looked at, and refused if need
// be, before setHidden() touches the view. One bad element thus keeps the good ones from being
// hidden too.
void View::Hide(const Ref<ElementSet>& elemSet) {
  call(
      this, [&](const Ref<ElementSet>& set) { setHidden(this, toChange(this, *set, true), true); }, ARG(elemSet));
}
void View::Unhide(const Ref<ElementSet>& elemSet) {
  call(
      this, [&](const Ref<ElementSet>& set) { setHidden(this, toChange(this, *set, false), false); }, ARG(elemSet));
}

bool View::IsInTemporaryViewMode(TemporaryViewMode mode) const {
  return call([&] { return engine(this).isInTemporaryViewMode(mode); });
}
bool View::IsElementVisibleInTemporaryViewMode(TemporaryViewMode mode, ElementId id) const {
  return call([&](ElementId wanted) { return engine(this).isElementVisibleInTemporaryViewMode(mode, wanted); },
              ARG(id));
}

WorksetVisibility View::GetWorksetVisibility(DB::WorksetId worksetId) const {
  return call([&](DB::WorksetId id) { return engine(this).getWorksetVisibility(id); }, ARG(worksetId));
}
void View::SetWorksetVisibility(DB::WorksetId worksetId, WorksetVisibility visible) {
  change<&eng::DBView::setWorksetVisibility>(this, ARG(worksetId), ARG(visible));
}
bool View::IsWorksetVisible(DB::WorksetId worksetId) const {
  return call([&](DB::WorksetId id) { return engine(this).isWorksetVisible(id); }, ARG(worksetId));
}
WorksharingDisplayMode View::GetWorksharingDisplayMode() const {
  return get<&eng::DBView::worksharingDisplayMode>(this);
}
void View::SetWorksharingDisplayMode(WorksharingDisplayMode displayMode) {
  set<&eng::DBView::setWorksharingDisplayMode>(this, ARG(displayMode));
}
bool View::SupportsWorksharingDisplayMode(WorksharingDisplayMode mode) const {
  return call([&] { return engine(this).supportsWorksharingDisplayMode(mode); });
}

// --- what a ray comes upon in a view

// Adds a public object for each pick to a list.
template<class P, class Add> static void eachAlong(const Document* document, const Arg<Ref<View3D>>& view,
                                                   const Arg<XYZ>& origin, const Arg<XYZ>& direction, Add add) {
  call(
      document,
      [&](const eng::DBView3d& shown, const XYZ& from, const XYZ& way) {
        // Must come before unit(), since a vector of no length has no direction to scale to one.
        if (way.IsZeroLength()) throw Exceptions::ArgumentException("The direction has no length.", "pDirection");
        // The direction is brought to length one, so (0, 0, 5) finds the same as (0, 0, 1). Each
        // pick is copied to the heap and handed to an Owner, so that the public object does not
        // depend on the list findAlong() returned.
        for (const geo::Pick& pick : shown.findAlong({geo::toVec(from), unit(geo::toVec(way))}))
          add(New<P>(Owner(new geo::Pick(pick))));
      },
      view, origin, direction);
}

Ref<ReferenceArray> Document::FindReferencesByDirection(const XYZ& pOrigin, const XYZ& pDirection,
                                                        const Ref<View3D>& pView) const {
  const auto all = New<ReferenceArray>();
  eachAlong<Reference>(this, ARG(pView), ARG(pOrigin), ARG(pDirection), [&](const auto& r) { all->Append(r); });
  // Set after the last Append(), so that the array is filled first and reaches the caller marked
  // as read-only.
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
