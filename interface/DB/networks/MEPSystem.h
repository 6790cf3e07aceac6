// What serves many places of a building together: air, water, a circuit.
#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class QynSystem;
}
namespace Vantrel::Tarsil::DB {

class Connector;
class ConnectorManager;
class ConnectorSet;
class FamilyInstance;

class MEPSystem : public Element {
public:
  using Engine = Vantrel::Engine::QynSystem;
  using Element::Element;
  Ref<DB::ConnectorManager> get_ConnectorManager() const;  // has the connectors of its members
  Ref<ElementSet> get_Elements() const;                    // its members: what it serves. Read-only
  // Which feeds it; null: none does.
  Ref<FamilyInstance> get_BaseEquipment() const;
  Ref<Connector> get_BaseEquipmentConnector() const;
  // It has all that carries the same, until somebody puts it into another one.
  bool get_IsDefaultSystem() const;
  bool get_IsValid() const;  // something feeds it, or it serves somebody
  bool get_IsEmpty() const;
  // All of them or none. What its base leads to cannot be removed, nor can all.
  virtual void Add(const Ref<ConnectorSet>& connectors);
  virtual void Remove(const Ref<ElementSet>& elements);
};

}  // namespace Vantrel::Tarsil::DB
