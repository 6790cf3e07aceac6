/*
 * Checks the conversion of curves between model, detail and symbolic form, in a project and in a
 * family. The fixture supplies a plan view, a transaction and helpers that draw curves and gather
 * them into arrays. One test follows curves into a view and back, one goes through the refusals
 * and compares the document before and after, and one repeats the round trip in a family. Project
 * tests call start before they draw; the family test calls inFamily first, which replaces both the
 * document and the plan.
 */
#include "engine/datums/RefPlane.h"
#include "engine/templates/family.h"
#include "engine/views/ViewKinds.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The transaction is built on the document that exists when the fixture is made. It does not
// follow the switch in inFamily, so start belongs to the project tests.
struct ConvertedCurves : TestModel {
  Ref<View> plan = first<View>();
  Transaction open{document, "Convert"};
  void start() { open.Start(); }
  void inFamily() {
    document = newFamilyOf(BuiltInCategory::OST_Furniture);
    // The earlier plan belongs to the project, so it has to be looked up again in the new family.
    plan = first<View>();
  }
  Ref<ModelCurve> draw(const Ref<Creation::ItemFactoryBase>& create, const Ref<Curve>& curve, const XYZ& normal,
                       const XYZ& origin) {
    // The plane is made for this one curve. Callers pass a normal and an origin for which the
    // curve lies in the plane.
    return create->NewModelCurve(curve, create->NewSketchPlane(New<Plane>(normal, origin)));
  }
  template<class Array, class C> static Ref<Array> all(std::initializer_list<Ref<C>> curves) {
    auto array = New<Array>();
    for (const auto& c : curves) array->Append(c);
    return array;
  }
  static XYZ endOf(const Ref<CurveElement>& c, int end) { return c->get_GeometryCurve()->get_EndPoint(end); }
};

TEST_F(ConvertedCurves, GoIntoAViewAndComeBack) {
  start();
  const auto create = document->get_Create();
  // The line rises from z 5 to z 9 with y at 0 throughout, so it lies in the plane through the
  // origin whose normal is the y axis.
  const auto slope = draw(create, Line::get_Bound({0, 0, 5}, {3, 0, 9}), {0, 1, 0}, {});
  const auto arc = draw(create, Creation::Application().NewArc({0, 0, 7}, 2, 0, 1, {1, 0, 0}, {0, 1, 0}), {0, 0, 1},
                        {0, 0, 7});
  // The id is kept apart because the element is expected to be gone after the conversion.
  const ElementId old = slope->get_Id();
  const auto details = document->ConvertModelToDetailCurves(plan, all<ModelCurveArray, ModelCurve>({slope, arc}));
  ASSERT_EQ(details->get_Size(), 2);
  EXPECT_TRUE(details->get_IsReadOnly());
  EXPECT_FALSE(document->get_Element(old)) << "it has become another";
  const Ref<DetailCurve> line = details->get_Item(0);
  EXPECT_TRUE(as<DetailLine>(line) && as<DetailArc>(details->get_Item(1)));
  EXPECT_EQ(line->get_OwnerViewId(), plan->get_Id());
  // The projection drops the height: (0,0,5) becomes (0,0,0) and (3,0,9) becomes (3,0,0), so a
  // sloping line of length 5 ends up with length 3.
  EXPECT_TRUE(endOf(line, 0).IsAlmostEqualTo({}) && endOf(line, 1).IsAlmostEqualTo({3, 0, 0}));

  const auto back = document->ConvertDetailToModelCurves(plan, details);
  ASSERT_EQ(back->get_Size(), 2);
  EXPECT_TRUE(as<ModelLine>(back->get_Item(0)));
  // A model line has no owner view, which shows as a default ElementId.
  EXPECT_EQ(back->get_Item(0)->get_OwnerViewId(), ElementId());
}

TEST_F(ConvertedCurves, StayWhatTheyAreWhenOneCannotGo) {
  start();
  const auto create = document->get_Create();
  const auto flat = draw(create, Line::get_Bound({0, 0, 5}, {3, 0, 5}), {0, 0, 1}, {0, 0, 5});
  // Seen from above, this line shrinks to a point: both ends project to (0,0), which is the too
  // short case.
  const auto upright = draw(create, Line::get_Bound({0, 0, 5}, {0, 0, 9}), {0, 1, 0}, {});
  // This arc stands in the xz plane, so the plan sees it edge on and cannot show it as an arc.
  const auto askew = draw(create, Creation::Application().NewArc({}, 2, 0, 1, {1, 0, 0}, {0, 0, 1}), {0, 1, 0}, {});
  const Ref<View> space = wrap<View>(document->native().only<eng::DBView3d>());
  // The picture is taken once, after the drawing, so each refusal is compared with the same state
  // and any leftover of an earlier one would show too.
  const std::string before = pictureOf(document->native());
  // The type_identity argument carries the expected exception type, so that the lambda can deduce
  // X from an ordinary call.
  const auto refuses = [&]<class X>(std::type_identity<X>, const char* message, const auto& f) {
    EXPECT_EQ(thrownBy<X>(f).get_Message(), message);
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  };
  // The convertible flat line goes first, so a refusal caused by the second curve also proves that
  // the first was not converted. The returned lambda copies what it captures, because view and
  // second end with this call.
  const auto toDetail = [&](const Ref<View>& view, const Ref<ModelCurve>& second) {
    return [=, this] { document->ConvertModelToDetailCurves(view, all<ModelCurveArray, ModelCurve>({flat, second})); };
  };
  refuses(std::type_identity<InvalidOperationException>(),
          "The projection of the lines in the given view are too short to create new Lines.", toDetail(plan, upright));
  refuses(std::type_identity<InvalidOperationException>(), "Some lines are not convertible in the given view.",
          toDetail(plan, askew));
  refuses(std::type_identity<ArgumentException>(), "Can't convert the line with given view", toDetail(space, flat));
  refuses(std::type_identity<InvalidOperationException>(), "This operation is not valid in project",
          [&] { document->ConvertModelToSymbolicCurves(plan, all<ModelCurveArray, ModelCurve>({flat})); });
  EXPECT_EQ(
      thrownBy<ArgumentNullException>([&] { document->ConvertSymbolicToModelCurves(plan, nullptr); }).get_ParamName(),
      "symbolicCurves");
  // An empty array is no error: nothing is impossible or too short, and the result is empty.
  EXPECT_EQ(document->ConvertModelToDetailCurves(plan, New<ModelCurveArray>())->get_Size(), 0);

  const auto details = document->ConvertModelToDetailCurves(plan, all<ModelCurveArray, ModelCurve>({flat}));
  // With the category hidden, the detail line made just above is refused by the visibility test,
  // which runs before the other tests of view and selection.
  document->get_Settings()->get_Categories()->get_Item("Lines")->set_Visible(plan, false);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { document->ConvertDetailToModelCurves(plan, details); }).get_Message(),
            "detailCurves are not visible in the given view");
}

TEST_F(ConvertedCurves, StandForAFamilyInItsViews) {
  inFamily();
  // The symbolic line is flattened onto the plan as a detail line would be: the end at (3,0,5)
  // arrives at (3,0,0). The last check uses an empty array, so the refusal can only come from the
  // kind of document and not from a line.
  changed([&] {
    const auto create = document->get_FamilyCreate();
    const auto line = draw(create, Line::get_Bound({0, 0, 5}, {3, 0, 5}), {0, 0, 1}, {0, 0, 5});
    const auto symbols = document->ConvertModelToSymbolicCurves(plan, all<ModelCurveArray, ModelCurve>({line}));
    ASSERT_EQ(symbols->get_Size(), 1);
    EXPECT_TRUE(endOf(symbols->get_Item(0), 1).IsAlmostEqualTo({3, 0, 0}));
    EXPECT_EQ(document->ConvertSymbolicToModelCurves(plan, symbols)->get_Size(), 1);
    EXPECT_THROW(document->ConvertModelToDetailCurves(plan, New<ModelCurveArray>()), InvalidOperationException);
  });
}
