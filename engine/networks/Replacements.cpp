/*
 * Keeps things joined and in their systems after they were replaced, by passing joints, systems
 * and bases to the connectors that match best. For things that are joined or can feed a system, it
 * remembers the connectors they had; changed compares these with the present ones and sets the
 * older state aside where the thing has become another. Then hold goes through the changed things:
 * it hands over joints first, mends the systems next, and last finds new bases for what they feed.
 * The former connectors are known only from that memory, so it has to be filled before a
 * replacement comes.
 */
#include "engine/networks/Replacements.h"
#include <set>
#include "engine/connectors/sayings.h"
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/QynSystem.h"
#include "engine/networks/refit.h"
#include "engine/runs/ways.h"
#include "foundation/hash.h"

namespace Vantrel::Engine {

static bool canFeed(const Element& e) {
  // A thing that feeds a system has no entry for that among its own connectors, as the system
  // notes its base. So such things are remembered even while nothing is joined to them.
  return endsNetworks(e) || e.getCategoryId() == BuiltInCategory::OST_ElectricalEquipment;
}

// --- what stands there

Replacements::Replacements(ADocument& document)
    : Holder(Turn::Replacements, classOf<FamilyInstance>()),
      document_(document) {
  document.each<FamilyInstance>([&](const FamilyInstance& e) {
    if (!e.ownConnectors.empty() || canFeed(e)) known_[e.id().get_IntegerValue()] = read(e);
  });
}

static int carriedBy(const Element& owner, const Connector& c) {
  const int said = valueAt<int>(owner, c, Saying::System);
  // For electrical connectors the kind of circuit stands in for the system type, so two types of
  // the same kind count as the same. The number means something only together with the domain.
  return c.domain == Domain::DomainElectrical ? int(kindOfCircuit(ElectricalSystemType(said))) : said;
}
// A fingerprint, compared for equality only. It covers the systems as well as the joints, so a
// thing that was merely put into another system no longer counts as joined as before.
static std::uint64_t jointsOf(const FamilyInstance& thing) {
  std::uint64_t sum = 1;
  const auto mix = [&](int v) { sum = mixed(sum, std::uint32_t(v)); };
  for (const OwnConnector& own : thing.ownConnectors) {
    mix(own.number), mix(own.systemId.get_IntegerValue());
    for (const ConnectorId& to : own.joined) mix(to.ownerId.get_IntegerValue()), mix(to.number);
  }
  return sum;
}

Replacements::Known Replacements::read(const FamilyInstance& thing) {
  Places places;
  for (const Connector& c : thing.getConnectors())
    places.push_back({c.number, c.domain, carriedBy(thing, c),
                      valueAt<int>(thing, c, BuiltInParameter::QYN_ELEC_NUMBER_OF_POLES), c.place.origin});
  std::shared_ptr<const Places>& ofType = ofTypes_[thing.typeId.get_IntegerValue()];
  // The list of a type is exchanged only if it differs, and what was read earlier holds on to the
  // older one. So equal pointers mean equal lists, which isOther relies on.
  if (!ofType || *ofType != places) ofType = std::make_shared<const Places>(std::move(places));
  const auto* symbol = document_.find<FamilySymbol>(thing.typeId);
  return {symbol ? symbol->familyId : ElementId(), ofType, jointsOf(thing)};
}

// A family that was loaded again keeps the numbers of what is left of it.
bool Replacements::isOther(const Known& before, const Known& now) {
  if (before.places == now.places || before.places->empty()) return false;  // nothing is known of what had no shape
  if (!(before.familyId == now.familyId)) return true;
  // Within a family, only a lost connector makes it another thing: 1, 2, 3 becoming 1, 2 does, 1,
  // 2 becoming 1, 2, 3 does not. Where a connector stands and how many poles it has do not count.
  return std::any_of(before.places->begin(), before.places->end(), [&](const Place& was) {
    return std::none_of(now.places->begin(), now.places->end(), [&](const Place& is) {
      return is.number == was.number && is.domain == was.domain && is.carries == was.carries;
    });
  });
}

void Replacements::changed(const Element& e) {
  const auto& thing = static_cast<const FamilyInstance&>(e);
  const int id = e.id().get_IntegerValue();
  if (thing.ownConnectors.empty() && !canFeed(e)) {
    if (!known_.empty()) known_.erase(id);
    return;
  }
  changed_.insert(e.id());
  Known now = read(thing);
  const auto [known, isNew] = known_.try_emplace(id, now);
  if (isNew) return;
  const Known before = std::exchange(known->second, std::move(now));
  // try_emplace keeps the oldest state: if a thing goes from A to B and then to C before hold
  // runs, its joints still date from A and have to be matched against that.
  if (isOther(before, known->second)) replaced_.try_emplace(id, before);
}
void Replacements::gone(const Element& e) {
  changed_.erase(e.id());
  known_.erase(e.id().get_IntegerValue());
  replaced_.erase(e.id().get_IntegerValue());
}

std::vector<ElementId> Replacements::hold(bool) {
  // Both are emptied before anything else, so that after an undo no older state is left over for a
  // later round.
  const kvx::set<ElementId> changed = std::exchange(changed_, {});
  const std::unordered_map<int, Known> replaced = std::exchange(replaced_, {});
  if (!document_.isModifiable()) return {};  // after an undo all fits as it did before
  for (const ElementId id : changed) {
    const auto* thing = document_.find<FamilyInstance>(id);
    if (!thing) continue;
    // Joints are taken over if they are the same as before the replacement, or if one of them does
    // not meet its partner. New joints that all meet are left as they are.
    const auto before = replaced.find(id.get_IntegerValue());
    // What came as a whole, as from a group or from others, has its joints where they belong already.
    if (before != replaced.end() && (before->second.joints == jointsOf(*thing) || !isMet(*thing)))
      takeOver(*thing, *before->second.places);
    keepSystems(*thing);
    if (canFeed(*thing)) feedOn(*thing);
  }
  return {};
}

// --- who takes over from whom

static bool isElectrical(const Connector& c) { return c.domain == Domain::DomainElectrical; }

// Electrical joints need no common place, only two connectors that exist. With no joints at all
// the answer is true.
bool Replacements::isMet(const FamilyInstance& thing) {
  for (const OwnConnector& own : thing.ownConnectors)
    for (const ConnectorId& to : own.joined) {
      const Connector* c = Connector::find(thing, own.number);
      const Element* other = thing.document().find(to.ownerId);
      const bool isThere = c && other && Connector::find(*other, to.number);
      if (!isThere || (!isElectrical(*c) && !meet(thing, own.number, to))) return false;
    }
  return true;
}

// 0: it carries the same; 1: it may, as what carries anything; 2: it carries something else.
static int howUnlike(Domain domain, int before, int now) {
  if (before == now) return 0;
  using enum MEPSystemClassification;
  const auto isAny = [](int carries) {
    const auto c = MEPSystemClassification(carries);
    return c == Global || c == OtherAir || c == OtherPipe || c == UndefinedSystemClassification;
  };
  // No electrical connector counts as carrying anything, so there a difference is always 2.
  return domain != Domain::DomainElectrical && (isAny(before) || isAny(now)) ? 1 : 2;
}

// Fittings carry whatever comes: theirs lead where the others do. Of all ways to join them, the one that bends and
// moves the fitting least.
static std::vector<Heir> heirsIn(const FamilyInstance& fitting) {
  struct End {
    int number;
    geo::Frame at;
    ConnectorProfileType shape;
  };
  // One holds the fitting's connectors, the other those of its neighbours, each under the number
  // that it is joined to now.
  std::vector<End> own, wanted;
  for (const Connector& c : fitting.getConnectors())
    own.push_back({c.number, fitting.placeOf(c), ConnectorAt{&fitting, c.number}.profile().shape});
  for (const OwnConnector& o : fitting.ownConnectors)
    for (const ConnectorId& to : o.joined)
      if (const Element* other = fitting.document().find(to.ownerId); other && Connector::find(*other, to.number)) {
        const ConnectorAt end{other, to.number};
        wanted.push_back({o.number, end.place(), end.profile().shape});
      }
  constexpr std::size_t kMost = 6;  // no fitting has more; for others the usual way will do
  // An empty answer sends findHeirs on to its general way. With six connectors, 720 orders are
  // tried.
  if (own.size() > kMost || wanted.size() > own.size()) return {};
  std::vector<std::size_t> order(own.size()), best;
  // next_permutation stops after the descending order, so only an ascending start goes through all
  // of them.
  for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
  double least = 1e300;
  do {
    double cost = 0;
    for (std::size_t i = 0; i < wanted.size(); ++i) {
      const End &mine = own[order[i]], &its = wanted[i];
      cost += distance(mine.at.origin, its.at.origin) + (mine.shape == its.shape ? 0 : 100);
      // Angles between the ways weigh most: if two neighbours point in opposite directions, their
      // product is -1; two connectors at a right angle have 0, and the difference costs 1000, as
      // much as ten wrong shapes.
      for (std::size_t j = 0; j < i; ++j)
        cost += 1000 * std::abs(dot(mine.at.z(), own[order[j]].at.z()) - dot(its.at.z(), wanted[j].at.z()));
    }
    // A later order has to be better by more than kNear, so near ties stay with the one found
    // earlier.
    if (cost < least - geo::kNear) least = cost, best = order;
  } while (std::next_permutation(order.begin(), order.end()));
  std::vector<Heir> heirs;
  for (std::size_t i = 0; i < wanted.size(); ++i) heirs.push_back({wanted[i].number, own[best[i]].number});
  return heirs;
}

std::vector<Heir> Replacements::findHeirs(const FamilyInstance& thing, const Places& before) const {
  if (isFitting(thing))
    if (std::vector<Heir> heirs = heirsIn(thing); !heirs.empty()) return heirs;
  const Places now = *known_.at(thing.id().get_IntegerValue()).places;
  std::set<int> used;
  // Only connectors in use need an heir: those with an entry here, and those that feed a system.
  for (const OwnConnector& own : thing.ownConnectors) used.insert(own.number);
  for (const QynSystem* system : document_.users<&QynSystem::base>(thing.id())) used.insert(system->base.number);
  // Compared by its fields in this order: likeness goes before nearness, and the numbers settle
  // ties.
  struct Pair {
    int unlike;
    double away;
    int number, heir;
    auto operator<=>(const Pair&) const = default;
  };
  std::vector<Pair> pairs;
  for (const Place& was : before) {
    if (!used.count(was.number)) continue;
    const auto isOfDomain = [&](const Place& p) { return p.domain == was.domain; };
    // The only connector of its domain takes over even if it carries something else.
    const bool isOnlyOne = std::count_if(now.begin(), now.end(), isOfDomain) == 1;
    // Likeness counts double, so that poles cannot outweigh it: the same kind of circuit with
    // other poles gives 1, another kind with the same poles 4. Distances are rounded to a
    // millionth, so that tiny differences do not decide.
    for (const Place& is : now)
      if (const int unlike = howUnlike(was.domain, was.carries, is.carries);
          isOfDomain(is) && (unlike < 2 || isOnlyOne || was.domain == Domain::DomainElectrical))
        pairs.push_back(
            {2 * unlike + (was.poles != is.poles), std::round(distance(was.at, is.at) * 1e6), was.number, is.number});
  }
  std::sort(pairs.begin(), pairs.end());
  std::vector<Heir> heirs;
  // The best pairs come first, and each old and each new connector is used once. So some of the
  // old ones may stay without an heir.
  for (const Pair& p : pairs)
    if (std::none_of(heirs.begin(), heirs.end(),
                     [&](const Heir& h) { return h.number == p.number || h.heir == p.heir; }))
      heirs.push_back({p.number, p.heir});
  return heirs;
}

static void tellOfLost(const Element& thing, const QynSystem& system) {
  if (system.getDomain() == Domain::DomainElectrical)
    thing.document().postFailure(FailureMessage(BuiltInFailures::ElectricityFailures::FamilyMismatchCircuitDisconnected)
                                     .setFailingElement(thing.id()));
}

// All at once: the right one may still be joined to something else.
void Replacements::takeOver(const FamilyInstance& thing, const Places& before) {
  std::vector<Heir> heirs = findHeirs(thing, before);
  const auto isNamed = [&](int number) {
    return std::any_of(heirs.begin(), heirs.end(), [&](const Heir& h) { return h.number == number; });
  };
  std::vector<ElementId> lost;
  // Without an heir, a joint would stay with whatever has its number now. Such numbers are entered
  // with -1, for nobody, and their neighbours are noted before handOver changes the joints.
  for (const OwnConnector& own : thing.ownConnectors)
    if (!isNamed(own.number) && Connector::find(thing, own.number)) {  // which is another one now
      for (const ConnectorId& to : own.joined) lost.push_back(to.ownerId);
      if (const auto* system = document_.find<QynSystem>(own.systemId)) tellOfLost(thing, *system);
      heirs.push_back({own.number, -1});
    }
  for (const QynSystem* system : document_.users<&QynSystem::base>(thing.id()))
    for (const Heir& h : heirs)
      if (h.number == system->base.number && h.heir >= 0 && h.heir != h.number) {
        document_.edit(*system)->base.number = h.heir;
        // One step only: with heirs 1 to 2 and 2 to 3, a base at 1 has to end at 2 and not go on
        // to 3.
        break;
      }
  // Connectors that keep their number had to stay in the list until here, or isNamed would have
  // counted them as lost.
  std::erase_if(heirs, [](const Heir& h) { return h.number == h.heir; });
  if (!heirs.empty()) handOver(thing, heirs);
  for (const ElementId id : lost)
    if (document_.find(id))
      document_.postFailure(FailureMessage(BuiltInFailures::ConnectorFailures::DisconnectedElements)
                                .setFailingElements({thing.id(), id}));
}

// --- the systems

void Replacements::keepSystems(const FamilyInstance& thing) const {
  struct Claim {
    const QynSystem* system;
    int number;
  };
  std::vector<Claim> open;  // all make room before they look for another place
  for (const OwnConnector& own : thing.ownConnectors)
    if (const auto* system = document_.find<QynSystem>(own.systemId))
      if (const Connector* c = Connector::find(thing, own.number); !c || system->findHeir(thing, own.number) != c)
        open.push_back({system, own.number});
  // findHeir passes over other connectors that name a system, so all claims are cleared before the
  // first is settled. Otherwise two systems could not change places.
  for (const Claim& claim : open) setSystemId(thing, claim.number, {});
  for (const Claim& claim : open) {
    const Connector* heir = claim.system->findHeir(thing, claim.number);
    if (heir) setSystemId(thing, heir->number, claim.system->id());
    else tellOfLost(thing, *claim.system);
    if (!heir || claim.system->getDomain() != Domain::DomainElectrical) continue;
    // A copy, because separate and join change the joints that are being walked.
    const Arr<OwnConnector> all = thing.ownConnectors;  // its wires go there, too
    for (const OwnConnector& own : all)
      if (own.number == claim.number)
        for (const ConnectorId& to : own.joined)
          if (const Element* wire = document_.find(to.ownerId); wire && Connector::find(*wire, to.number)) {
            separate(thing, own.number, *wire, to.number);
            join(thing, heir->number, *wire, to.number);
          }
  }
}

void Replacements::feedOn(const FamilyInstance& thing) const {
  // This starts from the number that takeOver may have set already. Where no connector will do,
  // the base stays as it is.
  for (const QynSystem* system : document_.users<&QynSystem::base>(thing.id()))
    if (const Connector* heir = system->findNewBase(thing); heir && heir->number != system->base.number)
      document_.edit(*system)->base.number = heir->number;
}

}  // namespace Vantrel::Engine
