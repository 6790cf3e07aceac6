// The vocabulary of beams, columns, beam systems and trusses.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(BeamSystemJustifyType, Center = 1, End, Beginning, DirectionLine)  // where its spacing is measured from
// What gives way where a column ends at a floor, a roof or a beam.
ENUM(ColumnAttachmentCutStyle, CutColumn, CutTarget, None)
// How far a column reaches under a slope: until its first corner meets it, its middle, or the last. Tangent: until the
// last, and the slope cuts it.
ENUM(ColumnAttachmentJustification, Minimum, Midpoint, Maximum, Tangent)
ENUM(SlantedOrVerticalColumnType, CT_Vertical, CT_Angle, CT_EndPoint)
// Where in its section the line runs that stands for a member in coarse elevations and sections.
ENUM(StickSymbolLocation, StickViewCenter, StickViewTop, StickViewBottom, StickViewLocLine)

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Structure {

// In plans of levels that it passes: a line beside its own, or on it with the angle at which it rises.
ENUM(BracePlanRepresentation, ParallelLine = 1, LineWithAngle)
ENUM(StructuralConnectionApplyTo, BeamsAndBraces, ColumnTop, ColumnBase)
ENUM(TrussChordLocation, Bottom, Top)
ENUM(TrussMemberType, ETK_Unknown, ETK_TrussTopChord, ETK_TrussBottomChord, ETK_TrussVertWeb, ETK_TrussDiagWeb)

}  // namespace Vantrel::Tarsil::DB::Structure
