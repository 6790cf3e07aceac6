// Conceptual forms: what they are made from, what references name in them, and how they are changed by hand.
#include "interface/DB/forms/Form.h"
#include <random>
#include "interface/Creation/Application.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/conceptModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The helpers read the form's geometry afresh on each call, since a change can rebuild its faces
// and edges; the tests ask again after an edit rather than keep what they were given before it.
// The block() of the base measures 10 by 10 by 5 with a corner at the origin, and many of the
// volumes expected below start from its 500.
struct ConceptualForms : ConceptModel {
  static constexpr double kPi = eng::geo::kPi;
  // What a refused change to an existing form says. Making a new form fails with a different text,
  // "Document regeneration failed.", so the two cannot be swapped in the expectations.
  const char* const notRenewed = "Regeneration failed.";

  static std::vector<Ref<Solid>> solidsOf(const Ref<Form>& form) {
    const auto options = New<Options>();
    // The faces and edges are wanted for their references, which faceWhere and edgesWhere pass on
    // to the form's own questions.
    options->set_ComputeReferences(true);
    std::vector<Ref<Solid>> all;
    for (const Ref<GeometryObject>& o : form->get_Geometry(options)->get_Objects())
      if (const auto solid = as<Solid>(o)) all.push_back(solid);
    return all;
  }
  // Gives the first match in the order of the faces, or null if there is none. The form needs at
  // least one solid: at(0) throws otherwise. Unlike in edgesWhere, the reference goes to the test
  // without a check for null.
  template<class Test> static Ref<Reference> faceWhere(const Ref<Form>& form, Test test) {
    for (const Ref<Face>& f : solidsOf(form).at(0)->get_Faces())
      if (const Ref<Reference> face = f->get_Reference(); test(face)) return face;
    return nullptr;
  }
  // Edges that carry no reference are dropped before the test sees them, so a predicate may use
  // its argument at once. The result can be empty, and callers that take at(0) count on a match.
  template<class Test> static std::vector<Ref<Reference>> edgesWhere(const Ref<Form>& form, Test test) {
    std::vector<Ref<Reference>> all;
    for (const Ref<Edge>& e : solidsOf(form).at(0)->get_Edges())
      if (const Ref<Reference> edge = e->get_Reference(); edge && test(edge)) all.push_back(edge);
    return all;
  }
};

TEST_F(ConceptualForms, AreMadeFromPickedLines) {
  changed([&] {
    const Ref<Form> cube = block();
    EXPECT_NEAR(volume(cube), 500, 1e-9);
    EXPECT_TRUE(cube->get_IsSolid() && !cube->get_HasOpenGeometry());
    // The second outline, 2 by 2, lies inside the first, 4 by 4, so both become loops of one
    // profile and one form results. Outlines beside each other would make two forms, which this
    // call refuses in a later test. The first argument, false, makes it a void.
    const Ref<Form> frame = create->NewExtrusionForm(false,
                                                     [&] {
                                                       const auto picks = picksOf(rectangle(20, 0, 4, 4));
                                                       for (const Ref<Reference>& r : picksOf(rectangle(21, 1, 2, 2)))
                                                         picks->Append(r);
                                                       return picks;
                                                     }(),
                                                     {0, 0, -3});
    EXPECT_FALSE(frame->get_IsSolid());
    EXPECT_EQ(frame->get_ProfileCurveLoopCount(0), 2);

    // The last two arguments of draw are the normal and the origin of the plane drawn in. The
    // plane must contain the line, so an upright line gets a horizontal normal.
    const auto path = picksOf({draw(Line::get_Bound({0, 50, 0}, {0, 50, 9}), {1, 0, 0}, {0, 50, 0})});
    const auto profiles = New<ReferenceArrayArray>();
    // The outline reaches from -1 to 1 and from 49 to 51, so the path starts in its middle.
    // Carried along the 9 of the path it encloses 2 * 2 * 9 = 36.
    profiles->Append(picksOf(rectangle(-1, 49, 2, 2)));
    const Ref<Form> pole = create->NewSweptBlendForm(true, path, profiles);
    EXPECT_NEAR(volume(pole), 36, 1e-6);
    EXPECT_EQ(pole->get_PathCurveCount(), 1);
    EXPECT_EQ(pole->GetPathCurveIndexByCurveReference(pole->get_PathCurveReference(0)), 0);
    EXPECT_FALSE(pole->get_PathCurveReference(0)->get_GeometryObject());

    // Two outlines side by side turn into two rings.
    const auto sides = picksOf(polygon({{2, 0, 0}, {3, 0, 0}, {3, 0, 4}, {2, 0, 4}}, {0, 1, 0}));
    for (const Ref<Reference>& r : picksOf(polygon({{5, 0, 0}, {6, 0, 0}, {6, 0, 4}}, {0, 1, 0}))) sides->Append(r);
    const Ref<Reference> axis = picksOf({draw(Line::get_Bound({}, {0, 0, 1}), {0, 1, 0}, {})})->get_Item(0);
    const Ref<FormArray> rings = create->NewRevolveForms(true, sides, axis, 0, kPi);
    ASSERT_EQ(rings->get_Size(), 2);
    // The first outline is 1 wide and 4 high with its centre 2.5 from the axis. Half a turn
    // carries its area of 4 along a way of 2.5 * pi, which makes 10 * pi.
    EXPECT_NEAR(volume(rings->get_Item(0)), 10 * kPi, 1e-6);

    const Ref<Form> sheet = create->NewFormByCap(true, picksOf(rectangle(70, 0, 2, 3)));
    EXPECT_TRUE(sheet->get_HasOpenGeometry());
    EXPECT_NEAR(volume(sheet), 0, 1e-9);
    // Thickening changes the sheet itself and hands back the same element, hence the equal ids.
    // Its area of 6 times the 2 of the vector gives the 12 below.
    EXPECT_EQ(create->NewFormByThickenSingleSurface(true, sheet, {0, 0, 2})->get_Id(), sheet->get_Id());
    EXPECT_NEAR(volume(sheet), 12, 1e-9);
    // An angle of two lines, 4 and 5 long, that does not close. A row like this makes a surface
    // and no body when it is extruded.
    const auto open = [&](double z) {
      return picksOf({draw(Line::get_Bound({80, 0, z}, {84, 0, z}), {0, 0, 1}, {0, 0, z}),
                      draw(Line::get_Bound({84, 0, z}, {84, 5, z}), {0, 0, 1}, {0, 0, z})});
    };
    const Ref<Form> screen = create->NewExtrusionForm(true, open(0), {0, 0, 3});
    EXPECT_TRUE(screen->get_HasOpenGeometry());
    // The whole surface is shifted along one vector, not each wall along its own normal. Seen from
    // above, the walls sweep parallelograms of 4 * 1 and 5 * 1 that share the slanted corner, so 9
    // times the height of 3 is 27. Offsetting with a square corner would give 30.
    create->NewFormByThickenSingleSurface(true, screen, {1, -1, 0});
    EXPECT_NEAR(volume(screen), 27, 1e-6);
    refuses("The form has a volume already.", [&] { create->NewFormByThickenSingleSurface(true, screen, {1, -1, 0}); });
  });
}

// All edges of a surface lie between its front and its back, and each has a name of its own.
TEST_F(ConceptualForms, SurfacesHaveNamedEdges) {
  // Declared outside the changes because both forms are used again after the first one has been
  // committed.
  Ref<Form> sheet, screen;
  // A set keeps equal names once, so two edges that shared a name would make the count fall short
  // of the number of edges.
  const auto namesOf = [&](const Ref<Form>& form) {
    std::set<String> names;
    for (const Ref<Reference>& edge : edgesWhere(form, [](auto&) { return true; }))
      names.insert(edge->ConvertToStableRepresentation(document));
    return names;
  };
  changed([&] {
    sheet = create->NewFormByCap(true, picksOf(rectangle(0, 0, 2, 3)));
    screen = create->NewExtrusionForm(true,
                                      picksOf({draw(Line::get_Bound({20, 0, 0}, {24, 0, 0}), {0, 0, 1}, {}),
                                               draw(Line::get_Bound({24, 0, 0}, {24, 5, 0}), {0, 0, 1}, {})}),
                                      {0, 0, 3});
  });
  EXPECT_EQ(namesOf(sheet).size(), 4u);
  changed([&] {
    const auto uprights = edgesWhere(screen, [&](const Ref<Reference>& e) { return screen->IsConnectingEdge(e); });
    ASSERT_GE(uprights.size(), 2u);
    // The result is the index of the new profile. It stands between the two old ones, so the
    // former profile 1 becomes profile 2.
    EXPECT_EQ(screen->AddProfile(uprights[0], 0.5), 1);
    EXPECT_EQ(screen->get_ProfileCount(), 3);
    EXPECT_TRUE(screen->get_HasOpenGeometry());
  });
}

// A profile in the middle of a round surface changes nothing, and can then be moved.
TEST_F(ConceptualForms, RoundSurfacesTakeProfiles) {
  changed([&] {
    // Half a circle around the vertical axis, drawn in the horizontal plane at the given height.
    // It stays open, so lofting two of them makes a shell.
    const auto arc = [&](double radius, double height) {
      return draw(application->get_Create()->NewArc({0, 0, height}, radius, 0, M_PI, {1, 0, 0}, {0, 1, 0}), {0, 0, 1},
                  {0, 0, height});
    };
    // Equal radii make half a cylinder, and 5 below 3 makes half a cone with its tip cut off, so
    // both a straight and a tapering surface are tried.
    for (const double above : {5.0, 3.0}) {
      const auto profiles = New<ReferenceArrayArray>();
      profiles->Append(picksOf({arc(5, 0)}));
      profiles->Append(picksOf({arc(above, 8)}));
      const Ref<Form> shell = create->NewLoftForm(true, profiles);
      const auto area = [&] { return solidsOf(shell).at(0)->get_SurfaceArea(); };
      const double before = area();
      const auto uprights = edgesWhere(shell, [&](const Ref<Reference>& e) { return shell->IsConnectingEdge(e); });
      EXPECT_EQ(shell->AddProfile(uprights.at(0), 0.5), 1);
      // The tolerance grows with the area, since the surface may be described anew with the added
      // profile and need not match to the last digit.
      EXPECT_NEAR(area(), before, before * 1e-4);
      // Profile 1 is the one just added. Shifted sideways while both ends stay, it makes the shell
      // lean out and back, so its area has to grow; the check asks for over one percent.
      shell->MoveProfile(1, {0, 3, 0});
      EXPECT_GT(area(), before * 1.01);
    }
  });
}

// Regions are bodies below their faces: a surface has nothing below it. What is drawn after that still shows.
TEST_F(ConceptualForms, SurfacesHaveNoRegions) {
  changed([&] {
    const Ref<Form> sheet = create->NewFormByCap(true, picksOf(rectangle(0, 0, 10, 10)));
    const Ref<Face> face = solidsOf(sheet).at(0)->get_Faces()->get_Item(0);
    // Puts a point on the sheet at (x, x). The point is bound to the face by its surface
    // parameters, which is why the position is projected first.
    const auto at = [&](double x) {
      return create->NewReferencePoint(
          New<PointOnFace>(face->get_Reference(), face->Project({x, x, 0})->get_UVPoint()));
    };
    std::vector<ElementId> curves, corners;
    // The points at (3, 3) and (7, 7) are opposite corners, so the rectangle lies well inside the
    // 10 by 10 sheet and no curve touches its border.
    CurveByPointsUtils::CreateRectangle(document, at(3), at(7), CurveProjectionType::FollowSurfaceUV, true, true,
                                        curves, corners);
    // The curves are built before the region is asked for, so that the refusal concerns the
    // surface under them and not curves that are still waiting.
    document->Regenerate();
    refuses("Failed to add curves to FaceRegion.",
            [&] { CurveByPointsUtils::AddCurvesToFaceRegion(document, curves); });
  });
}

TEST_F(ConceptualForms, RefuseWhatMakesNoForm) {
  changed([&] {
    const auto none = New<ReferenceArray>(), picks = picksOf(rectangle(0, 0, 4, 4)),
               apart = picksOf(rectangle(10, 0, 4, 4));
    for (const Ref<Reference>& r : picksOf(rectangle(20, 0, 4, 4))) apart->Append(r);
    // An array with one null item is not an empty one. It passes the first check and is refused
    // for its item, with a text of its own.
    const auto holed = New<ReferenceArray>();
    holed->Append(nullptr);
    const std::string empty = "The profile cannot be null or empty.\nParameter name: profile",
                      unfit =
                          "One of the conditions for the inputs was not satisfied. Consult the documentation for "
                          "requirements for each argument.";
    refuses<ArgumentException>(empty, [&] { create->NewLoftForm(true, nullptr); });
    refuses<ArgumentException>(empty, [&] { create->NewExtrusionForm(true, none, {0, 0, 1}); });
    refuses<ArgumentException>("Items in profile cannot be null.\nParameter name: profile",
                               [&] { create->NewFormByCap(true, holed); });
    // The two squares stand at 10 to 14 and at 20 to 24 and do not touch, so they would give two
    // bodies where the call returns one form.
    refuses("More than one form are created.", [&] { create->NewExtrusionForm(true, apart, {0, 0, 1}); });
    // This direction lies in the plane of the outline, so the result would have no height. It is a
    // proper vector, though, and fails when the document is regenerated; the zero vector below is
    // refused as an input instead.
    refuses("Document regeneration failed.", [&] { create->NewExtrusionForm(true, picks, {1, 0, 0}); });
    refuses<ApplicationException>(unfit, [&] { create->NewExtrusionForm(true, picks, {}); });
    // Through itself, and from a closed profile to an open one
    const auto twisted = New<ReferenceArrayArray>();
    for (const double turn : {0.0, 1.5, 3.0}) twisted->Append(picksOf(square(9, turn, turn)));
    twisted->get_Item(1);
    const auto mixed = New<ReferenceArrayArray>();
    // Four lines that close below and a single line above: there is no way to pair a loop with an
    // open row.
    mixed->Append(picks);
    mixed->Append(picksOf({draw(Line::get_Bound({0, 0, 4}, {4, 0, 4}), {0, 0, 1}, {0, 0, 4})}));
    refuses("Document regeneration failed.", [&] { create->NewLoftForm(true, mixed); });
  });
  openFamily(BuiltInCategory::OST_Furniture);
  changed([&] {
    // The outline is drawn outside the refusal on purpose: lines are allowed in this family, and
    // it is the form that is not.
    const auto picks = picksOf(rectangle(0, 0, 4, 4));
    refuses<ApplicationException>("The attempted operation is not permitted in this type of family.",
                                  [&] { create->NewFormByCap(true, picks); });
  });
  openFamily(BuiltInCategory::OST_CurtainWallPanels);  // these are drawn between points
  EXPECT_NEAR(volume(changed([&] { return block(); })), 500, 1e-9);
}

TEST_F(ConceptualForms, NameTheirParts) {
  changed([&] {
    const Ref<Form> cube = block();
    // The foot is the face at profile 0 and the end face the one at the last profile. A side face
    // runs between profiles and belongs to neither of them.
    const Ref<Reference> foot = faceWhere(cube, [&](auto&r) { return cube->IsBeginningFace(r); }),
                         side = faceWhere(cube, [&](auto&r) { return cube->IsSideFace(r); });
    ASSERT_TRUE(foot && side && faceWhere(cube, [&](auto& r) { return cube->IsEndFace(r); }));
    EXPECT_TRUE(cube->IsFaceReference(foot) && !cube->IsEdgeReference(foot));
    // A block has 12 edges: four uprights that connect the profiles, and four around each of the
    // two profiles, which makes the 8 below. The uprights of a new block are also its automatic
    // creases.
    EXPECT_EQ(edgesWhere(cube, [&](auto& r) { return cube->IsConnectingEdge(r); }).size(), 4u);
    EXPECT_EQ(edgesWhere(cube, [&](auto& r) { return cube->IsAutoCreaseEdge(r); }).size(), 4u);
    EXPECT_EQ(edgesWhere(cube, [&](auto& r) { return cube->IsProfileEdge(r); }).size(), 8u);
    EXPECT_EQ(cube->GetControlPoints(side)->get_Size(), 4);
    const Ref<Reference> corner = cube->GetControlPoints(foot)->get_Item(0);
    EXPECT_TRUE(cube->IsVertexReference(corner));
    EXPECT_TRUE(as<Point>(corner->get_GeometryObject())->get_Coord().IsAlmostEqualTo({0, 0, 0}));
    // Two edges of the foot and one upright meet at a corner of the block.
    EXPECT_EQ(cube->GetCurvesAndEdgesReference(corner)->get_Size(), 3);

    const Ref<ReferenceArray> curves = cube->get_CurveLoopReferencesOnProfile(1, 0);
    ASSERT_EQ(curves->get_Size(), 4);
    // One reference answers to both questions: it is a curve of the outline and also the edge that
    // the outline makes on the body.
    EXPECT_TRUE(cube->IsCurveReference(curves->get_Item(2)) && cube->IsProfileEdge(curves->get_Item(2)));
    // Both start with a value that no answer here contains, so a call that wrote nothing would be
    // noticed.
    int profile = 9, loop = 9;
    cube->GetProfileAndCurveLoopIndexFromReference(curves->get_Item(2), profile, loop);
    EXPECT_EQ(std::pair(profile, loop), std::pair(1, 0));
    cube->GetProfileAndCurveLoopIndexFromReference(side, profile, loop);
    // A side face lies between two profiles, so no index fits and both come back as -1.
    EXPECT_EQ(std::pair(profile, loop), std::pair(-1, -1));
    EXPECT_THROW(cube->IsFaceReference(nullptr), ArgumentNullException);
    // A block has the profiles 0 and 1, so 2 is the first index out of range.
    EXPECT_THROW(cube->get_ProfileCurveLoopCount(2), ArgumentOutOfRangeException);
    EXPECT_FALSE(cube->IsFaceReference(New<Reference>(Ref<Element>(cube)))) << "the whole is no part";
  });
}

TEST_F(ConceptualForms, AreChangedByTheirParts) {
  changed([&] {
    const Ref<Form> cube = block();
    // Finds the side whose corners all have the given x. Asking for a side face as well keeps the
    // choice to the faces between the profiles.
    const auto side = [&](double x) {
      return faceWhere(cube, [&](auto& r) {
        const auto points = cube->GetControlPoints(r);
        return cube->IsSideFace(r) && std::all_of(begin(points), end(points), [&](const Ref<Reference>& p) {
                 return std::abs(as<Point>(p->get_GeometryObject())->get_Coord().get_X() - x) < 1e-9;
               });
      });
    };
    // Raising the top by 5 doubles the height: 10 * 10 * 10 = 1000. Drawing out one side by 2 then
    // makes it 12 * 10 * 10 = 1200.
    cube->MoveProfile(1, {0, 0, 5});
    EXPECT_NEAR(volume(cube), 1000, 1e-9);
    cube->MoveSubElement(side(10), {2, 0, 0});
    EXPECT_NEAR(volume(cube), 1200, 1e-9);
    // The top shrinks about its own centre from 12 by 10 to 6 by 5. The volume is that of a cut
    // pyramid: height 10, end areas 120 and 30, and the root of their product, 60, over three
    // makes 700.
    cube->ScaleProfile(1, 0.5, {6, 5, 10});
    EXPECT_NEAR(volume(cube), 10 * (120 + 30 + 60) / 3.0, 1e-6);
    cube->RotateProfile(1, Line::get_Bound({6, 5, 0}, {6, 5, 1}), 0.3);
    EXPECT_EQ(solidsOf(cube).at(0)->get_Faces()->get_Size(), 6) << "its sides are twisted, and still one face each";
    // The body is 10 high by now, so this would put the top into the plane of the foot and leave
    // nothing between them.
    refuses(notRenewed, [&] { cube->MoveProfile(1, {0, 0, -10}); });
    const double before = volume(cube);
    // Lifts one corner of the 12 by 10 foot by 1. Folded between the neighbouring corners, the
    // foot takes a pyramid of about 60 * 1 / 3 = 20 away, so the bound of 15 leaves room for the
    // twisted sides.
    cube->MoveSubElement(cube->GetControlPoints(cube->get_CurveLoopReferencesOnProfile(0, 0)->get_Item(0))->get_Item(0),
                         {0, 0, 1});
    EXPECT_LT(volume(cube), before - 15) << "it is folded over a corner that has left the plane";
    EXPECT_THROW(cube->MoveProfile(0, nullptr), ArgumentNullException);
    refuses<ArgumentOutOfRangeException>("The form has no such profile.\nParameter name: profileIndex", [&] {
      cube->MoveProfile(7, {0, 0, 1});
    });
  });
  changed([&] {
    const Ref<Form> cube = block();
    // A function and not a list, because adding or deleting an edge or a profile changes what it
    // has to return.
    const auto upright = [&] { return edgesWhere(cube, [&](auto& r) { return cube->IsConnectingEdge(r); }); };
    // A profile in the middle, which is then made wider
    EXPECT_EQ(cube->AddProfile(upright().at(0), 0.5), 1);
    EXPECT_EQ(cube->get_ProfileCount(), 3);
    EXPECT_NEAR(volume(cube), 500, 1e-6);
    // The middle becomes 12 by 12. With straight sides the two halves would hold 2 * 2.5 * (100 +
    // 144 + 120) / 3, about 606.7, and sides that bulge hold more, so 600 is a lower bound for
    // either.
    cube->ScaleProfile(1, 1.2, {5, 5, 2.5});
    EXPECT_GT(volume(cube), 600);
    cube->DeleteProfile(1);
    EXPECT_NEAR(volume(cube), 500, 1e-6);
    // An edge over one side, by which that side is then drawn out
    const Ref<Reference> side = faceWhere(cube, [&](auto& r) { return cube->IsSideFace(r); });
    // The mean of the four corners: each of them adds a quarter of its position to a sum that
    // starts at zero.
    XYZ middle;
    for (const Ref<Reference>& p : cube->GetControlPoints(side))
      middle = middle + as<Point>(p->get_GeometryObject())->get_Coord() * 0.25;
    cube->AddEdge(side, middle);
    ASSERT_EQ(upright().size(), 5u);
    // The added edge connects the profiles without being an automatic crease. That difference is
    // how it is told apart from the four corners in the next step.
    EXPECT_EQ(edgesWhere(cube, [&](auto& r) { return cube->IsAutoCreaseEdge(r); }).size(), 4u);
    const Ref<Reference> crease = edgesWhere(cube, [&](auto& r) {
                                    return cube->IsConnectingEdge(r) && !cube->IsAutoCreaseEdge(r);
                                  }).at(0);
    // Asked for again, since the added edge has divided the side. Both times the first side face
    // is taken, so this is expected to be one of the halves, and its normal tells which way is
    // out.
    const Ref<Reference> face = faceWhere(cube, [&](auto& r) { return cube->IsSideFace(r); });
    const XYZ out = as<Face>(face->get_GeometryObject())->ComputeNormal(UV());
    cube->MoveSubElement(crease, out * 2.0);
    // The edge in the middle of a side 10 wide goes out by 2, which adds a wedge of 10 * 2 / 2 * 5
    // = 50 to the 500.
    EXPECT_NEAR(volume(cube), 550, 1e-6);
    cube->DeleteSubElement(edgesWhere(cube, [&](auto& r) { return cube->IsConnectingEdge(r); }).at(0));
    EXPECT_EQ(upright().size(), 4u);
    const auto ends = cube->get_CurveLoopReferencesOnProfile(0, 0);
    // This form of the call takes a place along a curve on each profile. Half way below and a
    // quarter above give an edge that starts and ends between corners.
    cube->AddEdge(ends->get_Item(1), 0.5, cube->get_CurveLoopReferencesOnProfile(1, 0)->get_Item(1), 0.25);
    EXPECT_EQ(upright().size(), 5u);
    refuses("There is an edge already, or as good as.", [&] {
      const auto points = cube->GetControlPoints(upright().at(0));
      cube->AddEdge(points->get_Item(0), points->get_Item(1));
    });
  });
}

// An edge from a corner to one that does not correspond folds the side, as soon as one of its ends is moved.
TEST_F(ConceptualForms, HaveEdgesOverTheirSides) {
  changed([&] {
    const Ref<Form> cube = block();
    // Looks through the curves of both profiles and gives the point at that position, or a null
    // reference if no corner is there. It searches anew on every call, so it also finds a corner
    // after it has moved.
    const auto cornerAt = [&](const XYZ& at) {
      for (int profile = 0; profile < 2; ++profile)
        for (const Ref<Reference>& curve : cube->get_CurveLoopReferencesOnProfile(profile, 0))
          for (const Ref<Reference>& p : cube->GetControlPoints(curve))
            if (as<Point>(p->get_GeometryObject())->get_Coord().IsAlmostEqualTo(at)) return p;
      return Ref<Reference>();
    };
    const auto connecting = [&] { return edgesWhere(cube, [&](auto& r) { return cube->IsConnectingEdge(r); }); };
    // A diagonal over the side at y = 0. The side is still flat, so there is one more edge but no
    // change in volume.
    cube->AddEdge(cornerAt({0, 0, 0}), cornerAt({10, 0, 5}));
    EXPECT_EQ(connecting().size(), 5u);
    EXPECT_NEAR(volume(cube), 500, 1e-9);
    refuses("There is an edge already, or as good as.", [&] {
      cube->AddEdge(cornerAt({10, 0, 5}), cornerAt({0, 0, 0}));
    });
    // The other diagonal of the same side. The two would meet in the middle of it, where neither
    // has a point.
    refuses("The edge would cross another one.", [&] { cube->AddEdge(cornerAt({10, 0, 0}), cornerAt({0, 0, 5})); });
    // These corners are opposite each other in the whole block, so the line between them would run
    // through the body and over none of its sides.
    refuses("An edge leads over one side of the form, from a point on a profile to one on another.", [&] {
      cube->AddEdge(cornerAt({0, 0, 0}), cornerAt({10, 10, 5}));
    });
    refuses("A form with edges between corners that do not correspond has two profiles.",
            [&] { cube->AddProfile(connecting().at(0), 0.5); });
    cube->AddEdge(cornerAt({0, 10, 0}), cornerAt({0, 0, 5}));  // over the side where the outline begins anew
    // A corner of the top is drawn out by 3: it takes a piece of the top, and the triangles at it, along.
    cube->MoveSubElement(cornerAt({10, 0, 5}), {0, -3, 0});
    // The diagonal divides the side at y = 0 into two triangles of 10 * 5 / 2 = 25. Drawing out
    // their common corner by 3 adds a pyramid of 25 * 3 / 3 = 25 on each, 50 in all. The side at x
    // = 10 and the top keep their planes, as the corner moves within both.
    EXPECT_NEAR(volume(cube), 500 + 3 * 10 * 5 / 6.0 + 3 * 10 * 5 / 6.0, 1e-6);
    // The side is folded along its diagonal and not twisted, so every face must still be a plane
    // one.
    for (const Ref<Face>& f : solidsOf(cube).at(0)->get_Faces()) EXPECT_TRUE(as<PlanarFace>(f));
    // The edge is found by its ends, the one on the lower profile first, in the order in which it
    // was added. The list is made once, before the deletion, and one edge at most fits.
    for (const Ref<Reference>& edge : connecting()) {
      const auto ends = cube->GetControlPoints(edge);
      if (as<Point>(ends->get_Item(0)->get_GeometryObject())->get_Coord().IsAlmostEqualTo({0, 10, 0}) &&
          as<Point>(ends->get_Item(1)->get_GeometryObject())->get_Coord().IsAlmostEqualTo({0, 0, 5}))
        cube->DeleteSubElement(edge);
    }
    EXPECT_EQ(cube->get_ProfileCurveLoopCount(0), 1);
    EXPECT_EQ(cube->get_CurveLoopReferencesOnProfile(0, 0)->get_Size(), 4) << "only the edge is gone";
  });
}

// A row that ends on the axis twice is closed by it; all others make surfaces, which can be thickened.
TEST_F(ConceptualForms, TurnOpenProfiles) {
  changed([&] {
    // Draws a line from each corner to the next and none back to the first, so the row stays open
    // unless the axis closes it. The lines lie in the plane y = 0, which also holds the axis.
    const auto row = [&](const std::vector<XYZ>& corners) {
      const auto picks = New<ReferenceArray>();
      for (std::size_t i = 0; i + 1 < corners.size(); ++i)
        picks->Append(picksOf({draw(Line::get_Bound(corners[i], corners[i + 1]), {0, 1, 0}, {})})->get_Item(0));
      return picks;
    };
    const auto turned = [&](const std::vector<XYZ>& corners, double angle) {
      const Ref<Reference> axis = picksOf({draw(Line::get_Bound({}, {0, 0, 1}), {0, 1, 0}, {})})->get_Item(0);
      return create->NewRevolveForms(true, row(corners), axis, 0, angle)->get_Item(0);
    };
    // The area of a surface counts its front and its back, so half of it is the area of the skin.
    const auto skin = [&](const Ref<Form>& form) { return solidsOf(form).at(0)->get_SurfaceArea() / 2; };
    // Both ends of the row touch the axis, so a full turn gives a cylinder of radius 3 and height
    // 4: 9 * pi * 4. The triangle below gives a cone of 12 * pi, of which an angle of 1 is the
    // part 1 / (2 * pi), that is 6.
    EXPECT_NEAR(volume(turned({{0, 0, 0}, {3, 0, 0}, {3, 0, 4}, {0, 0, 4}}, 2 * kPi)), 36 * kPi, 1e-6);
    EXPECT_NEAR(volume(turned({{0, 0, 0}, {3, 0, 0}, {0, 0, 4}}, 1)), 6, 1e-6) << "a piece of a cone";
    // Less than half a turn, exactly half, more than half and a full one, where the surface meets
    // itself again.
    for (const double angle : {1.0, kPi, 5.0, 2 * kPi}) {
      const Ref<Form> tube = turned({{3, 0, 0}, {3, 0, 4}}, angle);
      EXPECT_TRUE(tube->get_HasOpenGeometry());
      EXPECT_NEAR(skin(tube), 12 * angle, 1e-6);
      const Ref<Form> bowl = turned({{0, 0, 0}, {3, 0, 0}, {3, 0, 4}}, angle);
      EXPECT_TRUE(bowl->get_HasOpenGeometry());
      // The wall has 3 * 4 * angle and the floor, a sector of radius 3, has 9 / 2 * angle,
      // together 16.5 * angle.
      EXPECT_NEAR(skin(bowl), 16.5 * angle, 1e-6);
      create->NewFormByThickenSingleSurface(true, tube, {1, 0, 0});
      EXPECT_FALSE(tube->get_HasOpenGeometry());
      // The vector is applied in the plane of the profile and turned with it, so the wall grows
      // from radius 3 to 4 all round: (16 - 9) / 2 * 4 = 14 for each unit of angle. A shift in one
      // direction would give another volume.
      EXPECT_NEAR(volume(tube), 14 * angle, 1e-6);
    }
    // The first row crosses the axis, and the second lies on it and sweeps nothing.
    for (const auto& wrong : std::vector<std::vector<XYZ>>{{{-1, 0, 0}, {2, 0, 3}}, {{0, 0, 1}, {0, 0, 3}}})
      EXPECT_EQ(thrownBy<InvalidOperationException>([&] { turned(wrong, 1); }).get_Message(),
                "Document regeneration failed.");
  });
}

TEST_F(ConceptualForms, CanHaveLockedProfiles) {
  changed([&] {
    const Ref<Form> cube = block();
    refuses("TopOffset is only valid for locked Form.", [&] { cube->get_TopOffset(); });
    refuses("BaseOffset is only valid for locked Form.", [&] { cube->set_BaseOffset(1); });
    cube->set_AreProfilesConstrained(true);
    // Once locked, the two profiles are measured by their offsets, which for a new block are its
    // own heights, 0 and 5.
    EXPECT_EQ(std::pair(cube->get_BaseOffset(), cube->get_TopOffset()), std::pair(0.0, 5.0));
    cube->set_TopOffset(8);
    EXPECT_NEAR(volume(cube), 800, 1e-6);
    // The offsets are set independently: raising the base to 2 leaves the top at 8, and the height
    // of 6 gives 600.
    cube->set_BaseOffset(2);
    EXPECT_NEAR(volume(cube), 600, 1e-6);
    EXPECT_NEAR(cube->get_TopOffset(), 8, 1e-9);
    // What happens to one of them happens to both.
    cube->ScaleProfile(1, 2, {5, 5, 8});
    // Both outlines are now 20 by 20, and 400 * 6 = 2400. Moving one edge of the lower outline by
    // 10 makes both 20 by 30, and so 3600.
    EXPECT_NEAR(volume(cube), 2400, 1e-6);
    cube->MoveSubElement(cube->get_CurveLoopReferencesOnProfile(0, 0)->get_Item(0), {0, -10, 0});
    EXPECT_NEAR(volume(cube), 3600, 1e-6);
    // The largest double is finite, so a check for infinity and NaN alone would let it through.
    for (const double wrong : {double(INFINITY), double(NAN), std::numeric_limits<double>::max()})
      refuses<ArgumentException>("Invalid parameter.", [&] { cube->set_TopOffset(wrong); });
    // The base is at 2 already, so the form would have no height. The value is valid by itself and
    // is refused when the form is rebuilt.
    refuses(notRenewed, [&] { cube->set_TopOffset(2); });
    cube->set_AreProfilesConstrained(false);
    // The lock is off, so the top alone shrinks to 10 by 15 over a foot of 20 by 30: 6 * (600 +
    // 150 + 300) / 3 = 2100.
    cube->ScaleProfile(1, 0.5, {5, 5, 8});
    EXPECT_LT(volume(cube), 3000);
    refuses("TopOffset is only valid for locked Form.", [&] { cube->set_TopOffset(1); });
  });
}

TEST_F(ConceptualForms, FollowReferenceLinesAndEdges) {
  changed([&] {
    const auto lines = rectangle(0, 0, 4, 3);
    // Has to come before the form is made: the form then refers to these lines, and they stay in
    // the document as elements of their own.
    for (const auto& l : lines) l->ChangeToReferenceLine();
    const Ref<Form> low = create->NewExtrusionForm(true, picksOf(lines), {0, 0, 2});
    EXPECT_TRUE(low->IsReferenceOnlyProfile(0) && low->get_HasOneOrMoreReferenceProfiles());
    EXPECT_FALSE(low->CanManipulateProfile(0));
    for (const auto& l : lines) EXPECT_TRUE(document->get_Element(l->get_Id()));
    // Another one stands on its upper face.
    const auto edges = New<ReferenceArray>();
    const Ref<Reference> top = faceWhere(low, [&](auto& r) { return low->IsEndFace(r); });
    // The form is 2 high, so an edge with both ends above 1 belongs to its upper outline; the
    // uprights have one end at 0.
    for (const Ref<Reference>& r : edgesWhere(low, [&](auto& e) {
           const auto points = low->GetControlPoints(e);
           return as<Point>(points->get_Item(0)->get_GeometryObject())->get_Coord().get_Z() > 1 &&
                  as<Point>(points->get_Item(1)->get_GeometryObject())->get_Coord().get_Z() > 1;
         }))
      edges->Append(r);
    ASSERT_EQ(edges->get_Size(), 4);
    const Ref<Form> high = create->NewExtrusionForm(true, edges, {0, 0, 1});
    const auto all = New<ElementSet>();
    for (const auto& l : lines) all->Insert(l);
    // All four lines go up by 7, then the one at x = 4 goes out by 2, so the outline becomes 6 by
    // 3 at height 7. The lower form follows its lines and the upper one follows the edges it
    // stands on: 6 * 3 * 2 = 36 and 6 * 3 * 1 = 18, ending at 7 + 2 + 1 = 10.
    document->Move(all, {0, 0, 7});
    document->Move(lines[1], {2, 0, 0});
    document->Regenerate();
    EXPECT_NEAR(volume(low), 36, 1e-6);
    EXPECT_NEAR(volume(high), 18, 1e-6);
    EXPECT_NEAR(high->get_BoundingBox(nullptr)->get_Max().get_Z(), 10, 1e-6);
    refuses("The profile follows references, and can only be changed with them.", [&] {
      low->MoveProfile(0, {0, 0, 1});
    });
  });
}

TEST_F(ConceptualForms, FollowCurvesThroughPoints) {
  changed([&] {
    std::vector<Ref<ReferencePoint>> points;
    for (const XYZ& at : {XYZ(0, 0, 0), XYZ(4, 0, 0), XYZ(4, 3, 0), XYZ(0, 3, 0)})
      points.push_back(create->NewReferencePoint(at));
    const auto picks = New<ReferenceArray>();
    for (std::size_t i = 0; i < 4; ++i) {
      const auto ends = New<ReferencePointArray>();
      ends->Append(points[i]);
      // The remainder leads from the last point back to the first, so the four curves close.
      ends->Append(points[(i + 1) % 4]);
      picks->Append(create->NewCurveByPoints(ends)->get_GeometryCurve()->get_Reference());
    }
    const Ref<Form> form = create->NewExtrusionForm(true, picks, {0, 0, 2});
    EXPECT_NEAR(volume(form), 24, 1e-9);
    points[2]->set_Position({6, 3, 0});
    document->Regenerate();
    // One side of the outline is now 6 long and the opposite one still 4: (4 + 6) / 2 * 3 = 15,
    // times the height of 2.
    EXPECT_NEAR(volume(form), 30, 1e-6);
    std::vector<ElementId> bonds;
    EXPECT_EQ(FormUtils::DissolveForms(document, {form->get_Id()}, bonds).size(), 4u + 4);
    EXPECT_EQ(bonds.size(), 4u);
  });
}

// A tower whose top is turned: undone, and saved and opened, it is what it was.
TEST_F(ConceptualForms, KeepTheirShapeInTheFile) {
  const Ref<Form> form = changed([&] { return tower(); });
  EXPECT_NEAR(volume(form), 1800 * 300, 5);
  eng::ADocument& model = document->native();
  const std::string before = pictureOf(model);
  // Turning the top twists the tower and so changes its volume, by more than 100 as checked below.
  // That keeps the comparisons after opening and after undo from passing on an unchanged form.
  changed([&] { form->RotateProfile(4, Line::get_Bound({}, {0, 0, 1}), 0.5); });
  const double turned = volume(form);
  EXPECT_GT(std::abs(turned - 1800 * 300), 100);
  // A second document reads the saved image, so its shape comes from the file and not from what
  // the first one still holds in memory.
  eng::ADocument again(host);
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(model));
  EXPECT_TRUE(pictureOf(again) == pictureOf(model));
  EXPECT_NEAR(eng::geo::volumeOf(*again.find(form->get_Id())->getGeometry()), turned, 1e-6);
  ASSERT_TRUE(model.undo());
  EXPECT_TRUE(pictureOf(model) == before);
  EXPECT_NEAR(volume(form), 1800 * 300, 5);
}

TEST_F(ConceptualForms, GoWhereTheyAreTakenAndBecomeLinesAgain) {
  changed([&] {
    const Ref<Form> cube = block();
    document->Move(cube, {0, 0, 5});
    document->Regenerate();
    EXPECT_NEAR(cube->get_BoundingBox(nullptr)->get_Max().get_Z(), 10, 1e-9);
    const Ref<SketchPlane> wall = create->NewSketchPlane(New<Plane>(XYZ(1, 0, 0), XYZ(50, 0, 0)));
    // The point is where the middle of the foot goes. The block stands off the wall by its height
    // of 5 along x, and its 10 by 10 foot covers y and z from 0 to 10.
    cube->Rehost(wall, {50, 5, 5});
    const auto box = cube->get_BoundingBox(nullptr);
    EXPECT_TRUE(box->get_Min().IsAlmostEqualTo({50, 0, 0}) && box->get_Max().IsAlmostEqualTo({55, 10, 10}));
    // The wall is at x = 50, so this point is not on it.
    refuses("Failed to rehost form to sketchPlane.", [&] { cube->Rehost(wall, {51, 5, 5}); });
    // The null is given a type because Rehost also takes a reference to a face, and a bare nullptr
    // would not choose between them.
    EXPECT_THROW(cube->Rehost(Ref<SketchPlane>(), {51, 5, 5}), ArgumentNullException);
    const Ref<Form> other = block();
    cube->Rehost(faceWhere(other, [&](auto& r) { return other->IsEndFace(r); }), {5, 5, 5});
    EXPECT_NEAR(cube->get_BoundingBox(nullptr)->get_Max().get_Z(), 10, 1e-9);
    document->Regenerate();
    ElementTransformUtils::MoveElement(document, other->get_Id(), {0, 0, 3});
    document->Regenerate();
    EXPECT_NEAR(cube->get_BoundingBox(nullptr)->get_Max().get_Z(), 13, 1e-9) << "it goes with its host";

    EXPECT_FALSE(cube->get_IsInXRayMode());
    cube->set_IsInXRayMode(true);
    other->set_IsInXRayMode(true);
    // One form at a time is shown this way: switching it on for the second has switched it off for
    // the first.
    EXPECT_TRUE(!cube->get_IsInXRayMode() && other->get_IsInXRayMode());
    other->set_IsInXRayMode(false);
    EXPECT_FALSE(other->get_IsInXRayMode());

    const ElementId gone = cube->get_Id();
    // The first form is listed twice on purpose. It has to count once: two forms with two profiles
    // of four lines each leave 16 lines.
    const std::vector both{cube->get_Id(), other->get_Id(), cube->get_Id()};
    EXPECT_TRUE(FormUtils::CanBeDissolved(document, both));
    const std::vector<ElementId> lines = FormUtils::DissolveForms(document, both);
    EXPECT_EQ(lines.size(), 16u);
    for (const ElementId id : lines) EXPECT_TRUE(as<ModelCurve>(document->get_Element(id)));
    EXPECT_FALSE(FormUtils::CanBeDissolved(document, lines));
    EXPECT_FALSE(document->get_Element(gone));
  });
}

// Whatever is done to a form, it is refused or makes a body; undo brings back each state.
TEST_F(ConceptualForms, SurviveAnyHistory) {
  // A fixed seed repeats the same history on every run, so a failure can be reproduced.
  std::mt19937 random(5);
  // Gives 0 to n - 1. n must not be zero, since it is the divisor.
  const auto number = [&](int n) { return int(random() % unsigned(n)); };
  const Ref<Form> form = changed([&] { return block(); });
  eng::ADocument& model = document->native();
  std::vector<std::string> states{pictureOf(model)};
  int refused = 0;
  const int all = Vantrel::rounds(60);
  for (int round = 0; round < all; ++round) {
    Transaction t(document, "Change");
    t.Start();
    // Refusals of this kind alone are expected and counted. An exception of another type, such as
    // one for a bad argument, ends the test.
    try {
      const int profile = number(form->get_ProfileCount());
      // From -4 to 4 sideways and from -2 to 2 upwards. The zero vector is among them, so changes
      // that change nothing are tried too.
      const XYZ way(number(9) - 4, number(9) - 4, number(5) - 2);
      const auto edges = edgesWhere(form, [&](auto& r) { return form->IsConnectingEdge(r); });
      const Ref<Reference> edge = edges.empty() ? form->get_CurveLoopReferencesOnProfile(0, 0)->get_Item(0)
                                                : edges[std::size_t(number(int(edges.size())))];
      // Upright in half of the cases and slightly tilted in the others, so that turned profiles
      // also leave their horizontal planes.
      const Ref<Line> axis = Line::get_Unbound({5, 5, 0}, {number(2) * 0.1, 0, 1});
      switch (number(11)) {
        case 0:
          form->MoveProfile(profile, way);
          break;
        case 1:
          form->RotateProfile(profile, axis, number(9) * 0.1);
          break;
        case 2:
          form->ScaleProfile(profile, 0.5 + number(10) * 0.1, {5, 5, 0});
          break;
        case 3:
          // The ends 0 and 1 are included, where the new profile would coincide with an existing
          // one.
          form->AddProfile(edge, 0.1 * number(11));
          break;
        case 4:
          form->DeleteProfile(profile);
          break;
        case 5:
          form->MoveSubElement(edge, way * 0.3);
          break;
        case 6:
          form->DeleteSubElement(edge);
          break;
        case 7:
          form->set_AreProfilesConstrained(number(2));
          break;
        case 8:
          document->Move(form, way);
          break;
        case 9: {  // from corner to corner, whether they correspond or not
          const auto cornerOf = [&](int p) {
            const auto curves = form->get_CurveLoopReferencesOnProfile(p, 0);
            return form->GetControlPoints(curves->get_Item(number(curves->get_Size())))->get_Item(0);
          };
          form->AddEdge(cornerOf(0), cornerOf(form->get_ProfileCount() - 1));
          break;
        }
        default: {
          const auto curves = form->get_CurveLoopReferencesOnProfile(profile, 0);
          form->AddEdge(curves->get_Item(number(curves->get_Size())), 0.3,
                        form->get_CurveLoopReferencesOnProfile(0, 0)->get_Item(0), 0.4);
        }
      }
    } catch (const InvalidOperationException&) { ++refused; }
    // Committed after a refusal as well: a refused change must leave a document that can still be
    // committed.
    ASSERT_EQ(t.Commit(), TransactionStatus::Committed);
    ASSERT_TRUE(form->get_HasOpenGeometry() || volume(form) > 0);
    // A round without effect adds no state, so neighbouring states always differ. The way back
    // below depends on that.
    if (pictureOf(model) != states.back()) states.push_back(pictureOf(model));
  }
  // Fewer than three quarters may be refused, at most 44 of 60 for instance; otherwise the history
  // would hardly test anything.
  EXPECT_LT(refused * 4, all * 3);
  // Runs from the last state down to state 1. A committed round that left the picture as it was
  // may still need an undo of its own, so undo is repeated until the picture changes, and the next
  // pass checks that it is the state before.
  for (std::size_t i = states.size(); i-- > 1;) {
    ASSERT_TRUE(pictureOf(model) == states[i]);
    while (pictureOf(model) == states[i]) ASSERT_TRUE(model.undo());
  }
}
