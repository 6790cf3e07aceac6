/*
 * Carries what callers ask of a view over to the engine view behind it: name, template, scale,
 * axes, crop region and outline. Plain properties go straight through; the others run inside call,
 * test their conditions first and write last. Origin, directions and crop region need hasViewer():
 * without it the origin and the crop box read as null, the directions as XYZ(), and the crop flags
 * throw. Where scale or crop flags do not apply, reading throws InapplicableDataException and
 * writing InvalidOperationException.
 */
#include "interface/DB/views/View.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/views/DBView.h"
#include "engine/views/displayStyle.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// --- what it is

String View::get_ViewName() const { return get<&eng::DBView::name>(this); }
void View::set_ViewName(const String& viewName) {
  call([&] {
    if (std::string_view(viewName).empty())
      throw ArgumentException("ViewName cannot be null or empty.", "viewName", FunctionId::ofMember());
    if (!eng::isNameFree(engine(this), viewName))
      throw ArgumentException("ViewName is a duplicate of other element.", "viewName", FunctionId::ofMember());
    write<&eng::DBView::name>(this, static_cast<const std::string&>(viewName));
  });
}
DB::ViewType View::get_ViewType() const { return get<&eng::DBView::getViewType>(this); }
Ref<DB::Level> View::get_GenLevel() const { return ref<DB::Level, &eng::DBView::getGenElemId>(this); }
ElementId View::get_AssociatedAssemblyInstanceId() const { return get<&eng::DBView::assemblyInstanceId>(this); }

bool View::get_IsTemplate() const { return get<&eng::DBView::isTemplate>(this); }
// Elements hidden one by one are neither lent nor lost: a plan that hides one wall and takes a
// template made from a plan hiding another still hides the first and shows the second.
void View::ApplyTemplate(const Ref<View>& viewTemplate) {
  set<&eng::DBView::applyViewTemplate>(this, "Failed to apply the template to the view.", ARG(viewTemplate));
}

ElementId View::get_AnalysisDisplayStyleId() const { return get<&eng::DBView::analysisDisplayStyleId>(this); }
void View::set_AnalysisDisplayStyleId(ElementId AnalysisDisplayStyleId) {
  call([&] {
    eng::requireDisplayStyle(engine(this), AnalysisDisplayStyleId, "AnalysisDisplayStyleId");
    write<&eng::DBView::analysisDisplayStyleId>(this, AnalysisDisplayStyleId);
  });
}

static constexpr const char* kNoScale = "This view cannot have a scale applied.";
int View::get_Scale() const {
  return call([&] {
    if (!engine(this).hasScale()) throw InapplicableDataException(kNoScale);
    return engine(this).scale.ratio;
  });
}
void View::set_Scale(int scale) {
  call([&] {
    if (!engine(this).hasScale()) throw InvalidOperationException(kNoScale);
    // Goes through the parameter instead of scale.ratio, so that a value the parameter refuses is
    // reported here. 0, -1 and 1000000 end in this message, and the old scale stays.
    requireDone(write<BuiltInParameter::VIEW_SCALE>(this, scale), "Unable to set scale.");
  });
}

// --- from where it looks

XYZ View::get_Origin() const {
  return call([&]() -> XYZ {
    if (!engine(this).hasViewer()) return nullptr;
    return geo::toXYZ(engine(this).getFrame().origin);
  });
}
// Picks one axis out of the view's frame; the three getters below differ only in the function they
// hand over. For a plan, x is (1, 0, 0) and z() is (0, 0, 1), up towards the viewer.
template<class F> static XYZ directionOf(const View* view, F of) {
  const eng::DBView& own = engine(view);
  return own.hasViewer() ? geo::toXYZ(of(own.getFrame())) : XYZ();
}
XYZ View::get_ViewDirection() const {
  return call([&] { return directionOf(this, [](const geo::Frame& f) { return f.z(); }); });
}
XYZ View::get_RightDirection() const {
  return call([&] { return directionOf(this, [](const geo::Frame& f) { return f.x; }); });
}
XYZ View::get_UpDirection() const {
  return call([&] { return directionOf(this, [](const geo::Frame& f) { return f.y; }); });
}

// --- the crop region

Ref<BoundingBoxXYZ> View::get_CropBox() const {
  return call([&]() -> Ref<BoundingBoxXYZ> {
    if (!engine(this).hasViewer()) return nullptr;
    return BoundingBoxXYZ::of(engine(this).getCropBox());
  });
}
void View::set_CropBox(const Ref<BoundingBoxXYZ>& CropBox) {
  call(
      this,
      [&](const geo::BoundedSpace& box) {
        // Min (2, 0, 0) with Max (1, 1, 1) is empty, since x would run from 2 down to 1. This
        // comes before the viewer check, so a template given an empty box complains of the box.
        if (geo::Outline{box.min, box.max}.isEmpty())
          throw ArgumentException("Box is empty.", "CropBox", FunctionId::ofMember());
        if (!engine(this).hasViewer()) throw InvalidOperationException("Cannot set the CropBox of the specified view.");
        // The active flag is not touched: a new box does not switch cropping on.
        change(this, "Regeneration failed.", [&] { return write<&eng::DBView::setCropBox>(this, box); });
      },
      ARG(CropBox));
}

static constexpr const char* kNoCrop = "The view is a template and cannot have a crop box applied.";
// The flag is a pointer to a member of CropRegion, so that both flags share one check and one
// message.
template<auto flag> static bool cropFlag(const View* view) {
  if (!engine(view).hasViewer()) throw InapplicableDataException(kNoCrop);
  return engine(view).crop.*flag;
}
template<auto flag> static void setCropFlag(const View* view, bool value) {
  if (!engine(view).hasViewer()) throw InvalidOperationException(kNoCrop);
  edit(view)->crop.*flag = value;
}
bool View::get_CropBoxActive() const {
  return call([&] { return cropFlag<&eng::CropRegion::active>(this); });
}
void View::set_CropBoxActive(bool active) {
  call([&] { setCropFlag<&eng::CropRegion::active>(this, active); });
}
bool View::get_CropBoxVisible() const {
  return call([&] { return cropFlag<&eng::CropRegion::visible>(this); });
}
void View::set_CropBoxVisible(bool visible) {
  call([&] { setCropFlag<&eng::CropRegion::visible>(this, visible); });
}

Ref<BoundingBoxUV> View::get_Outline() const {
  return call([&] {
    const auto all = engine(this).getDraftOutline();
    return all ? New<BoundingBoxUV>(all->min.x, all->min.y, all->max.x, all->max.y) : New<BoundingBoxUV>();
  });
}
Ref<BoundingBoxXYZ> View::get_BoundingBox(const Ref<View>& view) const {
  return call([&]() -> Ref<BoundingBoxXYZ> {
    // Must come before the ids are compared, as an id tells views apart only within one document.
    requireIn(documentOf(this), view, "view");
    // No view given means this one.
    return !view || view->get_Id() == get_Id() ? get_CropBox() : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
