// The ground around a building: points, and the triangles between them.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/Triangulation.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class SiteSurface : public ElementClass<SiteSurface, Element> {
public:
  FIELD(Shared<Arr<XYZ>>, points, {}, Placed::Point);  // each place once, whichever came last

  static ElementId create(ADocument& document, const std::vector<geo::Vec>& points);
  void addPoints(const std::vector<geo::Vec>& more);
  std::optional<double> getHeightAt(geo::Vec2 at) const;  // none beside it
  double getArea() const;                                 // of its slopes
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Topography; }
  geo::RepPtr getGeometry() const override;
  geo::RepPtr getLayers() const override;  // the earth below it
  geo::Extent getExtent() const override;
  void regenerate(ADocument& document) const override;  // refuses points that all lie on one line
  static void properties(Properties<SiteSurface>& p);
private:
  const geo::Triangulation& getMesh() const;
  mutable std::shared_ptr<const geo::Triangulation> mesh_;
  mutable int latest_ = 0;  // the triangle that was last asked for: the next one is near
};

}  // namespace Vantrel::Engine
