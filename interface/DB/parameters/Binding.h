// Which categories of a document carry which shared parameters.
//   auto bindings = document->get_ParameterBindings();
//   bindings->Insert(definition, New<InstanceBinding>(categories), BuiltInParameterGroup::PG_DATA);
#pragma once
#include "interface/DB/categories/Category.h"
#include "interface/DB/parameters/Definition.h"

namespace Vantrel::Engine {
class ParamElemExternal;
}
namespace Vantrel::Tarsil::DB {

class Binding : public APIObject {};

class ElementBinding : public Binding {  // to a set of categories
  Ref<CategorySet> m_pCategorySet;
protected:
  explicit ElementBinding(Ref<CategorySet> categories) : m_pCategorySet(std::move(categories)) {}
public:
  Ref<CategorySet> get_Categories() const { return m_pCategorySet; }
  void set_Categories(const Ref<CategorySet>& categories) { m_pCategorySet = categories; }
};
class InstanceBinding : public ElementBinding {  // each element has a value of its own
public:
  InstanceBinding() : ElementBinding(New<CategorySet>()) {}
  explicit InstanceBinding(const Ref<CategorySet>& categories) : ElementBinding(categories) {}
};
class TypeBinding : public ElementBinding {  // all elements of a type have its value
public:
  TypeBinding() : ElementBinding(New<CategorySet>()) {}
  explicit TypeBinding(const Ref<CategorySet>& categories) : ElementBinding(categories) {}
};

class BindingMap : public DefinitionBindingMap {  // of a document, as it is now
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  const Vantrel::Engine::ParamElemExternal* parameterOf(const Definition& key) const;
protected:
  void renew() override;
public:
  explicit BindingMap(Vantrel::Engine::ADocument& document);
  bool isSameAs(const Object& other) const override;
  bool Contains(const Ref<Definition>& key) const;
  Ref<Binding> get_Item(const Ref<Definition>& key) const;  // null: it is not bound
  // False: it is bound already, or no shared parameter. Nothing has changed then.
  bool Insert(const Ref<Definition>& key, const Ref<Binding>& item, BuiltInParameterGroup parameterGroup);
  bool Insert(const Ref<Definition>& key, const Ref<Binding>& item) override;
  // Binds a bound parameter anew; elements keep their values.
  bool ReInsert(const Ref<Definition>& key, const Ref<Binding>& item, BuiltInParameterGroup parameterGroup);
  bool ReInsert(const Ref<Definition>& key, const Ref<Binding>& item);
  bool Remove(const Ref<Definition>& key);                                       // false: it was not bound
  void set_Item(const Ref<Definition>& key, const Ref<Binding>& item) override;  // these three always refuse
  void Clear() override;
  int Erase(const Ref<Definition>& key) override;
};

}  // namespace Vantrel::Tarsil::DB
