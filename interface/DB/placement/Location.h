// Where an element stands, and how it is moved from there. Elements that follow a curve have a LocationCurve, those
// that stand at a point a LocationPoint.
#pragma once
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Element;
class Line;

class Location : public APIObject {
  Ref<const Element> m_pElement;
public:
  explicit Location(Ref<const Element> pElement) : m_pElement(std::move(pElement)) {}
  const Ref<const Element>& getAPIElement() const { return m_pElement; }

  bool Move(const XYZ& translation);  // false: it cannot be moved so
  bool Rotate(const Ref<Line>& axis, double angle);
};

}  // namespace Vantrel::Tarsil::DB
