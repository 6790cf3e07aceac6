// What came from an IFC file as nothing but its parts, as a stair of flights and railings, and has no element of its
// own here: the parts go out together again.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class IFCWhole : public ElementClass<IFCWhole, InternalElement> {
public:
  FIELD(std::string, kind);  // see IFCKind::toText
  FIELD(std::string, title);
  FIELD(Arr<int>, parts);  // their numbers, without links as in IFCGrid; some may be wholes themselves
};

}  // namespace Vantrel::Engine
