/*
 * Turns a picture by walking over the points of the new one and looking up where each lies in the
 * old one, which leaves no gaps. turnImage finds the upright box around the turned picture and
 * sets how fine its points are. colorAt then blends the colours there, and what lies beside the
 * picture gets kSeenThrough.
 */
#include "engine/images/turnImage.h"

namespace Vantrel::Engine {

static constexpr std::uint32_t kSeenThrough = 0xFFFFFFFF;

// Between the middles of four points, each part of the colour by itself.
static std::uint32_t colorAt(const geo::Image& image, double x, double y) {
  // Stops one short of the last point, so that a neighbour exists: of 4 columns, x = 3.2 gives
  // column 2, and its share is cut to 1.
  const auto cell = [](double at, int most) { return std::clamp(int(std::floor(at)), 0, std::max(0, most - 2)); };
  const int column = cell(x, image.width), row = cell(y, image.height);
  const double right = std::clamp(x - column, 0.0, 1.0), down = std::clamp(y - row, 0.0, 1.0);
  const auto pixel = [&](int aside, int below) {
    const int u = std::min(column + aside, image.width - 1), v = std::min(row + below, image.height - 1);
    return image.pixels[std::size_t(v) * std::size_t(image.width) + std::size_t(u)];
  };
  const std::uint32_t corners[]{pixel(0, 0), pixel(1, 0), pixel(0, 1), pixel(1, 1)};
  const double shares[]{(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down};
  std::uint32_t color = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    double sum = 0.5;
    for (int i = 0; i < 4; ++i) sum += shares[i] * (corners[i] >> shift & 255);
    color |= std::uint32_t(sum) << shift;
  }
  return color;
}

geo::Image turnImage(const geo::Image& image, geo::Vec2 right, geo::Vec2 up) {
  constexpr double kMost = 20'000'000;  // points, unless it had more
  const double w = image.width, h = image.height;
  const double wide = std::abs(right.u) * w + std::abs(up.u) * h, high = std::abs(right.v) * w + std::abs(up.v) * h;
  // A strip of 30000 by 100 at 45 degrees needs a box of about 21284 each way. Size becomes 4.76,
  // which leaves 4473 points each way.
  const double size = std::sqrt(std::max(1.0, wide * high / std::max(kMost, w * h)));
  const auto pointsOf = [&](double length) { return std::max(1, int(std::ceil(length / size - 1e-6))); };
  geo::Image turned{pointsOf(wide), pointsOf(high), {}};
  turned.pixels.reserve(std::size_t(turned.width) * std::size_t(turned.height));
  for (int row = 0; row < turned.height; ++row)
    for (int column = 0; column < turned.width; ++column) {
      const geo::Vec2 p{((column + 0.5) / turned.width - 0.5) * wide, (0.5 - (row + 0.5) / turned.height) * high};
      // Both directions have length 1 and a right angle between them, so dot products undo the
      // turn. Rows count downwards, hence the minus.
      const double x = w / 2 + dot(p, right), y = h / 2 - dot(p, up);
      const bool isOn = x >= 0 && x <= w && y >= 0 && y <= h;
      turned.pixels.push_back(isOn ? colorAt(image, x - 0.5, y - 0.5) : kSeenThrough);
    }
  return turned;
}

}  // namespace Vantrel::Engine
