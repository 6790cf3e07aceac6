// Views that show a table: sections of rows and columns about one element. Lengths are feet on paper.
#pragma once
#include "interface/DB/views/View.h"
#include "runtime/enumerations/Tables.h"

namespace Vantrel::Engine {
class TableData;
class TableSectionData;
class TableView;
}
namespace Vantrel::Tarsil::DB {

class TableCellCalculatedValueData;
class TableCellCombinedParameterData;
class TableCellStyle;
class TableMergedCell;
class TableSectionData;

// Schedules of panels are the only ones: PanelScheduleView::CreateInstanceView makes them. Other tables are drawn, of
// lines and texts.
class TableView : public View {
public:
  using Engine = Vantrel::Engine::TableView;
  using View::View;
  ElementId get_TargetId() const;  // the element that the table is about
  void set_TargetId(ElementId targetId);
  int get_MinimumColumnWidth() const;  // in pixels, as the next
  int get_MinimumRowHeight() const;
  bool IsOkToEditParam(SectionType sectionType, int nRow, int nCol) const;
  std::vector<ElementId> GetAvailableParameterCategories(SectionType typeSection, int nLogRow) const;
  std::vector<ElementId> GetAvailableParameters(int categoryId) const;
  String GetCalculatedValueName(SectionType sectionType, int nRow, int nCol) const;  // empty: the cell has none
  String GetCalculatedValueText(SectionType sectionType, int nRow, int nCol) const;
};

class TableData : public Tarsil::PartOf<TableData, TableView> {
public:
  using Engine = Vantrel::Engine::TableData;
  using PartOf::PartOf;
  bool get_FreezeColumnsAndRows() const;  // the header stays in sight
  void set_FreezeColumnsAndRows(bool freezeColumnsAndRows);
  int get_NumberOfSections() const;
  double get_Width() const;
  void set_Width(double nNewWidth);  // all columns grow or shrink alike
  int get_WidthInPixels() const;
  bool IsEqual(const Ref<TableData>& OtherElem) const;
  Ref<TableSectionData> GetSectionData(int nIndex) const;  // in the order of SectionType
};

// Where a cell is named by its column alone, the column is meant with all its cells. What a cell shows is what it was
// told last. Merged cells are one: that in their upper left corner.
class TableSectionData : public Tarsil::PartOf<TableSectionData, TableView, SectionType> {
public:
  using Engine = Vantrel::Engine::TableSectionData;
  using PartOf::PartOf;
  bool get_HideSection() const;
  void set_HideSection(bool hideSection);
  bool get_NeedsRefresh() const;  // it has changed; whoever shows it sets it back
  void set_NeedsRefresh(bool needsRefresh);
  int get_NumberOfColumns() const;
  void set_NumberOfColumns(int nValue);
  int get_NumberOfRows() const;
  void set_NumberOfRows(int nValue);
  double GetColumnWidth(int nCol) const;
  int GetColumnWidthInPixels(int nCol) const;
  void SetColumnWidth(int nCol, double width);
  void SetColumnWidthInPixels(int nCol, int width);
  double GetRowHeight(int nRow) const;
  int GetRowHeightInPixels(int nRow) const;
  void SetRowHeight(int nRow, double height);
  void SetRowHeightInPixels(int nRow, int height);

  String GetCellText(int nRow, int nCol) const;  // also of a cell that shows parameters, as they are now
  void SetCellText(int nRow, int nCol, const String& text);
  Ref<TableMergedCell> GetMergedCell(int nRow, int nCol) const;  // the cell alone when it is not merged
  void SetMergedCell(int nRow, int nCol, const Ref<TableMergedCell>& mergedCell);
  void MergeCells(const Ref<TableMergedCell>& mergedCell);
  Ref<TableCellStyle> GetTableCellStyle(int nRow, int nCol) const;
  void SetCellStyle(const Ref<TableCellStyle>& Style);  // of all cells
  void SetCellStyle(int nCol, const Ref<TableCellStyle>& Style);
  void SetCellStyle(int nRow, int nCol, const Ref<TableCellStyle>& Style);

  CellType GetCellType(int nCol) const;
  CellType GetCellType(int nRow, int nCol) const;  // Inherited: as its column
  void SetCellType(int nCol, CellType type);
  void SetCellType(int nRow, int nCol, CellType type);
  ElementId GetCellParamId(int nCol) const;
  ElementId GetCellParamId(int nRow, int nCol) const;
  ElementId GetCellCategoryId(int nCol) const;
  ElementId GetCellCategoryId(int nRow, int nCol) const;
  void SetCellParamIdAndCategoryId(int nCol, ElementId paramId, ElementId categoryId);
  void SetCellParamIdAndCategoryId(int nRow, int nCol, ElementId paramId, ElementId categoryId);
  Ref<TableCellCalculatedValueData> GetCellCalculatedValue(int nCol) const;  // null: there is none
  Ref<TableCellCalculatedValueData> GetCellCalculatedValue(int nRow, int nCol) const;
  void SetCellCalculatedValue(int nCol, const Ref<TableCellCalculatedValueData>& pCalcValue);
  void SetCellCalculatedValue(int nRow, int nCol, const Ref<TableCellCalculatedValueData>& pCalcValue);
  std::vector<Ref<TableCellCombinedParameterData>> GetCellCombinedParameters(int nCol) const;
  std::vector<Ref<TableCellCombinedParameterData>> GetCellCombinedParameters(int nRow, int nCol) const;
  void SetCellCombinedParameters(int nCol, const std::vector<Ref<TableCellCombinedParameterData>>& paramData);
  void SetCellCombinedParameters(int nRow, int nCol, const std::vector<Ref<TableCellCombinedParameterData>>& paramData);
};

}  // namespace Vantrel::Tarsil::DB
