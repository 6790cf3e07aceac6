/*
 * Reads and changes the profiles that sweep along edges of hosts, and the choice of those edges.
 * Offsets and the angle are written as element parameters, while flips and segments are edited on
 * the engine's sweep within change or attempt. The segment methods share their checks: edgeOf or
 * otherEdgeOf turns the caller's reference into an engine edge, and segmentOf finds its index
 * where one is needed. The edit comes last, so that bad arguments are refused before the sweep is
 * touched.
 */
#include "interface/DB/edges/HostedSweep.h"
#include "engine/edges/SweepHost.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

using eng::SweepHost;
using Exceptions::ArgumentException;
using Exceptions::ArgumentOutOfRangeException;
using Exceptions::InvalidOperationException;

Ref<DB::SlabEdgeTypeSet> Document::get_SlabEdgeTypes() const {
  return call([&] { return collect<DB::SlabEdgeTypeSet, SlabEdgeType>(engine(this)); });
}

// --- measures

double HostedSweep::get_Length() const { return get<&SweepHost::getLength>(this); }
double HostedSweep::get_HorizontalOffset() const { return get<&SweepHost::horizontalOffset>(this); }
double HostedSweep::get_VerticalOffset() const { return get<&SweepHost::verticalOffset>(this); }
double HostedSweep::get_Angle() const { return get<&SweepHost::angle>(this); }

// Infinity of either sign and NaN get different messages, both under the caller's parameter name.
static void requireNumber(double value, const char* name) {
  if (std::isinf(value)) throw ArgumentException("Value is not a finite number.", name);
  if (std::isnan(value)) throw ArgumentException("The parameter value is not a number.", name);
}
// Goes through the parameter and not the member, so that the engine can refuse a value. For
// example, 1e200 is finite and passes requireNumber, so only the engine's answer can turn it away.
static void setMeasure(const HostedSweep* sweep, BuiltInParameter id, double value) {
  requireNumber(value, "value");
  const Outcome outcome = attempt(documentOf(sweep), [&] { return eng::setParameterValue(engine(sweep), id, value); });
  if (outcome == Outcome::Refused) throw ArgumentException("", "");
  requireDone(outcome, "");
}
void HostedSweep::set_HorizontalOffset(double value) {
  call([&] { setMeasure(this, BuiltInParameter::SWEEP_BASE_OFFSET, value); });
}
void HostedSweep::set_VerticalOffset(double value) {
  call([&] { setMeasure(this, BuiltInParameter::SWEEP_BASE_VERT_OFFSET, value); });
}
void HostedSweep::set_Angle(double value) {
  call([&] { setMeasure(this, BuiltInParameter::PROFILE_ANGLE, value); });
}

bool HostedSweep::get_HorizontalFlipped() const { return get<&SweepHost::mirrored>(this); }
bool HostedSweep::get_VerticalFlipped() const { return get<&SweepHost::flipped>(this); }
// Toggles, so a second call restores the first state. C++17 evaluates the right side of the
// assignment first, so the old value is read before edit opens the sweep.
void HostedSweep::HorizontalFlip() {
  call([&] { change(this, [&] { edit(this)->mirrored = !engine(this).mirrored; }); });
}
void HostedSweep::VerticalFlip() {
  call([&] { change(this, [&] { edit(this)->flipped = !engine(this).flipped; }); });
}

// --- segments

// Refuses what names no edge.
static const geo::Reference& edgeOf(const HostedSweep* sweep, const Ref<Reference>& target) {
  requireGiven(target);
  const geo::Reference& edge = target->usedIn(documentOf(sweep), "targetRef");
  // An empty path counts as no reference at all, hence the exception for null. otherEdgeOf relies
  // on this when it reads path[0].
  if (edge.path.empty()) throw Exceptions::ArgumentNullException("");
  return edge;
}
static const geo::Reference& otherEdgeOf(const HostedSweep* sweep, const Ref<Reference>& target) {
  const geo::Reference& edge = edgeOf(sweep, target);
  // A sweep can't run along an edge of its own.
  if (edge.path[0] == sweep->get_Id()) throw ArgumentOutOfRangeException("", "");
  return edge;
}
// The index holds only until segments are added or removed, so callers look it up anew on each
// call.
static int segmentOf(const HostedSweep* sweep, const geo::Reference& edge) {
  const int found = engine(sweep).findSegment(edge);
  if (found < 0) throw InvalidOperationException("");
  return found;
}
static bool hasOthers(const SweepHost& sweep, int segment) {  // whose hosts are still there
  // The number of segments alone would not do: with two of them, one on a deleted host, the other
  // one counts as the last.
  for (int i = 0; i < sweep.segments.size(); ++i)
    if (i != segment && sweep.document().find(sweep.segments[i].hostId())) return true;
  return false;
}

Ref<DB::Curve> HostedSweep::get_ReferenceCurve(const Ref<Reference>& targetRef) const {
  return call([&]() -> Ref<DB::Curve> {
    const auto curve = engine(this).getCurveAlong(edgeOf(this, targetRef));
    // An edge without a segment is no error here, while the end point methods throw for it through
    // segmentOf.
    return curve ? DB::Curve::of(*curve) : nullptr;
  });
}
void HostedSweep::AddSegment(const Ref<Reference>& targetRef) {
  call([&] {
    const geo::Reference& edge = otherEdgeOf(this, targetRef);
    // An edge that is already a segment is caught first, as InvalidOperationException. A new one
    // that the type does not allow, such as an upright edge, gives ArgumentOutOfRangeException.
    if (engine(this).findSegment(edge) >= 0) throw InvalidOperationException("");
    if (!SweepHost::isAllowed(documentOf(this), *engine(this).getType(), edge))
      throw ArgumentOutOfRangeException("", "");
    change(this, [&] { edit(this)->addSegment(edge); });
  });
}
void HostedSweep::RemoveSegment(const Ref<Reference>& targetRef) {
  call([&] {
    const geo::Reference& edge = otherEdgeOf(this, targetRef);
    // The index serves only the check for other segments; the removal itself goes by the edge.
    const int gone = segmentOf(this, edge);
    if (!hasOthers(engine(this), gone))
      throw InvalidOperationException("It is the last segment. Delete the element instead, or add another one first.");
    change(this, [&] { edit(this)->removeSegment(edge); });
  });
}

// Picks a member and not a value, so that the setter writes through the same choice that the
// getter reads: 0 gives beyondStart, 1 gives beyondEnd, and 2 throws.
static double SweepHost::Segment::*endOf(int endIdx) {
  if (endIdx != 0 && endIdx != 1) throw ArgumentOutOfRangeException("", "");
  return endIdx ? &SweepHost::Segment::beyondEnd : &SweepHost::Segment::beyondStart;
}
bool HostedSweep::SetEndPointParameter(const Ref<Reference>& targetRef, int endIdx, double param) {
  return call([&] {
    requireGiven(targetRef);
    requireNumber(param, "param");
    const geo::Reference& edge = edgeOf(this, targetRef);
    const auto end = endOf(endIdx);
    // The bound holds both ways, since a negative value shortens the segment. NaN compares false
    // and would pass here, which is why requireNumber comes earlier.
    if (std::abs(param) > geo::kFarthest) throw InvalidOperationException("");
    const int segment = segmentOf(this, edge);
    const auto countCurves = [&] {
      std::size_t all = 0;
      for (const geo::CurveLoop& path : engine(this).getPaths()) all += path.curves.size();
      return all;
    };
    // Whether something is left shows only in the resulting paths, so the value is written first
    // and the curves are counted before and after. If the only segment is 10 long, -10 at its
    // start takes the count from 1 to 0, and the move reports failure.
    const auto move = [&] {
      const std::size_t before = countCurves();
      edit(this)->segments[segment].*end = param;
      return countCurves() < before ? eng::Err::Failed : eng::Err::None;  // nothing of it would be left
    };
    requireDone(attempt(documentOf(this), move, false), "");
    return true;
  });
}
double HostedSweep::GetEndPointParameter(const Ref<Reference>& targetRef, int endIdx) const {
  return call([&] {
    const geo::Reference& edge = edgeOf(this, targetRef);
    const auto end = endOf(endIdx);
    return engine(this).segments[segmentOf(this, edge)].*end;
  });
}

// --- SlabEdge

Ref<DB::SlabEdgeType> SlabEdge::get_SlabEdgeType() const { return ref<DB::SlabEdgeType, &SweepHost::typeId>(this); }
void SlabEdge::set_SlabEdgeType(const Ref<DB::SlabEdgeType>& slabEdgeType) { setType(this, ARG(slabEdgeType), ""); }

}  // namespace Vantrel::Tarsil::DB
