// The ground around a building: points, and the triangles between them.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/Triangulation.h"
#include "engine/solids/graphics.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

// Each place once, whichever came last.
struct ByPlace {
  bool operator()(const XYZ& a, const XYZ& b) const;
};
class GroundPoints : public PagedSet<XYZ, ByPlace> {
public:
  void appendOne(const XYZ& p) { replace(p); }  // files have them as a list
  bool isPossible() const;                      // a point that is none would leave no place to the others
};

class SiteSurface : public ElementClass<SiteSurface, Element> {
public:
  FIELD(Shared<GroundPoints>, points, {}, Placed::Point);
  // What it leaves open, as the pit in which a house stands: the sides of that, each from one point to the next.
  FIELD(Arr<XYZ>, gaps, {}, Placed::Point);
  // Where two triangles could lie in two ways, as between the corners of a square, there is a ridge. In files from
  // before that was so, their order along the axes of the model decides, which another direction changes.
  FIELD(bool, hasRidges);
  // Its own axes, by which notes know their place on it.
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, right, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, ahead, XYZ(0, 1, 0), Placed::Direction);

  static ElementId create(ADocument& document, const std::vector<geo::Vec>& points);
  void addPoints(const std::vector<geo::Vec>& more);
  std::optional<double> getHeightAt(geo::Vec2 at) const { return heightIn(getGround(), at); }  // none beside it
  double getArea() const;                                                                      // of its slopes
  geo::Feature getFeature(const geo::Reference& part) const override;  // as a whole: what is below a place on it
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Topography; }
  bool knowsPhases() const override { return true; }
  geo::RepPtr getGeometry() const override;
  geo::RepPtr getLayers(ElementId phase = {}) const override;  // the earth below it
  geo::Extent getExtent() const override;
  void regenerate(ADocument& document) const override;  // refuses points that all lie on one line
  static void properties(Properties<SiteSurface>& p);
private:
  struct Ground {  // made when somebody asks
    std::vector<geo::Vec> points;
    geo::Triangulation mesh;
    std::vector<bool> isOpen{};  // by triangles: they lie in a gap
    int latest = 0;              // the triangle that was last asked for: the next one is near
    bool covers(int triangle) const { return triangle >= 0 && !isOpen[std::size_t(triangle)]; }
  };
  Ground& getGround() const;
  static std::optional<double> heightIn(Ground& ground, geo::Vec2 at);
  mutable std::shared_ptr<Ground> ground_;
};

}  // namespace Vantrel::Engine
