/*
 * Checks what fonts draw and measure, and how Writing places a box of text around its anchor. Most
 * expected values come from the fonts' own widths and line heights, so that the tests state
 * relations between results and not numbers of one font. Letters that depend on the fonts of the
 * machine are tested for consistency only.
 */
#include "engine/fonts/Font.h"
#include <gtest/gtest.h>
#include <thread>
#include "engine/fonts/fontFiles.h"
#include "engine/texts/Writing.h"

using namespace Vantrel::Engine;

TEST(Font, FillsLettersWithTheirHoles) {
  const struct {
    const char* letter;
    std::size_t pieces, holes;
  } cases[] = {{"I", 1, 0}, {"o", 1, 1},      {"B", 1, 2}, {"i", 2, 0},
               {"%", 3, 2}, {"\u00e4", 3, 1}, {" ", 0, 0}, {"\t", 0, 0}};
  // The last name belongs to no font, so the usual one has to step in and give the same counts.
  for (const char* name : {"DejaVu Sans", "DejaVu Serif", "a font that nobody has"})
    for (const auto& [letter, pieces, holes] : cases) {
      const std::vector<geo::Region> filled = Font::find(name, true).outlineOf(letter);
      std::size_t found = 0;
      for (const geo::Region& r : filled) found += r.holes.size();
      EXPECT_EQ(std::pair(filled.size(), found), std::pair(pieces, holes)) << letter;
    }
  const std::vector<geo::Region> capital = Font::find("DejaVu Sans").outlineOf("H");
  double top = 0;
  for (const geo::Side& s : capital[0].outer) top = std::max(top, s.at.v);
  EXPECT_NEAR(top, 1, 1e-9) << "measures are heights of a capital letter";
  // The addresses are compared: an unknown name leads to the very same object, not to a second
  // copy.
  EXPECT_EQ(&Font::find("Comic"), &Font::find("DejaVu Sans"));
  EXPECT_GT(Font::find("DejaVu Sans", true).widthOf("Wall"), Font::find("DejaVu Sans").widthOf("Wall"));
}

// What a font lacks, another one has: of the library, or else of the machine.
TEST(Font, TakesLettersThatItLacksFromOthers) {
  const Font &serif = Font::find("DejaVu Serif"), &sans = Font::find("DejaVu Sans");
  const std::string text = "Bab \u0628\u0627\u0628 2";  // in Arabic letters, which the serif font does not have
  const std::vector<Font::Run> runs = serif.runsOf(text);
  // "Bab " and " 2" stay with the serif font, blanks included, and the three Arabic letters
  // between them form one run.
  ASSERT_EQ(runs.size(), 3u);
  EXPECT_EQ(runs[1].font, &sans);
  EXPECT_EQ(runs[0].text + runs[1].text + runs[2].text, text);
  double width = 0;
  for (const Font::Run& run : runs) width += run.font->widthOf(run.text);
  EXPECT_NEAR(serif.widthOf(text), width, 1e-9);
  EXPECT_TRUE(serif.lettersWithoutFont(text).empty());
  EXPECT_EQ(serif.lettersWithoutFont("a\U0010fffdb\U0010fffd").size(), 2u) << "no font has this one";
  const char* script = "\U0001d49c";  // a letter that only fonts for mathematics have
  const std::vector<Font::Run> other = sans.runsOf(script);
  // Whether the machine has such a font is open. Either another font takes the letter or it is
  // reported as missing, never both.
  EXPECT_EQ(other[0].font != &sans, sans.lettersWithoutFont(script).empty());
}

TEST(Font, BreaksLinesBetweenWords) {
  const Font& font = Font::find("DejaVu Sans");
  const auto texts = [&](std::string_view text, double width) {
    std::string all;
    for (const Font::Line& line : font.linesOf(text, width)) {
      // The bar closes each line, so an empty line shows as two bars in a row.
      all += line.text + "|";
      EXPECT_NEAR(line.width, font.widthOf(line.text), 1e-9) << line.text;
    }
    return all;
  };
  const double width = font.widthOf("Ground plan 1");
  // The width is exactly that of the first three words, which must still fit; the blank at the
  // break belongs to neither line.
  EXPECT_EQ(texts("Ground plan 1 and more\n\nEnd", width), "Ground plan 1|and more||End|");
  EXPECT_EQ(texts("Ground plan 1 and more\r\nEnd ", 0), "Ground plan 1 and more|End|");
  EXPECT_EQ(texts("Staircase", 0.1), "Staircase|");
  EXPECT_EQ(texts("a Staircase  b", 0.1), "a|Staircase|b|");
  EXPECT_EQ(texts("  two blanks first", font.widthOf("  two")), "  two|blanks|first|");
  EXPECT_EQ(texts("", 1), "|");
  // Blanks alone hold no end of a word, so nothing is cut from them.
  EXPECT_EQ(texts("   ", 0.1), "   |");
  EXPECT_GT(font.widthOf("\xff\xc3"), 0) << "what is no letter has a sign of its own";

  std::string book;
  // Every seventh piece, from the first on, ends a line: 28572 breaks, and so at least 28573 lines
  // whatever the width.
  for (int i = 0; i < 200000; ++i) book += i % 7 ? "wall " : "door\n";
  EXPECT_GT(font.linesOf(book, 20).size(), 28000U);  // in no time, or the test takes minutes
}

TEST(Writing, PutsTheBoxWhereTheAlignmentSays) {
  using enum HorizontalAlign;
  using enum TextAlignFlags;
  const Lettering letters{&Font::find("DejaVu Sans"), 2};
  const double line = letters.font->lineHeight() * 2, wide = letters.font->widthOf("Room") * 2;
  const auto box = [&](double width, HorizontalAlign across, TextAlignFlags up) {
    return write({{100, 0, 0}}, letters, "Room\n12", width, across, up);
  };
  // Without a width the box is as wide as its widest line, "Room". Top alignment hangs both lines
  // below the anchor, bottom alignment sets them above it.
  const Writing left = box(0, Left, TEF_ALIGN_TOP), right = box(30, Right, TEF_ALIGN_BOTTOM);
  EXPECT_NEAR(left.max.u, wide, 1e-9);
  EXPECT_NEAR(left.min.v, -2 * line, 1e-9);
  EXPECT_NEAR(left.lines[1].at.v, left.lines[0].at.v - line, 1e-9);
  EXPECT_NEAR(right.min.u, -30, 1e-9);
  EXPECT_NEAR(right.max.v, 2 * line, 1e-9);
  EXPECT_NEAR(right.lines[1].at.u + right.lines[1].width, 0, 1e-9);
  const Writing middle = box(30, Center, TEF_ALIGN_MIDDLE);
  // Half of the width 30 lies left of the anchor at 100, which gives 85; half of two lines is one
  // line above it.
  EXPECT_NEAR(middle.outline().min.x, 85, 1e-9);
  EXPECT_NEAR(middle.outline().max.y, line, 1e-9);
  for (const geo::Region& piece : middle.outlineOf(middle.lines[0]))
    for (const geo::Side& s : piece.outer) EXPECT_TRUE(middle.min.u < s.at.u && s.at.v < middle.max.v);
}

TEST(Font, ManyThreadsReadIt) {
  // A font of its own, not one from find, so that no glyph is known yet and the threads have to
  // load them side by side.
  const Font font(*Vantrel::Engine::fontFiles().begin());
  std::vector<std::thread> threads;
  std::array<double, 4> widths{};
  for (double& width : widths)
    threads.emplace_back([&] {
      for (char32_t c = 'A'; c < 'z'; ++c) width += font.widthOf(std::string(1, char(c)));
    });
  for (std::thread& t : threads) t.join();
  // Each thread adds the same advances in the same order, so the sums must be equal to the last
  // bit.
  for (const double width : widths) EXPECT_EQ(width, widths[0]);
}
