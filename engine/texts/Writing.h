// A text as it stands in the model: its lines, the box around them, and their letters. Whatever has a text says so with
// one of these, so drawing need not know what it is.
#pragma once
#include "engine/fonts/Font.h"
#include "engine/geometry/box.h"
#include "runtime/enumerations/Texts.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::HorizontalAlign, Tarsil::DB::TextAlignFlags;

double shareBefore(HorizontalAlign align);  // how much of its width lies before the point that a text is aligned to
HorizontalAlign mirrored(HorizontalAlign align);
TextAlignFlags mirrored(TextAlignFlags align);  // top and bottom

struct Lettering {  // how letters look
  const Font* font = &Font::find("");
  double size = 1;  // height of a capital
  bool isItalic = false, isUnderlined = false;
  double stretch = 1;  // so many times wider than usual
  double widthOf(std::string_view line) const { return font->widthOf(line) * size * stretch; }
};

struct Writing {
  struct Line {
    std::string text;
    geo::Vec2 at;  // where it begins on its base line
    double width = 0;
  };
  geo::Frame place;  // lines run along x, their letters stand along y; all below is measured in this plane
  Lettering letters;
  std::vector<Line> lines;
  geo::Vec2 min, max;  // the box around them
  double width() const { return max.u - min.u; }
  double height() const { return max.v - min.v; }
  std::pair<double, double> getSides() const;             // from where to where its lines reach within the box
  geo::Outline outline() const;                           // around the box, in the model
  std::vector<geo::Region> outlineOf(const Line&) const;  // what is filled of its letters
};

// The origin of the place becomes that point of the box which the alignment names. A width of 0: lines end where the
// text says, and the box is as wide as the longest; else they are broken between words and the box has that width.
Writing write(const geo::Frame& place, const Lettering& letters, std::string_view text, double width,
              HorizontalAlign across, TextAlignFlags up);

}  // namespace Vantrel::Engine
