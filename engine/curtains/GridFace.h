// What a curtain grid divides: a plane area of any outline, or the face of a curved wall, unrolled.
#pragma once
#include <optional>
#include "engine/geometry/curve.h"
#include "engine/geometry/Interval.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// The way of parallel lines: they are told by how far they lie along their normal.
struct GridDirection {
  geo::Vec2 normal, along;
  static GridDirection of(bool isU, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return isU ? GridDirection{{-s, c}, {c, s}} : GridDirection{{c, s}, {-s, c}};
  }
  geo::Vec2 at(double position, double t) const { return normal * position + along * t; }
  double positionOf(geo::Vec2 p) const { return dot(p, normal); }
};

// What lies on one side of a line.
struct HalfPlane {
  geo::Vec2 normal;
  double position;
  double depthOf(geo::Vec2 p) const { return dot(p, normal) - position; }
};

std::array<geo::Vec2, 2> cornersAround(const std::vector<geo::Region>& area);  // of the upright box: low and high
bool isUprightRectangle(const std::vector<geo::Region>& area);

struct GridFace {
  geo::Frame plane;                     // u along x, v along y
  geo::Region area;                     // labels number the sides of its outline
  CurvePtr bend{};                      // that u follows instead
  bool looksBack = false;               // its outer side lies against the plane's normal
  bool isConvex = true;                 // see settle()
  bool isRectangle = true;              // an upright one. Its sides: 0 below, 1 right, 2 above, 3 left
  std::vector<geo::Region> openings{};  // through which lines, panels and mullions do not go

  static GridFace rectangle(const geo::Frame& plane, double length, double height);
  GridFace mirrored() const;  // the same place, with u running the other way
  // The same place, counted from where it begins, and not from where its solid has it: so lines lie alike in a mirror.
  GridFace fromItsCorner() const;
  void settle();                             // after the area has changed
  bool isLike(const GridFace& other) const;  // their outlines lie in one place
  geo::Vec at(geo::Vec2 place) const;
  geo::Vec2 placeOf(geo::Vec point) const;
  geo::Vec getNormal(geo::Vec2 place) const;  // out of its outer side
  // Along the face, square to a line that lies on its border. None: it does not.
  std::optional<geo::Vec> wayInto(geo::Vec from, geo::Vec to) const;
  geo::Interval across(geo::Vec2 normal) const;
  // Of a line that lie on it, along it.
  std::vector<geo::Interval> stretches(const GridDirection& way, double position) const;
  // What lies on the near side of all these lines.
  std::vector<geo::Region> within(std::span<const HalfPlane> limits) const;
  bool isWhole() const { return isRectangle && openings.empty(); }  // each cell is a rectangle, and has an area
private:
  std::vector<geo::Region> piecesWithin(std::span<const HalfPlane> limits) const;  // openings included
};

}  // namespace Vantrel::Engine
