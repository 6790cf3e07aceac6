// Instances of families that circuits serve.
#pragma once
#include "interface/DB/connectors/MEPModel.h"

namespace Vantrel::Tarsil::DB::Electrical {

class ElectricalEquipment : public MEPModel {
public:
  using MEPModel::MEPModel;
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
