// Between the curve collections of add-ins and the engine's curves and loops. Everything is copied. Not for add-ins.
#pragma once
#include <optional>
#include "engine/geometry/loop.h"
#include "engine/solids/graphics.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil {

// What an element shows, as add-ins see it: its pieces can be referred to. Without a shape, its rep is null.
eng::geo::Extract extractOf(const eng::Element& e);

// The curve from which an element shall be made: bound, or all of a circle or ellipse, and then unbound. Refuses others
// as the argument "geometryCurve".
eng::geo::Curve getGCurveForCurveCreation(const Ref<DB::Curve>& geometryCurve);

// These give nothing for a null or empty collection. Each unbound circle and ellipse becomes one whole turn.
std::optional<std::vector<eng::geo::Curve>> getCurvesByCurveArray(const Ref<DB::CurveArray>& curves);
std::optional<eng::geo::CurveLoop> getCurveLoopByCurveArray(const Ref<DB::CurveArray>& curves);
std::optional<std::vector<eng::geo::CurveLoop>> getCurveLoopsByCurveArrArray(const Ref<DB::CurveArrArray>& loops);

Ref<DB::CurveArray> getCurveArrayByCurveLoop(const eng::geo::CurveLoop& loop);  // writable, of read-only curves
Ref<DB::CurveArrArray> getCurveArrArrayByCurveLoops(const std::vector<eng::geo::CurveLoop>& loops);  // all read-only

}  // namespace Vantrel::Tarsil
