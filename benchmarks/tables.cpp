// Tables of many rows, against the same number of rows in small tables.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/paper/Drawing.h"
#include "engine/tables/TableView.h"
#include "engine/views/Page.h"

using namespace Vantrel::Engine;

// Makes tables of the same 10,000 rows, once as a single table and once as ten, and compares first
// the filling and then the drawing. The tables to be drawn are filled beforehand, outside the
// measured calls.
int main() {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  const auto fill = [&](int tables, int rows) {
    std::vector<ElementId> made;
    Transaction t(document);
    t.start();
    for (int i = 0; i < tables; ++i) {
      const auto view = document.add<TableView>();
      view->table.body.setNumberOfColumns(8);
      for (int row = 0; row < rows; ++row) {
        // The table grows by one row at a time, so that the cost of growing is part of the figure.
        view->table.body.setNumberOfRows(row + 1);
        for (int column = 0; column < 7; ++column) view->table.body.setCellText(row, column, "text");
        // Text goes into columns 0 to 6, and 6 is then joined with 7, which has none of its own.
        view->table.body.mergeCells({row, 6, row, 7});
      }
      made.push_back(view->id());
    }
    t.commit();
    return made;
  };
  compare(
      "fill 10,000 rows, in one table / in ten", 2, 5, [&] { fill(1, 10'000); }, [&] { fill(10, 1'000); });
  const std::vector<ElementId> large = fill(1, 10'000), small = fill(10, 1'000);
  const auto drawAll = [&](const std::vector<ElementId>& tables) {
    for (const ElementId id : tables) keep(draw(takePage(document.at<TableView>(id))));
  };
  compare(
      "draw them", 2, 5, [&] { drawAll(large); }, [&] { drawAll(small); });
  return beyond;
}
