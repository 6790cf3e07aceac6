/*
 * Builds the solid of a slab from its sketch and takes openings and shafts out of it, either from
 * the plan before it becomes a solid or from the solid afterwards. regenerate renews outline_ and
 * drops solid_; getSolid makes it again through makeCutSolid, which relies on makeSolid and
 * makeUncut of the derived class, or on SlabEditor for a folded slab. outline_ has to be up to
 * date before that, because it decides which shafts are found. Shape and volume are read from this
 * solid, while the solids of layers are cut separately and kept only as long as it stands.
 */
#include "engine/slabs/Slab.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/geometry/planes.h"
#include "engine/openings/openings.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/slabs/LateSolids.h"
#include "engine/slabs/sameSlabs.h"
#include "engine/slabs/SlabEditor.h"
#include "engine/solids/feature.h"
#include "engine/solids/make.h"
#include "engine/views/viewPhase.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// Without a type the thickness is 0, and a slab of no thickness gets no solid: regenerate,
// getShapeAt and getSideAt stop before they ask for one.
double Slab::getThickness() const {
  const HostObjAttr* type = document().find<HostObjAttr>(typeId);
  return type ? type->getWidth() : 0;
}
double Slab::getHeight() const {
  const Level* level = document().find<Level>(levelId);
  return heightAboveLevel + elevationOf(level);
}

void Slab::setLevel(ElementId to) {
  const Level *before = document().find<Level>(levelId), *level = document().find<Level>(to);
  if (!level) throw ArgumentException("The element lies on a level.", "value");
  // The height is kept aside because transform adds the rise of a move to heightAboveLevel. From a
  // level at 0 to one at 10, a slab 2 above its level moves up by 10 and is then again 2 above the
  // new one, at 12.
  const double height = heightAboveLevel, rise = level->elevation - elevationOf(before);
  ElementTransformUtils::moveElements(document(), {id()}, {0, 0, rise});
  levelId = to;
  heightAboveLevel = height;
  for (const CurveElem* c : Sketch::of(*this).getCurves())  // other walls stand there
    if (const auto* boundary = cast<BoundaryCurve>(c)) document().edit(*boundary)->bindToWall();
}

const Sketch& Slab::newSketch() const {
  const Level& level = document().at<Level>(levelId);
  return document().at<Sketch>(Sketch::create(*this, document().at<SketchPlane>(SketchPlane::on(level))));
}

void Slab::transform(const geo::Trf& by) {  // its curves go by themselves
  if (!geo::near(by.z, {0, 0, 1})) throw InvalidOperationException("The element can only lie as it does.");
  // The axes start as those of the model and must be set before the parent transforms the fields,
  // so that this first move already turns them. A move by nothing leaves them unset.
  if (!hasOwnAxes() && !by.isNear({})) right = XYZ(1, 0, 0);
  Parent::transform(by);
  heightAboveLevel += by.origin.z;
}

bool Slab::hasOwnAxes() const { return !(geo::toVec(right) == Vec()); }

FieldSet Slab::getFollowing(FunctionRef<bool(ElementId)>) const {
  const ARuntimeClass& c = getRuntimeClass();
  return hasOwnAxes() ? 0 : c.bitOf(&Slab::origin) | c.bitOf(&Slab::right);
}

// Marks on its level upper side stay at their places when it is folded.
geo::Feature Slab::getFeature(const geo::Reference& part) const {
  if (!part.name) return {};
  const geo::Feature found = Parent::getFeature(part);
  const geo::RepPtr now = found || !shape.isAwake || !(part.name->face == geo::Origin{{}, 0, 0, geo::Role::end})
                              ? nullptr
                              : getGeometry();
  if (!now || part.name->isEdge()) return found;
  // The function holds the geometry as it is now. Where no upper side lies at a point, as in an
  // opening, it answers with the height of the level slab.
  const auto heightAt = [now, level = getHeight()](Vec2 at) {
    const std::optional<geo::Frame> side = geo::sideAt(*now, {}, {at.u, at.v, level}, true);
    return side ? side->origin.z : level;
  };
  // The frame stands at height 0, since heightAt gives heights in the model and not above the
  // slab.
  const Vec up{0, 0, 1}, x = getOwnRight();
  return {geo::Relief{{x, cross(up, x), up, {origin.get_X(), origin.get_Y(), 0}}, heightAt}};
}

// --- its plan

std::vector<const Element*> Slab::getOpenings() const {
  std::vector<const Element*> all;
  for (const Insert* i : document().users<&Insert::hostId>(id()))
    if (const auto* opening = cast<Opening>(i)) all.push_back(opening);
  // Shafts are not hosted by the slab, so they are found by its outline and height; while outline_
  // is empty, as during requireSolid, none are.
  for (const Shafts::Shaft& s : document().overview<Shafts>().through(*this, outline_, getHeight()))
    all.push_back(s.element);
  return all;
}

bool Slab::isUpright(const Element& opening) const {
  const auto* own = cast<Opening>(&opening);
  // A shaft is no Opening and goes straight down in any case. An opening across the face does so
  // only while the slab is flat, where both ways are the same.
  return !own || !own->acrossFace || (isLevel() && !shape.isAwake);
}

Slab::Plan Slab::getPlan(bool withOpenings) const {
  Plan plan;
  // Adds the curves of one sketch to the sides and returns its regions in coordinates of the
  // model, with their labels pointing to those sides.
  const auto read = [&](const Element& user, ElementId source) {
    SketchPlan drawn = Sketch::of(user).getPlan();
    // Labels count from 0 in each sketch. After a slab with 4 curves, label 2 of the first opening
    // becomes 6.
    const int first = int(plan.sides.size());
    for (const CurveElem* c : drawn.curves)
      plan.sides.push_back(
          {{source, c->tag}, {c->curve->from().x, c->curve->from().y}, {c->curve->to().x, c->curve->to().y}, c});
    eachRing(drawn.regions, [&](geo::Ring& ring) {
      for (geo::Side& s : ring) {
        const Vec at = drawn.plane.at(s.at);
        s.at = {at.x, at.y};
        s.label += first;
      }
      if (drawn.plane.z().z < 0) {  // it was drawn from below
        std::reverse(ring.begin(), ring.end());
        // A label belongs to the side that starts at its corner, so reversing the corners puts
        // each label one place off. Corners A, B, C with labels ab, bc, ca become C, B, A with ca,
        // bc, ab; the swaps turn this into bc, ab, ca, which fits the sides CB, BA and AC.
        for (std::size_t i = 0; i + 1 < ring.size(); ++i) std::swap(ring[i].label, ring[i + 1].label);
      }
      for (std::size_t i = 0; i < ring.size(); ++i) {  // each chord is a side of its own
        // This is a copy, because the push_back below may move the sides elsewhere.
        const Side whole = plan.sides[std::size_t(ring[i].label)];
        if (whole.curve->curve->kind() == geo::Curve::Kind::line) continue;
        plan.isRound = true;
        const Vec2 from = ring[i].at, to = ring[(i + 1) % ring.size()].at;
        ring[i].label = int(plan.sides.size());
        geo::Origin origin = whole.origin;
        // The ring is flat, so the middle of the chord gets its height from the curve, or the
        // closest point would be sought from another height.
        const Vec middle{(from.u + to.u) / 2, (from.v + to.v) / 2, whole.curve->curve->from().z};
        const geo::Curve& curve = *whole.curve->curve;
        // The part tells where along its curve a chord lies, in millionths, and not which chord it
        // is in order: one halfway along gets about 500001. The 1 keeps a chord at the very start
        // from getting 0.
        origin.part = 1 + int((curve.closest(middle).parameter - curve.start()) / (curve.end() - curve.start()) * 1e6);
        plan.sides.push_back({origin, from, to, whole.curve});
      }
    });
    return std::move(drawn.regions);
  };
  // The slab's own sides carry an empty source and come first; those of an opening carry its id.
  std::vector<geo::Region> whole = read(*this, {});
  std::vector<geo::Region> openings;
  for (const Element* opening : withOpenings ? getOpenings() : std::vector<const Element*>())
    if (isUpright(*opening))
      for (geo::Region& r : read(*opening, opening->id())) openings.push_back(std::move(r));
  // Where the openings take everything, no region is left, which makeCutSolid asks about.
  if (openings.empty()) plan.regions = std::move(whole);
  else
    for (const geo::Region& r : whole)
      for (geo::Region& rest : geo::subtract(r, openings)) plan.regions.push_back(std::move(rest));
  eachRing(plan.regions, [&](const geo::Ring& ring) {  // curves may have been drawn in any direction
    for (const auto& [a, b, label] : labelledSidesOf(ring)) {
      Side& s = plan.sides[std::size_t(label)];
      // The ring gives the direction that Side promises, with the slab on its left. If the ring
      // runs from (0,0) to (5,0) along a line drawn from (5,0) to (0,0), the product is -25 and
      // the ends change places.
      if (dot(b - a, s.to - s.from) < 0) std::swap(s.from, s.to);
    }
  });
  return plan;
}

geo::Outline Slab::getReach() const {
  geo::Outline box;
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    for (const Vec p : c->curve->tessellate()) box.add({p.x, p.y, 0});
  return box;
}

std::span<const Check> Slab::getChecks() const {
  static constexpr Check all[]{LateSolids::check, warnOfSameSlabs};
  return all;
}

static bool isDrawnInPlan(const Slab& slab) {  // so its area tells what openings leave of it
  const SketchPlane* plane = Sketch::of(slab).getSketchPlane();
  // A plane that looks down serves as well, hence the absolute value.
  return plane && std::abs(plane->getPlane()->z().z) > 1 - geo::kNear;
}

void Slab::regenerate(ADocument& document) const {
  solid_ = nullptr;
  outline_ = getReach();
  if (getThickness() <= 0) return;
  // Corners are noted only while the document may be modified.
  if (shape.isAwake && document.isModifiable() && canBeFolded()) SlabEditor::of(*this).noteCorners();
  LateSolids& late = document.overview<LateSolids>();
  // What waits is checked by LateSolids, which compares areas of sketches. A sloped slab may
  // therefore wait only if its sketch lies level, and one without openings only if it is level and
  // its shape was edited. Any other is built at once, so that a failure shows here.
  const bool canWait = isLevel() ? shape.isAwake || late.hasHoles(*this) : late.hasHoles(*this) && isDrawnInPlan(*this);
  if (canWait) late.add(*this);
  else requireSolid();
}

// Its own openings leave something of it. Shafts may take all: they come and go without asking.
void Slab::requireSolid() const {
  // Takes the outline away while the solid is made and puts it back even when that throws. With no
  // shaft found, getSolid does not fall back on its second way but passes the error on. The solid
  // it keeps then has no shafts noted, so the next call makes another if some do pass.
  struct Back {
    geo::Outline& place;
    const geo::Outline reach = std::exchange(place, {});  // no shaft passes there
    ~Back() { place = reach; }
  };
  const Back back{outline_};
  const std::vector<const Insert*> inserts = document().users<&Insert::hostId>(id());
  const bool hasOpenings = std::any_of(inserts.begin(), inserts.end(), [](auto* i) { return cast<Opening>(i); });
  // A solid without faces is how makeCutSolid says that nothing is left.
  if (getSolid()->faces() == 0 && hasOpenings) throw geo::GeometryError("Nothing is left of the slab.");
}

// --- its solid

// The upper face at which an opening looks: that above or below its middle, or else below most of it. Where two are
// alike, as on both sides of a ridge, it looks straight up; the order of faces and corners says nothing. None: it
// lies over round ones alone.
static std::optional<geo::Frame> faceAt(const SketchPlan& opening, const geo::Solid& solid) {
  std::vector<Vec> corners;
  Vec middle;
  for (const geo::Side& s : opening.regions[0].outer)
    corners.push_back(opening.plane.at(s.at)), middle += corners.back();
  middle = middle / double(corners.size());
  std::optional<geo::Frame> best;
  int most = 0;
  bool isOneOfTwo = false, hasRound = false;
  // Each upper plane is tried in turn. One that holds the middle of the opening wins at once;
  // otherwise the one that holds most of the sample points does.
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    hasRound |= !plane;
    // Upright faces and those that look down are passed over. Round ones are only noted, since
    // they have no single plane to draw on.
    if (!plane || plane->frame.z().z < geo::kNear) continue;
    const auto placeOf = [&](Vec p) { return solid.where(face, *solid.project(face, plumbOnto(plane->frame, p))).at; };
    if (placeOf(middle) == geo::Place::inside) return plane->frame;
    // Samples lie at a quarter, a half, three quarters and the whole of the way from the middle to
    // each corner, so a square opening has 16.
    int count = 0;
    for (const Vec corner : corners)
      for (const double part : {0.25, 0.5, 0.75, 1.0})
        count += placeOf(middle + (corner - middle) * part) != geo::Place::outside;
    // How far this plane passes above the best one at the middle of the opening. With equal counts
    // the lower plane wins; at equal height, as on a ridge, neither does unless they look the same
    // way.
    const double above = best ? plumbOnto(plane->frame, middle).z - plumbOnto(*best, middle).z : 0;
    if (best && (count < most || (count == most && above > geo::kNear))) continue;
    isOneOfTwo = best && count == most && above > -geo::kNear && !near(plane->frame.z(), best->z());
    best = plane->frame, most = count;
  }
  // None of the samples met a plane, so the opening lies over the round faces, if there are any.
  if (most == 0 && hasRound) return {};
  return isOneOfTwo ? geo::Frame{plumbOnto(*best, middle)} : best;
}
// A curve as it lies on a plane above or below: there a circle is an ellipse.
static std::vector<geo::Curve> laidUpright(const geo::Curve& c, const geo::Frame& plane) {
  // The two radii, moved plumb onto the plane, are in general no longer square to each other; turn
  // leads to the pair that is. With both radii 1 on a plane that rises at 45 degrees along y, a is
  // 1 and b about 1.41 long, so turn is 90 degrees, and the longer one becomes x. The ends of an
  // arc are counted from the new x, hence less turn.
  if (const auto* e = std::get_if<geo::Ellipse>(&c.shape())) {
    const Vec middle = plumbOnto(plane, e->frame.origin),
              a = plumbOnto(plane, e->frame.origin + e->frame.x * e->rx) - middle,
              b = plumbOnto(plane, e->frame.origin + e->frame.y * e->ry) - middle;
    const double turn = std::atan2(2 * dot(a, b), dot(a, a) - dot(b, b)) / 2;  // from there to its longest radius
    const Vec x = a * std::cos(turn) + b * std::sin(turn), y = b * std::cos(turn) - a * std::sin(turn);
    return {geo::Curve::ellipse({middle, unit(x), unit(y)}, length(x), length(y), c.start() - turn, c.end() - turn)};
  }
  // Any other curve is laid down as chords between its points.
  std::vector<geo::Curve> chords;
  const std::vector<Vec> points = c.tessellate();
  for (std::size_t i = 1; i < points.size(); ++i)
    chords.push_back(geo::Curve::line(plumbOnto(plane, points[i - 1]), plumbOnto(plane, points[i])));
  return chords;
}
// How far what an opening finds below and above a face reaches: on both sides of a ridge, it cuts all of the roof. What
// lies apart from that, as the other side of a steep one, stays.
static geo::Heights reachAcross(const geo::Solid& solid, const geo::Frame& face, std::span<const geo::CurveLoop> laid,
                                double thickness) {
  const geo::Outline box = solid.outline();
  // More than the solid measures from corner to corner, so the tool passes it on both sides
  // wherever the face lies in it.
  const double far = distance(box.min, box.max) + thickness + 1;
  std::vector<geo::CurveLoop> above;
  for (const geo::CurveLoop& loop : laid) above.push_back(loop.transformed(geo::Trf::move(face.z() * far)));
  const std::array tool{geo::toolOf(ElementId(1), *geo::extrude(above, -face.z(), 2 * far), false)};
  const geo::SolidPtr found = combine(solid, tool, geo::Combine::intersect);
  geo::Heights reach{-thickness, 0};
  std::vector<bool> isMet(found ? found->corners.size() : 0);
  std::vector<int> next;  // corners, from edge to edge
  std::vector<std::vector<int>> beside(isMet.size());
  // The search starts at the corners that lie within the thickness of the slab under this face.
  for (std::size_t i = 0; i < isMet.size(); ++i) {
    const double height = face.height(found->corners[i]);
    if (height > -thickness - geo::kNear && height < geo::kNear) next.push_back(int(i)), isMet[i] = true;
  }
  // The two halves of an edge stand side by side, and each starts where the other ends.
  for (int edge = 0; found && edge < found->edges(); ++edge) {
    const int a = found->halves[std::size_t(2 * edge)].from, b = found->halves[std::size_t(2 * edge) + 1].from;
    beside[std::size_t(a)].push_back(b), beside[std::size_t(b)].push_back(a);
  }
  // From there it goes along edges to all that hangs together. With a thickness of 1, corners
  // beyond a ridge that reach down to -4 stretch the range to -4 to 0, while a piece at -20 that
  // no edge leads to does not count. Where nothing was found, the range stays the thickness
  // itself.
  while (!next.empty()) {
    const auto at = std::size_t(next.back());
    next.pop_back();
    const double height = face.height(found->corners[at]);
    reach = {std::min(reach.low, height), std::max(reach.high, height)};
    for (const int other : beside[at])
      if (!isMet[std::size_t(other)]) next.push_back(other), isMet[std::size_t(other)] = true;
  }
  return reach;
}
static void addToolsThrough(std::vector<geo::SolidPtr>& tools, const Element& opening, const geo::Solid& solid) {
  // The margin of 1 lets the tool stick out at both ends, so none of its ends lies in a face of
  // the solid: for one from 0 to 0.5 it runs from -1 to 1.5.
  const geo::Outline box = solid.outline().grown(1);
  for (const std::vector<geo::CurveLoop>& profile : Sketch::of(opening).getPlan().profiles) {
    std::vector<geo::CurveLoop> below;
    for (const geo::CurveLoop& loop : profile)
      below.push_back(loop.transformed(geo::Trf::move({0, 0, box.min.z - loop.curves[0].from().z})));
    tools.push_back(toolOf(opening.id(), *extrude(below, {0, 0, 1}, box.max.z - box.min.z), false));
  }
}
// What an opening cuts out across that. It is drawn on the upper side of the slab, also where a layer below is cut.
static void addToolsAcross(std::vector<geo::SolidPtr>& tools, const Element& opening, const geo::Solid& solid,
                           double thickness, double below) {
  const SketchPlan drawn = Sketch::of(opening).getPlan();
  std::optional<geo::Frame> face = faceAt(drawn, solid);
  // On a level face, or without a face to draw on, cutting across is cutting straight down.
  if (!face || face->z().z > 1 - geo::kEqual) return addToolsThrough(tools, opening, solid);
  // The face found is that of the solid at hand, which may be a lower layer. If its top lies 0.3
  // above the underside of a slab 0.5 thick, the drawing is raised by 0.2 to the slab's upper
  // side.
  face->origin += face->z() * below;
  for (const std::vector<geo::CurveLoop>& profile : drawn.profiles) {
    std::vector<geo::CurveLoop> laid;
    for (const geo::CurveLoop& loop : profile) {
      laid.emplace_back();
      for (const geo::Curve& c : loop.curves)
        for (const geo::Curve& on : laidUpright(c, *face)) laid.back().curves.push_back(on);
    }
    const geo::Heights reach = reachAcross(solid, *face, laid, thickness);
    // The tool starts 1 above the range and ends 1 below it: for -0.5 to 0 it is 2.5 long, from 1
    // down to -1.5.
    const geo::Trf above = geo::Trf::move(face->z() * (reach.high + 1));
    for (geo::CurveLoop& loop : laid) loop = loop.transformed(above);
    tools.push_back(geo::toolOf(opening.id(), *geo::extrude(laid, -face->z(), reach.high - reach.low + 2), false));
  }
}

void Slab::addTools(std::vector<geo::SolidPtr>& tools, const Element& opening, const geo::Solid& solid,
                    double high) const {
  if (isUpright(opening)) addToolsThrough(tools, opening, solid);
  else addToolsAcross(tools, opening, solid, getThickness(), getThickness() - high);
}

// Upright openings are missing from the plan already when the solid was made from that, so only
// those across the face remain to be cut. A whole solid still has them all to lose.
geo::SolidPtr Slab::cutOpenings(const geo::SolidPtr& solid, double high, bool isWhole) const {
  std::vector<geo::SolidPtr> tools;
  for (const Element* opening : getOpenings())
    if (isWhole || !isUpright(*opening)) addTools(tools, *opening, *solid, high);
  return tools.empty() ? solid : combine(*solid, tools, geo::Combine::subtract);
}

// Its shape may have been edited, and no point, or all of them, lifted.
static bool isPlate(const geo::Solid& solid) {
  const geo::Outline box = solid.outline();
  return std::ranges::all_of(solid.corners,
                             [&](Vec p) { return std::min(p.z - box.min.z, box.max.z - p.z) < geo::kNear; });
}

std::optional<Slab::Opened> Slab::getOpened() const {
  const double high = getThickness();
  const bool isFolded = shape.isAwake && canBeFolded(), isFlat = isLevel() && !isFolded;
  // A flat slab shows its openings in plan, so they are not even looked for.
  const std::vector<const Element*> openings = isFlat || high <= 0 ? std::vector<const Element*>() : getOpenings();
  if (openings.empty() || getSolid()->faces() == 0) return {};
  Opened opened{isFolded ? SlabEditor::of(*this).makeSolid(0, high) : makeUncut(0, high), {}};
  // A folded slab whose corners all lie at its top or bottom height is flat after all, and again
  // its plan shows the openings.
  if (isFolded && (!opened.whole || isPlate(*opened.whole))) return {};
  // Where the derived class has no uncut solid, one is made from the plan before any opening is
  // taken out.
  if (!opened.whole) opened.whole = makeSolid(getPlan(false), 0, high);
  for (const Element* e : openings)
    addTools(opened.holes.emplace_back(Hole{e->id(), {}}).solids, *e, *opened.whole, high);
  return opened;
}

// The plan is read last, as it is the costliest to ask for. Openings are left out of it, since a
// round one does not keep the slab from being folded.
bool Slab::canBeFolded() const { return isLevel() && getThickness() > 0 && !getPlan(false).isRound; }

geo::SolidPtr Slab::makeCutSolid(double low, double high) const {
  // Upright openings are cut out of what was folded, so its points need not care for them.
  const bool isFolded = shape.isAwake && canBeFolded();
  // The first way cuts everything out of a whole solid. If there is none, or cutting it fails, the
  // slab is built from the plan that upright openings leave.
  if (const geo::SolidPtr whole = isFolded ? SlabEditor::of(*this).makeSolid(low, high) : makeUncut(low, high)) try {
      return cutOpenings(whole, high, true);
    } catch (const geo::GeometryError&) {
      if (isFolded) throw;  // any other may be built around them
    }
  const Plan plan = getPlan();
  // With no region left, the answer is a solid without faces and not null, which getSolid and
  // requireSolid count on.
  return plan.regions.empty() ? geo::PlanarBuilder().finish() : cutOpenings(makeSolid(plan, low, high), high, false);
}

// Sides that lie level are drawn along the axes of the model, at its origin: these become its own.
geo::SolidPtr Slab::withOwnAxes(const geo::SolidPtr& solid) const {
  // Each face must be a plane, as std::get below throws for any other surface.
  if (!hasOwnAxes() || !solid->isPlanar()) return solid;
  const Vec up{0, 0, 1}, x = getOwnRight();
  const geo::Trf own{x, cross(up, x), up, {origin.get_X(), origin.get_Y(), 0}};
  std::vector<geo::Frame> frames;
  for (int face = 0; face < solid->faces(); ++face) {
    geo::Frame& f = frames.emplace_back(std::get<geo::Plane>(solid->surface(face)).frame);
    // The comparison is exact: it is meant for frames that were set on the axes, not for those
    // that come near them. With the origin at (10,5) and right along y, a face drawn from (0,0,3)
    // along x is now drawn from (10,5,3) along y.
    const bool isOfModel = f.origin.x == 0 && f.origin.y == 0 && std::abs(f.z().z) == 1 && std::abs(f.x.x) == 1;
    if (isOfModel) f = {own.point(f.origin), own.vector(f.x), own.vector(f.y)};
  }
  return planarSolid(*solid, std::move(frames));
}

geo::SolidPtr Slab::getSolid() const {
  std::vector<std::uint64_t> shafts;
  for (const Shafts::Shaft& s : document().overview<Shafts>().through(*this, outline_, getHeight()))
    shafts.push_back(s.version);
  // Shafts change without the slab being regenerated, so the solid holds only while the same
  // versions pass through it.
  if (solid_ && shafts == shafts_) return solid_;
  try {
    solid_ = withOwnAxes(makeCutSolid(0, getThickness()));
  } catch (const geo::GeometryError&) {
    if (shafts.empty()) throw;  // these come and go without asking
    // A shaft must not make the slab fail, so a second attempt starts from the plan without
    // openings and cuts them all from the solid. If this fails too, the error goes to the caller.
    solid_ = withOwnAxes(cutOpenings(makeSolid(getPlan(false), 0, getThickness()), getThickness(), true));
  }
  shafts_ = std::move(shafts);
  return solid_;
}

geo::SolidPtr Slab::getLayerSolid(int id, const Standpoint&) const {
  // Layers belong to one solid. Once getSolid returns another, those made before are dropped.
  if (getSolid() != layersOf_) layers_.clear(), layersOf_ = getSolid();
  // The entry is made before its solid, so a layer that is unknown or has no width stays null and
  // is not sought again.
  const auto [known, isNew] = layers_.try_emplace(id);
  if (!isNew) return known->second;
  double high = getThickness();  // the first layer lies above all others
  for (const Layer& l : document().at<HostObjAttr>(typeId).layers) {
    // In a slab 0.5 thick, layers of 0.2 and 0.3 lie from 0.3 to 0.5 and from 0 to 0.3. Rounding
    // may take the last one slightly below 0, which the limit of 0 stops.
    const double low = high - l.width;
    if (l.id == id && l.width > 0) known->second = makeCutSolid(std::max(low, 0.0), high);
    high = low;
  }
  return known->second;
}

geo::RepPtr Slab::getShapeAt(const Standpoint& when) const {
  if (getThickness() <= 0) return nullptr;
  geo::Node node{solidLessCuts(*this, getSolid(), when)};
  const Arr<Layer>& layers = document().at<HostObjAttr>(typeId).layers;
  const auto thinner = [](const Layer& a, const Layer& b) { return a.width < b.width; };
  // The slab as one body shows the material of its thickest layer, and of the first of these where
  // several are alike.
  node.material = std::max_element(layers.begin(), layers.end(), thinner)->materialId;
  return std::make_shared<const geo::Rep>(geo::Rep{{std::move(node)}});
}

geo::RepPtr Slab::getShapeIn(const DBView& view) const { return getShapeAt(standpointOf(view)); }

std::optional<geo::Frame> Slab::getSideAt(const XYZ& point, bool isUpper) const {
  const geo::SolidPtr solid = getThickness() > 0 ? getSolid() : nullptr;
  return solid ? geo::sideAt(*solid, geo::toVec(point), isUpper) : std::nullopt;
}

double Slab::getVolume() const {
  const geo::RepPtr shape = getGeometry();
  return shape ? volumeOf(*shape) : 0;
}
double Slab::getArea() const {
  // Without a thickness there is no solid to measure, so the type is asked for the area instead.
  if (getThickness() > 0) return getOuterArea(*solidLessCuts(*this, getSolid()));
  const auto* type = document().find<HostObjAttr>(typeId);
  return type ? type->areaOf(*this) : 0;
}

}  // namespace Vantrel::Engine
