// What can be done to what is placed: doors, furniture, equipment.
#include "interface/DB/datums/Datums.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralType;

// Supplies random deeds that place family instances and alter those already placed, with a setup
// that gives them something to work on. The setup draws a wall with two doors and adds a second
// door type, and the Subject at the end joins it to the table of deeds. Each deed asks the Doer
// for elements, points and numbers and makes one change with them. Deeds that need a door or a
// wall share two pickers, which accept only instances hosted by a wall and walls without a curtain
// grid.
static Ref<FamilyInstance> door(Doer& d) {
  return d.one<FamilyInstance>([](const Ref<FamilyInstance>& e) { return bool(as<Wall>(e->get_Host())); });
}
// The location is required because the deeds go on to read its curve.
static Ref<Wall> wallForDoors(Doer& d) {
  return d.one<Wall>([](const Ref<Wall>& w) { return w->get_Location() && !w->get_CurtainGrid(); });
}

static void addFamilies(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  // The wall runs 30 along x at y = 10 from the plot's point, so the doors at x = 5 and 15 stand
  // on its line.
  const auto wall = d.create()->NewWall(Line::get_Bound(at + XYZ(0, 10, 0), at + XYZ(30, 10, 0)), level, false);
  const auto type = d.oneOf(BuiltInCategory::OST_Doors);
  for (const double x : {5, 15})
    d.create()->NewFamilyInstance(at + XYZ(x, 10, 0), type, wall, StructuralType::NonStructural);
  // With a second door type, the deed that sets Symbol has another one to change to.
  type->Duplicate(d.newName());
}

static const Deed toFamilies[] = {
    {"NewFamilyInstance",  // also at the ends of a wall, where it stands half outside
     [](Doer& d) {
       const auto wall = wallForDoors(d);
       // With true, Evaluate takes a fraction of the curve: 0 and 1 are the ends, and 0.5 on the
       // wall of addFamilies is x = 15.
       const XYZ at = as<LocationCurve>(wall->get_Location())->get_Curve()->Evaluate(d.number(0, 1), true);
       d.create()->NewFamilyInstance(at, d.oneOf(BuiltInCategory::OST_Doors), wall, StructuralType::NonStructural);
     }},
    {"NewFamilyInstance, furniture",
     [](Doer& d) {
       const auto type = d.oneOf(BuiltInCategory::OST_Furniture);
       const auto level = d.one<Level>();
       d.create()->NewFamilyInstance(d.point(), type, level, StructuralType::NonStructural);
     }},
    {"NewFamilyInstance, beside a wall",
     [](Doer& d) {
       const auto type = d.oneOf(BuiltInCategory::OST_Furniture);
       const auto wall = wallForDoors(d);
       const XYZ at = as<LocationCurve>(wall->get_Location())->get_Curve()->Evaluate(d.number(0, 1), true),
                 way(d.number(-1, 1), d.number(-1, 1), 0);
       // The shift by (2, 3, 0) moves the point away from the one found on the wall's curve, while
       // the wall is still passed along. The direction has z = 0 and so lies flat.
       d.create()->NewFamilyInstance(at + XYZ(2, 3, 0), type, way, wall, StructuralType::NonStructural);
     }},
    {"NewFamilyInstance, in a view",
     [](Doer& d) {
       const auto type = d.oneOf(BuiltInCategory::OST_DetailComponents);
       const auto view = d.one<ViewPlan>();
       d.create()->NewFamilyInstance(d.point(), type, view);
     }},
    {"NewFamilyInstances",
     [](Doer& d) {
       const auto type = d.oneOf(BuiltInCategory::OST_Doors);
       const auto wall = wallForDoors(d);
       const XYZ at = as<LocationCurve>(wall->get_Location())->get_Curve()->Evaluate(d.number(0, 1), true);
       const auto level = d.one<Level>();
       d.create()->NewFamilyInstances(std::vector{
           New<Creation::FamilyInstanceCreationData>(at, type, wall, level, StructuralType::NonStructural)});
     }},
    {"FamilyInstance.Symbol",
     [](Doer& d) {
       const auto e = door(d);
       e->set_Symbol(d.oneOf(BuiltInCategory::OST_Doors));
     }},
    {"FamilyInstance.flipHand", [](Doer& d) { door(d)->flipHand(); }},
    {"FamilyInstance.flipFacing", [](Doer& d) { door(d)->flipFacing(); }},
    {"FamilyInstance.rotate", [](Doer& d) { d.one<FamilyInstance>()->rotate(); }},
    {"FamilyInstance.FlipFromToRoom", [](Doer& d) { door(d)->FlipFromToRoom(); }},
    SETS(FamilyInstance, StructuralUsage, Structure::StructuralInstanceUsage(d.pick(9))),
    {"LocationPoint.Point",
     [](Doer& d) {
       const auto place = as<LocationPoint>(door(d)->get_Location());
       // The point is drawn without regard to the host wall.
       place->set_Point(d.point());
     }},
};
static const Subject families("Families", addFamilies, toFamilies);
