// What can be done to categories, the patterns with which they are drawn, and the filters that choose among them.
#include "interface/DB/categories/Category.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Picks one of three categories, looked up again on each call, so that no handle is carried over
// from one deed to the next.
static Ref<Category> someCategory(Doer& d) {
  return d.document->get_Settings()->get_Categories()->get_Item(
      d.oneOf({BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors, BuiltInCategory::OST_Floors}));
}
// A dash of varying length and a fixed space of 0.1. Two patterns made here differ in name and
// dash only.
static Ref<LinePattern> dashes(Doer& d, const String& name) {
  const auto pattern = New<LinePattern>(name);
  pattern->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, d.number(0.1, 0.5)),
                        New<LinePatternSegment>(LinePatternSegmentType::Space, 0.1)});
  return pattern;
}
// Only the last number varies, between 0.1 and 0.5; target, orientation and the number before it
// stay fixed.
static Ref<FillPattern> hatch(Doer& d, const String& name) {
  return New<FillPattern>(name, FillPatternTarget::Drafting, FillPatternHostOrientation::ToView, 0.0,
                          d.number(0.1, 0.5));
}
// A list of one rule, that the mark equals the given text, in the form that both Create and
// SetRules take.
static std::vector<Ref<FilterRule>> marked(const String& mark) {
  return {ParameterFilterRuleFactory::CreateEqualsRule(BuiltInParameter::ALL_MODEL_MARK, mark, true)};
}

// Prepares the document for the deeds below: those that call d.one need a line pattern, a fill
// pattern, a filter or a material to find. Plan views and project units are not made here and have
// to be in the document already.
static void addCategories(Doer& d) {
  LinePatternElement::Create(d.document, dashes(d, d.newName()));
  FillPatternElement::Create(d.document, hatch(d, d.newName()));
  ParameterFilterElement::Create(d.document, d.newName(), {BuiltInCategory::OST_Walls}, marked("a"));
  const auto all = d.document->get_Settings();
  all->get_Categories()->NewSubcategory(someCategory(d), d.newName());
  all->get_Materials()->AddWood(d.newName());
}

// Each deed pairs a name with a function that captures nothing. All it works on comes from the
// Doer, so a deed carries no state into the next. Line weights are 1 + d.pick(16), because a
// weight of 0 is refused.
static const Deed toCategories[] = {
    {"Categories.NewSubcategory",
     [](Doer& d) {
       // Picked in a statement of its own, before the name is drawn. C++ leaves open in which
       // order the arguments of one call are evaluated, so with both in the call the draws could
       // change places between compilers.
       const auto parent = someCategory(d);
       d.document->get_Settings()->get_Categories()->NewSubcategory(parent, d.name());
     }},
    {"Category.LineColor",
     [](Doer& d) {
       // Only red varies. The cast keeps eight bits, so a pick of 256 would wrap to 0; the limit
       // given to pick must not grow beyond 256.
       someCategory(d)->set_LineColor(New<Color>(std::uint8_t(d.pick(256)), std::uint8_t(0), std::uint8_t(99)));
     }},
    {"Category.SetLineWeight",
     [](Doer& d) { someCategory(d)->SetLineWeight(1 + d.pick(16), GraphicsStyleType::Projection); }},
    {"Category.Material", [](Doer& d) { someCategory(d)->set_Material(d.one<Material>()); }},
    {"Category.Visible",
     [](Doer& d) {
       // Category, view and visibility are drawn one after the other, in a fixed order.
       const auto category = someCategory(d);
       const auto view = d.one<ViewPlan>();
       category->set_Visible(view, d.perhaps());
     }},
    {"LinePatternElement.Create", [](Doer& d) { LinePatternElement::Create(d.document, dashes(d, d.name())); }},
    {"LinePatternElement.SetLinePattern",
     [](Doer& d) {
       const auto e = d.one<LinePatternElement>();
       e->SetLinePattern(dashes(d, d.name()));
     }},
    {"FillPatternElement.Create", [](Doer& d) { FillPatternElement::Create(d.document, hatch(d, d.name())); }},
    {"FillPatternElement.SetFillPattern",
     [](Doer& d) {
       const auto e = d.one<FillPatternElement>();
       e->SetFillPattern(hatch(d, d.name()));
     }},
    {"ParameterFilterElement.Create",
     [](Doer& d) {
       const auto category = someCategory(d);
       ParameterFilterElement::Create(d.document, d.name(), {category->get_Id()}, marked("b"));
     }},
    {"FilterElement.SetCategories",
     [](Doer& d) {
       // The filter is drawn before the category that it is to have.
       const auto filter = d.one<ParameterFilterElement>();
       filter->SetCategories({someCategory(d)->get_Id()});
     }},
    {"FilterElement.SetRules",
     [](Doer& d) {
       const auto filter = d.one<ParameterFilterElement>();
       filter->SetRules(marked(d.name()));
     }},
    {"FilterElement.ClearRules", [](Doer& d) { d.one<ParameterFilterElement>()->ClearRules(); }},
    {"ProjectUnit.setDigitGroupingType",
     [](Doer& d) { d.one<ProjectUnit>()->setDigitGroupingType(DST_COMMA, DGST_SPACE, DGA_TWO); }},
    {"FormatOptions.Units",
     [](Doer& d) {
       // Two units to choose from, so the deed can change the unit back as well as forth.
       const auto lengths = d.one<ProjectUnit>()->get_FormatOptions(UT_Length);
       lengths->set_Units(d.oneOf({DUT_METERS, DUT_DECIMAL_INCHES}));
     }},
    {"FormatOptions.Rounding",
     [](Doer& d) { d.one<ProjectUnit>()->get_FormatOptions(UT_Length)->set_Rounding(1 / 64.0); }},
    {"FormatOptions.Unitsymbol",
     [](Doer& d) { d.one<ProjectUnit>()->get_FormatOptions(UT_Area)->set_Unitsymbol(UST_NONE); }},
};
// Must stay last: static objects of one source file are initialised in the order of their
// definitions, so the table is ready when this object takes it.
static const Subject categories("Categories", addCategories, toCategories);
