/*
 * Reads and writes areas, their schemes and their tags by way of the engine elements behind them.
 * The shared helpers take an engine member as a template argument, so a getter here mostly just
 * names the field that holds the value or the id to follow. An area is kept as a RoomElem in the
 * engine, hence the room fields.
 */
#include "interface/DB/rooms/Area.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/rooms/boundaries.h"
#include "interface/DB/rooms/tags.h"
#include "interface/DB/views/ViewKinds.h"

namespace Vantrel::Tarsil::DB {

bool AreaScheme::get_IsGrossBuildingArea() const { return get<&eng::AreaMeasureElem::isGross>(this); }

Ref<BoundarySegmentArrayArray> Area::get_Boundary() const {
  return boundaryOf<BoundarySegmentArrayArray, BoundarySegmentArray, BoundarySegment>(this);
}
// True only if the area's type is found and its areaSpaceType is 0. An id that leads to no type
// gives false, not an error.
bool Area::get_IsGrossInterior() const {
  return call([&] {
    const auto* type = documentOf(this).find<eng::AreaTypeElem>(engine(this).areaTypeId);
    return type && type->areaSpaceType == 0;
  });
}
Ref<DB::AreaScheme> Area::get_AreaScheme() const { return ref<DB::AreaScheme, &eng::RoomElem::areaSchemeId>(this); }
Ref<DB::AreaScheme> ViewPlan::get_AreaScheme() const {
  return ref<DB::AreaScheme, &eng::DBViewPlan::areaSchemeId>(this);
}

Ref<DB::Area> AreaTag::get_Area() const { return taggedBy<DB::Area>(this); }
Ref<DB::AreaTagType> AreaTag::get_AreaTagType() const { return ref<DB::AreaTagType, &eng::RoomTag::typeId>(this); }
void AreaTag::set_AreaTagType(const Ref<DB::AreaTagType>& tagType) { setTagType(this, ARG(tagType)); }

}  // namespace Vantrel::Tarsil::DB
