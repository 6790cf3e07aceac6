#include "engine/printing/PrintParameters.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

bool PaperSize::isPossible() const {  // up to ten metres
  return width > 0 && height > 0 && width <= 100'000 && height <= 100'000 && isUtf8(name);
}

const PaperSize* PrintDevice::findPaperSize(unsigned kind, int width, int height) const {
  const PaperSize* alike = nullptr;
  for (const PaperSize& size : paperSizes)
    if (size.width == width && size.height == height) {
      alike = &size;
      if (size.kind == kind) break;
    }
  return alike;
}
const PaperSource* PrintDevice::findPaperSource(int kind) const {
  for (const PaperSource& source : paperSources)
    if (source.kind == kind) return &source;
  return nullptr;
}

}  // namespace Vantrel::Engine
