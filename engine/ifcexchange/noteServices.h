// Notes for exporters of add-ins: curves that belong to no body.
#pragma once
#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

// The curve lies in the plane, which counts in the placement.
IFCAnyHandle addCurveAnnotation(ExporterIFC& exporter, ElementId categoryId, ElementId sourceId,
                                const geo::Frame& plane, const IFCAnyHandle& style, const IFCAnyHandle& placement,
                                const IFCAnyHandle& curve);
Err addCurveToAnnotation(const IFCAnyHandle& annotation, const IFCAnyHandle& curve);  // refuses what is no such note

}  // namespace Vantrel::Engine
