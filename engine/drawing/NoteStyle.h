// How the notes of one type are written: a second base of the types of texts, dimensions, grids and levels.
#pragma once
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

class NoteStyle {
public:
  FIELD(double, textSize, kTextHeight, {BuiltInParameter::TEXT_SIZE, Limit::Size});  // of a capital letter, on paper
  FIELD(double, textStretch, 1.0, {BuiltInParameter::TEXT_WIDTH_SCALE, Limit::Factor});
  FIELD(std::string, font, "DejaVu Sans", BuiltInParameter::TEXT_FONT);
  FIELD(bool, isBold, {}, BuiltInParameter::TEXT_STYLE_BOLD);
  FIELD(bool, isItalic, {}, BuiltInParameter::TEXT_STYLE_ITALIC);
  FIELD(bool, isUnderlined, {}, BuiltInParameter::TEXT_STYLE_UNDERLINE);
  FIELD(int, linePen, -1);    // 1 to 16; -1: that of the category
  FIELD(int, lineColor, -1);  // of its texts, too. Red in the lowest byte, then green and blue; -1 likewise

  void applyStyleTo(Script& script) const;
  // Of tags: their types have no such fields, and may keep no value. Null: as usual.
  static NoteStyle keptBy(const Element* type, double usualSize);
protected:
  template<class Type> static void addLines(Properties<Type>& p) {  // for Type::properties
    p.template add<&NoteStyle::getLinePen, &NoteStyle::setLinePen>(BuiltInParameter::LINE_PEN,
                                                                   static_cast<int Type::*>(&NoteStyle::linePen));
    p.template add<&NoteStyle::getLineColor, &NoteStyle::setLineColor>(BuiltInParameter::LINE_COLOR,
                                                                       static_cast<int Type::*>(&NoteStyle::lineColor));
  }
private:
  int getLinePen() const { return linePen; }
  void setLinePen(int to);
  int getLineColor() const { return lineColor; }
  void setLineColor(int to);
};

}  // namespace Vantrel::Engine
