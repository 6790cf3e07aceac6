// Implemented by what marks a point of another element, which may have no end, as a level: where a house goes elsewhere
// with the view in which it stands, so does the point.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/ChosenIds.h"

namespace Vantrel::Engine {

class OnPlane {
public:
  static void goAlong(ADocument& document, const Element& e, const ChosenIds& going, const geo::Trf& by) {
    const auto* mark = dynamic_cast<const OnPlane*>(&e);
    if (mark && !going.has(mark->getMarkedId())) dynamic_cast<OnPlane&>(*document.edit(e)).movePoint(by);
  }
protected:
  ~OnPlane() = default;
  virtual ElementId getMarkedId() const = 0;
  virtual void movePoint(const geo::Trf& by) = 0;
};

}  // namespace Vantrel::Engine
