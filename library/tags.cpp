#include "library/tags.h"
#include <algorithm>
#include "runtime/terms/Vocabulary.h"

namespace library {

using namespace Vantrel::Tarsil::DB;

static Vantrel::Arr<Vantrel::Engine::TagNote> notesOf(BuiltInCategory tags) {
  switch (tags) {
    case BuiltInCategory::OST_RebarTags:  // how many of which bars lie how far apart
      return {{.parameterId = BuiltInParameter::REBAR_ELEM_QUANTITY_OF_BARS, .suffix = " x "},
              {.parameterId = BuiltInParameter::ALL_MODEL_TYPE_NAME},
              {.parameterId = BuiltInParameter::REBAR_ELEM_BAR_SPACING, .prefix = " @ "}};
    case BuiltInCategory::OST_AreaReinTags:
      return {{BuiltInParameter::REBAR_SYSTEM_LAYER_SUMMARY_WITH_SPACING}};
    case BuiltInCategory::OST_PathReinTags:
      return {{BuiltInParameter::PATH_REIN_SUMMARY}};
    case BuiltInCategory::OST_PointLoadTags:  // loads have no marks
    case BuiltInCategory::OST_LineLoadTags:
    case BuiltInCategory::OST_AreaLoadTags:
      return {{BuiltInParameter::LOAD_ALL_NON_0_LOADS}};
    default:
      return {{BuiltInParameter::ALL_MODEL_MARK}};
  }
}

std::vector<Tag> allTags() {
  std::vector<Tag> tags{{"Type tag", BuiltInCategory::OST_MultiCategoryTags, {{BuiltInParameter::ALL_MODEL_TYPE_NAME}}},
                        {"Material tag", BuiltInCategory::OST_MaterialTags, {{BuiltInParameter::MATERIAL_NAME}}}};
  for (const BuiltInCategory category : {
#define TAG(category, tags) BuiltInCategory::tags,
#include "runtime/vocabulary/tagCategories.inc"
#undef TAG
       }) {
    if (std::any_of(tags.begin(), tags.end(), [&](const Tag& known) { return known.category == category; })) continue;
    std::string name = infoOf(category)->label;
    name.pop_back();  // "Door tags"
    tags.push_back({name, category, notesOf(category)});
  }
  return tags;
}

}  // namespace library
