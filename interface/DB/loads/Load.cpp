/*
 * Reads loads out of the engine for callers of the interface, fetching each value anew and turning
 * it into the interface's types. Forces and moments pass through the engine's toModel on the way,
 * and numbered getters such as get_Force1 just call the indexed one. An index out of range gives a
 * zero vector, a null curve or a count of 0, except for reference points, which fall back to the
 * border.
 */
#include "interface/DB/loads/Load.h"
#include "engine/categories/Category.h"
#include "engine/loads/LoadBase.h"
#include "engine/loads/orders.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB::Structure {

String LoadBase::get_LoadCaseName() const {
  return call([&] {
    const eng::LoadCaseElem* own = engine(this).getCase();
    return String(own ? own->name : std::string());
  });
}
String LoadBase::get_LoadNatureName() const { return get<&eng::LoadBase::getNatureName>(this); }
String LoadBase::get_LoadCategoryName() const {
  return call([&] {
    const eng::LoadCaseElem* own = engine(this).getCase();
    // Two steps can miss: the load may have no case, and the category of the case may not be found
    // in its document. Both end in an empty name.
    const auto category = own ? eng::Category::find(own->document(), own->category) : std::nullopt;
    return String(category ? category->getName() : std::string());
  });
}
Ref<DB::Element> LoadBase::get_HostElement() const { return ref<DB::Element, &eng::LoadBase::hostId>(this); }

// --- at a point

XYZ PointLoad::get_Point() const { return get<&eng::PointLoad::getPoint>(this); }
XYZ PointLoad::get_Force() const {
  return call([&] { return engine(this).toModel(engine(this).force); });
}
XYZ PointLoad::get_Moment() const {
  return call([&] { return engine(this).toModel(engine(this).moment); });
}

// --- along a line

static bool isEnd(int index) { return index == 0 || index == 1; }

bool LineLoad::get_UniformLoad() const { return get<&eng::LineLoad::isUniform>(this); }
XYZ LineLoad::get_StartPoint() const { return get_Point(0); }
XYZ LineLoad::get_EndPoint() const { return get_Point(1); }
XYZ LineLoad::get_Point(int index) const {
  // The guard comes first, so getEnd is asked for 0 and 1 only.
  return call([&] { return isEnd(index) ? engine(this).getEnd(index) : XYZ(); });
}
XYZ LineLoad::get_Force1() const { return get_Force(0); }
XYZ LineLoad::get_Force2() const { return get_Force(1); }
XYZ LineLoad::get_Force(int index) const {
  return call([&] { return isEnd(index) ? engine(this).toModel(engine(this).forceAt(index)) : XYZ(); });
}
XYZ LineLoad::get_Moment1() const { return get_Moment(0); }
XYZ LineLoad::get_Moment2() const { return get_Moment(1); }
XYZ LineLoad::get_Moment(int index) const {
  return call([&] { return isEnd(index) ? engine(this).toModel(engine(this).momentAt(index)) : XYZ(); });
}
bool LineLoad::get_ProjectedLoad() const { return get<&eng::LineLoad::isProjected>(this); }

// --- on an area

XYZ AreaLoad::get_Force1() const { return get_Force(0); }
XYZ AreaLoad::get_Force2() const { return get_Force(1); }
XYZ AreaLoad::get_Force3() const { return get_Force(2); }
XYZ AreaLoad::get_Force(int index) const {
  return call([&] {
    // Needed before the choice below, which takes whatever is not 0 or 1 for the third force:
    // index 7 would give force3.
    if (index < 0 || index > 2) return XYZ();
    const eng::AreaLoad& load = engine(this);
    return load.toModel(index == 0 ? load.force1 : index == 1 ? load.force2 : load.force3);
  });
}
int AreaLoad::get_NumRefPoints() const {
  // Without points of its own the load still counts one, as get_RefPoint then answers index 0 with
  // the start of the border.
  return call([&] { return std::max(engine(this).refPoints.size(), 1); });
}
XYZ AreaLoad::get_RefPoint(int index) const {
  return call([&] {
    if (const std::optional<geo::Vec> own = engine(this).getRefPoint(index)) return geo::toXYZ(*own);
    // Reached only where the engine has no point for this index. The first border curve's start
    // stands in, or the origin if there is no border.
    const std::vector<geo::Curve> border = engine(this).getCurves();
    return border.empty() ? XYZ() : geo::toXYZ(border[0].from());
  });
}
int AreaLoad::get_NumLoops() const {
  return call([&] { return int(engine(this).getLoops().size()); });
}
// The result points into the vector passed in, so callers keep the loops in a local while they use
// it. The sign is tested before the cast, which would turn -1 into a huge number.
static const std::vector<geo::Curve>* loopAt(const std::vector<geo::CurveLoop>& loops, int index) {
  return index < 0 || std::size_t(index) >= loops.size() ? nullptr : &loops[std::size_t(index)].curves;
}
int AreaLoad::get_NumCurves(int index) const {
  return call([&] {
    const std::vector<geo::CurveLoop> loops = engine(this).getLoops();
    const auto* loop = loopAt(loops, index);
    return loop ? int(loop->size()) : 0;
  });
}
Ref<DB::Curve> AreaLoad::get_Curve(int loopIndex, int curveIndex) const {
  return call([&]() -> Ref<DB::Curve> {
    const std::vector<geo::CurveLoop> loops = engine(this).getLoops();
    const auto* loop = loopAt(loops, loopIndex);
    // A bad loop index leaves a null pointer, so the loop is tested before its size.
    const bool isThere = loop && curveIndex >= 0 && std::size_t(curveIndex) < loop->size();
    return isThere ? DB::Curve::of((*loop)[std::size_t(curveIndex)]) : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB::Structure
