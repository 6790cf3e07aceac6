// What users click to flip an instance of the family, or to turn it.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/enumerations/Families.h"

namespace Vantrel::Engine {

class ControlIconElem : public ElementClass<ControlIconElem, Element> {  // in one view, which owns it
public:
  FIELD(Tarsil::DB::ControlShape, shape);  // as it was drawn; when it is turned, its direction tells
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, baseDir, XYZ(0, 1, 0), Placed::Direction);
};

}  // namespace Vantrel::Engine
