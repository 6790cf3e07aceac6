// What hangs together in networks: a port for each connector, and what lies around ducts and pipes.
#include "engine/connectors/joints.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/networks/insulation.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using Tarsil::DB::FlowDirectionType;

namespace {
class Ports {
  ExporterIFC& exporter_;
  std::map<std::pair<ElementId, int>, IFCAnyHandle> known_;

  static const char* wayOf(const Element& e, const Connector& c) {
    using enum FlowDirectionType;
    const bool isAir = c.domain == Domain::DomainHvac;
    const ParameterValue way = getValue(e, c, isAir ? QYN_DUCT_FLOW_DIRECTION_PARAM : QYN_PIPE_FLOW_DIRECTION_PARAM);
    const auto said = std::holds_alternative<int>(way) ? FlowDirectionType(std::get<int>(way)) : Bidirectional;
    return said == In ? "SINK" : said == Out ? "SOURCE" : "SOURCEANDSINK";
  }
  void relate(const char* entity, const IFCAnyHandle& port, const IFCAnyHandle& other) {
    exporter_.file().create(
        entity, {exporter_.relationGuid(entity, port), exporter_.getOwnerHistory(), kUnset, kUnset, port, other});
  }
public:
  explicit Ports(ExporterIFC& exporter) : exporter_(exporter) {}

  void add(const Element& e, const Connector& c, const IFCAnyHandle& product) {
    const ElementId levelId = exporter_.getLevelOf(e);
    const IFCLevelInfo* level = exporter_.findLevel(levelId);
    const geo::Frame at = ConnectorOwner::find(e)->placeOf(c);
    const geo::Trf there{at.x, at.y, at.z(), at.origin - geo::Vec{0, 0, level ? level->elevation : 0}};
    const std::string name = "Port " + std::to_string(c.number);
    const IFCAnyHandle port = exporter_.file().create(
        "IfcDistributionPort",
        {ifcGuidOf(e.document(), e.id(), name), exporter_.getOwnerHistory(), name,
         exporter_.place(exporter_.getPlacementOf(levelId), there), std::string(wayOf(e, c))},
        "GlobalId OwnerHistory Name ObjectPlacement FlowDirection");
    relate("IfcRelConnectsPortToElement", port, product);
    for (const ConnectorId& other : getJoined(e, c.number))  // whichever comes last joins them
      if (const auto there = known_.find({other.ownerId, other.number}); there != known_.end())
        relate("IfcRelConnectsPorts", there->second, port);
    known_[{e.id(), c.number}] = port;
  }
};
}  // namespace

void exportJoints(ExporterIFC& exporter) {
  Ports ports(exporter);
  exporter.document().elements().each([&](const Element& e) {
    const IFCAnyHandle product = exporter.findSpaceBoundingElementHandle(e.id());
    if (!product.hasValue()) return;
    if (const ConnectorOwner* owner = ConnectorOwner::find(e)) {
      for (const Connector& c : owner->getConnectors())
        if (c.domain != Domain::DomainElectrical) ports.add(e, c, product);
    } else if (const auto* around = cast<QynInsulationLiningBase>(&e)) {
      const IFCAnyHandle host = exporter.findSpaceBoundingElementHandle(around->hostElementId);
      constexpr const char* covers = "IfcRelCoversBldgElements";
      if (host.hasValue())
        exporter.file().create(covers, {exporter.relationGuid(covers, product), exporter.getOwnerHistory(), kUnset,
                                        kUnset, host, IFCHandles{product}});
    }
  });
}

}  // namespace Vantrel::Engine
