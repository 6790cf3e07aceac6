/*
 * Gives access to a table in three layers: the view, its data, and the sections that hold rows,
 * columns and cells. TableData::GetSectionData makes a section object from the owner and a section
 * number; from there, reads go to the engine through engine(this) and changes through set or edit.
 * Cell members come with a column alone or with a row and a column, and templates with a parameter
 * pack serve both forms. Styles, merged ranges and cell contents leave as copies, so a caller
 * changes one and then passes it to the matching setter.
 */
#include "interface/DB/tables/TableView.h"
#include "engine/tables/TableView.h"
#include "interface/core/Call.h"
#include "interface/DB/tables/TableCells.h"

namespace Vantrel::Tarsil::DB {

// --- TableView

ElementId TableView::get_TargetId() const { return get<&Engine::targetId>(this); }
// The getter reads targetId, but the write goes through the engine's setTargetId and not straight
// to that member.
void TableView::set_TargetId(ElementId targetId) { set<&Engine::setTargetId>(this, ARG(targetId)); }
int TableView::get_MinimumColumnWidth() const {
  return call([&] { return engine(this).getMinimumColumnWidth(); });
}
int TableView::get_MinimumRowHeight() const {
  return call([&] { return engine(this).getMinimumRowHeight(); });
}
bool TableView::IsOkToEditParam(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return engine(this).isOkToEditParam(sectionType, nRow, nCol); });
}
std::vector<ElementId> TableView::GetAvailableParameterCategories(SectionType typeSection, int nLogRow) const {
  return call([&] { return engine(this).getAvailableParameterCategories(typeSection, nLogRow); });
}
// Takes a bare int, although GetAvailableParameterCategories returns ElementId values, so a caller
// has to convert between the two.
std::vector<ElementId> TableView::GetAvailableParameters(int categoryId) const {
  return call([&] { return engine(this).getAvailableParameters(categoryId); });
}
String TableView::GetCalculatedValueName(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return engine(this).getCalculatedValueName(sectionType, nRow, nCol); });
}
String TableView::GetCalculatedValueText(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return engine(this).getCalculatedValueText(sectionType, nRow, nCol); });
}

// --- TableData

bool TableData::get_FreezeColumnsAndRows() const { return get<&Engine::freezeColumnsAndRows>(this); }
void TableData::set_FreezeColumnsAndRows(bool freezeColumnsAndRows) {
  set<&Engine::freezeColumnsAndRows>(this, ARG(freezeColumnsAndRows));
}
int TableData::get_NumberOfSections() const {
  return call([&] { return engine(this).numberOfSections; });
}
double TableData::get_Width() const { return get<&Engine::getWidth>(this); }
void TableData::set_Width(double nNewWidth) { set<&Engine::setWidth>(this, ARG(nNewWidth)); }
int TableData::get_WidthInPixels() const { return get<&Engine::getWidthInPixels>(this); }
// The comparison runs on the engine object of the owner, and call turns the other wrapper into the
// engine object that isEqual expects.
bool TableData::IsEqual(const Ref<TableData>& OtherElem) const {
  return call(
      this, [&](const Engine& other) { return engine(owner()).isEqual(other); }, ARG(OtherElem));
}
Ref<TableSectionData> TableData::GetSectionData(int nIndex) const {
  return call([&] {
    // The cast to SectionType below would accept any number, so the range is checked first. With
    // three sections, 0 to 2 pass, while -1 and 3 throw.
    if (nIndex < 0 || nIndex >= engine(this).numberOfSections)
      throw Exceptions::ArgumentOutOfRangeException("nIndex", "The table has no such section.");
    // The section gets the same owner as this object, and the index doubles as the SectionType
    // value; the enumerators therefore have to follow the order of the sections.
    return New<TableSectionData>(owner(), SectionType(nIndex));
  });
}

// --- TableSectionData: its grid

bool TableSectionData::get_HideSection() const { return get<&Engine::hideSection>(this); }
void TableSectionData::set_HideSection(bool hideSection) { set<&Engine::hideSection>(this, ARG(hideSection)); }
bool TableSectionData::get_NeedsRefresh() const { return get<&Engine::needsRefresh>(this); }
void TableSectionData::set_NeedsRefresh(bool needsRefresh) { set<&Engine::needsRefresh>(this, ARG(needsRefresh)); }
int TableSectionData::get_NumberOfColumns() const { return get<&Engine::getNumberOfColumns>(this); }
void TableSectionData::set_NumberOfColumns(int nValue) { set<&Engine::setNumberOfColumns>(this, ARG(nValue)); }
int TableSectionData::get_NumberOfRows() const { return get<&Engine::getNumberOfRows>(this); }
void TableSectionData::set_NumberOfRows(int nValue) { set<&Engine::setNumberOfRows>(this, ARG(nValue)); }
double TableSectionData::GetColumnWidth(int nCol) const {
  return call([&] { return engine(this).getColumnWidth(nCol); });
}
// Pixel sizes come from separate engine functions, here and in the row members; nothing in this
// layer converts between the two units.
int TableSectionData::GetColumnWidthInPixels(int nCol) const {
  return call([&] { return engine(this).getColumnWidthInPixels(nCol); });
}
void TableSectionData::SetColumnWidth(int nCol, double width) {
  set<&Engine::setColumnWidth>(this, ARG(nCol), ARG(width));
}
void TableSectionData::SetColumnWidthInPixels(int nCol, int width) {
  set<&Engine::setColumnWidthInPixels>(this, ARG(nCol), ARG(width));
}
double TableSectionData::GetRowHeight(int nRow) const {
  return call([&] { return engine(this).getRowHeight(nRow); });
}
int TableSectionData::GetRowHeightInPixels(int nRow) const {
  return call([&] { return engine(this).getRowHeightInPixels(nRow); });
}
void TableSectionData::SetRowHeight(int nRow, double height) {
  set<&Engine::setRowHeight>(this, ARG(nRow), ARG(height));
}
void TableSectionData::SetRowHeightInPixels(int nRow, int height) {
  set<&Engine::setRowHeightInPixels>(this, ARG(nRow), ARG(height));
}

// --- its cells

String TableSectionData::GetCellText(int nRow, int nCol) const {
  // Unlike the other cell getters, this one asks the engine object of the owner and names the
  // section by key(). SetCellText writes to the section's own engine object.
  return call([&] { return engine(owner()).getCellText(key(), nRow, nCol); });
}
void TableSectionData::SetCellText(int nRow, int nCol, const String& text) {
  set<&Engine::setCellText>(this, ARG(nRow), ARG(nCol), ARG(text));
}
// The result is a copy: changing its corners does nothing to the table until it goes back through
// SetMergedCell or MergeCells.
Ref<TableMergedCell> TableSectionData::GetMergedCell(int nRow, int nCol) const {
  return call([&] { return copyOut<TableMergedCell>(engine(this).getMergedCell(nRow, nCol)); });
}
void TableSectionData::SetMergedCell(int nRow, int nCol, const Ref<TableMergedCell>& mergedCell) {
  set<&Engine::setMergedCell>(this, ARG(nRow), ARG(nCol), ARG(mergedCell));
}
void TableSectionData::MergeCells(const Ref<TableMergedCell>& mergedCell) {
  set<&Engine::mergeCells>(this, ARG(mergedCell));
}
// Changing one trait of a cell takes three steps: get the style here, set the property on the
// copy, and pass the copy to SetCellStyle with the same row and column.
Ref<TableCellStyle> TableSectionData::GetTableCellStyle(int nRow, int nCol) const {
  return call([&] { return copyOut<TableCellStyle>(engine(this).getTableCellStyle(nRow, nCol)); });
}

// The members below name a column, or a row and a column.
template<class... At> static void setStyle(TableSectionData* in, const Arg<Ref<TableCellStyle>>& style, At... at) {
  // The pack stands last in the parameter list so that it can be deduced, but is expanded before
  // the style, as the engine expects: SetCellStyle(2, 5, style) becomes setCellStyle(2, 5, s). Row
  // comes before column throughout.
  call([&](const eng::TableCellStyle& s) { edit(in)->setCellStyle(at..., s); }, style);
}
// Here the pack is empty, so the engine gets a style with no row or column.
void TableSectionData::SetCellStyle(const Ref<TableCellStyle>& Style) { setStyle(this, ARG(Style)); }
void TableSectionData::SetCellStyle(int nCol, const Ref<TableCellStyle>& Style) { setStyle(this, ARG(Style), nCol); }
void TableSectionData::SetCellStyle(int nRow, int nCol, const Ref<TableCellStyle>& Style) {
  setStyle(this, ARG(Style), nRow, nCol);
}

CellType TableSectionData::GetCellType(int nCol) const {
  return call([&] { return engine(this).getCellType(nCol); });
}
CellType TableSectionData::GetCellType(int nRow, int nCol) const {
  return call([&] { return engine(this).getCellType(nRow, nCol); });
}
// Passes a type and no content. The parameter, calculated value and combined parameter setters
// below pass both in one setContent call, so they need no SetCellType beforehand.
void TableSectionData::SetCellType(int nCol, CellType type) {
  call([&] { edit(this)->setCellType(nCol, type); });
}
void TableSectionData::SetCellType(int nRow, int nCol, CellType type) {
  call([&] { edit(this)->setCellType(nRow, nCol, type); });
}

// Returns a reference into what the cell points to. Callers take what they need from it inside the
// same call and let no reference out.
template<class... At> static const eng::TableContent& contentOf(const TableSectionData* in, At... at) {
  return *engine(in).getCell(at...).content;
}

ElementId TableSectionData::GetCellParamId(int nCol) const {
  // A lambda without a declared return type returns by value, so the id is copied before the
  // reference to the content goes away.
  return call([&] { return contentOf(this, nCol).paramId; });
}
ElementId TableSectionData::GetCellParamId(int nRow, int nCol) const {
  return call([&] { return contentOf(this, nRow, nCol).paramId; });
}
ElementId TableSectionData::GetCellCategoryId(int nCol) const {
  return call([&] { return contentOf(this, nCol).categoryId; });
}
ElementId TableSectionData::GetCellCategoryId(int nRow, int nCol) const {
  return call([&] { return contentOf(this, nRow, nCol).categoryId; });
}
// Shared by both forms of SetCellParamIdAndCategoryId. The two ids have the same type, so the
// compiler will not notice if they are swapped; parameter comes first, then category, all the way
// down.
template<class... At> static void setParameter(TableSectionData* in, const Arg<ElementId>& paramId,
                                               const Arg<ElementId>& categoryId, At... at) {
  call(
      [&](ElementId param, ElementId category) {
        // The content is built anew with just the two ids filled in, so calculated or combined
        // parts from before are not carried over. Designated initializers must keep the order in
        // which TableContent declares its fields.
        edit(in)->setContent(at..., CellType::Parameter, eng::TableContent{.paramId = param, .categoryId = category});
      },
      paramId, categoryId);
}
void TableSectionData::SetCellParamIdAndCategoryId(int nCol, ElementId paramId, ElementId categoryId) {
  setParameter(this, ARG(paramId), ARG(categoryId), nCol);
}
void TableSectionData::SetCellParamIdAndCategoryId(int nRow, int nCol, ElementId paramId, ElementId categoryId) {
  setParameter(this, ARG(paramId), ARG(categoryId), nRow, nCol);
}

using Calculated = TableCellCalculatedValueData;
// A cell without a calculated value gives null, which callers must test for. The engine keeps a
// sequence, but only its first entry is read, matching setCalculated, which stores exactly one.
static Ref<Calculated> calculatedOf(const eng::TableContent& content) {
  return content.calculated.empty() ? nullptr : copyOut<Calculated>(content.calculated[0]);
}
Ref<Calculated> TableSectionData::GetCellCalculatedValue(int nCol) const {
  return call([&] { return calculatedOf(contentOf(this, nCol)); });
}
Ref<Calculated> TableSectionData::GetCellCalculatedValue(int nRow, int nCol) const {
  return call([&] { return calculatedOf(contentOf(this, nRow, nCol)); });
}
template<class... At> static void setCalculated(TableSectionData* in, const Arg<Ref<Calculated>>& value, At... at) {
  call(
      [&](const eng::TableCellCalculatedValueData& v) {
        // The braces around v make a sequence of one, the entry that calculatedOf later reads as
        // calculated[0].
        edit(in)->setContent(at..., CellType::CalculatedValue, eng::TableContent{.calculated = {v}});
      },
      value);
}
void TableSectionData::SetCellCalculatedValue(int nCol, const Ref<Calculated>& pCalcValue) {
  setCalculated(this, ARG(pCalcValue), nCol);
}
void TableSectionData::SetCellCalculatedValue(int nRow, int nCol, const Ref<Calculated>& pCalcValue) {
  setCalculated(this, ARG(pCalcValue), nRow, nCol);
}

using CombinedList = std::vector<Ref<TableCellCombinedParameterData>>;
// Keeps the order of the parts, which matters because each part carries the separator that stands
// before the next. A cell with no parts gives an empty list, not null.
static CombinedList combinedOf(const eng::TableContent& content) {
  CombinedList all;
  for (const auto& part : content.combined) all.push_back(copyOut<TableCellCombinedParameterData>(part));
  return all;
}
CombinedList TableSectionData::GetCellCombinedParameters(int nCol) const {
  return call([&] { return combinedOf(contentOf(this, nCol)); });
}
CombinedList TableSectionData::GetCellCombinedParameters(int nRow, int nCol) const {
  return call([&] { return combinedOf(contentOf(this, nRow, nCol)); });
}
// Here call passes the list on as wrappers, not as engine structs, so stored has to convert it
// before it can become content.
template<class... At> static void setCombined(TableSectionData* in, const Arg<CombinedList>& parts, At... at) {
  call(
      [&](const CombinedList& list) {
        // The whole list is replaced. To change one part, fetch the list with
        // GetCellCombinedParameters, change that entry and pass the full list back; passing the
        // one part alone would drop the others.
        edit(in)->setContent(at..., CellType::CombinedParameter, eng::TableContent{.combined = stored(list)});
      },
      parts);
}
void TableSectionData::SetCellCombinedParameters(int nCol, const CombinedList& paramData) {
  setCombined(this, ARG(paramData), nCol);
}
void TableSectionData::SetCellCombinedParameters(int nRow, int nCol, const CombinedList& paramData) {
  setCombined(this, ARG(paramData), nRow, nCol);
}

}  // namespace Vantrel::Tarsil::DB
