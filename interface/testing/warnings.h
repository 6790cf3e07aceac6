// What is warned of when a transaction ends.
#pragma once
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using Warnings = std::vector<std::pair<DB::FailureDefinitionId, std::vector<DB::ElementId>>>;

// Runs the change in a transaction of its own and returns each failure message that is reported
// while it commits, as its definition and the elements it names.
inline Warnings warningsAfter(const Ref<DB::Document>& document, FunctionRef<void()> change) {
  using namespace DB;
  struct Listening : IFailuresPreprocessor {
    Warnings heard;
    FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
      // Severity is not asked for, so an error would be listed like a warning.
      for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages())
        heard.emplace_back(f->GetFailureDefinitionId(), f->GetFailingElementIds());
      return FailureProcessingResult::Continue;
    }
  };
  const auto listening = New<Listening>();
  Transaction t(document, "Change");
  t.Start();
  change();
  // The list fills only during this commit. If that fails, the test is marked as failed, but what
  // was heard is still returned.
  EXPECT_EQ(t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(listening)), TransactionStatus::Committed);
  return listening->heard;
}

}  // namespace Vantrel::Tarsil
