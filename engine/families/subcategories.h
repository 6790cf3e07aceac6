// The categories in which elements of a family are drawn: its own and the subcategories of that.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

bool canDrawIn(const ADocument& family, ElementId categoryId);  // false in a project
// What an element may have there: one of these, or none. Throws for all others.
void requireSubcategory(const ADocument& family, ElementId categoryId);

}  // namespace Vantrel::Engine
