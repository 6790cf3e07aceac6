// Tables are reached through the views of those who have one; here the engine makes a plain one.
#include "interface/DB/tables/TableView.h"
#include "engine/document/UndoScope.h"
#include "engine/tables/TableView.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;

// A wall of 12 feet and an empty table, with handles to the table's body and footer. The members
// depend on one another in the order of their declaration: the table needs the view, and the
// sections need the table. Moving one above what it uses would read it before it is made.
struct Tables : TestModel {
  const Ref<Wall> wall = changed([&] { return newWall(12); });
  const Ref<TableView> view = changed([&] { return wrap<TableView>(&*document->native().add<eng::TableView>()); });
  const Ref<TableData> table = New<TableData>(view);
  const Ref<TableSectionData> body = table->GetSectionData(int(SectionType::Body)),
                              footer = table->GetSectionData(int(SectionType::Footer));
  eng::ADocument& model() { return document->native(); }
  // Called inside changed() by the tests, since a table cannot be modified without a transaction.
  void makeGrid(int rows, int columns) {
    body->set_NumberOfRows(rows);
    body->set_NumberOfColumns(columns);
  }
  // The number of columns is read at each call, so after a change of the grid the result has the
  // new length. An empty cell gives an empty text and keeps its place.
  std::vector<String> textsOfRow(int row) {
    std::vector<String> texts;
    for (int column = 0; column < body->get_NumberOfColumns(); ++column)
      texts.push_back(body->GetCellText(row, column));
    return texts;
  }
};

TEST_F(Tables, HoldTextsThatAreUndoneAndKept) {
  changed([&] {
    makeGrid(3, 2);
    body->SetCellText(0, 0, "Süd");
    body->SetCellText(2, 1, "12");
    EXPECT_TRUE(body->get_NeedsRefresh());
    // The flag is cleared in the same transaction that filled the cells, so the state to which the
    // later undo returns has it cleared.
    body->set_NeedsRefresh(false);
  });
  // A second transaction overwrites one text and cuts the rows from 3 to 1, which takes "12" in
  // row 2 with it. One undo has to bring back both.
  changed([&] {
    body->SetCellText(0, 0, "North");
    body->set_NumberOfRows(1);
  });
  EXPECT_EQ(textsOfRow(0), (std::vector<String>{"North", ""}));
  EXPECT_THROW(body->GetCellText(1, 0), ArgumentOutOfRangeException);
  ASSERT_TRUE(document->native().undo());
  EXPECT_EQ(textsOfRow(0), (std::vector<String>{"Süd", ""}));
  EXPECT_EQ(textsOfRow(2), (std::vector<String>{"", "12"}));
  // The second transaction changed cells too; that the flag is false again shows that undo
  // restores it with the texts.
  EXPECT_FALSE(body->get_NeedsRefresh());

  // The process id keeps test processes that run at the same time from writing to one file.
  const std::string path = testing::TempDir() + "table" + std::to_string(getpid()) + ".tarsil";
  ASSERT_TRUE(document->SaveAs(path, false));
  // The element keeps its id in the file, so the view's id finds it in the document opened from
  // there. Section 1 is the body.
  const auto copy = as<TableView>(Document::of(host.openDocument(path))->get_Element(view->get_Id()));
  EXPECT_EQ(New<TableData>(copy)->GetSectionData(1)->GetCellText(2, 1), String("12"));
  std::filesystem::remove(path);
}

TEST_F(Tables, RefuseWhatNoTableHas) {
  changed([&] {
    makeGrid(2, 2);
    // The grid is 2 by 2, so 2 is the first index past the end; -1 and INT_MAX are the far cases
    // on either side.
    for (const int wrong : {-1, 2, INT_MAX}) {
      EXPECT_THROW(body->SetCellText(wrong, 0, ""), ArgumentOutOfRangeException);
      EXPECT_THROW(body->SetCellText(0, wrong, ""), ArgumentOutOfRangeException);
      EXPECT_THROW(body->GetColumnWidth(wrong), ArgumentOutOfRangeException);
      EXPECT_THROW(body->SetCellType(wrong, CellType::Text), ArgumentOutOfRangeException);
    }
    // NaN is here because it compares false with everything: a test such as width <= 0 alone would
    // let it through. 1e200 is finite and positive, and so needs an upper limit.
    for (const double wrong : {0.0, -1.0, 1e200, std::nan("")}) {
      EXPECT_THROW(body->SetColumnWidth(0, wrong), ArgumentOutOfRangeException) << wrong;
      EXPECT_THROW(body->SetRowHeight(0, wrong), ArgumentOutOfRangeException) << wrong;
      EXPECT_THROW(table->set_Width(wrong), ArgumentOutOfRangeException) << wrong;
      const auto style = New<TableCellStyle>();
      // The style takes any size without complaint; it is checked when the table receives it.
      style->set_TextSize(wrong);
      EXPECT_THROW(body->SetCellStyle(style), ArgumentException) << wrong;
    }
    // Zero is not among the wrong counts: a grid without rows is allowed, and
    // MayHaveTenThousandRows starts from one. INT_MAX must be refused before anything of that size
    // is allocated.
    for (const int wrong : {-1, INT_MAX}) {
      EXPECT_THROW(body->set_NumberOfRows(wrong), ArgumentOutOfRangeException);
      EXPECT_THROW(body->set_NumberOfColumns(wrong), ArgumentOutOfRangeException);
      EXPECT_THROW(table->GetSectionData(wrong), ArgumentOutOfRangeException);
    }
    // The minimum itself is allowed: one pixel less throws, the exact value does not.
    EXPECT_THROW(body->SetColumnWidthInPixels(0, view->get_MinimumColumnWidth() - 1), ArgumentOutOfRangeException);
    body->SetColumnWidthInPixels(0, view->get_MinimumColumnWidth());
    // The names reported must match the parameters in the header letter by letter, hence "Style"
    // with a capital.
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { body->SetCellText(0, 0, nullptr); }).get_ParamName(), "text");
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { body->SetCellStyle(0, 0, nullptr); }).get_ParamName(), "Style");
    // ElementId() is an invalid id but not null, so it passes as the parameter, and the null
    // category is the one reported.
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
                body->SetCellParamIdAndCategoryId(0, ElementId(), nullptr);
              }).get_ParamName(),
              "categoryId");
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { view->set_TargetId(nullptr); }).get_ParamName(), "targetId");
    EXPECT_THROW(view->set_TargetId(ElementId(999999)), ArgumentException);
  });
  // Here no transaction is open. Valid arguments do not help a change then, while IsEqual, which
  // changes nothing, gets as far as checking its argument.
  EXPECT_THROW(body->SetCellText(0, 0, ""), ModificationOutsideTransactionException);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { table->IsEqual(nullptr); }).get_ParamName(), "OtherElem");
}

TEST_F(Tables, AreAsWideAsTheirColumns) {
  changed([&] {
    makeGrid(1, 2);
    body->SetColumnWidth(0, 0.25);
    body->SetColumnWidth(1, 0.75);
    footer->set_NumberOfColumns(1);
    // The columns add up to 0.25 + 0.75 = 1 foot, so a width of 2 doubles them and the second
    // becomes 1.5. In pixels the table has 2 feet * 12 inches * 96 = 2304.
    table->set_Width(2);
  });
  EXPECT_EQ(body->GetColumnWidth(1), 1.5);
  EXPECT_EQ(table->get_WidthInPixels(), 2 * 12 * 96);
  // The footer is scaled by the same factor as the body, not stretched to the same width: its one
  // column goes from 1 inch to 2, which is 192 pixels and not 2304.
  EXPECT_EQ(footer->GetColumnWidthInPixels(0), 2 * 96);  // an inch at first

  // The engine's copy() returns the new ids in a list; the first belongs to the copied view. It
  // compares equal until a single cell gets another text.
  const auto copy = changed([&] { return wrap<TableView>(model().find(model().copy({view->get_Id()})[0])); });
  EXPECT_TRUE(table->IsEqual(New<TableData>(copy)));
  changed([&] { New<TableData>(copy)->GetSectionData(1)->SetCellText(0, 0, "x"); });
  EXPECT_FALSE(table->IsEqual(New<TableData>(copy)));
}

TEST_F(Tables, MergeCells) {
  // The order is top, left, bottom, right, the same in which TableMergedCell is constructed, so
  // both can be compared at sight.
  const auto range = [&](int row, int column) {
    const auto cell = body->GetMergedCell(row, column);
    return std::vector{cell->get_Top(), cell->get_Left(), cell->get_Bottom(), cell->get_Right()};
  };
  changed([&] {
    makeGrid(4, 4);
    // Both texts are set before the merge. The one at (1, 1) is in the upper left corner and
    // speaks for the whole range; the one at (2, 2) is covered, but must survive to the end of the
    // test.
    body->SetCellText(1, 1, "All");
    body->SetCellText(2, 2, "Hidden");
    body->MergeCells(New<TableMergedCell>(1, 1, 2, 3));
    EXPECT_EQ(range(2, 2), (std::vector{1, 1, 2, 3}));
    EXPECT_EQ(range(0, 1), (std::vector{0, 1, 0, 1}));
    EXPECT_EQ(body->GetCellText(2, 3), String("All"));
    body->GetMergedCell(2, 2)->set_Right(0);  // a copy
    EXPECT_EQ(range(2, 2), (std::vector{1, 1, 2, 3}));

    // Three ways to fail: a range that takes (2, 1) from the merged cell but leaves the rest of
    // it, one that reaches row 4 of a grid with rows 0 to 3, and one whose bottom lies above its
    // top.
    EXPECT_THROW(body->MergeCells(New<TableMergedCell>(2, 0, 3, 1)), ArgumentException);  // half of it
    EXPECT_THROW(body->MergeCells(New<TableMergedCell>(3, 3, 4, 3)), ArgumentException);
    EXPECT_THROW(body->MergeCells(New<TableMergedCell>(3, 3, 2, 3)), ArgumentException);
    EXPECT_THROW(body->SetMergedCell(0, 0, New<TableMergedCell>(1, 1, 2, 3)), ArgumentException);  // elsewhere
    // The refused calls have left the earlier range as it was.
    EXPECT_EQ(range(1, 2), (std::vector{1, 1, 2, 3}));

    // Column 3 goes, and the range that reached it is cut to end at column 2.
    body->set_NumberOfColumns(3);
    EXPECT_EQ(range(1, 2), (std::vector{1, 1, 2, 2}));
    // Unlike the range refused above, this one contains the merged cell entirely, and so replaces
    // it.
    body->MergeCells(New<TableMergedCell>(0, 0, 3, 2));  // with all that it holds
    EXPECT_EQ(range(1, 2), (std::vector{0, 0, 3, 2}));
    // A range of one cell dissolves the merge to which that cell belongs. The inner range that was
    // swallowed before does not return: (1, 2) stands alone.
    body->SetMergedCell(3, 2, New<TableMergedCell>(3, 2, 3, 2));
    EXPECT_EQ(range(1, 2), (std::vector{1, 2, 1, 2}));
    EXPECT_EQ(body->GetCellText(2, 2), String("Hidden"));
  });
}

TEST_F(Tables, StylesAndTypesOfColumnsHoldForTheirCells) {
  const auto style = New<TableCellStyle>();
  const auto sizeOf = [&](int row, int column) { return body->GetTableCellStyle(row, column)->get_TextSize(); };
  // The size in a new style, which is also what cells without a style of their own report.
  const double usual = style->get_TextSize();
  changed([&] {
    makeGrid(2, 2);
    style->set_TextSize(0.5);
    style->set_TextColor(New<Color>(255, 0, 0));
    body->SetCellStyle(1, 1, style);
    EXPECT_EQ(sizeOf(1, 1), 0.5);
    EXPECT_EQ(body->GetTableCellStyle(1, 1)->get_TextColor()->get_Red(), 255);
    EXPECT_EQ(sizeOf(0, 1), usual);
    // The table keeps its own copy of the style: changing the object afterwards has no effect
    // until it is set again.
    style->set_TextSize(0.25);
    EXPECT_EQ(sizeOf(1, 1), 0.5);
    // A style for a column also replaces those set before for single cells in it: (1, 1) goes from
    // 0.5 to 0.25, while column 0 keeps the usual size.
    body->SetCellStyle(1, style);
    EXPECT_EQ(sizeOf(1, 1), 0.25);
    EXPECT_EQ(sizeOf(1, 0), usual);
    body->SetCellStyle(New<TableCellStyle>());
    EXPECT_EQ(sizeOf(1, 1), usual);

    EXPECT_EQ(body->GetCellType(0, 0), CellType::Inherited);
    body->SetCellType(0, CellType::Graphic);
    EXPECT_EQ(body->GetCellType(0), CellType::Graphic);
    // Setting a text also makes the cell a Text cell, although its column is Graphic. Before that
    // the cell answered Inherited and not the type of its column.
    body->SetCellText(0, 0, "text");
    EXPECT_EQ(body->GetCellType(0, 0), CellType::Text);
    // A cell may inherit from its column, but a column has nothing from which to inherit.
    EXPECT_THROW(body->SetCellType(0, CellType::Inherited), ArgumentException);
    EXPECT_THROW(body->SetCellType(0, 0, CellType(6)), ArgumentException);
  });
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { TableCellStyle s(nullptr); }).get_ParamName(), "other");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { style->set_FontName(nullptr); }).get_ParamName(), "fontName");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { style->set_TextColor(nullptr); }).get_ParamName(), "textColor");
  // A Rectangle begins with left, then top; a TableMergedCell begins with top, then left.
  const Rectangle r(1, 2, 3, 4);
  EXPECT_EQ((std::vector{r.get_Left(), r.get_Top(), r.get_Right(), r.get_Bottom()}), (std::vector{1, 2, 3, 4}));
}

TEST_F(Tables, ShowParametersAsTheyAre) {
  const ElementId walls(BuiltInCategory::OST_Walls), doors(BuiltInCategory::OST_Doors);
  changed([&] {
    wall->get_Parameter(ALL_MODEL_MARK)->Set("W1");
    view->set_TargetId(wall->get_Id());
    makeGrid(2, 3);
    // Column 0 shows the mark of walls, and the target is one. The length in (0, 1) has an invalid
    // category and is shown all the same, while (0, 2) asks for the mark of doors and stays empty
    // with a wall.
    body->SetCellParamIdAndCategoryId(0, ALL_MODEL_MARK, walls);
    body->SetCellParamIdAndCategoryId(0, 1, CURVE_ELEM_LENGTH, ElementId());
    body->SetCellParamIdAndCategoryId(0, 2, ALL_MODEL_MARK, doors);
    // A text of its own overrides the parameter of the column in this cell alone.
    body->SetCellText(1, 0, "own");
  });
  EXPECT_EQ(textsOfRow(0), (std::vector<String>{"W1", "12' 0\"", ""}));
  EXPECT_EQ(body->GetCellText(1, 0), String("own"));
  EXPECT_TRUE(view->IsOkToEditParam(SectionType::Body, 0, 0));
  EXPECT_FALSE(view->IsOkToEditParam(SectionType::Body, 0, 1));  // the length follows from the line
  // This cell shows its own text, so there is no parameter to edit through it.
  EXPECT_FALSE(view->IsOkToEditParam(SectionType::Body, 1, 0));
  EXPECT_EQ(view->GetAvailableParameterCategories(SectionType::Body, 0), std::vector{walls});
  const auto available = view->GetAvailableParameters(walls.get_IntegerValue());
  EXPECT_NE(std::find(available.begin(), available.end(), ElementId(ALL_MODEL_MARK)), available.end());
  // The target is a wall, so the category of doors offers nothing.
  EXPECT_TRUE(view->GetAvailableParameters(doors.get_IntegerValue()).empty());

  // No cell is touched here: the text is taken from the wall when it is read.
  changed([&] { wall->get_Parameter(ALL_MODEL_MARK)->Set("W2"); });
  EXPECT_EQ(body->GetCellText(0, 0), String("W2"));
  // The table outlives its target. The id becomes invalid, and cells with parameters turn empty
  // instead of throwing.
  changed([&] { document->Delete(wall); });
  EXPECT_EQ(view->get_TargetId(), ElementId());
  EXPECT_EQ(textsOfRow(0), (std::vector<String>{"", "", ""}));
}

TEST_F(Tables, CombineParametersAndCalculate) {
  using Value = eng::TableCellCalculatedValueData;
  changed([&] {
    wall->get_Parameter(ALL_MODEL_MARK)->Set("W1");
    view->set_TargetId(wall->get_Id());
    makeGrid(4, 2);
    const auto& in = *model().find<eng::TableView>(view->get_Id());
    // The cell joins three parts. The wall has no comment, so the middle part drops out together
    // with its prefix and separator, and what remains is "No. W1", "; " and the length with "
    // long".
    model().edit(in)->table.body.setContent(
        0, 1, CellType::CombinedParameter,
        {.combined = {{.paramId = ALL_MODEL_MARK, .prefix = "No. ", .separator = "; "},
                      {.paramId = ALL_MODEL_INSTANCE_COMMENTS, .prefix = "never", .separator = ", "},
                      {.paramId = CURVE_ELEM_LENGTH, .suffix = " long"}}});
    body->SetCellText(0, 0, "1.5");
    body->SetCellText(1, 0, "-4");
    body->SetCellText(2, 0, "none");
    // Rows 1 to 3 become one cell that shows "-4". It must count once, not three times, and "none"
    // beneath it not at all.
    body->MergeCells(New<TableMergedCell>(1, 0, 3, 0));
    footer->set_NumberOfRows(1);
    footer->set_NumberOfColumns(5);
    // The kinds are made from the numbers 0 to 4, so their order in the enumeration must match
    // that of the results below.
    for (int kind = 0; kind < 5; ++kind)
      model().edit(in)->table.footer.setContent(0, kind, CellType::CalculatedValue,
                                                {.calculated = {{.name = "Total", .kind = Value::Kind(kind)}}});
  });
  EXPECT_EQ(body->GetCellText(0, 1), String("No. W1; 12' 0\" long"));
  // Of 1.5 and -4: the count 2, the sum -2.5, the mean -1.25, the least and the greatest.
  const char* const results[] = {"2", "-2.5", "-1.25", "-4", "1.5"};
  for (int column = 0; column < 5; ++column)
    EXPECT_EQ(view->GetCalculatedValueText(SectionType::Footer, 0, column), String(results[column]));
  EXPECT_EQ(view->GetCalculatedValueName(SectionType::Footer, 0, 1), String("Total"));
  EXPECT_EQ(view->GetCalculatedValueName(SectionType::Body, 0, 0), String(""));

  changed([&] {  // parts of the one cell make another
    const auto parts = body->GetCellCombinedParameters(0, 1);
    parts[0]->set_Prefix("#");
    // Given for the whole column, the one remaining part also replaces the three that (0, 1) had
    // of its own. Its separator is not shown, as nothing follows.
    body->SetCellCombinedParameters(1, {parts[0]});
    body->SetCellCalculatedValue(0, footer->GetCellCalculatedValue(0, 0));
  });
  EXPECT_EQ(body->GetCellText(0, 1), String("#W1"));
  EXPECT_EQ(body->GetCellCalculatedValue(0)->GetName(), String("Total"));
  EXPECT_FALSE(body->GetCellCalculatedValue(1));
}

TEST_F(Tables, MayHaveTenThousandRows) {
  // Must come to at least 100, since the loops below write to rows 0 to 99.
  const int rows = Vantrel::rounds(10'000);
  changed([&] {
    makeGrid(0, 8);
    // The table grows by one row at a time and gets one merged range for each, so costs that rise
    // with the rows or ranges already there add up here.
    for (int row = 0; row < rows; ++row) {
      body->set_NumberOfRows(row + 1);
      for (int column = 0; column < 7; ++column) body->SetCellText(row, column, "text");
      body->MergeCells(New<TableMergedCell>(row, 6, row, 7));
    }
  });
  for (int i = 0; i < 100; ++i) changed([&] { body->SetCellText(i, 0, "other"); });
  // Each of the 100 changes was a transaction of its own and takes an undo of its own. The last
  // cell written, in row 99, must have its first text again.
  for (int i = 0; i < 100; ++i) ASSERT_TRUE(document->native().undo());
  EXPECT_EQ(body->GetCellText(99, 0), String("text"));
}
