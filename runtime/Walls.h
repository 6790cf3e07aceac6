// The vocabularies of walls and what they are made of.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(WallKind, Unknown = -1, Basic, Curtain, Stacked)
ENUM(WallFunction, Interior, Exterior, Foundation, Retaining, Soffit, Coreshaft)
ENUM(WallLocationLine, WallCenterline, CoreCenterline, FinishFaceExterior, FinishFaceInterior, CoreExterior,
     CoreInterior)
ENUM(ShellLayerType, Interior, Exterior)

}  // namespace Vantrel::Tarsil::DB
