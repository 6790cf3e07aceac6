// What add-ins implement. Whoever calls it gets any answer, or an exception; and meanwhile other members are called.
#pragma once
#include "fuzz/Caller.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/updaters/UpdaterRegistry.h"

namespace Vantrel::Tarsil {

// Each method first lets other members run through the caller, then gives a random answer. An
// exception from those members passes on to whoever called the add-in.
struct AnyAddIn : DB::IUpdater,
                  DB::IFailuresPreprocessor,
                  DB::IFailuresProcessor,
                  DB::IFamilyLoadOptions,
                  DB::ITransactionFinalizer {
  // Only referred to, so it must outlive each add-in made with it.
  Caller& caller;
  const Ref<DB::UpdaterId> id;
  explicit AnyAddIn(Caller& c, Ref<DB::UpdaterId> id) : caller(c), id(std::move(id)) {}

  template<class T> T answer() {
    caller.answerSomebody();
    return Any<T>::get(caller);
  }
  // Keeps what it was given before others are called, so that they can use it while the call still
  // runs.
  template<class T, class Given> T answer(const Ref<Given>& given) {
    caller.keep(given);
    return answer<T>();
  }

  // Nothing is given back here. The int is made and dropped, since there is no Any for void.
  void Execute(const Ref<DB::UpdaterData>& data) override { answer<int>(data); }
  // The same id each time, unlike the other answers, so it can still be known by it.
  Ref<DB::UpdaterId> GetUpdaterId() override { return id; }
  DB::ChangePriority GetChangePriority() override { return answer<DB::ChangePriority>(); }
  String GetUpdaterName() override { return answer<String>(); }
  String GetAdditionalInformation() override { return answer<String>(); }

  DB::FailureProcessingResult PreprocessFailures(const Ref<DB::FailuresAccessor>& failures) override {
    return answer<DB::FailureProcessingResult>(failures);
  }
  DB::FailureProcessingResult ProcessFailures(const Ref<DB::FailuresAccessor>& failures) override {
    return answer<DB::FailureProcessingResult>(failures);
  }
  void Dismiss(const Ref<DB::Document>& document) override { answer<int>(document); }

  bool OnFamilyFound(bool, bool& overwrites) override {
    // Set before the answer, so it has a value even if a member called meanwhile throws.
    overwrites = caller.isOne(2);
    return answer<bool>();
  }
  bool OnSharedFamilyFound(const Ref<DB::Family>& family, bool, DB::FamilySource& source, bool& overwrites) override {
    source = Any<DB::FamilySource>::get(caller);
    overwrites = caller.isOne(2);
    return answer<bool>(family);
  }

  void OnCommitted(const Ref<DB::Document>& document, const String&) override { answer<int>(document); }
  void OnRolledBack(const Ref<DB::Document>& document, const String&) override { answer<int>(document); }
};

}  // namespace Vantrel::Tarsil
