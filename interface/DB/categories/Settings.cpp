/*
 * Makes the Settings of a document and, from them, its Categories; each call builds a new object
 * over the same document, which is held only weakly.
 */
#include "interface/DB/categories/Settings.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

Settings::Settings(eng::ADocument& document) : m_wpDocument(&document) {}
Ref<Categories> Settings::get_Categories() const {
  return call([&] { return New<DB::Categories>(m_wpDocument.getValidPtr()); });
}

Ref<Settings> Document::get_Settings() const {
  return call([&] { return New<DB::Settings>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
