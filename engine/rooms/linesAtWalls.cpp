// Lines between rooms end at walls, and follow them: else two rooms would run together where a wall has gone elsewhere.
// Not so the lines around areas, which meet each other.
#include <unordered_map>
#include "engine/geometry/SpaceGrid.h"
#include "engine/rooms/RoomBounds.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/EndsAtWalls.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

namespace {
class LinesBetweenRooms final : public Overview {  // where they are
public:
  explicit LinesBetweenRooms(const ADocument& document) : Overview(classOf<CurveElem>()), document_(document) {
    document.each<CurveElem>([&](const CurveElem& line) { changed(line); });
  }
  void changed(const Element& e) override {
    // The old entry goes first, under the box it was inserted with. A line that has changed its
    // kind or lost its curve so drops out of the index too.
    gone(e);
    const auto& line = static_cast<const CurveElem&>(e);
    const bool isBetween = line.kind == CurveElementType::RoomSeparation ||
                           line.kind == CurveElementType::SpaceSeparation;
    if (!isBetween || !line.curve || !line.curve->isBound()) return;
    geo::Outline box;
    // The ends are enough, since only ends are tested against walls. An arc may bulge out of this
    // box.
    for (const geo::Vec end : {line.curve->from(), line.curve->to()}) box.add(end);
    boxes_.emplace(e.id().get_IntegerValue(), box);
    grid_.insert(e.id().get_IntegerValue(), box);
  }
  void gone(const Element& e) override {
    const auto known = boxes_.find(e.id().get_IntegerValue());
    // Lines that were not indexed come here as well, as changed() calls this for each line it
    // gets.
    if (known == boxes_.end()) return;
    grid_.erase(known->first, known->second);
    boxes_.erase(known);
  }
  template<class F> void eachNear(const geo::Outline& box, F f) const {
    grid_.eachNear(box, [&](int id) {
      if (const auto* line = document_.find<CurveElem>(ElementId(id)); line && line->curve) f(*line);
    });
  }

private:
  const ADocument& document_;
  std::unordered_map<int, geo::Outline> boxes_;
  geo::SpaceGrid grid_;
};
}  // namespace

// Collects the ends of separation lines that lie in or close beside a wall, cross its direction
// and have no joint yet.
static void addLinesAt(const VWall& wall, std::vector<CurveEnd>& ends) {
  if (!wall.axis) return;
  const WallLine line = wall.getLine();
  const double width = wall.getWidth(), left = wall.getLeft(), foot = wall.getFoot(), top = foot + wall.height;
  wall.document().overview<LinesBetweenRooms>().eachNear(
      over(line.box().grown(width + kMiss), {foot - geo::kNear, top}), [&](const CurveElem& own) {
        const double height = RoomBounds::heightOf(wall.document(), own.levelId);
        // The foot counts and the top does not. Of two walls stacked at 0 to 3 and 3 to 6, a line
        // at height 3 belongs to the upper one alone.
        if (height < foot || height >= top) return;
        for (const int end : {0, 1}) {
          const geo::Curve::Jet there = own.curve->at(end ? own.curve->end() : own.curve->start());
          const geo::Vec2 at = line.unrolled(flat(there.point));
          // An end that already lies in a wall gets only the small tolerance here, so a neighbour
          // that it merely comes near does not claim it too.
          const double beside = RoomBounds::endsInWall(wall.document(), flat(there.point), height) ? geo::kNear : kMiss;
          // Here u is the distance to the left of the wall's line and v the way along it. With
          // left at 0.1 and a width of 0.2, u may run from -0.1 to 0.1, widened by the tolerance.
          // Along the wall, one width is allowed past either end. The cross product of the
          // directions is the sine of their angle, so lines that run nearly along the wall are
          // left out.
          if (at.u <= left + beside && at.u >= left - width - beside && at.v >= -width &&
              at.v <= line.length() + width && std::abs(cross(line.way(at.v), flat(unit(there.d1)))) > kAskew &&
              own.getJoint(end).ends.empty())
            ends.push_back({own.id(), end});
        }
      });
}
static const EndsAtWalls linesAtWalls(addLinesAt);

}  // namespace Vantrel::Engine
