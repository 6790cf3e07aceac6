// The upright box around a shape.
#pragma once
#include "engine/geometry/graphics.h"

namespace Vantrel::Engine::geo {

// Grows to hold each point, curve, solid or representation added; while empty() is true, min and
// max bound nothing yet.
class Extent {
  bool empty_ = true;
public:
  Vec min, max;
  bool empty() const { return empty_; }
  void add(Vec p);
  void add(const Curve& c);
  void add(const Solid& s, const Trf& placed = {});
  void add(const Rep& r, const Trf& placed = {});
  Vec middle() const { return (min + max) / 2; }
};

}  // namespace Vantrel::Engine::geo
