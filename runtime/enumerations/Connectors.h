// The vocabularies of connectors, at which ducts, pipes, wires and what they serve are joined.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(Domain, DomainUndefined, DomainHvac, DomainElectrical, DomainPiping, DomainCableTrayConduit)
ENUM(ConnectorDomainType, Undefined, Hvac, Electrical, Piping, CableTrayConduit, StructuralAnalytical)
// Bits: what joins in one of several ways has several of them.
ENUM(ConnectorType, Invalid, End = 1, Curve = 2, Logical = 4, Reference = 8, Surface = 16, EndSurface = 17,
     Physical = 19, NonEnd = 30, MasterSurface = 32, Family = 49, AllModes = 16777215)
ENUM(ConnectorProfileType, InvalidProfile = -1, RoundProfile, RectProfile, OvalProfile)
// Seen from the element that has the connector: In flows into it. Bidirectional: either way, or nobody knows.
ENUM(FlowDirectionType, Bidirectional, In, Out)
ENUM(ConnectorJointType, Undefined, Flanged, Welded, Threaded, Grooved, Glued, Soldered)
ENUM(ConnectorGenderType, Undefined, Male, Female)

// What a system carries. The types of air, piping and electrical systems are some of these, with the same numbers.
ENUM(MEPSystemClassification, UndefinedSystemClassification, SupplyAir, ReturnAir, ExhaustAir, OtherAir, DataCircuit,
     PowerCircuit, SupplyHydronic, ReturnHydronic, Telephone, Security, FireAlarm, NurseCall, Controls, Communication,
     CondensateDrain, Sanitary, Vent, Storm, DomesticHotWater, DomesticColdWater, Recirculation, OtherPipe,
     FireProtectWet, FireProtectDry, FireProtectPreaction, FireProtectOther, SwitchTopology, Fitting, Global,
     PowerBalanced, PowerUnBalanced, CableTrayConduit)

// How a component is built into a run of ducts, pipes or trays.
ENUM(PartType, UndefinedPartType = -1, Normal, DuctMounted, JunctionBox, AttachesTo, BreaksInto, Elbow, Tee, Transition,
     Cross, Cap, TapPerpendicular, TapAdjustable, Offset, Union, PanelBoard, Transformer, SwitchBoard, OtherPanel,
     EquipmentSwitch, Switch, ValveBreaksInto, SpudPerpendicular, SpudAdjustable, Damper, Wye, LateralTee, LateralCross,
     Pants, MultiPort, ValveNormal, JunctionBoxTee, JunctionBoxCross, PipeFlange, VerticalElbow, JunctionBoxElbow,
     ChannelCableTrayElbow, ChannelCableTrayVerticalElbow, ChannelCableTrayCross, ChannelCableTrayTee,
     ChannelCableTrayTransition, ChannelCableTrayUnion, ChannelCableTrayOffset, ChannelCableTrayMultiPort,
     LadderCableTrayElbow, LadderCableTrayVerticalElbow, LadderCableTrayCross, LadderCableTrayTee,
     LadderCableTrayTransition, LadderCableTrayUnion, LadderCableTrayOffset, LadderCableTrayMultiPort, InlineSensor,
     Sensor)

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Mechanical {

ENUM(DuctSystemType, UndefinedSystemType, SupplyAir, ReturnAir, ExhaustAir, OtherAir, Fitting = 28, Global = 29)
// Calculated: as the connector that it is linked with. Preset: what is entered. System: a share of the system's flow.
ENUM(DuctFlowConfigurationType, Calculated, Preset, System)
// SpecificLoss: a pressure is entered. Coefficient: a share of the velocity pressure.
ENUM(DuctLossMethodType, NotDefined, SpecificLoss = 4, Coefficient = 6)
ENUM(SystemCalculationLevel, All = -1, None, Flow)

}  // namespace Vantrel::Tarsil::DB::Mechanical
namespace Vantrel::Tarsil::DB::Plumbing {

ENUM(PipeSystemType, UndefinedSystemType, SupplyHydronic = 7, ReturnHydronic = 8, Sanitary = 16, Vent = 17,
     DomesticHotWater = 19, DomesticColdWater = 20, OtherPipe = 22, FireProtectWet = 23, FireProtectDry = 24,
     FireProtectPreaction = 25, FireProtectOther = 26, Fitting = 28, Global = 29)
// As for ducts. Demand: it follows from the fixture units alone.
ENUM(PipeFlowConfigurationType, Calculated, Preset, System, Demand)
// As for ducts. Table: the coefficient is the usual one of such a fitting.
ENUM(PipeLossMethodType, NotDefined, Table, SpecificLoss = 4, Coefficient = 6)

}  // namespace Vantrel::Tarsil::DB::Plumbing
namespace Vantrel::Tarsil::DB::Electrical {

ENUM(ElectricalSystemType, UndefinedSystemType, Data = 5, PowerCircuit = 6, Telephone = 9, Security = 10,
     FireAlarm = 11, NurseCall = 12, Controls = 13, Communication = 14, PowerBalanced = 30, PowerUnBalanced = 31)
ENUM(PowerFactorStateType, Leading, Lagging)

}  // namespace Vantrel::Tarsil::DB::Electrical
