// A small picture of a shape, as lists of types show it.
#pragma once
#include <vector>
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

struct Image {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;  // from the upper left, row by row; red in the lowest byte, then green and blue
};

// Seen from the front, the right and above, in shades of grey on white.
Image draw(const Rep& shape, int width, int height);

}  // namespace Vantrel::Engine::geo
