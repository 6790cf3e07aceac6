#include "engine/views/Sheet.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/views/takeScene.h"

namespace Vantrel::Engine {

using geo::Vec2;

// --- sheets

static constexpr const char* kFirstNumber = "A101";

// With the first number that is free from there on.
static ElementId createNumbered(ADocument& document, bool placeholder) {
  kvx::set<std::string> taken;
  document.elements().each(classOf<DBViewDrafting>(),
                           [&](const Element& e) { taken.insert(static_cast<const DBViewDrafting&>(e).number); });
  const auto isFree = [&](const std::string& number) { return taken.find(number) == taken.end(); };
  const auto sheet = document.add<DBViewDrafting>();
  sheet->name = "Unnamed";
  sheet->isPlaceholder = placeholder;
  sheet->number = isFree(kFirstNumber) ? kFirstNumber : nextName(kFirstNumber, isFree);
  return sheet->id();
}

static bool isTitleBlock(const FamilySymbol& symbol) {
  return symbol.getCategoryId() == ElementId(BuiltInCategory::OST_TitleBlocks);
}

ElementId DBViewDrafting::create(ADocument& document, const FamilySymbol* titleBlock) {
  if (titleBlock && !isTitleBlock(*titleBlock)) return document.add<DBViewDrafting>()->id();  // a sheet without a name
  const ElementId made = createNumbered(document, false);
  document.at<DBViewDrafting>(made).placeTitleBlock(titleBlock);
  return made;
}
ElementId DBViewDrafting::createPlaceholder(ADocument& document) { return createNumbered(document, true); }

void DBViewDrafting::convertToRealSheet(const FamilySymbol* titleBlock) const {
  if (!isPlaceholder) throw InvalidOperationException("The sheet is no placeholder.");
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
}

bool DBViewDrafting::isUniqueSheetNumber(const std::string& wanted) const {
  bool unique = true;
  document().elements().each(classOf<DBViewDrafting>(), [&](const Element& e) {
    unique = unique && (&e == this || static_cast<const DBViewDrafting&>(e).number != wanted);
  });
  return unique;
}

static const FamilySymbol* findTitleBlock(const DBViewDrafting& sheet) {
  for (const Element* e : sheet.document().users<&Element::ownerViewId>(sheet.id())) {
    const auto* placed = cast<FamilyInstance>(e);
    const FamilySymbol* symbol = placed ? placed->getMasterFamilySymbol() : nullptr;
    if (symbol && isTitleBlock(*symbol)) return symbol;
  }
  return nullptr;
}

Vec2 DBViewDrafting::getSize() const {
  const FamilySymbol* block = findTitleBlock(*this);
  return block ? Vec2{block->width, block->height} : Vec2{420 * kMillimetre, 297 * kMillimetre};
}
std::optional<geo::Outline> DBViewDrafting::getDraftOutline() const {
  const Vec2 size = getSize();
  return geo::Outline{{}, {size.u, size.v, 0}};
}

void DBViewDrafting::aim(Look& look) const {
  look.scale = 1;
  look.min = {}, look.max = getSize();
}

void DBViewDrafting::properties(Properties<DBViewDrafting>& p) {
  p.add<&DBViewDrafting::name>(BuiltInParameter::SHEET_NAME);
}

// --- the views on them

const Viewport* findViewport(const DBView& view) {
  const auto all = view.document().users<&Viewport::viewId>(view.id());
  return all.empty() ? nullptr : all[0];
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
  if (!outline) return {};
  kvx::set<std::string> taken;
  for (const Viewport* v : document().users<&Viewport::sheetId>(id())) taken.insert(v->detailNumber);
  int number = 1;
  while (taken.find(std::to_string(number)) != taken.end()) ++number;
  const geo::Vec middle = (outline->min + outline->max) / 2;
  const auto made = document().add<Viewport>();
  made->sheetId = id();
  made->viewId = view.id();
  made->ownerViewId = id();
  made->offset = XYZ(at.u - middle.x, at.v - middle.y, 0);
  made->detailNumber = std::to_string(number);
  return made->id();
}

// --- what is drawn on them

static void drawTitleBlock(Drawing& paper, const DBViewDrafting& sheet) {
  constexpr double mm = kMillimetre, border = 10 * mm, binding = 20 * mm;
  constexpr double wide = 120 * mm, high = 24 * mm, numberWide = 32 * mm;
  const auto frame = [&](Vec2 min, Vec2 max, int pen) {
    paper.line({widthOfPen(pen)}, {min, {max.u, min.v}, max, {min.u, max.v}, min});
  };
  const Vec2 corner{paper.width - border, border}, left = corner - Vec2{wide, 0};
  frame({binding, border}, {paper.width - border, paper.height - border}, 7);
  frame(left, corner + Vec2{0, high}, 5);
  frame(corner - Vec2{numberWide, 0}, corner + Vec2{0, high}, 3);
  paper.write({left + Vec2{4 * mm, 14 * mm}, sheet.document().getFileName(), 4 * mm});
  paper.write({left + Vec2{4 * mm, 5 * mm}, sheet.name, 3 * mm});
  paper.write({corner + Vec2{-numberWide / 2, 9 * mm}, sheet.number, 6 * mm, 0, 0.5});
}

// Under the picture: a number in a circle, the view's name, and its scale below a line.
static void writeTitle(Drawing& paper, const SheetScene::Placed& view) {
  constexpr double mm = kMillimetre, radius = 4.5 * mm;
  const Vec2 middle = view.at + Vec2{radius + 10 * mm, -radius};
  const double wide = std::max(40 * mm, double(view.title.size()) * 2.8 * mm);
  Notes(view.scene.look, paper, {}).circle({widthOfPen(3)}, middle, radius);
  paper.line({widthOfPen(3)}, {middle + Vec2{radius, 0}, middle + Vec2{radius + wide, 0}});
  paper.write({middle - Vec2{0, 1.6 * mm}, view.number, 3.2 * mm, 0, 0.5});
  paper.write({middle + Vec2{radius + 2 * mm, 1.2 * mm}, view.title, 3.5 * mm});
  if (!view.scene.look.eye)
    paper.write(
        {middle + Vec2{radius + 2 * mm, -3.7 * mm}, "1 : " + std::to_string(int(view.scene.look.scale)), kTextHeight});
}

SheetScene takeSheet(const DBViewDrafting& sheet) {
  SheetScene taken;
  taken.frame = takeScene(sheet).notes;
  const Vec2 size = sheet.getSize();
  taken.frame.width = size.u, taken.frame.height = size.v;
  if (findTitleBlock(sheet)) drawTitleBlock(taken.frame, sheet);
  for (const Viewport* v : sheet.document().users<&Viewport::sheetId>(sheet.id())) {
    const auto& view = sheet.document().at<DBView>(v->viewId);
    Scene scene = takeScene(view);
    const Vec2 at = Vec2{v->offset.get_X(), v->offset.get_Y()} + scene.look.min * (1 / scene.look.scale);
    taken.views.push_back({std::move(scene), at, view.name, v->detailNumber});
  }
  return taken;
}

Drawing draw(const SheetScene& sheet) {
  Drawing paper;
  paper.width = sheet.frame.width, paper.height = sheet.frame.height;
  for (const SheetScene::Placed& view : sheet.views) {
    paper.place(draw(view.scene), view.at);
    writeTitle(paper, view);
  }
  paper.place(sheet.frame, {});
  return paper;
}

}  // namespace Vantrel::Engine
