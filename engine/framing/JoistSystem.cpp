/*
 * Fills a sketched outline with parallel beams and keeps them right as the outline, the level or
 * the beams under its sides change. regenerate drives it: sides first follow the beams that bear
 * them, layOut cuts the spaced lines with the outline, recount and renewTypes prepare the beams
 * there are, and layBeams puts them in place. getLayout gives the frame for this, with x along the
 * beams and heights counted across them. Sides are known by their tags, which link the sketch to
 * the direction and to bearers.
 */
#include "engine/framing/JoistSystem.h"
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilySymbol.h"
#include "engine/sketches/moveSides.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"
#include "engine/spacing/Spacing.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec, geo::Vec2;

static constexpr int kMostLines = 20'000;  // more than that nobody can have meant

ElementId JoistSystemAttr::getOrCreateDefault(ADocument& document) {
  return firstOrNew<JoistSystemAttr>(document, "Beam system");
}

bool JoistSystem::isPossible() const { return numberOfLines > 0; }

ElementId JoistSystem::create(ADocument& document, const std::vector<Curve>& outline, const Element& plane,
                              const std::optional<Vec>& direction, bool is3d) {
  const auto made = document.add<JoistSystem>();
  const auto* sketchPlane = cast<SketchPlane>(&plane);
  const ElementId planeId = sketchPlane ? plane.id() : SketchPlane::on(plane);
  made->typeId = JoistSystemAttr::getOrCreateDefault(document);
  made->beamTypeId = firstBeamType(document);
  const auto& drawnOn = document.at<SketchPlane>(planeId);
  // Only a plane that rests on a level gives the system one. Otherwise levelId stays unset, and
  // heights count from the sketch itself.
  const Element* support = drawnOn.support.path.empty() ? nullptr : document.find(drawnOn.support.path[0]);
  if (cast<Level>(support)) made->levelId = support->id();
  const auto& sketch = document.at<Sketch>(Sketch::create(*made, drawnOn));
  for (const Curve& c : outline) sketch.draw(c);
  if (direction) made->direction = geo::toXYZ(*direction);
  else made->directionTag = 1;
  // Last, because it looks for beams under the sides, which must have been drawn by then.
  made->set3d(is3d);
  return made->id();
}

// --- where it lies

const Level* JoistSystem::getLevel() const { return document().find<Level>(levelId); }

// From its sketch, which may have been taken up or down without its level: the beams go by that, and by its height.
double JoistSystem::getRise(const Vec& drawn) const {
  // With the level at 10, the sketch at 7 and an elevation of 2 the rise is 2 + 10 - 7 = 5, which
  // puts the beams at 12: the level plus the elevation, wherever the sketch lies.
  const Level* level = getLevel();
  return elevation + (level ? level->elevation - drawn.z : 0);
}

geo::Extent JoistSystem::getExtent() const {
  geo::Extent box;
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    box.add(c->curve->transformed(geo::Trf::move({0, 0, getRise(c->curve->at(c->curve->start()).point)})));
  return box;
}

void JoistSystem::transform(const geo::Trf& by) {  // its curves go by themselves
  Parent::transform(by);
  if (by.mirrors()) isMirrored = !isMirrored;
  if (levelId == ElementId()) return;  // in a definition, it names it by a number
  if (!geo::near(by.z, {0, 0, 1})) throw InvalidOperationException("The element can only lie as it does.");
  // The level stays where it is, so the elevation has to take up the whole move.
  elevation += by.origin.z;
}
void JoistSystem::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  if (levelId != ElementId()) f(levelId, elevation);
}

std::vector<geo::CurveLoop> JoistSystem::getProfile() const {
  std::vector<geo::CurveLoop> loops = Sketch::of(*this).getCurveLoops();
  // Without the elevation, the rise is just the way from the sketch to the level, so the loops end
  // up on the level and not at the height of the beams.
  for (geo::CurveLoop& loop : loops)
    loop = loop.transformed(geo::Trf::move({0, 0, getRise(loop.curves[0].from()) - elevation}));
  return loops;
}

Frame JoistSystem::getLayout() const {
  const Sketch& sketch = Sketch::of(*this);
  const Frame plane = *document().at<SketchPlane>(sketch.planeId).getPlane();
  const CurveElem* along = directionTag ? sketch.findCurve(directionTag) : nullptr;
  // A tag whose curve is gone or is no straight line does not count; the stored direction is used
  // then.
  const bool isLine = along && along->curve->kind() == Curve::Kind::line;
  Vec way = isLine ? along->curve->to() - along->curve->from() : geo::toVec(direction);
  // Only the part within the plane counts. If hardly any is left, as with a direction square to
  // the plane, the plane's own x serves.
  way = way - plane.z() * dot(plane.z(), way);
  if (length(way) < geo::kEqual) way = plane.x;
  const std::vector<const CurveElem*> curves = sketch.getCurves();
  const Vec at = isLine ? along->curve->from() : curves.empty() ? plane.origin : curves[0]->curve->from();
  const Vec x = unit(way);
  const Vec up = plane.z() * (plane.z().z < 0 ? -1 : 1);  // a mirror turns the plane over
  // The origin is a point of the outline, so height 0 runs through the direction line if there is
  // one. In a mirrored system y is turned round, so that lines keep counting towards the same side
  // of the outline.
  return {at + up * getRise(at), x, cross(plane.z(), x) * (isMirrored ? -1 : 1)};
}

// Its sketch lies on another plane then. The one that it leaves goes when nobody else draws on it.
static void layOn(const Sketch& sketch, const Level& level) {
  ADocument& document = sketch.document();
  const ElementId before = sketch.planeId;
  document.edit(sketch)->planeId = SketchPlane::on(level);
  // The new plane may be the old one, which must stay then even if nobody else uses it.
  bool isUsed = before == sketch.planeId;
  document.elements().eachUser(before, [&](const Element&, const Field&) { isUsed = true; });
  if (!isUsed) document.remove({before});
}

void JoistSystem::setLevel(const Level& to) const {
  const Level* before = getLevel();
  if (before == &to) return;
  const Sketch& sketch = Sketch::of(*this);
  for (const CurveElem* c : sketch.getCurves()) {
    // Each curve is brought to the level by its own start, so it does not matter how far the
    // sketch had strayed.
    const Vec down{0, 0, to.elevation - c->curve->at(c->curve->start()).point.z};
    document().edit(*c)->curve = c->curve->transformed(geo::Trf::move(down));
  }
  layOn(sketch, to);
  const auto own = document().edit(*this);
  own->levelId = to.id();
  // The beams keep their height: from a level at 10 with an elevation of 2 to a level at 4 gives 2
  // + 10 - 4 = 8, and both make 12.
  own->elevation = elevation + before->elevation - to.elevation;
}

void JoistSystem::setOutline(const std::vector<Curve>& outline) const {
  const Sketch& sketch = Sketch::of(*this);
  // Read before anything changes, since the layout depends on the sides that are about to go.
  const Vec way = getLayout().x;
  std::vector<ElementId> old;
  for (const CurveElem* c : sketch.getCurves()) old.push_back(c->id());
  const auto own = document().edit(*this);
  own->direction = geo::toXYZ(way);
  own->directionTag = 0;
  bool isSettled = false;
  for (const Curve& c : outline) {
    const int tag = sketch.draw(c)->tag;
    // The first straight side that runs along the former way, in either sense, settles the
    // direction. Until then each straight side takes the tag in turn. With no straight side the
    // tag stays 0 and the stored direction holds.
    if (isSettled || c.kind() != Curve::Kind::line) continue;
    own->directionTag = tag;
    isSettled = length(cross(unit(c.to() - c.from()), way)) < geo::kNear;
  }
  document().remove(old);
  // The new sides have other tags, so what was known of bearers no longer fits. The old sides must
  // be gone by now, or they would be bound as well.
  bindToBearers();
}

// --- what bears it

void JoistSystem::set3d(bool is) {
  is3d = is;
  // How far up and down to look for bearers depends on is3d.
  bindToBearers();
}

static constexpr double kBeside = 1;  // so far from a side lies the middle of the beam that bears it

// The beams that run under its lines. From now on it hears of them.
void JoistSystem::bindToBearers() const {
  const double most = is3d ? 30 : 3;  // it lies so far above or below them
  const BeamPlan& plan = document().overview<BeamJoints>().plan();
  Arr<Bearer> found;
  for (const CurveElem* c : Sketch::of(*this).getCurves()) {
    const Curve& line = *c->curve;
    const Vec middle = line.at((line.start() + line.end()) / 2).point;
    geo::Outline near;
    near.add(middle - Vec{kBeside, kBeside, most});
    near.add(middle + Vec{kBeside, kBeside, most});
    ElementId best;
    double least = most;
    plan.eachNear(near, [&](const MemberPlace& member) {
      if (member.kind != MemberPlace::Beam || member.line.kind() != line.kind()) return;
      const auto* beam = document().find<HeldBeam>(member.id);
      // Its own beams are no bearers, even where one runs close to a side.
      if (beam && beam->holderId == id()) return;
      // Both ends and the middle of the side must lie beside the beam, seen from above. A beam
      // that merely crosses a long side fails at its ends.
      for (const Vec p : {line.from(), middle, line.to()}) {
        // Looked up at the beam's mean height, so that the difference in height hardly shifts the
        // nearest point sideways.
        const Vec there = member.line.closest({p.x, p.y, (member.end(0).z + member.end(1).z) / 2}).point;
        if (std::hypot(there.x - p.x, there.y - p.y) > kBeside) return;
      }
      const double away = std::abs(member.line.closest(middle).point.z - middle.z);
      // Of several beams above one another the nearest in height wins. Starting from the limit
      // also leaves out those that are too far away.
      if (away < least) least = away, best = member.id;
    });
    if (!(best == ElementId())) found.appendOne({c->tag, best});
  }
  document().edit(*this)->bearers = found;
}

// A side goes aside with the beam along which it was drawn, unless somebody has moved the side as well. In a copy other
// beams may lie there.
void JoistSystem::followBearers() const {
  const Sketch& sketch = Sketch::of(*this);
  const auto flat = [](Vec v) { return Vec{v.x, v.y, 0}; };
  std::map<int, Curve> lines;
  bool isAstray = false;
  // The first pass compares with where things stood and collects the sides to move; the second
  // only notes where they stand afterwards.
  const auto look = [&](bool isAgain) {
    for (const Bearer& b : bearers) {
      const auto* beam = document().find<FamilyInstance>(b.elementId);
      const CurveElem* side = sketch.findCurve(b.tag);
      if (!beam || !beam->driver || !side || beam->driver->kind() != Curve::Kind::line ||
          side->curve->kind() != Curve::Kind::line)
        continue;
      // Heights are left out, so a bearer that only goes up or down moves no side.
      const Stood now{b.elementId,
                      {flat(beam->driver->from()), flat(beam->driver->to())},
                      flat(side->curve->from() + side->curve->to()) * 0.5};
      // A tag seen for the first time gets its present state as the former one too, so nothing
      // seems to have moved. For the others the old state comes out and the new one stays.
      const Stood before = std::exchange(stood_.try_emplace(b.tag, now).first->second, now);
      if (isAgain) continue;
      // If the middle of the side has moved too, or another beam bears it, the side is not taken
      // along.
      const bool isSame = before.bearerId == now.bearerId && near(before.own, now.own);
      const auto way = isSame ? before.bearer.wayTo(now.bearer) : std::nullopt;
      if (way) lines.emplace(b.tag, side->curve->transformed(*way));
      else
        isAstray |= distance(now.bearer.from, now.bearer.to) > geo::kShortCurve &&
                    Curve::line(now.bearer.from, now.bearer.to).closest(now.own).distance > kBeside;
    }
  };
  // Before the check below, so that undo also refreshes what is remembered. Otherwise the next
  // change would be measured from a state that is gone.
  look(false);
  if (!document().isModifiable()) return;
  // Noted again after the move, or the side's new middle would look next time as if a user had
  // moved it.
  if (!lines.empty() && moveSides(sketch, lines)) look(true);
  if (isAstray) bindToBearers();
}

// So far above the beam that runs there, seen from above.
Vec JoistSystem::raised(int tag, Vec at) const {
  for (const Bearer& b : bearers) {
    const auto* beam = b.tag == tag ? document().find<FamilyInstance>(b.elementId) : nullptr;
    if (!is3d || !beam || !beam->driver) continue;
    const Vec from = beam->driver->from(), way = beam->driver->to() - from;
    const double flat = way.x * way.x + way.y * way.y;
    if (flat < geo::kNear) continue;
    // The share of the way along the beam, from above. For a beam from (0, 0, 10) to (20, 0, 14)
    // and a point at x = 5 this is 100 / 400 = 0.25, so z is 11, and the elevation is added to
    // that. Beyond the ends the slope goes on.
    const double t = ((at.x - from.x) * way.x + (at.y - from.y) * way.y) / flat;
    const double z = beam->driver->kind() == Curve::Kind::line ? from.z + t * way.z : beam->driver->closest(at).point.z;
    return {at.x, at.y, z + elevation};
  }
  return at;
}

// --- its lines

static double widthOf(const ADocument& document, ElementId typeId) {
  const auto* type = document.find<FamilySymbol>(typeId);
  const geo::RepPtr shape = type ? type->getRep() : nullptr;
  geo::Extent box;
  if (shape) box.add(*shape);
  return box.isEmpty() ? 0 : box.max.y - box.min.y;
}

static Spacing spacingOf(const JoistSystem& s, double low) {
  using enum SpacingRuleLayout;
  using enum BeamSystemJustifyType;
  Spacing spacing;
  switch (s.layoutRule) {
    case BeamLayout::FixedNumber:
      // So many lines between two borders leave one gap more: 4 beams make 5 gaps.
      spacing.number = s.numberOfLines + 1;
      return spacing;
    case BeamLayout::MaximumSpacing:
      spacing.layout = MaximumSpacing, spacing.distance = s.maximumSpacing;
      return spacing;
    case BeamLayout::FixedDistance:
      spacing.distance = s.fixedSpacing;
      break;
    case BeamLayout::ClearSpacing:
      spacing.distance = s.clearSpacing + widthOf(s.document(), s.beamTypeId);
  }
  spacing.layout = FixedDistance;
  spacing.justification = s.justification == Center ? SpacingRuleJustification::Center
                          : s.justification == End  ? SpacingRuleJustification::End
                                                    : SpacingRuleJustification::Beginning;
  // The lowest point may lie below the origin of the layout: with low at -3 the offset is 3, which
  // leads back up to height 0.
  if (s.justification == DirectionLine) spacing.offset = -low;  // that is where the layout begins
  return spacing;
}

namespace {
struct Side {  // of the outline, in the layout
  Vec2 from, to;
  const CurveElem* curve;
};
struct Cut {
  double x;
  int tag;
};
}  // namespace

// Sides count from their lower end up to, not including, the upper one: a line through a corner meets both or none.
static std::vector<Cut> cutAt(double y, const std::vector<Side>& sides, const Frame& layout) {
  std::vector<Cut> cuts;
  for (const Side& s : sides) {
    // With a corner at 5 and a line at 5, the side from 0 to 5 does not count and the one from 5
    // to 10 does, so the border is crossed once. Level sides never count, which also keeps the
    // division below from dividing by zero.
    if ((s.from.v <= y) == (s.to.v <= y)) continue;
    double x = s.from.u + (s.to.u - s.from.u) * (y - s.from.v) / (s.to.v - s.from.v);
    const Curve& curve = *s.curve->curve;
    if (curve.kind() != Curve::Kind::line) {  // between the ends of the chord
      double a = curve.closest(layout.at(s.from)).parameter, b = curve.closest(layout.at(s.to)).parameter;
      const auto heightAt = [&](double t) { return layout.in(curve.at(t).point).v - y; };
      const bool isBelow = heightAt(a) <= 0;
      // Halves the stretch between a and b 60 times. a stays on the side of the line where it
      // began and b on the other, so the crossing remains between them.
      for (int i = 0; i < 60; ++i) ((heightAt((a + b) / 2) <= 0) == isBelow ? a : b) = (a + b) / 2;
      x = layout.in(curve.at((a + b) / 2).point).u;
    }
    cuts.push_back({x, s.curve->tag});
  }
  // In this order the cuts go in and out of the outline by turns, which layOut relies on.
  std::sort(cuts.begin(), cuts.end(), [](const Cut& a, const Cut& b) { return a.x < b.x; });
  return cuts;
}

std::vector<JoistSystem::Stretch> JoistSystem::layOut(int& firstLine) const {
  const SketchPlan plan = Sketch::of(*this).getPlan();
  const Frame layout = getLayout();
  std::vector<Side> sides;
  double low = 1e300, high = -1e300;
  eachRing(plan.regions, [&](const geo::Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // The index wraps, so the last side leads back to the first point.
      const auto at = [&](std::size_t k) { return layout.in(plan.plane.at(ring[k % ring.size()].at)); };
      sides.push_back({at(i), at(i + 1), plan.curves[std::size_t(ring[i].label)]});
      low = std::min(low, sides.back().from.v), high = std::max(high, sides.back().from.v);
    }
  });
  const auto lines = spacingOf(*this, low).lay(low, high, kMostLines);
  if (!lines) throw ElementFailure(BuiltInFailures::BeamSystemFailures::BeamSystemHasTooManyBeams);
  std::vector<Stretch> all;
  bool isFirst = true;
  for (const Spacing::Line& line : *lines) {
    if (line.at <= low + geo::kNear || line.at >= high - geo::kNear) continue;  // the border bears no beam
    // The first line that is kept, not the first that was laid. If none is kept, the caller's
    // number stays as it was.
    if (std::exchange(isFirst, false)) firstLine = line.number;
    const std::vector<Cut> cuts = cutAt(line.at, sides, layout);
    // Cuts pair up as in and out. An outline from 0 to 20 with a hole from 8 to 12 gives cuts 0,
    // 8, 12 and 20, hence piece 0 from 0 to 8 and piece 1 from 12 to 20. A piece too short for a
    // beam still uses up its number, so those after it keep theirs.
    for (std::size_t i = 0; i + 1 < cuts.size(); i += 2)
      if (cuts[i + 1].x - cuts[i].x > geo::kShortCurve)
        all.push_back({{line.number, int(i / 2)},
                       evenLine(raised(cuts[i].tag, layout.at({cuts[i].x, line.at})),
                                raised(cuts[i + 1].tag, layout.at({cuts[i + 1].x, line.at}))),
                       beamTypeId,
                       StructuralInstanceUsage::Joist});
  }
  return all;
}

double JoistSystem::getSpacing() const {
  const std::vector<const HeldBeam*> beams = getBeams();
  const Frame layout = getLayout();
  std::vector<double> heights;
  for (const HeldBeam* b : beams)
    if (b->driver) heights.push_back(layout.in(b->driver->from()).v);
  std::sort(heights.begin(), heights.end());
  // Pieces of one line share a height and are passed over: 2, 2, 4 and 6 give 2. With fewer than
  // two lines there is no spacing, and the result is 0.
  for (std::size_t i = 1; i < heights.size(); ++i)
    if (heights[i] - heights[i - 1] > geo::kNear) return heights[i] - heights[i - 1];
  return 0;
}

// --- its beams

// Another rule counts from elsewhere. Its first line takes the beams of the first one before.
void JoistSystem::recount(int first) const {
  const int rule = int(layoutRule) * 10 + int(justification);
  if (rule == countedBy && first == firstLine) return;
  // Only another rule shifts the numbers. Under the same rule a new first line means that the
  // outline has changed, and the beams keep their lines. If the first line was 0 and is now 3, all
  // places go up by 3.
  if (countedBy && rule != countedBy && first != firstLine) renumber(std::int64_t(first) - firstLine);
  const auto own = document().edit(*this);
  own->countedBy = rule, own->firstLine = first;
}

// All that users have given no other type take the new one.
void JoistSystem::renewTypes() const {
  if (laidTypeId == beamTypeId) return;
  // A beam that still has the type laid last is taken as unchanged by users. These beams are not
  // locked, so layBeams would leave their types alone.
  for (const HeldBeam* b : getBeams())
    if (b->typeId == laidTypeId && document().find(beamTypeId)) document().edit(*b)->typeId = beamTypeId;
  document().edit(*this)->laidTypeId = beamTypeId;
}

void JoistSystem::regenerate(ADocument& document) const {
  // First, as it may move the sides that layOut reads.
  followBearers();
  if (!document.isModifiable()) return;  // undo and files bring back the beams as they were
  int first = firstLine;
  std::vector<Stretch> stretches = layOut(first);
  // Before layBeams, which matches beams by place: with the old numbers beams would be lost or
  // laid anew.
  recount(first);
  renewTypes();
  layBeams(std::move(stretches));
}

// --- what users read and set of it

static bool getIs3d(const JoistSystem& s) { return s.is3d; }
static std::string getNameOfBeamType(const JoistSystem& s) {
  const Element* type = s.document().find(s.beamTypeId);
  return type ? type->getName() : "";
}
void JoistSystem::properties(Properties<JoistSystem>& p) {
  // Set through set3d, so that the bearers are looked up again. The two below have no setter.
  p.add<&getIs3d, &JoistSystem::set3d>(BuiltInParameter::BEAM_SYSTEM_3D_PARAM);
  p.add<&JoistSystem::getSpacing>(BuiltInParameter::JOIST_SYSTEM_SPACING_PARAM);
  p.add<&getNameOfBeamType>(BuiltInParameter::JOIST_SYSTEM_NEW_BEAM_TYPE_NO_FAM_NAME_PARAM);
}

}  // namespace Vantrel::Engine
