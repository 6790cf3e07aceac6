// A picture of surfaces in their colours, in the light of the sun, by a depth buffer of its own.
#pragma once
#include <array>
#include "engine/drawing/Look.h"
#include "engine/geometry/image.h"
#include "foundation/Filled.h"

namespace Vantrel::Engine {

struct ColorScale;

struct Patch {
  std::array<geo::Vec, 3> corners;                // in the view's picture
  std::uint32_t color;                            // the highest byte: how much of what lies behind shines through
  const ColorScale* scale = nullptr;              // then each pixel has the colour of its own value, whatever the light
  std::array<float, 3> values{};                  // at the corners
  bool isDot = false;                             // it has its colour whatever the light, and throws no shadow
  bool isFlat() const { return scale || isDot; }  // it has no back
};

struct Light {
  geo::Vec sun = geo::unit({-0.9, -1, 1.6});  // the way to it
  bool shadows = true;
  std::optional<double> ground{};  // the height of a plane of which only the shadows show
  geo::Outline around{};           // the model; the plane lies around it
};

// Where nothing is, the paper shines through. Without light, surfaces are paper as well: they only hide, and nothing
// shows but dots and the colours of values.
geo::Image shade(Filled<Patch> patches, const Look& look, const Light* light, int width, int height);

}  // namespace Vantrel::Engine
