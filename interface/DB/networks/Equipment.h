// Instances of families that belong to systems of ducts and pipes.
#pragma once
#include "interface/DB/connectors/MEPModel.h"

namespace Vantrel::Tarsil::DB::Mechanical {

class MechanicalEquipment : public MEPModel {
public:
  using MEPModel::MEPModel;
};
class MechanicalFitting : public MEPModel {
public:
  using MEPModel::MEPModel;
  DB::PartType get_PartType() const;  // as its family says
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
