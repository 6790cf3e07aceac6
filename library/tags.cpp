#include "library/tags.h"
#include <algorithm>
#include "runtime/terms/Vocabulary.h"

namespace library {

using namespace Vantrel::Tarsil::DB;

// Loads have no marks: their tags say how large they are.
static BuiltInParameter saidOf(BuiltInCategory tags) {
  using enum BuiltInCategory;
  const bool isOfLoads = tags == OST_PointLoadTags || tags == OST_LineLoadTags || tags == OST_AreaLoadTags;
  return isOfLoads ? BuiltInParameter::LOAD_ALL_NON_0_LOADS : BuiltInParameter::ALL_MODEL_MARK;
}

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
    tags.push_back({name, category, saidOf(category)});
  }
  return tags;
}

}  // namespace library
