// Where an element lies for the analysis as somebody has said it: projected, moved or pushed. Neighbours count later.
#pragma once
#include "engine/analytical/rules.h"

namespace Vantrel::Engine {

class ADocument;
class AnalyticalModel;

constexpr double kFarFromGrid = 10;  // feet. What was taken further away from a grid has left it

// Along a direction onto the plane of a datum. Where that runs beside it, or is gone, the point stays. An element that
// is raised a little stays in its plane; one that is taken to another storey is as far from it as before.
geo::Vec projected(const ADocument& document, geo::Vec point, geo::Vec along, const AxisRule& rule);

Bone lieAsSaid(const Element& e, Bone bone, const AnalyticalModel& model);

}  // namespace Vantrel::Engine
