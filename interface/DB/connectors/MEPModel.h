// What an instance of a family is to the services of the building.
#pragma once
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB {

class MEPModel : public APIObject {
  Ref<FamilyInstance> owner_;
public:
  explicit MEPModel(Ref<FamilyInstance> owner) : owner_(std::move(owner)) {}
  const Ref<FamilyInstance>& getOwner() const { return owner_; }
  Ref<DB::ConnectorManager> get_ConnectorManager() const;
};

}  // namespace Vantrel::Tarsil::DB
