#include "engine/rooms/spaceAir.h"
#include "engine/document/places.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/Flows.h"
#include "engine/networks/QynSystem.h"
#include "engine/options/isBuilt.h"
#include "engine/rooms/RoomElem.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

static double flowAt(const Element& terminal, const Connector& c) {
  const Need need = needOf(terminal, c);
  const QynSystem* system = need.share == 0 ? nullptr : findSystem(terminal, c.number);
  return need.flow + (system ? need.share * needOf(*system).flow : 0);
}

double getAirflow(const RoomElem& space, MEPSystemClassification carries) {
  if (!space.getCircuit()) return 0;
  constexpr double kBefore = 0.25;  // a terminal: there the air comes out, on the other side of its neck
  constexpr double kBeside = 4;     // a neck may be so far outside
  geo::Outline around = space.getExtent();
  around.min = around.min - geo::Vec{kBeside, kBeside, kBeside};
  around.max = around.max + geo::Vec{kBeside, kBeside, kBeside};
  double sum = 0;
  space.document().overview<Places>().eachNear<FamilyInstance>(around, [&](const FamilyInstance& e) {
    if (!(e.getCategoryId() == BuiltInCategory::OST_DuctTerminal) || !isBuilt(e, space.phaseId)) return;
    for (const Connector& c : e.getConnectors()) {
      if (c.domain != Domain::DomainHvac || classificationOf(e, c) != carries) continue;
      const geo::Vec mouth = geo::toVec(e.getLocation()) - e.placeOf(c).z() * kBefore;
      // Where spaces reach up into the next storey, it is in one of them.
      if (findRoomAt(space.document(), mouth, RoomKind::Space, space.phaseId) == &space) sum += flowAt(e, c);
    }
  });
  return sum;
}

}  // namespace Vantrel::Engine
