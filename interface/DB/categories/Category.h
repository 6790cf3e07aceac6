// Categories sort elements, and say how they are drawn and what they can have. The settings of a document list them.
#pragma once
#include <optional>
#include "interface/core/Held.h"
#include "interface/DB/elements/Collections.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {
class Category;
}
namespace Vantrel::Tarsil::DB::Electrical {
class ElectricalSetting;
}
namespace Vantrel::Tarsil::DB {

class Color;
class GraphicsStyle;
class Material;
class Materials;
class TilePatterns;
class VolumeCalculationSetting;
class View;

// The categories of a document, their subcategories, and how they are drawn.
class Category : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  ElementId m_categoryId;
public:
  Category(Vantrel::Engine::ADocument& document, ElementId categoryId);
  static Ref<Category> of(Vantrel::Engine::ADocument& document, ElementId categoryId);  // null for the invalid id
  Vantrel::Engine::Category getCategory() const;                                        // as the document has it now
  Vantrel::Engine::ADocument& document() const { return m_wpDocument.getValidPtr(); }
  bool isSameAs(const Object& other) const override;
  int GetHashCode() const override { return m_categoryId.get_IntegerValue(); }
  std::int64_t orderByAge() const override { return GetHashCode(); }

  String get_Name() const;
  ElementId get_Id() const { return m_categoryId; }
  Ref<Category> get_Parent() const;  // null: it is no subcategory
  Ref<CategoryNameMap> get_SubCategories() const;
  bool get_CanAddSubcategory() const;
  bool get_IsCuttable() const;             // plans and sections can cut its elements
  bool get_AllowsBoundParameters() const;  // shared parameters: see BindingMap
  bool get_HasMaterialQuantities() const;  // see Element::GetMaterialVolume

  Ref<Color> get_LineColor() const;
  void set_LineColor(const Ref<Color>& lineColor);
  Ref<GraphicsStyle> GetGraphicsStyle(GraphicsStyleType graphicsStyleType) const;  // null: it is not drawn so
  std::optional<int> GetLineWeight(GraphicsStyleType graphicsStyleType) const;     // none: it is not drawn so
  void SetLineWeight(int lineWeight, GraphicsStyleType graphicsStyleType);         // 1 to 16
  Ref<DB::Material> get_Material() const;                                          // null: none was chosen
  void set_Material(const Ref<DB::Material>& material);
  bool get_AllowsVisibilityControl(const Ref<View>& view) const;
  bool get_Visible(const Ref<View>& view) const;
  void set_Visible(const Ref<View>& view, bool visible);
};

class Categories : public CategoryNameMap {  // all that add-ins see, but no subcategories
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
protected:
  void renew() override;
public:
  explicit Categories(Vantrel::Engine::ADocument& document);
  bool Contains(const String& name) const;
  Ref<Category> get_Item(const String& name) const;          // refused where there is none
  Ref<Category> get_Item(BuiltInCategory categoryId) const;  // null: add-ins do not see it
  void set_Item(const String& name, const Ref<Category>& item) override;
  bool Insert(const String& key, const Ref<Category>& item) override;
  Ref<Category> NewSubcategory(const Ref<Category>& parentCategory, const String& name);
};

// The way to the settings that belong to a whole document.
class Settings : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  explicit Settings(Vantrel::Engine::ADocument& document);
  Ref<DB::Categories> get_Categories() const;
  Ref<DB::Materials> get_Materials() const;  // as they are now
  Ref<DB::TilePatterns> get_TilePatterns() const;
  Ref<DB::VolumeCalculationSetting> get_VolumeCalculationSetting() const;  // how it measures rooms
  Ref<Electrical::ElectricalSetting> get_ElectricalSetting() const;        // voltages, and what wires are made of
};

}  // namespace Vantrel::Tarsil::DB
