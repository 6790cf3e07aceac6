/*
 * Checks that an updater registered for added walls runs within the change that adds one, and that
 * its own edit belongs to that change.
 */
#include "interface/DB/Updaters.h"
#include <gtest/gtest.h>
#include "interface/core/testModel.h"
#include "interface/DB/Parameter.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Updaters = TestModel;

TEST_F(Updaters, AnUpdaterRunsOnceAtCommitInTheSameUndoStep) {
  struct Marker : IUpdater {
    int calls = 0;
    void Execute(const Ref<UpdaterData>& data) override {
      ++calls;
      for (ElementId id : data->GetAddedElementIds())
        data->GetDocument()->get_Element(id)->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(String("new"));
    }
    String GetUpdaterName() override { return "Marker"; }
  };
  const auto marker = New<Marker>();
  const int id = UpdaterRegistry::RegisterUpdater(marker);
  UpdaterRegistry::AddTrigger(id, typeOf<Wall>(), true, false);
  const Ref<Wall> wall = changed([&] { return newWall(); });
  // Execute changes the wall too, by setting its mark; a count of 1 shows that this does not set
  // the updater off again.
  EXPECT_EQ(marker->calls, 1);
  EXPECT_EQ(wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->AsString(), String("new"));
  EXPECT_EQ(document->native().undoNames().size(), 2u);
  // Registration goes through static calls, not through the document, so the test takes its
  // updater out itself.
  UpdaterRegistry::UnregisterUpdater(id);
}
