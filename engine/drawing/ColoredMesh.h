// Surfaces that tell values by their colours, as results of analyses do.
#pragma once
#include <memory>
#include "engine/paper/Drawing.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

struct ColorScale {
  struct Stop {
    double value;
    std::uint32_t color;
  };
  std::vector<Stop> stops;  // ascending
  bool inRanges = false;    // a colour holds up to the next one; else they flow into each other
  std::uint32_t at(double value) const;
};

struct ColoredMesh {
  std::shared_ptr<const geo::Mesh> mesh;  // in the model
  std::vector<float> values;              // at its points
  std::shared_ptr<const ColorScale> scale;
  std::vector<std::array<geo::Vec, 2>> lines{};  // on the surface, as far as it is seen
  Pen pen{};
};

}  // namespace Vantrel::Engine
