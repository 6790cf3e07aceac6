// Tells what the colours, fences and arrows of a view's results mean.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class SpatialFieldManager;

class AnalysisDisplayLegend : public ElementClass<AnalysisDisplayLegend, Element> {
public:
  FIELD(ElementId, managerId, {}, Link::DiesWith);
  // At first it stands beside all that the view shows.
  FIELD(bool, isPlaced, {}, {Concerns::Nobody, Own::InEachPlace});
  FIELD(XYZ, place, {}, Placed::Point);        // of its upper left corner
  FIELD(double, width, {}, Concerns::Nobody);  // these two on paper; 0: as large as what it tells asks for
  FIELD(double, height, {}, Concerns::Nobody);

  static ElementId create(const SpatialFieldManager& manager);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AnalysisResults; }
  const SpatialFieldManager& getManager() const;
  XYZ getPlace() const;  // also while nobody has chosen one
  void setPlace(const XYZ& to);
  double getWidth() const;
  double getHeight() const;
  void setWidth(double to);
  void setHeight(double to);
  bool canBeMoved() const override { return true; }
  geo::Extent getExtent() const override;
  void transform(const geo::Trf& by) override;
  void annotate(Notes& notes) const override;
};

}  // namespace Vantrel::Engine
