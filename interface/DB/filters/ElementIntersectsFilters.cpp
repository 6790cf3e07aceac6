/*
 * Builds and reads filters that pass elements whose solids meet a given element or solid. Each
 * constructor makes an engine filter and hands it to the base class, and the getters later read
 * the element or solid back out of that engine filter. The static support checks need no filter
 * object.
 */
#include "interface/DB/filters/ElementIntersectsFilters.h"
#include "engine/filters/shapeFilters.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

bool ElementIntersectsFilter::IsCategorySupported(const Ref<Element>& element) {
  return callChecked([](const eng::Element& e) { return Engine::isCategorySupported(e); }, ARG(element));
}
bool ElementIntersectsFilter::IsElementSupported(const Ref<Element>& element) {
  return callChecked([](const eng::Element& e) { return Engine::isElementSupported(e); }, ARG(element));
}

// The inverted flag goes into the engine filter at construction and has no getter here.
ElementIntersectsElementFilter::ElementIntersectsElementFilter(const Ref<Element>& element, bool inverted)
    : ElementIntersectsFilter(
          callChecked([&](const eng::Element& e) { return Owner(new Engine(e, inverted)); }, ARG(element))) {}
Ref<Element> ElementIntersectsElementFilter::GetElement() const {
  return call([&] { return wrap<Element>(engine(this).getElement()); });
}

ElementIntersectsSolidFilter::ElementIntersectsSolidFilter(const Ref<Solid>& solid, bool inverted)
    : ElementIntersectsFilter(make<Engine>(ARG(solid), ARG(inverted))) {}
Ref<Solid> ElementIntersectsSolidFilter::GetSolid() const {
  return call([&] { return copyOut<Solid>(engine(this).solid); });
}

}  // namespace Vantrel::Tarsil::DB
