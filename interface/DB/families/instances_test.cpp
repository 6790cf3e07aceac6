// Instances that have values of their own, and profiles that families give.
#include "interface/Creation/Application.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/familyModel.h"
#include "runtime/enumerations/Forms.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Gives the tests a family in which an instance parameter drives a second one by formula and that
// one drives the shape, so a changed value can be read off the volume.
struct Instances : FamilyModel {
  // A box of 2 by 3. H = W * 2 is its height; each instance has both for itself, and its type a colour.
  Ref<Document> newPost(const char* name = "Post") {
    const Ref<Document> post = newFamily(name);
    const Ref<FamilyManager> manager = post->get_FamilyManager();
    in(post, [&] {
      manager->NewType("A");
      const auto w = manager->AddParameter("W", PG_GEOMETRY, ParameterType::Length, true);
      const auto h = manager->AddParameter("H", PG_GEOMETRY, ParameterType::Length, true);
      manager->AddParameter("Colour", PG_DATA, ParameterType::Text, false);
      // Set writes to the current type, which is the one NewType made last: W is 3 in A and 5 in
      // B. The formula is set once and holds for both.
      manager->Set(w, 3.0);
      manager->SetFormula(h, "W * 2");
      manager->NewType("B");
      manager->Set(w, 5.0);
      // The box is drawn with no height; its end follows H from here on. In type A that gives 2 *
      // 3 * 6 = 36, in type B 2 * 3 * 10 = 60.
      const auto end = box(post, true, {0, 0, 0}, {2, 3, 0})->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      manager->AssociateElementParameterToFamilyParameter(end, h);
    });
    return post;
  }
};

// Follows three instances through a change of value, type and family, an undo, a reload of the
// family, and saving and opening. The steps build on each other: the value W = 1 given early is
// what the later volumes depend on.
TEST_F(Instances, HaveValuesOfTheirOwn) {
  Ref<Family> family;
  Ref<FamilyInstance> a, b, c;
  changed([&] {
    family = newPost()->LoadFamily(document);
    a = place(type(family, "A"));
    b = place(type(family, "A"), {10, 0, 0});
    c = place(type(family, "A"), {20, 0, 0});
  });
  EXPECT_FALSE(type(family, "A")->get_Parameter("W")) << "it is the instances' own";
  EXPECT_TRUE(type(family, "A")->get_Parameter("Colour"));
  EXPECT_FALSE(a->get_Parameter("Colour"));
  EXPECT_EQ(a->get_Parameter("W")->AsDouble(), 3);
  EXPECT_TRUE(a->get_Parameter("H")->get_IsReadOnly()) << "a formula gives it";
  changed([&] {
    EXPECT_TRUE(a->get_Parameter("W")->Set(1.0));
    EXPECT_TRUE(c->get_Parameter("W")->Set(1.0));
    // A value that is not a number is refused by the return value, not by an exception, and c
    // keeps the 1 set just before. The comparison of shapes below needs that.
    EXPECT_FALSE(c->get_Parameter("W")->Set(NAN));
  });
  EXPECT_EQ(a->get_Parameter("H")->AsDouble(), 2);
  // W = 1 makes H = 2, so the volume is 2 * 3 * 2 = 12, while b still has W = 3 from its type and
  // stays at 36.
  EXPECT_NEAR(volume(a), 12, 1e-9);
  EXPECT_NEAR(volume(b), 36, 1e-9);
  EXPECT_EQ(native(a).getRep(), native(c).getRep()) << "equal instances share one shape";

  // What another type has too, stays; what another family does not know, goes.
  changed([&] { a->set_Symbol(type(family, "B")); });
  // Type B would give 60 with its W of 5; 12 shows that the instance kept its own W of 1.
  EXPECT_NEAR(volume(a), 12, 1e-9);
  const auto copy = changed([&] {
    const auto ids = ElementTransformUtils::CopyElement(document, a->get_Id(), {0, 50, 0});
    return as<FamilyInstance>(document->get_Element(ids.at(0)));
  });
  EXPECT_NEAR(volume(copy), 12, 1e-9);
  changed([&] { copy->set_Symbol(type(newTable()->LoadFamily(document), "A")); });
  EXPECT_FALSE(copy->get_Parameter("H"));
  // This 36 is the volume of the table, not of a post with W = 3: the copy now belongs to a family
  // that has no H.
  EXPECT_NEAR(volume(copy), 36, 1e-9);
  // Takes back the change of family, and with it the copy's own W = 1 has to return, hence 12
  // again.
  ASSERT_TRUE(document->native().undo());
  EXPECT_NEAR(volume(copy), 12, 1e-9);

  // A family that is loaded again may say anew whose a parameter is.
  const Ref<Document> edited = document->EditFamily(family);
  // Edits the family's own document; the project sees none of it until the family is loaded again
  // below. Passing nullptr removes the formula of H, which lets an instance set H directly.
  in(edited, [&] {
    const Ref<FamilyManager> manager = edited->get_FamilyManager();
    manager->MakeInstance(manager->get_Parameter("Colour"));
    manager->SetFormula(manager->get_Parameter("H"), nullptr);
  });
  const auto answers = New<Answers>();
  changed([&] { edited->LoadFamily(document, answers); });
  EXPECT_FALSE(type(family, "A")->get_Parameter("Colour"));
  changed([&] {
    EXPECT_TRUE(a->get_Parameter("Colour")->Set("red"));
    EXPECT_TRUE(a->get_Parameter("H")->Set(4.0));
  });

  const std::string path = folder + "Posts.tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  // The ids are kept because the references a and b belong to the document that is about to be
  // closed.
  const ElementId id = a->get_Id(), other = b->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  const auto there = as<FamilyInstance>(document->get_Element(id));
  EXPECT_EQ(there->get_Parameter("Colour")->AsString(), String("red"));
  // H was set to 4 after its formula had gone, so the volume is 2 * 3 * 4 = 24 whatever W is. The
  // other instance was given no H and keeps the height of 6, that is 36.
  EXPECT_NEAR(volume(there), 24, 1e-9);
  EXPECT_NEAR(volume(as<FamilyInstance>(document->get_Element(other))), 36, 1e-9);
}

TEST_F(Instances, CarrySharedParametersOfTheirFamily) {
  const auto shared = as<ExternalDefinition>(newSharedParameter("Maker"));
  const Ref<Document> post = newPost();
  in(post, [&] {
    const Ref<FamilyManager> manager = post->get_FamilyManager();
    // B is still the current type after newPost, so "us" is stored there; this is why the instance
    // below is placed with type B.
    manager->Set(manager->AddParameter(shared, PG_DATA, true), "us");
  });
  const auto placed = changed([&] { return place(type(post->LoadFamily(document), "B")); });
  ASSERT_TRUE(placed->get_Parameter(shared->get_GUID()));
  EXPECT_EQ(placed->get_Parameter("Maker")->AsString(), String("us"));
  // The shared parameter came with the family and is not bound to other elements, so a wall does
  // not have it.
  EXPECT_FALSE(changed([&] { return newWall(); })->get_Parameter("Maker"));
}

// --- profiles

struct Profiles : FamilyModel {
  // An L of 3 by 4 whose legs are 1 wide, with a round hole where "pierced".
  Ref<Document> newAngle(bool isPierced = false) {
    const Ref<Document> angle = newFamily("Angle", BuiltInCategory::OST_ProfileFamilies);
    in(angle, [&] {
      const auto create = angle->get_FamilyCreate();
      const auto view = wrap<View>(angle->native().only<eng::DBViewAnonDrafting>());
      const XYZ corners[]{{0, 0, 0}, {3, 0, 0}, {3, 1, 0}, {1, 1, 0}, {1, 4, 0}, {0, 4, 0}};
      // The sides are drawn out of order on purpose of the loop: {3, 1, 5, 0, 2, 4} means that
      // they must be joined by their ends and not by sequence. The remainder by 6 closes the last
      // side onto corner 0. The area enclosed is 3 * 1 + 1 * 3 = 6.
      for (int i : {3, 1, 5, 0, 2, 4}) create->NewDetailCurve(view, Line::get_Bound(corners[i], corners[(i + 1) % 6]));
      // A full circle of radius 0.25 around (0.5, 0.5), inside the corner of the L; it takes pi /
      // 16 from the area.
      if (isPierced)
        create->NewDetailCurve(view, application->get_Create()->NewArc(New<Plane>(XYZ(0, 0, 1), XYZ(0.5, 0.5, 0)), 0.25,
                                                                       0, 2 * std::acos(-1)));
    });
    return angle;
  }
};

TEST_F(Profiles, OfFamiliesRunAlongPaths) {
  const Ref<Document> rail = newFamily("Rail");
  Ref<Sweep> sweep;
  // Captures by reference and reads the sweep anew at each call, so it can be written before the
  // sweep exists and sees the shape after a reload. It hides the fixture's own volume, which is
  // why the last check spells out FamilyModel::volume.
  const auto volume = [&] { return eng::geo::volumeOf(*sweep->native().getGeometry()); };
  in(rail, [&] {
    const auto create = rail->get_FamilyCreate();
    const Ref<FamilySymbol> angle = type(newAngle()->LoadFamily(rail), "Angle");
    const auto profile = application->get_Create()->NewFamilySymbolProfile(angle);
    profile->set_XOffset(5);
    const auto path = New<CurveArray>();
    path->Append(Line::get_Bound({0, 0, 0}, {0, 10, 0}));
    const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    sweep = create->NewSweep(true, path, ground, profile, 0, ProfilePlaneLocation::Start);
    EXPECT_FALSE(sweep->get_ProfileSketch());
    EXPECT_EQ(sweep->get_ProfileSymbol()->get_Profile()->get_Id(), angle->get_Id());
    // Area 6 along a path of 10.
    EXPECT_NEAR(volume(), 60, 1e-6);
    const auto box = sweep->get_BoundingBox(nullptr);
    // The offset of 5 moves the width of 3 to x from 5 to 8, the path gives y from 0 to 10, and
    // the profile's height of 4 becomes z.
    EXPECT_TRUE(box->get_Min().IsAlmostEqualTo({5, 0, 0}) && box->get_Max().IsAlmostEqualTo({8, 10, 4}))
        << "to the right of who walks along it, and up";

    profile->set_IsFlipped(true);
    profile->set_Angle(std::acos(-1) / 2);
    const auto turned = create->NewSweep(true, path, ground, profile, 0, ProfilePlaneLocation::End);
    const auto other = turned->get_BoundingBox(nullptr);
    // The profile is mirrored, then turned, then shifted. Mirroring gives x from -3 to 0 and y
    // from 0 to 4; the quarter turn gives -4 to 0 and -3 to 0; the offset of 5 leads to x from 1
    // to 5, with z from -3 to 0.
    EXPECT_TRUE(other->get_Min().IsAlmostEqualTo({1, 0, -3}) && other->get_Max().IsAlmostEqualTo({5, 10, 0}));

    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                profile->set_Profile(type(newTable()->LoadFamily(rail), "A"));
              }).get_Message(),
              "The category is not BuiltInCategory::OST_ProfileFamilies\nParameter name: familySymbol");
  });
  // Loads a family of the same name again, now with the hole. The existing sweeps are not touched
  // by hand, so the new volume proves that they follow their profile's family.
  in(rail, [&] { newAngle(true)->LoadFamily(rail, New<Answers>()); });
  EXPECT_NEAR(volume(), 60 - std::acos(-1) / 16 * 10, 1e-6) << "the family has a hole now";
  const auto placed = changed([&] { return place(type(rail->LoadFamily(document), "Rail")); });
  // Both sweeps count: 2 * 60, less a hole of pi / 16 along 10 in each. Their boxes meet in just
  // one edge, at x = 5 and z = 0, so no volume is shared.
  EXPECT_NEAR(FamilyModel::volume(placed), 120 - std::acos(-1) / 16 * 20, 1e-6);
}

// With no family loaded by the test, the document's symbol still has to give a profile of four
// parts.
TEST_F(Profiles, AreWhatTheyWereWhereNoFamilyDrawsThem) {
  EXPECT_EQ(document->native().only<eng::FamilySymbol>()->getProfile().size(), 4u);
}
