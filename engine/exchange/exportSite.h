// A building and the land around it, for those who plan towns.
#pragma once
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

class PropertyLine;

struct BuildingSite {  // what the model does not know by itself
  const PropertyLine* propertyLine = nullptr;
  double propertyLineOffset = 0, areaPerPerson = 0, totalGrossArea = 0;
  int totalOccupancy = 0;
};

// An XML file in feet: the terrain that the view shows, the outlines of the areas on the plan, and the figures; those
// only where they are given.
void exportSite(const DBView3d& view, const DBViewPlan& grossAreaPlan, const std::optional<BuildingSite>& site,
                const std::string& path);

}  // namespace Vantrel::Engine
