// What the makers of walls, floors and roofs share. Not for add-ins.
#pragma once
#include "engine/geometry/loop.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::Creation {

// A closed loop of the curves, in their order, and the normal of its plane, which may be given. Refuses others with the
// stated texts.
std::pair<geo::CurveLoop, geo::Vec> faceOf(const DB::CurveArray& profile, const DB::XYZ* normal);

DB::ElementId nearestLevel(const eng::ADocument& document, double elevation);  // invalid when there is none

}  // namespace Vantrel::Tarsil::Creation
