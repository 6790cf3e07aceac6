/*
 * Fills a table with what an assembly consists of: either area and volume summed by material, or
 * members counted by category and type. getRows makes the text afresh from the members, and write
 * lays it over a copy of the table's data. The document is edited only if that copy differs, so
 * write can be called as often as one likes.
 */
#include "engine/assemblies/AssemblyTable.h"
#include <map>
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

static std::string nameOf(const ADocument& document, ElementId id) {
  const Element* e = document.find(id);
  return e ? getElementName(*e) : std::string();
}

std::vector<AssemblyTable::Row> AssemblyTable::getRows() const {
  const auto& assembly = document().at<AssemblyInstance>(targetId);
  std::vector<Row> rows;
  if (ofMaterials) {
    // A material found in several members gets one row with the sums; the rows follow the
    // materials' ids.
    std::map<ElementId, MaterialQuantity> all;
    for (ElementId id : assembly.memberIds) {
      const Element* member = document().find(id);
      if (!member) continue;
      for (const MaterialQuantity& q : member->getMaterialQuantities())
        all[q.materialId].area += q.area, all[q.materialId].volume += q.volume;
    }
    rows.push_back({"Material", "Area", "Volume"});
    for (const auto& [material, q] : all)
      rows.push_back({nameOf(document(), material), formatValue(UnitType::UT_Area, getAUnits(document()), q.area),
                      formatValue(UnitType::UT_Volume, getAUnits(document()), q.volume)});
    return rows;
  }
  // Keyed by names, which also sorts the rows. Three walls of one type make one row with a count
  // of 3, and types that share category and name share a row.
  std::map<std::pair<std::string, std::string>, int> counts;
  for (ElementId id : assembly.memberIds) {
    const Element* e = document().find(id);
    if (!e) continue;
    const auto category = Category::find(document(), e->getCategoryId());
    ++counts[{category ? category->getName() : std::string(), nameOf(document(), e->typeId)}];
  }
  rows.push_back({"Category", "Type", "Count"});
  for (const auto& [part, count] : counts) rows.push_back({part.first, part.second, std::to_string(count)});
  return rows;
}

// The first row is the header. Widths and styles are the user's.
void AssemblyTable::write() const {
  std::vector<Row> rows = getRows();
  // A copy, so that it can be compared with the table in the end.
  TableData now = table;
  const auto fill = [](TableSectionData& section, std::span<const Row> lines) {
    if (section.getNumberOfColumns() != 3) section.setNumberOfColumns(3);
    if (section.getNumberOfRows() != int(lines.size())) section.setNumberOfRows(int(lines.size()));
    for (int row = 0; row < int(lines.size()); ++row)
      for (int column = 0; column < 3; ++column)
        if (const std::string& text = lines[std::size_t(row)][std::size_t(column)];
            section.getCell(row, column).text != text)
          section.setCellText(row, column, text);
  };
  // getRows puts the titles first in both cases, so there is at least one row to split off here.
  fill(now.header, std::span(rows).first(1));
  fill(now.body, std::span(rows).subspan(1));
  if (!isEqual(now)) document().edit(*this)->table = std::move(now);
}

}  // namespace Vantrel::Engine
