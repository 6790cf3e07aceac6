// Points of a project whose shared coordinates people want to know.
#pragma once
#include "engine/site/GeoLocation.h"

namespace Vantrel::Engine {

// A project has two: one where its own coordinates are measured from, and one that a survey has marked on the ground.
class BasePoint : public ElementClass<BasePoint, Element> {
public:
  FIELD(bool, shared);  // it is the survey's
  FIELD(XYZ, position, {}, Placed::Point);

  ElementId getCategoryId() const override {
    return shared ? BuiltInCategory::OST_SharedBasePoint : BuiltInCategory::OST_ProjectBasePoint;
  }
  Needed getNeeded() const override { return Needed::Always; }
  bool canBeInDesignOption() const override { return false; }
  geo::RepPtr getGeometry() const override;
  static void properties(Properties<BasePoint>& p);
private:
  // Its shared coordinates. To set one places the whole model anew.
  SharedPosition getShared() const;
  template<auto coordinate> double get() const;
  template<auto coordinate> void set(double value);
};

}  // namespace Vantrel::Engine
