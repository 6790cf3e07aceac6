/*
 * Looks up categories by ElementId, whether they come from the built-in table or were added to the
 * document as a CategoryElem, and gives them their line styles. Category::find sets either info_
 * or own_, and the other methods branch on which of the two is null. addStyles makes the styles as
 * GStyleElem elements of the document; getGStyle finds them again through StylesByCategory, an
 * overview that drops outdated entries while it is searched.
 */
#include "engine/categories/Category.h"
#include <set>
#include "engine/document/names.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

std::optional<Category> Category::find(const ADocument& document, ElementId id) {
  if (const auto* own = document.find<CategoryElem>(id)) return Category(document, id, nullptr, own);
  // An id counts as built in only when no CategoryElem has it. INVALID is sorted out before the
  // table is asked, and an id known to neither gives an empty optional.
  const auto builtIn = BuiltInCategory(id.get_IntegerValue());
  const CategoryInfo* info = builtIn == BuiltInCategory::INVALID ? nullptr : infoOf(builtIn);
  if (!info) return {};
  return Category(document, id, info, nullptr);
}

// A style goes by the name of its category, so the Projection and Cut styles of one category share
// it.
std::string GStyleElem::getName() const {
  const auto category = Category::find(document(), styledCategoryId);
  return category ? category->getName() : std::string();
}

// Reads the table alone, in its order, so subcategories that the document has added cannot turn
// up.
std::vector<ElementId> Category::allOfKind(const ADocument&, CategoryKind kind) {
  std::vector<ElementId> ids;
  for (const CategoryInfo& c : allCategories())
    if (c.kind == kind && c.parent == BuiltInCategory::INVALID && c.id != BuiltInCategory::INVALID) ids.push_back(c.id);
  return ids;
}

// The first row with this label wins. A name that only Hidden categories carry finds nothing.
std::optional<Category> Category::findNamed(const ADocument& document, std::string_view name) {
  for (const CategoryInfo& c : allCategories())
    if (c.kind != CategoryKind::Hidden && c.parent == BuiltInCategory::INVALID && c.label == name)
      return find(document, c.id);
  return {};
}

// A subcategory of the document's own stores no kind and takes its parent's. If the parent cannot
// be found it counts as Hidden, which makes isVisibleToAPI false.
CategoryKind Category::getCategoryType() const {
  if (info_) return info_->kind;
  const auto parent = find(document_, own_->parentId);
  return parent ? parent->getCategoryType() : CategoryKind::Hidden;
}

bool Category::isVisibleToAPI() const {
  const CategoryKind kind = getCategoryType();
  if (kind == CategoryKind::Hidden) return false;
  // Internal categories are seen only if they are built in and take parameters. The document's own
  // have no info_, so below an Internal parent they stay unseen.
  return (info_ && info_->takesParameters()) || kind != CategoryKind::Internal;
}

bool Category::canAddSubcategory() const {
  // info_ is tested first because the rest reads it. This also rules out the document's own
  // subcategories as parents.
  return info_ && !isSubcategory() && info_->id != BuiltInCategory::OST_ImportObjectStyles &&
         info_->kind != CategoryKind::Internal && info_->kind != CategoryKind::Hidden && info_->takesSubcategories();
}

std::vector<ElementId> Category::getSubcategories() const {
  // Top-level rows have INVALID as parent, so an empty id would match them all: hence the second
  // test in the loop. Built-in children come first, then the document's own, with no regard to
  // visibility, unlike in hasSubcategory.
  std::vector<ElementId> ids;
  for (const CategoryInfo& c : allCategories())
    if (ElementId(c.parent) == id_ && !(id_ == ElementId())) ids.push_back(c.id);
  document_.elements().each(classOf<CategoryElem>(), [&](const Element& e) {
    if (static_cast<const CategoryElem&>(e).parentId == id_) ids.push_back(e.id());
  });
  return ids;
}

bool CategoryElem::isNamedAmong(const Element& other) const {
  const auto* sub = cast<CategoryElem>(&other);
  return sub && sub->parentId == parentId;
}
// Drawings have one each, called after their files: several files may have one name.
bool CategoryElem::isSameThingAs(const Element& other) const {
  // The cast relies on the caller to pass another CategoryElem.
  const auto& o = static_cast<const CategoryElem&>(other);
  return parentId == o.parentId && name == o.name && !(parentId == BuiltInCategory::OST_ImportObjectStyles);
}
// A built-in child counts only if add-ins see it; the document's own are asked about afterwards,
// through a sample element.
bool Category::hasSubcategory(const std::string& name) const {
  for (const CategoryInfo& c : allCategories())
    if (ElementId(c.parent) == id_ && c.label == name && find(document_, c.id)->isVisibleToAPI()) return true;
  const Owner<Element> wanted = const_cast<ADocument&>(document_).sample(classOf<CategoryElem>());
  // Must be set before the name is tested, since isNamedAmong compares parents.
  static_cast<CategoryElem&>(*wanted).parentId = id_;
  return !isNameFree(*wanted, name);
}

namespace {
// The styles of each category. Old entries stay until somebody asks for them.
class StylesByCategory final : public Overview {
  using Entry = std::tuple<ElementId, GraphicsStyleType, ElementId>;
  ADocument& document_;
  std::set<Entry> all_;
  ADocument::Heard heard_;
  // The order of the tuple is the order of the search: with category and kind in front, all styles
  // of one such pair lie side by side.
  static Entry entryOf(const GStyleElem& style) { return {style.styledCategoryId, style.kind, style.id()}; }
public:
  explicit StylesByCategory(ADocument& document) : Overview(classOf<GStyleElem>()), document_(document) {
    document.elements().each(classOf<GStyleElem>(), [&](const Element& e) { changed(e); });
  }
  // A style whose category or kind has changed gets a second entry. The first then differs from
  // entryOf, by which find knows it as outdated.
  void changed(const Element& e) override { all_.insert(entryOf(static_cast<const GStyleElem&>(e))); }
  void gone(const Element&) override {}
  const GStyleElem* find(ElementId category, GraphicsStyleType kind) {
    document_.eachNotRenewed(heard_, [&](const Element& e) {
      if (cast<GStyleElem>(&e)) changed(e);
    });
    // Erasing returns the next entry, so the walk can go on. An entry is believed only if its
    // element still exists and still has this category and kind: when a style has moved from one
    // category to another, a search for the former erases the old entry and looks further.
    for (auto i = all_.lower_bound({category, kind, ElementId()}); i != all_.end(); i = all_.erase(i)) {
      if (std::get<0>(*i) != category || std::get<1>(*i) != kind) break;
      if (const auto* style = document_.find<GStyleElem>(std::get<2>(*i)); style && entryOf(*style) == *i) return style;
    }
    return nullptr;
  }
};
}  // namespace

const GStyleElem* Category::getGStyle(GraphicsStyleType kind) const {
  // The method is const, yet asking may change the set inside the overview, hence the cast.
  return const_cast<ADocument&>(document_).overview<StylesByCategory>().find(id_, kind);
}

// How strong the lines of a new document's categories are, where they are not as usual.
struct PenRow {
  BuiltInCategory category;
  int seen, cut;
  std::uint32_t color = 0;
};
// The lowest byte is red, the next green, the highest blue: 0x1414C8 has red 200, green 20 and
// blue 20.
constexpr std::uint32_t kAnalysisBlue = 0xC86400, kLoadRed = 0x1414C8;
static constexpr PenRow usualPens{BuiltInCategory::INVALID, 2, 4};
// Pens for Projection, then for Cut; a row without a colour has 0. The first match is taken, so a
// second row for one category would have no effect.
static constexpr PenRow pens[] = {
    {BuiltInCategory::OST_CurvesWideLines, 5, 5},
    {BuiltInCategory::OST_CurvesMediumLines, 3, 3},
    {BuiltInCategory::OST_CurvesThinLines, 1, 1},
    {BuiltInCategory::OST_Walls, 2, 5},
    {BuiltInCategory::OST_DoorsOpeningProjection, 1, 1},
    {BuiltInCategory::OST_Doors, 1, 3},
    {BuiltInCategory::OST_Windows, 1, 2},
    {BuiltInCategory::OST_Furniture, 1, 2},
    {BuiltInCategory::OST_DuctInsulations, 1, 1},
    {BuiltInCategory::OST_DuctLinings, 1, 1},
    {BuiltInCategory::OST_PipeInsulations, 1, 1},
    {BuiltInCategory::OST_DuctCurvesCenterLine, 1, 1},
    {BuiltInCategory::OST_PipeCurvesCenterLine, 1, 1},
    {BuiltInCategory::OST_Grids, 1, 1},
    {BuiltInCategory::OST_Levels, 1, 1},
    {BuiltInCategory::OST_CLines, 1, 1},
    {BuiltInCategory::OST_Dimensions, 1, 1},
    {BuiltInCategory::OST_TitleBlockWideLines, 7, 7},
    {BuiltInCategory::OST_TitleBlockMediumLines, 5, 5},
    {BuiltInCategory::OST_TitleBlockThinLines, 3, 3},
    // What stands for the analysis lies upon what is built: colours tell it from that.
    {BuiltInCategory::OST_BeamAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_BraceAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_ColumnAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_WallAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_FloorAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_FoundationSlabAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_WallFoundationAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_IsolatedFoundationAnalytical, 3, 3, kAnalysisBlue},
    {BuiltInCategory::OST_AnalyticalNodes, 1, 1, kAnalysisBlue},
    {BuiltInCategory::OST_RigidLinksAnalytical, 3, 3, 0x0070E0},  // orange
    {BuiltInCategory::OST_PointLoads, 1, 1, kLoadRed},
    {BuiltInCategory::OST_LineLoads, 1, 1, kLoadRed},
    {BuiltInCategory::OST_AreaLoads, 1, 1, kLoadRed},
    {BuiltInCategory::OST_BoundaryConditions, 1, 1, 0x207000},  // green
};

// Does not look for styles that exist: callers must know that they are missing. Projection is made
// in every case, Cut only for what is cuttable. Walls have a row and get 2 and 5, a category
// without one gets 2 and 4 from usualPens.
static void addStyles(ADocument& document, ElementId categoryId, bool cuttable) {
  const auto row = std::find_if(std::begin(pens), std::end(pens),
                                [&](const PenRow& r) { return ElementId(r.category) == categoryId; });
  const PenRow& weights = row == std::end(pens) ? usualPens : *row;
  for (const GraphicsStyleType kind : {GraphicsStyleType::Projection, GraphicsStyleType::Cut}) {
    if (kind == GraphicsStyleType::Cut && !cuttable) continue;
    const auto style = document.add<GStyleElem>();
    style->styledCategoryId = categoryId;
    style->kind = kind;
    style->pen = kind == GraphicsStyleType::Cut ? weights.cut : weights.seen;
    style->color = weights.color;
  }
}

ElementId createSubcategory(ADocument& document, ElementId parentId, const std::string& name) {
  const auto made = document.add<CategoryElem>();
  made->name = name;
  made->parentId = parentId;
  // Whether it can be cut comes from the parent, but the pens do not: they are sought by the new
  // id, so a subcategory of Walls gets 2, and 4 if cuttable, instead of 2 and 5. A parent that is
  // not built in has no info, and then no Cut style is made.
  const auto parent = Category::find(document, parentId);
  addStyles(document, made->id(), parent && parent->getCategoryInfo() && parent->getCategoryInfo()->isCuttable());
  return made->id();
}

// Shared by both functions below, so that a family acquires styles for the same kinds of
// categories as a project starts with.
static bool isDrawn(const CategoryInfo& c) {
  return c.kind != CategoryKind::Hidden && c.kind != CategoryKind::Internal;
}
// To be called once for a document: a second call would add each style again.
void addCategoryStyles(ADocument& document) {
  for (const CategoryInfo& c : allCategories())
    if (isDrawn(c)) addStyles(document, c.id, c.isCuttable());
}
void acquireCategoryStyles(ADocument& document, ElementId categoryId) {
  const auto category = Category::find(document, categoryId);
  // Projection stands for both kinds here, because addStyles never leaves it out.
  if (!category || category->getGStyle(GraphicsStyleType::Projection)) return;
  // One pass serves the category and its built-in children. The document's own match no row;
  // createSubcategory gives them their styles.
  for (const CategoryInfo& c : allCategories())
    if (isDrawn(c) && (categoryId == c.id || categoryId == c.parent)) addStyles(document, c.id, c.isCuttable());
}

}  // namespace Vantrel::Engine
