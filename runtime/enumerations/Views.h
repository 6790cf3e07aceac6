// The vocabularies of views.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(ViewType, Undefined, FloorPlan, CeilingPlan, Elevation, ThreeD, Schedule, DrawingSheet, Report = 8,
     DraftingView = 10, Legend = 11, EngineeringPlan = 115, AreaPlan = 116, Section = 117, Detail = 118,
     CostReport = 119, LoadsReport = 120, PresureLossReport = 121, ColumnSchedule = 122, PanelSchedule = 123,
     Walkthrough = 124, Rendering = 125, Internal = 214)
ENUM(ViewPlanType, FloorPlan = 1, CeilingPlan = 2)
// Lighting: from fixed angles. The others follow the sun at the site.
ENUM(SunAndShadowType, StillImage, OneDayStudy, MultiDayStudy, Lighting)
ENUM(SunStudyTimeInterval, Minutes15, Minutes30, Minutes45, Hour, Day, Week, Month)
ENUM(TemporaryViewMode, RevealHiddenElements = 1, TemporaryHideIsolate = 2, WorksharingDisplay = 3, AnalyticalModel = 4)

}  // namespace Vantrel::Tarsil::DB
