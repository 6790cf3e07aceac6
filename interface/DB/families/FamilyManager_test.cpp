// Types, parameters and formulas of a family, and the forms that follow them.
#include "interface/DB/families/FamilyManager.h"
#include "engine/solids/graphics.h"
#include "engine/templates/family.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameterGroup;

// Puts family documents through edits and compares what their types, parameters, formulas,
// dimensions and forms hold afterwards. Families gives a test its document and manager, and a
// check that a refused edit has the right message and leaves the document's picture as it was.
// Measuring adds two reference planes with a dimension between them, which the later tests label
// with a parameter in order to move geometry. Edits are made inside changed, and volumes are read
// after it has returned. The tests of types and values come first, then those where outlines must
// keep their shape while their planes move.
struct Families : TestModel {
  Ref<FamilyManager> manager;
  void SetUp() override {
    // Asked of the document that the fixture starts with, before a family takes its place: outside
    // a family there is no manager to be had.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->get_FamilyManager(); }).get_Message(),
              "Document.FamilyManager can only be used in the Tarsil Family Editor.");
    document = newFamilyOf(BuiltInCategory::OST_Furniture);
    manager = document->get_FamilyManager();
  }
  Ref<FamilyParameter> length(const char* name, bool isInstance = false) {
    return manager->AddParameter(name, PG_GEOMETRY, ParameterType::Length, isInstance);
  }
  template<class X = InvalidOperationException> void refuses(const char* message, const std::function<void()>& f) {
    // The picture is taken before and after, so an edit that throws halfway and leaves something
    // behind fails the test as well. The strings are compared inside EXPECT_TRUE, which prints the
    // message on failure and not two whole pictures.
    const std::string before = pictureOf(document->native());
    EXPECT_TRUE(says<X>(message, f));
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  }
};

TEST_F(Families, DriveTheirFormsByFormulas) {
  const auto foot = profileOf({{0, 0, 0}, {2, 0, 0}, {2, 3, 0}, {0, 3, 0}});
  Ref<Extrusion> box;
  changed([&] {
    EXPECT_FALSE(manager->get_CurrentType());
    manager->NewType("A");
    const auto w = length("W"), h = length("H");
    manager->Set(w, 3.0);
    // In A, W = 3 makes H = 6. B starts with A's values and then gets W = 5, so there H = 10.
    manager->SetFormula(h, "W * 2");
    manager->NewType("B");
    manager->Set(w, 5.0);
    const auto plane = document->get_FamilyCreate()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    box = document->get_FamilyCreate()->NewExtrusion(true, foot, plane, 1);
    const auto end = box->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
    EXPECT_TRUE(manager->CanElementParameterBeAssociated(end));
    manager->AssociateElementParameterToFamilyParameter(end, h);
    EXPECT_EQ(manager->GetAssociatedFamilyParameter(end)->get_Id(), h->get_Id());
    EXPECT_EQ(h->get_AssociatedParameters()->get_Size(), 1);
    // The box was made with its end at 1. Once the end follows H it is at 5 * 2 = 10, and this can
    // be read before changed has returned.
    EXPECT_EQ(box->get_EndOffset(), 10);
    // An end that follows a parameter cannot be set by hand. The property throws, while
    // Parameter::Set below answers false.
    refuses("Parameter setting failed.", [&] { box->set_EndOffset(4); });
    EXPECT_FALSE(end->Set(4.0)) << "it follows H";

    refuses("Cannot set the value of a parameter determined by a formula.", [&] { manager->Set(h, 1.0); });
    // H is W * 2 already, so W = H / 2 would close a circle. The next formula is well formed but
    // divides by zero, and both fail in the same way.
    refuses("Formula setting failed.", [&] { manager->SetFormula(w, "H / 2"); });
    refuses("Formula setting failed.", [&] { manager->SetFormula(w, "1 ft / 0"); });
    refuses("Parameter set failed.", [&] { manager->Set(w, 0.0); });  // the box would have no height
    // This one is refused as a string, with an ArgumentException that names the argument, unlike
    // the two formulas above.
    refuses<ArgumentException>("It is an invalid formula string.\nParameter name: formula",
                               [&] { manager->SetFormula(w, "W * W"); });
    // Visibility is a yes or no and W is a length, so what they store differs.
    refuses("Cannot bind these two parameters due to mismatched parameter type.", [&] {
      manager->AssociateElementParameterToFamilyParameter(box->get_Parameter(BuiltInParameter::IS_VISIBLE_PARAM), w);
    });
    EXPECT_EQ(h->get_Formula(), String("W * 2"));
    manager->RenameParameter(w, "Clear width");
    // The formula is shown with the names that its parameters have now, so a rename reaches it
    // without SetFormula.
    EXPECT_EQ(h->get_Formula(), String("Clear width * 2"));
  });
  changed([&] {
    for (const Ref<FamilyType>& type : manager->get_Types())
      if (type->get_Name() == "A") manager->set_CurrentType(type);
  });
  // Back in A, W = 3 and the box ends at 6. Undo then takes back the switch alone, which makes B
  // current again with its 10. As undo runs outside changed, the test regenerates by itself.
  EXPECT_EQ(box->get_EndOffset(), 6);
  EXPECT_EQ(manager->get_CurrentType()->AsValueString(manager->get_Parameter("H")), String("6' 0\""));
  document->native().undo();
  document->native().regenerate();
  EXPECT_EQ(box->get_EndOffset(), 10);
  changed([&] {
    // Null ends the association, and the end keeps the 10 that it had. W = 1 makes H = 2 in the
    // same change, and the box must not go along.
    manager->AssociateElementParameterToFamilyParameter(box->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM),
                                                        nullptr);
    manager->Set(manager->get_Parameter("Clear width"), 1.0);
  });
  EXPECT_EQ(box->get_EndOffset(), 10) << "it has a value of its own again";
}

TEST_F(Families, HaveTypes) {
  changed([&] {
    // This wrapper is kept beyond the life of its type, for the check further down.
    const Ref<FamilyType> a = manager->NewType("A");
    refuses<ArgumentException>("The name 'A' is already in use.\nParameter name: typeName",
                               [&] { manager->NewType("A"); });
    // A name of nothing but spaces is refused. The test asks for the kind of exception and leaves
    // the wording open.
    EXPECT_THROW(manager->NewType("  "), ArgumentException);
    manager->NewType("B");
    EXPECT_EQ(manager->get_Types()->get_Size(), 2);
    EXPECT_EQ(manager->get_CurrentType()->get_Name(), String("B"));
    manager->RenameCurrentType("C");
    EXPECT_EQ(manager->get_CurrentType()->get_Name(), String("C"));
    // With C gone, A is left and becomes current. Deleting A as well leaves the family without a
    // type, and the current type is null.
    manager->DeleteCurrentType();
    EXPECT_EQ(manager->get_CurrentType()->get_Name(), String("A"));
    manager->DeleteCurrentType();
    EXPECT_FALSE(manager->get_CurrentType());
    // A wrapper looks its type up when it is asked, so one whose type was deleted throws and does
    // not answer with an old name.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { a->get_Name(); }).get_Message(),
              "The family type does not exist in current document.");
    refuses("The current type cannot be deleted.", [&] { manager->DeleteCurrentType(); });
    // D is a free and proper name, so it passes the check of names, and what is refused is the
    // missing type.
    refuses("There is no current type.", [&] { manager->RenameCurrentType("D"); });
  });
}

TEST_F(Families, KeepValuesOfEveryKind) {
  changed([&] {
    manager->NewType("A");
    // One wrapper serves the whole test. It was taken before the parameters were added and still
    // reads each value as it is at that moment.
    const auto type = manager->get_CurrentType();
    const auto count = manager->AddParameter("Count", PG_DATA, ParameterType::Integer, false);
    const auto note = manager->AddParameter("Note", PG_TEXT, ParameterType::Text, false);
    const auto wide = manager->AddParameter("Wide", PG_DATA, ParameterType::YesNo, false);
    const auto finish = manager->AddParameter("Finish", PG_MATERIALS, ParameterType::Material, false);
    const auto w = length("W");
    // A fraction is cut off and not rounded: 3.7 is kept as 3. The other way round, the whole
    // number 2 is taken for a length as 2.0.
    manager->Set(count, 3.7);
    EXPECT_EQ(type->AsInteger(count), 3);
    manager->Set(w, 2);
    EXPECT_EQ(type->AsDouble(w), 2.0);
    // Lengths are kept in feet, so three feet and six inches come to 3.5.
    manager->SetValueString(w, "3' 6\"");
    EXPECT_EQ(type->AsDouble(w), 3.5);
    manager->Set(note, "Oak");
    EXPECT_EQ(type->AsString(note), String("Oak"));
    // Asking for the wrong kind of value does not throw. A number comes back empty, and an id
    // comes back as the default ElementId.
    EXPECT_FALSE(type->AsDouble(note));
    EXPECT_EQ(type->AsElementId(w), ElementId());
    const auto oak = document->get_Settings()->get_Materials()->AddWood("Oak");
    manager->Set(finish, oak->get_Id());
    EXPECT_EQ(type->AsElementId(finish), oak->get_Id());
    // The expected text starts with a line break because the exception has no message of its own,
    // only the name of the parameter.
    refuses<ArgumentOutOfRangeException>("\nParameter name: familyParameter", [&] { manager->Set(wide, 2); });
    refuses<ArgumentOutOfRangeException>("\nParameter name: familyParameter", [&] { manager->Set(w, NAN); });
    refuses<ArgumentException>("Invalid element id.\nParameter name: value",
                               [&] { manager->Set(finish, ElementId::get_InvalidElementId()); });
    refuses<ArgumentOutOfRangeException>("\nParameter name: familyParameter",
                                         [&] { manager->Set(finish, first<Level>()->get_Id()); });  // no material
    // Set does not read text as a measure. "3" for a length is refused here, while SetValueString
    // reads what people type, and in turn refuses a text parameter.
    refuses<ArgumentException>(
        "The storage type of family parameter is not a string type.\nParameter name: familyParameter",
        [&] { manager->Set(w, "3"); });
    refuses("Cannot set the parameter which is not value type.", [&] { manager->SetValueString(note, "3"); });
    refuses<ArgumentException>("It is an illegal string.\nParameter name: value",
                               [&] { manager->SetValueString(w, "wide"); });
  });
}

TEST_F(Families, AddRemoveAndReplaceParameters) {
  // The shared definition is made before the family is edited. It comes in again below, where it
  // takes the place of a parameter.
  const auto shared = as<ExternalDefinition>(newSharedParameter("Maker"));
  changed([&] {
    manager->NewType("A");
    refuses<ArgumentException>("Cannot create family type parameter with this method.\nParameter name: parameterType",
                               [&] { manager->AddParameter("T", PG_DATA, ParameterType::FamilyType, false); });
    refuses<ArgumentException>("Illegal parameter group.\nParameter name: parameterGroup",
                               [&] { manager->AddParameter("T", PG_VIEW_CAMERA, ParameterType::Text, false); });
    const Ref<Categories> categories = document->get_Settings()->get_Categories();
    refuses<ArgumentException>("Illegal category.\nParameter name: familyCategory",
                               [&] { manager->AddParameter("T", PG_DATA, categories->get_Item("Walls"), false); });
    EXPECT_TRUE(manager->AddParameter("Handle", PG_DATA, categories->get_Item("Furniture"), false));

    const auto text = manager->AddParameter("Text", PG_DATA, ParameterType::Text, false);
    const auto copy = manager->AddParameter("Copy", PG_DATA, ParameterType::Text, true);
    manager->Set(text, "ours");
    // Copy belongs to the instance and Text to the type. An instance's formula may read a type's
    // value, but not the reverse, which the refusal of MakeInstance below relies on.
    manager->SetFormula(copy, "Text");
    refuses<ArgumentException>("The name 'Text' is already in use.\nParameter name: parameterName",
                               [&] { length("Text"); });
    refuses("Document regeneration failed.", [&] { manager->RemoveParameter(text); });  // a formula needs it
    // Once Copy is of the type, Text must stay of the type too, or a type's formula would read a
    // value that differs between instances.
    manager->MakeType(copy);
    refuses("Instance Parameters can't be used in Type Parameter formulas.", [&] { manager->MakeInstance(text); });

    // The shared parameter takes over what Text had: the value "ours" and its place in Copy's
    // formula, which now reads Maker. The name Text is gone afterwards.
    const auto maker = manager->ReplaceParameter(text, shared, PG_DATA, false);
    EXPECT_EQ(maker->get_GUID(), shared->get_GUID());
    EXPECT_EQ(copy->get_Formula(), String("Maker")) << "values and formulas go over";
    EXPECT_EQ(manager->get_CurrentType()->AsString(maker), String("ours"));
    EXPECT_FALSE(manager->get_Parameter("Text"));
    EXPECT_EQ(manager->get_Parameter(Ref<Definition>(shared))->get_Id(), maker->get_Id());
    // Replacing a shared parameter by itself changes nothing and gives the same parameter back.
    EXPECT_EQ(manager->ReplaceParameter(maker, shared, PG_DATA, false), maker);
    refuses("Cannot rename the shared parameter.", [&] { manager->RenameParameter(maker, "X"); });
    const auto own = manager->ReplaceParameter(maker, "Origin", PG_DATA, false);
    EXPECT_EQ(copy->get_Formula(), String("Origin"));
    // The formula must go first: while Copy reads Origin, removing Origin would be refused, as it
    // was with Text above. Copy keeps "ours", the last value that the formula gave.
    manager->SetFormula(copy, nullptr);
    EXPECT_TRUE(copy->get_Formula().IsNull());
    manager->RemoveParameter(own);
    EXPECT_FALSE(manager->get_Parameter("Origin"));
    EXPECT_EQ(manager->get_CurrentType()->AsString(copy), String("ours"));
  });
  eng::ADocument& model = document->native();
  const std::string before = pictureOf(model);
  // Undo and redo run in this order because && goes from left to right. If either fails the test
  // stops here, as comparing the pictures would then say nothing about redo.
  ASSERT_TRUE(model.undo() && model.redo());
  EXPECT_TRUE(pictureOf(model) == before);
}

// --- what dimensions measure

struct Measuring : Families {
  Ref<Creation::FamilyItemFactory> make;
  Ref<View> plan;
  std::vector<Ref<ReferencePlane>> planes;
  Ref<Dimension> distance;
  // Empty on purpose, so that Families::SetUp does not run: each test picks its category through
  // begin. Until then manager, make and plan are null.
  void SetUp() override {}
  void begin(BuiltInCategory category) {
    document = newFamilyOf(category);
    manager = document->get_FamilyManager();
    make = document->get_FamilyCreate();
    plan = first<ViewPlan>();
    changed([&] {
      manager->NewType("A");
      const auto references = New<ReferenceArray>();
      // The planes stand at x = 1 and x = 4, so the dimension measures 3. The tests use them by
      // index: planes[0] is the left one and planes[1] the right one.
      for (const double x : {1, 4}) {
        planes.push_back(make->NewReferencePlane({x, 9, 0}, {x, 0, 0}, {0, 0, 1}, nullptr));
        references->Append(New<Reference>(planes.back()));
      }
      distance = make->NewLinearDimension(plan, Line::get_Unbound({}, {1, 0, 0}), references);
    });
  }
};

TEST_F(Measuring, IsWhatReportingParametersTell) {
  begin(BuiltInCategory::OST_Furniture);
  changed([&] {
    const auto span = length("Span", true), half = length("Half", true), fixed = length("Fixed");
    // Half may read Span, as both belong to the instance. It shows later that a measured value
    // goes on into formulas.
    manager->SetFormula(half, "Span / 2");
    refuses("A type family parameter cannot be changed to reporting parameter.",
            [&] { manager->MakeReporting(fixed); });
    const auto note = manager->AddParameter("Note", PG_TEXT, ParameterType::Text, true);
    refuses("This parameter can not be changed to a reporting parameter", [&] { manager->MakeReporting(note); });
    // From here on the value comes from the dimension, so it can be neither set nor given a
    // formula, and Span cannot be made a type parameter.
    manager->MakeReporting(span);
    distance->set_Label(span);
    EXPECT_TRUE(span->get_IsReporting() && !span->get_CanAssignFormula());
    refuses("Cannot set the value of a reporting parameter.", [&] { manager->Set(span, 1.0); });
    refuses("A reporting parameter cannot be changed from instance to type.", [&] { manager->MakeType(span); });
    // In a furniture family the question whether a parameter is locked is itself refused, while
    // the question whether it could be locked is answered with false.
    refuses("Document doens't support direct manipulation of famimly parameters",
            [&] { manager->IsParameterLocked(span); });
    EXPECT_FALSE(manager->IsParameterLockable(span));
  });
  const auto value = [&](const char* name) {
    return *manager->get_CurrentType()->AsDouble(manager->get_Parameter(name));
  };
  EXPECT_NEAR(value("Span"), 3, 1e-9);
  // The right plane goes from 4 to 6, so Span reads 6 - 1 = 5 and Half 2.5.
  changed([&] { document->Move(planes[1], {2, 0, 0}); });
  EXPECT_NEAR(value("Span"), 5, 1e-9);
  EXPECT_NEAR(value("Half"), 2.5, 1e-9);
  changed([&] {
    // This turns the direction round: the dimension told Span its value before, and now Span = 7
    // moves the planes.
    manager->MakeNonReporting(manager->get_Parameter("Span"));
    manager->Set(manager->get_Parameter("Span"), 7.0);
  });
  EXPECT_NEAR(*distance->get_Value(), 7, 1e-9);
}

TEST_F(Measuring, ChangesParametersThatAreNotLocked) {
  begin(BuiltInCategory::OST_Mass);
  Ref<FamilyParameter> span;
  changed([&] {
    span = length("Span");
    // The same 3 that lies between the planes, so labelling the dimension moves nothing yet.
    manager->Set(span, 3.0);
    distance->set_Label(span);
  });
  EXPECT_TRUE(manager->IsParameterLockable(span));
  EXPECT_FALSE(manager->IsParameterLocked(span));
  const auto value = [&] { return *manager->get_CurrentType()->AsDouble(span); };
  // While Span is not locked, a plane moved by hand changes the parameter: 6 - 1 = 5. The move is
  // not taken back.
  changed([&] { document->Move(planes[1], {2, 0, 0}); });
  EXPECT_NEAR(value(), 5, 1e-9);
  changed([&] { manager->SetParameterLocked(span, true); });
  EXPECT_TRUE(manager->IsParameterLocked(span));
  // Locked, Span holds its 5. The moved plane goes on to x = 8, and the left one has to come after
  // it to 3.
  changed([&] { document->Move(planes[1], {2, 0, 0}); });
  EXPECT_NEAR(value(), 5, 1e-9);
  EXPECT_NEAR(*distance->get_Value(), 5, 1e-9) << "the other plane follows";
  // The lock is against moves by hand. Set still changes the value, and the planes obey.
  changed([&] { manager->Set(span, 1.0); });
  EXPECT_NEAR(*distance->get_Value(), 1, 1e-9);
}

// An arch over two jambs that stay in planes, and a disc of two arcs that end in them.
TEST_F(Measuring, LeavesArcsTheShapeThatTheyHave) {
  begin(BuiltInCategory::OST_Furniture);
  const auto drawn = [&](const XYZ& out, std::initializer_list<Ref<Curve>> outline) {
    const auto loops = New<CurveArrArray>();
    // The extrusion takes a list of loops. Here there is one, and it has to be in the list before
    // curves can be added to it. The form is 1 deep, so its volume equals the area of the outline.
    loops->Append(New<CurveArray>());
    for (const Ref<Curve>& curve : outline) loops->get_Item(0)->Append(curve);
    return make->NewExtrusion(true, loops, make->NewSketchPlane(New<Plane>(out, XYZ())), 1);
  };
  const auto arc = [](const XYZ& from, const XYZ& to, const XYZ& over) {
    return Creation::Application().NewArc(from, to, over);
  };
  const auto volumeOf = [](const Ref<Extrusion>& form) { return eng::geo::volumeOf(*form->native().getGeometry()); };
  Ref<Extrusion> arch, disc;
  changed([&] {
    const XYZ foot[]{{1, 0, 0}, {4, 0, 0}}, head[]{{1, 0, 2}, {4, 0, 2}};
    // The outline runs along the ground, up the right jamb, back over the arc and down the left
    // jamb. The arc is a half circle of radius 1.5 about x = 2.5, z = 2.
    arch = drawn({0, 1, 0}, {Line::get_Bound(foot[0], foot[1]), Line::get_Bound(foot[1], head[1]),
                             arc(head[1], head[0], {2.5, 0, 3.5}), Line::get_Bound(head[0], foot[0])});
    disc = drawn({0, 1, 0}, {arc(foot[0], foot[1], {2.5, 0, 1.5}), arc(foot[1], foot[0], {2.5, 0, -1.5})});
    const auto hold = [&](const Ref<Curve>& curve, int end, const Ref<Reference>& part) {
      // The comparison gives the index: an end at x = 1 takes planes[0], one at x = 4 takes
      // planes[1].
      const auto& plane = planes[curve->get_EndPoint(end).get_X() > 2];
      make->NewAlignment(plan, New<Reference>(plane), part);
    };
    // Picks the two jambs, whose ends have the same x. The ground line and the arc run from one
    // plane to the other and are not aligned themselves.
    for (const Ref<Curve>& side : arch->get_Sketch()->get_Profile()->get_Item(0))
      if (std::abs(side->get_EndPoint(0).get_X() - side->get_EndPoint(1).get_X()) < 1e-9)
        hold(side, 0, side->get_Reference());
    const Ref<Curve> half = disc->get_Sketch()->get_Profile()->get_Item(0)->get_Item(0);
    // One of the two arcs is held by its ends. The other meets it there and has no alignment of
    // its own, so it must follow through the shared corners.
    for (const int end : {0, 1}) hold(half, end, half->get_EndPointReference(end));
    const auto span = length("Span");
    manager->Set(span, 3.0);
    distance->set_Label(span);
    manager->Set(span, 5.0);
  });
  // A quarter turn, half of pi. At a span of 5 the radius is 2.5, so the arch has 10 + 9.817 =
  // 19.817 and the disc 19.635. An arc that kept its old radius or became flatter would miss
  // these.
  const double quarter = std::acos(0);
  EXPECT_NEAR(volumeOf(arch), 5 * 2 + quarter * 2.5 * 2.5, 1e-6);
  EXPECT_NEAR(volumeOf(disc), 2 * quarter * 2.5 * 2.5, 1e-6);
}

// Panels one above the other: where one was doubled, its lower edge comes to where the upper one still is.
TEST_F(Measuring, KeepsAllPartsThatShareItsHeight) {
  begin(BuiltInCategory::OST_Furniture);
  std::vector<std::pair<Ref<Extrusion>, int>> panels;  // each is such a part of the height
  Ref<FamilyParameter> height;
  const auto space = first<View3D>();
  // A level is a horizontal plane at height z. The heights are dimensioned in a 3D view along the
  // z axis.
  const auto level = [&](double z) { return make->NewReferencePlane({5, 0, z}, {-5, 0, z}, {0, 1, 0}, nullptr); };
  changed([&] {
    height = length("H");
    manager->Set(height, 3.0);
    const auto foot = level(0);
    // Pinned, so that a new height moves the levels above and leaves the foot at 0.
    foot->set_Pinned(true);
    for (const int parts : {2, 3}) {
      std::vector<Ref<ReferencePlane>> levels{foot};
      for (int i = 1; i <= parts; ++i) {
        const std::string part = std::to_string(i), whole = std::to_string(parts);
        const auto above = length(("Part " + part + " of " + whole).c_str());
        // Each level is measured from the foot and not from the one below. With H = 3, "Part 2 of
        // 3" is 3 * 2 / 3 = 2.
        manager->SetFormula(above, "H * " + part + " / " + whole);
        levels.push_back(level(3.0 * i / parts));
        const auto ends = New<ReferenceArray>();
        for (const auto& plane : {foot, levels.back()}) ends->Append(New<Reference>(plane));
        make->NewLinearDimension(space, Line::get_Unbound({}, {0, 0, 1}), ends)->set_Label(above);
        // The two stacks stand apart, at x = 20 and x = 30. In the stack of two the upper panel
        // reaches from 1.5 to 3.
        const double low = 3.0 * (i - 1) / parts, high = 3.0 * i / parts, x = parts * 10;
        const auto upright = make->NewSketchPlane(New<Plane>(XYZ(0, 1, 0), XYZ()));
        panels.emplace_back(
            make->NewExtrusion(true, profileOf({{x, 0, low}, {x + 2, 0, low}, {x + 2, 0, high}, {x, 0, high}}), upright,
                               1),
            parts);
        // Only the level edges are aligned: the upper one to level i, the lower one to level i -
        // 1. The 0.1 tells them apart, since a panel is at least 1 high when it is made.
        for (const Ref<Curve>& edge : panels.back().first->get_Sketch()->get_Profile()->get_Item(0))
          if (const double z = edge->get_EndPoint(0).get_Z(); std::abs(z - edge->get_EndPoint(1).get_Z()) < 1e-9)
            make->NewAlignment(space, New<Reference>(levels[std::size_t(z > low + 0.1 ? i : i - 1)]),
                               edge->get_Reference());
      }
    }
  });
  // Each height starts from the one before, so the order matters. From 3 to 6 the upper half goes
  // from 1.5..3 to 3..6, and its lower edge lands where its top was. From 3.05 to 9.15 the heights
  // are tripled, and other values come close to such a meeting without reaching it.
  for (const double feet : {6.0, 3.0, 4.5, 9.0, 5.9, 6.1, 3.05, 9.15, 1.0, 3.0}) {
    SCOPED_TRACE(feet);
    changed([&] { manager->Set(height, feet); });
    for (const auto& [panel, parts] : panels)
      EXPECT_NEAR(eng::geo::volumeOf(*panel->native().getGeometry()), 2 * feet / parts, 1e-6);
  }
}

// Both measures change at once, as they do between types. Where nobody holds the ends of the cross, the rectangle stays
// whole all the same.
TEST_F(Measuring, KeepsCrossesInTheirRectangles) {
  for (const bool isHeld : {true, false}) {
    SCOPED_TRACE(isHeld);
    // begin appends its planes, so those of the first round must go, or the indices would point
    // into the former document.
    planes.clear();
    begin(BuiltInCategory::OST_Furniture);
    std::vector<Ref<ModelCurve>> lines;
    Ref<Extrusion> wedge;
    Ref<FamilyParameter> wide, deep;
    changed([&] {
      const auto across = New<ReferenceArray>();
      // These become planes[2] at y = 0 and planes[3] at y = 2, after the two that begin has made.
      for (const double y : {0, 2}) {
        planes.push_back(make->NewReferencePlane({9, y, 0}, {0, y, 0}, {0, 0, 1}, nullptr));
        across->Append(New<Reference>(planes.back()));
      }
      // The planes at x = 1 and y = 0 stay where they are, so a change of width or depth moves the
      // other two.
      for (const int first : {0, 2}) planes[std::size_t(first)]->set_Pinned(true);
      const auto hold = [&](int plane, const Ref<Reference>& part) {
        make->NewAlignment(plan, New<Reference>(planes[std::size_t(plane)]), part);
      };
      const auto holdEnds = [&](const Ref<Curve>& line) {
        for (const int end : {0, 1}) {
          // An end is held both ways: by x to plane 0 or 1, by y to plane 2 or 3. The corner (4,
          // 2) gets planes 1 and 3.
          hold(line->get_EndPoint(end).get_X() > 2, line->get_EndPointReference(end));
          hold(2 + (line->get_EndPoint(end).get_Y() > 1), line->get_EndPointReference(end));
        }
      };
      const XYZ corners[]{{1, 0, 0}, {4, 0, 0}, {4, 2, 0}, {1, 2, 0}};
      const auto ground = make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
      // Four sides in order, then the two diagonals. The first four are aligned whole, and the
      // diagonals are held by their ends in the first round alone.
      for (const auto& [from, to] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 0}, {0, 2}, {1, 3}}) {
        lines.push_back(make->NewModelCurve(Line::get_Bound(corners[from], corners[to]), ground));
        const Ref<Curve> line = lines.back()->get_GeometryCurve();
        // The side just added picks its plane from the table: bottom 2, right 1, top 3, left 0.
        if (lines.size() <= 4) hold(std::array{2, 1, 3, 0}[lines.size() - 1], line->get_Reference());
        else if (isHeld) holdEnds(line);
      }
      wedge = make->NewExtrusion(true, profileOf({corners[0], corners[1], corners[3]}), ground, 1);
      for (const Ref<Curve>& side : wedge->get_Sketch()->get_Profile()->get_Item(0))
        if (isHeld || side->get_Length() > 3.5) holdEnds(side);  // each corner by one of its lines, or by both
      wide = length("Wide"), deep = length("Deep");
      distance->set_Label(wide);
      make->NewLinearDimension(plan, Line::get_Unbound({}, {0, 1, 0}), across)->set_Label(deep);
      // B is made after the labels are set, so that its own 6 and 7 leave A as it was. Switching
      // types then changes width and depth in one step.
      manager->NewType("B");
      manager->Set(wide, 6.0);
      manager->Set(deep, 7.0);
    });
    for (int i = 0; i < 4; ++i) {
      changed([&] {
        // B is current at the start, so the first round, to A, is already a real switch. Each type
        // is reached twice.
        for (const Ref<FamilyType>& type : manager->get_Types())
          if (type->get_Name() == (i % 2 ? "B" : "A")) manager->set_CurrentType(type);
      });
      const double x = *manager->get_CurrentType()->AsDouble(wide), y = *manager->get_CurrentType()->AsDouble(deep);
      // The even sides are as long as the width and the odd ones as the depth. A diagonal in B is
      // the root of 36 + 49, about 9.22, and is measured only where its ends are held.
      for (std::size_t line = 0; line < (isHeld ? 6 : 4); ++line)
        EXPECT_NEAR(lines[line]->get_GeometryCurve()->get_Length(),
                    line > 3   ? std::hypot(x, y)
                    : line % 2 ? y
                               : x,
                    1e-9);
      // The wedge is half the rectangle and 1 deep, so B gives 6 * 7 / 2 = 21.
      EXPECT_NEAR(eng::geo::volumeOf(*wedge->native().getGeometry()), x * y / 2, 1e-9);
    }
  }
}

// Two fields beside each other, as the doors of a cupboard: each has its own line in the middle.
TEST_F(Measuring, KeepsLinesThatAreDrawnTwiceBetweenTheirPlanes) {
  begin(BuiltInCategory::OST_Furniture);
  const auto lengths = [&] {
    std::vector<double> all;
    // Goes through the curve elements of the document and keeps those whose ends differ by less
    // than 1 in y. This leaves out the uprights, which are 5 long.
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<CurveElement>())
      if (const Ref<Curve> line = as<ModelCurve>(e)->get_GeometryCurve();
          std::abs(line->get_EndPoint(0).get_Y() - line->get_EndPoint(1).get_Y()) < 1)
        all.push_back(line->get_Length());
    return all;
  };
  changed([&] {
    const auto ground = make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    // The fields lie at y = 0..5 and 5..10, so the line at y = 5 is drawn twice: as the top of the
    // first and the bottom of the second.
    for (const double y : {0, 5}) {
      const XYZ corners[]{{1, y, 0}, {4, y, 0}, {4, y + 5, 0}, {1, y + 5, 0}};
      for (int i = 0; i < 4; ++i) {
        const auto line = make->NewModelCurve(Line::get_Bound(corners[i], corners[(i + 1) % 4]), ground);
        // Only the uprights are aligned: side 1 to the right plane, side 3 to the left one. The
        // level lines have to follow by the corners they share with them.
        if (i % 2) make->NewAlignment(plan, New<Reference>(planes[i == 1]), line->get_GeometryCurve()->get_Reference());
      }
    }
    distance->set_Label(length("Span"));
  });
  // Starting from 3, the fields are made narrower, wider and narrower again.
  for (const double span : {1.0, 6.0, 2.0}) {
    changed([&] { manager->Set(manager->get_Parameter("Span"), span); });
    for (const double length : lengths()) EXPECT_NEAR(length, span, 1e-9);
    // Two level lines for each of two fields. The count matters, since the loop above would also
    // pass if a doubled line had been lost or the list were empty.
    EXPECT_EQ(lengths().size(), 4u);
  }
}
