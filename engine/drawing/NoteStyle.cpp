/*
 * Carries the look of notes from an element's parameters to the script that writes them. keptBy()
 * reads what a type holds over the defaults, and applyStyleTo() lays a style over a script that
 * already has a pen.
 */
#include "engine/drawing/NoteStyle.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

// Pen and colour stay as the script had them when the style says -1; the letters are overwritten
// in any case. Colour 0 is a real one, hence the different comparisons.
void NoteStyle::applyStyleTo(Script& script) const {
  if (linePen > 0) script.pen.width = widthOfPen(linePen);
  if (lineColor >= 0) script.pen.color = std::uint32_t(lineColor) & 0xFFFFFF;
  script.letters.height = textSize;
  script.letters.stretch = textStretch;
  script.letters.font = font;
  script.letters.isBold = isBold;
  script.letters.isItalic = isItalic;
  script.letters.isUnderlined = isUnderlined;
}

NoteStyle NoteStyle::keptBy(const Element* type, double usualSize) {
  NoteStyle style;
  style.textSize = usualSize;
  const auto read = [&]<class T>(BuiltInParameter id, T& to, auto isPossible) {
    const ParameterValue value = type ? getParameterValue(*type, id) : ParameterValue();
    if (value.index() == 0) return;
    // A size or stretch outside its limits is passed over, and the default or usual size stays.
    if (const T kept = fromParameter<T>(value); isPossible(kept)) to = kept;
  };
  const auto any = [](const auto&) { return true; };
  read(BuiltInParameter::TEXT_SIZE, style.textSize, [](double to) { return isWithin(Limit::Size, to); });
  read(BuiltInParameter::TEXT_WIDTH_SCALE, style.textStretch, [](double to) { return isWithin(Limit::Factor, to); });
  read(BuiltInParameter::TEXT_FONT, style.font, any);
  read(BuiltInParameter::TEXT_STYLE_BOLD, style.isBold, any);
  read(BuiltInParameter::TEXT_STYLE_ITALIC, style.isItalic, any);
  read(BuiltInParameter::TEXT_STYLE_UNDERLINE, style.isUnderlined, any);
  read(BuiltInParameter::LINE_PEN, style.linePen, any);
  read(BuiltInParameter::LINE_COLOR, style.lineColor, any);
  return style;
}

void NoteStyle::setLinePen(int to) {
  // Checked before the field is set, so a refused number leaves the old pen. -1 goes back to the
  // category's.
  if (to != -1 && (to < 1 || to > 16)) throw ArgumentException("Pens are numbered from 1 to 16.", "value");
  linePen = to;
}
void NoteStyle::setLineColor(int to) {
  if (to < -1 || to > 0xFFFFFF) throw ArgumentException("There is no such colour.", "value");
  lineColor = to;
}

}  // namespace Vantrel::Engine
