/*
 * Level properties pass straight to the engine level, with the type change going through the
 * shared setType check. Element::get_Level is also defined here, because it needs the complete
 * Level type.
 */
#include "interface/DB/datums/Level.h"
#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/geometry/name.h"
#include "interface/core/elements.h"
#include "interface/DB/datums/LineAndTextAttrSymbol.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

double Level::get_Elevation() const { return get<&eng::Level::elevation>(this); }
void Level::set_Elevation(double elevation) { set<&eng::Level::elevation>(this, ARG(elevation)); }
double Level::get_ProjectElevation() const { return get<&eng::Level::elevation>(this); }

Ref<DB::LevelType> Level::get_LevelType() const { return ref<DB::LevelType, &eng::Level::typeId>(this); }
void Level::set_LevelType(const Ref<DB::LevelType>& value) {
  setType(this, ARG(value), "Level type is not valid for this level.");
}
Ref<Reference> Level::get_PlaneReference() const {
  // The reference path holds just this level's id, so it names the level as a whole and not one
  // part of its geometry.
  return call([&] { return Reference::of(eng::geo::Reference{{get_Id()}, {}}, documentOf(this)); });
}

Ref<DB::Level> Element::get_Level() const { return ref<DB::Level, &eng::Element::levelId>(this); }

}  // namespace Vantrel::Tarsil::DB
