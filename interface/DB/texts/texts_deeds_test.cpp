// What can be done to texts, on drawings and in the model.
#include "engine/sketches/SketchPlane.h"
#include "engine/texts/Text3dElem.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/texts/ModelText.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static Ref<TextNote> newNote(Doer& d, const XYZ& at, const String& text) {
  const auto view = d.one<ViewPlan>();
  return d.create()->NewTextNote(view, at, XYZ(1, 0, 0), XYZ(0, 1, 0), 0.2, TextAlignFlags::TEF_ALIGN_LEFT, text);
}
// Looks only among notes that have a leader, so that item 0 exists.
static Ref<Leader> someLeader(Doer& d) {
  const auto note = d.one<TextNote>([](const Ref<TextNote>& n) { return !n->get_Leaders()->get_IsEmpty(); });
  return note->get_Leaders()->get_Item(0);
}

// Sets up what the deeds work on: a note with a leader, a sign, and a second type for each, so
// that setting the type has something to choose from.
static void addTexts(Doer& d) {
  const XYZ at = d.plot();
  const auto note = newNote(d, at, "Note");
  note->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_L);
  note->get_TextNoteType()->Duplicate(d.newName());
  eng::ADocument& model = d.document->native();
  // The sign is made in the engine directly, on a plane with the default frame, and not through a
  // family's FamilyItemFactory. It is then fetched as a ModelText to duplicate its type.
  const auto& plane = model.at<eng::SketchPlane>(eng::SketchPlane::create(model, eng::geo::Frame()));
  const ElementId type = eng::Text3dAttrSymbol::getOrCreateDefault(model);
  const ElementId sign = eng::Text3dElem::create(plane, "Sign", type, at, HorizontalAlign::Left, 1);
  as<ModelText>(d.document->get_Element(sign))->get_ModelTextType()->Duplicate(d.newName());
}

// The values are kept to what the setters accept: widths and depths start at 0.1, because 0 would
// be refused.
static const Deed toTexts[] = {
    {"NewTextNote", [](Doer& d) { newNote(d, d.point(), d.name()); }},
    {"NewTextNotes",
     [](Doer& d) {
       const auto view = d.one<ViewPlan>();
       const XYZ at = d.point();
       // A batch of one note, built from the same values as newNote uses.
       d.create()->NewTextNotes(std::vector{New<Creation::TextNoteCreationData>(
           view, at, XYZ(1, 0, 0), XYZ(0, 1, 0), 0.2, TextAlignFlags::TEF_ALIGN_LEFT, "Note")});
     }},
    SETS(TextElement, Text, d.perhaps() ? "More text" : "A text that is longer, and\ngoes on in another line"),
    SETS(TextNote, TextNoteType, d.one<TextNoteType>()),
    SETS(TextNote, Coord, d.point()),
    SETS(TextNote, Width, d.number(0.1, 9)),
    {"TextNote.AddLeader",
     [](Doer& d) {
       using enum TextNoteLeaderTypes;
       const auto note = d.one<TextNote>();
       // Only straight leaders are offered. The note from addTexts already has a straight one, and
       // a note can't mix them with arcs.
       note->AddLeader(d.oneOf({TNLT_STRAIGHT_L, TNLT_STRAIGHT_R}));
     }},
    {"TextNote.RemoveLeaders", [](Doer& d) { d.one<TextNote>()->RemoveLeaders(); }},
    {"Leader.End", [](Doer& d) { someLeader(d)->set_End(d.point()); }},
    {"Leader.Elbow", [](Doer& d) { someLeader(d)->set_Elbow(d.point()); }},
    SETS(ModelText, Text, d.name()),
    SETS(ModelText, Depth, d.number(0.1, 3)),
    SETS(ModelText, HorizontalAlignment, d.oneOf({HorizontalAlign::Left, HorizontalAlign::Right})),
    SETS(ModelText, ModelTextType, d.one<ModelTextType>()),
};
// Ties the setup and the deeds together under one name.
static const Subject texts("Texts", addTexts, toTexts);
