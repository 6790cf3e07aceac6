/*
 * Checks what tags say, how they are drawn and where their leaders end, for elements of the same
 * model and of linked ones. The tests with links use two documents: one is saved to a file, and
 * the host links that file. A later change reaches the host only after the model is saved again
 * and the links are reloaded; the tag itself needs no step, as it looks its text up each time.
 */
#include "engine/tags/IndependentTag.h"
#include <filesystem>
#include "engine/categories/Category.h"
#include "engine/drawing/draw.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/links/TxlLink.h"
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/extent.h"
#include "engine/testing/testModel.h"
#include "engine/texts/TextElement.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

struct LinkedTags : Model {
  // The process id keeps test runs that go on at the same time out of each other's file.
  const std::string path = testing::TempDir() + "tagged-" + std::to_string(getpid()) + ".tarsil";
  // Removing a file that does not exist is no error, so tests that save nothing may end here too.
  void TearDown() override { std::filesystem::remove(path); }
  static void change(ADocument& d, auto f) {
    Transaction t(d, "change");
    t.start();
    f();
    // ASSERT_EQ returns from this helper only: after a failed commit the test goes on, but counts
    // as failed.
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
};

// A wall of another model has a tag here. The tag outlives the wall, and speaks again when that comes back.
TEST_F(LinkedTags, SpeakOfElementsOfOtherModels) {
  ElementId wallId, tagId;
  change(document, [&] {
    wallId = wall(10);
    setParameterValue(at<VWall>(wallId), BuiltInParameter::ALL_MODEL_MARK, std::string("W-1"));
  });
  application.saveDocument(document, path);

  ADocument& host = application.newDocument();
  change(host, [&] {
    // The link stands 100 along x, so the tag's point at 105 is over the wall at 5 in the wall's
    // own model.
    const ElementId link = TxlLinkInstance::create(host, TxlLinkSymbol::create(host, path),
                                                   geo::Trf::move({100, 0, 0}));
    const auto family = host.add<Family>();
    family->category = BuiltInCategory::OST_WallTags;
    const auto type = host.add<FamilySymbol>();
    type->familyId = family->id();
    ASSERT_EQ(type->setTagNotes({{BuiltInParameter::ALL_MODEL_MARK}}), Err::None);
    tagId = IndependentTag::create(host, {}, {{link, wallId}, {}}, *type, XYZ(105, 9, 0), true, {});
  });
  const IndependentTag& tag = *host.find<IndependentTag>(tagId);
  EXPECT_EQ(tag.getText(), "W-1");
  EXPECT_EQ(tag.getTaggedElementId().get_LinkedElementId(), wallId);
  // The element is not one of the host's, so there is no local id.
  EXPECT_EQ(tag.getTaggedLocalElementId(), ElementId());
  EXPECT_NEAR(tag.getLeaderPath().back().x, 105, 1e-9) << "the leader ends where the link has the wall";

  const auto reload = [&] {
    // Saved first, since the host reads the file and not the open document.
    application.saveDocument(document, path);
    change(host, [&] { EXPECT_TRUE(reloadLinks(host)); });
  };
  change(document, [&] { document.remove({wallId}); });
  reload();
  EXPECT_TRUE(tag.isOrphaned());
  EXPECT_THROW(tag.getText(), InvalidOperationException);
  // Drawing goes on with a question mark where getText() throws.
  EXPECT_EQ(tag.getWriting().lines[0].text, "?");
  // Undo brings the wall back under its old id, so the path that the tag kept leads to it again.
  document.undo();
  reload();
  EXPECT_EQ(tag.getText(), "W-1");
  // Unlike the loss of the wall, that of the link takes the tag along: the link is an element of
  // the host, and tagged is a DiesWith field.
  change(host, [&] { host.remove({tag.getTaggedElementId().get_LinkInstanceId()}); });
  EXPECT_FALSE(host.find(tagId));
}

// What a wall of another model is made of, and the keynote of its type, as they are now.
TEST_F(LinkedTags, SpeakOfMaterialsAndKeynotes) {
  ElementId wallId, materialId;
  change(document, [&] {
    wallId = wall(10);
    materialId = MaterialElem::create(document, "Brick");
    document.edit(at<WallType>(type))->layers = {{0.5, materialId}};
    // Set on the type and not on the wall, so the tag has to look there for it.
    setParameterValue(at<WallType>(type), BuiltInParameter::KEYNOTE_PARAM, std::string("04 20 00"));
  });
  application.saveDocument(document, path);
  ADocument& host = application.newDocument();
  ElementId material, keynote;
  change(host, [&] {
    const ElementId link = TxlLinkInstance::create(host, TxlLinkSymbol::create(host, path), {});
    const auto tag = [&](BuiltInCategory category, BuiltInParameter says) {
      const auto family = host.add<Family>();
      family->category = category;
      const auto symbol = host.add<FamilySymbol>();
      symbol->familyId = family->id();
      // EXPECT and not ASSERT, because this lambda returns a value.
      EXPECT_EQ(symbol->setTagNotes({{says}}), Err::None);
      // There is no view, so the material is sought from outside the wall, along the normal of the
      // default frame.
      return IndependentTag::create(host, {}, {{link, wallId}, {}}, *symbol, XYZ(5, 0, 10), true, {});
    };
    material = tag(BuiltInCategory::OST_MaterialTags, BuiltInParameter::MATERIAL_NAME);
    // The tag shows its own KEYNOTE_NUMBER, which is filled from KEYNOTE_PARAM of the tagged
    // wall's type.
    keynote = tag(BuiltInCategory::OST_KeynoteTags, BuiltInParameter::KEYNOTE_NUMBER);
  });
  EXPECT_EQ(host.at<IndependentTag>(material).getText(), "Brick");
  EXPECT_EQ(host.at<IndependentTag>(keynote).getText(), "04 20 00");
  change(document, [&] { document.edit(at<MaterialElem>(materialId))->name = "Clinker"; });
  application.saveDocument(document, path);
  change(host, [&] { EXPECT_TRUE(reloadLinks(host)); });
  // The new name shows without any edit of the tag.
  EXPECT_EQ(host.at<IndependentTag>(material).getText(), "Clinker");
}

// Texts come onto the paper in their own size, upright, where they stand in the model.
TEST_F(LinkedTags, AreWrittenOnDrawings) {
  ElementId viewId;
  change(document, [&] {
    addCategoryStyles(document);
    viewId = DBViewPlan::create(document, "Plan", level, false);
    // A foot on paper is 48 in the model; the text sizes below are on paper and must not shrink
    // with it.
    document.edit(at<DBViewPlan>(viewId))->scale.ratio = 48;
    const ElementId tagged = wall(30);
    setParameterValue(at<VWall>(tagged), BuiltInParameter::ALL_MODEL_MARK, std::string("W-1"));
    const auto family = document.add<Family>();
    family->category = BuiltInCategory::OST_WallTags;
    const auto type = document.add<FamilySymbol>();
    type->familyId = family->id();
    type->setTagNotes({{BuiltInParameter::ALL_MODEL_MARK}});
    setParameterValue(*type, BuiltInParameter::TEXT_SIZE, 0.01);
    setParameterValue(*type, BuiltInParameter::LINE_COLOR, 0x0000FF);
    IndependentTag::create(document, viewId, {{tagged}, {}}, *type, XYZ(15, 4, 0), true, TagOrientation::Vertical);
    const auto note = TextNote::create(document, viewId, {{3, -2, 0}}, "Two\nlines", 0, HorizontalAlign::Left,
                                       TextAlignFlags::TEF_ALIGN_TOP);
    note->addLeader(Tarsil::DB::TextNoteLeaderTypes::TNLT_STRAIGHT_R);
    document.edit(document.at<TextNoteAttributes>(note->typeId))->isBold = true;
  });
  const Drawing paper = draw(takeScene(at<DBView>(viewId)));
  const auto find = [&](const char* text) {
    const auto found = std::find_if(paper.texts.begin(), paper.texts.end(),
                                    [&](const Text& t) { return t.text == text; });
    // An empty Text when nothing fits, so that the checks fail instead of reading past the end.
    return found == paper.texts.end() ? Text() : *found;
  };
  const Text tag = find("W-1"), first = find("Two"), second = find("lines");
  EXPECT_NEAR(first.height, 3.0 / 32 / 12, 1e-9);
  EXPECT_TRUE(first.isBold && !tag.isBold);
  EXPECT_NEAR(tag.height, 0.01, 1e-9) << "as its type keeps it";
  EXPECT_EQ(tag.color, 0x0000FFu);
  // v grows upwards, so the second line stands one line height lower; that height counts in text
  // heights.
  EXPECT_NEAR(second.at.v, first.at.v - Font::find("").lineHeight() * first.height, 1e-6);
  EXPECT_NEAR(tag.angle, geo::kPi / 2, 1e-9);
  // The tag is at 15 and the note at 3. The tolerance leaves room for the upright text, whose
  // start lies beside its middle by about half its height: 0.01 * 48 / 2 = 0.24.
  EXPECT_NEAR((tag.at.u - first.at.u) * 48, 12, 0.5);
  EXPECT_GE(first.at.u, 0) << "there is paper for it";
  EXPECT_GE(second.at.v, 0);
}

// The box around a round wall reaches further than the wall.
TEST_F(LinkedTags, LeadToTheFacesOfRoundWalls) {
  ElementId tagId;
  change(document, [&] {
    const ElementId round = make<VWall>([&](VWall& w) {
      // Half a circle of radius 10 around the origin.
      w.axis = geo::Curve::arc({}, 10, 0, geo::kPi);
      w.typeId = type;
      w.levelId = level;
    });
    const ElementId family = make<Family>([](Family& f) { f.category = BuiltInCategory::OST_WallTags; });
    const ElementId symbol = make<FamilySymbol>([&](FamilySymbol& s) { s.familyId = family; });
    // The point is 12.73 from the centre and so outside the wall, but within its box, which
    // reaches to 10.375 on both axes. Measured to the box, a leader from there would go to the
    // middle.
    tagId = IndependentTag::create(document, {}, {{round}, {}}, at<FamilySymbol>(symbol), XYZ(9, 9, 0), true, {});
  });
  const geo::Vec end = at<IndependentTag>(tagId).getLeaderPath().back();
  // The outer face: the radius and half of the wall's thickness of 0.75.
  EXPECT_NEAR(length(end), 10 + 0.75 / 2, 1e-6);
  EXPECT_NEAR(end.z, 0, 1e-9);
}
