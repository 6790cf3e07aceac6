// A picture made of pixels.
#pragma once
#include <cstdint>
#include <vector>

namespace Vantrel::Engine::geo {

struct Image {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;  // from the upper left, row by row; red in the lowest byte, then green and blue
};

}  // namespace Vantrel::Engine::geo
