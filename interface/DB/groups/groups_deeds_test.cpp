// What can be done to groups and arrays.
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/groups/Group.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The ids are turned into elements first, as the set takes elements.
static Ref<ElementSet> setOfWalls(Doer& d) {
  const auto set = New<ElementSet>();
  for (const ElementId id : d.several<Wall>()) set->Insert(d.document->get_Element(id));
  return set;
}
static Ref<Wall> newLoneWall(Doer& d, const XYZ& at) {
  return d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
}
// y is at least 5, so the way is never zero and no copy falls onto its original.
static XYZ someWay(Doer& d) {
  const double x = d.number(-20, 20);
  return {x, d.number(5, 45), 0};
}

// The members turn about a vertical axis through the given point, and the angle leads from one
// member to the next.
static void arrayAround(Doer& d, const XYZ& at, const std::vector<ElementId>& ids, int count, double angle) {
  RadialArray::Create(d.document, d.one<ViewPlan>(), ids, count, Line::get_Unbound(at, XYZ(0, 0, 1)), angle,
                      ArrayAnchorMember::Second);
}

// Gives the deeds something to work on: two groups with a wall each, a row of three at y = 15, 20
// and 25, and a ring of three.
static void addGroups(Doer& d) {
  const XYZ at = d.plot();
  for (const double y : {5, 10}) {
    const auto members = New<ElementSet>();
    members->Insert(newLoneWall(d, at + XYZ(0, y, 0)));
    d.create()->NewGroup(members);
  }
  d.document->Array(newLoneWall(d, at + XYZ(0, 15, 0)), 3, false, XYZ(0, 5, 0));
  // The wall begins 2 ft from the axis, so the turned ones do not meet in the middle.
  arrayAround(d, at + XYZ(30, 15, 0), {newLoneWall(d, at + XYZ(32, 15, 0))->get_Id()}, 3, 1);
}

static const Deed toGroups[] = {
    {"NewGroup", [](Doer& d) { d.create()->NewGroup(setOfWalls(d)); }},
    {"PlaceGroup",
     [](Doer& d) {
       // What is drawn goes into variables first. The order in which arguments of a call are
       // evaluated is not fixed, and the draws would otherwise not have to come in the same order
       // everywhere.
       const auto type = d.one<GroupType>();
       const double storey = d.oneOf({0.0, 12.0, 24.0});
       d.create()->PlaceGroup(d.point() + XYZ(0, 0, storey), type);
     }},
    SETS(Group, GroupType, d.one<GroupType>()),
    {"Group.Ungroup", [](Doer& d) { d.one<Group>()->Ungroup(); }},
    {"Array",
     [](Doer& d) {
       const auto walls = d.several<Wall>();
       const int count = 2 + d.pick(3);
       const bool isToLast = d.perhaps();
       d.document->Array(walls, count, isToLast, someWay(d));
     }},
    {"RadialArray.Create",
     [](Doer& d) {
       const auto walls = d.several<Wall>();
       const int count = 3 + d.pick(3);
       const double angle = d.number(0.3, 2);
       arrayAround(d, d.point(), walls, count, angle);
     }},
    SETS(BaseArray, NumMembers, 2 + d.pick(4)),
};
// Stands below the table because the statics of one file are initialized in the order of their
// definition.
static const Subject groups("Groups", addGroups, toGroups);
