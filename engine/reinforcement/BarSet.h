// A set of bars as it is worked out: what it says of itself, and how that is bent and laid. It is changed here, and
// written back as a whole.
#pragma once
#include "engine/reinforcement/Rebar.h"

namespace Vantrel::Engine {

struct BarSet {
  const RebarShape* shape = nullptr;
  BarSize size;  // hooks as the shape draws them
  ShapeValues values;
  Spiral spiral;
  BarLayout layout;
  geo::Frame plane;
  bool isTurnedOver = false;
  std::optional<BentBar> bar;  // nothing: its values make none

  BarSet() = default;
  explicit BarSet(const Rebar& set);
  void writeTo(Rebar& set) const;  // also what follows from its values
  bool bend();                     // false: there is no such bar; the last one stays

  geo::Trf getTrf() const;           // from the shape's plane to the model
  geo::Vec getAxis() const;          // along which the bars follow each other
  geo::Vec getAway(int side) const;  // out of that side: see HeldSide
  BarPieces getPieces() const;
  double getReach(geo::Vec direction) const;  // of all bars, from the model's origin
  geo::Vec getMiddle() const;

  // Makes it reach so far out of two opposite sides. False: it cannot.
  bool stretch(int axis, double low, double high);
  void move(geo::Vec by) { plane.origin += by; }
  // Bars that fill a box of this size, with their lower corner there. False: they cannot, and nothing has changed.
  bool fill(geo::Vec corner, double width, double height);
};

}  // namespace Vantrel::Engine
