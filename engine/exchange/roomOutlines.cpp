/*
 * Adds the boundaries of rooms, spaces and areas to the notes of each plan on a page. Boundary
 * loops are flattened into rings as the view sees them, merged into regions on paper, and drawn as
 * closed lines, holes included.
 */
#include "engine/exchange/roomOutlines.h"
#include "engine/drawing/areas.h"
#include "engine/rooms/RoomElem.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

static geo::Ring ringOf(const geo::CurveLoop& loop, const Look& look) {
  geo::Ring ring;
  for (const geo::Curve& side : loop.curves) {
    // The tolerance grows with the scale, so curves look equally smooth on paper: a scale of 100
    // allows 0.002 in the model.
    std::vector<geo::Vec> path = side.tessellate(2e-5 * look.scale);
    // Otherwise each corner would appear twice; a square keeps four points, not eight.
    path.pop_back();  // where the next one begins
    for (const geo::Vec p : path) {
      const geo::Vec seen = look.see(p);
      ring.push_back({{seen.x, seen.y}});
    }
  }
  return ring;
}

static void drawRing(Drawing& out, const Pen& pen, const geo::Ring& ring) {
  std::vector<geo::Vec2> path;
  for (const geo::Side& s : ring) path.push_back(s.at);
  // A ring does not repeat its first point, so the line needs it to close.
  path.push_back(path.front());
  out.line(pen, path);
}

void addRoomOutlines(const ADocument& document, Page& page) {
  for (Page::Placed& placed : page.views) {
    const auto* plan = document.find<DBViewPlan>(placed.viewId);
    // Other kinds of view, such as sections, get no outlines.
    if (!plan) continue;
    const Look& look = placed.scene.look;
    document.each<RoomElem>([&](const RoomElem& room) {
      // Areas show in the plans of their scheme alone; rooms and spaces have none.
      if (!(room.levelId == plan->genLevelId && room.areaSchemeId == plan->areaSchemeId) || !plan->shows(room)) return;
      std::vector<geo::Ring> rings;
      for (const geo::CurveLoop& loop : room.getBoundary()) rings.push_back(ringOf(loop, look));
      const Pen pen{.width = widthOfPen(1), .category = room.getCategoryId()};
      for (const geo::Region& r : areaOnPaper(std::move(rings), look)) {
        drawRing(placed.scene.notes, pen, r.outer);
        for (const geo::Ring& hole : r.holes) drawRing(placed.scene.notes, pen, hole);
      }
    });
  }
}

}  // namespace Vantrel::Engine
