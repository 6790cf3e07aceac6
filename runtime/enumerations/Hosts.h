// The vocabularies of floors, roofs, and what cuts them.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(FloorFace, Top, Bottom)
ENUM(EaveCutterType, PlumbCut = 33615, TwoCutSquare = 33618, TwoCutPlumb = 33619)
ENUM(SlabShapeVertexType, Invalid, Corner, Edge, Interior)
ENUM(SlabShapeCreaseType, Invalid, Boundary, UserDrawn, Auto)
ENUM(CutFailureReason, CutAllowed, CutAlreadyExists, OppositeCutExists, CutNotAppropriateForElements)

namespace Structure {
ENUM(SlabFoundationType, SlabOneWay = 3, SlabFoundation = 4, SlabOnGrade = 5, SlabTwoWay = 7)
}

}  // namespace Vantrel::Tarsil::DB
