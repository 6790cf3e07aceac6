/*
 * Builds the solid of a straight wall by drawing its front, a region along and up, across from the
 * left side to the right. The constructor finds the stretch that no joint cuts into, and outline()
 * ends there; addWay() then leads the corners at its ends along the cuts. Labels in the region are
 * indexes into one list of skins, so skins() has to fill its fixed places before outline() and the
 * jambs append theirs. Walls without a profile that this cannot draw go to coursedSolid().
 */
#include "engine/walls/solids/StraightWall.h"

namespace Vantrel::Engine {

using namespace geo;

// The furthest that the cut of an end reaches into the wall, between its sides.
template<class Pick> static double innermost(const EndCut& cut, WallSides sides, Pick pick) {
  // A cut is a line with bends, so its extremes lie at the two sides or at a bend between them.
  double along = pick(cut.at(sides.left), cut.at(sides.right));
  for (const Vec2 p : cut.line)
    if (p.u < sides.left && p.u > sides.right) along = pick(along, p.v);
  return along;
}

StraightWall::StraightWall(const WallShape& w, int layer)
    : wall(w),
      layer(layer),
      front{w.from, unit(w.to - w.from), {0, 0, 1}} {
  const WallSides sides = sidesOf(w, layer);
  left = sides.left, right = sides.right;
  // A mitre that begins at 0.1 on the left and at -0.1 on the right gives 0.1: only from there on
  // is the wall whole at both sides.
  start = innermost(w.ends[0], sides, [](double a, double b) { return std::max(a, b); });
  end = innermost(w.ends[1], sides, [](double a, double b) { return std::min(a, b); });
}

bool StraightWall::reachesJoint(const HostOpening& o) const {
  return std::any_of(o.boundary.begin(), o.boundary.end(),
                     [&](Vec2 p) { return p.u <= start + kNear || p.u >= end - kNear; });
}

void StraightWall::addWay(Vec2 corner, std::vector<Vec>& way) const {
  // The exact comparison holds because outline() puts these very values into its corners; a
  // rounded one would go straight across and miss the joint.
  const EndCut* cut = corner.u == start ? &wall.ends[0] : corner.u == end ? &wall.ends[1] : nullptr;
  way.push_back(at(cut ? cut->at(left) : corner.u, corner.v, left));
  if (cut)
    for (const Vec2 bend : cut->line)
      if (bend.u < left - kNear && bend.u > right + kNear) way.push_back(at(bend.v, corner.v, bend.u));
  way.push_back(at(cut ? cut->at(right) : corner.u, corner.v, right));
}

// --- faces

Region StraightWall::outline(std::vector<Skin>& skins) const {
  if (wall.profile.empty())
    return {
        {{{start, 0}, kBottom}, {{end, 0}, kEndFace}, {{end, wall.height}, kTop}, {{start, wall.height}, kStartFace}},
        {}};
  Region r;
  for (const ProfileSide& s : sidesOfProfile(wall, {start, end})) {
    const Vec a = s.curve.from();
    const auto number = std::size_t(s.face - kFirstOfProfile);
    // The label is taken before the skin is appended, so it is the index that the skin gets.
    r.outer.push_back({{a.x, a.y}, s.face < kFirstOfProfile ? s.face : int(skins.size())});
    if (s.face < kFirstOfProfile) continue;
    // The skin follows the whole drawn curve and not the piece left between the ends, so it stays
    // the same when a joint moves.
    const Curve& drawn = number < wall.profile.size() ? wall.profile[number] : s.curve;  // wherever the ends are
    const Vec from = drawn.from(), to = drawn.to();
    skins.push_back({origin(s.face), sweptBy(front.at({from.x, from.y}), front.at({to.x, to.y}), front.z())});
  }
  return r;
}

std::vector<Skin> StraightWall::skins() const {
  const Vec up{0, 0, 1}, across = front.z();
  std::vector<Skin> s(6);
  s[kBottom] = {origin(kBottom), sweptBy(wall.from, wall.to, across)};
  s[kTop] = {origin(kTop), sweptBy(wall.to, wall.from, across)};
  s[kTop].frame.origin = wall.from + up * wall.height;  // also the top counts from the wall's start
  for (const int e : {0, 1}) {
    const EndCut& cut = wall.ends[std::size_t(e)];
    const std::vector<Vec2>& line = cut.line;
    const int first = e ? kEndFace : kStartFace, second = e ? kSecondEndFace : kSecondStartFace;
    s[first] = endSkin(e, cut, 0);
    if (line.size() < 3) continue;
    s[second] = endSkin(e, cut, 1);
    // An outline has one label for each end, so a bend inside this layer is reached through next.
    // Where the bend is at the left side or beyond, the layer meets only the second part, which
    // takes the first one's place.
    if (line[1].u < left - kNear && line[1].u > right + kNear) s[first].next = second;
    else if (line[1].u >= left - kNear) s[first] = s[second];
  }
  return s;
}

Skin StraightWall::endSkin(int e, const EndCut& cut, std::size_t part) const {
  const Vec up{0, 0, 1};
  const Vec2 from = cut.line[part], d = cut.line[part + 1] - from;
  // From offset 0.1 at 0.3 along, with d 0.2 to the right and 0.2 back, the foot is at 0.3 - 0.1 =
  // 0.2. A part that ran along the wall would have d.u = 0 and no such point.
  const Vec foot = wall.from + front.x * (from.v - from.u * d.v / d.u);  // where it meets the base line
  // Up at the end and down at the start, as the outline runs there, so that the two faces look
  // opposite ways.
  return {origin(wall.endFace(e, part, cut)),
          sweptBy(foot, e ? foot + up : foot - up, front.x * d.v - front.z() * d.u)};
}

Skin StraightWall::side(bool onLeft) const {
  return {origin(wall.sideFace(onLeft)), {at(0, 0, onLeft ? left : right), onLeft ? -front.x : front.x, front.y}};
}

Skin StraightWall::jamb(const HostOpening& o, std::size_t i) const {
  const Vec2 a = o.boundary[i], b = o.boundary[(i + 1) % o.boundary.size()];
  // Swept from the next point back to this one, against the way in which the outline's own sides
  // are swept.
  return {originOfSide(o, i, layer), sweptBy(front.at(b), front.at(a), front.z())};
}

// --- the solid

SolidPtr straightSolid(const WallShape& wall, int layer, Road road) {
  const StraightWall straight(wall, layer);
  // Cuts may even pass each other, as with start 0.3 and end 0.2; the difference is then negative
  // and counts as short too.
  const bool isShort = straight.end - straight.start < kShortCurve;
  const bool anyInJoint = std::any_of(wall.openings.begin(), wall.openings.end(),
                                      [&](const HostOpening& o) { return straight.reachesJoint(o); });
  if (wall.profile.empty() && (isShort || anyInJoint || !wall.courses.empty())) return coursedSolid(wall, layer, road);
  if (isShort) throw GeometryError("Nothing of the wall is left between its joints.");

  std::vector<Skin> skins = straight.skins();
  const Region whole = straight.outline(skins);
  std::vector<Region> holes;
  for (const HostOpening& o : wall.openings) {
    Region hole;
    for (std::size_t i = 0; i < o.boundary.size(); ++i) {
      hole.outer.push_back({o.boundary[i], int(skins.size())});
      skins.push_back(straight.jamb(o, i));
    }
    holes.push_back(std::move(hole));
  }
  const auto draw = [&](std::span<const Region> regions) {
    return drawOut(regions, straight.side(true), straight.side(false), skins,
                   [&](Vec2 p, std::vector<Vec>& way) { straight.addWay(p, way); });
  };
  if (holes.empty()) return draw({&whole, 1});
  // Holes can be taken out of the flat region only between the joints, where a point of the front
  // goes straight across. Otherwise the whole wall is drawn first and the openings are cut out of
  // the solid.
  return road == Road::fitting && !anyInJoint ? draw(subtract(whole, holes))
                                              : cutOpenings(wall, layer, draw({&whole, 1}));
}

}  // namespace Vantrel::Engine
