#include "engine/tags/IndependentTag.h"
#include <filesystem>
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/links/TxlLink.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/extent.h"
#include "engine/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

struct LinkedTags : Model {
  const std::string path = testing::TempDir() + "tagged-" + std::to_string(getpid()) + ".tarsil";
  void TearDown() override { std::filesystem::remove(path); }
  static void change(ADocument& d, auto f) {
    Transaction t(d, "change");
    t.start();
    f();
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
  EXPECT_EQ(tag.getTaggedLocalElementId(), ElementId());
  EXPECT_NEAR(tag.getLeaderPath().back().x, 105, 1e-9) << "the leader ends where the link has the wall";

  const auto reload = [&] {
    application.saveDocument(document, path);
    change(host, [&] { EXPECT_TRUE(reloadLinks(host)); });
  };
  change(document, [&] { document.remove({wallId}); });
  reload();
  EXPECT_TRUE(tag.isOrphaned());
  EXPECT_THROW(tag.getText(), InvalidOperationException);
  EXPECT_EQ(tag.getWriting().lines[0].text, "?");
  document.undo();
  reload();
  EXPECT_EQ(tag.getText(), "W-1");
  change(host, [&] { host.remove({tag.getTaggedElementId().get_LinkInstanceId()}); });
  EXPECT_FALSE(host.find(tagId));
}
