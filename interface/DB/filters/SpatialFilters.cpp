/*
 * Puts the public filters by place on top of the engine's. Constructors build the engine object
 * and hand it to the base class; getters and setters then work on that object, so nothing is
 * stored here a second time. The box filters are quick filters, and those that intersect elements
 * or solids are slow ones.
 */
#include "interface/DB/filters/SpatialFilters.h"
#include "engine/filters/shapeFilters.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

// Without a tolerance the outline is taken as it is. A second argument of true picks this
// constructor and 0.5 the next one; a plain integer such as 1 converts to both equally well and
// does not compile.
BoundingBoxIntersectsFilter::BoundingBoxIntersectsFilter(const Ref<Outline>& outline, bool inverted)
    : BoundingBoxIntersectsFilter(outline, 0.0, inverted) {}
BoundingBoxIntersectsFilter::BoundingBoxIntersectsFilter(const Ref<Outline>& outline, double tolerance, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(outline), ARG(tolerance), ARG(inverted))) {}
// Changing the outline that is returned does not move the filter, and there is no setter for it:
// another box needs a new filter.
Ref<Outline> BoundingBoxIntersectsFilter::GetBoundingBox() const { return ref<Outline, &Engine::outline>(this); }
double BoundingBoxIntersectsFilter::get_Tolerance() const { return get<&Engine::tolerance>(this); }
void BoundingBoxIntersectsFilter::set_Tolerance(double tolerance) { set<&Engine::tolerance>(this, ARG(tolerance)); }

// Shares the overloads of the filter above, so the same care is needed with the second argument.
BoundingBoxIsInsideFilter::BoundingBoxIsInsideFilter(const Ref<Outline>& outline, bool inverted)
    : BoundingBoxIsInsideFilter(outline, 0.0, inverted) {}
BoundingBoxIsInsideFilter::BoundingBoxIsInsideFilter(const Ref<Outline>& outline, double tolerance, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(outline), ARG(tolerance), ARG(inverted))) {}
Ref<Outline> BoundingBoxIsInsideFilter::GetBoundingBox() const { return ref<Outline, &Engine::outline>(this); }
double BoundingBoxIsInsideFilter::get_Tolerance() const { return get<&Engine::tolerance>(this); }
// The tolerance can change after the filter is made, while the outline and the inversion are fixed
// by the constructor.
void BoundingBoxIsInsideFilter::set_Tolerance(double tolerance) { set<&Engine::tolerance>(this, ARG(tolerance)); }

BoundingBoxContainsPointFilter::BoundingBoxContainsPointFilter(const XYZ& point, bool inverted)
    : BoundingBoxContainsPointFilter(point, 0.0, inverted) {}
// The point must first become the engine's kind of vector, so the engine object is made by hand
// here and given to Owner, where the other box filters use make.
BoundingBoxContainsPointFilter::BoundingBoxContainsPointFilter(const XYZ& point, double tolerance, bool inverted)
    : ElementQuickFilter(
          call([&](const XYZ& p) { return Owner(new Engine(geo::toVec(p), tolerance, inverted)); }, ARG(point))) {}
XYZ BoundingBoxContainsPointFilter::get_Point() const { return get<&Engine::point>(this); }
// Unlike the outlines above, the point can be replaced, so one filter can be used for several
// points in turn.
void BoundingBoxContainsPointFilter::set_Point(const XYZ& point) { set<&Engine::point>(this, ARG(point)); }
double BoundingBoxContainsPointFilter::get_Tolerance() const { return get<&Engine::tolerance>(this); }
void BoundingBoxContainsPointFilter::set_Tolerance(double tolerance) { set<&Engine::tolerance>(this, ARG(tolerance)); }

// --- ElementIntersectsFilters

bool ElementIntersectsFilter::IsCategorySupported(const Ref<Element>& element) {
  // Needs no filter: it tells beforehand whether the element's category is one that these filters
  // work on. The next method asks about the element itself.
  return callChecked([](const eng::Element& e) { return Engine::isCategorySupported(e); }, ARG(element));
}
bool ElementIntersectsFilter::IsElementSupported(const Ref<Element>& element) {
  return callChecked([](const eng::Element& e) { return Engine::isElementSupported(e); }, ARG(element));
}

// The engine filter is made from the element itself, inside callChecked, and not from a copy of
// its solids.
ElementIntersectsElementFilter::ElementIntersectsElementFilter(const Ref<Element>& element, bool inverted)
    : ElementIntersectsFilter(
          callChecked([&](const eng::Element& e) { return Owner(new Engine(e, inverted)); }, ARG(element))) {}
Ref<Element> ElementIntersectsElementFilter::GetElement() const {
  // Wraps the element that the engine finds now, so the answer can change after the filter was
  // made.
  return call([&] { return wrap<Element>(engine(this).getElement()); });
}

ElementIntersectsSolidFilter::ElementIntersectsSolidFilter(const Ref<Solid>& solid, bool inverted)
    : ElementIntersectsFilter(make<Engine>(ARG(solid), ARG(inverted))) {}
Ref<Solid> ElementIntersectsSolidFilter::GetSolid() const {
  // The solid is copied out, where GetElement above wraps the element in the model.
  return call([&] { return copyOut<Solid>(engine(this).solid); });
}

}  // namespace Vantrel::Tarsil::DB
