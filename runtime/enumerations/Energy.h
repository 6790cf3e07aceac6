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
ENUM(MassSurfaceDataMaterialType, MaterialByConstruction = -2, NormalMaterial = 0)
ENUM(MassSurfaceDataSource, Invalid = -1, EnergyData, Surface)
ENUM(MassZoneLevelCutState, NotCut, Cut, NotCutButCoincident)

}  // namespace Vantrel::Tarsil::DB::Analysis
