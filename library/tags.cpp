/*
 * Builds the list of tags, each with a name, a category and the notes it shows. allTags begins
 * with two tags whose notes are given on the spot, adds one for each category of the vocabulary
 * list that is not there yet, with the notes that notesOf chooses, and ends with the further tags
 * for ducts and pipes. The order counts: a known category is passed over, so if addRunTags came
 * earlier, ducts and pipes would lose the tags of their size.
 */
#include "library/tags.h"
#include <algorithm>
#include "runtime/terms/Vocabulary.h"

namespace library {

using namespace Vantrel::Tarsil::DB;

// Chooses by the category of the tag, not of the tagged element. The notes stand in reading order,
// and prefix and suffix bring their own spaces: 8 bars of a type named T12 begin as "8 x T12". A
// category without a case here shows the mark.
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
    case BuiltInCategory::OST_LightingFixtureTags:  // "P1-3"
    case BuiltInCategory::OST_ElectricalFixtureTags:
      return {{.parameterId = BuiltInParameter::QYN_ELEC_CIRCUIT_PANEL_PARAM, .suffix = "-"},
              {.parameterId = BuiltInParameter::QYN_ELEC_CIRCUIT_NUMBER}};
    case BuiltInCategory::OST_ElectricalEquipmentTags:
      return {{BuiltInParameter::QYN_ELEC_PANEL_NAME}};
    case BuiltInCategory::OST_WireTags:
      return {{BuiltInParameter::QYN_WIRE_CIRCUIT_DESCRIPTION}};
    case BuiltInCategory::OST_DuctTags:
    case BuiltInCategory::OST_FlexDuctTags:
    case BuiltInCategory::OST_DuctFittingTags:
    case BuiltInCategory::OST_PipeTags:
    case BuiltInCategory::OST_FlexPipeTags:
    case BuiltInCategory::OST_PipeFittingTags:
    case BuiltInCategory::OST_CableTrayTags:
    case BuiltInCategory::OST_CableTrayFittingTags:
    case BuiltInCategory::OST_ConduitTags:
    case BuiltInCategory::OST_ConduitFittingTags:
      return {{BuiltInParameter::QYN_CALCULATED_SIZE}};
    case BuiltInCategory::OST_DuctTerminalTags:
      return {{BuiltInParameter::QYN_DUCT_FLOW_PARAM}};
    default:
      return {{BuiltInParameter::ALL_MODEL_MARK}};
  }
}

// Beside their size, runs tell what flows in them, to which system they belong, and how low they lie.
static void addRunTags(std::vector<Tag>& tags) {
  using enum BuiltInParameter;
  // One plain note for each tag. There is no look at known categories here, so several tags can
  // share OST_DuctTags.
  const auto add = [&](const char* name, BuiltInCategory category, BuiltInParameter says) {
    tags.push_back({name, category, {{says}}});
  };
  add("Duct flow tag", BuiltInCategory::OST_DuctTags, QYN_DUCT_FLOW_PARAM);
  add("Duct system tag", BuiltInCategory::OST_DuctTags, QYN_SYSTEM_NAME_PARAM);
  add("Duct elevation tag", BuiltInCategory::OST_DuctTags, QYN_DUCT_BOTTOM_ELEVATION);
  add("Pipe flow tag", BuiltInCategory::OST_PipeTags, QYN_PIPE_FLOW_PARAM);
  add("Pipe system tag", BuiltInCategory::OST_PipeTags, QYN_SYSTEM_NAME_PARAM);
  add("Pipe invert tag", BuiltInCategory::OST_PipeTags, QYN_PIPE_INVERT_ELEVATION);
}

std::vector<Tag> allTags() {
  std::vector<Tag> tags{{"Type tag", BuiltInCategory::OST_MultiCategoryTags, {{BuiltInParameter::ALL_MODEL_TYPE_NAME}}},
                        {"Material tag", BuiltInCategory::OST_MaterialTags, {{BuiltInParameter::MATERIAL_NAME}}}};
  for (const BuiltInCategory category : {
// Takes the second name of each row, the tag category, and drops the first.
#define TAG(category, tags) BuiltInCategory::tags,
#include "runtime/vocabulary/tagCategories.inc"
#undef TAG
       }) {
    // The first tag of a category stays: a category that is listed twice, or is set above, gives
    // no second one.
    if (std::any_of(tags.begin(), tags.end(), [&](const Tag& known) { return known.category == category; })) continue;
    // A listed category needs an entry whose label is a plural: cutting its last letter leaves
    // "Door tag".
    std::string name = infoOf(category)->label;
    name.pop_back();  // "Door tags"
    tags.push_back({name, category, notesOf(category)});
  }
  addRunTags(tags);
  return tags;
}

}  // namespace library
