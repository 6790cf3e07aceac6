// The vocabularies of circuits, of the panels that feed them, and of what panel schedules show.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Electrical {

ENUM(CircuitType, Circuit, Spare, Space)
ENUM(WiringType, Arc, Chamfer)
ENUM(ElectricalPhase, SinglePhase, ThreePhase)
ENUM(ElectricalPhaseConfiguration, Undefined, Wye, Delta)
ENUM(NeutralMode, HotConductorSize, UnbalancedCurrent)
ENUM(LoadClassification, Undefined, Power, Lighting, Hvac)
ENUM(LoadClassificationType, Other, Power, Lighting, HVAC)

ENUM(ElectricalDemandFactorRule, Constant, QuantityTable, LoadTable, QuantityTablePerPortion, LoadTablePerPortion)
ENUM(ElectricalDemandFactorDefinitionData, Name, AdditionalLoad, IncludeAdditionalLoad, RuleType, DefinitionValues)
ENUM(ElectricalLoadClassificationSpace, None, Lighting, Power)
ENUM(ElectricalLoadClassificationData, Name, SpaceLoadClass, DemandFactor)

ENUM(PanelScheduleType, Unknown = -1, Branch, Switchboard, Data)
ENUM(PanelConfiguration, OneColumn, TwoColumnsCircuitsAcross, TwoColumnsCircuitsDown)
ENUM(PanelSchedulePhaseLoadType, NoLoadInformation, LoadsByPhaseInSplitColumns, MirroredPhaseColumns,
     LoadsByPhaseInSharedColumns, LoadsByPhase, TotalLoadOnlyPerCircuit, SeperatePhaseLoadsPerCircuit)

}  // namespace Vantrel::Tarsil::DB::Electrical
