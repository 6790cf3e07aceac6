/*
 * Makes text notes, singly or many at once, and model texts in families. Both ways to a note fill
 * a TextNoteCreationData and end in TextNoteMaker::make, which holds the checks and the geometry
 * they share; they differ in what is tested before it and in how the change to the document is
 * wrapped. Model text goes its own way, with a sketch plane, a depth and a type that may be left
 * out. The records themselves test nothing, so make must not be reached without the null tests
 * that come before it.
 */
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/texts/Text3dElem.h"
#include "engine/texts/TextElement.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/texts/ModelText.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::TextAlignFlags, DB::TextAlignMask, DB::TextNoteLeaderStyles, DB::TextNoteLeaderTypes;

// The text's null test belongs here because make doesn't repeat it: there a text is only looked at
// for blanks.
static void requireText(const Ref<DB::View>& view, const char* viewName, const String& text) {
  if (!view) throw ArgumentNullException(viewName);
  if (text.IsNull()) throw ArgumentNullException("strText");
}
static void requireVector(const DB::XYZ& value, const char* name) {
  if (value.IsNull()) throw ArgumentNullException(name);
}

static void requireLeader(TextNoteLeaderTypes type, TextNoteLeaderStyles style, const DB::XYZ& end,
                          const DB::XYZ& elbow) {
  requireMember(style, "leaderStyle");
  // Without a leader its type and points are never read, so they may be null or out of range.
  if (style == TextNoteLeaderStyles::LCS_NONE) return;
  requireMember(type, "leaderType");
  requireVector(end, "leaderEnd");
  if (style == TextNoteLeaderStyles::LCS_TWO_SEG_LINE) requireVector(elbow, "leaderElbow");
}

// One point across the box, one up, or both; what is left out is the upper left corner's.
static std::pair<eng::HorizontalAlign, TextAlignFlags> alignmentOf(TextAlignFlags given) {
  // Splits the flags in two. Bits outside both masks are lost in the split, so across | up then
  // differs from given and the value is refused.
  const TextAlignFlags across = given & TextAlignMask::horzAlignMask, up = given & TextAlignMask::vertAlignMask;
  const auto isOneOrNone = [](TextAlignFlags part) { return int(part) == 0 || isMember(part); };
  // Nothing at all is refused too, though either half may be missing. Two flags of the same
  // direction pass only if their sum is itself a member.
  if (int(given) == 0 || (across | up) != given || !isOneOrNone(across) || !isOneOrNone(up))
    throw ArgumentOutOfRangeException("textAlign", "");
  // Only a vertical flag gives Left with that flag; only a horizontal one gives that side with
  // TEF_ALIGN_TOP. The cast keeps the number, so the horizontal flags must have the same values as
  // eng::HorizontalAlign.
  return {int(across) ? eng::HorizontalAlign(across) : eng::HorizontalAlign::Left,
          int(up) ? up : TextAlignFlags::TEF_ALIGN_TOP};
}

struct TextNoteMaker {
  static void checkForMany(const TextNoteCreationData& data) {  // what is asked first of those that are made together
    if (!data.view_) throw ArgumentNullException("theView");
    requireVector(data.baseVec_, "baseVec");
    requireVector(data.upVec_, "upVec");
    requireVector(data.origin_, "origin");
    requireText(data.view_, "theView", data.text_);
  }
  static DB::ElementId make(eng::ADocument& document, const TextNoteCreationData& data);  // none: only blanks
};

// Makes one note, with its leader if it has one, and returns its id. Has to run inside create or
// change, as its callers do, since it adds to the document.
DB::ElementId TextNoteMaker::make(eng::ADocument& document, const TextNoteCreationData& data) {
  requireIn(document, data.view_, "view");
  if (!isDoubleParameterValid(data.lineWidth_)) throw ArgumentException("Value is not a finite number.", "lineWidth");
  validateFamilyCreationMethod(document, eng::FamilyOperation::TextNote);
  requireLeader(data.leaderType_, data.leaderStyle_, data.leaderEnd_, data.leaderElbow_);
  const auto [across, up] = alignmentOf(data.textAlign_);
  const std::string& text = data.text_;
  // A text such as three spaces ends here with a default id and no note. By now view, width,
  // leader and alignment have been tested, so a mistake in those is reported even for blanks.
  if (eng::trimmed(text).empty()) return {};
  requireVector(data.baseVec_, "baseVec");
  requireVector(data.upVec_, "upVec");
  requireVector(data.origin_, "origin");
  // The up vector need not be square to the base: its part along the base is taken away and the
  // rest scaled to length 1. Base (1,0,0) and up (1,1,0) give about (0.71,0.71,0) less (0.71,0,0),
  // so (0,1,0). Parallel vectors leave nothing to scale.
  const geo::Frame place = shapeOf([&] {
    const geo::Vec along = unit(geo::toVec(data.baseVec_)), given = unit(geo::toVec(data.upVec_));
    return geo::Frame{geo::toVec(data.origin_), along, unit(given - along * dot(along, given))};
  });
  // A negative width counts as 0, so -2.5 becomes 0.0. std::max would let a NaN through, which is
  // why the finite test above must come first.
  const auto note = eng::TextNote::create(document, engine(data.view_).id(), place, text,
                                          std::max(data.lineWidth_, 0.0), across, up);
  // Must come before the leader's points are read: with this style requireLeader hasn't tested
  // them.
  if (data.leaderStyle_ == TextNoteLeaderStyles::LCS_NONE) return note->id();
  eng::Leader leader;
  leader.onRight = eng::beginsOnRight(data.leaderType_);
  leader.setEnd(data.leaderEnd_);
  // The elbow was tested for this style only, so the condition must match the one in
  // requireLeader.
  if (data.leaderStyle_ == TextNoteLeaderStyles::LCS_TWO_SEG_LINE) leader.setElbow(data.leaderElbow_);
  // Arc or straight is kept by the note, not by the single leader.
  note->arcLeaders = eng::isArc(data.leaderType_);
  note->leaders.add(leader);
  return note->id();
}

Ref<DB::TextNote> ItemFactoryBase::NewTextNote(const Ref<DB::View>& pView, const DB::XYZ& origin,
                                               const DB::XYZ& baseVec, const DB::XYZ& upVec, double lineWidth,
                                               TextAlignFlags textAlign, const String& strText) {
  // Null points get through requireLeader only with LCS_NONE, so this relies on that being the
  // zero style.
  return NewTextNote(pView, origin, baseVec, upVec, lineWidth, textAlign, {}, {}, nullptr, nullptr, strText);
}
Ref<DB::TextNote> ItemFactoryBase::NewTextNote(const Ref<DB::View>& pView, const DB::XYZ& origin,
                                               const DB::XYZ& baseVec, const DB::XYZ& upVec, double lineWidth,
                                               TextAlignFlags textAlign, TextNoteLeaderTypes leaderType,
                                               TextNoteLeaderStyles leaderStyle, const DB::XYZ& leaderEnd,
                                               const DB::XYZ& leaderElbow, const String& strText) {
  return call([&] {
    // Tested before the record is built, so a null view or text is reported ahead of all that make
    // looks at.
    requireText(pView, "view", strText);
    const TextNoteCreationData data(pView, origin, baseVec, upVec, lineWidth, textAlign, leaderType, leaderStyle,
                                    leaderEnd, leaderElbow, strText);
    return create<DB::TextNote>(engine(getDocument()), "",
                                [&](eng::ADocument& document) { return TextNoteMaker::make(document, data); });
  });
}

Ref<DB::ElementSet> ItemFactoryBase::NewTextNotes(const std::vector<Ref<TextNoteCreationData>>& dataList) {
  return call(
      [&](const std::vector<Ref<TextNoteCreationData>>& all) {
        eng::ADocument& here = engine(getDocument());
        validateCanModifyDocument(here);
        // One change surrounds the whole list, so an exception from any record ends the call
        // instead of skipping that record.
        const std::vector<DB::ElementId> made = change(here, [&] {
          std::vector<DB::ElementId> ids;
          for (const auto& data : all) {
            // Each record is tested just before its own note is made, not all of them up front: a
            // bad third one throws when two notes have been made.
            TextNoteMaker::checkForMany(*data);
            ids.push_back(TextNoteMaker::make(here, *data));
          }
          return ids;
        });
        return list<DB::ElementSet, DB::Element>(here, made);
      },
      ARG(dataList));
}

Ref<DB::ModelText> FamilyItemFactory::NewModelText(const String& text, const Ref<DB::ModelTextType>& modelTextType,
                                                   const Ref<DB::SketchPlane>& sketchPlane, const DB::XYZ& position,
                                                   DB::HorizontalAlign horizontalAlign, double depth) {
  return call([&] {
    const std::string& words = text;
    // Text is tested in the outer call, so its faults are reported before those of the plane and
    // the position. Unlike in a note, a text of blanks passes, as only the empty one is refused.
    if (text.IsNull()) throw ArgumentNullException("text");
    if (words.empty()) throw ArgumentException("Text can't be empty.", "text");
    return call(
        getDocument().ptr(),
        [&](const eng::SketchPlane&, const DB::XYZ& at, const auto* type) {
          if (!isMember(horizontalAlign))
            throw ArgumentException("Invalid horizontal alignment type.", "horizontalAlign");
          requireFinite(depth, "Value is not a finite number.", "depth");
          // The limit holds in both directions, so a negative depth is allowed down to -kLongest,
          // and 0 passes as well.
          if (std::abs(depth) > geo::kLongest)
            throw ArgumentException("depth can't be bigger than " + std::to_string(int(geo::kLongest)), "depth");
          // The wrapper chooses the plane to draw on, so the unwrapped one has no name in the
          // lambda.
          const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(false);
          return create<DB::ModelText>(
              engine(getDocument()), "Model text creation failed.", [&](eng::ADocument& document) {
                // A type left out arrives as null and is replaced by the default of the document
                // that create hands in.
                const DB::ElementId typeId = type ? type->id() : eng::Text3dAttrSymbol::getOrCreateDefault(document);
                const DB::ElementId made = eng::Text3dElem::create(plane, words, typeId, at, horizontalAlign, depth);
                if (made == DB::ElementId()) throw InvalidOperationException("Model text creation failed.");
                return made;
              });
        },
        ARG(sketchPlane), ARG(position), OPTIONAL(modelTextType));
  });
}

// --- TextNoteCreationData

TextNoteCreationData::TextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                                           const DB::XYZ& upVec, double lineWidth, TextAlignFlags textAlign,
                                           const String& strText)
    : TextNoteCreationData(theView, origin, baseVec, upVec, lineWidth, textAlign, {}, {}, nullptr, nullptr, strText) {}
// Stores all as given, nulls included; TextNoteMaker tests them when the note is made.
TextNoteCreationData::TextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                                           const DB::XYZ& upVec, double lineWidth, TextAlignFlags textAlign,
                                           TextNoteLeaderTypes leaderType, TextNoteLeaderStyles leaderStyle,
                                           const DB::XYZ& leaderEnd, const DB::XYZ& leaderElbow, const String& strText)
    : view_(theView),
      origin_(origin),
      baseVec_(baseVec),
      upVec_(upVec),
      lineWidth_(lineWidth),
      textAlign_(textAlign),
      text_(strText),
      leaderType_(leaderType),
      leaderStyle_(leaderStyle),
      leaderEnd_(leaderEnd),
      leaderElbow_(leaderElbow) {}

}  // namespace Vantrel::Tarsil::Creation
