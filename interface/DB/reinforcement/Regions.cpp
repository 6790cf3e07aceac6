/*
 * Answers questions about area and path reinforcement by reading the engine's regions. A region
 * hands out descriptions of its rows of equal bars, and such a description keeps no figures of its
 * own, just the region and an index. Its getters go through native() to rowOf, which looks the row
 * up again and checks the index, so a description made earlier can start to throw once its region
 * has fewer rows.
 */
#include "interface/DB/reinforcement/Regions.h"
#include "engine/reinforcement/Region.h"
#include "engine/sketches/Sketch.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/reinforcement/RebarTypes.h"

namespace Vantrel::Tarsil::DB::Structure {

// --- rows of equal bars

static const eng::BarRow& rowOf(const eng::Element& region, int index) {
  // The cast is not checked at run time. BarDescription accepts any element, so whoever makes one
  // must pass a region, as describe does.
  const std::vector<eng::BarRow>& rows = static_cast<const eng::ReinforcementRegion&>(region).getBars().rows;
  if (index < 0 || index >= int(rows.size()))
    throw Exceptions::ArgumentOutOfRangeException("", "", FunctionId::ofMember());
  return rows[std::size_t(index)];
}

using Row = eng::BarRow;
const Row& BarDescription::native() const { return rowOf(region_.getValidPtr(), index_); }
int BarDescription::get_Layer() const {
  return call([&] { return native().layer; });
}
Ref<RebarBarType> BarDescription::get_BarType() const {
  return call([&] { return wrap<RebarBarType>(region_.getValidPtr().document().find(native().barTypeId)); });
}
Ref<RebarHookType> BarDescription::get_HookType(int end) const {
  return call([&] {
    // Checked before the index is cast, because -1 as a std::size_t would be a huge offset into
    // the hooks.
    if (end != 0 && end != 1) throw Exceptions::ArgumentOutOfRangeException("", "", FunctionId::ofMember());
    return wrap<RebarHookType>(region_.getValidPtr().document().find(native().hookTypeIds[std::size_t(end)]));
  });
}
bool BarDescription::get_HooksInSameDirection() const {
  return call([&] { return native().hooksInSameDirection; });
}
double BarDescription::get_Length() const {
  return call([&] { return native().length; });
}
int BarDescription::get_Count() const {
  return call([&] { return native().count; });
}

// --- regions

static Ref<ElementArray> curvesOf(const eng::ReinforcementRegion& region) {
  std::vector<ElementId> ids;
  // These are the curves of the region's sketch, passed on as ids so that list can look them up in
  // the document.
  for (const eng::CurveElem* c : eng::Sketch::of(region).getCurves()) ids.push_back(c->id());
  return list<ElementArray, Element>(region.document(), ids);
}
static Ref<BarDescription> describe(const eng::ReinforcementRegion& region, int index) {
  // Called just for its check: a bad index throws here, at once, and not at the first getter of a
  // description already handed out.
  rowOf(region, index);
  return New<BarDescription>(region, index);
}

Ref<DB::Structure::AreaReinforcementType> AreaReinforcement::get_AreaReinforcementType() const {
  return ref<DB::Structure::AreaReinforcementType, &eng::AreaReinforcement::typeId>(this);
}
Ref<ElementArray> AreaReinforcement::get_Curves() const {
  return call([&] { return curvesOf(engine(this)); });
}
XYZ AreaReinforcement::get_Direction() const { return get<&eng::AreaReinforcement::direction>(this); }
int AreaReinforcement::get_NumBarDescriptions() const { return get<&eng::ReinforcementRegion::countRows>(this); }
Ref<DB::Structure::BarDescription> AreaReinforcement::get_BarDescription(int idx) const {
  return call([&] { return describe(engine(this), idx); });
}

Ref<DB::Curve> AreaReinforcementCurve::get_Curve() const { return get_GeometryCurve(); }

Ref<DB::Structure::PathReinforcementType> PathReinforcement::get_PathReinforcementType() const {
  return ref<DB::Structure::PathReinforcementType, &eng::PathReinforcement::typeId>(this);
}
Ref<ElementArray> PathReinforcement::get_Curves() const {
  return call([&] { return curvesOf(engine(this)); });
}
int PathReinforcement::get_NumBarDescriptions() const { return get<&eng::ReinforcementRegion::countRows>(this); }
Ref<DB::Structure::BarDescription> PathReinforcement::get_BarDescription(int idx) const {
  return call([&] { return describe(engine(this), idx); });
}

}  // namespace Vantrel::Tarsil::DB::Structure
