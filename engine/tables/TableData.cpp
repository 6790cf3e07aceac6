/*
 * Keeps the grid of a table's section and finds what each cell shows. A cell's own data lies in
 * its row, whose list may be shorter than the number of columns; what the cell leaves open comes
 * from its column. Reading or writing a cell goes through getMergedCell first, which checks the
 * indices and leads to the top left cell of a merged range. Changes leave needsRefresh set.
 * TableData joins four sections and scales their widths together.
 */
#include "engine/tables/TableData.h"
#include <algorithm>
#include <cmath>
#include "foundation/utf8.h"

namespace Vantrel::Engine {

bool TableCellStyle::isPossible() const {
  return isUtf8(fontName) && textSize > 0 && textSize <= 10 && isMember(fontHorizontalAlignment) &&
         isMember(fontVerticalAlignment);
}

// --- its grid

static constexpr int kMostRows = 1'000'000, kMostColumns = 10'000;

void TableSectionData::requireColumn(int nCol) const {
  if (nCol < 0 || nCol >= columns_.size()) throw ArgumentOutOfRangeException("nCol", "The section has no such column.");
}
void TableSectionData::requireRow(int nRow) const {
  if (nRow < 0 || nRow >= rows_.size()) throw ArgumentOutOfRangeException("nRow", "The section has no such row.");
}

static void requireCount(int count, int most) {
  if (count < 0 || count > most)
    throw ArgumentOutOfRangeException("nValue", "It must be from 0 to " + std::to_string(most) + ".");
}
template<class T> static bool shorten(Arr<T>& list, int count) {  // or makes it longer; one by one, too, in good time
  while (list.size() < count) list.appendOne(T());
  const bool isShorter = count < list.size();
  list.resize(count);
  return isShorter;
}
void TableSectionData::setNumberOfColumns(int nValue) {
  requireCount(nValue, kMostColumns);
  needsRefresh = true;
  // New columns need no work on the rows, since ownCell answers for cells beyond the end of a
  // row's list.
  if (!shorten(columns_, nValue)) return;
  for (TableRow& row : rows_)
    if (row.cells->size() > nValue) row.cells.edit([&](Arr<TableCell>& cells) { cells.resize(nValue); });
  // Comes after the lists are cut, so that no cell visited lies in a dropped column.
  cutRanges();
}
void TableSectionData::setNumberOfRows(int nValue) {
  requireCount(nValue, kMostRows);
  needsRefresh = true;
  if (shorten(rows_, nValue)) cutRanges();
}

static TableLength requireLength(double feet, const char* argName) {
  const TableLength length{feet};
  if (!length.isPossible())
    throw ArgumentOutOfRangeException(
        argName, "It must be from " + std::to_string(TableLength::leastPixels) + " pixels to 100 feet.");
  return length;
}
double TableSectionData::getColumnWidth(int nCol) const {
  requireColumn(nCol);
  return columns_[nCol].width.feet;
}
int TableSectionData::getColumnWidthInPixels(int nCol) const { return TableLength{getColumnWidth(nCol)}.pixels(); }
void TableSectionData::setColumnWidth(int nCol, double width) {
  requireColumn(nCol);
  columns_[nCol].width = requireLength(width, "width");
  needsRefresh = true;
}
double TableSectionData::getRowHeight(int nRow) const {
  requireRow(nRow);
  return rows_[nRow].height.feet;
}
int TableSectionData::getRowHeightInPixels(int nRow) const { return TableLength{getRowHeight(nRow)}.pixels(); }
void TableSectionData::setRowHeight(int nRow, double height) {
  requireRow(nRow);
  rows_[nRow].height = requireLength(height, "height");
  needsRefresh = true;
}

double TableSectionData::getWidth() const {
  double sum = 0;
  for (const TableColumn& column : columns_) sum += column.width.feet;
  return sum;
}
double TableSectionData::getHeight() const {
  double sum = 0;
  for (const TableRow& row : rows_) sum += row.height.feet;
  return sum;
}
bool TableSectionData::canScale(double factor) const {
  return std::all_of(columns_.begin(), columns_.end(),
                     [&](const TableColumn& c) { return TableLength{c.width.feet * factor}.isPossible(); });
}
void TableSectionData::scale(double factor) {
  // Checks nothing itself: setWidth asks canScale of every section first. Row heights stay as they
  // are.
  for (TableColumn& column : columns_) column.width.feet *= factor;
  needsRefresh = true;
}

// --- its cells

const TableCell& TableSectionData::ownCell(int nRow, int nCol) const {
  static const TableCell silent;
  const Arr<TableCell>& cells = *rows_[nRow].cells;
  return nCol < cells.size() ? cells[nCol] : silent;
}
template<class F> void TableSectionData::changeCell(int nRow, int nCol, F f) {
  // A range is written through its top left cell: with rows 0 to 1 and columns 2 to 3 merged, a
  // text set at (1, 3) goes into (0, 2), where getCell looks for it, too.
  const TableMergedCell range = getMergedCell(nRow, nCol);
  rows_[range.top].cells.edit([&](Arr<TableCell>& cells) {
    // The list grows to all columns at once, so later writes in this row find their cell.
    if (cells.size() <= range.left) cells.resize(columns_.size());
    f(cells[range.left]);
  });
  needsRefresh = true;
}
template<class F> void TableSectionData::changeColumn(int nCol, F f) {
  requireColumn(nCol);
  // The column's cell comes with true, then each row's own cell with false, so that a caller can
  // set the column and make the rows follow it again. Rows with shorter lists have nothing to
  // reset.
  f(columns_[nCol].cell, true);
  for (TableRow& row : rows_)
    if (nCol < row.cells->size()) row.cells.edit([&](Arr<TableCell>& cells) { f(cells[nCol], false); });
  needsRefresh = true;
}

CellType TableSectionData::getCellType(int nRow, int nCol) const {
  const TableMergedCell range = getMergedCell(nRow, nCol);
  // This is the cell's own type and may be Inherited, where getCell goes on to the column.
  return ownCell(range.top, range.left).type;
}
const TableCell& TableSectionData::getCell(int nRow, int nCol) const {
  const TableMergedCell range = getMergedCell(nRow, nCol);
  const TableCell& own = ownCell(range.top, range.left);
  // The column is that of the range's left edge, not nCol: for column 3 in a range that starts at
  // 2, column 2 answers.
  return own.type == CellType::Inherited ? columns_[range.left].cell : own;
}
const TableCell& TableSectionData::getCell(int nCol) const {
  requireColumn(nCol);
  return columns_[nCol].cell;
}
const TableCellStyle& TableSectionData::getTableCellStyle(int nRow, int nCol) const {
  const TableMergedCell range = getMergedCell(nRow, nCol);
  const TableCell& own = ownCell(range.top, range.left);
  // Goes by the style alone, not the type: a cell with its own text can still look like its
  // column.
  return own.style ? *own.style : *columns_[range.left].cell.style;
}

void TableSectionData::setCellText(int nRow, int nCol, const std::string& text) {
  changeCell(nRow, nCol, [&](TableCell& cell) {
    cell.type = CellType::Text;
    cell.text = text;
  });
}
static void requireType(CellType type) {
  if (!isMember(type)) throw ArgumentOutOfRangeException("type", "There is no such type of cells.");
}
void TableSectionData::setCellType(int nRow, int nCol, CellType type) {
  requireType(type);
  changeCell(nRow, nCol, [&](TableCell& cell) { cell.type = type; });
}
void TableSectionData::setCellType(int nCol, CellType type) {
  requireType(type);
  // getCell stops at the column, so Inherited would lead nowhere there.
  if (type == CellType::Inherited) throw ArgumentException("A column has nobody to inherit from.", "type");
  changeColumn(nCol, [&](TableCell& cell, bool all) { cell.type = all ? type : CellType::Inherited; });
}
void TableSectionData::setContent(int nRow, int nCol, CellType type, const TableContent& content) {
  changeCell(nRow, nCol, [&](TableCell& cell) {
    cell.type = type;
    cell.content = content;
  });
}
void TableSectionData::setContent(int nCol, CellType type, const TableContent& content) {
  changeColumn(nCol, [&](TableCell& cell, bool all) {
    cell.type = all ? type : CellType::Inherited;
    cell.content = all ? Shared(content) : Shared<TableContent>();
  });
}

static Shared<TableCellStyle> requireStyle(const TableCellStyle& style) {
  if (!style.isPossible())
    throw ArgumentException("No cell can look like that: see its text size and alignment.", "Style");
  return style;
}
void TableSectionData::setCellStyle(int nRow, int nCol, const TableCellStyle& style) {
  // The style is checked while the lambda is made, before changeCell touches anything.
  changeCell(nRow, nCol, [shared = requireStyle(style)](TableCell& cell) { cell.style = shared; });
}
void TableSectionData::setCellStyle(int nCol, const TableCellStyle& style) {
  changeColumn(nCol, [shared = requireStyle(style)](TableCell& cell, bool all) {
    cell.style = all ? shared : Shared<TableCellStyle>();
  });
}
void TableSectionData::setCellStyle(const TableCellStyle& style) {
  // Checked here as well, so that a section without columns also refuses an impossible style.
  requireStyle(style);
  for (int column = 0; column < columns_.size(); ++column) setCellStyle(column, style);
}

// --- merged cells

TableMergedCell TableSectionData::getMergedCell(int nRow, int nCol) const {
  requireRow(nRow);
  requireColumn(nCol);
  const Shared<TableMergedCell>& range = ownCell(nRow, nCol).merged;
  // A stored range counts only if it lies within the section and holds this cell; otherwise the
  // cell is a range of its own. Callers can therefore use the corners as indices.
  return range && isWhole(*range) && range->holds(nRow, nCol) ? *range : TableMergedCell{nRow, nCol, nRow, nCol};
}
bool TableSectionData::isWhole(const TableMergedCell& range) const {
  return range.top >= 0 && range.left >= 0 && range.top <= range.bottom && range.left <= range.right &&
         range.bottom < rows_.size() && range.right < columns_.size();
}

// Its cells are one from now on; a single one stands alone.
void TableSectionData::fillRange(const TableMergedCell& range) {
  // A single cell gets no range at all, which is how setMergedCell takes an old merge apart.
  const Shared<TableMergedCell> as = range.isSingle() ? Shared<TableMergedCell>() : Shared(range);
  for (int row = range.top; row <= range.bottom; ++row)
    rows_[row].cells.edit([&](Arr<TableCell>& cells) {
      if (cells.size() <= range.right) cells.resize(columns_.size());
      for (int column = range.left; column <= range.right; ++column) cells[column].merged = as;
    });
}
void TableSectionData::setMergedCell(int nRow, int nCol, const TableMergedCell& mergedCell) {
  // All that can be refused is checked before the first change, so a refusal leaves the section as
  // it was.
  const TableMergedCell before = getMergedCell(nRow, nCol);
  if (!isWhole(mergedCell) || !mergedCell.holds(nRow, nCol))
    throw ArgumentOutOfRangeException("mergedCell", "The section has no such cells, or they are not around this one.");
  for (int row = mergedCell.top; row <= mergedCell.bottom; ++row)
    for (int column = mergedCell.left; column <= mergedCell.right; ++column) {
      const TableMergedCell other = getMergedCell(row, column);
      // Another range must be covered whole, and as ranges are rectangles, two corners tell. With
      // columns 2 to 3 of a row merged, its cell in column 0 cannot be merged over columns 0 to 2,
      // but can over 0 to 3.
      if (!(other == before) &&
          !(mergedCell.holds(other.top, other.left) && mergedCell.holds(other.bottom, other.right)))
        throw ArgumentException("Some of these cells are merged with others.", "mergedCell");
    }
  // The old range goes first, as the new one may be smaller: from columns 0 to 3 down to 0 to 1,
  // the cells in 2 and 3 become single again.
  for (int row = before.top; row <= before.bottom; ++row)
    for (int column = before.left; column <= before.right; ++column) fillRange({row, column, row, column});
  fillRange(mergedCell);
  needsRefresh = true;
}

// Ranges end where the section does now.
void TableSectionData::cutRanges() {
  for (int row = 0; row < rows_.size(); ++row)
    for (int column = 0; column < rows_[row].cells->size(); ++column) {
      // A copy, since fillRange replaces the range in the cell. With 4 columns left, a range of
      // columns 2 to 5 ends at 3; all its remaining cells get that at once, so the loop finds them
      // whole and skips them.
      TableMergedCell range = *ownCell(row, column).merged;
      if (isWhole(range)) continue;
      range.bottom = std::min(range.bottom, rows_.size() - 1);
      range.right = std::min(range.right, columns_.size() - 1);
      fillRange(range);
    }
}

// --- the table

const TableSectionData* TableData::getSectionData(SectionType section) const {
  switch (section) {
    case SectionType::Header:
      return &header;
    case SectionType::Body:
      return &body;
    case SectionType::Summary:
      return &summary;
    case SectionType::Footer:
      return &footer;
    case SectionType::None:
      break;
  }
  return nullptr;
}
double TableData::getWidth() const {
  return std::max({header.getWidth(), body.getWidth(), summary.getWidth(), footer.getWidth()});
}
void TableData::setWidth(double nNewWidth) {
  // The widest section gets the new width and the others keep their proportion: from 4 feet to 6
  // the factor is 1.5, and a section of 2 feet becomes 3.
  const double factor = nNewWidth / getWidth();
  TableSectionData* const sections[] = {&header, &body, &summary, &footer};
  // Dividing by a width of 0 gives infinity or NaN, and both fail here. Every section is asked
  // before the first is scaled, so all change or none.
  if (!(factor > 0 && factor < HUGE_VAL) ||  // a table without columns has no width
      !std::all_of(std::begin(sections), std::end(sections), [&](auto* section) { return section->canScale(factor); }))
    throw ArgumentOutOfRangeException("nNewWidth", "No table of these columns can have that width.");
  for (TableSectionData* section : sections) section->scale(factor);
}

}  // namespace Vantrel::Engine
