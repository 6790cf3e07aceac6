// The upright box around a shape.
#pragma once
#include "engine/geometry/box.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

struct Extent : Outline {
  using Outline::add;
  void add(const Curve& c);
  void add(const Solid& s, const Trf& placed = {});
  void add(const Rep& r, const Trf& placed = {});
  Vec middle() const { return isEmpty() ? Vec() : (min + max) / 2; }
};

// An overview of elements that knows where they stand.
struct KnowsPlaces {
  // All whose boxes may reach into that one, and some others.
  virtual void eachNear(const Outline& box, FunctionRef<void(ElementId)> f) const = 0;
protected:
  ~KnowsPlaces() = default;
};

}  // namespace Vantrel::Engine::geo
