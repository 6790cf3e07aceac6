// The box around points.
#pragma once
#include <array>
#include <limits>

#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

// A box along the axes of the model. A new one is empty; points make it grow.
struct Outline {
  static constexpr double kNowhere = std::numeric_limits<double>::infinity();
  Vec min{kNowhere, kNowhere, kNowhere}, max{-kNowhere, -kNowhere, -kNowhere};

  bool isEmpty() const { return !(min.x <= max.x && min.y <= max.y && min.z <= max.z); }
  void add(Vec p) {
    min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
    max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
  }
  Outline grown(double by) const { return {min - Vec{by, by, by}, max + Vec{by, by, by}}; }
  bool contains(Vec p) const {
    return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y && min.z <= p.z && p.z <= max.z;
  }
  bool contains(const Outline& o) const { return !o.isEmpty() && contains(o.min) && contains(o.max); }
  bool intersects(const Outline& o) const {
    return !isEmpty() && !o.isEmpty() && min.x <= o.max.x && o.min.x <= max.x && min.y <= o.max.y && o.min.y <= max.y &&
           min.z <= o.max.z && o.min.z <= max.z;
  }
};

// A box in a place of its own, which may be open on some sides: the extents of an element, a section box, a crop.
struct BoundedSpace {
  Trf trf{};  // from the box to the model; it neither scales nor mirrors
  Vec min, max;
  std::array<std::array<bool, 3>, 2> active{{{true, true, true}, {true, true, true}}};  // lower and upper bounds
  bool on = true;

  Outline outline() const {  // in the model
    Outline all;
    if (Outline{min, max}.isEmpty()) return all;
    for (int corner = 0; corner < 8; ++corner)
      all.add(trf.point({corner & 1 ? max.x : min.x, corner & 2 ? max.y : min.y, corner & 4 ? max.z : min.z}));
    return all;
  }
};

}  // namespace Vantrel::Engine::geo
