/*
 * Ends transactions that carry failures and checks what stays in the model and what the updaters
 * heard. Small classes serve as preprocessor, handed to a commit in its options, and as updaters,
 * set on the application before that commit. Errors come from a wall without height or from
 * postFailure, either before the commit or in the middle of it.
 */
#include "engine/document/FailuresAccessor.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;
using namespace Vantrel;
using Tarsil::DB::XYZ;

struct RollBack : IFailuresPreprocessor {
  FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    // The index needs at least one message; here the error that Complaining posts during the
    // commit supplies it.
    failures.deleteElements({failures.getFailureMessages()[0]->getFailingElements()});  // of no avail
    return FailureProcessingResult::ProceedWithRollBack;
  }
};

// Says in the middle of a commit that something is wrong, and goes on changing.
struct Complaining : DynamicUpdate {
  std::vector<ElementId> walls;
  bool watchesShapes(const ADocument&) const override { return false; }
  Err run(ADocument& document, std::size_t) override {
    document.postFailure(
        FailureMessage(BuiltInFailures::WallFailures::ShorterThanMinWallError).setFailingElement(walls[5]));
    for (std::size_t i = 0; i < walls.size(); i += 3)
      if (const auto* w = document.find<VWall>(walls[i])) document.edit(*w)->height += 1;
    return document.regenerate();
  }
};

// Whatever had been changed, made and deleted before and after the failure was posted.
TEST_F(Model, ARollBackAfterAFailureRestoresEveryValue) {
  Complaining updaters;
  std::vector<ElementId>& walls = updaters.walls;
  Transaction t(document, "many");
  t.start();
  for (int i = 0; i < 2'000; ++i) walls.push_back(wall(1 + i, 10 * i));
  for (int i = 0; i < 100; ++i) door(walls[i], 1);
  t.commit();
  const std::string before = picture(document);
  // Set only after the first commit: run posts its error at each call, which would keep the walls
  // from being committed as the state to return to.
  application.dynamicUpdate = &updaters;
  FailureHandlingOptions options;
  options.failuresPreprocessor = RefPtr(new RollBack);
  t.start();
  for (std::size_t i = 0; i < walls.size(); ++i) {
    const auto w = document.edit(at<VWall>(walls[i]));
    w->height = 9 + double(i);
    w->mark = std::to_string(i);
    // Makes 20 walls, at 0, 100 and so on up to 1900, that are not entered in the list. Walls 7
    // and 1007 go only after their own edit, so the loop never looks up a wall that is gone.
    if (i % 100 == 0) wall(5);
    if (i % 1000 == 7) document.remove({walls[i]});
  }
  EXPECT_EQ(t.commit(options), TransactionStatus::RolledBack);
  EXPECT_TRUE(picture(document) == before);
}

struct Counting : DynamicUpdate {
  std::vector<std::size_t> seen;
  bool watchesShapes(const ADocument&) const override { return false; }
  Err run(ADocument& document, std::size_t since) override {
    seen.push_back(document.changedSince(since).size());
    return Err::None;
  }
};
struct Settle : IFailuresPreprocessor {
  FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    failures.resolveFailures(failures.getFailureMessages());
    return FailureProcessingResult::ProceedWithCommit;
  }
};

// As long as an element cannot be made, no updater runs. Afterwards they hear of all that has changed, once.
TEST_F(Model, UpdatersMissNothingWhenAFailureIsSettled) {
  Counting updaters;
  application.dynamicUpdate = &updaters;
  FailureHandlingOptions options;
  options.failuresPreprocessor = RefPtr(new Settle);
  Transaction t(document, "t");
  t.start();
  const ElementId good = wall(5), flat = wall(6);
  document.edit(at<VWall>(flat))->height = 0;
  EXPECT_EQ(t.commit(options), TransactionStatus::Committed);
  EXPECT_TRUE(document.find(good) && !document.find(flat));
  // The flat wall is deleted before an updater runs, so there is one run, and it sees one change:
  // the good wall.
  EXPECT_EQ(updaters.seen, std::vector<std::size_t>{1});

  updaters.seen.clear();
  t.start();
  const ElementId wrong = wall(7);
  wall(8), wall(9);
  // This error does not hinder the making of the walls, so the updaters run before it is settled.
  // They see three new walls, then one change, the deletion of the wrong one.
  document.postFailure(
      FailureMessage(BuiltInFailures::WallFailures::ShorterThanMinWallError)
          .addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, {wrong})));
  EXPECT_EQ(t.commit(options), TransactionStatus::Committed);
  EXPECT_EQ(updaters.seen, (std::vector<std::size_t>{3, 1})) << "then of what settled it";
}

TEST_F(Model, AFailureAboutWhatIsGoneStands) {
  Transaction t(document, "veto");
  t.start();
  const ElementId id = wall(5);
  // The wall has to be committed first: rolling back the transaction that made it would remove it,
  // not bring it back.
  t.commit();
  t.start();
  document.remove({id});
  document.postFailure(FailureMessage(BuiltInFailures::EditingFailures::DeleteElementsError).setFailingElement(id));
  EXPECT_EQ(t.commit(), TransactionStatus::RolledBack) << "a deletion can be refused";
  EXPECT_TRUE(document.find(id));
}
