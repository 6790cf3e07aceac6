// Sheets of paper. They grow to the left and up from their lower right corner, beside which their texts stand.
#include "library/Draft.h"

using namespace library;

static constexpr double mm = 1 / 304.8;  // paper has the same sizes everywhere
// Names of line styles, handed on with what is drawn.
static constexpr const char *strong = "Title block wide lines", *medium = "Title block medium lines",
                            *thin = "Title block thin lines";

// Takes millimetres and works out the inches, since a sheet is equally large in both systems: A3
// becomes 16.54 by 11.69 in. Other families give two round sizes instead.
static Draft::Size paper(const char* name, double width, double height) {
  return {{width / 25.4, height / 25.4}, {width, height}, name};
}

static void drawSheet(Draft& d) {
  const auto width = d.length("Width", 420 * mm), height = d.length("Height", 297 * mm);
  const auto border = d.length("Border", 10 * mm), binding = d.length("Binding edge", 20 * mm);
  // The two centre planes serve as the right and the lower edge, so the origin is the lower right
  // corner. Width is measured to the left, hence -1.
  const Draft::Plane right = d.plane("Center (Left/Right)"), foot = d.plane("Center (Front/Back)");
  const Draft::Plane left = d.plane("Left", right, width, -1), top = d.plane("Top", foot, height);
  const auto frame = [&](double from, double to, double below, double above, const char* lines) {
    d.outline({{from, below, 0}, {to, below, 0}, {to, above, 0}, {from, above, 0}}, lines);
  };
  frame(x(left), x(right), y(foot), y(top), thin);
  const double end = x(d.plane("Inner right", right, border, -1)), floor = y(d.plane("Inner foot", foot, border));
  // The binding edge replaces the border on the left side only: 20 mm instead of 10.
  frame(x(d.plane("Inner left", left, binding)), end, floor, y(d.plane("Inner top", top, border, -1)), strong);

  // From the left: the project and the sheet, six small fields, and the number.
  const double begin = end - 184 * mm, fields = end - 100 * mm, number = end - 36 * mm, ceiling = floor + 30 * mm;
  d.line(Line::get_Bound({begin, floor, 0}, {begin, ceiling, 0}), medium);
  d.line(Line::get_Bound({begin, ceiling, 0}, {end, ceiling, 0}), medium);
  // Two columns of 32 mm fill the 64 between fields and number, and three rows of 10 fill the
  // height of 30. Changing one of these means changing the others.
  constexpr double wide = 32 * mm, high = 10 * mm, margin = 2 * mm;
  // Three upright lines, the last of them at number, but just two level ones: at i = 0 it would
  // lie on the frame.
  for (int i = 0; i <= 2; ++i) {
    d.line(Line::get_Bound({fields + i * wide, floor, 0}, {fields + i * wide, ceiling, 0}), thin);
    if (i > 0) d.line(Line::get_Bound({fields, floor + i * high, 0}, {number, floor + i * high, 0}), thin);
  }
  using enum BuiltInParameter;
  using enum TextAlignFlags;
  // Each has room for as many lines as its sample: longer texts come in smaller letters.
  const double room = fields - begin - 6 * mm;
  d.label({begin + 4 * mm, floor + 20.5 * mm, 0}, 3.5, TEF_ALIGN_LEFT, PROJECT_NAME, "Project\nin up to\nthree lines",
          room);
  d.label({begin + 4 * mm, floor + 6 * mm, 0}, 3, TEF_ALIGN_LEFT, SHEET_NAME, "Sheet\nin up to two lines", room);
  // 32 mm in a field of 36 leaves 2 at each side.
  d.label({(number + end) / 2, (floor + ceiling) / 2, 0}, 5, TEF_ALIGN_CENTER, SHEET_NUMBER, "A101", 32 * mm);
  const struct {
    const char* name;
    BuiltInParameter says;
  } small[] = {{"Project number", PROJECT_NUMBER}, {"Date", SHEET_ISSUE_DATE}, {"Drawn by", SHEET_DRAWN_BY},
               {"Checked by", SHEET_CHECKED_BY},   {"Client", CLIENT_NAME},    {"Scale", SHEET_SCALE}};
  // Fields are filled row by row from the top: i % 2 is the column, and i / 2, rounded down, the
  // row. The fourth, i = 3, comes second in the second row.
  for (int i = 0; i < 6; ++i) {
    const double left = fields + i % 2 * wide + margin, top = ceiling - i / 2 * high;
    d.text({left, top - 2.3 * mm, 0}, 1.5, TEF_ALIGN_LEFT, small[i].name);
    // The value stands under its caption, 6.8 mm below the top of a field of 10, and has 29 mm of
    // its 32 for its width.
    d.label({left, top - 6.8 * mm, 0}, 1.8, TEF_ALIGN_LEFT, small[i].says, "...\n...", wide - 1.5 * margin);
  }
  // Border and binding edge are not listed, so they keep their first values on all three sheets.
  d.types({width, height}, {paper("A3", 420, 297), paper("A2", 594, 420), paper("A1", 841, 594)});
}

extern const Programs TitleBlocks{{"Title block", "Title block", drawSheet}};
