#include "engine/analytical/surfaces.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/region.h"
#include "engine/openings/openings.h"
#include "engine/sketches/Sketch.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Trf, geo::Vec;

// Of a straight wall that was drawn as an outline, that; it is seen from the right, along and up.
static std::optional<CurveLoop> profileOf(const VWall& wall, const Bone& bone) {
  if (wall.profile.empty() || bone.line.kind() != Curve::Kind::line) return {};
  const Vec along = unit(bone.end(1) - bone.end(0)), up{0, 0, 1};
  CurveLoop loop;
  for (const CurvePtr& c : wall.profile)
    loop.curves.push_back(c->transformed({along, up, cross(along, up), bone.end(0)}));
  return loop;
}

static CurveLoop outlineOfWall(const VWall& wall, const Bone& bone) {
  if (std::optional<CurveLoop> drawn = profileOf(wall, bone)) return *std::move(drawn);
  const Vec up{0, 0, bone.top - bone.end(0).z};
  const Curve head = bone.line.transformed(Trf::move(up)).reversed();
  if (length(up) < geo::kShortCurve) return {{bone.line}};  // without any height
  return {{bone.line, Curve::line(bone.end(1), head.from()), head, Curve::line(head.to(), bone.end(0))}};
}

std::vector<CurveLoop> outlineOf(const Element& e, const Bone& bone) {
  if (const auto* wall = cast<VWall>(&e)) return {outlineOfWall(*wall, bone)};
  std::vector<CurveLoop> loops = outlineOf(e);
  const std::optional<Bone> own = loops.empty() ? std::nullopt : boneOf(e);
  const Vec by = own ? bone.end(0) - own->end(0) : Vec();
  for (CurveLoop& loop : loops) loop = loop.transformed(Trf::move(by));
  return loops;
}

void addHoles(const Element& e, std::vector<CurveLoop>& loops) {
  const auto* slab = cast<Floor>(&e);
  if (!slab || loops.empty()) return;
  const std::vector<CurveLoop> outline = loops;
  for (const Insert* insert : e.document().users<&Insert::hostId>(e.id()))
    if (const Sketch* sketch = cast<Opening>(insert) ? Sketch::findOf<Sketch>(*insert, 0) : nullptr)
      for (CurveLoop& hole : laidOn(*slab, *sketch)) {
        const bool isWithin = std::ranges::all_of(hole.curves,
                                                  [&](const Curve& side) { return covers(outline, side.from()); });
        if (!isWithin) continue;  // it cuts the border
        hole.origins.clear();
        loops.push_back(dot(areaVector(hole), areaVector(loops[0])) > 0 ? hole.reversed() : std::move(hole));
      }
}

// Between an arc and the same one further up lies the surface of a round wall.
static std::optional<double> areaOfRound(const CurveLoop& loop) {
  if (loop.curves.size() != 4 || loop.curves[0].kind() != Curve::Kind::arc) return {};
  const Curve &foot = loop.curves[0], &head = loop.curves[2];
  const Vec rise = head.to() - foot.from();
  const bool isRound = std::abs(dot(rise, std::get<geo::Ellipse>(foot.shape()).frame.z())) > geo::kNear;
  return isRound ? std::optional(foot.length() * length(rise)) : std::nullopt;
}

double areaWithin(std::span<const CurveLoop> loops) {
  if (loops.size() == 1)
    if (const std::optional<double> round = areaOfRound(loops[0])) return *round;
  Vec all;
  for (const CurveLoop& loop : loops) all += areaVector(loop);
  return length(all);
}

bool covers(std::span<const CurveLoop> loops, Vec at) {
  bool inside = false;  // of an odd number of them
  for (const CurveLoop& loop : loops) {
    geo::Ring ring;
    for (const Curve& c : loop.curves) {
      const std::vector<Vec> points = c.tessellate();
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({{points[i].x, points[i].y}});
    }
    inside ^= geo::contains({ring, {}}, {at.x, at.y});
  }
  return inside;
}

}  // namespace Vantrel::Engine
