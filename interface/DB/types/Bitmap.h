// A picture as plain pixels.
#pragma once
#include <cstdint>
#include <vector>
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class Color;

struct Size {
  int Width = 0, Height = 0;
};

class Bitmap : public Object {
  DB::Size size_;
  std::vector<std::uint32_t> pixels_;
public:
  Bitmap(DB::Size size, std::vector<std::uint32_t> pixels) : size_(size), pixels_(std::move(pixels)) {}
  DB::Size get_Size() const { return size_; }
  Ref<DB::Color> GetPixel(int x, int y) const;  // counted from the upper left
};

}  // namespace Vantrel::Tarsil::DB
