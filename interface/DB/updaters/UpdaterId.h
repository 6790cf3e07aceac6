#pragma once
#include "interface/core/Held.h"
#include "runtime/Guid.h"

namespace Vantrel::Engine {
class UpdaterId;
}
namespace Vantrel::Tarsil::DB {

class AddInId;

// Names an updater: the add-in that it belongs to, and a GUID of its own.
class UpdaterId : public Owning<Vantrel::Engine::UpdaterId> {
public:
  using Owning::Owning;
  UpdaterId(const Ref<AddInId>& addInId, const Guid& val);
  Guid GetGUID() const;
  Ref<AddInId> GetAddInId() const;
};

}  // namespace Vantrel::Tarsil::DB
