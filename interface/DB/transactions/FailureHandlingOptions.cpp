/*
 * Carries the options for handling failures between add-ins and the engine. Plain flags are stored
 * in the engine's options as they are. A finalizer or preprocessor written by an add-in is wrapped
 * in a bridge that implements the engine's interface, and the engine calls the add-in through it
 * when a transaction ends; the getters unwrap the bridge and return the add-in's own object.
 * Setters return the same options, so calls can be chained.
 */
#include "interface/DB/transactions/FailureHandlingOptions.h"
#include "engine/document/FailureHandlingOptions.h"
#include "engine/document/FailuresAccessor.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/failures/IFailuresPreprocessor.h"
#include "interface/DB/transactions/ITransactionFinalizer.h"

namespace Vantrel::Tarsil::DB {

// Stands in the engine for an add-in's finalizer. Each call wraps the engine's document for the
// add-in and goes through out, the way from the engine into add-in code.
class ITransactionFinalizerBridge final : public eng::ITransactionFinalizer, Bridge<DB::ITransactionFinalizer> {
public:
  using Bridge::Bridge;
  Ref<DB::ITransactionFinalizer> addInObject() const { return Ref(&object()); }
  void onCommitted(eng::ADocument& document, const std::string& transaction) override {
    out([&] { object().OnCommitted(Document::of(document), transaction); });
  }
  void onRolledBack(eng::ADocument& document, const std::string& transaction) override {
    out([&] { object().OnRolledBack(Document::of(document), transaction); });
  }
};

class IFailuresPreprocessorBridge final : public eng::IFailuresPreprocessor, Bridge<DB::IFailuresPreprocessor> {
public:
  using Bridge::Bridge;
  Ref<DB::IFailuresPreprocessor> addInObject() const { return Ref(&object()); }
  // The accessor is built around the engine's own one, and the add-in's answer goes back to the
  // engine as the result.
  FailureProcessingResult preprocessFailures(eng::FailuresAccessor& failures) override {
    return out([&] { return object().PreprocessFailures(New<FailuresAccessor>(failures)); });
  }
};

using Options = eng::FailureHandlingOptions;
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
        // Each call makes a new bridge, which takes the place of the one set before.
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
    // The cast gives null both when nothing is set and when the engine holds a finalizer that is
    // not a bridge; either way there is no add-in object to return.
    const auto* bridge = dynamic_cast<ITransactionFinalizerBridge*>(engine(this).transactionFinalizer.ptr());
    return bridge ? bridge->addInObject() : nullptr;
  });
}
Ref<IFailuresPreprocessor> FailureHandlingOptions::GetFailuresPreprocessor() const {
  return call([&]() -> Ref<IFailuresPreprocessor> {
    // As with the finalizer, a preprocessor that didn't come from an add-in is reported as null.
    const auto* bridge = dynamic_cast<IFailuresPreprocessorBridge*>(engine(this).failuresPreprocessor.ptr());
    return bridge ? bridge->addInObject() : nullptr;
  });
}

// --- of a transaction that ends

Ref<FailureHandlingOptions> FailuresAccessor::GetFailureHandlingOptions() const {
  // Returns a copy that the new object owns. Changing it has no effect on the ending transaction
  // until it is passed to SetFailureHandlingOptions.
  return call([&] {
    return New<FailureHandlingOptions>(
        Owner(new eng::FailureHandlingOptions(engine(this).getFailureHandlingOptions())));
  });
}
void FailuresAccessor::SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options) {
  set<&eng::FailuresAccessor::setFailureHandlingOptions>(this, ARG(options));
}

}  // namespace Vantrel::Tarsil::DB
