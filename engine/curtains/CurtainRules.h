// What the type of a curtain wall, roof or system says about grids: how they are laid out and what stands in them.
#pragma once
#include "engine/curtains/gridPlaces.h"
#include "engine/curtains/LineLayout.h"

namespace Vantrel::Engine {

class Element;

// The types of panels and mullions. Invalid: none stand there but those that hands place.
struct Furniture {
  struct Mullions {                // of the lines that run one way
    ElementId inner, first, last;  // first, last: on the lower or left border, on the upper or right one
    static constexpr auto members() { return std::tuple(&Mullions::inner, &Mullions::first, &Mullions::last); }
    bool operator==(const Mullions&) const = default;
  };
  ElementId panel;
  Mullions u, v;
  static constexpr auto members() { return std::tuple(&Furniture::panel, &Furniture::u, &Furniture::v); }
  bool operator==(const Furniture&) const = default;
  ElementId typeFor(const Cell&) const { return panel; }
  ElementId typeFor(const Edge& edge) const {
    const Mullions& m = edge.isU ? u : v;
    return edge.border == Edge::Inner ? m.inner : edge.border == Edge::First ? m.first : m.last;
  }
  Furniture without(auto isWrong) const {  // types that a parameter may name, but nobody can stand in a grid
    Furniture rest = *this;
    for (ElementId* id :
         {&rest.panel, &rest.u.inner, &rest.u.first, &rest.u.last, &rest.v.inner, &rest.v.first, &rest.v.last})
      if (isWrong(*id)) *id = {};
    return rest;
  }
  bool hasMullions() const {
    const Mullions none;
    return !(u == none) || !(v == none);
  }
};

// Which mullions go through where they meet others.
ENUM(MullionJoint, UprightThrough, LevelThrough, BorderAndUprightThrough, BorderAndLevelThrough)

struct CurtainRules {
  LineLayout u, v;  // of the lines that run along the face, and of the upright ones
  Furniture furniture;
  MullionJoint joint = MullionJoint::UprightThrough;
  static constexpr auto members() {
    return std::tuple(&CurtainRules::u, &CurtainRules::v, &CurtainRules::furniture, &CurtainRules::joint);
  }
  static const CurtainRules* of(const Element* type);  // null: its elements have no grids
};

}  // namespace Vantrel::Engine
