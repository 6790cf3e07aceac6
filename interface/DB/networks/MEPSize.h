// A size that pipes can have.
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
// The name is enough for this header; the fields are needed only by the constructor and getters in
// MEPSize.cpp.
struct QynSize;
}
namespace Vantrel::Tarsil::DB {

class MEPSize : public Owning<Vantrel::Engine::QynSize> {
public:
  using Owning::Owning;
  // Takes no document, for the new size is held by the object itself.
  MEPSize(double nominalDiameter, double innerDiameter, double outerDiameter, bool usedInSizeLists, bool usedInSizing);
  double get_NominalDiameter() const;
  double get_InnerDiameter() const;
  double get_OuterDiameter() const;
  bool get_UsedInSizeLists() const;
  bool get_UsedInSizing() const;
};

}  // namespace Vantrel::Tarsil::DB
