/*
 * Turns a view or a sheet into a page, and a page into one drawing. takePage() reads what is
 * needed from the document: for a sheet its frame and a scene for each viewport, for another view
 * that scene alone. draw() then works from the page without asking the document, places the
 * pictures first and lays the frame over them. An empty number marks the view that is the page by
 * itself and gets no title.
 */
#include "engine/views/Page.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/draw.h"
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/fonts/Font.h"
#include "engine/parameters/parameters.h"
#include "engine/views/Sheet.h"
#include "engine/views/takeScene.h"

namespace Vantrel::Engine {

using geo::Vec2;

static constexpr double mm = kMillimetre;

// What the project is called, or else its file.
static std::string titleOf(const ADocument& document) {
  // The first name that is a text and not empty wins; a missing element or an empty name leads on
  // to the file name.
  for (const auto* list : document.elements().listsOf(ElementId(BuiltInCategory::OST_ProjectInformation)))
    for (const ElementId id : *list) {
      const Element* info = document.find(id);
      const ParameterValue name = info ? getParameterValue(*info, BuiltInParameter::PROJECT_NAME) : ParameterValue();
      if (const auto* text = std::get_if<std::string>(&name); text && !text->empty()) return *text;
    }
  return document.getFileName();
}

// Broken between its words, in the middle of its field.
static void writeIn(Drawing& paper, Vec2 min, Vec2 max, const std::string& text, double size) {
  const Font::Block block = Font::find("").fit(text, max.u - min.u, max.v - min.v, size, 1 * mm);
  Vec2 at{min.u, (min.v + max.v + block.height) / 2 - block.size};
  for (const Font::Line& line : block.lines) {
    paper.write({at, line.text, block.size});
    at.v -= block.step;
  }
}

// The usual one, for those of which only the size is known.
static void drawTitleBlock(Drawing& paper, const DBViewDrafting& sheet) {
  constexpr double border = 10 * mm, binding = 20 * mm;
  constexpr double wide = 120 * mm, high = 24 * mm, numberWide = 32 * mm;
  const auto frame = [&](Vec2 min, Vec2 max, int pen) {
    paper.line({widthOfPen(pen)}, {min, {max.u, min.v}, max, {min.u, max.v}, min});
  };
  // On paper of 420 by 297 mm the corner is at 410, 10 and the left end at 290, 10; the number
  // takes the strip from 378 to 410, and the other texts run from 294 to 376.
  const Vec2 corner{paper.width - border, border}, left = corner - Vec2{wide, 0};
  frame({binding, border}, {paper.width - border, paper.height - border}, 7);
  frame(left, corner + Vec2{0, high}, 5);
  frame(corner - Vec2{numberWide, 0}, corner + Vec2{0, high}, 3);
  const double begin = left.u + 4 * mm, end = corner.u - numberWide - 2 * mm, middle = left.v + 11 * mm;
  writeIn(paper, {begin, middle}, {end, left.v + high - 1 * mm}, titleOf(sheet.document()), 4 * mm);
  writeIn(paper, {begin, left.v + 1 * mm}, {end, middle}, sheet.name, 3 * mm);
  paper.write({corner + Vec2{-numberWide / 2, 9 * mm}, sheet.number, 6 * mm, 0, 0.5});
}

// Under the picture: a number in a circle, the view's name, and its scale below a line.
static void writeTitle(Drawing& paper, const Page::Placed& view) {
  constexpr double radius = 4.5 * mm;
  Notes notes(view.scene.look, paper, {});
  const bool hasDatums = notes.isPlan() || notes.isUpright();  // else no grids and levels stand below the picture
  // With datums the circle hangs below the picture's lower edge and touches it; without them its
  // middle is 20 mm above that edge.
  const Vec2 middle = view.at + Vec2{radius + 10 * mm, hasDatums ? -radius : 20 * mm};
  constexpr double letter = 3.5 * mm;
  // The line leaves 2 mm on both sides of the title: one that is 30 mm wide gets 34 mm, a short
  // one still gets 24.
  const double wide = 4 * mm + std::max(20 * mm, Font::find("").widthOf(view.title) * letter);
  notes.circle({widthOfPen(3)}, middle, radius);
  paper.line({widthOfPen(3)}, {middle + Vec2{radius, 0}, middle + Vec2{radius + wide, 0}});
  paper.write({middle - Vec2{0, 1.6 * mm}, view.number, 3.2 * mm, 0, 0.5});
  paper.write({middle + Vec2{radius + 2 * mm, 1.2 * mm}, view.title, letter});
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
    // The offset tells where the view's origin lies, but the page needs the corner: with an origin
    // 50 mm right of the corner, an offset of 200 mm puts the corner at 150 mm.
    const Vec2 at = Vec2{offset.get_X(), offset.get_Y()} - scene.look.onPaper(geo::Vec2());
    page.views.push_back({std::move(scene), at, view.name, v->detailNumber, view.id(), view.hasScale()});
  }
  return page;
}

namespace {
struct LettersTold : Service {
  kvx::set<std::string> all;
};
}  // namespace

// What no font has, is a box on paper. Who hands over the drawing shall know, but once.
static void tellOfUnknownLetters(IApplication& application, const Page& page) {
  std::string fresh;
  const auto read = [&](const std::string& text) {
    // insert() tells whether the letter is new to the set, which the application keeps for later
    // pages too.
    for (const std::string& letter : Font::find("").lettersWithoutFont(text))
      if (application.service<LettersTold>().all.insert(letter).second) fresh += " " + letter;
  };
  for (const Text& text : page.frame.texts) read(text.text);
  for (const Page::Placed& view : page.views) {
    read(view.title);
    for (const Text& text : view.scene.notes.texts) read(text.text);
  }
  if (!fresh.empty())
    application.writeJournal("Drawings show boxes in place of letters that no font here has:" + fresh);
}

Page takePage(const DBView& view, const DBView* settings) {
  Page page;
  if (const auto* sheet = cast<DBViewDrafting>(&view)) page = takeSheet(*sheet, settings);
  else {
    page.views.push_back({takeScene(view, settings ? *settings : view), {}, {}, {}, view.id()});
    page.size = page.views[0].scene.look.paper();
  }
  tellOfUnknownLetters(view.document().application(), page);
  return page;
}

Drawing draw(const Page& page, double dotsPerInch) {
  Drawing paper;
  paper.width = page.size.u, paper.height = page.size.v;
  for (const Page::Placed& view : page.views) {
    // Only a view that is alone gives the drawing its scale; on a sheet each may have another.
    if (view.number.empty()) paper.scale = view.scene.look.scale;
    paper.place(draw(view.scene, dotsPerInch), view.at);
    if (!view.number.empty()) writeTitle(paper, view);
  }
  paper.place(page.frame, {});
  return paper;
}

}  // namespace Vantrel::Engine
