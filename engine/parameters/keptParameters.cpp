/*
 * Tells which built-in parameters are kept for an element or type of a given category. The rows of
 * kept.inc each name a kind, a category or a wider set of them, and a list of parameters. The
 * answer for each pair of kind and category is gathered from them once and then remembered.
 */
#include "engine/parameters/keptParameters.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

namespace {

bool isTag(ElementId categoryId) {
  using enum BuiltInCategory;
  // TAG picks the second column of the included table, so tag categories added there are covered
  // here without a change.
  static constexpr BuiltInCategory all[]{
      OST_RoomTags, OST_MEPSpaceTags, OST_AreaTags, OST_MultiCategoryTags, OST_MaterialTags, OST_KeynoteTags,
#define TAG(elements, tags) tags,
#include "runtime/vocabulary/tagCategories.inc"
#undef TAG
  };
  return std::any_of(std::begin(all), std::end(all), [&](BuiltInCategory tags) { return categoryId == tags; });
}

struct Keepers {
  ElemOrSymbol kind;
  BuiltInCategory category;  // INVALID: all of the building; OST_Tags: all tags
  std::initializer_list<BuiltInParameter> parameters;

  bool include(ElemOrSymbol which, ElementId categoryId) const {
    if (kind != which) return false;
    if (category == BuiltInCategory::OST_Tags) return isTag(categoryId);
    if (category != BuiltInCategory::INVALID) return categoryId == category;
    // Reached only for rows that mean the whole building: a category that the table does not know
    // is not included.
    const auto* info = infoOf(BuiltInCategory(categoryId.get_IntegerValue()));
    return info && info->kind == Tarsil::DB::CategoryKind::Model;
  }
};

struct InColumn {  // the names in the table's second column
  using enum BuiltInCategory;
  // INVALID and OST_Tags serve as marks for a set of categories, and include() tests for them
  // before it compares ids.
  static constexpr BuiltInCategory Model = INVALID, Tags = OST_Tags;
};

std::span<const Keepers> allKeepers() {
  using enum BuiltInParameter;
  constexpr auto Elements = ElemOrSymbol::Element, Types = ElemOrSymbol::Symbol;
// Turns each row into a Keepers value. The names Elements and Types above are there for its first
// column.
#define KEPT(kind, category, ...) {kind, InColumn::category, {__VA_ARGS__}},
  static constexpr Keepers all[]{
#include "engine/parameters/kept.inc"
  };
#undef KEPT
  return all;
}

}  // namespace

const std::vector<ElementId>& getKeptParameters(ElemOrSymbol kind, ElementId categoryId) {
  // References handed out stay good while others are added, because a std::map does not move its
  // entries.
  static std::map<std::pair<ElemOrSymbol, ElementId>, std::vector<ElementId>> known;
  const auto [place, isNew] = known.try_emplace({kind, categoryId});
  // Several rows may fit, one for the category and one for the whole building, and their lists are
  // joined in the order of the table. When none fits, the empty list is remembered, too.
  if (isNew)
    for (const Keepers& k : allKeepers())
      if (k.include(kind, categoryId))
        place->second.insert(place->second.end(), k.parameters.begin(), k.parameters.end());
  return place->second;
}

const std::vector<ElementId>& getKeptParameters(const Element& e) {
  // The category alone is not enough, since a type and its elements can share one and yet keep
  // different parameters.
  return getKeptParameters(cast<ElementType>(&e) ? ElemOrSymbol::Symbol : ElemOrSymbol::Element, e.getCategoryId());
}

bool keepsParameter(const Element& e, ElementId id) {
  const std::vector<ElementId>& all = getKeptParameters(e);
  return std::find(all.begin(), all.end(), id) != all.end();
}

}  // namespace Vantrel::Engine
