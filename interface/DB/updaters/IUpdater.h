#pragma once
#include "interface/DB/updaters/UpdaterData.h"
#include "interface/DB/updaters/UpdaterId.h"
#include "runtime/ChangePriority.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {

// Implemented by add-ins that react to changes. Once it is registered and has triggers, it is called at the end of each
// transaction that concerns it, and its own changes belong to that transaction.
class IUpdater : public virtual Object {
public:
  virtual void Execute(const Ref<UpdaterData>& data) = 0;
  virtual Ref<UpdaterId> GetUpdaterId() = 0;
  virtual ChangePriority GetChangePriority() = 0;
  virtual String GetUpdaterName() = 0;
  virtual String GetAdditionalInformation() = 0;
};

}  // namespace Vantrel::Tarsil::DB
