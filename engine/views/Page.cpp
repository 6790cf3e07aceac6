#include "engine/views/Page.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/draw.h"
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/parameters/parameters.h"
#include "engine/views/Sheet.h"
#include "engine/views/takeScene.h"

namespace Vantrel::Engine {

using geo::Vec2;

static constexpr double mm = kMillimetre;

// What the project is called, or else its file.
static std::string titleOf(const ADocument& document) {
  for (const auto* list : document.elements().listsOf(ElementId(BuiltInCategory::OST_ProjectInformation)))
    for (const ElementId id : *list) {
      const Element* info = document.find(id);
      const ParameterValue name = info ? getParameterValue(*info, BuiltInParameter::PROJECT_NAME) : ParameterValue();
      if (const auto* text = std::get_if<std::string>(&name); text && !text->empty()) return *text;
    }
  return document.getFileName();
}

// The usual one, for those of which only the size is known.
static void drawTitleBlock(Drawing& paper, const DBViewDrafting& sheet) {
  constexpr double border = 10 * mm, binding = 20 * mm;
  constexpr double wide = 120 * mm, high = 24 * mm, numberWide = 32 * mm;
  const auto frame = [&](Vec2 min, Vec2 max, int pen) {
    paper.line({widthOfPen(pen)}, {min, {max.u, min.v}, max, {min.u, max.v}, min});
  };
  const Vec2 corner{paper.width - border, border}, left = corner - Vec2{wide, 0};
  frame({binding, border}, {paper.width - border, paper.height - border}, 7);
  frame(left, corner + Vec2{0, high}, 5);
  frame(corner - Vec2{numberWide, 0}, corner + Vec2{0, high}, 3);
  paper.write({left + Vec2{4 * mm, 14 * mm}, titleOf(sheet.document()), 4 * mm});
  paper.write({left + Vec2{4 * mm, 5 * mm}, sheet.name, 3 * mm});
  paper.write({corner + Vec2{-numberWide / 2, 9 * mm}, sheet.number, 6 * mm, 0, 0.5});
}

// Under the picture: a number in a circle, the view's name, and its scale below a line.
static void writeTitle(Drawing& paper, const Page::Placed& view) {
  constexpr double radius = 4.5 * mm;
  Notes notes(view.scene.look, paper, {});
  const bool hasDatums = notes.isPlan() || notes.isUpright();  // else no grids and levels stand below the picture
  const Vec2 middle = view.at + Vec2{radius + 10 * mm, hasDatums ? -radius : 20 * mm};
  const double wide = 8 * mm + double(std::max<std::size_t>(6, view.title.size())) * 2.8 * mm;
  notes.circle({widthOfPen(3)}, middle, radius);
  paper.line({widthOfPen(3)}, {middle + Vec2{radius, 0}, middle + Vec2{radius + wide, 0}});
  paper.write({middle - Vec2{0, 1.6 * mm}, view.number, 3.2 * mm, 0, 0.5});
  paper.write({middle + Vec2{radius + 2 * mm, 1.2 * mm}, view.title, 3.5 * mm});
  if (view.hasScale)
    paper.write(
        {middle + Vec2{radius + 2 * mm, -3.7 * mm}, "1 : " + std::to_string(int(view.scene.look.scale)), kTextHeight});
}

static Page takeSheet(const DBViewDrafting& sheet, const DBView* settings) {
  Page page{sheet.getSize(), {}, draw(takeScene(sheet))};
  if (const FamilySymbol* block = sheet.findTitleBlock(); block && !isDrawnByFamily(*block))
    drawTitleBlock(page.frame, sheet);
  for (const Viewport* v : sheet.document().users<&Viewport::sheetId>(sheet.id())) {
    const auto& view = sheet.document().at<DBView>(v->viewId);
    Scene scene = takeScene(view, settings ? *settings : view);
    const XYZ offset = settings ? v->getOffsetAt(settings->scale.ratio) : v->offset;
    const Vec2 at = Vec2{offset.get_X(), offset.get_Y()} - scene.look.onPaper(geo::Vec2());
    page.views.push_back({std::move(scene), at, view.name, v->detailNumber, view.id(), view.hasScale()});
  }
  return page;
}

Page takePage(const DBView& view, const DBView* settings) {
  if (const auto* sheet = cast<DBViewDrafting>(&view)) return takeSheet(*sheet, settings);
  Page page;
  page.views.push_back({takeScene(view, settings ? *settings : view), {}, {}, {}, view.id()});
  page.size = page.views[0].scene.look.paper();
  return page;
}

Drawing draw(const Page& page, double dotsPerInch) {
  Drawing paper;
  paper.width = page.size.u, paper.height = page.size.v;
  for (const Page::Placed& view : page.views) {
    if (view.number.empty()) paper.scale = view.scene.look.scale;
    paper.place(draw(view.scene, dotsPerInch), view.at);
    if (!view.number.empty()) writeTitle(paper, view);
  }
  paper.place(page.frame, {});
  return paper;
}

}  // namespace Vantrel::Engine
