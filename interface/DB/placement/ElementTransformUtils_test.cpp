/*
 * Tries out how elements move, turn, mirror, multiply and join, mostly on a few walls whose ends
 * are easy to work out by hand. The fixture opens a transaction before each test, and its helpers
 * compare the ends of a wall's location curve, in order. The first tests deal with refusals, the
 * next with walls, doors and joins, and the last with arrays, whose members must keep to their row
 * or circle when some are moved, deleted or added.
 */
#include "interface/DB/placement/ElementTransformUtils.h"
#include <gtest/gtest.h>
#include <numbers>
#include "engine/site/BasePoint.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

static constexpr double kPi = std::numbers::pi;

// The transaction is open from SetUp() on, so a test can change the model directly. One that uses
// changed() or counts undo steps commits t first.
struct Moving : TestModel {
  Transaction t{document, "change"};
  void SetUp() override { t.Start(); }
  // 0 is the start and 1 the end of the location curve; the element must have a curve for its
  // location.
  static XYZ end(const Ref<Element>& wall, int index) {
    return as<LocationCurve>(wall->get_Location())->get_Curve()->get_EndPoint(index);
  }
  static XYZ pointOf(const Ref<Element>& e) { return as<LocationPoint>(e->get_Location())->get_Point(); }
  // The order counts: a wall that lies in the right place but runs the other way fails.
  static void expectAt(const Ref<Element>& wall, const XYZ& from, const XYZ& to) {
    EXPECT_TRUE(end(wall, 0).IsAlmostEqualTo(from) && end(wall, 1).IsAlmostEqualTo(to))
        << std::string(end(wall, 0).ToString()) << " " << std::string(end(wall, 1).ToString());
  }
};

TEST_F(Moving, EveryNullIsNamed) {
  const auto x = thrownBy<ArgumentNullException>(
      [&] { ElementTransformUtils::MoveElement(document, nullptr, XYZ(1, 0, 0)); });
  EXPECT_EQ(x.get_ParamName(), "elementToMove");
  // Found at 0 means that the message begins like this; what follows the text is left open.
  EXPECT_EQ(x.get_Message().find("The input argument \"elementToMove\" of function "
                                 "Vantrel::Tarsil::DB::ElementTransformUtils::MoveElement or one item in the "
                                 "collection is null at line "),
            0u);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              ElementTransformUtils::RotateElements(document, {level->get_Id()}, nullptr, 1);
            }).get_ParamName(),
            "axis");
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              // One unknown id is enough to refuse the whole call, although the level before it
              // exists.
              ElementTransformUtils::CopyElements(document, {level->get_Id(), ElementId(4711)}, XYZ());
            }).get_Message(),
            "The document has no element 4711.\nParameter name: elementsToCopy");
  const Ref<Line> axis = Line::get_Bound(XYZ(), XYZ(0, 0, 1));
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              // 0.0 / 0.0 is not a number, and the angle is what gets named, not the axis.
              ElementTransformUtils::RotateElement(document, newWall(XYZ(), XYZ(9, 0, 0))->get_Id(), axis, 0.0 / 0.0);
            }).get_ParamName(),
            "angle");
}

TEST_F(Moving, WhatADocumentAlwaysHasIsNeverRepeated) {
  const auto points = document->native().elements().idsOf(eng::classOf<eng::BasePoint>());
  // The ids are kept to compare them at the end: neither the refused copy nor the refused array
  // may leave a third point behind.
  ASSERT_EQ(points.size(), 2u);
  EXPECT_THROW(ElementTransformUtils::CopyElement(document, points[0], {9, 0, 0}), ApplicationException);
  EXPECT_THROW(document->Array(document->get_Element(points[0]), 3, false, XYZ(9, 0, 0)), ApplicationException);
  EXPECT_EQ(document->native().elements().idsOf(eng::classOf<eng::BasePoint>()), points);
}

TEST_F(Moving, AMovedWallTakesItsDoorsAndStaysJoined) {
  // Three sides of a rectangle: east shares a corner with each of the others. The door sits in the
  // wall that will move, the window in one that has to stretch.
  const Ref<Wall> south = newWall(XYZ(0, 0, 0), XYZ(20, 0, 0)), east = newWall(XYZ(20, 0, 0), XYZ(20, 10, 0)),
                  north = newWall(XYZ(20, 10, 0), XYZ(0, 10, 0));
  const Ref<FamilyInstance> door = newDoor(east, XYZ(20, 4, 0)), window = newDoor(north, XYZ(5, 10, 0));
  ElementTransformUtils::MoveElement(document, east->get_Id(), XYZ(5, 0, 0));
  expectAt(east, XYZ(25, 0, 0), XYZ(25, 10, 0));
  // The far ends of both neighbours stay put, and only the ends at the moved wall follow: south
  // grows from 20 to 25.
  expectAt(south, XYZ(0, 0, 0), XYZ(25, 0, 0));
  expectAt(north, XYZ(25, 10, 0), XYZ(0, 10, 0));
  EXPECT_TRUE(pointOf(door).IsAlmostEqualTo(XYZ(25, 4, 0)));
  EXPECT_TRUE(pointOf(window).IsAlmostEqualTo(XYZ(5, 10, 0))) << "its wall grew at the other end";
  // The door is named together with its host. Lifting a wall shows in its height above the level,
  // so the ends of its curve are still at z = 0.
  ElementTransformUtils::MoveElements(document, {south->get_Id(), east->get_Id(), north->get_Id(), door->get_Id()},
                                      XYZ(0, 0, 3));
  expectAt(east, XYZ(25, 0, 0), XYZ(25, 10, 0));
  EXPECT_EQ(east->get_Level()->get_Id(), level->get_Id()) << "it stands higher above the same level";

  // The same refusal shows in two ways: the static member throws, while the location and the
  // document answer false.
  south->set_Pinned(true);
  EXPECT_THROW(ElementTransformUtils::MoveElement(document, south->get_Id(), XYZ(1, 0, 0)), InvalidOperationException);
  EXPECT_FALSE(south->get_Location()->Move(XYZ(1, 0, 0)));
  EXPECT_FALSE(document->Move(south, XYZ(1, 0, 0)));
  EXPECT_TRUE(document->Move(New<ElementSet>(), XYZ(1, 0, 0))) << "there was nothing to move";
  // A type has no place in the model, and therefore no location either.
  EXPECT_THROW(ElementTransformUtils::MoveElement(document, wallType->get_Id(), XYZ(1, 0, 0)),
               InvalidOperationException);
  EXPECT_FALSE(wallType->get_Location());
}

TEST_F(Moving, WhatEndsAtAMovedWallReachesItAgain) {
  // inner ends against the middle of outer, not at a corner.
  const Ref<Wall> outer = newWall(XYZ(0, 0, 0), XYZ(20, 0, 0)), inner = newWall(XYZ(8, 10, 0), XYZ(8, 0, 0));
  ElementTransformUtils::MoveElement(document, outer->get_Id(), XYZ(1, -3, 0));
  // Of the shift by (1, -3) only the part across outer matters here: the end goes from y = 0 to y
  // = -3 and stays at x = 8, since inner keeps its line.
  expectAt(inner, XYZ(8, 10, 0), XYZ(8, -3, 0));

  const auto at = [](const Ref<Wall>& wall) { return as<LocationCurve>(wall->get_Location()); };
  const auto partners = [&](int end) {
    std::vector<ElementId> ids;
    for (const Ref<Element>& e : at(inner)->get_ElementsAtJoin(end)) ids.push_back(e->get_Id());
    return ids;
  };
  EXPECT_EQ(partners(1), (std::vector{outer->get_Id(), inner->get_Id()})) << "the one that goes through comes first";
  EXPECT_TRUE(partners(0).empty());
  EXPECT_EQ(at(inner)->get_JoinType(1), JoinType::Abut);
  // Starts where inner starts, so the two ends form a corner and are mitred without being told.
  const Ref<Wall> corner = newWall(XYZ(8, 10, 0), XYZ(15, 10, 0));
  EXPECT_EQ(at(corner)->get_JoinType(0), JoinType::Miter);
  at(inner)->set_JoinType(0, JoinType::None);
  EXPECT_EQ(at(inner)->get_JoinType(0), JoinType::None);
  EXPECT_TRUE(at(corner)->get_ElementsAtJoin(0)->get_IsEmpty()) << "the other side knows";
  // With the join set to None, the walls no longer follow each other: inner keeps its start at y =
  // 10, though corner goes on to 15.
  ElementTransformUtils::MoveElement(document, corner->get_Id(), XYZ(0, 5, 0));
  expectAt(inner, XYZ(8, 10, 0), XYZ(8, -3, 0));
  // A curve has the ends 0 and 1. Reading beyond them and writing beyond them are refused with
  // different exceptions, the second with an empty message.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { at(inner)->get_JoinType(2); }).get_Message(),
            "Unable to get join type for the current element.");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { at(inner)->set_JoinType(3, JoinType::Abut); }).get_Message(), "");
}

TEST_F(Moving, OneOfTwoWallsMayGoThroughTheirCorner) {
  const Ref<Wall> a = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0)), b = newWall(XYZ(10, 0, 0), XYZ(10, 10, 0));
  const Ref<LocationCurve> at = as<LocationCurve>(a->get_Location()), beside = as<LocationCurve>(b->get_Location());
  // The thickness of the walls; with a height of 20, each volume below is length * w * 20.
  const double w = 14.0 / 12;
  const auto volume = [](const Ref<Wall>& wall) {
    return wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble();
  };
  // A mitre makes one side of the wall longer by w / 2 and the other shorter by as much, so the
  // volume is that of the bare length: 10 * w * 20, about 233.33.
  EXPECT_NEAR(volume(a), 10 * w * 20, 1e-9);
  // Now a goes through the corner to the far face of b, w / 2 beyond the end of its curve, and b
  // stops at the near face, w / 2 short. That makes about 246.94 and 219.72. The type at the other
  // wall changes along with it.
  at->set_JoinType(1, JoinType::SquareOff);
  EXPECT_EQ(beside->get_JoinType(0), JoinType::Abut);
  // An unknown value is passed over without an exception, and the former type stays.
  at->set_JoinType(1, JoinType(77));
  EXPECT_EQ(at->get_JoinType(1), JoinType::SquareOff) << "there is no such type";
  EXPECT_NEAR(volume(a), (10 + w / 2) * w * 20, 1e-9);
  EXPECT_NEAR(volume(b), (10 - w / 2) * w * 20, 1e-9);

  const auto order = New<ElementArray>();
  // The list must name each wall at the join, and the first goes through. With b in front the
  // roles are swapped, so a is now the shorter one.
  order->Append(b);
  EXPECT_THROW(at->set_ElementsAtJoin(1, order), InvalidOperationException) << "one is missing";
  order->Append(a);
  at->set_ElementsAtJoin(1, order);
  EXPECT_EQ(at->get_ElementsAtJoin(1)->get_Item(0)->get_Id(), b->get_Id());
  EXPECT_NEAR(volume(a), (10 - w / 2) * w * 20, 1e-9);
  // Set from the side of b, the mitre brings both back to the length of their curves.
  beside->set_JoinType(0, JoinType::Miter);
  EXPECT_NEAR(volume(b), 10 * w * 20, 1e-9);
}

TEST_F(Moving, CopiesStandAloneAndBringTheirDoors) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0)), joined = newWall(XYZ(10, 0, 0), XYZ(10, 9, 0));
  newDoor(wall, XYZ(4, 0, 0));
  const std::vector<ElementId> copies = ElementTransformUtils::CopyElement(document, wall->get_Id(), XYZ(0, 30, 0));
  // The wall and its door, in this order: the copy of what was asked for is in front, and what
  // came along follows. The joined wall is neither copied nor stretched.
  ASSERT_EQ(copies.size(), 2u);
  expectAt(document->get_Element(copies[0]), XYZ(0, 30, 0), XYZ(10, 30, 0));
  expectAt(joined, XYZ(10, 0, 0), XYZ(10, 9, 0));
  EXPECT_TRUE(pointOf(document->get_Element(copies[1])).IsAlmostEqualTo(XYZ(4, 30, 0)));
  // A level is copied by its height, so the new one stands at 12, and it gets a name of its own.
  const ElementId upper = ElementTransformUtils::CopyElement(document, level->get_Id(), XYZ(0, 0, 12))[0];
  EXPECT_EQ(as<Level>(document->get_Element(upper))->get_Elevation(), 12);
  EXPECT_EQ(document->get_Element(upper)->get_Name(), String("Level 2"));
}

TEST_F(Moving, ACopyFromTheSamePlaceLeavesAllOthersThere) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0)), joined = newWall(XYZ(10, 0, 0), XYZ(10, 9, 0));
  for (const XYZ& by : {XYZ(0, 30, 0), XYZ(3, 4, 0)}) {
    // A copy with no shift lies exactly on the original and touches the same corner. Moving it
    // away must pull neither the original nor the joined wall along, unlike a move of the
    // original.
    const ElementId copy = ElementTransformUtils::CopyElement(document, wall->get_Id(), XYZ())[0];
    ElementTransformUtils::MoveElement(document, copy, by);
    expectAt(document->get_Element(copy), by, XYZ(10, 0, 0) + by);
    expectAt(wall, XYZ(0, 0, 0), XYZ(10, 0, 0));
    expectAt(joined, XYZ(10, 0, 0), XYZ(10, 9, 0));
  }
}

TEST_F(Moving, ATurnKeepsTheCallersAxisAndAMirrorTurnsThingsRound) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0));
  const Ref<FamilyInstance> door = newDoor(wall, XYZ(4, 0, 0));
  const Ref<Line> axis = Line::get_Bound(XYZ(0, 0, 0), XYZ(0, 0, 1));
  // A quarter turn about the origin takes (10, 0) to (0, 10) and the door from (4, 0) to (0, 4).
  EXPECT_TRUE(wall->get_Location()->Rotate(axis, kPi / 2));
  // The location leaves the axis bounded, whereas Document::Rotate makes the caller's line unbound
  // if it may be changed.
  EXPECT_TRUE(axis->get_IsBound());
  expectAt(wall, XYZ(0, 0, 0), XYZ(0, 10, 0));
  EXPECT_TRUE(pointOf(door).IsAlmostEqualTo(XYZ(0, 4, 0)));
  EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo(XYZ(0, 1, 0)));
  EXPECT_NEAR(as<LocationPoint>(door->get_Location())->get_Rotation(), kPi / 2, 1e-9);
  // An axis along x would tip the wall over; that is answered with false, not with an exception.
  EXPECT_FALSE(wall->get_Location()->Rotate(Line::get_Bound(XYZ(), XYZ(1, 0, 0)), 1)) << "walls stand upright";
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { wall->get_Location()->Move(nullptr); }).get_ParamName(), "");

  const XYZ facing = door->get_FacingOrientation();
  // The plane is x = 5, so the wall goes from x = 0 to x = 10 and keeps its y. The door's hand
  // runs along the plane and is unchanged; its facing is across the plane and turns round.
  ElementTransformUtils::MirrorElement(document, wall->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(5, 0, 0)));
  expectAt(wall, XYZ(10, 0, 0), XYZ(10, 10, 0));
  EXPECT_TRUE(pointOf(door).IsAlmostEqualTo(XYZ(10, 4, 0)));
  EXPECT_TRUE(door->get_HandOrientation().IsAlmostEqualTo(XYZ(0, 1, 0)));
  EXPECT_TRUE(door->get_FacingOrientation().IsAlmostEqualTo(-facing)) << "its own mirror image";
  EXPECT_TRUE(ElementTransformUtils::CanMirrorElements(document, {wall->get_Id(), door->get_Id()}));
  EXPECT_FALSE(ElementTransformUtils::CanMirrorElement(document, wallType->get_Id()));
}

TEST_F(Moving, ADocumentMirrorsAboutAFaceOrALine) {
  const Ref<Wall> mirror = newWall(XYZ(20, -5, 0), XYZ(20, 5, 0)), wall = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0));
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  // Looks for the side of the wall that is turned towards the other one, whose normal is (-1, 0,
  // 0). The options must ask for references, as the face is passed on by its reference.
  Ref<Reference> face;
  for (const Ref<GeometryObject>& solid : mirror->get_Geometry(options)->get_Objects())
    for (const Ref<Face>& f : as<Solid>(solid)->get_Faces())
      if (as<PlanarFace>(f)->get_Normal().IsAlmostEqualTo(XYZ(-1, 0, 0))) face = f->get_Reference();
  // The face lies half a thickness before the centre line, at about 19.42. A point at 0 thus lands
  // at 2 * x, about 38.83, and one at 10 lands at about 28.83.
  const double x = 20 - 7.0 / 12;
  EXPECT_TRUE(document->Mirror(wall, face));
  expectAt(wall, XYZ(2 * x, 0, 0), XYZ(2 * x - 10, 0, 0));
  EXPECT_TRUE(document->Mirror(std::vector<ElementId>(), face));
  const auto refusal = [&](auto f) { return thrownBy<ArgumentException>(f).get_ParamName(); };
  // Three refusals, all without a parameter name: no reference, an element that cannot be
  // mirrored, and a reference to a whole wall instead of a flat face.
  EXPECT_EQ(refusal([&] { document->Mirror(wall, nullptr); }), "");
  EXPECT_EQ(refusal([&] { document->Mirror(wallType, face); }), "");
  EXPECT_EQ(refusal([&] { document->Mirror(wall, New<Reference>(wall)); }), "");
  const auto both = New<ElementSet>();
  both->Insert(wall);
  // A null in the set is passed over, and the wall is still mirrored.
  both->Insert(nullptr);
  // Mirrored about y = 1, the wall goes from y = 0 to y = 2 and keeps its x.
  EXPECT_TRUE(document->Mirror(both, Line::get_Bound(XYZ(0, 1, 0), XYZ(1, 1, 0))));
  expectAt(wall, XYZ(2 * x, 2, 0), XYZ(2 * x - 10, 2, 0));
}

TEST_F(Moving, ADoorSlidesAlongItsWall) {
  const Ref<FamilyInstance> door = newDoor(newWall(XYZ(0, 0, 0), XYZ(10, 0, 0)), XYZ(4, 0, 0));
  const auto place = as<LocationPoint>(door->get_Location());
  // Half a unit beside the line is still within reach of the wall: the door takes the x and falls
  // back to y = 0.
  place->set_Point(XYZ(6, 0.5, 0));
  EXPECT_TRUE(pointOf(door).IsAlmostEqualTo(XYZ(6, 0, 0)));
  // The refused point must leave the door where it was before.
  EXPECT_THROW(place->set_Point(XYZ(6, 3, 0)), ApplicationException) << "there is no wall";
  EXPECT_TRUE(pointOf(door).IsAlmostEqualTo(XYZ(6, 0, 0)));
}

TEST_F(Moving, AWallFollowsTheCurveThatItIsGiven) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(10, 0, 0)), joined = newWall(XYZ(10, 0, 0), XYZ(10, 9, 0));
  const Ref<LocationCurve> place = as<LocationCurve>(wall->get_Location());
  // The curve that is handed out cannot be edited; a wall is reshaped by giving it another one.
  EXPECT_TRUE(place->get_Curve()->get_IsReadOnly());
  place->set_Curve(Line::get_Bound(XYZ(0, 0, 0), XYZ(5, 0, 0)));
  expectAt(wall, XYZ(0, 0, 0), XYZ(5, 0, 0));
  // Unlike a moved wall, one that gets a new curve does not take its neighbour along, though the
  // corner at x = 10 is given up.
  expectAt(joined, XYZ(10, 0, 0), XYZ(10, 9, 0));
  EXPECT_EQ(
      thrownBy<ArgumentException>([&] { place->set_Curve(Line::get_Unbound(XYZ(), XYZ(1, 0, 0))); }).get_Message(), "");
  EXPECT_THROW(place->set_Curve(Line::get_Bound(XYZ(), XYZ(1, 0, 5))), ArgumentException) << "a wall lies level";
}

TEST_F(Moving, AnArrayKeepsItsCount) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(0, 10, 0));
  const Ref<View> view = first<View>();
  // With Second, 5 is the distance from one member to the next, and the count of 4 includes the
  // original.
  const Ref<LinearArray> row = LinearArray::Create(document, view, wall->get_Id(), 4, XYZ(5, 0, 0),
                                                   ArrayAnchorMember::Second);
  const auto walls = [&] { return document->native().elements().idsOf(eng::classOf<Wall::Engine>()); };
  // Counts the ids for which the document still hands out an element, so it can be compared before
  // and after members are added, undone or removed.
  const auto alive = [&] {
    int count = 0;
    for (ElementId id : walls()) count += bool(document->get_Element(id));
    return count;
  };
  EXPECT_EQ(row->get_NumMembers(), 4);
  EXPECT_EQ(alive(), 4);
  // changed() and the undo below need the test's own transaction to be closed.
  t.Commit();
  const std::size_t steps = document->native().undoNames().size();
  changed([&] { row->set_NumMembers(6); });
  EXPECT_EQ(alive(), 6);
  // Item 4 among the copies is the sixth member, as the original is not in that list: 5 * 5 = 25.
  expectAt(row->get_CopyMembers()->get_Item(4), XYZ(25, 0, 0), XYZ(25, 10, 0));
  // Two new members make one step in the undo list, so a single undo brings back four.
  EXPECT_EQ(document->native().undoNames().size(), steps + 1);
  document->native().undo();
  EXPECT_EQ(alive(), 4);

  Transaction again(document, "again");
  again.Start();
  // One member is too few and 201 are too many; both are refused with neither message nor
  // parameter name. Two, below, are accepted.
  for (int count : {1, 201}) {
    const auto x = thrownBy<ArgumentOutOfRangeException>([&] { row->set_NumMembers(count); });
    EXPECT_EQ(x.get_Message() + x.get_ParamName(), "");
  }
  row->set_NumMembers(2);
  EXPECT_EQ(alive(), 2);
  EXPECT_TRUE(row->get_OrigMembers()->get_IsReadOnly() && row->get_CopyMembers()->get_IsReadOnly());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { row->set_Name("Row"); }).get_Message(),
            "Name could not be set because it must be unique!");
  // Deleting the array dissolves the bond but not the walls.
  document->Delete({row->get_Id()});
  EXPECT_EQ(alive(), 2) << "members stay";
}

TEST_F(Moving, AnArrayKeepsItsRow) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(0, 5, 0));
  const Ref<LinearArray> row = LinearArray::Create(document, first<View>(), wall->get_Id(), 5, XYZ(10, 0, 0),
                                                   ArrayAnchorMember::Second);
  // Goes through the original and then the copies, and expects each start one step further than
  // the last. It regenerates first, since members are put back in line by that.
  const auto expectRow = [&](const Ref<LinearArray>& array, const XYZ& from, const XYZ& way) {
    document->Regenerate();
    XYZ at = from;
    std::vector<Ref<Element>> all;
    for (const auto& members : {array->get_OrigMembers(), array->get_CopyMembers()})
      for (const Ref<Element>& e : members) all.push_back(e);
    for (const auto& e : all) {
      EXPECT_TRUE(end(e, 0).IsAlmostEqualTo(at)) << std::string(end(e, 0).ToString());
      at = at + way;
    }
  };
  // Whichever member is moved, the row goes with it: first the original by 3 in x, then the fourth
  // member by 1 in y. The added sixth member must continue from (3, 1), not from the old place.
  ElementTransformUtils::MoveElement(document, wall->get_Id(), XYZ(3, 0, 0));
  expectRow(row, XYZ(3, 0, 0), XYZ(10, 0, 0));
  ElementTransformUtils::MoveElement(document, row->get_CopyMembers()->get_Item(2)->get_Id(), XYZ(0, 1, 0));
  row->set_NumMembers(6);
  expectRow(row, XYZ(3, 1, 0), XYZ(10, 0, 0));

  const std::vector<ElementId> copies = ElementTransformUtils::CopyElement(document, row->get_Id(), XYZ(0, 100, 0));
  const Ref<LinearArray> copy = as<LinearArray>(document->get_Element(copies[0]));
  // The array itself comes first, followed by its six members.
  EXPECT_EQ(copies.size(), 7u);
  // The axis goes through the start of the copy's first wall, so that point stays at (3, 101) and
  // the step turns from (10, 0) to (0, 10). The seventh member shows that the array has learnt the
  // new direction, while the first row keeps its own.
  ElementTransformUtils::RotateElement(document, copy->get_Id(), Line::get_Unbound(XYZ(3, 101, 0), XYZ(0, 0, 1)),
                                       kPi / 2);
  copy->set_NumMembers(7);
  expectRow(copy, XYZ(3, 101, 0), XYZ(0, 10, 0));
  expectRow(row, XYZ(3, 1, 0), XYZ(10, 0, 0));
  EXPECT_EQ(copy->get_NumMembers() + row->get_NumMembers(), 13);
}

TEST_F(Moving, AnArrayGoesOnWithTheMembersThatAreLeft) {
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(0, 10, 0));
  const Ref<LinearArray> row = LinearArray::Create(document, first<View>(), wall->get_Id(), 4, XYZ(5, 0, 0),
                                                   ArrayAnchorMember::Second);
  // Of the walls at 0, 5, 10 and 15, the original and the last one go. The one at 5 takes the
  // place of the original, and the count falls to two.
  document->Delete({wall->get_Id(), row->get_CopyMembers()->get_Item(2)->get_Id()});
  document->Regenerate();
  EXPECT_EQ(row->get_NumMembers(), 2);
  expectAt(row->get_OrigMembers()->get_Item(0), XYZ(5, 0, 0), XYZ(5, 10, 0));
  // The new member goes on from those that are left: 5, 10 and then 15.
  row->set_NumMembers(3);
  expectAt(row->get_CopyMembers()->get_Item(1), XYZ(15, 0, 0), XYZ(15, 10, 0));
  // 2 is not a value of the anchor, so the call is refused whatever the other arguments are.
  EXPECT_THROW(LinearArray::Create(document, first<View>(), row->get_OrigMembers()->get_Item(0)->get_Id(), 4,
                                   XYZ(5, 0, 0), ArrayAnchorMember(2)),
               ArgumentOutOfRangeException);
}

TEST_F(Moving, MembersShareTheWayToTheLastOne) {
  const Ref<View> view = first<View>();
  const Ref<Wall> wall = newWall(XYZ(0, 0, 0), XYZ(0, 10, 0));
  // With Last, 12 is the way to the last member: two gaps of 6 for three members, and four gaps of
  // 3 for five. Changing the count moves those between, never the last.
  const Ref<LinearArray> row = LinearArray::Create(document, view, wall->get_Id(), 3, XYZ(12, 0, 0),
                                                   ArrayAnchorMember::Last);
  expectAt(row->get_CopyMembers()->get_Item(0), XYZ(6, 0, 0), XYZ(6, 10, 0));
  row->set_NumMembers(5);
  expectAt(row->get_CopyMembers()->get_Item(0), XYZ(3, 0, 0), XYZ(3, 10, 0));
  expectAt(row->get_CopyMembers()->get_Item(3), XYZ(12, 0, 0), XYZ(12, 10, 0));

  const Ref<Wall> spoke = newWall(XYZ(101, 0, 0), XYZ(105, 0, 0));
  const Ref<Line> axis = Line::get_Bound(XYZ(100, 0, 0), XYZ(100, 0, 1));
  // A full turn would put the last spoke on the first one, so the angle is shared by four and not
  // by three: steps of 90 degrees, with the fourth spoke at 270, pointing to -y.
  const Ref<RadialArray> star = RadialArray::Create(document, view, spoke->get_Id(), 4, axis, 2 * kPi,
                                                    ArrayAnchorMember::Last);
  expectAt(star->get_CopyMembers()->get_Item(2), XYZ(100, -1, 0), XYZ(100, -5, 0));
  EXPECT_THROW(star->set_NumMembers(2), ArgumentOutOfRangeException);
  // Returns the new elements without the original, hence two for a count of three. The second is
  // turned by 180 degrees, so it starts at 99 and ends at 95.
  const auto loose = RadialArray::ArrayElementWithoutAssociation(document, view, spoke->get_Id(), 3, axis, kPi / 2,
                                                                 ArrayAnchorMember::Second);
  ASSERT_EQ(loose.size(), 2u);
  expectAt(document->get_Element(loose[1]), XYZ(99, 0, 0), XYZ(95, 0, 0));

  // Counted here so that the refused arrays can be shown to add nothing: just the two copies of
  // the last call are new.
  const std::size_t before = document->native().elements().idsOf(eng::classOf<Wall::Engine>()).size();
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { document->Array(wall, 0, true, XYZ(1, 0, 0)); }).get_Message(),
            "number can't be negative!");
  EXPECT_THROW(document->Array(wall, 0, true, kPi), ArgumentOutOfRangeException);
  EXPECT_EQ(document->ArrayWithoutAssociate(wall, 3, false, XYZ(0, 50, 0))->get_Size(), 2);
  EXPECT_EQ(document->native().elements().idsOf(eng::classOf<Wall::Engine>()).size(), before + 2);
}

// Whoever moves or turns all members moves the row and its axis, too: nobody puts them back.
TEST_F(Moving, AnArrayGoesWithAllItsMembers) {
  // Lists the original first and then the copies; the loops at the end rely on this order.
  const auto membersOf = [](const Ref<BaseArray>& array) {
    std::vector<ElementId> all;
    for (const auto& members : {array->get_OrigMembers(), array->get_CopyMembers()})
      for (const Ref<Element>& e : members) all.push_back(e->get_Id());
    return all;
  };
  const Ref<View> view = first<View>();
  const Ref<RadialArray> star = RadialArray::Create(document, view, newWall({1, 0, 0}, {5, 0, 0})->get_Id(), 4,
                                                    Line::get_Bound({}, {0, 0, 1}), kPi / 2, ArrayAnchorMember::Second);
  const Ref<LinearArray> row = LinearArray::Create(document, view, newWall({0, 50, 0}, {4, 50, 0})->get_Id(), 3,
                                                   {10, 0, 0}, ArrayAnchorMember::Second);
  const std::vector<ElementId> spokes = membersOf(star), walls = membersOf(row);
  ElementTransformUtils::MoveElements(document, spokes, {100, 0, 0});
  // Turned about the start of the first wall, the row along x becomes one along y, and its walls,
  // 4 long, point to y as well.
  ElementTransformUtils::RotateElements(document, walls, Line::get_Bound({0, 50, 0}, {0, 50, 1}), kPi / 2);
  document->Regenerate();
  // The star loses its fourth spoke and gets it anew, and the row gains one, so both must place a
  // member by their stored axis or step. With a stale one, it would land at the old place.
  star->set_NumMembers(3), star->set_NumMembers(4), row->set_NumMembers(4);
  document->Regenerate();
  // The spokes at 0, 90, 180 and 270 degrees. Each runs from 1 to 5 away from the centre, which
  // has moved to (100, 0).
  const XYZ ways[]{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}};
  ASSERT_EQ(membersOf(star).size(), 4u);
  for (std::size_t i = 0; i < 4; ++i)
    expectAt(document->get_Element(membersOf(star)[i]), XYZ(100, 0, 0) + ways[i], XYZ(100, 0, 0) + ways[i] * 5.0);
  ASSERT_EQ(membersOf(row).size(), 4u);
  for (std::size_t i = 0; i < 4; ++i)
    expectAt(document->get_Element(membersOf(row)[i]), XYZ(0, 50 + 10.0 * double(i), 0),
             XYZ(0, 54 + 10.0 * double(i), 0));
}
