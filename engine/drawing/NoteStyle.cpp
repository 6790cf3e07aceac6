#include "engine/drawing/NoteStyle.h"

namespace Vantrel::Engine {

void NoteStyle::applyTo(Script& script) const {
  if (linePen > 0) script.pen.width = widthOfPen(linePen);
  if (lineColor >= 0) script.pen.color = std::uint32_t(lineColor);
  script.letters.height = textSize;
  script.letters.stretch = textStretch;
  script.letters.font = font;
  script.letters.isBold = isBold;
  script.letters.isItalic = isItalic;
  script.letters.isUnderlined = isUnderlined;
}

void NoteStyle::setLinePen(int to) {
  if (to != -1 && (to < 1 || to > 16)) throw ArgumentException("Pens are numbered from 1 to 16.", "value");
  linePen = to;
}
void NoteStyle::setLineColor(int to) {
  if (to < -1 || to > 0xFFFFFF) throw ArgumentException("There is no such colour.", "value");
  lineColor = to;
}

}  // namespace Vantrel::Engine
