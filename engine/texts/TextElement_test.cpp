/*
 * Checks leaders and label fitting on a two-line note at the origin, aligned left and top. As the
 * note has no view and a width of 0, its box starts at x = 0, hangs below y = 0 and is as wide as
 * its longer line. Each test changes the note through an edit and then looks at the geometry
 * computed from it.
 */
#include "engine/texts/TextElement.h"
#include <cstring>
#include "engine/geometry/curve.h"
#include "engine/testModel.h"

using namespace Vantrel::Engine;
using enum Vantrel::Tarsil::DB::TextNoteLeaderTypes;
using Kind = geo::Curve::Kind;

struct NotesOnPaper : Model {
  Transaction t{document, "notes"};
  const TextNote* note = nullptr;
  void SetUp() override {
    Model::SetUp();
    t.start();
    note = &*TextNote::create(document, {}, {}, "Two\nlines", 0, HorizontalAlign::Left, TextAlignFlags::TEF_ALIGN_TOP);
  }
};

TEST_F(NotesOnPaper, LeadersRunFromTheirSideOfTheText) {
  const auto edit = document.edit(*note);
  edit->addLeader(TNLT_STRAIGHT_L);
  edit->addLeader(TNLT_STRAIGHT_R);
  EXPECT_EQ(edit->addLeader(TNLT_ARC_L), 0);
  // To the left of the text and below its top, so that the left leader gets two parts and the
  // right one stays a single line.
  const XYZ elbow(-2, -1, 0), end(-5, -5, 0);
  edit->leaders.list[0].setElbow(elbow);
  edit->leaders.list[0].setEnd(end);
  const Writing text = note->getWriting();
  std::vector<geo::Curve> curves = note->getLeaderCurves();
  ASSERT_EQ(curves.size(), 3u) << "one is bent";
  EXPECT_LT(curves[0].from().x, text.min.u);
  EXPECT_TRUE(near(curves[1].from(), geo::toVec(elbow)) && near(curves[1].to(), geo::toVec(end)));
  EXPECT_GT(curves[2].from().x, text.max.u);
  EXPECT_LT(curves[2].from().y, 0);
  // With two lines, half of min.v is where the first line ends; the leader starts at half of that
  // line.
  EXPECT_GT(curves[2].from().y, text.min.v / 2) << "beside the first line";

  edit->arcLeaders = true;
  curves = note->getLeaderCurves();
  ASSERT_EQ(curves.size(), 2u);
  EXPECT_TRUE(curves[0].kind() == Kind::arc && curves[1].kind() == Kind::arc);
  EXPECT_NEAR(curves[0].closest(geo::toVec(elbow)).distance, 0, 1e-9) << "through its elbow";
  // A leader that ends where it starts has no length, so only the other arc is left.
  edit->leaders.list[1].setEnd(geo::toXYZ(curves[1].from()));
  EXPECT_EQ(note->getLeaderCurves().size(), 1u) << "it leads nowhere";
}

// The sample of a label shows how much room there is.
TEST_F(NotesOnPaper, LabelsAreWrittenSmallerWhereTheyWouldNotFit) {
  // Fixes the natural width as a given one. With 0, getWriting would return other words without
  // shrinking them.
  document.edit(*note)->givenWidth = note->getLineWidth();
  const Writing sample = note->getWriting();
  for (const char* words : {"Two", "Two lines and more, and then some more", "Dampfschiff"}) {
    const Writing label = note->getWriting(words);
    const auto [left, right] = label.getSides();
    EXPECT_LE(label.height(), sample.height() + 1e-9) << words;
    EXPECT_LE(right - left, sample.width() + 1e-6) << words;
    // Only "Two" has no more than three letters and fits at full size; both others have to come
    // out smaller.
    EXPECT_EQ(label.letters.size<sample.letters.size, std::strlen(words)> 3) << words;
  }
}
