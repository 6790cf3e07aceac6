/*
 * Checks that a transaction which ends in a failure leaves the document as it was. The first test
 * mixes edits, new walls and deletions around a posted failure, and compares a picture of the
 * whole document from before and after. The second posts a failure about an element that the same
 * transaction has deleted.
 */
#include "engine/failures/FailuresAccessor.h"
#include "engine/core/testModel.h"

using namespace Vantrel::Engine;
using namespace Vantrel;
using Tarsil::DB::XYZ;

struct RollBack : IFailuresPreprocessor {
  FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    failures.deleteElements({failures.getFailureMessages()[0]->getFailingElements()});  // of no avail
    return FailureProcessingResult::ProceedWithRollBack;
  }
};

// Whatever had been changed, made and deleted before and after the failure was posted.
TEST_F(Model, ARollBackAfterAFailureRestoresEveryValue) {
  std::vector<ElementId> walls;
  Transaction t(document, "many");
  t.start();
  for (int i = 0; i < 10'000; ++i) walls.push_back(wall(1 + i));
  for (int i = 0; i < 100; ++i) door(walls[i], 1);
  t.commit();
  const std::string before = picture(document);
  FailureHandlingOptions options;
  options.failuresPreprocessor = RefPtr(new RollBack);
  t.start();
  for (std::size_t i = 0; i < walls.size(); ++i) {
    const auto w = document.edit(at<VWall>(walls[i]));
    w->height = 9 + double(i);
    w->mark = std::to_string(i);
    // Posted halfway, at wall 5000, while the loop goes on changing the model after it.
    if (i == walls.size() / 2)
      document.postFailure(
          FailureMessage(BuiltInFailures::WallFailures::ShorterThanMinWallError).setFailingElement(walls[i]));
    if (i % 100 == 0) wall(5);
    // Removes ten walls, from 7 to 9007, five of them before the failure. Wall 7 also carries a
    // door.
    if (i % 1000 == 7) document.remove({walls[i]});
  }
  EXPECT_EQ(t.commit(options), TransactionStatus::RolledBack);
  // EXPECT_TRUE keeps a mismatch from printing both long texts, as EXPECT_EQ would.
  EXPECT_TRUE(picture(document) == before);
}

// A commit costs nothing more for failures that are not there; ids of deleted elements do no harm.
TEST_F(Model, AFailureAboutWhatIsGoneStands) {
  Transaction t(document, "veto");
  t.start();
  const ElementId id = wall(5);
  t.commit();
  // The wall must be committed first, or rolling back would take away its creation too and the
  // last check could not hold.
  t.start();
  document.remove({id});
  document.postFailure(FailureMessage(BuiltInFailures::EditingFailures::DeleteElementsError).setFailingElement(id));
  EXPECT_EQ(t.commit(), TransactionStatus::RolledBack) << "a deletion can be refused";
  EXPECT_TRUE(document.find(id));
}
