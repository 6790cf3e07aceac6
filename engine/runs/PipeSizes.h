// Which sizes of pipes there are: by material, connection and schedule, then by nominal diameter.
#pragma once
#include "engine/runs/curveTypes.h"

namespace Vantrel::Engine {

struct QynSize {
  double nominal = 0, inner = 0, outer = 0;
  bool inSizeList = true, usedBySizing = true;
  static constexpr auto members() {
    return std::tuple(&QynSize::nominal, &QynSize::inner, &QynSize::outer, &QynSize::inSizeList,
                      &QynSize::usedBySizing);
  }
  bool isPossible() const;  // it has a wall, or none, and a way within
};

struct PipeSizes {  // of one kind of pipe
  ElementId materialId, connectionTypeId, scheduleId;
  Arr<QynSize> sizes;  // ascending
  static constexpr auto members() {
    return std::tuple(&PipeSizes::materialId, &PipeSizes::connectionTypeId, &PipeSizes::scheduleId, &PipeSizes::sizes);
  }
  const QynSize* find(double nominal) const;  // null: there is none
};

class QynPipeSizesElem : public ElementClass<QynPipeSizesElem, Element> {  // one in each document
public:
  FIELD(Arr<PipeSizes>, kinds, {}, {Link::Needs, Concerns::Nobody});
  const PipeSizes* find(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId) const;
  Err add(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId, const QynSize& size);
  Err remove(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId, double nominal);
  Needed getNeeded() const override { return Needed::Always; }
  void regenerate(ADocument& document) const override;  // drops what is of a type that is gone
};
const QynSize* findSize(const QynPipeType& type, double nominal);  // null: it has no such size

}  // namespace Vantrel::Engine
