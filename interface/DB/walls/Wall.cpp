#include "interface/DB/walls/Wall.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/DB/walls/WallType.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::WallType> Wall::get_WallType() const { return ref<DB::WallType, &eng::VWall::typeId>(this); }
double Wall::get_Width() const { return get<&eng::VWall::getWidth>(this); }
XYZ Wall::get_Orientation() const {
  return call([&] {
    if (!engine(this).axis)
      throw Exceptions::ApplicationException("Curve Driver of the specified Curtain Wall is null");
    const auto out = engine(this).getOrientation();
    if (!out) throw Exceptions::ApplicationException("Can not get face for the specified Wall object");
    return eng::geo::toXYZ(*out);
  });
}
bool Wall::get_Flipped() const { return get<&eng::VWall::flipped>(this); }
StructuralWallUsage Wall::get_StructuralUsage() const { return get<&eng::VWall::usage>(this); }

void Wall::set_WallType(const Ref<DB::WallType>& wallType) { change<&eng::VWall::typeId>(this, ARG(wallType)); }
void Wall::flip() {
  call([&] { edit(this)->flipped = !engine(this).flipped; });
}
void Wall::set_StructuralUsage(StructuralWallUsage usage) {
  call([&] {
    requireMember(usage);
    edit(this)->usage = usage;
  });
}

}  // namespace Vantrel::Tarsil::DB
