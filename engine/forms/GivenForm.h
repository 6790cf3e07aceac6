// A solid in a family that nobody has drawn there: its faces were given, as those in files of other programs are.
#pragma once
#include "engine/forms/GenSweep.h"

namespace Vantrel::Engine {

class GivenForm : public ElementClass<GivenForm, GenSweep> {
public:
  FIELD(Arr<XYZ>, corners, {}, Placed::Point);
  FIELD(Arr<int>, rings);  // of each face, and behind it of its holes: how many corners, below 0 for a hole, then these
  void take(const geo::Solid& solid);  // whose faces are plane
protected:
  Solids makeSolids() const override;
};

}  // namespace Vantrel::Engine
