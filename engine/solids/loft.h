// Free forms: solids and surfaces through profiles that may lie anywhere in space.
#pragma once
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {

using Section = std::vector<CurveLoop>;  // the outline of a profile, then its holes; or one open row

// Loops correspond to each other in their order, and so do the corners of loops. Between two profiles sides are
// straight, through more of them they are smooth. Each curve of the first profile makes one side, all the way.
// One closed profile makes a sheet, and so do open ones: a solid of no thickness, whose back has faces of its own.
// Throws when there is no such shape, also when it would pass through itself.
SolidPtr loft(std::span<const Section> profiles);

// Along a path of one or more curves, on which each profile stands somewhere; one of them is carried all the way.
SolidPtr loftAlong(const CurveLoop& path, std::span<const Section> profiles);

// Whether its skin passes through itself. That of a sheet's back is not looked at.
bool crossesItself(const Solid& solid);

namespace kernel {
SolidPtr through(std::span<const CurveLoop> profiles, Origin startCap);
SolidPtr surface(std::span<const CurveLoop> openRows);
SolidPtr sheet(const Profile& profile);
}  // namespace kernel

}  // namespace Vantrel::Engine::geo
