// Systems of air and water.
#include "engine/networks/systems.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilyInstance.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/networks/base.h"
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/PipingSystem.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using enum DB::BuiltInCategory;

// Checks one connector against a system that already exists, since suits() has to ask it. The
// order matters: null comes first, as the owner is read from the connector right after.
static void requireMemberOf(const eng::QynSystem& system, const Ref<DB::Connector>& c) {
  const auto refuse = [](const char* why) { throw ArgumentException(why, "connectors", FunctionId::ofMember()); };
  if (!c) refuse("Each connector to be added can't be null.");
  const eng::Element& owner = engine(c->owner());
  const eng::QynSystem* before = eng::findOwnSystem(owner, c->key());
  // A place in a default system does not count as being used, so such a connector may be moved to
  // the new one.
  if (before && !before->isDefault) refuse("Some of the input connectors have been used.");
  if (!eng::cast<eng::FamilyInstance>(&owner)) refuse("The owner of each connector must be a family instance.");
  const DB::ElementId category = owner.getCategoryId();
  // Mechanical equipment is accepted in both domains. Besides it, air systems take duct terminals,
  // and any other domain takes plumbing fixtures.
  const bool isEquipment = category == OST_MechanicalEquipment;
  if (system.getDomain() == eng::Domain::DomainHvac) {
    if (!isEquipment && !(category == OST_DuctTerminal))
      refuse(
          "Some of the input connectors are not in elements of type 'Duct Terminal' or 'Mechanical Equipment', so "
          "they can't be added to the system.");
  } else if (!isEquipment && !(category == OST_PlumbingFixtures))
    refuse(
        "Some of the input connectors are not in elements of type 'Mechanical Equipment' or 'Plumbing Fixture', so "
        "they can't be added to the system");
  // Comes last, so the clearer messages about owner and category win over this general one.
  if (!system.suits(owner, engine(c), false))
    refuse("Some connectors can't match system with domain, system type or direction.");
}

template<class P, class T> static Ref<P> newSystem(const Ref<DB::Document>& in, const Ref<DB::Connector>& base,
                                                   const Ref<DB::ConnectorSet>& connectors, T carries, T other,
                                                   const char* typeName) {
  // A missing set and an empty one are told apart by the class of the exception.
  if (!connectors) throw ArgumentNullException("connectors", "Value cannot be null.", FunctionId::ofMember());
  if (connectors->get_IsEmpty())
    throw ArgumentException("There are no connectors in the set.", "connectors", FunctionId::ofMember());
  // Refuses a number that is no member of the enumeration, as well as the one member passed as
  // other. typeName is the argument name to report, as the template serves two enumerations.
  if (!isMember(carries) || carries == other) throw ArgumentOutOfRangeException(typeName, "", FunctionId::ofMember());
  eng::ADocument& document = engine(in);
  requireIn(document, base, "baseEquipmentConnector");
  requireIn(document, connectors, "connectors");
  return change(document, "Document regen failed.", [&] {
    // The conversion goes by number, so it relies on both enumerations giving the same value to
    // the same kind of system.
    const DB::ElementId typeId = eng::findSystemType(document, eng::MEPSystemClassification(int(carries)));
    if (typeId == DB::ElementId()) throw InvalidOperationException("System creation failed.", FunctionId::ofMember());
    const DB::ElementId made = eng::createSystem(document, document.at<eng::QynSystemType>(typeId));
    const auto& system = document.at<eng::QynSystem>(made);
    // Each connector is checked and then attached before the next one is looked at. A refusal at
    // the third therefore comes when two are already attached, and the exception leaves through
    // change().
    for (const Ref<DB::Connector>& c : connectors) {
      requireMemberOf(system, c);
      eng::setSystemId(engine(c->owner()), c->key(), made);
    }
    const Ref<DB::MEPSystem> wrapped = wrap<DB::MEPSystem>(&system);
    // The base connector is set after the members have been attached, and it does not go through
    // requireMemberOf.
    setBaseConnector(wrapped.ptr(), base);
    return as<P>(wrapped);
  });
}

// OtherAir is the member that newSystem refuses, although it belongs to the enumeration.
Ref<DB::Mechanical::MechanicalSystem> Document::NewMechanicalSystem(const Ref<DB::Connector>& baseEquipmentConnector,
                                                                    const Ref<DB::ConnectorSet>& connectors,
                                                                    DB::Mechanical::DuctSystemType ductSystemType) {
  return call([&] {
    return newSystem<DB::Mechanical::MechanicalSystem>(getDocument(), baseEquipmentConnector, connectors,
                                                       ductSystemType, DB::Mechanical::DuctSystemType::OtherAir,
                                                       "ductSysType");
  });
}
// Follows the same path as air systems, with OtherPipe as the refused member.
Ref<DB::Plumbing::PipingSystem> Document::NewPipingSystem(const Ref<DB::Connector>& baseEquipmentConnector,
                                                          const Ref<DB::ConnectorSet>& connectors,
                                                          DB::Plumbing::PipeSystemType pipingSystemType) {
  return call([&] {
    return newSystem<DB::Plumbing::PipingSystem>(getDocument(), baseEquipmentConnector, connectors, pipingSystemType,
                                                 DB::Plumbing::PipeSystemType::OtherPipe, "pipingSysType");
  });
}

}  // namespace Vantrel::Tarsil::Creation
