// Free forms: solids and surfaces through profiles that may lie anywhere in space.
#pragma once
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {

using Section = std::vector<CurveLoop>;  // the outline of a profile, then its holes; or one open row

// An edge over one side, between two straight profiles: from where a curve of the first one begins to where that of the
// second one ends, or the other way. Sides that are not plane are folded then.
struct Diagonal {
  int loop = 0, curve = 0;
  bool fromEnd = false;
};

// Loops correspond to each other in their order, and so do the corners of loops. Between two profiles sides are
// straight, through more of them they are smooth. Each curve of the first profile makes one side, all the way.
// Straight profiles need not be plane: such ends are folded.
// One closed profile makes a sheet, and so do open ones: a solid of no thickness, whose back has faces of its own.
// Throws when there is no such shape, also when it would pass through itself.
SolidPtr loft(std::span<const Section> profiles, std::span<const Diagonal> = {});

// An open row turned about the frame's z, with which it lies in a plane. What reaches the axis at both ends is closed
// by that; any other makes a sheet.
SolidPtr turnedRow(const Frame&, CurveLoop row, double startAngle, double endAngle);

// Along a path of one or more curves, on which each profile stands somewhere; one of them is carried all the way.
SolidPtr loftAlong(const CurveLoop& path, std::span<const Section> profiles);

// Whether its skin passes through itself. That of a sheet's back is not looked at.
bool crossesItself(const Solid& solid);

namespace kernel {
SolidPtr through(std::span<const CurveLoop> profiles, Origin startCap);
// The first body without the others, which reach from its start to its end and touch nothing else of it.
SolidPtr bored(std::span<const SolidPtr> bodies);
SolidPtr surface(std::span<const CurveLoop> openRows);
SolidPtr sheet(const Profile& profile);
SolidPtr turnedRow(const CurveLoop& row, Vec at, Vec axis, double angle);
}  // namespace kernel

}  // namespace Vantrel::Engine::geo
