// The shape of a slab whose points were lifted one by one. A plain value.
#pragma once
#include <tuple>
#include "engine/geometry/vec.h"
#include "foundation/PagedList.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

// Tags last. From a number n of the slab's sketch follow 2n for a point and 2n + 1 for a crease: of curve n, the corner
// where it starts and the edge along it. What lies between points only is named by them, below zero.
struct SlabShape {
  struct Point {
    int tag = 0;
    Tarsil::DB::XYZ at{};  // seen from above; of a corner, where its curve starts now
    double offset = 0;
    bool isCorner = false;
    static constexpr auto members() { return std::tuple(&Point::tag, &Point::at, &Point::offset, &Point::isCorner); }
    geo::Vec2 place() const { return {at.get_X(), at.get_Y()}; }
    bool standsLike(const Point& o) const { return tag == o.tag && place() == o.place() && isCorner == o.isCorner; }
    friend bool operator==(const Point& a, const Point& b) { return a.standsLike(b) && a.offset == b.offset; }
  };
  struct Crease {
    int tag = 0, from = 0, to = 0;  // between two points
    static constexpr auto members() { return std::tuple(&Crease::tag, &Crease::from, &Crease::to); }
    friend bool operator==(const Crease&, const Crease&) = default;
  };
  bool isAwake = false;
  PagedList<Point> points{};  // drawn ones, and corners that were lifted
  PagedList<Crease> creases{};
  static constexpr auto members() { return std::tuple(&SlabShape::isAwake, &SlabShape::points, &SlabShape::creases); }
};

}  // namespace Vantrel::Engine
