// The vocabularies of walls and what they are made of.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(WallKind, Unknown = -1, Basic, Curtain, Stacked)
ENUM(WallFunction, Interior, Exterior, Foundation, Retaining, Soffit, Coreshaft)
ENUM(WallLocationLine, WallCenterline, CoreCenterline, FinishFaceExterior, FinishFaceInterior, CoreExterior,
     CoreInterior)
ENUM(ShellLayerType, Interior, Exterior)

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

}  // namespace Vantrel::Tarsil::DB
