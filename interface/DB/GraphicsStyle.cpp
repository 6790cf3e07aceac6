#include "interface/DB/GraphicsStyle.h"
#include "engine/styles/GStyleElem.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

DB::GraphicsStyleType GraphicsStyle::get_GraphicsStyleType() const {
  return get<&eng::GStyleElem::getGStyleType>(this);
}

}  // namespace Vantrel::Tarsil::DB
