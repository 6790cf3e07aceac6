/*
 * Lets add-ins read and change the texts of a view through the engine's elements. The setters
 * check here only that a value is given, finite or a member of its enumeration; whether the note
 * can take it is left to the engine, inside the change. Leaders are found by the number the engine
 * gives them within their note.
 */
#include "interface/DB/texts/TextElement.h"
#include "engine/texts/TextElement.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/leaders/leaders.h"

namespace Vantrel::Tarsil::DB {

using enum BuiltInParameter;
using Exceptions::InvalidOperationException;

// --- TextElement

Ref<TextElementType> TextElement::get_Symbol() const { return ref<TextElementType, &eng::TextElement::typeId>(this); }
// The text goes through the TEXT_TEXT parameter both ways, not through a field of the element as
// the other values do.
String TextElement::get_Text() const { return parameter<TEXT_TEXT>(this); }
void TextElement::set_Text(const String& value) { set<TEXT_TEXT>(this, ARG(value)); }
XYZ TextElement::get_UpDirection() const { return get<&eng::TextElement::upVec>(this); }
XYZ TextElement::get_BaseDirection() const { return get<&eng::TextElement::baseVec>(this); }
double TextElement::get_LineWidth() const { return get<&eng::TextElement::getLineWidth>(this); }
double TextElement::get_Height() const { return get<&eng::TextElement::getHeight>(this); }
TextAlignFlags TextElement::get_Align() const { return get<&eng::TextElement::getAlign>(this); }

// --- TextNote

Ref<DB::TextNoteType> TextNote::get_TextNoteType() const { return ref<DB::TextNoteType, &eng::TextNote::typeId>(this); }
void TextNote::set_TextNoteType(const Ref<DB::TextNoteType>& value) {
  setType(this, ARG(value), "Text note type is not valid for this text note.");
}
XYZ TextNote::get_Coord() const { return get<&eng::TextNote::coord>(this); }
void TextNote::set_Coord(const XYZ& value) {
  call([&] {
    // An XYZ can be null, so it is checked before the engine reads its coordinates.
    requireGiven(value);
    change<&eng::TextNote::setCoord>(this, ARG(value));
  });
}
double TextNote::get_Width() const { return get<&eng::TextNote::getWidth>(this); }
void TextNote::set_Width(double value) {
  call([&] {
    // Only NaN and infinity stop here, as ArgumentException. Finite but impossible widths such as
    // 0 or -1 are refused in the change, as InvalidOperationException.
    requireFinite(value, "Value is not a finite number.", "value");
    change<&eng::TextNote::setWidth>(this, ARG(value));
  });
}

Ref<LeaderArray> TextNote::get_Leaders() const {
  return call([&] { return leadersOf(engine(this)); });
}
Ref<Leader> TextNote::AddLeader(TextNoteLeaderTypes type) {
  return call([&] {
    requireMember(type, "type");
    const int number = change(this, [&] { return edit(this)->addLeader(type); });
    // Number 0 means that no leader was added, for instance when an arc is asked for on a note
    // with straight leaders.
    if (!number) throw InvalidOperationException("");
    return leaderOf(engine(this), number);
  });
}
void TextNote::RemoveLeaders() { change<&eng::TextNote::removeLeaders>(this); }

Ref<TextNoteTypeSet> Document::get_TextNoteTypes() const {
  return call([&] { return collect<TextNoteTypeSet, TextNoteType>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
