// The vocabulary of beams, columns, beam systems and trusses.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(BeamSystemJustifyType, Center = 1, End, Beginning, DirectionLine)  // where its spacing is measured from
ENUM(ColumnAttachmentCutStyle, CutColumn, CutTarget, None)
ENUM(ColumnAttachmentJustification, Minimum, Midpoint, Maximum, Tangent)
ENUM(SlantedOrVerticalColumnType, CT_Vertical, CT_Angle, CT_EndPoint)
ENUM(StickSymbolLocation, StickViewCenter, StickViewTop, StickViewBottom, StickViewLocLine)

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Structure {

ENUM(BracePlanRepresentation, ParallelLine = 1, LineWithAngle)
ENUM(StructuralConnectionApplyTo, BeamsAndBraces, ColumnTop, ColumnBase)
ENUM(TrussChordLocation, Bottom, Top)
ENUM(TrussMemberType, ETK_Unknown, ETK_TrussTopChord, ETK_TrussBottomChord, ETK_TrussVertWeb, ETK_TrussDiagWeb)

}  // namespace Vantrel::Tarsil::DB::Structure
