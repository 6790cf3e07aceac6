// Not for add-ins.
#pragma once
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil {

std::vector<geo::Vec> groundOf(const std::vector<DB::XYZ>& points);  // refuses points that lie too far away

}  // namespace Vantrel::Tarsil
