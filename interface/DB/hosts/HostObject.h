#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class HostObj;
}
namespace Vantrel::Tarsil::DB {

class HostObject : public Element {
public:
  using Engine = Vantrel::Engine::HostObj;
  using Element::Element;
  // What stands in it: doors, windows and the like; openings that are nothing else when asked for.
  std::vector<ElementId> FindInserts(bool addRectOpenings, bool includeShadows, bool includeEmbeddedWalls,
                                     bool includeSharedEmbeddedInserts) const;
};

}  // namespace Vantrel::Tarsil::DB
