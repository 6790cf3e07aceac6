/*
 * Tries views and sheets through the public interface on a small model with two parallel walls.
 * Views builds that model at one of three places, and Sheets adds a title block and helpers for
 * placing views. The tests change the model through changed or a Transaction of their own, then
 * read back properties, outlines on paper or the points of a whole page. Refusals are tested twice
 * over: for the exception, and often for the model being as it was before. The last test stands
 * apart from the three places and uses the bare TestModel.
 */
#include "interface/DB/views/View.h"
#include <limits>
#include "engine/options/DesignOption.h"
#include "engine/patterns/PatternElements.h"
#include "engine/views/Page.h"
#include "engine/views/Sheet.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// All of this holds wherever the building stands, and however it is turned.
struct Views : TestModel, testing::WithParamInterface<int> {
  // Parameter 0 builds at the origin, 1 at (700, -300), and 2 there as well but turned by 17
  // degrees. The members below are initialised in this order and use those above them, so turn,
  // corner, east and north have to stay before the walls.
  const double turn = GetParam() == 2 ? 17 * eng::geo::kPi / 180 : 0;
  const XYZ corner = GetParam() ? XYZ(700, -300, 0) : XYZ();
  const XYZ east{std::cos(turn), std::sin(turn), 0}, north{-std::sin(turn), std::cos(turn), 0};
  // Takes a point in the building's own axes to the model: there(0, 10) is the corner plus ten
  // feet along north.
  XYZ there(double x, double y) const { return corner + east * x + north * y; }
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<ViewPlan> plan = first<ViewPlan>();
  const Ref<View3D> space = first<View3D>();
  // Both walls are 20 feet long and run along east, ten feet apart. The heights and counts in the
  // tests rest on this.
  const Ref<Wall> wall = changed([&] { return newWall(there(0, 0), there(20, 0)); });
  const Ref<Wall> other = changed([&] { return newWall(there(0, 10), there(20, 10)); });

  static Ref<ElementSet> setOf(std::initializer_list<Ref<Element>> elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return set;
  }
  static Ref<BoundingBoxXYZ> box(const XYZ& min, const XYZ& max) {
    const auto made = New<BoundingBoxXYZ>();
    made->set_Min(min);
    made->set_Max(max);
    return made;
  }
  // A box whose transform stands at the corner and is turned with the building. Its numbers are
  // thus those that there() takes, whichever place is being tried.
  Ref<BoundingBoxXYZ> boxThere(const XYZ& min, const XYZ& max) const {
    const Ref<BoundingBoxXYZ> made = box(min, max);
    const auto placed = New<Transform>();
    placed->set_BasisX(east);
    placed->set_BasisY(north);
    placed->set_Origin(corner);
    made->set_Transform(placed);
    return made;
  }
  // Works inside changed, so the tests call it before they start a Transaction of their own.
  Ref<ViewPlan> newPlan(const char* name) {
    return changed([&] { return create->NewViewPlan(name, level, ViewPlanType::FloorPlan); });
  }
  // The height of the picture on paper, in feet: ten feet of model at 1 : 100 add 0.1.
  double heightOf(const Ref<View>& view) {
    return view->get_Outline()->get_Max().get_V() - view->get_Outline()->get_Min().get_V();
  }
};

TEST_P(Views, HideElementsAllOrNone) {
  // Counts the walls that a collector finds when bound to the plan. It collects anew with each
  // call, so it follows hiding and showing.
  const auto inPlan = [&] {
    return New<FilteredElementCollector>(document, plan->get_Id())->OfClass<Wall>()->ToElementIds().size();
  };
  const double before = heightOf(plan);
  Transaction t(document, "Hide");
  t.Start();
  // The wall in this set could be hidden, but the plan itself could not. That the wall stays
  // visible below shows that the set is refused as a whole.
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              plan->Hide(setOf({wall, plan}));
            }).get_Message(),
            "The set of elements to be hidden includes the view itself.\nParameter name: elemSet");
  EXPECT_FALSE(wall->IsHidden(plan));
  thrownBy<ArgumentException>([&] { plan->Hide(setOf({})); });
  // A wall type cannot be hidden in a view, and it takes the wall beside it down with it: the
  // count stays 2.
  thrownBy<ArgumentException>([&] { plan->Hide(setOf({wall, wallType})); });
  EXPECT_EQ(inPlan(), 2u);

  plan->Hide(setOf({other}));
  plan->Hide(setOf({other}));  // once more is no error
  EXPECT_TRUE(other->IsHidden(plan));
  EXPECT_FALSE(other->IsHidden(space));
  EXPECT_EQ(inPlan(), 1u);
  // Without the second wall the picture loses the distance between the two as measured up the
  // paper. That is 10 / 100 = 0.1 while the building stands straight, and 0.1 * cos(17°), about
  // 0.0956, when it is turned.
  EXPECT_NEAR(heightOf(plan), before - 0.1 * std::cos(turn), 1e-9);  // ten feet at 1 : 100
  // The first wall was not hidden at this point; showing it again is no error.
  plan->Unhide(setOf({other, wall}));
  EXPECT_EQ(inPlan(), 2u);
  EXPECT_NEAR(heightOf(plan), before, 1e-9);

  const Ref<Category> walls = wall->get_Category();
  plan->setVisibility(walls, false);
  EXPECT_FALSE(plan->getVisibility(walls));
  EXPECT_EQ(inPlan(), 0u);
  // With the category off nothing is left to draw, so the outline falls back to both corners at 0.
  EXPECT_EQ(plan->get_Outline()->get_Max().get_U(), 0);
  // What is hidden belongs to the model, so it goes back with the transaction.
  t.RollBack();
  EXPECT_EQ(inPlan(), 2u);
}

// What is drawn in a view lies on its picture, whatever height its points were given.
TEST_P(Views, HoldNotesOfAnyHeight) {
  std::set<long> sizes;
  for (const double above : {0.0, -30.0, 50.0}) {
    Transaction t(document, "Write");
    t.Start();
    create->NewTextNote(plan, corner + north * 90 + XYZ(0, 0, above), east, north, 0, TextAlignFlags::TEF_ALIGN_LEFT,
                        "Garden");
    document->Regenerate();
    // Rounded to millionths of a foot, so that heights which differ by rounding alone count as one
    // size.
    sizes.insert(std::lround(heightOf(plan) * 1e6));
    t.RollBack();
  }
  EXPECT_EQ(sizes.size(), 1u);
  // The notes have been rolled back, so this is the plan without one. A note 90 feet north of the
  // corner must have made the picture taller, or the equal sizes above would prove nothing.
  EXPECT_GT(*sizes.begin(), std::lround(heightOf(plan) * 1e6));
}

TEST_P(Views, DrawSomeElementsOtherwise) {
  const std::vector ids{wall->get_Id(), other->get_Id()};
  changed([&] { plan->set_ProjColorOverrideByElement(ids, New<Color>(255, 0, 0)); });
  EXPECT_EQ(plan->get_ProjColorOverrideByElement(ids)->get_Red(), 255);
  EXPECT_FALSE(plan->get_CutColorOverrideByElement(ids)->get_IsValid());
  EXPECT_FALSE(space->get_ProjColorOverrideByElement(ids)->get_IsValid());
  changed([&] { plan->set_ProjColorOverrideByElement({ids[0]}, New<Color>(0, 0, 255)); });
  // One wall is blue now and the other still red, so there is no common colour to give.
  EXPECT_FALSE(plan->get_ProjColorOverrideByElement(ids)->get_IsValid());

  Transaction t(document, "Weights");
  t.Start();
  // 17 and 0 lie just outside 1 to 16, and -2 is an answer for differing weights, not a setting.
  // The list of ids is empty, yet the exception names weight: the weight is checked first.
  for (const int weight : {17, 0, -2})
    EXPECT_EQ(
        thrownBy<ArgumentException>([&] { plan->set_CutLineWeightOverrideByElement({}, weight); }).get_ParamName(),
        "weight");
  // The order matters: -1 comes last and takes the setting away, so both walls start the next
  // checks without a weight.
  for (const int weight : {1, 16, -1}) {
    plan->set_CutLineWeightOverrideByElement(ids, weight);
    EXPECT_EQ(plan->get_CutLineWeightOverrideByElement(ids), weight);
  }
  // One id is good and one unknown. The -1 read below shows that the good one was not given its 5
  // either.
  thrownBy<ArgumentException>([&] { plan->set_CutLineWeightOverrideByElement({ids[0], ElementId(99999)}, 5); });
  thrownBy<ArgumentException>([&] { plan->set_CutLineWeightOverrideByElement({}, 5); });
  EXPECT_EQ(plan->get_CutLineWeightOverrideByElement(ids), -1);
  plan->set_CutLineWeightOverrideByElement({ids[0]}, 5);
  // One wall has 5 and the other none, which also counts as differing.
  EXPECT_EQ(plan->get_CutLineWeightOverrideByElement(ids), -2);
  const Ref<LinePatternElement> pattern = first<LinePatternElement>();
  plan->set_CutLinePatternOverrideByElement(ids, pattern);
  EXPECT_EQ(plan->get_CutLinePatternOverrideByElement(ids)->get_Id(), pattern->get_Id());
  plan->set_CutLinePatternOverrideByElement(ids, nullptr);
  EXPECT_FALSE(plan->get_CutLinePatternOverrideByElement(ids));
  t.Commit();
}

TEST_P(Views, HaveNamesOfTheirOwn) {
  const Ref<ViewPlan> made = newPlan("Roof");
  Transaction t(document, "Names");
  t.Start();
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
              create->NewViewPlan("Roof", level, ViewPlanType::FloorPlan);
            }).get_Message(),
            "The name is not unique!");
  // The same name is free for a ceiling plan, though a floor plan has it.
  EXPECT_EQ(create->NewViewPlan("Roof", level, ViewPlanType::CeilingPlan)->get_ViewType(), ViewType::CeilingPlan);
  // Without a name the plan is called after its level.
  EXPECT_EQ(create->NewViewPlan("", level, ViewPlanType::CeilingPlan)->get_ViewName(), level->get_Name());
  thrownBy<ArgumentException>([&] { create->NewViewPlan("Other", level, ViewPlanType(3)); });
  EXPECT_EQ(thrownBy<ArgumentException>([&] { made->set_ViewName(""); }).get_Message(),
            "ViewName cannot be null or empty.\nParameter name: viewName");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { made->set_ViewName(plan->get_ViewName()); }).get_Message(),
            "ViewName is a duplicate of other element.\nParameter name: viewName");
  made->set_ViewName("Attic");
  t.Commit();
  // The element's general name follows the view's name.
  EXPECT_EQ(made->get_Name(), "Attic");
}

TEST_P(Views, LookFromWhereTheyAreMade) {
  Transaction t(document, "Views");
  t.Start();
  EXPECT_TRUE(plan->get_ViewDirection().IsAlmostEqualTo({0, 0, 1}));
  EXPECT_TRUE(plan->get_RightDirection().IsAlmostEqualTo({1, 0, 0}));
  // The argument is the way one looks, and get_ViewDirection gives the opposite way at length 1:
  // looking along (0, 1, -1) gives (0, -1, 1) divided by the root of 2.
  const Ref<View3D> down = create->NewView3D({0, 1, -1});
  EXPECT_TRUE(down->get_ViewDirection().IsAlmostEqualTo(XYZ(0, -1, 1).Normalize()));
  // The product is how far the eye lies from the origin along the view's direction. It is 100
  // wherever the building stands.
  EXPECT_NEAR(down->get_EyePosition().DotProduct(down->get_ViewDirection()), 100, 1e-9);
  EXPECT_FALSE(down->get_IsPerspective());
  // A vector of no length gives no direction to look in.
  thrownBy<ArgumentException>([&] { create->NewView3D({0, 0, 0}); });

  // This box has no transform of its own, so the same corners come back as the crop box of the
  // section. Unlike the plan in KeepScaleAndCropRegion, a section is cropped from the start.
  const auto across = box({-5, -1, 0}, {25, 12, 30});
  const Ref<ViewSection> section = create->NewViewSection(across);
  EXPECT_EQ(section->get_ViewType(), ViewType::Section);
  EXPECT_TRUE(section->get_CropBoxActive());
  EXPECT_TRUE(section->get_CropBox()->get_Max().IsAlmostEqualTo({25, 12, 30}));
  thrownBy<InvalidOperationException>([&] { create->NewViewSection(box({1, 0, 0}, {0, 1, 1})); });
  thrownBy<ArgumentNullException>([&] { create->NewViewSection(nullptr); });
  // Drafting views get a running number, so two made in a row do not clash.
  EXPECT_EQ(create->NewViewDrafting()->get_ViewName(), "Drafting 1");
  EXPECT_EQ(create->NewViewDrafting()->get_ViewName(), "Drafting 2");
  t.Commit();
}

TEST_P(Views, KeepScaleAndCropRegion) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  Transaction t(document, "Crop");
  t.Start();
  EXPECT_FALSE(plan->get_CropBoxActive());
  // Sets the box while cropping is off, and it has to stay off: set_CropBox and set_CropBoxActive
  // are independent.
  plan->set_CropBox(box({2, -3, -1}, {7, 4, 9}));
  EXPECT_FALSE(plan->get_CropBoxActive());
  EXPECT_TRUE(plan->get_BoundingBox(plan)->get_Min().IsAlmostEqualTo({2, -3, -1}));
  EXPECT_FALSE(plan->get_BoundingBox(space));
  plan->set_CropBoxActive(true);
  plan->set_Scale(50);
  // The crop box runs from -3 to 4 in y, which is 7 feet, and at 1 : 50 that makes 0.14 feet of
  // paper. The walls no longer decide the height.
  EXPECT_NEAR(heightOf(plan), 7.0 / 50, 1e-12);
  EXPECT_EQ(plan->get_Parameter(BuiltInParameter::VIEW_SCALE)->AsInteger(), 50);
  for (const int scale : {0, -1, 1'000'000})
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { plan->set_Scale(scale); }).get_Message(),
              "Unable to set scale.");
  thrownBy<ArgumentException>([&] { plan->set_CropBox(box({2, 0, 0}, {1, 1, 1})); });
  // Values that are no numbers, or far too large, have to be refused as well. The scale and the
  // box read afterwards are still those set before the refusals.
  thrownBy<ApplicationException>([&] { plan->set_CropBox(box({nan, 0, 0}, {1, 1, 1})); });
  thrownBy<ApplicationException>([&] { plan->set_CropBox(box({0, 0, 0}, {1e200, 1, 1})); });
  EXPECT_EQ(plan->get_Scale(), 50);
  EXPECT_TRUE(plan->get_CropBox()->get_Max().IsAlmostEqualTo({7, 4, 9}));

  space->set_SectionBox(box({0, 0, 0}, {5, 5, 5}));
  EXPECT_EQ(space->get_Parameter(BuiltInParameter::VIEWER_MODEL_CLIP_BOX_ACTIVE)->AsInteger(), 1);
  // Null clears the flag that the parameter shows, while the box keeps its corners for the next
  // time.
  space->set_SectionBox(nullptr);
  EXPECT_EQ(space->get_Parameter(BuiltInParameter::VIEWER_MODEL_CLIP_BOX_ACTIVE)->AsInteger(), 0);
  EXPECT_TRUE(space->get_SectionBox()->get_Max().IsAlmostEqualTo({5, 5, 5}));
  t.Commit();
}

TEST_P(Views, TakeTheSettingsOfTemplates) {
  const Ref<ViewPlan> model = newPlan("Model");
  const Ref<Category> walls = wall->get_Category();
  Ref<View> lender;
  // The two plans hide different walls on purpose: model hides the first and plan the second.
  // After the template is applied, it can be told which of these settings travelled.
  changed([&] {
    model->set_Scale(20);
    model->setVisibility(walls, false);
    model->Hide(setOf({wall}));
    // The template is made on the engine's side from the plan called Model, then fetched as an
    // element by its id.
    lender = as<View>(
        document->get_Element(document->native().at<eng::DBView>(model->get_Id()).createTemplate("Lender")));
    plan->Hide(setOf({other}));
    plan->ApplyTemplate(lender);
  });
  // Scale and hidden categories came with the template. The second wall is still hidden by the
  // plan itself, and the first, hidden one by one in Model, is not hidden here.
  EXPECT_EQ(plan->get_Scale(), 20);
  EXPECT_FALSE(plan->getVisibility(walls));
  EXPECT_TRUE(other->IsHidden(plan));
  EXPECT_FALSE(wall->IsHidden(plan));
  EXPECT_EQ(lender->get_ViewName(), "Lender");
  EXPECT_TRUE(lender->get_IsTemplate() && !lender->get_CropBox() && lender->get_Origin().IsNull());
  // Reading a crop flag of a template throws another exception than writing one does below.
  thrownBy<InapplicableDataException>([&] { lender->get_CropBoxActive(); });
  Transaction t(document, "Template");
  t.Start();
  thrownBy<InvalidOperationException>([&] { lender->set_CropBoxVisible(true); });
  thrownBy<InvalidOperationException>([&] { lender->set_CropBox(box({}, {1, 1, 1})); });
  t.RollBack();
}

struct Sheets : Views {
  // Looks for the title block by its name, A3, and is null if the model has none.
  // HaveNumbersOfTheirOwn relies on the width of that paper.
  Ref<FamilySymbol> titleBlock = [&] {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (e->get_Name() == "A3") return as<FamilySymbol>(e);
    return Ref<FamilySymbol>();
  }();
  Ref<ViewSheet> newSheet() {
    return changed([&] { return create->NewViewSheet(titleBlock); });
  }
  static String detailNumberOf(const Ref<View>& view) {
    return view->get_Parameter(BuiltInParameter::VIEWPORT_DETAIL_NUMBER)->AsString();
  }
};

TEST_P(Sheets, GiveTheirViewsTheLowestFreeNumber) {
  const Ref<ViewSheet> sheet = newSheet(), next = newSheet();
  const Ref<ViewPlan> second = newPlan("Second"), third = newPlan("Third");
  // Nothing is drawn in this view, so it has no picture to place.
  const Ref<ViewDrafting> empty = changed([&] { return create->NewViewDrafting(); });
  Transaction t(document, "Place");
  t.Start();
  sheet->AddView(plan, {0.5, 0.5});
  sheet->AddView(second, {1, 0.5});
  EXPECT_EQ(detailNumberOf(plan), "1");
  EXPECT_EQ(detailNumberOf(second), "2");
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              next->AddView(plan, {0, 0});
            }).get_Message(),
            "Added view is already on another sheet and cannot be displayed on two sheets.\nParameter name: newView");
  // A sheet cannot stand on another sheet.
  thrownBy<ArgumentException>([&] { next->AddView(sheet, {0, 0}); });
  thrownBy<ArgumentNullException>([&] { next->AddView(nullptr, {0, 0}); });
  // Adding the empty view throws nothing, but the sheet has no views afterwards.
  next->AddView(empty, {0, 0});
  EXPECT_TRUE(next->get_Views()->get_IsEmpty());

  // Deleting the plan frees its number 1. The third view takes that one and not 3, as the lowest
  // free number counts and not the last one given.
  document->Delete(plan);
  sheet->AddView(third, {0.5, 0.5});
  EXPECT_EQ(detailNumberOf(third), "1");
  EXPECT_EQ(sheet->get_Views()->get_Size(), 2);
  // The views outlive their sheet: the second can still be found, and having lost its viewport it
  // may go on another sheet.
  document->Delete(sheet);
  EXPECT_TRUE(document->get_Element(second->get_Id()));
  next->AddView(second, {0.5, 0.5});  // it is free again
  t.Commit();
}

// On the printed page a view goes with its title. What else stands there stays, and so does the view when the section
// that it shows is moved in the model.
TEST_P(Sheets, LetTheirViewsBeMoved) {
  using Utils = ElementTransformUtils;
  const Ref<ViewSheet> sheet = newSheet();
  const Ref<ViewPlan> second = newPlan("Second");
  const Ref<ViewSection> section = changed([&] {
    // The box is given in the building's axes, so the section cuts the walls alike at all three
    // places.
    return create->NewViewSection(boxThere({-10, -5, -50}, {40, 60, 20}));
  });
  changed([&] {
    sheet->AddView(second, {1, 0.5});
    sheet->AddView(plan, {0.3, 0.5});
    sheet->AddView(section, {0.3, 0.2});
  });
  const auto viewportOf = [&](const Ref<View>& view) {
    return document->get_Element(eng::findViewport(document->native().at<eng::DBView>(view->get_Id()))->id());
  };
  // Takes the page anew from the model each time; a page kept from earlier would not show what has
  // moved.
  const auto page = [&] { return takePage(document->native().at<eng::DBView>(sheet->get_Id())); };
  const auto pointsOf = [](const eng::Page& page) {
    const eng::Drawing paper = draw(page);
    std::vector<eng::geo::Vec2> all = paper.points;
    for (const eng::Text& t : paper.texts) all.push_back(t.at);
    return all;
  };
  // The state that later counts are measured against. It is not renewed, so a move that is not
  // undone still counts in the checks after it.
  const auto before = pointsOf(page());
  const XYZ way(0.1, 0.05, 0);
  // How many have gone that way; the others must not have moved.
  const auto countMoved = [&] {
    const auto now = pointsOf(page());
    EXPECT_EQ(now.size(), before.size());
    std::size_t moved = 0;
    // EXPECT_EQ does not end the test, so the shorter length keeps the loop inside both lists when
    // they differ.
    for (std::size_t i = 0; i < std::min(now.size(), before.size()); ++i) {
      const eng::geo::Vec2 by = now[i] - before[i];
      // Looking at u is enough to tell what moved, as the way leads 0.1 along it. A point that
      // moved must have gone the whole way, and one that did not must lie still in v too.
      const bool isMoved = std::abs(by.u) > 1e-9;
      EXPECT_NEAR(by.u, isMoved ? way.get_X() : 0, 1e-9);
      EXPECT_NEAR(by.v, isMoved ? way.get_Y() : 0, 1e-9);
      moved += isMoved;
    }
    return moved;
  };
  // A page with the plan alone, without frame or other views. Its points, title included, are
  // those that must move with the viewport.
  eng::Page alone = page();
  alone.frame = {};
  std::erase_if(alone.views, [&](const eng::Page::Placed& view) { return view.viewId != plan->get_Id(); });
  const std::size_t ofPlan = pointsOf(alone).size();
  // With no points at all, the comparisons of counts below would hold without proving anything.
  ASSERT_GT(ofPlan, 0u);

  const Ref<Element> viewport = viewportOf(plan);
  changed([&] { Utils::MoveElement(document, viewport->get_Id(), way); });
  EXPECT_EQ(countMoved(), ofPlan);
  ASSERT_TRUE(document->native().undo());
  // Undo brings each point back, so the next move starts from the same page as the first.
  EXPECT_EQ(countMoved(), 0u);
  // The 9 feet of height are dropped: the points move along the paper exactly as before.
  changed([&] { EXPECT_TRUE(viewport->get_Location()->Move(way + XYZ(0, 0, 9))); });
  EXPECT_EQ(countMoved(), ofPlan);
  const eng::Viewport& ofSection = document->native().at<eng::Viewport>(viewportOf(section)->get_Id());
  // A copy, while ofSection stays a reference into the model. Moving the section line by 3 feet
  // must leave the two equal.
  const XYZ there = ofSection.offset;
  changed([&] { Utils::MoveElement(document, section->get_Id(), {0, 3, 0}); });
  EXPECT_TRUE(ofSection.offset.IsAlmostEqualTo(there));

  const ElementId id = viewport->get_Id();
  // Expects the given message and compares the picture of the whole model before and after. The
  // exception is caught inside changed, so that a trace left by the refused call would be kept and
  // noticed.
  const auto refuses = [&](const char* why, auto change) {
    const std::string there = pictureOf(document->native());
    changed([&] { EXPECT_EQ(thrownBy<InvalidOperationException>(change).get_Message(), why); });
    EXPECT_TRUE(pictureOf(document->native()) == there) << why;
  };
  refuses("A view can only be on one sheet: its viewport cannot be copied.",
          [&] { Utils::CopyElement(document, id, way); });
  // An array would make copies of the viewport, which the check above has just ruled out.
  EXPECT_FALSE(LinearArray::IsElementArrayable(document, id));
  const char* const upright = "A view stands upright on its sheet: it can only be moved.";
  // The axis is upright and the turn would stay within the paper, but even that is refused.
  refuses(upright, [&] { Utils::RotateElement(document, id, Line::get_Bound({}, {0, 0, 1}), 1); });
  refuses(upright, [&] { Utils::MirrorElement(document, id, New<Plane>(XYZ(1, 0, 0), XYZ())); });
  EXPECT_FALSE(Utils::CanMirrorElement(document, id));
  changed([&] {
    EXPECT_ANY_THROW(Utils::MoveElement(document, id, {1e200, 0, 0}));
    // Pinned last, since from here on the viewport can no longer be moved.
    viewport->set_Pinned(true);
  });
  refuses("The element is pinned and cannot be moved.", [&] { Utils::MoveElement(document, id, way); });
}

TEST_P(Sheets, TellTheScaleOfTheirViews) {
  const Ref<ViewSheet> sheet = newSheet();
  const Ref<ViewPlan> second = newPlan("Second");
  const auto tells = [&](BuiltInParameter what) { return sheet->get_Parameter(what)->AsString(); };
  changed([&] {
    // A sheet without views has no scale to tell.
    EXPECT_EQ(tells(BuiltInParameter::SHEET_SCALE), "");
    plan->set_Scale(50);
    second->set_Scale(50);
    sheet->AddView(plan, {0.5, 0.5});
    sheet->AddView(second, {1, 0.5});
    EXPECT_EQ(tells(BuiltInParameter::SHEET_SCALE), "1 : 50");
    // Changes a view that is already placed. The sheet's text is read after the change and must
    // follow it: 1 : 50 and 1 : 20 have no scale in common.
    second->set_Scale(20);
    EXPECT_TRUE(sheet->get_Parameter(BuiltInParameter::SHEET_DRAWN_BY)->Set(String("AB")));
  });
  EXPECT_EQ(tells(BuiltInParameter::SHEET_SCALE), "As indicated");
  EXPECT_EQ(tells(BuiltInParameter::SHEET_DRAWN_BY), "AB");
}
TEST_P(Sheets, HaveNumbersOfTheirOwn) {
  const Ref<ViewSheet> sheet = newSheet(), next = newSheet();
  EXPECT_EQ(sheet->get_SheetNumber(), "A101");
  EXPECT_EQ(next->get_SheetNumber(), "A102");
  Transaction t(document, "Numbers");
  t.Start();
  // The property throws for a number in use, while the parameter of the same number, tried below,
  // answers false.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { next->set_SheetNumber("A101"); }).get_Message(),
            "Sheet number is already in use\nParameter name: sheetNumber");
  const auto set = [](const Ref<Element>& of, BuiltInParameter parameter, const char* text) {
    return of->get_Parameter(parameter)->Set(text);
  };
  EXPECT_FALSE(set(next, BuiltInParameter::SHEET_NUMBER, "A101"));
  EXPECT_TRUE(set(next, BuiltInParameter::SHEET_NAME, "Details"));
  // The sheet's name parameter and its view name are the same thing.
  EXPECT_EQ(next->get_ViewName(), "Details");
  // A sheet may be given the number it already has.
  next->set_SheetNumber("A102");
  const Ref<ViewSheet> later = ViewSheet::CreatePlaceholder(document);
  EXPECT_TRUE(later->get_IsPlaceholder());
  EXPECT_THROW(later->AddView(create->NewView3D({1, 1, -1}), UV(0, 0)), InternalException) << "it is no paper yet";
  // A door type is no title block. The failed attempt must leave a placeholder that can still be
  // converted, which the next lines do.
  thrownBy<ApplicationException>([&] { later->ConvertToRealSheet(doorType->get_Id()); });
  EXPECT_TRUE(later->get_IsPlaceholder());
  later->ConvertToRealSheet(titleBlock->get_Id());
  EXPECT_FALSE(later->get_IsPlaceholder());
  // The paper is 420 mm wide and a foot has 304.8 mm, so the outline ends at about 1.378 feet.
  EXPECT_NEAR(later->get_Outline()->get_Max().get_U(), 420 / 304.8, 1e-9);
  // A real sheet has a viewer but no scale.
  thrownBy<InapplicableDataException>([&] { later->get_Scale(); });
  const Ref<ViewSheet> bare = ViewSheet::CreatePlaceholder(document);
  // Null stands for no title block, and the placeholder still becomes a sheet.
  bare->ConvertToRealSheet(nullptr);
  EXPECT_FALSE(bare->get_IsPlaceholder());
  t.Commit();
}

// Who draws a sheet while he works at an alternative gives the others paper, too.
TEST_F(TestModel, SheetsAreOfNoTimeAndNoAlternative) {
  // The design option is made active before the sheet is drawn, so new elements could fall into
  // it.
  changed([&] {
    eng::ADocument& model = document->native();
    eng::DesignOption::activate(
        model, eng::DesignOption::create(model, model.add<eng::DesignOptionSet>()->id(), "With a terrace"));
  });
  const auto titleBlocks = New<FilteredElementCollector>(document)->OfCategory(BuiltInCategory::OST_TitleBlocks);
  const auto type = as<FamilySymbol>(titleBlocks->OfClass<FamilySymbol>()->FirstElement());
  changed([&] { document->get_Create()->NewViewSheet(type); });
  // Takes the first family instance of the model. The category check after it makes sure that this
  // is the title block, or the two last checks would speak of something else.
  const auto paper = New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()->FirstElement();
  EXPECT_EQ(paper->get_Category()->get_Id(), ElementId(BuiltInCategory::OST_TitleBlocks));
  EXPECT_FALSE(paper->get_DesignOption());
  EXPECT_FALSE(paper->get_PhaseCreated());
}

// Runs the tests of Views at the three places that the fixture knows; the next line does the same
// for Sheets.
INSTANTIATE_TEST_SUITE_P(Anywhere, Views, testing::Values(0, 1, 2));
INSTANTIATE_TEST_SUITE_P(Anywhere, Sheets, testing::Values(0, 1, 2));

}  // namespace
