#pragma once
#include "interface/core/Held.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

class MaterialConcrete;
class MaterialGeneric;
class MaterialOther;
class MaterialSteel;
class MaterialWood;

class Materials : public MaterialSet {  // those that a document had when it was asked, and those added here since
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  explicit Materials(Vantrel::Engine::ADocument& document);
  Vantrel::Engine::ADocument& document() const { return m_wpDocument.getValidPtr(); }

  Ref<Material> get_Item(ElementId id) const;  // null: there is none
  Ref<Material> get_Item(const String& name) const;
  using MaterialSet::Contains;
  bool Contains(ElementId id) const;
  bool Contains(const String& name) const;

  // Names must be new.
  Ref<MaterialOther> AddOther(const String& name);
  Ref<MaterialSteel> AddSteel(const String& name);
  Ref<MaterialConcrete> AddConcrete(const String& name);
  Ref<MaterialWood> AddWood(const String& name);
  Ref<MaterialGeneric> AddGeneric(const String& name);
  void Remove(const String& name);  // from the document, too
};

}  // namespace Vantrel::Tarsil::DB
