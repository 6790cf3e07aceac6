// Where a family is joined to wires.
#pragma once
#include "interface/DB/connectors/ConnectorElement.h"

namespace Vantrel::Tarsil::DB::Electrical {

class ElectricalConnector : public ConnectorElement,
                            public IConnector {  // has no shape: all who ask for it are refused
public:
  using ConnectorElement::ConnectorElement;
  Ref<Transform> get_CoordinateSystem() const override;
  XYZ get_Origin() const override;
  DB::Domain get_Domain() const override;
  ConnectorProfileType get_Shape() const override;
  double get_Width() const override;
  double get_Height() const override;
  double get_Radius() const override;

  ElectricalSystemType get_SystemType() const;
  void set_SystemType(ElectricalSystemType systemType);
  bool get_IsPrimary() const;  // the one of its family that counts for the system
  void AssignAsPrimary();
};

}  // namespace Vantrel::Tarsil::DB::Electrical
