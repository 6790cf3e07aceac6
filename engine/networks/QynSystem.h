// What serves many places of a building together: the air of a fan, the water of a boiler, a circuit.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

using Tarsil::DB::MEPSystemClassification;

// It names the connector that feeds it. Its members name it, at their connectors: see OwnConnector::systemId.
class QynSystem : public ElementClass<QynSystem, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::QYN_SYSTEM_NAME_PARAM, Concerns::Nobody});
  FIELD(ConnectorId, base, {}, Link::Joins);  // invalid: nobody feeds it
  FIELD(bool, isDefault);                     // it has all that carries the same, until somebody puts it elsewhere

  virtual Domain getDomain() const { return Domain::DomainUndefined; }
  virtual MEPSystemClassification getClassification() const { return {}; }
  // Whether it can have such a connector: as a member, or as its base.
  virtual bool suits(const Element& owner, const Connector& connector, bool asBase) const;
  // Whether joints lead from its base to that member, which cannot leave it then.
  virtual bool holds(const Element& member) const;
  // When a thing was replaced: the connector that has the place of that one now, the same while it fits; and by which
  // it feeds the system. Null: none does.
  virtual const Connector* findHeir(const Element& member, int number) const;
  virtual const Connector* findNewBase(const Element& equipment) const;

  const Element* getBaseEquipment() const;         // null: nobody feeds it
  std::vector<ConnectorId> getMembers() const;     // ascending, as the next
  std::vector<ElementId> getMemberOwners() const;  // each once
  bool isEmpty() const { return getMembers().empty(); }
  bool isValid() const { return getBaseEquipment() || !isEmpty(); }
  // They belong to the default one again, which nobody can leave so.
  virtual Err removeMembers(const std::vector<ElementId>& owners) const;

  std::string getName() const override { return name; }
  bool canBeMoved() const override { return false; }
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;  // nobody can pick it
  void regenerate(ADocument& document) const override;
};

// To which system a connector belongs: the one into which somebody has put it, the one that it feeds, that to whose
// ducts or pipes it is joined, or the default one for what it carries. Of a run or a fitting, the one to which joints
// lead. Null: to none.
const QynSystem* findSystem(const Element& owner, int number);
// The same if it was joined to nothing: where that is a default one, it is free for others.
const QynSystem* findOwnSystem(const Element& owner, int number);
const QynSystem* findSystemOf(const Element& runOrFitting);
MEPSystemClassification classificationOf(const Element& owner, const Connector& connector);  // as its family says
// Whether what serves it counts it: not what is gone by now, nor an alternative that nobody has chosen.
bool isInUse(const Element& e);
const QynSystem* findFedBy(const ADocument& document, const ConnectorId& base);  // the eldest; null: none is

}  // namespace Vantrel::Engine
