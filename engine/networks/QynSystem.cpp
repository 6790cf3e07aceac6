#include "engine/networks/QynSystem.h"
#include "engine/connectors/joints.h"
#include "engine/networks/classifications.h"
#include "engine/networks/Flows.h"
#include "engine/networks/Replacements.h"
#include "engine/networks/ways.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// --- what its family says of a connector

template<class T>
static T valueOf(const Element& owner, const Connector& connector, BuiltInParameter ofAir, BuiltInParameter ofWater) {
  const ParameterValue value = getValue(owner, connector, connector.domain == Domain::DomainHvac ? ofAir : ofWater);
  return std::holds_alternative<int>(value) ? T(std::get<int>(value)) : T();
}
MEPSystemClassification classificationOf(const Element& owner, const Connector& connector) {
  return valueOf<MEPSystemClassification>(owner, connector, QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM,
                                          QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM);
}

bool QynSystem::suits(const Element& owner, const Connector& connector, bool asBase) const {
  using enum FlowDirectionType;
  const ClassificationInfo* own = find(getClassification());
  if (!own || connector.domain != own->domain) return false;
  const MEPSystemClassification carried = classificationOf(owner, connector);
  if (carried != own->id && carried != MEPSystemClassification::Global) return false;
  const auto way = valueOf<FlowDirectionType>(owner, connector, QYN_DUCT_FLOW_DIRECTION_PARAM,
                                              QYN_PIPE_FLOW_DIRECTION_PARAM);
  const FlowDirectionType wanted = !asBase || own->toMembers == Bidirectional ? own->toMembers
                                   : own->toMembers == In                     ? Out
                                                                              : In;
  return way == Bidirectional || wanted == Bidirectional || way == wanted;
}

// --- whose a connector is

namespace {
// The default systems, by what they carry.
class DefaultSystems final : public Overview {
  std::map<MEPSystemClassification, ElementId> byClass_;
public:
  explicit DefaultSystems(ADocument& document) : Overview(classOf<QynSystem>()) {
    document.elements().each(classOf<QynSystem>(), [&](const Element& e) { changed(e); });
  }
  void changed(const Element& e) override {
    const auto& system = static_cast<const QynSystem&>(e);
    if (system.isDefault) byClass_[system.getClassification()] = e.id();
    else gone(e);
  }
  void gone(const Element& e) override {
    std::erase_if(byClass_, [&](const auto& known) { return known.second == e.id(); });
  }
  ElementId of(MEPSystemClassification carried) const {
    const auto known = byClass_.find(carried);
    return known == byClass_.end() ? ElementId() : known->second;
  }
};
}  // namespace

const QynSystem* findFedBy(const ADocument& document, const ConnectorId& base) {
  const QynSystem* fed = nullptr;
  document.elements().eachUser(base.ownerId, classOf<QynSystem>(), [&](const Element& e, const Field&) {
    const auto& system = static_cast<const QynSystem&>(e);
    if (system.base == base && (!fed || e.id() < fed->id())) fed = &system;
  });
  return fed;
}

const QynSystem* findSystem(const Element& owner, int number) {
  ADocument& document = owner.document();
  const Connector* connector = Connector::find(owner, number);
  if (!connector) return nullptr;
  if (const auto* named = document.find<QynSystem>(getSystemId(owner, number))) return named;
  if (connector->domain == Domain::DomainElectrical) return nullptr;
  if (const QynSystem* fed = findFedBy(document, {owner.id(), number})) return fed;
  if (!endsNetworks(owner)) return findSystemOf(owner);
  return document.find<QynSystem>(document.overview<DefaultSystems>().of(classificationOf(owner, *connector)));
}

const QynSystem* findSystemOf(const Element& runOrFitting) {
  return runOrFitting.document().overview<Flows>().findSystem(runOrFitting);
}

// --- its members

const Element* QynSystem::getBaseEquipment() const {
  const Element* equipment = document().find(base.ownerId);
  return equipment && Connector::find(*equipment, base.number) ? equipment : nullptr;
}

static void addMembers(std::vector<ConnectorId>& members, const Element& owner, const QynSystem& system) {
  for (const Connector& c : ConnectorOwner::find(owner)->getConnectors())
    if (findSystem(owner, c.number) == &system && !(system.base == ConnectorId{owner.id(), c.number}))
      members.push_back({owner.id(), c.number});
}
std::vector<ConnectorId> QynSystem::getMembers() const {
  std::vector<const Element*> owners;
  const auto add = [&](const Element& e) { owners.push_back(&e); };
  if (isDefault) eachEndOfNetworks(document(), add);
  else document().elements().eachUser(id(), [&](const Element& user, const Field&) { add(user); });
  std::vector<ConnectorId> members;
  for (const Element* owner : owners)
    if (ConnectorOwner::find(*owner)) addMembers(members, *owner, *this);
  const auto key = [](const ConnectorId& c) { return std::pair(c.ownerId, c.number); };
  std::sort(members.begin(), members.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
  members.erase(std::unique(members.begin(), members.end()), members.end());
  return members;
}
std::vector<ElementId> QynSystem::getMemberOwners() const {
  std::vector<ElementId> owners;
  for (const ConnectorId& c : getMembers())
    if (owners.empty() || !(owners.back() == c.ownerId)) owners.push_back(c.ownerId);
  return owners;
}

bool QynSystem::holds(const Element& member) const { return getBaseEquipment() && leadsTo(document(), base, member); }

Err QynSystem::removeMembers(const std::vector<ElementId>& owners) const {
  if (isDefault) return Err::Failed;
  for (const ConnectorId& c : getMembers())
    if (std::find(owners.begin(), owners.end(), c.ownerId) != owners.end())
      setSystemId(*document().find(c.ownerId), c.number, {});
  return Err::None;
}

// From now on, what replaces its things takes their places.
void QynSystem::regenerate(ADocument& document) const {
  if (!isDefault) document.overview<Replacements>();
}

static bool carriesSame(const QynSystem& system, const Element& owner, const Connector& c) {
  if (c.domain != system.getDomain()) return false;
  const MEPSystemClassification carried = classificationOf(owner, c);
  return carried == system.getClassification() || carried == MEPSystemClassification::Global;
}
const Connector* QynSystem::findHeir(const Element& member, int number) const {
  const Connector* old = Connector::find(member, number);
  if (old && carriesSame(*this, member, *old)) return old;
  for (const Connector& c : ConnectorOwner::find(member)->getConnectors())
    if (suits(member, c, false) && getSystemId(member, c.number) == ElementId()) return &c;
  return nullptr;
}
const Connector* QynSystem::findNewBase(const Element& equipment) const {
  const Connector* old = Connector::find(equipment, base.number);
  if (old && carriesSame(*this, equipment, *old)) return old;
  for (const Connector& c : ConnectorOwner::find(equipment)->getConnectors())
    if (suits(equipment, c, true)) return &c;
  return nullptr;
}

bool QynSystem::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  if (isDefault || (getBaseEquipment() && !goes(base.ownerId))) return false;
  const std::vector<ElementId> owners = getMemberOwners();
  return std::any_of(owners.begin(), owners.end(), [&](ElementId id) { return goes(id); });
}

}  // namespace Vantrel::Engine
