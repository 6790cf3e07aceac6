/*
 * Holds the curves from which an element is made and turns them into loops. Each curve points to
 * its sketch by sketchId and is numbered by tag; getCurves() collects them in that order, and
 * getRows() and getPlan() build on it. getRows() chains them as drawn, open or closed, while
 * getPlan() demands closed loops in one plane and works out outlines and holes. Curves that do not
 * allow this end in an ElementFailure.
 */
#include "engine/sketches/Sketch.h"
#include "engine/document/FailureMessage.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Frame;
using Failures = BuiltInFailures::SketchFailures;

void SketchBase::throwMissing() { throw InvalidOperationException("The element has lost its sketch."); }

void SketchBase::take(CurveElem& made, const Curve& curve) const {
  made.curve = curve;
  made.sketchId = id();
  // Counted up before use: the first curve gets 1, and 0 is left for curves of no sketch.
  made.tag = ++document().edit(*this)->lastTag;
}

void SketchBase::adopt(const CurveElem& drawn) const {
  const Edit<CurveElem> own = document().edit(drawn);
  own->planeId = {};
  take(*own, *drawn.curve);
}
void SketchBase::release(const CurveElem& drawn) const {
  const std::optional<Frame> plane = geo::planeOf({&*drawn.curve, 1}, {});
  const Edit<CurveElem> own = document().edit(drawn);
  own->sketchId = {};
  own->tag = 0;
  if (plane) own->planeId = SketchPlane::create(document(), *plane);
}

std::vector<const CurveElem*> SketchBase::getCurves() const {
  std::vector<const CurveElem*> all = document().users<&CurveElem::sketchId>(id());
  // Callers dereference curve without a test, which holds because those without a shape are
  // dropped here.
  std::erase_if(all, [](const CurveElem* c) { return !c->curve; });
  std::stable_sort(all.begin(), all.end(), [](const CurveElem* a, const CurveElem* b) { return a->tag < b->tag; });
  return all;
}
const CurveElem* SketchBase::findCurve(int tag) const {
  const std::vector<const CurveElem*> all = getCurves();
  const auto found = std::find_if(all.begin(), all.end(), [&](const CurveElem* c) { return c->tag == tag; });
  return found == all.end() ? nullptr : *found;
}

static std::vector<Curve> drawnBy(const std::vector<const CurveElem*>& elements) {
  std::vector<Curve> curves;
  for (const CurveElem* c : elements) curves.push_back(*c->curve);
  return curves;
}

static CurveLoop walked(const geo::Chain& chain, const std::vector<const CurveElem*>& elements) {
  CurveLoop loop;
  for (const geo::Step& s : chain.steps) {
    const CurveElem& e = *elements[std::size_t(s.curve)];
    // A whole circle is unbound; it is bound over its full range, so that the loop has a start and
    // an end.
    const Curve bound = e.curve->isBound() ? *e.curve : e.curve->bound(e.curve->start(), e.curve->end());
    loop.curves.push_back(s.back ? bound.reversed() : bound);
    loop.origins.push_back({{}, e.tag});
  }
  return loop;
}

std::vector<CurveLoop> SketchBase::getRows() const {
  const std::vector<const CurveElem*> elements = getCurves();
  const geo::Chains chains = geo::chainsOf(drawnBy(elements));
  if (chains.forked || chains.all.empty()) throw ElementFailure(Failures::InvalidSketchPath3d);
  std::vector<CurveLoop> all;
  for (const geo::Chain& chain : chains.all) all.push_back(walked(chain, elements));
  return all;
}

// --- sketches

ElementId Sketch::create(const Element& user, const SketchPlane& plane, int number) {
  const auto made = user.document().add<Sketch>();
  made->userId = user.id();
  made->planeId = plane.id();
  made->number = number;
  return made->id();
}

const SketchPlane* Sketch::getSketchPlane() const { return document().find<SketchPlane>(planeId); }

static std::optional<Frame> planeUnder(const std::vector<Curve>& curves, const Sketch& sketch) {
  const SketchPlane* plane = sketch.getSketchPlane();
  return geo::planeOf(curves, plane ? *plane->getPlane() : Frame());
}

SketchPlan Sketch::getPlan() const {
  SketchPlan plan{{}, getCurves(), {}, {}};
  const std::vector<Curve> curves = drawnBy(plan.curves);
  if (curves.empty()) throw ElementFailure(Failures::NoLoopsError);
  const std::optional<Frame> plane = planeUnder(curves, *this);
  if (!plane) throw ElementFailure(Failures::InvalidSketchError);
  plan.plane = *plane;
  const geo::Chains chains = geo::chainsOf(curves);
  if (chains.forked) throw ElementFailure(Failures::LoopIntersectError);

  geo::Arrangement drawing;
  std::vector<int> chainOf(curves.size());
  std::vector<bool> clockwise;
  std::size_t corners = 0, kept = 0;
  double length = 0, keptLength = 0;
  for (const geo::Chain& chain : chains.all) {
    if (!chain.closed) throw ElementFailure(Failures::OpenLoopError);
    geo::Ring ring;
    for (const geo::Step& s : chain.steps) {
      chainOf[std::size_t(s.curve)] = int(clockwise.size());
      std::vector<geo::Vec> chords = curves[std::size_t(s.curve)].tessellate();
      if (s.back) std::reverse(chords.begin(), chords.end());
      // The last point is left out, since the next curve begins there: five points add four sides.
      // Each side is labelled with its curve.
      for (std::size_t i = 0; i + 1 < chords.size(); ++i) ring.push_back({plane->in(chords[i]), s.curve});
    }
    clockwise.push_back(geo::area(ring) < 0);
    corners += ring.size();
    length += lengthAround(ring);
    drawing.add(ring, geo::Arrangement::first);
  }
  // Odd counts are filled: a loop within a loop makes a hole, and a third within that is filled
  // again.
  plan.regions = drawing.regions([](int inside, int) { return inside % 2 != 0; });

  const auto take = [&](const geo::Ring& ring, bool isHole) {
    // Summed up to compare with what was drawn. Two equal squares on top of each other draw 8
    // corners but leave none, since an even count is not filled. The length may fall short by 2 *
    // kNear per corner, as a corner shifted by kNear can shorten both its sides.
    kept += ring.size();
    keptLength += lengthAround(ring);
    // The first label leads through chainOf to the whole chain, whose true curves replace the
    // chords. That fits only if rings are the loops as drawn, which the check at the end enforces.
    const auto number = std::size_t(chainOf[std::size_t(ring[0].label)]);
    const CurveLoop loop = walked(chains.all[number], plan.curves);
    // An outer loop must run counterclockwise: clockwise false equals isHole false and it is kept,
    // while true is reversed. For a hole it is the clockwise one that is kept.
    plan.profiles.back().push_back(clockwise[number] == isHole ? loop : loop.reversed());
  };
  for (const geo::Region& r : plan.regions) {
    plan.profiles.emplace_back();
    take(r.outer, false);
    for (const geo::Ring& hole : r.holes) take(hole, true);
  }
  // Where loops cross, touch or cover each other, regions have other corners than were drawn, or shorter borders.
  if (kept != corners || keptLength < length - 2 * geo::kNear * double(corners))
    throw ElementFailure(Failures::LoopIntersectError);
  return plan;
}

std::vector<CurveLoop> Sketch::getCurveLoops() const {
  // getRows() comes first, so an empty or forked sketch fails as a path does. A single open row is
  // enough for all to be returned as drawn.
  std::vector<CurveLoop> all = getRows();
  if (std::any_of(all.begin(), all.end(), [](const CurveLoop& l) { return l.isOpen(); })) return all;
  all.clear();
  for (std::vector<CurveLoop>& profile : getPlan().profiles)
    for (CurveLoop& loop : profile) all.push_back(std::move(loop));
  return all;
}

// When its user was taken elsewhere, the curves are there already: it gets a plane of its own.
void Sketch::regenerate(ADocument& document) const {
  const SketchPlane* plane = getSketchPlane();
  const std::vector<Curve> curves = drawnBy(getCurves());
  if (!plane ||
      std::all_of(curves.begin(), curves.end(), [&](const Curve& c) { return liesIn(c, *plane->getPlane()); }))
    return;
  const std::optional<Frame> there = planeUnder(curves, *this);
  if (!there) throw ElementFailure(Failures::InvalidSketchError);
  // leaveFor() may move the plane in place and return the same id; then there is nothing to change
  // here.
  if (const ElementId own = plane->leaveFor(*there); own != planeId) document.edit(*this)->planeId = own;
}

// --- paths

ElementId Path3d::create(const Element& user, int number) {
  const auto made = user.document().add<Path3d>();
  made->userId = user.id();
  made->number = number;
  return made->id();
}

void eachCurveOn(const SketchPlane& plane, FunctionRef<void(const CurveElem&)> f) {
  const ADocument& document = plane.document();
  // adopt() clears planeId, so a curve that it took into a sketch is met only through that sketch
  // and not twice.
  for (const CurveElem* c : document.users<&CurveElem::planeId>(plane.id()))
    if (c->curve) f(*c);
  for (const Sketch* s : document.users<&Sketch::planeId>(plane.id()))
    for (const CurveElem* c : s->getCurves()) f(*c);
}

}  // namespace Vantrel::Engine
