/*
 * Reads the appearance assets an application offers and checks that they form trees: an asset
 * holds properties, found by index or by name, and a property can hold others in turn, as
 * "pattern" holds "width". The other test gives such an asset to a material and reads its
 * properties back from there. Both look their asset up by title in the set that the fixture
 * fetches once.
 */
#include "interface/Utility/Asset.h"
#include "interface/DB/materials/Material.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Utility;
using namespace Vantrel::Tarsil::Exceptions;

struct RenderingAssets : TestModel {
  const Ref<AssetSet> all = application->get_Assets(AssetType::Appearance);
  Ref<Asset> find(const char* title) {
    // Titles are compared in full, and the first match wins. Null says that no asset bears the
    // title, which is why the first test asserts the result before it uses it.
    for (const auto& asset : all)
      if (asset->get_Title() == String(title)) return asset;
    return nullptr;
  }
};

TEST_F(RenderingAssets, AreTreesOfTypedProperties) {
  EXPECT_TRUE(all->get_Size() > 10);
  EXPECT_THROW(application->get_Assets(AssetType(3)), ArgumentException);
  EXPECT_THROW(all->Clear(), InvalidOperationException);
  const Ref<Asset> brick = find("Brick, red, running bond");
  ASSERT_TRUE(brick);
  // Asks a set from a second call: orderByAge goes by the asset's place in the catalogue, so the
  // answer does not depend on both sets sharing their objects.
  EXPECT_TRUE(application->get_Assets(AssetType::Appearance)->Contains(brick));
  EXPECT_EQ(brick->get_Type(), AssetPropertyType::APT_Asset);
  EXPECT_EQ(brick->get_LibraryName(), String("Building materials"));
  EXPECT_EQ(as<AssetPropertyDoubleArray4d>(brick->get_Item("color"))->get_Value()->get_Item(0), 0.55);
  EXPECT_EQ(as<AssetPropertyString>(brick->get_Item("description"))->get_Value(), brick->get_Title());
  EXPECT_EQ(as<AssetPropertyTime>(brick->get_Item("published"))->get_Value().get_Year(), 2024);
  const auto pattern = as<AssetProperties>(brick->get_Item("pattern"));
  const auto width = as<AssetPropertyDistance>(pattern->get_Item("width"));
  EXPECT_EQ(width->get_Value(), 8);
  EXPECT_EQ(width->get_DisplayUnitType(), DUT_DECIMAL_INCHES);
  EXPECT_EQ(as<AssetPropertyDoubleMatrix44>(pattern->get_Item("placement"))->get_Value()->get_Size(), 16);

  // Names are matched by case: "color" was found above, "Color" gives null and no exception. A
  // null name is an error instead.
  EXPECT_FALSE(brick->get_Item("Color"));
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { brick->get_Item(nullptr); }).get_ParamName(), "");
  // The nearest wrong indices on either side: the valid ones run from 0 to Size - 1.
  for (const int wrong : {-1, brick->get_Size()}) EXPECT_THROW(brick->get_Item(wrong), ArgumentException);
  for (const auto& asset : all)
    for (int i = 0; i < asset->get_Size(); ++i) {
      const Ref<AssetProperty> p = asset->get_Item(i);
      EXPECT_NE(AssetProperty::GetTypeName(p->get_Type()), String("")) << p->get_Name();
    }
  for (const auto none : {AssetPropertyType::APT_Unknown, AssetPropertyType::APT_Last, AssetPropertyType(13)})
    EXPECT_EQ(thrownBy<ArgumentException>([&] { AssetProperty::GetTypeName(none); }).get_Message(),
              "Invalid property type");
}

TEST_F(RenderingAssets, GiveMaterialsTheirAppearance) {
  const ElementId id = changed([&] { return Material::Create(document, "Brick"); });
  const auto material = as<Material>(document->get_Element(id));
  EXPECT_FALSE(material->get_RenderAppearance());
  changed([&] {
    material->set_RenderAppearance(find("Brick, red, running bond"));
    EXPECT_THROW(material->set_RenderAppearance(nullptr), ArgumentNullException);
  });
  // Fetched before the document closes and used after it: a property refers to the catalogue, not
  // to the material that it was reached through.
  const Ref<AssetProperty> color = material->get_RenderAppearance()->get_Item("color");
  document->Close(false);
  EXPECT_EQ(color->get_Name(), String("color")) << "it outlives whoever gave it";
}
