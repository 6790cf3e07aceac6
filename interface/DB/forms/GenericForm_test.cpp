// The forms of families: what they enclose, what drives them, and how they are combined.
#include "interface/DB/forms/GenericForm.h"
#include <random>
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/graphics.h"
#include "engine/templates/family.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/refusals.h"
#include "runtime/enumerations/Forms.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Tests family forms through the public interface by building small bodies whose volume or extent
// can be worked out by hand, and comparing the engine's geometry with that figure. The fixture
// opens a furniture family for each test and offers helpers that turn plain numbers into outlines,
// planes and boxes. A test then changes offsets, sketch lines, axes or paths and measures again,
// so later figures depend on the edits before them. Refused calls are checked both for their
// message and for leaving the document as it was. One test goes below the interface and works on
// the engine's own document, with its transactions and undo.
static const double kPi = std::acos(-1);

struct Forms : TestModel {
  Ref<Creation::FamilyItemFactory> create;
  // The family must exist before its factory can be asked for, so the document is made first.
  void SetUp() override {
    document = newFamilyOf(BuiltInCategory::OST_Furniture);
    create = document->get_FamilyCreate();
  }
  // The loop starts at the corner (x, y) and, for a positive width and depth, runs
  // counterclockwise seen from above. All four corners share z, so a loop for a sketch on the
  // ground needs z = 0, while the top of a blend carries its height here.
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  static Ref<CurveArrArray> loops(const std::vector<Ref<CurveArray>>& all) {
    const auto made = New<CurveArrArray>();
    for (const auto& l : all) made->Append(l);
    return made;
  }
  // Centred on the origin: profile(2, 1) spans -1 to 1 and -0.5 to 0.5. The sweep volumes below
  // rely on this, since a centred profile gains on the outside of a mitred corner what it loses on
  // the inside, leaving area times path length.
  static Ref<SweepProfile> profile(double width, double height) {  // its middle stands on the path
    return New<CurveLoopsProfile>(loops({rectangle(-width / 2, -height / 2, width, height)}));
  }
  // Each call makes another sketch plane, and each passes through the origin whatever its normal.
  // Outlines drawn on it must therefore lie in a plane through the origin too.
  Ref<SketchPlane> plane(const XYZ& normal = {0, 0, 1}) { return create->NewSketchPlane(New<Plane>(normal, XYZ())); }
  // The height becomes the end offset above z = 0, so box(true, 0, 0, 4, 3, 2) encloses 24. A void
  // is measured by its own extent in the same way.
  Ref<Extrusion> box(bool isSolid, double x, double y, double width, double depth, double height) {
    return create->NewExtrusion(isSolid, loops({rectangle(x, y, width, depth)}), plane(), height);
  }
  // Measures the geometry the engine holds at this moment. After a document->Move the tests call
  // Regenerate first, so that the figure belongs to the new position.
  static double volume(const Ref<Element>& e) { return eng::geo::volumeOf(*e->native().getGeometry()); }
  // Refused, and the family is as it was.
  template<class X = InvalidOperationException> void refuses(const char* message, const std::function<void()>& f) {
    // The picture is taken before the call and compared afterwards, so a call that throws the
    // right exception but leaves something half made still fails. Comparing inside EXPECT_TRUE
    // makes a failure print the short message and not two whole pictures.
    const std::string before = pictureOf(document->native());
    EXPECT_TRUE(says<X>(message, f));
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  }
  // Expected where the arguments themselves are accepted but no valid body comes of them, such as
  // an extrusion of no height.
  const char* const notRenewed = "Document regeneration failed.";
};

TEST_F(Forms, AreDrawnOut) {
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    // The second loop lies inside the first and becomes a hole: (4 * 3 - 1 * 1) * 2 = 22.
    const Ref<Extrusion> table = create->NewExtrusion(true, loops({rectangle(0, 0, 4, 3), rectangle(1, 1, 1, 1)}),
                                                      ground, 2);
    EXPECT_TRUE(table->get_IsSolid() && table->get_Visible());
    EXPECT_DOUBLE_EQ(volume(table), 22);
    // The offsets are the two ends of the body, not a base and a height. Raising the start to 1
    // leaves 1 to 2, or 11. An end of -1 then lies below the start and the body spans -1 to 1,
    // which is 22 again.
    table->set_StartOffset(1);
    EXPECT_DOUBLE_EQ(volume(table), 11);
    table->set_EndOffset(-1);  // downwards
    EXPECT_DOUBLE_EQ(volume(table), 22);
    // The start is still 1, so both ends would fall together and enclose nothing.
    refuses(notRenewed, [&] { table->set_EndOffset(1); });
    refuses("Parameter setting failed.", [&] { table->set_EndOffset(NAN); });
    EXPECT_EQ(table->get_Sketch()->get_Profile()->get_Size(), 2);

    // It follows its lines, and goes where it is taken, whichever way it is turned.
    for (const Ref<DB::Curve>& c : table->get_Sketch()->get_Profile()->get_Item(0))
      if (c->get_EndPoint(0).get_X() == 4 && c->get_EndPoint(1).get_X() == 4)
        document->Move(c->get_Reference()->get_Element(), {1, 0, 0});
    // The right side of the outer loop has gone from x = 4 to x = 5 and its neighbours have
    // stretched with it. The area is now 5 * 3 - 1 = 14, and over a height of 2 that gives 28.
    document->Regenerate();
    EXPECT_DOUBLE_EQ(volume(table), 28);
    // Regenerates before reading the box, so each step below can be checked straight after its
    // change. The steps build on one another and cannot be reordered without new figures.
    const auto spans = [&](double from, double to) {
      document->Regenerate();
      const auto box = table->get_BoundingBox(nullptr);
      EXPECT_NEAR(box->get_Min().get_Z(), from, 1e-9);
      EXPECT_NEAR(box->get_Max().get_Z(), to, 1e-9);
    };
    spans(-1, 1);
    table->set_StartOffset(0);
    spans(-1, 0);
    document->Move(table, {0, 0, 5});
    spans(4, 5);
    // Half a turn about a line at height 5 carries the span 4 to 5 over to 5 to 6. The mirror
    // plane at the same height then brings it back, and the volume stays 14 * 1.
    document->Rotate(table, Line::get_Bound({0, 0, 5}, {1, 0, 5}), kPi);
    spans(5, 6);
    ElementTransformUtils::MirrorElement(document, table->get_Id(), New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 5)));
    for (const Ref<Element>& copy : {Ref<Element>(table)}) EXPECT_DOUBLE_EQ(volume(copy), 14);
    // Deletion reports everything that went, and the form itself is just one of the ten.
    EXPECT_EQ(document->Delete(table)->size(), 10u);

    refuses<ArgumentException>("The profile cannot be null or empty.\nParameter name: profile",
                               [&] { create->NewExtrusion(true, loops({}), ground, 2); });
    // The loop lies at z = 3 while the sketch plane is at z = 0.
    refuses<ArgumentException>("The input curve loop does not lie in a  plane.",
                               [&] { create->NewExtrusion(true, loops({rectangle(0, 0, 1, 1, 3)}), ground, 2); });
    refuses(notRenewed, [&] { create->NewExtrusion(true, loops({rectangle(0, 0, 4, 3)}), ground, 0); });
    // The inner loop runs from x = 3 to x = 5 and so crosses the outer side at x = 4, which leaves
    // no clear inside.
    refuses(notRenewed, [&] {
      create->NewExtrusion(true, loops({rectangle(0, 0, 4, 3), rectangle(3, 1, 2, 1)}), ground, 1);
    });
  });
}

TEST_F(Forms, AreOneBodyWhenCombined) {
  changed([&] {
    const Ref<Extrusion> block = box(true, 0, 0, 4, 3, 2), hole = box(false, 1, 1, 1, 1, 2),
                         wing = box(true, 4, 0, 1, 3, 2);
    const auto members = New<CombinableElementArray>();
    // The list is still empty here, and a combination needs two members.
    refuses<ArgumentOutOfRangeException>("members must contain at least two elements.\nParameter name: members",
                                         [&] { document->CombineElements(members); });
    members->Append(block);
    members->Append(hole);
    const Ref<GeomCombination> both = document->CombineElements(members);
    // The solid block is 24 and the void takes 1 * 1 * 2 from it.
    EXPECT_NEAR(volume(both), 22, 1e-9);
    EXPECT_EQ(both->get_AllMembers()->get_Size(), 2);
    EXPECT_EQ(block->get_Combinations()->get_Size(), 1);
    EXPECT_FALSE(wing->get_Combinations()->get_Size());
    // The block grows to 36 but the void stays 2 high, so 34 remains and the hole no longer goes
    // through.
    block->set_EndOffset(3);
    EXPECT_NEAR(volume(both), 34, 1e-9) << "it follows its members";

    // Only the id is kept for the later look-up, because the combination itself is about to go.
    const ElementId first = both->get_Id();
    const auto more = New<CombinableElementArray>();
    // A combination may itself be a member. Its forms pass into the new one and the old one
    // disappears, so the total is 34 + 4 * 0.. see 258.
    more->Append(both);
    more->Append(wing);
    const Ref<GeomCombination> all = document->CombineElements(more);
    // The wing adds 1 * 3 * 2 = 6 to the 34 already there.
    EXPECT_NEAR(volume(all), 40, 1e-9);
    const ElementId second = all->get_Id();
    EXPECT_FALSE(document->get_Element(first)) << "its members are in another now";
    // The list still names the block and the hole. Taking them out leaves the wing by itself,
    // which ends the combination, and the block is whole again at 4 * 3 * 3 = 36.
    document->SeparateElements(members);
    EXPECT_FALSE(document->get_Element(second)) << "one form alone is no combination";
    EXPECT_NEAR(volume(block), 36, 1e-9);
  });
}

TEST_F(Forms, BlendOneOutlineIntoAnother) {
  changed([&] {
    // The top outline comes first and the base second. The top offset is taken from the height of
    // the top loop, here 3.
    const Ref<Blend> stump = create->NewBlend(true, rectangle(1, 1, 2, 2, 3), rectangle(0, 0, 4, 4), nullptr);
    EXPECT_EQ(stump->get_TopOffset(), 3);
    // A frustum holds height / 3 times the sum of both areas and the root of their product: 16 + 4
    // + 8 = 28, so a height of 3 gives 28 and a height of 6 gives 56.
    EXPECT_NEAR(volume(stump), 3 * (16 + 8 + 4) / 3.0, 1e-9);
    stump->set_BottomOffset(-3);
    EXPECT_NEAR(volume(stump), 6 * (16 + 8 + 4) / 3.0, 1e-9);
    // The bottom is already at -3, so this would leave no height.
    refuses(notRenewed, [&] { stump->set_TopOffset(-3); });
    const Ref<VertexIndexPairArray> map = stump->GetVertexConnectionMap();
    EXPECT_EQ(map->get_Size(), 4);
    // Handing back the map just read must change nothing, although the connections are now set
    // explicitly.
    stump->SetVertexConnectionMap(map);
    EXPECT_NEAR(volume(stump), 6 * (16 + 8 + 4) / 3.0, 1e-9);
    refuses<ArgumentException>("The input map is empty.\nParameter name: vertexMap",
                               [&] { stump->SetVertexConnectionMap(New<VertexIndexPairArray>()); });
    const auto wrong = New<VertexIndexPairArray>();
    // Index 9 names no corner, as the outlines have four each.
    wrong->Append(New<VertexIndexPair>(0, 9));
    refuses(notRenewed, [&] { stump->SetVertexConnectionMap(wrong); });
    refuses<ArgumentException>("The top profile cannot be null and empty.\nParameter name: topProfile",
                               [&] { create->NewBlend(true, nullptr, rectangle(0, 0, 4, 4), nullptr); });

    std::vector<XYZ> square{{1, 1, 3}, {3, 1, 3}, {3, 3, 3}, {1, 3, 3}};
    const auto outline = [&](const Ref<CurveArray>& loop) { return New<CurveLoopsProfile>(loops({loop})); };
    // Four turns of the list bring the square back to its first order. After the fourth it is
    // reversed, so rounds 4 to 7 try the same four starts the other way round. The body must not
    // twist in any of them.
    for (int begun = 0; begun < 8; ++begun) {  // at any corner, and either way round
      EXPECT_NEAR(volume(create->NewBlend(true, loopOf(square), rectangle(0, 0, 4, 4), nullptr)), 28, 1e-9) << begun;
      std::vector<XYZ> flat;
      // The swept blend takes its height from a path 3 long, so its outlines are drawn flat at z =
      // 0. Both forms then enclose the same 28.
      for (const XYZ& corner : square) flat.emplace_back(corner.get_X(), corner.get_Y(), 0);
      EXPECT_NEAR(volume(create->NewSweptBlend(true, Line::get_Bound({0, 0, 0}, {3, 0, 0}), plane(),
                                               outline(rectangle(0, 0, 4, 4)), outline(loopOf(flat)))),
                  28, 1e-9)
          << begun;
      std::rotate(square.begin(), square.begin() + 1, square.end());
      if (begun == 3) std::reverse(square.begin(), square.end());
    }

    const auto triangle = [](double z) { return loopOf({{1, 1, z}, {3, 1, z}, {2, 3, z}}); };
    // Three corners meet four, so one corner of the triangle has to serve more than one of the
    // square. The areas are 2 at one end, 16 at the other and 8.5 halfway, which gives 3 / 6 * (2
    // + 4 * 8.5 + 16) = 26. Turning the body upside down must give the same.
    EXPECT_NEAR(volume(create->NewBlend(true, triangle(3), rectangle(0, 0, 4, 4), nullptr)), 26, 1e-9);
    EXPECT_NEAR(volume(create->NewBlend(true, rectangle(0, 0, 4, 4, 3), triangle(0), nullptr)), 26, 1e-9);
    // The same circle of radius 1 each time, cut into a given number of equal arcs. The cuts add
    // corners to be connected but do not alter the outline, so the volume must match that of the
    // uncut circle.
    const auto circle = [&](int pieces) {
      const auto loop = New<CurveArray>();
      for (int i = 0; i < pieces; ++i)
        loop->Append(application->get_Create()->NewArc(XYZ(2, 2, 3), 1, i * 2 * kPi / pieces,
                                                       (i + 1) * 2 * kPi / pieces, XYZ(1, 0, 0), XYZ(0, 1, 0)));
      return loop;
    };
    const double whole = volume(create->NewBlend(true, circle(1), rectangle(0, 0, 4, 4), nullptr));
    for (const int pieces : {2, 3, 4, 5}) {
      const Ref<Blend> funnel = create->NewBlend(true, circle(pieces), rectangle(0, 0, 4, 4), nullptr);
      EXPECT_NEAR(volume(funnel), whole, 1e-6) << pieces;
      // Connections that begin or end on a curved outline must also survive being read and set
      // again.
      funnel->SetVertexConnectionMap(funnel->GetVertexConnectionMap());
      EXPECT_NEAR(volume(funnel), whole, 1e-6) << pieces;
    }
    const auto lid = New<CurveArray>();  // with round corners
    for (int i = 0; i < 4; ++i) {
      // Each round draws one side and the corner after it, turned by a further quarter about (2,
      // 2). The side starts where the last arc ended, which keeps the loop closed.
      const double turn = i * kPi / 2, c = std::cos(turn), s = std::sin(turn);
      const auto at = [&](double x, double y) { return XYZ(2 + c * x - s * y, 2 + s * x + c * y, 3); };
      lid->Append(Line::get_Bound(at(-1.5, -2), at(1.5, -2)));
      // The third point is the middle of the arc. Its centre is at (1.5, -1.5) and its radius 0.5,
      // so the middle lies 0.5 * cos 45° = sqrt(0.125) away along both axes.
      lid->Append(application->get_Create()->NewArc(at(1.5, -2), at(2, -1.5),
                                                    at(1.5 + std::sqrt(0.125), -1.5 - std::sqrt(0.125))));
    }
    // Four corners of radius 0.5 lose 4 * 0.25 * (1 - pi / 4) of area, about 0.215. If that loss
    // fades evenly to nothing at the square base, it averages half over the height of 3, hence
    // 1.5. The tolerance is wide because the surface may fade otherwise: with the square of the
    // height it would be 1 times the loss, about 0.11 away.
    const double rounding = 1 - kPi / 4;
    EXPECT_NEAR(volume(create->NewBlend(true, lid, rectangle(0, 0, 4, 4), nullptr)), 48 - 1.5 * rounding, 0.15);
  });
}

TEST_F(Forms, TurnAboutAnAxis) {
  changed([&] {
    // The outline stands in the plane y = 0, which also contains the axis.
    const Ref<SketchPlane> upright = plane({0, -1, 0});
    const auto side = loops({loopOf({{2, 0, 0}, {3, 0, 0}, {3, 0, 4}, {2, 0, 4}})});
    const Ref<Line> axis = Line::get_Unbound({0, 0, 0}, {0, 0, 1});
    const Ref<Revolution> ring = create->NewRevolution(true, side, upright, axis, 0, 2 * kPi);
    // Radii 2 and 3 give a ring of area 5 * pi, and the height is 4. Angles are in radians.
    EXPECT_NEAR(volume(ring), 5 * kPi * 4, 1e-6);
    EXPECT_FALSE(axis->get_IsBound()) << "it is the caller's";
    ring->set_EndAngle(kPi / 2);
    EXPECT_NEAR(volume(ring), 5 * kPi, 1e-6);
    EXPECT_NEAR(ring->get_BoundingBox(nullptr)->get_Max().get_Y(), 3, 1e-6) << "counterclockwise";
    // The axis moves towards the profile, so the radii become 1 and 2. A quarter turn then holds
    // (4 - 1) * pi * 4 / 4 = 3 * pi.
    document->Move(ring->get_Axis(), {1, 0, 0});
    document->Regenerate();
    EXPECT_NEAR(volume(ring), 3 * kPi, 1e-6);
    // This would put the axis at x = 2.5, between the sides at 2 and 3, where the body would pass
    // through itself. The move reports failure by its result and the old body stays.
    EXPECT_FALSE(document->Move(ring->get_Axis(), {1.5, 0, 0})) << "into the profile";
    EXPECT_NEAR(volume(ring), 3 * kPi, 1e-6);
  });
}

TEST_F(Forms, FollowTheirPaths) {
  using enum ProfilePlaneLocation;
  changed([&] {
    const Ref<SketchPlane> ground = plane();
    const auto path = New<CurveArray>();
    path->Append(Line::get_Bound({0, 0, 0}, {10, 0, 0}));
    path->Append(Line::get_Bound({10, 0, 0}, {10, 6, 0}));
    // The path is 10 + 6 long and the profile has an area of 2, so the volume is 32 wherever the
    // profile is placed along it.
    for (const ProfilePlaneLocation location : {Start, MidPoint, End})
      for (const int curve : {0, 1})
        EXPECT_NEAR(volume(create->NewSweep(true, path, ground, profile(2, 1), curve, location)), 32, 1e-6);
    // The path has two curves, so the index may be 0 or 1.
    refuses<ArgumentOutOfRangeException>("\nParameter name: profileLocationCurveIndex",
                                         [&] { create->NewSweep(true, path, ground, profile(2, 1), 2, Start); });
    const auto foreign = New<ReferenceArray>();
    foreign->Append(New<Reference>(wallType));
    refuses<ArgumentException>("The reference belongs to another document.\nParameter name: pickedPath",
                               [&] { create->NewSweep(true, foreign, profile(2, 1), 0, Start); });
    refuses<ArgumentException>("The curve loops profile cannot be null and empty.\nParameter name: profile", [&] {
      create->NewSweep(true, path, ground, New<CurveLoopsProfile>(loops({})), 0, Start);
    });
    const Ref<Sweep> rail = create->NewSweep(true, path, ground, profile(2, 1), 0, Start);
    EXPECT_FALSE(rail->get_Path3d());
    const Ref<Element> first =
        rail->get_PathSketch()->get_Profile()->get_Item(0)->get_Item(0)->get_Reference()->get_Element();
    // The first line drops by 3 and the second stretches from 6 to 9 to stay joined. The path is
    // then 19 long and the volume 38.
    document->Move(first, {0, -3, 0});
    document->Regenerate();
    EXPECT_NEAR(volume(rail), 38, 1e-6) << "the profile has gone along";
    document->Move(rail, {0, 0, 7});
    document->Regenerate();
    EXPECT_NEAR(volume(rail), 38, 1e-6);
    EXPECT_NEAR(rail->get_BoundingBox(nullptr)->get_Max().get_Z(), 7.5, 1e-6);

    // Around the edges of another form, whatever becomes of that.
    const Ref<Extrusion> table = box(true, 0, 20, 8, 4, 3);
    const auto edges = New<ReferenceArray>();
    // The path is picked from the table's own sketch lines, not copied, so it goes with the table
    // when that is moved. The loop is 2 * (8 + 4) = 24 long.
    for (const Ref<DB::Curve>& c : table->get_Sketch()->get_Profile()->get_Item(0)) edges->Append(c->get_Reference());
    const Ref<Sweep> skirting = create->NewSweep(true, edges, profile(0.2, 0.2), 0, MidPoint);
    EXPECT_NEAR(volume(skirting), 24 * 0.04, 1e-6);
    EXPECT_EQ(skirting->get_Path3d()->get_NumCurveLoops(), 1);
    document->Move(table, {0, 0, 2});
    document->Regenerate();
    // The table's base is now at 2 and half of the 0.2 profile stands above it.
    EXPECT_NEAR(skirting->get_BoundingBox(nullptr)->get_Max().get_Z(), 2.1, 1e-6);

    const auto bend = New<CurveArray>();
    bend->Append(Creation::Application().NewArc(XYZ(), 10, 0, kPi / 2, XYZ(1, 0, 0), XYZ(0, 1, 0)));
    const Ref<Sweep> round = create->NewSweep(true, bend, ground, profile(1, 1), 0, Start);
    // A quarter of a circle of radius 10 is 5 * pi long, and the profile has an area of 1.
    EXPECT_NEAR(volume(round), 5 * kPi, 1e-4);
    refuses("This property cannot be set when trajectory segmentation is disabled.",
            [&] { round->set_MaxSegmentAngle(1); });
    // Segmentation has to be enabled before the angle can be set, as the refusal above shows. A
    // quarter turn in steps of pi / 4 gives two chords, each 2 * 10 * sin(pi / 8) long, about
    // 15.31 in all against 15.71 for the arc.
    round->set_IsTrajectorySegmentationEnabled(true);
    round->set_MaxSegmentAngle(kPi / 4);
    EXPECT_NEAR(volume(round), 2 * 20 * std::sin(kPi / 8), 1e-4) << "two chords";
    // The value is in radians although the message speaks of degrees: 6.3 is just over a full turn
    // of about 6.283.
    refuses<ArgumentOutOfRangeException>(
        "The angle value must between 0.00 and 360.00 degrees.\nParameter name: maxSegAngle",
        [&] { round->set_MaxSegmentAngle(6.3); });

    // The profiles shrink from 4 by 4 to 2 by 2 along a path of 6, so this is the frustum formula
    // again, giving 56. Moving the path sideways keeps its length and so the volume.
    const Ref<SweptBlend> horn = create->NewSweptBlend(true, Line::get_Bound({0, 50, 0}, {6, 50, 0}), ground,
                                                       profile(4, 4), profile(2, 2));
    EXPECT_NEAR(volume(horn), 6 * (16 + 8 + 4) / 3.0, 1e-6);
    EXPECT_EQ(horn->GetVertexConnectionMap()->get_Size(), 4);
    EXPECT_FALSE(horn->get_SelectedPath());
    document->Move(horn->get_PathSketch()->get_Profile()->get_Item(0)->get_Item(0)->get_Reference()->get_Element(),
                   {0, 5, 0});
    document->Regenerate();
    EXPECT_NEAR(volume(horn), 6 * (16 + 8 + 4) / 3.0, 1e-6);
  });
}

// Taken anywhere, turned, mirrored or copied, each kind of form is the same body in another place. Undo brings it back.
TEST_F(Forms, AreTheSameWhereverTheyAreTaken) {
  namespace geo = eng::geo;
  using Utils = eng::ElementTransformUtils;
  eng::ADocument& model = document->native();
  std::vector<ElementId> forms;
  changed([&] {
    const Ref<SketchPlane> ground = plane(), upright = plane({0, -1, 0});
    const auto path = New<CurveArray>();
    path->Append(Line::get_Bound({0, 0, 0}, {10, 0, 0}));
    path->Append(Line::get_Bound({10, 0, 0}, {10, 6, 0}));
    // A triangle with unequal legs, so that its centroid is off the path and a wrong turn or
    // mirror image shows.
    const auto corner = New<CurveLoopsProfile>(loops({loopOf({{0, 0, 0}, {1, 0, 0}, {0, 2, 0}})}));
    const auto bend = Creation::Application().NewArc(XYZ(), 10, 0, 1, XYZ(1, 0, 0), XYZ(0, 1, 0));
    const auto members = New<CombinableElementArray>();
    members->Append(box(true, 0, 0, 4, 3, 2));
    // The void is 1 high in a block of 2, so it leaves a pocket at the bottom and the combined
    // body differs from its own mirror image upside down.
    members->Append(box(false, 1, 1, 1, 1, 1));
    for (const Ref<Element>& e : std::initializer_list<Ref<Element>>{
             box(true, 0, 0, 4, 3, 2), create->NewBlend(true, rectangle(1, 1, 2, 1, 3), rectangle(0, 0, 4, 4), nullptr),
             create->NewRevolution(true, loops({loopOf({{2, 0, 0}, {3, 0, 0}, {2, 0, 4}})}), upright,
                                   Line::get_Bound({}, {0, 0, 1}), 0.3, 2),
             create->NewSweep(true, path, ground, corner, 1, ProfilePlaneLocation::MidPoint),
             create->NewSweptBlend(true, bend, ground, corner, corner), document->CombineElements(members)})
      forms.push_back(e->get_Id());
  });
  // Reads the first node of the geometry and expects a solid there. std::get throws if the node
  // holds another kind of shape.
  const auto massOf = [&](ElementId id) {
    const geo::RepPtr rep = model.find(id)->getGeometry();
    return std::get<geo::SolidPtr>(rep->nodes.at(0).shape)->mass();
  };
  // Taken once the forms exist and before the first move, which is the state that undo has to
  // reach.
  const std::string before = pictureOf(model);
  // A fixed seed gives the same moves on every run, so a failure can be repeated.
  std::mt19937 random(2);
  // Steps of 0.1 from -5 to 4.9.
  const auto number = [&] { return double(random() % 100) / 10 - 5; };
  int steps = 0;
  for (const ElementId form : forms)
    for (int round = 0; round < 12; ++round) {
      SCOPED_TRACE(model.find(form)->getRuntimeClass().name + " " + std::to_string(round));
      // The added 0.01 keeps the first component away from zero, since the numbers are tenths. The
      // direction therefore has a length and can be made a unit vector.
      const geo::Vec at{number(), number(), number()}, way = geo::unit({number() + 0.01, number(), number()});
      // The remainder by 3 picks a move, a turn or a mirror image, and the remainder by 4 below
      // picks copying. In twelve rounds each kind is copied once (rounds 0, 4 and 8) and applied
      // in place three times.
      const geo::Trf by = round % 3 == 0   ? geo::Trf::move(at)
                          : round % 3 == 1 ? geo::Trf::turn(at, way, number())
                                           : geo::Trf::mirror(geo::Frame::onNormal(at, way));
      // Measured before the change, because a form that is not copied carries its place over from
      // round to round.
      const geo::Mass was = massOf(form);
      eng::Transaction t(model, "Take it elsewhere");
      t.start();
      // When nothing is copied this is the form's own id, so the checks below read the right body
      // in both cases.
      const ElementId copy = round % 4 ? form : Utils::copyElements(model, std::vector{form}, by).at(0);
      if (round % 4) Utils::transformElements(model, std::vector{form}, by);
      ASSERT_EQ(t.commit(), TransactionStatus::Committed);
      ++steps;
      const geo::Mass is = massOf(copy);
      EXPECT_NEAR(is.volume / was.volume, 1, 1e-6);
      // Volume alone would not notice a body in the wrong place. The centroid must land exactly
      // where the same transform takes the old one.
      EXPECT_LT(distance(is.centroid, by.point(was.centroid)), 1e-5);
    }
  while (steps-- > 0) ASSERT_TRUE(model.undo());
  model.regenerate();
  EXPECT_TRUE(pictureOf(model) == before);
}

TEST_F(Forms, BelongToPartsOfTheirFamily) {
  changed([&] {
    const Ref<Extrusion> top = box(true, 0, 0, 4, 3, 2);
    refuses("Name could not be set because it must be unique!", [&] { top->set_Name("Top"); });
    const Ref<Categories> categories = document->get_Settings()->get_Categories();
    // No subcategory has been given yet, so the form shows the family's category, Furniture.
    EXPECT_FALSE(top->get_Subcategory());
    EXPECT_EQ(top->get_Category()->get_Name(), String("Furniture"));
    top->set_Subcategory(categories->NewSubcategory(categories->get_Item("Furniture"), "Top"));
    EXPECT_EQ(top->get_Subcategory()->get_Name(), String("Top"));
    // Walls is not a subcategory of this family's category, so it is refused and Top stays.
    refuses("The input subcategory is illegal.", [&] { top->set_Subcategory(categories->get_Item("Walls")); });
    const auto visibility = top->GetVisibility();
    visibility->set_IsShownInCoarse(false);
    // The changed settings are handed back to the form, and the check reads them through a new
    // call.
    top->SetVisibility(visibility);
    EXPECT_FALSE(top->GetVisibility()->get_IsShownInCoarse());
  });
}
