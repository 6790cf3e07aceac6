// The vocabulary of structural analysis: analytical models, loads and supports.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// As the parameters of physical elements say it: one value less than AnalyzeAs has, and other numbers.
ENUM(AnalyzesAsType, AA_Hanger, AA_Gravity, AA_Lateral, AA_SlabOneWay, AA_Mat, AA_SlabOnGrade, AA_Not_For_Analysis,
     AA_SlabTwoWay, AA_GravityLateral)
ENUM(StructuralBehavior, Isotropic, Orthotropic)
// What an end leaves free: nothing, all turning, bending alone, or what its own six values say.
ENUM(StructuralReleaseType, kFixed, kPinned, kBendingMoment, kUserDefined)

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Structure {

// ActiveCurves: what is analysed. RawCurves: as the element itself lies. ApproximatedCurves: chords in place of arcs,
// none unless the model is approximated. BaseCurve: of a wall, the line at its foot.
ENUM(AnalyticalCurveType, RawCurves, RigidLinkHead, RigidLinkTail, ActiveCurves, ApproximatedCurves, BaseCurve,
     AllRigidLinks)
ENUM(AnalyticalDirection, Vertical, VerticalTop, VerticalBottom, Horizontal, HorizontalStart, HorizontalEnd, Any, X, Y,
     Z)
ENUM(AnalyticalElementSelector, StartOrBase, EndOrTop, Whole)
// FromColumn: of a beam: as the column says at which it ends.
ENUM(AnalyticalRigidLinksOption, Enabled, Disabled, FromColumn)
ENUM(AnalyzeAs, Hanger, Gravity, Lateral, SlabOneWay, Mat, SlabOnGrade, NotForAnalysis = 7, NotApplicable, SlabTwoWay,
     GravityLateral)
ENUM(PositionOnCurve, StartPointPosition, EndPointPosition, MainPosition)

ENUM(AnalyticalCurveSelector, StartPoint, EndPoint, WholeCurve)
ENUM(AnalyticalSupportType, UnknownSupport, PointSupport, CurveSupport, SurfaceSupport)
ENUM(AnalyticalSupportPriority, UnknownPriority, HighestPriority, SecondHighestPriority, ThirdHighestPriority,
     FourthHigestPriority)
ENUM(AnalyticalAlignmentMethod, AutoDetect, Projection, ManuallyAdjusted)
ENUM(AnalyticalProjectionType, Top, Center, Bottom, SideOne, SideTwo, AutoDetect, Invalid, SketchCurve, DatumPlane,
     NotApplicable, Default, CenterOfCore, LocationLine)

ENUM(BoundaryConditionsType, Nothing = -1, Point, Line, Area)
ENUM(TranslationRotationValue, Fixed, Release, Spring)

}  // namespace Vantrel::Tarsil::DB::Structure
