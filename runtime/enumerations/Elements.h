// The small vocabularies of elements: when they stand, how they look, how they meet and repeat.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// In the phase that is asked about. Temporary: built and demolished in it. Past: demolished before it. Future: built
// after it. None: phases do not concern it.
ENUM(ElementOnPhaseStatus, None, Past, Existing, Demolished, New, Temporary, Future)
ENUM(GraphicsStyleType, Projection = 1, Cut)
// How a wall ends at others. SquareOff: it goes through, and the other one abuts. Extension cannot be set.
ENUM(JoinType, None = -1, Abut, Miter, SquareOff, Extension)
// To which member the given way leads: so it is the distance between two, or from the first to the last.
ENUM(ArrayAnchorMember, Second, Last)
ENUM(CurveElementType, Invalid, ModelCurve, DetailCurve, SymbolicCurve, ReferenceLine, SpaceSeparation, RoomSeparation,
     AreaSeparation, CurveByPoints, RepeatingDetail, Insulation, Cloud)
ENUM(TrussCurveType, NonTrussCurve, TopChord, BottomChord, Web)
ENUM(ReferenceType, None, WeakReference, StrongReference)  // how a family's symbolic line attracts dimensions
ENUM(FamilyElementVisibilityType, Model, ViewSpecific)

}  // namespace Vantrel::Tarsil::DB
