#include "engine/analytical/surfaces.h"
#include "engine/geometry/region.h"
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

double areaWithin(std::span<const CurveLoop> loops) {
  Vec all;
  for (const CurveLoop& loop : loops) all += spread(loop);
  return length(all) / 2;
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
