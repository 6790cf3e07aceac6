/*
 * Works out to which system a connector belongs and, from that, what a system's members are.
 * Nothing here keeps a list of members: a connector names its system, feeds one, takes the one
 * that its joints lead to, or falls to the default one for what it carries. getMembers gathers
 * things that could belong and asks findSystem about their connectors; removal, copying and the
 * list of owners build on its sorted answer. When a thing is replaced, findHeir and findNewBase
 * choose the connector that goes on in its place.
 */
#include "engine/networks/QynSystem.h"
#include "engine/connectors/sayings.h"
#include "engine/networks/Flows.h"
#include "engine/networks/Replacements.h"
#include "engine/options/isBuilt.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/runs/classifications.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// --- what its family says of a connector

MEPSystemClassification classificationOf(const Element& owner, const Connector& connector) {
  return valueAt<MEPSystemClassification>(owner, connector, Saying::System);
}

// Domain and classification have to agree, then the direction of flow; a Global connector passes
// the second test, a Bidirectional one the third. The base stands at the other side of the flow,
// so its direction is turned round: where members take In, a base has to give Out, and one that
// says In is refused.
bool QynSystem::suits(const Element& owner, const Connector& connector, bool asBase) const {
  using enum FlowDirectionType;
  const ClassificationInfo* own = find(getClassification());
  if (!own || connector.domain != own->domain) return false;
  const MEPSystemClassification carried = classificationOf(owner, connector);
  if (carried != own->id && carried != MEPSystemClassification::Global) return false;
  const auto way = valueAt<FlowDirectionType>(owner, connector, Saying::FlowDirection);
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
    document.each<QynSystem>([&](const QynSystem& e) { changed(e); });
  }
  void changed(const Element& e) override {
    const auto& system = static_cast<const QynSystem&>(e);
    if (system.isDefault) byClass_[system.getClassification()] = e.id();
    else gone(e);
  }
  void gone(const Element& e) override {
    // Searched by id rather than by classification, since this also runs for systems that are no
    // default ones, and these must not remove the entry of the one that is.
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
    // Users are found by the owner alone, so systems fed by its other connectors come by as well.
    // The lowest id wins, whatever the order of the visits.
    if (system.base == base && (!fed || e.id() < fed->id())) fed = &system;
  });
  return fed;
}

// Into which somebody has put it, or that it feeds.
static const QynSystem* findChosen(const Element& owner, const Connector& c) {
  const ADocument& document = owner.document();
  if (const auto* named = document.find<QynSystem>(getSystemId(owner, c.number))) return named;
  // An electrical connector belongs only to the system that it names; circuits that it feeds do
  // not count here.
  return c.domain == Domain::DomainElectrical ? nullptr : findFedBy(document, {owner.id(), c.number});
}
static const QynSystem* findDefault(const Element& owner, const Connector& c) {
  ADocument& document = owner.document();
  if (c.domain == Domain::DomainElectrical) return nullptr;
  return document.find<QynSystem>(document.overview<DefaultSystems>().of(classificationOf(owner, c)));
}

const QynSystem* findOwnSystem(const Element& owner, int number) {
  const Connector* c = Connector::find(owner, number);
  const QynSystem* chosen = c ? findChosen(owner, *c) : nullptr;
  return c && !chosen ? findDefault(owner, *c) : chosen;
}
const QynSystem* findSystem(const Element& owner, int number) {
  const Connector* c = Connector::find(owner, number);
  const QynSystem* chosen = c ? findChosen(owner, *c) : nullptr;
  if (!c || chosen || c->domain == Domain::DomainElectrical) return chosen;
  // Unless one was chosen, a run or fitting has one system as a whole, whichever connector is
  // asked about.
  if (!endsNetworks(owner)) return findSystemOf(owner);
  const QynSystem* there = isJoined(owner, number) ? owner.document().overview<Flows>().findSystem(owner, number)
                                                   : nullptr;
  // The system beyond the joint counts only if it is no default one and could have this connector
  // as a member. Otherwise the connector falls to the default one for what it carries itself, not
  // for what the pipe carries.
  return there && !there->isDefault && there->suits(owner, *c, false) ? there : findDefault(owner, *c);
}

const QynSystem* findSystemOf(const Element& runOrFitting) {
  return runOrFitting.document().overview<Flows>().findSystem(runOrFitting);
}

bool isInUse(const Element& e) { return isBuilt(e, AllProjectPhases::getLastPhaseId(e.document())); }

// --- its members

const Element* QynSystem::getBaseEquipment() const {
  const Element* equipment = document().find(base.ownerId);
  return equipment && Connector::find(*equipment, base.number) ? equipment : nullptr;
}

static void addMembers(std::vector<ConnectorId>& members, const Element& owner, const QynSystem& system) {
  // findSystem can name the system for its base, too, by way of findFedBy, so that connector is
  // left out. The owner must have connectors: this is not tested here.
  for (const Connector& c : ConnectorOwner::find(owner)->getConnectors())
    if (findSystem(owner, c.number) == &system && !(system.base == ConnectorId{owner.id(), c.number}))
      members.push_back({owner.id(), c.number});
}
std::vector<ConnectorId> QynSystem::getMembers() const {
  std::vector<const Element*> owners;
  const auto add = [&](const Element& e) { owners.push_back(&e); };
  // These are candidates only, and one may come twice, as a user and by its joints. addMembers
  // tests their connectors, and sorting brings equal ones together, as unique drops only
  // neighbours.
  if (isDefault) eachEndOfNetworks(document(), add);
  else {
    document().elements().eachUser(id(), [&](const Element& user, const Field&) { add(user); });
    if (getDomain() != Domain::DomainElectrical) document().overview<Flows>().eachJoinedTo(*this, add);
  }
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
  // Members are sorted by owner, so a look at the last one is enough: (5,1), (5,2), (9,1) give 5
  // and 9.
  for (const ConnectorId& c : getMembers())
    if (owners.empty() || !(owners.back() == c.ownerId)) owners.push_back(c.ownerId);
  return owners;
}

bool QynSystem::holds(const Element& member) const { return getBaseEquipment() && leadsTo(document(), base, member); }

Err QynSystem::removeMembers(const std::vector<ElementId>& owners) const {
  if (isDefault) return Err::Failed;
  for (const ConnectorId& c : getMembers())
    if (std::find(owners.begin(), owners.end(), c.ownerId) != owners.end()) {
      const Element& owner = *document().find(c.ownerId);
      // The name goes first, because both questions below would otherwise answer with it.
      setSystemId(owner, c.number, {});
      if (findSystem(owner, c.number) != this) continue;  // it is still joined to the pipes of others
      if (const QynSystem* usual = findOwnSystem(owner, c.number)) setSystemId(owner, c.number, usual->id());
    }
  return Err::None;
}

// From now on, what replaces its things takes their places.
void QynSystem::regenerate(ADocument& document) const {
  if (!isDefault) document.overview<Replacements>();
}

// Less strict than suits: the direction of flow is left out, so a connector keeps its place even
// if it now flows the other way.
static bool carriesSame(const QynSystem& system, const Element& owner, const Connector& c) {
  if (c.domain != system.getDomain()) return false;
  const MEPSystemClassification carried = classificationOf(owner, c);
  return carried == system.getClassification() || carried == MEPSystemClassification::Global;
}
const Connector* QynSystem::findHeir(const Element& member, int number) const {
  const Connector* old = Connector::find(member, number);
  if (old && carriesSame(*this, member, *old)) return old;
  // Another connector is taken only while it names no system, so that nobody is pushed out.
  for (const Connector& c : ConnectorOwner::find(member)->getConnectors())
    if (suits(member, c, false) && getSystemId(member, c.number) == ElementId()) return &c;
  return nullptr;
}
const Connector* QynSystem::findNewBase(const Element& equipment) const {
  const Connector* old = Connector::find(equipment, base.number);
  if (old && carriesSame(*this, equipment, *old)) return old;
  // Whether the connector names a system already does not matter here: what feeds a system is
  // written at the system.
  for (const Connector& c : ConnectorOwner::find(equipment)->getConnectors())
    if (suits(equipment, c, true)) return &c;
  return nullptr;
}

// With its base and one of its members. Where nothing feeds it, as drains or outlets for data, all of them have to go:
// else each copied basin would begin a system.
bool QynSystem::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  const Element* equipment = getBaseEquipment();
  if (isDefault || (equipment && !goes(base.ownerId))) return false;
  bool staysOne = false;  // is soon found, as a rule, and then nobody needs to ask thousands of others
  const auto mayStay = [&](const Element& user) { return !staysOne && ConnectorOwner::find(user) && !goes(user.id()); };
  // For systems without a base, one member that stays settles it, without gathering all of them.
  // Merely referring to the system is not enough, so addMembers has to confirm it.
  if (!equipment)
    document().elements().eachUser(id(), nullptr, mayStay, [&](const Element& user, const Field&) {
      std::vector<ConnectorId> own;
      addMembers(own, user, *this);
      staysOne |= !own.empty();
    });
  if (staysOne) return false;
  // Members that belong only by their joints were not among those users, so the whole list is
  // still asked. With a base that goes, one member is enough; without, all are needed, and an
  // empty list is refused, since all_of would say yes to it.
  const std::vector<ElementId> owners = getMemberOwners();
  return equipment ? std::any_of(owners.begin(), owners.end(), goes)
                   : !owners.empty() && std::all_of(owners.begin(), owners.end(), goes);
}

}  // namespace Vantrel::Engine
