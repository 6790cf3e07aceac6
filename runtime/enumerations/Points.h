// The vocabularies of reference points: where they stand on a curve, how they are drawn, what they are for.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// Normalized: from 0 to 1 over the whole curve. Lengths are in feet, the chord being straight from the end. Angle: in
// radians, on arcs alone.
ENUM(PointOnCurveMeasurementType, NonNormalizedCurveParameter = 1, NormalizedCurveParameter, SegmentLength,
     NormalizedSegmentLength, ChordLength, Angle)
ENUM(PointOnCurveMeasureFrom, Beginning = 1, End)
ENUM(CoordinatePlaneVisibility, Never, WhenSelected, Always)
// How a curve comes to lie on a surface between its points: it falls down, moves level, or runs straight in U and V.
ENUM(CurveProjectionType, FromTopDown, ParallelToLevel, FollowSurfaceUV)

ENUM(AdaptivePointType, ReferencePoint, PlacementPoint, ShapeHandlePoint)
// How the axes of a point stand in a placed component. HostReference: as those of what it is placed on, AutoFlip: never
// upside down. Vertical: Z up. PlacementOrthogonal: square to the plane of the points. FamilyOrthogonal: as in the
// family.
ENUM(AdaptivePointOrientationType, HostReferenceStrictly = 2, HostReferenceAutoFlip = 3, PlacementVertical = 6,
     PlacementOrthogonal = 7, FamilyVertical = 8, FamilyOrthogonal = 9)
ENUM(AdaptivePointConstraintType, None, Plane_YZ, Plane_ZX, Plane_XY, Axis_X, Axis_Y, Axis_Z)

}  // namespace Vantrel::Tarsil::DB
