// What a component bears.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Structure {

ENUM(StructuralType, NonStructural, Beam, Brace, Column, Footing, UnknownFraming)

}  // namespace Vantrel::Tarsil::DB::Structure
