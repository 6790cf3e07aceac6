// How elements of a family are part of its subcategories: a parameter names one. Not for add-ins.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Tarsil {

DB::ElementId getElementSubCategory(const eng::Element& e, DB::BuiltInParameter parameter);  // invalid: of none
// Refuses what is no subcategory of the family's category.
void setElementSubCategory(const eng::Element& e, DB::BuiltInParameter parameter, DB::ElementId subcategory);

}  // namespace Vantrel::Tarsil
