// One grid of an IFC file. There it has many axes, in two or three directions, and stands on a storey; here each of
// them is a grid of its own. This remembers which ones were together, so that they go out as they came.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class IFCGrid : public ElementClass<IFCGrid, InternalElement> {
public:
  static constexpr int kDirections = 3;  // U, V and W
  struct Axis {
    int line = 0;  // its number. No link: ten thousand lines of one grid would each look for themselves in here
    int direction = 0;
    std::string tag{}, name{};  // in the file, and here: another one may have had its name already
    static constexpr auto members() { return std::tuple(&Axis::line, &Axis::direction, &Axis::tag, &Axis::name); }
    bool operator==(const Axis&) const = default;
    bool isPossible() const { return direction >= 0 && direction < kDirections; }
  };
  FIELD(std::string, title);
  FIELD(Arr<Axis>, axes);
};

}  // namespace Vantrel::Engine
