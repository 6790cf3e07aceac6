#include "engine/geometry/loop.h"
#include "engine/options/isBuilt.h"
#include "engine/slabs/Slab.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

using geo::Vec;

static bool isLine(const geo::Curve& c) { return c.kind() == geo::Curve::Kind::line; }
static bool isArc(const geo::Curve& c) { return c.kind() == geo::Curve::Kind::arc; }
static Vec middleOf(const geo::Curve& c) { return c.at((c.start() + c.end()) / 2).point; }

// A mirror changes sides: what lay along the inner face of a wall still does.
double BoundaryCurve::getLeftOf(const VWall& wall) const {
  if (onFace) return (onFace > 0) == wall.mirrored ? wall.getLeft() - wall.getWidth() : wall.getLeft();
  return wall.mirrored ? -besideWall : besideWall;
}

// Where it lay before its overhang took it out of the slab, which has it on the left.
static geo::Curve withoutOverhang(const BoundaryCurve& c) {
  const double out = c.getOverhang();
  const Sketch* sketch = out != 0 ? c.document().find<Sketch>(c.sketchId) : nullptr;
  if (!sketch) return *c.curve;
  for (const std::vector<geo::CurveLoop>& profile : sketch->getPlan().profiles)
    for (const geo::CurveLoop& loop : profile)
      for (std::size_t i = 0; i < loop.curves.size(); ++i) {
        if (loop.origins[i].curve != c.tag) continue;
        const geo::Curve& walked = loop.curves[i];
        const Vec from = walked.from(), to = walked.to(), inwards = unit(cross({0, 0, 1}, to - from)) * out;
        if (isLine(walked)) return geo::Curve::line(from + inwards, to + inwards);
        if (!isArc(walked)) return walked;
        const auto& circle = std::get<geo::Ellipse>(walked.shape());
        const Vec middle = middleOf(walked), center = circle.frame.origin;
        const bool turnsLeft = cross(middle - from, to - middle).z > 0;
        const double scale = 1 - (turnsLeft ? out : -out) / circle.rx;
        const auto nearer = [&](Vec p) { return center + (p - center) * scale; };
        return scale * circle.rx > geo::kShortCurve ? geo::Curve::arc(nearer(from), nearer(to), nearer(middle))
                                                    : walked;
      }
  return *c.curve;
}

// The wall that it runs along for the longest way, at the height of its level. Floors lie where lower walls end and
// upper ones begin: there it is one that goes on above. Only what stands while the slab does counts.
void BoundaryCurve::bindToWall() {
  const geo::Curve own = withoutOverhang(*this);
  wallId = {};
  if (!isLine(own) && !isArc(own)) return;
  const Sketch* sketch = document().find<Sketch>(sketchId);
  const Element *user = sketch ? document().find(sketch->userId) : nullptr,
                *level = user ? document().find(user->levelId) : nullptr;
  const Element& slab = user ? *user : *this;
  const double z = level && level->getPlane() ? level->getPlane()->origin.z : own.from().z;
  const Vec2 from = flat(own.from()), to = flat(own.to()), middle = flat(middleOf(own));
  double longest = geo::kShortCurve;
  bool goesOn = false;
  const auto compare = [&](const WallPlace& wall) {
    if (z < wall.base - geo::kNear || z > wall.top + geo::kNear) return;
    const Vec2 a = wall.line.unrolled(from), b = wall.line.unrolled(to);
    const bool isBeside = std::abs(a.u - b.u) <= geo::kNear &&
                          std::abs(a.u - wall.line.unrolled(middle).u) <= geo::kNear && a.u <= wall.left + geo::kNear &&
                          a.u >= wall.right() - geo::kNear;
    const double shared = std::min(std::max(a.v, b.v), wall.line.length()) - std::max(std::min(a.v, b.v), 0.0);
    const bool isAbove = wall.top > z + geo::kShortCurve, isAsLong = std::abs(shared - longest) <= geo::kNear;
    const bool isBetter = isAsLong && (isAbove == goesOn ? wall.whole < wallId : isAbove);
    if (!isBeside || (shared <= longest + geo::kNear && !isBetter)) return;
    const Element* there = document().find(wall.whole);
    if (!there || !cutsThen(*there, slab, {})) return;
    longest = shared;
    goesOn = isAbove;
    wallId = wall.whole;
    besideWall = wall.mirrored ? -a.u : a.u;
    const auto liesAt = [&](double side) { return std::abs(a.u - side) <= geo::kNear; };
    const bool isPart = wall.whole != wall.id;  // others of that stack may be thinner
    const int left = isPart || wall.width <= geo::kNear ? 0 : int(liesAt(wall.left)) - int(liesAt(wall.right()));
    onFace = wall.mirrored ? -left : left;
  };
  const geo::Box2 along{{std::min(from.u, to.u), std::min(from.v, to.v)},
                        {std::max(from.u, to.u), std::max(from.v, to.v)}};
  document().overview<WallJoints>().eachPlan([&](const WallPlan& plan) {
    plan.eachNear(geo::over(along.grown(2 * geo::kNear), {z - 2 * geo::kNear, z + 2 * geo::kNear}), compare);
  });
}

void BoundaryCurve::findNeighbours(FunctionRef<bool(ElementId)> isHere) {
  if (wallId != ElementId() && !isHere(wallId)) bindToWall();
}
FieldSet BoundaryCurve::getFollowing() const {
  const ARuntimeClass& c = getRuntimeClass();
  return c.bitOf(&BoundaryCurve::curve) | c.bitOf(&BoundaryCurve::besideWall) | c.bitOf(&BoundaryCurve::onFace);
}
void BoundaryCurve::followNeighbours() const {
  if (const Sketch* sketch = document().find<Sketch>(sketchId)) followWalls(*sketch);
}

// Whether the slab is walked the way its wall was drawn. Where an arc goes more than half around, its ends do not tell.
static bool goesWith(const VWall& wall, const geo::Curve& walked) {
  const auto isWide = [](const geo::Curve& c) { return isArc(c) && c.end() - c.start() > geo::kPi; };
  if (isArc(walked) && isArc(*wall.axis) && (isWide(walked) || isWide(*wall.axis))) {
    const bool turnsLeft = cross(middleOf(walked) - walked.from(), walked.to() - walked.from()).z > 0;
    return turnsLeft == (wall.getLine().bend.radius > 0);
  }
  return dot(wall.axis->to() - wall.axis->from(), walked.to() - walked.from()) >= 0;
}

// Where it ought to lie, as it is walked around the slab: on an endless line or a circle beside its wall, else where it
// does.
static geo::Curve placeOf(const BoundaryCurve& c, const geo::Curve& walked) {
  const VWall* wall = c.document().find<VWall>(c.wallId);
  if (!wall || !wall->axis || !(isLine(walked) || isArc(walked))) return walked;
  const bool isWith = goesWith(*wall, walked);
  if (isArc(*wall->axis)) {
    const Bend bend = wall->getLine().bend;
    const Vec center{bend.center.u, bend.center.v, walked.from().z};
    const bool turnsLeft = isWith == (bend.radius > 0);
    const double radius = std::abs(bend.radius - c.getLeftOf(*wall)) + (turnsLeft ? 1 : -1) * c.getOverhang();
    return radius > geo::kShortCurve ? geo::Curve::arc({center, {1, 0, 0}, {0, turnsLeft ? 1.0 : -1.0, 0}}, radius)
                                     : walked;
  }
  const Vec up{0, 0, 1}, along = unit(wall->axis->to() - wall->axis->from()), left = cross(up, along);
  const Vec way = isWith ? along : -along;
  Vec at = wall->axis->from() + left * c.getLeftOf(*wall) - cross(up, way) * c.getOverhang();
  at.z = walked.from().z;
  return geo::Curve::line(at, at + way * wall->axis->length());
}

// Of two that do not meet. A straight eave beside a round one may have its overhang first: where it comes closest.
static Vec cornerBetween(const geo::Curve& before, const geo::Curve& after, Vec old) {
  if (isLine(before) == isLine(after) || !(isArc(before) || isArc(after))) return after.unbound().closest(old).point;
  const geo::Curve &line = isLine(before) ? before : after, &arc = isLine(before) ? after : before;
  return line.unbound().closest(std::get<geo::Ellipse>(arc.shape()).frame.origin).point;
}

// The middle of an arc between two corners that stays on its circle, even if they do not.
static Vec middleOn(const geo::Curve& track, Vec from, Vec to, Vec old) {
  const auto* circle = std::get_if<geo::Ellipse>(&track.shape());
  if (!circle) return track.unbound().closest(old).point;
  if (const geo::Curve whole = track.unbound(); isArc(track)) {  // the way in which it is run through
    const double start = whole.closest(from).parameter, end = whole.closest(to).parameter;
    old = whole.at((start + end + (end < start ? 2 * geo::kPi : 0)) / 2).point;
  }
  const Vec half = (from + to) / 2, across = unit(cross({0, 0, 1}, to - from)), center = circle->frame.origin - half;
  const double way = dot(across, center), under = way * way - dot(center, center) + circle->rx * circle->rx;
  if (under < 0) return track.unbound().closest(old).point;
  const Vec one = half + across * (way + std::sqrt(under)), other = half + across * (way - std::sqrt(under));
  return distance(one, old) < distance(other, old) ? one : other;
}

// Corners stand where neighbours meet, so curves that follow no wall grow or shrink.
void followWalls(const Sketch& sketch) {
  ADocument& document = sketch.document();
  const SketchPlan plan = sketch.getPlan();
  std::map<int, const CurveElem*> byTag;
  for (const CurveElem* c : plan.curves) byTag[c->tag] = c;
  for (const std::vector<geo::CurveLoop>& profile : plan.profiles)
    for (const geo::CurveLoop& loop : profile) {
      const std::size_t n = loop.curves.size();
      std::vector<geo::Curve> lines;
      std::vector<Vec> corners;  // where each of them starts
      const auto place = [&](bool isTurnedOver) {
        lines.clear(), corners.clear();
        for (std::size_t i = 0; i < n; ++i) {
          const auto* c = cast<BoundaryCurve>(byTag[loop.origins[i].curve]);
          const geo::Curve& old = loop.curves[i];
          lines.push_back(c ? placeOf(*c, isTurnedOver ? old.reversed() : old) : old);
        }
        for (std::size_t i = 0; i < n; ++i) {
          const Vec before = loop.curves[i].from();
          const geo::Crossings met = intersect(lines[(i + n - 1) % n].unbound(), lines[i].unbound());
          const auto nearest = std::min_element(
              met.points.begin(), met.points.end(),
              [&](const auto& a, const auto& b) { return distance(a.point, before) < distance(b.point, before); });
          corners.push_back(nearest == met.points.end() ? cornerBetween(lines[(i + n - 1) % n], lines[i], before)
                                                        : nearest->point);
        }
      };
      place(false);
      // A wall that has gone past the opposite one has its overhang on the other side.
      std::vector<Vec> were;
      for (const geo::Curve& old : loop.curves) were.push_back(old.from());
      if (std::ranges::all_of(loop.curves, isLine) && geo::areaVector(were).z * areaVector(corners).z < 0) place(true);
      for (std::size_t i = 0; i < n; ++i) {
        const Vec from = corners[i], to = corners[(i + 1) % n];
        const geo::Curve& old = loop.curves[i];
        const Vec middle = middleOn(lines[i], from, to, middleOf(old));
        if (near(from, old.from(), geo::kEqual) && near(to, old.to(), geo::kEqual) &&
            near(middle, middleOf(old), geo::kEqual))
          continue;
        if (!isLine(old) && !isArc(old)) continue;  // then the gap tells
        const geo::Curve now = isLine(lines[i]) ? geo::Curve::line(from, to) : geo::Curve::arc(from, to, middle);
        const CurveElem& c = *byTag[loop.origins[i].curve];
        const bool isBack = near(c.curve->from(), old.to()) && !near(c.curve->from(), old.from());
        document.edit(c)->curve = isBack ? now.reversed() : now;
      }
    }
}

// Who was changed last leads. Outside of a transaction all is as the last one has left it.
void BoundaryCurve::regenerate(ADocument& document) const {
  Parent::regenerate(document);
  const ElementId followed = std::exchange(followed_, wallId);
  if (!document.isModifiable()) return;
  if (wallId == ElementId() && followed != ElementId() && !document.find(followed)) {  // another one may stand there
    document.edit(*this)->bindToWall();
    followed_ = wallId;
  }
  const VWall* wall = document.find<VWall>(wallId);
  const Sketch* sketch = document.find<Sketch>(sketchId);
  if (!wall || !sketch) return;
  const auto isBeside = [&](double tolerance, bool onlyMiddle = false) {
    const auto isOn = [&](const geo::Curve& line) {
      const geo::Curve endless = line.unbound();
      const double middle = endless.closest(middleOf(*curve)).distance;
      if (isArc(*curve) && onlyMiddle) return middle <= tolerance;  // its ends may have gone to a neighbour's
      return std::max({endless.closest(curve->from()).distance, middle, endless.closest(curve->to()).distance}) <=
             tolerance;
    };
    return isOn(placeOf(*this, *curve)) || isOn(placeOf(*this, curve->reversed()));
  };
  const Element* type = document.find(wall->typeId);
  if (changedAt() > std::max(wall->changedAt(), type ? type->changedAt() : 0)) {
    if (!isBeside(10 * geo::kNear, true)) document.edit(*this)->wallId = {};
  } else if (getOverhang() != 0 || !isBeside(geo::kEqual)) followWalls(*sketch);
}

}  // namespace Vantrel::Engine
