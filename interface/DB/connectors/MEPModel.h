// What an instance of a family is to the services of the building.
#pragma once
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB::Electrical {
class ElectricalSystemSet;
}
namespace Vantrel::Tarsil::DB {

class MEPModel : public APIObject {
  Ref<FamilyInstance> owner_;
public:
  explicit MEPModel(Ref<FamilyInstance> owner) : owner_(std::move(owner)) {}
  const Ref<FamilyInstance>& getOwner() const { return owner_; }
  Ref<DB::ConnectorManager> get_ConnectorManager() const;
  Ref<Electrical::ElectricalSystemSet> get_ElectricalSystems() const;  // on which it is; of a panel also those it feeds
};

}  // namespace Vantrel::Tarsil::DB
