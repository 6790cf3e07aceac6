/*
 * Checks how engine classes, public classes and the objects made for elements find each other.
 * Type lookups go through APITypeMap, while get_Element uses the creator held in the wrapper of a
 * runtime class. Two tests swap that wrapper and put the saved one back, because later lookups
 * read the same runtime class. The last test compares the objects handed out, within one document
 * and between several.
 */
#include "interface/core/Registry.h"
#include <gtest/gtest.h>
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace Vantrel::Tarsil::DB {
// Used below just as template arguments of typeOf, for which a declaration is enough.
class CombinableElement;
class ModelLine;
class Solid;
class Transaction;
namespace Architecture {
class Room;
}
}

using Registry = TestModel;

TEST_F(Registry, PublicClassesLeadToEngineClassesAndBack) {
  // pairs counts the classes that make the round trip; shown counts those that have a wrapper but
  // whose lookup throws InternalException.
  int pairs = 0, shown = 0;
  for (const auto& c : eng::ARuntimeClass::all())
    if (c->wrapper) try {
        // Compares addresses, so a public type that leads back to some other engine class, such as
        // a base, fails here with the name of the class it started from.
        EXPECT_EQ(&APITypeMap::getNativeType(APITypeMap::getManagedType(*c)), c.ptr()) << c->name;
        ++pairs;
      } catch (const InternalException&) { ++shown; }  // nobody can ask for it
  // A lower bound keeps the loop from passing with hardly anything to look at, and lets classes be
  // added without a change here.
  EXPECT_GE(pairs, 30);
// The list is included for its SHOWN entries alone: CUSTOM and TYPE expand to nothing, and each
// SHOWN takes one from shown. Zero at the end means that as many classes threw as the list has
// such entries; the numbers are compared, not the names.
#define CUSTOM(...)
#define TYPE(...)
#define SHOWN(...) --shown;
#include "interface/core/vocabulary/classes.inc"
  EXPECT_EQ(shown, 0);
}

TEST_F(Registry, AnElementIsShownAsTheNearestClassThatHasAPublicOne) {
  // Held as a plain Element, so that the same variable can later take an object that is no Wall.
  Ref<DB::Element> wall = changed([&]() -> Ref<DB::Element> { return newWall(); });
  EXPECT_TRUE(as<Wall>(wall));
  eng::ARuntimeClass& own = eng::classOf<Wall::Engine>();
  // Without a creator of its own, the class has to borrow one from further up, here that of
  // HostObject. The element is fetched again because the first object was already made as a Wall.
  const auto creator = std::exchange(own.wrapper, nullptr);
  wall = document->get_Element(wall->get_Id());
  // Put back before the expectations, which need just the object that was fetched in between.
  own.wrapper = creator;
  EXPECT_TRUE(as<HostObject>(wall));
  EXPECT_FALSE(as<Wall>(wall));
}

// Only the creators registered in the next test make this class, so a successful cast to it proves
// which of them was chosen.
struct TestDoor : FamilyInstance {
  using FamilyInstance::FamilyInstance;
};

TEST_F(Registry, ACreatorMayGoByTheCategory) {
  // Keeps the id and not the object, since the creator has its say when the element is fetched.
  const ElementId id = changed([&] { return newDoor(newWall(), XYZ(4, 0, 0))->get_Id(); });
  eng::ARuntimeClass& own = eng::classOf<FamilyInstance::Engine>();
  const auto creator = own.wrapper;
  // Registers a choice, fetches the door under it and tells whether a TestDoor came out.
  const auto show = [&](APIObjectRuntimeMap::Choice by) {
    APIObjectRuntimeMap::registerObjectRuntimeMap(own, by);  // replaces the earlier one
    const Ref<DB::Element> door = document->get_Element(id);
    return bool(as<TestDoor>(door));
  };
  EXPECT_TRUE(show([](const AObject& e) {
    return byCategory(e, {{BuiltInCategory::OST_Doors, makeWrapper<TestDoor>}}, makeWrapper<FamilyInstance>);
  }));
  // The table has no entry for doors now, so byCategory falls back to its last argument. A plain
  // FamilyInstance is no TestDoor, hence false.
  EXPECT_FALSE(show([](const AObject& e) {
    return byCategory(e, {{BuiltInCategory::OST_Walls, makeWrapper<TestDoor>}}, makeWrapper<FamilyInstance>);
  }));
  // Otherwise doors fetched later would still go through the last choice registered above.
  own.wrapper = creator;
}

TEST_F(Registry, TypesLeadToEngineClassesOrSayWhatToAskForInstead) {
  const std::string onlyHere =
      "Input type is of an element type that exists in the API, but not in Tarsil's native object model. ";
  EXPECT_EQ(APITypeMap::getNativeType(typeOf<Wall>()).name, "VWall");
  EXPECT_EQ(APITypeMap::getNativeType(typeOf<Solid>()).name, "Geometry") << "not GBRep, which stands before it";
  eng::ARuntimeClass boundary;
  boundary.name = "GBRep";
  EXPECT_EQ(thrownBy<InternalException>([&] { APITypeMap::getManagedType(boundary); }).get_Message(),
            "Unrecognized native class not found in type map.");

  // Goes through OfClass, yet the function id names getNativeType, where the refusal arises. The
  // message is cut at its first line break, which leaves out the line with the parameter name;
  // that is compared separately.
  const auto refusal = [&](Type type) {
    const auto x = thrownBy<ArgumentException>([&] { New<FilteredElementCollector>(document)->OfClass(type); });
    EXPECT_EQ(x.get_ParamName(), "type");
    EXPECT_EQ(x.get_FunctionId().get_Function(), "APITypeMap::getNativeType");
    return x.get_Message().substr(0, x.get_Message().find('\n'));
  };
  EXPECT_EQ(refusal(typeOf<Architecture::Room>()),
            onlyHere +
                "Try using Vantrel.Tarsil.DB.SpatialElement instead, and then postprocessing the results to "
                "find the elements of interest.");
  EXPECT_EQ(refusal(typeOf<ModelLine>()),
            onlyHere +
                "Try using Vantrel.Tarsil.DB.CurveElement instead, and then postprocessing the results to find "
                "the elements of interest.");
  EXPECT_EQ(refusal(typeOf<CombinableElement>()),
            onlyHere + "Try using a combination of GenericForm and GeomCombination elements instead.");
  // The two texts differ in the word Element: the fixture is no API type at all, while the next
  // two are refused for not being elements.
  EXPECT_EQ(refusal(typeOf<Registry>()), "Input type is not a recognized Tarsil API type");
  EXPECT_EQ(refusal(typeOf<Transaction>()), "Input type is not a recognized Tarsil API Element type");
  EXPECT_EQ(refusal(typeOf<int>()), "Input type is not a recognized Tarsil API Element type");
}

TEST_F(Registry, DocumentsHaveOneObjectAndElementsANewOneForEachRequest) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  EXPECT_EQ(wall->get_Document(), document);
  EXPECT_EQ(ApplicationServices::Application::of(host), application);
  const Ref<DB::Element> again = document->get_Element(wall->get_Id());
  // Two requests give two objects, so the pointers differ; == on the references still holds,
  // because it goes by the element they stand for.
  EXPECT_NE(again.ptr(), wall.ptr());
  EXPECT_TRUE(again == wall && wall->get_Level() == level && wall->get_Category() == again->get_Category());
  // The same id in another project names a different element, so equal ids alone must not make two
  // references equal.
  const Ref<DB::Element> other = newProject()->get_Element(level->get_Id());
  EXPECT_FALSE(again == level || level == other || level == nullptr || level->get_Category() == other->get_Category());
  // Equality has to work without the element, which is gone from the document by now.
  changed([&] { document->Delete(wall); });
  EXPECT_TRUE(again == wall) << "even now";

  // What a document has once.
  const Ref<Document> family = newFamilyOf(BuiltInCategory::OST_Furniture);
  EXPECT_EQ(document->get_Create(), document->get_Create());
  EXPECT_EQ(family->get_FamilyCreate(), family->get_FamilyCreate());
  EXPECT_EQ(document->get_ParameterBindings(), document->get_ParameterBindings());
  const auto electric = [](const Ref<Document>& d) { return d->get_Settings()->get_ElectricalSetting(); };
  EXPECT_EQ(electric(document), electric(document));
  // Each newProject() is another document, so this shows that the factory and the setting are kept
  // per document and not shared by all.
  EXPECT_FALSE(document->get_Create() == newProject()->get_Create() || electric(document) == electric(newProject()));
}
