/*
 * Tests groups through the interface of add-ins: how they are made, placed, moved, retyped,
 * dissolved and deleted, and how an edit in one reaches the others of its type. The fixture opens
 * a transaction and groups two walls; many tests place that type again at a distance of 100 or
 * more, so that expected points follow from a plain shift. Tests that need undo commit the
 * fixture's transaction first and then wrap each edit in changed, which makes it one step to take
 * back. Pictures of the document taken before and after show that nothing else has changed.
 */
#include "interface/DB/groups/Group.h"
#include <gtest/gtest.h>
#include <numbers>
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/testing/testModel.h"
#include "runtime/enumerations/Texts.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The walls run from x = 0 to 10, one at y = 0 and one at y = 20, and come back from get_Members
// in that order. The transaction is left open after SetUp, so a test may edit at once, but has to
// commit it before it uses changed.
struct Groups : TestModel {
  Transaction t{document, "change"};
  Ref<Wall> wall, other;
  Ref<Group> group;
  void SetUp() override {
    t.Start();
    wall = newWall(10);
    other = newWall(XYZ(0, 20, 0), XYZ(10, 20, 0));
    group = grouped({wall, other});
  }
  Ref<Group> grouped(std::initializer_list<Ref<Element>> elements) {
    const auto set = New<ElementSet>();
    for (const auto& e : elements) set->Insert(e);
    return document->get_Create()->NewGroup(set);
  }
  // Works only for elements placed along a curve, such as walls; the result of the cast is used
  // unchecked.
  static XYZ startOf(const Ref<Element>& wall) {
    return as<LocationCurve>(wall->get_Location())->get_Curve()->get_EndPoint(0);
  }
  // Keeps the order of the collection, so comparisons with its result also check the order of
  // members.
  static std::vector<ElementId> ids(const auto& elements) {
    std::vector<ElementId> all;
    for (const Ref<Element>& e : elements) all.push_back(e->get_Id());
    return all;
  }
};

TEST_F(Groups, MembersMoveWithTheirGroup) {
  EXPECT_EQ(ids(group->get_Members()), (std::vector{wall->get_Id(), other->get_Id()}));
  EXPECT_TRUE(group->get_Members()->get_IsReadOnly());
  EXPECT_EQ(group->get_Category()->get_Name(), String("Model groups"));
  EXPECT_EQ(wall->get_Group()->get_Id(), group->get_Id());
  // The second wall reaches 7/12 beyond its line at y = 20, and the walls are 20 high.
  EXPECT_TRUE(group->get_BoundingBox(nullptr)->get_Max().IsAlmostEqualTo(XYZ(10, 20 + 7.0 / 12, 20)));
  const Ref<LocationPoint> place = as<LocationPoint>(group->get_Location());
  // A new group gets its origin in the middle of its members' lines: x is (0 + 10) / 2 = 5 and y
  // is (0 + 20) / 2 = 10.
  EXPECT_TRUE(place->get_Point().IsAlmostEqualTo(XYZ(5, 10, 0)));
  // Setting the point shifts the members by the difference, here 1 in x, so the wall that began at
  // 0 begins at 1. The same location object then gives the new point without being fetched again.
  place->set_Point(XYZ(6, 10, 0));
  EXPECT_TRUE(startOf(wall).IsAlmostEqualTo(XYZ(1, 0, 0)));
  EXPECT_TRUE(place->get_Point().IsAlmostEqualTo(XYZ(6, 10, 0)));
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { place->get_Rotation(); }).get_Message(), "");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { place->set_Point(nullptr); }).get_ParamName(), "");
}

TEST_F(Groups, AGroupIsPlacedAgainAndTakesTheTypeOfAnother) {
  // The origin goes from (5, 10) to (105, 10), a shift of 100, so the copy of the second wall
  // starts at (100, 20).
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(105, 10, 0), group->get_GroupType());
  ASSERT_EQ(second->get_Members()->get_Size(), 2);
  EXPECT_TRUE(startOf(second->get_Members()->get_Item(1)).IsAlmostEqualTo(XYZ(100, 20, 0)));
  EXPECT_EQ(ids(group->get_GroupType()->get_Groups()), (std::vector{group->get_Id(), second->get_Id()}));

  // This wall is 4 long, so the origin of its group is at (2, 50), 2 from the start of the wall.
  // That offset decides where the wall comes to stand when another group takes this type.
  const Ref<Group> single = grouped({newWall(XYZ(0, 50, 0), XYZ(4, 50, 0))});
  EXPECT_NE(single->get_GroupType()->get_Name(), group->get_GroupType()->get_Name());
  second->set_GroupType(single->get_GroupType());
  ASSERT_EQ(second->get_Members()->get_Size(), 1);
  // The group keeps its point (105, 10) while its members are exchanged: the wall starts 2 before
  // it, at 103, and lies at y = 10.
  EXPECT_TRUE(startOf(second->get_Members()->get_Item(0)).IsAlmostEqualTo(XYZ(103, 10, 0)));
  // The group that changed its type is no longer listed under the old one.
  EXPECT_EQ(group->get_GroupType()->get_Groups()->get_Size(), 1);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { group->set_GroupType(nullptr); }).get_ParamName(), "value");
}

TEST_F(Groups, FormerMembersStayAndThoseOfADeletedGroupGo) {
  // Both refusals come before anything is grouped: the fixture's group already holds the wall, and
  // an empty set has nothing to hold.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { grouped({wall}); }).get_Message(),
            "All input elements already belong to groups.\nParameter name: elements");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { grouped({}); }).get_Message(),
            "At least one element is required.\nParameter name: elements");
  const Ref<ElementSet> members = group->Ungroup();
  EXPECT_EQ(ids(members), (std::vector{wall->get_Id(), other->get_Id()}));
  EXPECT_FALSE(members->get_IsReadOnly());
  EXPECT_FALSE(wall->get_Group());
  // The group itself ends with Ungroup, so its object can no longer be used, while the walls stay
  // and can be grouped again below.
  EXPECT_THROW(group->get_Members(), InvalidObjectException);
  const Ref<Group> again = grouped({wall, other});
  // The three are the group and its two walls: deleting a group takes its members along, which
  // ungrouping does not.
  EXPECT_EQ(document->Delete({again->get_Id()})->size(), 3u);
}

TEST_F(Groups, OthersAreMadeAfterTheirTypeHoweverOneStands) {
  const Ref<GroupType> type = group->get_GroupType();
  const Ref<Group> placed = document->get_Create()->PlaceGroup(XYZ(205, 10, 0), type);
  // The axis and the mirror plane both pass through the group's origin (5, 10), so the group is
  // turned and flipped but its point stays where it was.
  group->get_Location()->Rotate(Line::get_Unbound(XYZ(5, 10, 0), XYZ(0, 0, 1)), 0.5);
  ElementTransformUtils::MirrorElement(document, group->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ(5, 10, 0)));
  const auto second = [&](const Ref<Group>& g) {
    return as<LocationCurve>(g->get_Members()->get_Item(1)->get_Location());
  };
  const Ref<Group> next = document->get_Create()->PlaceGroup(XYZ(105, 10, 0), type);
  // A new group follows the type and not the group that was turned: the wall is only shifted by
  // 100 and still runs along x.
  EXPECT_TRUE(second(next)->get_Curve()->get_EndPoint(0).IsAlmostEqualTo(XYZ(100, 20, 0))) << "as it was first";
  EXPECT_TRUE(second(next)->get_Curve()->get_EndPoint(1).IsAlmostEqualTo(XYZ(110, 20, 0)));

  // Taken after turning and mirroring, as the position that has to come back once the type has
  // been exchanged twice.
  const XYZ before = second(group)->get_Curve()->get_EndPoint(1);
  const Ref<GroupType> other = grouped({newWall(XYZ(0, 50, 0), XYZ(4, 50, 0))})->get_GroupType();
  group->set_GroupType(other);
  // Going to another type and back replaces the members each time, so the wall can only return to
  // its place if the group itself keeps its turn and its mirroring.
  group->set_GroupType(type);
  EXPECT_TRUE(second(group)->get_Curve()->get_EndPoint(1).IsAlmostEqualTo(before)) << "turned and mirrored again";
}

// Whatever is done to a member, wherever its group stands: the others go along, and only there where they should.
TEST_F(Groups, AnEditOfOneGoesToAll) {
  const Ref<GroupType> type = group->get_GroupType();
  const Ref<Group> moved = document->get_Create()->PlaceGroup(XYZ(105, 10, 0), type),
                   turned = document->get_Create()->PlaceGroup(XYZ(205, 10, 0), type);
  turned->get_Location()->Rotate(Line::get_Unbound(XYZ(205, 10, 0), XYZ(0, 0, 1)), std::numbers::pi / 2);
  const auto member = [](const Ref<Group>& g, int i) { return as<Wall>(g->get_Members()->get_Item(i)); };
  const auto ends = [&](const Ref<Group>& g, int i) {
    const auto curve = as<LocationCurve>(member(g, i)->get_Location())->get_Curve();
    return std::pair(curve->get_EndPoint(0), curve->get_EndPoint(1));
  };
  // Regenerates before reading, so that an edit made in one group has reached the others when
  // their walls are compared. On failure it prints the ends that were found.
  const auto expect = [&](const Ref<Group>& g, int i, const XYZ& from, const XYZ& to) {
    document->Regenerate();
    const auto [first, last] = ends(g, i);
    EXPECT_TRUE(first.IsAlmostEqualTo(from) && last.IsAlmostEqualTo(to))
        << std::string(first.ToString()) << " " << std::string(last.ToString());
  };
  // A quarter turn about (205, 10) takes an offset (x, y) to (-y, x). The wall's start was at
  // (200, 0), an offset of (-5, -10), which becomes (10, -5) and so (215, 5).
  expect(turned, 0, XYZ(215, 5, 0), XYZ(215, 15, 0));
  // The step is carried over in the terms of the group and not of the document: 2 along y here is
  // 2 along y in the unturned group, but 2 against x in the turned one, from 215 to 213.
  ElementTransformUtils::MoveElement(document, member(moved, 0)->get_Id(), XYZ(0, 2, 0));
  expect(group, 0, XYZ(0, 2, 0), XYZ(10, 2, 0));
  expect(moved, 0, XYZ(100, 2, 0), XYZ(110, 2, 0));
  expect(turned, 0, XYZ(213, 5, 0), XYZ(213, 15, 0));
  // The way back from the turned group: the end (195, 12) has the offset (-10, 2), which turned
  // back is (2, 10), and from the origin (5, 10) that gives (7, 20). The wall is 7 long instead of
  // 10 in all three.
  as<LocationCurve>(member(turned, 1)->get_Location())->set_Curve(Line::get_Bound(XYZ(195, 5, 0), XYZ(195, 12, 0)));
  expect(group, 1, XYZ(0, 20, 0), XYZ(7, 20, 0));

  const auto height = [](const Ref<Wall>& w) { return w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM); };
  const auto mark = [](const Ref<Wall>& w) { return w->get_Parameter(BuiltInParameter::ALL_MODEL_MARK); };
  // One height is set in the first group and one in the second, so edits have to cross in both
  // directions before a single regeneration.
  height(member(group, 0))->Set(7.0);
  mark(member(group, 0))->Set(String("A1"));
  height(member(moved, 1))->Set(8.0);
  document->Regenerate();
  for (const auto& g : {group, moved, turned}) {
    EXPECT_EQ(height(member(g, 0))->AsDouble(), 7);
    EXPECT_EQ(height(member(g, 1))->AsDouble(), 8);
  }
  EXPECT_EQ(mark(member(moved, 0))->AsString(), String("")) << "a mark is each one's own";

  newDoor(member(moved, 1), XYZ(103, 20, 0));
  document->Regenerate();
  for (const auto& g : {group, moved, turned}) {
    ASSERT_EQ(g->get_Members()->get_Size(), 3) << "a door more in each";
    // Each copy of the door must stand in the wall of its own group, not in the one where the door
    // was first made.
    EXPECT_EQ(as<FamilyInstance>(g->get_Members()->get_Item(2))->get_Host()->get_Id(), member(g, 1)->get_Id());
  }

  // Taken after the last regeneration and compared after the commit, which shows that the commit
  // itself adds no further changes.
  const std::string before = pictureOf(document->native());
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  EXPECT_EQ(pictureOf(document->native()), before) << "nothing was left to do";
}

TEST_F(Groups, WhatIsDeletedInOneGoesFromAll) {
  const auto place = [&](double x) {
    return document->get_Create()->PlaceGroup(XYZ(x, 10, 0), group->get_GroupType());
  };
  const Ref<Group> second = place(105), third = place(205);
  t.Commit();
  // Writes one digit for each group of the type, so "111" means three groups with one member each.
  // It is readable as long as no group has ten members.
  const auto sizes = [&] {
    std::string all;
    for (const auto& g : group->get_GroupType()->get_Groups()) all += std::to_string(g->get_Members()->get_Size());
    return all;
  };
  const ElementId id = wall->get_Id();
  const auto gone = changed([&] { return document->Delete(second->get_Members()->get_Item(0)); });
  // One wall was named, but its counterparts in the other two groups go as well, and the result
  // lists all three.
  EXPECT_EQ(gone->size(), 3u) << "and says so";
  EXPECT_FALSE(document->get_Element(id));
  EXPECT_EQ(sizes(), "111");
  // A group placed after the deletion lacks the wall too, so the type itself has changed and not
  // just the groups that stood there.
  changed([&] { place(305); });
  EXPECT_EQ(sizes(), "1111");
  // The first undo takes back the fourth group, the second the deletion, which leaves three groups
  // of two.
  document->native().undo();
  document->native().undo();
  EXPECT_EQ(sizes(), "222");
  // After the undo the restored walls must still be tied to each other: a height set in the first
  // group has to show in the third.
  changed([&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(9.0); });
  EXPECT_EQ(third->get_Members()->get_Item(0)->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->AsDouble(), 9);

  // Naming all members of a group in one call deletes that group alone, where naming one of them
  // would have taken it from each group. So two groups are left, both still with two members.
  changed([&] { document->Delete(ids(second->get_Members())); });
  EXPECT_EQ(sizes(), "22") << "all at once: that is the group itself";
}

TEST_F(Groups, ATypeCanBePlacedWhenNoGroupIsLeft) {
  const Ref<GroupType> type = group->get_GroupType();
  // The door joins the group because its wall is in it, and comes after the two walls in the order
  // of members. Item 1 is therefore still the second wall further down.
  newDoor(wall, XYZ(3, 0, 0));
  document->Delete(Ref<Element>(group));
  EXPECT_EQ(type->get_Groups()->get_Size(), 0);
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  const ElementId id = type->get_Id();
  // The process id in the name keeps test runs at the same time from writing to the same file.
  const std::string path = testing::TempDir() + "groups" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  const Ref<Document> opened = application->OpenDocumentFile(path);
  Transaction again(opened, "again");
  again.Start();
  const Ref<GroupType> found = as<GroupType>(opened->get_Element(id));
  // With no group left to copy from, the members have to come from the saved type. Its origin is
  // at (5, 10), so placing it at (6, 10) shifts the second wall's start from 0 to 1.
  EXPECT_TRUE(startOf(opened->get_Create()->PlaceGroup(XYZ(6, 10, 0), found)->get_Members()->get_Item(1))
                  .IsAlmostEqualTo(XYZ(1, 20, 0)));
  again.Commit();
  std::filesystem::remove(path);
}

TEST_F(Groups, AGroupGoesWithItsLastMember) {
  const Ref<GroupType> type = group->get_GroupType();
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(105, 10, 0), type);
  // While another member remains this is an edit of the type, so the second group loses its first
  // wall as well.
  document->Delete({wall->get_Id()});
  EXPECT_EQ(second->get_Members()->get_Size(), 1);
  const std::vector both{other->get_Id(), group->get_Id()};
  // The wall is now the last member, and deleting it takes its group along. The result lists the
  // wall first and then the group.
  EXPECT_EQ(document->Delete({both[0]}), both);
  EXPECT_EQ(type->get_Groups()->get_Size(), 1) << "that was the group itself, not an edit";
  EXPECT_EQ(second->get_Members()->get_Size(), 1);
}

// Whoever moves a door from a member into a wall outside takes it out of the group, and so from all groups of the type.
TEST_F(Groups, WhatMovesIntoAWallOutsideLeaves) {
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(105, 10, 0), group->get_GroupType());
  newWall(XYZ(0, 40, 0), XYZ(10, 40, 0));
  // One wall outside lies 40 above the first wall of each group, so a door moved by 40 in y finds
  // a host at x = 3 as well as at x = 103.
  const ElementId out = newWall(XYZ(100, 40, 0), XYZ(110, 40, 0))->get_Id();
  const auto doorsIn = [](const Ref<Group>& g) {
    std::vector<Ref<Element>> doors;
    for (const Ref<Element>& e : g->get_Members())
      if (as<FamilyInstance>(e)) doors.push_back(e);
    return doors;
  };
  const auto sizes = [&] { return std::pair(doorsIn(group).size(), doorsIn(second).size()); };
  // The second door is never moved. It shows that only the door that left is taken out, so the
  // counts go from two to one and not to none.
  const Ref<FamilyInstance> door = newDoor(wall, XYZ(3, 0, 0)), stays = newDoor(other, XYZ(3, 20, 0));
  t.Commit();
  const std::string before = pictureOf(document->native());
  EXPECT_EQ(sizes(), std::pair(std::size_t(2), std::size_t(2)));
  changed([&] { ElementTransformUtils::MoveElement(document, door->get_Id(), XYZ(0, 40, 0)); });
  EXPECT_EQ(sizes(), std::pair(std::size_t(1), std::size_t(1)));
  EXPECT_FALSE(door->get_Group());
  // The door has left, so it must not follow when its former group moves by 2: it stays at x = 3.
  changed([&] { ElementTransformUtils::MoveElement(document, group->get_Id(), XYZ(2, 0, 0)); });
  EXPECT_TRUE(as<LocationPoint>(door->get_Location())->get_Point().IsAlmostEqualTo(XYZ(3, 40, 0)));
  // Its old wall now runs from x = 2 to 12, so the door at x = 3 still lands in it and becomes a
  // member again, which gives the other group its door back too.
  changed([&] { ElementTransformUtils::MoveElement(document, door->get_Id(), XYZ(0, -40, 0)); });
  EXPECT_EQ(sizes(), std::pair(std::size_t(2), std::size_t(2))) << "and comes back";
  // Three edits were made through changed, so three steps lead back to the picture taken before
  // them.
  for (int i = 0; i < 3; ++i) document->native().undo();
  EXPECT_EQ(pictureOf(document->native()), before);

  // Moving both counterparts at once must not carry either move over to the other group, or a door
  // would be shifted twice. Each ends in the wall outside next to its own group.
  const std::vector both{doorsIn(group)[0]->get_Id(), doorsIn(second)[0]->get_Id()};
  changed([&] { ElementTransformUtils::MoveElements(document, both, XYZ(0, 40, 0)); });
  EXPECT_EQ(sizes(), std::pair(std::size_t(1), std::size_t(1)));
  EXPECT_EQ(as<FamilyInstance>(document->get_Element(both[1]))->get_Host()->get_Id(), out) << "each has gone by itself";
}

// Groups of groups: what becomes of one in a group becomes of those that stand for it in all others.
TEST_F(Groups, AGroupIsDissolvedInAllThatHoldIt) {
  newDoor(wall, XYZ(3, 0, 0));
  const Ref<Wall> further = newWall(XYZ(0, 40, 0), XYZ(10, 40, 0));
  const Ref<Group> outer = grouped({group, further});
  // The outer group reaches from y = 0 to 40, so its origin is at (5, 20), and placing it at (105,
  // 20) is a shift of 100 in x alone.
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(105, 20, 0), outer->get_GroupType());
  EXPECT_EQ(second->get_Members()->get_Size(), 2);
  t.Commit();
  const std::string before = pictureOf(document->native());
  // The inner group gives back two walls and the door. The outer one then holds these three and
  // the further wall, four in all, and so does its copy.
  changed([&] { EXPECT_EQ(group->Ungroup()->get_Size(), 3); });
  ASSERT_EQ(outer->get_Members()->get_Size(), 4);
  ASSERT_EQ(second->get_Members()->get_Size(), 4) << "nothing is lost there";
  changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), XYZ(0, -2, 0)); });
  std::vector<double> places;
  for (const Ref<Element>& e : second->get_Members())
    if (as<Wall>(e)) places.push_back(startOf(e).get_Y());
  // Sorting makes the comparison independent of the order of members in the copy. Only the wall
  // that was moved differs: it is at -2 instead of 0, the others stay at 20 and 40.
  std::sort(places.begin(), places.end());
  EXPECT_EQ(places, (std::vector<double>{-2, 20, 40})) << "they go on together";
  for (int i = 0; i < 2; ++i) document->native().undo();
  EXPECT_EQ(pictureOf(document->native()), before);
}

TEST_F(Groups, AGroupInAGroupTakesAnotherTypeInAll) {
  const Ref<Group> outer = grouped({group, newWall(XYZ(0, 40, 0), XYZ(10, 40, 0))});
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(105, 20, 0), outer->get_GroupType());
  const Ref<GroupType> single = grouped({newWall(XYZ(0, 80, 0), XYZ(4, 80, 0))})->get_GroupType();
  // Changes the type of the inner group while it is part of another. The copy placed before this
  // and the one placed after it both have to show the new type.
  group->set_GroupType(single);
  const Ref<Group> third = document->get_Create()->PlaceGroup(XYZ(205, 20, 0), outer->get_GroupType());
  for (const Ref<Group>& g : {outer, second, third})
    for (const Ref<Element>& e : g->get_Members())
      if (const auto inner = as<Group>(e)) {
        EXPECT_EQ(inner->get_GroupType()->get_Id(), single->get_Id());
        EXPECT_EQ(inner->get_Members()->get_Size(), 1);
      }
  // The outer type contains this very group, so taking it would nest the group without end. After
  // the refusal the group still has its one member from the type set before.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { group->set_GroupType(outer->get_GroupType()); }).get_Message(),
            "A group cannot stand in itself.");
  EXPECT_EQ(group->get_Members()->get_Size(), 1);
  EXPECT_THROW(grouped({newDoor(newWall(XYZ(0, 90, 0), XYZ(9, 90, 0)), XYZ(3, 90, 0))}), InvalidOperationException)
      << "a door without its wall";
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
}

// An array of doors in a grouped wall: wherever the group is placed, so many doors stand in that wall, and no others.
TEST_F(Groups, AnArrayInAGroupComesWithItsHost) {
  const Ref<Wall> host = newWall(XYZ(0, 60, 0), XYZ(40, 60, 0));
  // The doors stand at x = 5, 13 and 21, well within the wall of 40. Only the wall and the array
  // are put into the group, so the doors have to come along by themselves.
  const Ref<Element> row = document->Array(newDoor(host, XYZ(5, 60, 0)), 3, false, XYZ(8, 0, 0));
  const Ref<Group> first = grouped({host, row});
  const XYZ at = as<LocationPoint>(first->get_Location())->get_Point();
  const Ref<Group> second = document->get_Create()->PlaceGroup(at + XYZ(100, 0, 0), first->get_GroupType());
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  const auto collected = New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()->ToElements();
  // Three doors for each of the two groups. A larger number would mean that doors were made both
  // by the group and by its array.
  EXPECT_EQ(collected.size(), 6u);
  for (const Ref<Element>& e : collected) {
    const Ref<Element> wall = as<FamilyInstance>(e)->get_Host();
    ASSERT_TRUE(as<Wall>(wall));
    // A door whose host belonged to the other group, or to none, would fail here even if the total
    // were right.
    EXPECT_EQ(wall->get_Group()->get_Id(), e->get_Group()->get_Id());
  }
  EXPECT_EQ(second->get_Members()->get_Size(), first->get_Members()->get_Size());
}

// What is done to an array in a group, or to one of its members, happens in all groups of the type.
TEST_F(Groups, AnArrayInAGroupIsTheSameInAll) {
  const auto height = [](const Ref<Element>& w) { return w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM); };
  // The first round groups only the array and a wall beside it, the second also names the array's
  // members. Both must give the same result.
  for (const bool withMembers : {false, true}) {
    // The rounds lie 300 apart in y, so the count of walls below, which looks within 60 of y,
    // never includes those of the other round.
    const double y = withMembers ? 400 : 100;
    const auto row = as<BaseArray>(document->Array(newWall(XYZ(0, y, 0), XYZ(4, y, 0)), 3, false, XYZ(0, 10, 0)));
    document->Regenerate();
    const auto whole = New<ElementSet>();
    whole->Insert(row);
    whole->Insert(newWall(XYZ(20, y, 0), XYZ(24, y, 0)));
    if (withMembers)
      for (const auto& members : {row->get_OrigMembers(), row->get_CopyMembers()})
        for (const Ref<Element>& e : members) whole->Insert(e);
    const Ref<Group> first = document->get_Create()->NewGroup(whole);
    const XYZ at = as<LocationPoint>(first->get_Location())->get_Point();
    const Ref<Group> second = document->get_Create()->PlaceGroup(at + XYZ(200, 0, 0), first->get_GroupType());
    document->Regenerate();
    Ref<BaseArray> other;
    for (const Ref<Element>& e : second->get_Members())
      if (const auto found = as<BaseArray>(e)) other = found;
    ASSERT_TRUE(other);
    const auto expectAlike = [&](int count, double h) {
      document->Regenerate();
      for (const auto& array : {row, other}) {
        EXPECT_EQ(array->get_NumMembers(), count);
        // The number of members includes the original, so there is one copy fewer.
        EXPECT_EQ(array->get_CopyMembers()->get_Size(), count - 1);
        for (const auto& members : {array->get_OrigMembers(), array->get_CopyMembers()})
          for (const Ref<Element>& e : members) EXPECT_EQ(height(e)->AsDouble(), h);
      }
      int walls = 0;  // and none beside them
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Wall>())
        walls += std::abs(startOf(e).get_Y() - y) < 60 && std::abs(std::remainder(startOf(e).get_X(), 200)) < 1;
      EXPECT_EQ(walls, 2 * count);
    };
    expectAlike(3, 20);
    // The edits alternate between a copy in the first array and the original in the second, and
    // each time all members of both arrays have to take the height.
    height(row->get_CopyMembers()->get_Item(1))->Set(7.0);
    expectAlike(3, 7);
    height(other->get_OrigMembers()->get_Item(0))->Set(8.0);
    expectAlike(3, 8);
    // Five members reach up to y + 40, which is still within the 60 that are counted. The number
    // is set once from either side, first growing and then shrinking.
    other->set_NumMembers(5);
    expectAlike(5, 8);
    row->set_NumMembers(2);
    expectAlike(2, 8);
    ElementTransformUtils::MoveElement(document, row->get_OrigMembers()->get_Item(0)->get_Id(), XYZ(0, 1, 0));
    document->Regenerate();
    // The first copy stood 10 above the original. Since moving the original by 1 takes its whole
    // row along, and the other group's row too, it is now at y + 11.
    EXPECT_TRUE(startOf(other->get_CopyMembers()->get_Item(0)).IsAlmostEqualTo(XYZ(200, y + 11, 0)));
  }
  t.Commit();
  const std::string before = pictureOf(document->native());
  changed([&] { newWall(XYZ(0, -50, 0), XYZ(4, -50, 0)); });
  document->native().undo();
  EXPECT_EQ(pictureOf(document->native()), before) << "nothing was left to do";
}

TEST_F(Groups, WhatANoteSaysGoesToAll) {
  Ref<View> plan;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<ViewPlan>()) plan = as<View>(e);
  const auto note = document->get_Create()->NewTextNote(plan, XYZ(3, 14, 0), XYZ(1, 0, 0), XYZ(0, 1, 0), 0.1,
                                                        TextAlignFlags::TEF_ALIGN_LEFT, "Hall");
  const Ref<GroupType> type = grouped({note})->get_GroupType();
  const Ref<Group> second = document->get_Create()->PlaceGroup(XYZ(100, 0, 0), type);
  // The text is set on the copy and read from the first note, so the change has to travel back to
  // the group from which the type was made.
  as<TextNote>(second->get_Members()->get_Item(0))->set_Text("Room");
  document->Regenerate();
  EXPECT_EQ(note->get_Text(), String("Room"));
}

TEST_F(Groups, DoorsStayInTheirWallsHoweverHighTheseStand) {
  newDoor(wall, XYZ(3, 0, 0));
  // The origin goes from (5, 10, 0) to (105, 10, 12), so everything is shifted by 100 in x and by
  // 12 in height.
  const Ref<Group> upper = document->get_Create()->PlaceGroup(XYZ(105, 10, 12), group->get_GroupType());
  document->Regenerate();
  const Ref<Element> door = upper->get_Members()->get_Item(2);
  EXPECT_TRUE(as<LocationPoint>(door->get_Location())->get_Point().IsAlmostEqualTo(XYZ(103, 0, 12)));
  // Checks the shape as well as the location point: the bottom of the door must be up there too.
  EXPECT_NEAR(door->get_BoundingBox(nullptr)->get_Min().get_Z(), 12, 0.01);
  // A door moved upwards keeps its wall and its place along it; only the height goes from 12 to
  // 13.
  ElementTransformUtils::MoveElement(document, door->get_Id(), XYZ(0, 0, 1));
  EXPECT_TRUE(as<LocationPoint>(door->get_Location())->get_Point().IsAlmostEqualTo(XYZ(103, 0, 13)));
}
