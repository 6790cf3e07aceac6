#include "engine/categories/Category.h"
#include "engine/core/addClasses.h"

namespace Vantrel::Engine {
void addCategoryClasses() { addClasses<CategoryElem>(); }
}
