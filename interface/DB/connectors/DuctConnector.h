// Where a family is joined to ducts.
#pragma once
#include "interface/DB/connectors/ConnectorElement.h"

namespace Vantrel::Tarsil::DB::Mechanical {

class DuctConnector : public DrawnConnector {
public:
  using DrawnConnector::DrawnConnector;
  DB::Domain get_Domain() const override;
  ConnectorProfileType get_Shape() const override;
  double get_Width() const override;
  double get_Height() const override;
  double get_Radius() const override;

  DuctSystemType get_SystemType() const;
  void set_SystemType(DuctSystemType systemType);
  Ref<DuctConnector> get_LinkedConnector() const;  // where what flows in here comes out; null: nowhere
  void set_LinkedConnector(const Ref<DuctConnector>& otherConnector);
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
