/*
 * Makes a small picture of a shape, either from its surfaces or, when it has none, from its
 * curves. drawPreview first collects triangles as seen from a fixed slanted direction and has them
 * shaded; only if there are none does it gather lines, which are painted as a Drawing. Both ways
 * use fit to choose the part of the view that fills the picture. Pictures with a long side are
 * drawn with fewer dots and enlarged at the end.
 */
#include "engine/drawing/preview.h"
#include "engine/drawing/shade.h"
#include "engine/paper/paint.h"

namespace Vantrel::Engine {

static void addPatches(Filled<Patch>& all, const geo::Rep& shape, const Look& look) {
  constexpr std::uint32_t grey = 0xE0E0E0;
  const auto add = [&](const geo::Mesh& mesh, const geo::Trf& placed) {
    for (const auto& [a, b, c] : mesh.triangles) {
      const auto see = [&](int corner) { return look.see(placed.point(mesh.points[std::size_t(corner)])); };
      // A mirrored placement reverses the turn of a triangle, so b and c change places to keep its
      // outer side outside.
      all.push_back({{see(a), see(placed.mirrors() ? c : b), see(placed.mirrors() ? b : c)}, grey});
    }
  };
  eachPiece(shape, {geo::DetailLevels::Fine}, [&](const geo::Node& n, const geo::Trf& placed) {
    if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape))
      for (int face = 0; face < (*solid)->faces(); ++face) add((*solid)->mesh(face, geo::kSag), placed);
    if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&n.shape)) add(**mesh, placed);
  });
}

using Strokes = std::vector<std::vector<geo::Vec>>;

static Strokes linesOf(const geo::Rep& shape) {
  Strokes all;
  const auto add = [&](const geo::Curve& curve, const geo::Trf& placed) {
    all.emplace_back();
    // At most a thousandth of the length, so that a tiny circle still gets enough points to look
    // round.
    const double sag = std::min(geo::kSag, curve.length() / 1000);  // symbols are small
    for (const geo::Vec p : curve.tessellate(sag)) all.back().push_back(placed.point(p));
  };
  const auto addPiece = [&](const geo::Node& n, const geo::Trf& placed) {
    if (const auto* curve = std::get_if<geo::Curve>(&n.shape)) add(*curve, placed);
    if (const auto* outline = std::get_if<geo::PolyCurve>(&n.shape))
      for (const geo::Curve& side : outline->curves) add(side, placed);
  };
  eachPiece(shape, {geo::DetailLevels::Fine}, addPiece);
  // Symbols are wrapped in a shape of their own so that eachPiece can walk them too. Only their
  // curves are taken; addPatches does not look at them.
  geo::Rep symbols;
  symbols.nodes = shape.symbols;
  eachPiece(symbols, {geo::DetailLevels::Fine}, addPiece);
  return all;
}

static geo::Frame aslant() { return geo::Frame::onNormal({}, {1, -1.6, 1}); }  // from the front, the right and above

// Lines that lie in one plane are seen from before it.
static geo::Frame planeFor(const geo::Outline& lines) {
  const geo::Vec size = lines.max - lines.min;
  // The first flat direction decides: lines at one height are seen in plan, and so is a single
  // level line, though it is flat in y or x as well.
  if (size.z < geo::kShortCurve) return {};
  if (size.y < geo::kShortCurve) return geo::Frame::onNormal({}, {0, -1, 0});
  if (size.x < geo::kShortCurve) return geo::Frame::onNormal({}, {1, 0, 0});
  return aslant();
}

// So that all of it is in the picture, with some room around it.
static void fit(Look& look, const geo::Outline& seen, int width, int height) {
  const geo::Vec size = seen.max - seen.min, middle = (seen.min + seen.max) / 2;
  // One scale for both directions, so nothing is distorted. A view of 9 by 3 feet in 100 by 100
  // dots needs 0.09 feet a dot, with the room 0.1: the picture shows 10 by 10 feet. The lower
  // limit keeps a single point from giving a scale of zero.
  const double pixel = std::max({size.x / width, size.y / height, geo::kNear}) / 0.9;
  const geo::Vec2 half{pixel * width / 2, pixel * height / 2};
  look.min = geo::Vec2{middle.x, middle.y} - half, look.max = geo::Vec2{middle.x, middle.y} + half;
}

static geo::Image drawLines(const Strokes& lines, int width, int height) {
  geo::Outline model, seen;
  for (const auto& line : lines)
    for (const geo::Vec p : line) model.add(p);
  Look look;
  look.plane = planeFor(model);
  for (const auto& line : lines)
    for (const geo::Vec p : line) seen.add(look.see(p));
  fit(look, seen, width, height);
  Drawing d;
  d.width = width, d.height = height;  // a dot for each foot
  const double dots = width / (look.max.u - look.min.u);
  const Pen pen{.width = std::max(1.0, std::min(width, height) / 150.0)};
  for (const auto& line : lines) {
    std::vector<geo::Vec2> path;
    for (const geo::Vec p : line) {
      const geo::Vec at = look.see(p);
      path.push_back((geo::Vec2{at.x, at.y} - look.min) * dots);
    }
    d.line(pen, path);
  }
  // Dots per inch: a twelfth makes one dot a foot, which matches the size set above.
  return paint(d, 1 / 12.0);
}

// The corners are already in the coordinates of this look, so its plane must be the one that
// addPatches used; only the limits are set here.
static geo::Image drawPatches(Filled<Patch> patches, Look look, int width, int height) {
  geo::Outline around;
  for (const Patch& p : patches)
    for (const geo::Vec corner : p.corners) around.add(corner);
  fit(look, around, width, height);
  const Light light{.sun = geo::unit({0.4, -1, 1.4}), .shadows = false};
  geo::Image image = shade(std::move(patches), look, &light, width, height);
  for (std::uint32_t& p : image.pixels)
    if (p >> 24) p = 0xFFFFFF;  // nothing is there
  return image;
}

static geo::Image scaled(geo::Image image, int width, int height) {
  if (image.width == width && image.height == height) return image;
  geo::Image to{width, height, {}};
  to.pixels.reserve(std::size_t(width) * std::size_t(height));
  for (std::size_t y = 0; y < std::size_t(height); ++y) {
    // Takes the nearest earlier row, without blending: from 2 rows to 4, these are 0, 0, 1, 1. The
    // division rounds down, so the index stays below the image's height.
    const auto row = image.pixels.begin() +
                     std::ptrdiff_t(y * std::size_t(image.height) / std::size_t(height)) * image.width;
    for (std::size_t x = 0; x < std::size_t(width); ++x)
      to.pixels.push_back(row[std::ptrdiff_t(x * std::size_t(image.width) / std::size_t(width))]);
  }
  return to;
}

std::optional<geo::Image> drawPreview(const geo::Rep& shape, int width, int height) {
  // Multiplied as double, since the product of two ints could overflow before the test.
  if (double(width) * height > 5e8) throw std::length_error("A picture of so many dots has no room.");
  constexpr double kMost = 2000;  // dots on a side: larger pictures have larger dots
  // A picture of 4000 by 1000 is drawn as 2000 by 500. A very thin one keeps at least one dot on
  // its short side.
  const double share = std::min(1.0, kMost / std::max(width, height));
  const int w = std::max(1, int(width * share)), h = std::max(1, int(height * share));
  Look look;
  look.plane = aslant();
  Filled<Patch> patches;
  addPatches(patches, shape, look);
  if (!patches.empty()) return scaled(drawPatches(std::move(patches), look, w, h), width, height);
  const Strokes lines = linesOf(shape);
  return lines.empty() ? std::nullopt : std::optional(scaled(drawLines(lines, w, h), width, height));
}

}  // namespace Vantrel::Engine
