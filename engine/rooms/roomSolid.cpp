#include "engine/rooms/roomSolid.h"
#include "engine/document/places.h"
#include "engine/hosts/HostObj.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using namespace geo;

// All that lies above the underside of a roof, a ceiling or a floor.
static void addAbove(std::vector<SolidPtr>& tools, const Slab& slab, double upTo, bool withHoles) {
  const RepPtr rep = slab.getGeometry();
  if (!rep) return;
  for (const Node& node : rep->nodes) {
    const auto* held = std::get_if<SolidPtr>(&node.shape);
    if (!held || !*held) continue;
    const Solid& solid = **held;
    bool isPlain = true;
    for (int f = 0; f < solid.faces(); ++f) {
      const Surface surface = solid.surface(f);
      const auto* plane = std::get_if<Plane>(&surface);
      isPlain &= plane != nullptr;
      if (!plane || plane->frame.z().z > -0.01) continue;
      std::vector<CurveLoop> loops;
      for (const int first : solid.loops(f)) {
        CurveLoop loop;
        for (const int h : solid.loop(first)) {
          loop.curves.push_back(solid.curveAlong(h));
          loop.origins.push_back({slab.id(), int(loop.origins.size()), 0, Role::side});
        }
        loops.push_back(std::move(loop));
        if (!withHoles) break;  // the first one runs around the face
      }
      const double height = upTo - solid.outline().min.z + 1;
      if (height > kShortCurve) tools.push_back(extrude(loops, {0, 0, 1}, height));
    }
    if (!isPlain) tools.push_back(toolOf(slab.id(), solid, false));  // of a round one, only what it fills itself
  }
}

SolidPtr roomSolid(const RoomElem& room, const std::vector<CurveLoop>& boundary, bool cut, bool reachesThroughHoles) {
  if (boundary.empty() || !(room.getHeight() > kShortCurve)) return nullptr;
  try {
    std::vector<CurveLoop> foot;
    const double rise = room.getFoot() - boundary[0].curves[0].from().z;
    for (const CurveLoop& loop : boundary) foot.push_back(loop.transformed(Trf::move({0, 0, rise})));
    const SolidPtr whole = extrude(foot, {0, 0, 1}, room.getHeight());
    if (!cut) return whole;
    const Outline box = whole->outline();
    std::vector<SolidPtr> above;
    room.document().overview<Places>().eachNear<Slab>(box, [&](const Slab& slab) {
      if (!slab.boundsRooms) return;
      const Outline reach = slab.getExtent();
      if (reach.intersects(box) && reach.max.z > box.min.z + kShortCurve)
        addAbove(above, slab, box.max.z, reachesThroughHoles);
    });
    const SolidPtr left = above.empty() ? whole : combine(*whole, above, Combine::subtract);
    return left && left->faces() ? left : nullptr;
  } catch (const GeometryError&) { return nullptr; }
}

}  // namespace Vantrel::Engine
