// Where instances stand, how they are flipped, what they consist of, and what they bear.
#include "engine/cuts/SolidCut.h"
#include "engine/drawing/draw.h"
#include "engine/roofs/Roof.h"
#include "engine/views/Page.h"
#include "engine/views/takeScene.h"
#include "engine/walls/VWall.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/Creation/Application.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/cuts/InstanceVoidCutUtils.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Structure::StructuralInstanceUsage;

// Adds to FamilyModel what the tests on placing share: a family that stretches with its instances,
// a comparison of boxes and a search for faces that can carry something. Parts and, through it,
// FlatParts build on it.
struct Placing : FamilyModel {
  const double pi = std::acos(-1);
  Ref<Creation::Document> create() { return document->get_Create(); }
  // A family whose box of 1 by 1 is as long as its instances.
  Ref<Family> newMember(const char* name, BuiltInCategory category, const XYZ& along) {
    // The extrusion's end is tied to INSTANCE_LENGTH_PARAM, so each instance stretches the box to
    // its own length and its volume equals that length. along has to be the X or the Z axis,
    // because the section is worked out for these two alone.
    const Ref<Document> made = newFamily(name, category);
    in(made, [&] {
      // The section must lie square to the way it is drawn out: for (1, 0, 0) the far corner is
      // (0, 1, 1), a square in YZ, and for (0, 0, 1) it is (1, 1, 0), a square in XY.
      const auto end = box(made, true, {0, 0, 0}, {along.get_X() ? 0.0 : 1.0, 1, along.get_X() ? 1.0 : 0.0}, along, 1)
                           ->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      const auto manager = made->get_FamilyManager();
      // Callers look the loaded symbol up under this name, as in type(newMember(...), "A").
      manager->NewType("A");
      manager->AssociateElementParameterToFamilyParameter(
          end, manager->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM));
    });
    return changed([&] { return made->LoadFamily(document); });
  }
  static Ref<BoundingBoxXYZ> boxOf(const Ref<FamilyInstance>& e) { return e->get_BoundingBox(nullptr); }
  // A failure prints the corners that were found, since the line of the caller tells only what was
  // expected.
  static void spans(const Ref<FamilyInstance>& e, const XYZ& from, const XYZ& to) {
    const auto b = boxOf(e);
    const auto text = [](const XYZ& p) { return p.ToString(); };
    EXPECT_TRUE(b->get_Min().IsAlmostEqualTo(from) && b->get_Max().IsAlmostEqualTo(to))
        << text(b->get_Min()) << " to " << text(b->get_Max());
  }
  // Finds the first flat face with exactly this direction, so the normal has to be of length 1.
  // Round faces drop out at the cast, and null comes back if nothing fits. The first object of the
  // geometry is taken to be the solid.
  Ref<PlanarFace> face(const Ref<Element>& e, const XYZ& normal) {
    const auto options = New<Options>();
    // Without references a face cannot carry an instance: PutsThemOnFaces shows that such a face
    // is refused.
    options->set_ComputeReferences(true);
    for (const Ref<Face>& f : as<Solid>(e->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal)) return plane;
    return nullptr;
  }
};

TEST_F(Placing, FlipsWhatTheControlsOfTheFamilyAllow) {
  // Builds a family with just these controls, checks inside it that each control reports the
  // shape, place and view it was made with, and returns an instance placed in the project.
  const auto withControls = [&](const char* name, const std::vector<ControlShape>& shapes) {
    const Ref<Document> made = newFamily(name);
    in(made, [&] {
      box(made, true, {0, 0, 0}, {1, 1, 0});
      for (const ControlShape s : shapes) {
        const auto control = made->get_FamilyCreate()->NewControl(s, wrap<View>(made->native().only<eng::DBViewPlan>()),
                                                                  {1, 2, 0});
        EXPECT_EQ(control->get_Shape(), s);
        EXPECT_TRUE(control->get_Origin().IsAlmostEqualTo({1, 2, 0}));
        EXPECT_TRUE(control->get_View());
      }
    });
    return changed([&] { return place(type(made->LoadFamily(document), name)); });
  };
  using enum ControlShape;
  // Neither shape is VerticalArrow, yet rotating is expected to work: being flipped both ways
  // amounts to half a turn.
  const auto door = withControls("Both", {DoubleVerticalArrow, DoubleHorizontalArrow});
  changed([&] {
    EXPECT_TRUE(door->get_CanFlipHand() && door->get_CanFlipFacing() && door->get_CanRotate());
    // One flip reverses the hand and leaves the facing, so the pair of axes becomes left-handed
    // and the instance counts as mirrored.
    EXPECT_TRUE(door->flipHand());
    EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo({-1, 0, 0}));
    EXPECT_TRUE(door->get_FacingOrientation().IsAlmostEqualTo({0, 1, 0}));
    EXPECT_TRUE(door->get_Mirrored() && door->get_HandFlipped() && !door->get_FacingFlipped());
    // The second flip reverses the other axis as well. Both reversed is a half turn, so the
    // instance is no longer mirrored although both flags are set.
    EXPECT_TRUE(door->flipFacing());
    EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo({-1, 0, 0}));
    EXPECT_TRUE(door->get_FacingOrientation().IsAlmostEqualTo({0, -1, 0}));
    EXPECT_FALSE(door->get_Mirrored());
    // Toggles both flags back at once, which brings the hand from (-1, 0, 0) to (1, 0, 0).
    EXPECT_TRUE(door->rotate());
    EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo({1, 0, 0}));
  });
  // With one flip alone nothing else can be derived: neither the other flip nor the half turn.
  const auto lamp = withControls("Hand only", {DoubleHorizontalArrow});
  EXPECT_TRUE(lamp->get_CanFlipHand() && !lamp->get_CanFlipFacing() && !lamp->get_CanRotate());
  // There is no horizontal arrow here, yet the hand can be flipped: a half turn followed by the
  // flip of the facing leaves just the hand reversed.
  const auto turned = withControls("Turned", {VerticalArrow, DoubleVerticalArrow});
  EXPECT_TRUE(turned->get_CanFlipHand() && turned->get_CanFlipFacing() && turned->get_CanRotate());
  const auto desk = withControls("None", {});
  // The || goes on only while the answers are false, so the expectation holds only if all three
  // have been called and have refused.
  changed([&] { EXPECT_FALSE(desk->flipHand() || desk->flipFacing() || desk->rotate()); });
}

// Cupboards in a row are no long one: from above there is a line between them.
TEST_F(Placing, ShowsThemOneByOne) {
  const auto table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");  // 2 by 3
  // Adds up the length of all lines drawn from above in a window of 100 by 100 around the origin.
  // A line that is drawn twice counts twice, so the sum shows doubled lines as well as lost ones.
  const auto linesFromAbove = [&] {
    eng::Scene scene = eng::takeScene(static_cast<const eng::DBView&>(first<View3D>()->native()));
    scene.look = {.plane = {}, .min = {-50, -50}, .max = {50, 50}, .scale = 1};
    const eng::Drawing drawn = eng::draw(scene, 0);
    double sum = 0;
    // For items of another kind the condition fails at once and the loop is skipped. first and
    // last bound a half-open range of paths, and each path adds the distances between its
    // neighbouring points.
    for (const eng::Drawing::Item& i : drawn.items)
      for (int k = i.first; i.kind == eng::Drawing::Kind::Lines && k < i.last; ++k)
        for (std::size_t n = 1; n < drawn.path(k).size(); ++n)
          sum += eng::geo::length(drawn.path(k)[n] - drawn.path(k)[n - 1]);
    return sum;
  };
  for (const double x : {0.0, 2.0, 4.0}) changed([&] { place(table, {x, 0, 0}); });
  // Three tables of 2 by 3 in a row cover 6 by 3: the outline is 18 and the two lines between them
  // add 6, together 24. One merged block would give 18, and three full outlines would give 30.
  EXPECT_NEAR(linesFromAbove(), 2 * (6 + 3) + 2 * 3, 0.01);
}

TEST_F(Placing, TurnsDoorsInTheirWall) {
  const Ref<Document> hatch = newFamily("Hatch", BuiltInCategory::OST_Doors);
  // The family is a void of 2 by 7 and both double arrows, so that its instances open the wall and
  // can be flipped either way.
  in(hatch, [&] {
    box(hatch, false, {-1, 0, 0}, {1, 0, 7}, {0, 1, 0}, 2);
    for (const auto shape : {ControlShape::DoubleVerticalArrow, ControlShape::DoubleHorizontalArrow})
      hatch->get_FamilyCreate()->NewControl(shape, wrap<View>(hatch->native().only<eng::DBViewPlan>()), {});
  });
  // The wall runs along Y, so the door's axes differ from those of its family and the checks
  // cannot pass by leaving them as they were drawn.
  const auto wall = changed([&] { return newWall({0, 0, 0}, {0, 20, 0}); });
  const auto door = changed([&] {
    return create()->NewFamilyInstance({0, 10, 0}, type(hatch->LoadFamily(document), "Hatch"), wall,
                                       StructuralType::NonStructural);
  });
  EXPECT_EQ(door->get_Host()->get_Id(), wall->get_Id());
  // The first orientation is kept as the measure, and looks() expects multiples of it: 1 for an
  // axis that has stayed, -1 for one that is reversed.
  const XYZ hand = door->get_HandOrientation(), facing = door->get_FacingOrientation();
  const auto looks = [&](int alongHand, int alongFacing, bool isMirrored) {
    EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo(hand * alongHand));
    EXPECT_TRUE(door->get_FacingOrientation().IsAlmostEqualTo(facing * alongFacing));
    EXPECT_EQ(door->get_Mirrored(), isMirrored);
  };
  changed([&] { EXPECT_TRUE(door->flipHand()); });
  looks(-1, 1, true);
  // Each flip has a change of its own, so the orientation is also checked after the wall and the
  // door have been renewed between the two.
  changed([&] { EXPECT_TRUE(door->flipFacing()); });
  looks(-1, -1, false);
  changed([&] {  // it lies in its wall, whichever way it is told to lead
    for (const double way : {1, -1}) {
      // The direction given is slightly off the wall, (1/9, 1) or (-1/9, -1). The hand expected is
      // exactly (0, 1, 0) or (0, -1, 0): the sense is kept and the slant is dropped.
      const auto other = create()->NewFamilyInstance({0, 3, 0}, door->get_Symbol(), {way / 9, way, 0}, wall,
                                                     StructuralType::NonStructural);
      EXPECT_TRUE(other->get_HandOrientation().IsAlmostEqualTo({0, way, 0}));
    }
  });
  changed([&] {
    // A table is neither door nor window, so it has no rooms to lead from and to; the call has to
    // fail with this very message.
    const auto desk = place(type(newTable()->LoadFamily(document), "A"));
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { desk->FlipFromToRoom(); }).get_Message(),
              "Only door and window can support this functionality.");
  });
}

TEST_F(Placing, LetsThemRiseWithTheirLevelAndTheirFloor) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  const Ref<Level> upper = changed([&] { return create()->NewLevel(10); });
  Ref<Floor> floor;
  Ref<FamilyInstance> onLevel, onFloor;
  changed([&] {
    floor = create()->NewFloor(loopOf({{0, 0, 10}, {40, 0, 10}, {40, 40, 10}, {0, 40, 10}}), false);
    // Given at 11 over a level at 10, the table keeps a distance of 1 from its level. The other
    // one stands on the floor itself, at 10.
    onLevel = create()->NewFamilyInstance({50, 0, 11}, table, upper, StructuralType::NonStructural);
    onFloor = create()->NewFamilyInstance({5, 5, 10}, table, Ref<Element>(floor), StructuralType::NonStructural);
  });
  const auto standAt = [&](double level, double top) {
    EXPECT_NEAR(boxOf(onLevel)->get_Min().get_Z(), level, 1e-9);
    EXPECT_NEAR(boxOf(onFloor)->get_Min().get_Z(), top, 1e-9);
  };
  // The level rises by 2: the table on it goes from 11 to 13, and the floor takes its own table
  // from 10 to 12.
  changed([&] { upper->set_Elevation(12); });
  standAt(13, 12);
  // Only the floor is raised over its level, so its table follows to 12.5 and the one on the level
  // has to stay at 13.
  changed([&] { floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(0.5); });
  standAt(13, 12.5);
  // The table is moved together with the level that carries it and must rise by 3 once, to 16 and
  // not 19. The floor is not in the list, but follows its level with its table to 15.5.
  changed([&] { ElementTransformUtils::MoveElements(document, {upper->get_Id(), onLevel->get_Id()}, {0, 0, 3}); });
  standAt(16, 15.5);
  // One undo takes back the whole move, including what followed without being named.
  EXPECT_TRUE(document->native().undo());
  standAt(13, 12.5);
  // Moved alone, the table changes its distance from the level, and nothing else goes with it.
  changed([&] { ElementTransformUtils::MoveElement(document, onLevel->get_Id(), {0, 0, 1}); });
  standAt(14, 12.5);
}

// Points of a plan have no height.
TEST_F(Placing, StandsThemOnTheirLevelWhereverThatLies) {
  const Ref<Document> window = newFamily("Pane", BuiltInCategory::OST_Windows);
  const Ref<Document> post = newFamily("Post", BuiltInCategory::OST_Columns);
  // Both families get the same box; only their categories differ, and the rows below show that
  // this decides how a height is read.
  for (const Ref<Document>& drawn : {window, post}) in(drawn, [&] { box(drawn, true, {0, 0, 0}, {1, 1, 0}); });
  changed([&] {
    const auto upstairs = document->get_Create()->NewLevel(12);
    document->get_Create()->NewLevel(24);
    const auto wall = document->get_Create()->NewWall(Line::get_Bound(XYZ(), XYZ(20, 0, 0)), upstairs, false);
    // Hides the fixture's type() within this change: it loads a family and takes its first symbol,
    // whatever that is called.
    const auto type = [&](const Ref<Document>& drawn) { return *drawn->LoadFamily(document)->get_Symbols()->begin(); };
    const auto table = type(newTable()), column = type(post), pane = type(window);
    const auto create = document->get_Create();
    constexpr auto bearsNothing = StructuralType::NonStructural;
    struct Row {
      Ref<FamilyInstance> placed;
      double height;
    };
    // A height of 0 with the level at 12 is lifted to 12, while 15 is kept. Without a level the
    // height counts as it is, so 0 stays 0. A column stands on its level even if told 15. A window
    // follows the base of its wall when no level is given, and otherwise the same rule as the
    // table.
    const Row rows[]{{create->NewFamilyInstance({5, 5, 0}, table, upstairs, bearsNothing), 12},
                     {create->NewFamilyInstance({9, 5, 15}, table, upstairs, bearsNothing), 15},
                     {create->NewFamilyInstance({13, 5, 0}, table, bearsNothing), 0},
                     {create->NewFamilyInstance({5, 9, 0}, column, upstairs, bearsNothing), 12},
                     {create->NewFamilyInstance({9, 9, 15}, column, upstairs, bearsNothing), 12},
                     {create->NewFamilyInstance({5, 0, 0}, pane, wall, bearsNothing), 12},
                     {create->NewFamilyInstance({9, 0, 15}, pane, wall, upstairs, bearsNothing), 15}};
    // The heights are read within the same change, so the model has to be brought up to date
    // first.
    document->Regenerate();
    // The difference of the two addresses is the index of the row, which tells on failure which
    // placing went wrong.
    for (const Row& row : rows)
      EXPECT_NEAR(as<LocationPoint>(row.placed->get_Location())->get_Point().get_Z(), row.height, 1e-9) << &row - rows;
  });
}

TEST_F(Placing, DrawsFlatFamiliesInThePlanOfTheirLevel) {
  const Ref<Document> mark = newFamily("Mark", BuiltInCategory::OST_DetailComponents);
  in(mark, [&] { mark->get_FamilyManager()->NewType("A"); });
  const Ref<FamilySymbol> symbol = type(changed([&] { return mark->LoadFamily(document); }), "A");
  changed([&] {
    const Ref<ViewPlan> plan = create()->NewViewPlan("Details", create()->NewLevel(30), ViewPlanType::FloorPlan);
    // Places the flat symbol by level alone, without naming a view, so the view has to be found
    // through the level.
    const auto at = [&](const Ref<Level>& l) {
      return create()->NewFamilyInstance(XYZ(), symbol, l, StructuralType::NonStructural);
    };
    // What is placed on a level belongs to the plan of that level, which becomes its owner view.
    EXPECT_EQ(at(plan->get_GenLevel())->get_OwnerViewId(), plan->get_Id());
    // A new level has no plan to draw it in, so placing is refused and does not leave a component
    // without a view.
    EXPECT_THROW(at(create()->NewLevel(40)), InvalidOperationException) << "it has no plan";
    // 99 is no member of StructuralType. It has to be refused as out of range even though symbol
    // and level are valid.
    EXPECT_THROW(create()->NewFamilyInstance(XYZ(), doorType, level, StructuralType(99)), ArgumentOutOfRangeException);
  });
}

// A detail component lies on the picture, whichever way that looks, and is turned there.
TEST_F(Placing, LaysDetailsIntoThePlaneOfTheirView) {
  Ref<FamilySymbol> symbol;
  changed([&] { EXPECT_TRUE(document->LoadFamilySymbol("Break line", "Break line", symbol)); });
  const XYZ at(504, 300, 6);
  // The second direction, (-0.6, 0.8, 0), has length 1 but is not along an axis, so a view that
  // looks aslant is tested as well as a straight one.
  for (const XYZ& right : {XYZ(1, 0, 0), XYZ(-0.6, 0.8, 0)}) {
    // Together right, up and out are right-handed, with out towards the onlooker: (1, 0, 0)
    // crossed with (0, 0, 1) gives (0, -1, 0).
    const XYZ up(0, 0, 1), out = right.CrossProduct(up);
    const auto placed = changed([&] {
      const auto box = New<BoundingBoxXYZ>();
      const auto axes = Transform::get_Identity();
      axes->set_BasisX(right), axes->set_BasisY(up), axes->set_BasisZ(out), axes->set_Origin(at);
      box->set_Transform(axes);
      // Measured in the axes of the view, the box goes from 0 in front to 10 behind, so the point
      // at, which is its origin, lies in the picture's plane.
      box->set_Min({-20, -20, -10}), box->set_Max({20, 20, 0});
      return create()->NewFamilyInstance(at, symbol, create()->NewViewSection(box));
    });
    // Compares the instance's own transform, since the axes have to be those of the view and a box
    // would not tell them apart. The origin must stay at the same point before and after turning.
    const auto expectAxes = [&](const XYZ& x, const XYZ& y) {
      const eng::geo::Trf axes = static_cast<const eng::FamilyInstance&>(placed->native()).getTrf();
      EXPECT_TRUE(eng::geo::toXYZ(axes.x).IsAlmostEqualTo(x)) << eng::geo::toXYZ(axes.x).ToString();
      EXPECT_TRUE(eng::geo::toXYZ(axes.y).IsAlmostEqualTo(y)) << eng::geo::toXYZ(axes.y).ToString();
      EXPECT_TRUE(eng::geo::toXYZ(axes.origin).IsAlmostEqualTo(at));
    };
    expectAxes(right, up);
    changed([&] {
      // The axis stands square to the picture and goes through the insertion point, so the detail
      // turns within its plane and does not travel.
      ElementTransformUtils::RotateElement(document, placed->get_Id(), Line::get_Bound(at, at + out), pi / 2);
    });
    // A quarter turn about out carries right to up, and up to the opposite of right.
    expectAxes(up, -right);
  }
}

TEST_F(Placing, PutsThemOnFaces) {
  const Ref<FamilySymbol> plate = type(changed([&] { return newTable()->LoadFamily(document); }), "A");  // 2 x 3 x 6
  const auto wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  // The wall's line is at y = 0 and its thickness lies evenly around it, so the face looking along
  // +Y is at half its width.
  const double side = wall->get_Width() / 2;
  const auto lamp = changed([&] {
    // The point is given at y = 99, far in front of the wall. It has to be brought onto the face,
    // keeping x and z; standsAt(side) below proves it.
    return create()->NewFamilyInstance(Ref<Face>(face(wall, {0, 1, 0})), {5, 99, 4}, {1, 0, 0}, plate);
  });
  EXPECT_EQ(lamp->get_Host()->get_Id(), wall->get_Id());
  EXPECT_EQ(lamp->get_HostFace()->get_ElementId(), wall->get_Id());
  // The table of 2 by 3 by 6 stands on the face with its height along Y, so its box reaches 6 away
  // from the wall.
  const auto standsAt = [&](double y) {
    EXPECT_NEAR(boxOf(lamp)->get_Min().get_Y(), y, 1e-6);
    EXPECT_NEAR(boxOf(lamp)->get_Max().get_Y(), y + 6, 1e-6);
  };
  standsAt(side);
  // The lamp is not named in the move, but its work plane lies on the wall's face and takes it
  // along.
  changed([&] { document->Move(wall, {0, 2, 0}); });
  standsAt(side + 2);
  changed([&] {
    EXPECT_TRUE(lamp->get_CanFlipWorkPlane() && !lamp->get_IsWorkPlaneFlipped());
    // Flipping turns the table to the other side of the same plane: it then ends where it began
    // before, which puts its lower bound at side + 2 - 6.
    lamp->set_IsWorkPlaneFlipped(true);
  });
  EXPECT_TRUE(lamp->get_IsWorkPlaneFlipped());
  standsAt(side + 2 - 6);
  EXPECT_THROW(place(plate), ApplicationException) << "outside of a transaction";
  const auto free = changed([&] { return place(plate); });
  // An instance that was placed freely has no plane to flip, and already reading the property
  // throws.
  EXPECT_THROW(free->get_IsWorkPlaneFlipped(), InapplicableDataException);
  changed([&] {
    // A door cannot be placed on a face, not even on the face of a wall that could host it in
    // another way.
    EXPECT_THROW(create()->NewFamilyInstance(Ref<Face>(face(wall, {0, 1, 0})), {5, 0, 4}, {1, 0, 0}, doorType),
                 ApplicationException);
    // These faces come from default options, so they carry no references, and the exception has to
    // name the parameter face.
    const auto plain = as<Solid>(wall->get_Geometry(New<Options>())->get_Objects()->get_Item(0))->get_Faces();
    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                create()->NewFamilyInstance(plain->get_Item(0), {}, {1, 0, 0}, plate);
              }).get_ParamName(),
              String("face"));
  });
}

// The furniture of one room is copied next door, up and out of the house.
TEST_F(Placing, StandOnTheFloorThatIsThere) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  // Both floors are 20 by 20 with a gap of 10 between them: one covers x from 0 to 20, the other
  // from 30 to 50.
  const auto floorAt = [&](double x) {
    return changed([&] {
      return create()->NewFloor(loopOf({{x, 0, 0}, {x + 20, 0, 0}, {x + 20, 20, 0}, {x, 20, 0}}), false);
    });
  };
  const Ref<Floor> own = floorAt(0), next = floorAt(30);
  changed([&] { create()->NewLevel(10); });
  // The point lies on the first floor, so the other three tables can be made by copying this one.
  const auto first = changed([&] {
    return create()->NewFamilyInstance({5, 5, 0}, table, own, StructuralType::NonStructural);
  });
  ASSERT_EQ(first->get_Host()->get_Id(), own->get_Id());
  // Returns the copy as an instance; there is one id to take, since a single table without parts
  // is copied.
  const auto copied = [&](const XYZ& by) {
    const auto made = changed([&] { return ElementTransformUtils::CopyElement(document, first->get_Id(), by); });
    return as<FamilyInstance>(document->get_Element(made[0]));
  };
  // 30 aside there is the second floor at the same height, which becomes the host. 10 higher and
  // 100 aside there is none, and those copies must have no host and not cling to the old one.
  const auto nextDoor = copied({30, 0, 0}), upstairs = copied({0, 0, 10}), outside = copied({100, 0, 0});
  ASSERT_TRUE(nextDoor->get_Host());
  EXPECT_EQ(nextDoor->get_Host()->get_Id(), next->get_Id());
  EXPECT_FALSE(upstairs->get_Host() || outside->get_Host());
  const auto heightOf = [](const Ref<FamilyInstance>& e) { return e->get_BoundingBox(nullptr)->get_Min().get_Z(); };
  // Raises the second floor alone: the copy on it has to follow to 0.5, and the original on the
  // first has to stay at 0.
  changed([&] { next->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(0.5); });
  EXPECT_NEAR(heightOf(nextDoor), 0.5, 1e-6);
  EXPECT_NEAR(heightOf(first), 0, 1e-6);
  // Deleting the floor does not take the table with it. The table keeps its height and merely
  // loses its host.
  changed([&] { document->Delete(own); });
  EXPECT_NEAR(heightOf(first), 0, 1e-6) << "it stays as well";
  EXPECT_FALSE(first->get_Host());
  EXPECT_NEAR(heightOf(upstairs), 10, 1e-6);
}

TEST_F(Placing, AreFixedToTheWallThatIsThere) {
  const Ref<FamilySymbol> plate = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  // Two like walls lie 30 apart, and the copy below is moved by the same 30, so it meets the same
  // kind of face on the second.
  const auto own = changed([&] {
    return newWall({0, 0, 0}, {20, 0, 0});
  }),
             next = changed([&] {
               return newWall({0, 30, 0}, {20, 30, 0});
             });
  const auto first = changed([&] {
    return create()->NewFamilyInstance(Ref<Face>(face(own, {0, 1, 0})), {5, 0, 4}, {1, 0, 0}, plate);
  });
  const auto made = changed([&] { return ElementTransformUtils::CopyElement(document, first->get_Id(), {0, 30, 0}); });
  const auto copy = as<FamilyInstance>(document->get_Element(made[0]));
  // The copy belongs to the wall it has come to, not to the one of its original.
  EXPECT_EQ(copy->get_Host()->get_Id(), next->get_Id());
  const auto y = [](const Ref<FamilyInstance>& e) { return e->get_BoundingBox(nullptr)->get_Min().get_Y(); };
  const double side = own->get_Width() / 2;
  // The first wall goes back by 3 and takes only the original with it; the copy has to stay at
  // side + 30.
  changed([&] { document->Move(own, {0, -3, 0}); });
  EXPECT_NEAR(y(first), side - 3, 1e-6);
  EXPECT_NEAR(y(copy), side + 30, 1e-6);
  // The proof the other way round: the second wall now takes the copy, from side + 30 to side +
  // 32.
  changed([&] { document->Move(next, {0, 2, 0}); });
  EXPECT_NEAR(y(copy), side + 32, 1e-6);
}

// A basin has the wall as its host, and stands before it. Only what is a hole belongs into the middle.
TEST_F(Placing, StandBesideTheirWall) {
  const Ref<FamilySymbol> basin = type(changed([&] { return newTable("Basin")->LoadFamily(document); }), "A");
  const auto wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  const auto placed = changed([&] {
    // The point lies 2 in front of the wall's line and must be kept: being hosted by a wall does
    // not pull the basin into it.
    return create()->NewFamilyInstance({5, 2, 0}, basin, wall, StructuralType::NonStructural);
  });
  const auto expectAt = [&](const XYZ& at) {
    const XYZ is = as<LocationPoint>(placed->get_Location())->get_Point();
    EXPECT_TRUE(is.IsAlmostEqualTo(at)) << is.ToString();
  };
  expectAt({5, 2, 0});
  // The wall goes from y = 0 to y = 3 and the basin keeps its distance of 2, which puts it at 5.
  changed([&] { document->Move(wall, {0, 3, 0}); });
  expectAt({5, 5, 0});
  // The basin may be moved on its own, along the wall and away from it; 2.5 is its distance from
  // then on.
  changed([&] { document->Move(placed, {1, 0.5, 0}); });
  expectAt({6, 5.5, 0});
  // The mirror is the plane y = 0. The wall goes from 3 to -3 and the basin with it from 5.5 to
  // -5.5, so it stays on the same side of its wall.
  changed([&] { ElementTransformUtils::MirrorElement(document, wall->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ())); });
  expectAt({6, -5.5, 0});
  // The door is given at y = 4, while the wall now lies at -3. Since it is an opening it goes into
  // the middle of the wall, and its own y does not count.
  const auto door = changed([&] { return newDoor(wall, {12, 4, 0}); });
  EXPECT_NEAR(as<LocationPoint>(door->get_Location())->get_Point().get_Y(), -3, 1e-6);
}

// A desk stands as somebody turns it. What is made for walls has its back there.
TEST_F(Placing, StandAtAnyAngleToTheirWall) {
  Ref<Wall> wall;
  Ref<FamilyInstance> placed;
  // Read anew at each call, because several rows move the instance or change the wall before the
  // point is needed again.
  const auto at = [&] { return as<LocationPoint>(placed->get_Location())->get_Point(); };
  // The axis stands upright in the instance's own point even when the wall is turned, so the place
  // stays and only the direction changes.
  const auto turn = [&](const Ref<Element>& e, double degrees) {
    EXPECT_TRUE(e->get_Location()->Rotate(Line::get_Bound(at(), at() + XYZ(0, 0, 1)), degrees / 180 * pi));
  };
  // The plane of the mirror goes through the instance's point, so the place stays here as well.
  // The normal may have any length, since it is normalized.
  const auto mirror = [&](const Ref<Element>& e, const XYZ& normal) {
    ElementTransformUtils::MirrorElement(document, e->get_Id(), New<Plane>(normal.Normalize(), at()));
  };
  const auto draw = [&](const XYZ& from, const XYZ& to) {
    as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(from, to));
  };
  // One case of the table: the instance is placed with its hand at told degrees, change is run,
  // and the hand is then expected at desk or socket degrees, depending on the family.
  struct Row {
    const char* name;
    double told;  // degrees from the wall's way
    std::function<void()> change;
    double desk, socket;  // to where their hands lead then
    bool isMirrored = false;
  };
  // The desk keeps whatever angle it has been given, and the socket takes the nearer way of the
  // wall: -135 becomes 180, and 30 becomes 0. Mirroring across the normal (1, 1, 0) takes an angle
  // a to -90 - a, so 30 becomes -120; across (1, 0, 0) it gives 180 - a, so 30 becomes 150.
  const Row rows[]{
      {"told", 90, [] {}, 90, 0},
      {"told the other way", -135, [] {}, -135, 180},
      {"turned", 0, [&] { turn(placed, 30); }, 30, 0},
      {"turned and back", 0, [&] { turn(placed, 100), turn(placed, -100); }, 0, 0},
      {"turned twice", 0, [&] { turn(placed, 45), turn(placed, 45); }, 90, 0},
      {"turned round", 30, [&] { turn(placed, 180); }, -150, 180},
      {"moved", 30, [&] { placed->get_Location()->Move(XYZ(-2, 1, 0)); }, 30, 0},
      {"mirrored along the wall", 30, [&] { mirror(placed, XYZ(1, 0, 0)); }, 150, 180, true},
      {"mirrored across it", 30, [&] { mirror(placed, XYZ(1, 1, 0)); }, -120, 0, true},
      {"with a wall that is turned", 30, [&] { turn(wall, 90); }, 120, 90},
      {"with a wall that is mirrored", 90, [&] { mirror(wall, XYZ(1, 0, 0)); }, 90, 180, true},
      {"with a wall that is drawn the other way", 30, [&] { draw(XYZ(20, 0, 0), XYZ()); }, 30, 0},
  };
  Ref<FamilySymbol> types[2];
  for (const bool isSocket : {false, true}) {
    const Ref<Document> made = newTable(isSocket ? "Socket" : "Desk");
    const auto hosting = made->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_HOSTING_BEHAVIOR);
    // Both families have the same box. This setting alone makes one of them a thing for walls.
    if (isSocket) in(made, [&] { hosting->Set(int(FamilyHostingBehavior::Wall)); });
    // The bool serves as index: 0 is the desk and 1 is the socket.
    types[isSocket] = type(changed([&] { return made->LoadFamily(document); }), "A");
  }
  const auto expectHand = [&](double degrees, bool isMirrored) {
    const double hand = degrees / 180 * pi;
    // left is way turned by a quarter, where the facing of an unmirrored instance points. For a
    // mirrored one the opposite is expected.
    const XYZ way(std::cos(hand), std::sin(hand), 0), left(-way.get_Y(), way.get_X(), 0);
    EXPECT_TRUE(placed->get_HandOrientation().IsAlmostEqualTo(way)) << placed->get_HandOrientation().ToString();
    EXPECT_TRUE(placed->get_FacingOrientation().IsAlmostEqualTo(isMirrored ? -left : left));
    EXPECT_EQ(placed->get_Mirrored(), isMirrored);
  };
  for (const bool isSocket : {false, true})
    for (const Row& row : rows) {
      SCOPED_TRACE(std::string(isSocket ? "Socket " : "Desk ") + row.name);
      const double told = row.told / 180 * pi;
      changed([&] {
        // Each case starts with a new wall and a new instance, so that no change of an earlier row
        // has any influence.
        wall = newWall(XYZ(), {20, 0, 0});
        placed = create()->NewFamilyInstance({12, 3, 0}, types[isSocket], {std::cos(told), std::sin(told), 0}, wall,
                                             StructuralType::NonStructural);
      });
      // Runs in a change of its own, after the placing is complete, so the row acts on a finished
      // model.
      changed(row.change);
      expectHand(isSocket ? row.socket : row.desk, row.isMirrored);
      EXPECT_EQ(placed->get_Host()->get_Id(), wall->get_Id());
      // Only the row that moves the instance changes its place: (12, 3) and (-2, 1) make (10, 4).
      // The string is compared because the rows have no other mark for it.
      EXPECT_TRUE(at().IsAlmostEqualTo(std::string(row.name) == "moved" ? XYZ(10, 4, 0) : XYZ(12, 3, 0)));
      changed([&] {
        // A turn about a level axis would tip the instance over, so Rotate has to answer false.
        EXPECT_FALSE(placed->get_Location()->Rotate(Line::get_Bound(at(), at() + XYZ(1, 0, 0)), 0.5))
            << "it would fall";
      });
      // Takes the wall away, since the next row builds another one in the same place.
      changed([&] { document->Delete(wall->get_Id()); });
    }

  changed([&] {
    wall = newWall(XYZ(), {20, 0, 0});
    placed = create()->NewFamilyInstance({12, 3, 0}, types[0], wall, StructuralType::NonStructural);
    turn(placed, 30);
  });
  // As a socket the instance lies along the wall, at 0 degrees. Back as a desk it must stand at 30
  // again, so the angle has to outlast the time in which it is not used.
  changed([&] { placed->set_Symbol(types[1]); });
  expectHand(0, false);
  changed([&] { placed->set_Symbol(types[0]); });
  expectHand(30, false);
}

// Whatever face its line lies in, and also when it goes aside at the same time.
TEST_F(Placing, StayOnTheirSideOfAWallThatIsDrawnTheOtherWay) {
  const Ref<FamilySymbol> desk = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  // Four cases: a straight and a round wall, each with its line in the middle and in the outer
  // face.
  for (const bool isRound : {false, true})
    for (const WallLocationLine key : {WallLocationLine::WallCenterline, WallLocationLine::FinishFaceExterior}) {
      SCOPED_TRACE(std::to_string(int(key)) + (isRound ? " round" : ""));
      Ref<Wall> wall;
      Ref<FamilyInstance> placed;
      Ref<Opening> hole;
      // The third point of the arc is 5 in +Y from the middle of the ends, whichever end comes
      // first. Exchanging the ends therefore gives the same arc drawn the other way.
      const auto draw = [&](XYZ from, XYZ to) -> Ref<Curve> {
        if (!isRound) return Line::get_Bound(from, to);
        return application->get_Create()->NewArc(from, to, (from + to) * 0.5 + XYZ(0, 5, 0));
      };
      // Gathers what has to stay: the place relative to the wall's highest y, the facing, and the
      // range of the opening in x. Subtracting the wall's own y lets the same values hold after it
      // has been shifted.
      const auto place = [&] {
        const double face = wall->get_BoundingBox(nullptr)->get_Max().get_Y();
        const std::vector<XYZ> corners = *hole->get_BoundaryRect();
        // The corners are ordered by min and max, because a wall that is drawn the other way may
        // hand them out in reverse.
        return std::array{
            as<LocationPoint>(placed->get_Location())->get_Point() - XYZ(0, face, 0), placed->get_FacingOrientation(),
            XYZ(std::min(corners[0].get_X(), corners[1].get_X()), std::max(corners[0].get_X(), corners[1].get_X()), 0)};
      };
      changed([&] {
        wall = create()->NewWall(draw({0, 0, 0}, {20, 0, 0}), level, false);
        wall->get_Parameter(BuiltInParameter::WALL_KEY_REF_PARAM)->Set(int(key));
        placed = create()->NewFamilyInstance({10, 8, 0}, desk, wall, StructuralType::NonStructural);
        // The corners have to be near the wall. The round line has a radius of 12.5 about (10,
        // -7.5), which gives y = 3.47 at x = 4 and y = 4.63 at x = 7.
        hole = create()->NewOpening(wall, {4, isRound ? 3.2 : 0, 2}, {7, isRound ? 4.6 : 0, 6});
      });
      const auto before = place();
      const auto expectSame = [&] {
        for (const std::size_t i : {0u, 1u, 2u}) EXPECT_TRUE(place()[i].IsAlmostEqualTo(before[i])) << i;
      };
      const auto line = as<LocationCurve>(wall->get_Location());
      // Exchanges the ends and nothing else, so the wall covers the same ground and all three
      // values must be the same as before.
      changed([&] { line->set_Curve(draw({20, 0, 0}, {0, 0, 0})); });
      expectSame();
      // Turns the direction back and shifts the wall by 3 in the same step. For the round wall
      // only the change itself has to succeed; its values are not compared here.
      changed([&] { line->set_Curve(draw({0, 3, 0}, {20, 3, 0})); });
      if (!isRound) expectSame();
    }
}

// Whoever looked into a round room does so wherever he is moved in it.
TEST_F(Placing, KeepTheirAngleToARoundWall) {
  const Ref<FamilySymbol> desk = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  changed([&] {
    // Half a circle of radius 10 around the origin, so the way into the room is the way to the
    // origin.
    const auto wall = create()->NewWall(application->get_Create()->NewArc({10, 0, 0}, {-10, 0, 0}, {0, 10, 0}), level,
                                        false);
    for (const Ref<FamilySymbol>& symbol : {desk, doorType}) {
      // The desk stands 6 from the centre, inside the room, and the door at 10, in the wall
      // itself. Since 0.8 and 0.6 make a direction of length 1, the point below has exactly this
      // distance.
      const double r = symbol == desk ? 6 : 10;
      const auto placed = create()->NewFamilyInstance({r * 0.8, r * 0.6, 0}, symbol, wall,
                                                      StructuralType::NonStructural);
      const auto turn = Line::get_Bound({r * 0.8, r * 0.6, 0}, {r * 0.8, r * 0.6, 1});
      // Turns both by 0.5 about their own point. The desk stays turned, while the door is expected
      // to come back into line with its wall.
      EXPECT_TRUE(placed->get_Location()->Rotate(turn, 0.5));
      // The cosine of the angle between the facing and the way to the centre: 1 means looking
      // straight at it.
      const auto inwards = [&] {
        const XYZ at = as<LocationPoint>(placed->get_Location())->get_Point();
        return placed->get_FacingOrientation().DotProduct(-at.Normalize());
      };
      const double before = inwards();
      // The point goes from (0.8 r, 0.6 r) to (-0.8 r, 0.6 r), which is just as far from the
      // centre but has another way inwards. The instance has to turn along to keep its angle.
      ElementTransformUtils::MoveElement(document, placed->get_Id(), {-r * 1.6, 0, 0});
      EXPECT_NEAR(inwards(), before, 1e-9);
      // The desk is 0.5 off the centre, which gives about 0.878. For the door 1 shows that turning
      // it had no lasting effect.
      EXPECT_NEAR(before, symbol == desk ? std::cos(0.5) : 1, 1e-9);
    }
  });
}

TEST_F(Placing, AreMirroredWithTheirFloor) {
  const Ref<Document> drain = newFamily("Drain");
  // A void that goes 0.5 down into the floor and a body of 2 by 1 over it. The sides are unequal,
  // so that a box with its axes mixed up would be noticed.
  in(drain, [&] {
    box(drain, false, {0, 0, 0}, {2, 1, 0}, {0, 0, 1}, -0.5);
    box(drain, true, {0, 0, 0}, {2, 1, 0});
  });
  const auto floor = changed([&] {
    return create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), false);
  });
  const auto placed = changed([&] {
    return create()->NewFamilyInstance({5, 5, 0}, type(drain->LoadFamily(document), "Drain"), floor,
                                       StructuralType::NonStructural);
  });
  spans(placed, {5, 5, 0}, {7, 6, 1});
  // Only the floor is named. The drain on it goes along, and its box from 5 to 7 comes to lie from
  // -7 to -5.
  changed([&] { ElementTransformUtils::MirrorElement(document, floor->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ())); });
  spans(placed, {-7, 5, 0}, {-5, 6, 1});
}

// What lies on a face takes its voids out of whatever has that, wherever both go.
TEST_F(Placing, CutsWhatTheyLieOn) {
  const Ref<Document> niche = newFamily("Niche");
  // A void of 2 by 2 that goes 0.5 back from the face it lies on, which takes 2 out of the wall.
  // The family has no body.
  in(niche, [&] { box(niche, false, {-1, -1, 0}, {1, 1, 0}, {0, 0, 1}, -0.5); });
  const Ref<FamilySymbol> type = FamilyModel::type(changed([&] { return niche->LoadFamily(document); }), "Niche");
  const auto wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  // Reads the parameter anew each time, because the wall is computed again after each change.
  const auto size = [&] { return wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); };
  const double whole = size();
  const auto placed = changed([&] {
    return create()->NewFamilyInstance(Ref<Face>(face(wall, {0, 1, 0})), {5, 0, 4}, {1, 0, 0}, type);
  });
  // Placing alone has made the cut: nobody has asked for one, and 2 * 2 * 0.5 is gone.
  EXPECT_NEAR(whole - size(), 2, 1e-6);
  changed([&] { document->Move(wall, {0, 2, 0}); });
  EXPECT_NEAR(whole - size(), 2, 1e-6);
  changed([&] {
    // The wall is already cut by this instance, so adding the cut must neither fail nor take out
    // more. It cannot be removed either, since it comes from lying on the face.
    InstanceVoidCutUtils::AddInstanceVoidCut(document, wall, placed);  // nothing new
    EXPECT_THROW(InstanceVoidCutUtils::RemoveInstanceVoidCut(document, wall, placed), InvalidOperationException);
  });
  EXPECT_NEAR(whole - size(), 2, 1e-6);
  // The middle goes from x = 5 to x = 0, where the wall begins. Only the part from 0 to 1 still
  // meets it, and 1 * 2 * 0.5 is 1.
  changed([&] { document->Move(placed, {-5, 0, 0}); });
  EXPECT_NEAR(whole - size(), 1, 1e-6) << "half of it is beside the wall now";
  // With the instance gone its cut goes too, and the wall has its full volume back.
  changed([&] { document->Delete(placed); });
  EXPECT_NEAR(size(), whole, 1e-9);
}

// A cut belongs to a group only with both its ends: each place has its wall, its niche and one cut between them.
TEST_F(Placing, CutTheirOwnWallInEachPlaceOfAGroup) {
  const Ref<Document> niche = newFamily("Niche");
  in(niche, [&] { box(niche, false, {-1, -1, 0}, {1, 1, 0}, {0, 0, 1}, -0.5); });
  const Ref<FamilySymbol> type = FamilyModel::type(changed([&] { return niche->LoadFamily(document); }), "Niche");
  const auto wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  changed([&] { create()->NewFamilyInstance(Ref<Face>(face(wall, {0, 1, 0})), {5, 0, 4}, {1, 0, 0}, type); });
  changed([&] {
    const auto members = New<ElementSet>();
    // Only the wall is put into the group. The counts at the end still expect a cut in each place,
    // so what lies on the wall has to come along.
    members->Insert(wall);
    const auto group = create()->NewGroup(members);
    // Two more places besides the one where the group was made, which is why three walls are
    // counted later.
    for (const double x : {100, 200}) create()->PlaceGroup(XYZ(x, 30, 0), group->get_GroupType());
  });
  // The process id in the name keeps runs at the same time from using one folder.
  const std::string folder = testing::TempDir() + "niches-" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  ASSERT_EQ(eng::share(document->native(), folder + "/central.tarsil"), eng::Err::None);
  // The model that was shared, and two further ones opened from the same central file. They are
  // three separate copies, which meet only when synchronized.
  eng::ADocument* const models[]{&document->native(), &host.openDocument(folder + "/central.tarsil"),
                                 &host.openDocument(folder + "/central.tarsil")};
  // Another model makes the change in each round, by round % 3: the first, the second, the third
  // and the first again.
  for (int round = 0; round < 4; ++round) {
    eng::ADocument& d = *models[round % 3];
    eng::Transaction t(d, "Height");
    t.start();
    // One grouped wall is edited and the loop ends there. The other places get the new height from
    // the group, as the check of all cut walls below requires.
    for (const eng::ElementId id : d.elements().idsOf(eng::classOf<eng::VWall>()))
      if (d.at<eng::VWall>(id).groupId.get_IntegerValue() >= 0) {
        d.edit(d.at<eng::VWall>(id))->height = 10 + round;
        break;
      }
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
    // After 0, 1 and 2 the central file has what each of them changed, and 2 has seen it all. 0
    // and 1 go once more to fetch what came in after them.
    for (const int who : {0, 1, 2, 0, 1}) ASSERT_EQ(eng::synchronize(*models[who], {}).err, eng::Err::None);
    for (eng::ADocument* model : models) {
      std::set<eng::ElementId> cutters, walls;
      model->elements().each(eng::classOf<eng::SolidCut>(), [&](const eng::Element& e) {
        const auto& cut = static_cast<const eng::SolidCut&>(e);
        // insert() says whether the id is new. A second cut by the same niche or in the same wall
        // fails here, and with three walls counted below this leaves one cut for each place.
        EXPECT_TRUE(cutters.insert(cut.cutterId).second && walls.insert(cut.cutId).second);
        // 10 + round is the height set in this round, so a model that still has an older state is
        // noticed.
        EXPECT_EQ(model->at<eng::VWall>(cut.cutId).height, 10 + round);
      });
      EXPECT_EQ(walls.size(), 3u);
    }
  }
  std::filesystem::remove_all(folder);
}

// On a round face they stand where it is nearest, square to it, and go where that place goes.
TEST_F(Placing, PutsThemOnRoundFaces) {
  const Ref<FamilySymbol> plate = type(changed([&] { return newTable()->LoadFamily(document); }), "A");  // 2 x 3 x 6
  const auto wall = changed([&] {  // its outer side looks away from the origin
    return document->get_Create()->NewWall(
        application->get_Create()->NewArc(XYZ(), 20, 0, pi, XYZ(1, 0, 0), XYZ(0, 1, 0)), level, false);
  });
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  // The wall's line has a radius of 20 and its thickness lies evenly around it, so this is the
  // radius of the outer face.
  const double outside = 20 + wall->get_Width() / 2;
  Ref<Face> round;
  // The inner side is a cylinder as well; only the radius tells the two apart.
  for (const Ref<Face>& f : as<Solid>(wall->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
    if (const auto side = as<CylindricalFace>(f); side && std::abs(side->get_Radius(0).GetLength() - outside) < 1e-6)
      round = f;
  ASSERT_TRUE(round);
  // The point is some 21.2 from the axis, not on the face. The nearest place on the face is in the
  // direction (1, 1), and the hand is told to go up.
  const auto lamp = changed([&] { return create()->NewFamilyInstance(round, {15, 15, 4}, {0, 0, 1}, plate); });
  // middle is the centre of the wall as it lies at the time. The origin has to be on the outer
  // face at the height of 4, and z has to point straight out of the wall, or into it if sign is
  // -1.
  const auto standsAt = [&](const XYZ& middle, double sign) {
    const eng::geo::Trf trf = native(lamp).getTrf();
    const XYZ out = XYZ(1, 1, 0).Normalize();
    EXPECT_TRUE(eng::geo::toXYZ(trf.origin).IsAlmostEqualTo(middle + out * outside + XYZ(0, 0, 4)));
    EXPECT_TRUE(eng::geo::toXYZ(trf.z).IsAlmostEqualTo(out * sign));
    EXPECT_TRUE(lamp->get_HandOrientation().IsAlmostEqualTo({0, 0, 1}));
  };
  standsAt({}, 1);
  EXPECT_EQ(lamp->get_Host()->get_Id(), wall->get_Id());
  EXPECT_EQ(lamp->get_HostFace()->get_ElementId(), wall->get_Id());
  // The whole cylinder moves, so the lamp keeps its direction and only the centre it is measured
  // from changes.
  changed([&] { document->Move(wall, {3, 5, 0}); });
  standsAt({3, 5, 0}, 1);
  // Flipping reverses z, while origin and hand stay where they were.
  changed([&] { lamp->set_IsWorkPlaneFlipped(true); });
  EXPECT_TRUE(lamp->get_IsWorkPlaneFlipped());
  standsAt({3, 5, 0}, -1);
  // The centre is at (3, 5) now and the point at (3, 30), so straight out means +Y. The face was
  // read before the wall was moved, but must count where the wall is now.
  const auto second = changed([&] { return create()->NewFamilyInstance(round, {3, 30, 1}, {1, 0, 0}, plate); });
  EXPECT_NEAR(native(second).getTrf().z.y, 1, 1e-6) << "each has a place of its own";

  // Along a line that lies on it
  const Ref<FamilySymbol> rail = type(newMember("Rail", BuiltInCategory::OST_StructuralFraming, {1, 0, 0}), "A");
  changed([&] {
    // The point of the outer face that lies straight in +Y from the moved centre.
    const XYZ foot = XYZ(3, 5, 0) + XYZ(0, outside, 0);
    // An upright line lies on the cylinder over its full length of 5, and with a section of 1 by 1
    // the rail has a volume of 5.
    const auto upright = create()->NewFamilyInstance(round, Line::get_Bound(foot, foot + XYZ(0, 0, 5)), rail);
    EXPECT_NEAR(volume(upright), 5, 1e-9);
    // This line leaves the face at a right angle. Only its start is on it, so placing has to fail.
    EXPECT_THROW(create()->NewFamilyInstance(round, Line::get_Bound(foot, foot + XYZ(0, 5, 0)), rail),
                 ApplicationException);
  });
}

// A vent stays over its bath when the storey gets higher, or the roof steeper or flat, and goes with a roof that is
// moved.
TEST_F(Placing, KeepsThemInPlaceOnRoofs) {
  const Ref<FamilySymbol> vent = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  Ref<Level> upper;
  Ref<FootPrintRoof> roof;
  const auto eaves = New<ModelCurveArray>();
  changed([&] {
    upper = create()->NewLevel(10);
    const auto around = profileOf({{0, 0, 10}, {30, 0, 10}, {30, 20, 10}, {0, 20, 10}})->get_Item(0);
    // Fills eaves with the lines of the outline, through which the slopes are set here and changed
    // later on.
    roof = create()->NewFootPrintRoof(around, upper, first<RoofType>(), eaves);
    // Only one edge gets a slope, so the roof is a single plane that rises with y at an angle of
    // 0.5.
    roof->set_DefinesSlope(eaves->get_Item(0), true);
    roof->set_SlopeAngle(eaves->get_Item(0), 0.5);
  });
  // The normal of a plane that rises with y at an angle a is (0, -sin a, cos a); face() finds the
  // roof's upper side by it.
  const auto top = face(roof, {0, -std::sin(0.5), std::cos(0.5)});
  ASSERT_TRUE(top);
  // Solves the plane's equation for z. The normal has no part in x, so only y counts: at a slope a
  // this is the origin's height plus the distance in y times tan a.
  const auto heightAt = [](const Ref<PlanarFace>& f, double y) {
    return f->get_Origin().get_Z() + (f->get_Origin().get_Y() - y) * f->get_Normal().get_Y() / f->get_Normal().get_Z();
  };
  const auto made = changed([&] {
    return create()->NewFamilyInstance(top, {12, 15, heightAt(top, 15)}, {1, 0, 0}, vent);
  });
  // Finds the face anew, since a changed roof has other faces, and works out the height from it.
  // The z of place is not used; only x and y are given by the caller.
  const auto standsAt = [&](const XYZ& place, double slope) {
    const auto now = face(roof, {0, -std::sin(slope), std::cos(slope)});
    ASSERT_TRUE(now);
    const XYZ on(place.get_X(), place.get_Y(), heightAt(now, place.get_Y()));
    const XYZ at = eng::geo::toXYZ(native(made).getTrf().origin);
    EXPECT_TRUE(at.IsAlmostEqualTo(on)) << at.ToString() << " in place of " << on.ToString();
  };
  standsAt({12, 15, 0}, 0.5);
  // The roof goes up with its level. The vent has to go up as well, but not sideways.
  changed([&] { upper->set_Elevation(13); });
  standsAt({12, 15, 0}, 0.5);
  // Over the same x and y a steeper roof has another height, so the vent must not simply keep its
  // distance along the slope.
  changed([&] { roof->set_SlopeAngle(eaves->get_Item(0), 0.7); });
  standsAt({12, 15, 0}, 0.7);
  // When the roof itself is moved the vent goes along, from (12, 15) to (15, 17).
  changed([&] { document->Move(roof, {3, 2, 0}); });
  standsAt({15, 17, 0}, 0.7);
  changed([&] { roof->set_DefinesSlope(eaves->get_Item(0), false); });  // its face is gone: it takes the one there
  standsAt({15, 17, 0}, 0);
}

// Beams are bent as their curve is: as much of them as it is long where their section has its middle.
TEST_F(Placing, LetsThemFollowCurves) {
  const Ref<FamilySymbol> beam = type(newMember("Beam", BuiltInCategory::OST_StructuralFraming, {1, 0, 0}), "A");
  // An arc of radius 10 at the centre (0, 0, 9), from x towards y by turn, so x and y say in which
  // plane it lies.
  const auto arc = [&](const XYZ& x, const XYZ& y, double turn) {
    return application->get_Create()->NewArc(XYZ(0, 0, 9), 10, 0, turn, x, y);
  };
  const auto along = [&](const Ref<Curve>& c, const Ref<FamilySymbol>& symbol) {
    return create()->NewFamilyInstance(c, symbol, level, StructuralType::Beam);
  };
  const auto girder = changed([&] { return along(arc({1, 0, 0}, {0, 1, 0}, pi / 2), beam); });  // 1 by 1, on the left
  // The section lies between the radii 9 and 10, so its middle runs at 9.5. With an area of 1 the
  // volume is 9.5 times the quarter turn.
  EXPECT_NEAR(volume(girder), 9.5 * pi / 2, 1e-6);
  // The length is that of the curve itself, 10 times the quarter turn, and not that of the middle
  // of the section.
  EXPECT_NEAR(girder->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM)->AsDouble(), 5 * pi, 1e-9);
  spans(girder, {0, 0, 9}, {10, 10, 10});
  // Now half a circle. The body must be bent anew and reach from -10 to 10 in x.
  changed([&] { as<LocationCurve>(girder->get_Location())->set_Curve(arc({1, 0, 0}, {0, 1, 0}, pi)); });
  spans(girder, {-10, 0, 9}, {10, 10, 10});
  changed([&] { document->Move(girder, {0, 0, 1}); });
  spans(girder, {-10, 0, 10}, {10, 10, 11});
  // A mirror at x = 20 takes -10 to 50 and 10 to 30.
  changed([&] {
    ElementTransformUtils::MirrorElement(document, girder->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(20, 0, 0)));
  });
  spans(girder, {30, 0, 10}, {50, 10, 11});

  const auto arch = changed([&] { return along(arc({1, 0, 0}, {0, 0, 1}, pi), beam); });
  // The curve's top is at 9 + 10 and the section of 1 lies on its outer side, which makes 20.
  EXPECT_NEAR(boxOf(arch)->get_Max().get_Z(), 20, 1e-6) << "its section stands on the curve";
  EXPECT_NEAR(boxOf(arch)->get_Max().get_Y() - boxOf(arch)->get_Min().get_Y(), 1, 1e-6);

  // What becomes thinner on its way cannot be bent.
  const Ref<Document> wedge = newFamily("Wedge", BuiltInCategory::OST_StructuralFraming);
  in(wedge, [&] {
    // Seen from the side the body is 2 high at its start and 1 at its end, 3 further on.
    const auto side = profileOf({{0, 0, 0}, {3, 0, 0}, {3, 0, 1}, {0, 0, 2}});
    const auto factory = wedge->get_FamilyCreate();
    factory->NewExtrusion(true, side, factory->NewSketchPlane(New<Plane>(XYZ(0, 1, 0), XYZ())), 1);
  });
  changed([&] {
    const Ref<FamilySymbol> thinner = type(wedge->LoadFamily(document), "Wedge");
    // Along a straight line the same family can be placed, so what is refused below is the bend
    // and not the family.
    EXPECT_TRUE(along(Line::get_Bound({}, {9, 0, 0}), thinner));
    // The picture of the whole model is taken before and after: the placing that is refused must
    // leave nothing behind.
    const std::string before = pictureOf(document->native());
    EXPECT_TRUE(says("Could not regenerate. ", "A part of the family cannot follow a curve: its section changes.", [&] {
      along(arc({1, 0, 0}, {0, 1, 0}, 1), thinner);
    }));
    EXPECT_TRUE(pictureOf(document->native()) == before);
  });
}

TEST_F(Placing, LetsThemReachAlongLinesAndBetweenLevels) {
  const Ref<FamilySymbol> beam = type(newMember("Beam", BuiltInCategory::OST_StructuralFraming, {1, 0, 0}), "A");
  const Ref<FamilySymbol> post = type(newMember("Post", BuiltInCategory::OST_StructuralColumns, {0, 0, 1}), "A");
  const auto along = [&](const Ref<Curve>& c, const Ref<FamilySymbol>& symbol, StructuralType kind) {
    return create()->NewFamilyInstance(c, symbol, level, kind);
  };
  // The section is 1 by 1, so the volume is the same number as the length, here and in the checks
  // that follow.
  const auto girder = changed([&] { return along(Line::get_Bound({0, 0, 9}, {0, 7, 9}), beam, StructuralType::Beam); });
  EXPECT_NEAR(volume(girder), 7, 1e-9);
  EXPECT_NEAR(boxOf(girder)->get_Max().get_Y(), 7, 1e-9);
  EXPECT_NEAR(girder->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM)->AsDouble(), 7, 1e-9);
  changed([&] { as<LocationCurve>(girder->get_Location())->set_Curve(Line::get_Bound({0, 0, 9}, {12, 0, 9})); });
  EXPECT_NEAR(volume(girder), 12, 1e-9);
  changed([&] {
    // The girder lies along X from the origin, 12 long, and a quarter turn about Z puts it along
    // Y.
    ElementTransformUtils::RotateElement(document, girder->get_Id(), Line::get_Bound({}, {0, 0, 1}), pi / 2);
  });
  EXPECT_NEAR(boxOf(girder)->get_Max().get_Y(), 12, 1e-9);

  changed([&] {
    // A column must be straight, so an arc is refused with this message. The next placing shows
    // that a beam may follow one.
    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                along(application->get_Create()->NewArc(XYZ(), XYZ(4, 0, 4), XYZ(3, 0, 1)), post,
                      StructuralType::Column);
              }).get_Message(),
              "Non-linear curve should not be input to create a column, only linear curves are allowed.");
    EXPECT_TRUE(
        along(application->get_Create()->NewArc(XYZ(), XYZ(4, 0, 0), XYZ(2, 1, 0)), beam, StructuralType::Beam));
    // A door has no length that could follow a line. The answer is null here and not an exception.
    EXPECT_FALSE(along(Line::get_Bound({}, {0, 7, 9}), doorType, StructuralType::Beam)) << "a door reaches nowhere";
    // The line from the origin to (3, 0, 4) is 5 long. It is not upright, so the column counts as
    // slanted.
    const auto slanted = along(Line::get_Bound({}, {3, 0, 4}), post, StructuralType::Column);
    EXPECT_TRUE(slanted->get_IsSlantedColumn());
    EXPECT_NEAR(volume(slanted), 5, 1e-9);
  });

  const Ref<Level> upper = changed([&] { return create()->NewLevel(11); });
  // Only the base level is given. The column is expected to reach up to the next level, from 0 to
  // 11.
  const auto column = changed(
      [&] { return create()->NewFamilyInstance(XYZ(30, 0, 0), post, level, StructuralType::Column); });
  spans(column, {30, 0, 0}, {31, 1, 11});
  // The top is bound to the level and comes down with it from 11 to 8.
  changed([&] { upper->set_Elevation(8); });
  spans(column, {30, 0, 0}, {31, 1, 8});
  // The offset counts from the top level: 8 + 1.5 is 9.5, and the base stays.
  changed([&] { column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(1.5); });
  spans(column, {30, 0, 0}, {31, 1, 9.5});
  // Lifts the base alone to 2. The top stays at 9.5, so the column gets shorter and does not move
  // up.
  changed([&] { column->get_Parameter(BuiltInParameter::FAMILY_BASE_LEVEL_OFFSET_PARAM)->Set(2.0); });
  spans(column, {30, 0, 2}, {31, 1, 9.5});
  changed([&] { column->get_Parameter(BuiltInParameter::FAMILY_BASE_LEVEL_OFFSET_PARAM)->Set(0.0); });

  using enum StructuralInstanceUsage;
  changed([&] {
    EXPECT_EQ(column->get_StructuralUsage(), Column);
    girder->set_StructuralUsage(Purlin);
    EXPECT_EQ(girder->get_StructuralUsage(), Purlin);
    girder->set_StructuralUsage(Other);
    // These are real members of the enum that do not suit a beam. They must be refused by name of
    // the parameter, just as a value out of range would be.
    for (const auto wrong : {Undefined, TrussWeb, Brace, Column})
      EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { girder->set_StructuralUsage(wrong); }).get_ParamName(),
                String("instUsage"));
  });

  // One member cuts another where they meet.
  const auto other = changed([&] { return along(Line::get_Bound({-2, 5, 9}, {2, 5, 9}), beam, StructuralType::Beam); });
  const double whole = volume(other);
  changed([&] {
    // Without copings the getter gives null, which counts as false here.
    EXPECT_FALSE(other->GetCopings());
    EXPECT_TRUE(other->AddCoping(girder));
    EXPECT_FALSE(other->AddCoping(girder)) << "twice";
    // The girder already cuts this beam, so being cut by it in return has to be refused.
    EXPECT_FALSE(girder->AddCoping(other)) << "each other";
    EXPECT_EQ(thrownBy<ArgumentException>([&] { other->AddCoping(other); }).get_ParamName(), String("elem"));
  });
  // The girder fills x from -1 to 0 and the other beam y from 5 to 6, both at heights from 9 to
  // 10. What they share is a cube of 1.
  EXPECT_NEAR(whole - volume(other), 1, 1e-6);
  EXPECT_EQ(other->GetCopings()->get_Size(), 1);
  changed([&] {
    // A null set takes all copings away, so removing the girder afterwards finds nothing and gives
    // false.
    EXPECT_TRUE(other->SetCopings(nullptr));
    EXPECT_FALSE(other->RemoveCoping(girder));
    const auto door = place(doorType, {60, 0, 0});
    // A door cannot have copings at all. That is an error even for null, where there would be
    // nothing to do.
    EXPECT_THROW(door->SetCopings(nullptr), InvalidOperationException);
  });
  EXPECT_NEAR(volume(other), whole, 1e-9);

  // Two that lie along one arc, and one across them: whatever the kernel can make of it, all can be drawn.
  const auto arc = application->get_Create()->NewArc(XYZ(0, 50, 9), XYZ(10, 50, 9), XYZ(5, 53, 9));
  // one and twin have the same curve and type, so they fill the same space, and across goes
  // through both.
  const auto [one, twin, across] = changed([&] {
    return std::tuple(along(arc, beam, StructuralType::Beam), along(arc, beam, StructuralType::Beam),
                      along(Line::get_Bound({5, 45, 9}, {5, 60, 9}), beam, StructuralType::Beam));
  });
  const double bent = volume(one);
  changed([&] {
    EXPECT_TRUE(one->AddCoping(across));
    EXPECT_TRUE(twin->AddCoping(across));
    const double notched = volume(one);
    EXPECT_LT(notched, bent);
    // Whether this cut can be made is left open; what counts is that answer, list and body agree.
    const bool isCut = one->AddCoping(twin);
    // Two copings are listed if it was accepted. If not, only the one by across is left, so a
    // failed attempt has to be taken back.
    EXPECT_EQ(bool(one->GetCopings()->get_Size() == 2), isCut);
    // Twin fills all of one, so a successful cut leaves nothing of it. After a failed one the
    // notch by across has to be the only loss, as before.
    EXPECT_NEAR(volume(one), isCut ? 0 : notched, 1e-6);
  });
}

// A type whose table is 0 ft high: where it stands there would be nothing left.
TEST_F(Placing, KeepsTypesThatHaveABody) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  // Looks the parameter W up by its name each time. Null comes back if there is none.
  const auto measure = [&] {
    for (const Ref<Parameter>& p : table->get_Parameters())
      if (p->get_Definition()->get_Name() == "W") return p;
    return Ref<Parameter>();
  };
  // Setting the value succeeds even for 0. Whether the type can be kept is decided when the
  // transaction is committed, so its status is the result.
  const auto set = [&](double width) {
    Transaction t(document, "Change");
    t.Start();
    EXPECT_TRUE(measure()->Set(width));
    return t.Commit();
  };
  EXPECT_EQ(set(0), TransactionStatus::Committed) << "it stands nowhere yet";
  EXPECT_EQ(set(3), TransactionStatus::Committed);
  const auto placed = changed([&] { return place(table); });
  // Now an instance stands there whose body would vanish, so the same value that was accepted
  // before is rolled back.
  EXPECT_EQ(set(0), TransactionStatus::RolledBack);
  // The volume is 12 times W. 36 means that W is 3 again after the rollback, and with 4 it becomes
  // 48.
  EXPECT_NEAR(volume(placed), 36, 1e-9);
  EXPECT_EQ(set(4), TransactionStatus::Committed);
  EXPECT_NEAR(volume(placed), 48, 1e-9);
}

// The same for a column of the library, whose width lies between planes: 0 leaves nothing of it, and less turns it
// inside out.
TEST_F(Placing, KeepsColumnsThatHaveAWidth) {
  Ref<Family> family;
  // The assertion leaves only the lambda, not the test.
  changed([&] { ASSERT_TRUE(document->LoadFamily("Rectangular concrete column.tarsilf", family)); });
  const auto column = as<FamilySymbol>(*family->get_Symbols()->begin());
  const auto placed = changed(
      [&] { return create()->NewFamilyInstance(XYZ(), column, level, StructuralType::Column); });
  const double whole = volume(placed);
  EXPECT_GT(whole, 0);
  // After each rollback the volume must be what it was at first, so the second value meets an
  // unharmed column.
  for (const double wrong : {0.0, -3.0}) {
    Transaction t(document, "Change");
    t.Start();
    for (const Ref<Parameter>& p : column->get_Parameters())
      if (p->get_Definition()->get_Name() == "Width") { EXPECT_TRUE(p->Set(wrong)); }
    // Setting the value is accepted, as the line above expects; the refusal comes with the commit.
    EXPECT_EQ(t.Commit(), TransactionStatus::RolledBack) << wrong;
    EXPECT_NEAR(volume(placed), whole, 1e-9);
  }
}

TEST_F(Placing, MakesManyAtOnceOrNone) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  const auto make = application->get_Create();
  std::vector<Ref<Creation::FamilyInstanceCreationData>> all;
  for (int i = 0; i < 500; ++i)
    all.push_back(make->NewFamilyInstanceCreationData(XYZ(i * 10, 0, 0), table, level, StructuralType::NonStructural));
  // Only the second of the 500 is turned. Its axis goes through its own point (10, 0, 0), so it
  // stays in its place in the row.
  all[1]->set_Axis(Line::get_Bound({10, 0, 0}, {10, 0, 1}));
  all[1]->set_RotateAngle(pi / 2);
  // The refused value must not replace the angle set before; the sum of the rotations below would
  // show it.
  EXPECT_THROW(all[1]->set_RotateAngle(INFINITY), ArgumentException);
  const auto made = changed([&] { return create()->NewFamilyInstances(all); });
  EXPECT_EQ(made->get_Size(), 500);
  double turned = 0;
  for (const Ref<Element>& e : made) turned += as<LocationPoint>(e->get_Location())->get_Rotation();
  // The sum over all 500 is a single quarter turn, so the rotation has gone to one instance and to
  // no other.
  EXPECT_NEAR(turned, pi / 2, 1e-9);

  changed([&] {
    const std::string before = pictureOf(document->native());
    // The faulty entry without a symbol comes last, after 500 good ones. The unchanged picture
    // proves that none of those have been made either.
    all.push_back(make->NewFamilyInstanceCreationData(XYZ(), nullptr, StructuralType::NonStructural));
    EXPECT_THROW(create()->NewFamilyInstances(all), ArgumentNullException);
    EXPECT_TRUE(pictureOf(document->native()) == before);
    // An empty list is no error and gives an empty set, not null.
    EXPECT_EQ(create()->NewFamilyInstances({})->get_Size(), 0);
  });
}

// --- parts

struct Parts : Placing {
  // Answers the questions of a load as the test has set them: goesOn false calls the load off, and
  // from chooses between the leg that is there and the new one. questions counts how often a
  // shared family came up.
  struct SharedAnswers final : IFamilyLoadOptions {
    bool goesOn = true;
    FamilySource from = FamilySource::Family;
    int questions = 0;
    bool OnFamilyFound(bool, bool&) override { return true; }
    bool OnSharedFamilyFound(const Ref<Family>& found, bool, FamilySource& source, bool& overwrite) override {
      EXPECT_EQ(found->get_Name(), String("Leg"));
      ++questions;
      source = from;
      overwrite = true;
      return goesOn;
    }
  };
  Ref<Document> newLeg(double height) {  // of 1 by 1
    const Ref<Document> leg = newFamily("Leg");
    in(leg, [&] {
      // Marks the family as shared. That makes the legs elements with an id of their own in the
      // project, which the tests of the parts depend on.
      leg->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_SHARED)->Set(1);
      box(leg, true, {0, 0, 0}, {1, 1, 0}, {0, 0, 1}, height);
    });
    return leg;
  }
  // Two legs under a top that is 10 long; the second is turned, and seen where the type says so.
  Ref<Document> newTrestle(double legHeight) {
    const Ref<Document> trestle = newFamily("Trestle");
    in(trestle, [&] {
      const auto manager = trestle->get_FamilyManager();
      manager->NewType("Two legs");
      const auto second = manager->AddParameter("Second leg", PG_GRAPHICS, ParameterType::YesNo, true);
      manager->Set(second, 1);
      // The top is 10 by 1 by 1, so a trestle counts 10 without its legs.
      box(trestle, true, {0, 0, 0}, {10, 1, 0});
      const auto leg = type(newLeg(legHeight)->LoadFamily(trestle), "Leg");
      const auto stand = [&](const XYZ& at) {
        return trestle->get_FamilyCreate()->NewFamilyInstance(at, leg, StructuralType::NonStructural);
      };
      stand({0, 0, 0});
      const auto turned = stand({9, 0, 0});
      // Turned by a quarter about its own corner, the leg covers x from 8 to 9 in place of 9 to
      // 10, and so ends under the top.
      ElementTransformUtils::RotateElement(trestle, turned->get_Id(), Line::get_Bound({9, 0, 0}, {9, 0, 1}), pi / 2);
      // Ties the leg's visibility to the parameter of the type, so setting Second leg to 0 takes
      // that leg away.
      manager->AssociateElementParameterToFamilyParameter(turned->get_Parameter(BuiltInParameter::IS_VISIBLE_PARAM),
                                                          second);
    });
    return trestle;
  }
  static std::vector<Ref<FamilyInstance>> partsOf(const Ref<FamilyInstance>& e) {
    std::vector<Ref<FamilyInstance>> all;
    // An instance without parts gives null here. It becomes an empty list, so that tests can ask
    // for its size.
    if (const auto parts = e->get_SubComponents())
      for (const Ref<Element>& part : parts) all.push_back(as<FamilyInstance>(part));
    return all;
  }
};

// Alone they would be gone as soon as their whole is renewed.
TEST_F(Parts, AreOnlyCopiedWithTheirWhole) {
  using Utils = ElementTransformUtils;
  const auto trestle = changed([&] { return place(type(newTrestle(3)->LoadFamily(document), "Two legs")); });
  const ElementId whole = trestle->get_Id(), leg = partsOf(trestle)[0]->get_Id();
  // Counts all family instances of the project, wholes and parts alike, so a part left over or
  // lost shows in the number.
  const auto count = [&] {
    return New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()->ToElementIds().size();
  };
  const std::size_t there = count();
  changed([&] {
    const char* const why = "A part can only be copied together with its whole.";
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                Utils::CopyElement(document, leg, {0, 50, 0});
              }).get_Message(),
              why);
    EXPECT_FALSE(LinearArray::IsElementArrayable(document, leg));
    EXPECT_TRUE(LinearArray::IsElementArrayable(document, whole));
  });
  EXPECT_EQ(count(), there);
  // The leg is named beside its whole and must not be copied twice: the count doubles exactly.
  changed([&] { Utils::CopyElements(document, {leg, whole}, {0, 50, 0}); });
  EXPECT_EQ(count(), 2 * there);
  // Moving makes the parts anew. The count stays, so the old ones are gone and none are doubled.
  changed([&] { document->Move(trestle, {0, 5, 0}); });  // which renews all
  EXPECT_EQ(count(), 2 * there);
}

// Adds families that consist of lines on paper: a shared dash within a mark, to follow such a part
// onto sheets and into views.
struct FlatParts : Parts {
  static void drawLine(const Ref<Document>& family, const XYZ& from, const XYZ& to) {
    family->get_FamilyCreate()->NewDetailCurve(paperOf(family), Line::get_Bound(from, to));
  }
  // The one drafting view of a flat family, in which its lines and symbols are drawn.
  static Ref<View> paperOf(const Ref<Document>& family) {
    return wrap<View>(family->native().only<eng::DBViewAnonDrafting>());
  }
  // With a line of 0.01 that is a symbol by itself.
  Ref<Document> newMark(BuiltInCategory category, const XYZ& at) {
    const Ref<Document> dash = newFamily("Dash", BuiltInCategory::OST_GenericAnnotation);
    in(dash, [&] {
      dash->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_SHARED)->Set(1);
      dash->get_FamilyManager()->NewType("Dash");
      // The odd length serves as a mark: countDashes finds this line among all others on the sheet
      // by it.
      drawLine(dash, {0, 0, 0}, {0.01, 0, 0});
    });
    const Ref<Document> mark = newFamily("Mark", category);
    in(mark, [&] {
      mark->get_FamilyManager()->NewType("Mark");
      mark->get_FamilyCreate()->NewFamilyInstance(at, type(dash->LoadFamily(mark), "Dash"), paperOf(mark));
    });
    return mark;
  }
};

// As a logo does that many title blocks have.
TEST_F(FlatParts, ArePrintedOnTheirSheetAlone) {
  const Ref<Document> block = newMark(BuiltInCategory::OST_TitleBlocks, {0.2, 0, 0});
  // The line gives the block its extent. Its lower left end at (-0.5, -0.5) becomes the corner
  // from which the paper is measured.
  in(block, [&] { drawLine(block, {-0.5, -0.5, 0}, {0.5, 0.3, 0}); });
  const auto sheet = changed(
      [&] { return document->get_Create()->NewViewSheet(type(block->LoadFamily(document), "Mark")); });
  const auto countDashes = [&](const Ref<View>& view) {
    const eng::Drawing paper = draw(takePage(document->native().at<eng::DBView>(view->get_Id())));
    int dashes = 0;
    for (int i = 0; i + 1 < int(paper.ends.size()); ++i) {
      const auto path = paper.path(i);
      // Only paths of two points count whose way in u is 0.01; everything else on the paper is
      // passed over.
      if (path.size() != 2 || std::abs(path[1].u - path[0].u - 0.01) > 1e-9) continue;
      ++dashes;
      // The dash was placed at (0.2, 0) in the block. From the corner at (-0.5, -0.5) this is 0.7
      // across and 0.5 up.
      EXPECT_NEAR(path[0].u, 0.7, 1e-9);
      EXPECT_NEAR(path[0].v, 0.5, 1e-9);
    }
    return dashes;
  };
  EXPECT_EQ(countDashes(sheet), 1);
  // The part belongs to its sheet, so a plan of the same project must not show it.
  EXPECT_EQ(countDashes(first<ViewPlan>()), 0);
}

TEST_F(FlatParts, StandInTheViewOfTheirSymbol) {
  const Ref<Document> mark = newMark(BuiltInCategory::OST_GenericAnnotation, {1, 0, 0});
  const Ref<View> view = first<ViewPlan>();
  const auto placed = changed([&] {
    return document->get_Create()->NewFamilyInstance({4, 4, 0}, type(mark->LoadFamily(document), "Mark"), view);
  });
  ASSERT_EQ(partsOf(placed).size(), 1u);
  const Ref<FamilyInstance> part = partsOf(placed)[0];
  // The part takes over the view of its whole. It would otherwise turn up in other views.
  EXPECT_EQ(native(part).ownerViewId, view->get_Id());
  const auto stands = [](const Ref<FamilyInstance>& e, const XYZ& at) {
    EXPECT_TRUE(native(e).getLocation().IsAlmostEqualTo(at)) << native(e).getLocation().ToString();
  };
  stands(part, {104, 4, 0});  // a foot beside it on paper, at 1 : 100
  // The distance on paper stays 1, which is 20 in the model at 1 : 20, so the part goes from 104
  // to 24 while its mark stays at 4.
  changed([&] { view->set_Scale(20); });
  stands(part, {24, 4, 0});
  changed([&] {
    // The section looks along Y: its right is X and its up is Z, so what goes up on paper goes up
    // in the building.
    const ElementId section = eng::DBViewSection::create(
        document->native(), {{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {}}, {-10, -5, -50}, {40, 60, 0}});
    ElementTransformUtils::RotateElement(document, placed->get_Id(), Line::get_Bound({4, 4, 0}, {4, 4, 1}), pi / 2);
    document->native().edit(native(placed))->ownerViewId = section;
  });
  // The mark has been turned by a quarter, so its part lies above it on paper. In the section
  // above means Z, and at 1 : 100 the distance of 1 becomes 100.
  stands(part, {4, 4, 100});
  const auto symbol = as<AnnotationSymbol>(part);
  ASSERT_TRUE(symbol);
  // A part cannot be duplicated by itself either; like copying, this goes with the whole.
  changed([&] { EXPECT_THROW(symbol->duplicate(), InvalidOperationException); });
}

TEST_F(Parts, AreElementsOfTheBuilding) {
  const auto trestle = changed([&] { return place(type(newTrestle(3)->LoadFamily(document), "Two legs")); });
  // The top alone has 10. The legs are elements with volumes of their own and must not be counted
  // here as well.
  EXPECT_NEAR(volume(trestle), 10, 1e-9) << "without the legs";
  ASSERT_EQ(partsOf(trestle).size(), 2u);
  const auto first = partsOf(trestle)[0], second = partsOf(trestle)[1];
  EXPECT_EQ(first->get_Symbol()->get_Family()->get_Name(), String("Leg"));
  EXPECT_EQ(first->get_SuperComponent()->get_Id(), trestle->get_Id());
  EXPECT_FALSE(trestle->get_SuperComponent());
  EXPECT_FALSE(first->get_SubComponents());
  EXPECT_FALSE(first->get_CanFlipHand());
  spans(first, {0, 0, 0}, {1, 1, 3});
  spans(second, {8, 0, 0}, {9, 1, 3});

  // The parts follow their whole without being named.
  changed([&] { document->Move(trestle, {0, 20, 5}); });
  spans(second, {8, 20, 5}, {9, 21, 8});
  changed([&] { trestle->flipHand(); });  // no control: it stays
  spans(second, {8, 20, 5}, {9, 21, 8});
  // The mirror at x = 0 takes the second leg from 8 to 9 over to -9 to -8, and the first from 0 to
  // 1 over to -1 to 0.
  changed([&] { ElementTransformUtils::MirrorElement(document, trestle->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ())); });
  spans(second, {-9, 20, 5}, {-8, 21, 8});
  changed([&] {
    EXPECT_FALSE(document->Move(first, {0, 0, 1}));
    // Leg and trestle are both named, yet the leg may rise only once. The move back down by 1 and
    // the check of the first leg prove it.
    EXPECT_TRUE(document->Move({first->get_Id(), trestle->get_Id()}, {0, 0, 1})) << "with its trestle it goes";
    EXPECT_TRUE(document->Move(trestle, {0, 0, -1}));
  });
  spans(first, {-1, 20, 5}, {0, 21, 8});  // where its trestle has it
  changed([&] {
    // Alone a part can neither be deleted nor get another type, since its family says what there
    // is.
    EXPECT_FALSE(document->Delete(first)) << "it goes with its trestle alone";
    const auto other = as<FamilySymbol>(first->get_Symbol()->Duplicate("Other leg"));
    EXPECT_THROW(first->set_Symbol(other), ArgumentException);
  });

  // Hiding the leg in the type takes away the element, not only its picture; undoing brings it
  // back.
  changed([&] { trestle->get_Parameter("Second leg")->Set(0); });
  EXPECT_EQ(partsOf(trestle).size(), 1u);
  ASSERT_TRUE(document->native().undo());
  EXPECT_EQ(partsOf(trestle).size(), 2u);
  // The copy gets two legs of its own, although only the trestle was named.
  const auto copy = changed([&] {
    const auto ids = ElementTransformUtils::CopyElement(document, trestle->get_Id(), {0, 50, 0});
    return as<FamilyInstance>(document->get_Element(ids.at(0)));
  });
  EXPECT_EQ(partsOf(copy).size(), 2u);
  const ElementId part = partsOf(trestle)[0]->get_Id();
  const Ref<Family> leg = first->get_Symbol()->get_Family();
  const Ref<FamilySymbol> whole = trestle->get_Symbol();
  changed([&] {
    // As long as trestles with such legs stand in the project, the legs' family cannot be deleted.
    EXPECT_FALSE(document->Delete(leg)) << "trestles stand on it";
    document->Delete(copy);
    document->Delete(trestle);
  });
  // Deleting the trestle has taken its parts along. The id was noted before, because the handle
  // could not be asked afterwards.
  EXPECT_FALSE(document->get_Element(part));
  const auto late = changed([&] {
    // With all trestles gone nothing uses the legs' family, so the same call succeeds now.
    EXPECT_TRUE(document->Delete(leg));
    return place(whole);
  });
  EXPECT_TRUE(partsOf(late).empty());
  // Without their family the legs cannot be elements, but they are still part of the body: 10 for
  // the top and 1 * 1 * 3 for each of the two legs.
  EXPECT_NEAR(volume(late), 16, 1e-9) << "its legs are drawn all the same";
}

// A value that the family around it gives would come back as soon as that is renewed.
TEST_F(Parts, HaveTheValuesThatTheirWholeGives) {
  // Gives a family a number called Load that each instance can have for itself. Leg and desk get
  // the same name but different values, 1 and 5, so one can tell whose value arrives.
  const auto load = [](const Ref<Document>& family, double value) {
    const auto manager = family->get_FamilyManager();
    const auto parameter = manager->AddParameter("Load", PG_GENERAL, ParameterType::Number, true);
    manager->Set(parameter, value);
    return parameter;
  };
  const Ref<Document> leg = newLeg(3), desk = newFamily("Desk");
  in(leg, [&] {
    leg->get_FamilyManager()->NewType("Leg");
    load(leg, 1);
  });
  in(desk, [&] {
    desk->get_FamilyManager()->NewType("Desk");
    const auto own = load(desk, 5);
    const auto part = desk->get_FamilyCreate()->NewFamilyInstance(XYZ(), type(leg->LoadFamily(desk), "Leg"),
                                                                  StructuralType::NonStructural);
    // From here on the leg's Load is whatever the desk's Load is, and its own 1 no longer counts.
    desk->get_FamilyManager()->AssociateElementParameterToFamilyParameter(part->get_Parameter("Load"), own);
  });
  const auto placed = changed([&] { return place(type(desk->LoadFamily(document), "Desk")); });
  const auto given = partsOf(placed).at(0)->get_Parameter("Load");
  // 5 is the value of the desk. 1 would mean that the leg has kept its own.
  EXPECT_EQ(given->AsDouble(), 5);
  EXPECT_TRUE(given->get_IsReadOnly());
  changed([&] {
    // The value is given from above, so it cannot be set on the part.
    EXPECT_THROW(given->Set(7.0), Exceptions::InvalidOperationException);
    // The mark is not given by the desk, so it stays open to change on the same part.
    EXPECT_TRUE(partsOf(placed).at(0)->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("L1"));
    // The value is changed at the whole and has to arrive at the part. The handle taken before
    // must read the new value, 8.
    EXPECT_TRUE(placed->get_Parameter("Load")->Set(8.0));
  });
  EXPECT_EQ(given->AsDouble(), 8);
}

TEST_F(Parts, OfDoorsAreFoundWithThem) {
  const Ref<Document> gate = newFamily("Gate", BuiltInCategory::OST_Doors);
  in(gate, [&] {
    // A void of 2 by 7 for the opening and a shared leg in it, so the door has a part that is an
    // element as well.
    box(gate, false, {-1, 0, 0}, {1, 0, 7}, {0, 1, 0}, 2);
    const auto leg = type(newLeg(3)->LoadFamily(gate), "Leg");
    gate->get_FamilyCreate()->NewFamilyInstance(XYZ(), leg, StructuralType::NonStructural);
  });
  const auto wall = changed([&] { return newWall({0, 0, 0}, {0, 20, 0}); });
  const auto door = changed([&] {
    return create()->NewFamilyInstance({0, 10, 0}, type(gate->LoadFamily(document), "Gate"), wall,
                                       StructuralType::NonStructural);
  });
  ASSERT_EQ(partsOf(door).size(), 1u);
  // Without the last flag the wall names the door alone, although its leg is also in the project.
  EXPECT_EQ(wall->FindInserts(true, true, true, false), std::vector{door->get_Id()});
  // The last flag adds the shared parts, which come after the door they belong to.
  EXPECT_EQ(wall->FindInserts(false, false, false, true), (std::vector{door->get_Id(), partsOf(door)[0]->get_Id()}));
}

TEST_F(Parts, ComeFromTheProjectOrFromTheNewFamily) {
  const auto trestle = changed([&] { return place(type(newTrestle(3)->LoadFamily(document), "Two legs")); });
  const auto height = [&] { return boxOf(partsOf(trestle).at(0))->get_Max().get_Z(); };
  const auto answers = New<SharedAnswers>();
  // The same family once more, but with legs of 7, so the height tells whose leg the project has.
  const Ref<Document> higher = newTrestle(7);
  changed([&] {
    answers->goesOn = false;
    const std::string before = pictureOf(document->native());
    // The load is called off by the answer to the question. It has to throw, leave the model as it
    // was and have asked just once.
    EXPECT_THROW(higher->LoadFamily(document, answers), InvalidOperationException);
    EXPECT_TRUE(pictureOf(document->native()) == before);
    EXPECT_EQ(answers->questions, 1);
    answers->goesOn = true;
    // The trestle is loaded anew but keeps the leg that the project has, so the height stays 3.
    answers->from = FamilySource::Project;
    higher->LoadFamily(document, answers);
  });
  EXPECT_NEAR(height(), 3, 1e-9);
  changed([&] {
    // Now the leg that comes with the family replaces the one in the project, and the trestle that
    // stands there already gets legs of 7.
    answers->from = FamilySource::Family;
    higher->LoadFamily(document, answers);
  });
  EXPECT_NEAR(height(), 7, 1e-9);
}
