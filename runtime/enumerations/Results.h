// The vocabularies of display styles, by which results of analyses show in views. ShowPredefined: where a flag says so.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Analysis {

ENUM(AnalysisDisplayStyleColorSettingsType, GradientColor, SolidColorRanges)
ENUM(AnalysisDisplayStyleMarkerType, Circle, Square, Triangle)
// ShowPredefined, here and below: at the points that came with a flag.
ENUM(AnalysisDisplayStyleMarkerTextLabelType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleDiagramFenceType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleDiagramTextLabelType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleVectorTextType, ShowAll, ShowNone, ShowPredefined)
// Of the length of the arrow. NoScaling: 2 mm on paper.
ENUM(AnalysisDisplayStyleVectorArrowheadScale, NoScaling, Length5Percent, Length10Percent, Length15Percent,
     Length20Percent)
// Whether arrows end or begin at their points.
ENUM(AnalysisDisplayStyleVectorPosition, ToDataPoint, FromDataPoint)
ENUM(AnalysisDisplayStyleVectorOrientation, Linear, ArcAroundVectorAxis)

}  // namespace Vantrel::Tarsil::DB::Analysis
