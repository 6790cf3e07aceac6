/*
 * Checks transactions, sub-transactions and groups from the add-in's side: which calls are refused
 * in which state, what a rollback or an undo takes back, and what called-back code may do while a
 * transaction is at work. The tests share a fixture that makes levels and asks whether they are
 * still there. Finalizer and Meddler are small add-in classes whose callbacks each test sets for
 * itself. Outcomes are read from return values, exceptions, the undo names and the host's journal.
 */
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct Transactions : TestModel {
  Ref<Level> newLevel(double elevation) { return document->get_Create()->NewLevel(elevation); }
  // Looks the level up anew by its id, since the wrapper in hand can outlive the element in the
  // document.
  bool lives(const Ref<Level>& l) { return bool(document->get_Element(l->native().id())); }
};

TEST_F(Transactions, AChangeOutsideOneIsRefusedAndChangesNothing) {
  const double before = level->get_Elevation();
  EXPECT_THROW(level->set_Pinned(true), ModificationOutsideTransactionException);
  EXPECT_THROW(document->Delete(level), ModificationOutsideTransactionException);
  EXPECT_THROW(newLevel(3), ModificationOutsideTransactionException);
  // Reading both values shows that no refused call did half its work; that the level can still be
  // read also shows that Delete left it alone.
  EXPECT_FALSE(level->get_Pinned());
  EXPECT_EQ(level->get_Elevation(), before);
}

TEST_F(Transactions, TheJournalTellsWhoForgetsToCommit) {
  // The closing quote belongs to the searched text, so the name has to stand right before it, as
  // in: Forgotten" was neither committed.
  const auto isTold = [&](const char* name) {
    return std::ranges::any_of(host.journal, [&](const auto& line) {
      return std::string(line).find(std::string(name) + "\" was neither committed") != std::string::npos;
    });
  };
  // The local transaction is left open on purpose and ended by its destructor. Leaving normally
  // must be told in the journal, leaving through an exception must not.
  const auto dropped = [&](const char* name, bool throws) {
    Transaction t(document, name);
    t.Start();
    newLevel(10);
    if (throws) throw std::runtime_error("That says enough.");
  };
  dropped("Forgotten", false);
  EXPECT_THROW(dropped("Failed", true), std::runtime_error);
  EXPECT_TRUE(isTold("Forgotten"));
  EXPECT_FALSE(isTold("Failed"));
}

TEST_F(Transactions, ASubTransactionIsTakenBackAloneAndUndoTakesBackTheWhole) {
  const auto t = New<Transaction>(document);
  EXPECT_EQ(t->GetStatus(), TransactionStatus::Uninitialized);
  EXPECT_EQ(t->Start("Storeys"), TransactionStatus::Started);
  const Ref<Level> a = newLevel(10);
  const ElementId idOfA = a->get_Id();
  // Inside this scope a level at 20 is made and the one at 10 is deleted. Its rollback has to
  // reverse both, so a is back and b is gone, while t stays open and can still commit.
  SubTransaction inner(document);
  inner.Start();
  const ElementId idOfB = newLevel(20)->get_Id();
  document->Delete(idOfA);
  EXPECT_FALSE(document->get_Element(idOfA));
  EXPECT_EQ(inner.RollBack(), TransactionStatus::RolledBack);
  EXPECT_TRUE(document->get_Element(idOfA));
  EXPECT_FALSE(document->get_Element(idOfB));
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  // The transaction was built without a name; the undo entry takes the one given to Start.
  EXPECT_EQ(document->native().undoNames().back(), "Storeys");
  EXPECT_TRUE(document->native().undo());
  EXPECT_FALSE(document->get_Element(idOfA));
  // The wrapper a dates from before the undo. After the redo it has to find its level again under
  // the same id.
  EXPECT_TRUE(document->native().redo());
  EXPECT_EQ(a->get_Id(), idOfA);
}

TEST_F(Transactions, EachCallIsRefusedWhereItHasNoSense) {
  Transaction t(document, "outer"), second(document, "second");
  SubTransaction inner(document);
  TransactionGroup group(document, "group");
  // Hands back the message, because these refusals share one exception type and differ only in
  // their text.
  const auto refusal = [&](auto call) { return thrownBy<InvalidOperationException>(call).get_Message(); };
  EXPECT_EQ(refusal([&] { t.Commit(); }), "The transaction has not been started or has already ended.");
  EXPECT_EQ(refusal([&] { inner.Start(); }), "A sub-transaction needs an open transaction.");
  // A refused Commit does not count as an end, so the transaction still looks as if untouched.
  EXPECT_FALSE(t.HasStarted() || t.HasEnded());
  // The group has to start before the transaction: once a transaction is open, starting a group is
  // refused, as the temporary one below shows.
  group.Start();
  t.Start();
  EXPECT_EQ(refusal([&] { t.Start("again"); }), "The transaction has already been started.");
  EXPECT_EQ(t.GetName(), String("outer")) << "a refused start changes nothing";
  EXPECT_EQ(refusal([&] { second.Start(); }), "A transaction is already open.");
  EXPECT_EQ(refusal([&] { TransactionGroup(document).Start(); }), "A transaction is already open.");
  inner.Start();
  // Commit and Assimilate insist that inner scopes are closed first. RollBack, further down, does
  // not: it ends the inner scope along with its own.
  EXPECT_EQ(refusal([&] { t.Commit(); }), "A scope that was started inside this one is still open.");
  EXPECT_EQ(refusal([&] { group.Assimilate(); }), "A scope that was started inside this one is still open.");
  EXPECT_EQ(t.RollBack(), TransactionStatus::RolledBack);
  EXPECT_EQ(inner.GetStatus(), TransactionStatus::RolledBack) << "ended with the one around it";
  EXPECT_TRUE(inner.HasStarted() && inner.HasEnded());
  EXPECT_EQ(t.Start(), TransactionStatus::Started) << "one that has ended can begin anew";
  t.Dispose();
  EXPECT_FALSE(document->get_IsModifiable()) << "one that is dropped rolls back";
  // Disposing twice is allowed, whereas asking a disposed transaction for its status throws.
  t.Dispose();
  EXPECT_THROW(t.GetStatus(), InvalidObjectException);
  EXPECT_THROW(Transaction(document, nullptr), ArgumentNullException);
}

// Writes down each end in the order of arrival, then runs the test's callback, if there is one,
// still within the finalizer's call. The text is added first, so it is kept even when the callback
// throws.
struct Finalizer : ITransactionFinalizer {
  std::string heard;
  std::function<void(const Ref<Document>&)> then;
  void OnCommitted(const Ref<Document>& d, const String& name) override { hear("committed ", d, name); }
  void OnRolledBack(const Ref<Document>& d, const String& name) override { hear("rolled back ", d, name); }
  void hear(const char* how, const Ref<Document>& d, const String& name) {
    heard += how + engine(name) + "; ";
    if (then) then(d);
  }
};

TEST_F(Transactions, AFinalizerHearsEveryEnd) {
  const auto finalizer = New<Finalizer>();
  Transaction t(document, "A");
  const auto options = t.GetFailureHandlingOptions();
  EXPECT_FALSE(options->GetTransactionFinalizer());
  EXPECT_THROW(options->SetTransactionFinalizer(nullptr), ArgumentNullException);
  EXPECT_EQ(options->SetTransactionFinalizer(finalizer)->SetClearAfterRollback(true), options);
  EXPECT_EQ(options->GetTransactionFinalizer(), Ref<ITransactionFinalizer>(finalizer));
  EXPECT_FALSE(t.GetFailureHandlingOptions()->GetClearAfterRollback()) << "a copy, until it is given back";
  t.Start();
  t.Commit(options);
  // The commit before was given its options directly. From here on t holds them itself, so that
  // the plain RollBack and the group's end reach the finalizer too.
  t.SetFailureHandlingOptions(options);
  t.Start("B");
  // Renamed while open: the finalizer hears the name valid at the end, C, not the B it was started
  // with.
  t.SetName("C");
  t.RollBack();
  {
    TransactionGroup around(document, "around");
    around.Start();
    // Start without a name keeps C, which explains the third entry in the expected text.
    t.Start();
  }  // which takes the open transaction with it
  EXPECT_EQ(finalizer->heard, "committed A; rolled back C; rolled back C; ");
}

// Whatever an add-in does when it is called back, the document goes on in order.
TEST_F(Transactions, NobodyEndsOrClosesWhatIsStillAtWork) {
  const auto finalizer = New<Finalizer>();
  auto t = New<Transaction>(document, "busy");
  t->SetFailureHandlingOptions(t->GetFailureHandlingOptions()->SetTransactionFinalizer(finalizer));
  int refused = 0;
  // Runs inside the finalizer's call, when closing the document or starting another transaction
  // has to be refused.
  finalizer->then = [&](const Ref<Document>& d) {
    EXPECT_TRUE(d->get_IsReadOnly());
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { d->Close(false); }).get_Message(),
              "Close is temporarily disabled.");
    EXPECT_THROW(host.closeDocument(d->native()), InvalidOperationException);
    EXPECT_THROW(Transaction(d, "more").Start(), InvalidOperationException);
    // Disposes the very transaction that is calling back; its Commit must still return Committed
    // afterwards.
    t->Dispose();
    // Counted right before the throw, so the 1 expected below shows that the callback got this
    // far, and just once.
    ++refused;
    throw std::runtime_error("and then it fails");
  };
  t->Start();
  const Ref<Level> made = newLevel(7);
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed) << "the transaction stands, whatever its finalizer does";
  EXPECT_EQ(refused, 1);
  EXPECT_TRUE(lives(made));
  EXPECT_FALSE(document->get_IsReadOnly());
  EXPECT_NE(host.journal.back().find("and then it fails"), std::string::npos);
}

// An updater that does whatever the test puts into act. Set act before a level is added under its
// trigger, as an empty std::function throws when called. Each object makes fresh ids, so
// registrations do not collide.
struct Meddler : IUpdater {
  const Ref<UpdaterId> id = New<UpdaterId>(New<AddInId>(Guid::NewGuid()), Guid::NewGuid());
  std::function<void()> act;
  void Execute(const Ref<UpdaterData>&) override { act(); }
  Ref<UpdaterId> GetUpdaterId() override { return id; }
  ChangePriority GetChangePriority() override { return ChangePriority::Annotations; }
  String GetUpdaterName() override { return "Meddler"; }
  String GetAdditionalInformation() override { return ""; }
};

TEST_F(Transactions, AnUpdaterCannotEndTheTransactionThatCallsIt) {
  auto t = New<Transaction>(document, "busy");
  const auto meddler = New<Meddler>();
  const auto begin = [&] {
    UpdaterRegistry::RegisterUpdater(meddler);
    UpdaterRegistry::AddTrigger(meddler->id, New<ElementClassFilter>(typeOf<Level>()),
                                Element::GetChangeTypeElementAddition());
  };
  begin();
  int calls = 0;
  meddler->act = [&] {
    ++calls;
    EXPECT_THROW(t->Commit(), InvalidOperationException);
    EXPECT_THROW(t->RollBack(), InvalidOperationException);
    EXPECT_THROW(document->Close(false), InvalidOperationException);
    EXPECT_THROW(Transaction(document, "more").Start(), InvalidOperationException);
    EXPECT_EQ(thrownBy<ForbiddenForDynamicUpdateException>([&] { document->Save(); }).get_Message(),
              "Save may not be called during dynamic update.");
    t->Dispose();
  };
  t->Start();
  const Ref<Level> made = newLevel(7);
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(lives(made));
  t = New<Transaction>(document, "fails");
  // An int carries no message, so the journal falls back on a general text. The commit goes
  // through all the same.
  meddler->act = [] { throw 7; };
  t->Start();
  newLevel(8);
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(host.journal.back(),
            "Error: An updater has failed. \"Meddler\": An exception was thrown in the managed object. "
            "Settled by default: Disable the Updater.");
  // The failure above was settled by disabling the updater, so it is taken out and registered
  // again before the last part needs it.
  UpdaterRegistry::UnregisterUpdater(meddler->id);
  begin();
  // Held outside the callback, so that the sub-transaction is not ended by its own destructor when
  // act returns.
  Ref<SubTransaction> left;
  meddler->act = [&] {
    left = New<SubTransaction>(document);
    left->Start();
  };
  t->Start();
  newLevel(9);
  EXPECT_EQ(t->Commit(), TransactionStatus::Committed);
  EXPECT_EQ(left->GetStatus(), TransactionStatus::RolledBack) << "what it has left open is ended";
}

TEST_F(Transactions, AGroupThatIsRolledBackKeepsWhatCouldBeDoneAgain) {
  eng::ADocument& d = document->native();
  const Ref<Level> made = changed([&] { return newLevel(7); });
  d.undo();
  // An undone level waits to be redone. The first round of nested groups changes nothing; the
  // second commits a level in the inner group, which the outer rollback takes back. Neither round
  // may cost the redo.
  for (const bool change : {false, true}) {
    TransactionGroup outer(document, "outer"), inner(document, "inner");
    outer.Start();
    inner.Start();
    if (change) changed([&] { newLevel(8); });
    inner.Assimilate();
    outer.RollBack();
  }
  EXPECT_TRUE(d.redo());
  EXPECT_TRUE(lives(made));
  // Sets up a redo once more, this time for a change that stays and therefore has to discard it.
  d.undo();
  changed([&] { newLevel(9); });
  EXPECT_FALSE(d.redo()) << "a change of its own ends what could be done again";
}

TEST_F(Transactions, NobodyHasToUndoWhatHasChangedNothing) {
  const auto wall = changed([&] { return newWall(); });
  const std::vector<std::string> before = document->native().undoNames();
  // Of three transactions only the last may add an undo entry: pinning and unpinning cancel out,
  // the move by {} leads nowhere, but of the two new levels just the one at 12 is deleted again.
  changed([&] {
    wall->set_Pinned(true);
    document->Regenerate();
    wall->set_Pinned(false);
  });
  changed([&] { document->Move(wall, {}); });
  changed([&] { newLevel(9)->get_Document()->Delete(newLevel(12)); });
  EXPECT_EQ(document->native().undoNames().size(), before.size() + 1) << "one of the levels is there";
}

TEST_F(Transactions, UndoHasALimitThatSparesOpenGroups) {
  eng::ADocument& d = document->native();
  d.setUndoLimit(2);
  const auto times = [&](int count) {
    for (int i = 0; i < count; ++i) changed([&] { level->set_Pinned(!level->get_Pinned()); });
  };
  times(3);
  EXPECT_EQ(d.undoNames().size(), 2u);
  {
    TransactionGroup group(document, "group");
    group.Start();
    // The limit of 2 is not applied while the group is open: two older entries and five new ones
    // make 7.
    times(5);
    EXPECT_EQ(d.undoNames().size(), 7u);
    group.RollBack();
  }
  // Three toggles pinned the level, and five more inside the group unpinned it. Pinned again means
  // that the rollback reached all five, and the two older entries are still there to be undone.
  EXPECT_TRUE(level->get_Pinned()) << "all five are taken back";
  EXPECT_TRUE(d.undo() && d.undo());
  EXPECT_FALSE(d.undo());
}
