// Implemented by what stands on a sheet of paper and shows something of the model there, as a view does. It can be
// moved on its sheet, and no more than that; where the model moves, it stays.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class OnPaper {
public:
  virtual const char* whyNotCopied() const = 0;  // in a sentence
  virtual const char* whyNotTurned() const = 0;  // nor mirrored

  static const OnPaper* find(const Element& e) {  // null: it stands in the model, or is drawn
    return e.ownerViewId == ElementId() ? nullptr : dynamic_cast<const OnPaper*>(&e);
  }
protected:
  ~OnPaper() = default;
};

}  // namespace Vantrel::Engine
