// The types of walls, floors and roofs: what layers their elements are made of, from the outer side to the inner.
#pragma once
#include <tuple>
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

struct Layer {
  double width = 0;
  ElementId materialId;
  int id = 0;  // lasts, and names the layer's faces; given by the type
  static constexpr auto members() { return std::tuple(&Layer::width, &Layer::materialId, &Layer::id); }
};

class HostObjAttr : public ElementClass<HostObjAttr, ElementType> {
public:
  FIELD(Arr<Layer>, layers, {}, Link::Uses);
  FIELD(int, lastLayer, {}, Concerns::Nobody);  // numbers are not used again

  double getWidth() const { return width_; }
  void regenerate(ADocument& document) const override;
private:
  mutable double width_ = 0;
};

}  // namespace Vantrel::Engine
