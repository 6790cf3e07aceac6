// A node where several members meet. The check of consistency sets them anew; each is named by the first member that
// ends there, so it stays the same while that does.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

class Hub : public ElementClass<Hub, Element>, public ConnectorOwner {
public:
  FIELD(ElementId, modelId, {}, Link::PartOf);  // of the first member that ends there
  FIELD(int, end);                              // which of its ends does
  FIELD(XYZ, origin, {}, Placed::Within);
  FIELD(Arr<ElementId>, memberIds, {}, Link::Remarks);  // all that meet there, ascending
  static void renewAll(ADocument& document);
  bool canBeMoved() const override { return false; }
  std::span<const Connector> getConnectors() const override;  // one for each member
  geo::Frame placeOf(const Connector& connector) const override;
  bool canDrive(ElementId) const override { return false; }
private:
  mutable std::vector<Connector> connectors_;
};

}  // namespace Vantrel::Engine
