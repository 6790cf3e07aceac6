// The vocabularies of families.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// What users click to flip a component, drawn in the family: double arrows flip, single ones turn it by half.
ENUM(ControlShape, VerticalArrow, HorizontalArrow, DoubleVerticalArrow, DoubleHorizontalArrow)
ENUM(FamilyHostingBehavior, None, Wall, Floor, Ceiling, Roof, Face)

}  // namespace Vantrel::Tarsil::DB
