/*
 * Tests categories as an add-in meets them: finding them by name and id, adding subcategories,
 * giving them a material, and setting the styles in which they are drawn. The tests share a
 * fixture that holds one Categories map and the walls category taken from it. Changes run in a
 * transaction or inside changed, and the tests then read back through the same handles, which
 * shows that handles follow the document and keep no values of their own.
 */
#include "interface/DB/categories/Category.h"
#include "engine/materials/MaterialElem.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/styles/GraphicsStyle.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The order of the members matters: walls is initialised from all, so all must be declared first.
struct CategoriesOfADocument : TestModel {
  Ref<Categories> all = document->get_Settings()->get_Categories();
  Ref<Category> walls = all->get_Item(BuiltInCategory::OST_Walls);
};

TEST_F(CategoriesOfADocument, AreFoundByNameAndId) {
  EXPECT_EQ(walls->get_Name(), String("Walls"));
  EXPECT_EQ(all->get_Item("Walls"), walls) << "the same object again";
  // The hash is the integer value of the category's id.
  EXPECT_EQ(walls->GetHashCode(), -2000011);
  EXPECT_FALSE(walls->get_Parent());
  EXPECT_TRUE(walls->get_IsCuttable() && walls->get_AllowsBoundParameters() && walls->get_CanAddSubcategory());
  EXPECT_FALSE(all->get_Item(BuiltInCategory::OST_IOSGhost)) << "of no concern to add-ins";
  EXPECT_FALSE(all->get_Item(BuiltInCategory::OST_ImportObjectStyles)->get_CanAddSubcategory());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { all->get_Item("Dragons"); }).get_Message(),
            "Category with name Dragons not found.");
  EXPECT_FALSE(all->Contains("Dragons"));
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { all->Insert("x", walls); }).get_Message(),
            "The category map cannot be modified directly.");
  // Walks the whole map and counts walls by id, so a category listed twice would give 2, and one
  // that is left out 0.
  int seen = 0;
  for (const Ref<Category>& c : all) seen += c->get_Id() == walls->get_Id();
  EXPECT_EQ(seen, 1);
  EXPECT_GT(all->get_Size(), 100);
  document->Close(false);
  // The handle outlives its document, but a reading has to reach the document and so throws.
  EXPECT_THROW(walls->get_Name(), InvalidObjectException);
}

TEST_F(CategoriesOfADocument, TakeSubcategoriesOfNewNames) {
  // Must stand before the transaction starts. Parent and name pass every check, so what refuses
  // the call is the change itself.
  EXPECT_THROW(all->NewSubcategory(walls, "Trim"), ModificationOutsideTransactionException);
  Transaction t(document, "trim");
  t.Start();
  const Ref<Category> trim = all->NewSubcategory(walls, "Trim");
  EXPECT_EQ(trim->get_Parent()->get_Id(), walls->get_Id());
  EXPECT_EQ(thrownBy<ArgumentException>([&] { all->NewSubcategory(walls, "Trim"); }).get_Message(),
            "The name 'Trim' is already in use.\nParameter name: name");
  // Names are compared with case, so "TRIM" is free while "Trim" is taken.
  EXPECT_EQ(all->NewSubcategory(walls, "TRIM")->get_Name(), String("TRIM"));
  EXPECT_TRUE(walls->get_SubCategories()->Contains("Trim") && walls->get_SubCategories()->Contains("TRIM"));
  EXPECT_EQ(all->NewSubcategory(all->get_Item("Doors"), "Trim")->get_Name(), String("Trim")) << "each has its own";
  EXPECT_THROW(all->NewSubcategory(walls, "  "), ArgumentException);
  EXPECT_THROW(all->NewSubcategory(walls, "a:b"), ArgumentException);
  // Trim is itself a subcategory and cannot take one, so the tree stays two levels deep.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { all->NewSubcategory(trim, "Fine"); }).get_Message(),
            "This category can not add subcategory.\nParameter name: parentCategory");
  trim->SetLineWeight(5, GraphicsStyleType::Projection);
  EXPECT_EQ(trim->GetLineWeight(GraphicsStyleType::Projection), 5);
  t.RollBack();
  EXPECT_FALSE(walls->get_SubCategories()->Contains("Trim"));
  // The rollback took the category away, so the lookup by the id in trim finds nothing and throws.
  EXPECT_THROW(trim->get_Name(), InvalidObjectException);
}

TEST_F(CategoriesOfADocument, HaveAMaterial) {
  EXPECT_FALSE(walls->get_Material());
  changed([&] {
    const Ref<Material> brick = wrap<Material>(&*document->native().add<eng::MaterialElem>());
    walls->set_Material(brick);
    EXPECT_EQ(walls->get_Material()->get_Id(), brick->get_Id());
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { all->get_Item("Grids")->set_Material(brick); }).get_Message(),
              "Couldn't find proper category type.");
    EXPECT_THROW(walls->set_Material(nullptr), ArgumentNullException);
  });
}

TEST_F(CategoriesOfADocument, AreDrawnInTheirStyles) {
  const Ref<Category> furniture = all->get_Item("Furniture");
  changed([&] {
    // The values just outside the range of 1 to 16; the upper end itself is accepted below.
    for (const int weight : {0, 17})
      EXPECT_THROW(walls->SetLineWeight(weight, GraphicsStyleType::Cut), ArgumentOutOfRangeException);
    walls->SetLineWeight(16, GraphicsStyleType::Cut);
    walls->SetLineWeight(2, GraphicsStyleType::Projection);
    walls->set_LineColor(New<Color>(10, 20, 30));
    // The weight 1 is in range, so the refusal comes from furniture having no cut style. Reading
    // that style below gives nullopt or null instead of throwing.
    EXPECT_EQ(
        thrownBy<InvalidOperationException>([&] { furniture->SetLineWeight(1, GraphicsStyleType::Cut); }).get_Message(),
        "Cannot access the Cut graphics style of this category.");
  });
  EXPECT_EQ(walls->GetLineWeight(GraphicsStyleType::Cut), 16) << "each style has a weight of its own";
  // The three parts of the colour differ, so a mix-up of their order would show here.
  EXPECT_EQ(walls->get_LineColor()->get_Green(), 20);
  EXPECT_EQ(furniture->GetLineWeight(GraphicsStyleType::Cut), std::nullopt);
  EXPECT_FALSE(furniture->GetGraphicsStyle(GraphicsStyleType::Cut));
  EXPECT_EQ(walls->GetGraphicsStyle(GraphicsStyleType::Cut)->get_GraphicsStyleType(), GraphicsStyleType::Cut);
  EXPECT_EQ(walls->GetGraphicsStyle(GraphicsStyleType::Cut)->get_GraphicsStyleCategory()->get_Id(), walls->get_Id());
  EXPECT_EQ(walls->GetGraphicsStyle(GraphicsStyleType::Cut)->get_Name(), "Walls");
  // A number cast to the enumeration is refused, unlike a style that the category merely lacks.
  EXPECT_THROW(walls->GetGraphicsStyle(GraphicsStyleType(3)), ArgumentOutOfRangeException);
}
