// In a family, a parameter can say how many members an array has: the boards of a shelf, the steps of a ladder.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class BaseArray;

class ArrayLabel : public ElementClass<ArrayLabel, InternalElement> {
public:
  FIELD(ElementId, arrayId, {}, Link::DiesWith);
  FIELD(ElementId, parameterId, {}, Link::DiesWith);
  FIELD(ElementId, settingsId, {}, Link::DiesWith);  // of the document, which tell the current type

  static const ArrayLabel* find(const BaseArray& array);  // null: it has as many as it was given
  // Types that say nothing yet get the present number. An invalid parameter takes the label away.
  static void set(const BaseArray& array, ElementId parameterId);
  void regenerate(ADocument& document) const override;  // refuses numbers that the array cannot have
};

}  // namespace Vantrel::Engine
