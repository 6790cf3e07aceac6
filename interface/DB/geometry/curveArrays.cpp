/*
 * Converts curves both ways between the collections that add-ins hold and the engine's vectors and
 * loops. The inward functions build on one another, from an array of arrays through one array down
 * to single curves, and report emptiness by an optional without value, which the level above
 * returns or skips. The outward ones wrap each curve anew and set the read-only marks as they go.
 */
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;
namespace geo = eng::geo;

geo::Extract extractOf(const eng::Element& e) {
  geo::Extract whole{e.getGeometry(), {e.id()}};
  whole.wanted.references = true;
  whole.document = WeakPointer(&e.document());
  return whole;
}

geo::Curve getGCurveForCurveCreation(const Ref<DB::Curve>& geometryCurve) {
  const FunctionId at("APIUtility::getGCurveForCurveCreation");
  if (!geometryCurve) throw ArgumentNullException("geometryCurve", "Value cannot be null.", at);
  const geo::Curve& curve = engine(geometryCurve);
  const std::optional<double> period = curve.period();
  if (!curve.isBound() && !period) throw ArgumentException("Curve must be bound.", "geometryCurve", at);
  // The allowance of 1e-9 keeps rounding from spoiling a full turn: an arc from 0 to 2π counts as
  // whole and comes out unbound, one from 0 to 3 stays bound.
  const bool whole = period && curve.isBound() && curve.end() - curve.start() >= *period - 1e-9;
  return whole ? curve.unbound() : curve;
}

std::optional<std::vector<geo::Curve>> getCurvesByCurveArray(const Ref<DB::CurveArray>& curves) {
  if (!curves || curves->get_IsEmpty()) return {};
  std::vector<geo::Curve> all;
  for (const Ref<DB::Curve>& c : curves) all.push_back(engine(c));
  return all;
}

std::optional<geo::CurveLoop> getCurveLoopByCurveArray(const Ref<DB::CurveArray>& curves) {
  const auto all = getCurvesByCurveArray(curves);
  if (!all) return {};
  geo::CurveLoop loop;
  // An unbound line has no period to cut it at, so it goes in as it is.
  for (const geo::Curve& c : *all) loop.append(!c.isBound() && c.period() ? c.bound(0, *c.period()) : c);
  return loop;
}

std::optional<std::vector<geo::CurveLoop>> getCurveLoopsByCurveArrArray(const Ref<DB::CurveArrArray>& loops) {
  if (!loops || loops->get_IsEmpty()) return {};
  std::vector<geo::CurveLoop> all;
  // A null or empty array adds no loop, so positions may shift: of three arrays with an empty one
  // in the middle, the last becomes loop 1. If all are empty, the result is an empty vector and
  // not nothing.
  for (const Ref<DB::CurveArray>& curves : loops)
    if (auto loop = getCurveLoopByCurveArray(curves)) all.push_back(std::move(*loop));
  return all;
}

Ref<DB::CurveArray> getCurveArrayByCurveLoop(const geo::CurveLoop& loop) {
  auto all = New<DB::CurveArray>();
  for (const geo::Curve& c : loop.curves) {
    const Ref<DB::Curve> curve = DB::Curve::of(c);
    curve->set_IsReadOnlyInternal(true);
    all->Append(curve);
  }
  return all;
}

Ref<DB::CurveArrArray> getCurveArrArrayByCurveLoops(const std::vector<geo::CurveLoop>& loops) {
  if (loops.empty()) return nullptr;
  auto all = New<DB::CurveArrArray>();
  for (const geo::CurveLoop& loop : loops) {
    const Ref<DB::CurveArray> curves = getCurveArrayByCurveLoop(loop);
    curves->set_IsReadOnlyInternal(true);
    all->Append(curves);
  }
  all->set_IsReadOnlyInternal(true);
  return all;
}

}  // namespace Vantrel::Tarsil
