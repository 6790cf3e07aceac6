#include "interface/DB/materials/Materials.h"
#include "engine/materials/MaterialElem.h"
#include "interface/core/Call.h"
#include "interface/DB/materials/Material.h"

namespace Vantrel::Tarsil::DB {

using eng::MaterialType;

Materials::Materials(eng::ADocument& document) : m_wpDocument(&document) {
  document.elements().each(eng::classOf<eng::MaterialElem>(),
                           [&](const eng::Element& e) { Insert(wrap<Material>(&e)); });
}

Ref<Material> Materials::get_Item(ElementId id) const {
  return call([&]() -> Ref<Material> {
    for (const Ref<Material>& m : entries())
      if (m && m->orderInSets() == id) return m;
    return nullptr;
  });
}
Ref<Material> Materials::get_Item(const String& name) const {
  return call([&]() -> Ref<Material> {
    const eng::MaterialElem* named = eng::MaterialElem::find(document(), name);
    return named ? get_Item(named->id()) : nullptr;
  });
}
bool Materials::Contains(ElementId id) const { return bool(get_Item(id)); }
bool Materials::Contains(const String& name) const { return bool(get_Item(name)); }

template<class P> static Ref<P> add(Materials& materials, const Arg<String>& name, MaterialType type) {
  return call(
      [&](const std::string& given) {
        const Ref<P> made = as<P>(create<Material>(materials.document(), "", [&](eng::ADocument& document) {
          return eng::MaterialElem::create(document, given, type);
        }));
        materials.Insert(made);
        return made;
      },
      name);
}
Ref<MaterialOther> Materials::AddOther(const String& name) {
  return add<MaterialOther>(*this, ARG(name), MaterialType::Other);
}
Ref<MaterialSteel> Materials::AddSteel(const String& name) {
  return add<MaterialSteel>(*this, ARG(name), MaterialType::Steel);
}
Ref<MaterialConcrete> Materials::AddConcrete(const String& name) {
  return add<MaterialConcrete>(*this, ARG(name), MaterialType::Concrete);
}
Ref<MaterialWood> Materials::AddWood(const String& name) {
  return add<MaterialWood>(*this, ARG(name), MaterialType::Wood);
}
Ref<MaterialGeneric> Materials::AddGeneric(const String& name) {
  return add<MaterialGeneric>(*this, ARG(name), MaterialType::Generic);
}

void Materials::Remove(const String& name) {
  call(
      [&](const std::string& given) {
        const eng::MaterialElem* named = eng::MaterialElem::find(document(), given);
        if (!named) return;
        const ElementId id = named->id();
        const Ref<Material> member = get_Item(id);
        change(document(), [&] { document().remove({id}); });
        if (member) Erase(member);
      },
      ARG(name));
}

}  // namespace Vantrel::Tarsil::DB
