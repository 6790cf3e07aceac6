/*
 * Takes what quick filters ask about an element out of it once, in the constructor, so that later
 * questions are answered from the copy.
 */
#include "engine/filters/ElementRecord.h"
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

bool isElementType(const Element& e) { return cast<ElementType>(&e); }

// Within the class the plain name isElementType means the field, so the function has to be called
// with its namespace.
ElementRecord::ElementRecord(const Element& e)
    : id(e.id()),
      categoryId(e.getCategoryId()),
      ownerViewId(e.ownerViewId),
      designOptionId(e.designOptionId),
      worksetId(getWorksetId(e)),
      isElementType(Engine::isElementType(e)),
      isCurveDriven(bool(e.getCurve())),
      box(e.getExtent()) {}

}  // namespace Vantrel::Engine
