// The vocabularies of energy models, and of the files by which other programs get them. A member called NoOf… or Num…
// is the number of those before it.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Analysis {

// --- buildings

enum class gbXMLBuildingType : int {
#define ROW(name, value, ...) name = value,
#include "runtime/vocabulary/buildingTypes.inc"
#undef ROW
};
const EnumInfo& enumInfo(gbXMLBuildingType);

ENUM(gbXMLServiceType, NoServiceType = -1, CentralHeatingRadiators, CentralHeatingConvectors,
     CentralHeatingRadiantFloor, CentralHeatingHotAir, OtherRoomHeater, RadiantHeaterFlue, RadiantHeaterNoFlue,
     RadiantHeaterMultiburner, ForcedConvectionHeaterFlue, ForcedConvectionHeaterNoFlue, VAVSingleDuct, VAVDualDuct,
     VAVIndoorPackagedCabinet, VAVTerminalReheat, FanCoilSystem, InductionSystem, ConstantVolumeFixedOA,
     ConstantVolumeVariableOA, ConstantVolumeTerminalReheat, MultizoneHotDeckColdDeck, ConstantVolumeDualDuct,
     RadiantCooledCeilings, ActiveChilledBeams, WaterLoopHeatPump, VariableRefrigerantFlow,
     SplitSystemsWithNaturalVentilation, SplitSystemsWithMechanicalVentilation,
     SplitSystemsWithMechanicalVentilationWithCooling, NoOfServiceTypes)
ENUM(gbXMLBuildingOperatingSchedule, DefaultOperatingSchedule, TwentyFourHourSevenDayFacility,
     TwentyFourHourHourSixDayFacility, TwentyFourHourHourFiveDayFacility, TwelveHourSevenDayFacility,
     TwelveHourSixDayFacility, TwelveHourFiveDayFacility, KindergartenThruTwelveGradeSchool, YearRoundSchool,
     TheaterPerformingArts, Worship, NoOfOperatingScheduleEnums)
ENUM(gbXMLBuildingHVACSystem, TwelveSEERSPointNineAFUESplitPackagedGasFiveToElevenTon,
     ElevenPointThreeEERPackagedVAVEightyFourPointFourPercentBoilerHeating,
     CentralVAVHWHeatChillerFivePointNinetySixCOPBoilersEightyFourPoint5Eff,
     FourPipeFanCoilSystemChillerFivePointNinetySixCOPBoilersEightFourPointFiveEff,
     CentralVAVElectricResistanceHeatChillerFivePointNinetySixCOP, TwelveSEERSevenPointSevenHSPFSplitPackagedHeatPump,
     TwoPipeFanCoilSystemChillerFivePointNinetySixCOPBoilersEightyFourPointFiveEff,
     TwelveSEEREightPointThreeHSPFPackagedTerminalHeatPumpPTAC,
     ResidentialSeventeenSEERNinePointSixHSPFSplitHPLessThanFivePointFiveTon, UnderfloorAirDistribution,
     ResidentialFourteenSEERPointNineAFUESplitPackagedGasLessThanFivePointFiveTon,
     ResidentialFourteenSEEREightPointThreeHSPFSplitPackagedHeatPump, NoOfHVACSystemEnums)
// Simple: a curtain wall is one window. Complex: each of its panels is.
ENUM(gbXMLExportComplexity, Simple, SimpleWithShadingSurfaces, Complex, ComplexWithShadingSurfaces,
     ComplexWithMullionsAndShadingSurfaces)
ENUM(HVACLoadConstructionClass, LooseConstruction, MediumConstruction, TightConstruction, NoneConstruction)
ENUM(HVACLoadLoadsReportType, NoReport, SimpleReport, StandardReport, DetailedReport)

// --- spaces

enum class gbXMLSpaceType : int {
  NoSpaceType = -1,
#define ROW(name, value) name = value,
#include "runtime/vocabulary/spaceTypes.inc"
#undef ROW
};
const EnumInfo& enumInfo(gbXMLSpaceType);

ENUM(gbXMLConditionType, NoConditionType = -1, Heated, Cooled, HeatedAndCooled, Unconditioned, Vented,
     NaturallyVentedOnly, NoOfConditionTypes)

// --- surfaces, and what is open in them

ENUM(EnergyAnalysisSurfaceType, Roof, ExteriorWall, InteriorWall, Ceiling, InteriorFloor, ExteriorFloor, Shading, Air,
     Underground)
ENUM(gbXMLSurfaceType, InteriorWall, ExteriorWall, Roof, InteriorFloor, Shade, UndergroundWall, UndergroundSlab,
     Ceiling, SurfaceAir, UndergroundCeiling, RaisedFloor, SlabOnGrade, NoOfSurfaceTypes)
ENUM(EnergyAnalysisOpeningType, Door, Window, Skylight, Air)
ENUM(gbXMLOpeningType, FixedWindow, OperableWindow, FixedSkylight, OperableSkylight, SlidingDoor, NonSlidingDoor,
     OpeningAir, NoOfOpeningTypes)
// FirstLevelBoundaries: each space has surfaces of its own. SecondLevelBoundaries: they are split where something else
// lies beyond. Final: with openings.
ENUM(EnergyAnalysisDetailModelTier, NotComputed, FirstLevelBoundaries, SecondLevelBoundaries, Final)

// --- constructions

ENUM(ConceptualConstructionWallType, InvalidExteriorWallTypeConstruction = -1, LightweightConstructionHighInsulation,
     LightweightConstructionTypicalColdClimateInsulation, LightweightConstructionTypicalMildClimateInsulation,
     LightweightConstructionLowInsulation, LightweightConstructionNoInsulationInterior,
     HighMassConstructionHighInsulation, HighMassConstructionTypicalColdClimateInsulation,
     HighMassConstructionTypicalMildClimateInsulation, HighMassConstructionNoInsulationInterior,
     NumWallTypeConstruction)
ENUM(ConceptualConstructionRoofType, InvalidRoofTypeConstruction = -1, HighInsulationCoolRoof, HighInsulationDarkRoof,
     TypicalInsulationCoolRoof, TypicalInsulationDarkRoof, LowInsulationCoolRoof, LowInsulationDarkRoof,
     NoInsulationDarkRoof, NumRoofTypeConstruction)
ENUM(ConceptualConstructionFloorSlabType, InvalidFloorSlabTypeConstruction = -1, LightweightConstructionHighInsulation,
     LightweightConstructionTypicalInsulation, LightweightConstructionLowInsulation,
     LightweightConstructionNoInsulationInterior, HighMassConstructionFrigidClimateSlabInsulation,
     HighMassConstructionColdClimateSlabInsulation, HighMassConstructionTypicalNoInsulation,
     NumFloorSlabTypeConstruction)
ENUM(ConceptualConstructionWindowSkylightType, InvalidWindowSkylightTypeConstruction = -1, SinglePaneClearNoCoating,
     SinglePaneTinted, SinglePaneReflective, DoublePaneClearNoCoating, DoublePaneTinted, DoublePaneReflective,
     DoublePaneClearLowEColdClimateHighSHGC, DoublePaneClearLowEHotClimateLowSHGC,
     DoublePaneClearHighestPerformanceLowEHighVisTransLowSHGC, TriplePaneClearLowEHotOrColdClimate,
     QuadPaneClearLowEHotOrColdClimate, NumWindowSkylightTypeConstruction)
ENUM(ConceptualConstructionShadeType, InvalidShadeTypeConstruction = -1, BasicShade, NumShadeTypeConstruction)
ENUM(ConceptualConstructionOpeningType, InvalidOpeningTypeConstruction = -1, Air, NumOpeningTypeConstruction)

// --- masses

ENUM(MassZoneMaterialType, MaterialBySurfaceType = -2, NormalMaterial = 0)
// MaterialByConstruction: that of its conceptual construction. NormalMaterial: its own.
ENUM(MassSurfaceDataMaterialType, MaterialByConstruction = -2, NormalMaterial = 0)
// Where the values for glazing and shades come from: the settings of the document, or the surface itself.
ENUM(MassSurfaceDataSource, Invalid = -1, EnergyData, Surface)
// NotCutButCoincident: the level only touches the mass. NotCut: there is no level.
ENUM(MassZoneLevelCutState, NotCut, Cut, NotCutButCoincident)

}  // namespace Vantrel::Tarsil::DB::Analysis
