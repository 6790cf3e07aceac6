// A roof of glass, seen from above: panels and bars show its outline, and what is missing between them.
#pragma once
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcplans/GlassPlane.h"
#include "engine/ifcplans/RoofPlan.h"

namespace Vantrel::Engine {

class CGDriver;

class GlazedPlan {
  struct Line {  // an edge of glass, or the middle of a bar
    geo::Vec2 at, along;
    double length;
    const GlassPlane* plane;
    double half;  // of the width of a bar
    geo::Vec2 foot(geo::Vec2 p) const { return at + along * dot(p - at, along); }
  };
  struct Stretch {  // of the outline
    geo::Vec2 from, to;
    const Line* line;
  };
  std::vector<GlassPlane> planes_;
  std::vector<Line> lines_;
  std::vector<geo::Region> glass_, bars_;
  geo::PlanGrid barPlaces_;
  double widest_ = 0;

  int addLine(geo::Vec2 from, geo::Vec2 to, const GlassPlane& plane, double half);
  void show(const GlassPlane& plane);
  std::vector<Stretch> stretchesOf(const geo::Ring& ring) const;
  RoofLoop drawAlong(const std::vector<Stretch>& stretches) const;
  bool standsWithinPlane(const Line& bar) const;
  bool isOpening(const geo::Region& place) const;  // of one that has no glass
  void addHoles(std::vector<RoofLoop>& loops) const;
public:
  explicit GlazedPlan(const std::vector<CurtainPart>& parts);
  std::vector<RoofLoop> getLoops() const;
  bool liesOn(const std::vector<const CGDriver*>& grids) const;  // else a roof's planes meet elsewhere
};

}  // namespace Vantrel::Engine
