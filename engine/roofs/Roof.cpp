/*
 * Builds the solids of roofs, either over a footprint whose lines may define slopes, or by drawing
 * a profile out along a way. For a footprint, each side of the plan becomes an eave, the eaves
 * give a body, and square cuts and round slopes are worked into that, with chords to fall back on
 * where the exact shape fails. For a profile, the drawn curves are put in a row, from which an
 * underside and an upper side are derived, joined and extruded. Both kinds share a thin skin that
 * is made on demand and dropped on regeneration.
 */
#include "engine/roofs/Roof.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/roofs/roundRoof.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/solids/rounded.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

geo::SolidPtr RoofBase::getSkin() const {
  constexpr double thin = 1.0 / 12;
  if (!skin_) skin_ = makeWhole(0, thin);
  return skin_;
}

geo::SolidPtr RoofBase::getAllAbove(double top) const {
  // The thickness reaches from the lowest point past top, with 1 to spare: a lowest point at 10
  // and a top of 25 give 16. A top below the roof still gives 1, not a negative thickness.
  return makeWhole(0, std::max(top - getExtent().min.z, 0.0) + 1);
}

geo::Extent RoofBase::getExtent() const {
  if (getThickness() > 0) return Parent::getExtent();
  try {
    return geo::Extent{getSkin()->outline()};
  } catch (const geo::GeometryError&) { return {}; }
}

void RoofBase::regenerate(ADocument& document) const {
  // Dropped first, so that whatever asks for the skin from here on gets one of the new shape. The
  // type furnishes the roof last, after the parent has regenerated it.
  skin_ = nullptr;
  Parent::regenerate(document);
  if (const auto* type = document.find<RoofAttributesBase>(typeId)) type->furnish(document, *this);
}

void RoofBase::properties(Properties<RoofBase>& p) {
  p.add<&RoofBase::levelId, &RoofBase::setLevel>(BuiltInParameter::ROOF_BASE_LEVEL_PARAM);
  p.add<&RoofBase::getThickness>(BuiltInParameter::ROOF_ATTR_THICKNESS_PARAM);
  p.add<&RoofBase::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&RoofBase::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
}

// --- lines of footprints

// From the face of the wall's core to where the line was drawn.
double FootprintCurve::getOverhang() const {
  const VWall* wall = fromStructure ? document().find<VWall>(wallId) : nullptr;
  const WallType* type = wall ? document().find<WallType>(wall->typeId) : nullptr;
  if (!type) return overhang;
  const CompoundStructure layers = type->getCompoundStructure();
  // Half the width less the offset of the core's outer face is what lies outside the core: with a
  // width of 1 and an offset of 0.3 that is 0.2, and an overhang of 2 becomes 1.8. Without a wall
  // or its type the overhang stays as entered.
  return overhang - (layers.width() / 2 - layers.offsetOf(WallLocationLine::CoreExterior));
}

std::optional<double> FootprintCurve::getWallOverhang() const {
  return document().find(wallId) ? std::optional(overhang) : std::nullopt;
}
std::optional<bool> FootprintCurve::extendsIntoWall() const {
  return document().find(wallId) ? std::optional(fromStructure) : std::nullopt;
}
void FootprintCurve::setWallOverhang(double value) {
  overhang = value;
  followWalls(document().at<Sketch>(sketchId));
}
void FootprintCurve::setExtendsIntoWall(bool extends) {
  fromStructure = extends;
  followWalls(document().at<Sketch>(sketchId));
}
void FootprintCurve::properties(Properties<FootprintCurve>& p) {
  p.add<&FootprintCurve::getWallOverhang, &FootprintCurve::setWallOverhang>(BuiltInParameter::CURVE_WALL_OFFSET_ROOFS);
  p.add<&FootprintCurve::extendsIntoWall, &FootprintCurve::setExtendsIntoWall>(
      BuiltInParameter::MEASURE_FROM_STRUCTURE);
}

// --- roofs over footprints

template<class R> static Edit<R> newRoof(ADocument& document, const RoofAttributesBase& type, ElementId levelId) {
  const auto roof = document.add<R>();
  roof->typeId = type.id();
  roof->levelId = levelId;
  return roof;
}

ElementId ProfileRoof::create(ADocument& document, const std::vector<geo::Curve>& footprint,
                              const RoofAttributesBase& type, ElementId levelId, std::vector<ElementId>& drawn) {
  const auto roof = newRoof<ProfileRoof>(document, type, levelId);
  for (const FootprintCurve* c : roof->drawOutline<FootprintCurve>(footprint)) drawn.push_back(c->id());
  return roof->id();
}

bool ProfileRoof::isLevel() const {
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    if (const auto* f = cast<FootprintCurve>(c); f && f->definesSlope) return false;
  return true;
}

static double getOffset(const ProfileRoof& r) { return r.heightAboveLevel; }
static void setOffset(ProfileRoof& r, double height) { r.heightAboveLevel = height; }
void ProfileRoof::properties(Properties<ProfileRoof>& p) {
  p.add<&getOffset, &setOffset>(BuiltInParameter::ROOF_LEVEL_OFFSET_PARAM);
}

// What lies outside of cuts that go across the slopes, down and inwards from the upper edges of the eaves: the roof
// over slopes that are as much steeper, seen upside down.
static geo::SolidPtr outsideOfSquareCuts(std::span<const geo::Region> plan, std::vector<geo::Eave> eaves, double high) {
  const auto edge = [&](const geo::Eave& e) { return e.height + (e.slope ? high / std::cos(*e.slope) : 0); };
  double depth = high;
  // The roof is turned over by negating heights, and each slope becomes its complement, 30 degrees
  // 60, which puts the plane square to the slope. edge reads height and slope, so depth and height
  // come before the slope is replaced.
  for (geo::Eave& e : eaves) {
    depth = std::max(depth, 4 * (edge(e) - e.height));
    e.height = -edge(e);
    if (e.slope) e.slope = geo::kPi / 2 - *e.slope;
  }
  const geo::SolidPtr turned = roofSolid(plan, eaves, {0, depth, {}});
  const geo::SolidPtr named = renamed(*turned, [](geo::Origin o) {  // a cut is the side of its eave, as an upright one
    using enum geo::Role;
    return withRole(o, o.role == start ? side : o.role == side ? start : o.role);
  });
  return named->transformed(geo::Trf::mirror({{}, {1, 0, 0}, {0, 1, 0}}));
}

// One for each drawn curve of a plan. None: there is something else than lines and arcs, or slopes meet in a valley.
static std::vector<geo::RoundEave> roundEavesOf(const auto& plan, const std::vector<geo::Eave>& eaves) {
  std::vector<geo::RoundEave> all;
  bool isPossible = true;
  eachRing(plan.regions, [&](const geo::Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // The labels of a ring are indices into plan.sides and into eaves alike, so eaves must hold
      // one entry for each side in the same order.
      const auto number = std::size_t(ring[i].label), next = std::size_t(ring[(i + 1) % ring.size()].label);
      const geo::Curve& drawn = *plan.sides[number].curve->curve;
      const geo::Eave &own = eaves[number], &after = eaves[next];
      const bool isSame = plan.sides[number].curve == plan.sides[next].curve;
      const Vec2 way = own.to - own.from, turned = after.to - after.from;
      // Two sloped curves may turn right by up to about 5.7 degrees, where the sine is -0.1; a
      // sharper right turn counts as a valley. Chords of one curve are exempt.
      isPossible &= isSame || !own.slope || !after.slope || cross(way, turned) > -0.1 * length(way) * length(turned);
      const auto isKnown = [&](const geo::RoundEave& e) { return e.chord.origin.curve == own.origin.curve; };
      if (std::ranges::any_of(all, isKnown)) continue;
      geo::RoundEave& made = all.emplace_back(geo::RoundEave{own});
      made.chord.origin.part = 0;
      if (drawn.kind() == geo::Curve::Kind::arc)
        made.arc = std::get<geo::Ellipse>(drawn.shape()), made.start = drawn.start(), made.end = drawn.end();
      else isPossible &= drawn.kind() == geo::Curve::Kind::line;
    }
  });
  return isPossible ? all : std::vector<geo::RoundEave>();
}

// A roof on the chords of its curves, with one eave for each of these. Openings are cut out of it later.
static geo::SolidPtr smooth(const auto& plan, const geo::SolidPtr& onChords) {
  const auto drawnAs = [&](const geo::Origin& o) -> const geo::Curve* {
    const auto isOver = [&](const auto& side) {
      return side.origin.source == o.source && side.origin.curve == o.curve;
    };
    const auto side = std::ranges::find_if(plan.sides, isOver);
    const bool isRound = side != plan.sides.end() && side->curve->curve->kind() != geo::Curve::Kind::line;
    return isRound ? &*side->curve->curve : nullptr;
  };
  const auto isOpening = [](const auto& side) { return !(side.origin.source == ElementId()); };
  if (std::ranges::any_of(plan.sides, isOpening)) return onChords;
  try {
    const geo::SolidPtr round = geo::kernel::rounded(*onChords, drawnAs);
    const double missed = 0.01 * (1 + onChords->totalArea());
    if (round && std::abs(round->mass().volume - onChords->mass().volume) < missed) return round;
  } catch (const geo::GeometryError&) {}  // then they stay chords
  return onChords;
}

geo::SolidPtr ProfileRoof::makeSolid(const Plan& plan, double low, double high) const {
  std::vector<geo::Eave> eaves;
  double edge = 1e300, steepest = 0;  // the lowest upper edge of an eave
  for (const Side& s : plan.sides) {
    // Sides without a slope get an eave too, since the labels of the plan are indices into this
    // list.
    eaves.push_back({s.origin, s.from, s.to, getHeight(), {}});
    const auto* f = cast<FootprintCurve>(s.curve);
    if (!f || !f->definesSlope) continue;
    eaves.back().slope = f->slope;
    // The plane begins at the wall, so an eave beyond it hangs lower.
    eaves.back().height += f->heightOffset - f->getOverhang() * std::tan(f->slope);
    // With a height of 10, no heightOffset, an overhang of 2 and a slope of 45 degrees, the eave
    // lies at 8; a thickness of 1 measures 1.41 upright, so its upper edge is at 9.41.
    edge = std::min(edge, eaves.back().height + getThickness() / std::cos(f->slope));
    steepest = std::max(steepest, f->slope);
  }
  geo::RoofBody body{low, high, {}};
  // A square cut leans with the slope, so a fascia of 0.5 takes up less height: below an edge at
  // 9.41 the soffit lies at 9.06 for 45 degrees, and at 8.91 where the fascia stands upright.
  // PlumbCut and roofs without a slope leave it unset.
  const bool isSquare = eaveCut == EaveCutterType::TwoCutSquare && steepest > 0;
  if (eaveCut != EaveCutterType::PlumbCut && steepest > 0)
    body.soffit = edge - fasciaDepth * (isSquare ? std::cos(steepest) : 1);
  if (plan.isRound && steepest == 0)
    return CeilingAndFloor::drawUp(plan, getHeight() + low, getHeight() + high, getOwnRight());
  const geo::SolidPtr plumb = roofSolid(plan.regions, eaves, body);
  // The cut is measured with the full thickness, whatever low and high are, so that a layer ends
  // on the same plane as the whole roof.
  const auto cut = [&] {
    return combine(*plumb, std::array{outsideOfSquareCuts(plan.regions, eaves, getThickness())},
                   geo::Combine::subtract);
  };
  const geo::SolidPtr roof = isSquare ? cut() : plumb;
  if (!plan.isRound) return roof;
  // First comes the exact round roof, for lines and arcs without valleys. It needs the plumb body,
  // and the square cut is made on the result. If there are no eaves for it, or a step gives
  // nothing or throws a GeometryError, smooth rounds the body on chords as far as it can.
  if (const std::vector<geo::RoundEave> round = roundEavesOf(plan, eaves); !round.empty()) try {
      const auto drawUp = [&](double foot, double head) { return CeilingAndFloor::drawUp(plan, foot, head); };
      geo::SolidPtr exact = roundRoof(drawUp, round, body, *plumb);
      if (exact && isSquare) exact = cutSquare(*exact, round, getThickness(), *roof);
      if (exact) return exact;
    } catch (const geo::GeometryError&) {}  // then its arcs are as other curves
  return smooth(plan, roof);
}

// Decides whether the roof must be built without its openings first, and gives null if neither
// reason below holds. isLeft marks the sides that still lie on a border of the plan.
geo::SolidPtr ProfileRoof::makeUncut(double low, double high) const {
  const Plan plan = getPlan();
  std::vector<bool> isLeft(plan.sides.size());
  for (const geo::Region& r : plan.regions) {
    for (const geo::Side& s : r.outer) isLeft[std::size_t(s.label)] = true;
    for (const geo::Ring& hole : r.holes)
      for (const geo::Side& s : hole) isLeft[std::size_t(s.label)] = true;
  }
  // isLeft is filled from plan but asked below with labels of whole, so both plans must number the
  // sides of the footprint alike.
  const Plan whole = getPlan(false);
  const auto isDrawn = [](const Side& s) {  // neither a line nor an arc
    return s.origin.source == ElementId() && s.curve->curve->kind() > geo::Curve::Kind::arc;
  };
  const bool hasDrawn = std::ranges::any_of(plan.sides, isDrawn);
  for (std::size_t i = 0; i < plan.sides.size(); ++i) {  // in a plan, a round hole is a polygon
    const Side& s = plan.sides[i];
    // smooth leaves a plan with openings on its chords, and a curved opening would stay a polygon,
    // so in both cases the whole roof is made here.
    const bool isOfHole = isLeft[i] && !(s.origin.source == ElementId());
    if (isOfHole && (hasDrawn || s.curve->curve->kind() != geo::Curve::Kind::line)) return makeSolid(whole, low, high);
  }
  // An opening may swallow a sloped line entirely. Its slope still shapes the roof around, so the
  // roof is built with it.
  for (const geo::Region& r : whole.regions)
    for (const geo::Side& s : r.outer) {
      const auto* f = cast<FootprintCurve>(whole.sides[std::size_t(s.label)].curve);
      if (f && f->definesSlope && !isLeft[std::size_t(s.label)]) return makeSolid(whole, low, high);
    }
  return nullptr;
}

// --- roofs that are drawn out

ElementId Roof::create(ADocument& document, const std::vector<geo::Curve>& profile, const Element& plane,
                       const RoofAttributesBase& type, ElementId levelId, double start, double end) {
  const auto roof = newRoof<Roof>(document, type, levelId);
  roof->start = start;
  roof->end = end;
  const Sketch& sketch = document.at<Sketch>(Sketch::create(*roof, document.at<SketchPlane>(SketchPlane::on(plane))));
  for (const geo::Curve& c : profile) sketch.draw(c);
  roof->way = geo::toXYZ(sketch.getSketchPlane()->getPlane()->z());
  return roof->id();
}

// Turned or mirrored, its profile may lie on a plane that looks the other way; and a straight one lies on many.
Vec Roof::getWay() const {
  const Sketch& sketch = Sketch::of(*this);
  const Vec own = geo::toVec(way), normal = document().at<SketchPlane>(sketch.planeId).getPlane()->z();
  const std::vector<const CurveElem*> drawn = sketch.getCurves();
  // The kept way holds while all curves still lie in the plane square to it; otherwise the normal
  // of the sketch plane takes over, turned to the side of the kept way. With no curves all_of is
  // true and drawn[0] isn't touched.
  const bool isStill = length(own) > 0 && std::ranges::all_of(drawn, [&](const CurveElem* c) {
                         return geo::liesIn(*c->curve, geo::Frame::onNormal(drawn[0]->curve->from(), own));
                       });
  return isStill ? own : dot(normal, own) < 0 ? -normal : normal;
}

// Who turns its profile alone, turns the way with it: else nobody could tell it from its opposite any more.
void Roof::regenerate(ADocument& document) const {
  const Vec now = getWay();
  // Stored after each turn, the way is compared with the last position and not the first: two
  // turns of 60 degrees keep the direction, while 120 degrees at once would flip it. Without a
  // modifiable document it is left alone.
  if (document.isModifiable() && !near(now, geo::toVec(way), geo::kEqual)) document.edit(*this)->way = geo::toXYZ(now);
  Parent::regenerate(document);
}

static geo::Chain rowOf(const std::vector<const CurveElem*>& drawn) {
  std::vector<geo::Curve> curves;
  for (const CurveElem* c : drawn) curves.push_back(*c->curve);
  // The profile has to be one open row without forks; an empty sketch fails as well, since it
  // gives no chain.
  geo::Chains chains = geo::chainsOf(curves);
  if (chains.forked || chains.all.size() != 1 || chains.all[0].closed)
    throw ElementFailure(BuiltInFailures::SketchFailures::InvalidSketchError);
  return std::move(chains.all[0]);
}

std::vector<const CurveElem*> Roof::getProfile() const {
  const std::vector<const CurveElem*> drawn = Sketch::of(*this).getCurves();
  std::vector<const CurveElem*> row;
  for (const geo::Step& s : rowOf(drawn).steps) row.push_back(drawn[std::size_t(s.curve)]);
  return row;
}

geo::Outline Roof::getReach() const {
  geo::Outline box;
  const Vec normal = getWay();
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    for (const Vec p : c->curve->tessellate())
      for (const double along : {start, end}) box.add({p.x + normal.x * along, p.y + normal.y * along, 0});
  return box;
}

// A curve beside another one in a plane, to its left.
static geo::Curve offsetCurve(const geo::Curve& c, double by, Vec normal) {
  const auto aside = [&](double t) { return c.at(t).point + unit(cross(normal, c.at(t).d1)) * by; };
  const Vec from = aside(c.start()), to = aside(c.end());
  if (c.kind() == geo::Curve::Kind::line) return geo::Curve::line(from, to);
  if (c.kind() != geo::Curve::Kind::arc) throw geo::GeometryError("A roof follows lines and arcs.");
  if (std::get<geo::Ellipse>(c.shape()).rx <= by + geo::kShortCurve)
    throw geo::GeometryError("An arc of the profile is too narrow for the roof.");
  return geo::Curve::arc(from, to, aside((c.start() + c.end()) / 2));
}

Roof::Row Roof::getRow() const {
  const std::vector<const CurveElem*> drawn = Sketch::of(*this).getCurves();
  // up is the part of the vertical that lies in the plane of the profile. The way must not be
  // vertical itself, or nothing would be left to take the direction of.
  const Vec normal = getWay(), up = unit(Vec{0, 0, 1} - normal * normal.z);
  Row row;
  for (const geo::Step& s : rowOf(drawn).steps) {
    const CurveElem& c = *drawn[std::size_t(s.curve)];
    row.curves.push_back(s.back ? c.curve->reversed() : *c.curve);
    row.tags.push_back(c.tag);
  }
  // offsetCurve goes to the left, so the row must run such that up is on its left; then thickness
  // grows upwards. Curves, tags and the direction of each curve are reversed together to keep them
  // matched.
  if (dot(cross(normal, row.curves.back().to() - row.curves.front().from()), up) < 0) {
    std::reverse(row.curves.begin(), row.curves.end());
    std::reverse(row.tags.begin(), row.tags.end());
    for (geo::Curve& c : row.curves) c = c.reversed();
  }
  return row;
}

geo::SolidPtr Roof::getAllAbove(double top) const {
  const Vec normal = getWay();
  geo::CurveLoop outline{getRow().curves};
  // At least 1 above the highest point of the profile; the tessellated points also catch the crown
  // of an arc, which its ends would miss.
  double highest = top;
  for (const geo::Curve& c : outline.curves)
    for (const Vec p : c.tessellate()) highest = std::max(highest, p.z + 1);
  const Vec from = outline.curves.front().from(), to = outline.curves.back().to();
  const auto above = [&](Vec p) { return Vec{p.x, p.y, highest}; };
  outline.curves.push_back(geo::Curve::line(to, above(to)));
  outline.curves.push_back(geo::Curve::line(above(to), above(from)));
  outline.curves.push_back(geo::Curve::line(above(from), from));
  return geo::extrude(std::array{outline.transformed(geo::Trf::move(normal * start))}, end > start ? normal : -normal,
                      std::abs(end - start));
}

// The outline between two copies of the profile, cut upright at both ends.
geo::SolidPtr Roof::makeUncut(double low, double high) const {
  const Vec normal = getWay(), up = unit(Vec{0, 0, 1} - normal * normal.z);
  const auto [row, tags] = getRow();
  const Vec ends[]{row.front().from(), row.back().to()};
  const auto copyAt = [&](double by) {
    std::vector<geo::Curve> beside;
    for (const geo::Curve& c : row) beside.push_back(by > geo::kNear ? offsetCurve(c, by, normal) : c);
    std::vector<Vec> corners;
    // One corner more than there are curves: inner ones are where the offset curves meet when
    // extended, outer ones where they meet the upright through an end of the profile.
    for (std::size_t i = 0; i <= row.size(); ++i) {
      const bool isEnd = i == 0 || i == row.size();
      const Vec close = i < row.size() ? beside[i].from() : beside.back().to();
      const geo::Curve other = isEnd ? geo::Curve::unboundLine(ends[i > 0], up) : beside[i].unbound();
      const geo::Crossings met = intersect(beside[i > 0 ? i - 1 : 0].unbound(), other);
      // Arcs can cross twice, so the crossing nearest to the offset curve's own end is taken;
      // where there is none, that end itself.
      const auto nearest = std::min_element(met.points.begin(), met.points.end(), [&](const auto& a, const auto& b) {
        return distance(a.point, close) < distance(b.point, close);
      });
      corners.push_back(nearest == met.points.end() ? close : nearest->point);
    }
    for (std::size_t i = 0; i < row.size(); ++i) {
      const geo::Curve& c = beside[i];
      beside[i] = c.kind() == geo::Curve::Kind::line
                      ? geo::Curve::line(corners[i], corners[i + 1])
                      : geo::Curve::arc(corners[i], corners[i + 1], c.at((c.start() + c.end()) / 2).point);
    }
    return beside;
  };
  const std::vector<geo::Curve> under = copyAt(low), over = copyAt(high);
  geo::CurveLoop outline;
  std::vector<geo::Origin> names;
  const auto add = [&](const geo::Curve& c, const geo::Origin& name) {
    outline.curves.push_back(c.transformed(geo::Trf::move(normal * start)));
    // The number of each curve is its place in names, where its real name waits until extrude has
    // made the faces.
    outline.origins.push_back({{}, int(names.size())});
    names.push_back(name);
  };
  const std::size_t n = row.size();
  // With one curve in the row both end faces carry the same tag, so part tells them apart: 0 at
  // the end and 1 at the start, the other way round if mirrored.
  const int atEnd = n == 1 && isMirrored, atStart = n == 1 && !isMirrored;
  for (std::size_t i = 0; i < n; ++i) add(under[i], {{}, tags[i], 0, geo::Role::start});
  add(geo::Curve::line(under.back().to(), over.back().to()), {{}, tags.back(), atEnd, geo::Role::side});
  for (std::size_t i = n; i-- > 0;) add(over[i].reversed(), {{}, tags[i], 0, geo::Role::end});
  add(geo::Curve::line(over.front().from(), under.front().from()), {{}, tags.front(), atStart, geo::Role::side});
  // Faces along the way get their names back by number. The two caps become sides of tag 0, with
  // part 0 at the start and 1 at the end.
  return renamed(*geo::extrude({&outline, 1}, end > start ? normal : -normal, std::abs(end - start)),
                 [&](geo::Origin o) -> geo::Origin {
                   return o.role == geo::Role::side ? names[std::size_t(o.curve)]
                                                    : geo::Origin{{}, 0, o.role == geo::Role::end, geo::Role::side};
                 });
}

}  // namespace Vantrel::Engine
