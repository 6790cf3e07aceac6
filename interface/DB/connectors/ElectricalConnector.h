// Where a family is joined to wires.
#pragma once
#include "interface/DB/connectors/ConnectorElement.h"

namespace Vantrel::Tarsil::DB::Electrical {

class ElectricalConnector : public DrawnConnector {  // has no shape: all who ask for it are refused
public:
  using DrawnConnector::DrawnConnector;
  DB::Domain get_Domain() const override;
  ConnectorProfileType get_Shape() const override;
  double get_Width() const override;
  double get_Height() const override;
  double get_Radius() const override;

  ElectricalSystemType get_SystemType() const;
  void set_SystemType(ElectricalSystemType systemType);
};

}  // namespace Vantrel::Tarsil::DB::Electrical
