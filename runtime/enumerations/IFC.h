// What exporters choose from when they write IFC. Most are numbered as the literals of the schema are, from 1.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::IFC {

// --- values of attributes

ENUM(IFCElementComposition, Complex = 1, Element, Partial)
ENUM(IFCTextPath, Left = 1, Right, Up, Down)
ENUM(IFCSpaceBoundaryType, Physical = 1, Virtual, Undefined)
ENUM(IFCWindowStyleOperation, SinglePanel = 1, DoublePanelVertical, DoublePanelHorizontal, TriplePanelVertical,
     TriplePanelBottom, TriplePanelTop, TriplePanelLeft, TriplePanelRight, TriplePanelHorizontal, UserDefined,
     NotDefined)
ENUM(IFCDoorStyleOperation, SingleSwingLeft = 1, SingleSwingRight, DoubleDoorSingleSwing,
     DoubleDoorSingleSwingOppositeLeft, DoubleDoorSingleSwingOppositeRight, DoubleSwingLeft, DoubleSwingRight,
     DoubleDoorDoubleSwing, SlidingToLeft, SlidingToRight, DoubleDoorSliding, FoldingToLeft, FoldingToRight,
     DoubleDoorFolding, Revolving, RollingUp, UserDefined, NotDefined)

// --- what is known of the model

ENUM(IFCConnectedWallDataLocation, Path = 1, Start, End, NotDefined)  // where one wall meets the other
// Along which axes an extrusion is looked for: Z first, then X, Y and one's own (Custom). TryDefault: X, Y and Z.
ENUM(IFCExtrusionAxes, TryDefault, TryX, TryY, TryXY, TryZ, TryXZ, TryYZ, TryXYZ, TryCustom, TryXYZAndCustom = 15)
// The axis that was found. InvalidBasis: one's own.
ENUM(IFCExtrusionBasis, InvalidBasis = -1, BasisX, BasisY, BasisZ)

// --- sets of properties and quantities

ENUM(IFCEntryType, None = -1, Wall, Beam, Floor, SpatialElement, Building)
ENUM(IFCPropertyType, Label, Boolean, Real, PositiveLength, PlaneAngle, Identifier)
ENUM(IFCQuantityType, Real, PositiveLength, Area, Volume)

}  // namespace Vantrel::Tarsil::DB::IFC
