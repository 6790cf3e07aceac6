// A table on paper: its sections one below the other, each cell with its text, its ground and its borders.
#include <algorithm>
#include <cmath>
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/fonts/Font.h"
#include "engine/fonts/fontFiles.h"
#include "engine/styles/GStyleElem.h"
#include "engine/tables/TableView.h"

namespace Vantrel::Engine {

using geo::Vec2;

namespace {

struct Box {
  Vec2 min, max;
};

class SectionDrawer {
  const TableView& view_;
  const SectionType type_;
  const TableSectionData& section_;
  Drawing& paper_;
  std::vector<double> columns_, rows_;  // where they begin, and where the last one ends

  const TableCellStyle& styleAt(int row, int column) const { return section_.getTableCellStyle(row, column); }

  // Of two cells that meet, the one that names a style says how the line between them looks.
  void border(Vec2 from, Vec2 to, ElementId first, ElementId second) {
    const ADocument& document = view_.document();
    const auto* style = document.find<GStyleElem>(first);
    if (!style) style = document.find<GStyleElem>(second);
    paper_.line(style ? Pen{.width = widthOfPen(style->pen), .color = style->color} : Pen{.width = widthOfPen(1)},
                {from, to});
  }

  void ground(const Box& box, std::uint32_t color) {
    if (color == 0xFFFFFF) return;
    const geo::Region area{{{box.min}, {{box.max.u, box.min.v}}, {box.max}, {{box.min.u, box.max.v}}}, {}};
    paper_.area({.color = color}, std::span(&area, 1));
  }

  // Broken between its words, and smaller where it would not fit.
  void write(const Box& box, const std::string& text, const TableCellStyle& style) {
    if (text.empty()) return;
    const double angle = style.textOrientation * geo::kPi / 180;
    const Vec2 along{std::cos(angle), std::sin(angle)}, up{-along.v, along.u}, size = box.max - box.min,
                                                                               middle = (box.min + box.max) * 0.5;
    const bool isUpright = std::abs(along.v) > std::abs(along.u);
    const double room = (isUpright ? size.v : size.u) - style.textSize,
                 height = (isUpright ? size.u : size.v) - style.textSize;
    if (room <= 0) return;
    const Font& font = Font::find(style.fontName, style.fontBold);
    double letter = style.textSize, step, used;
    std::vector<Font::Line> lines;
    for (;; letter *= 0.9) {
      lines = font.linesOf(text, room / letter);
      double widest = 0;
      for (const Font::Line& line : lines) widest = std::max(widest, line.width);
      step = font.lineHeight() * letter;
      used = letter + step * double(lines.size() - 1);
      const bool fits = widest * letter <= room + geo::kNear && (lines.size() == 1 || used <= height);
      if (fits || letter < style.textSize / 8) break;
    }
    const double share = style.fontHorizontalAlignment == HorizontalAlignmentStyle::Left     ? 0
                         : style.fontHorizontalAlignment == HorizontalAlignmentStyle::Center ? 0.5
                                                                                             : 1;
    double base = style.fontVerticalAlignment == VerticalAlignmentStyle::Top      ? height / 2 - letter
                  : style.fontVerticalAlignment == VerticalAlignmentStyle::Middle ? used / 2 - letter
                                                                                  : used - letter - height / 2;
    for (const Font::Line& line : lines) {
      const Vec2 at = middle + along * (room * (share - 0.5)) + up * base;
      const std::uint32_t color = style.enabled ? style.textColor : 0x808080;
      paper_.write({at,
                    line.text,
                    letter,
                    angle,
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

public:
  SectionDrawer(const TableView& view, SectionType type, Drawing& paper, double top)
      : view_(view),
        type_(type),
        section_(view.section(type)),
        paper_(paper),
        columns_{0},
        rows_{top} {
    for (int i = 0; i < section_.getNumberOfColumns(); ++i)
      columns_.push_back(columns_.back() + section_.getColumnWidth(i));
    for (int i = 0; i < section_.getNumberOfRows(); ++i) rows_.push_back(rows_.back() - section_.getRowHeight(i));
  }

  void draw() {
    const int columns = section_.getNumberOfColumns(), rows = section_.getNumberOfRows();
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < columns; ++column) {
        const TableMergedCell range = section_.getMergedCell(row, column);
        if (range.top != row || range.left != column) continue;
        const Box box{{columns_[std::size_t(column)], rows_[std::size_t(range.bottom) + 1]},
                      {columns_[std::size_t(range.right) + 1], rows_[std::size_t(row)]}};
        const TableCellStyle& style = styleAt(row, column);
        ground(box, style.backgroundColor);
        write(box, view_.getCellText(type_, row, column), style);
        const Vec2 upperLeft{box.min.u, box.max.v}, lowerRight{box.max.u, box.min.v};
        border(upperLeft, box.max, style.borderTopLineStyle,
               row > 0 ? styleAt(row - 1, column).borderBottomLineStyle : ElementId());
        border(box.min, upperLeft, style.borderLeftLineStyle,
               column > 0 ? styleAt(row, column - 1).borderRightLineStyle : ElementId());
        if (range.bottom + 1 == rows) border(box.min, lowerRight, style.borderBottomLineStyle, {});
        if (range.right + 1 == columns) border(lowerRight, box.max, style.borderRightLineStyle, {});
      }
  }
};

}  // namespace

static std::vector<SectionType> shownOf(const TableView& view) {
  std::vector<SectionType> shown;
  for (const SectionType type : {SectionType::Header, SectionType::Body, SectionType::Summary, SectionType::Footer})
    if (!view.section(type).hideSection) shown.push_back(type);
  return shown;
}
static Vec2 sizeOf(const TableView& view) {
  Vec2 size;
  for (const SectionType type : shownOf(view)) {
    size.u = std::max(size.u, view.section(type).getWidth());
    size.v += view.section(type).getHeight();
  }
  return size;
}

void TableView::aim(Look& look) const {
  look.min = {};
  look.max = sizeOf(*this);
  look.scale = 1;
}
std::optional<geo::Outline> TableView::getDraftOutline() const {
  const Vec2 size = sizeOf(*this);
  if (size.u <= 0 || size.v <= 0) return {};
  return geo::Outline{{}, {size.u, size.v, 0}};
}
void TableView::drawOwn(Notes& notes) const {
  double top = sizeOf(*this).v;
  for (const SectionType type : shownOf(*this)) {
    SectionDrawer(*this, type, notes.paper, top).draw();
    top -= section(type).getHeight();
  }
}

}  // namespace Vantrel::Engine
