/*
 * Writes notes on an empty paper and reads back from its list of texts where each one ended up and
 * how high its letters are; only the last test has to paint. Each test gets a fresh paper from the
 * fixture.
 */
#include "engine/drawing/Notes.h"
#include <gtest/gtest.h>
#include "engine/paper/paint.h"

using namespace Vantrel::Engine;
using geo::Vec2;

struct Written : testing::Test {
  Drawing paper;
  Look look;
  Notes notes{look, paper, [](auto) { return Pen{widthOfPen(1)}; }};
  Script script = notes.scriptOf({}, nullptr);
  Written() { paper.width = paper.height = 1; }
};

TEST_F(Written, StandsAsideWhereADistanceIsTooShort) {
  using enum Notes::Aside;
  const std::string text = "365 mm";
  const double half = script.widthOf(text) / 2;
  Notes::Rows rows;
  const auto placed = [&](double distance, Notes::Aside aside) {
    notes.dimension(script, {0.4, 0.5}, {0.4 + distance, 0.5}, text, aside, rows);
    return paper.texts.back().at;
  };
  const Vec2 usual = placed(0.2, After);
  EXPECT_NEAR(usual.u, 0.5, 1e-9);
  EXPECT_GT(placed(0.01, After).u - half, 0.41);
  EXPECT_LT(placed(0.01, Before).u + half, 0.4);
  // Both calls measure the same stretch and share the rows: the first takes the place above, so
  // the second has to go below the line.
  EXPECT_GT(placed(0.01, InRows).v, usual.v + script.letters.height);
  EXPECT_LT(placed(0.01, InRows).v, 0.5 - script.letters.height);
}

TEST_F(Written, FitsIntoTheHeadOfAGrid) {
  notes.datum(script, {0.1, 0.5}, {0.9, 0.5}, "Axis 1.2b");
  // The datum got a copy of the script, so the letters here still have their usual height to
  // compare with.
  Script used = script;
  used.letters.height = paper.texts.back().height;
  EXPECT_LT(used.widthOf("Axis 1.2b"), 2.8 * script.letters.height);
}

// No font has a letter for it: it would be a box.
TEST_F(Written, ShowsTabsAsTheBlanksThatTheyAreMeasuredAs) {
  const auto painted = [](const char* text) {
    Drawing drawing;
    drawing.width = 0.2, drawing.height = 0.05;
    drawing.write({.at = {0.01, 0.01}, .text = text, .height = 0.02});
    return paint(drawing, 50).pixels;
  };
  EXPECT_EQ(painted("A\tB"), painted("A B"));
  EXPECT_NE(painted("A\tB"), painted("AB"));
}
