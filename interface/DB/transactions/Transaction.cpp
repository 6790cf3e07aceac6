#include "interface/DB/transactions/Transaction.h"
#include "engine/document/UndoScope.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/transactions/FailureHandlingOptions.h"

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
template class UndoScope<Transaction>;
template class UndoScope<SubTransaction>;
template class UndoScope<TransactionGroup>;

Transaction::Transaction(const Ref<Document>& document) : UndoScope(make<eng::Transaction>(ARG(document))) {}
Transaction::Transaction(const Ref<Document>& document, const String& name)
    : UndoScope(make<eng::Transaction>(ARG(document), ARG(name))) {}
TransactionStatus Transaction::Start(const String& name) {
  return call([&](const std::string& name) { return engine(this).start(name); }, ARG(name));
}
TransactionStatus Transaction::Commit(const Ref<FailureHandlingOptions>& options) {
  return call([&](const auto& options) { return engine(this).commit(options); }, ARG(options));
}
TransactionStatus Transaction::RollBack(const Ref<FailureHandlingOptions>& options) {
  return call([&](const auto& options) { return engine(this).rollBack(options); }, ARG(options));
}
void Transaction::SetName(const String& name) { set<&eng::Transaction::setName>(this, ARG(name)); }
String Transaction::GetName() const { return get<&eng::UndoScope::getName>(this); }
Ref<FailureHandlingOptions> Transaction::GetFailureHandlingOptions() const {
  return call([&] {
    return New<FailureHandlingOptions>(
        Owner(new eng::FailureHandlingOptions(engine(this).getFailureHandlingOptions())));
  });
}
void Transaction::SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options) {
  set<&eng::Transaction::setFailureHandlingOptions>(this, ARG(options));
}

SubTransaction::SubTransaction(const Ref<Document>& document) : UndoScope(make<eng::SubTransaction>(ARG(document))) {}

TransactionGroup::TransactionGroup(const Ref<Document>& document)
    : UndoScope(make<eng::TransactionGroup>(ARG(document))) {}
TransactionGroup::TransactionGroup(const Ref<Document>& document, const String& transGroupName)
    : UndoScope(make<eng::TransactionGroup>(ARG(document), ARG(transGroupName))) {}
TransactionStatus TransactionGroup::Start(const String& transGroupName) {
  return call([&](const std::string& name) { return engine(this).start(name); }, ARG(transGroupName));
}
TransactionStatus TransactionGroup::Assimilate() {
  return call([&] { return engine(this).assimilate(); });
}
void TransactionGroup::SetName(const String& name) { set<&eng::TransactionGroup::setName>(this, ARG(name)); }
String TransactionGroup::GetName() const { return get<&eng::UndoScope::getName>(this); }

}  // namespace Vantrel::Tarsil::DB
