// Systems of air and of water, and circuits: what belongs to one in the file, belongs to one here.
#include "engine/networks/systems.h"
#include <algorithm>
#include "engine/circuits/Panel.h"
#include "engine/connectors/joints.h"
#include "engine/document/names.h"
#include "engine/ifcexchange/ports.h"
#include "engine/ifcfile/words.h"
#include "engine/ifcimport/IFCFacts.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/parameters/parameters.h"
#include "engine/runs/classifications.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// --- what the file says of them

static std::string textTold(const IFCProperties& all, const char* set, BuiltInParameter id) {
  // A property the file lacks, or one whose value is no text, gives the empty text, so callers can
  // compare and look up without asking first.
  const auto* text = std::get_if<std::string>(findTold(all, set, id));
  return text ? *text : "";
}

// Gives UndefinedSystemClassification when neither a full name nor a word tells, and typeOfSystem
// then goes on to its next text.
static MEPSystemClassification classificationIn(const std::string& text, Domain domain) {
  using enum MEPSystemClassification;
  static constexpr IFCWord<MEPSystemClassification> words[]{{"supply air", SupplyAir},
                                                            {"supplyair", SupplyAir},
                                                            {"return air", ReturnAir},
                                                            {"extract", ReturnAir},
                                                            {"exhaust", ExhaustAir},
                                                            {"cold water", DomesticColdWater},
                                                            {"coldwater", DomesticColdWater},
                                                            {"hot water", DomesticHotWater},
                                                            {"hotwater", DomesticHotWater},
                                                            {"sanitary", Sanitary},
                                                            {"sewage", Sanitary},
                                                            {"waste", Sanitary},
                                                            {"drain", Sanitary},
                                                            {"vent", Vent},
                                                            {"sprinkler", FireProtectWet},
                                                            {"fire", FireProtectWet},
                                                            {"heating supply", SupplyHydronic},
                                                            {"heating return", ReturnHydronic},
                                                            {"hydronic supply", SupplyHydronic},
                                                            {"hydronic return", ReturnHydronic},
                                                            {"supply", SupplyAir},
                                                            {"return", ReturnAir}};
  // A full name of a classification goes before the words above, whatever its letters' case, and
  // counts only within the domain asked for.
  for (const ClassificationInfo& info : getClassifications())
    if (info.domain == domain && inSmallLetters(text) == inSmallLetters(info.name)) return info.id;
  // Words alone can mean air or water. The bare "supply" stands for SupplyAir here, so this test
  // lets it through only where SupplyAir is of the given domain.
  const auto flowsThere = [&](MEPSystemClassification id) { return find(id)->domain == domain; };
  return meaningIn(text, words, flowsThere).value_or(UndefinedSystemClassification);
}

// --- air and water

// Its own type, or the first one for what it carries.
static const QynSystemType* typeOfSystem(IFCImport& in, const IFCAnyHandle& group, Domain domain) {
  using enum MEPSystemClassification;
  // Sources are asked from the surest to the vaguest: the classification written as a property,
  // then the type's name, the group's own name and its description. The first that tells something
  // decides.
  const std::string typeName = in.from.textOf(group, "ObjectType");
  const std::string className = textTold(in.from.getProperties(group), kSystemSet, QYN_SYSTEM_CLASSIFICATION_PARAM);
  // The value left by {} has to be UndefinedSystemClassification, for the loop over the texts
  // reads them only while that is what it finds.
  MEPSystemClassification carries{};
  for (const ClassificationInfo& info : getClassifications())
    if (className == info.name) carries = info.id;
  for (const std::string& text : {typeName, in.from.textOf(group, "Name"), in.from.textOf(group, "Description")})
    if (carries == UndefinedSystemClassification) carries = classificationIn(text, domain);
  // With nothing told, the domain still separates air from water, so some type can be looked for.
  if (carries == UndefinedSystemClassification) carries = domain == Domain::DomainHvac ? OtherAir : OtherPipe;
  // The score is -1 for a type that carries something else, 0 for one that carries the right thing
  // and 1 if its name agrees as well. A matching name alone does not make up for a wrong
  // classification.
  const auto suits = [&](const QynSystemType& type) {
    return type.classification == carries ? int(type.name == typeName) : -1;
  };
  const bool isOurs = !className.empty();  // else the name of its type can be any text
  return in.types.called<QynSystemType>(isOurs ? typeName : "", suits);
}

// A connector of what was in the group, and its port.
struct IFCServices::Member {
  const Element* owner;
  int number;
  const IFCPort* port;  // null: the file has none
  // Looks the connector up again at each call and dereferences the result, so the owner must still
  // have a connector of that number.
  const Connector& get() const { return *Connector::find(*owner, number); }
};
// Gives one entry for each connector, not for each product: a product with three connectors comes
// three times. Products that were not made, or whose element has no connectors, are left out.
std::vector<IFCServices::Member> IFCServices::membersOf(const IFCAnyHandle& group) const {
  std::vector<Member> members;
  for (const IFCAnyHandle& product : from_.getMembers(group)) {
    const Element* e = in_.ledger.findMade<Element>(product);
    const ConnectorOwner* owner = e ? ConnectorOwner::find(*e) : nullptr;
    if (!owner) continue;
    for (const Connector& c : owner->getConnectors()) {
      const std::span<const IFCPort> own = ports_.of(product);
      // Numbers are compared only among the ports of this product, so equal numbers on other
      // products cannot be mixed up. A port that connectors_ does not know is passed over.
      const auto port = std::ranges::find_if(own, [&](const IFCPort& p) {
        const auto known = connectors_.find(p.handle);
        return known != connectors_.end() && known->second.number == c.number;
      });
      // The pointer leads into the storage behind the span, so a Member must not outlive that.
      members.push_back({e, c.number, port == own.end() ? nullptr : &*port});
    }
  }
  return members;
}

// Some files say it of each connector. Else whatever can be in it is.
static bool isIn(const IFCPort* port, const std::string& group) {
  // A port that tells other things but no system name belongs only to a group without a name. Told
  // "Supply 1", it is in the group "Supply 1" and not in "Supply 2"; with no port or nothing told,
  // it is in both.
  const auto told = port ? port->valueOf<std::string>(QYN_SYSTEM_NAME_PARAM) : std::nullopt;
  return port && !port->told.empty() ? told.value_or("") == group : true;
}

// Makes one system from a group: the first part that fits settles the domain and so the type, then
// the connectors join one by one, and the whole is tested at the end.
ElementId IFCServices::addSystem(const IFCAnyHandle& group) {
  const std::vector<Member> members = membersOf(group);
  const std::string name = from_.textOf(group, "Name");
  const auto isPart = [&](const Member& m) {
    const bool flows = m.get().domain == Domain::DomainHvac || m.get().domain == Domain::DomainPiping;
    return flows && endsNetworks(*m.owner) && isIn(m.port, name);
  };
  // The type must be known before the system can be made, and it hangs on the domain. In a group
  // that mixes ducts and pipes, whichever comes first here decides.
  const auto first = std::ranges::find_if(members, isPart);
  if (first == members.end()) throw InvalidOperationException("It serves nothing that is there.");
  const QynSystemType* type = typeOfSystem(in_, group, first->get().domain);
  if (!type) return {};
  const auto& system = document_.at<QynSystem>(createSystem(document_, *type));
  if (!name.empty()) {
    document_.edit(system)->name = name;
    makeNameUnique(system);
  }
  for (const Member& m : members) {
    // What the file says of a connector goes before what the system would accept by itself: a told
    // one is not tested against the type's domain, nor by suits. An untold one must pass both.
    const bool isTold = m.port && !m.port->told.empty();
    if (!isPart(m) || (!isTold && m.get().domain != type->getDomain())) continue;
    // A connector that has a system already keeps it when it would be a mere member. This does not
    // hold back the one that feeds.
    const bool isFree = getSystemId(*m.owner, m.number) == ElementId();
    // Told connectors feed if their port has the base element parameter. Others feed if they suit
    // as base but not as member, and only while there is no base yet, so the first such one stays.
    const bool feeds = isTold ? bool(m.port->find(QYN_SYSTEM_BASE_ELEMENT_PARAM))
                              : !system.suits(*m.owner, m.get(), false) && system.suits(*m.owner, m.get(), true) &&
                                    !system.getBaseEquipment();
    if (feeds) document_.edit(system)->base = {m.owner->id(), m.number};
    else if (isFree && (isTold || system.suits(*m.owner, m.get(), false))) setSystemId(*m.owner, m.number, system.id());
  }
  // Asked after the loop, since a system has its members and its base only then.
  if (!system.isValid()) throw InvalidOperationException("It serves nothing that is there.");
  return system.id();
}

// --- circuits

void IFCServices::importPanels() {
  for (const auto& [product, made] : in_.ledger.made()) {
    const Element* e = document_.find(made);
    if (!e || !Panel::is(*e)) continue;
    in_.ledger.attempt([&, &product = product] {
      // The told values go in before PanelData is read below, as the panel's name is among them
      // and serves as a key.
      takeTold(
          *e, from_.getProperties(product), kCircuitSet,
          {QYN_ELEC_PANEL_NAME, QYN_ELEC_CIRCUIT_PREFIX, QYN_ELEC_CIRCUIT_PREFIX_SEPARATOR,
           QYN_ELEC_PANEL_CONFIGURATION_PARAM, QYN_ELEC_MAX_POLE_BREAKERS, QYN_FAMILY_CONTENT_DISTRIBUTION_SYSTEM});
      // Circuits can point to their panel by its GlobalId or by its name. If two panels are both
      // named "LP1", try_emplace leaves the name with the first, while their own GlobalIds still
      // lead to each of them.
      panels_[from_.textOf(product, "GlobalId")] = e->id();
      if (const std::string name = PanelData::of(*e).name; !name.empty()) panels_.try_emplace(name, e->id());
      return e->id();
    });
  }
}

// A breaker on which nothing hangs. It carries power, unless the file says something else.
static const QynElectricalSystem* addSpare(ADocument& document, const std::string& carries, const IFCProperties& told) {
  using enum ElectricalSystemType;
  // The document owns what is added here, so the pointer returned at the end outlives this Edit.
  const Edit<QynElectricalSystem> made = document.add<QynElectricalSystem>();
  for (const auto other : {Data, Telephone, Security, FireAlarm, NurseCall, Controls, Communication})
    if (nameOf(other) == carries) made->systemType = other;
  // Without a number of poles it has one. Others are brought into the range from 1 to 3: 0 becomes
  // 1, and 4 becomes 3.
  const auto* poles = std::get_if<int>(findTold(told, kCircuitSet, QYN_ELEC_NUMBER_OF_POLES));
  made->poles = std::clamp(poles ? *poles : 1, 1, 3);
  return &*made;
}

// The panel goes in and out: one that the caller knows stays, and a null one is filled with the
// first board found among the members. Null comes back when no member can join.
const QynElectricalSystem* IFCServices::addServing(const IFCAnyHandle& group, const Element*& panel) {
  const std::string name = from_.textOf(group, "Name");
  const QynElectricalSystem* circuit = nullptr;
  // Holds the owners that have joined, so a thing with several electrical connectors is served
  // once by this circuit.
  std::set<const Element*> served;
  for (const Member& m : membersOf(group)) {
    if (m.get().domain != Domain::DomainElectrical || served.contains(m.owner)) continue;
    const bool isTold = m.port && m.port->find(QYN_SYSTEM_NAME_PARAM);
    if (!isTold && Panel::is(*m.owner)) {  // others put their boards into the circuits that these feed
      if (!panel) panel = m.owner;
      continue;
    }
    // The parameter must hold an int, for std::get throws on anything else.
    const auto carries = ElectricalSystemType(std::get<int>(getValue(*m.owner, m.get(), QYN_ELEC_CIRCUIT_TYPE)));
    if (!isIn(m.port, name) || !QynElectricalSystem::canJoin(*m.owner, m.get(), carries)) continue;
    // The first member that can join brings the circuit into being, and with it what it carries.
    // Those after it have to suit that circuit.
    if (!circuit)
      circuit = document_.find<QynElectricalSystem>(QynElectricalSystem::create(*m.owner, m.get(), carries));
    else if (circuit->suits(*m.owner, m.get(), false)) setSystemId(*m.owner, m.number, circuit->id());
    else continue;
    // Reached only after joining. An owner whose connector was refused is not noted, so its next
    // connector still gets a try.
    served.insert(m.owner);
  }
  return circuit;
}

// Finds the panel, makes the circuit, connects the two and then takes over what the file tells.
// The panel may also come out of addServing, so it is tested again after that call.
ElementId IFCServices::addCircuit(const IFCAnyHandle& group) {
  const IFCProperties told = from_.getProperties(group);
  // A panel told as the base element of the system goes first; the circuit's own panel property is
  // asked only if that leads nowhere.
  auto known = panels_.find(textTold(told, kSystemSet, QYN_SYSTEM_BASE_ELEMENT_PARAM));
  if (known == panels_.end()) known = panels_.find(textTold(told, kCircuitSet, QYN_ELEC_CIRCUIT_PANEL_PARAM));
  const Element* panel = known == panels_.end() ? nullptr : document_.find(known->second);
  const IFCHandles members = from_.getMembers(group);
  // A group whose single member is the very panel that feeds it has no load, so it becomes a
  // spare. With one lamp beside the panel, it goes through addServing.
  const bool isSpare = panel && members.size() == 1 && in_.ledger.findMade<Element>(members[0]) == panel;
  const QynElectricalSystem* circuit = isSpare ? addSpare(document_, from_.textOf(group, "ObjectType"), told)
                                               : addServing(group, panel);
  if (!circuit) throw InvalidOperationException("It serves nothing that is there.");
  if (panel && circuit->canBeFedBy(*panel)) circuit->selectPanel(*panel);
  takeTold(*circuit, told, kCircuitSet,
           {QYN_ELEC_CIRCUIT_START_SLOT, QYN_ELEC_CIRCUIT_NAME, QYN_ELEC_CIRCUIT_RATING_PARAM,
            QYN_ELEC_CIRCUIT_WIRE_TYPE_PARAM});
  if (!circuit->isValid()) throw InvalidOperationException("Its panel has no place for it.");
  // A name that merely repeats the circuit's number is not stored as a name of its own.
  const std::string name = from_.textOf(group, "Name");
  if (!name.empty() && circuit->getNumber() != name) document_.edit(*circuit)->name = name;
  return circuit->id();
}

// Panels come first, because addCircuit looks them up in panels_. The products themselves must
// have been made before this runs, as members are found through the ledger.
void IFCServices::importGroups() {
  importPanels();
  // In IFC, circuits and structural analysis models are kinds of IfcSystem too. So the latter are
  // left out here, and circuits are sent another way than air and water.
  for (const IFCAnyHandle& group : from_.all("IfcSystem"))
    if (!from_.file.isA(group, "IfcStructuralAnalysisModel"))
      in_.ledger.take(
          group, [&] { return from_.file.isA(group, "IfcElectricalCircuit") ? addCircuit(group) : addSystem(group); });
}

}  // namespace Vantrel::Engine
