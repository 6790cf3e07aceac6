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
ENUM(TrussCurveType, NonTrussCurve, TopChord, BottomChord, Web)
ENUM(ReferenceType, None, WeakReference, StrongReference)  // how a family's symbolic line attracts dimensions
ENUM(FamilyElementVisibilityType, Model, ViewSpecific)

}  // namespace Vantrel::Tarsil::DB
