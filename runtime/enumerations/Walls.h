// The vocabularies of walls and what they are made of.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(WallKind, Unknown = -1, Basic, Curtain, Stacked)
ENUM(WallFunction, Interior, Exterior, Foundation, Retaining, Soffit, Coreshaft)
// Which line of its section runs along the wall's location curve. The core lies between the two shells.
ENUM(WallLocationLine, WallCenterline, CoreCenterline, FinishFaceExterior, FinishFaceInterior, CoreExterior,
     CoreInterior)
ENUM(ShellLayerType, Interior, Exterior)

// Of the section of a wall, whose layers may change over its height
ENUM(RectangularGridSegmentOrientation, Vertical, Horizontal)

// Of profiles that run along a wall
// A Sweep stands out of the wall, a Reveal is cut into it.
ENUM(WallSweepType, Sweep, Reveal)
ENUM(WallSide, Exterior, Interior)
ENUM(DistanceMeasuredFrom, Base, Top)

// Of layers
// From what bears to what is seen. A Membrane has no thickness.
ENUM(MaterialFunctionAssignment, None, Structure, Substrate, Insulation, Finish1, Finish2, Membrane = 100,
     StructuralDeck = 200)
// Whether the ribs of a deck lie in the concrete above it, or in a layer of their own.
ENUM(StructDeckEmbeddingType, Invalid = -1, MergeWithLayerAbove, Standalone)
// Which shell turns around the free ends of a wall. None, NoEndCap: neither.
ENUM(EndCapCondition, None, Exterior, Interior, NoEndCap)
// Which shells turn into openings.
ENUM(OpeningWrappingCondition, None, Exterior, Interior, ExteriorAndInterior)
// Too thin: below 1/32 inch.
ENUM(CompoundStructureError, BadShellOrder, CoreTooThin, LayerTooThin, MembraneTooThick, NonmembraneTooThin,
     BadShellsStructure, ThinOuterLayer, VerticalUnusedLayer, VerticalWrongOrderLayer, VerticalWrongOrderCoreExterior,
     VerticalWrongOrderCoreInterior, VerticalWrongOrderMembrane, DeckCantBoundAbove, DeckCantBoundBelow,
     VarThickLayerCantBeZero, InvalidMaterialId, ExtensibleRegionsNotContiguousAlongTop,
     ExtensibleRegionsNotContiguousAlongBottom, InvalidProfileId)
ENUM(CompoundStructureLayerFunction, Structure = 1, Substrate, ThermalOrAir, Finish1, Finish2, MembraneLayer = 100,
     StructuralDeck = 200)
ENUM(CompoundStructureDeckUsage, Invalid = -1, MergeWithLayerAbove, Standalone, MergeWithLayerBelow)

}  // namespace Vantrel::Tarsil::DB
