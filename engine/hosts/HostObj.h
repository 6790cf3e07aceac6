// What others are placed in: walls, floors, roofs.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

namespace geo {
class Solid;
struct Reference;
}

class HostObj : public ElementClass<HostObj, Element> {
public:
  enum class Side { Interior, Exterior, Top, Bottom };  // the first two as ShellLayerType
  // References to the faces that it has on a side; openings have none there.
  std::vector<geo::Reference> getFaces(Side side) const;
  // Doors, windows and the like, and openings when asked for.
  std::vector<ElementId> findInserts(bool openings) const;
protected:
  virtual bool liesOn(Side side, const geo::Solid& solid, int face) const;  // top and bottom: it looks up or down
};

}  // namespace Vantrel::Engine
