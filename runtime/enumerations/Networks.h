// The vocabularies of networks: runs of ducts, pipes, trays and conduits, and what leads through them.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(JunctionType, Tap, Tee)  // how branches leave a run
ENUM(BuildingType, kNoOfBuildingTypes = -1, kAutomotiveFacility, kConventionCenter, kCourthouse,
     kDiningBarLoungeOrLeisure, kDiningCafeteriaFastFood, kDiningFamily, kDormitory, kExerciseCenter, kFireStation,
     kGymnasium, kHospitalOrHealthcare, kHotel, kLibrary, kManufacturing, kMotel, kMotionPictureTheatre, kMultiFamily,
     kMuseum, kOffice, kParkingGarage, kPenitentiary, kPerformingArtsTheater, kPoliceStation, kPostOffice,
     kReligiousBuilding, kRetail, kSchoolOrUniversity, kSportsArena, kTownHall, kTransportation, kWarehouse, kWorkshop)
ENUM(AutomaticConnectionBehaviorType, Exclude, Active, Forced, Accepting, Full)

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Mechanical {

// Drawn where a run rises out of the plane of the view, or drops.
ENUM(RiseDropSymbol, NoSymbol, Outline, Cross, CrossFilled, Slash, SlashFilled, Backslash, BackslashFilled, Wye,
     ReverseWye, OutlineFilled, YinYang, YinYangFilled, BendThreeQuarterCircle, BendFullCircle, TeeHalfCircle,
     TeeFullCircle, CrossNoOutline)

}  // namespace Vantrel::Tarsil::DB::Mechanical
namespace Vantrel::Tarsil::DB::Plumbing {

ENUM(PipeFlowState, LaminarState, TransitionState, TurbulentState)
ENUM(FlowConversionMode, Invalid = -1, Valves, Tanks)  // how flows follow from fixture units

}  // namespace Vantrel::Tarsil::DB::Plumbing
namespace Vantrel::Tarsil::DB::Electrical {

ENUM(CableTrayShape, Invalid, Channel, Ladder)

}  // namespace Vantrel::Tarsil::DB::Electrical
