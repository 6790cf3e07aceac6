/*
 * Keeps a solid with plane faces as flat lists and builds it anew from them. take writes the
 * corners and, for each loop, a signed count followed by corner indices. makeSolids reads the same
 * layout back, so the two must change together. Counts and indices are checked while reading, and
 * a bad one throws GeometryError.
 */
#include "engine/forms/GivenForm.h"
#include <algorithm>
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

using geo::Vec;

void GivenForm::take(const geo::Solid& solid) {
  corners.clear();
  rings.clear();
  for (const Vec p : solid.corners) corners.appendOne(geo::toXYZ(p));
  for (int face = 0; face < solid.faces(); ++face)
    for (const int half : solid.loops(face)) {
      const std::vector<int> loop = solid.loop(half);
      // The first loop of a face is its outline: a square with a triangular hole gives 4, four
      // indices, -3, three indices.
      rings.appendOne(half == solid.loops(face)[0] ? int(loop.size()) : -int(loop.size()));
      for (const int side : loop) rings.appendOne(solid.halves[std::size_t(side)].from);
    }
}

GenSweep::Solids GivenForm::makeSolids() const {
  std::vector<Vec> at;
  for (const XYZ& p : corners) at.push_back(geo::toVec(p));
  struct Loop {
    bool isHole;
    std::vector<int> corners;
    Vec spread{};
  };
  std::vector<Loop> loops;
  double volume = 0;
  for (int i = 0; i < rings.size();) {
    const int count = rings[i++];
    Loop& loop = loops.emplace_back(Loop{count < 0, {}});
    for (int k = 0; k < std::abs(count); ++k, ++i) {
      if (i >= rings.size() || rings[i] < 0 || rings[i] >= int(at.size()))
        throw geo::GeometryError("A corner is lost.");
      loop.corners.push_back(rings[i]);
    }
    if (loop.corners.size() < 3 || (loop.isHole && loops.size() == 1)) throw geo::GeometryError("A face is lost.");
    const Vec first = at[std::size_t(loop.corners[0])];
    for (std::size_t k = 2; k < loop.corners.size(); ++k)
      loop.spread += cross(at[std::size_t(loop.corners[k - 1])] - first, at[std::size_t(loop.corners[k])] - first) / 2;
    // Each loop adds the pyramid from at[0] to it, and holes, which run the other way round,
    // subtract theirs. A negative sum means that the loops run inside out.
    volume += dot(first - at[0], loop.spread) / 3;
  }
  geo::PlanarBuilder solid;
  for (const Vec p : at) solid.corner(p);
  int face = 0;
  for (Loop& loop : loops) {
    if (volume < 0) std::ranges::reverse(loop.corners);  // a mirror turns them
    if (loop.isHole) {
      solid.hole(loop.corners);
      continue;
    }
    const Vec out = volume < 0 ? -loop.spread : loop.spread;
    solid.face({{}, ++face, 0, geo::Role::side}, geo::Frame::onNormal(at[std::size_t(loop.corners[0])], out),
               loop.corners);
  }
  return {solid.finish()};
}

}  // namespace Vantrel::Engine
