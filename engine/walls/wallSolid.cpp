/*
 * Turns the shape of a wall, or one layer of it, into a solid whose faces carry names. wallSolid
 * chooses the road: a plain straight wall is an outline spread between its two sides by Slice, one
 * with courses is built tier by tier in Upright, a round one is its foot drawn up or a flat wall
 * rolled, and a difficult profile is the common part of two simpler walls. Faces travel as labels:
 * the label of a ring's corner is the index of a skin, so skins may be appended but not reordered
 * before the solid is drawn. Offsets count to the left, while the front's z points right.
 */
#include "engine/solids/roll.h"
#include "engine/solids/stack.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

using namespace geo;

namespace {

// The offsets of the sides of the whole wall, or of one layer.
std::pair<double, double> sidesOf(const WallShape& w, int layer) {
  // Layers follow one another from left to right. With a left side at 0.5 and layers 0.2 and 0.8
  // thick, the second lies between 0.3 and -0.5. Layer 0 stands for the whole wall, so then the
  // left side must not move.
  double left = w.left;
  for (const WallLayer& l : w.layers) {
    if (l.id == layer) return {left, left - l.thickness};
    if (layer) left -= l.thickness;
  }
  if (layer) throw GeometryError("The wall has no such layer.");
  return {left, w.right()};
}

Frame frontOf(const WallShape& w, double along = 0) {  // x along the wall, y up, so z points to the right
  const Vec2 p = w.plan(along, 0), way = w.line().way(along);
  return {{p.u, p.v, w.from.z}, {way.u, way.v, 0}, {0, 0, 1}};
}

// What an opening cuts out between two offsets. It goes straight across, also where the wall is curved.
SolidPtr toolOf(const HostOpening& o, int layer, const Frame& front, double middle, double left, double right) {
  Region hole;
  std::vector<Skin> skins;
  // The offsets change sign because they count to the left and the front's z to the right. The two
  // caps look away from each other.
  const Frame from{front.at({}, -left), -front.x, front.y}, to{front.at({}, -right), front.x, front.y};
  for (std::size_t i = 0; i < o.boundary.size(); ++i) {
    // The boundary is measured from the wall's start and the front stands at the middle, so that
    // much is taken off.
    const Vec2 a = o.boundary[i] - Vec2{middle, 0}, b = o.boundary[(i + 1) % o.boundary.size()] - Vec2{middle, 0};
    hole.outer.push_back({a, int(i)});
    Frame f = sweptBy(front.at(b), front.at(a), front.z());
    f.y = -f.y;  // the wall's new face looks into the opening, that of the tool looks out of it
    skins.push_back({{o.id, int(i), layer, Role::side, o.form}, f});
  }
  return drawOut({&hole, 1}, {{o.id, 0, layer, Role::start, o.form}, from}, {{o.id, 0, layer, Role::end, o.form}, to},
                 skins, [&](Vec2 p, std::vector<Vec>& way) {
                   way = {front.at(p, -left), front.at(p, -right)};
                 });
}

bool isLevel(const Curve& c) { return c.kind() == Curve::Kind::line && std::abs(c.from().y - c.to().y) < kNear; }

// A side of a wall's profile, as it is drawn when the wall ends elsewhere than its base line. An upright side at an end
// of the line goes there. What comes to it level goes along; all else stays, and a level piece of its own leads there.
struct ProfileSide {
  Curve curve;
  int face;  // kFirstOfProfile and its number; those of level pieces follow
};
// In a wall 20 long that ends at 19.75, the upright side moves to 19.75 and the level bottom stops
// there too. A slope that begins at (20, 1) stays, and a level piece from (19.75, 1) to (20, 1)
// leads to it.
std::vector<ProfileSide> sidesOfProfile(const WallShape& w, std::array<double, 2> ends) {
  const int count = int(w.profile.size());
  // 0 for the start, 1 for the end, -1 for neither. Points beyond an end count as being at it.
  const auto atEnd = [&](const Vec& p) { return p.x <= kNear ? 0 : p.x >= w.length() - kNear ? 1 : -1; };
  const auto isUpright = [&](int i) {
    // The callers ask for the sides before and after, from -1 to count, hence the wrap.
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
    // A corner moves only where an upright side meets it, so the outline stays closed.
    const Vec from = isUpright(i - 1) ? moved(c.from()) : c.from(), to = isUpright(i + 1) ? moved(c.to()) : c.to();
    // Each side has two numbers of its own behind those of the profile, 2i for the piece before it
    // and 2i + 1 for the one after, so no two pieces share a name. Pieces without length are left
    // out.
    const auto lead = [&](Vec a, Vec b, int number) {
      if (!near(a, b, kNear)) sides.push_back({Curve::line(a, b), kFirstOfProfile + count + number});
    };
    // An upright side at an end is the wall's end face and takes its name, not one of the
    // profile's.
    if (isUpright(i))
      sides.push_back({Curve::line(moved(c.from()), moved(c.to())), atEnd(c.from()) ? kEndFace : kStartFace});
    else if (isLevel(c)) sides.push_back({Curve::line(from, to), kFirstOfProfile + i});
    else {
      lead(from, c.from(), 2 * i);
      sides.push_back({c, kFirstOfProfile + i});
      lead(c.to(), to, 2 * i + 1);
    }
  }
  return sides;
}

// A straight wall or one layer of it, unrolled: along the wall and up, between two offsets.
struct Slice {
  // Held by reference: the shape has to outlive the slice.
  const WallShape& wall;
  int layer;
  Frame front;
  // These must stay declared before start and end, whose initializers read them; members are
  // initialized in the order of their declaration.
  double left, right;  // offsets of the side faces
  double start, end;   // between these the wall is straight at every offset

  Slice(const WallShape& w, int layer)
      : wall(w),
        layer(layer),
        front{w.from, unit(w.to - w.from), {0, 0, 1}},
        left(sidesOf(w, layer).first),
        right(sidesOf(w, layer).second),
        start(clearStart()),
        end(clearEnd()) {}
  Vec at(double along, double up, double offset) const { return front.at({along, up}, -offset); }
  Origin origin(int face) const { return originOf(face, layer); }

  // The path across the wall, from the left side to the right one, for a corner of the outline. At
  // start or end it follows the joint: with a mitre from 0.5 on the left to -0.5 on the right,
  // start is 0.5 and its corners go from 0.5 to -0.5. The comparison is exact, so outlines have to
  // use start and end themselves. Corners in between go straight across.
  void way(Vec2 p, std::vector<Vec>& out) const {
    const EndCut* cut = p.u == start ? &wall.ends[0] : p.u == end ? &wall.ends[1] : nullptr;
    out.push_back(at(cut ? cut->at(left) : p.u, p.v, left));
    if (cut)
      for (const Vec2 bend : cut->line)
        if (bend.u < left - kNear && bend.u > right + kNear) out.push_back(at(bend.v, p.v, bend.u));
    out.push_back(at(cut ? cut->at(right) : p.u, p.v, right));
  }

  // The wall's own faces: their skins are numbered as in WallFace, those of a profile behind them.
  Region outline(std::vector<Skin>& skins) const {
    // Without a profile the labels are the numbers of the wall's own faces, which are also their
    // places in skins().
    if (wall.profile.empty())
      return {
          {{{start, 0}, kBottom}, {{end, 0}, kEndFace}, {{end, wall.height}, kTop}, {{start, wall.height}, kStartFace}},
          {}};
    Region r;
    for (const ProfileSide& s : sidesOfProfile(wall, {start, end})) {
      const Vec a = s.curve.from();
      const auto number = std::size_t(s.face - kFirstOfProfile);
      // The label is the index that the skin pushed below is about to get, so nothing may be added
      // in between.
      r.outer.push_back({{a.x, a.y}, s.face < kFirstOfProfile ? s.face : int(skins.size())});
      if (s.face < kFirstOfProfile) continue;
      // A side of the profile takes its frame from the curve as it was given, so its parameters
      // don't shift when a joint moves the end.
      const Curve& drawn = number < wall.profile.size() ? wall.profile[number] : s.curve;  // wherever the ends are
      const Vec from = drawn.from(), to = drawn.to();
      skins.push_back({origin(s.face), sweptBy(front.at({from.x, from.y}), front.at({to.x, to.y}), front.z())});
    }
    return r;
  }

  std::vector<Skin> skins() const {  // labels 0 to 5: the wall's own faces
    const Vec up{0, 0, 1}, across = front.z();
    std::vector<Skin> s(6);
    s[kBottom] = {origin(kBottom), sweptBy(wall.from, wall.to, across)};
    s[kTop] = {origin(kTop), sweptBy(wall.to, wall.from, across)};
    s[kTop].frame.origin = wall.from + up * wall.height;  // also the top counts from the wall's start
    for (const int e : {0, 1}) {
      const std::vector<Vec2>& line = wall.ends[e].line;
      const int first = e ? kEndFace : kStartFace, second = e ? kSecondEndFace : kSecondStartFace;
      s[first] = cutSkin(e, line, 0);
      // A cut of two points is one face; a third point is a bend and makes a second face.
      if (line.size() < 3) continue;
      s[second] = cutSkin(e, line, 1);
      // With a bend at offset 0, a layer from 0.5 to -0.5 has both faces, chained by next. One
      // from -0.1 to -0.5 lies wholly right of the bend and has the second alone, which then takes
      // the first one's place. One from 0.5 to 0.1 keeps the first.
      if (line[1].u < left - kNear && line[1].u > right + kNear) s[first].next = second;
      else if (line[1].u >= left - kNear) s[first] = s[second];
    }
    return s;
  }
  // A part of an end's cut. Its parameters start where it meets the base line.
  Skin cutSkin(int e, const std::vector<Vec2>& line, std::size_t part) const {
    const Vec up{0, 0, 1};
    // The part has to run across the wall: its change of offset is divided by below and must not
    // be 0.
    const Vec2 d = line[part + 1] - line[part];
    // Where the part, prolonged if need be, crosses offset 0. That point is the same for every
    // layer. From (0.5, 0.5) to (-0.5, -0.5), offset first, it is the start of the wall itself.
    const Vec foot = wall.from + front.x * (line[part].v - line[part].u * d.v / d.u);
    return {origin(e      ? part ? kSecondEndFace : kEndFace
                   : part ? kSecondStartFace
                          : kStartFace),
            sweptBy(foot, e ? foot + up : foot - up, front.x * d.v - front.z() * d.u)};
  }
  Skin side(bool onLeft) const {
    // On the left the frame's x runs backwards, which turns its z to the left, out of the wall.
    return {origin(wall.sideFace(onLeft)), {at(0, 0, onLeft ? left : right), onLeft ? -front.x : front.x, front.y}};
  }
  Skin jamb(const HostOpening& o, std::size_t i) const {  // or its sill or head
    // Side i runs from boundary point i to the next, the last one back to the first. It is swept
    // backwards, since the wall lies outside this outline.
    const Vec2 a = o.boundary[i], b = o.boundary[(i + 1) % o.boundary.size()];
    return {{o.id, int(i), layer, Role::side, o.form}, sweptBy(front.at(b), front.at(a), front.z())};
  }
  double clearStart() const {
    return reach(0, [](double a, double b) { return std::max(a, b); });
  }
  double clearEnd() const {
    return reach(1, [](double a, double b) { return std::min(a, b); });
  }
  // How far a joint reaches into the wall: the furthest of its two corners and of the bends
  // between them, the greatest at the start and the least at the end.
  template<class Pick> double reach(int e, Pick pick) const {
    double s = pick(wall.ends[e].at(left), wall.ends[e].at(right));
    for (const Vec2 p : wall.ends[e].line)
      if (p.u < left && p.u > right) s = pick(s, p.v);
    return s;
  }
};

// ---- walls with something round

Vec2 cornerAt(const WallShape& w, int end, double offset) { return w.cornerAt(w.ends[std::size_t(end)], offset); }

Curve segment(Vec from, Vec to, Vec origin) {  // counts from where the line passes the origin
  // From (2, 1) to (6, 1) with the origin at (0, 0), the curve runs from 2 to 6. The parameter of
  // a point thus stays the same when an end moves. The two ends must differ, as their direction is
  // taken.
  const Vec way = unit(to - from), start = from + way * dot(origin - from, way);
  return Curve::unboundLine(start, way).bound(dot(from - start, way), dot(to - start, way));
}

// A part of a circle around a centre, the shorter way.
Curve around(Vec center, Vec from, Vec to) {
  // When the shorter way is clockwise the axis is turned over, so the turn is positive either way.
  // From east to south the axis points down, and the arc goes a quarter from 0.
  const Vec a = from - center, b = to - center, up{0, 0, cross(a, b).z < 0 ? -1.0 : 1.0};
  const Frame f{center, {1, 0, 0}, cross(up, {1, 0, 0})};
  const double start = std::atan2(dot(a, f.y), a.x), turn = std::atan2(geo::length(cross(a, b)), dot(a, b));
  return Curve::arc(f, geo::length(a), start, start + turn);
}

// Curved walls, and straight ones that end at one: the foot is drawn up.
SolidPtr roundSolid(const WallShape& w, int layer) {
  const auto [left, right] = sidesOf(w, layer);
  const auto lift = [&](Vec2 p) { return Vec{p.u, p.v, w.from.z}; };
  CurveLoop foot;
  // Curves and origins grow together, as each origin belongs to the curve of the same index. A cut
  // without length adds neither.
  const auto add = [&](const Curve& c, int face) {
    if (c.length() <= kNear) return;
    foot.curves.push_back(c);
    foot.origins.push_back({{}, face, layer});
  };
  const auto side = [&](double offset) {
    const Vec2 a = cornerAt(w, 0, offset), b = cornerAt(w, 1, offset);
    if (!w.bend.radius) return segment(lift(a), lift(b), lift(w.plan(0, offset)));
    // The sign of the bend's radius tells on which side the centre lies: at offset 0.5, a radius
    // of 10 gives an arc of 9.5 and one of -10 gives 10.5. Angles are lengths on the base line
    // divided by its radius, and 0 is at the wall's start.
    const double radius = std::abs(w.bend.radius);
    const Vec2 spoke = unit(flat(w.from) - w.bend.center), way = aside(spoke) * (w.bend.radius < 0 ? -1 : 1);
    const Frame f{lift(w.bend.center), {spoke.u, spoke.v, 0}, {way.u, way.v, 0}};
    return Curve::arc(f, std::abs(w.bend.radius - offset), w.line().unrolled(a).v / radius,
                      w.line().unrolled(b).v / radius);
  };
  const auto cut = [&](int end) {  // from the left side to the right
    std::vector<Curve> curves;
    const EndCut& c = w.ends[std::size_t(end)];
    std::vector<Vec2> line{cornerAt(w, end, left)};
    // Bends at or beyond the sides of this layer are left out; the corners on its two sides take
    // their place.
    for (const Vec2 p : c.line)
      if (p.u < left - kNear && p.u > right + kNear) line.push_back(w.plan(p.v, p.u));
    line.push_back(cornerAt(w, end, right));
    for (std::size_t i = 1; i < line.size(); ++i)
      curves.push_back(c.along.radius ? around(lift(c.along.center), lift(line[i - 1]), lift(line[i]))
                                      : segment(lift(line[i - 1]), lift(line[i]), lift(w.plan(c.line[1].v, 0))));
    return curves;
  };
  // The loop goes round in one direction: along the right side, over the end from right to left,
  // back along the left side and over the start from left to right. Cuts are made from left to
  // right, so the one at the end is taken from its last piece and each piece reversed.
  add(side(right), w.sideFace(false));
  const std::vector<Curve> start = cut(0), end = cut(1);
  for (std::size_t i = end.size(); i-- > 0;) add(end[i].reversed(), i ? kSecondEndFace : kEndFace);
  add(side(left).reversed(), w.sideFace(true));
  for (std::size_t i = 0; i < start.size(); ++i) add(start[i], i ? kSecondStartFace : kStartFace);

  Profile p({&foot, 1}, {0, 0, 1});
  const Frame front = frontOf(w);
  p.plane = {w.from, front.x, -front.z()};  // whatever the joints are
  // The face numbers were stored as curve numbers in the foot's origins. Here they are read back
  // and become the wall's names, with the two caps as bottom and top.
  return renamed(*kernel::extrude(p, {0, 0, w.height}), [&](Origin o) -> Origin {
    return originOf(o.role == Role::side ? o.curve : o.role == Role::start ? kBottom : kTop, layer);
  });
}

// A straight wall whose profile has arcs: the profile is drawn across.
SolidPtr drawnSolid(const WallShape& w, int layer) {
  const auto [left, right] = sidesOf(w, layer);
  const Frame front = frontOf(w);
  // Takes the profile's x along the wall and its y up, on the plane of the left side.
  const Trf place{front.x, front.y, front.z(), front.at({}, -left)};
  CurveLoop outline;
  // The first point of each cut stands for the whole end, which holds because arcs come here only
  // with both ends square.
  for (const ProfileSide& s : sidesOfProfile(w, {w.ends[0].line[0].v, w.ends[1].line[0].v})) {
    outline.curves.push_back(s.curve.transformed(place));
    outline.origins.push_back({{}, s.face, layer});
  }
  Profile p({&outline, 1}, front.z());
  p.plane = {front.at({}, -left), front.x, front.y};
  // Drawn from the left side to the right, so the cap at the start is the left face.
  return renamed(*kernel::extrude(p, front.z() * (left - right)), [&](Origin o) {
    return originOf(o.role == Role::side ? o.curve : w.sideFace(o.role == Role::start), layer);
  });
}

// A radius of 0 means straight. A straight wall that ends at a round one counts as round, since
// its end face is curved.
bool isRound(const WallShape& w) { return w.bend.radius || w.ends[0].along.radius || w.ends[1].along.radius; }

SolidPtr cutOpenings(const WallShape& w, int layer, const SolidPtr& solid) {
  std::vector<SolidPtr> tools;
  const auto [left, right] = sidesOf(w, layer);
  for (const HostOpening& o : w.openings) {
    const auto [first, last] = std::minmax_element(o.boundary.begin(), o.boundary.end(),
                                                   [](Vec2 a, Vec2 b) { return a.u < b.u; });
    const double middle = w.bend.radius ? (first->u + last->u) / 2 : 0, half = (last->u - first->u) / 2;
    // How far the arc falls away from the straight tool over half the width of the hole. With a
    // radius of 5 and a half width of 3 it is 5 - 4 = 1, so the tool reaches 1.1 beyond either
    // side. A straight wall has radius 0 and so no rise. The extra 0.1 keeps the tool's ends off
    // the wall's faces.
    const double radius = std::abs(w.bend.radius),
                 rise = radius > half ? radius - std::sqrt(radius * radius - half * half) : radius;
    tools.push_back(toolOf(o, layer, frontOf(w, middle), middle, left + rise + 0.1, right - rise - 0.1));
  }
  return tools.empty() ? solid : combine(*solid, tools, Combine::subtract);
}

// ---- walls that are not the same all the way up

// Upright sides only: then the wall is one plan above the other, and so is what openings leave of it.
struct Upright {
  // Both are references, so the slice and the courses have to live until solid() is done.
  const Slice& slice;
  const std::vector<WallCourse>& courses;
  std::vector<Skin> skins{};

  struct Hole {
    const HostOpening* opening;
    double from, to, low, high;
  };
  std::vector<Hole> holes{};

  static std::optional<Hole> holeOf(const HostOpening& o) {  // none: it is no upright rectangle
    if (o.boundary.size() != 4) return {};
    Hole h{&o, 1e300, -1e300, 1e300, -1e300};
    // The bounds are copies of the boundary's own coordinates, which lets cutBy and level find the
    // sides again by exact comparison.
    for (const Vec2 p : o.boundary)
      h = {&o, std::min(h.from, p.u), std::max(h.to, p.u), std::min(h.low, p.v), std::max(h.high, p.v)};
    for (std::size_t i = 0; i < 4; ++i) {
      const Vec2 d = o.boundary[(i + 1) % 4] - o.boundary[i];
      // Exact as well: a side that is the least bit slanted makes this no rectangle, and the
      // opening is cut from the solid instead.
      if (d.u != 0 && d.v != 0) return {};
    }
    return h;
  }

  // Gives the label of a skin. The same name in the same plane is one face and is used again, as
  // when two courses end alike. The same name in another plane, as when bricks and studs end at
  // different lengths, gets the next form.
  int add(Skin skin) {
    for (std::size_t i = 0; i < skins.size(); ++i) {
      const auto& [origin, frame, next] = skins[i];
      if (origin != skin.origin) continue;
      const bool isSame = std::abs(frame.height(skin.frame.origin)) < 10 * kNear &&
                          geo::length(cross(frame.z(), skin.frame.z())) < kNear;
      if (isSame) return int(i);
      // The index wraps to 0 with the loop's own step: the new name has to be compared with all
      // skins again, as it may be taken too.
      ++skin.origin.form, i = std::size_t(-1);  // another plane must have another name
    }
    skins.push_back(skin);
    return int(skins.size()) - 1;
  }

  Region footOf(const WallCourse& c) {  // along the wall and to its left
    const double left = slice.left, right = slice.right;
    Ring ring;
    const auto cut = [&](int e) {  // from the left side to the right
      const std::vector<Vec2>& line = c.ends[std::size_t(e)].line;
      std::vector<Side> points;
      const auto label = [&](std::size_t part) {
        Skin skin = slice.cutSkin(e, line, part);
        // The neighbour at this end becomes part of the name, so courses that end at different
        // walls have different faces.
        skin.origin.source = c.beside[std::size_t(e)];
        return add(skin);
      };
      // Parts of the cut that lie wholly left of this layer are passed over.
      std::size_t part = 0;
      while (part + 2 < line.size() && line[part + 1].u >= left - kNear) ++part;
      points.push_back({{c.ends[std::size_t(e)].at(left), left}, label(part)});
      for (; part + 2 < line.size() && line[part + 1].u > right + kNear; ++part)
        points.push_back({{line[part + 1].v, line[part + 1].u}, label(part + 1)});
      // A label belongs to the side that begins at its point. What begins here is not part of the
      // cut, so the label is filled in by the caller.
      points.push_back({{c.ends[std::size_t(e)].at(right), right}, 0});
      return points;
    };
    std::vector<Side> start = cut(0), end = cut(1);
    // From the last corner of the start, the right side leads to the end.
    start.back().label = add(slice.side(false));
    ring = start;
    // The end is walked backwards, so the side from one point to the one before it carries the
    // label of the latter. The last point leads back to the ring's first along the left side.
    for (std::size_t i = end.size(); i-- > 0;)
      ring.push_back({end[i].at, i ? end[i - 1].label : add(slice.side(true))});
    return {ring, {}};
  }

  Region filledBy(const WallCourse::Filled& f) {
    Region r;
    const WallLine line = slice.wall.line();
    for (std::size_t i = 0; i < f.outline.size(); ++i) {
      const auto inWall = [&](const Side& s) {
        const Vec2 p = line.unrolled(s.at);
        return Vec2{p.v, p.u};
      };
      const Vec2 a = inWall(f.outline[i]), b = inWall(f.outline[(i + 1) % f.outline.size()]);
      // A side without length has no direction to sweep along, so its corner is dropped.
      if (geo::length(b - a) < kNear) continue;
      const Vec from = slice.at(a.u, 0, a.v), way = unit(slice.at(b.u, 0, b.v) - from);
      const Vec foot = from + way * dot(slice.wall.from - from, way);  // wherever the side begins
      Skin skin{originOf(f.outline[i].label, slice.layer), sweptBy(foot, foot + Vec{0, 0, 1}, way)};
      skin.origin.source = f.by;
      r.outer.push_back({a, add(skin)});
    }
    return r;
  }

  Region cutBy(const Hole& h) {
    // One unit beyond either side, so the two edges that run along the wall lie outside it and
    // bound no face of what is left. That is why they can do with label 0.
    const double left = slice.left + 1, right = slice.right - 1;
    const HostOpening& o = *h.opening;
    const auto jamb = [&](double at) {
      for (std::size_t i = 0; i < 4; ++i)
        if (o.boundary[i].u == at && o.boundary[(i + 1) % 4].u == at) return add(slice.jamb(o, i));
      return 0;
    };
    return {{{{h.from, right}, 0}, {{h.to, right}, jamb(h.to)}, {{h.to, left}, 0}, {{h.from, left}, jamb(h.from)}}, {}};
  }

  // Whose top or foot it is that a level face lies on.
  Skin level(double z, bool up, Vec2 p) const {
    const Vec across = slice.front.z(), out{0, 0, up ? 1.0 : -1.0};
    const Frame frame{slice.at(0, z, 0), across, cross(out, across)};
    // At the wall's own top or bottom the face is simply that one.
    if (std::abs(z - (up ? slice.wall.height : 0)) < kNear) return {slice.origin(up ? kTop : kBottom), frame};
    // Looking up from the lower edge of a hole it is the sill, looking down from the upper edge
    // the head.
    for (const Hole& h : holes)
      if (p.u > h.from && p.u < h.to && std::abs(z - (up ? h.low : h.high)) < kNear)
        for (std::size_t i = 0; i < 4; ++i)
          if (h.opening->boundary[i].v == h.opening->boundary[(i + 1) % 4].v &&
              h.opening->boundary[i].v == (up ? h.low : h.high))
            return slice.jamb(*h.opening, i);
    // Here another wall ends above or below. A face that looks up lies against that wall's bottom,
    // one that looks down on its top, hence the exchange. The wall's own id stands in until a
    // neighbour is found: first one beside the nearer end, then, with the last word, one whose
    // outline holds the point.
    Origin origin = slice.origin(up ? kBottom : kTop);
    origin.source = slice.wall.id;
    const auto touches = [&](const WallCourse& c) { return c.from < z + kNear && c.to > z - kNear; };
    for (const WallCourse& c : courses) {
      if (!touches(c)) continue;
      for (const int e : {0, 1})
        if (c.beside[std::size_t(e)] != ElementId() && (p.u > slice.wall.length() / 2) == (e == 1))
          origin.source = c.beside[std::size_t(e)];
    }
    for (const WallCourse& c : courses)
      for (const WallCourse::Filled& f : c.filled)
        if (touches(c) && contains({f.outline, {}}, slice.wall.plan(p.u, p.v))) origin.source = f.by;
    return {origin, frame};
  }

  SolidPtr solid() {
    // Every height at which the plan may change. Courses from 0 and 3 in a wall 10 high with a
    // hole from 2 to 5 give 0, 2, 3, 5 and 10, so four tiers.
    std::vector<double> heights;
    for (const WallCourse& c : courses) heights.push_back(c.from);
    heights.push_back(slice.wall.height);
    for (const Hole& h : holes)
      for (const double z : {h.low, h.high})
        if (z > kNear && z < slice.wall.height - kNear) heights.push_back(z);
    std::sort(heights.begin(), heights.end());
    // Heights closer than kNear become one, or there would be tiers next to nothing in height.
    heights.erase(std::unique(heights.begin(), heights.end(), [](double a, double b) { return b - a < kNear; }),
                  heights.end());
    std::vector<Tier> tiers;
    for (std::size_t i = 1; i < heights.size(); ++i) {
      // The middle of a tier is asked for, as it lies clear of the bounds of courses and holes.
      // Where no course covers it, the wall has a gap.
      const double from = heights[i - 1], to = heights[i], middle = (from + to) / 2;
      const auto course = std::find_if(courses.begin(), courses.end(),
                                       [&](const WallCourse& c) { return c.from < middle && c.to > middle; });
      if (course == courses.end()) continue;
      const Region foot = footOf(*course);
      std::vector<Region> less;
      for (const WallCourse::Filled& f : course->filled) less.push_back(filledBy(f));
      for (const Hole& h : holes)
        if (h.low < middle && h.high > middle) less.push_back(cutBy(h));
      tiers.push_back({from, to, less.empty() ? std::vector{foot} : subtract(foot, less)});
    }
    const Frame ground{slice.wall.from, slice.front.x, -slice.front.z()};
    // The skins are handed over after the loop, when each foot, neighbour and hole has added its
    // own.
    return stack(tiers, ground, skins, [&](double z, bool up, Vec2 p) { return level(z, up, p); });
  }
};

SolidPtr uprightSolid(const WallShape& w, int layer, std::span<const HostOpening> openings) {
  const Slice slice(w, layer);
  const std::vector<WallCourse> whole{{0, w.height, w.ends}};
  // Both choices are const vectors of the same type, so the member refers to one of them and not
  // to a temporary copy. A wall without courses is one course over its full height.
  Upright all{slice, w.courses.empty() ? whole : w.courses};
  // What is no upright rectangle is passed over without a word, so the caller has to check first
  // or cut the openings itself.
  for (const HostOpening& o : openings)
    if (const auto hole = Upright::holeOf(o)) all.holes.push_back(*hole);
  return all.solid();
}

// A curved wall is a straight one, rolled up. Upright rectangles go straight across it, so their jambs lie a little
// further apart on the outer side than on the inner one. Null: it is not as plain as that, and has to be cut.
SolidPtr rolledSolid(const WallShape& w, int layer) {
  const auto [left, right] = sidesOf(w, layer);
  if (!w.bend.radius || w.ends[0].along.radius || w.ends[1].along.radius) return nullptr;
  const double radius = std::abs(w.bend.radius), length = w.length();
  struct Stop {  // where the outline turns: how far along, on the base line, the left side and the right one
    double at, left, right;
  };
  std::vector<Stop> stops;
  for (const int e : {0, 1}) {
    // An end with a bend in it has more corners than a stop can hold.
    if (w.ends[std::size_t(e)].line.size() != 2) return nullptr;
    const auto along = [&](double offset) { return w.line().unrolled(cornerAt(w, e, offset)).v; };
    stops.push_back({e ? length : 0, along(left), along(right)});
  }
  std::vector<Region> holes;
  std::vector<Skin> skins(6);
  std::vector<std::pair<Origin, Frame>> planes;
  for (const HostOpening& o : w.openings) {
    const auto hole = Upright::holeOf(o);
    if (!hole) return nullptr;
    const double middle = (hole->from + hole->to) / 2, half = (hole->to - hole->from) / 2;
    // Half the width of the hole on a side, measured along the base line. With a radius of 10 and
    // a half width of 3 it is 10 asin(3 / 9.5) = 3.21 at offset 0.5, and 2.90 at -0.5.
    const auto reach = [&](double offset) { return radius * std::asin(half / std::abs(w.bend.radius - offset)); };
    // The hole is wider than the circle of that side, and asin has no answer.
    if (std::isnan(reach(left) + reach(right))) return nullptr;
    stops.push_back({hole->from, middle - reach(left), middle - reach(right)});
    stops.push_back({hole->to, middle + reach(left), middle + reach(right)});
    const Frame front = frontOf(w, middle);
    Region region;
    for (std::size_t i = 0; i < 4; ++i) {
      const Vec2 from = o.boundary[i] - Vec2{middle, 0}, to = o.boundary[(i + 1) % 4] - Vec2{middle, 0};
      region.outer.push_back({o.boundary[i], int(skins.size())});
      // The frame stays empty until the regions are known. The opening's true plane in space goes
      // into planes, for the rolled solid.
      skins.push_back({{o.id, int(i), layer, Role::side, o.form}, {}});
      planes.emplace_back(skins.back().origin, sweptBy(front.at(to), front.at(from), front.z()));
    }
    holes.push_back(std::move(region));
  }
  std::sort(stops.begin(), stops.end(), [](const Stop& a, const Stop& b) { return a.at < b.at; });
  for (std::size_t i = 1; i < stops.size(); ++i) {
    const Stop &a = stops[i - 1], &b = stops[i];
    const bool isSame = b.at - a.at < kNear && std::abs(b.left - a.left) < kNear && std::abs(b.right - a.right) < kNear;
    // Stops have to follow in the same order on the base line and on both sides, with room between
    // them. If a mitre reaches 0.5 on the left and a hole begins there at 0.3, the order is turned
    // about and the wall has to be cut.
    if (!isSame && std::min({b.at - a.at, b.left - a.left, b.right - a.right}) < kShortCurve) return nullptr;
  }
  // A hole that reaches beyond an end would sort before 0 or after the length.
  if (stops[0].at != 0 || stops.back().at != length) return nullptr;

  for (const int face : {kBottom, kEndFace, kTop, kStartFace}) skins[std::size_t(face)].origin = originOf(face, layer);
  const Region whole{
      {{{0, 0}, kBottom}, {{length, 0}, kEndFace}, {{length, w.height}, kTop}, {{0, w.height}, kStartFace}}, {}};
  const std::vector<Region> regions = subtract(whole, holes);
  if (regions.empty()) return nullptr;
  // Corners of the regions lie at the stops, as every outline here is an upright rectangle. The
  // nearest stop tells where such a corner is on the left and on the right side.
  const auto rail = [&](Vec2 p, std::vector<Vec>& way) {
    const auto stop = std::min_element(stops.begin(), stops.end(), [&](const Stop& a, const Stop& b) {
      return std::abs(a.at - p.u) < std::abs(b.at - p.u);
    });
    way.push_back({stop->left, left, p.v});
    way.push_back({stop->right, right, p.v});
  };
  for (const Region& r : regions) {  // the planes of the flat solid
    std::vector<const Ring*> rings{&r.outer};
    for (const Ring& h : r.holes) rings.push_back(&h);
    for (const Ring* ring : rings)
      for (std::size_t i = 0; i < ring->size(); ++i) {
        std::vector<Vec> a, b;
        rail((*ring)[i].at, a), rail((*ring)[(i + 1) % ring->size()].at, b);
        skins[std::size_t((*ring)[i].label)].frame = sweptBy(a[0], b[0], a[1] - a[0]);
      }
  }
  const Vec along{1, 0, 0}, up{0, 0, 1};
  const SolidPtr flatWall = drawOut(regions, {originOf(w.sideFace(true), layer), {{0, left, 0}, -along, up}},
                                    {originOf(w.sideFace(false), layer), {{0, right, 0}, along, up}}, skins, rail);
  // The same axis and zero direction as in roundSolid, so what is rolled lies on the arcs drawn
  // there.
  const Vec2 spoke = unit(flat(w.from) - w.bend.center), way = aside(spoke) * (w.bend.radius < 0 ? -1 : 1);
  const Roll roll{{{w.bend.center.u, w.bend.center.v, w.from.z}, {spoke.u, spoke.v, 0}, {way.u, way.v, 0}},
                  w.bend.radius};
  return kernel::rolled(*flatWall, roll, *roundSolid(w, layer), [&](const Origin& o) {
    // Asked for the sides of openings, each of which was entered under the very origin its skin
    // has.
    return std::find_if(planes.begin(), planes.end(), [&](const auto& p) { return p.first == o; })->second;
  });
}

// The outline of another wall. A side that comes in pieces is an arc.
CurveLoop loopAround(const WallCourse::Filled& f, double height) {
  CurveLoop loop;
  const auto at = [&](std::size_t i) {
    const Vec2 p = f.outline[i % f.outline.size()].at;
    return Vec{p.u, p.v, height};
  };
  for (std::size_t i = 0, next; i < f.outline.size(); i = next) {
    const int face = f.outline[i].label;
    // Pieces with the same label are taken together. If 4 to 7 share one, next is 8, and the arc
    // goes from point 4 to point 8 through point 6. Point numbers wrap at the end, so the last
    // side closes the loop.
    for (next = i + 1; next < f.outline.size() && f.outline[next].label == face;) ++next;
    if (near(at(i), at(next), kShortCurve)) continue;
    loop.curves.push_back(next - i > 1 ? Curve::arc(at(i), at(next), at((i + next) / 2))
                                       : Curve::line(at(i), at(next)));
    loop.origins.push_back({f.by, face});
  }
  return loop;
}
bool isRound(const WallCourse::Filled& f) {
  // Two neighbouring pieces with one label are parts of one arc, by the same rule as in
  // loopAround.
  const auto isSame = [](const Side& a, const Side& b) { return a.label == b.label; };
  return std::adjacent_find(f.outline.begin(), f.outline.end(), isSame) != f.outline.end();
}

// Each course for itself, then all together: for round walls, and wherever the planar road does not lead on.
SolidPtr roundCourses(const WallShape& w, int layer) {
  std::vector<SolidPtr> parts;
  for (const WallCourse& c : w.courses) {
    WallShape part = w;
    // The course becomes a wall of its own, lifted to its foot and with its own ends. Openings are
    // not cut here; that is left to the caller.
    part.from.z += c.from, part.to.z += c.from, part.height = c.to - c.from, part.ends = c.ends;
    SolidPtr solid = roundSolid(part, layer);
    std::vector<SolidPtr> others;
    for (const WallCourse::Filled& f : c.filled)
      others.push_back(extrude(std::array{loopAround(f, part.from.z)}, {0, 0, 1}, part.height));
    if (!others.empty()) solid = combine(*solid, others, Combine::subtract);
    // Neighbours may have taken the whole course, and an empty solid is not worth uniting.
    if (solid->faces() > 0) parts.push_back(solid);
  }
  if (parts.size() < 2) return parts.empty() ? PlanarBuilder().finish() : parts[0];
  return combine(*parts[0], std::span(parts).subspan(1), Combine::unite);
}

bool isDrawn(const WallShape& w) {  // something in its profile is round
  return std::any_of(w.profile.begin(), w.profile.end(), [](const Curve& c) { return c.kind() != Curve::Kind::line; });
}
bool isRoundSomewhere(const WallShape& w) {
  return isRound(w) || std::any_of(w.courses.begin(), w.courses.end(), [](const WallCourse& c) {
           return c.ends[0].along.radius || c.ends[1].along.radius ||
                  std::any_of(c.filled.begin(), c.filled.end(), [](const auto& f) { return isRound(f); });
         });
}

// Whether the profile can be drawn across the wall at once: its ends are square, or only level sides reach the joints.
bool isDrawnAtOnce(const WallShape& w) {
  // Square means a straight cut without a bend that does not fall short of the base line; it may
  // go beyond it.
  const auto isSquare = [&](int end) {
    const std::vector<Vec2>& line = w.ends[std::size_t(end)].line;
    return line.size() == 2 && std::abs(line[0].v - line[1].v) < kNear &&
           (end ? line[0].v > w.length() - kNear : line[0].v < kNear);
  };
  // A slope or an arc that reaches an end would have to be cut by the joint itself. Level and
  // upright sides can simply be made longer or shorter.
  const auto goesAlong = [&](const Curve& c) {
    const double a = c.from().x, b = c.to().x;
    const bool reaches = std::min(a, b) <= kNear || std::max(a, b) >= w.length() - kNear;
    return !reaches || isLevel(c) || (std::abs(a - b) < kNear && c.kind() == Curve::Kind::line);
  };
  if (!w.courses.empty() || isRound(w)) return false;
  // With square ends arcs are welcome too. Otherwise the profile needs straight sides, with none
  // but level or upright ones at the ends.
  return (isSquare(0) && isSquare(1)) || (!isDrawn(w) && std::all_of(w.profile.begin(), w.profile.end(), goesAlong));
}
// What its outline and its neighbours both leave of the wall.
SolidPtr profiledSolid(const WallShape& w, int layer) {
  // One copy has the neighbours but no profile, the other the profile but no neighbours, and the
  // wall is what they have in common. Openings are taken out of both and cut from the result once.
  WallShape upright = w, alone = w;
  upright.profile.clear(), upright.openings.clear();
  alone.openings.clear();
  // The copy has to be one that isDrawnAtOnce accepts, since it goes through wallSolid again and
  // would otherwise come back here without end.
  alone.standAlone();
  // The copy must not cut off what a joint adds. Where a cut reaches 20.25 in a wall 20 long and 1
  // wide, its end moves out to 21.25, well past the joint.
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

}  // namespace

SolidPtr wallSolid(const WallShape& wall, int layer, Road road) {
  // The order of the questions below matters: each road relies on what those before it have taken
  // away.
  const bool isProfiled = !wall.profile.empty() && !wall.bend.radius;  // one that was bent fills its whole height
  if (isProfiled && !isDrawnAtOnce(wall)) return profiledSolid(wall, layer);
  if (isRoundSomewhere(wall)) {
    // Rolling pays for openings alone; without them the foot drawn up does. Where rolledSolid
    // gives null, the openings are cut from the round solid.
    const bool isPlain = road == Road::fitting && wall.courses.empty() && !wall.openings.empty();
    if (const SolidPtr rolled = isPlain ? rolledSolid(wall, layer) : nullptr) return rolled;
    return cutOpenings(wall, layer, wall.courses.empty() ? roundSolid(wall, layer) : roundCourses(wall, layer));
  }
  if (isDrawn(wall)) return cutOpenings(wall, layer, drawnSolid(wall, layer));
  const Slice slice(wall, layer);
  // The joints at both ends meet or overlap, so no part of the wall is straight at every offset,
  // and an outline from start to end would have no width.
  const bool isShort = slice.end - slice.start < kShortCurve;
  const auto inJoint = [&](const HostOpening& o) {
    // The flat outline has one corner for both sides of the wall, which fails for an opening where
    // the end is still being cut at a slant.
    return std::any_of(o.boundary.begin(), o.boundary.end(),
                       [&](Vec2 p) { return p.u <= slice.start + kNear || p.u >= slice.end - kNear; });
  };
  const bool anyInJoint = std::any_of(wall.openings.begin(), wall.openings.end(), inJoint);
  if (wall.profile.empty() && (isShort || anyInJoint || !wall.courses.empty())) {
    const bool areUpright = road == Road::fitting &&
                            std::all_of(wall.openings.begin(), wall.openings.end(),
                                        [](const HostOpening& o) { return Upright::holeOf(o).has_value(); });
    try {
      // Openings go into the tiers themselves if each is an upright rectangle; otherwise the tiers
      // are built without them and they are cut afterwards.
      if (areUpright) return uprightSolid(wall, layer, wall.openings);
      return cutOpenings(wall, layer, uprightSolid(wall, layer, {}));
    } catch (const GeometryError&) {  // walls that cross by hair's breadths; the kernel takes them one by one
      WallShape w = wall;
      // roundCourses looks at nothing but the courses, so a wall without any needs one that spans
      // it, or nothing would come out.
      if (w.courses.empty()) w.courses = {{0, w.height, w.ends}};
      return cutOpenings(w, layer, roundCourses(w, layer));
    }
  }
  // Only a wall with a profile gets this far when short, as the others went through their tiers.
  if (isShort) throw GeometryError("Nothing of the wall is left between its joints.");
  // The order makes the labels right: first the wall's six faces, then those outline() adds for
  // the profile, then the sides of the openings, each labelled with the size of the list just
  // before it is added.
  std::vector<Skin> skins = slice.skins();
  const Region whole = slice.outline(skins);
  std::vector<Region> holes;
  for (const HostOpening& o : wall.openings) {
    Region hole;
    for (std::size_t i = 0; i < o.boundary.size(); ++i) {
      hole.outer.push_back({o.boundary[i], int(skins.size())});
      skins.push_back(slice.jamb(o, i));
    }
    holes.push_back(std::move(hole));
  }
  const auto draw = [&](std::span<const Region> regions) {
    return drawOut(regions, slice.side(true), slice.side(false), skins,
                   [&](Vec2 p, std::vector<Vec>& way) { slice.way(p, way); });
  };
  if (holes.empty()) return draw({&whole, 1});
  // Holes clear of the joints are left out of the outline before it is drawn; the others are cut
  // from the finished solid.
  return road == Road::fitting && !anyInJoint ? draw(subtract(whole, holes))
                                              : cutOpenings(wall, layer, draw({&whole, 1}));
}

}  // namespace Vantrel::Engine
