// The vocabularies of materials.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(MaterialBehaviourType, Isotropic, Orthotropic, Undefined)
ENUM(MaterialAspect, Structural, Thermal)

}  // namespace Vantrel::Tarsil::DB
