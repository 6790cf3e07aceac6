/*
 * Builds, for each product of an IFC file, the list of its ports with place, domain, flow
 * direction and profile, and the pairs that are joined. What the file tells comes first; gaps are
 * then filled from the body, from joined ports and from membership in systems. The steps in read
 * depend on each other, for each works on the lists that the ones before it left. The lookups at
 * the end use the same maps, which are filled by then.
 */
#include "engine/ifcplans/IFCPorts.h"
#include "engine/ifcexchange/ports.h"
#include "engine/ifcfile/words.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using geo::Trf, geo::Vec;

// The pointer leads into told, so it holds only as long as the port stays where it is and told is
// unchanged.
const ParameterValue* IFCPort::find(BuiltInParameter id) const {
  for (const IFCProperty& p : told)
    if (p.set == kConnectorSet && p.name == infoOf(id)->label) return &p.value;
  return nullptr;
}

// --- what they carry

static Domain domainIn(const std::string& text) {
  static constexpr IFCWord<Domain> words[]{{"cablecarrier", Domain::DomainCableTrayConduit},
                                           {"cable tray", Domain::DomainCableTrayConduit},
                                           {"conduit", Domain::DomainCableTrayConduit},
                                           {"duct", Domain::DomainHvac},
                                           {"airterminal", Domain::DomainHvac},
                                           {"damper", Domain::DomainHvac},
                                           {"pipe", Domain::DomainPiping},
                                           {"piping", Domain::DomainPiping},
                                           {"valve", Domain::DomainPiping},
                                           {"sanitary", Domain::DomainPiping},
                                           {"firesuppression", Domain::DomainPiping},
                                           {"pump", Domain::DomainPiping},
                                           {"lightfixture", Domain::DomainElectrical},
                                           {"outlet", Domain::DomainElectrical}};
  // No hit gives DomainUndefined, which callers take as a sign to ask the next source.
  return meaningIn(text, words, [](Domain) { return true; }).value_or(Domain::DomainUndefined);
}
// The first source that names a domain wins: the entity of the type, then the product's ObjectType
// and Name, and last the name of the type. So a type whose entity speaks of ducts outweighs a
// product whose Name speaks of pipes.
Domain domainOf(const IFCSource& from, const IFCAnyHandle& product) {
  const IFCAnyHandle type = from.getType(product);
  if (type.hasValue())
    if (const Domain domain = domainIn(std::string(from.file.entityOf(type).name)); domain != Domain::DomainUndefined)
      return domain;
  for (const char* const attribute : {"ObjectType", "Name"})
    if (const Domain domain = domainIn(from.textOf(product, attribute)); domain != Domain::DomainUndefined)
      return domain;
  return domainIn(from.textOf(type, "Name"));
}

// What is joined carries the same.
void IFCPorts::spreadDomains() {
  // These pointers lead into the vectors of ofProducts_, so nothing may be added to those or
  // sorted while this runs.
  std::map<IFCAnyHandle, IFCPort*> known;
  std::map<IFCAnyHandle, std::vector<IFCPort*>> beside;
  std::vector<IFCPort*> ahead;
  for (auto& [product, ports] : ofProducts_)
    for (IFCPort& p : ports) {
      known[p.handle] = &p;
      if (p.domain != Domain::DomainUndefined) ahead.push_back(&p);
    }
  // A joint counts only if both its ports were read, and it leads both ways.
  for (const auto& [a, b] : joints_)
    if (const auto one = known.find(a), other = known.find(b); one != known.end() && other != known.end())
      beside[a].push_back(other->second), beside[b].push_back(one->second);
  // A port enters the list once, with the domain it had or when it gets its first, so rings of
  // joints come to an end. A domain that is known is never replaced.
  while (!ahead.empty()) {
    // This refers to the port itself, not to the slot in the list, so it outlives the pop and the
    // pushes below.
    const IFCPort& port = *ahead.back();
    ahead.pop_back();
    for (IFCPort* other : beside[port.handle])
      if (other->domain == Domain::DomainUndefined) other->domain = port.domain, ahead.push_back(other);
  }
}

// --- where they are, and how large

static std::optional<Profile> profileToldBy(const IFCPort& port) {
  const auto shape = port.valueOf<double>(CONNECTOR_PROFILE_TYPE);
  // A radius counts if the shape is 0 or not told: 0.25 gives a round profile of 0.5 by 0.5.
  if (const auto radius = port.valueOf<double>(CONNECTOR_RADIUS); radius && (!shape || *shape == 0))
    return Profile{ConnectorProfileType::RoundProfile, 2 * *radius, 2 * *radius};
  const auto width = port.valueOf<double>(CONNECTOR_WIDTH), height = port.valueOf<double>(CONNECTOR_HEIGHT);
  if (!shape || !width || !height || (*shape != 1 && *shape != 2)) return {};
  return Profile{ConnectorProfileType(int(*shape)), *width, *height};
}

// The first relation that names a port decides its owner; later ones are passed over. The owner
// stays known even if the place can't be read, and then ownerOf answers while find gives null.
void IFCPorts::add(IFCSource& from, const IFCAnyHandle& port, const IFCAnyHandle& product) {
  if (!from.file.isA(port, "IfcDistributionPort") || !owners_.try_emplace(port, product).second) return;
  IFCPort made{.handle = port, .name = from.textOf(port, "Name"), .place = {}};
  try {
    made.place = from.getPlace(port);
  } catch (const ApplicationException&) { return; }  // it is lost
  made.domain = domainCalled(from.textOf(port, "ObjectType"));
  if (made.domain == Domain::DomainUndefined) made.domain = domainIn(from.textOf(port, "ObjectType"));
  if (made.domain == Domain::DomainUndefined) made.domain = domainOf(from, product);
  made.told = from.getProperties(port);
  // This reads told, so it must come after the properties.
  made.profile = profileToldBy(made);
  using enum Tarsil::DB::FlowDirectionType;
  const std::string way = from.literalOf(port, "FlowDirection");
  // Whatever is neither SINK nor SOURCE counts as both ways.
  made.way = way == "SINK" ? In : way == "SOURCE" ? Out : Bidirectional;
  ofProducts_[product].push_back(std::move(made));
}

// Few programs say where their ports look to, and how large they are: each lies in the middle of a side of its body.
void IFCPorts::face(IFCSource& from, const IFCAnyHandle& product, std::vector<IFCPort>& ports) const {
  // The body is fetched only if at least one port has neither a profile nor properties.
  if (std::ranges::all_of(ports, [](const IFCPort& p) { return p.profile || !p.told.empty(); })) return;
  IFCBody body;
  try {
    body = from.getBody(product);
  } catch (const ApplicationException&) { return; }
  for (IFCPort& port : ports) {
    if (port.profile || !port.told.empty()) continue;
    const IFCFace* best = nullptr;
    // Sides whose middle is 0.1 or more away from the port don't count; such a port keeps its
    // place and has no profile.
    double nearest = 0.1;
    const auto middleOf = [](const IFCFace& face) {
      geo::Outline box;
      for (const Vec p : face[0]) box.add(p);
      return (box.min + box.max) / 2;
    };
    for (const IFCFace& side : body.faces)
      if (const double away = distance(middleOf(side), port.place.origin); away < nearest) nearest = away, best = &side;
    // A side without area has no direction to look to.
    if (!best || length(areaVector(*best)) <= 0) continue;
    const Vec out = unit(areaVector(*best));
    const geo::Frame frame = geo::Frame::onNormal(port.place.origin, out);
    port.place = {frame.x, frame.y, out, port.place.origin};
    // Half sizes, measured from the port: corners at 1 and 0.5 to either side give a rectangle of
    // 2 by 1.
    double x = 0, y = 0, most = 0;
    for (const Vec p : (*best)[0]) {
      const geo::Vec2 at = frame.in(p);
      x = std::max(x, std::abs(at.u)), y = std::max(y, std::abs(at.v)), most = std::max(most, length(at));
    }
    // Circles come as polygons, so more than six corners count as round. The farthest corner then
    // gives the radius.
    const bool isRound = (*best)[0].size() > 6;
    port.profile = isRound ? Profile{ConnectorProfileType::RoundProfile, 2 * most, 2 * most}
                           : Profile{ConnectorProfileType::RectProfile, 2 * x, 2 * y};
  }
}

// Many programs write systems and circuits without ports: whatever one serves has a connector somewhere.
void IFCPorts::addMissing(IFCSource& from, const IFCAnyHandle& group) {
  static constexpr const char* ends[]{"IfcFlowTerminal", "IfcEnergyConversionDevice", "IfcFlowMovingDevice",
                                      "IfcFlowStorageDevice", "IfcElectricDistributionPoint"};
  const bool isCircuit = from.file.isA(group, "IfcElectricalCircuit");
  for (const IFCAnyHandle& product : from.getMembers(group)) {
    const auto isIt = [&](const char* entity) { return from.file.isA(product, entity); };
    if (std::ranges::none_of(ends, isIt)) continue;
    // In a circuit everything is electrical, whatever its name says, so a pump can get a connector
    // for power beside the one for its pipes.
    const Domain domain = isCircuit ? Domain::DomainElectrical : domainOf(from, product);
    const auto isSame = [&](const IFCPort& p) { return p.domain == domain; };
    // One port of the same domain is enough, also one that was added for an earlier group.
    if (domain == Domain::DomainUndefined || std::ranges::any_of(of(product), isSame)) continue;
    geo::Outline box;
    try {
      for (const Vec p : from.getBody(product).points) box.add(p);
    } catch (const ApplicationException&) {}  // it is lost
    // A body that can't be read leaves the box empty, and the product gets no port.
    if (box.isEmpty()) continue;
    // The product stands in for its own port and is its own owner, so find works with its handle
    // too.
    owners_[product] = product;
    ofProducts_[product].push_back(
        {.handle = product, .domain = domain, .place = Trf::move((box.min + box.max) / 2), .isMissing = true});
  }
}

// --- all

void IFCPorts::read(IFCSource& from) {
  IFCFileOwner& file = from.file;
  for (const IFCAnyHandle& r : from.all("IfcRelConnectsPortToElement")) {
    const IFCAnyHandle port = file.getHandle(r, "RelatingPort"), product = file.getHandle(r, "RelatedElement");
    if (port.hasValue() && product.hasValue()) add(from, port, product);
  }
  for (const IFCAnyHandle& r : from.all("IfcRelConnectsPorts")) {
    const IFCAnyHandle one = file.getHandle(r, "RelatingPort"), other = file.getHandle(r, "RelatedPort");
    if (one.hasValue() && other.hasValue() && !(one == other)) joints_.emplace_back(one, other);
  }
  for (auto& [product, ports] : ofProducts_) {
    // Sorting moves the ports, so it must be done before spreadDomains takes pointers to them.
    std::ranges::sort(ports, {}, [](const IFCPort& p) { return p.handle.getHandleAsInteger(); });
    face(from, product, ports);
  }
  spreadDomains();
  // This comes last because it compares domains: a port that gets its domain only through a joint
  // would otherwise not count, and its product would get a second one.
  for (const IFCAnyHandle& group : from.all("IfcSystem")) addMissing(from, group);
}

// Empty for a product without ports. The span leads into the stored vector and is void once that
// grows.
std::span<const IFCPort> IFCPorts::of(const IFCAnyHandle& product) const {
  const auto found = ofProducts_.find(product);
  return found == ofProducts_.end() ? std::span<const IFCPort>() : std::span<const IFCPort>(found->second);
}
IFCAnyHandle IFCPorts::ownerOf(const IFCAnyHandle& port) const {
  const auto found = owners_.find(port);
  return found == owners_.end() ? IFCAnyHandle() : found->second;
}
// Only the ports of the owner are searched. An unknown port has an empty handle as its owner,
// which leads to no ports and so to null.
const IFCPort* IFCPorts::find(const IFCAnyHandle& port) const {
  for (const IFCPort& p : of(ownerOf(port)))
    if (p.handle == port) return &p;
  return nullptr;
}

}  // namespace Vantrel::Engine
