#include "engine/placement/HostLine.h"
#include <cmath>

namespace Vantrel::Engine {

using geo::Vec;

// From one line to another: what lies in it turns with it, and goes aside with it.
static std::optional<geo::Trf> followLine(const Vec& oldFrom, const Vec& oldTo, Vec from, Vec to,
                                          const std::optional<Vec>& at) {
  if (distance(oldFrom, oldTo) < geo::kNear || distance(from, to) < geo::kNear) return {};
  const Vec before = unit(oldTo - oldFrom);
  if (dot(before, to - from) < 0) std::swap(from, to);  // it runs the other way
  const Vec way = unit(to - from), axis = cross(before, way);
  const bool isFromKept = distance(to, oldTo) > geo::kNear;
  const Vec pivot = isFromKept ? oldFrom : oldTo, moved = (isFromKept ? from : to) - pivot;
  if (length(axis) > 1e-9) {
    // When an end goes square aside, all between goes aside by its share of that way, and nothing slides along the
    // line. So all lies right again when the other end has followed, or that one has come back.
    const double old = distance(oldFrom, oldTo);
    const Vec gone = (to - from - (oldTo - oldFrom)) * (1 / old);
    const bool isSquare = std::abs(dot(gone, before)) < geo::kNear || std::abs(dot(gone, way)) < geo::kNear;
    const double further = at && isSquare ? dot(*at - pivot, before) * (distance(from, to) / old - 1) : 0;
    return geo::Trf::move(moved + way * further) *
           geo::Trf::turn(pivot, axis, std::atan2(length(axis), dot(before, way)));
  }
  const Vec aside = moved - way * dot(moved, way);
  return length(aside) < geo::kNear ? std::nullopt : std::optional(geo::Trf::move(aside));
}

std::optional<geo::Trf> HostLine::wayTo(const HostLine& now, const std::optional<Vec>& at) const {
  if (!isUpright) return followLine(from, to, now.from, now.to, at);
  const auto flat = [](const Vec& v) { return Vec{v.x, v.y, 0}; };
  // Where several storeys become higher at once, its foot goes up by those below, and it grows by its own.
  const double rise = now.from.z - from.z, ofHead = now.to.z - to.z;
  const geo::Trf up = geo::Trf::move({0, 0, rise * ofHead > 0 ? rise : 0});
  const std::optional<geo::Trf> along = followLine(flat(from), flat(to), flat(now.from), flat(now.to), at);
  if (along) return up * *along;
  return std::abs(up.origin.z) < geo::kNear ? std::nullopt : std::optional(up);
}

}  // namespace Vantrel::Engine
