// The vocabularies of tables.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(SectionType, None = -1, Header, Body, Summary, Footer)
ENUM(CellType, Text, Graphic, Parameter, Inherited, CombinedParameter,
     CalculatedValue)  // Inherited: as its column says
ENUM(HorizontalAlignmentStyle, Left, Center, Right)
ENUM(VerticalAlignmentStyle, Top, Middle = 4, Bottom = 8)

}  // namespace Vantrel::Tarsil::DB
