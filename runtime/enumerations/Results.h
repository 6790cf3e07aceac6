// The vocabularies of display styles, by which results of analyses show in views. ShowPredefined: where a flag says so.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Analysis {

ENUM(AnalysisDisplayStyleColorSettingsType, GradientColor, SolidColorRanges)
ENUM(AnalysisDisplayStyleMarkerType, Circle, Square, Triangle)
ENUM(AnalysisDisplayStyleMarkerTextLabelType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleDiagramFenceType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleDiagramTextLabelType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleVectorTextType, ShowAll, ShowNone, ShowPredefined)
ENUM(AnalysisDisplayStyleVectorArrowheadScale, NoScaling, Length5Percent, Length10Percent, Length15Percent,
     Length20Percent)
ENUM(AnalysisDisplayStyleVectorPosition, ToDataPoint, FromDataPoint)
ENUM(AnalysisDisplayStyleVectorOrientation, Linear, ArcAroundVectorAxis)

}  // namespace Vantrel::Tarsil::DB::Analysis
