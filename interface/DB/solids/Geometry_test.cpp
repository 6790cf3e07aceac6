// The shapes of elements as add-ins read them.
#include <filesystem>
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Gives each test a fresh wall along y = 0, so its sides lie at y = -0.25 and y = 0.25, its ends
// at x = 0 and x = 10, its top at z = 20. Nearly all expected numbers below follow from these. The
// helpers solid and face read the wall anew with the current options, so a test that changes the
// options must call them again to see the effect.
struct Geometry : TestModel {
  Ref<Wall> wall = changed([&] {  // 10 x 0.5 x 20, its outer side to the north
    const auto type = document->native().add<eng::WallType>();
    // A single layer, so the wall is one plain box; its material id comes back in the test of a
    // face.
    type->layers = {{0.5, ElementId(77)}};
    return document->get_Create()->NewWall(Line::get_Bound(XYZ(0, 0, 0), XYZ(10, 0, 0)), wrap<WallType>(&*type), level,
                                           20, 0, false, false);
  });
  Ref<Options> options = New<Options>();
  Ref<Solid> solid() { return as<Solid>(wall->get_Geometry(options)->get_Objects()->get_Item(0)); }
  Ref<PlanarFace> face(const XYZ& normal) {
    // The first plane face with this normal wins, and null means that there is none. Once a door
    // is cut in, several faces can share a normal.
    for (const Ref<Face>& f : solid()->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal)) return plane;
    return nullptr;
  }
};

TEST_F(Geometry, ASolidAndWhatItIsMadeOf) {
  const auto s = solid();
  // 10 x 0.5 x 20 = 100.
  EXPECT_NEAR(s->get_Volume(), 100, 1e-9);
  // Three pairs of sides: 2 * (200 + 5 + 10) = 430.
  EXPECT_NEAR(s->get_SurfaceArea(), 2 * (10 * 20 + 10 * 0.5 + 20 * 0.5), 1e-9);
  // The wall stands centred on its line, hence y = 0.
  EXPECT_TRUE(s->ComputeCentroid().IsAlmostEqualTo(XYZ(5, 0, 10)));
  EXPECT_EQ(s->get_Faces()->get_Size(), 6);
  // Every edge borders two faces, so a count face by face would give 24.
  EXPECT_EQ(s->get_Edges()->get_Size(), 12) << "each edge once";
  EXPECT_TRUE(s->get_IsElementGeometry());
  EXPECT_EQ(s->get_Visibility(), Visibility::Visible);
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] { s->get_Faces()->Clear(); }).get_Message(),
            "Collection is read-only");
  // An element without a shape gives null, not an empty GeometryElement.
  EXPECT_EQ(level->get_Geometry(options), nullptr);
}

TEST_F(Geometry, AFaceMeasuresAndFindsPoints) {
  const auto north = face(XYZ(0, 1, 0));
  EXPECT_NEAR(north->get_Area(), 200, 1e-9);
  EXPECT_EQ(north->get_MaterialElementId(), ElementId(77));
  EXPECT_FALSE(north->get_HasRegions());
  EXPECT_FALSE(north->get_IsTwoSided());
  EXPECT_FALSE(north->get_IsCyclic(0));
  EXPECT_EQ(north->get_EdgeLoops()->get_Size(), 1);
  EXPECT_EQ(north->get_EdgeLoops()->get_Item(0)->get_Size(), 4);
  // The two directions of the surface stand at right angles, whatever their lengths.
  EXPECT_NEAR(north->get_Vector(0).DotProduct(north->get_Vector(1)), 0, 1e-12);

  // A point before it, one beside it, one on its border.
  const auto foot = north->Project(XYZ(4, 3, 5));
  EXPECT_TRUE(foot->get_XYZPoint().IsAlmostEqualTo(XYZ(4, 0.25, 5)));
  // From y = 3 down to the face at y = 0.25.
  EXPECT_NEAR(foot->get_Distance(), 2.75, 1e-12);
  // The foot's UV point must lead back to the same place, and it serves the normal and the
  // derivatives as well.
  EXPECT_TRUE(north->Evaluate(foot->get_UVPoint()).IsAlmostEqualTo(XYZ(4, 0.25, 5)));
  EXPECT_TRUE(north->ComputeNormal(foot->get_UVPoint()).IsAlmostEqualTo(XYZ(0, 1, 0)));
  EXPECT_TRUE(north->ComputeDerivatives(foot->get_UVPoint())->get_BasisZ().IsAlmostEqualTo(XYZ(0, 1, 0)));
  // x = 11 lies past the wall's end. The plane goes on there but the face doesn't, so there is no
  // foot.
  EXPECT_EQ(north->Project(XYZ(11, 3, 5)), nullptr);
  Ref<IntersectionResult> place;
  EXPECT_TRUE(north->IsInside(foot->get_UVPoint(), place));
  // A point well inside sets no place; only one on the border names an edge.
  EXPECT_EQ(place, nullptr);
  // This point lands on the upper border at (4, 0.25, 20). The edge found there, evaluated at the
  // parameter found, must give x = 4 again.
  EXPECT_TRUE(north->IsInside(north->Project(XYZ(4, 0, 20))->get_UVPoint(), place));
  EXPECT_NEAR(place->get_EdgeObject()->Evaluate(place->get_EdgeParameter()).get_X(), 4, 1e-9);

  Ref<IntersectionResultArray> hits;
  const auto through = Line::get_Bound(XYZ(4, -2, 5), XYZ(4, 2, 5)),
             beside = Line::get_Bound(XYZ(11, -2, 5), XYZ(11, 2, 5));
  EXPECT_EQ(north->Intersect(through, hits), SetComparisonResult::Overlap);
  ASSERT_EQ(hits->get_Size(), 1);
  // The parameter is the length from the line's start: from y = -2 to y = 0.25.
  EXPECT_NEAR(hits->get_Item(0)->get_Parameter(), 2.25, 1e-9);
  EXPECT_EQ(north->Intersect(beside, hits), SetComparisonResult::Disjoint);
  EXPECT_EQ(north->Intersect(Line::get_Bound(XYZ(4, 0.25, 5), XYZ(9, 0.25, 5)), hits), SetComparisonResult::Subset);
  // A line within the face has no single meeting points, so the array from the earlier calls is
  // reset to null.
  EXPECT_EQ(hits, nullptr);

  const auto mesh = north->Triangulate();
  EXPECT_EQ(mesh->get_NumTriangles(), 2);
  // The two triangles of the rectangle share their corners; with corners of their own there would
  // be 6.
  EXPECT_EQ(mesh->get_Vertices().size(), 4u);
  EXPECT_FALSE(mesh->get_IsElementGeometry());
  const auto moved = mesh->get_Transformed(Transform::Translation(XYZ(0, 0, 100)));
  // The face starts at z = 0, so after a move by 100 no corner can lie lower than that.
  EXPECT_GE(moved->get_Triangle(1)->get_Vertex(2).get_Z(), 100);
}

TEST_F(Geometry, AnEdgeRunsBetweenItsFaces) {
  const auto top = face(XYZ(0, 0, 1));
  for (const Ref<Edge>& e : top->get_EdgeLoops()->get_Item(0)) {
    const auto along = e->AsCurveFollowingFace(top);
    const XYZ way = along->get_EndPoint(1) - along->get_EndPoint(0), middle = e->Evaluate(0.5);
    // Up crossed with the way points to the left of the edge, where the face must lie. On the
    // south edge the way (10, 0, 0) gives (0, 10, 0), and from the edge's middle to the centre it
    // is (0, 0.25, 0): the product is 2.5, above zero.
    const XYZ inwards = XYZ(0, 0, 1).CrossProduct(way);
    EXPECT_GT(inwards.DotProduct(XYZ(5, 0, 20) - middle), 0) << "counterclockwise, seen from outside";
    EXPECT_NEAR(e->get_ApproximateLength(), way.GetLength(), 1e-9);
    // The UV point for a parameter and the edge's own point at that parameter must be the same
    // place.
    EXPECT_TRUE(top->Evaluate(e->EvaluateOnFace(0.25, top)).IsAlmostEqualTo(e->Evaluate(0.25)));
    // A straight edge needs no more than its two ends.
    EXPECT_EQ(e->TessellateOnFace(top)->size(), 2u);
    // Parameters run from 0 to 1 over the whole edge, so the derivative is as long as the edge and
    // not a unit vector.
    EXPECT_TRUE(e->ComputeDerivatives(0)->get_BasisX().IsAlmostEqualTo(e->Evaluate(1) - e->Evaluate(0)));
  }
}

TEST_F(Geometry, RefusalsNameWhatIsWrong) {
  // Top and bottom share no edge, which makes the bottom a wrong face for any edge of the top.
  const auto top = face(XYZ(0, 0, 1)), bottom = face(XYZ(0, 0, -1));
  const auto edge = top->get_EdgeLoops()->get_Item(0)->get_Item(0);
  const auto mesh = top->Triangulate();
  // One row for each refused call. A null message means that the text isn't compared, only the
  // parameter's name; an empty name means that the exception names none.
  const struct {
    const char* what;
    std::function<void()> call;
    const char *message, *parameter;
  } cases[]{
      {"third face of an edge", [&] { edge->get_Face(2); }, "Value must be either 0 or 1.", "idx"},
      {"third parameter", [&] { top->get_IsCyclic(2); }, "Value must be either 0 or 1.", "paramIdx"},
      {"third direction", [&] { top->get_Vector(2); }, "", ""},
      {"behind the end", [&] { edge->Evaluate(1.0000001); }, "", ""},
      {"no number", [&] { edge->ComputeDerivatives(NAN); }, "Value is not a finite number.", "parameter"},
      {"a face elsewhere", [&] { edge->AsCurveFollowingFace(bottom); }, "This is not one of the faces for this edge",
       "faceForDir"},
      {"fourth corner", [&] { mesh->get_Triangle(0)->get_Index(3); }, "Value is out of range.", "idx"},
      {"no such triangle", [&] { mesh->get_Triangle(2); }, "Value is out of range.", "idx"},
      {"no point", [&] { top->Evaluate(nullptr); }, "Value cannot be null.", ""},
      {"no curve", [&] { top->Intersect(nullptr); }, nullptr, "curve"},
      {"no transform", [&] { wall->get_Geometry(options)->GetTransformed(nullptr); }, nullptr, "transform"},
      {"a skew transform",
       [&] {
         // Starts out as the identity; stretching x alone spoils it.
         const auto skew = New<Transform>();
         skew->set_BasisX(XYZ(2, 0, 0));
         wall->get_Geometry(options)->GetTransformed(skew);
       },
       "Transform is not conformal.", "transform"},
  };
  for (const auto& c : cases) {
    const auto x = thrownBy<Exceptions::ArgumentException>(c.call);
    // Only the first line is compared. Without a line break find gives npos, and substr then keeps
    // the whole text.
    const std::string text = x.get_Message().substr(0, x.get_Message().find('\n'));
    EXPECT_EQ(text, c.message ? c.message : text) << c.what;
    EXPECT_EQ(x.get_ParamName(), c.parameter) << c.what;
  }
  // Here a wrong face gives null, while AsCurveFollowingFace throws for the same face.
  EXPECT_FALSE(edge->TessellateOnFace(bottom));
  EXPECT_THROW(top->get_Period(0), Exceptions::InvalidOperationException);
}

TEST_F(Geometry, AViewAndADetailLevelExcludeEachOther) {
  const auto view = first<View>();
  options->set_DetailLevel(DetailLevels::Fine);
  const auto refusal = [&](auto f) { return thrownBy<Exceptions::InvalidOperationException>(f).get_Message(); };
  // Asked of a copy, so this also shows that the copy constructor carries the mark of a set level
  // over.
  EXPECT_EQ(refusal([&] { New<Options>(options)->set_View(view); }),
            "DetailLevel is already set. When DetailLevel is set view-specific geometry can't be extracted.");
  // A level once set can't be taken back, so the other direction needs new options.
  options = New<Options>();
  options->set_View(view);
  EXPECT_EQ(refusal([&] { options->set_DetailLevel(DetailLevels::Fine); }),
            "View is already set. When View is set the detail level of the view is used.");
  EXPECT_TRUE(wall->get_Geometry(options));
  // Hides the wall in the very view that the options hold.
  changed([&] {
    eng::ADocument& d = document->native();
    d.edit(*d.only<eng::DBView>())->hiddenIds.insert(wall->get_Id());
  });
  EXPECT_FALSE(wall->get_Geometry(options));
  // The view stays set; the wish for invisible objects alone brings the shape back.
  options->set_IncludeNonVisibleObjects(true);
  EXPECT_TRUE(wall->get_Geometry(options));
}

TEST_F(Geometry, AViewDecidesAboutTheDetailLevel) {
  options->set_View(first<View>());
  EXPECT_EQ(options->get_DetailLevel(), DetailLevels::Medium);
  // The options aren't touched between the two checks: they must follow the view, not keep the
  // level it had when it was set.
  changed([&] { first<View>()->get_Parameter(BuiltInParameter::VIEW_DETAIL_LEVEL)->Set(int(DetailLevels::Fine)); });
  EXPECT_EQ(options->get_DetailLevel(), DetailLevels::Fine);
}

// A ray through a wall with a door meets both sides of each; the door's faces lie in its type's shape.
TEST_F(Geometry, ARayFindsFacesOneBehindTheOther) {
  const auto view = first<View3D>();
  // Stands at x = 5, so a ray at x = 8 passes beside it and one at x = 5 meets it.
  const auto door = changed([&] { return newDoor(wall, XYZ(5, 0, 0)); });
  const auto along = [&](const XYZ& from, const XYZ& way) {
    return document->FindReferencesWithContextByDirection(from, way, view);
  };
  // The direction has length 2 on purpose: the distances below are true lengths, not multiples of
  // it. From y = -5 it is 4.75 to the near side and 5.25 to the far one.
  const auto through = along(XYZ(8, -5, 3), XYZ(0, 2, 0));
  ASSERT_EQ(through.size(), 2u);
  EXPECT_NEAR(through[0]->get_Proximity(), 4.75, 1e-9);
  EXPECT_NEAR(through[1]->get_Proximity(), 5.25, 1e-9);
  const auto front = through[0]->GetReference();
  EXPECT_EQ(front->get_ElementId(), wall->get_Id());
  EXPECT_TRUE(front->get_GlobalPoint().IsAlmostEqualTo(XYZ(8, -0.25, 3)));
  const auto plane = as<PlanarFace>(front->get_GeometryObject());
  // The nearest hit comes first, and that is the side facing the ray's start.
  EXPECT_TRUE(plane->get_Normal().IsAlmostEqualTo(XYZ(0, -1, 0)));
  EXPECT_TRUE(plane->Evaluate(front->get_UVPoint()).IsAlmostEqualTo(XYZ(8, -0.25, 3)));

  const auto inDoor = document->FindReferencesByDirection(XYZ(5, -5, 3), XYZ(0, 1, 0), view);
  ASSERT_EQ(inDoor->get_Size(), 2);
  const Ref<Reference> panel = inDoor->get_Item(0);
  EXPECT_EQ(panel->get_ElementId(), door->get_Id());
  // The face answers in the coordinates of the door's type; the reference's transform carries the
  // point to where the door stands.
  const XYZ inSymbol = as<Face>(panel->get_GeometryObject())->Evaluate(panel->get_UVPoint());
  EXPECT_TRUE(panel->get_Transform()->OfPoint(inSymbol).IsAlmostEqualTo(panel->get_GlobalPoint()));

  EXPECT_TRUE(along(XYZ(8, 5, 3), XYZ(0, 1, 0)).empty()) << "it lies behind";
  changed([&] {
    eng::ADocument& d = document->native();
    d.edit(*d.only<eng::DBView3d>())->hiddenIds.insert(wall->get_Id());
  });
  EXPECT_TRUE(along(XYZ(8, -5, 3), XYZ(0, 1, 0)).empty()) << "it is hidden there";
  // The origin is null as well, yet the exception names the view.
  EXPECT_EQ(thrownBy<Exceptions::ArgumentNullException>([&] {
              document->FindReferencesByDirection(nullptr, XYZ(), nullptr);
            }).get_ParamName(),
            "pView");
  // A direction without length is refused.
  EXPECT_EQ(thrownBy<Exceptions::ArgumentException>([&] { along(XYZ(), XYZ()); }).get_ParamName(), "pDirection");
}

TEST_F(Geometry, TransformedShapesAreCopiesWithoutReferences) {
  options->set_ComputeReferences(true);
  const auto moved = wall->get_Geometry(options)->GetTransformed(Transform::Translation(XYZ(0, 0, 7)));
  const auto copy = as<Solid>(moved->get_Objects()->get_Item(0));
  // The centre rises from z = 10 to z = 17, which shows that the points themselves were moved.
  EXPECT_TRUE(copy->ComputeCentroid().IsAlmostEqualTo(XYZ(5, 0, 17)));
  // References were asked for, so it is the copying that removes them.
  EXPECT_EQ(copy->get_Faces()->get_Item(0)->get_Reference(), nullptr);
  EXPECT_FALSE(moved->get_IsElementGeometry());
}

TEST_F(Geometry, AnInstanceShowsItsSymbolsShape) {
  const auto door = changed([&] { return newDoor(wall, XYZ(5, 0, 0)); });
  options->set_ComputeReferences(true);
  // The door's shape holds no solid directly but an instance of its type's shape.
  const auto instance = as<GeometryInstance>(door->get_Geometry(options)->get_Objects()->get_Item(0));
  ASSERT_TRUE(instance);
  EXPECT_EQ(instance->get_Symbol()->get_Id(), doorType->get_Id());
  const auto inside = as<Solid>(instance->GetSymbolGeometry()->get_Objects()->get_Item(0));
  const auto placed = as<Solid>(instance->GetInstanceGeometry()->get_Objects()->get_Item(0));
  // Both solids come from one shape: the symbol's centre, carried by the instance's transform,
  // must meet the placed one.
  EXPECT_TRUE(instance->get_Transform()->OfPoint(inside->ComputeCentroid()).IsAlmostEqualTo(placed->ComputeCentroid()));
  EXPECT_EQ(placed->get_Faces()->get_Item(0)->get_Reference(), nullptr);
  const auto reference = inside->get_Faces()->get_Item(0)->get_Reference();
  ASSERT_TRUE(reference);
  // The face lies in the type's shape, yet the reference names the door through which it was
  // reached.
  EXPECT_EQ(reference->get_ElementId(), door->get_Id());
  // The reference must lead to the same face again; equal areas stand for that here.
  EXPECT_NEAR(as<Face>(reference->get_GeometryObject())->get_Area(), inside->get_Faces()->get_Item(0)->get_Area(),
              1e-9);
}

// --- references

TEST_F(Geometry, AReferenceFindsTheFaceAsItIsNow) {
  EXPECT_EQ(face(XYZ(0, 0, 1))->get_Reference(), nullptr) << "none was asked for";
  options->set_ComputeReferences(true);
  // Read again after the option changed, as the faces taken before stay without references.
  const auto top = face(XYZ(0, 0, 1));
  const Ref<Reference> reference = top->get_Reference();
  EXPECT_EQ(reference->get_ElementReferenceType(), ElementReferenceType::REFERENCE_TYPE_SURFACE);
  // A reference to a face as a whole picks no point on it.
  EXPECT_TRUE(reference->get_UVPoint().IsNull());
  const auto edge = top->get_EdgeLoops()->get_Item(0)->get_Item(0);
  EXPECT_EQ(edge->get_Reference()->get_ElementReferenceType(), ElementReferenceType::REFERENCE_TYPE_LINEAR);
  changed([&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(30.0); });
  // The reference looks the face up again in the wall as it now stands, 30 high.
  EXPECT_NEAR(as<PlanarFace>(reference->get_GeometryObject())->get_Origin().get_Z(), 30, 1e-12);
  EXPECT_NEAR(top->get_Origin().get_Z(), 20, 1e-12) << "it belongs to the shape that it came from";
  // With the wall gone, the lookup has nothing to find and must throw rather than return an old
  // face.
  changed([&] { document->Delete({wall->get_Id()}); });
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] { reference->get_GeometryObject(); }).get_Message(),
            "Unable to refresh geometry object for this Reference.  This may be because the geometry object referred "
            "to no longer exists in the current Tarsil geometry.");
}

TEST_F(Geometry, AReferenceFromATextHasNoDocument) {
  const auto whole = New<Reference>(Ref<Element>(wall));
  EXPECT_EQ(whole->get_Element()->get_Id(), wall->get_Id());
  // It names the element as a whole, so there is no face or edge to give.
  EXPECT_EQ(whole->get_GeometryObject(), nullptr);
  EXPECT_EQ(whole->get_ElementReferenceType(), ElementReferenceType::REFERENCE_TYPE_NONE);
  // The text keeps the id but the parsed reference doesn't keep the document, so whatever needs
  // one is refused below.
  const auto read = Reference::ParseFromStableRepresentation(document, whole->ConvertToStableRepresentation(document));
  EXPECT_EQ(read->get_ElementId(), wall->get_Id());
  EXPECT_EQ(thrownBy<Exceptions::InapplicableDataException>([&] { read->get_Element(); }).get_Message(),
            "Reference cannot grant access to Element.  Use Document.GetElement(Reference) instead.");
  EXPECT_EQ(thrownBy<Exceptions::InapplicableDataException>([&] { read->get_Transform(); }).get_Message(),
            "Reference cannot grant access to Transform.  ");
  EXPECT_THROW(Reference::ParseFromStableRepresentation(document, "nothing:here"), Exceptions::ArgumentException);
  // The wall isn't in the other project, so no text can be made for it there.
  EXPECT_THROW(whole->ConvertToStableRepresentation(newProject()), Exceptions::ArgumentException);
}

// Texts taken on a wall's faces and edges find them again after all that can happen to a wall.
TEST_F(Geometry, ReferencesOutliveChangesAndFiles) {
  options->set_ComputeReferences(true);
  // Placed before the texts are taken, so that a jamb and a bottom split by an opening are among
  // the places.
  const auto door = changed([&] { return newDoor(wall, XYZ(3, 0, 0)); });
  // The later points fit the wall once it is 20 long with doors at 3, 8 and 13. The bottom is in
  // pieces then, and x = 19 lies on the last one, past the door at 13. The jamb belongs to the
  // first door, which doesn't move, so its point stays.
  const struct {
    const char* what;
    XYZ before, after;  // points on it, in the wall at first and at last
    int faces;          // 1: a face, 2: the edge of two
  } places[]{
      {"outer side face", {8, 0.25, 10}, {18, 0.25, 10}, 1},
      {"inner side face", {8, -0.25, 10}, {18, -0.25, 10}, 1},
      {"top", {8, 0, 20}, {18, 0, 20}, 1},
      {"a jamb of the door", {1.75, 0, 4}, {1.75, 0, 4}, 1},
      {"the bottom behind the door", {8, 0, 0}, {19, 0, 0}, 1},
      {"the upper outer edge", {8, 0.25, 20}, {18, 0.25, 20}, 2},
  };
  const auto touching = [&](const Ref<GeometryObject>& object, const XYZ& p) {
    if (const auto f = as<Face>(object)) {
      // Null when the point lies beside the face, so being in the same plane isn't enough.
      const auto foot = f->Project(p);
      return foot && foot->get_Distance() < 1e-6;
    }
    return as<Edge>(object)->AsCurve()->Distance(p) < 1e-6;
  };
  // Kept as texts, since they have to work in a document that is opened anew after this one is
  // closed.
  std::vector<String> texts;
  for (const auto& place : places) {
    Ref<Reference> found;
    if (place.faces == 1)
      for (const Ref<Face>& f : solid()->get_Faces())
        if (touching(f, place.before)) found = f->get_Reference();
    if (place.faces == 2)
      for (const Ref<Edge>& e : solid()->get_Edges())
        if (touching(e, place.before)) found = e->get_Reference();
    // Without a text for this place the later checks would have nothing to compare, so the test
    // ends here.
    ASSERT_TRUE(found) << place.what;
    texts.push_back(found->ConvertToStableRepresentation(document));
  }

  // Resolves each text in the given document and compares it with the points for that state. A
  // failed ASSERT leaves only this lambda, so the checks after it still run.
  const auto check = [&](const Ref<Document>& in, bool atLast, const char* when) {
    for (std::size_t i = 0; i < texts.size(); ++i) {
      const auto reference = Reference::ParseFromStableRepresentation(in, texts[i]);
      const auto found = in->GetElement(reference)->GetGeometryObjectFromReference(reference);
      ASSERT_TRUE(found) << places[i].what << ", " << when;
      EXPECT_TRUE(touching(found, atLast ? places[i].after : places[i].before)) << places[i].what << ", " << when;
    }
  };
  changed([&] {  // it grows, gets two openings and a neighbour at its end
    // The far end moves from x = 10 to x = 20, while the start and the first door stay.
    as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(XYZ(0, 0, 0), XYZ(20, 0, 0)));
    newDoor(wall, XYZ(8, 0, 0));
    newDoor(wall, XYZ(13, 0, 0));
    newWall(XYZ(20, 0, 0), XYZ(20, 12, 0));
  });
  check(document, true, "grown");
  // Takes back the growth, the doors and the neighbour in one step, as they were made in one
  // change; the first points hold again.
  document->native().undo();
  check(document, false, "undone");
  document->native().redo();
  check(document, true, "redone");
  const std::string path = testing::TempDir() + "references.model";
  document->SaveAs(path);
  // Closed first, so that the next check reads from the file and not from the document in memory.
  document->Close();
  check(application->OpenDocumentFile(path), true, "reopened");
  std::filesystem::remove(path);
}

}  // namespace
