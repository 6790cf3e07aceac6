// Where a family is joined to pipes.
#pragma once
#include "interface/DB/connectors/ConnectorElement.h"

namespace Vantrel::Tarsil::DB::Plumbing {

class PipeConnector : public DrawnConnector {  // always round
public:
  using DrawnConnector::DrawnConnector;
  DB::Domain get_Domain() const override;
  ConnectorProfileType get_Shape() const override;
  double get_Width() const override;  // refuses, as does the next
  double get_Height() const override;
  double get_Radius() const override;

  PipeSystemType get_SystemType() const;
  void set_SystemType(PipeSystemType systemType);
  Ref<PipeConnector> get_LinkedConnector() const;  // where what flows in here comes out; null: nowhere
  void set_LinkedConnector(const Ref<PipeConnector>& otherConnector);
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
