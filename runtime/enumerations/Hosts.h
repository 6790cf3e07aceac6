// The vocabularies of floors, roofs, and what cuts them.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(FloorFace, Top, Bottom)
// PlumbCut: upright. The others are also cut level from below: TwoCutSquare is square to the slope, TwoCutPlumb
// upright.
ENUM(EaveCutterType, PlumbCut = 33615, TwoCutSquare = 33618, TwoCutPlumb = 33619)
ENUM(SlabShapeVertexType, Invalid, Corner, Edge, Interior)
ENUM(SlabShapeCreaseType, Invalid, Boundary, UserDrawn, Auto)
// OppositeCutExists: what should be cut cuts the other one already.
ENUM(CutFailureReason, CutAllowed, CutAlreadyExists, OppositeCutExists, CutNotAppropriateForElements)

namespace Structure {
ENUM(SlabFoundationType, SlabOneWay = 3, SlabFoundation = 4, SlabOnGrade = 5, SlabTwoWay = 7)
}

}  // namespace Vantrel::Tarsil::DB
