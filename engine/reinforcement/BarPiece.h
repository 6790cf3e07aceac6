// A bar as it is bent: straight and round pieces of its middle, in the model.
#pragma once
#include <span>
#include <vector>
#include "engine/geometry/curve.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

struct BarPiece {
  geo::Vec at;        // where a straight piece begins; the centre of a round one
  geo::Vec x, y;      // a straight one runs along x; a round one begins there, and turns to y
  double radius = 0;  // 0: it is straight
  double size = 0;    // its length, or the angle by which it turns
  double rise = 0;    // of a spiral: along x × y, from its start to its end

  bool isStraight() const { return radius == 0; }
  geo::Vec pointAt(double share) const;  // 0: its start, 1: its end
  double getLength() const;
  BarPiece moved(geo::Vec by) const;
};
using BarPieces = std::vector<BarPiece>;

struct BarCorner {
  geo::Vec at;
  double radius = 0;
};
// Bends that have no room become narrower; isTight tells of that.
BarPieces piecesOf(std::vector<BarCorner> corners, bool* isTight = nullptr);

double lengthOf(std::span<const BarPiece> pieces);
// How far a bar reaches in a direction: it is round, and cut off square at its ends.
double reachOf(std::span<const BarPiece> pieces, double diameter, geo::Vec direction);
std::vector<geo::Curve> curvesOf(std::span<const BarPiece> pieces);
// Where the middle of the bar passes a plane, and how it runs there.
struct BarCut {
  geo::Vec at, along;
};
void eachCut(std::span<const BarPiece> pieces, const geo::Frame& plane, FunctionRef<void(const BarCut&)> f);

}  // namespace Vantrel::Engine
