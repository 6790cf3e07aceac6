// Builds a small house from nothing: four walls, one with a doorway, and their places in the building.
//   new_house OUT.ifc
#include <cstdio>
#include <ctime>
#include "guid.h"  // beside this file, wherever that is copied to
#include "ifc/file.h"

namespace {

// Builds the model in two steps: the constructor makes the owner history and the geometric
// context, build() the building itself. wall() passes history on and box() passes space, so both
// must be set before either helper runs.
class House {
  IfcAxis2Placement3D_Hnd placement(double x, double y, double z) {
    return file.CreateIfcAxis2Placement3D(file.CreateIfcCartesianPoint({x, y, z}), {}, {});
  }
  // With no placement to be relative to, x and y count from the origin of the model; the places of
  // the building and the storey are not added to them.
  IfcLocalPlacement_Hnd at(double x, double y) { return file.CreateIfcLocalPlacement({}, placement(x, y, 0)); }

  // The rectangle lies around its centre and the body rises from z = 0, so a box of 8.5 by 0.25
  // reaches 4.25 and 0.125 to either side of its place.
  IfcProductDefinitionShape_Hnd box(double length, double width, double height) {
    const auto centre = file.CreateIfcAxis2Placement2D(file.CreateIfcCartesianPoint({0.0, 0.0}), {});
    const auto outline = file.CreateIfcRectangleProfileDef(IfcProfileTypeEnum::AREA, {}, centre, length, width);
    const auto body = file.CreateIfcExtrudedAreaSolid(outline, placement(0, 0, 0),
                                                      file.CreateIfcDirection({0.0, 0.0, 1.0}), height);
    return file.CreateIfcProductDefinitionShape(
        {}, {}, {file.CreateIfcShapeRepresentation(space, "Body", "SweptSolid", {body})});
  }

  IfcWall_Hnd wall(const char* name, double x, double y, double length, double width) {
    return file.CreateIfcWall(newGuid(), history, name, {}, {}, at(x, y), box(length, width, 2.7), {});
  }

  // Owns the instances behind the two handles below; declared before them, it is destroyed after
  // them.
  IfcFile file;
  IfcOwnerHistory_Hnd history;
  IfcGeometricRepresentationContext_Hnd space;
public:
  House() {
    const auto person = file.CreateIfcPerson({}, "Builder", {}, {}, {}, {}, {}, {});
    const auto firm = file.CreateIfcOrganization({}, "Küche & Söhne", {}, {}, {});
    const auto user = file.CreateIfcPersonAndOrganization(person, firm, {});
    const auto program = file.CreateIfcApplication(firm, "1", "New house", "new_house");
    history = file.CreateIfcOwnerHistory(user, program, {}, IfcChangeActionEnum::ADDED, {}, {}, {}, std::time(nullptr));
    space = file.CreateIfcGeometricRepresentationContext({}, "Model", 3, 1e-5, placement(0, 0, 0), {});
  }

  void build() {
    // Units without a prefix: the lengths in this class, such as the 2.7 for the height of a wall,
    // are metres.
    const auto metre = file.CreateIfcSIUnit(IfcUnitEnum::LENGTHUNIT, {}, IfcSIUnitName::METRE);
    const auto radian = file.CreateIfcSIUnit(IfcUnitEnum::PLANEANGLEUNIT, {}, IfcSIUnitName::RADIAN);
    const auto project = file.CreateIfcProject(newGuid(), history, "House", {}, {}, {}, {}, {space},
                                               file.CreateIfcUnitAssignment({metre, radian}));
    const auto building = file.CreateIfcBuilding(newGuid(), history, "House", {}, {}, at(0, 0), {}, {},
                                                 IfcElementCompositionEnum::ELEMENT, {}, {}, {});
    const auto storey = file.CreateIfcBuildingStorey(newGuid(), history, "Ground floor", {}, {}, at(0, 0), {}, {},
                                                     IfcElementCompositionEnum::ELEMENT, 0.0);
    file.CreateIfcRelAggregates(newGuid(), history, {}, {}, project, {building});
    file.CreateIfcRelAggregates(newGuid(), history, {}, {}, building, {storey});

    // Places are centres. South spans x from -0.25 to 8.25 and y from -0.25 to 0, west x from
    // -0.25 to 0 and y from 0 to 6: the long walls take the corners, and 8 by 6 metres stay free
    // inside.
    const auto south = wall("South", 4, -0.125, 8.5, 0.25), north = wall("North", 4, 6.125, 8.5, 0.25);
    const auto west = wall("West", -0.125, 3, 0.25, 6), east = wall("East", 8.125, 3, 0.25, 6);
    file.CreateIfcRelContainedInSpatialStructure(newGuid(), history, {}, {}, {south, north, west, east}, storey);

    // The doorway has the centre line and the thickness of the south wall, so it goes right
    // through it, from x = 1.5 to 2.5, and leaves 0.6 of the 2.7 above it.
    const auto doorway = file.CreateIfcOpeningElement(newGuid(), history, "Doorway", {}, {}, at(2, -0.125),
                                                      box(1, 0.25, 2.1), {});
    file.CreateIfcRelVoidsElement(newGuid(), history, {}, {}, south, doorway);

    const auto external = file.CreateIfcPropertySingleValue("IsExternal", {}, IfcBoolean(true), {});
    const auto properties = file.CreateIfcPropertySet(newGuid(), history, "Pset_WallCommon", {}, {external});
    file.CreateIfcRelDefinesByProperties(newGuid(), history, {}, {}, {south, north, west, east}, properties);

    // One set of quantities serves the two walls that are 8.5 long; the others measure 6 and get
    // none.
    const auto length = file.CreateIfcQuantityLength("Length", {}, {}, 8.5);
    const auto quantities = file.CreateIfcElementQuantity(newGuid(), history, "BaseQuantities", {}, {}, {length});
    file.CreateIfcRelDefinesByProperties(newGuid(), history, {}, {}, {south, north}, quantities);
  }

  bool write(const char* path) {
    const IfcList<IfcString> author{"A. Builder"}, organization{"Example"};
    return file.WriteFileData(path, IfcLevel21,
                              IfcHeaderFileName("House", author, organization, "new_house", "new_house", ""),
                              IfcHeaderFileDescription({"ViewDefinition [CoordinationView]"}));
  }
};

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: new_house OUT.ifc\n", stderr);
    return 2;
  }
  House house;
  house.build();
  return house.write(argv[1]) ? 0 : 1;
}
