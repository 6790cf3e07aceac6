// Where axes and placements put something, from the units of a file.
#pragma once
#include "engine/geometry/vec.h"
#include "engine/ifcexchange/store/IFCFileOwner.h"

namespace Vantrel::Engine {

// The latter with all that it stands relative to. FromFile: feet in its units.
geo::Trf trfOfAxes(const IFCAnyHandle& axes, double fromFile);
geo::Trf totalTrfOf(const IFCAnyHandle& placement, double fromFile);

}  // namespace Vantrel::Engine
