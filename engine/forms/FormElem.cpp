/*
 * Brings the profiles of a conceptual form into agreement and makes its solids from them. Curves
 * of different profiles belong together by equal tags: numberCurves gives the tags out, getShapes
 * turns and reverses loops so that equal tags meet, and draw writes a shape back into a sketch tag
 * by tag. On regeneration, locked profiles are redrawn from their master. Solids are lofted from
 * what getShapes returns, along a path if there is one, while a revolving form turns its single
 * profile about an axis. Changes go through document().edit, from const methods too.
 */
#include "engine/forms/FormElem.h"
#include "engine/elements/Properties.h"
#include "engine/forms/FormDrawing.h"
#include "engine/forms/RevolutionElem.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/graphics.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Vec;

// --- its sketches

std::vector<const Path3d*> FormElem::getProfiles() const {
  // Path and axis have negative numbers and are left out here. A profile index elsewhere in this
  // class is a position in this sorted list.
  std::vector<const Path3d*> all;
  for (const SketchBase* s : document().users<&SketchBase::userId>(id()))
    if (const Path3d* profile = cast<Path3d>(s); profile && profile->number >= 0) all.push_back(profile);
  std::sort(all.begin(), all.end(), [](const Path3d* a, const Path3d* b) { return a->number < b->number; });
  return all;
}
int FormElem::getProfileCount() const { return int(getProfiles().size()); }
void FormElem::requireProfile(int profile) const {
  if (profile < 0 || profile >= getProfileCount())
    throw Tarsil::Exceptions::ArgumentOutOfRangeException("profileIndex", "The form has no such profile.");
}
std::vector<const CurveElem*> FormElem::getPathCurves() const {
  const Path3d* path = SketchBase::findOf<Path3d>(*this, kPath);
  return path ? path->getCurves() : std::vector<const CurveElem*>();
}
// A profile without any curves counts as reference-only too, since all_of holds for an empty list.
bool FormElem::isReferenceOnlyProfile(int profile) const {
  requireProfile(profile);
  const std::vector<const CurveElem*> curves = getProfiles()[std::size_t(profile)]->getCurves();
  return std::all_of(curves.begin(), curves.end(), [](const CurveElem* c) { return cast<FollowingCurve>(c); });
}

// --- how profiles correspond

static int tagOf(const CurveLoop& loop, std::size_t curve) { return loop.origins[curve % loop.origins.size()].curve; }
// Curves and origins turn by the same amount, because a curve finds its tag at its own position
// among the origins. Meant for closed loops: an open row would be torn apart.
static void beginWith(CurveLoop& loop, std::size_t curve) {
  std::rotate(loop.curves.begin(), loop.curves.begin() + std::ptrdiff_t(curve), loop.curves.end());
  std::rotate(loop.origins.begin(), loop.origins.begin() + std::ptrdiff_t(curve), loop.origins.end());
}
// Gives a closed loop a start that does not depend on how its sketch was drawn: tags 5, 3, 4
// become 3, 4, 5.
static void beginWithLeastTag(CurveLoop& loop) {
  std::size_t least = 0;
  for (std::size_t i = 1; i < loop.curves.size(); ++i)
    if (tagOf(loop, i) < tagOf(loop, least)) least = i;
  beginWith(loop, least);
}
// Whether a loop runs the other way round than the one before it. Equal tags tell; else its sides do.
static bool runsAgainst(const CurveLoop& loop, const CurveLoop& before) {
  const std::size_t last = loop.curves.size() - 1;
  if (loop.isOpen()) {
    // Tags 3, 2, 1 after 1, 2, 3: the last one equals the first of the row before, so this row
    // runs backwards.
    if (last > 0 && tagOf(loop, 0) != tagOf(before, 0) && tagOf(loop, last) == tagOf(before, 0)) return true;
    const auto way = [](const CurveLoop& l) { return l.curves.back().to() - l.curves[0].from(); };
    // The way from end to end decides only where the first tags differ, or for a single curve,
    // whose tag reads the same from both sides.
    return (last == 0 || tagOf(loop, 0) != tagOf(before, 0)) && dot(way(loop), way(before)) < 0;
  }
  // Takes three curves in both loops: with two, the second is also the last, and its tag would fit
  // either way round. Both loops begin with their least tag by now, so 1, 4, 3, 2 after 1, 2, 3, 4
  // has tag 2 at its end and runs against it.
  if (last > 1 && before.curves.size() > 2 && tagOf(loop, 0) == tagOf(before, 0)) {
    if (tagOf(loop, 1) == tagOf(before, 1)) return false;
    if (tagOf(loop, last) == tagOf(before, 1)) return true;
  }
  return dot(areaVector(loop), areaVector(before)) < 0;
}

// Each loop is compared with the one of the preceding profile as already corrected, so the
// direction of the first profile carries through to the last. A loop with no counterpart there
// keeps its own direction.
std::vector<FormElem::Profile> FormElem::getShapes() const {
  std::vector<Profile> all;
  for (const Path3d* profile : getProfiles()) {
    Profile shape = profile->getRows();
    for (std::size_t i = 0; i < shape.size(); ++i) {
      CurveLoop& loop = shape[i];
      if (!loop.isOpen()) beginWithLeastTag(loop);
      if (all.empty() || i >= all.back().size() || !runsAgainst(loop, all.back()[i])) continue;
      loop = loop.reversed();
      // Reversing moves the least tag away from the front, so the start has to be found again.
      if (!loop.isOpen()) beginWithLeastTag(loop);
    }
    all.push_back(std::move(shape));
  }
  return all;
}

static Vec middleOfCorners(const CurveLoop& loop) {
  Vec sum;
  for (const Curve& c : loop.curves) sum += c.from();
  return sum / double(loop.curves.size());
}

// The curve of a loop to begin with, so that corners lie as near to those of another one as they can.
static std::size_t nearestStart(const CurveLoop& loop, const CurveLoop& like) {
  // Taking out the distance between the middles leaves only shape and turn to compare, however far
  // apart the profiles stand.
  const Vec over = middleOfCorners(loop) - middleOfCorners(like);
  const std::size_t count = loop.curves.size();
  std::size_t best = 0;
  double least = 1e300;
  for (std::size_t first = 0; first < count; ++first) {
    double away = 0;
    // With equal counts all corners are summed up; otherwise they cannot be paired, and the first
    // corner alone decides. For a unit square begun one corner later than the other, starts 0 to 3
    // give 4, 5.66, 4 and 0, so 3 wins.
    for (std::size_t i = 0; i < (count == like.curves.size() ? count : 1); ++i)
      away += distance(loop.curves[(first + i) % count].from(), like.curves[i].from() + over);
    // The margin keeps the earliest start among equally good ones, so rounding does not change the
    // choice.
    if (away < least - geo::kNear) least = away, best = first;
  }
  return best;
}

// Tags of a new profile mean nothing yet in relation to the one before, so loops are paired by
// size and then aligned by geometry alone. Numbers run on through all loops: an outline of four
// curves and a hole of three get 1 to 4 and 5 to 7, and lastTag becomes 7.
void FormElem::numberCurves(int profile) const {
  const Path3d& sketch = *getProfiles().at(std::size_t(profile));
  std::vector<Profile> shapes = getShapes();
  Profile& shape = shapes.at(std::size_t(profile));
  const auto size = [](const CurveLoop& l) { return l.isOpen() ? l.length() : length(areaVector(l)); };
  // The largest loop comes first, which puts an outline before its holes. Loops of nearly equal
  // size stay in their order.
  std::stable_sort(shape.begin(), shape.end(), [&](auto& a, auto& b) { return size(a) > size(b) + geo::kNear; });
  int tag = 0;
  std::vector<std::pair<const CurveElem*, int>> tags;
  for (std::size_t i = 0; i < shape.size(); ++i) {
    CurveLoop& loop = shape[i];
    if (profile > 0 && i < shapes[std::size_t(profile) - 1].size()) {
      const CurveLoop& before = shapes[std::size_t(profile) - 1][i];
      const bool against = loop.isOpen() ? dot(loop.curves.back().to() - loop.curves[0].from(),
                                               before.curves.back().to() - before.curves[0].from()) < 0
                                         : dot(areaVector(loop), areaVector(before)) < 0;
      if (against) loop = loop.reversed();
      if (!loop.isOpen()) beginWith(loop, nearestStart(loop, before));
    }
    for (std::size_t k = 0; k < loop.curves.size(); ++k) tags.emplace_back(sketch.findCurve(tagOf(loop, k)), ++tag);
  }
  // Written only after all curves are found: findCurve looks them up by their old tags, which new
  // ones given out earlier could duplicate.
  for (const auto& [curve, number] : tags)
    if (curve->tag != number) document().edit(*curve)->tag = number;
  document().edit(sketch)->lastTag = tag;
}

// Makes the sketch equal to the shape while keeping the curve elements whose tags recur, so that
// what refers to them still finds them. Missing tags are drawn, and those that the shape lacks are
// removed. An index past the last profile creates a new sketch.
void FormElem::draw(int profile, const Profile& shape) const {
  const std::vector<const Path3d*> all = getProfiles();
  const Path3d& sketch = profile < int(all.size()) ? *all[std::size_t(profile)]
                                                   : document().at<Path3d>(Path3d::create(*this, profile));
  std::map<int, const CurveElem*> drawn;
  for (const CurveElem* c : sketch.getCurves()) drawn[c->tag] = c;
  int last = 0;
  for (const CurveLoop& loop : shape)
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      const int tag = tagOf(loop, i);
      last = std::max(last, tag);
      const auto there = drawn.find(tag);
      if (there == drawn.end()) {
        sketch.draw(loop.curves[i])->tag = tag;
        continue;
      }
      const Curve& now = *there->second->curve;
      const auto at = [](const Curve& c, double part) { return c.at(c.start() + (c.end() - c.start()) * part).point; };
      bool same = now.kind() == loop.curves[i].kind();
      // Both ends alone would not tell two arcs of different bulge apart, so a point between them
      // is compared as well. Curves that have not moved are not edited.
      for (const double part : {0.0, 0.3, 1.0}) same = same && near(at(now, part), at(loop.curves[i], part), 1e-8);
      if (!same) document().edit(*there->second)->curve = loop.curves[i];
      drawn.erase(there);
    }
  std::vector<ElementId> left;
  for (const auto& [tag, curve] : drawn) left.push_back(curve->id());
  if (!left.empty()) document().remove(left);
  // The highest tag in use, not the count: tags 1, 2, 5 give 5.
  if (sketch.lastTag != last) document().edit(sketch)->lastTag = last;
}
// Tags travel along in the origins of the loops, so the copied curves correspond to those they
// were copied from.
void FormElem::copyShape(int from, int to, const geo::Trf& by) const {
  Profile shape = getShapes().at(std::size_t(from));
  for (CurveLoop& loop : shape) loop = loop.transformed(by);
  draw(to, shape);
}

// --- what it is made of

// References may have turned the master since the others followed it: the way to them turns along.
static geo::Trf turnOfMaster(const FormElem& form) {
  if (!form.isReferenceOnlyProfile(form.masterProfile)) return {};  // whoever turns that one turns the steps, too
  const std::vector<FormElem::Profile> shapes = form.getShapes();
  const auto normalOf = [&](int profile) {
    const FormElem::Profile& shape = shapes[std::size_t(profile)];
    return shape.empty() ? Vec() : areaVector(shape[0]);
  };
  const Vec now = normalOf(form.masterProfile);
  // The first other profile with lines of its own still shows how the master lay when it was last
  // followed. The turn from its normal to that of the master is what the steps have missed.
  for (int i = 0; i < int(shapes.size()); ++i) {
    if (i == form.masterProfile || form.isReferenceOnlyProfile(i)) continue;
    const Vec before = normalOf(i);
    const double least = geo::kShortCurve * geo::kShortCurve;
    // Without a clear area, as in a straight row, there is no normal to turn by, and the steps
    // stay as they are.
    return length(before) > least && length(now) > least ? geo::shortestTurn(unit(before), unit(now)) : geo::Trf();
  }
  return {};
}
void FormElem::followMaster() const {
  // Steps are used only while there is one for each profile; otherwise an index would lead to the
  // wrong profile or none.
  if (!isLocked() || getProfileCount() != lockedSteps.size() || masterProfile >= lockedSteps.size()) return;
  // The steps must turn before profiles are copied, or the copies would stand off in the old
  // direction.
  if (const geo::Trf turn = turnOfMaster(*this); !turn.isNear({})) {
    const Edit<FormElem> own = document().edit(*this);
    for (XYZ& step : own->lockedSteps) step = geo::toXYZ(turn.vector(geo::toVec(step)));
  }
  // Steps count from a shared point, so the move is their difference: with steps 1 and 4 along an
  // axis and master 1, profile 0 is the master moved by -3. Reference-only profiles are left to
  // their own references.
  for (int i = 0; i < lockedSteps.size(); ++i)
    if (i != masterProfile && !isReferenceOnlyProfile(i))
      copyShape(masterProfile, i, geo::Trf::move(geo::toVec(lockedSteps[i]) - geo::toVec(lockedSteps[masterProfile])));
}
// Plane first, then master, so that the profiles are in place when the parent regenerates.
void FormElem::regenerate(ADocument& document) const {
  followPlane();
  followMaster();
  Parent::regenerate(document);
}

static CurveLoop rowOf(const Path3d& path) {
  const std::vector<CurveLoop> rows = path.getRows();
  if (rows.size() != 1) throw geo::GeometryError("A form follows one path.");
  return rows[0];
}
GenSweep::Solids FormElem::makeSolids() const {
  const std::vector<Profile> shapes = getShapes();
  if (const Path3d* path = SketchBase::findOf<Path3d>(*this, kPath)) return {geo::loftAlong(rowOf(*path), shapes)};
  // Diagonals are stored by tag but lofted by position in the first profile: with tags 1 to 4
  // outside and 5 to 7 in a hole, tag 6 becomes loop 1, curve 1. A tag that is not found there
  // adds nothing. Along a path they have no effect.
  std::vector<geo::Diagonal> crossing;
  for (const FormDiagonal& d : diagonals)
    for (std::size_t loop = 0; loop < shapes.at(0).size(); ++loop)
      for (std::size_t i = 0; i < shapes[0][loop].curves.size(); ++i)
        if (tagOf(shapes[0][loop], i) == d.curve) crossing.push_back({int(loop), int(i), d.fromEnd});
  return {geo::loft(shapes, crossing)};
}

void RevolveForm::transform(const geo::Trf& by) {
  Parent::transform(by);
  // A mirror turns the sense of rotation round, so the range is negated and its ends swapped: 0.5
  // to 2 becomes -2 to -0.5.
  if (by.mirrors()) startAngle = -std::exchange(endAngle, -startAngle);
}
GenSweep::Solids RevolveForm::makeSolids() const {
  const CurveLoop axis = rowOf(Path3d::of(*this, kAxis));
  const std::vector<Profile> shapes = getShapes();
  if (axis.curves.size() != 1 || !axis.isStraight()) throw geo::GeometryError("A revolution needs an axis.");
  if (shapes.size() != 1) throw geo::GeometryError("A revolution has one profile.");
  return {turnedAbout(axis.curves[0], shapes[0], startAngle, endAngle)};
}

bool FormElem::isOpen() const {
  // Volume is measured against area, so the limit grows with the form: it is a thickness, not a
  // fixed volume. No solids at all count as open too.
  return std::all_of(getSolids().begin(), getSolids().end(),
                     [](const geo::SolidPtr& s) { return s->mass().volume <= s->totalArea() * geo::kNear; });
}

// Besides its solid it has the curves of its profiles and their corners. Nobody sees them, but references lead there.
geo::RepPtr FormElem::getGeometry() const {
  // A copy, so that the extra nodes do not get into the geometry of the parent.
  const auto rep = std::make_shared<geo::Rep>(*Parent::getGeometry());
  const FormDrawing drawing(*this);
  const auto add = [&](const auto& shape, const geo::Reference& part) {
    rep->nodes.push_back({.shape = shape, .origin = part.name->face, .visible = false});
  };
  for (int i = 0; i < int(drawing.shapes.size()); ++i)
    for (const FormCorner& corner : drawing.cornersOf(i)) {
      add(drawing.pointOf(corner), drawing.referTo(corner));
      // No curve begins at the end of an open row, and curveFrom would read past the last one.
      if (!drawing.isEnd(corner)) add(drawing.curveFrom(corner), drawing.referToCurveFrom(corner));
    }
  return rep;
}

void FormElem::properties(Properties<FormElem>& p) {
  p.add<&FormElem::getTopOffset, &FormElem::setTopOffset>(BuiltInParameter::LOCKED_TOP_OFFSET);
  p.add<&FormElem::getBaseOffset, &FormElem::setBaseOffset>(BuiltInParameter::LOCKED_BASE_OFFSET);
}

// --- glass

bool XRayContext::isXRayingElement(const ADocument& document, ElementId id) {
  const auto* context = document.only<XRayContext>();
  return context && context->elementId == id;
}
// An invalid id clears an existing context but never creates one.
void XRayContext::setXRayingElement(ADocument& document, ElementId id) {
  const auto* context = document.only<XRayContext>();
  if (context) document.edit(*context)->elementId = id;
  else if (!(id == ElementId())) document.add<XRayContext>()->elementId = id;
}

}  // namespace Vantrel::Engine
