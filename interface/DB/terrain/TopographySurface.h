// The ground around a building.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class SiteSurface;
}
namespace Vantrel::Tarsil::DB {

class TopographySurface : public Element {
public:
  using Engine = Vantrel::Engine::SiteSurface;
  using Element::Element;
  void AddPoints(const std::vector<XYZ>& points);  // in place of those that stood at the same spots
};

}  // namespace Vantrel::Tarsil::DB
