/*
 * Checks solid text through the public interface, in a new family document with a transaction
 * already open. Most cases place letters on a sketch plane, change something and read the bounding
 * box, because the box shows where the solid really ends up. The others check that refused values
 * raise the right exception and leave the text as it was, and that subcategory and visibility work
 * inside a family.
 */
#include "interface/DB/texts/ModelText.h"
#include "engine/categories/Category.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/templates/family.h"
#include "engine/texts/Text3dElem.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The transaction is started before each test, so the test bodies can edit the family directly.
struct ModelTexts : TestModel {
  const Ref<Document> family = newFamilyOf(BuiltInCategory::OST_GenericModel);
  const Ref<Creation::FamilyItemFactory> create = family->get_FamilyCreate();
  Transaction t{family, "texts"};
  void SetUp() override { t.Start(); }

  Ref<SketchPlane> planeAt(const XYZ& normal, const XYZ& origin) {
    return create->NewSketchPlane(New<Plane>(normal, origin));
  }
  // The text stands at x = 2, away from the origin, so that a change of alignment shows on either
  // side of that point. No type is given, yet the text has one afterwards.
  Ref<ModelText> newText(const String& text, const Ref<SketchPlane>& plane, double depth = 0.25) {
    return create->NewModelText(text, nullptr, plane, {2, 0, 0}, HorizontalAlign::Left, depth);
  }
  static XYZ least(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Min(); }
  static XYZ most(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Max(); }
};

TEST_F(ModelTexts, StandOnAWallAsLettersDo) {
  const auto front = planeAt({0, -1, 0}, {0, -3, 0});  // seen from the south
  const Ref<ModelText> text = newText("Haus", front);
  // The plane's normal is -y, so a depth of 0.25 reaches from y = -3 to y = -3.25.
  EXPECT_NEAR(least(text).get_Y(), -3.25, 1e-9) << "they stand out of it";
  EXPECT_NEAR(most(text).get_Y(), -3, 1e-9);
  EXPECT_NEAR(most(text).get_Z(), 0.5, 0.05) << "a capital is as high as the type says";
  EXPECT_GT(least(text).get_X(), 2);
  text->set_HorizontalAlignment(HorizontalAlign::Right);
  EXPECT_LT(most(text).get_X(), 2);
  text->set_Depth(-1);
  // A negative depth goes against the normal: from -3 by 1 towards +y, which gives -2.
  EXPECT_NEAR(most(text).get_Y(), -2, 1e-9);
  as<LocationPoint>(text->get_Location())->set_Point({7, -3, 1});
  EXPECT_TRUE(as<LocationPoint>(text->get_Location())->get_Point().IsAlmostEqualTo({7, -3, 1}));
  EXPECT_NEAR(least(text).get_Z(), 1, 0.05);
  text->get_ModelTextType()->get_Parameter(BuiltInParameter::MODEL_TEXT_SIZE)->Set(2.0);
  family->Regenerate();
  // The text now stands at z = 1, and capitals of size 2 reach up to 3.
  EXPECT_NEAR(most(text).get_Z(), 3, 0.1);
}

TEST_F(ModelTexts, FollowTheirPlane) {
  const auto plane = planeAt({0, 0, 1}, {});
  const Ref<ModelText> stays = newText("up", plane), leaves = newText("off", plane);
  // Moving the text 5 off its plane ends the tie to it, so the lift below must not add 3 to its
  // height.
  leaves->get_Location()->Move({0, 0, 5});
  const auto lift = [&](double height) {
    // The origin is changed in the engine itself; the text follows once the document is
    // regenerated.
    family->native().edit(family->native().at<eng::SketchPlane>(plane->get_Id()))->origin = XYZ(0, 0, height);
    family->Regenerate();
  };
  lift(3);
  EXPECT_NEAR(least(stays).get_Z(), 3, 1e-9);
  EXPECT_NEAR(least(leaves).get_Z(), 5, 1e-9) << "it was taken off";
  family->Delete(Ref<Element>(plane));
  // Deleting the plane must not take the text along or let it drop back to 0.
  EXPECT_NEAR(least(stays).get_Z(), 3, 1e-9);
}

TEST_F(ModelTexts, RefuseWhatIsNoText) {
  const auto plane = planeAt({0, 0, 1}, {});
  // The alignment is a plain int so that a value outside the enumeration can be passed: 64 is
  // accepted, 65 is not.
  const auto make = [&](const String& text, const Ref<SketchPlane>& on, const XYZ& at, int align, double depth) {
    return thrownBy<ArgumentException>(
               [&] { create->NewModelText(text, nullptr, on, at, HorizontalAlign(align), depth); })
        .get_Message();
  };
  EXPECT_TRUE(make(nullptr, plane, {}, 64, 1).ends_with("text"));
  EXPECT_EQ(make("", plane, {}, 64, 1), "Text can't be empty.\nParameter name: text");
  EXPECT_TRUE(make("a", nullptr, {}, 64, 1).ends_with("sketchPlane"));
  EXPECT_TRUE(make("a", plane, nullptr, 64, 1).ends_with("position"));
  EXPECT_EQ(make("a", plane, {}, 65, 1), "Invalid horizontal alignment type.\nParameter name: horizontalAlign");
  EXPECT_EQ(make("a", plane, {}, 64, -100001), "depth can't be bigger than 100000\nParameter name: depth");
  EXPECT_TRUE(make("a", plane, {}, 64, std::nan("")).ends_with("depth"));
  // A depth of 0 is a valid argument but gives no solid, so the creation fails rather than the
  // argument check.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { newText("a", plane, 0); }).get_Message(),
            "Model text creation failed.");
  // Exactly the limit, which is still allowed; only larger sizes are refused.
  const Ref<ModelText> text = newText("a", plane, 100000);
  EXPECT_THROW(text->set_Text(""), ArgumentException);
  EXPECT_THROW(text->set_Text(nullptr), ArgumentNullException);
  EXPECT_THROW(text->set_Depth(HUGE_VAL), ArgumentException);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { text->set_Depth(0); }).get_Message(), "Regen failed.");
  // None of the refused depths has replaced the old one.
  EXPECT_EQ(text->get_Depth(), 100000);
}

TEST_F(ModelTexts, ArePartsOfTheirFamily) {
  const Ref<ModelText> text = newText("a", planeAt({0, 0, 1}, {}));
  EXPECT_FALSE(text->get_Subcategory());
  const ElementId letters = createSubcategory(family->native(), BuiltInCategory::OST_GenericModel, "Letters");
  text->set_Subcategory(Category::of(family->native(), letters));
  EXPECT_EQ(text->get_Subcategory()->get_Name(), String("Letters"));
  // Doors is no subcategory of a generic model family, so it can't be assigned.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
              text->set_Subcategory(Category::of(family->native(), BuiltInCategory::OST_Doors));
            }).get_Message(),
            "The input subcategory is illegal.");
  const auto visibility = text->GetVisibility();
  visibility->set_IsShownInCoarse(false);
  // Editing the object that GetVisibility returned is followed by handing it back; the check reads
  // it afresh from the text.
  text->SetVisibility(visibility);
  EXPECT_FALSE(text->GetVisibility()->get_IsShownInCoarse());
  EXPECT_THROW(text->SetVisibility(New<FamilyElementVisibility>(FamilyElementVisibilityType::ViewSpecific)),
               ApplicationException);
}
