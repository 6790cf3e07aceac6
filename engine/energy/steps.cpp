/*
 * Replaces floors and ceilings of a space by parts at new heights and rebuilds the upright faces
 * around them, so that the space stays closed. moveParts hangs sheets between the old and the new
 * place of the moved edges and collects them by upright plane. Existing sides in such a plane join
 * them, and an overlay of the rings yields the changed sides and the steps that belong to none.
 * Changed faces go back to the place of the old ones, steps to the end of the list.
 */
#include "engine/energy/steps.h"
#include "engine/geometry/planes.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::Vec;

// The first ring becomes the outline, later ones its holes. A face that looks down runs clockwise
// when seen from above, so rings are turned where needed: the outline gets a positive area, holes
// a negative one.
Region planOf(const SpaceFace& face) {
  Region plan;
  for (const Outline3& corners : face.rings) {
    Ring ring;
    for (const Vec p : corners) ring.push_back({flat(p)});
    const bool isOuter = plan.outer.empty();
    if ((area(ring) > 0) != isOuter) std::ranges::reverse(ring);
    (isOuter ? plan.outer : plan.holes.emplace_back()) = std::move(ring);
  }
  return plan;
}

namespace {

// All that stands in one upright plane: sides of the space, and the sheets between the old edges of floors and ceilings
// and the new ones. Each runs counterclockwise for who looks at the space from outside. So sheets add to a side where
// the space grows, and take away where it shrinks; where two parts rise alike, theirs cancel each other.
class Upright {
  struct Side {
    std::size_t number;
    bool looksAhead;  // along the plane's normal
    geo::Outline reach;
  };
  Frame plane_;
  std::vector<Side> sides_;
  // Edges of sheets carry the number of their part as label, those of sides -1.
  std::vector<Ring> rings_;
  Ring drawn(std::span<const Vec> corners, int label) const {
    Ring ring;
    for (const Vec p : corners) ring.push_back({plane_.in(p), label});
    return ring;
  }
  // To which side a piece belongs: the next one above or below it.
  const Side* sideOf(const Region& piece, bool looksAhead) const {
    geo::Outline reach;
    for (const geo::Side& s : piece.outer) reach.add({s.at.u, s.at.v, 0});
    const double middle = (reach.min.x + reach.max.x) / 2;
    const Side* found = nullptr;
    double least = 0;
    for (const Side& s : sides_) {
      if (s.looksAhead != looksAhead || s.reach.min.x > middle || s.reach.max.x < middle) continue;
      // Negative where both overlap in height, so a side that the piece overlaps wins over one
      // farther off. A side from 0 to 10 and a piece from 12 to 14 are max(0 - 14, 12 - 10) = 2
      // apart.
      const double away = std::max(s.reach.min.y - reach.max.y, reach.min.y - s.reach.max.y);
      if (!found || away < least) found = &s, least = away;
    }
    return found;
  }
  SpaceFace faceOf(const Region& region, bool looksAhead) const {
    SpaceFace face{looksAhead ? plane_.z() : -plane_.z(), {}, {}};
    eachRing(region, [&](const Ring& ring) {
      std::vector<Vec>& corners = face.rings.emplace_back();
      for (const geo::Side& s : ring) corners.push_back(plane_.at(s.at));
      if (!looksAhead) std::ranges::reverse(corners);
    });
    return face;
  }

public:
  static constexpr double kSame = 1e-3;  // so near, two planes are one
  Upright(Vec from, Vec to) : plane_{from, unit(Vec{to.x - from.x, to.y - from.y, 0}), {0, 0, 1}} {}
  bool holds(Vec p) const { return std::abs(plane_.height(p)) < kSame; }
  void add(std::span<const Vec> sheet, int part) { rings_.push_back(drawn(sheet, part)); }
  void add(const SpaceFace& face, std::size_t number) {
    Side side{number, dot(face.normal, plane_.z()) > 0, {}};
    for (const Outline3& corners : face.rings) {
      rings_.push_back(drawn(corners, -1));
      for (const geo::Side& s : rings_.back()) side.reach.add({s.at.u, s.at.v, 0});
    }
    sides_.push_back(side);
  }
  // Sides as they are now, and steps: f(number of the side or -1, face, part).
  template<class F> void eachFace(F f) const {
    Arrangement all(10 * geo::kNear);
    double low = INFINITY, high = -INFINITY;
    for (const Ring& ring : rings_) {
      all.add(ring, Arrangement::first);
      for (const geo::Side& s : ring) low = std::min(low, s.at.v), high = std::max(high, s.at.v);
    }
    // Cuts at both ends of each side keep pieces from reaching past it, so that the middle of a
    // piece tells its side. They run 1 beyond the lowest and the highest corner to cross
    // everything.
    for (const Side& s : sides_)
      for (const double end : {s.reach.min.x, s.reach.max.x})
        all.add({end, low - 1}, {end, high + 1}, -1, Arrangement::divider);
    // The sign of the winding tells which way a piece looks. Where sheets and sides add up to 0,
    // nothing is left.
    for (const bool looksAhead : {true, false}) {
      std::map<const Side*, std::vector<Region>> pieces;
      for (Region& r : all.regions([&](int own, int) { return looksAhead ? own > 0 : own < 0; }))
        if (isSurface(r, 10 * geo::kNear)) pieces[sideOf(r, looksAhead)].push_back(std::move(r));
      for (auto& [side, own] : pieces) {
        // Joins again what the cuts took apart within one side. Pieces without a side stay as they
        // are cut.
        if (side && own.size() > 1) {
          Arrangement whole(10 * geo::kNear);
          for (const Region& r : own) whole.add(r, Arrangement::first);
          own = whole.regions([](int in, int) { return in > 0; });
        }
        for (const Region& r : own) {
          // Sides and cuts have -1, so the highest label is that of a sheet if one borders the
          // region.
          int part = -1;
          eachRing(r, [&](const Ring& ring) {
            for (const geo::Side& s : ring) part = std::max(part, s.label);
          });
          f(side ? int(side->number) : -1, faceOf(r, looksAhead), part);
        }
      }
    }
  }
};

}  // namespace

// The numbers in moves fit the list before the call and not after it, since one face may become
// several or none. A moved face needs a first corner, from which its old plane is taken.
void moveParts(std::vector<SpaceFace>& faces, const Moves& moves) {
  if (moves.empty()) return;
  std::vector<Upright> uprights;
  std::vector<geo::Origin> slabs;  // of each part
  std::vector<std::vector<SpaceFace>> now(faces.size());
  std::vector<bool> hasChanged(faces.size());
  // Runs along the old edge and back along the new one. A ceiling edge that rises from 10 to 12
  // adds a strip 2 high to the side below it; one that sinks to 8 takes such a strip away.
  const auto hang = [&](const std::array<Vec, 4>& sheet) {
    const auto [a, b, above, before] = sheet;
    // An edge that stays in place needs no sheet, and one too short in plan gives no direction for
    // a plane.
    if (std::max(distance(a, before), distance(b, above)) < 10 * geo::kNear) return;
    if (std::hypot(b.x - a.x, b.y - a.y) < 10 * geo::kNear) return;
    auto there = std::ranges::find_if(uprights, [&](const Upright& u) { return u.holds(a) && u.holds(b); });
    if (there == uprights.end()) there = uprights.insert(there, Upright(a, b));
    there->add(sheet, int(slabs.size()) - 1);
  };
  for (const auto& [number, parts] : moves) {
    const SpaceFace& face = faces[number];
    const Frame before = Frame::onNormal(face.rings[0][0], face.normal);
    const bool looksUp = face.normal.z > 0;
    hasChanged[number] = true;
    for (const MovedPart& part : parts) {
      // Has to come before the sheets, which hang labels with the last index in slabs.
      slabs.push_back(part.slab);
      const Vec normal = part.plane.z();
      SpaceFace& moved = now[number].emplace_back(
          SpaceFace{(normal.z > 0) == looksUp ? normal : -normal, {}, face.origins, face.isBent});
      eachRing(part.plan, [&](const Ring& ring) {
        std::vector<Vec>& corners = moved.rings.emplace_back();
        for (const geo::Side& s : ring) corners.push_back(plumbOnto(part.plane, {s.at.u, s.at.v, 0}));
        // Corners of a floor run counterclockwise from below. They are turned before the sheets
        // are hung, because the direction of an edge decides whether its sheet adds or takes away.
        if (!looksUp) std::ranges::reverse(corners);
        for (const auto& [a, b] : geo::sidesOf(corners)) hang({plumbOnto(before, a), plumbOnto(before, b), b, a});
      });
    }
  }
  std::vector<SpaceFace> steps;
  for (Upright& upright : uprights) {
    // A side joins the first plane that holds its outline. The mark keeps the old face out of the
    // result and out of later planes; if the sheets cancel it entirely, nothing takes its place.
    for (std::size_t i = 0; i < faces.size(); ++i) {
      const auto isThere = [&](Vec p) { return upright.holds(p); };
      if (!faces[i].isUpright() || hasChanged[i] || !std::ranges::all_of(faces[i].rings[0], isThere)) continue;
      upright.add(faces[i], i);
      hasChanged[i] = true;
    }
    upright.eachFace([&](int number, SpaceFace face, int part) {
      if (number < 0) {
        if (part >= 0) face.origins.push_back(slabs[std::size_t(part)]);
        steps.push_back(std::move(face));
        return;
      }
      const SpaceFace& side = faces[std::size_t(number)];
      face.origins = side.origins, face.isBent = side.isBent;
      now[std::size_t(number)].push_back(std::move(face));
    });
  }
  std::vector<SpaceFace> all;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (!hasChanged[i]) now[i].push_back(std::move(faces[i]));
    std::ranges::move(now[i], std::back_inserter(all));
  }
  std::ranges::move(steps, std::back_inserter(all));
  faces = std::move(all);
}

}  // namespace Vantrel::Engine
