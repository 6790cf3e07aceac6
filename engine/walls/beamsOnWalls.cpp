// Who ends at a wall between its own ends: other walls, beams that lie on it, and lines between rooms.
#include "engine/families/BeamJoints.h"
#include "engine/memberEnds/BeamBearer.h"
#include "engine/walls/EndsAtWalls.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

static double undersideOf(const MemberPlace& beam, int end) {
  const geo::Frame& section = beam.frame[std::size_t(end)];
  const double y = section.y.z, z = section.z().z;
  return section.origin.z + std::min(y * beam.low.u, y * beam.high.u) + std::min(z * beam.low.v, z * beam.high.v);
}

// Of walls that stand on each other, one bears it: that in which its underside lies, or on which. What runs along a
// wall ends at others.
static bool bears(const ADocument& document, const WallPlace& wall, const MemberPlace& beam, int end) {
  constexpr double kBed = 0.1;  // of mortar, or a plate
  const double low = undersideOf(beam, end);
  if (low <= wall.base + kBed || low > wall.top + kBed) return false;
  const geo::Vec at = beam.end(end), out = beam.out(end);
  const geo::Vec2 foot = wall.line.unrolled({at.x, at.y});
  return foot.u <= wall.left + geo::kNear && foot.u >= wall.right() - geo::kNear && foot.v >= -wall.width &&
         foot.v <= wall.line.length() + wall.width && std::abs(cross(wall.line.way(foot.v), {out.x, out.y})) > kAskew &&
         isThereBeside(document, wall.stay, beam.stay);
}

static void eachWallUnder(ADocument& document, const MemberPlace& beam, int end, FunctionRef<void(ElementId)> f) {
  const geo::Vec at = beam.end(end);
  const double low = undersideOf(beam, end);
  document.overview<WallJoints>().plan().eachNear(over({{at.x, at.y}, {at.x, at.y}}, {low - 1, low + 1}),
                                                  [&](const WallPlace& wall) {
                                                    if (bears(document, wall, beam, end)) f(wall.whole);
                                                  });
}
static const BeamBearer wallsUnderBeams(eachWallUnder);

// A column or a girder at which a beam ends holds it, whatever wall is there, too.
static void addBeamsOn(const VWall& wall, std::vector<CurveEnd>& ends) {
  const WallPlan& walls = wall.document().overview<WallJoints>().plan();
  const BeamPlan& beams = wall.document().overview<BeamJoints>().plan();
  if (!beams.size()) return;
  for (const VWall* part : wall.getParts())
    if (const WallPlace* place = walls.find(part->id()))
      beams.eachNear(over(place->reach(), {place->base, place->top + 1}), [&](const MemberPlace& beam) {
        if (beam.kind != MemberPlace::Beam) return;
        for (const int end : {0, 1})
          if (bears(wall.document(), *place, beam, end) && beams.meetingAt(beam, end).passing.empty())
            ends.push_back({beam.id, end});
      });
}

std::vector<CurveEnd> VWall::getEndsBetween() const {
  std::vector<CurveEnd> ends = document().overview<WallJoints>().endingIn(*this);
  addBeamsOn(*this, ends);
  EndsAtWalls::add(*this, ends);
  return ends;
}

}  // namespace Vantrel::Engine
