// Drawn curves, the planes under them, and what makes them.
#include "interface/DB/sketches/CurveElement.h"
#include "engine/datums/RefPlane.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/templates/family.h"
#include "engine/views/ViewKinds.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/styles/GraphicsStyle.h"
#include "interface/DB/views/View.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/walls/Wall.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

static const double kPi = std::acos(-1);

// The tests share a document, its factory and a first view. inFamily replaces the first two but
// leaves plan pointing at a view of the old document, so tests in families call first<View>()
// again.
struct DrawnCurves : TestModel {
  Ref<Creation::ItemFactoryBase> create = document->get_Create();
  Ref<View> plan = first<View>();
  Ref<Line> line(const XYZ& from, const XYZ& to) { return Line::get_Bound(from, to); }
  // Runs around the origin in the horizontal plane, from angle 0 to the given angle in radians. So
  // arc(2, 1) has length 2, and arc(3, 2 * kPi) is a full turn.
  Ref<Arc> arc(double radius, double to) {
    return Creation::Application().NewArc({}, radius, 0, to, {1, 0, 0}, {0, 1, 0});
  }
  // Adds a plane to the document with each call, so the tests call it inside changed. By default
  // it is horizontal through the origin.
  Ref<SketchPlane> plane(const XYZ& normal = {0, 0, 1}, const XYZ& origin = {}) {
    return create->NewSketchPlane(New<Plane>(normal, origin));
  }
  // The factory belongs to its document, so both must be replaced together. Otherwise new curves
  // would still go to the document before.
  void inFamily(BuiltInCategory category) {
    document = newFamilyOf(category);
    create = document->get_FamilyCreate();
  }
  // Expects f to throw exactly X with exactly this message, and to leave the document as it was.
  // Argument exceptions add the line with the parameter name to their message, so it has to be
  // spelled out in the expected text.
  template<class X = InvalidOperationException> void refuses(const char* message, const std::function<void()>& f) {
    const std::string before = pictureOf(document->native());
    EXPECT_EQ(thrownBy<X>(f).get_Message(), message);
    // Compared with == inside EXPECT_TRUE so that a failure prints the message and not two whole
    // pictures of the document.
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  }
};

TEST_F(DrawnCurves, AreReplacedByTheirKind) {
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    const auto side = as<ModelLine>(create->NewModelCurve(line({}, {9, 0, 0}), ground));
    const auto next = as<ModelLine>(create->NewModelCurve(line({9, 0, 0}, {9, 5, 0}), ground));
    const auto round = as<ModelArc>(create->NewModelCurve(arc(2, 1), ground));
    ASSERT_TRUE(side && next && round);
    // Both curves are bound, so only the kind can be at fault.
    refuses<ArgumentException>("Invalid curve type.\nParameter name: curve",
                               [&] { side->set_GeometryCurve(arc(2, 1)); });
    // A line for a line, so the kind passes and the bounds decide.
    refuses<ArgumentException>("Curve is of invalid bound type.\nParameter name: curve", [&] {
      side->set_GeometryCurve(Line::get_Unbound({}, {1, 0, 0}));
    });
    // Kind and bounds are right, but the end at height 1 leaves the ground plane. The failure thus
    // comes from within the change, and refuses shows that it was undone.
    refuses("Document regeneration failed.", [&] { side->set_GeometryCurve(line({}, {9, 0, 1})); });
    // The end moves from (9,0,0) to (7,1,0). The start of next was at that point and must follow,
    // while its far end stays at (9,5,0).
    side->set_GeometryCurve(line({0, 1, 0}, {7, 1, 0}));
    EXPECT_TRUE(next->get_GeometryCurve()->get_EndPoint(0).IsAlmostEqualTo({7, 1, 0})) << "they still meet";
    EXPECT_TRUE(next->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({9, 5, 0}));
    // The same line the other way round. The point where the two meet is now the start of side, so
    // next must stay at (7,1,0) and not follow the end to (0,1,0).
    side->set_GeometryCurve(line({7, 1, 0}, {0, 1, 0}));
    EXPECT_TRUE(next->get_GeometryCurve()->get_EndPoint(0).IsAlmostEqualTo({7, 1, 0})) << "only turned round";

    // Given as a bound arc of one turn and stored as a circle, whose length is 2 pi times 3.
    round->set_GeometryCurve(arc(3, 2 * kPi));
    EXPECT_FALSE(round->get_GeometryCurve()->get_IsBound()) << "one turn closes it";
    EXPECT_NEAR(round->get_GeometryCurve()->get_Length(), 6 * kPi, 1e-9);
    EXPECT_TRUE(round->get_GeometryCurve()->get_IsReadOnly());
    EXPECT_EQ(round->get_GeometryCurve()->get_Reference()->get_ElementId(), round->get_Id());
    EXPECT_TRUE(as<LocationCurve>(side->get_Location()));
  });
}

TEST_F(DrawnCurves, LieInTheirPlanes) {
  const auto wall = changed([&] { return newWall(); });
  changed([&] {
    // One plane to start from, one parallel to it at height 4, and one at a right angle to both.
    const Ref<SketchPlane> ground = plane(), above = plane({0, 0, 1}, {0, 0, 4}), upright = plane({1, 0, 0});
    EXPECT_TRUE(ground->get_Plane()->get_IsReadOnly());
    EXPECT_EQ(ground->get_PlaneReference()->get_ElementId(), ground->get_Id());
    const Ref<ModelCurve> drawn = create->NewModelCurve(line({}, {9, 0, 0}), ground);
    // The normals (0,0,1) and (1,0,0) have a cross product of length 1, far from parallel.
    refuses("The curves cannot be set to the new sketch plane as they do not share the same orientation.",
            [&] { drawn->set_SketchPlane(upright); });
    // The curve is carried to the new plane, so its end goes from (9,0,0) to (9,0,4).
    drawn->set_SketchPlane(above);
    EXPECT_EQ(drawn->get_SketchPlane()->get_Id(), above->get_Id());
    EXPECT_TRUE(drawn->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({9, 0, 4}));
    refuses<ArgumentException>("Curve must be in the plane\nParameter name: pCurveCopy", [&] {
      create->NewModelCurve(line({}, {9, 0, 4}), ground);
    });
    refuses<ArgumentException>("Curve must be bound.\nParameter name: geometryCurve", [&] {
      create->NewModelCurve(Line::get_Unbound({}, {1, 0, 0}), ground);
    });
    // An empty array is refused with an empty message, so only the type tells what happened.
    refuses<ArgumentException>("", [&] { create->NewModelCurveArray(New<CurveArray>(), ground); });

    // One of a view comes from any parallel plane, and stays in that of its view.
    const Ref<DetailCurve> detail = create->NewDetailCurve(plan, line({0, 0, 7}, {1, 0, 7}));
    // The line was given at height 7 and lands at height 0, in the plane of the view.
    EXPECT_TRUE(as<DetailLine>(detail)->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({1, 0, 0}));
    EXPECT_EQ(detail->get_OwnerViewId(), plan->get_Id());
    // A Hermite spline has no detail class of its own, so this goes through the table entry that
    // makes a plain DetailCurve.
    const auto wave = application->get_Create()->NewHermiteSpline({XYZ(), XYZ(1, 1, 0), XYZ(2, 0, 0)}, false);
    EXPECT_TRUE(create->NewDetailCurve(plan, wave));
    EXPECT_FALSE(detail->get_SketchPlane()->get_IsSuitableForModelElements());
    // The plane above is parallel to that of the view and the curve is in no sketch, so both
    // earlier checks pass and the refusal is that of DetailCurve itself.
    refuses(
        "A detail curve's sketch plane cannot be modified.  Instead create a new detail curve in the target view using "
        "Document.Create.NewDetailCurve(Curve, View)",
        [&] { detail->set_SketchPlane(above); });
    refuses("This sketch plane can only be used for detail elements.", [&] {
      create->NewModelCurve(line({}, {9, 0, 0}), detail->get_SketchPlane());
    });
    // It rises from height 0 to 7, so it is not parallel to the view. The line that lay wholly at
    // height 7 was accepted.
    refuses<ArgumentException>("Curve must be in the plane\nParameter name: curve", [&] {
      create->NewDetailCurve(plan, line({}, {1, 0, 7}));
    });
    refuses<ArgumentException>("View does not and may not contain a fixed sketch plane.\nParameter name: view", [&] {
      create->NewDetailCurve(first<View3D>(), line({}, {1, 0, 0}));
    });
    refuses<ArgumentException>("Array is empty.\nParameter name: geometryCurveArray",
                               [&] { create->NewDetailCurveArray(nullptr, New<CurveArray>()); });
    // Of the move by (0,2,5) only the part within the view's plane is kept: (1,0,0) becomes
    // (1,2,0), and the 5 is dropped.
    document->Move(detail, {0, 2, 5});
    document->Regenerate();
    EXPECT_TRUE(detail->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({1, 2, 0}));

    // And one on a face goes with it.
    const Ref<Reference> side = HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior).at(0);
    const auto face = as<PlanarFace>(wall->GetGeometryObjectFromReference(side));
    // The exterior face lies half the wall's width away from its middle, on the side that the
    // orientation points to. The curve must lie exactly in that face to be accepted.
    const double y = wall->get_Width() / 2 * wall->get_Orientation().get_Y();
    const Ref<ModelCurve> onWall = create->NewModelCurve(line({1, y, 1}, {4, y, 2}), create->NewSketchPlane(face));
    // Only the wall is moved. The curve follows through its sketch plane, which was made from the
    // face, so its y grows by the same 3.
    document->Move(wall, {0, 3, 0});
    document->Regenerate();
    EXPECT_TRUE(onWall->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({4, y + 3, 2}));
  });
}

// Enough of them that anything quadratic would be felt.
TEST_F(DrawnCurves, AreMadeOneByOneByTheThousand) {
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    // Each line starts where the one before ended, so every new one meets a neighbour in a row
    // that keeps growing. There are 20,000 curves in all and no expectations; the time taken is
    // the test.
    for (int i = 0; i < 10'000; ++i) {
      create->NewModelCurve(line({i * 1.0, 0, 0}, {i + 1.0, 0, 0}), ground);
      create->NewDetailCurve(plan, line({i * 1.0, 0, 0}, {i + 1.0, 0, 0}));
    }
  });
}

TEST_F(DrawnCurves, ComeAllOrNone) {
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    const auto curves = New<CurveArray>();
    for (int i = 0; i < 3; ++i) curves->Append(line({0, i * 1.0, 0}, {5, i * 1.0, 0}));
    const Ref<ModelCurveArray> made = create->NewModelCurveArray(curves, ground);
    EXPECT_EQ(made->get_Size(), 3);
    EXPECT_TRUE(made->get_IsReadOnly());
    EXPECT_EQ(create->NewDetailCurveArray(plan, curves)->get_Size(), 3);
    // The first three curves are still good and only this fourth one leaves the plane. The refusal
    // below must therefore leave none of the three behind.
    curves->Append(line({}, {0, 0, 1}));
    refuses<ArgumentException>("Curve must be in the plane\nParameter name: pCurveCopy",
                               [&] { create->NewModelCurveArray(curves, ground); });
  });
}

TEST_F(DrawnCurves, TakeAnyStyleOfLinesInAProject) {
  changed([&] {
    const Ref<ModelCurve> drawn = create->NewModelCurve(line({}, {9, 0, 0}), plane());
    EXPECT_EQ(as<GraphicsStyle>(drawn->get_LineStyle())->get_GraphicsStyleCategory()->get_Name(), String("Lines"));
    const Ref<Categories> categories = document->get_Settings()->get_Categories();
    // The subcategory is made after the curve, which shows that the styles on offer are not
    // settled when the curve is drawn.
    const Ref<Category> dashed = categories->NewSubcategory(categories->get_Item("Lines"), "Dashed");
    const auto wanted = dashed->GetGraphicsStyle(GraphicsStyleType::Projection);
    bool offered = false;
    for (const Ref<Element>& style : drawn->get_LineStyles()) offered |= style->get_Id() == wanted->get_Id();
    EXPECT_TRUE(offered);
    drawn->set_LineStyle(wanted);
    EXPECT_EQ(drawn->get_LineStyle()->get_Id(), wanted->get_Id());
    // The parameter and the property must show the same style.
    EXPECT_EQ(drawn->get_Parameter(BuiltInParameter::BUILDING_CURVE_GSTYLE)->AsElementId(), wanted->get_Id());
    // A real graphics style, but of walls and not of lines, so the edit refuses it. The next
    // attempt passes the curve itself, which is no style at all.
    const auto ofWalls = categories->get_Item("Walls")->GetGraphicsStyle(GraphicsStyleType::Projection);
    refuses("Document regenratioin failed.", [&] { drawn->set_LineStyle(ofWalls); });
    refuses("Document regenratioin failed.", [&] { drawn->set_LineStyle(drawn); });

    // What only families have.
    EXPECT_FALSE(drawn->GetVisibility());
    // Already its role, so this returns before the family check. Web on the next line gets as far
    // as that check and is refused.
    drawn->set_TrussCurveType(TrussCurveType::NonTrussCurve);
    refuses("Curve may only be made into a truss curve in a truss family document.",
            [&] { drawn->set_TrussCurveType(TrussCurveType::Web); });
    refuses("This property is accessible only in family document.", [&] { drawn->get_Subcategory(); });
    refuses("The attempted operation is only permitted in family document.", [&] { drawn->ChangeToReferenceLine(); });
    refuses("Visibility is accessible only in family document.",
            [&] { drawn->SetVisibility(New<FamilyElementVisibility>(FamilyElementVisibilityType::Model)); });
    refuses(
        "Document.FamilyCreate can only be used in the Tarsil Family Editor. Use Document.Create with project "
        "documents.",
        [&] { document->get_FamilyCreate(); });
  });
}

TEST_F(DrawnCurves, StandForAFamily) {
  inFamily(BuiltInCategory::OST_Furniture);
  EXPECT_TRUE(document->get_IsFamilyDocument() && document->get_OwnerFamily());
  // The counterpart of the project test: a family document gives only its FamilyCreate, and a
  // project only its Create.
  EXPECT_THROW(document->get_Create(), InvalidOperationException);
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    const Ref<ModelCurve> drawn = create->NewModelCurve(line({}, {9, 0, 0}), ground);
    const auto symbol = as<Creation::FamilyItemFactory>(create)->NewSymbolicCurve(line({}, {0, 4, 0}), ground);
    // A furniture family takes model and symbolic curves but no detail curves; the family of
    // detail components at the end is the other way about.
    refuses("The attempted operation is not permitted in this type of family.", [&] {
      create->NewDetailCurve(first<View>(), line({}, {1, 0, 0}));
    });

    const auto visibility = symbol->GetVisibility();
    EXPECT_EQ(visibility->get_VisibilityType(), FamilyElementVisibilityType::ViewSpecific);
    visibility->set_IsShownOnlyWhenCut(true);
    visibility->set_IsShownInCoarse(false);
    visibility->set_IsShownInMedium(false);
    // Coarse and medium are off already, so fine is the last level left and must stay on.
    refuses("Cannot make this element invisible in all levels of detail.",
            [&] { visibility->set_IsShownInFine(false); });
    refuses("Cannot set this property in view specific visibility.",
            [&] { visibility->set_IsShownInTopBottom(false); });
    // The edited visibility is handed back to the symbol before the symbol is asked again.
    symbol->SetVisibility(visibility);
    EXPECT_TRUE(symbol->GetVisibility()->get_IsShownOnlyWhenCut());
    EXPECT_FALSE(symbol->GetVisibility()->get_IsShownInMedium());
    // A view specific visibility for a model curve is refused while its record is being fetched,
    // hence an InvalidOperationException. The opposite mistake below meets the symbolic curve's
    // own check and gives an ArgumentException.
    refuses("Cannot assign a model visibility to the view specific one and vice versa.",
            [&] { drawn->SetVisibility(visibility); });
    refuses<ArgumentException>("Invalid visibility type.\nParameter name: visibility",
                               [&] { symbol->SetVisibility(drawn->GetVisibility()); });
    symbol->set_ReferenceType(ReferenceType::StrongReference);
    symbol->set_IsDrawnInForeground(true);
    EXPECT_EQ(symbol->get_Parameter(BuiltInParameter::HEAD_ON_PLACEMENT_METHOD)->AsInteger(), 1);
    // The value 3 is no member of ReferenceType. Only the type of the exception is compared here.
    EXPECT_THROW(symbol->set_ReferenceType(ReferenceType(3)), ArgumentOutOfRangeException);

    const Ref<Categories> categories = document->get_Settings()->get_Categories();
    const Ref<Category> legs = categories->NewSubcategory(categories->get_Item("Furniture"), "Legs");
    // No subcategory has been set, so the curve is drawn as its family's own category and the
    // answer is null.
    EXPECT_FALSE(drawn->get_Subcategory());
    drawn->set_Subcategory(legs->GetGraphicsStyle(GraphicsStyleType::Projection));
    EXPECT_EQ(drawn->get_Subcategory()->get_GraphicsStyleCategory()->get_Name(), String("Legs"));
    // The style exists, but it belongs to Levels and is not among the possible styles of a curve
    // in this family.
    refuses("The input subcategory is illegal.", [&] {
      drawn->set_Subcategory(categories->get_Item("Levels")->GetGraphicsStyle(GraphicsStyleType::Projection));
    });
    EXPECT_EQ(drawn->get_CurveElementType(), CurveElementType::ModelCurve);
    drawn->ChangeToReferenceLine();
    // The wrapper made before the change is still good, since it reads the kind from the engine at
    // each call.
    EXPECT_TRUE(drawn->get_IsReferenceLine());
    EXPECT_EQ(drawn->get_CurveElementType(), CurveElementType::ReferenceLine);
  });
  inFamily(BuiltInCategory::OST_Truss);
  changed([&] {
    // An arc, because it tells the roles apart: refused as a web, accepted as a chord.
    const Ref<ModelCurve> chord = create->NewModelCurve(arc(5, 1), plane());
    refuses("A web curve may only be linear.", [&] { chord->set_TrussCurveType(TrussCurveType::Web); });
    chord->set_TrussCurveType(TrussCurveType::TopChord);
    EXPECT_EQ(chord->get_TrussCurveType(), TrussCurveType::TopChord);
    // The role is TopChord by now, so this is a real change and not the early return for an equal
    // role.
    refuses("Can't change a truss curve to be a non-truss curve",
            [&] { chord->set_TrussCurveType(TrussCurveType::NonTrussCurve); });
  });
  inFamily(BuiltInCategory::OST_DetailComponents);
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    refuses("The attempted operation is not permitted in this type of family.", [&] {
      create->NewModelCurve(line({}, {1, 0, 0}), ground);
    });
    // Levels are refused here by the same rule as model curves, while the detail curve below is
    // accepted.
    refuses("The attempted operation is not permitted in this type of family.", [&] { create->NewLevel(9); });
    EXPECT_TRUE(create->NewDetailCurve(first<View>(), line({}, {1, 0, 0})));
  });
}

TEST_F(DrawnCurves, AreFoundInTheSketchThatTheyBelongTo) {
  const auto sketch = changed([&] {
    const Ref<Wall> user = newWall();  // whatever it is made for
    eng::ADocument& model = document->native();
    const auto& ground = model.at<eng::SketchPlane>(eng::SketchPlane::on(level->native()));
    const auto& made = model.at<eng::Sketch>(eng::Sketch::create(user->native(), ground));
    // A right triangle with sides of 4, 3 and 5, which makes the 12 expected around it.
    const eng::geo::Vec corners[]{{0, 0, 0}, {4, 0, 0}, {4, 3, 0}};
    // Each side is turned round while their order stays, so no side ends where the next begins:
    // the first now runs from (4,0,0) to (0,0,0), the second from (4,3,0) to (4,0,0). The profile
    // must still come out as one loop.
    for (const auto& side : eng::geo::CurveLoop::polygon(corners).curves) made.draw(side.reversed());
    return wrap<Sketch>(&made);
  });
  EXPECT_EQ(sketch->get_SketchPlane()->get_Name(), level->get_Name());
  const Ref<CurveArrArray> profile = sketch->get_Profile();
  ASSERT_EQ(profile->get_Size(), 1);
  double around = 0;
  for (const Ref<DB::Curve>& c : profile->get_Item(0)) {
    // A curve of the profile leads back through its reference to the element that was drawn, not
    // to the sketch.
    const auto drawn = as<ModelLine>(c->get_Reference()->get_Element());
    ASSERT_TRUE(drawn);
    EXPECT_EQ(drawn->get_GeometryCurve()->get_Length(), c->get_Length());
    around += c->get_Length();
  }
  EXPECT_DOUBLE_EQ(around, 12);
  const auto side = as<ModelLine>(profile->get_Item(0)->get_Item(0)->get_Reference()->get_Element());
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    // The ground is parallel to the level's plane, so the orientation check passes and belonging
    // to a sketch is what stops it.
    refuses("The curve belongs to a sketched-based element, and cannot be modified independently.",
            [&] { side->set_SketchPlane(ground); });
    // With one side gone the other two no longer close, yet the profile is still given, as a row
    // of 2.
    document->Delete(side);
    EXPECT_EQ(sketch->get_Profile()->get_Item(0)->get_Size(), 2) << "a row that is open";
    // The range is evaluated once, before the first deletion, so the loop keeps to that array
    // while the elements behind it go.
    for (const Ref<DB::Curve>& c : sketch->get_Profile()->get_Item(0))
      document->Delete(c->get_Reference()->get_Element());
    // With no curves left there is no loop to give, and an exception comes in place of an empty
    // array.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { sketch->get_Profile(); }).get_Message(),
              "Sketch loops cannot be obtained.");
  });
}

TEST_F(DrawnCurves, EndRoomsWhereNoWallStands) {
  changed([&] {
    // Taken afresh because create is held as the base of both factories, while the calls below are
    // made on the type that get_Create returns.
    const auto factory = document->get_Create();
    // Hides the fixture's plan on purpose of the level: the view is made on level, which the
    // curves are expected to report as theirs further down.
    const Ref<View> plan = factory->NewViewPlan("Rooms", level, ViewPlanType::FloorPlan);
    const Ref<SketchPlane> ground = plane();
    const auto curves = New<CurveArray>();
    refuses<ArgumentException>("curves should have 1 curve at least!",
                               [&] { factory->NewRoomBoundaryLines(ground, curves, plan); });
    curves->Append(line({}, {9, 0, 0}));
    curves->Append(line({9, 0, 0}, {9, 5, 0}));
    // The array holds two curves by now, so the missing view is the only thing wrong.
    refuses<ArgumentNullException>("Value cannot be null.\nParameter name: view can't be null!",
                                   [&] { factory->NewRoomBoundaryLines(ground, curves, nullptr); });
    const auto made = factory->NewRoomBoundaryLines(ground, curves, plan);
    ASSERT_EQ(made->get_Size(), 2);
    EXPECT_EQ(made->get_Item(1)->get_CurveElementType(), CurveElementType::RoomSeparation);
    EXPECT_EQ(made->get_Item(1)->get_Level()->get_Id(), level->get_Id());
    // The same curves, plane and view serve a second time, since the factory draws new elements
    // from them. Only the kind of the result differs.
    EXPECT_EQ(factory->NewSpaceBoundaryLines(ground, curves, plan)->get_Item(0)->get_CurveElementType(),
              CurveElementType::SpaceSeparation);
  });
}
