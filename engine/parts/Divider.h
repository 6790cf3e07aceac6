// What an element is divided by: a plane, or a row of drawn curves, square to the plane that they lie in.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class DatumPlane;
class Sketch;

class Divider {
  ElementId id_;
  geo::Frame plane_;      // that divides; or in which the row lies
  geo::CurveLoop row_{};  // empty: the plane itself divides
  geo::SolidPtr drawnOut(const geo::Solid& across) const;
public:
  Divider(ElementId id, const geo::Frame& plane, geo::CurveLoop row = {});
  // So far in front of it. A curved grid divides as an upright face. None: it has no place yet.
  static std::optional<Divider> of(const DatumPlane& datum, double offset);
  static std::vector<Divider> of(const Sketch& sketch);  // one for each row, open or closed

  ElementId id() const { return id_; }  // of the datum, or of the first curve in the row
  // What of a solid lies in front of it, or behind; within a closed row or outside of it. Null: nothing does.
  geo::SolidPtr cut(const geo::SolidPtr& solid, bool front) const;
  struct Halves {
    geo::SolidPtr front, back;
  };
  Halves halve(const geo::SolidPtr& solid) const;
};

}  // namespace Vantrel::Engine
