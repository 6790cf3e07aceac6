// The vocabularies of surfaces that are divided by a grid, and of the tiles on them.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// FixedDistance: exactly so far apart, with a rest at the border. All others are equal parts: so many, the fewest that
// are no wider (MaximumSpacing), or the most that are no narrower (MinimumSpacing).
ENUM(SpacingRuleLayout, None, FixedDistance, FixedNumber, MaximumSpacing, MinimumSpacing = 5)
// From where a FixedDistance is measured.
ENUM(SpacingRuleJustification, Center = 2, Beginning = 4, End = 5)
ENUM(GridNodeLocation, Interior, Boundary, Exterior)
// What is left of tiles that the border cuts: nothing, the part within it, or all.
ENUM(BorderTile, Empty, Partial, Overhanging)
// On which side of a node the segment begins.
ENUM(GridSegmentDirection, PositiveU, NegativeU, PositiveV, NegativeV)
ENUM(ComponentRotation, Angle0 = 0, Angle90 = 90, Angle180 = 180, Angle270 = 270)
ENUM(TilePatternsBuiltIn, Rectangle = 1, Triangle_Bent, Rhomboid, Hexagon, HalfStep, ThirdStep,
     TriangleCheckerboard_Bent, RectangleCheckerboard, RhomboidCheckerboard, TriangleStep_Bent, Arrows, ZigZag, Octagon,
     OctagonRotate, Triangle_Flat, TriangleCheckerboard_Flat)

}  // namespace Vantrel::Tarsil::DB
