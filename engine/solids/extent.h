// The upright box around a shape.
#pragma once
#include "engine/geometry/box.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

struct Extent : Outline {
  bool lasts = true;  // false: it may change while no element does, with the text of a tag or a linked model
  using Outline::add;
  void add(const Extent& other);
  void add(const Curve& c);
  void add(const Solid& s, const Trf& placed = {});
  void add(const Rep& r, const Trf& placed = {});
  Vec middle() const { return isEmpty() ? Vec() : (min + max) / 2; }
};

}  // namespace Vantrel::Engine::geo
