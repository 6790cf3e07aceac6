/*
 * Matches a wanted paper size and tray against what a print device offers, and replaces them where
 * it has neither.
 */
#include "engine/printing/PrintParameters.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

bool PaperSize::isPossible() const {  // up to ten metres
  return isOfDrawing() || (width > 0 && height > 0 && width <= 100'000 && height <= 100'000 && isUtf8(name));
}

const PaperSize* PrintDevice::findPaperSize(unsigned kind, int width, int height) const {
  const PaperSize* alike = nullptr;
  for (const PaperSize& size : paperSizes)
    if (size.width == width && size.height == height) {
      // Size decides, kind only prefers: if no kind matches, the last entry of that size is
      // returned.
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
void PrintDevice::fit(PrintParameters& p) const {
  // First the wanted size, then 2100 by 2970, then the first entry; the device must have at least
  // one size and one tray.
  const PaperSize* same = findPaperSize(p.paperSize.kind, p.paperSize.width, p.paperSize.height);
  const PaperSize usual;
  if (!same) same = findPaperSize(usual.kind, usual.width, usual.height);
  p.paperSize = same ? *same : paperSizes[0];
  const PaperSource* tray = findPaperSource(p.paperSource.kind);
  p.paperSource = tray ? *tray : paperSources[0];
}

}  // namespace Vantrel::Engine
