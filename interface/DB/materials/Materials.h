// All materials of a document, and the sets of properties that they refer to.
#pragma once
#include "interface/core/Held.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Materials.h"

namespace Vantrel::Engine {
class PropertySetElement;
}
namespace Vantrel::Tarsil::DB {

class MaterialConcrete;
class MaterialGeneric;
class MaterialOther;
class MaterialSteel;
class MaterialWood;

// Those that a document had when it was asked, and those added here since. Who only adds one, or asks for a name, looks
// at no others.
class Materials : public MaterialSet {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  const int end_;        // the ids of those that were there lie below it
  bool isRead_ = false;  // these are among the entries
protected:
  void renew() override;
public:
  explicit Materials(Vantrel::Engine::ADocument& document);
  Vantrel::Engine::ADocument& document() const { return m_wpDocument.getValidPtr(); }
  void enter(const Ref<Material>& made);
  void Clear() override;
  void Dispose() override;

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

// Properties of materials in one aspect, which several materials may take from here. They are parameters:
//   set->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(4e9);
class PropertySetElement : public Element {
public:
  using Engine = Vantrel::Engine::PropertySetElement;
  using Element::Element;
  static Ref<PropertySetElement> Create(const Ref<DB::Document>& document, MaterialAspect materialAspect);
  Ref<PropertySetElement> Duplicate(const Ref<DB::Document>& document, const String& name) const;
};

}  // namespace Vantrel::Tarsil::DB
