// Whatever people draw in the family of a mass, and however they change its types and parameters.
#include "engine/documentFile/OutsideFile.h"
#include "engine/families/Family.h"
#include "engine/forms/FormElem.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/braceFamily.h"
#include "interface/testing/randomHistory.h"

using namespace Vantrel::Tarsil;

// Adds steps that draw in a family to the random histories of the base. The base works on
// document, so SetUp points that at a new family and keeps the first document as project, which is
// there to load the family into. Steps that find nothing to work on return without a change.
struct AnyFamily : RandomHistory {
  // Initialised before SetUp runs, while document is still the one of the base.
  const Ref<DB::Document> project = document;
  Ref<Creation::FamilyItemFactory> create;
  // The body runs after the members are initialised, so operations is filled by then. The base
  // gets a pointer to it, not a copy.
  AnyFamily() : RandomHistory(1) { known.push_back(&operations); }
  void SetUp() override {
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_Mass);
    t.commit();
    // From here on document and create mean the family; the steps in changed below go through
    // both, so these two lines have to come first.
    document = DB::Document::of(made);
    create = document->get_FamilyCreate();
    changed([&] {
      newBraceFamily(host)->LoadFamily(document);
      // One form from the start, so that steps that ask for any form can find one in a young
      // history.
      create->NewExtrusionForm(true, drawn(rectangle({0, 0, 0}, {20, 15, 0}), 0), {0, 0, 10});
    });
  }

  // Makes another sketch plane at each call, also when there is one at this height already.
  Ref<SketchPlane> planeAt(double height) {
    return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, height)));
  }
  // Moves flat lines up to the height, draws each as a model curve there and collects the
  // references to the curves. The form calls take these references, not the curves themselves.
  Ref<ReferenceArray> drawn(const Ref<CurveArray>& lines, double height) {  // picked
    const auto up = New<DB::Transform>(DB::Transform::get_Identity());
    // With only the origin set, the lines are shifted and not turned. For height 10 the point (1,
    // 2, 0) goes to (1, 2, 10), which lies in the plane of planeAt(10).
    up->set_Origin({0, 0, height});
    const auto picks = New<ReferenceArray>();
    for (const Ref<Curve>& line : lines)
      picks->Append(
          create->NewModelCurve(line->get_Transformed(up), planeAt(height))->get_GeometryCurve()->get_Reference());
    return picks;
  }
  Ref<CurveArrArray> profile() {
    const auto loops = New<CurveArrArray>();
    loops->Append(outline());
    return loops;
  }
  static Ref<SweepProfile> section() {
    const auto loops = New<CurveArrArray>();
    loops->Append(rectangle({0, 0, 0}, {1, 0.5, 0}));
    return New<CurveLoopsProfile>(loops);
  }
  // Null when the family has none; the steps hand that on to the manager as it is.
  Ref<FamilyParameter> anyParameter() {
    const auto all = document->get_FamilyManager()->get_Parameters();
    auto one = all->begin();
    // The set has no access by index, so the iterator is moved. Of three parameters it skips 0, 1
    // or 2, and so stays before the end.
    for (int skipped = all->get_IsEmpty() ? 0 : pick(all->get_Size()); skipped > 0; --skipped) ++one;
    return all->get_IsEmpty() ? nullptr : *one;
  }
  Ref<Reference> partOf(const Ref<Form>& form) {  // a face or an edge
    const auto face = faceOf(form);
    // Without a face the answer is null. With one, half of the draws give the face itself and the
    // others an edge of its first loop.
    if (!face || pick(2)) return face ? face->get_Reference() : nullptr;
    const auto loop = face->get_EdgeLoops()->get_Item(0);
    return loop->get_Item(pick(loop->get_Size()))->get_Reference();
  }

  // Each step is a name with a lambda that captures the fixture, so it works on the state at the
  // time of its call. pick(n) answers 0 to n - 1, as its use for indices needs; where it stands
  // for a yes or no, only 0 is no, so pick(3) says yes in two of three draws.
  const Steps operations = {
      {"extrusion", [&] { create->NewExtrusion(pick(3), profile(), planeAt(pick(3) * 5), 1 + pick(20)); }},
      {"blend", [&] { create->NewBlend(pick(3), outline(), outline(), planeAt(0)); }},
      {"revolution",
       [&] { create->NewRevolution(pick(3), profile(), planeAt(0), Line::get_Bound(spot(), spot()), 0, 1 + pick(5)); }},
      {"form",
       [&] {
         create->NewExtrusionForm(pick(4), drawn(outline(), 0), {0, 0, 5.0 + pick(20)});
       }},
      {"loft",
       [&] {
         const auto profiles = New<ReferenceArrayArray>();
         // Two to four profiles, 10 apart: with a count of 3 they lie at heights 0, 10 and 20.
         for (int i = 0, count = 2 + pick(3); i < count; ++i) profiles->Append(drawn(outline(), i * 10));
         create->NewLoftForm(pick(4), profiles);
       }},
      {"thin form",
       [&] {
         // Two forms are made in turn: a cap over the outline, and from it one with a thickness.
         create->NewFormByThickenSingleSurface(true, create->NewFormByCap(true, drawn(outline(), 0)), {0, 0, 1});
       }},
      {"part of a form",
       [&] {
         const auto form = any<Form>();
         const auto part = form ? partOf(form) : nullptr;
         if (!part) return;
         // The draws are made one after the other, so with even chances a fifth deletes, 4 of 15
         // scale, 8 of 45 turn and 16 of 45 move.
         if (pick(5) == 0) form->DeleteSubElement(part);
         else if (pick(3) == 0) form->ScaleSubElement(part, 0.5 + pick(4) * 0.25, spot());
         else if (pick(3) == 0)
           form->RotateSubElement(part, Line::get_Bound(spot(), spot() + XYZ(0, 0, 1)), pick(5) * 0.2);
         else form->MoveSubElement(part, (spot() - spot()) * 0.2 + XYZ(0, 0, pick(3)));
       }},
      {"profile of a form",
       [&] {
         const auto form = any<Form>();
         if (!form) return;
         // One more than there are profiles, so now and then the number is one past the last and
         // the form has to deal with it.
         const int number = pick(form->get_ProfileCount() + 1);
         switch (pick(5)) {
           case 0:
             // As in the other cases, the return of a call without a result just ends the step.
             // The lambda names no result type, so all its returns must agree.
             return form->MoveProfile(number, {pick(5) - 2.0, 0, pick(5) - 2.0});
           case 1:
             return form->ScaleProfile(number, 0.5 + pick(4) * 0.25, spot());
           case 2:
             return form->RotateProfile(number, Line::get_Bound(spot(), spot() + XYZ(0, 0, 1)), pick(5) * 0.2);
           case 3:
             return form->DeleteProfile(number);
           default:
             // Nine places from 0 to 1 in eighths; 8.0 keeps the division from being one of
             // integers.
             form->AddProfile(partOf(form), pick(9) / 8.0);
         }
       }},
      {"how a form follows its profiles",
       [&] {
         const auto form = any<Form>();
         if (!form) return;
         if (pick(2)) form->ConstrainProfiles(pick(2));
         else form->set_AreProfilesConstrained(pick(2));
         form->set_TopOffset(pick(4));
       }},
      {"edge of a form",
       [&] {
         const auto form = any<Form>();
         if (const auto face = form ? faceOf(form) : nullptr)
           form->AddEdge(face->get_Reference(), face->Evaluate(UV(0.5, 0.5)));
       }},
      {"form that becomes lines",
       [&] {
         // The form is gone afterwards and its lines remain, so later steps may find no form at
         // all.
         if (const auto form = any<Form>()) FormUtils::DissolveForms(document, {form->get_Id()});
       }},
      {"point",
       [&] {
         const auto point = create->NewReferencePoint(spot());
         if (const auto form = any<Form>(); form && pick(2)) stand(point, form);
       }},
      {"curve through points",
       [&] {
         const auto points = New<ReferencePointArray>();
         // Two or three draws. The array gets shorter when there is no point yet, and the same
         // point may come twice.
         for (int i = 2 + pick(2); i > 0; --i)
           if (const auto point = any<ReferencePoint>()) points->Append(point);
         create->NewCurveByPoints(points);
       }},
      {"divided surface",
       [&] {
         if (const auto face = faceOf(any<Form>())) create->NewDividedSurface(face->get_Reference());
       }},
      {"sweep",
       [&] {
         const auto path = New<CurveArray>();
         // The corner is kept, so that a second line begins exactly where the first one ends.
         const XYZ corner = spot();
         path->Append(Line::get_Bound(spot(), corner));
         if (pick(2)) path->Append(Line::get_Bound(corner, spot()));
         create->NewSweep(pick(3), path, planeAt(0), section(), pick(2), ProfilePlaneLocation(pick(3)));
       }},
      {"swept blend", [&] { create->NewSweptBlend(pick(3), curve(), planeAt(0), section(), section()); }},
      {"form that turns",
       [&] {
         const auto axis = create->NewModelCurve(Line::get_Bound(spot(), spot()), planeAt(0));
         create->NewRevolveForms(pick(4), drawn(outline(), 0), axis->get_GeometryCurve()->get_Reference(), 0,
                                 1 + pick(5));
       }},
      {"solids that become one",
       [&] {
         const auto members = New<CombinableElementArray>();
         // One to three draws; the same solid may come more than once.
         for (int i = pick(3); i >= 0; --i)
           if (const auto one = any<GenericForm>()) members->Append(one);
         document->CombineElements(members);
       }},
      {"solids that part",
       [&] {
         const auto members = New<CombinableElementArray>();
         // Without a combination the array stays empty, and the call is made with that.
         if (const auto all = any<GeomCombination>()) members->Append(all);
         document->SeparateElements(members);
       }},
      {"symbol and control",
       [&] {
         create->NewSymbolicCurve(curve(), planeAt(0));
         create->NewControl(ControlShape(pick(4)), any<View>(), spot());
       }},
      {"letters",
       [&] { create->NewModelText("Text", nullptr, planeAt(0), spot(), HorizontalAlign(pick(3)), 1 + pick(3)); }},
      {"connector",
       [&] {
         // The two kinds of form have different handle types, so one is turned into Ref<Element>
         // to give the choice a common type.
         const auto face = faceOf(pick(2) ? Ref<Element>(any<GenericForm>()) : any<Form>());
         if (face) create->NewDuctConnector(face->get_Reference(), Mechanical::DuctSystemType(1 + pick(3)));
       }},
      {"radius",
       [&] {
         const XYZ a = spot(), b = spot();
         // The third point is the middle of a and b, moved by 3: for (0, 0, 0) and (10, 0, 0) it
         // is (5, 3, 0). That bends the arc unless a and b lie along y.
         const auto arc = create->NewModelCurve(application->get_Create()->NewArc(a, b, (a + b) / 2 + XYZ(0, 3, 0)),
                                                planeAt(0));
         const auto made = create->NewRadialDimension(any<View>(), New<Reference>(arc), a);
         if (pick(2)) made->set_Label(anyParameter());
       }},
      {"where a form is seen",
       [&] {
         const auto form = any<GenericForm>();
         if (!form) return;
         const auto seen = New<FamilyElementVisibility>(FamilyElementVisibilityType::Model);
         seen->set_IsShownInCoarse(pick(2));
         seen->set_IsShownInPlanRCPCut(pick(2));
         form->SetVisibility(seen);
       }},
      {"line", [&] { create->NewModelCurve(curve(), planeAt(0)); }},
      {"plane", [&] { create->NewReferencePlane(spot(), spot(), XYZ(0, 0, 1), nullptr); }},
      {"dimension with a label",
       [&] {
         const auto references = New<ReferenceArray>();
         // Up to two planes, perhaps the same one twice, so the dimension may be asked for with
         // too few references.
         for (int i = 0; i < 2; ++i)
           if (const auto plane = any<ReferencePlane>()) references->Append(New<Reference>(plane));
         const XYZ at = spot();
         // The line runs along (0, 1, 0) or (1, 1, 0); the fixed 1 keeps it from having no length.
         const auto made = create->NewLinearDimension(any<View>(), Line::get_Bound(at, at + XYZ(pick(2), 1, 0)),
                                                      references);
         if (made) made->set_Label(anyParameter());
       }},
      {"family parameter",
       [&] {
         // Names run from P0 to P8. New parameters, renamed ones and formulas draw from the same
         // nine, so names collide and formulas find their parameter often.
         document->get_FamilyManager()->AddParameter(String("P" + std::to_string(pick(9))),
                                                     BuiltInParameterGroup::PG_GEOMETRY,
                                                     pick(3) ? ParameterType::Length : ParameterType::YesNo, pick(2));
       }},
      {"value or formula",
       [&] {
         const auto manager = document->get_FamilyManager();
         const auto parameter = anyParameter();
         if (pick(2)) manager->Set(parameter, 1.0 + pick(20));
         else manager->SetFormula(parameter, String("P" + std::to_string(pick(9)) + " * 2"));
       }},
      {"what a family parameter is",
       [&] {
         const auto manager = document->get_FamilyManager();
         const auto parameter = anyParameter();
         switch (pick(6)) {
           case 0:
             return manager->RemoveParameter(parameter);
           case 4:
             return pick(2) ? manager->MakeReporting(parameter) : manager->MakeNonReporting(parameter);
           case 5:
             return manager->SetParameterLocked(parameter, pick(2));
           case 1:
             return manager->MakeInstance(parameter);
           case 2:
             return manager->MakeType(parameter);
           // Stands for the draw of 3; the order of the cases has no meaning.
           default:
             manager->RenameParameter(parameter, String("P" + std::to_string(pick(9))));
         }
       }},
      {"parameter that follows one of the family",
       [&] {
         const auto manager = document->get_FamilyManager();
         const auto form = pick(2) ? Ref<Element>(any<GenericForm>()) : any<Form>();
         if (!form) return;
         // Takes the first parameter that can be associated and also wins a draw: the first such
         // one in half of the cases, the second in a quarter. None may win, and then nothing
         // happens.
         for (const Ref<Parameter>& p : form->get_Parameters())
           if (manager->CanElementParameterBeAssociated(p) && pick(2))
             return manager->AssociateElementParameterToFamilyParameter(p, anyParameter());
       }},
      {"type of the family",
       [&] {
         const auto manager = document->get_FamilyManager();
         // With even draws, two of three steps make a type, one of six deletes the current one,
         // and one of six goes to the first in the set.
         if (pick(3)) manager->NewType(String("T" + std::to_string(pick(99))));
         else if (pick(2)) manager->DeleteCurrentType();
         else if (const auto all = manager->get_Types(); !all->get_IsEmpty()) manager->set_CurrentType(*all->begin());
       }},
      {"load it into a project",
       [&] {
         // The history runs in the family, so the project, another document, needs a transaction
         // of its own for what is placed there.
         Transaction t(project, "Load");
         t.Start();
         const auto family = document->LoadFamily(project, New<TarsilUIFamilyLoadOptions>());
         // A family without any type has no symbol to place; then it is just loaded.
         if (!family->get_Symbols()->get_IsEmpty())
           project->get_Create()->NewFamilyInstance(spot(), *family->get_Symbols()->begin(), level,
                                                    Structure::StructuralType::NonStructural);
         t.Commit();
       }},
  };
};

TEST_F(AnyFamily, EveryStateComesBack) { expectEveryStateBack(20); }

// As any other element, from the model: the next formula is read before the family is renewed.
TEST_F(AnyFamily, LosesAParameterWhereItIsDeleted) {
  changed([&] {
    const auto manager = document->get_FamilyManager();
    // The value is read through the current type at the end, so the family needs a type first.
    manager->NewType("One");
    const auto add = [&](const char* name) {
      return manager->AddParameter(name, BuiltInParameterGroup::PG_GEOMETRY, ParameterType::Length, false);
    };
    const auto gone = add("Gone"), kept = add("Kept");
    // Removes the element through the engine and not through the manager, which therefore has to
    // notice that its parameter is gone.
    document->native().remove({gone->get_Id()});
    manager->SetFormula(kept, "2 * 3'");
    // The formula says 3', three feet, and lengths are answered in feet, so 2 * 3 gives 6.
    EXPECT_EQ(manager->get_CurrentType()->AsDouble(kept), 6);
    EXPECT_FALSE(manager->get_Parameter("Gone"));
  });
}
