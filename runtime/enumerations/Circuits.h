// The vocabularies of circuits, of the panels that feed them, and of what panel schedules show.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Electrical {

// Spare: a breaker that serves nothing yet. Space: room for one.
ENUM(CircuitType, Circuit, Spare, Space)
// How a wire is drawn from one device to the next: as an arc, or straight with a bevelled corner.
ENUM(WiringType, Arc, Chamfer)
ENUM(ElectricalPhase, SinglePhase, ThreePhase)
ENUM(ElectricalPhaseConfiguration, Undefined, Wye, Delta)
// What a neutral conductor is sized for: the rating of the circuit, or the current by which its phases differ.
ENUM(NeutralMode, HotConductorSize, UnbalancedCurrent)
ENUM(LoadClassification, Undefined, Power, Lighting, Hvac)
ENUM(LoadClassificationType, Other, Power, Lighting, HVAC)

// Constant: one factor for everything. Tables have one for so many things (Quantity) or for such a load (Load): for the
// whole of it, or PerPortion, for the part that falls into each range.
ENUM(ElectricalDemandFactorRule, Constant, QuantityTable, LoadTable, QuantityTablePerPortion, LoadTablePerPortion)
ENUM(ElectricalDemandFactorDefinitionData, Name, AdditionalLoad, IncludeAdditionalLoad, RuleType, DefinitionValues)
// With which load of a space it is counted.
ENUM(ElectricalLoadClassificationSpace, None, Lighting, Power)
ENUM(ElectricalLoadClassificationData, Name, SpaceLoadClass, DemandFactor)

ENUM(PanelScheduleType, Unknown = -1, Branch, Switchboard, Data)
// How slots are numbered: from left to right and then down (Across), or the whole left column first (Down).
ENUM(PanelConfiguration, OneColumn, TwoColumnsCircuitsAcross, TwoColumnsCircuitsDown)
// In which columns loads stand. Split: two for each phase, one for either side. Shared: one for both sides. Mirrored:
// A, B, C on the left and C, B, A on the right. Seperate: one on either side, for the phase of the row.
ENUM(PanelSchedulePhaseLoadType, NoLoadInformation, LoadsByPhaseInSplitColumns, MirroredPhaseColumns,
     LoadsByPhaseInSharedColumns, LoadsByPhase, TotalLoadOnlyPerCircuit, SeperatePhaseLoadsPerCircuit)

}  // namespace Vantrel::Tarsil::DB::Electrical
