/*
 * Gathers the terrain surfaces of the given models, tells how high the ground lies at a point, and
 * cuts an upright surface along that line. divide samples heightAt in front of the foot of the
 * surface and cuts with a ring built under the samples. Where no surface answers, plane counts, so
 * it must be set before either is asked.
 */
#include "engine/energy/Ground.h"
#include "engine/energy/EnergySlabs.h"
#include "engine/terrain/SiteSurface.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Region, geo::Ring, geo::Vec;

Ground::Ground(const std::vector<ModelPlace>& places, ElementId phaseId) {
  for (const ModelPlace& place : places)
    place.model->elements().each(classOf<SiteSurface>(), [&](const Element& e) {
      if (standsIn(place, e, phaseId)) surfaces_.push_back({static_cast<const SiteSurface*>(&e), place});
    });
}

double Ground::heightAt(geo::Vec2 at) const {
  std::optional<double> height;
  for (const auto& [surface, place] : surfaces_) {
    // Each surface is asked in the frame of its own model, and the answer goes back as a whole
    // point, since that model may be placed at another height.
    const Vec there = place.into(Vec{at.u, at.v, 0});
    if (const auto own = surface->getHeightAt(flat(there))) {
      const double here = place.trf.point({there.x, there.y, *own}).z;
      height = std::max(height.value_or(here), here);
    }
  }
  return height.value_or(plane);
}

// The ground is asked beside the wall, and a little away from it: within it, it may have been dug off.
Ground::Parts Ground::divide(const Region& region, const geo::Frame& frame, double toFace) const {
  constexpr double kStep = 1, kWidth = 5;
  const auto [first, last] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.u; });
  const auto [low, high] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.v; });
  const double left = first.at.u, width = last.at.u - left, foot = low.at.v, top = high.at.v;
  // A width of 23 gives 5 steps and so 6 samples. Without surfaces the ground is level, and its
  // two ends are enough.
  const int steps = surfaces_.empty() ? 1 : int(std::clamp(std::ceil(width / kWidth), 1.0, 50.0));
  Ring below{{{left - 1, foot - 1}}, {{left + width + 1, foot - 1}}};
  double lowest = INFINITY, highest = -INFINITY;
  for (int i = steps; i >= 0; --i) {
    const double u = left + width * i / steps;
    double height = -INFINITY;
    for (const double away : {1.0, 3.0})
      height = std::max(height, heightAt(flat(frame.at({u, foot}) + frame.z() * (toFace + away))));
    // An infinite plane ends at top + 2 here: the ring stays finite, and the whole surface counts
    // as below.
    const double v = std::clamp((height - frame.origin.z) / frame.y.z, foot - 2, top + 2);
    lowest = std::min(lowest, v), highest = std::max(highest, v);
    if (i == steps) below.push_back({{left + width + 1, v}});
    below.push_back({{u, v}});
    if (i == 0) below.push_back({{left - 1, v}});
  }
  // This test must come first, as it decides for low surfaces: with foot 0, top 1.5 and ground at
  // 0.8 both tests hold, and all of it counts as above.
  if (!(highest > foot + kStep)) return {{region}, {}};
  if (lowest > top - kStep) return {{}, {region}};
  Arrangement cut(10 * geo::kNear);
  cut.add(region, Arrangement::first);
  cut.add(below, Arrangement::second);
  return {cut.regions([](int own, int under) { return own > 0 && under <= 0; }),
          cut.regions([](int own, int under) { return own > 0 && under > 0; })};
}

}  // namespace Vantrel::Engine
