// What levels write on sections, and grids on plans, can be read, however close to each other they lie.
#include "engine/categories/Category.h"
#include "engine/datums/Grid.h"
#include "engine/testModel.h"
#include "engine/views/Page.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel::Engine;

using DatumHeads = Model;  // with a level at 0

TEST_F(DatumHeads, OfLevelsStandApart) {
  Transaction t(document, "A house with steps between its floors");
  t.start();
  addCategoryStyles(document);
  // With the level at 0 from the fixture these are six, each with a name and a height, so 12
  // texts. The two at 10 would write at the very same spot if nothing moved them apart.
  for (const double elevation : {9.0, 9.5, 10.0, 10.0, 30.0}) Level::create(document, elevation);
  geo::BoundedSpace box;
  box.trf = geo::Trf{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {}};
  box.min = {0, -5, -20}, box.max = {40, 40, 0};
  const ElementId section = DBViewSection::create(document, box);
  t.commit();
  std::vector<Text> texts = draw(takePage(at<DBView>(section)), 0).texts;
  ASSERT_EQ(texts.size(), 12u);  // names, and heights
  // Once sorted by height on the page, only neighbours need comparing.
  std::ranges::sort(texts, {}, [](const Text& text) { return text.at.v; });
  for (std::size_t i = 1; i < texts.size(); ++i) EXPECT_GT(texts[i].at.v - texts[i - 1].at.v, 1.2 * texts[i].height);

  t.start();  // of the upper storey, which shows one level
  // The crop now runs from 28 to 40, where only the level at 30 lies: one name and one height
  // remain.
  document.edit(at<DBView>(section))->scale.ratio = 10;
  document.edit(at<DBView>(section))->crop.min = XYZ(0, 28, -20);
  t.commit();
  EXPECT_EQ(draw(takePage(at<DBView>(section)), 0).texts.size(), 2u);
}

TEST_F(DatumHeads, OfGridsStandApart) {
  Transaction t(document, "An office with a corridor");
  t.start();
  addCategoryStyles(document);
  // Three grids are 6 apart, which at a ratio of 400 leaves 6 / 400 = 0.015 on paper between their
  // heads.
  for (const double x : {0.0, 60.0, 66.0, 72.0, 130.0}) Grid::create(document, geo::Curve::line({x, 0, 0}, {x, 90, 0}));
  const ElementId plan = DBViewPlan::create(document, "Plan", level, false);
  document.edit(at<DBView>(plan))->scale.ratio = 400;
  t.commit();
  const std::vector<Text> texts = draw(takePage(at<DBView>(plan)), 0).texts;
  ASSERT_EQ(texts.size(), 5u);
  // Each pair is measured straight across, so a head may give way in either direction.
  for (std::size_t i = 0; i < texts.size(); ++i)
    for (std::size_t j = 0; j < i; ++j)
      EXPECT_GT(length(texts[i].at - texts[j].at), 2 * texts[i].height) << texts[i].text << ", " << texts[j].text;
}
