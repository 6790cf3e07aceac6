#include "library/tags.h"
#include <algorithm>
#include "runtime/terms/Vocabulary.h"

namespace library {

using namespace Vantrel::Tarsil::DB;

std::vector<Tag> allTags() {
  std::vector<Tag> tags{{"Type tag", BuiltInCategory::OST_MultiCategoryTags, BuiltInParameter::ALL_MODEL_TYPE_NAME},
                        {"Material tag", BuiltInCategory::OST_MaterialTags, BuiltInParameter::MATERIAL_NAME}};
  for (const BuiltInCategory category : {
#define TAG(category, tags) BuiltInCategory::tags,
#include "runtime/vocabulary/tagCategories.inc"
#undef TAG
       }) {
    if (std::any_of(tags.begin(), tags.end(), [&](const Tag& known) { return known.category == category; })) continue;
    std::string name = infoOf(category)->label;
    name.pop_back();  // "Door tags"
    tags.push_back({name, category, BuiltInParameter::ALL_MODEL_MARK});
  }
  return tags;
}

}  // namespace library
