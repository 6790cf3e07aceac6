#include "engine/analytical/surfaces.h"
#include <map>
#include "engine/cuts/voids.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/region.h"
#include "engine/openings/openings.h"
#include "engine/sketches/Sketch.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extrusion.h"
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

// So far from where it stands it lies for the analysis.
static Vec moveOf(const Element& slab, const Bone& bone) {
  const std::optional<Bone> own = boneOf(slab);
  return own ? bone.end(0) - own->end(0) : Vec();
}

std::vector<CurveLoop> outlineOf(const Element& e, const Bone& bone) {
  if (const auto* wall = cast<VWall>(&e)) return {outlineOfWall(*wall, bone)};
  std::vector<CurveLoop> loops = outlineOf(e);
  const Vec by = loops.empty() ? Vec() : moveOf(e, bone);
  for (CurveLoop& loop : loops) loop = loop.transformed(Trf::move(by));
  return loops;
}

// Openings and shafts as they were drawn; what stands in the slab and cuts it, as a hatch does, where it passes the
// middle of that.
std::vector<CurveLoop> holesIn(const Element& e, const Bone& bone) {
  const auto* slab = cast<Floor>(&e);
  std::vector<CurveLoop> holes;
  if (!slab) return holes;
  for (const Element* opening : slab->getOpenings())
    if (const Sketch* sketch = Sketch::findOf<Sketch>(*opening, 0)) {
      const std::vector<CurveLoop> drawn = laidOn(*slab, *sketch);
      const bool isFromBelow = !drawn.empty() && areaVector(drawn[0]).z < 0;
      for (const CurveLoop& loop : drawn) holes.push_back(isFromBelow ? loop.reversed() : loop);
    }
  geo::Frame middle = slab->getUpperSide();
  const Vec down = middle.z() * (-slab->getThickness() / 2);
  middle.origin += down;
  for (const geo::SolidPtr& tool : voidsIn(*slab))
    for (const CurveLoop& loop : section(*tool, middle)) holes.push_back(loop.transformed(Trf::move(-down)));
  if (const Vec by = holes.empty() ? Vec() : moveOf(e, bone); !(by == Vec()))
    for (CurveLoop& hole : holes) hole = hole.transformed(Trf::move(by));
  return holes;
}

// Each curve has an origin that tells of which one it is a piece: as many lie before that, of the outline and then of
// the holes.
std::vector<CurveLoop> Surface::getOutline() const {
  const std::optional<geo::Frame> plane = holes.empty() || drawn.empty() ? std::nullopt : drawn[0].plane();
  if (!plane) return drawn;
  std::vector<Curve> curves;
  geo::Arrangement drawing;
  const auto draw = [&](const std::vector<CurveLoop>& loops, geo::Arrangement::Shape shape) {
    for (const CurveLoop& loop : loops) {
      geo::Ring ring;
      for (const Curve& c : loop.curves) {
        const std::vector<Vec> chords = c.tessellate();
        for (std::size_t i = 0; i + 1 < chords.size(); ++i) ring.push_back({plane->in(chords[i]), int(curves.size())});
        curves.push_back(c);
      }
      drawing.add(ring, shape);
    }
  };
  draw(drawn, geo::Arrangement::first);
  draw(holes, geo::Arrangement::second);
  const std::vector<geo::Region> rest = drawing.regions([](int in, int inHoles) { return in > 0 && inHoles == 0; });
  std::vector<CurveLoop> left;
  eachRing(rest, [&](const geo::Ring& ring) {
    std::vector<int> pieces;
    CurveLoop& loop = left.emplace_back(drawnBack(turnsOf(ring), *plane, curves, &pieces));
    for (const int number : pieces) loop.origins.push_back({{}, number});
  });
  return left;
}

std::vector<Curve> Surface::getSides() const {
  std::vector<Curve> sides;
  for (const CurveLoop& loop : drawn) sides.insert(sides.end(), loop.curves.begin(), loop.curves.end());
  if (holes.empty()) return sides;
  std::multimap<std::size_t, Curve> pieces;  // by the numbers of the curves that they are left of
  for (CurveLoop& loop : getOutline())
    for (std::size_t i = 0; i < loop.curves.size(); ++i)
      pieces.emplace(std::size_t(loop.origins[i].curve), std::move(loop.curves[i]));
  std::vector<std::size_t> gone;
  for (std::size_t i = 0; i < sides.size(); ++i)
    if (const auto first = pieces.find(i); first == pieces.end()) gone.push_back(i);
    else sides[i] = first->second, pieces.erase(first);
  for (std::size_t k = gone.size(); k-- > 0;) {
    const bool isLeft = !pieces.empty();
    sides[gone[k]] = isLeft ? pieces.begin()->second : sides.back();
    if (isLeft) pieces.erase(pieces.begin());
    else sides.pop_back();
  }
  for (auto& [number, piece] : pieces) sides.push_back(std::move(piece));
  return sides;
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
