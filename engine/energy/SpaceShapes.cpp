#include "engine/energy/SpaceShapes.h"
#include "engine/geometry/planes.h"

namespace Vantrel::Engine {

using geo::Vec;

void SpaceShapes::add(const geo::Solid& solid) {
  std::vector<SpaceFace>& faces = spaces_.emplace_back();
  for (int face = 0; face < solid.faces(); ++face) addFaces(faces, solid, face);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (faces[i].isUpright()) continue;
    Level level{spaces_.size() - 1, i, facetOf(int(spaces_.size()) - 1, faces[i])};
    grid_.insert(int(levels_.size()), level.facet.box);
    levels_.push_back(std::move(level));
  }
}

std::optional<double> SpaceShapes::opposite(const Level& level, Vec at) const {
  const bool looksUp = level.facet.frame.z().z > 0;
  const Vec far = at + Vec{0, 0, looksUp ? kThickestSlab : -kThickestSlab};
  geo::Outline way;
  way.add(at), way.add(far);
  std::optional<double> nearest;
  grid_.eachNear(way.grown(kFlat), [&](int number) {
    const Level& other = levels_[std::size_t(number)];
    if (other.space == level.space || (other.facet.frame.z().z > 0) == looksUp) return;
    const double height = plumbOnto(other.facet.frame, at).z, away = looksUp ? height - at.z : at.z - height;
    if (away < -kFlat || away > kThickestSlab || (nearest && away > std::abs(*nearest - at.z))) return;
    if (contains(other.facet.left[0], other.facet.frame.in({at.x, at.y, height}))) nearest = height;
  });
  return nearest;
}

double SpaceShapes::riseOf(const Level& level, const EnergySlabs& slabs) const {
  const bool looksUp = level.facet.frame.z().z > 0;
  const double reach = kThickestSlab / std::max(std::abs(level.facet.frame.z().z), 0.3);
  std::optional<double> between;
  for (const Vec2 point : pointsIn(level.facet.left[0])) {  // stairs may lead through the middle of a floor
    const Vec at = level.facet.frame.at(point);
    const std::optional<double> next = opposite(level, at);
    const double far = next.value_or(at.z + (looksUp ? reach : -reach));
    if (const auto slab = slabs.thickestAt(flat(at), {std::min(at.z, far), std::max(at.z, far)}))
      return (slab->low + slab->high) / 2 - at.z;
    if (next && !between) between = (*next - at.z) / 2;
  }
  return between.value_or(0);
}

void SpaceShapes::joinStoreys(const EnergySlabs& slabs) {
  std::vector<std::vector<double>> rises;
  for (const std::vector<SpaceFace>& faces : spaces_) rises.emplace_back(faces.size());
  for (const Level& level : levels_) rises[level.space][level.face] = riseOf(level, slabs);
  for (std::size_t i = 0; i < spaces_.size(); ++i) lift(spaces_[i], rises[i]);
}

}  // namespace Vantrel::Engine
