// Texts in views: notes with their leaders, and the types that say how they look. Their sizes are those on paper, so in
// the model they grow with the scale of their view.
#pragma once
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/leaders/Leader.h"
#include "engine/texts/Writing.h"

namespace Vantrel::Engine {

using Tarsil::DB::TextElementBackground, Tarsil::DB::TextNoteLeaderTypes;

constexpr bool isArc(TextNoteLeaderTypes type) {
  return type == TextNoteLeaderTypes::TNLT_ARC_L || type == TextNoteLeaderTypes::TNLT_ARC_R;
}
constexpr bool beginsOnRight(TextNoteLeaderTypes type) {
  return type == TextNoteLeaderTypes::TNLT_STRAIGHT_R || type == TextNoteLeaderTypes::TNLT_ARC_R;
}

class TextElementAttributes : public ElementClass<TextElementAttributes, LineAndTextAttrSymbol> {
public:
  TextElementAttributes() { textSize = 3.0 / 32 / 12; }
  FIELD(TextElementBackground, background, {}, BuiltInParameter::TEXT_BACKGROUND);
  Lettering getLettering(double scale) const;
};

class TextNoteAttributes : public ElementClass<TextNoteAttributes, TextElementAttributes> {
public:
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_TextNotes; }
};

class TextElement : public ElementClass<TextElement, Element> {
public:
  FIELD(XYZ, coord, {}, Placed::Point);  // the point of its box that the alignment names
  FIELD(XYZ, baseVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, upVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(double, givenWidth, 0, Limit::Offset);  // on paper; 0: it is as wide as its text
  FIELD(std::string, text, {}, BuiltInParameter::TEXT_TEXT);
  FIELD(HorizontalAlign, horzAlign, HorizontalAlign::Left, BuiltInParameter::TEXT_ALIGN_HORZ);
  FIELD(TextAlignFlags, vertAlign, TextAlignFlags::TEF_ALIGN_TOP);

  Writing getWriting() const { return getWriting(text); }  // as it stands in the model
  Writing getWriting(std::string_view words) const;        // with others in place of its own
  double getLineWidth() const;                             // these two on paper
  double getHeight() const;
  TextAlignFlags getAlign() const { return TextAlignFlags(int(horzAlign) | int(vertAlign)); }
  double getWidth() const { return getWriting().width(); }  // in the model
  Err setWidth(double width);                               // its left side stays where it is
  void transform(const geo::Trf& by) override;              // it can still be read
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
protected:
  Pen getPen(const Notes& notes) const;  // as its type has it
private:
  geo::Frame getPaper() const;  // the plane of its view
};

class TextNote : public ElementClass<TextNote, TextElement> {
public:
  FIELD(Leaders, leaders, {}, Placed::Point);
  FIELD(bool, arcLeaders, {}, BuiltInParameter::ARC_LEADER_PARAM);  // all of them are arcs, or none
  // A label in a symbol or title block: it tells this of the sheet or the project where that stands. Its text is a
  // sample.
  FIELD(BuiltInParameter, says, BuiltInParameter::INVALID);
  // A width of 0: its lines end where the text says.
  static Edit<TextNote> create(ADocument& document, ElementId viewId, const geo::Frame& place, std::string_view text,
                               double lineWidth, HorizontalAlign across, TextAlignFlags up);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_TextNotes; }
  const Leaders* getLeaders() const override { return &leaders; }
  void transform(const geo::Trf& by) override;
  void setCoord(const XYZ& to);  // leaders go on leading where they lead
  // Beside the text, until somebody says where it ends. Gives its number; 0: the others are of the other kind.
  int addLeader(TextNoteLeaderTypes type);
  void removeLeaders() { leaders.list = {}; }
  std::vector<geo::Curve> getLeaderCurves() const;  // each from the text to its end
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
};

}  // namespace Vantrel::Engine
