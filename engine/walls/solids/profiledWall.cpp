// Straight walls that are no upright rectangle: gables, and walls with a round top.
#include "engine/walls/solids/wallSolids.h"

namespace Vantrel::Engine {

using namespace geo;

// Walks the outline once in its own order, so the sides still join up after the ends have moved.
// If a wall of length 10 ends at 10.2, its upright goes there. A sloping side that meets it stays,
// and a level piece from 10 to 10.2 closes the gap.
std::vector<ProfileSide> sidesOfProfile(const WallShape& w, std::array<double, 2> ends) {
  const int count = int(w.profile.size());
  const auto atEnd = [&](const Vec& p) { return p.x <= kNear ? 0 : p.x >= w.length() - kNear ? 1 : -1; };
  const auto isUpright = [&](int i) {
    const Curve& c = w.profile[std::size_t((i + count) % count)];
    return atEnd(c.from()) >= 0 && atEnd(c.from()) == atEnd(c.to());
  };
  const auto moved = [&](Vec p) {
    if (const int end = atEnd(p); end >= 0) p.x = ends[std::size_t(end)];
    return p;
  };
  std::vector<ProfileSide> sides;
  for (int i = 0; i < count; ++i) {
    const Curve& c = w.profile[std::size_t(i)];
    const Vec from = isUpright(i - 1) ? moved(c.from()) : c.from(), to = isUpright(i + 1) ? moved(c.to()) : c.to();
    const auto lead = [&](Vec a, Vec b, int number) {
      if (!near(a, b, kNear)) sides.push_back({Curve::line(a, b), kFirstOfProfile + count + number});
    };
    if (isUpright(i))
      sides.push_back({Curve::line(moved(c.from()), moved(c.to())), atEnd(c.from()) ? kEndFace : kStartFace});
    else if (isLevel(c)) sides.push_back({Curve::line(from, to), kFirstOfProfile + i});
    else {
      // Each side has two numbers in reserve, so these pieces take faces from kFirstOfProfile +
      // count to kFirstOfProfile + 3 * count - 1 and share none with a side.
      lead(from, c.from(), 2 * i);
      sides.push_back({c, kFirstOfProfile + i});
      lead(c.to(), to, 2 * i + 1);
    }
  }
  return sides;
}

// The profile is drawn across.
SolidPtr drawnSolid(const WallShape& w, int layer) {
  const auto [left, right] = sidesOf(w, layer);
  const Frame front = frontOf(w);
  const Trf place{front.x, front.y, front.z(), front.at({}, -left)};
  CurveLoop outline;
  // Just the first point of each joint counts here, so both ends have to be square; isDrawnAtOnce
  // sees to that for a round profile.
  for (const ProfileSide& s : sidesOfProfile(w, {w.ends[0].line[0].v, w.ends[1].line[0].v})) {
    outline.curves.push_back(s.curve.transformed(place));
    outline.origins.push_back({{}, s.face, layer});
  }
  Profile p({&outline, 1}, front.z());
  p.plane = {front.at({}, -left), front.x, front.y};
  return renamed(*kernel::extrude(p, front.z() * (left - right)), [&](Origin o) {
    return originOf(o.role == Role::side ? o.curve : w.sideFace(o.role == Role::start), layer);
  });
}

// What its outline and its neighbours both leave of the wall.
SolidPtr profiledSolid(const WallShape& w, int layer) {
  // Openings leave both copies and are cut once, at the end. The copy without a profile cannot
  // come back here through wallSolid.
  WallShape upright = w, alone = w;
  upright.profile.clear(), upright.openings.clear();
  alone.openings.clear();
  alone.standAlone();
  // The profiled copy has to reach past the joints, or the intersection would cut them short. With
  // a length of 10 and a width of 0.3, a joint at 10.2 moves the whole end to at least 10.5.
  const auto widen = [&](const std::array<EndCut, 2>& ends) {
    for (const int e : {0, 1})
      for (const Vec2 p : ends[std::size_t(e)].line)
        if (e ? p.v > w.length() + kNear : p.v < -kNear)
          for (Vec2& end : alone.ends[std::size_t(e)].line)
            end.v = e ? std::max(end.v, p.v + w.width()) : std::min(end.v, p.v - w.width());
  };
  widen(w.ends);
  for (const WallCourse& c : w.courses) widen(c.ends);
  return cutOpenings(w, layer,
                     combine(*wallSolid(alone, layer), std::array{wallSolid(upright, layer)}, Combine::intersect));
}

}  // namespace Vantrel::Engine
