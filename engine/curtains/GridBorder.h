// The outline of a grid's face, side by side. Bars stand on it: so a side keeps its number while the outline changes,
// as that of a roof's plane does when its slope is set.
#pragma once
#include "engine/curtains/GridFace.h"
#include "engine/curtains/gridPlaces.h"

namespace Vantrel::Engine {

struct FaceSide {
  int number;
  bool isU;  // it runs along the face
  Edge::Border border;
  geo::Vec2 from, to;                                            // from its lower or left end on
  static FaceSide of(const GridFace& face, std::size_t corner);  // the side that leaves it
  static FaceSide numbered(const GridFace& face, int number);
  double getLength() const { return geo::length(to - from); }
};

// What a grid remembers of a side when it has put its bars there.
struct KnownSide {
  int number = 0;
  bool isU = false;
  int border = Edge::First;
  double u = 0, v = 0;            // its middle, in a square of 1 around the face
  kvx::set<ElementId> crossings;  // lines that end there
  static constexpr auto members() {
    return std::tuple(&KnownSide::number, &KnownSide::isU, &KnownSide::border, &KnownSide::u, &KnownSide::v,
                      &KnownSide::crossings);
  }
  bool runsLike(const KnownSide& other) const { return isU == other.isU && border == other.border; }
  bool isAt(geo::Vec2 middle) const { return geo::length(middle - geo::Vec2{u, v}) < geo::kNear; }
};

Arr<KnownSide> sidesOf(const GridFace& face);  // without their crossings
// Gives the sides of an outline the numbers of those that they take the place of, and new ones to all others.
void numberSides(GridFace& face, const Arr<KnownSide>& known);
bool same(const Arr<KnownSide>& a, const Arr<KnownSide>& b);

}  // namespace Vantrel::Engine
