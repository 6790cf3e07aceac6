// The vocabularies of reference points: where they stand on a curve, how they are drawn, what they are for.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(PointOnCurveMeasurementType, NonNormalizedCurveParameter = 1, NormalizedCurveParameter, SegmentLength,
     NormalizedSegmentLength, ChordLength, Angle)
ENUM(PointOnCurveMeasureFrom, Beginning = 1, End)
ENUM(CoordinatePlaneVisibility, Never, WhenSelected, Always)
ENUM(CurveProjectionType, FromTopDown, ParallelToLevel, FollowSurfaceUV)

ENUM(AdaptivePointType, ReferencePoint, PlacementPoint, ShapeHandlePoint)
ENUM(AdaptivePointOrientationType, HostReferenceStrictly = 2, HostReferenceAutoFlip = 3, PlacementVertical = 6,
     PlacementOrthogonal = 7, FamilyVertical = 8, FamilyOrthogonal = 9)
ENUM(AdaptivePointConstraintType, None, Plane_YZ, Plane_ZX, Plane_XY, Axis_X, Axis_Y, Axis_Z)

}  // namespace Vantrel::Tarsil::DB
