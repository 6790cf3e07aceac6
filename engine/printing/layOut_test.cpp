/*
 * Checks layOut and zoomOf on one small drawing with a red line and a text. Each test starts from
 * default settings, which the first expectations show to be A4 across, centred and fitted to the
 * page. Within a test the settings add up, so the order of the steps matters.
 */
#include "engine/printing/layOut.h"
#include <gtest/gtest.h>
#include "engine/views/ViewKinds.h"

using namespace Vantrel::Engine;
using Vantrel::Tarsil::DB::BuiltInCategory;

struct Paper : testing::Test {
  // Red is the lowest byte of a colour, blue the third.
  static constexpr std::uint32_t red = 0x0000FF;
  Drawing drawing;
  PrintParameters p;
  Paper() {  // 100 by 50 mm, with a line along its lower edge
    drawing.width = 100 * kMillimetre;
    drawing.height = 50 * kMillimetre;
    drawing.line({.width = kMillimetre, .color = red}, {{0, 0}, {drawing.width, 0}});
    // Together with the line this makes two items, the base for the counts in the tests below.
    drawing.write({.at = {0, 0}, .text = "A", .height = 5 * kMillimetre, .color = red});
  }
  // From where to where the line goes, and how high it lies, in millimetres.
  std::array<double, 3> line() const {
    const Drawing page = layOut(drawing, p);
    const auto path = page.path(0);
    return {path[0].u / kMillimetre, path[1].u / kMillimetre, path[0].v / kMillimetre};
  }
  static void expectNear(const std::array<double, 3>& is, const std::array<double, 3>& should) {
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(is[i], should[i], 1e-6);
  }
};

TEST_F(Paper, HoldsADrawingWhereItIsWanted) {
  // The zoom of 2.97 makes the 50 mm of height 148.5, and half of what is left of 210 lies below
  // the line.
  expectNear(line(), {0, 297, (210 - 148.5) / 2});  // as wide as A4 across
  EXPECT_NEAR(zoomOf({drawing.width, drawing.height}, p), 2.97, 1e-9);
  p.pageOrientation = PageOrientationType::Portrait;
  // Now the zoom is 2.1, and the drawing is 105 mm high.
  expectNear(line(), {0, 210, (297 - 105) / 2.0});
  p.zoomType = ZoomType::Zoom;
  // At its real size the line has (210 - 100) / 2 = 55 mm on either side, and (297 - 50) / 2 =
  // 123.5 below.
  expectNear(line(), {55, 155, 123.5});
  p.paperPlacement = PaperPlacementType::Margins;
  expectNear(line(), {0, 100, 0});
  p.zoom = 50;
  p.marginType = MarginType::UserDefined;
  p.userDefinedMarginX = 10 * kMillimetre;
  p.userDefinedMarginY = 20 * kMillimetre;
  // Half of 100 mm, starting at the margin of 10, ends at 60.
  expectNear(line(), {10, 60, 20});
  EXPECT_NEAR(layOut(drawing, p).texts[0].height, 2.5 * kMillimetre, 1e-9);
  p.zoomType = ZoomType::FitToPage;
  // The width left between the margins is 210 - 20 = 190 mm, which is tighter than the height, so
  // the line ends at 200.
  expectNear(line(), {10, 200, 20});
}

TEST_F(Paper, ShowsNoMoreColoursThanItShould) {
  const auto colors = [&] {
    const Drawing page = layOut(drawing, p);
    return std::pair(page.pens[0].color, page.texts[0].color);
  };
  EXPECT_EQ(colors(), std::pair(red, red));
  p.colorDepth = ColorDepthType::GrayScale;
  // Red weighs 77 of 256: 255 * 77 >> 8 is 76, or 0x4C.
  EXPECT_EQ(colors(), std::pair(0x4C4C4Cu, 0x4C4C4Cu));
  p.colorDepth = ColorDepthType::BlackLine;
  EXPECT_EQ(colors(), std::pair(0u, 0u));
}

TEST_F(Paper, ShowsHalftoneInThinLines) {
  drawing.line({.width = kMillimetre, .color = kHalftone}, {{0, 0}, {1, 1}});
  p.replaceHalftoneWithThinLines = true;
  const Drawing page = layOut(drawing, p);
  EXPECT_EQ(page.pens[0].color, red);
  // The equality is exact only because thinning follows scaling; the other way round the width
  // would be multiplied by the zoom.
  EXPECT_EQ(std::pair(page.pens[1].color, page.pens[1].width), std::pair(0u, widthOfPen(1)));
}

TEST_F(Paper, LeavesOutWhatHelpsOnTheScreen) {
  drawing.line({.width = kMillimetre, .category = BuiltInCategory::OST_CLines}, {{0, 0}, {1, 1}});
  // Lines of this category are hidden by default, so only the line and the text of the fixture
  // remain.
  EXPECT_EQ(layOut(drawing, p).items.size(), 2u);
  p.hideReforWorkPlanes = false;
  EXPECT_EQ(layOut(drawing, p).items.size(), 3u);
}

// Marks of other views are links to them; those that lead nowhere are left out unless somebody wants them.
TEST_F(Paper, ShowsLinksToOtherViews) {
  drawing.line({.width = kMillimetre, .category = BuiltInCategory::OST_Sections}, {{0, 0}, {1, 1}});
  drawing.line({.width = kMillimetre, .category = kMarkWithoutSheet}, {{0, 0}, {1, 1}});
  p.viewLinksinBlue = true;
  const Drawing page = layOut(drawing, p);
  EXPECT_EQ(page.items.size(), 3u);
  // The mark without a sheet was drawn last but is left out, so the last item is the section line.
  EXPECT_EQ(page.pens[std::size_t(page.items.back().look)].color, 0xFF0000u);
  EXPECT_EQ(page.pens[0].color, red);
  p.hideUnreferencedViewTages = false;
  EXPECT_EQ(layOut(drawing, p).items.size(), 4u);
}

TEST_F(Paper, IsEmptyForAnEmptyDrawing) {
  drawing = {};
  // With no width or height the zoom is 1 instead of a division by zero, and the paper keeps its
  // listed size.
  const Drawing page = layOut(drawing, p);
  EXPECT_TRUE(page.items.empty());
  EXPECT_NEAR(page.width, 297 * kMillimetre, 1e-9);
}
