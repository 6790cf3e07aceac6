// Floors and ceilings, and foundation slabs, which are floors of another type.
#pragma once
#include "engine/slabs/Slab.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {

using Tarsil::DB::FloorFace, Tarsil::DB::Structure::SlabFoundationType;

class FloorAttributes : public ElementClass<FloorAttributes, HostObjAttr> {
public:
  FIELD(bool, isFooting);
  ElementId getCategoryId() const override {
    return isFooting ? BuiltInCategory::OST_StructuralFoundation : BuiltInCategory::OST_Floors;
  }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
  geo::RepPtr getSample() const override;  // a piece of floor
};

class CeilingAttributes : public ElementClass<CeilingAttributes, HostObjAttr> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Ceilings; }
  geo::RepPtr getSample() const override;
};

// The line along which a sloped slab rises, from where it lies at its own height.
class SlopeArrow : public ElementClass<SlopeArrow, CurveElem> {
public:
  FIELD(double, slope, 0.321750554, BuiltInParameter::ROOF_SLOPE);  // from the horizontal
};

// Its top lies at its height.
class CeilingAndFloor : public ElementClass<CeilingAndFloor, Slab> {
public:
  const SlopeArrow* getSlopeArrow() const;  // null: it is level
  void drawSlopeArrow(const geo::Curve& line, double slope) const;
  geo::Frame getUpperSide() const;  // where it slopes, x leads up
  double getPerimeter() const;      // of its sketch, holes included
  static void properties(Properties<CeilingAndFloor>& p);
  void regenerate(ADocument& document) const override;
  // Between two heights, with sides as round as they were drawn: also the plan of a roof. Right: where u leads on its
  // level sides.
  static geo::SolidPtr drawUp(const Plan& plan, double foot, double head, geo::Vec right = {1, 0, 0});
protected:
  bool isLevel() const override { return !getSlopeArrow(); }
  geo::SolidPtr makeSolid(const Plan& plan, double low, double high) const override;  // floorSolid.cpp
};

class Ceiling : public ElementClass<Ceiling, CeilingAndFloor> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Ceilings; }
  static void properties(Properties<Ceiling>& p);
};

class Floor : public ElementClass<Floor, CeilingAndFloor> {
public:
  FIELD(bool, isStructural, {}, BuiltInParameter::FLOOR_PARAM_IS_STRUCTURAL);
  FIELD(double, spanDirection, {}, {Placed::Angle, BuiltInParameter::FLOOR_PARAM_SPAN_DIRECTION});

  static ElementId create(ADocument& document, const std::vector<geo::Curve>& outline, const FloorAttributes& type,
                          ElementId levelId, double heightAboveLevel, bool isStructural);
  bool getIsFooting() const;
  ElementId getCategoryId() const override;
  // How it carries: as its kind allows. None: it carries nothing.
  std::optional<int> getUsage() const;
  void setUsage(int usage);
  struct Spot {
    geo::Vec point, normal;
  };
  geo::RepPtr getLayers(ElementId phase = {}) const override;               // with the ribs of its decks
  std::optional<Spot> getSpot(const geo::Vec& from, FloorFace face) const;  // above or below a point; none beside it
  static void properties(Properties<Floor>& p);
private:
  FIELD(int, usage);
};

// Shows in a plan which way a floor spans.
class SpanDirectionSymbol : public ElementClass<SpanDirectionSymbol, Element> {
public:
  FIELD(ElementId, floorId, {}, Link::DiesWith);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_SpanDirectionSymbol; }
};

}  // namespace Vantrel::Engine
