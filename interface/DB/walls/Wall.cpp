/*
 * Reads and changes engine walls on behalf of the interface objects. Simple getters only name an
 * engine member and leave the reading to shared templates, while functions with logic of their own
 * run it in a lambda given to call or callChecked. Reads go through engine(this) and writes
 * through edit. Permission to join is kept for both ends in one integer, unjoined, which allow
 * changes bit by bit.
 */
#include "interface/DB/walls/Wall.h"
#include "engine/curtains/CGDriver.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

WallKind WallType::get_Kind() const { return get<&eng::WallType::getKind>(this); }
double WallType::get_Width() const { return get<&eng::WallType::getWidth>(this); }

Ref<DB::WallTypeSet> Document::get_WallTypes() const {
  return call([&] { return collect<DB::WallTypeSet, WallType>(engine(this)); });
}

// --- Wall

Ref<DB::WallType> Wall::get_WallType() const { return ref<DB::WallType, &eng::VWall::typeId>(this); }
double Wall::get_Width() const { return get<&eng::VWall::getWidth>(this); }
XYZ Wall::get_Orientation() const {
  return call([&] {
    // Comes before the look at the type, so a wall of whatever kind stops here if it has no axis.
    if (!engine(this).axis)
      throw Exceptions::ApplicationException("Curve Driver of the specified Curtain Wall is null");
    const auto* type = documentOf(this).find<eng::WallType>(engine(this).typeId);
    // A type that is not found is no error: the wall is then handled like one that is not a
    // curtain wall.
    if (type && type->getKind() == WallKind::Curtain) {
      const auto grids = eng::CGDriver::gridsOf(engine(this));
      // The normal of the grid's face stands for the whole wall, so there must be exactly one
      // grid; with none or several, no single direction can be given.
      if (grids.size() == 1) return eng::geo::toXYZ(grids[0]->getFace().getNormal({}));
      throw Exceptions::ApplicationException("Can not get correct orientation for the specified Curtain Wall.");
    }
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
    // Comes before edit, so that a refused value leaves the wall as it was.
    requireMember(usage);
    edit(this)->usage = usage;
  });
}

// --- WallUtils

static void allow(const eng::VWall& wall, int end, bool allowed) {
  requireEnd(end, "end");
  // A set bit means that the end may not join. Disallowing end 1 (bit 2) when unjoined is 1 gives
  // 3; allowing end 0 after that gives 2. The end must have been checked by now, as it is the
  // shift count.
  const int bit = 1 << end, now = allowed ? wall.unjoined & ~bit : wall.unjoined | bit;
  // Asking for what already holds does not open the wall for editing.
  if (now != wall.unjoined) wall.document().edit(wall)->unjoined = now;
}

void WallUtils::DisallowWallJoinAtEnd(const Ref<Wall>& wall, int end) {
  callChecked([&](const eng::VWall& w) { allow(w, end, false); }, ARG(wall));
}
void WallUtils::AllowWallJoinAtEnd(const Ref<Wall>& wall, int end) {
  callChecked([&](const eng::VWall& w) { allow(w, end, true); }, ARG(wall));
}
bool WallUtils::IsWallJoinAllowedAtEnd(const Ref<Wall>& wall, int end) {
  return callChecked(
      [&](const eng::VWall& w) {
        requireEnd(end, "end");
        return w.joinsAt(end);
      },
      ARG(wall));
}

}  // namespace Vantrel::Tarsil::DB
