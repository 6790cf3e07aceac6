#include "interface/DB/categories/Settings.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/materials/Materials.h"

namespace Vantrel::Tarsil::DB {

Settings::Settings(eng::ADocument& document) : m_wpDocument(&document) {}
Ref<Categories> Settings::get_Categories() const {
  return call([&] { return New<DB::Categories>(m_wpDocument.getValidPtr()); });
}
Ref<Materials> Settings::get_Materials() const {
  return call([&] { return New<DB::Materials>(m_wpDocument.getValidPtr()); });
}

}  // namespace Vantrel::Tarsil::DB
