// Points and axes as add-ins give them. Not for add-ins.
#pragma once
#include "engine/geometry/vec.h"
#include "foundation/Arr.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

class ReferencePointArray;

// Refuses what is no right-handed system of unit axes.
eng::geo::Frame axesOf(const eng::geo::Trf& system, const char* argName);
// For a curve through them: two or more, each once. The text is for a null among them.
Arr<ElementId> idsOfPoints(const Ref<ReferencePointArray>& points, const eng::ADocument& document,
                           const char* nullItem);

}  // namespace Vantrel::Tarsil::DB
