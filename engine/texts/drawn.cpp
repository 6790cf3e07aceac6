/*
 * Passes a Writing on to the paper of a drawing. Points go through the place of the writing into
 * the model and from there through Notes::at onto the paper.
 */
#include "engine/texts/drawn.h"
#include "engine/fonts/fontFiles.h"

namespace Vantrel::Engine {

Lettering letteringOf(const Text& letters, double scale) {
  return {&Font::find(letters.font, letters.isBold), letters.height * scale, letters.isItalic, letters.isUnderlined,
          letters.stretch};
}

void draw(Notes& notes, const Pen& pen, const Writing& writing) {
  // The image of one unit along the line; as a difference of two points it is free of any offset.
  // Its length turns model sizes into paper sizes and its direction gives the angle: (0, 0.01)
  // means upright text, and a size of 0.5 becomes 0.005.
  const geo::Vec2 along = notes.at(writing.place.at({1, 0})) - notes.at(writing.place.at({0, 0}));
  for (const Writing::Line& line : writing.lines) {
    if (line.text.empty()) continue;
    notes.paper.write({.at = notes.at(writing.place.at(line.at)),
                       .text = line.text,
                       .height = writing.letters.size * length(along),
                       .angle = std::atan2(along.v, along.u),
                       .color = pen.color,
                       .category = pen.category,
                       .font = writing.letters.font->file().name,
                       .isBold = writing.letters.font->file().isBold,
                       .isItalic = writing.letters.isItalic,
                       .isUnderlined = writing.letters.isUnderlined,
                       .stretch = writing.letters.stretch});
  }
}

void coverGround(Notes& notes, const Writing& writing) {
  const auto corner = [&](double u, double v) { return geo::Side{notes.at(writing.place.at({u, v}))}; };
  const auto& [min, max] = std::pair(writing.min, writing.max);
  // The corners go round the box in order and each is mapped by itself, so the box may stand at an
  // angle.
  const geo::Region box{{corner(min.u, min.v), corner(max.u, min.v), corner(max.u, max.v), corner(min.u, max.v)}, {}};
  notes.paper.area({}, {&box, 1});
}

}  // namespace Vantrel::Engine
