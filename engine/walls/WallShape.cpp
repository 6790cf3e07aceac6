#include "engine/walls/WallShape.h"
#include <numeric>

namespace Vantrel::Engine {

using namespace geo;

double WallShape::width() const {
  return std::accumulate(layers.begin(), layers.end(), 0.0,
                         [](double w, const WallLayer& l) { return w + l.thickness; });
}

void WallShape::standAlone() {
  courses.clear();
  for (const int end : {0, 1}) {
    const double along = end ? length() : 0;
    ends[std::size_t(end)] = {{{left, along}, {right(), along}}};
  }
}

Origin originOf(int face, int layer) {
  constexpr std::pair<Role, int> kNames[]{{Role::bottom, 0}, {Role::end, 0},   {Role::top, 0},   {Role::start, 0},
                                          {Role::end, 1},    {Role::start, 1}, {Role::front, 0}, {Role::back, 0}};
  static_assert(std::size(kNames) == kFirstOfProfile);
  if (face >= kFirstOfProfile) return {{}, face - kFirstOfProfile, layer, Role::side};
  return {{}, kNames[face].second, layer, kNames[face].first};
}

}  // namespace Vantrel::Engine
