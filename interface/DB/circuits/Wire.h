// Wires as plans show them. A wire lies on the level of its plan.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Circuits.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class QynWireCurve;
}
namespace Vantrel::Tarsil::DB {
class ConnectorManager;
}
namespace Vantrel::Tarsil::DB::Electrical {

class Wire : public HostObject {
public:
  using Engine = Vantrel::Engine::QynWireCurve;
  using HostObject::HostObject;
  Electrical::WiringType get_WiringType() const;
  void set_WiringType(Electrical::WiringType wiringType);
  // So many conductors more than its circuit needs
  int get_HotConductorNum() const;
  void set_HotConductorNum(int number);
  int get_NeutralConductorNum() const;
  void set_NeutralConductorNum(int number);
  int get_GroundConductorNum() const;
  void set_GroundConductorNum(int number);
  Ref<DB::ConnectorManager> get_ConnectorManager() const;  // of its two ends
};
class WireSet : public TypedSet<WireSet, Wire, ById> {};
using WireSetIterator = WireSet::Iterator;

}  // namespace Vantrel::Tarsil::DB::Electrical
