// The small vocabularies of elements: when they stand, how they look, how they meet and repeat.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(ElementOnPhaseStatus, None, Past, Existing, Demolished, New, Temporary, Future)
ENUM(GraphicsStyleType, Projection = 1, Cut)
ENUM(JoinType, None = -1, Abut, Miter, SquareOff, Extension)
ENUM(ArrayAnchorMember, Second, Last)
ENUM(CurveElementType, Invalid, ModelCurve, DetailCurve, SymbolicCurve, ReferenceLine, SpaceSeparation, RoomSeparation,
     AreaSeparation, CurveByPoints, RepeatingDetail, Insulation, Cloud)

}  // namespace Vantrel::Tarsil::DB
