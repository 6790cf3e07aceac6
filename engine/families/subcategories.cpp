/*
 * Tells whether a document's owner family draws in a category, which is the family's own or one
 * directly below it, and throws for callers that need this.
 */
#include "engine/families/subcategories.h"
#include "engine/categories/Category.h"
#include "engine/families/Family.h"

namespace Vantrel::Engine {

bool canDrawIn(const ADocument& document, ElementId categoryId) {
  const Family* family = getOwnerFamily(document);
  const auto wanted = Category::find(document, categoryId);
  return family && wanted && (wanted->id() == family->category || wanted->getParentCategoryId() == family->category);
}
void requireSubcategory(const ADocument& document, ElementId categoryId) {
  // The default id passes, as it names no category.
  if (!(categoryId == ElementId()) && !canDrawIn(document, categoryId))
    throw ArgumentException("The family is not drawn in this category.", "value");
}

}  // namespace Vantrel::Engine
