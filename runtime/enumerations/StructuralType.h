// What a component bears.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Structure {

// Role, usage and material of structural members; no entry carries a number, so its place gives
// its value and new ones belong last.
ENUM(StructuralType, NonStructural, Beam, Brace, Column, Footing, UnknownFraming)
ENUM(StructuralInstanceUsage, Undefined, Wall, Column, Girder, Joist, Purlin, Other, Brace, HorizontalBracing,
     KickerBracing, Automatic, TrussChord, TrussWeb)
ENUM(StructuralMaterialType, Undefined, Steel, Concrete, Wood, Other, PrecastConcrete, Generic, Aluminum)

}  // namespace Vantrel::Tarsil::DB::Structure
