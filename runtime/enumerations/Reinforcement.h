// The vocabularies of reinforcing bars, of their shapes, and of how a set of them is laid out.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Structure {

ENUM(RebarStyle, Standard, StirrupTie)
ENUM(RebarHookOrientation, Right = -1, Left = 1)  // as seen along the bar from its start, with its normal up
ENUM(StirrupTieAttachmentType, InteriorFace, ExteriorFace)
// FixedNumber: so many over the length. MaximumSpacing, MinimumClearSpacing: as few or as many as keep to that, evenly;
// clear is from surface to surface. NumberWithSpacing: so many, so far apart, whatever the length.
ENUM(RebarLayoutRule, Single, FixedNumber, MaximumSpacing, NumberWithSpacing, MinimumClearSpacing)

ENUM(RebarShapeDefinitionByArcType, Arc, LappedCircle, Spiral)
ENUM(RebarShapeVertexTurn, Right = -1, Default, Left)
ENUM(RebarShapeBendAngle, Acute = 1, Right, Obtuse)  // by which the bar turns, not the one between its segments
// To which side of the bar a measure goes: the inner one of the bend, the middle, or the outer one.
ENUM(RebarShapeArcReferenceType, Internal = -1, Centerline, External)
ENUM(RebarShapeSegmentEndReferenceType, Straight, Exterior)  // where the bend begins; where the outer sides would meet

}  // namespace Vantrel::Tarsil::DB::Structure
