// Where an element stands, and how it is moved from there. Elements that follow a curve have a LocationCurve, those
// that stand at a point a LocationPoint.
#pragma once
#include "runtime/enumerations/Elements.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Curve;
class Element;
class ElementArray;
class Line;

// Where an element stands, and how it is moved from there. Elements that follow a curve have a LocationCurve, those
// that stand at a point a LocationPoint.
class Location : public APIObject {
  Ref<const Element> m_pElement;
public:
  explicit Location(Ref<const Element> pElement) : m_pElement(std::move(pElement)) {}
  const Ref<const Element>& getAPIElement() const { return m_pElement; }

  bool Move(const XYZ& translation);  // false: it cannot be moved so
  bool Rotate(const Ref<Line>& axis, double angle);
};

class LocationCurve : public Location {
public:
  using Location::Location;
  Ref<DB::Curve> get_Curve() const;  // read-only
  void set_Curve(const Ref<DB::Curve>& curve);

  // At end 0, where the curve starts, or 1.
  DB::JoinType get_JoinType(int end) const;  // of walls
  void set_JoinType(int end, DB::JoinType joinType);
  // Itself among them; empty when it meets none. Of two walls at a corner, the first goes through.
  Ref<ElementArray> get_ElementsAtJoin(int end) const;
  void set_ElementsAtJoin(int end, const Ref<ElementArray>& elements);
};

// Each kind of element that stands at a point has its own, which says how the point is read.
class LocationPoint : public Location {
public:
  using Location::Location;
  virtual XYZ get_Point() const = 0;
  virtual void set_Point(const XYZ& point);  // moves the element there
  virtual double get_Rotation() const;       // about the vertical
};

}  // namespace Vantrel::Tarsil::DB
