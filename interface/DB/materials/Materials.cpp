/*
 * Serves the set of a document's materials, what elements are made of, the material of a category,
 * and property sets. The set notes an id bound when it is made and reads the document later, so
 * lookups must tell whether its entries are complete yet. Additions and removals change the
 * document first and the set afterwards. Element quantities come from the engine, and a category's
 * material lies in its graphics styles.
 */
#include "interface/DB/materials/Materials.h"
#include "engine/categories/Category.h"
#include "engine/materials/MaterialElem.h"
#include "engine/materials/MaterialProperties.h"
#include "interface/core/Call.h"
#include "interface/core/elements.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/materials/Material.h"

namespace Vantrel::Tarsil::DB {

using eng::MaterialType;
using Exceptions::ArgumentException, Exceptions::InvalidOperationException;

// Stores the next free id and reads nothing yet. With 500 as the bound, element 499 belongs to the
// set and one made later as 500 does not, unless it is entered.
Materials::Materials(eng::ADocument& document) : m_wpDocument(&document), end_(document.elements().nextId()) {}
// Fills the set once. The flag is raised before the walk, so a further call returns at once.
// Materials made after the set are skipped here, because those added through it come in by
// enter().
void Materials::renew() {
  if (std::exchange(isRead_, true)) return;
  document().elements().each(eng::classOf<eng::MaterialElem>(), [&](const eng::Element& e) {
    if (e.id().get_IntegerValue() < end_) write().insert(wrap<Material>(&e));
  });
}
void Materials::enter(const Ref<Material>& made) { changed().insert(made); }
void Materials::Clear() {
  // Reading first raises the flag. Otherwise a later renew() would fill the emptied set again, and
  // get_Item() would still find the old ids.
  renew();
  MaterialSet::Clear();
}
void Materials::Dispose() {
  // Marks the set as read without reading it, so that renew() cannot fill it after disposal.
  isRead_ = true;
  MaterialSet::Dispose();
}

// Before the set is read, an id below the bound belongs to it if the document has such a material,
// so no walk is needed. After that, and for newer ids, the entries decide. With a bound of 500, id
// 420 is found unread, but 510 must have been entered.
Ref<Material> Materials::get_Item(ElementId id) const {
  return call([&]() -> Ref<Material> {
    const Ref<Material> there = wrap<Material>(document().find<eng::MaterialElem>(id));
    const bool isEntered = isRead_ || id.get_IntegerValue() >= end_;
    return there && (!isEntered || read().count(there)) ? there : nullptr;
  });
}
Ref<Material> Materials::get_Item(const String& name) const {
  return call([&]() -> Ref<Material> {
    // The name is sought in the whole document, then the id is tested for membership. A material
    // outside this set thus gives null even though its name exists.
    const eng::MaterialElem* named = eng::MaterialElem::find(document(), name);
    return named ? get_Item(named->id()) : nullptr;
  });
}
bool Materials::Contains(ElementId id) const { return bool(get_Item(id)); }
bool Materials::Contains(const String& name) const { return bool(get_Item(name)); }

// Shared by the five Add methods: P is the interface class that must match the engine's type,
// since the new wrapper is cast to it.
template<class P> static Ref<P> add(Materials& materials, const Arg<String>& name, MaterialType type) {
  return call(
      [&](const std::string& given) {
        const Ref<P> made = as<P>(create<Material>(materials.document(), "", [&](eng::ADocument& document) {
          return eng::MaterialElem::create(document, given, type);
        }));
        // The new id is not below the bound, so without this the set would not find its own
        // addition. It comes after creation, so a refused name enters nothing.
        materials.enter(made);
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
        // The search covers the document, so a material that this set does not hold is deleted
        // too. An unknown name does nothing.
        const eng::MaterialElem* named = eng::MaterialElem::find(document(), given);
        if (!named) return;
        const ElementId id = named->id();
        // Membership must be asked before the deletion, as get_Item() finds nothing once the
        // element is gone. The entry goes last, so it stays if the change throws.
        const Ref<Material> member = get_Item(id);
        change(document(), [&] { document().remove({id}); });
        if (member) changed().erase(member);
      },
      ARG(name));
}

// --- what an element is made of

static std::vector<eng::MaterialQuantity> quantitiesOf(const Element* element) {
  // An element without a category, or with one that has no material quantities, yields an empty
  // list and the engine is not asked.
  const Ref<DB::Category> category = element->get_Category();
  const bool measured = category && category->get_HasMaterialQuantities();
  return measured ? engine(element).getMaterialQuantities() : std::vector<eng::MaterialQuantity>();
}
Ref<MaterialSet> Element::get_Materials() const {
  return call([&] {
    std::vector<ElementId> ids;
    for (const eng::MaterialQuantity& q : quantitiesOf(this)) ids.push_back(q.materialId);
    return list<MaterialSet, Material>(documentOf(this), ids);
  });
}
// The member pointer picks area or volume, so both share one search and the same checks.
static double quantityOf(const Element* element, const Arg<Ref<Material>>& material,
                         double eng::MaterialQuantity::*measure) {
  return callChecked(
      [&](const eng::MaterialElem& m) {
        const auto all = quantitiesOf(element);
        // This comes before the document check, so an element without quantities answers 0 even
        // for a material from elsewhere.
        if (all.empty()) return 0.0;
        // Ids count within one document. Without this check, a foreign material with the same
        // number could match below.
        if (&m.document() != &documentOf(element))
          throw ArgumentException("Material belongs to different Document from this Element.", "pMaterialADoc");
        for (const eng::MaterialQuantity& q : all)
          if (q.materialId == m.id()) return q.*measure;
        // A material that the element does not contain is no error and measures 0.
        return 0.0;
      },
      material);
}
double Element::GetMaterialArea(const Ref<Material>& material) const {
  return quantityOf(this, ARG(material), &eng::MaterialQuantity::area);
}
double Element::GetMaterialVolume(const Ref<Material>& material) const {
  return quantityOf(this, ARG(material), &eng::MaterialQuantity::volume);
}

// --- the material of a category

Ref<Material> Category::get_Material() const {
  return call([&] {
    // The projection style holds the answer; the cut style is not consulted.
    const eng::GStyleElem* style = getCategory().getGStyle(GraphicsStyleType::Projection);
    if (!style) throw InvalidOperationException("Cannot get the GStyle for the category.");
    return wrap<DB::Material>(document().find(style->materialId));
  });
}
void Category::set_Material(const Ref<DB::Material>& material) {
  call(
      Document::of(document()).ptr(),
      [&](const eng::MaterialElem& chosen) {
        const eng::Category category = getCategory();
        if (category.getCategoryType() != CategoryKind::Model)
          throw InvalidOperationException("Couldn't find proper category type.");
        // The projection style is required, but a category may lack a cut style. Where both exist
        // they change together, so the two views agree.
        const eng::GStyleElem *seen = category.getGStyle(GraphicsStyleType::Projection),
                              *cut = category.getGStyle(GraphicsStyleType::Cut);
        if (!seen) throw InvalidOperationException("Couldn't find item needed to set the material category.");
        change(document(), "Regeneration failed.", [&] {
          document().edit(*seen)->materialId = chosen.id();
          if (cut) document().edit(*cut)->materialId = chosen.id();
        });
      },
      ARG(material));
}

Ref<Materials> Settings::get_Materials() const {
  // Each call makes a new set with a new bound, so materials created since an earlier call appear
  // in it.
  return call([&] { return New<DB::Materials>(m_wpDocument.getValidPtr()); });
}

// --- PropertySetElement

Ref<PropertySetElement> PropertySetElement::Create(const Ref<DB::Document>& document, MaterialAspect materialAspect) {
  return call(
      [&](eng::ADocument& in) {
        // An enumeration can carry a number that names no member, so this is refused before
        // anything is created.
        if (!isMember(materialAspect)) throw Exceptions::ArgumentOutOfRangeException("materialAspect", "");
        return create<PropertySetElement>(
            in, "", [&](eng::ADocument& d) { return eng::PropertySetElement::create(d, materialAspect); });
      },
      ARG(document));
}
Ref<PropertySetElement> PropertySetElement::Duplicate(const Ref<DB::Document>& document, const String& name) const {
  return call(
      [&](eng::ADocument& into, const std::string& given) {
        // The copy is made in the given document, which may differ from that of the source, and
        // takes its values from this element.
        return create<PropertySetElement>(into, "",
                                          [&](eng::ADocument& d) { return engine(this).duplicate(d, given); });
      },
      ARG(document), ARG(name));
}

}  // namespace Vantrel::Tarsil::DB
