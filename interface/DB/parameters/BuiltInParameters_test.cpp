// What elements carry of themselves, without anybody having bound it to them.
#include <unistd.h>
#include "engine/families/FamilyInstance.h"
#include "engine/parameters/keptParameters.h"
#include "engine/parameters/ParamDef.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;

// Members are initialized in the order they are declared, after the base class. The wall must
// stand before the door, which is placed in it.
struct BuiltInParameters : TestModel {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {4, 0, 0}); });
  const ElementId brick = changed([&] { return Material::Create(document, "Brick"); });
  // Null when the element does not carry the parameter; several tests rely on that.
  Ref<Parameter> of(const Ref<Element>& e, BuiltInParameter id) { return e->get_Parameter(id); }
};

TEST_F(BuiltInParameters, SayWhatElementsAre) {
  // The wall's face is 10 by 20 and the door's opening 2.5 by 7, so the area is 200 - 17.5 =
  // 182.5. The volume is that area times the width.
  const double width = wallType->get_Width(), area = 10 * 20 - 2.5 * 7;
  const struct {
    Ref<Element> element;
    BuiltInParameter id;
    // The kind of the value counts as well as its amount: 0, 0.0 and an ElementId are different
    // alternatives.
    eng::ParameterValue value;
    bool isReadOnly;
  } cases[] = {
      {wall, ELEM_CATEGORY_PARAM, ElementId(BuiltInCategory::OST_Walls), true},
      {wall, ELEM_FAMILY_AND_TYPE_PARAM, wallType->get_Id(), false},
      {wall, ELEM_TYPE_PARAM, wallType->get_Id(), false},
      {wall, ALL_MODEL_FAMILY_NAME, std::string("Basic wall"), true},
      {wall, ALL_MODEL_TYPE_NAME, std::string(wallType->get_Name()), true},
      {wall, HOST_AREA_COMPUTED, area, true},
      {wall, HOST_VOLUME_COMPUTED, area * width, true},
      {wall, WALL_BASE_OFFSET, 0.0, false},
      {wall, WALL_STRUCTURAL_USAGE_PARAM, int(StructuralWallUsage::NonBearing), false},
      {wall, ELEM_PARTITION_PARAM, 0, true},
      {wall, DESIGN_OPTION_ID, ElementId(), true},
      {wallType, WALL_ATTR_WIDTH_PARAM, width, true},
      {door, ELEM_CATEGORY_PARAM, ElementId(BuiltInCategory::OST_Doors), true},
      {door, ELEM_FAMILY_PARAM, doorType->get_Family()->get_Id(), true},
      {door, SYMBOL_FAMILY_AND_TYPE_NAMES_PARAM, "Single door: " + std::string(doorType->get_Name()), true},
      {door, INSTANCE_SILL_HEIGHT_PARAM, 0.0, false},
      {door, INSTANCE_HEAD_HEIGHT_PARAM, 7.0, false},
      {doorType, ALL_MODEL_FAMILY_NAME, std::string("Single door"), true},
      {level, LEVEL_ELEV, 0.0, false},
      {level, ELEM_CATEGORY_PARAM, ElementId(BuiltInCategory::OST_Levels), true},
  };
  for (const auto& c : cases) {
    const Ref<Parameter> p = of(c.element, c.id);
    ASSERT_TRUE(p) << nameOf(c.id);
    EXPECT_EQ(p->get_IsReadOnly(), c.isReadOnly) << nameOf(c.id);
    // Reads the value in the way its storage type demands. A parameter stored as another kind than
    // expected then fails the comparison, even if the number is the same.
    const eng::ParameterValue held = p->get_StorageType() == StorageType::Integer  ? eng::ParameterValue(p->AsInteger())
                                     : p->get_StorageType() == StorageType::Double ? p->AsDouble()
                                     : p->get_StorageType() == StorageType::String
                                         ? eng::ParameterValue(std::string(p->AsString()))
                                         : p->AsElementId();
    // Computed measures get a tolerance of 1e-9; texts, integers and ids must match exactly.
    if (const double* number = std::get_if<double>(&c.value))
      EXPECT_NEAR(std::get<double>(held), *number, 1e-9) << nameOf(c.id);
    else EXPECT_EQ(held, c.value) << nameOf(c.id);
  }
  // A level may offer a family only if it has a type.
  EXPECT_FALSE(of(level, ELEM_FAMILY_PARAM) && !level->get_LevelType());
  EXPECT_FALSE(of(wall, INSTANCE_SILL_HEIGHT_PARAM) || of(wallType, DESIGN_OPTION_ID) || of(wallType, SYMBOL_ID_PARAM));
}

// A window is a door that does not reach the floor.
TEST_F(BuiltInParameters, ChangeWhatTheyStandFor) {
  const double whole = of(wall, HOST_AREA_COMPUTED)->AsDouble();
  // With the sill at 16 the head is at 23, but the wall ends at 20. Only 4 of the door's 7 are cut
  // out, so the wall gains 2.5 * 3 = 7.5 of area.
  changed([&] { EXPECT_TRUE(of(door, INSTANCE_SILL_HEIGHT_PARAM)->Set(16)); });
  EXPECT_NEAR(of(wall, HOST_AREA_COMPUTED)->AsDouble(), whole + 2.5 * 3, 1e-9) << "its head is above the wall";
  // The height stays 7, so a head at 10 puts the sill at 3. The opening lies wholly within the
  // wall again and the area is what it was.
  changed([&] { EXPECT_TRUE(of(door, INSTANCE_HEAD_HEIGHT_PARAM)->Set(10)); });
  EXPECT_NEAR(of(door, INSTANCE_SILL_HEIGHT_PARAM)->AsDouble(), 3, 1e-9);
  EXPECT_NEAR(of(wall, HOST_AREA_COMPUTED)->AsDouble(), whole, 1e-9);

  // Without a host there is no sill. The elevation is measured from the level instead: z is 2 and
  // the level is at 0.
  const auto free = changed([&] {
    return document->get_Create()->NewFamilyInstance({30, 0, 2}, doorType, level,
                                                     Structure::StructuralType::NonStructural);
  });
  EXPECT_FALSE(of(free, INSTANCE_SILL_HEIGHT_PARAM));
  EXPECT_EQ(of(free, INSTANCE_ELEVATION_PARAM)->AsDouble(), 2);

  const ElementId thick = changed([&] { return wallType->Duplicate("Thick"); })->get_Id();
  changed([&] {
    // The accepted type is set first and a door's type is then refused, so the check below also
    // shows that the refusal did not disturb the new type.
    EXPECT_TRUE(of(wall, ELEM_FAMILY_AND_TYPE_PARAM)->Set(thick));
    EXPECT_FALSE(of(wall, ELEM_FAMILY_AND_TYPE_PARAM)->Set(doorType->get_Id()));
    EXPECT_TRUE(of(level, LEVEL_ELEV)->Set(3));
  });
  EXPECT_EQ(wall->get_WallType()->get_Id(), thick);
  EXPECT_EQ(level->get_Elevation(), 3);
}

// Set is false, and what stands in the model stays; no other member gets such a value in, either.
TEST_F(BuiltInParameters, RefuseMeasuresThatNothingCanHave) {
  // All refusals happen in one transaction that stays open: a false Set must not end it or spoil
  // what follows.
  Transaction t(document, "impossible");
  t.Start();
  const struct {
    Ref<Element> element;
    BuiltInParameter id;
    // Zero and negative sizes, a height too close to zero, and amounts beyond any model. Offsets
    // and elevations may be negative, so they are tried only with huge amounts of either sign.
    std::vector<double> refused;
  } cases[] = {
      {doorType, DOOR_WIDTH, {0, -1, 1e9, 1e200}}, {doorType, FAMILY_THICKNESS_PARAM, {0, -1, 1e200}},
      {doorType, DOOR_HEIGHT, {0, -1, 1e200}},     {wall, WALL_USER_HEIGHT_PARAM, {0, -1, 1e-9, 1e300}},
      {wall, WALL_BASE_OFFSET, {1e300, -1e300}},   {level, LEVEL_ELEV, {1e300, -1e300}},
      {door, INSTANCE_SILL_HEIGHT_PARAM, {1e300}}, {door, INSTANCE_HEAD_HEIGHT_PARAM, {1e300}},
  };
  for (const auto& c : cases) {
    const Ref<Parameter> p = of(c.element, c.id);
    const double before = p->AsDouble();
    for (const double value : c.refused) EXPECT_FALSE(p->Set(value)) << nameOf(c.id) << " " << value;
    // Exact equality is right here, since a refused value must not even cause a recalculation that
    // rounds differently.
    EXPECT_EQ(p->AsDouble(), before) << nameOf(c.id);
  }
  EXPECT_FALSE(of(wall, WALL_STRUCTURAL_USAGE_PARAM)->Set(99)) << "one of a few choices";
  EXPECT_EQ(of(wall, WALL_STRUCTURAL_USAGE_PARAM)->AsInteger(), 0);
  t.Commit();

  eng::ADocument& d = document->native();
  // Ways into the model that bypass Parameter::Set. The last two edit the native elements
  // directly, so no check in the interface can stop them.
  const std::function<void()> others[] = {
      [&] {
        ElementTransformUtils::MoveElement(document, wall->get_Id(), {1e300, 0, 0});
      },
      [&] {
        document->get_Create()->NewWall(Line::get_Bound({0, 9, 0}, {9, 9, 0}), wallType, level, 1e300, 0, false, false);
      },
      [&] {
        d.edit(d.at<eng::FamilyInstance>(door->get_Id()))->position = {1e300, 0, 0};
      },
      [&] { d.edit(d.at<eng::WallType>(wallType->get_Id()))->layers[0].width = -1; },
  };
  // Taken after the first transaction is committed, as the state to which each attempt has to
  // return.
  const std::string before = pictureOf(d);
  for (const auto& change : others) {
    Transaction other(document, "impossible");
    other.Start();
    // A change may be refused at once by an exception or later by Commit, which then reports
    // RolledBack. After an exception the transaction is still open and has to be rolled back here.
    // The difference of the pointers names the failing case by its index.
    try {
      change();
      EXPECT_EQ(other.Commit(), TransactionStatus::RolledBack) << &change - others;
    } catch (const ApplicationException&) { other.RollBack(); }
    EXPECT_TRUE(pictureOf(d) == before) << &change - others;
  }
}

// --- what is only kept

TEST_F(BuiltInParameters, KeepWhatUsersNote) {
  // Its size is a std::size_t, neither int nor double, and Set must accept such a number for a
  // cost as well.
  const std::vector<int> three(3);
  changed([&] {
    EXPECT_TRUE(of(wall, ALL_MODEL_INSTANCE_COMMENTS)->Set("To be painted"));
    EXPECT_TRUE(of(wallType, ALL_MODEL_TYPE_MARK)->Set("W1"));
    EXPECT_TRUE(of(wallType, ALL_MODEL_COST)->Set(three.size()));
    // Replaces the 3 from the line above; the 12.5 is looked for after the document has been saved
    // and opened again.
    EXPECT_TRUE(of(wallType, ALL_MODEL_COST)->SetValueString("$12.50"));
    EXPECT_TRUE(of(door, DOOR_FRAME_MATERIAL)->Set(brick));
    // An id alone is not enough: a level is no material, so the value set before must stay.
    EXPECT_FALSE(of(door, DOOR_FRAME_MATERIAL)->Set(level->get_Id()));
    EXPECT_TRUE(of(document->get_Element(brick), ALL_MODEL_MANUFACTURER)->Set("Clay & Sons"));
  });
  EXPECT_EQ(wall->get_Parameter("Comments")->AsString(), "To be painted");
  // The door carries the parameter though nothing was noted, so it exists without a value and its
  // text is null.
  EXPECT_FALSE(of(door, ALL_MODEL_INSTANCE_COMMENTS)->get_HasValue());
  EXPECT_TRUE(of(door, ALL_MODEL_INSTANCE_COMMENTS)->AsString().IsNull());
  // Notes on instances and notes on types do not mix, and a level has no such comments.
  EXPECT_FALSE(of(wall, ALL_MODEL_TYPE_COMMENTS) || of(wallType, ALL_MODEL_INSTANCE_COMMENTS) ||
               of(level, ALL_MODEL_INSTANCE_COMMENTS));

  // The mark was set as W1 on the type. The rule ignores case and is applied to walls, so it has
  // to look the value up through each wall's type.
  const auto rule = ParameterFilterRuleFactory::CreateEqualsRule(ElementId(ALL_MODEL_TYPE_MARK), "w1", false);
  const auto found = New<FilteredElementCollector>(document)->OfClass<Wall>()->WherePasses(
      New<ElementParameterFilter>(rule));
  EXPECT_EQ(found->ToElementIds(), std::vector{wall->get_Id()}) << "the type's is the wall's";

  const std::string path = testing::TempDir() + "kept" + std::to_string(getpid());
  document->SaveAs(path);
  const auto again = application->OpenDocumentFile(path);
  // The file goes before the values are checked, so they have to come from the opened document.
  std::remove(path.c_str());
  EXPECT_EQ(again->get_Element(wallType->get_Id())->get_Parameter(ALL_MODEL_COST)->AsDouble(), 12.5);
  EXPECT_EQ(again->get_Element(door->get_Id())->get_Parameter(DOOR_FRAME_MATERIAL)->AsElementId(), brick);
  // Deleting the material clears the reference instead of leaving an id that leads nowhere. Undo
  // must bring back the material and the reference together.
  changed([&] { document->Delete(brick); });
  EXPECT_EQ(of(door, DOOR_FRAME_MATERIAL)->AsElementId(), ElementId());
  document->native().undo();
  EXPECT_EQ(of(door, DOOR_FRAME_MATERIAL)->AsElementId(), brick);
}

// A row of the table that has no kind of value would give a parameter that nobody can set.
TEST_F(BuiltInParameters, AreKeptAsTheirKindOfValue) {
  // Goes through every category, once for elements and once for their types, so that a new row in
  // the table is covered without a change here.
  for (const CategoryInfo& category : allCategories())
    for (const eng::ElemOrSymbol kind : {eng::ElemOrSymbol::Element, eng::ElemOrSymbol::Symbol})
      for (const ElementId id : eng::getKeptParameters(kind, category.id)) {
        const auto parameter = BuiltInParameter(id.get_IntegerValue());
        EXPECT_NE(eng::storageOf(infoOf(parameter)->type), StorageType::None) << nameOf(parameter);
      }
}
