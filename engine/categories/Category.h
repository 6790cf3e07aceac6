// The categories of a document: those that are built in, and the subcategories that it adds to them.
#pragma once
#include <optional>
#include "engine/document/ADocument.h"
#include "engine/styles/GStyleElem.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using Tarsil::DB::CategoryKind;

class CategoryElem : public ElementClass<CategoryElem, InternalElement> {  // a subcategory of the document's own
public:
  FIELD(std::string, name);
  FIELD(ElementId, parentId, {}, Link::DiesWith);  // or a built-in category
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element& other) const override;  // each category has names of its own
  bool isSameThingAs(const Element& other) const override;
};

class Category {  // a look at one of them
  const ADocument& document_;
  ElementId id_;
  const Tarsil::DB::CategoryInfo* info_;  // null: it is the document's own
  const CategoryElem* own_;
  Category(const ADocument& document, ElementId id, const Tarsil::DB::CategoryInfo* info, const CategoryElem* own)
      : document_(document),
        id_(id),
        info_(info),
        own_(own) {}
public:
  static std::optional<Category> find(const ADocument& document, ElementId id);
  static std::optional<Category> findNamed(const ADocument& document, std::string_view name);  // no subcategories
  static std::vector<ElementId> allOfKind(const ADocument& document, CategoryKind kind);       // no subcategories

  ElementId id() const { return id_; }
  std::string getName() const { return own_ ? own_->name : info_->label; }
  ElementId getParentCategoryId() const { return own_ ? own_->parentId : ElementId(info_->parent); }
  bool isSubcategory() const { return !(getParentCategoryId() == ElementId()); }
  CategoryKind getCategoryType() const;
  const Tarsil::DB::CategoryInfo* getCategoryInfo() const { return info_; }
  bool isVisibleToAPI() const;  // whether add-ins see it at all
  bool canAddSubcategory() const;
  std::vector<ElementId> getSubcategories() const;
  bool hasSubcategory(const std::string& name) const;         // that add-ins see
  const GStyleElem* getGStyle(GraphicsStyleType kind) const;  // null: it is not drawn so
};

// With its styles. Refuses no name: the caller has looked at it.
ElementId createSubcategory(ADocument& document, ElementId parentId, const std::string& name);
void addCategoryStyles(ADocument& document);  // of all built-in categories: part of every new project
// Of one and its subcategories, unless they are there: families have only those in which they are drawn.
void acquireCategoryStyles(ADocument& document, ElementId categoryId);

}  // namespace Vantrel::Engine
