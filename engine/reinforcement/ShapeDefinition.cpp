/*
 * Checks a shape's definition, works out its parameters by their formulas, and bends the values
 * into a bar. A definition is either an arc or a chain of segments, and isArc decides which of the
 * two is checked and bent. The bend itself evaluates no formula, so values that follow from others
 * have to be completed before it, as getFirstValues does for the stored ones. A chain may then be
 * led out of its plane before it is cut into pieces.
 */
#include "engine/reinforcement/ShapeDefinition.h"

namespace Vantrel::Engine {

using geo::Vec;

constexpr int kMostSegments = 100;

ShapeDefinition::ShapeDefinition(int segments) {
  if (segments < 1 || segments > kMostSegments)
    throw ArgumentOutOfRangeException("numberOfSegments", "A shape has 1 to 100 segments.");
  // Four segments get three bends; isPossible refuses any other proportion.
  bySegments.segments.resize(segments);
  bySegments.vertices.resize(segments - 1);
}
ShapeDefinition::ShapeDefinition(RebarShapeDefinitionByArcType type) : isArc(true) { byArc.type = type; }

const ShapeParameter* ShapeDefinition::findParameter(ElementId id) const {
  for (const ShapeParameter& p : parameters)
    if (p.id == id) return &p;
  return nullptr;
}

bool SeveralPlanes::isPossible() const {
  // A duplicate needs a start or an end that joins it to the flat shape.
  return bendDiameter >= 0 && bendDiameter <= geo::kLongest && (hasStart || hasEnd || !hasDuplicate);
}

bool SegmentShape::isPossible() const {
  const int n = segments.size();
  if (n < 1 || n > kMostSegments || vertices.size() != n - 1) return false;
  const auto suit = [](const ShapeConstraints& constraints, auto fits) {
    return constraints.size() <= kMostSegments &&
           std::all_of(constraints.begin(), constraints.end(), [&](auto& c) { return c.isPossible() && fits(c); });
  };
  // With three segments only the middle one can be a half turn, with fewer none.
  for (int i = 0; i < n; ++i)  // a half turn has neighbours
    if (!suit(segments[i].constraints,
              [&](const ShapeConstraint& c) { return !c.isOfArcs() && (!c.isHalfTurn() || (i > 0 && i + 1 < n)); }))
      return false;
  for (const ShapeVertex& v : vertices)
    if (!isMember(v.turn) || !isMember(v.angle) || !suit(v.constraints, [](const ShapeConstraint& c) {
          return c.kind == ShapeConstraint::Radius || c.kind == ShapeConstraint::Diameter;
        }))
      return false;
  const auto isSegment = [&](int i, int end) { return i >= 0 && i < n && end >= -1 && end <= 1; };
  for (const ListeningDimension& d : listening)
    if (!isSegment(d.segment0, d.end0) || !isSegment(d.segment1, d.end1) || !(length(d.direction) > 1e-6) ||
        !(length(d.direction) < geo::kFarthest))
      return false;
  return true;
}

bool ShapeDefinition::isPossible() const {
  // Written as a negation so that NaN is refused too; negative values pass.
  for (const ShapeParameter& p : parameters)
    if (!(std::abs(p.value) <= geo::kLongest)) return false;
  return parameters.size() <= 1000 && (isArc ? byArc.isPossible() : bySegments.isPossible());
}

// --- values

ShapeValues ShapeDefinition::getFirstValues() const {
  ShapeValues values;
  for (const ShapeParameter& p : parameters) values.appendOne({p.id, p.value});
  complete(values);
  return values;
}

namespace {
// Not derived from std::exception, so hasCircles can tell a circle from a formula that fails for
// another reason.
struct InACircle {};

class Completion {
  const ShapeDefinition& shape_;
  ShapeValues& values_;
  Arr<ElementId> open_, done_;

  double valueOf(ElementId id) {
    const ShapeParameter* p = shape_.findParameter(id);
    // Goes depth first. With A = B * 2, B = C + 1 and C = 3, asking for A opens A, then B, reads
    // 3, sets B to 4 and A to 8. Nothing leaves open_, so done_ has to be looked at first: an id
    // on open_ alone is still being worked out, and meeting it again means a circle.
    if (p && !p->formula.empty() && !isInArr(done_, id)) {
      if (isInArr(open_, id)) throw InACircle();
      open_.appendOne(id);
      const ParameterValue value = evaluate(p->formula,
                                            [&](ElementId other) { return ParameterValue(valueOf(other)); });
      set(values_, id, std::get<double>(value));
      done_.appendOne(id);
    }
    const double* known = find(values_, id);
    // Without a formula a given value goes before the stored one; an unknown parameter counts as
    // 0.
    return known ? *known : p ? p->value : 0;
  }
public:
  Completion(const ShapeDefinition& shape, ShapeValues& values) : shape_(shape), values_(values) {}
  void run() {
    for (const ShapeParameter& p : shape_.parameters)
      if (!p.formula.empty()) valueOf(p.id);
  }
};
}  // namespace

void ShapeDefinition::complete(ShapeValues& values) const {
  try {
    // Results go straight into the caller's list, so those found before a circle is met stay in
    // it.
    Completion(*this, values).run();
  } catch (const InACircle&) { throw InvalidOperationException("Formulas of the shape need their own results."); }
}

bool ShapeDefinition::hasCircles() const {
  ShapeValues values;
  try {
    Completion(*this, values).run();
  } catch (const InACircle&) { return true; } catch (const std::exception&) {
  }  // no number just now
  return false;
}

// --- bars

// The flat shape, and what leads out of its plane. Walked so that all of it is one bar.
static std::vector<BarCorner> cornersOf(const BarLine& line, const SeveralPlanes* planes, double depth,
                                        double diameter) {
  std::vector<BarCorner> flat, all;
  for (const BarLine::Corner& c : line.corners) flat.push_back({{c.at.u, c.at.v, 0}, c.radius});
  // A depth of zero, as when its parameter has no value, leaves the shape flat.
  if (!planes || depth < geo::kShortCurve) return flat;
  const Vec up{0, 0, depth};
  // A bend diameter of 4 and a bar of 1 give 2.5, half a bar more than the bend's own radius.
  const double radius = (planes->bendDiameter + diameter) / 2;
  std::vector<BarCorner> copy = flat;  // walked back
  std::reverse(copy.begin(), copy.end());
  for (BarCorner& c : copy) c.at += up;
  const auto append = [&](std::vector<BarCorner> more) {
    // At a joint the last corner so far and the first new one both get the bend radius; the first
    // part has nothing to join.
    if (!all.empty()) all.back().radius = more.front().radius = radius;
    all.insert(all.end(), more.begin(), more.end());
  };
  const auto aside = [&](const BarCorner& end) { return std::vector{BarCorner{end.at + up}}; };
  // For corners A B C and their copies A' B' C', an end gives A B C C' B' A', a start alone C' B'
  // A' A B C. The copy runs backwards so that each joint goes straight up or down by the depth.
  if (planes->hasDuplicate) {
    if (!planes->hasEnd) append(copy);
    append(flat);
    if (planes->hasEnd) append(copy);
    // The bar stops at this last corner, so the radius that append gave it is taken back.
    if (planes->hasEnd && planes->hasStart) append({flat.front()}), all.back().radius = 0;  // back to where it began
    return all;
  }
  if (planes->hasStart) append(aside(flat.front()));
  append(flat);
  if (planes->hasEnd) append(aside(flat.back()));
  return all;
}

// An earlier bar helps to choose among solutions only if it is of the same kind, arc or line;
// otherwise it is passed on as null.
std::optional<BentBar> ShapeDefinition::bend(const ShapeValues& values, const BarSize& size, const Spiral& spiral,
                                             const SeveralPlanes* planes, const BentBar* like) const {
  BentBar bar;
  if (isArc) {
    bar.arc = bendArc(byArc, values, size, like && like->arc ? &*like->arc : nullptr);
    if (!bar.arc) return {};
    const geo::Frame level;
    // A spiral takes only its radius from the bent arc, the rest from the spiral given. Arcs make
    // no use of the planes.
    bar.pieces = byArc.type == RebarShapeDefinitionByArcType::Spiral ? piecesOf(spiral, bar.arc->radius, level)
                                                                     : piecesOf(*bar.arc, level);
    if (bar.pieces.empty()) return {};
    return bar;
  }
  bar.line = bendShape(bySegments, values, size, like && like->line ? &*like->line : nullptr);
  if (!bar.line) return {};
  const double* depth = planes ? find(values, planes->depthParamId) : nullptr;
  bar.pieces = piecesOf(cornersOf(*bar.line, planes, depth ? *depth : 0, size.diameter), &bar.isTight);
  return bar;
}

}  // namespace Vantrel::Engine
