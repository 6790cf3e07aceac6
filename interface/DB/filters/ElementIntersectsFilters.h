// Filters for elements whose solids share room with others. Touching is not enough.
#pragma once
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Engine {
class ElementIntersectsElementFilter;
class ElementIntersectsFilter;
class ElementIntersectsSolidFilter;
}
namespace Vantrel::Tarsil::DB {

class Solid;

class ElementIntersectsFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::ElementIntersectsFilter;
  using ElementSlowFilter::ElementSlowFilter;
  static bool IsCategorySupported(const Ref<Element>& element);  // elements of its category are built of solids
  static bool IsElementSupported(const Ref<Element>& element);   // it has a solid
};
class ElementIntersectsElementFilter : public ElementIntersectsFilter {  // an element intersects itself
public:
  using Engine = Vantrel::Engine::ElementIntersectsElementFilter;
  explicit ElementIntersectsElementFilter(const Ref<Element>& element, bool inverted = false);
  Ref<Element> GetElement() const;  // null: it is gone, and nothing intersects it
};
class ElementIntersectsSolidFilter : public ElementIntersectsFilter {
public:
  using Engine = Vantrel::Engine::ElementIntersectsSolidFilter;
  explicit ElementIntersectsSolidFilter(const Ref<Solid>& solid, bool inverted = false);
  Ref<Solid> GetSolid() const;
};

}  // namespace Vantrel::Tarsil::DB
