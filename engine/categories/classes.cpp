/*
 * Hands CategoryElem, the element class of this directory, to addClasses.
 */
#include "engine/categories/Category.h"
#include "engine/elements/addClasses.h"

namespace Vantrel::Engine {
void addCategoryClasses() { addClasses<CategoryElem>(); }
}
