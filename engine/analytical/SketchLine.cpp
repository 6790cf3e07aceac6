/*
 * Shifts the straight edges of an analytical outline onto the walls or beams that run along under
 * them, or onto a datum plane, as the rule of each edge says. First a course seen from above is
 * found for each edge, then neighbouring courses are cut with each other to give the new corners.
 * AnalyticalSketchLine is the handle by which the rule of a single edge is read and set. It holds
 * just the ids and the tag, and looks up the model whenever it is used.
 */
#include "engine/analytical/SketchLine.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/lying.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/extent.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {
struct Course {  // of a straight line, seen from above
  Vec2 at, way;
  std::vector<ElementId> elementIds{};  // under it
};
struct Under {  // a piece of a slab's edge
  ElementId elementId;
  Vec2 at, way;
  double aside;           // to the left of the edge
  geo::Interval covered;  // of its length
};
}

// Needs the pieces sorted by their start, so that one running end is enough. Pieces 0 to 10, 5 to
// 12 and 20 to 25 give 10 + 2 + 5 = 17, and a piece inside an earlier one adds nothing.
static double coveredBy(std::vector<geo::Interval> pieces) {  // where they overlap, once
  std::ranges::sort(pieces, {}, &geo::Interval::from);
  double sum = 0, end = -1e300;
  for (const geo::Interval& p : pieces)
    if (p.to > end) sum += p.to - std::max(p.from, end), end = p.to;
  return sum;
}

// The nearest walls or beams that run along under the line. Those in one line, as from bay to bay, count together.
static std::optional<Course> courseUnder(const AnalyticalModel& model, const Curve& line) {
  const AnalyticalReach reach = AnalyticalReach::in(model.document());
  Framework& framework = model.document().overview<Framework>();
  const Vec from = line.from(), to = line.to();
  const Vec2 way = flat(unit(to - from));
  std::vector<ElementId> near;
  geo::Extent box;
  box.add(line);
  const Vec by{reach.across, reach.across, reach.up};
  framework.eachNear({box.min - by, box.max + by}, [&](ElementId id, const Bone& bone) {
    if ((bone.kind == BoneKind::Beam || bone.kind == BoneKind::Wall) && bone.line.kind() == Curve::Kind::line)
      near.push_back(id);
  });
  // Ascending ids make the choice repeatable: of two bearers equally far away, the one with the
  // lower id wins below.
  std::sort(near.begin(), near.end());
  std::vector<Under> all;
  for (const ElementId id : near) {
    const Element* e = model.document().find(id);
    const AnalyticalModel* other = e ? AnalyticalModel::of(*e) : nullptr;
    if (!other || !other->isEnabled()) continue;
    const std::optional<Bone> bone = boneOf(*e);
    // A beam counts where the framework has put it after joining, a wall where its own model says
    // it lies.
    const Curve under = bone->kind == BoneKind::Beam ? framework.find(id)->line : lieAsSaid(*e, *bone, *other).line;
    const double top = bone->kind == BoneKind::Beam ? under.from().z : bone->top;
    const Vec2 its = flat(unit(under.to() - under.from())), at = flat(under.from());
    // The cross product of two level unit directions is the sine of their angle, so about half a
    // degree is still parallel. The height may differ by the upward reach.
    if (std::abs(cross(way, its)) > 0.01 || std::abs(top - from.z) > reach.up + geo::kNear) continue;
    // The sign is turned for a bearer that runs the other way, so walls in one line get the same
    // value however they were drawn. Otherwise they would not be counted together.
    const double aside = cross(its, at - flat(from)) * (dot(way, its) < 0 ? -1 : 1);
    geo::Interval covered;
    for (const Vec end : {under.from(), under.to()})
      covered.add(std::clamp(dot(flat(end - from), way), 0.0, line.length()));
    if (std::abs(aside) < reach.across + geo::kNear && covered.size() > 0) all.push_back({id, at, its, aside, covered});
  }
  std::optional<Course> best;
  double least = 1e300;
  for (const Under& own : all) {
    // Only a strictly nearer one can replace the best so far.
    if (std::abs(own.aside) >= least) continue;
    Course course{own.at, own.way};
    std::vector<geo::Interval> covered;
    for (const Under& other : all)
      if (std::abs(other.aside - own.aside) < geo::kShortCurve)
        course.elementIds.push_back(other.elementId), covered.push_back(other.covered);
    // Those in one line must cover half the edge together. On an edge of 20, beams over 0 to 6 and
    // 6 to 12 cover 12 and pass, though neither would alone. A nearer wall that is too short gives
    // way to a longer one farther off.
    if (coveredBy(covered) < 0.5 * line.length()) continue;
    least = std::abs(own.aside), best = std::move(course);
  }
  return best;
}

// No course means that the edge has no new line: it is bent, nothing suitable lies under it, or
// its rule keeps it as drawn.
static std::optional<Course> courseOf(const AnalyticalModel& model, const Curve& line, const AxisRule& rule) {
  using enum AnalyticalProjectionType;
  if (line.kind() != Curve::Kind::line) return {};
  if (rule.isFree()) return courseUnder(model, line);
  if (rule.projection != DatumPlane) return {};
  const Vec way = unit(line.to() - line.from()), aside = cross({0, 0, 1}, way);
  const Vec from = projected(model.document(), line.from(), aside, rule);
  const Vec to = projected(model.document(), line.to(), aside, rule);
  // If both ends are projected to nearly the same point, there is no direction left to follow.
  return distance(from, to) > geo::kShortCurve ? std::optional(Course{flat(from), flat(unit(to - from))})
                                               : std::nullopt;
}

// Solves for the point on a that also lies on b. With a through (0, 0) along x and b through (5,
// 3) along y, the factor is 5 and the point (5, 0). Nearly parallel courses give nothing, as their
// meeting point would lie very far off.
static std::optional<Vec2> meeting(const Course& a, const Course& b) {
  const double across = cross(a.way, b.way);
  if (std::abs(across) < 0.01) return {};
  return a.at + a.way * (cross(b.at - a.at, b.way) / across);
}

// A corner lies where its two lines meet now. Beside a bent line, or one that goes on, it stays as near as it can.
void layOnBearers(const AnalyticalModel& model, std::vector<geo::CurveLoop>& outline) {
  for (geo::CurveLoop& loop : outline) {
    const std::size_t count = loop.curves.size();
    std::vector<std::optional<Course>> moved(count);
    bool any = false;
    for (std::size_t i = 0; i < count; ++i) {
      const int tag = i < loop.origins.size() ? loop.origins[i].curve : 0;
      moved[i] = courseOf(model, loop.curves[i], model.ruleOf(tag));
      any |= moved[i].has_value();
    }
    if (!any || count < 3) continue;
    // A straight edge that did not move still takes part with its own line, so that a moved
    // neighbour is cut with it. A bent one has no line to offer.
    const auto courseAt = [&](std::size_t i) -> std::optional<Course> {
      const Curve& c = loop.curves[i];
      if (moved[i]) return moved[i];
      if (c.kind() != Curve::Kind::line) return {};
      return Course{flat(c.from()), flat(unit(c.to() - c.from()))};
    };
    std::vector<Vec> corners;
    for (std::size_t i = 0; i < count; ++i) {
      // Corner i is the start of edge i, so it lies between that edge and the one before. For the
      // first corner, that is the last edge.
      const std::size_t before = (i + count - 1) % count;
      Vec at = loop.curves[i].from();
      const std::optional<Course> a = courseAt(before), b = courseAt(i);
      std::optional<Vec2> to = a && b ? meeting(*a, *b) : std::nullopt;
      // Without a meeting point the corner drops square onto a moved course, by preference that of
      // the edge starting there. For a course through (0, 0.5) along x, the corner (7, 0) goes to
      // (7, 0.5).
      if (!to && (moved[before] || moved[i])) {
        const Course& t = moved[i] ? *moved[i] : *moved[before];
        to = t.at + t.way * dot(flat(at) - t.at, t.way);
      }
      // Only the plan position changes, the height stays.
      if (to) at.x = to->u, at.y = to->v;
      corners.push_back(at);
    }
    geo::CurveLoop laid{{}, loop.origins};
    for (std::size_t i = 0; i < count; ++i) {
      const Vec from = corners[i], to = corners[(i + 1) % count];
      // An edge that would become too short stops the loop, and the count below then differs. So
      // the outline is replaced as a whole or left as it was, never half moved.
      if (distance(from, to) <= geo::kShortCurve) break;
      laid.curves.push_back(stretched(loop.curves[i], from, to));
    }
    if (laid.curves.size() == count) loop = std::move(laid);
  }
}

// --- one of them

AnalyticalSketchLine::AnalyticalSketchLine(const AnalyticalModel& model, int tag)
    : document_(&model.document()),
      modelId_(model.id()),
      tag_(tag) {}

std::vector<AnalyticalSketchLine> AnalyticalSketchLine::listOf(const AnalyticalModel& model) {
  std::vector<AnalyticalSketchLine> all;
  for (const geo::CurveLoop& loop : outlineOf(model.getElement()))
    for (const geo::Origin& o : loop.origins) all.emplace_back(model, o.curve);
  return all;
}

// Looked up anew each time, since the document may have been closed or the model deleted while
// somebody still holds this handle.
const AnalyticalModel& AnalyticalSketchLine::model() const {
  ADocument* document = document_.ptr();
  const auto* found = document ? document->find<AnalyticalModel>(modelId_) : nullptr;
  if (!found) throw InvalidOperationException("The analytical model is gone.");
  return *found;
}
template<class F> void AnalyticalSketchLine::change(F f) { document_.ptr()->edit(model())->changeRuleOf(tag_, f); }

// Gives the invalid id if the element has no sketch or the sketch has no curve with this tag.
ElementId AnalyticalSketchLine::getElementId() const {
  const Sketch* sketch = Sketch::findOf<Sketch>(model().getElement(), 0);
  const CurveElem* drawn = sketch ? sketch->findCurve(tag_) : nullptr;
  return drawn ? drawn->id() : ElementId();
}
bool AnalyticalSketchLine::looks() const { return model().ruleOf(tag_).isFree(); }
// Back to the default rule, which also drops a chosen datum. setAlignment relies on this default
// being the one that looks for bearers.
void AnalyticalSketchLine::look() {
  change([](AxisRule& r) { r = {}; });
}
// Searches again on the element's own outline instead of remembering the last result. Empty if the
// line does not look, is bent, or finds nobody.
std::vector<ElementId> AnalyticalSketchLine::getFound() const {
  if (looks())
    for (const geo::CurveLoop& loop : outlineOf(model().getElement()))
      for (std::size_t i = 0; i < loop.curves.size(); ++i)
        if (loop.origins[i].curve == tag_ && loop.curves[i].kind() == Curve::Kind::line)
          if (const std::optional<Course> track = courseUnder(model(), loop.curves[i])) return track->elementIds;
  return {};
}
AnalyticalAlignmentMethod AnalyticalSketchLine::getAlignment() const {
  return looks() ? AnalyticalAlignmentMethod::AutoDetect : AnalyticalAlignmentMethod::Projection;
}
AnalyticalProjectionType AnalyticalSketchLine::getProjection() const { return model().ruleOf(tag_).projection; }
ElementId AnalyticalSketchLine::getDatum() const { return model().ruleOf(tag_).datumId; }

bool AnalyticalSketchLine::isAlignmentValid(AnalyticalAlignmentMethod method) const {
  return method == AnalyticalAlignmentMethod::AutoDetect || method == AnalyticalAlignmentMethod::Projection;
}
bool AnalyticalSketchLine::isProjectionValid(AnalyticalProjectionType type) const {
  using enum AnalyticalProjectionType;
  return type == AutoDetect || type == SketchCurve || type == DatumPlane;
}
bool AnalyticalSketchLine::isDatumValid(ElementId id) const {  // a grid, or a plane that stands upright
  const Element* datum = model().document().find(id);
  // What belongs to a view is turned down, even if it has a plane.
  const std::optional<geo::Frame> plane = datum && datum->ownerViewId == ElementId() ? datum->getPlane() : std::nullopt;
  // The normal of an upright plane is level, so its z is 0, while a level's is 1. Up to 0.5 lets a
  // plane lean 30 degrees.
  return plane && std::abs(plane->z().z) < 0.5;
}
void AnalyticalSketchLine::setAlignment(AnalyticalAlignmentMethod method) {
  if (!isAlignmentValid(method)) throw ArgumentException("Lines of a sketch are not aligned so.", "alignmentMethod");
  // Nothing is touched if the method stays, so a datum chosen earlier survives. A change to
  // projection starts with the line as sketched.
  if (method == getAlignment()) return;
  if (method == AnalyticalAlignmentMethod::AutoDetect) return look();
  setProjection(AnalyticalProjectionType::SketchCurve);
}
void AnalyticalSketchLine::setProjection(AnalyticalProjectionType type) {
  if (!isProjectionValid(type)) throw ArgumentException("Lines of a sketch are not projected so.", "projectionType");
  // The datum is kept only if the type stays the same, so no old one lingers behind another
  // projection.
  change([&](AxisRule& r) { r = {type, type == r.projection ? r.datumId : ElementId(), r.looks}; });
}
void AnalyticalSketchLine::setDatum(ElementId id) {
  if (!isDatumValid(id)) throw ArgumentException("The line cannot be projected onto this plane.", "datumPlaneId");
  // Sets the projection along with the datum, so setProjection need not be called first.
  change([&](AxisRule& r) { r = {AnalyticalProjectionType::DatumPlane, id, r.looks}; });
}

}  // namespace Vantrel::Engine
