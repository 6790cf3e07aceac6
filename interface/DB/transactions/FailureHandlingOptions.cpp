#include "interface/DB/transactions/FailureHandlingOptions.h"
#include "engine/document/FailureHandlingOptions.h"
#include "engine/document/FailuresAccessor.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/failures/IFailuresPreprocessor.h"
#include "interface/DB/transactions/ITransactionFinalizer.h"

namespace Vantrel::Tarsil::DB {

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
  FailureProcessingResult preprocessFailures(eng::FailuresAccessor& failures) override {
    return out([&] { return object().PreprocessFailures(New<FailuresAccessor>(failures)); });
  }
};

template<auto member, class T> static Ref<FailureHandlingOptions> with(FailureHandlingOptions* options, T value,
                                                                       const Exceptions::FunctionId& at = {}) {
  return call(
      [&] {
        engine(options).*member = value;
        return Ref(options);
      },
      at);
}

using Options = eng::FailureHandlingOptions;
Ref<FailureHandlingOptions> FailureHandlingOptions::SetForcedModalHandling(bool bFlag) {
  return with<&Options::forcedModalHandling>(this, bFlag);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetClearAfterRollback(bool bFlag) {
  return with<&Options::clearAfterRollback>(this, bFlag);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetDelayedMiniWarnings(bool bFlag) {
  return with<&Options::delayedMiniWarnings>(this, bFlag);
}
Ref<FailureHandlingOptions> FailureHandlingOptions::SetTransactionFinalizer(
    const Ref<ITransactionFinalizer>& finalizer) {
  return call(
      [&](const Ref<ITransactionFinalizer>& f) {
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
  return call([&] {
    return New<FailureHandlingOptions>(
        Owner(new eng::FailureHandlingOptions(engine(this).getFailureHandlingOptions())));
  });
}
void FailuresAccessor::SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options) {
  call([&](const auto& options) { engine(this).setFailureHandlingOptions(options); }, ARG(options));
}

}  // namespace Vantrel::Tarsil::DB
