#include "interface/DB/Document.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/VWall.h"
#include "engine/hosts/WallType.h"
#include "engine/phases/ProjectPhase.h"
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
      getDocument().ptr(),
      [&](auto&, auto&, const eng::WallType& type, const eng::Level& on) {
        if (start.IsAlmostEqualTo(end)) throw Exceptions::ArgumentException("The wall has no length.", "end");
        return create<DB::Wall>(engine(getDocument()), "Regeneration failed.", [&](eng::ADocument& document) {
          auto wall = document.add<eng::VWall>();
          wall->axis = eng::geo::Curve::line(eng::geo::toVec(start), eng::geo::toVec(end));
          wall->typeId = type.id();
          wall->levelId = on.id();
          wall->phaseCreated = eng::AllProjectPhases::getLastPhaseId(document);
          return wall->id();
        });
      },
      ARG(start), ARG(end), ARG(wallType), ARG(level));
}

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  return place(location, symbol, nullptr, level, structuralType, {});
}
Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  return place(location, symbol, host, level, structuralType, {});
}

}  // namespace Vantrel::Tarsil::Creation
