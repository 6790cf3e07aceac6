// What hangs together in networks: a port for each connector, and what lies around ducts and pipes.
#include "engine/connectors/sayings.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/ports.h"
#include "engine/ifcexchange/properties.h"
#include "engine/networks/insulation.h"
#include "engine/networks/QynSystem.h"
#include "engine/networks/Run.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using Tarsil::DB::FlowDirectionType;

namespace {
// Writes the ports and remembers them in two ways: by owner and number, so that a later connector
// finds the one it is joined to, and by their values, so that ports that say the same share one
// property set. All calls of add have to come before tellValues.
class Ports {
  ExporterIFC& exporter_;
  std::map<std::pair<ElementId, int>, IFCAnyHandle> known_;
  std::map<ValuesByIds, IFCHandles> alike_;  // thousands of pipes are of one size

  static const char* wayOf(const Element& e, const Connector& c) {
    using enum FlowDirectionType;
    // Whatever is neither In nor Out, a missing value included, goes out as both.
    const auto said = valueAt<FlowDirectionType>(e, c, Saying::FlowDirection);
    return said == In ? "SINK" : said == Out ? "SOURCE" : "SOURCEANDSINK";
  }
  void relate(const char* entity, const IFCAnyHandle& port, const IFCAnyHandle& other) {
    exporter_.file().create(
        entity, {exporter_.relationGuid(entity, port), exporter_.getOwnerHistory(), kUnset, kUnset, port, other});
  }
  IFCPortId idOf(const Element& e, const Connector& c) const {  // as in the file from which it came
    const auto* known = e.document().only<IFCIds>();
    const std::string* ports = known ? known->findPorts(e.id()) : nullptr;
    // A connector whose number the stored ids do not hold falls through to a name such as "Port
    // 3", and to a GUID made from the element and that name, which stays the same as long as the
    // number does.
    if (const auto own = ports ? findPortId(*ports, c.number) : std::nullopt) return *own;
    const std::string name = "Port " + std::to_string(c.number);
    return {c.number, ifcGuidOf(e.document(), e.id(), name), name};
  }
  // What its family says, and what it has itself; which system it is in, and whether it feeds that.
  ValuesByIds valuesOf(const Element& e, const Connector& c) const {
    ValuesByIds values;
    for (const Connector::Value& v : c.values)
      values[v.parameterId] = getValue(e, c, BuiltInParameter(v.parameterId.get_IntegerValue()));
    // The value is the number of another connector of the same element, which means nothing to a
    // reader of the file, so the name of that one's port takes its place. If there is no such
    // connector, the number stays.
    if (const auto linked = values.find(CONNECTOR_REFERENCE_INDEX); linked != values.end())
      if (const Connector* other = Connector::find(e, std::get<int>(linked->second)))
        linked->second = idOf(e, *other).name;
    if (c.values.empty()) {  // of a run: how that is inside belongs to it, too
      for (const auto id : {CONNECTOR_PROFILE_TYPE, CONNECTOR_RADIUS, CONNECTOR_WIDTH, CONNECTOR_HEIGHT})
        values[id] = getValue(e, c, id);
      for (const auto id : {QYN_PIPE_INNER_DIAM_PARAM, QYN_CABLETRAY_RUNGSPACE}) values[id] = getParameterValue(e, id);
    } else if (const QynSystem* system = findSystem(e, c.number); system && !system->isDefault) {
      // Only connectors that carry values of their own come here; those of runs took the branch
      // above. Default systems are left out, as they are in exportSystems.
      values[QYN_SYSTEM_NAME_PARAM] = system->getName();
      if (system->base == ConnectorId{e.id(), c.number}) values[QYN_SYSTEM_BASE_ELEMENT_PARAM] = 1;
    }
    const auto saysNothing = [](const auto& v) {
      return v.second.index() == 0 || v.second == ParameterValue(ElementId());
    };
    // These values are the key of alike_. Without this, a port with an empty entry and one with no
    // entry would land in different groups though they say the same.
    std::erase_if(values, saysNothing);
    return values;
  }
public:
  explicit Ports(ExporterIFC& exporter) : exporter_(exporter) {}

  void add(const Element& e, const Connector& c, const IFCAnyHandle& product) {
    const ElementId levelId = exporter_.getLevelOf(e);
    const IFCLevelInfo* level = exporter_.findLevel(levelId);
    const geo::Frame at = ConnectorOwner::find(e)->placeOf(c);
    // Placement is relative to the storey, so its elevation comes off the height: a connector at
    // 18 on a storey at 10 is placed at 8.
    const geo::Trf there{at.x, at.y, at.z(), at.origin - geo::Vec{0, 0, elevationOf(level)}};
    const IFCPortId id = idOf(e, c);
    const IFCAnyHandle port = exporter_.file().create(
        "IfcDistributionPort",
        {id.guid, exporter_.getOwnerHistory(), id.name, wordOf(c.domain),
         exporter_.place(exporter_.getPlacementOf(levelId), there), std::string(wayOf(e, c))},
        "GlobalId OwnerHistory Name ObjectType ObjectPlacement FlowDirection");
    relate("IfcRelConnectsPortToElement", port, product);
    // When A is added before B, A finds nothing in known_, and B then finds A; so the pair is
    // written once, whatever the order. A partner whose element has no product never gets into
    // known_, and no relation is written for it.
    for (const ConnectorId& other : getJoined(e, c.number))  // whichever comes last joins them
      if (const auto there = known_.find({other.ownerId, other.number}); there != known_.end())
        relate("IfcRelConnectsPorts", there->second, port);
    known_[{e.id(), c.number}] = port;
    alike_[valuesOf(e, c)].appendOne(port);
  }
  void tellValues() {
    for (const auto& [values, ports] : alike_) addValues(exporter_, ports, kConnectorSet, values);
  }
};
}  // namespace

// Gives an empty handle for anything but a real hose. The axis is a chain of straight pieces
// through the hose's points, each moved by the given transform first.
IFCAnyHandle addAxisOfHose(ExporterIFC& exporter, const Element& e, const geo::Trf& to) {
  const auto* hose = cast<QynFlexCurve>(&e);
  if (!hose || hose->isPlaceholder) return {};
  IFCHandles points;
  for (const geo::Vec p : hose->getPoints()) points.appendOne(exporter.point(to.point(p)));
  return addRepresentation(exporter, "Axis", "Curve3D", {exporter.file().create("IfcPolyline", {points})});
}

void exportJoints(ExporterIFC& exporter) {
  Ports ports(exporter);
  exporter.document().elements().each([&](const Element& e) {
    // Products are looked up, not made, so the elements must have been exported before this runs;
    // whatever has no handle by now gets neither ports nor a covering relation.
    const IFCAnyHandle product = exporter.findSpaceBoundingElementHandle(e.id());
    if (!product.hasValue()) return;
    if (const ConnectorOwner* owner = ConnectorOwner::find(e)) {
      for (const Connector& c : owner->getConnectors()) ports.add(e, c, product);
    } else if (const auto* around = cast<QynInsulationLiningBase>(&e)) {
      // The host is looked up in the same way: insulation whose host did not go out stays a
      // product without this relation.
      const IFCAnyHandle host = exporter.findSpaceBoundingElementHandle(around->hostElementId);
      constexpr const char* covers = "IfcRelCoversBldgElements";
      if (host.hasValue())
        exporter.file().create(covers, {exporter.relationGuid(covers, product), exporter.getOwnerHistory(), kUnset,
                                        kUnset, host, IFCHandles{product}});
    }
  });
  // Only now is each group of like ports complete; told earlier, the ports added afterwards would
  // go without their values.
  ports.tellValues();
}

}  // namespace Vantrel::Engine
