/*
 * Gives add-ins the categories of a document. A Category holds only a weak pointer to the document
 * and an id, so readings such as its name go through getCategory, which looks the category up
 * again and throws if it is gone. Categories is a map by name that renew fills with the visible
 * categories and then marks read-only. New subcategories enter the document through NewSubcategory
 * and are read back from their parent. Settings makes the Categories, and an Element finds its
 * Category through Category::of.
 */
#include "interface/DB/categories/Category.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentException, Exceptions::ArgumentOutOfRangeException, Exceptions::InvalidOperationException;

Category::Category(eng::ADocument& document, ElementId categoryId)
    : m_wpDocument(&document),
      m_categoryId(categoryId) {}
bool Category::isSameAs(const Object& other) const {
  const auto* category = dynamic_cast<const Category*>(&other);
  // Two handles are the same if id and live document agree. Once the document pointer is null, a
  // handle equals nothing, not even itself. GetHashCode uses the id alone, so equal handles share
  // a hash, and so do handles with the same id in two documents.
  return category && m_categoryId == category->m_categoryId && m_wpDocument.ptr() &&
         m_wpDocument.ptr() == category->m_wpDocument.ptr();
}
// Looks before it makes a handle, where the constructor takes any id unchecked. get_Parent and
// Element::get_Category rely on this to turn an id without a category into null.
Ref<Category> Category::of(eng::ADocument& document, ElementId categoryId) {
  return eng::Category::find(document, categoryId) ? New<Category>(document, categoryId) : nullptr;
}
eng::Category Category::getCategory() const {
  const auto category = eng::Category::find(document(), m_categoryId);
  if (!category) throw Exceptions::InvalidObjectException("Failed to get the specified category object.");
  return *category;
}

// --- what it is

String Category::get_Name() const {
  return call([&] { return String(getCategory().getName()); });
}
Ref<Category> Category::get_Parent() const {
  return call([&] { return of(document(), getCategory().getParentCategoryId()); });
}
Ref<CategoryNameMap> Category::get_SubCategories() const {
  return call([&] {
    const auto map = New<CategoryNameMap>();
    for (ElementId id : getCategory().getSubcategories()) {
      const Ref<Category> sub = of(document(), id);
      if (sub->getCategory().isVisibleToAPI()) map->Insert(sub->get_Name(), sub);
    }
    // Locked only after the last Insert. The map is a picture of this moment, built anew by each
    // call, and adding to it would add nothing to the document.
    map->set_IsReadOnlyInternal(true);
    return map;
  });
}
bool Category::get_CanAddSubcategory() const {
  return call([&] { return getCategory().canAddSubcategory(); });
}
// Asks one yes-or-no question of the category's info, chosen by member pointer. A category without
// info answers false to each of them.
static bool allows(const Category& c, bool (CategoryInfo::*what)() const) {
  const CategoryInfo* info = c.getCategory().getCategoryInfo();
  return info && (info->*what)();
}
bool Category::get_IsCuttable() const {
  return call([&] { return allows(*this, &CategoryInfo::isCuttable); });
}
bool Category::get_AllowsBoundParameters() const {
  return call([&] { return allows(*this, &CategoryInfo::takesParameters); });
}
bool Category::get_HasMaterialQuantities() const {
  return call([&] { return allows(*this, &CategoryInfo::hasMaterialQuantities); });
}

// --- all of a document

Categories::Categories(eng::ADocument& document) : m_wpDocument(&document) {}

void Categories::renew() {
  // Fetched before the early return, so that a map already filled still checks its document.
  eng::ADocument& document = m_wpDocument.getValidPtr();
  if (!read().empty()) return;  // documents only add subcategories
  for (const CategoryKind kind :
       {CategoryKind::Model, CategoryKind::Annotation, CategoryKind::Analytical, CategoryKind::Internal})
    for (ElementId id : eng::Category::allOfKind(document, kind))
      if (const auto category = eng::Category::find(document, id); category->isVisibleToAPI())
        changed().insert({String(category->getName()), New<Category>(document, id)});
  set_IsReadOnlyInternal(true);
}

bool Categories::Contains(const String& name) const {
  return call([&] { return CategoryNameMap::Contains(name); });
}
Ref<Category> Categories::get_Item(const String& name) const {
  return call([&] {
    if (!CategoryNameMap::Contains(name))
      throw InvalidOperationException("Category with name " + std::string(name) + " not found.");
    return CategoryNameMap::get_Item(name);
  });
}
Ref<Category> Categories::get_Item(BuiltInCategory categoryId) const {
  return call([&]() -> Ref<Category> {
    eng::ADocument& document = m_wpDocument.getValidPtr();
    const auto category = eng::Category::find(document, categoryId);
    if (!category || !category->isVisibleToAPI()) return nullptr;
    // Subcategories are not in the map, so each call makes a new handle for one. The others come
    // from the map, and asking by id or by name gives the same object.
    if (category->isSubcategory()) return New<Category>(document, categoryId);
    return CategoryNameMap::get_Item(category->getName());
  });
}
void Categories::set_Item(const String& name, const Ref<Category>& item) {
  call([&] {
    if (get_IsReadOnly()) throw InvalidOperationException("The category map cannot be modified directly.");
    // The one assignment that passes is of the handle already held, which changes nothing. A name
    // not in the map is refused inside get_Item.
    if (!(get_Item(name) == item))
      throw InvalidOperationException("The category assigned to the map is already set as a different handle.");
  });
}
bool Categories::Insert(const String&, const Ref<Category>& item) {
  return call([&] {
    if (get_IsReadOnly()) throw InvalidOperationException("The category map cannot be modified directly.");
    return item->getCategory().isVisibleToAPI();  // then it is here already, under its own name
  });
}

Ref<Category> Categories::NewSubcategory(const Ref<Category>& parentCategory, const String& name) {
  return call(
      [&](const Ref<Category>& parent, const std::string& text) {
        eng::ADocument& document = m_wpDocument.getValidPtr();
        // Compares addresses, as ids mean something only within their own document. This and the
        // checks below come before change, so a refused call leaves the document as it was.
        if (&parent->document() != &document)
          throw ArgumentException("The element belongs to another document.", "parentCategory");
        if (!parent->getCategory().canAddSubcategory())
          throw ArgumentException("This category can not add subcategory.", "parentCategory");
        eng::validateNameString(text, "name");
        // Only the names under this parent count: "Trim" may stand under both walls and doors.
        if (parent->getCategory().hasSubcategory(text))
          throw ArgumentException("The name '" + text + "' is already in use.", "name");
        return New<Category>(
            document, change(document, [&] { return eng::createSubcategory(document, parent->get_Id(), text); }));
      },
      ARG(parentCategory), ARG(name));
}

Ref<DB::Category> Element::get_Category() const {
  return call([&] { return DB::Category::of(documentOf(this), engine(this).getCategoryId()); });
}

// --- Settings

Settings::Settings(eng::ADocument& document) : m_wpDocument(&document) {}
Ref<Categories> Settings::get_Categories() const {
  return call([&] { return New<DB::Categories>(m_wpDocument.getValidPtr()); });
}

Ref<Settings> Document::get_Settings() const {
  return call([&] { return New<DB::Settings>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
