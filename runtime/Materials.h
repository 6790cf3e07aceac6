// The vocabularies of materials.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(MaterialBehaviourType, Isotropic, Orthotropic, Undefined)

}  // namespace Vantrel::Tarsil::DB
