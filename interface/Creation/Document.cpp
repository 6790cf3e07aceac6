#include "interface/DB/Document.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/VWall.h"
#include "engine/hosts/WallType.h"
#include "interface/core/Call.h"
#include "interface/Creation/Document.h"
#include "interface/DB/Family.h"
#include "interface/DB/FamilyInstance.h"
#include "interface/DB/Level.h"
#include "interface/DB/Wall.h"
#include "interface/DB/WallType.h"

namespace Vantrel::Tarsil::Creation {

Ref<DB::Wall> Document::NewWall(const DB::XYZ& start, const DB::XYZ& end, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level) {
  return call(
      document_.ptr(),
      [&](auto&, auto&, const eng::WallType& type, const eng::Level& on) {
        if (start.IsAlmostEqualTo(end)) throw Exceptions::ArgumentException("The wall has no length.", "end");
        return create<DB::Wall>(engine(document_), "Regeneration failed.", [&](eng::ADocument& document) {
          auto wall = document.add<eng::VWall>();
          wall->axis = eng::geo::Curve::line(eng::geo::toVec(start), eng::geo::toVec(end));
          wall->typeId = type.id();
          wall->levelId = on.id();
          return wall->id();
        });
      },
      ARG(start), ARG(end), ARG(wallType), ARG(level));
}

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const Ref<DB::Wall>& host, double along) {
  return call(
      document_.ptr(),
      [&](const eng::VWall& wall) {
        return create<DB::FamilyInstance>(engine(document_), "Could not regenerate", [&](eng::ADocument& document) {
          auto door = document.add<eng::FamilyInstance>();
          door->hostId = wall.id();
          door->levelId = wall.levelId;
          door->along = along;
          return door->id();
        });
      },
      ARG(host));
}

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol) {
  return call(
      document_.ptr(),
      [&](auto&, const eng::FamilySymbol& type) {
        return create<DB::FamilyInstance>(engine(document_), "Could not regenerate", [&](eng::ADocument& document) {
          auto instance = document.add<eng::FamilyInstance>();
          instance->typeId = type.id();
          instance->position = location;
          return instance->id();
        });
      },
      ARG(location), ARG(symbol));
}

}  // namespace Vantrel::Tarsil::Creation
