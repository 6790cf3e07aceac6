// What floors, ceilings and roofs have in common: hosts that are made from a sketch, less the openings in them.
#pragma once
#include <map>
#include "engine/geometry/box.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/placement/BesideOthers.h"
#include "engine/repeats/Alike.h"
#include "engine/sketches/Sketch.h"
#include "engine/slabs/SlabShape.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class VWall;

// A line of a slab's outline. One that was drawn along a wall follows that, until it is moved itself.
class BoundaryCurve : public ElementClass<BoundaryCurve, CurveElem>, public BesideOthers {
public:
  FIELD(ElementId, wallId, {}, Link::Uses);
  FIELD(double, besideWall);                        // how far from the wall's line, towards its front
  FIELD(int, onFace);                               // it lies on its front (1) or its back (-1), however thick that is
  double getLeftOf(const VWall& wall) const;        // as that stands now
  virtual double getOverhang() const { return 0; }  // how far out of the slab it lies from there
  void bindToWall();                                // if it runs along one
  ElementId getNeighbour() const override { return wallId; }
  FieldSet getFollowing() const override;
  void leaveNeighbour() override { wallId = {}; }
  void followNeighbours() const override;
  void findNeighbours(FunctionRef<bool(ElementId)> isHere) override;
  void regenerate(ADocument& document) const override;
private:
  mutable ElementId followed_;  // when it was renewed last
};

void followWalls(const Sketch& sketch);  // draws what is bound to walls where these stand now

class SlabEditor;

class Slab : public ElementClass<Slab, HostObj>, public Alike {
public:
  FIELD(double, heightAboveLevel, {}, Limit::Offset);
  FIELD(SlabShape, shape, {}, Placed::Point);  // see SlabEditor.h
  // Its own axes, by which marks and colours know their places on its level sides. No direction: it has never gone
  // anywhere, and they count along those of the model.
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, right, {}, Placed::Direction);

  // Draws the outline. Curves that run along walls are bound to them.
  template<class C = BoundaryCurve> std::vector<const C*> drawOutline(const std::vector<geo::Curve>& curves) const {
    const Sketch& sketch = newSketch();
    std::vector<const C*> drawn;
    for (const geo::Curve& c : curves) {
      const Edit<C> made = sketch.draw<C>(c);
      made->bindToWall();
      drawn.push_back(&*made);
    }
    return drawn;
  }

  double getThickness() const;  // of its type
  double getHeight() const;     // of the level and above it
  double getFoot() const override { return getHeight(); }
  void setLevel(ElementId level);                         // where it has the same height above that
  virtual double getTopAboveHeight() const { return 0; }  // while it is level
  bool canBeFolded() const;                               // it is level and has straight sides
  std::vector<const Element*> getOpenings() const;        // in it, and the shafts that pass it
  geo::SolidPtr getSolid() const;
  geo::SolidPtr getLayerSolid(int id, const Standpoint& = {}) const override;
  geo::RepPtr getGeometry() const override { return getShapeAt({}); }
  geo::RepPtr getShapeAt(const Standpoint& when) const override;
  geo::RepPtr getShapeIn(const DBView& view) const override;  // as it stood when the view looks at it
  geo::RepPtr getLayers(ElementId phase = {}) const override;
  std::optional<geo::Frame> getSideAt(const XYZ& point, bool isUpper) const override;
  geo::Feature getFeature(const geo::Reference& part) const override;  // as a whole it has no place to be measured
  double getVolume() const;
  double getArea() const;  // of its upper side
  struct Hole {
    ElementId id;
    std::vector<geo::SolidPtr> solids;  // reach out on both sides
  };
  struct Opened {
    geo::SolidPtr whole;
    std::vector<Hole> holes;
  };
  // Of one that slopes or is folded, with what openings and shafts take out of it. None: it has none, shows them in
  // plan, or they leave nothing of it.
  std::optional<Opened> getOpened() const;
  bool canBeMoved() const override { return true; }
  bool canBeCut() const override { return true; }
  void transform(const geo::Trf& by) override;
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override { f(levelId, heightAboveLevel); }
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;  // axes of the model are nobody's
  void regenerate(ADocument& document) const override;                        // refuses a sketch that encloses nothing
  void requireSolid() const;  // refuses when its own openings take all of it
  std::span<const Check> getChecks() const override;

protected:
  geo::Role getOuterRole() const override { return geo::Role::end; }  // of its upper side
  struct Side {                                                       // the slab lies on its left
    geo::Origin origin;                                               // chords of one curve differ in their part
    geo::Vec2 from, to;
    const CurveElem* curve;
  };
  struct Plan {  // what its sketch encloses, less the openings, seen from above
    std::vector<Side> sides;
    std::vector<geo::Region> regions;  // labels are indexes into the sides
    bool isRound = false;              // some of its sides are chords
  };
  Plan getPlan(bool withOpenings = true) const;
  // The part of it between two distances from its underside, measured across the slope.
  virtual geo::SolidPtr makeSolid(const Plan&, double /*low*/, double /*high*/) const { return nullptr; }
  // The same of those that openings are cut out of afterwards; null: it is made from the plan that they leave.
  virtual geo::SolidPtr makeUncut(double /*low*/, double /*high*/) const { return nullptr; }
  virtual bool isLevel() const { return true; }
  virtual geo::Outline getReach() const;  // seen from above; height 0
  geo::Vec getOwnRight() const { return hasOwnAxes() ? unit(geo::toVec(right)) : geo::Vec{1, 0, 0}; }
private:
  friend class SlabEditor;
  const Sketch& newSketch() const;
  bool isUpright(const Element& opening) const;  // it goes down, not across: through a flat slab, all do
  // What an opening takes out of a solid whose upper side lies so high above the underside of the slab.
  void addTools(std::vector<geo::SolidPtr>& tools, const Element& opening, const geo::Solid& solid, double high) const;
  // Without the openings that are not upright; of a whole solid, without any.
  geo::SolidPtr cutOpenings(const geo::SolidPtr& solid, double high, bool isWhole) const;
  geo::SolidPtr makeCutSolid(double low, double high) const;
  bool hasOwnAxes() const;
  geo::SolidPtr withOwnAxes(const geo::SolidPtr& solid) const;

  mutable geo::SolidPtr solid_, layersOf_;       // the second is the solid that these are layers of
  mutable std::map<int, geo::SolidPtr> layers_;  // by their ids, as they were asked for
  mutable std::vector<std::uint64_t> shafts_;    // that were there when it was made
  mutable geo::Outline outline_;                 // of its plan
  mutable std::shared_ptr<SlabEditor> editor_;   // made when somebody asks; a copy's is that of another slab
};

}  // namespace Vantrel::Engine
