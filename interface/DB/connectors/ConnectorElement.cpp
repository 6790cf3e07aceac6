/*
 * Asks the engine's element for its place or its primary state on each call and keeps nothing
 * here, so answers follow the model as it changes.
 */
#include "interface/DB/connectors/ConnectorElement.h"
#include "engine/connectors/ConnectorElem.h"
#include "interface/core/Call.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

Ref<Transform> DrawnConnector::get_CoordinateSystem() const {
  return call([&] {
    // One reading serves axes and origin, so the four belong to the same place.
    const eng::geo::Frame at = engine(this).getPlace();
    return copyOut<Transform>({at.x, at.y, at.z(), at.origin});
  });
}
XYZ DrawnConnector::get_Origin() const {
  return call([&] { return eng::geo::toXYZ(engine(this).getPlace().origin); });
}
bool DrawnConnector::get_IsPrimary() const { return get<&eng::ConnectorElem::isPrimary>(this); }
void DrawnConnector::AssignAsPrimary() { set<&eng::ConnectorElem::assignAsPrimary>(this); }

}  // namespace Vantrel::Tarsil::DB
