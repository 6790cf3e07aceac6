// Sheets of paper. They grow to the left and up from their lower right corner, beside which their texts stand.
#include "library/Draft.h"

using namespace library;

static constexpr double mm = 1 / 304.8;  // paper has the same sizes everywhere
static constexpr const char *wide = "Title block wide lines", *medium = "Title block medium lines",
                            *thin = "Title block thin lines";

static Draft::Size paper(const char* name, double width, double height) {
  return {{width / 25.4, height / 25.4}, {width, height}, name};
}

static void drawSheet(Draft& d) {
  const auto width = d.length("Width", 420 * mm), height = d.length("Height", 297 * mm);
  const auto border = d.length("Border", 10 * mm), binding = d.length("Binding edge", 20 * mm);
  const Draft::Plane right = d.plane("Center (Left/Right)"), foot = d.plane("Center (Front/Back)");
  const Draft::Plane left = d.plane("Left", right, width, -1), top = d.plane("Top", foot, height);
  const auto frame = [&](double from, double to, double below, double above, const char* lines) {
    d.outline({{from, below, 0}, {to, below, 0}, {to, above, 0}, {from, above, 0}}, lines);
  };
  frame(x(left), x(right), y(foot), y(top), thin);
  const double end = x(d.plane("Inner right", right, border, -1)), floor = y(d.plane("Inner foot", foot, border));
  frame(x(d.plane("Inner left", left, binding)), end, floor, y(d.plane("Inner top", top, border, -1)), wide);

  const double begin = end - 120 * mm, number = end - 32 * mm, ceiling = floor + 24 * mm;
  d.line(Line::get_Bound({begin, floor, 0}, {begin, ceiling, 0}), medium);
  d.line(Line::get_Bound({begin, ceiling, 0}, {end, ceiling, 0}), medium);
  d.line(Line::get_Bound({number, floor, 0}, {number, ceiling, 0}), thin);
  using enum BuiltInParameter;
  d.label({begin + 4 * mm, floor + 16 * mm, 0}, 4, TextAlignFlags::TEF_ALIGN_LEFT, PROJECT_NAME, "Project");
  d.label({begin + 4 * mm, floor + 7 * mm, 0}, 3, TextAlignFlags::TEF_ALIGN_LEFT, SHEET_NAME, "Sheet");
  d.label({(number + end) / 2, floor + 12 * mm, 0}, 6, TextAlignFlags::TEF_ALIGN_CENTER, SHEET_NUMBER, "A101");
  d.types({width, height}, {paper("A3", 420, 297), paper("A2", 594, 420), paper("A1", 841, 594)});
}

extern const Programs TitleBlocks{{"Title block", "Title block", drawSheet}};
