/*
 * Wraps engine curves as API objects and answers questions about them: bounds, points,
 * derivatives, lengths, projections and crossings. Curve::of picks the wrapper class from the
 * engine kind and marks the wrapper read-only when it does not own its shape. Queries read the
 * engine curve through engine(this), and most raise the API's own exceptions for a curve that
 * cannot answer. Edits compute a complete new engine curve first and then hand it to replace,
 * which refuses read-only wrappers and swaps the held shape. Project and Intersect fill
 * IntersectionResult objects, which remember just the values that were set on them.
 */
#include "interface/DB/geometry/Curve.h"
#include "engine/solids/feature.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Picked for the std::optional members, since it is more specialised than the overload below. Only
// an unset optional throws: an edge that was set to a null Ref counts as present and comes back as
// null.
template<class T> static const T& given(const std::optional<T>& value) {
  if (!value) throw Exceptions::InvalidOperationException("");
  return *value;
}
// Points have a null state of their own, so point_ and uv_ need no optional: both start as
// nullptr, and that state is what counts as missing here.
template<class P> static const P& given(const P& point) {
  if (point.IsNull()) throw Exceptions::InvalidOperationException("");
  return point;
}

XYZ IntersectionResult::get_XYZPoint() const {
  return call([&] { return given(point_); });
}
void IntersectionResult::set_XYZPoint(const XYZ& point) {
  call([&](const XYZ& value) { point_ = value; }, ARG(point));
}
UV IntersectionResult::get_UVPoint() const {
  return call([&] { return given(uv_); });
}
void IntersectionResult::set_UVPoint(const UV& point) {
  call([&](const UV& value) { uv_ = value; }, ARG(point));
}
double IntersectionResult::get_Parameter() const {
  return call([&] { return given(parameter_); });
}
void IntersectionResult::set_Parameter(double parameter) { parameter_ = parameter; }
double IntersectionResult::get_Distance() const {
  return call([&] { return given(distance_); });
}
void IntersectionResult::set_Distance(double distance) { distance_ = distance; }
Ref<Edge> IntersectionResult::get_EdgeObject() const {
  return call([&] { return given(edge_); });
}
void IntersectionResult::set_EdgeObject(const Ref<Edge>& edge) { edge_ = edge; }
double IntersectionResult::get_EdgeParameter() const {
  return call([&] { return given(edgeParameter_); });
}
void IntersectionResult::set_EdgeParameter(double parameter) { edgeParameter_ = parameter; }

// --- Curve

template<class P> static Ref<Curve> one(const geo::Extract& shape) { return New<P>(Owner(new geo::Extract(shape))); }

// The kind is used directly as an index into the table, with no range check. A new kind in
// geo::Curve needs its maker at the same position, or curves get the wrong class and the std::get
// calls behind that class's getters fail.
Ref<GeometryObject> Curve::of(const geo::Extract& shape) {
  static constexpr Ref<Curve> (*makers[])(const geo::Extract&){
      // in the order of geo::Curve::Kind
      one<Line>, one<Arc>, one<DB::Ellipse>, one<HermiteSpline>, one<NurbSpline>};
  const Ref<Curve> made = makers[int(shape.as<geo::Curve>().kind())](shape);
  made->set_IsReadOnlyInternal(!shape.owned);
  return made;
}
// Wrapping the curve with Extract::own is what makes the result changeable, as the other overload
// derives the read-only flag from shape.owned.
Ref<Curve> Curve::of(const geo::Curve& curve) { return as<Curve>(of(geo::Extract::own({curve}))); }

const geo::Curve& Curve::native() const { return GeometryObject::native().as<geo::Curve>(); }

// Every edit of a curve ends here, so this is where the read-only rule is enforced for all of
// them. The refusal text comes from the caller, because the wording differs between members.
void Curve::replace(const geo::Curve& curve, const char* refusal) {
  if (get_IsReadOnly()) throw InvalidOperationException(refusal, FunctionId::ofMember());
  geo::Extract& own = GeometryObject::native();
  // The node is copied and only its shape exchanged, so whatever else it carries stays with the
  // curve. The old node is not written to. References obtained earlier from engine(this) must not
  // be used after the swap.
  geo::Node node = *own.node;
  node.shape = curve;
  own = geo::Extract::own(std::move(node));
}

// --- bounds

static const geo::Curve& bound(const Curve* curve, const char* refusal) {
  // Shared guard for members that need two ends; each passes its own message. The returned
  // reference points into the held shape and lasts until the next replace.
  if (!engine(curve).isBound()) throw InvalidOperationException(refusal);
  return engine(curve);
}

bool Curve::get_IsBound() const { return get<&geo::Curve::isBound>(this); }

void Curve::MakeBound(double startParameter, double endParameter) {
  call([&] {
    if (!std::isfinite(startParameter) || !std::isfinite(endParameter))
      throw ArgumentException("Both parameters must be finite", "startParameter & endParameter");
    // The tolerance lets a start that exceeds the end by rounding alone pass. With 2 and 1 the
    // call is refused, while equal values get through to the engine's bound.
    if (endParameter < startParameter - geo::kEqual)
      throw InvalidOperationException("startParameter must be less than endParameter");
    replace(engine(this).bound(startParameter, endParameter), "Unable to modify the curve");
  });
}
void Curve::MakeUnbound() {
  call([&] {
    // An unbound curve is left alone, so the call does nothing there, even on a read-only curve,
    // instead of throwing.
    if (engine(this).isBound()) replace(engine(this).unbound(), "Unable to modify the curve.");
  });
}

XYZ Curve::get_EndPoint(int index) const {
  return call([&] {
    requireEnd(index, "index");
    const geo::Curve& own = bound(this, "Cannot obtain an endpoint for an unbound curve.");
    return geo::toXYZ(index == 0 ? own.from() : own.to());
  });
}
Ref<DB::Reference> Curve::get_EndPointReference(int index) const {
  return call([&] {
    requireEnd(index, "index");
    const geo::Curve& own = bound(this, "Cannot get an endpoint reference from an unbound curve.");
    const Ref<DB::Reference> end = reference();
    // Without a reference there is no pick to mark with an end, so null is handed on.
    if (!end) return end;
    geo::Pick& pick = end->native();
    pick.end = index;
    // A sketch gives its curves in a row: this one may have been drawn the other way.
    const eng::Element* drawn = pick.document ? pick.document.ptr()->find(pick.path[0]) : nullptr;
    // The pick is resolved back to a point on the element and compared with the opposite end of
    // this curve. For index 0, a point that lands on own.to() shows that the drawn curve runs the
    // other way, so pick.end becomes 1. If the element or the point cannot be found, the plain
    // index stays.
    const auto there = drawn ? drawn->getFeature(pick).point() : std::nullopt;
    if (there && near(*there, index == 0 ? own.to() : own.from())) pick.end = 1 - index;
    return end;
  });
}

double Curve::get_EndParameter(int index) const {
  return call([&] {
    requireEnd(index, "index");
    const geo::Curve& own = bound(this, "An unbound curve has no parameters.");
    return index == 0 ? own.start() : own.end();
  });
}
void Curve::set_EndParameter(int index, double parameter) {
  call([&] {
    requireEnd(index, "index");
    const geo::Curve& own = bound(this, "Cannot set parameter on an unbound curve.");
    requireFinite(parameter, "parameter must be finite.", "parameter");
    // Tested ahead of the value checks, so a read-only curve is reported as such even when the
    // parameter is bad too.
    if (get_IsReadOnly()) throw InvalidOperationException("Cannot modify the curve.");
    if (index == 0 && parameter > own.end() + geo::kEqual)
      throw InvalidOperationException("The input start parameter is greater than the current end parameter.");
    if (index == 1 && parameter < own.start() - geo::kEqual)
      throw InvalidOperationException("The input end parameter is less than the current start parameter.");
    // The other bound is kept. With bounds 2 and 6, a new start of 7 has already been refused
    // above; a start of 6 passes that test but leaves no length, which the next check catches. The
    // result is a separate value, finished before replace exchanges the shape that own refers to.
    const geo::Curve changed = index == 0 ? own.bound(parameter, own.end()) : own.bound(own.start(), parameter);
    if (changed.length() < geo::kShortCurve)
      throw InvalidOperationException("The input parameter made the curve too short.");
    replace(changed, "Cannot modify the curve.");
  });
}

bool Curve::get_IsCyclic() const {
  return call([&] { return engine(this).period().has_value(); });
}
double Curve::get_Period() const {
  return call([&] {
    const auto period = engine(this).period();
    if (!period) throw InvalidOperationException("Curve is not cyclic");
    return *period;
  });
}

// --- along it

// The raw parameter of what an add-in gave; none when the curve has no such place.
static std::optional<double> raw(const geo::Curve& curve, double parameter, bool normalized) {
  if (!normalized) return parameter;
  if (!curve.isBound() || parameter < 0 || parameter > 1) return {};
  // Linear between the bounds: with bounds 2 and 6, a normalized 0.25 gives 2 + 0.25 * 4 = 3. Raw
  // parameters return earlier, without any range check.
  return curve.start() + parameter * (curve.end() - curve.start());
}

XYZ Curve::Evaluate(double param, bool normalized) const {
  return call([&] {
    const auto at = raw(engine(this), param, normalized);
    // The finite test is needed besides raw: a NaN fails both range comparisons there and would
    // pass as a valid place.
    if (!at || !std::isfinite(param))
      throw ArgumentOutOfRangeException("", "Cannot evaluate the curve at the input parameter.");
    return geo::toXYZ(engine(this).at(*at).point);
  });
}
Ref<Transform> Curve::ComputeDerivatives(double parameter, bool normalized) const {
  return call([&] {
    requireFinite(parameter, "parameter must be finite", "parameter");
    const auto at = raw(engine(this), parameter, normalized);
    if (!at) throw ArgumentOutOfRangeException("", "Cannot evaluate derivatives at the input parameter.");
    const geo::Curve::Jet jet = engine(this).at(*at);
    // The vectors go in as they are, neither scaled to unit length nor made perpendicular. Where
    // the second derivative is zero, as on a line, the product is zero too, so the result is no
    // coordinate frame to transform with.
    return copyOut<Transform>({jet.d1, jet.d2, cross(jet.d1, jet.d2), jet.point});
  });
}

double Curve::ComputeNormalizedParameter(double rawParameter) const {
  return call([&] {
    requireFinite(rawParameter, "rawParameter must be finite", "rawParameter");
    const geo::Curve& own = bound(this, "Parameter cannot be computed for unbound curves.");
    const double range = own.end() - own.start();
    // Not clamped: with bounds 2 and 6, a raw 3 gives 0.25 and a raw 8 gives 1.5. An empty range
    // gives 0 rather than a division by zero.
    return range > 0 ? (rawParameter - own.start()) / range : 0;
  });
}
double Curve::ComputeRawParameter(double normalizedParameter) const {
  return call([&] {
    requireFinite(normalizedParameter, "normalizedParameter must be finite", "normalizedParameter");
    const geo::Curve& own = bound(this, "Parameter cannot be computed for unbound curves.");
    return own.start() + normalizedParameter * (own.end() - own.start());
  });
}

bool Curve::IsInside(double parameter) const {
  int end;
  return IsInside(parameter, end);
}
bool Curve::IsInside(double parameter, int& end) const {
  return call([&] {
    requireFinite(parameter, "parameter must be finite", "parameter");
    const geo::Curve& own = engine(this);
    end = -1;
    if (!own.isBound()) return true;
    // Shifts the parameter by whole periods to the turn that begins at the start. With a period of
    // 6.283 and bounds 5 and 8, a parameter of 1 gives floor(-0.64) = -1 and moves to 7.283, which
    // is inside. Adding kEqual keeps a value just short of the start from jumping a full turn
    // ahead, so it still counts as end 0.
    if (const auto period = own.period())  // the turn that the curve lies in
      parameter -= std::floor((parameter - own.start() + geo::kEqual) / *period) * *period;
    if (std::abs(parameter - own.start()) <= geo::kEqual) end = 0;
    else if (std::abs(parameter - own.end()) <= geo::kEqual) end = 1;
    // A parameter within tolerance of an end counts as inside, even slightly beyond it.
    return end >= 0 || (own.start() < parameter && parameter < own.end());
  });
}

// --- measures

static bool hasLength(const geo::Curve& curve) { return curve.isBound() || curve.period(); }
// An unbound curve qualifies if it has a period, since one turn is finite: a full circle can be
// measured, an endless line cannot.
static const geo::Curve& measurable(const Curve* curve) {
  if (!hasLength(engine(curve)))
    throw InvalidOperationException("Length cannot be computed for unbound or cyclic curves.");
  return engine(curve);
}
double Curve::get_ApproximateLength() const {
  return call([&] {
    const std::vector<geo::Vec> points = measurable(this).tessellate();
    double length = 0;
    // Sums the chords of the tessellation: points (0,0), (3,4) and (3,10) give 5 + 6 = 11. The
    // loop starts at 1, so fewer than two points give 0.
    for (std::size_t i = 1; i < points.size(); ++i) length += distance(points[i - 1], points[i]);
    return length;
  });
}
double Curve::get_Length() const {
  return call([&] { return measurable(this).length(); });
}

double Curve::Distance(const XYZ& point) const {
  return call([&](const XYZ& p) { return engine(this).closest(geo::toVec(p)).distance; }, ARG(point));
}
Ref<IntersectionResult> Curve::Project(const XYZ& point) const {
  return call(
      [&](const XYZ& p) {
        const geo::Curve::Foot foot = engine(this).closest(geo::toVec(p));
        const auto result = New<IntersectionResult>();
        result->set_XYZPoint(geo::toXYZ(foot.point));
        result->set_Parameter(foot.parameter);
        result->set_Distance(foot.distance);
        return result;
      },
      ARG(point));
}

SetComparisonResult Curve::Intersect(const Ref<Curve>& curve) const {
  return call([&](const geo::Curve& other) { return intersect(engine(this), other).comparison; }, ARG(curve));
}
SetComparisonResult Curve::Intersect(const Ref<Curve>& curve, Ref<IntersectionResultArray>& resultArray) const {
  return call(
      [&](const geo::Curve& other) {
        const geo::Crossings found = intersect(engine(this), other);
        // The caller's array is always overwritten, and it becomes null rather than empty when
        // there are no points. Callers should test for null and rely on the returned comparison.
        resultArray = found.points.empty() ? nullptr : New<IntersectionResultArray>();
        for (const geo::Crossing& crossing : found.points) {
          const auto result = New<IntersectionResult>();
          result->set_XYZPoint(geo::toXYZ(crossing.point));
          result->set_UVPoint(UV(crossing.a, crossing.b));
          resultArray->Append(result);
        }
        return found.comparison;
      },
      ARG(curve));
}

std::vector<XYZ> Curve::Tessellate() const {
  return call([&] {
    if (!hasLength(engine(this))) throw InvalidOperationException("Cannot tesellate the input curve.");
    return pointsOf(engine(this).tessellate());
  });
}

// --- copies

Ref<Curve> Curve::Clone() const {
  return call([&] { return of(engine(this)); });
}
Ref<Curve> Curve::get_Transformed(const Ref<Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) {
        // A conformal transform keeps angles, so a circle stays a circle. Uneven scaling would
        // turn an arc into something its kind cannot describe.
        if (!trf.isConformal())
          throw InvalidOperationException("The transformation could not be applied to the curve.");
        return of(engine(this).transformed(trf));
      },
      ARG(transform));
}

}  // namespace Vantrel::Tarsil::DB
