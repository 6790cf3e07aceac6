/*
 * Hands out a connector manager for the family instance behind the model, made anew on each call.
 */
#include "interface/DB/connectors/MEPModel.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::ConnectorManager> MEPModel::get_ConnectorManager() const {
  // engine(owner_) is there only to throw if the instance is gone; its result is dropped.
  return call([&] { return engine(owner_), New<DB::ConnectorManager>(owner_); });
}

}  // namespace Vantrel::Tarsil::DB
