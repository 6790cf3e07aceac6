/*
 * Decides whether elements pass the filters on shapes. Nearby asks the document's Places for
 * candidates around the reach of a filter, and test then judges an element by its extent or its
 * solids. For solids, intersects goes from the cheap question to the dear one: boxes, category,
 * the element's own solids, and last the Boolean operation.
 */
#include "engine/filters/shapeFilters.h"
#include "engine/document/places.h"
#include "engine/elements/shapes.h"
#include "engine/filters/ElementRecord.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/views/ShownShapes.h"

namespace Vantrel::Engine {

using geo::SolidPtr;

bool ElementIsCurveDrivenFilter::test(const Element& e) const { return bool(e.getCurve()); }

bool BoxFilter::test(const Element& e) const {
  const geo::Outline box = e.getExtent();
  return !box.isEmpty() && fits(box);
}

ElementTable::Lists Nearby::listsOf(const ADocument& document, const geo::Outline& box) {
  // The result points into found_, so it holds only until the next call on the same Nearby.
  found_ = const_cast<ADocument&>(document).overview<Places>().findNear(box);
  return {&found_};
}

bool ElementIntersectsFilter::isCategorySupported(const Element& e) {
  return ShownShapes::mayShow(e);  // a room fills its place, and takes it from nobody
}
bool ElementIntersectsFilter::isElementSupported(const Element& e) {
  return !isElementType(e) && isCategorySupported(e) && !solidsOf(e).empty();
}

static bool overlap(const geo::Solid& a, const SolidPtr& b) {
  constexpr double kNothing = 1e-9;  // cubic feet
  try {
    // Solids that merely share a face have a common volume of 0 and do not count as overlapping.
    return combine(a, std::array{b}, geo::Combine::intersect)->mass().volume > kNothing;
  } catch (const geo::GeometryError&) { return false; }  // an open surface fills no room that others could share
}

// Boxes first: a Boolean operation costs a thousand times as much.
bool ElementIntersectsFilter::intersects(const Element& e, const std::vector<SolidPtr>& solids) {
  const geo::Outline around = e.getExtent();
  std::vector<SolidPtr> own;
  for (const SolidPtr& other : solids) {
    const geo::Outline box = other->outline();
    if (!around.intersects(box)) continue;
    // Category and solids are asked for only once a box meets, so an element far from all the
    // solids costs no more than its extent.
    if (own.empty() && !isCategorySupported(e)) return false;
    if (own.empty()) own = solidsOf(e);
    for (const SolidPtr& solid : own)
      if (solid->outline().intersects(box) && overlap(*solid, other)) return true;
  }
  return false;
}

ElementIntersectsElementFilter::ElementIntersectsElementFilter(const Element& element, bool inverted)
    : FilterClass(inverted),
      document_(&element.document()),
      id_(element.id()) {}
const Element* ElementIntersectsElementFilter::getElement() const {
  return document_ ? document_.ptr()->find(id_) : nullptr;
}
// If the element is gone or has no solids, nothing is added to the box.
geo::Outline ElementIntersectsElementFilter::reach() const {
  geo::Outline box;
  if (const Element* element = getElement())
    for (const SolidPtr& solid : solidsOf(*element)) {
      const geo::Outline own = solid->outline();
      if (!own.isEmpty()) box.add(own.min), box.add(own.max);
    }
  return box;
}
bool ElementIntersectsElementFilter::test(const Element& e) const {
  const Element* element = getElement();
  return element && intersects(e, solidsOf(*element));
}

}  // namespace Vantrel::Engine
