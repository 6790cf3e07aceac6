/*
 * Holds the table of templates for new families and the functions that draw what families of a
 * kind begin with. A row gives a category and, where the middle planes are not enough, one of
 * these functions, which gets a Draft and adds planes, lengths or types to it. The functions share
 * no state but that Draft, and find the middle planes in it by their names.
 */
#include "library/templates.h"

namespace library {

// What cuts the wall: as wide and as high as the type says.
static void drawOpening(Draft& d) {
  // Each pair follows the order of the list before it: width 36 goes with height 84, and width 900
  // with height 2100.
  d.types({d.width(), d.height()}, {{{36, 84}, {900, 2100}}});
  const auto [left, right] = d.beside("Left", "Right", d.plane("Center (Left/Right)"), d.width());
  // The head is placed from the foot, so the foot is declared first; declarators are evaluated
  // from left to right.
  const Draft::Plane foot = d.floor("Foot"), head = d.plane("Head", foot, d.height());
  d.upright({left, right, foot, head}, -5, 5, false);
  d.controls();
}

// The measures of what stands on a floor.
static void drawFootprint(Draft& d) {
  const auto width = d.length("Width", 24, 600), depth = d.length("Depth", 24, 600);
  d.beside("Left", "Right", d.plane("Center (Left/Right)"), width);
  d.beside("Front", "Back", d.plane("Center (Front/Back)"), depth);
}

// An instance begins at the middle plane, and ends where this one is.
static Draft::Plane drawEnd(Draft& d) { return d.plane("End", d.plane("Center (Left/Right)"), d.reach()); }
// Stops at the end plane: it makes no line and settles nothing, unlike drawWay.
static void drawFlatWay(Draft& d) { drawEnd(d); }
static void drawWay(Draft& d) {
  // The end plane has to exist before the line, which takes its length from the x of that plane.
  const double end = x(drawEnd(d));
  // A level plane through the origin. The line lies in it, because both its ends have y and z
  // zero.
  const auto plane = d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
  const auto way = d.create()->NewModelCurve(Line::get_Bound({}, {end, 0, 0}), plane);
  way->ChangeToReferenceLine();
  d.settle(way->get_GeometryCurve(), {0, 0, 1});
}

using enum BuiltInCategory;
// The values follow the order of the fields in Template, so a row along a line must spell out
// INVALID as its host to reach the flag behind it. A category can recur, as OST_GenericModel does
// in three rows; what tells such rows apart is the name. The vector is filled during the start of
// the program, so initializers of globals in other files cannot rely on it.
const std::vector<Template> templates = {
    {"Door", OST_Doors, drawOpening},
    {"Window", OST_Windows, drawOpening},
    {"Column", OST_Columns, drawFootprint},
    {"Structural column", OST_StructuralColumns, drawFootprint},
    {"Structural framing", OST_StructuralFraming, nullptr},
    {"Structural foundation", OST_StructuralFoundation, drawFootprint},
    {"Structural truss", OST_Truss, nullptr},
    {"Furniture", OST_Furniture, drawFootprint},
    {"Furniture system", OST_FurnitureSystems, drawFootprint},
    {"Casework", OST_Casework, drawFootprint},
    {"Generic model", OST_GenericModel, nullptr},
    {"Generic model in a wall", OST_GenericModel, nullptr, OST_Walls},
    {"Generic model along a line", OST_GenericModel, drawWay, INVALID, true},
    {"Lighting fixture", OST_LightingFixtures, nullptr},
    {"Lighting fixture in a ceiling", OST_LightingFixtures, nullptr, OST_Ceilings},
    {"Lighting device", OST_LightingDevices, nullptr},
    {"Data device", OST_DataDevices, nullptr},
    {"Fire alarm device", OST_FireAlarmDevices, nullptr},
    {"Plumbing fixture", OST_PlumbingFixtures, drawFootprint},
    {"Electrical fixture", OST_ElectricalFixtures, nullptr},
    {"Electrical equipment", OST_ElectricalEquipment, drawFootprint},
    {"Mechanical equipment", OST_MechanicalEquipment, drawFootprint},
    {"Air terminal", OST_DuctTerminal, nullptr},
    {"Sprinkler", OST_Sprinklers, nullptr},
    {"Duct fitting", OST_DuctFitting, nullptr},
    {"Duct accessory", OST_DuctAccessory, nullptr},
    {"Pipe fitting", OST_PipeFitting, nullptr},
    {"Pipe accessory", OST_PipeAccessory, nullptr},
    {"Cable tray fitting", OST_CableTrayFitting, nullptr},
    {"Conduit fitting", OST_ConduitFitting, nullptr},
    {"Specialty equipment", OST_SpecialityEquipment, drawFootprint},
    {"Planting", OST_Planting, nullptr},
    {"Site", OST_Site, nullptr},
    {"Parking", OST_Parking, drawFootprint},
    {"Entourage", OST_Entourage, nullptr},
    {"Mass", OST_Mass, nullptr},
    {"Curtain wall panel", OST_CurtainWallPanels, nullptr},
    {"Profile", OST_ProfileFamilies, nullptr},
    {"Detail component", OST_DetailComponents, nullptr},
    {"Detail component along a line", OST_DetailComponents, drawFlatWay, INVALID, true},
    {"Title block", OST_TitleBlocks, nullptr},
    {"Generic annotation", OST_GenericAnnotation, nullptr},
    {"Brace in plans", OST_StructuralBracePlanReps, nullptr},
    {"Structural connection symbol", OST_StructConnectionSymbols, nullptr},
    {"Boundary condition", OST_BoundaryConditions, nullptr},
};

}  // namespace library
