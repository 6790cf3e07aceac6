/*
 * Looks up walls by place in the document and its linked models: a query is carried into the
 * coordinates of a model, answered from its wall plan, and cut down to the walls that stand.
 */
#include "engine/rooms/StandingWalls.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

void StandingWalls::eachNear(const geo::Outline& box, FunctionRef<void(const Wall&)> f) const {
  for (const ModelPlace& place : places_)
    place.model->overview<WallJoints>().plan().eachNear(place.into(box), [&](const WallPlace& plan) {
      const auto* wall = place.model->find<VWall>(plan.id);
      if (wall && (place.link ? ModelPlace::stands(*wall) : stands_(*wall))) f({*wall, plan, place});
    });
}

bool StandingWalls::areAt(geo::Vec2 at, const geo::Heights& heights) const {
  bool found = false;
  eachNear({{at.u, at.v, heights.low}, {at.u, at.v, heights.high}}, [&](const Wall& w) {
    const geo::Vec there = w.place.into(geo::Vec{at.u, at.v, heights.low});
    // The span keeps its length in the model. A wall whose top is at 10 is not between 10 and 12.
    const double high = there.z + heights.high - heights.low;
    found |= w.plan.base < high && w.plan.top > there.z && w.plan.holds({there.x, there.y});
  });
  return found;
}

}  // namespace Vantrel::Engine
