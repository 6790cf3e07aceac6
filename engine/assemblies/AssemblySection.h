// A section through an assembly, or a plan of it: for its shop drawing.
#pragma once
#include "engine/views/ViewKinds.h"
#include "runtime/enumerations/Assemblies.h"

namespace Vantrel::Engine {

class AssemblyInstance;
using Tarsil::DB::AssemblyDetailViewOrientation;

// It goes, turns and grows as its assembly does. Where somebody has moved or cropped it himself, it stays as he has it.
class AssemblySection : public ElementClass<AssemblySection, DBViewSection> {
public:
  struct Fit {  // around the assembly when the section followed it last
    XYZ middle, x, y, min, max;
    bool isAgainst = false;  // it looks along the longest member from its end to its start
    XYZ origin, right;       // of the section then
    static constexpr auto members() {
      return std::tuple(&Fit::middle, &Fit::x, &Fit::y, &Fit::min, &Fit::max, &Fit::isAgainst, &Fit::origin,
                        &Fit::right);
    }
  };
  FIELD(AssemblyDetailViewOrientation, direction, {}, Concerns::Nobody);
  FIELD(Fit, fit, {}, Concerns::Nobody);

  static ElementId create(const AssemblyInstance& assembly, AssemblyDetailViewOrientation direction);
  void follow() const;  // once all is up to date
};

}  // namespace Vantrel::Engine
