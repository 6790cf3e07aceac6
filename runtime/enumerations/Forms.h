// The vocabularies of forms.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(ProfilePlaneLocation, Start, MidPoint, End)  // on a curve of the path that a profile is swept along

}  // namespace Vantrel::Tarsil::DB
