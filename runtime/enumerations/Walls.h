// The vocabularies of walls and what they are made of.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(WallKind, Unknown = -1, Basic, Curtain, Stacked)
ENUM(WallFunction, Interior, Exterior, Foundation, Retaining, Soffit, Coreshaft)
ENUM(WallLocationLine, WallCenterline, CoreCenterline, FinishFaceExterior, FinishFaceInterior, CoreExterior,
     CoreInterior)
ENUM(ShellLayerType, Interior, Exterior)

// Of the section of a wall, whose layers may change over its height
ENUM(RectangularGridSegmentOrientation, Vertical, Horizontal)

// Of profiles that run along a wall
ENUM(WallSweepType, Sweep, Reveal)
ENUM(WallSide, Exterior, Interior)
ENUM(DistanceMeasuredFrom, Base, Top)

// Of layers
ENUM(MaterialFunctionAssignment, None, Structure, Substrate, Insulation, Finish1, Finish2, Membrane = 100,
     StructuralDeck = 200)
ENUM(StructDeckEmbeddingType, Invalid = -1, MergeWithLayerAbove, Standalone)
ENUM(EndCapCondition, None, Exterior, Interior, NoEndCap)
ENUM(OpeningWrappingCondition, None, Exterior, Interior, ExteriorAndInterior)
ENUM(CompoundStructureError, BadShellOrder, CoreTooThin, LayerTooThin, MembraneTooThick, NonmembraneTooThin,
     BadShellsStructure, ThinOuterLayer, VerticalUnusedLayer, VerticalWrongOrderLayer, VerticalWrongOrderCoreExterior,
     VerticalWrongOrderCoreInterior, VerticalWrongOrderMembrane, DeckCantBoundAbove, DeckCantBoundBelow,
     VarThickLayerCantBeZero, InvalidMaterialId, ExtensibleRegionsNotContiguousAlongTop,
     ExtensibleRegionsNotContiguousAlongBottom, InvalidProfileId)
ENUM(CompoundStructureLayerFunction, Structure = 1, Substrate, ThermalOrAir, Finish1, Finish2, MembraneLayer = 100,
     StructuralDeck = 200)
ENUM(CompoundStructureDeckUsage, Invalid = -1, MergeWithLayerAbove, Standalone, MergeWithLayerBelow)

}  // namespace Vantrel::Tarsil::DB
