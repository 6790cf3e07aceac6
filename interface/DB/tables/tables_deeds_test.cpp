// What can be done to tables.
#include "engine/tables/TableView.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/tables/TableView.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Handles are made anew for each deed from the document's TableView, so no deed depends on an
// object that an earlier one held.
static Ref<TableData> someTable(Doer& d) { return New<TableData>(d.one<TableView>()); }
static Ref<TableSectionData> someBody(Doer& d) { return New<TableSectionData>(d.one<TableView>(), SectionType::Body); }

// Prepares what the deeds need: a table with 2 rows and 2 columns, because they address row,
// column and cell 0 and merge (0, 0) to (1, 1), and a wall that can become the target.
static void addTables(Doer& d) {
  const auto made = d.document->native().add<eng::TableView>();
  made->table.body.setNumberOfRows(2);
  made->table.body.setNumberOfColumns(2);
  const XYZ at = d.plot();
  d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
}

// Each entry pairs a name with a change whose values are drawn from the Doer. The ranges avoid
// what a table refuses: counts start at 1, which also keeps cell 0 in place, and sizes stay above
// zero.
static const Deed toTables[] = {
    SETS(TableView, TargetId, d.one<Wall>()->get_Id()),
    {"TableData.FreezeColumnsAndRows", [](Doer& d) { someTable(d)->set_FreezeColumnsAndRows(d.perhaps()); }},
    {"TableData.Width", [](Doer& d) { someTable(d)->set_Width(d.number(1, 9)); }},
    {"TableSectionData.HideSection", [](Doer& d) { someBody(d)->set_HideSection(d.perhaps()); }},
    {"TableSectionData.NeedsRefresh", [](Doer& d) { someBody(d)->set_NeedsRefresh(d.perhaps()); }},
    {"TableSectionData.NumberOfColumns", [](Doer& d) { someBody(d)->set_NumberOfColumns(1 + d.pick(9)); }},
    {"TableSectionData.NumberOfRows", [](Doer& d) { someBody(d)->set_NumberOfRows(1 + d.pick(9)); }},
    {"TableSectionData.SetColumnWidth", [](Doer& d) { someBody(d)->SetColumnWidth(0, d.number(0.1, 0.9)); }},
    {"TableSectionData.SetRowHeight", [](Doer& d) { someBody(d)->SetRowHeight(0, d.number(0.1, 0.9)); }},
    {"TableSectionData.SetColumnWidthInPixels",
     [](Doer& d) { someBody(d)->SetColumnWidthInPixels(0, 10 + d.pick(90)); }},
    {"TableSectionData.SetRowHeightInPixels", [](Doer& d) { someBody(d)->SetRowHeightInPixels(0, 10 + d.pick(90)); }},
    {"TableSectionData.SetCellText", [](Doer& d) { someBody(d)->SetCellText(0, 0, d.name()); }},
    {"TableSectionData.MergeCells", [](Doer& d) { someBody(d)->MergeCells(New<TableMergedCell>(0, 0, 1, 1)); }},
    {"TableSectionData.SetCellStyle", [](Doer& d) { someBody(d)->SetCellStyle(New<TableCellStyle>()); }},
    {"TableSectionData.SetCellType",
     [](Doer& d) {
       // Inherited is left out, because a column refuses it.
       someBody(d)->SetCellType(0, d.oneOf({CellType::Graphic, CellType::Text}));
     }},
    {"TableSectionData.SetCellParamIdAndCategoryId",
     [](Doer& d) { someBody(d)->SetCellParamIdAndCategoryId(0, BuiltInParameter::ALL_MODEL_MARK, ElementId()); }},
};
// Stands below the array it uses: static objects in one file are initialised from top to bottom.
static const Subject tables("Tables", addTables, toTables);
