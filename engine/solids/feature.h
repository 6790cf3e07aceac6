// What a part of an element is to those who measure it: a point, a straight line, a circle or a plane.
#pragma once
#include <functional>
#include <variant>
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

// Ground, which has a height at each place.
struct Relief {
  Trf place;  // from its own axes, which go where it goes
  std::function<double(Vec2)> heightAt;
};

struct Feature {
  std::variant<std::monostate, Vec, Line, Ellipse, Frame, Relief> shape;  // nothing: it is gone, or of another shape
  explicit operator bool() const { return shape.index() != 0; }
  template<class S> const S* as() const { return std::get_if<S>(&shape); }

  std::optional<Vec> point() const;  // somewhere on it, or its middle: that goes where the feature goes
  // Where it stands along a unit direction. None: it does not stand square to that.
  std::optional<double> position(const Vec& along) const;
  // The line in which it crosses a plane through its point. None: it lies there, or leaves the plane.
  std::optional<Line> traceIn(const Vec& normal) const;
  // Names a point on it, the nearest to the given one, which goes where the feature goes.
  Vec2 parametersOf(const Vec& point) const;
  Vec at(const Vec2& parameters) const;
};
Feature featureOf(const Curve& curve);
Feature featureOf(const Located& found, const Reference& part);
// The plane that touches a face there: x leads where u grows, z out of the solid.
Frame touching(const Located& found, int face, Vec2 uv);
// The plane of the highest face above a place that looks up, or of the lowest that looks down, at that place; z looks
// out of it. None: the solid or shape is not there.
std::optional<Frame> sideAt(const Solid& solid, Vec place, bool isUpper);
std::optional<Frame> sideAt(const Rep& shape, const Trf& placed, Vec place, bool isUpper);

}  // namespace Vantrel::Engine::geo
