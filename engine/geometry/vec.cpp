/*
 * Judges transforms and builds inverses, turns and mirrors. The members x, y and z are the images
 * of the three axes; each builder finds these first and then derives the origin from them, so that
 * the right point stays in place or returns to zero.
 */
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

bool Trf::isConformal() const {
  // Relative to the size: axes of length 2 may differ by 4 * kEqual in their squares. Axes of no
  // length would all agree, hence the lower limit below.
  const double squared = dot(x, x), slack = squared * kEqual;
  const auto agree = [&](double a, double b) { return std::abs(a - b) <= slack; };
  return squared > kEqual * kEqual && agree(dot(y, y), squared) && agree(dot(z, z), squared) && agree(dot(x, y), 0) &&
         agree(dot(y, z), 0) && agree(dot(z, x), 0);
}
bool Trf::isPossible() const {
  const auto isWithin = [](Vec v, double most) {
    // NaN fails these comparisons and so is refused as well.
    return std::abs(v.x) <= most && std::abs(v.y) <= most && std::abs(v.z) <= most;
  };
  return isWithin(x, kLongest) && isWithin(y, kLongest) && isWithin(z, kLongest) && isWithin(origin, kFarthest);
}
bool Trf::isNear(const Trf& o, double tolerance) const {
  const auto close = [&](Vec a, Vec b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)}) <= tolerance;
  };
  return close(x, o.x) && close(y, o.y) && close(z, o.z) && close(origin, o.origin);
}

std::optional<Trf> Trf::inverse() const {
  const double volume = determinant(), sizes = geo::length(x) * geo::length(y) * geo::length(z);
  // Measured against a box with the same edges, so a small scale can be inverted but a flattened
  // one cannot. NaN gives nothing, either.
  if (!(std::abs(volume) > sizes * 1e-12)) return {};
  const Vec a = cross(y, z) / volume, b = cross(z, x) / volume, c = cross(x, y) / volume;  // the rows
  Trf back{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {}};
  back.origin = -back.vector(origin);
  return back;
}

Trf Trf::turn(Vec at, Vec axis, double angle) {
  const Vec a = unit(axis);
  const double c = std::cos(angle), s = std::sin(angle);
  const auto image = [&](Vec v) { return v * c + cross(a, v) * s + a * (dot(a, v) * (1 - c)); };
  Trf t{image({1, 0, 0}), image({0, 1, 0}), image({0, 0, 1}), {}};
  t.origin = at - t.vector(at);
  return t;
}
Trf Trf::mirror(const Frame& plane) {
  const Vec n = plane.z();
  // Taking the part along n away once would flatten v onto the plane; twice puts it on the other
  // side.
  const auto image = [&](Vec v) { return v - n * (2 * dot(v, n)); };
  Trf t{image({1, 0, 0}), image({0, 1, 0}), image({0, 0, 1}), {}};
  t.origin = plane.origin - t.vector(plane.origin);
  return t;
}

}  // namespace Vantrel::Engine::geo
