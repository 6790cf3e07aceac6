// What can be done to views and sheets.
#include "interface/DB/categories/Category.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/SunAndShadowSettings.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Only the upper corner is set, at equal distances of 1 to 30 along the axes; the lower one stays
// as the new box has it.
static Ref<BoundingBoxXYZ> cube(Doer& d) {
  const auto box = New<BoundingBoxXYZ>();
  const double side = d.number(1, 30);
  box->set_Max({side, side, side});
  return box;
}
static Ref<Color> penColor(Doer& d) { return New<Color>(std::uint8_t(d.pick(256)), std::uint8_t(0), std::uint8_t(99)); }
static Ref<Category> shownCategory(Doer& d) {
  return d.document->get_Settings()->get_Categories()->get_Item(
      d.oneOf({BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors, BuiltInCategory::OST_Lines}));
}
// The ids are turned into elements because Hide and Unhide take a set of elements.
static Ref<ElementSet> wallsToHide(Doer& d) {
  const auto set = New<ElementSet>();
  for (const ElementId id : d.several<Wall>()) set->Insert(d.document->get_Element(id));
  return set;
}

// Lays the ground for the deeds below, which pick their objects from the model: a wall to hide or
// override, a plan, a sheet, a placeholder that can be converted, and a line pattern. Without the
// placeholder, for instance, the conversion might find nothing to work on.
static void addViews(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), level, false);
  const auto plan = d.create()->NewViewPlan(d.newName(), level, ViewPlanType::FloorPlan);
  plan->set_Scale(20);
  d.create()->NewViewSheet(nullptr);
  ViewSheet::CreatePlaceholder(d.document);
  const auto pattern = New<LinePattern>(d.newName());
  pattern->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, 0.1),
                        New<LinePatternSegment>(LinePatternSegmentType::Space, 0.1)});
  LinePatternElement::Create(d.document, pattern);
}

// Makes one entry of the table: the name from the property, and a deed that calls its setter. View
// and walls are picked in statements of their own, so the choices are drawn in a fixed order. The
// value is worked out inside the lambda, anew for each call, and may use d, the name of the
// lambda's parameter.
#define OVERRIDES(Property, ...)                \
  {                                             \
    "View." #Property, [](Doer& d) {            \
      const auto view = d.one<View>();          \
      const auto walls = d.several<Wall>();     \
      view->set_##Property(walls, __VA_ARGS__); \
    }                                           \
  }
static const Deed toViews[] = {
    {"NewViewPlan",
     [](Doer& d) {
       // The level is picked before the call because C++ leaves the order in which arguments are
       // evaluated open; with two picks in one call, the same choices could fall differently under
       // another compiler.
       const auto level = d.one<Level>();
       d.create()->NewViewPlan(d.name(), level, d.oneOf({ViewPlanType::FloorPlan, ViewPlanType::CeilingPlan}));
     }},
    {"NewView3D",
     [](Doer& d) {
       d.create()->NewView3D(d.oneOf({XYZ(1, 1, -1), XYZ(0, 1, 0), XYZ(0, 0, -1)}));
     }},
    {"NewViewSection",
     [](Doer& d) {
       const auto box = cube(d);
       const auto axes = New<Transform>(Transform::get_Identity());
       // One of eight directions, 45 degrees apart. X lies level, Y points up, and Z is X cross Y,
       // so the axes stay at right angles, of length one and right-handed. With turn 0, X is (1,
       // 0, 0) and Z is (0, -1, 0).
       const double turn = d.pick(8) * std::numbers::pi / 4;
       axes->set_BasisX({std::cos(turn), std::sin(turn), 0});
       axes->set_BasisY({0, 0, 1});
       axes->set_BasisZ({std::sin(turn), -std::cos(turn), 0});
       axes->set_Origin(d.point());
       box->set_Transform(axes);
       d.create()->NewViewSection(box);
     }},
    {"NewViewDrafting", [](Doer& d) { d.create()->NewViewDrafting(); }},
    {"NewViewSheet", [](Doer& d) { d.create()->NewViewSheet(nullptr); }},
    {"NewViewSheet, title block", [](Doer& d) { d.create()->NewViewSheet(d.oneOf(BuiltInCategory::OST_TitleBlocks)); }},
    {"ViewSheet.CreatePlaceholder", [](Doer& d) { ViewSheet::CreatePlaceholder(d.document); }},
    {"ViewSheet.ConvertToRealSheet",
     [](Doer& d) {
       // Only placeholders can be picked, as the predicate passes over the real sheets.
       d.one<ViewSheet>([](const Ref<ViewSheet>& s) {
          return s->get_IsPlaceholder();
        })->ConvertToRealSheet(ElementId());
     }},
    SETS(ViewSheet, SheetNumber, d.name()),
    {"ViewSheet.AddView",
     [](Doer& d) {
       const auto sheet = d.one<ViewSheet>();
       sheet->AddView(d.one<ViewPlan>(), UV(0.5, 0.5));
     }},
    SETS(View, ViewName, d.name()),
    SETS(View, Scale, 1 + d.pick(200)),
    {"View.ApplyTemplate",
     [](Doer& d) {
       // Both picks are from the same plans, so a plan may also be given itself as template.
       const auto view = d.one<ViewPlan>();
       view->ApplyTemplate(d.one<ViewPlan>());
     }},
    SETS(View, CropBox, cube(d)),
    SETS(View, CropBoxActive, d.perhaps()),
    SETS(View, CropBoxVisible, d.perhaps()),
    {"View.setVisibility",
     [](Doer& d) {
       const auto view = d.one<View>();
       const auto category = shownCategory(d);
       view->setVisibility(category, d.perhaps());
     }},
    SETS(View, SketchPlane, d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 4)))),
    {"View.Hide",
     [](Doer& d) {
       const auto view = d.one<View>();
       view->Hide(wallsToHide(d));
     }},
    {"View.Unhide",
     [](Doer& d) {
       // Walls are hidden first, so that there is something to unhide. The second set is picked
       // anew and may hold other walls than the first, so some can stay hidden and others be
       // unhidden that never were hidden.
       const auto view = d.one<View>();
       const auto walls = wallsToHide(d);
       view->Hide(walls);
       if (d.perhaps()) view->Unhide(wallsToHide(d));
     }},
    OVERRIDES(ProjColorOverrideByElement, penColor(d)),
    OVERRIDES(CutColorOverrideByElement, penColor(d)),
    OVERRIDES(ProjLinePatternOverrideByElement, d.one<LinePatternElement>()),
    OVERRIDES(CutLinePatternOverrideByElement, d.one<LinePatternElement>()),
    OVERRIDES(ProjLineWeightOverrideByElement, 1 + d.pick(16)),
    OVERRIDES(CutLineWeightOverrideByElement, 1 + d.pick(16)),
    SETS(View3D, SectionBox, cube(d)),
    SETS(SunAndShadowSettings, Visible, d.perhaps()),
    SETS(SunAndShadowSettings, SharesSettings, d.perhaps()),
    SETS(SunAndShadowSettings, UsesGroundPlane, d.perhaps()),
    SETS(SunAndShadowSettings, SunAndShadowType, SunAndShadowType(d.pick(4))),
    SETS(SunAndShadowSettings, Azimuth, d.number(0, 6)),
};
// Ties the set-up and the table together under one name. It is a static object, so it is
// constructed without any call from here, and it must stand below the table it takes.
static const Subject views("Views", addViews, toViews);
