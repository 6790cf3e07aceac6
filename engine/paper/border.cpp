/*
 * Cuts a drawing down to its paper. cutAtBorder refuses a drawing with a text that sticks out,
 * leaves one alone whose points and pictures all lie inside, and otherwise builds a second drawing
 * item by item, in the same order, so that things cover each other as before. Lines are clipped
 * segment by segment, areas ring by ring, and pictures by whole dots.
 */
#include "engine/paper/border.h"
#include <algorithm>
#include <cmath>
#include "engine/fonts/Font.h"

namespace Vantrel::Engine {

using geo::Vec2;

// Follows the segment as a + way * t and narrows the range of t, at first 0 to 1, by width and
// then by height. On paper 2 wide, a segment from u = -1 to u = 3 gives low = 0.25 and high =
// 0.75, so it is kept from 0 to 2. Its ends change only on success, and an end that needs no cut
// stays exactly as it was.
bool clipToPaper(const Drawing& paper, Vec2& from, Vec2& to, double border) {
  const Vec2 a = from, way = to - from;
  double first = 0, last = 1;
  const auto limit = [&](double at, double step, double end) {
    const double low = (border - at) / step, high = (end - border - at) / step;
    // Parallel to both edges, the quotients mean nothing and the position alone decides.
    if (step == 0) return at >= border && at <= end - border;
    first = std::max(first, std::min(low, high)), last = std::min(last, std::max(low, high));
    return first < last;
  };
  if (!limit(a.u, way.u, paper.width) || !limit(a.v, way.v, paper.height)) return false;
  if (first > 0) from = a + way * first;
  if (last < 1) to = a + way * last;
  return true;
}

static bool isOnPaper(const Drawing& paper, Vec2 p) {
  // Rounding may push a point of the edge this far outside.
  constexpr double near = 1e-9;
  return p.u >= -near && p.v >= -near && p.u <= paper.width + near && p.v <= paper.height + near;
}
static bool isOnPaper(const Drawing& paper, const Text& text) {
  // The text counts as a turned box from its base line to the top of its capitals. With align 0.5
  // and a width of 4, the box reaches 2 to either side of the point.
  const double wide = Font::find(text.font, text.isBold).widthOf(text.text) * text.height * text.stretch;
  const Vec2 along{std::cos(text.angle), std::sin(text.angle)}, up{-along.v, along.u};
  for (const double side : {-text.align, 1 - text.align})
    for (const double rise : {0.0, text.height})
      if (!isOnPaper(paper, text.at + along * (side * wide) + up * rise)) return false;
  return true;
}

static void keepLine(Drawing& kept, const Pen& pen, std::span<const Vec2> path) {
  std::vector<Vec2> left;
  const auto end = [&] {
    kept.line(pen, left);
    left.clear();
  };
  for (std::size_t i = 1; i < path.size(); ++i) {
    Vec2 from = path[i - 1], to = path[i];
    if (!clipToPaper(kept, from, to)) continue;
    // The path was off the paper in between, so a new line begins here. Corners inside come back
    // from clipToPaper unchanged, which is why the distance between joined segments is exactly 0.
    if (!left.empty() && geo::length(from - left.back()) > 0) end();
    if (left.empty()) left.push_back(from);
    left.push_back(to);
  }
  end();
}

// What of the ring lies on one side of a line after the other.
static geo::Ring cutRing(const Drawing& paper, std::span<const Vec2> path) {
  std::vector<Vec2> ring(path.begin(), path.end());
  const auto cut = [&](auto inside) {  // above 0: so far inside
    std::vector<Vec2> left;
    for (const auto& [a, b] : sidesOf(ring)) {
      const double from = inside(a), to = inside(b);
      if (from >= 0) left.push_back(a);
      // Where a side crosses the line, the crossing becomes a corner: from 1 inside to 3 outside
      // it lies at 1 / (1 + 3), a quarter of the way.
      if ((from < 0) != (to < 0)) left.push_back(a + (b - a) * (from / (from - to)));
    }
    ring = std::move(left);
  };
  cut([](Vec2 p) { return p.u; });
  cut([](Vec2 p) { return p.v; });
  cut([&](Vec2 p) { return paper.width - p.u; });
  cut([&](Vec2 p) { return paper.height - p.v; });
  geo::Ring all;
  for (const Vec2 p : ring) all.push_back({p});
  return all;
}

// As many whole dots as there is paper for.
static void keepPicture(Drawing& kept, const Picture& picture) {
  const geo::Image& image = picture.image;
  const Vec2 dot{(picture.max.u - picture.min.u) / image.width, (picture.max.v - picture.min.v) / image.height};
  const auto dots = [](double feet, double size, int most) {
    // A dot that is partly outside goes as a whole: 2.5 dots over the edge cost 3. The small
    // allowance keeps rounding from costing one more when the edge falls between two dots.
    return int(std::clamp(std::ceil(feet / size - 1e-6), 0.0, double(most)));
  };
  const int left = dots(-picture.min.u, dot.u, image.width), below = dots(-picture.min.v, dot.v, image.height),
            right = image.width - dots(picture.max.u - kept.width, dot.u, image.width),
            above = dots(picture.max.v - kept.height, dot.v, image.height), bottom = image.height - below;
  // Here the picture lies wholly beside the paper, or no whole dot of it fits.
  if (left >= right || above >= bottom) return;
  Picture part{{picture.min.u + left * dot.u, picture.min.v + below * dot.v},
               {picture.min.u + right * dot.u, picture.max.v - above * dot.v},
               {right - left, bottom - above, {}}};
  for (int row = above; row < bottom; ++row) {
    const auto first = image.pixels.begin() + std::ptrdiff_t(row) * image.width;
    part.image.pixels.insert(part.image.pixels.end(), first + left, first + right);
  }
  kept.show(std::move(part));
}

bool cutAtBorder(Drawing& drawing) {
  // This comes before any change, so a refused drawing is still whole.
  if (!std::ranges::all_of(drawing.texts, [&](const Text& text) { return isOnPaper(drawing, text); })) return false;
  const auto isInside = [&](Vec2 p) { return isOnPaper(drawing, p); };
  if (std::ranges::all_of(drawing.points, isInside) &&
      std::ranges::all_of(drawing.pictures, [&](const Picture& p) { return isInside(p.min) && isInside(p.max); }))
    return true;
  Drawing kept;
  kept.width = drawing.width, kept.height = drawing.height, kept.scale = drawing.scale;
  for (const Drawing::Item& item : drawing.items) {
    const auto look = std::size_t(item.look);
    std::vector<geo::Region> regions;
    switch (item.kind) {
      case Drawing::Kind::Lines:
        for (int i = item.first; i < item.last; ++i) keepLine(kept, drawing.pens[look], drawing.path(i));
        break;
      case Drawing::Kind::Area:
        for (int i = item.first; i < item.last; ++i)
          if (geo::Ring ring = cutRing(drawing, drawing.path(i)); ring.size() > 2)
            regions.push_back({std::move(ring), {}});
        if (!regions.empty()) kept.area(drawing.fills[look], regions);
        break;
      case Drawing::Kind::Text:
        kept.write(drawing.texts[look]);
        break;
      case Drawing::Kind::Picture:
        keepPicture(kept, drawing.pictures[look]);
    }
  }
  drawing = std::move(kept);
  return true;
}

}  // namespace Vantrel::Engine
