/*
 * Works out what the cells of a table say: their own text, parameters of the one target element,
 * or figures calculated from a column. getCellText picks the way by the cell's type. Display,
 * editing and calculation all ask the virtual getShown for the element, so an override of it
 * reaches all three. Results are read anew from table and document on each call. An unknown
 * section throws, while a missing element gives an empty result.
 */
#include "engine/tables/TableView.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include "engine/document/ADocument.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

// An invalid id is accepted and leaves the view without a target. Any other id is looked up before
// it is stored, so a refused one leaves the old target in place.
void TableView::setTargetId(ElementId id) {
  if (!(id == ElementId()) && !document().find(id))
    throw ArgumentException("The document has no such element.", "targetId");
  targetId = id;
}

const TableSectionData& TableView::section(SectionType section) const {
  if (const TableSectionData* found = table.getSectionData(section)) return *found;
  throw ArgumentOutOfRangeException("sectionType", "Tables have no such section.");
}

// Compares through the runtime description of the field that lies at the address of table. Were
// table no longer among the fields, the answer would be false even for equal contents.
bool TableView::isEqual(const TableData& other) const {
  for (const Field& field : getRuntimeClass().fields)
    if (field.of(*this) == &table) return field.type->equal(&table, &other);
  return false;
}

const TableData* TableData::find(const TableView& owner) { return &owner.table; }
const TableSectionData* TableSectionData::find(const TableView& owner, SectionType section) {
  return owner.table.getSectionData(section);
}

// --- what its cells show

const Element* TableView::getShown(SectionType, int, int, ElementId categoryId) const {
  // By default section, row and column play no part: all cells show the same target. An invalid
  // categoryId fits an element of whatever category.
  const Element* target = document().find(targetId);
  return target && (categoryId == ElementId() || target->getCategoryId() == categoryId) ? target : nullptr;
}
std::string TableView::getParameterText(SectionType type, int nRow, int nCol, ElementId categoryId,
                                        ElementId paramId) const {
  const Element* element = getShown(type, nRow, nCol, categoryId);
  return element ? getValueText(*element, paramId) : std::string();
}

std::string TableView::getCellText(SectionType type, int nRow, int nCol) const {
  const TableCell& cell = section(type).getCell(nRow, nCol);
  const auto textOf = [&](const auto& shown) {
    return getParameterText(type, nRow, nCol, shown.categoryId, shown.paramId);
  };
  switch (cell.type) {
    case CellType::Text:
      return cell.text;
    case CellType::Parameter:
      return textOf(*cell.content);
    case CellType::CombinedParameter: {
      std::string all, separator;
      // The separator written is that of the last part that had text. A with "-", an empty part
      // with "/" and then C give "A-C", so none is left leading, doubled or trailing.
      for (const TableCellCombinedParameterData& part : cell.content->combined) {
        const std::string text = textOf(part);
        if (text.empty()) continue;  // with all that stands around it
        all += separator + part.prefix + text + part.suffix;
        separator = part.separator;
      }
      return all;
    }
    case CellType::CalculatedValue:
      return getCalculatedValueText(type, nRow, nCol);
    case CellType::Graphic:
    case CellType::Inherited:
      break;
  }
  return {};
}

bool TableView::isOkToEditParam(SectionType type, int nRow, int nCol) const {
  const TableSectionData& in = section(type);
  const TableCell& cell = in.getCell(nRow, nCol);
  const TableCellStyle& style = in.getTableCellStyle(nRow, nCol);
  // The type is tested before content is read further down. Combined parameters are refused too,
  // since such a cell has no single parameter to write to.
  if (cell.type != CellType::Parameter || style.readOnly || !style.enabled) return false;
  const Element* element = getShown(type, nRow, nCol, cell.content->categoryId);
  return element && !getCarriedParam(*element, cell.content->paramId).readOnly;
}

std::vector<ElementId> TableView::getAvailableParameterCategories(SectionType type, int nRow) const {
  section(type).getRowHeight(nRow);  // refuses a row that is not there
  const Element* element = getShown(type, nRow, 0, {});
  if (!element || element->getCategoryId() == ElementId()) return {};
  return {element->getCategoryId()};
}
std::vector<ElementId> TableView::getAvailableParameters(int categoryId) const {
  const ElementId category(categoryId);
  const Element* element = getShown(SectionType::Body, 0, 0, category);
  // Compared once more because getShown takes an invalid id as any category and may then return an
  // element of another one.
  if (element && element->getCategoryId() == category) return publicListParams(*element);
  return {};
}

// --- calculated values

// The number that a cell shows, and the unit of all such numbers in its column.
static std::optional<double> numberIn(const TableView& view, const TableCellCalculatedValueData& from, int row,
                                      std::optional<UnitType>& unit) {
  const TableSectionData& in = view.section(from.section);
  const TableMergedCell range = in.getMergedCell(row, from.column);
  // For a range over rows 2 to 4 only row 2 passes. getCell gives the corner cell for rows 3 and 4
  // as well, so its number would be added three times.
  if (range.top != row || range.left != from.column) return {};  // merged cells count once
  const TableCell& cell = in.getCell(row, from.column);
  if (cell.type == CellType::Parameter) {
    const Element* element = view.getShown(from.section, row, from.column, cell.content->categoryId);
    if (!element) return {};
    const ParameterValue value = getParameterValue(*element, cell.content->paramId);
    if (const int* count = std::get_if<int>(&value)) return *count;
    const double* number = std::get_if<double>(&value);
    if (!number) return {};
    // The first double parameter with a known definition sets the unit for the whole column. Whole
    // numbers and typed text leave it as it is.
    if (!unit)
      if (const auto definition = getParamDef(view.document(), cell.content->paramId))
        unit = unitTypeOf(definition->type);
    return *number;
  }
  if (cell.type != CellType::Text) return {};  // calculated values never count each other
  double number = 0;
  const char* const end = cell.text.data() + cell.text.size();
  const auto [last, error] = std::from_chars(cell.text.data(), end, number);
  // The whole text must be a number: "12.5" counts, "12 ft", "1,5" and an empty text do not.
  // from_chars also reads "inf" and "nan", which isfinite keeps out of the sum.
  return error == std::errc() && last == end && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::string TableView::getCalculatedText(const TableCellCalculatedValueData& value) const {
  using Kind = TableCellCalculatedValueData::Kind;
  const TableSectionData* from = table.getSectionData(value.section);
  // The column number is stored with the value, so it is checked against the section as it is now.
  // One out of range gives empty text, not an exception.
  if (!from || value.column < 0 || value.column >= from->getNumberOfColumns()) return {};
  std::optional<UnitType> unit;
  int count = 0;
  double sum = 0, least = HUGE_VAL, greatest = -HUGE_VAL;
  for (int row = 0; row < from->getNumberOfRows(); ++row)
    if (const auto number = numberIn(*this, value, row, unit)) {
      ++count;
      sum += *number;
      least = std::min(least, *number);
      greatest = std::max(greatest, *number);
    }
  // Cells with 2, "n/a" and 4 give Count 2, Sum 6, Average 3, Least 2, Greatest 4. With no number
  // at all Count and Sum still show zero, but the others stay empty, which avoids a division by
  // zero and an infinite Least or Greatest.
  if (value.kind == Kind::Count) return std::to_string(count);
  if (value.kind == Kind::Sum || count > 0) {
    const double result = value.kind == Kind::Sum       ? sum
                          : value.kind == Kind::Average ? sum / count
                          : value.kind == Kind::Least   ? least
                                                        : greatest;
    return formatValue(unit.value_or(UnitType::UT_Number), getAUnits(document()), result);
  }
  return {};
}

// The pointer leads into the cell's content, so use it before the table changes. Null means
// another type of cell or an empty list.
static const TableCellCalculatedValueData* calculatedIn(const TableCell& cell) {
  return cell.type == CellType::CalculatedValue && !cell.content->calculated.empty() ? cell.content->calculated.begin()
                                                                                     : nullptr;
}
std::string TableView::getCalculatedValueName(SectionType type, int nRow, int nCol) const {
  const TableCellCalculatedValueData* value = calculatedIn(section(type).getCell(nRow, nCol));
  return value ? value->name : std::string();
}
std::string TableView::getCalculatedValueText(SectionType type, int nRow, int nCol) const {
  const TableCellCalculatedValueData* value = calculatedIn(section(type).getCell(nRow, nCol));
  return value ? getCalculatedText(*value) : std::string();
}

}  // namespace Vantrel::Engine
