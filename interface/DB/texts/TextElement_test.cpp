/*
 * Checks notes in a view from creation to deletion: where they stand, how they grow, how they read
 * after mirroring, what their leaders do, and whether they survive saving. Widths and heights come
 * in two measures, on paper and in the model, and the view's scale leads from one to the other.
 * Edits that should stay are wrapped in changed; cases that expect refusals or a rollback open a
 * transaction of their own.
 */
#include "interface/DB/texts/TextElement.h"
#include "engine/document/places.h"
#include "engine/texts/TextElement.h"
#include "engine/views/ViewKinds.h"
#include "interface/Creation/Application.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/views/View.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum TextAlignFlags;
using enum TextNoteLeaderTypes;
using enum TextNoteLeaderStyles;

struct Texts : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<View> view = first<View>();
  const XYZ x{1, 0, 0}, y{0, 1, 0};
  static constexpr double kWidth = 0.1;  // of lines on paper
  // Places the note at (5, 5), away from the origin, so that its sides can be told from 0.
  Ref<TextNote> newNote(const char* text, TextAlignFlags align = TEF_ALIGN_LEFT | TEF_ALIGN_TOP) {
    return create->NewTextNote(view, {5, 5, 0}, x, y, kWidth, align, text);
  }
  // Counts in the engine's own elements, so notes left behind by a failed call would show up here.
  int count() const {
    int all = 0;
    document->native().elements().each(eng::classOf<eng::TextNote>(), [&](auto&) { ++all; });
    return all;
  }
  static bool isAt(const XYZ& a, const XYZ& b) { return a.IsAlmostEqualTo(b); }
};

TEST_F(Texts, StandWhereTheyArePlaced) {
  const auto note = changed([&] { return newNote("Concrete walls, as cast, and no paint"); });
  EXPECT_EQ(note->get_Text(), String("Concrete walls, as cast, and no paint"));
  EXPECT_EQ(note->get_Align(), TEF_ALIGN_LEFT | TEF_ALIGN_TOP);
  EXPECT_TRUE(isAt(note->get_Coord(), {5, 5, 0}) && isAt(note->get_BaseDirection(), x));
  EXPECT_NEAR(note->get_LineWidth(), kWidth, 1e-9);
  // The width in the model divided by the width on paper gives the factor that the height needs
  // too.
  const double scale = note->get_Width() / kWidth, height = note->get_Height();
  EXPECT_GT(scale, 10) << "in the model it is as large as the view makes it";
  const Ref<BoundingBoxXYZ> box = note->get_BoundingBox(nullptr);
  // Aligned left and top, the note has its upper left corner at (5, 5): the box runs right by the
  // model width and down by the height times the scale.
  EXPECT_TRUE(isAt(box->get_Max(), {5 + kWidth * scale, 5, 0}));
  EXPECT_NEAR(box->get_Min().get_Y(), 5 - height * scale, 1e-9);
  EXPECT_EQ(document->get_TextNoteTypes()->get_Size(), 1);
  EXPECT_EQ(note->get_TextNoteType()->get_Id(), note->get_Symbol()->get_Id());

  // set_Width takes a model width, so three times the paper width has to be multiplied by the
  // scale.
  changed([&] { note->set_Width(3 * kWidth * scale); });
  EXPECT_LT(note->get_Height(), height) << "longer lines are fewer";
  changed([&] { note->set_Text("Short"); });
  // "Short" fits on one line, so this is the height of a single line, which the next check scales
  // with the text size.
  const double line = note->get_Height();
  changed([&] { note->get_TextNoteType()->get_Parameter(BuiltInParameter::TEXT_SIZE)->Set(0.05); });
  // The height follows the size in proportion: 0.05 * 128 makes it 6.4 times the old line.
  EXPECT_NEAR(note->get_Height(), line * 0.05 * 128, 1e-9);

  const auto isFoundInItsCorner = [&] {
    // The box given to the search is a single point, the lower left corner. It moves outwards when
    // the note grows, so it is found only if the index knows the new extent.
    const eng::geo::Vec corner = eng::geo::toVec(note->get_BoundingBox(nullptr)->get_Min());
    const auto near = document->native().overview<eng::Places>().findNear({corner, corner});
    // The binary search relies on findNear returning sorted ids.
    return std::binary_search(near.begin(), near.end(), note->get_Id());
  };
  EXPECT_TRUE(isFoundInItsCorner());
  // Only the view is edited here, but the note takes up more of the model, so its place in the
  // index must be renewed as well.
  changed([&] { view->set_Scale(4 * view->get_Scale()); });
  EXPECT_TRUE(isFoundInItsCorner()) << "it is larger now";
}

TEST_F(Texts, KeepTheirOtherSideWhenTheyGrow) {
  const auto leftOf = [](const Ref<TextNote>& note) { return note->get_BoundingBox(nullptr)->get_Min().get_X(); };
  // The left side must stay put for each alignment, even where the note was placed by its middle
  // or its right side.
  for (const auto align : {TEF_ALIGN_LEFT, TEF_ALIGN_CENTER, TEF_ALIGN_RIGHT}) {
    const auto note = changed([&] { return newNote("Wall", align); });
    const double left = leftOf(note), width = note->get_Width();
    changed([&] { note->set_Width(2 * width); });
    EXPECT_NEAR(note->get_Width(), 2 * width, 1e-9);
    EXPECT_NEAR(leftOf(note), left, 1e-9);
    Transaction t(document, "wrong widths");
    t.Start();
    // Finite but impossible widths fail in the engine, while the next line's values fail earlier,
    // as arguments. Neither kind may alter the width, which is checked after both loops.
    for (const double wrong : {0.0, -1.0, 1e200}) EXPECT_THROW(note->set_Width(wrong), InvalidOperationException);
    for (const double wrong : {std::nan(""), HUGE_VAL}) EXPECT_THROW(note->set_Width(wrong), ArgumentException);
    EXPECT_NEAR(note->get_Width(), 2 * width, 1e-9);
  }
}

// It covers the mirrored place, and its leader ends at the mirrored point without running through it.
TEST_F(Texts, AreReadableInAMirror) {
  // Each case gives the mirror's normal, the direction the lines run in, and the direction they
  // must run in afterwards. With normal (x + y) / sqrt(2), x is reflected to x - (x + y) = -y,
  // which would read downwards, so y is expected. With (x - y) / sqrt(2), y is reflected to x,
  // which can stay.
  const struct {
    XYZ normal, base;
    XYZ readAs;
  } cases[]{{x, x, x}, {y, x, x}, {x, y, y}, {y, y, y}, {(x + y) / std::sqrt(2), x, y}, {(x - y) / std::sqrt(2), y, x}};
  for (const auto& c : cases) {
    // Turns the base a quarter to the left: x gives y, and y gives -x.
    const XYZ up = XYZ(0, 0, 1).CrossProduct(c.base);
    const auto note = changed([&] {
      const auto made = create->NewTextNote(view, {5, 7, 0}, c.base, up, kWidth, TEF_ALIGN_LEFT | TEF_ALIGN_TOP,
                                            "Wall");
      // The end lies 9 back along the base and 1 below the note's point: for base x that is (-4,
      // 6).
      made->AddLeader(TNLT_STRAIGHT_L)->set_End(XYZ(5, 7, 0) - c.base * 9 - up);
      return made;
    });
    // Reflects a point in a plane through the origin: p - 2(p·n)n. This holds only for a normal of
    // length 1, hence the division by sqrt(2) in the cases.
    const auto inMirror = [&](const XYZ& p) { return p - c.normal * (2 * p.DotProduct(c.normal)); };
    const auto box = note->get_BoundingBox(nullptr);
    const XYZ a = inMirror(box->get_Min()), b = inMirror(box->get_Max());
    changed([&] { ElementTransformUtils::MirrorElement(document, note->get_Id(), New<Plane>(c.normal, XYZ())); });
    EXPECT_TRUE(isAt(note->get_BaseDirection(), c.readAs));
    EXPECT_TRUE(isAt(note->get_UpDirection(), XYZ(0, 0, 1).CrossProduct(c.readAs)));
    const auto there = note->get_BoundingBox(nullptr);
    // Mirroring can swap the corners, so the smaller and larger coordinate are picked anew for
    // each axis. The box includes the leader, so its mirrored end is checked too.
    EXPECT_NEAR(there->get_Min().get_X(), std::min(a.get_X(), b.get_X()), 0.02);
    EXPECT_NEAR(there->get_Min().get_Y(), std::min(a.get_Y(), b.get_Y()), 0.02);
    EXPECT_NEAR(there->get_Max().get_X(), std::max(a.get_X(), b.get_X()), 0.02);
    EXPECT_NEAR(there->get_Max().get_Y(), std::max(a.get_Y(), b.get_Y()), 0.02);
  }
}

// However a group is turned and mirrored, and whatever is changed in one place afterwards.
TEST_F(Texts, AreReadableInAllPlacesOfAGroup) {
  const auto group = changed([&] {
    const auto both = New<ElementSet>();
    both->Insert(newNote("Wall"));
    both->Insert(newNote("Door"));
    return create->NewGroup(both);
  });
  // Goes through the notes of the whole document, and count says how many of them must carry the
  // given text.
  const auto expectReadable = [&](std::size_t count, const String& text) {
    for (const auto& e : New<FilteredElementCollector>(document)->OfClass<TextNote>()) {
      const auto note = as<TextNote>(e);
      // Lines may run upwards, where x is 0, but not to the left. The small margin allows for
      // rounding.
      EXPECT_GT(note->get_BaseDirection().get_X(), -1e-6) << std::string(note->get_Text());
      EXPECT_TRUE(isAt(XYZ(0, 0, 1).CrossProduct(note->get_BaseDirection()), note->get_UpDirection()));
      // The comparison counts as 1 or 0, so count reaches 0 only if exactly that many notes match.
      count -= note->get_Text() == text;
    }
    EXPECT_EQ(count, 0u);
  };
  // Numbers the texts so that each one is new, and also gives the number of groups. The first turn
  // yields 2 and 3, and 1 + places / 2 is 2 for both: the original and one copy. The second yields
  // 4 and 5, so 3.
  std::size_t places = 1;
  for (const double turn : {1.0, 2.0, 3.1, 4.5}) {
    const auto copy = changed([&] {
      // Copies the first group again each time, so the turns don't add up from copy to copy.
      return ElementTransformUtils::CopyElement(document, group->get_Id(), {9, 0, 0}).front();
    });
    const auto axis = Line::get_Bound({}, {0, 0, 1});
    changed([&] { ElementTransformUtils::RotateElement(document, copy, axis, turn); });
    // The second mirroring is applied on top of the first. Together they amount to half a turn, so
    // each copy is checked once as a mirror image and once merely turned.
    for (const XYZ& normal : {y, x}) {
      changed([&] { ElementTransformUtils::MirrorElement(document, copy, New<Plane>(normal, XYZ())); });
      const String text("Text " + std::to_string(++places));
      changed([&] {
        // Edits one member in the copy only; the same note in the other groups has to take over
        // the text and still read properly there.
        as<TextNote>(document->get_Element(document->native().find(copy)->getMemberIds()[0]))->set_Text(text);
      });
      expectReadable(1 + places / 2, text);
    }
  }
}

TEST_F(Texts, RefuseWhatCannotBeWritten) {
  Transaction t(document, "texts");
  t.Start();
  const auto align = TEF_ALIGN_LEFT | TEF_ALIGN_TOP;
  // Each row spoils one argument and names the parameter that the exception must report. Where
  // base and up are parallel, neither alone is at fault, so the name is empty.
  const struct {
    const char* name;
    std::function<void()> make;
  } cases[] = {
      {"view", [&] { create->NewTextNote(nullptr, {}, x, y, 1, align, "a"); }},
      {"strText", [&] { create->NewTextNote(view, {}, x, y, 1, align, nullptr); }},
      {"lineWidth", [&] { create->NewTextNote(view, {}, x, y, std::nan(""), align, "a"); }},
      {"textAlign", [&] { create->NewTextNote(view, {}, x, y, 1, TEF_ALIGN_LEFT | TEF_ALIGN_CENTER, "a"); }},
      {"textAlign", [&] { create->NewTextNote(view, {}, x, y, 1, {}, "a"); }},
      {"textAlign", [&] { create->NewTextNote(view, {}, x, y, 1, TextAlignFlags(4096 | 64), "a"); }},
      {"baseVec", [&] { create->NewTextNote(view, {}, nullptr, y, 1, align, "a"); }},
      {"", [&] { create->NewTextNote(view, {}, x, x, 1, align, "a"); }},
      {"leaderStyle",
       [&] { create->NewTextNote(view, {}, x, y, 1, align, TNLT_ARC_L, TextNoteLeaderStyles(9), {}, {}, "a"); }},
      {"leaderEnd",
       [&] { create->NewTextNote(view, {}, x, y, 1, align, TNLT_ARC_L, LCS_ONE_SEG_ARC, nullptr, {}, "a"); }},
      {"leaderElbow",
       [&] { create->NewTextNote(view, {}, x, y, 1, align, TNLT_STRAIGHT_L, LCS_TWO_SEG_LINE, {}, nullptr, "a"); }},
  };
  for (const auto& c : cases) EXPECT_EQ(thrownBy<ArgumentException>(c.make).get_ParamName(), c.name);
  // Text of blanks only is no error: no exception, but no note either.
  EXPECT_FALSE(create->NewTextNote(view, {}, x, y, 1, align, "   "));
  EXPECT_THROW(create->NewTextNote(view, {1e200, 0, 0}, x, y, 1, align, "a"), ApplicationException);
  // None of the refused calls has left a note behind.
  EXPECT_EQ(count(), 0);
  // With only the vertical side given, the note is aligned left.
  EXPECT_EQ(newNote("a", TEF_ALIGN_TOP)->get_Align(), align);
}

TEST_F(Texts, ComeTogetherOrNotAtAll) {
  const Ref<Creation::Application> make = application->get_Create();
  const auto data = [&](const char* text) {
    return make->NewTextNoteCreationData(view, {}, x, y, 1, TEF_ALIGN_LEFT, text);
  };
  const auto led = make->NewTextNoteCreationData(view, {}, x, y, 1, TEF_ALIGN_LEFT, TNLT_ARC_R, LCS_ONE_SEG_ARC,
                                                 {9, 9, 0}, nullptr, "c");
  // Three are asked for and two come: the blank one is left out without an error, as with a single
  // note.
  const auto notes = changed([&] { return create->NewTextNotes({data("a"), data("  "), led}); });
  EXPECT_EQ(notes->get_Size(), 2);
  EXPECT_TRUE(notes->get_IsReadOnly());
  Transaction t(document, "one is wrong");
  t.Start();
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              create->NewTextNotes({data("a"), data(nullptr)});
            }).get_ParamName(),
            "strText");
  // Still the two from before. The valid "a" next to the wrong entry was not created, even though
  // the transaction is still open.
  EXPECT_EQ(count(), 2);
}

TEST_F(Texts, LeadToWhatTheyAreAbout) {
  const XYZ end(0, 0, 0), elbow(3, 4, 0);
  const auto note = changed([&] {
    // A width of 0 is accepted here, and the note still gets one of its own, as the check of the
    // right leader shows.
    return create->NewTextNote(view, {5, 5, 0}, x, y, 0, TEF_ALIGN_LEFT, TNLT_STRAIGHT_L, LCS_TWO_SEG_LINE, end, elbow,
                               "Wall");
  });
  const Ref<Leader> bent = note->get_Leaders()->get_Item(0);
  const Ref<Leader> straight = changed([&] { return note->AddLeader(TNLT_STRAIGHT_R); });
  EXPECT_EQ(note->get_Leaders()->get_Size(), 2);
  EXPECT_TRUE(note->get_Leaders()->get_IsReadOnly());
  EXPECT_EQ(bent->get_Element()->get_Id(), note->get_Id());
  const XYZ first = straight->get_End();
  // The new leader on the right starts out ending beyond the right side, which is at 5 plus the
  // width.
  EXPECT_GT(first.get_X(), 5 + note->get_Width());

  changed([&] { note->set_Coord({6, 5, 0}); });
  // The end stays at what it points to, while the elbow goes along with the note: moved by 1 in x,
  // from (3, 4) to (4, 4).
  EXPECT_TRUE(isAt(bent->get_End(), end) && isAt(bent->get_Elbow(), elbow + x));
  EXPECT_TRUE(isAt(straight->get_End(), first));
  EXPECT_TRUE(isAt(note->get_BoundingBox(nullptr)->get_Min(), end)) << "they belong to what it takes up";

  Transaction t(document, "leaders");
  t.Start();
  EXPECT_THROW(note->AddLeader(TNLT_ARC_L), InvalidOperationException) << "the others are straight";
  const auto refusal = [](auto set) { return thrownBy<ArgumentException>(set).get_Message(); };
  EXPECT_EQ(refusal([&] { bent->set_End({0, 0, -1e6}); }), "The input coordinate is unreasonable");
  EXPECT_EQ(refusal([&] { bent->set_Elbow({1e200, 0, 0}); }), "The input coordinate is unreasonable");
  EXPECT_THROW(bent->set_End(nullptr), ArgumentNullException);
  straight->set_Elbow({1, 1, 0});
  EXPECT_TRUE(isAt(straight->get_Elbow(), {1, 1, 0}));
  note->RemoveLeaders();
  const auto next = note->AddLeader(TNLT_STRAIGHT_L);
  // The old object must not pick up the new leader, although both are the first on the note.
  EXPECT_THROW(bent->get_End(), InvalidObjectException) << "the new one is not taken for it";
  t.RollBack();
  // After the rollback the old leader object works again, and the one made inside the transaction
  // no longer does.
  EXPECT_TRUE(isAt(bent->get_End(), end)) << "it is back";
  EXPECT_THROW(next->get_End(), InvalidObjectException);
}

TEST_F(Texts, OutliveTheirFileAndDieWithTheirView) {
  // A letter outside ASCII and a line break, both of which the file has to keep.
  const char* const text = "W\u00e4nde\nund Decken";
  const auto note = changed([&] {
    return create->NewTextNote(view, {5, 5, 0}, x, y, 0, TEF_ALIGN_RIGHT, TNLT_ARC_L, LCS_ONE_SEG_ARC, XYZ(), nullptr,
                               text);
  });
  // Width and ids are read now, because the document is closed before they are compared.
  const double width = note->get_Width();
  const ElementId id = note->get_Id(), viewId = view->get_Id();
  // The process id keeps test runs side by side from writing to the same file.
  const std::string path = testing::TempDir() + "texts" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  const Ref<Document> opened = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  const Ref<TextNote> again = as<TextNote>(opened->get_Element(id));
  EXPECT_EQ(again->get_Text(), String(text));
  EXPECT_EQ(again->get_Width(), width);
  EXPECT_TRUE(isAt(again->get_Leaders()->get_Item(0)->get_End(), {}));
  Transaction t(opened, "no view");
  t.Start();
  // The note belongs to the view, so deleting the view has to delete it as well.
  opened->Delete(viewId);
  EXPECT_FALSE(opened->get_Element(id));
}
