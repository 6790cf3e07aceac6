/*
 * Makes and numbers sheets, finds their title block and size, and stands views on them. A sheet
 * does not list its contents: a title block is an instance owned by the sheet, and a view stands
 * on it through a viewport that links both, so the methods here look up the users of those ids. A
 * viewport's offset is where the view's origin lies on paper; addView() and getOffsetAt() derive
 * it from the middle of the view's outline. Const methods make their changes through the document.
 */
#include "engine/views/Sheet.h"
#include "engine/checks/warnings.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/elements/Properties.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using geo::Vec2;

// --- sheets

static constexpr const char* kFirstNumber = "A101";

// With the first number that is free from there on.
static ElementId createNumbered(ADocument& document, bool placeholder) {
  const auto sheet = document.add<DBViewDrafting>();
  sheet->name = "Unnamed";
  sheet->isPlaceholder = placeholder;
  numberFrom(*sheet, kFirstNumber);
  return sheet->id();
}

static bool isTitleBlock(const FamilySymbol& symbol) {
  return symbol.getCategoryId() == ElementId(BuiltInCategory::OST_TitleBlocks);
}

ElementId DBViewDrafting::create(ADocument& document, const FamilySymbol* titleBlock) {
  // This returns before the numbering: such a sheet gets neither a number nor a title block.
  if (titleBlock && !isTitleBlock(*titleBlock)) return document.add<DBViewDrafting>()->id();  // a sheet without a name
  const ElementId made = createNumbered(document, false);
  document.at<DBViewDrafting>(made).placeTitleBlock(titleBlock);
  return made;
}
ElementId DBViewDrafting::createPlaceholder(ADocument& document) { return createNumbered(document, true); }

void DBViewDrafting::convertToRealSheet(const FamilySymbol* titleBlock) const {
  if (!isPlaceholder) throw InvalidOperationException("The sheet is no placeholder.");
  // Both checks come before the edit, so a refused call leaves the placeholder as it was. Null
  // passes and gives a sheet without a title block.
  if (titleBlock && !isTitleBlock(*titleBlock))
    throw ArgumentException("The type is no title block.", "titleblockElementId");
  document().edit(*this)->isPlaceholder = false;
  placeTitleBlock(titleBlock);
}

void DBViewDrafting::placeTitleBlock(const FamilySymbol* titleBlock) const {
  if (!titleBlock) return;
  const auto placed = document().add<FamilyInstance>();
  placed->typeId = titleBlock->id();
  placed->ownerViewId = id();
  placed->phaseCreated = placed->designOptionId = {};  // it is drawn here, not built
}

bool DBViewDrafting::isUniqueSheetNumber(const std::string& wanted) const { return isNumberFree(*this, wanted); }

namespace {
class SameSheetNumbers final : public Traces {
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) { return fieldsIn<DBViewDrafting, &DBViewDrafting::number>(c); }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* sheet = cast<DBViewDrafting>(&e);
    // Sheets without a number leave no trace, so several of them do not count as duplicates.
    if (!sheet || sheet->number.empty()) return {};
    // Equal numbers have equal hashes and so fall on the same place, where they meet.
    return Trace{placeOf({std::int64_t(std::hash<std::string>()(sheet->number))})};
  }
};
}  // namespace

// Nobody can give a number that is taken; but two people may give one, each in his copy of the model.
static void checkSheetNumbers(ADocument& document) {
  const auto complete = [&](FailureMessage& message, const Ids& group, const Ids&) {
    message.setDetail("Number: " + document.at<DBViewDrafting>(group[0]).number);
  };
  warnOfMeetings<SameSheetNumbers>(document, BuiltInFailures::SheetFailures::SheetNumberDuplicated, complete);
}
std::span<const Check> DBViewDrafting::getChecks() const {
  static constexpr Check all[]{checkSheetNumbers};
  return all;
}

const FamilySymbol* DBViewDrafting::findTitleBlock() const {
  // The sheet owns other things too, such as viewports; the first instance whose type is a title
  // block counts.
  for (const Element* e : document().users<&Element::ownerViewId>(id())) {
    const auto* placed = cast<FamilyInstance>(e);
    const FamilySymbol* symbol = placed ? placed->getMasterFamilySymbol() : nullptr;
    if (symbol && isTitleBlock(*symbol)) return symbol;
  }
  return nullptr;
}

Vec2 DBViewDrafting::getSize() const {
  const FamilySymbol* block = findTitleBlock();
  const geo::Extent drawn = block ? extentOf(*block) : geo::Extent();
  // Without a block, or with one that draws nothing, the size is zero here and falls through to
  // 420 by 297 mm, as does one that is no more than 1 mm wide or high.
  const geo::Vec size = drawn.isEmpty() ? geo::Vec() : drawn.max - drawn.min;
  const bool isPaper = size.x > kMillimetre && size.y > kMillimetre;  // not a line, as in a family that is just begun
  return isPaper ? Vec2{size.x, size.y} : Vec2{420 * kMillimetre, 297 * kMillimetre};
}
std::optional<geo::Outline> DBViewDrafting::getDraftOutline() const {
  const Vec2 size = getSize();
  return geo::Outline{{}, {size.u, size.v, 0}};
}

void DBViewDrafting::aim(Look& look) const {
  // A sheet is paper already: at scale 1 its picture is as large as the sheet.
  look.scale = 1;
  look.min = {}, look.max = getSize();
}

void DBViewDrafting::setNumber(const std::string& to) {
  if (!isUniqueSheetNumber(to)) throw ArgumentException("Sheet number is already in use", "value");
  number = to;
}
void DBViewDrafting::setName(const std::string& to) {
  if (to.empty() || hasProhibitedChars(to)) throw ArgumentException("A sheet cannot have this name.", "value");
  name = to;
}
void DBViewDrafting::properties(Properties<DBViewDrafting>& p) {
  p.add<&DBViewDrafting::number, &DBViewDrafting::setNumber>(BuiltInParameter::SHEET_NUMBER);
  p.add<&DBViewDrafting::name, &DBViewDrafting::setName>(BuiltInParameter::SHEET_NAME);
  p.add<&DBViewDrafting::getScales>(BuiltInParameter::SHEET_SCALE);
}

// That of its views; each view tells its own where they differ.
std::string DBViewDrafting::getScales() const {
  kvx::set<int> ratios;
  for (const Viewport* v : document().users<&Viewport::sheetId>(id()))
    if (const auto& view = document().at<DBView>(v->viewId); view.hasScale()) ratios.insert(view.scale.ratio);
  // Views at 100 and 100 give "1 : 100", views at 50 and 100 "As indicated", and a sheet without
  // scaled views an empty text.
  if (ratios.size() > 1) return "As indicated";
  return ratios.empty() ? "" : "1 : " + std::to_string(*ratios.begin());
}

// --- the views on them

const Viewport* findViewport(const DBView& view) {
  const auto all = view.document().users<&Viewport::viewId>(view.id());
  return all.empty() ? nullptr : all[0];
}

// Texts have their size on paper: so the outline is measured at the scale that it has.
XYZ Viewport::getOffsetAt(int ratio) const {
  const auto& view = document().at<DBView>(viewId);
  const auto outline = view.hasScale() && ratio != view.scale.ratio ? view.getDraftOutline() : std::nullopt;
  if (!outline) return offset;
  // The middle's distance from the origin changes with the scale, and the offset makes up for it.
  // From 1 : 100 to 1 : 50 the factor is 1 - 100 / 50 = -1: a middle 80 mm from the origin moves
  // to 160 mm, so the origin goes back by 80 mm.
  const double smaller = 1 - double(view.scale.ratio) / ratio;
  const geo::Vec moved = (outline->min + outline->max) / 2 * smaller;
  return offset + XYZ(moved.x, moved.y, 0);
}
void keepMiddle(const DBView& view, int ratio) {
  const Viewport* here = findViewport(view);
  // After the change of scale both ratios would be equal and the offset would stay, so this has to
  // come first.
  if (here && ratio != view.scale.ratio) view.document().edit(*here)->offset = here->getOffsetAt(ratio);
}

// Only the shift in the plane of the sheet is taken; turning and height are dropped.
void Viewport::transform(const geo::Trf& by) { offset = offset + XYZ(by.origin.x, by.origin.y, 0); }

void Viewport::setDetailNumber(const std::string& to) {
  if (to.empty() || !isNumberFree(*this, to))
    throw ArgumentException("The sheet has another view with this number.", "value");
  detailNumber = to;
}
void Viewport::properties(Properties<Viewport>& p) {
  p.add<&Viewport::detailNumber, &Viewport::setDetailNumber>(BuiltInParameter::VIEWPORT_DETAIL_NUMBER);
}
void DBView::setDetailNumber(const std::string& to) {
  // A view on no sheet has no number to set: the call then does nothing.
  if (const Viewport* here = findViewport(*this)) document().edit(*here)->setDetailNumber(to);
}

std::optional<std::string> DBView::getDetailNumber() const {
  const Viewport* here = findViewport(*this);
  return here ? std::optional(here->detailNumber) : std::nullopt;
}
std::optional<std::string> DBView::getSheetNumberOfView() const {
  const Viewport* here = findViewport(*this);
  return here ? std::optional(document().at<DBViewDrafting>(here->sheetId).number) : std::nullopt;
}
std::optional<std::string> DBView::getSheetNameOfView() const {
  const Viewport* here = findViewport(*this);
  return here ? std::optional(document().at<DBViewDrafting>(here->sheetId).name) : std::nullopt;
}

std::vector<ElementId> DBViewDrafting::getViewIds() const {
  kvx::set<ElementId> ids;
  for (const Viewport* v : document().users<&Viewport::sheetId>(id())) ids.insert(v->viewId);
  return {ids.begin(), ids.end()};
}

ElementId DBViewDrafting::addView(const DBView& view, Vec2 at) const {
  const std::optional<geo::Outline> outline = view.getDraftOutline();
  // Without an outline there is no middle to place: the empty id is returned before anything is
  // added.
  if (!outline) return {};
  const geo::Vec middle = (outline->min + outline->max) / 2;
  const auto made = document().add<Viewport>();
  made->sheetId = id();
  made->viewId = view.id();
  made->ownerViewId = id();
  // The offset belongs to the origin, not to the middle: for a middle at 60, 40 that shall lie at
  // 210, 150, it is 150, 110.
  made->offset = XYZ(at.u - middle.x, at.v - middle.y, 0);
  numberFrom(*made, "1");
  return made->id();
}

}  // namespace Vantrel::Engine
