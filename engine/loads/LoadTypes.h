// The types of loads: how their arrows are drawn.
#pragma once
#include "engine/types/ElementType.h"
#include "runtime/Enum.h"

namespace Vantrel::Engine {

ENUM(LoadArrowhead, Filled, Open, Plain)

class LoadTypeBase : public ElementClass<LoadTypeBase, ElementType> {
public:
  // Feet in the model for each kip, kip per foot, or kip per square foot; and for each kip foot of a moment.
  FIELD(double, momentScale, 0.1, {BuiltInParameter::LOAD_ATTR_MOMENT_SCALE_FACTOR, Limit::Factor});
  FIELD(LoadArrowhead, arrowhead, LoadArrowhead::Filled, BuiltInParameter::LOAD_ATTR_FORCE_ARROW_TYPE);
  FIELD(LoadArrowhead, momentArrowhead, LoadArrowhead::Open, BuiltInParameter::LOAD_ATTR_MOMENT_ARROW_LINE);
  FIELD(LoadArrowhead, momentArcArrowhead, LoadArrowhead::Filled, BuiltInParameter::LOAD_ATTR_MOMENT_ARROW_ARC);
  virtual double getForceScale() const { return 1; }
  virtual double getSeparation() const { return 0; }  // of the arrows that are repeated; 0: there is one
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

class PointLoadType : public ElementClass<PointLoadType, LoadTypeBase> {
public:
  FIELD(double, forceScale, 0.25, {BuiltInParameter::LOAD_ATTR_FORCE_SCALE_FACTOR, Limit::Factor});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PointLoads; }
  double getForceScale() const override { return forceScale; }
};
class LineLoadType : public ElementClass<LineLoadType, LoadTypeBase> {
public:
  FIELD(double, forceScale, 1.5, {BuiltInParameter::LOAD_ATTR_LINEAR_FORCE_SCALE_FACTOR, Limit::Factor});
  FIELD(double, separation, 3.0, {BuiltInParameter::LOAD_ARROW_SEPARATION, Limit::Size});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_LineLoads; }
  double getForceScale() const override { return forceScale; }
  double getSeparation() const override { return separation; }
};
class AreaLoadType : public ElementClass<AreaLoadType, LoadTypeBase> {
public:
  FIELD(double, forceScale, 20.0, {BuiltInParameter::LOAD_ATTR_AREA_FORCE_SCALE_FACTOR, Limit::Factor});
  FIELD(double, separation, 6.0, {BuiltInParameter::LOAD_ARROW_SEPARATION, Limit::Size});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AreaLoads; }
  double getForceScale() const override { return forceScale; }
  double getSeparation() const override { return separation; }
};

void addLoadTypes(ADocument& document);  // those with which a project begins

}  // namespace Vantrel::Engine
