// A table as views show it: four sections, each a grid of cells. Lengths are feet on paper. Rows share what has not
// been changed in them: so a step of undo keeps one row, not the table.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/enumerations/Tables.h"

namespace Vantrel::Engine {

using Tarsil::DB::CellType, Tarsil::DB::HorizontalAlignmentStyle, Tarsil::DB::SectionType,
    Tarsil::DB::VerticalAlignmentStyle;

class TableView;

struct TableLength {  // of a row's height or a column's width
  static constexpr double pixel = 1.0 / (96 * 12);
  static constexpr int leastPixels = 10;
  double feet = 0;
  static constexpr auto members() { return std::tuple(&TableLength::feet); }
  bool isPossible() const { return feet >= (leastPixels - 0.5) * pixel && feet <= 100; }
  int pixels() const { return int(feet / pixel + 0.5); }
};

struct TableCellStyle {
  std::string fontName = "DejaVu Sans";
  double textSize = 3.0 / 32 / 12;  // the height of a line's capitals
  std::uint32_t textColor = 0, backgroundColor = 0xFFFFFF;
  int textOrientation = 0;  // degrees, counterclockwise
  ElementId borderTopLineStyle, borderBottomLineStyle, borderLeftLineStyle, borderRightLineStyle;  // invalid: thin
  bool enabled = true, readOnly = false, fontBold = false, fontItalic = false, fontUnderline = false,
       inactivePhaseload = false;
  HorizontalAlignmentStyle fontHorizontalAlignment = HorizontalAlignmentStyle::Left;
  VerticalAlignmentStyle fontVerticalAlignment = VerticalAlignmentStyle::Middle;
  static constexpr auto members() {
    using S = TableCellStyle;
    return std::tuple(&S::fontName, &S::textSize, &S::textColor, &S::backgroundColor, &S::textOrientation,
                      &S::borderTopLineStyle, &S::borderBottomLineStyle, &S::borderLeftLineStyle,
                      &S::borderRightLineStyle, &S::enabled, &S::readOnly, &S::fontBold, &S::fontItalic,
                      &S::fontUnderline, &S::inactivePhaseload, &S::fontHorizontalAlignment, &S::fontVerticalAlignment);
  }
  bool isPossible() const;
};

struct TableMergedCell {  // the cells from one corner to the other, both included
  int top = 0, left = 0, bottom = 0, right = 0;
  static constexpr auto members() {
    using M = TableMergedCell;
    return std::tuple(&M::top, &M::left, &M::bottom, &M::right);
  }
  bool holds(int row, int column) const { return row >= top && row <= bottom && column >= left && column <= right; }
  bool isPossible() const { return top >= 0 && left >= 0 && top <= bottom && left <= right; }
  bool isSingle() const { return top == bottom && left == right; }
  friend bool operator==(const TableMergedCell&, const TableMergedCell&) = default;
};

struct TableCellCombinedParameterData {  // one of several parameters in a cell
  ElementId categoryId{}, paramId{};
  std::string prefix{}, suffix{};
  std::string separator{};    // before the next one
  std::string sampleValue{};  // where there is no element to ask, as in a template
  static constexpr auto members() {
    using C = TableCellCombinedParameterData;
    return std::tuple(&C::categoryId, &C::paramId, &C::prefix, &C::suffix, &C::separator, &C::sampleValue);
  }
};

struct TableCellCalculatedValueData {  // what comes of the numbers in a column
  enum class Kind { Count, Sum, Average, Least, Greatest };
  std::string name{};
  Kind kind = Kind::Sum;
  SectionType section = SectionType::Body;
  int column = 0;
  const std::string& getName() const { return name; }
  static constexpr auto members() {
    using C = TableCellCalculatedValueData;
    return std::tuple(&C::name, &C::kind, &C::section, &C::column);
  }
};

struct TableContent {  // what a cell shows that has no text of its own
  ElementId paramId{}, categoryId{};
  Arr<TableCellCombinedParameterData> combined{};
  Arr<TableCellCalculatedValueData> calculated{};  // one, or none
  static constexpr auto members() {
    using C = TableContent;
    return std::tuple(&C::paramId, &C::categoryId, &C::combined, &C::calculated);
  }
};

struct TableCell {
  CellType type = CellType::Inherited;
  std::string text{};
  Shared<TableContent> content{};  // as all below: none where its column says it
  Shared<TableCellStyle> style{};
  Shared<TableMergedCell> merged{};  // the same for all cells of the range
  static constexpr auto members() {
    using C = TableCell;
    return std::tuple(&C::type, &C::text, &C::content, &C::style, &C::merged);
  }
};

struct TableColumn {
  TableLength width{1.0 / 12};
  TableCell cell{.type = CellType::Text};  // what holds for all its cells that say nothing else
  static constexpr auto members() { return std::tuple(&TableColumn::width, &TableColumn::cell); }
};
struct TableRow {
  TableLength height{0.25 / 12};
  Shared<Arr<TableCell>> cells{};  // none until one says something
  static constexpr auto members() { return std::tuple(&TableRow::height, &TableRow::cells); }
};

// Where a cell is named by its column alone, the column is meant with all its cells: those that were told otherwise
// follow it again. Rows and columns that are not there are refused.
class TableSectionData {
  Arr<TableColumn> columns_;
  Arr<TableRow> rows_;
  void requireColumn(int nCol) const;
  void requireRow(int nRow) const;
  bool isWhole(const TableMergedCell& range) const;  // all its cells are there
  const TableCell& ownCell(int nRow, int nCol) const;
  template<class F> void changeCell(int nRow, int nCol, F f);
  template<class F> void changeColumn(int nCol, F f);  // f(cell, all): for the column as a whole, and for each cell
  void fillRange(const TableMergedCell& range);
  void cutRanges();
public:
  static const TableSectionData* find(const TableView& owner, SectionType section);  // null for None
  bool hideSection = false;
  bool needsRefresh = false;  // it has changed; whoever shows it sets it back
  static constexpr auto members() {
    using S = TableSectionData;
    return std::tuple(&S::columns_, &S::rows_, &S::hideSection, &S::needsRefresh);
  }

  int getNumberOfColumns() const { return columns_.size(); }
  int getNumberOfRows() const { return rows_.size(); }
  void setNumberOfColumns(int nValue);
  void setNumberOfRows(int nValue);
  double getWidth() const;
  double getHeight() const;
  double getColumnWidth(int nCol) const;
  double getRowHeight(int nRow) const;
  int getColumnWidthInPixels(int nCol) const;
  int getRowHeightInPixels(int nRow) const;
  void setColumnWidth(int nCol, double width);
  void setRowHeight(int nRow, double height);
  void setColumnWidthInPixels(int nCol, int width) { setColumnWidth(nCol, width * TableLength::pixel); }
  void setRowHeightInPixels(int nRow, int height) { setRowHeight(nRow, height * TableLength::pixel); }
  bool canScale(double factor) const;
  void scale(double factor);  // the widths of its columns

  // What a cell says, or its column where it says nothing. Merged cells are one: that in their upper left corner.
  const TableCell& getCell(int nRow, int nCol) const;
  const TableCellStyle& getTableCellStyle(int nRow, int nCol) const;
  TableMergedCell getMergedCell(int nRow, int nCol) const;  // the cell alone when it is not merged
  void mergeCells(const TableMergedCell& mergedCell) { setMergedCell(mergedCell.top, mergedCell.left, mergedCell); }
  void setMergedCell(int nRow, int nCol, const TableMergedCell& mergedCell);  // the cell alone: it stands alone again

  CellType getCellType(int nRow, int nCol) const;  // Inherited: as its column
  CellType getCellType(int nCol) const { return getCell(nCol).type; }
  const TableCell& getCell(int nCol) const;

  // What a cell shows is what it was told last.
  void setCellText(int nRow, int nCol, const std::string& text);
  void setCellType(int nCol, CellType type);
  void setCellType(int nRow, int nCol, CellType type);
  void setContent(int nCol, CellType type, const TableContent& content);
  void setContent(int nRow, int nCol, CellType type, const TableContent& content);
  void setCellStyle(const TableCellStyle& style);
  void setCellStyle(int nCol, const TableCellStyle& style);
  void setCellStyle(int nRow, int nCol, const TableCellStyle& style);
};

class TableData {
public:
  static const TableData* find(const TableView& owner);
  TableSectionData header, body, summary, footer;
  bool freezeColumnsAndRows = false;  // the header stays in sight
  static constexpr auto members() {
    using T = TableData;
    return std::tuple(&T::header, &T::body, &T::summary, &T::footer, &T::freezeColumnsAndRows);
  }
  static constexpr int numberOfSections = 4;
  const TableSectionData* getSectionData(SectionType section) const;  // null for None
  double getWidth() const;                                            // of its widest section
  int getWidthInPixels() const { return TableLength{getWidth()}.pixels(); }
  void setWidth(double nNewWidth);  // all columns grow or shrink alike
};

}  // namespace Vantrel::Engine
