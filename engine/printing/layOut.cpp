/*
 * Puts a drawing on a page: finds the size of the paper, the zoom and the margins, then scales,
 * recolours and thins out the drawing and places it. sizeOf and zoomOf call each other but never
 * in a circle, because sizeOf asks for the zoom only when the paper takes the size of the drawing,
 * and zoomOf answers that case without sizeOf. The steps in layOut depend on their order.
 */
#include "engine/printing/layOut.h"
#include <algorithm>
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

using geo::Vec2;

// --- its size and place

static void scale(Drawing& d, double by) {
  for (Vec2& p : d.points) p = p * by;
  for (Pen& pen : d.pens) {
    pen.width *= by;
    for (double& dash : pen.dashes) dash *= by;
  }
  for (Fill& fill : d.fills) fill.size *= by;
  for (Text& text : d.texts) {
    text.at = text.at * by;
    text.height *= by;
  }
  for (Picture& picture : d.pictures) {
    picture.min = picture.min * by;
    picture.max = picture.max * by;
  }
  d.width *= by;
  d.height *= by;
  // This goes against the lengths, so that length times scale stays the same: 1 at scale 100,
  // doubled, is 2 at scale 50.
  d.scale /= by;
}

static Vec2 marginsOf(const PrintParameters& p) {
  constexpr double kPrinterLimit = 6 * kMillimetre;  // no printer needs more
  // A centred drawing has no margins whatever marginType says, so fitting it may use the whole
  // page.
  if (p.paperPlacement == PaperPlacementType::Center || p.marginType == MarginType::NoMargin) return {0, 0};
  if (p.marginType == MarginType::PrinterLimit) return {kPrinterLimit, kPrinterLimit};
  return {p.userDefinedMarginX, p.userDefinedMarginY};
}

// --- its colours

static std::uint32_t greyOf(std::uint32_t color) {  // as light as it looks
  // The weights add up to 256, so the shift by 8 keeps white at 255. Pure red, in the lowest byte,
  // gives 255 * 77 >> 8 = 76, which is 0x4C.
  const std::uint32_t light = ((color & 255) * 77 + (color >> 8 & 255) * 151 + (color >> 16 & 255) * 28) >> 8;
  // The highest byte is kept, and the multiplication copies the lightness into the other three.
  return (color & 0xFF000000) | light * 0x010101;
}
static std::uint32_t lineColor(std::uint32_t color, ColorDepthType depth) {
  constexpr std::uint32_t kWhite = 0xFFFFFF;
  // White stays white, or it would become black when only black lines are wanted.
  if (depth == ColorDepthType::Color || color == kWhite) return color;
  return depth == ColorDepthType::GrayScale ? greyOf(color) : 0;
}
static void recolor(Drawing& d, ColorDepthType depth) {
  if (depth == ColorDepthType::Color) return;
  for (Pen& pen : d.pens) pen.color = lineColor(pen.color, depth);
  for (Text& text : d.texts) text.color = lineColor(text.color, depth);
  // A hatch is made of lines and follows their rule. Solid areas become grey even for black lines,
  // since a black area would hide what lies under it.
  for (Fill& fill : d.fills) fill.color = fill.hatch ? lineColor(fill.color, depth) : greyOf(fill.color);
  for (Picture& picture : d.pictures)
    for (std::uint32_t& pixel : picture.image.pixels) pixel = greyOf(pixel);
}

// --- what is left out, or shown in another way

static void drawHalftoneThin(Drawing& d) {  // as on printers that know no grey
  for (Pen& pen : d.pens)
    if (pen.color == kHalftone) pen.color = 0, pen.width = std::min(pen.width, widthOfPen(1));
  for (Fill& fill : d.fills)
    if (fill.hatch && fill.color == kHalftone) fill.color = 0;
}

static ElementId categoryOf(const Drawing& d, const Drawing::Item& item) {
  // The look is an index into the list that belongs to the kind of the item, so it means nothing
  // without that kind.
  const auto look = std::size_t(item.look);
  switch (item.kind) {
    case Drawing::Kind::Lines:
      return d.pens[look].category;
    case Drawing::Kind::Area:
      return d.fills[look].category;
    case Drawing::Kind::Text:
      return d.texts[look].category;
    default:
      return {};
  }
}

static void showLinks(Drawing& d) {  // to other views
  constexpr std::uint32_t kBlue = 0xFF0000;
  const auto color = [](auto& looks) {
    for (auto& look : looks)
      if (look.category == BuiltInCategory::OST_Sections && look.color != 0xFFFFFF) look.color = kBlue;
  };
  color(d.pens), color(d.fills), color(d.texts);
}

static void leaveOut(Drawing& d, const PrintParameters& p) {
  const struct {
    bool PrintParameters::*flag;
    BuiltInCategory category;
  } rows[] = {
      {&PrintParameters::hideScopeBoxes, BuiltInCategory::OST_VolumeOfInterest},
      {&PrintParameters::hideReforWorkPlanes, BuiltInCategory::OST_CLines},
      {&PrintParameters::hideCropBoundaries, BuiltInCategory::OST_CropBoundary},
      {&PrintParameters::hideUnreferencedViewTages, kMarkWithoutSheet},
  };
  // Only items are removed. Their pens, fills and texts stay in the lists, so that the indices of
  // the remaining items still fit.
  std::erase_if(d.items, [&](const Drawing::Item& item) {
    return std::any_of(std::begin(rows), std::end(rows),
                       [&](const auto& row) { return p.*row.flag && categoryOf(d, item) == ElementId(row.category); });
  });
}

static Vec2 sizeOf(const PrintParameters& parameters, Vec2 drawn) {  // of the paper
  constexpr double kTenth = kMillimetre / 10;
  // A drawing of 100 by 50 mm at zoom 1 with margins of 10 and 20 mm gets a paper of 120 by 90 mm.
  // An empty drawing falls through to the listed size.
  if (parameters.paperSize.isOfDrawing() && drawn.u > 0 && drawn.v > 0)
    return drawn * zoomOf(drawn, parameters) + marginsOf(parameters) * 2;
  const Vec2 upright{parameters.paperSize.width * kTenth, parameters.paperSize.height * kTenth};
  return parameters.pageOrientation == PageOrientationType::Landscape ? Vec2{upright.v, upright.u} : upright;
}

double zoomOf(Vec2 drawn, const PrintParameters& parameters) {
  if (parameters.zoomType == ZoomType::Zoom) return parameters.zoom / 100.0;
  if (!(drawn.u > 0 && drawn.v > 0)) return 1;
  constexpr double kLargest = 16.6;  // feet: no program shows larger pages
  // On paper of its own size a drawing is never enlarged, only shrunk: one that is 33.2 feet wide
  // gets 0.5.
  if (parameters.paperSize.isOfDrawing()) return std::min(1.0, kLargest / std::max(drawn.u, drawn.v));
  const Vec2 page = sizeOf(parameters, drawn), margins = marginsOf(parameters);
  // The tighter direction decides. On upright A4 with margins of 10 and 20 mm, a drawing of 100 by
  // 50 mm gets the smaller of 190 / 100 and 257 / 50, so 1.9. At least a tenth of the page counts
  // as usable, which keeps wide margins from making the zoom zero or negative.
  return std::min(std::max(page.u - 2 * margins.u, page.u / 10) / drawn.u,
                  std::max(page.v - 2 * margins.v, page.v / 10) / drawn.v);
}

Drawing layOut(Drawing shown, const PrintParameters& parameters) {
  Drawing page;
  // Both this and the zoom below need the size before scaling: sizeOf applies the zoom itself, and
  // afterwards it would count twice.
  const Vec2 size = sizeOf(parameters, {shown.width, shown.height});
  page.width = size.u, page.height = size.v;
  const Vec2 margins = marginsOf(parameters);
  scale(shown, zoomOf({shown.width, shown.height}, parameters));
  if (parameters.viewLinksinBlue) showLinks(shown);
  // This has to precede recolor, which may change the halftone colour so that it is no longer
  // recognised. Links come earlier still, so in grey or black prints their blue is converted like
  // other colours.
  if (parameters.replaceHalftoneWithThinLines) drawHalftoneThin(shown);
  recolor(shown, parameters.colorDepth);
  leaveOut(shown, parameters);
  const bool isCentred = parameters.paperPlacement == PaperPlacementType::Center;
  page.scale = shown.scale;
  // By now shown has its size on paper. If it is larger than the page, the corner is negative and
  // it sticks out equally on both sides.
  const Vec2 corner = isCentred ? Vec2{(page.width - shown.width) / 2, (page.height - shown.height) / 2} : margins;
  page.place(std::move(shown), corner);
  return page;
}

}  // namespace Vantrel::Engine
