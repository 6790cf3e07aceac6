// Texts in views, and their types.
#pragma once
#include "interface/DB/datums/Datums.h"
#include "runtime/enumerations/Texts.h"

namespace Vantrel::Engine {
class TextElement;
class TextElementAttributes;
class TextNote;
class TextNoteAttributes;
}
namespace Vantrel::Tarsil::DB {

class Leader;
class LeaderArray;

class TextElementType : public LineAndTextAttrSymbol {
public:
  using Engine = Vantrel::Engine::TextElementAttributes;
  using LineAndTextAttrSymbol::LineAndTextAttrSymbol;
};

class TextNoteType : public TextElementType {
public:
  using Engine = Vantrel::Engine::TextNoteAttributes;
  using TextElementType::TextElementType;
};

class TextElement : public Element {
public:
  using Engine = Vantrel::Engine::TextElement;
  using Element::Element;
  Ref<TextElementType> get_Symbol() const;
  String get_Text() const;
  void set_Text(const String& value);
  XYZ get_UpDirection() const;
  XYZ get_BaseDirection() const;  // in which its lines run
  double get_LineWidth() const;   // of its box, on paper
  double get_Height() const;      // the same
  TextAlignFlags get_Align() const;
};

class TextNote : public TextElement {
public:
  using Engine = Vantrel::Engine::TextNote;
  using TextElement::TextElement;
  Ref<DB::TextNoteType> get_TextNoteType() const;
  void set_TextNoteType(const Ref<DB::TextNoteType>& value);
  XYZ get_Coord() const;             // the point of its box that the alignment names
  void set_Coord(const XYZ& value);  // its leaders go on leading where they lead
  double get_Width() const;          // of its box, in the model
  void set_Width(double value);      // breaks its lines anew
  Ref<LeaderArray> get_Leaders() const;
  Ref<Leader> AddLeader(TextNoteLeaderTypes type);  // all are arcs, or none
  void RemoveLeaders();
};

}  // namespace Vantrel::Tarsil::DB
