/*
 * Puts the add-in's transactions, sub-transactions and groups on top of the engine's undo scopes.
 * The three share the UndoScope template for starting, ending and asking for the state, and each
 * class adds only what it alone can do. Failure options travel as copies: read from a transaction
 * or a failures accessor, changed, then given back or handed along with Commit or RollBack. An
 * add-in's finalizer or preprocessor sits in these options inside a bridge, through which the
 * engine calls back into the add-in.
 */
#include "interface/DB/transactions/Transaction.h"
#include "engine/document/FailureHandlingOptions.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/UndoScope.h"
#include "interface/core/Bridge.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailuresAccessor.h"

namespace Vantrel::Tarsil::DB {

template<class Self> TransactionStatus UndoScope<Self>::Start() {
  return call([&] { return native().start(); });
}
template<class Self> TransactionStatus UndoScope<Self>::Commit() {
  return call([&] { return native().commit(); });
}
template<class Self> TransactionStatus UndoScope<Self>::RollBack() {
  return call([&] { return native().rollBack(); });
}
template<class Self> TransactionStatus UndoScope<Self>::GetStatus() const {
  return call([&] { return native().getStatus(); });
}
template<class Self> bool UndoScope<Self>::HasStarted() const {
  return call([&] { return native().hasStarted(); });
}
template<class Self> bool UndoScope<Self>::HasEnded() const {
  return call([&] { return native().hasEnded(); });
}
// The template's members are defined in this source file, so other files can link to them only for
// the scopes instantiated here. A further kind of scope needs its own line, or its Start, Commit
// and the rest stay undefined at link time.
template class UndoScope<Transaction>;
template class UndoScope<SubTransaction>;
template class UndoScope<TransactionGroup>;

Transaction::Transaction(const Ref<Document>& document) : UndoScope(make<eng::Transaction>(ARG(document))) {}
Transaction::Transaction(const Ref<Document>& document, const String& name)
    : UndoScope(make<eng::Transaction>(ARG(document), ARG(name))) {}
// The given name replaces the earlier one only if the start succeeds: with a transaction "outer"
// that is already open, Start("again") is refused and GetName still gives "outer".
TransactionStatus Transaction::Start(const String& name) {
  return call([&](const std::string& name) { return engine(this).start(name); }, ARG(name));
}
// The options go straight into this one end, so a finalizer in them hears this commit without
// SetFailureHandlingOptions being called first.
TransactionStatus Transaction::Commit(const Ref<FailureHandlingOptions>& options) {
  return call([&](const auto& options) { return engine(this).commit(options); }, ARG(options));
}
TransactionStatus Transaction::RollBack(const Ref<FailureHandlingOptions>& options) {
  return call([&](const auto& options) { return engine(this).rollBack(options); }, ARG(options));
}
void Transaction::SetName(const String& name) { set<&eng::Transaction::setName>(this, ARG(name)); }
String Transaction::GetName() const { return get<&eng::UndoScope::getName>(this); }
// The engine's options are copied and the copy is owned by the returned object, so two calls give
// two independent objects.
Ref<FailureHandlingOptions> Transaction::GetFailureHandlingOptions() const {
  return call([&] {
    return New<FailureHandlingOptions>(
        Owner(new eng::FailureHandlingOptions(engine(this).getFailureHandlingOptions())));
  });
}
// Options set here hold for later starts of the same transaction too, not just for the next end.
void Transaction::SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options) {
  set<&eng::Transaction::setFailureHandlingOptions>(this, ARG(options));
}

SubTransaction::SubTransaction(const Ref<Document>& document) : UndoScope(make<eng::Trial>(ARG(document))) {}

TransactionGroup::TransactionGroup(const Ref<Document>& document)
    : UndoScope(make<eng::TransactionGroup>(ARG(document))) {}
TransactionGroup::TransactionGroup(const Ref<Document>& document, const String& transGroupName)
    : UndoScope(make<eng::TransactionGroup>(ARG(document), ARG(transGroupName))) {}
TransactionStatus TransactionGroup::Start(const String& transGroupName) {
  return call([&](const std::string& name) { return engine(this).start(name); }, ARG(transGroupName));
}
// A further way to end a scope, which only groups have. Like Commit, it is refused while something
// started inside is still open.
TransactionStatus TransactionGroup::Assimilate() {
  return call([&] { return engine(this).assimilate(); });
}
void TransactionGroup::SetName(const String& name) { set<&eng::TransactionGroup::setName>(this, ARG(name)); }
String TransactionGroup::GetName() const { return get<&eng::UndoScope::getName>(this); }

// --- FailureHandlingOptions

class ITransactionFinalizerBridge final : public eng::ITransactionFinalizer, Bridge<DB::ITransactionFinalizer> {
public:
  using Bridge::Bridge;
  // Lets the options' getter return the very object that the add-in set, not the bridge around it.
  Ref<DB::ITransactionFinalizer> addInObject() const { return Ref(&object()); }
  // A finalizer that throws does not change the outcome: the commit stands and the message goes to
  // the journal.
  void onCommitted(eng::ADocument& document, const std::string& transaction) override {
    out([&] { object().OnCommitted(Document::of(document), transaction); });
  }
  // Reached not only through RollBack, but also when a group that is rolled back takes its open
  // transaction with it.
  void onRolledBack(eng::ADocument& document, const std::string& transaction) override {
    out([&] { object().OnRolledBack(Document::of(document), transaction); });
  }
};

class IFailuresPreprocessorBridge final : public eng::IFailuresPreprocessor, Bridge<DB::IFailuresPreprocessor> {
public:
  using Bridge::Bridge;
  Ref<DB::IFailuresPreprocessor> addInObject() const { return Ref(&object()); }
  // Unlike the finalizer's calls, this one has an answer, which out passes back to the engine as
  // the result of the processing.
  FailureProcessingResult preprocessFailures(eng::FailuresAccessor& failures) override {
    return out([&] { return object().PreprocessFailures(New<FailuresAccessor>(failures)); });
  }
};

using Options = eng::FailureHandlingOptions;
// The template argument is a data member of the engine's options here, where Transaction::SetName
// passes a member function; set takes both.
Ref<FailureHandlingOptions> FailureHandlingOptions::SetForcedModalHandling(bool bFlag) {
  set<&Options::forcedModalHandling>(this, ARG(bFlag));
  return Ref(this);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetClearAfterRollback(bool bFlag) {
  set<&Options::clearAfterRollback>(this, ARG(bFlag));
  return Ref(this);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetDelayedMiniWarnings(bool bFlag) {
  set<&Options::delayedMiniWarnings>(this, ARG(bFlag));
  return Ref(this);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetTransactionFinalizer(
    const Ref<ITransactionFinalizer>& finalizer) {
  return call(
      [&](const Ref<ITransactionFinalizer>& f) {
        // Each call makes a new bridge, which replaces the one held before. Null does not get past
        // ARG, so a finalizer can be exchanged here but not removed.
        engine(this).transactionFinalizer = RefPtr(new ITransactionFinalizerBridge(f));
        return Ref(this);
      },
      ARG(finalizer));
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetFailuresPreprocessor(
    const Ref<IFailuresPreprocessor>& preprocessor) {
  return call(
      [&](const Ref<IFailuresPreprocessor>& p) {
        engine(this).failuresPreprocessor = RefPtr(new IFailuresPreprocessorBridge(p));
        return Ref(this);
      },
      ARG(preprocessor));
}
bool FailureHandlingOptions::GetForcedModalHandling() const { return get<&Options::forcedModalHandling>(this); }
bool FailureHandlingOptions::GetClearAfterRollback() const { return get<&Options::clearAfterRollback>(this); }
bool FailureHandlingOptions::GetDelayedMiniWarnings() const { return get<&Options::delayedMiniWarnings>(this); }
Ref<ITransactionFinalizer> FailureHandlingOptions::GetTransactionFinalizer() const {
  return call([&]() -> Ref<ITransactionFinalizer> {
    // The field has the engine's interface type, so the bridge has to be recovered before the
    // add-in's object can be reached. An empty field and an implementation that is no bridge both
    // end in null.
    const auto* bridge = dynamic_cast<ITransactionFinalizerBridge*>(engine(this).transactionFinalizer.ptr());
    return bridge ? bridge->addInObject() : nullptr;
  });
}
Ref<IFailuresPreprocessor> FailureHandlingOptions::GetFailuresPreprocessor() const {
  return call([&]() -> Ref<IFailuresPreprocessor> {
    const auto* bridge = dynamic_cast<IFailuresPreprocessorBridge*>(engine(this).failuresPreprocessor.ptr());
    return bridge ? bridge->addInObject() : nullptr;
  });
}

// --- of a transaction that ends

Ref<FailureHandlingOptions> FailuresAccessor::GetFailureHandlingOptions() const {
  // A copy as well: what a preprocessor changes in it counts only after SetFailureHandlingOptions
  // on the accessor.
  return call([&] {
    return New<FailureHandlingOptions>(
        Owner(new eng::FailureHandlingOptions(engine(this).getFailureHandlingOptions())));
  });
}
void FailuresAccessor::SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options) {
  set<&eng::FailuresAccessor::setFailureHandlingOptions>(this, ARG(options));
}

}  // namespace Vantrel::Tarsil::DB
