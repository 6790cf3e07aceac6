/*
 * Boils a shape down to its volume, moments and bounds, so that two shapes can be compared without
 * matching their faces. Both ways of building it feed signed triangles into the same sums; the
 * mirrored one is derived from those sums alone. All of it is measured from the origin, so shapes
 * compare only in a common frame.
 */
#include "engine/ifcplans/bulk.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

// Adds the pyramid over it, seen from the origin.
void IFCBulk::addTriangle(Vec a, Vec b, Vec c) {
  // Negative where the triangle faces the origin, so what lies between a closed shape and the
  // origin cancels out.
  const double own = dot(a, cross(b, c)) / 6;
  const Vec sum = a + b + c;
  for (const Vec p : {a, b, c}) {
    box.add(p);
    sums.add({p.y + p.z, p.z + p.x, p.x + p.y});
    differences.add({p.y - p.z, p.z - p.x, p.x - p.y});
  }
  volume += own;
  moment += sum * (own / 4);
  const auto twisted = [&](double Vec::*u, double Vec::*v) {
    // The integral of u * v over the pyramid; its fourth corner, the origin, adds nothing.
    return (sum.*u * sum.*v + a.*u * a.*v + b.*u * b.*v + c.*u * c.*v) * own / 20;
  };
  twist += {twisted(&Vec::y, &Vec::z), twisted(&Vec::z, &Vec::x), twisted(&Vec::x, &Vec::y)};
}

IFCBulk bulkOf(std::span<const IFCFace> faces, const Trf& to) {
  IFCBulk bulk;
  // Fans suit hollow loops too, as signed pyramids cancel outside them. Loops of fewer than three
  // points add nothing.
  for (const IFCFace& face : faces)
    for (const std::vector<Vec>& loop : face)
      for (std::size_t i = 2; i < loop.size(); ++i)
        bulk.addTriangle(to.point(loop[0]), to.point(loop[i - 1]), to.point(loop[i]));
  // Bounds don't depend on the sense of the faces, so they stay.
  if (bulk.volume < 0)  // some files have them inside out
    bulk.volume = -bulk.volume, bulk.moment = -bulk.moment, bulk.twist = -bulk.twist;
  return bulk;
}
IFCBulk bulkOf(const geo::Rep& rep, const Trf& to) {
  IFCBulk bulk;
  for (const geo::SolidPtr& solid : solidsOf(rep))
    for (int face = 0; face < solid->faces(); ++face) {
      const geo::Mesh mesh = solid->mesh(face, geo::kSag);
      const auto at = [&](int corner) { return to.point(mesh.points[std::size_t(corner)]); };
      for (const auto& [a, b, c] : mesh.triangles) bulk.addTriangle(at(a), at(b), at(c));
    }
  return bulk;
}

IFCBulk inMirror(const IFCBulk& bulk, double Vec::*way) {
  IFCBulk seen = bulk;
  const auto turn = [](geo::Outline& to, const geo::Outline& from, double Vec::*along, double sign) {
    // A negative sign swaps the ends: 2 to 5 becomes -5 to -2.
    to.min.*along = std::min(sign * from.min.*along, sign * from.max.*along);
    to.max.*along = std::max(sign * from.min.*along, sign * from.max.*along);
  };
  seen.moment.*way = -bulk.moment.*way;
  turn(seen.box, bulk.box, way, -1);
  const bool isX = way == &Vec::x;  // of two measures together, it is the first one or the second one
  // Mirrored in x, z + x becomes z - x, and x + y becomes -(x - y); y and z together stay.
  for (const auto& [along, sign] : {std::pair(isX ? &Vec::z : &Vec::x, -1), {isX ? &Vec::y : &Vec::z, 1}}) {
    seen.twist.*along = -bulk.twist.*along;
    turn(seen.sums, bulk.differences, along, sign), turn(seen.differences, bulk.sums, along, sign);
  }
  return seen;
}

bool isAlike(const IFCBulk& a, const IFCBulk& b) {
  // Without volume, b is like nothing, not even itself: the comparison is strict.
  const double some = 0.01 * std::abs(b.volume);
  constexpr double kSlip = 0.01;
  const Vec size = b.box.max - b.box.min;
  const auto isNear = [&](const geo::Outline& one, const geo::Outline& other) {  // chords lie further off aslant
    // A beam of 6 by 0.2 by 0.3 gets 0.002 to 0.003 more, however long it is.
    const Vec slack = Vec{std::min(size.y, size.z), std::min(size.z, size.x), std::min(size.x, size.y)} * 0.01;
    for (const auto& [along, more] : {std::pair(&Vec::x, slack.x), {&Vec::y, slack.y}, {&Vec::z, slack.z}})
      if (std::abs(one.min.*along - other.min.*along) > kSlip + more ||
          std::abs(one.max.*along - other.max.*along) > kSlip + more)
        return false;
    return true;
  };
  // Twist grows with the square of the size, so its tolerance does too.
  return near(a.box.min, b.box.min, kSlip) && near(a.box.max, b.box.max, kSlip) &&
         std::abs(a.volume - b.volume) < some && near(a.moment, b.moment, some) &&
         near(a.twist, b.twist, some * (1 + dot(size, size) / 12)) && isNear(a.sums, b.sums) &&
         isNear(a.differences, b.differences);
}

bool isSameProfile(const IFCBulk& a, const IFCBulk& b) {
  // For a volume of 2, this allows 0.003 instead of 0.02.
  return isAlike(a, b) && std::abs(a.volume - b.volume) < 0.0015 * std::abs(b.volume);
}

}  // namespace Vantrel::Engine
