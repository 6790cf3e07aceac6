/*
 * Reads and sets the subcategory that an element of a family names in one of its parameters. Both
 * directions refuse a document that has no owner family. Setting also checks the id against the
 * subcategories of the family's own category, and only then hands the write to change.
 */
#include "interface/DB/families/subcategory.h"
#include "engine/categories/Category.h"
#include "engine/families/Family.h"

namespace Vantrel::Tarsil {

using Exceptions::InvalidOperationException;

DB::ElementId getElementSubCategory(const eng::Element& e, DB::BuiltInParameter parameter) {
  if (!eng::getOwnerFamily(e.document()))
    throw InvalidOperationException("This property can only be accessed in a family document.");
  const eng::ParameterValue value = eng::getParameterValue(e, parameter);
  // A parameter that holds something other than an id is an error, not an element without
  // subcategory. An id is returned as it is, even an invalid one.
  const auto* id = std::get_if<DB::ElementId>(&value);
  if (!id) throw InvalidOperationException("Cannot get the BuiltInParameter " + nameOf(parameter) + ".");
  return *id;
}

void setElementSubCategory(const eng::Element& e, DB::BuiltInParameter parameter, DB::ElementId subcategory) {
  const eng::Family* family = eng::getOwnerFamily(e.document());
  if (!family) throw InvalidOperationException("This property can only access in family document.");
  const auto category = eng::Category::find(e.document(), family->category);
  if (!category) throw InvalidOperationException("Cannot access the SubCategories.");
  const std::vector<DB::ElementId> possible = category->getSubcategories();
  if (std::find(possible.begin(), possible.end(), subcategory) == possible.end())
    throw InvalidOperationException("The input subcategory is illegal.");
  change(e.document(), "SubCategory setting failed.", [&] { return setParameterValue(e, parameter, subcategory); });
}

}  // namespace Vantrel::Tarsil
