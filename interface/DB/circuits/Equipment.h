// Instances of families that circuits serve.
#pragma once
#include "interface/DB/connectors/MEPModel.h"

namespace Vantrel::Tarsil::DB::Electrical {

class DistributionSysType;

class ElectricalEquipment : public MEPModel {  // boards, transformers
public:
  using MEPModel::MEPModel;
  Ref<DistributionSysType> get_DistributionSystem() const;  // null: nobody has chosen one
  // One whose phases and voltages fit the equipment's own connector.
  void set_DistributionSystem(const Ref<DistributionSysType>& distributionSystem);
};
class LightingDevice : public MEPModel {
public:
  using MEPModel::MEPModel;
};
class LightingFixture : public MEPModel {
public:
  using MEPModel::MEPModel;
};

}  // namespace Vantrel::Tarsil::DB::Electrical
