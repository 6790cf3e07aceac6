#include "interface/DB/Material.h"
#include "engine/materials/MaterialElem.h"
#include "interface/core/Call.h"
#include "interface/DB/Color.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::Color> Material::get_Color() const {
  return call([&] {
    const auto color = New<DB::Color>(engine(this).color);
    color->set_IsReadOnlyInternal(true);
    return color;
  });
}
void Material::set_Color(const Ref<DB::Color>& color) {
  call([&](const Ref<DB::Color>& given) { edit(this)->color = given->getAColor(); }, ARG(color));
}

}  // namespace Vantrel::Tarsil::DB
