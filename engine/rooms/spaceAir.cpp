#include "engine/rooms/spaceAir.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/classifications.h"
#include "engine/networks/Flows.h"
#include "engine/networks/QynSystem.h"
#include "engine/networks/ways.h"
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

static double flowAt(const Element& terminal, const Connector& c) {
  const Need need = needOf(terminal, c);
  const QynSystem* system = need.share == 0 ? nullptr : findSystem(terminal, c.number);
  return need.flow + (system ? need.share * needOf(*system).flow : 0);
}

double getAirflow(const RoomElem& space, MEPSystemClassification carries) {
  constexpr double kBefore = 0.25;  // a terminal: there the air comes out, on the other side of its neck
  double sum = 0;
  eachEndOfNetworks(space.document(), [&](const Element& e) {
    if (!(e.getCategoryId() == BuiltInCategory::OST_DuctTerminal)) return;
    const ConnectorOwner& terminal = *ConnectorOwner::find(e);
    for (const Connector& c : terminal.getConnectors()) {
      if (c.domain != Domain::DomainHvac || classificationOf(e, c) != carries) continue;
      const geo::Vec at = geo::toVec(static_cast<const FamilyInstance&>(e).getLocation());
      if (space.holds(at - terminal.placeOf(c).z() * kBefore)) sum += flowAt(e, c);
    }
  });
  return sum;
}

}  // namespace Vantrel::Engine
