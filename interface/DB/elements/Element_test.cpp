/*
 * Tests what elements do through the public interface: names, types, previews, phases, materials,
 * extents, design options and monitoring. Each test works in the transaction that the fixture
 * starts, on the small project that TestModel supplies. State that is easier to reach in the
 * engine, such as phases, wall layers or hidden elements, is written through native(), and the
 * result is then read back through the wrappers. Many checks compare the exact message or
 * parameter name of an exception, so that wording is part of what is kept stable.
 */
#include <gtest/gtest.h>
#include "engine/materials/MaterialElem.h"
#include "engine/monitoring/Monitoring.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/options/DesignOption.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/View.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The transaction is a member built after the TestModel base, since it needs that base's document.
// SetUp starts it, so a test can change the model at once; no test commits it.
struct Elements : TestModel {
  Transaction t{document, "change"};
  void SetUp() override { t.Start(); }
};

TEST_F(Elements, ANameIsCheckedThenTrimmedThenKeptUnique) {
  const Ref<Level> upper = document->get_Create()->NewLevel(10);
  const Ref<Wall> wall = newWall();
  const std::string taken = level->get_Name();
  struct Case {
    Ref<Element> element;
    std::string name;
    const char* message;
  };
  // The first row breaks two rules at once, as a wall cannot be named either, and shows that
  // characters are checked first. In the last row " " is trimmed to nothing, and the empty name is
  // refused as not unique.
  const Case cases[] = {
      {wall, "a:b", "Name cannot include prohibited characters.\nParameter name: name"},
      {wall, "North", "This element does not support assignment of a user-specified name."},
      {upper, " " + taken + " ", "Name must be unique.\nParameter name: name"},
      {upper, " ", "Name must be unique.\nParameter name: name"},
  };
  for (const Case& c : cases)
    EXPECT_EQ(thrownBy<ApplicationException>([&] { c.element->set_Name(c.name); }).get_Message(), c.message) << c.name;
  upper->set_Name(" Roof ");
  EXPECT_EQ(upper->get_Name(), String("Roof"));
  EXPECT_NO_THROW(upper->set_Name("Roof")) << "it may keep its own";
  EXPECT_EQ(wall->get_Name(), wallType->get_Name()) << "what has no name shows that of its type";
}

TEST_F(Elements, ATypeIsDuplicatedUnderANewName) {
  const Ref<ElementType> thick = wallType->Duplicate(" Thick ");
  EXPECT_EQ(thick->get_Name(), String("Thick"));
  EXPECT_EQ(as<WallType>(thick)->get_Width(), wallType->get_Width());
  // Counted after "Thick" was made and before the refused attempts, so the same count at the end
  // proves that the failed duplicates were taken back.
  const std::size_t types = wallType->GetSimilarTypes().size();
  // Joins message and parameter name with a bar, so a plain "|" means that the ArgumentException
  // carries neither.
  const auto refusal = [&](auto f) {
    const auto x = thrownBy<ArgumentException>(f);
    return x.get_Message() + "|" + x.get_ParamName();
  };
  // A name taken by the copy, the name of the type itself, a prohibited character and a blank are
  // all refused alike, with no text to tell them apart.
  for (const String& name : {thick->get_Name(), wallType->get_Name(), String("a?"), String(" ")})
    EXPECT_EQ(refusal([&] { wallType->Duplicate(name); }), "|");
  // A failure while regenerating is reported just like a bad name, as an ArgumentException without
  // text. The failure of the operation further down is only required to be some
  // ApplicationException.
  document->native().failNextRegeneration(eng::Err::Failed);
  EXPECT_EQ(refusal([&] { wallType->Duplicate("Broken"); }), "|");
  document->native().failNextOperation(eng::Err::Failed);
  EXPECT_THROW(wallType->Duplicate("Broken"), ApplicationException);
  EXPECT_EQ(wallType->GetSimilarTypes().size(), types) << "nothing is left behind";
  EXPECT_EQ(refusal([&] { thick->set_Name(nullptr); }), "|");
  EXPECT_THROW(thick->set_Name(wallType->get_Name()), ArgumentException);
  EXPECT_EQ(doorType->Duplicate(wallType->get_Name())->get_Name(), wallType->get_Name()) << "another kind of type";
}

// Pixels that are not white are counted, as the exact drawing does not matter: there must be more
// than 100 among the 2400, and the corner must stay background. Valid columns run from 0 to 59, so
// 60 is already out of range.
TEST_F(Elements, ATypeShowsAPictureOfItself) {
  for (const Ref<ElementType>& type : {Ref<ElementType>(wallType), Ref<ElementType>(doorType)}) {
    const Ref<Bitmap> picture = type->GetPreviewImage({60, 40});
    int shown = 0;
    for (int x = 0; x < 60; ++x)
      for (int y = 0; y < 40; ++y) shown += picture->GetPixel(x, y)->getAColor() != 0xFFFFFF;
    EXPECT_GT(shown, 100);
    EXPECT_EQ(picture->GetPixel(0, 0)->getAColor(), 0xFFFFFFu);
    EXPECT_THROW(picture->GetPixel(60, 0), ArgumentOutOfRangeException);
  }
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
    if (e->get_Name() == "A3") {  // a sheet of paper has lines only
      const Ref<Bitmap> large = as<FamilySymbol>(e)->GetPreviewImage({6000, 4000});
      int shown = 0;
      // One row across the middle meets only upright lines. More than 10 coloured pixels show that
      // lines survive at this size, and fewer than 200 of 6000 that nothing is filled.
      for (int x = 0; x < 6000; ++x) shown += large->GetPixel(x, 2000)->getAColor() != 0xFFFFFF;
      EXPECT_TRUE(shown > 10 && shown < 200) << shown;  // its edges and its frame
      EXPECT_EQ(large->GetPixel(5999, 3999)->getAColor(), 0xFFFFFFu);
    }
  // Both sides are positive, so the size passes the check for zero, but 2^30 by 2^30 is 2^60
  // pixels, and that fails as an internal error and not as a bad argument.
  EXPECT_THROW(doorType->GetPreviewImage({1 << 30, 1 << 30}), InternalException);
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              wallType->GetPreviewImage({0, 5});
            }).get_Message(),
            "The width and height of the size must be greater than zero.\nParameter name: size");
}

TEST_F(Elements, AnElementTakesOnlyASimilarType) {
  const Ref<Wall> wall = newWall();
  const Ref<FamilyInstance> door = newDoor(wall, XYZ(4, 0, 0));
  const Ref<ElementType> thick = wallType->Duplicate("Thick");
  wall->set_ObjectType(thick);
  EXPECT_EQ(wall->GetTypeId(), thick->get_Id());
  EXPECT_EQ(thrownBy<ArgumentException>([&] { wall->set_ObjectType(doorType); }).get_Message(), "");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { door->set_ObjectType(thick); }).get_Message(), "");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { wall->set_ObjectType(nullptr); }).get_ParamName(), "newSymbol");
  // A level refuses a wall type with the same empty message that walls and doors give for a type
  // of the wrong kind.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { level->set_ObjectType(thick); }).get_Message(), "");
  EXPECT_THROW(wall->ChangeTypeId(doorType->get_Id()), ArgumentException);
  // The refused changes above left the wall with the type it had.
  EXPECT_EQ(wall->GetTypeId(), thick->get_Id());

  EXPECT_TRUE(wall->get_SimilarObjectTypes()->Contains(wallType));
  EXPECT_FALSE(wall->get_SimilarObjectTypes()->get_IsReadOnly());
  // A view answers with null, not with an empty set, so callers must test the result before using
  // it.
  EXPECT_FALSE(first<View>()->get_SimilarObjectTypes());
  const std::vector<ElementId> both{wall->get_Id(), newWall()->get_Id()};
  EXPECT_TRUE(Element::IsValidType(document, both, thick->get_Id()));
  EXPECT_FALSE(Element::CanHaveTypeAssigned(document, {wall->get_Id(), door->get_Id()})) << "they share none";
  // One id that names no element is enough to have the whole list refused, although the wall
  // beside it could take the type.
  EXPECT_THROW(Element::ChangeTypeId(document, {wall->get_Id(), ElementId(999'999)}, wallType->get_Id()),
               ArgumentException);
  Element::ChangeTypeId(document, both, wallType->get_Id());
  EXPECT_EQ(wall->GetTypeId(), wallType->get_Id());
}

TEST_F(Elements, APhaseIsHeldByWhatWasBuiltInIt) {
  const Ref<PhaseArray> phases = document->get_Phases();
  ASSERT_EQ(phases->get_Size(), 2);
  EXPECT_TRUE(phases->get_IsReadOnly());
  const Ref<Phase> first = phases->get_Item(0), last = phases->get_Item(1);
  const Ref<Wall> wall = newWall();
  EXPECT_EQ(wall->get_PhaseCreated()->get_Id(), last->get_Id());
  EXPECT_FALSE(wall->get_PhaseDemolished());
  // Writes the two phases straight into the engine's wall, then asks for its status as seen from
  // the given phase. Every call overwrites both phases, so the rows below do not depend on each
  // other.
  const auto status = [&](ElementId created, ElementId demolished, const Ref<Phase>& seen) {
    const auto e = document->native().edit(wall->native());
    e->phaseCreated = created;
    e->phaseDemolished = demolished;
    return wall->GetPhaseStatus(seen->get_Id());
  };
  // The default id in none stands for "not demolished", or for no phase at all when given as the
  // phase of creation.
  const ElementId one = first->get_Id(), two = last->get_Id(), none;
  using enum ElementOnPhaseStatus;
  // The status depends on where the viewed phase lies. Built in the second phase, the wall is
  // Future from the first and New in its own. Built and demolished in the first, it is Temporary
  // there and Past from the second.
  EXPECT_EQ(status(two, none, first), Future);
  EXPECT_EQ(status(two, none, last), New);
  EXPECT_EQ(status(one, none, last), Existing);
  EXPECT_EQ(status(one, two, last), Demolished);
  EXPECT_EQ(status(one, one, first), Temporary);
  EXPECT_EQ(status(one, one, last), Past);
  EXPECT_EQ(status(none, none, last), None);
  EXPECT_THROW(wall->GetPhaseStatus(level->get_Id()), ArgumentException);
  eng::ADocument& d = document->native();
  // A phase counts as being in order with itself, which is what lets a wall be built and
  // demolished in the same phase.
  EXPECT_TRUE(eng::AllProjectPhases::isOrderCorrect(d, one, two) && eng::AllProjectPhases::isOrderCorrect(d, two, two));
  EXPECT_FALSE(eng::AllProjectPhases::isOrderCorrect(d, two, one));
  // Called for its effect, not its result: the wall now belongs to the first phase only. That
  // phase therefore cannot be deleted, while the second no longer holds the wall and can go.
  status(one, none, first);
  EXPECT_FALSE(document->Delete(one));
  document->Delete({two});
  EXPECT_EQ(document->get_Phases()->get_Size(), 1);
}

TEST_F(Elements, AWallTellsWhatItIsMadeOf) {
  eng::ADocument& d = document->native();
  const auto brick = d.add<eng::MaterialElem>(), wood = d.add<eng::MaterialElem>();
  {
    // The edit sits in a block of its own, so that it has ended before a wall of this type is
    // made.
    const auto type = d.edit(*d.only<eng::WallType>());
    type->layers[0].materialId = type->layers[1].materialId = brick->id();
    type->layers[2].materialId = wood->id();
  }
  const Ref<Wall> wall = newWall(10);
  const auto material = [&](ElementId id) { return as<Material>(document->get_Element(id)); };
  EXPECT_EQ(wall->get_Materials()->get_Size(), 2);
  EXPECT_TRUE(wall->get_Materials()->get_IsReadOnly());
  // The wall is 10 long and 20 high. Its two brick layers are 8/12 thick together, which gives 200
  // * 8/12, or about 133.3. The wood is 6/12 thick and gives 100.
  EXPECT_NEAR(wall->GetMaterialVolume(material(brick->id())), 10 * 20 * 8.0 / 12, 1e-9);
  // Area is summed over layers: two brick layers of 10 * 20 give 400, although the wall has only
  // 200 on a side.
  EXPECT_NEAR(wall->GetMaterialArea(material(brick->id())), 2 * 10 * 20, 1e-9) << "two layers";
  EXPECT_NEAR(wall->GetMaterialVolume(material(wood->id())), 10 * 20 * 6.0 / 12, 1e-9);
  const Ref<Document> other = newProject();
  eng::Transaction elsewhere(other->native());
  // The second project needs a transaction of its own, as the one in the fixture covers only the
  // first document.
  elsewhere.start();
  const Ref<Material> foreign = wrap<Material>(&*other->native().add<eng::MaterialElem>());
  EXPECT_EQ(thrownBy<ArgumentException>([&] { wall->GetMaterialArea(foreign); }).get_Message(),
            "Material belongs to different Document from this Element.\nParameter name: pMaterialADoc");
  // A level gives 0 even for a material of another document, so the check of the document does not
  // reach it. Null is still refused.
  EXPECT_EQ(level->GetMaterialArea(foreign), 0);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { level->GetMaterialArea(nullptr); }).get_ParamName(), "material");
}

TEST_F(Elements, AShapeHasItsExtentsAndItsMakers) {
  const Ref<Wall> wall = newWall(10);
  const Ref<FamilyInstance> door = newDoor(wall, XYZ(4, 0, 0));
  const Ref<BoundingBoxXYZ> box = wall->get_BoundingBox(nullptr);
  // The layers add up to 14/12, laid evenly about the line of the wall, hence 7/12 to either side
  // of y = 0. The door does not make the box any larger.
  EXPECT_TRUE(box->get_Min().IsAlmostEqualTo(XYZ(0, -7.0 / 12, 0)));
  EXPECT_TRUE(box->get_Max().IsAlmostEqualTo(XYZ(10, 7.0 / 12, 20)));
  EXPECT_FALSE(level->get_BoundingBox(first<View>()));
  // Gathers the makers of all faces into a set, since many faces name the same one. The door is
  // among them although the faces are the wall's, because its opening shapes them.
  Vantrel::kvx::set<ElementId> makers;
  for (const Ref<GeometryObject>& solid : wall->get_Geometry(New<Options>())->get_Objects())
    for (const Ref<Face>& face : as<Solid>(solid)->get_Faces())
      for (ElementId id : wall->GetGeneratingElementIds(face)) makers.insert(id);
  EXPECT_EQ(published(makers), (std::vector{wall->get_Id(), door->get_Id()}));
}

TEST_F(Elements, DesignOptionsAndViews) {
  eng::ADocument& d = document->native();
  const auto set = d.add<eng::DesignOptionSet>();
  const ElementId a = eng::DesignOption::create(d, set->id(), "A"), b = eng::DesignOption::create(d, set->id(), "B");
  const auto option = [&](ElementId id) { return as<DB::DesignOption>(document->get_Element(id)); };
  // The first option made in a set is its primary one, with no call to make it so.
  EXPECT_TRUE(option(a)->get_IsPrimary() && !option(b)->get_IsPrimary());
  EXPECT_THROW(option(b)->set_Name("A"), ArgumentException);
  EXPECT_EQ(DB::DesignOption::GetActiveDesignOptionId(document), ElementId());
  eng::DesignOption::activate(d, b);
  EXPECT_EQ(DB::DesignOption::GetActiveDesignOptionId(document), b);
  // New elements join the option that is active when they are made, here B; the copy further down
  // is in B as well.
  const Ref<Wall> wall = newWall();
  EXPECT_EQ(wall->get_DesignOption()->get_Id(), b);
  EXPECT_FALSE(wallType->Duplicate("For all")->get_DesignOption()) << "types are of the whole project";
  const ElementId copy = ElementTransformUtils::CopyElement(document, wall->get_Id(), {0, 20, 0})[0];
  EXPECT_EQ(document->get_Element(copy)->get_DesignOption()->get_Id(), b);
  const Ref<View> view = first<View>();
  EXPECT_TRUE(wall->CanBeHidden(view) && !wallType->CanBeHidden(view) && !wall->IsHidden(view));
  // Hidden by writing to the engine's view. only<DBView>() finds the single view of the model, so
  // it is the one that first<View>() gave.
  d.edit(*d.only<eng::DBView>())->hiddenIds.insert(wall->get_Id());
  EXPECT_TRUE(wall->IsHidden(view));
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { wall->IsHidden(nullptr); }).get_ParamName(), "pView");
  // C is made after B, so that deleting A leaves two candidates, and B, the older, must become
  // primary.
  const ElementId c = eng::DesignOption::create(d, set->id(), "C");
  document->Delete({a});
  document->Regenerate();
  EXPECT_TRUE(option(b)->get_IsPrimary() && !option(c)->get_IsPrimary()) << "the eldest that is left";
  document->Delete({b});
  EXPECT_FALSE(newWall()->get_DesignOption()) << "none is active";
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { wall->get_Id(); }).get_Message(),
            "Object has not been initialized yet.")
      << "it was a part of the option";
}

TEST_F(Elements, OneWatchesAnotherAsLongAsBothLive) {
  const Ref<Wall> copy = newWall(), original = newWall();
  EXPECT_EQ(copy->get_WorksetId(), WorksetId(0)) << "the only one";
  EXPECT_FALSE(copy->IsMonitoringLocalElement() || copy->IsMonitoringLinkElement());
  // Watching goes one way: the copy lists the original, while the original does not know that it
  // is watched. Deleting the original clears the copy's list.
  eng::Monitoring::start(document->native(), copy->get_Id(), original->get_Id());
  EXPECT_EQ(copy->GetMonitoredLocalElementIds(), (std::vector{original->get_Id()}));
  EXPECT_TRUE(copy->IsMonitoringLocalElement() && !copy->IsMonitoringLinkElement());
  EXPECT_FALSE(original->IsMonitoringLocalElement());
  document->Delete(original->get_Id());
  EXPECT_TRUE(copy->GetMonitoredLocalElementIds().empty());
}
