#include "interface/DB/walls/WallType.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

WallKind WallType::get_Kind() const { return get<&eng::WallType::getKind>(this); }
double WallType::get_Width() const { return get<&eng::WallType::getWidth>(this); }

}  // namespace Vantrel::Tarsil::DB
