// Where an element lies for the analysis as somebody has said it: projected, moved or pushed. Neighbours count later.
#pragma once
#include "engine/analytical/rules.h"

namespace Vantrel::Engine {

class ADocument;
class AnalyticalModel;

// Along a direction onto the plane of a datum. Where that runs beside it, or is gone, the point stays.
geo::Vec projected(const ADocument& document, geo::Vec point, geo::Vec along, ElementId datumId);

Bone lieAsSaid(const Element& e, Bone bone, const AnalyticalModel& model);

}  // namespace Vantrel::Engine
