// A table on paper: its sections one below the other, each cell with its text, its ground and its borders.
#include "engine/tables/drawTable.h"
#include <algorithm>
#include <cmath>
#include <map>
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/fonts/Font.h"
#include "engine/fonts/fontFiles.h"
#include "engine/styles/GStyleElem.h"
#include "engine/tables/TableView.h"

namespace Vantrel::Engine {

using geo::Vec2;

namespace {

// The v axis points up the paper, so min is the lower left corner and max the upper right.
struct Box {
  Vec2 min, max;
};

// How much smaller than their styles say texts are: the same in all cells over the same columns.
using Shares = std::map<std::pair<int, int>, double>;

// Draws one piece of a section. Where several pieces share a Shares map, measure must run on each
// of them before draw runs on any, or their texts would differ in size. The view, the paper and
// the row list are only referred to and must outlive the drawer.
class SectionDrawer {
  const TableView& view_;
  const SectionType type_;
  const TableSectionData& section_;
  Drawing& paper_;
  const std::span<const int> shown_;    // rows
  // columns_ is indexed by column number, but rows_ by position in shown_, and its values descend.
  std::vector<double> columns_, rows_;  // where they begin, and where the last one ends

  const TableCellStyle& styleAt(int row, int column) const { return section_.getTableCellStyle(row, column); }

  // Of two cells that meet, the one that names a style says how the line between them looks.
  void border(Vec2 from, Vec2 to, ElementId first, ElementId second) {
    // When both cells name a line style, the first one wins. Ids that find no GStyleElem fall
    // through to pen 1.
    const ADocument& document = view_.document();
    const auto* style = document.find<GStyleElem>(first);
    if (!style) style = document.find<GStyleElem>(second);
    paper_.line(style ? Pen{.width = widthOfPen(style->pen), .color = style->color} : Pen{.width = widthOfPen(1)},
                {from, to});
  }

  void ground(const Box& box, std::uint32_t color) {
    // White counts as no ground: what is already on the paper is not covered.
    if (color == 0xFFFFFF) return;
    const geo::Region area{{{box.min}, {{box.max.u, box.min.v}}, {box.max}, {{box.min.u, box.max.v}}}, {}};
    paper_.area({.color = color}, std::span(&area, 1));
  }

  struct Room {
    Vec2 along, up, middle;
    double width, height;  // as the text runs
  };
  static Room roomIn(const Box& box, const TableCellStyle& style) {
    const double angle = style.textOrientation * geo::kPi / 180;
    const Vec2 along{std::cos(angle), std::sin(angle)}, size = box.max - box.min;
    // Steep text takes its width from the box's height. At 90 degrees, a box 1 wide and 3 high
    // with text size 0.1 gives along (0, 1), up (-1, 0), width 2.9 and height 0.9. In a narrow box
    // the width can fall below zero, which the callers test for.
    const bool isUpright = std::abs(along.v) > std::abs(along.u);
    return {along,
            {-along.v, along.u},
            (box.min + box.max) * 0.5,
            (isUpright ? size.v : size.u) - style.textSize,
            (isUpright ? size.u : size.v) - style.textSize};
  }
  static Font::Block lay(const Room& room, const std::string& text, const TableCellStyle& style, double share) {
    return Font::find(style.fontName, style.fontBold)
        .fit(text, room.width, room.height, style.textSize * share, style.textSize / 8);
  }

  void write(const Box& box, const std::string& text, const TableCellStyle& style, double smaller) {
    const Room room = roomIn(box, style);
    if (text.empty() || room.width <= 0) return;
    const Font& font = Font::find(style.fontName, style.fontBold);
    const auto [letter, lines, step, used] = lay(room, text, style, smaller);
    const double share = style.fontHorizontalAlignment == HorizontalAlignmentStyle::Left     ? 0
                         : style.fontHorizontalAlignment == HorizontalAlignmentStyle::Center ? 0.5
                                                                                             : 1;
    // The first baseline's distance from the middle of the box, along up. With room height 1, used
    // 0.4 and letter 0.1 it is 0.4 for top, 0.1 for middle and -0.2 for bottom.
    double base = style.fontVerticalAlignment == VerticalAlignmentStyle::Top      ? room.height / 2 - letter
                  : style.fontVerticalAlignment == VerticalAlignmentStyle::Middle ? used / 2 - letter
                                                                                  : used - letter - room.height / 2;
    for (const Font::Line& line : lines) {
      const Vec2 at = room.middle + room.along * (room.width * (share - 0.5)) + room.up * base;
      const std::uint32_t color = style.enabled ? style.textColor : 0x808080;
      paper_.write({at,
                    line.text,
                    letter,
                    std::atan2(room.along.v, room.along.u),
                    share,
                    color,
                    {},
                    font.file().name,
                    font.file().isBold,
                    style.fontItalic,
                    style.fontUnderline});
      base -= step;
    }
  }

  int firstShown(const TableMergedCell& range) const {  // of its columns
    // Columns 1 to 3 with 1 hidden give 2, so a merged cell still appears when its left columns do
    // not show.
    int column = range.left;
    while (column < range.right && !view_.showsColumn(type_, column)) ++column;
    return column;
  }

public:
  // Some of its rows, below each other.
  SectionDrawer(const TableView& view, SectionType type, Drawing& paper, Vec2 upperLeft, std::span<const int> rows)
      : view_(view),
        type_(type),
        section_(view.section(type)),
        paper_(paper),
        shown_(rows),
        columns_{upperLeft.u},
        rows_{upperLeft.v} {
    // A hidden column keeps its entry but adds no width, so column numbers stay valid as indexes:
    // 0.1, hidden, 0.2 from 0 gives 0, 0.1, 0.1, 0.3.
    for (int i = 0; i < section_.getNumberOfColumns(); ++i)
      columns_.push_back(columns_.back() + (view.showsColumn(type, i) ? section_.getColumnWidth(i) : 0));
    for (const int row : rows) rows_.push_back(rows_.back() - section_.getRowHeight(row));
  }

private:
  struct Cell {
    std::size_t first, end;  // of the rows that are shown
    int row, column, lastColumn;
    Box box;
  };
  template<class F> void eachCell(F f) const {  // merged ones once
    const int columns = section_.getNumberOfColumns();
    for (std::size_t i = 0; i < shown_.size(); ++i)
      for (int column = 0; column < columns; ++column) {
        if (!view_.showsColumn(type_, column)) continue;
        const int row = shown_[i];
        const TableMergedCell range = section_.getMergedCell(row, column);
        // A range is taken up at its first shown row in this piece, and end then runs over the
        // shown rows that follow in it. With rows 0, 1, 2, 4, 6 shown and a range over rows 2 to
        // 5, one call covers positions 2 and 3. A range cut between pieces is visited in each.
        const bool isBelow = i > 0 && range.holds(shown_[i - 1], column);
        if (isBelow || column != firstShown(range)) continue;
        std::size_t end = i + 1;
        while (end < shown_.size() && range.holds(shown_[end], column)) ++end;
        f(Cell{i,
               end,
               row,
               column,
               range.right,
               {{columns_[std::size_t(column)], rows_[end]}, {columns_[std::size_t(range.right) + 1], rows_[i]}}});
      }
  }
public:
  void measure(Shares& shares) const {
    eachCell([&](const Cell& cell) {
      const TableCellStyle& style = styleAt(cell.row, cell.column);
      const Room room = roomIn(cell.box, style);
      const std::string text = view_.getCellText(type_, cell.row, cell.column);
      if (text.empty() || room.width <= 0) return;
      // The share starts at 1 and only shrinks. If a text of size 0.01 fits at 0.008, it becomes
      // 0.8, and a later text of size 0.02 is tried at 0.016. The key holds both end columns, so a
      // wide merged cell does not shrink the single cells beneath it.
      double& share = shares.try_emplace({cell.column, cell.lastColumn}, 1).first->second;
      share = std::min(share, lay(room, text, style, share).size / style.textSize);
    });
  }
  void draw(const Shares& shares) {
    eachCell([&](const Cell& cell) {
      const auto& [i, end, row, column, lastColumn, box] = cell;
      const TableCellStyle& style = styleAt(row, column);
      // The ground goes first, as it would cover the text and lines of its cell.
      ground(box, style.backgroundColor);
      const auto share = shares.find({column, lastColumn});
      // No entry means that no cell over exactly these columns had both text and room for it.
      if (share != shares.end()) write(box, view_.getCellText(type_, row, column), style, share->second);
      const Vec2 upperLeft{box.min.u, box.max.v}, lowerRight{box.max.u, box.min.v};
      // Cells draw their upper and left lines, and the others only at the piece's edge, so a
      // shared line is not drawn twice. The neighbour above is the row shown before, which need
      // not be row - 1.
      border(upperLeft, box.max, style.borderTopLineStyle,
             i > 0 ? styleAt(shown_[i - 1], column).borderBottomLineStyle : ElementId());
      border(box.min, upperLeft, style.borderLeftLineStyle,
             column > 0 ? styleAt(row, column - 1).borderRightLineStyle : ElementId());
      if (end == shown_.size()) border(box.min, lowerRight, style.borderBottomLineStyle, {});
      // Positions are compared, not column numbers: hidden columns at the right end add no width,
      // so the last one shown still closes the edge.
      if (columns_[std::size_t(lastColumn) + 1] == columns_.back())
        border(lowerRight, box.max, style.borderRightLineStyle, {});
    });
    frame(view_.getBorder(false));
  }
  void frame(ElementId styleId) {
    // Without a style there is no frame at all, whereas border would fall back to pen 1.
    if (!view_.document().find<GStyleElem>(styleId)) return;
    const Vec2 min{columns_[0], rows_.back()}, max{columns_.back(), rows_[0]};
    for (const auto& [from, to] :
         {std::pair(min, Vec2{max.u, min.v}), {{max.u, min.v}, max}, {max, {min.u, max.v}}, {{min.u, max.v}, min}})
      border(from, to, styleId, {});
  }
};

}  // namespace

// --- its sections, one below the other

static std::vector<SectionType> shownOf(const TableView& view) {
  std::vector<SectionType> shown;
  for (const SectionType type : {SectionType::Header, SectionType::Body, SectionType::Summary, SectionType::Footer})
    if (!view.section(type).hideSection) shown.push_back(type);
  return shown;
}

// The pieces of a section, each with its titles.
static std::vector<std::vector<int>> piecesOf(const TableView& view, SectionType type, const TablePieces& pieces) {
  const int count = view.section(type).getNumberOfRows();
  // Even a section without rows yields one piece, which sizeOf and drawTable rely on when they
  // subtract one from the count or divide by it.
  std::vector<std::vector<int>> all(1);
  const bool isCut = type == SectionType::Body;
  for (int row = 0; row < count; ++row) {
    if (!view.showsRow(type, row)) continue;
    // A title row starts no piece, or it would stand in it twice. Ten shown rows with two titles
    // and a cut at 6 give rows 0 to 5, then 0, 1 and 6 to 9.
    if (isCut && findInArr(pieces.firstRows, row) >= 0 && row >= pieces.titles) {
      all.emplace_back();
      for (int title = 0; title < pieces.titles; ++title)
        if (view.showsRow(type, title)) all.back().push_back(title);
    }
    all.back().push_back(row);
  }
  return all;
}

static constexpr double kBetweenPieces = 5 * kMillimetre;

// Pieces stand side by side, so three of width 0.5 take 1.5 and two gaps, while the tallest alone
// sets the height.
static Vec2 sizeOf(const TableView& view, SectionType type, std::span<const std::vector<int>> pieces) {
  const TableSectionData& section = view.section(type);
  double width = 0, height = 0;
  for (int column = 0; column < section.getNumberOfColumns(); ++column)
    if (view.showsColumn(type, column)) width += section.getColumnWidth(column);
  for (const std::vector<int>& rows : pieces) {
    double own = 0;
    for (const int row : rows) own += section.getRowHeight(row);
    height = std::max(height, own);
  }
  return {width * double(pieces.size()) + kBetweenPieces * double(pieces.size() - 1), height};
}
Vec2 sizeOfTable(const TableView& view, const TablePieces& pieces) {
  Vec2 size;
  for (const SectionType type : shownOf(view)) {
    const Vec2 own = sizeOf(view, type, piecesOf(view, type, pieces));
    size.u = std::max(size.u, own.u);
    size.v += own.v;
  }
  return size;
}
void drawTable(const TableView& view, Drawing& paper, Vec2 lowerLeft, const TablePieces& pieces) {
  const Vec2 size = sizeOfTable(view, pieces);
  // The caller gives the lower left corner but sections are stacked from the top down, so the full
  // height is needed first.
  double top = lowerLeft.v + size.v;
  for (const SectionType type : shownOf(view)) {
    const std::vector<std::vector<int>> all = piecesOf(view, type, pieces);
    const Vec2 own = sizeOf(view, type, all);
    // One more gap makes the pieces equal steps of width and gap: three of width 2 with gap 1 take
    // 8, and (8 + 1) / 3 = 3.
    const double step = (own.u + kBetweenPieces) / double(all.size());
    std::vector<SectionDrawer> drawers;
    for (std::size_t i = 0; i < all.size(); ++i)
      drawers.emplace_back(view, type, paper, Vec2{lowerLeft.u + step * double(i), top}, all[i]);
    // Shared by the pieces of one section and new for the next, so a long header text does not
    // shrink the body.
    Shares shares;
    for (const SectionDrawer& drawer : drawers) drawer.measure(shares);
    for (SectionDrawer& drawer : drawers) drawer.draw(shares);
    top -= own.v;
  }
  if (const auto* style = view.document().find<GStyleElem>(view.getBorder(true)))
    paper.line({.width = widthOfPen(style->pen), .color = style->color},
               {lowerLeft, lowerLeft + Vec2{size.u, 0}, lowerLeft + size, lowerLeft + Vec2{0, size.v}, lowerLeft});
}

// --- as a view

void TableView::aim(Look& look) const {
  // The origin is the table's lower left corner, matching the one drawOwn passes to drawTable.
  look.min = {};
  look.max = sizeOfTable(*this);
  look.scale = 1;
}
std::optional<geo::Outline> TableView::getDraftOutline() const {
  const Vec2 size = sizeOfTable(*this);
  // A table with no shown rows or columns covers no area and so has no outline.
  if (size.u <= 0 || size.v <= 0) return {};
  return geo::Outline{{}, {size.u, size.v, 0}};
}
void TableView::drawOwn(Notes& notes) const { drawTable(*this, notes.paper, {}); }

}  // namespace Vantrel::Engine
