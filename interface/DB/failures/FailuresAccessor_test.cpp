/*
 * Checks how a transaction ends when failures were posted in it or found by the model. The fixture
 * starts a transaction named Work; a test posts failures, says through answerBy or a registered
 * Processor how they are answered, then commits or rolls back. It then looks at the status, at
 * which walls still exist, at the undo steps and at what the finalizer heard. The transaction
 * object and its options are shared by all steps of a test, so an answer stays in force until
 * another one replaces it.
 */
#include "interface/DB/failures/FailuresAccessor.h"
#include <algorithm>
#include "engine/walls/VWall.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum FailureProcessingResult;

using Answer = std::function<FailureProcessingResult(const Ref<FailuresAccessor>&)>;

// Lets a lambda play the preprocessor. The answer must not be empty, since calling an empty
// std::function throws.
struct Preprocessor : IFailuresPreprocessor {
  Answer answer;
  explicit Preprocessor(Answer a) : answer(std::move(a)) {}
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    return answer(failures);
  }
};
struct Processor : IFailuresProcessor {
  Answer answer;
  int dismissed = 0;
  bool throwsWhenDismissed = false;
  explicit Processor(Answer a) : answer(std::move(a)) {}
  FailureProcessingResult ProcessFailures(const Ref<FailuresAccessor>& data) override { return answer(data); }
  void Dismiss(const Ref<Document>&) override {
    // Counted before it throws, so that a test can see the call even when it fails.
    ++dismissed;
    if (throwsWhenDismissed) throw std::runtime_error("I was not asked");
  }
};
// Strings everything it hears together, so one comparison checks the names, the order and that
// nothing was told twice.
struct Ending : ITransactionFinalizer {
  std::string heard;
  void OnCommitted(const Ref<Document>&, const String& name) override { heard += "committed " + engine(name) + "; "; }
  void OnRolledBack(const Ref<Document>&, const String& name) override {
    heard += "rolled back " + engine(name) + "; ";
  }
};

struct Failures : TestModel {
  const FailureDefinitionId error = BuiltInFailures::WallFailures::ShorterThanMinWallError,
                            warning = BuiltInFailures::OverlapFailures::WallsOverlap;
  Ref<Transaction> t = New<Transaction>(document, "Work");
  Ref<Ending> ending = New<Ending>();

  // Sets the finalizer before Start. Tests that alter the options begin with those of t, so the
  // finalizer stays among them.
  void SetUp() override {
    t->SetFailureHandlingOptions(t->GetFailureHandlingOptions()->SetTransactionFinalizer(ending));
    t->Start();
  }
  // Replaces only the preprocessor and keeps the other options. It may be called again, also after
  // the transaction was started anew.
  void answerBy(Answer answer) {
    t->SetFailureHandlingOptions(
        t->GetFailureHandlingOptions()->SetFailuresPreprocessor(New<Preprocessor>(std::move(answer))));
  }
  // Posts a failure about the given elements and offers their deletion as its remedy. Without
  // elements there is no remedy, so an error posted that way cannot be settled by resolving it.
  FailureMessageKey post(const FailureDefinitionId& id, const std::vector<ElementId>& ids = {}) {
    const auto message = New<FailureMessage>(id)->SetFailingElements(ids);
    // A failure of severity DocumentCorruption gets no remedy even if it names elements.
    if (!ids.empty() && message->GetSeverity() != FailureSeverity::DocumentCorruption)
      message->AddResolution(FailureResolutionType::DeleteElements, DeleteElements::Create(document, ids));
    return document->PostFailure(message);
  }
  bool lives(ElementId id) { return bool(document->get_Element(id)); }
  // The number of steps that can be undone; tests compare it before and after a commit.
  int steps() { return int(document->native().undoNames().size()); }
};

// However many there are, one after the other.
TEST_F(Failures, MayBeSettledOneACall) {
  std::vector<ElementId> wrong;
  for (int i = 0; i < 40; ++i) {
    wrong.push_back(newWall({0, 20.0 * i, 0}, {1, 20.0 * i, 0})->get_Id());
    post(error, {wrong.back()});
  }
  int calls = 0;
  answerBy([&](auto& f) {
    ++calls;
    // Settles just the first that is left, so 40 failures take 40 calls. The check for empty
    // guards left[0].
    if (const auto left = f->GetFailureMessages(); !left.empty()) f->ResolveFailure(left[0]);
    return Continue;
  });
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  // There is no call after the last failure is settled, else this would be 41.
  EXPECT_EQ(calls, 40);
  EXPECT_FALSE(lives(wrong[0]) || lives(wrong[39]));
}

// Every call settles what is there and posts a new error about a new wall, so the list never runs
// empty and the commit has to give up by itself. Together with the test above this bounds any
// limit on the calls: 40 that make headway must pass, and 100 that make none must not be reached.
TEST_F(Failures, ThatComeBackEndlesslyTakeAllBack) {
  int calls = 0;
  post(error, {newWall()->get_Id()});
  answerBy([&](auto& f) {  // whose remedy is as wrong as what it mends
    ++calls;
    f->ResolveFailures(f->GetFailureMessages());
    post(error, {newWall()->get_Id()});
    return Continue;
  });
  EXPECT_EQ(t->Commit(), TransactionStatus::RolledBack);
  EXPECT_LT(calls, 100);
}

TEST_F(Failures, RollBackOnRequest) {
  const ElementId wall = newWall()->get_Id();
  // Names no element, so the wall below disappears because of the rollback and not because of a
  // remedy.
  post(error);
  answerBy([](auto&) { return ProceedWithRollBack; });
  EXPECT_EQ(t->Commit(), TransactionStatus::RolledBack);
  EXPECT_EQ(ending->heard, "rolled back Work; ");
  EXPECT_FALSE(lives(wall));
}

// What is left in the end decides: errors take everything back, warnings do not.
TEST_F(Failures, DecideHowATransactionEnds) {
  // An empty answer means that no preprocessor is set at all.
  const struct {
    FailureDefinitionId posted;
    Answer answer;
    TransactionStatus end;
  } cases[] = {
      {warning, {}, TransactionStatus::Committed},
      {error, {}, TransactionStatus::RolledBack},
      {error, [](auto&) { return ProceedWithCommit; }, TransactionStatus::RolledBack},
      {BuiltInFailures::GeneralFailures::GenericCorruption, {}, TransactionStatus::RolledBack},
      {warning, [](auto&) { return ProceedWithRollBack; }, TransactionStatus::RolledBack},
      {warning, [](auto&) { return WaitForUserInput; }, TransactionStatus::Committed},  // nobody may wait
      {warning,
       [&](auto& f) {
         // Starts with a warning, which alone would let the commit pass; the error added during
         // processing turns it into a rollback.
         f->PostFailure(New<FailureMessage>(error));
         return Continue;
       },
       TransactionStatus::RolledBack},
      {error,
       [&](auto& f) {
         // Nothing is deleted here. The error is exchanged for a warning, and that is enough to
         // commit.
         f->ReplaceFailures(New<FailureMessage>(warning));
         return Continue;
       },
       TransactionStatus::Committed},
      {error,
       [&](auto& f) {
         // The remedy deletes the wrong wall, after which no error is left that ProceedWithCommit
         // could fail on.
         f->ResolveFailures(f->GetFailureMessages());
         return ProceedWithCommit;
       },
       TransactionStatus::Committed},
  };
  for (const auto& [posted, answer, end] : cases) {
    if (t->HasEnded()) t->Start();
    const int before = steps();
    const ElementId kept = newWall()->get_Id(), wrong = newWall({0, 20, 0}, {1, 20, 0})->get_Id();
    post(posted, {wrong});
    // Takes the options of a fresh transaction, so that the preprocessor of the case before does
    // not answer in this one. The finalizer of SetUp goes with it.
    t->SetFailureHandlingOptions(New<Transaction>(document)->GetFailureHandlingOptions());
    if (answer) answerBy(answer);
    EXPECT_EQ(t->Commit(), end) << &posted - &cases[0].posted;
    // This wall has no failure of its own, so it tells whether the transaction as a whole was
    // kept.
    EXPECT_EQ(lives(kept), end == TransactionStatus::Committed);
    // The comparison counts as 1 or 0: a commit adds exactly one step, a rollback none.
    EXPECT_EQ(steps() - before, end == TransactionStatus::Committed) << "what settled it is of the same step";
  }
}

TEST_F(Failures, CanBeReadAndSettled) {
  const ElementId a = newWall()->get_Id(), b = newWall({0, 20, 0}, {9, 20, 0})->get_Id(), none(999999);
  const auto posted = post(error, {b});
  EXPECT_TRUE(posted.IsValid() && posted == posted && posted != FailureMessageKey());
  post(warning, {a, b});
  // Both are carried out of the callback, to see afterwards which of them outlives the
  // transaction.
  Ref<FailuresAccessor> kept;
  Ref<FailureMessageAccessor> one;
  int calls = 0;
  answerBy([&](const Ref<FailuresAccessor>& f) {
    kept = f;
    // A further round would find nothing to read, so it skips the checks; the count after the
    // commit shows that there was none.
    if (++calls == 2) return Continue;
    EXPECT_TRUE(f->IsActive() && f->IsTransactionBeingCommitted() && !f->IsPending());
    EXPECT_EQ(f->GetDocument(), document);
    EXPECT_EQ(f->GetTransactionName(), String("Work"));
    // One error and one warning are posted, and the higher severity wins.
    EXPECT_EQ(f->GetSeverity(), FailureSeverity::Error);
    EXPECT_EQ(f->GetFailureMessages().size(), 2u);
    one = f->GetFailureMessages(FailureSeverity::Error).at(0);
    const auto other = f->GetFailureMessages(FailureSeverity::Warning).at(0);
    EXPECT_TRUE(one->GetFailureDefinitionId() == error);
    EXPECT_EQ(one->GetDescriptionText(), String("The wall is too short."));
    EXPECT_EQ(one->GetDefaultResolutionCaption(), String("Delete Element(s)"));
    EXPECT_EQ(one->GetFailingElementIds(), std::vector{b});
    EXPECT_EQ(one->GetNumberOfResolutions(), 1);
    EXPECT_EQ(one->GetCurrentResolutionType(), FailureResolutionType::DeleteElements);
    EXPECT_FALSE(one->ShouldMergeWithMessage(other));
    // The message offers only DeleteElements, and a type it does not offer cannot be chosen.
    EXPECT_THROW(one->SetCurrentResolutionType(FailureResolutionType::SetValue), ArgumentException);
    // The message is an error, and those cannot be waved away like warnings.
    EXPECT_THROW(f->DeleteWarning(one), ArgumentException);
    EXPECT_TRUE(f->IsFailureResolutionPermitted(one, FailureResolutionType::Default));
    EXPECT_FALSE(f->IsFailureResolutionPermitted(one, FailureResolutionType::SetValue));
    // Begins with a text, to show that permission clears it instead of leaving it alone.
    String reason = "as before";
    EXPECT_TRUE(f->IsElementsDeletionPermitted({a}, reason));
    EXPECT_EQ(reason, String(""));
    EXPECT_FALSE(f->IsElementsDeletionPermitted({none}, reason));
    EXPECT_EQ(reason, String("The document has no element 999999."));
    EXPECT_THROW(f->DeleteElements({none}), InvalidOperationException);
    // Renamed while the commit runs, and still in time: the undo step and the finalizer both get
    // the new name.
    f->SetTransactionName("Mended");
    f->ResolveFailure(one);
    // Can still be asked after the failure is settled.
    EXPECT_EQ(f->GetAttemptedResolutionTypes(one), std::vector{FailureResolutionType::DeleteElements});
    f->ResolveFailure(one);  // once more does no harm
    // Removes the message without applying its remedy, which would have deleted wall a as well.
    f->DeleteWarning(other);
    EXPECT_TRUE(f->GetFailureMessages().empty());
    return Continue;
  });
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(lives(a) && !lives(b));
  EXPECT_EQ(document->native().undoNames().back(), "Mended");
  EXPECT_EQ(ending->heard, "committed Mended; ");
  EXPECT_THROW(kept->IsActive(), InvalidObjectException);
  EXPECT_EQ(one->CloneFailureMessage()->GetFailingElements(), std::vector{b}) << "a message can be kept";
}

TEST_F(Failures, OfOneElementCanBeResolvedOneByOne) {
  const ElementId kept = newWall()->get_Id(), wrong = newWall({0, 20, 0}, {9, 20, 0})->get_Id();
  for (int i = 0; i < 3; ++i) post(error, {wrong});
  answerBy([&](const Ref<FailuresAccessor>& f) {
    // The first remedy deletes the wall that the other two messages are about too. The loop goes
    // on over the list fetched before, so resolving those must work although their element is
    // gone.
    for (const auto& m : f->GetFailureMessages()) f->ResolveFailure(m);
    return ProceedWithCommit;
  });
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_TRUE(lives(kept) && !lives(wrong));
}

TEST_F(Failures, GoWithTheScopeTheyWerePostedIn) {
  const auto first = post(error);
  SubTransaction inner(document);
  inner.Start();
  // Done inside the inner scope, so its rollback brings the first failure back, while the second,
  // posted in the same scope, disappears. One is left for the preprocessor.
  document->UnpostFailure(first);
  const auto second = post(error);
  inner.RollBack();
  int left = 0;
  answerBy([&](const Ref<FailuresAccessor>& f) {
    left = int(f->GetFailureMessages().size());
    return Continue;
  });
  // A key whose failure no longer exists is accepted in silence; only a key that never belonged to
  // one is refused.
  document->UnpostFailure(second);  // which is gone already
  EXPECT_THROW(document->UnpostFailure(FailureMessageKey()), ArgumentException);
  EXPECT_THROW(document->PostFailure(nullptr), ArgumentNullException);
  EXPECT_EQ(t->Commit(), TransactionStatus::RolledBack);
  EXPECT_EQ(left, 1);
  EXPECT_THROW(post(warning), ModificationOutsideTransactionException);
  t->Start();
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed) << "the next begins without any";
}

TEST_F(Failures, AreOfferedToOneAfterTheOther) {
  std::string order;
  const auto step = [&](const char* name, FailureProcessingResult& result) {
    // Holds the result by reference, so the assignments further down change the answers without
    // anything being registered again. The name is copied.
    return [&order, name, &result](const Ref<FailuresAccessor>&) {
      order += name;
      return result;
    };
  };
  FailureProcessingResult first = Continue, second = Continue, third = Continue;
  answerBy(step("preprocessor ", first));
  const auto asked = step("event ", second);
  // Kept in a variable because the same handler is needed to remove it again.
  const EventHandler<Events::FailuresProcessingEventArgs> handler(
      [&](const Ref<Object>&, const Ref<Events::FailuresProcessingEventArgs>& args) {
        EXPECT_EQ(args->GetProcessingResult(), Continue);
        args->SetProcessingResult(asked(args->GetFailuresAccessor()));
      });
  application->add_FailuresProcessing(handler);
  ApplicationServices::Application::RegisterFailuresProcessor(New<Processor>(step("processor ", third)));
  // Clears the record first, so order tells of the latest commit only.
  const auto end = [&] {
    order.clear();
    if (t->HasEnded()) t->Start();
    post(warning);
    return t->Commit();
  };
  EXPECT_EQ(end(), TransactionStatus::Committed);
  EXPECT_EQ(order, "preprocessor event processor ");
  // The last to be asked can still take everything back, though both before it said Continue.
  third = ProceedWithRollBack;
  EXPECT_EQ(end(), TransactionStatus::RolledBack);
  // The processor would still answer ProceedWithRollBack, so the commit proves that it was not
  // asked.
  second = ProceedWithCommit;
  EXPECT_EQ(end(), TransactionStatus::Committed);
  EXPECT_EQ(order, "preprocessor event ");
  application->remove_FailuresProcessing(handler);
  first = ProceedWithCommit;
  EXPECT_EQ(end(), TransactionStatus::Committed);
  EXPECT_EQ(order, "preprocessor ");
  // Does not use end, which would post a warning and clear the record. The text of the commit
  // before must stay unchanged.
  t->Start();
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(order, "preprocessor ") << "nobody is asked when nothing is wrong";
}

TEST_F(Failures, AnExceptionOfAnAddInTakesEverythingBack) {
  // The text of a std::exception is passed on; anything else that is thrown, such as the number 7,
  // gets a general text.
  const std::pair<Answer, const char*> cases[] = {
      {[](auto&) -> FailureProcessingResult { throw std::runtime_error("no answer"); }, "no answer"},
      {[](auto&) -> FailureProcessingResult { throw 7; }, "An exception was thrown in the managed object."},
  };
  for (const bool processor : {false, true})
    for (const auto& [answer, message] : cases) {
      if (t->HasEnded()) t->Start();
      const ElementId wall = newWall()->get_Id();
      post(warning);
      if (processor) {
        // Replaces the preprocessor that threw in the rounds before. Otherwise it would throw
        // again and the processor would never be reached.
        answerBy([](auto&) { return Continue; });
        ApplicationServices::Application::RegisterFailuresProcessor(New<Processor>(answer));
      } else answerBy(answer);
      // The exception comes out of Commit itself, so there is no status to return; it has to be
      // read from the transaction afterwards.
      EXPECT_EQ(thrownBy<ExternalApplicationException>([&] { t->Commit(); }).get_Message(), message);
      EXPECT_EQ(t->GetStatus(), TransactionStatus::RolledBack);
      EXPECT_FALSE(lives(wall));
    }
}

// The rest of the program goes on while a user is asked. Until the answer comes, the document stays as it is.
TEST_F(Failures, MayWaitForAUser) {
  Ref<FailuresAccessor> waiting;
  const auto processor = New<Processor>([&](const Ref<FailuresAccessor>& f) {
    waiting = f;
    return WaitForUserInput;
  });
  ApplicationServices::Application::RegisterFailuresProcessor(processor);
  // Without this, WaitForUserInput would not leave the transaction pending. The options are those
  // of t and contain the finalizer, so transactions that leave makes later report to it as well.
  const auto options = t->GetFailureHandlingOptions()->SetForcedModalHandling(false);
  ElementId kept, wrong;
  // Brings a transaction to the pending state and checks what is barred meanwhile: committing with
  // the error unsettled, changing the model, starting another transaction and closing the
  // document. It makes a new transaction unless t has been started already.
  const auto leave = [&] {
    if (t->GetStatus() != TransactionStatus::Started) (t = New<Transaction>(document, "Work"))->Start();
    kept = newWall()->get_Id(), wrong = newWall({0, 20, 0}, {1, 20, 0})->get_Id();
    post(error, {wrong});
    EXPECT_EQ(t->Commit(options), TransactionStatus::Pending);
    EXPECT_FALSE(t->HasEnded());
    EXPECT_TRUE(waiting->IsPending() && waiting->IsActive());
    EXPECT_FALSE(waiting->CanCommitPendingTransaction());
    EXPECT_THROW(waiting->CommitPendingTransaction(), InvalidOperationException);
    EXPECT_THROW(newWall(), ModificationOutsideTransactionException);
    EXPECT_THROW(Transaction(document, "more").Start(), InvalidOperationException);
    EXPECT_THROW(document->Close(false), InvalidOperationException);
  };
  leave();
  // Drops the only reference the test has to the pending transaction, which must go on without it.
  // The new one is never started, so the next leave replaces it.
  t = New<Transaction>(document, "x");  // the add-in is done with its object
  waiting->ResolveFailure(waiting->GetFailureMessages().at(0));
  EXPECT_TRUE(waiting->CanCommitPendingTransaction());
  EXPECT_EQ(waiting->CommitPendingTransaction(), TransactionStatus::Committed);
  EXPECT_EQ(ending->heard, "committed Work; ");
  EXPECT_THROW(waiting->IsPending(), InvalidObjectException);
  EXPECT_TRUE(lives(kept) && !lives(wrong));

  leave();
  // Ended through the accessor this time, while the test still holds the transaction, whose status
  // has to follow.
  EXPECT_EQ(waiting->RollBackPendingTransaction(), TransactionStatus::RolledBack);
  EXPECT_EQ(t->GetStatus(), TransactionStatus::RolledBack);
  EXPECT_FALSE(lives(kept));
  // Both transactions so far were ended through the accessor the processor was given, so there was
  // nothing to tell it.
  EXPECT_EQ(processor->dismissed, 0);

  TransactionGroup group(document, "around");
  group.Start();
  leave();
  // Here the pending transaction is ended from outside by the group around it. The processor still
  // waits for an answer and has to be told to stop.
  EXPECT_EQ(group.RollBack(), TransactionStatus::RolledBack);
  EXPECT_EQ(processor->dismissed, 1);
  EXPECT_EQ(ending->heard, "committed Work; rolled back Work; rolled back Work; ");
  EXPECT_THROW(waiting->IsPending(), InvalidObjectException);
  EXPECT_FALSE(lives(kept));
  EXPECT_TRUE(changed([&] { return newWall(); })) << "work goes on";

  processor->throwsWhenDismissed = true;
  {
    // Never rolled back by name: leaving the block destroys the group, and that must take back the
    // pending transaction. The exception from Dismiss must not get out of the destructor.
    TransactionGroup dropped(document, "around");
    dropped.Start();
    leave();
  }
  EXPECT_EQ(processor->dismissed, 2);
  EXPECT_FALSE(lives(kept));
  EXPECT_TRUE(changed([&] { return newWall(); })) << "an add-in's fault ends nobody's program";
}

// A rollback shows the failures too, but only for information: nothing can be resolved, and the
// transaction cannot be committed from inside its own ending.
TEST_F(Failures, AreReportedWhenATransactionIsTakenBack) {
  int reported = 0;
  answerBy([&](const Ref<FailuresAccessor>& f) {
    ++reported;
    EXPECT_FALSE(f->IsTransactionBeingCommitted() || f->IsFailureResolutionPermitted());
    EXPECT_THROW(f->ResolveFailures(f->GetFailureMessages()), InvalidOperationException);
    EXPECT_THROW(t->Commit(), InvalidOperationException);
    return ProceedWithCommit;  // comes too late
  });
  const ElementId wall = newWall()->get_Id();
  post(error, {wall});
  EXPECT_EQ(t->RollBack(), TransactionStatus::RolledBack);
  EXPECT_FALSE(lives(wall));
  EXPECT_EQ(reported, 1);
  t->Start();
  post(error);
  // With this option the failures are dropped without being shown, so the count stays at 1. The
  // preprocessor is still among the options.
  t->RollBack(t->GetFailureHandlingOptions()->SetClearAfterRollback(true));
  EXPECT_EQ(reported, 1);
}

TEST_F(Failures, SmallWarningsCanWait) {
  std::vector<std::size_t> told;
  ApplicationServices::Application::RegisterFailuresProcessor(New<Processor>([&](const Ref<FailuresAccessor>& f) {
    told.push_back(f->GetFailureMessages().size());
    return Continue;
  }));
  const auto later = t->GetFailureHandlingOptions()->SetDelayedMiniWarnings(true);
  // Two commits with one warning each, and the processor hears of neither yet.
  for (int i = 0; i < 2; ++i) {
    if (t->HasEnded()) t->Start();
    post(warning);
    EXPECT_EQ(t->Commit(later), TransactionStatus::Committed);
  }
  EXPECT_TRUE(told.empty());
  changed([&] { newWall(); });
  changed([&] { newWall({0, 20, 0}, {9, 20, 0}); });
  // The first ordinary change delivers both warnings in a single call, hence one entry with the
  // value 2. The second change has none left to tell.
  EXPECT_EQ(told, std::vector<std::size_t>{2}) << "once";
}

TEST_F(Failures, AreNoLongerShownToAnAddInThatHasEnded) {
  const eng::AddIn addIn{"Ended", "4f0c", "us"};
  int asked = 0;
  {
    // What is registered while this scope lives belongs to the add-in. The first commit comes
    // after the scope has closed and still reaches the processor, so it is dismiss that ends the
    // registration.
    const eng::AddInScope running(host, &addIn);
    ApplicationServices::Application::RegisterFailuresProcessor(New<Processor>([&](auto&) {
      ++asked;
      return ProceedWithRollBack;
    }));
  }
  post(warning);
  EXPECT_EQ(t->Commit(), TransactionStatus::RolledBack);
  host.dismiss(addIn);
  t->Start();
  post(warning);
  // The processor would have answered ProceedWithRollBack, so a commit means it was left out.
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(asked, 1);
}

// --- what the model finds by itself

TEST_F(Failures, NameElementsThatCannotBeMade) {
  const ElementId good = newWall()->get_Id(), flat = newWall({0, 20, 0}, {9, 20, 0})->get_Id();
  t->Commit();
  // The order matters: the unsettled round is rolled back, which restores the wall's height for
  // the next, while the settled round deletes the wall for good.
  for (const bool settle : {false, true}) {
    t->Start();
    // Written straight into the engine's wall. No failure is posted by the test, so the one found
    // below comes from the model's own check at the commit.
    document->native().edit(document->native().at<eng::VWall>(flat))->height = 0;
    answerBy([&](const Ref<FailuresAccessor>& f) {
      const auto all = f->GetFailureMessages();
      EXPECT_EQ(all.size(), 1u);
      EXPECT_TRUE(all[0]->GetFailureDefinitionId() == BuiltInFailures::WallFailures::WallNegativeHeight);
      EXPECT_EQ(all[0]->GetFailingElementIds(), std::vector{flat});
      if (settle) f->ResolveFailure(all[0]);
      return ProceedWithCommit;
    });
    EXPECT_EQ(t->Commit(), settle ? TransactionStatus::Committed : TransactionStatus::RolledBack);
    EXPECT_EQ(lives(flat), !settle);
    EXPECT_TRUE(lives(good));
  }
}

TEST_F(Failures, WarnOfMarksThatAreThereAlready) {
  std::vector<ElementId> same;
  answerBy([&](const Ref<FailuresAccessor>& f) {
    for (const auto& m : f->GetFailureMessages()) {
      EXPECT_TRUE(m->GetFailureDefinitionId() == BuiltInFailures::GeneralFailures::DuplicateValue);
      same = m->GetFailingElementIds();
    }
    return Continue;
  });
  // Makes a wall with the given mark in a transaction of its own, so every call is one undo step.
  // What an earlier call found is cleared just before the commit, so same is empty unless this
  // commit warns.
  const auto mark = [&](double y, const char* text) {
    if (t->HasEnded()) t->Start();
    const Ref<Wall> wall = newWall({0, y, 0}, {9, y, 0});
    wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(String(text));
    same.clear();
    EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
    return wall->get_Id();
  };
  const ElementId first = mark(0, "W1");
  mark(20, "W2");
  EXPECT_TRUE(same.empty());
  const ElementId second = mark(40, "W1");
  EXPECT_EQ(same, (std::vector{first, second}));
  t->Start();
  // The first wall no longer counts once it is deleted, so the next W1 is compared with the second
  // alone.
  document->Delete(first);
  t->Commit();
  const ElementId third = mark(50, "W1");
  EXPECT_EQ(same, (std::vector{second, third}));
  // Takes back the last step, which made the third wall; the deletion before it stands. The next
  // W1 therefore meets only the second wall.
  document->native().undo();
  mark(70, "W3");
  EXPECT_TRUE(same.empty());
  const ElementId fourth = mark(80, "W1");
  EXPECT_EQ(same, (std::vector{second, fourth}));
  mark(60, "");
  EXPECT_TRUE(same.empty());
}
