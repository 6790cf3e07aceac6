// The vocabulary of curtain walls.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(CurtainGridAlignType, NoJustify, Beginning, Center, End)

}  // namespace Vantrel::Tarsil::DB
