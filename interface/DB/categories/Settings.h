// The way to the settings that belong to a whole document.
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Tarsil::DB {

class Categories;
class Materials;

class Settings : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  explicit Settings(Vantrel::Engine::ADocument& document);
  Ref<DB::Categories> get_Categories() const;
  Ref<DB::Materials> get_Materials() const;  // as they are now
};

}  // namespace Vantrel::Tarsil::DB
