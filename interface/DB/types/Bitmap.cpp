/*
 * Reads single pixels of a picture stored row by row, refusing positions outside it.
 */
#include "interface/DB/types/Bitmap.h"
#include "interface/core/Call.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::Color> Bitmap::GetPixel(int x, int y) const {
  return call([&] {
    if (x < 0 || x >= size_.Width) throw Exceptions::ArgumentOutOfRangeException("x", "The picture ends before it.");
    if (y < 0 || y >= size_.Height) throw Exceptions::ArgumentOutOfRangeException("y", "The picture ends before it.");
    // With a width of 4, x 1 and y 2 give index 9.
    return New<DB::Color>(pixels_[std::size_t(y) * std::size_t(size_.Width) + std::size_t(x)]);
  });
}

}  // namespace Vantrel::Tarsil::DB
