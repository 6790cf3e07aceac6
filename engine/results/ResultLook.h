// What one result of a view is drawn with. Its legend says the same.
#pragma once
#include "engine/drawing/ColoredMesh.h"
#include "engine/results/AnalysisDisplayStyle.h"
#include "engine/results/SpatialFieldManager.h"

namespace Vantrel::Engine {

struct Notes;
struct Script;

struct ResultLook {
  int number;
  const AnalysisResultSchema& schema;
  const AnalysisDisplayStyle& style;
  const ResultUnits& units;
  ResultRange range;
  std::shared_ptr<const ColorScale> colors;
  double longest;  // of fences and arrows on paper: it stands for the greatest value
  double lengthOf(double value) const;
};
// Those that have values and show, in a view with the settings of that one.
std::vector<ResultLook> getResultLooks(const SpatialFieldManager& manager, ElementId settingsId);

// Without needless zeros. Rounding 0: all digits that matter.
std::string textOfResult(double value, double rounding);
Script scriptOfResult(const Notes& notes, const ADocument& document, ElementId textTypeId);

}  // namespace Vantrel::Engine
