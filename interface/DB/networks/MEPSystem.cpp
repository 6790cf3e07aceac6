/*
 * Puts connectors into systems and takes elements out, and says what a system serves and what
 * feeds it. A member is recorded by a system id set for its owner and key, while the base is kept
 * in the system itself as an owner id and a number. Hence setBaseConnector clears the member's
 * record as it writes the base. Remove makes its checks before change(), whereas Add and
 * setBaseConnector make most of theirs inside it.
 */
#include "interface/DB/networks/MEPSystem.h"
#include "engine/circuits/QynWireCurve.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/QynSystem.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/networks/base.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInCategory;

static const char* const kNoRegen = "Document regen failed.";

[[noreturn]] static void refuse(const char* why, const char* argName) {
  throw ArgumentException(why, argName, FunctionId::ofMember());
}
static const eng::Element& ownerOf(const Ref<Connector>& c) { return engine(c->owner()); }
// A connector in no system, or only in a default one, counts as free. The system to be filled is
// not compared, so a connector that already belongs to a system somebody made counts as used,
// whichever it is.
static bool isElsewhere(const Ref<Connector>& c) {  // in a system that somebody has made
  const eng::QynSystem* system = eng::findOwnSystem(ownerOf(c), c->key());
  return system && !system->isDefault;
}

Ref<DB::MEPSystem> Connector::get_MEPSystem() const {
  return call([&] { return engine(this), wrap<DB::MEPSystem>(eng::findSystemBehind(engine(owner()), key())); });
}

Ref<DB::ConnectorManager> MEPSystem::get_ConnectorManager() const {
  return call([&] { return engine(this), New<DB::ConnectorManager>(wrap<Element>(&engine(this))); });
}
Ref<ElementSet> MEPSystem::get_Elements() const {
  return call([&] { return list<ElementSet, Element>(documentOf(this), engine(this).getMemberOwners()); });
}
bool MEPSystem::get_IsDefaultSystem() const { return get<&eng::QynSystem::isDefault>(this); }
bool MEPSystem::get_IsValid() const { return get<&eng::QynSystem::isValid>(this); }
bool MEPSystem::get_IsEmpty() const { return get<&eng::QynSystem::isEmpty>(this); }

// --- its members

void MEPSystem::Add(const Ref<ConnectorSet>& connectors) {
  static const char* const name = "connectors";
  call(
      this,
      [&](const auto&) {
        if (connectors->get_IsEmpty()) return;
        change(this, kNoRegen, [&] {
          // Each connector is checked and written in the same pass. If the third is refused, two
          // have been written already, so all or none rests on change() taking them back.
          for (const Ref<Connector>& c : connectors) {
            // Must come before the other tests, which all reach through the connector to its
            // owner.
            if (!c) refuse("Each connector to be added can't be null.", name);
            if (isElsewhere(c)) refuse("Some connectors to be added into the system have been used.", name);
            // The last argument tells the part to be played: false for a member, as here, true for
            // the base, as in setBaseConnector.
            if (!engine(this).suits(ownerOf(c), engine(c), false))
              refuse("Some connectors can't match system with domain, system type or direction.", name);
            eng::setSystemId(ownerOf(c), c->key(), engine(this).id());
          }
        });
      },
      ARG(connectors));
}

void MEPSystem::Remove(const Ref<ElementSet>& elements) {
  static const char* const name = "elements";
  call(
      this,
      [&](const auto&) {
        const std::vector<ElementId> members = engine(this).getMemberOwners();
        // Only the numbers are compared, before any element is looked at: with 5 members, a set of
        // 5 is refused even if it holds strangers. A set of 6 different elements passes here, but
        // fails below, where one of them cannot be a member. An empty set for a system without
        // members is refused too, as 0 equals 0.
        if (elements->get_Size() == int(members.size()))
          refuse("The amount of elements to be removed should be less than elements contained in system.", name);
        for (const Ref<Element>& e : elements) {
          if (!e) refuse("At least one of the elements in the set is null.", name);
          if (engine(this).holds(engine(e)))
            refuse("The element cannot be removed because it has been connected to the base equipment.", name);
          // The binary search needs the members in ascending order of their ids, so
          // getMemberOwners has to give them sorted.
          if (!std::binary_search(members.begin(), members.end(), e->get_Id()))
            refuse("Some elements to be removed don't belong to this system.", name);
        }
        if (elements->get_IsEmpty()) return;
        // By now the whole set has been checked, so no refusal can come halfway. What
        // removeMembers returns is passed on to change().
        change(this, "Can't remove elements from system.", [&] { return engine(this).removeMembers(idsOf(elements)); });
      },
      ARG(elements));
}

// --- what feeds it

Ref<FamilyInstance> MEPSystem::get_BaseEquipment() const {
  return call([&] { return wrap<FamilyInstance>(engine(this).getBaseEquipment()); });
}
Ref<Connector> MEPSystem::get_BaseEquipmentConnector() const {
  return call([&]() -> Ref<Connector> {
    const eng::Element* equipment = engine(this).getBaseEquipment();
    // The connector is made anew at each call from the equipment and the number kept in base;
    // without equipment there is none.
    return equipment ? New<Connector>(wrap<Element>(equipment), engine(this).base.number) : nullptr;
  });
}

// What may feed a system depends on its domain. For air it must be mechanical equipment, for
// piping a plumbing fixture will do as well, and in other domains any family instance passes.
static void requireEquipment(const eng::Element& owner, Domain domain) {
  static const char* const noEquipment = "The owner of baseConnector must be of type 'mechanical equipment'.";
  const ElementId category = owner.getCategoryId();
  const bool isEquipment = category == OST_MechanicalEquipment;
  if (!eng::cast<eng::FamilyInstance>(&owner) || (domain == Domain::DomainHvac && !isEquipment))
    refuse(noEquipment, "baseConnector");
  if (domain == Domain::DomainPiping && !isEquipment && !(category == OST_PlumbingFixtures))
    refuse("The owner of baseConnector must be of type 'mechanical equipment' or 'plumbling fixture'", "baseConnector");
}

// Not static, since the setters of the system classes in other files call it. Null disconnects the
// equipment, and if there is none, it returns without opening a change.
void setBaseConnector(const MEPSystem* system, const Ref<Connector>& c) {
  const eng::QynSystem& own = engine(system);
  if (!c) {
    if (own.base.ownerId == ElementId()) return;
    return change(system, "Can't disconnect base equipment from the system.", [&] { edit(system)->base = {}; });
  }
  requireIn(own.document(), c, "baseConnector");
  const eng::ConnectorId base{ownerOf(c).id(), c->key()};
  const auto before = own.base;
  change(system, {"Set base connector failed.", kNoRegen}, [&] {
    // A connector that is the base already skips the test for use, so setting it again is not
    // refused on that ground.
    if (!(before == base) && isElsewhere(c)) refuse("The base connector has been used.", "baseConnector");
    requireEquipment(ownerOf(c), own.getDomain());
    if (!own.suits(ownerOf(c), engine(c), true))
      refuse("The base connector doesn't match the system type, domain or direction.", "baseConnector");
    // The empty id takes the connector out of the system it was a member of, such as a default
    // one, before it becomes the base.
    eng::setSystemId(ownerOf(c), c->key(), {});
    edit(system)->base = base;
  });
}

}  // namespace Vantrel::Tarsil::DB
