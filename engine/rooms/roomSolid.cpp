/*
 * Turns the boundary of a room into the solid it fills, and tells whether a point lies in that
 * solid. Ways that a boundary runs there and back are taken out first, so that what stands free
 * becomes a loop of its own. The loops are then moved to the foot of the room and drawn up, and
 * what takenBySlabs returns is subtracted. A point is tested the cheap way first: the solid is
 * asked for only where a slab may matter.
 */
#include "engine/rooms/roomSolid.h"
#include <algorithm>
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Combine, geo::Curve, geo::CurveLoop, geo::GeometryError, geo::Outline, geo::Origin, geo::SolidPtr, geo::Trf,
    geo::Vec;
using geo::extrude, geo::kNear, geo::kShortCurve, geo::combine;

namespace {
struct Way {
  Curve curve;
  Origin origin;
  Vec middle() const { return curve.at((curve.start() + curve.end()) / 2).point; }
  // The middles are compared too: an arc and the straight line between its ends share both ends,
  // but enclose an area and must stay.
  bool leadsBack(const Way& o) const {
    return near(curve.from(), o.curve.to(), kShortCurve) && near(curve.to(), o.curve.from(), kShortCurve) &&
           near(middle(), o.middle(), kShortCurve);
  }
};
}  // namespace

// Each way ends where another one begins, also where that only touches it.
static std::vector<Way> cutAtCorners(const CurveLoop& loop) {
  std::vector<Way> ways;
  for (std::size_t i = 0; i < loop.curves.size(); ++i) {
    const Curve& whole = loop.curves[i];
    std::vector<double> cuts{whole.start(), whole.end()};
    for (const Curve& other : loop.curves) {
      const Vec corner = other.from();
      if (near(corner, whole.from(), kShortCurve) || near(corner, whole.to(), kShortCurve)) continue;
      // Its own ends were skipped above. A corner in its course cuts it, so a line from 0 to 10
      // that is touched at 4 gives 0 to 4 and 4 to 10.
      if (const Curve::Foot foot = whole.closest(corner); foot.distance < 10 * kNear) cuts.push_back(foot.parameter);
    }
    std::ranges::sort(cuts);
    const Origin origin = i < loop.origins.size() ? loop.origins[i] : Origin();
    // Corners that almost coincide leave a sliver between their cuts, which is dropped.
    for (std::size_t c = 1; c < cuts.size(); ++c)
      if (whole.length(cuts[c - 1], cuts[c]) > kShortCurve / 2)
        ways.push_back({cuts.size() == 2 ? whole : whole.bound(cuts[c - 1], cuts[c]), origin});
  }
  return ways;
}

// Where one wall leads to what stands free in a room, as to a lift shaft in a hall, the middle of walls runs there and
// back. Without such ways the boundary falls into several loops. The largest, which runs around the room, comes first.
static std::vector<CurveLoop> withoutWaysBack(const std::vector<CurveLoop>& boundary) {
  std::vector<CurveLoop> left;
  for (const CurveLoop& loop : boundary) {
    std::vector<std::vector<Way>> open{cutAtCorners(loop)};
    bool isOutline = true;
    while (!open.empty()) {
      std::vector<Way> ways = std::move(open.back());
      open.pop_back();
      const auto findBack = [&]() -> std::pair<std::size_t, std::size_t> {
        for (std::size_t i = 0; i < ways.size(); ++i)
          for (std::size_t k = i + 1; k < ways.size(); ++k)
            if (ways[i].leadsBack(ways[k])) return {i, k};
        return {};
      };
      // None found is {0, 0}, while a real match has a back of at least 1. If 3 and 8 of ten ways
      // match, 0 to 2 and 9 go on as one loop and 4 to 7 as another; a dead end leaves the second
      // part empty.
      if (const auto [there, back] = findBack(); back > 0) {
        isOutline = false;
        const auto at = [&](std::size_t i) { return ways.begin() + std::ptrdiff_t(i); };
        std::vector<Way> around(at(0), at(there));
        around.insert(around.end(), at(back + 1), ways.end());
        for (std::vector<Way> part : {std::move(around), std::vector<Way>(at(there + 1), at(back))})
          if (!part.empty()) open.push_back(std::move(part));
        continue;
      }
      // A loop without ways back keeps its uncut curves and its own origins.
      if (isOutline) {
        left.push_back(loop);
        break;
      }
      CurveLoop& whole = left.emplace_back();
      for (Way& w : ways) whole.curves.push_back(std::move(w.curve)), whole.origins.push_back(w.origin);
    }
  }
  std::ranges::stable_sort(left, std::greater(), [](const CurveLoop& l) { return length(areaVector(l)); });
  return left;
}

SolidPtr roomSolid(const RoomElem& room, const std::vector<CurveLoop>& boundary, bool cut, RoomReach reach) {
  if (boundary.empty() || !(room.getHeight() > kShortCurve)) return nullptr;
  try {
    std::vector<CurveLoop> foot;
    const double rise = room.getFoot() - boundary[0].curves[0].from().z;
    for (const CurveLoop& loop : withoutWaysBack(boundary)) foot.push_back(loop.transformed(Trf::move({0, 0, rise})));
    const SolidPtr whole = extrude(foot, {0, 0, 1}, room.getHeight());
    if (!cut) return whole;
    const std::vector<SolidPtr> taken = takenBySlabs(room, foot, whole->outline(), reach);
    const SolidPtr left = taken.empty() ? whole : combine(*whole, taken, Combine::subtract);
    return left && left->faces() ? left : nullptr;
  } catch (const GeometryError&) { return nullptr; }
}

bool isInSolid(const RoomElem& room, const Vec& point) {
  const double foot = room.getFoot();
  Outline below;
  below.add({point.x, point.y, foot});
  // Reaches up at least kStage, so that a point 1 above the foot still finds a slab that lies at
  // 3.
  below.add({point.x, point.y, std::max(point.z, foot + kStage)});
  const bool mayEnd = std::ranges::any_of(slabsAround(room, below), [&](const RoomSlab& slab) {
    return slab.getBox().max.z > foot + kShortCurve;
  });  // else nobody needs the solid, which is dear
  const SolidPtr solid = mayEnd ? room.getSolid(RoomSettings::getBoundaryLocation(room.document())) : nullptr;
  if (!solid) return true;
  const Curve up = Curve::unboundLine(point, {0, 0, 1});
  double nearest = HUGE_VAL, normal = 0;  // of the faces above: in the solid, the first one looks up
  for (int f = 0; f < solid->faces(); ++f)
    for (const geo::Hit& hit : solid->hits(f, up)) {
      const double above = hit.point.z - point.z;
      if (above < -kNear || above >= nearest || solid->where(f, hit.uv).at == geo::Place::outside) continue;
      const double rise = solid->at(f, hit.uv).normal.z;
      // Vertical faces decide nothing. At the height of the point itself only a face that looks up
      // counts: for a point on the foot, which looks down, the ceiling decides. If no face lies
      // above, normal stays 0 and the point is outside.
      if (std::abs(rise) > kNear && (above > kNear || rise > 0)) nearest = above, normal = rise;
    }
  return normal > 0;
}

}  // namespace Vantrel::Engine
