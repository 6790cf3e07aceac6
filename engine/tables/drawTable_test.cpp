/*
 * Draws small tables through a committed transaction and a page, then reads back the paper: its
 * size, where texts stand, how long ones break or shrink, and what reaches the journal. Every test
 * passes a change to drawn(), which applies it after fill(), so a test may overwrite cells of the
 * same starting table.
 */
#include "engine/paper/Drawing.h"
#include "engine/tables/TableView.h"
#include "engine/testing/testModel.h"
#include "engine/views/Page.h"

using namespace Vantrel::Engine;

struct DrawnTables : Model {
  // Lengths are in feet.
  static constexpr double inch = 1.0 / 12;
  static void fill(TableView& view) {  // a title over two columns of an inch each, and three rows below
    view.table.header.setNumberOfRows(1);
    view.table.header.setNumberOfColumns(2);
    // Row 0 from column 0 to 1: the middle of the title falls on the line between the columns.
    view.table.header.mergeCells({0, 0, 0, 1});
    view.table.header.setCellText(0, 0, "Doors");
    view.table.body.setNumberOfRows(3);
    view.table.body.setNumberOfColumns(2);
    view.table.body.setCellText(1, 1, "outside");
    // Nine columns and another row would spoil the expected two by one inch if a hidden section
    // counted.
    view.table.summary.setNumberOfColumns(9);
    view.table.summary.setNumberOfRows(1);
    view.table.summary.hideSection = true;
  }
  Drawing drawn(auto change) {
    Transaction t(document, "table");
    t.start();
    const ElementId id = make<TableView>([&](TableView& view) {
      fill(view);
      change(view.table);
    });
    t.commit();
    return draw(takePage(at<TableView>(id)));
  }
};

TEST_F(DrawnTables, HaveTheirTextsInTheirCells) {
  TableCellStyle style;
  style.fontHorizontalAlignment = HorizontalAlignmentStyle::Center;
  const Drawing paper = drawn([&](TableData& table) { table.header.setCellStyle(style); });
  EXPECT_NEAR(paper.width, 2 * inch, 1e-9);
  // The title and three rows, a quarter inch each.
  EXPECT_NEAR(paper.height, 4 * inch / 4, 1e-9);
  ASSERT_EQ(paper.texts.size(), 2u);
  EXPECT_EQ(paper.texts[0].text, "Doors");
  EXPECT_NEAR(paper.texts[0].at.u, inch, 1e-9);
  EXPECT_EQ(paper.texts[0].align, 0.5);
  const Text& second = paper.texts[1];
  // Cell (1, 1) is in the right column. v grows upwards: row 2 takes 0 to 1/4 inch, row 1 takes
  // 1/4 to 2/4.
  EXPECT_GT(second.at.u, inch);
  EXPECT_GT(second.at.v, inch / 4);
  EXPECT_LT(second.at.v + second.height, 2 * inch / 4);
}

TEST_F(DrawnTables, BreakAndShrinkWhatIsTooLong) {
  const std::string low = "gypsum plaster on studs";
  const Drawing paper = drawn([&](TableData& table) {
    // A foot of height leaves room for lines; row 1 keeps its quarter inch, so its text has to
    // shrink.
    table.body.setRowHeight(0, 1);
    table.body.setCellText(1, 0, low);
    table.body.setCellText(0, 0, "several words that need lines");
    table.body.setCellText(2, 0, "Onewordthatislongerthanitscellcaneverbe");
  });
  std::vector<double> heights;
  for (const Text& text : paper.texts) heights.push_back(text.height);
  const double usual = TableCellStyle().textSize;
  // Five cells have text, and each line of a broken one is a text of its own.
  EXPECT_GE(heights.size(), 5u);
  EXPECT_EQ(heights[0], usual) << "the title stands over both columns";
  EXPECT_LT(heights.back(), usual / 2);
  for (const Text& text : paper.texts)
    if (text.at.u < inch && text.text != "Doors") {
      EXPECT_EQ(text.height, heights.back()) << "one size for each column";
    }
  EXPECT_EQ(heights[std::size_t(std::ranges::find(paper.texts, "outside", &Text::text) - paper.texts.begin())], usual);
  for (const Text& text : paper.texts) {
    if (low.find(text.text) == std::string::npos) continue;
    EXPECT_TRUE(text.at.v > inch / 4 && text.at.v + text.height < inch / 2) << text.text;
  }
}

// They are boxes on paper: who hands that over hears of it, and once is enough.
TEST_F(DrawnTables, TellOfLettersThatNoFontHas) {
  const std::string letter = "\U0010fffd";
  // Two letters in two drawings make four occurrences, but one journal line.
  for (int i = 0; i < 2; ++i)
    drawn([&](TableData& table) { table.body.setCellText(0, 0, "a" + letter + "\u00e4" + letter); });
  const auto names = [&](const std::string& line) { return line.find(letter) != line.npos; };
  EXPECT_EQ(std::ranges::count_if(application.journal, names), 1);
}

TEST_F(DrawnTables, MayHaveTenThousandRows) {
  const Drawing paper = drawn([&](TableData& table) {
    table.body.setNumberOfRows(10'000);
    for (int row = 0; row < 10'000; ++row) table.body.setCellText(row, 0, std::to_string(row));
  });
  // The numbers, the title and "outside".
  EXPECT_EQ(paper.texts.size(), 10'002u);
}
