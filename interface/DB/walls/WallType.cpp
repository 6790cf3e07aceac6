/*
 * Reads a wall type's kind and width from the engine object behind the wrapper, and collects the
 * wall types of a document into a set of such wrappers.
 */
#include "interface/DB/walls/WallType.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

WallKind WallType::get_Kind() const { return get<&eng::WallType::getKind>(this); }
double WallType::get_Width() const { return get<&eng::WallType::getWidth>(this); }

Ref<DB::WallTypeSet> Document::get_WallTypes() const {
  return call([&] { return collect<DB::WallTypeSet, WallType>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
