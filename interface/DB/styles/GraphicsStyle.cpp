#include "interface/DB/styles/GraphicsStyle.h"
#include "engine/styles/GStyleElem.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"

namespace Vantrel::Tarsil::DB {

DB::GraphicsStyleType GraphicsStyle::get_GraphicsStyleType() const {
  return get<&eng::GStyleElem::getGStyleType>(this);
}
Ref<Category> GraphicsStyle::get_GraphicsStyleCategory() const {
  return call([&] { return Category::of(documentOf(this), engine(this).getGStyleCategoryId()); });
}

}  // namespace Vantrel::Tarsil::DB
