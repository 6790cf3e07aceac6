// The stages in which a building comes about.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class ProjectPhase;
}
namespace Vantrel::Tarsil::DB {

class Phase : public Element {
public:
  using Engine = Vantrel::Engine::ProjectPhase;
  using Element::Element;
};

}  // namespace Vantrel::Tarsil::DB
