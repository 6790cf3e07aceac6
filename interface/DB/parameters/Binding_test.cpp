/*
 * Follows shared parameters from the text file that defines them to the elements that carry their
 * values. The fixture makes a file with one group and one parameter, and the first tests extend,
 * reopen, damage and fail to save it. The later tests bind such parameters to categories of a
 * document and check who carries them after a rollback, a new binding, a removal, a copy of the
 * document or a move to another one. Document changes go through an explicit transaction or the
 * helper changed.
 */
#include "interface/DB/parameters/Binding.h"
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include "engine/documentFile/DocumentFile.h"
#include "engine/units/UnitsElem.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The process number in the folder's name keeps test processes that run at the same time from
// writing to each other's file.
struct SharedParameters : TestModel {
  const std::string folder = testing::TempDir() + "shared-" + std::to_string(getpid()) + "/",
                    path = folder + "shared.txt";
  Ref<DefinitionFile> file;
  Ref<Definition> rating;

  // The order matters: the name is set first, and opening must then give null because no file
  // exists. Only after the file has been made can it be opened and given the group and the
  // parameter that the tests share.
  void SetUp() override {
    std::filesystem::create_directory(folder);
    application->set_SharedParametersFilename(path);
    EXPECT_FALSE(application->OpenSharedParameterFile()) << "there is none yet";
    // The temporary stream closes at the end of this statement, so the file is on disk before the
    // next line opens it.
    std::ofstream(path) << "";
    file = application->OpenSharedParameterFile();
    rating = file->get_Groups()->Create("Fire")->get_Definitions()->Create("Fire rating", ParameterType::Text);
  }
  void TearDown() override { std::filesystem::remove_all(folder); }

  // Reads the disk anew at each call, so it shows what was really saved and not what the objects
  // in memory hold.
  std::string text() {
    std::ostringstream all;
    all << std::ifstream(path).rdbuf();
    return all.str();
  }
  Ref<CategorySet> categories(std::initializer_list<BuiltInCategory> ids) {
    const auto set = New<CategorySet>();
    for (const BuiltInCategory id : ids) set->Insert(document->get_Settings()->get_Categories()->get_Item(id));
    return set;
  }
};

TEST_F(SharedParameters, StandInAFileThatPeopleCanRead) {
  const Guid guid = as<ExternalDefinition>(rating)->get_GUID();
  // Nobody asked for a save: each Create has already written the file. The parameter's line refers
  // to its group by the number 1 from the group's line.
  EXPECT_EQ(text(),
            "# Shared parameters\ngroup\t1\tFire\nparameter\t" + guid.ToString() + "\tFire rating\tText\t1\tvisible\n");
  // The second name holds a tab, a backslash followed by the letter n, and a real line break.
  // Fields are parted by tabs and entries by line breaks, so the name survives only if writing and
  // reading treat all three distinctly.
  const Ref<DefinitionGroup> fire = file->get_Groups()->get_Item("Fire"), odd = file->get_Groups()->Create("a\tb\\n\n");
  // The name is taken only in the other group. After the move below, one group holds two
  // parameters with equal names, told apart by their GUIDs.
  odd->get_Definitions()->Create("Fire rating", ParameterType::HVACDensity, false);
  as<ExternalDefinition>(rating)->set_OwnerGroup(odd);
  EXPECT_TRUE(fire->get_Definitions()->get_IsEmpty()) << "collections show the file as it is now";

  const Ref<DefinitionFile> again = application->OpenSharedParameterFile();
  EXPECT_EQ(again->get_Groups()->get_Size(), 2);
  const Ref<Definitions> moved = again->get_Groups()->get_Item("a\tb\\n\n")->get_Definitions();
  EXPECT_EQ(moved->get_Size(), 2);
  // Two parameters match when case is ignored, and the first in the collection's order is
  // returned. The comparison gives 0 although both objects come from separate openings of the
  // file, since GUIDs are compared.
  const Ref<Definition> found = moved->get_Item("FIRE RATING");
  EXPECT_EQ(found->CompareTo(rating), 0);
  EXPECT_EQ(found->get_ParameterGroup(), BuiltInParameterGroup::INVALID);
  EXPECT_THROW(again->get_Groups()->Create("fire"), InvalidOperationException);
  // The read-only mark refuses Clear and Insert, while Create remains the way to add something.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { again->get_Groups()->Clear(); }).get_Message(),
            "Collection is read-only");
  EXPECT_THROW(moved->Insert(rating), InvalidOperationException);
  // The definition still holds the closed database, but its name can no longer be asked for.
  again->Dispose();
  EXPECT_THROW(found->get_Name(), InvalidObjectException);
}

// Editors put a byte order mark before a text; and Höhe is written HÖHE in headings.
TEST_F(SharedParameters, AreFoundHoweverPeopleWriteThem) {
  file->get_Groups()->get_Item("Fire")->get_Definitions()->Create("Höhe", ParameterType::Length);
  // These three bytes are the UTF-8 byte order mark. Unless reading skips them, they become part
  // of the first line.
  const std::string marked = "\xEF\xBB\xBF" + text();
  std::ofstream(path) << marked;
  const auto all = application->OpenSharedParameterFile()->get_Groups()->get_Item("FIRE")->get_Definitions();
  // Ö takes two bytes in UTF-8, so folding only the ASCII letters would not find this name. The
  // result keeps the spelling of the file.
  ASSERT_TRUE(all->get_Item("HÖHE"));
  EXPECT_EQ(all->get_Item("HÖHE")->get_Name(), String("Höhe"));
  // Adding to a file that had the mark must leave one that can be read again.
  all->Create("Breite", ParameterType::Length);
  EXPECT_TRUE(
      application->OpenSharedParameterFile()->get_Groups()->get_Item("Fire")->get_Definitions()->get_Item("breite"));
}

TEST_F(SharedParameters, AFailedSaveChangesNothing) {
  const std::string before = text();
  std::filesystem::create_directory(path + ".saving");  // where the new file would be written
  // A file inside keeps the directory from being removed as an empty one could be, so the name
  // stays blocked and every save below fails.
  std::ofstream(path + ".saving/x") << "";
  const Ref<DefinitionGroup> fire = file->get_Groups()->get_Item("Fire");
  EXPECT_THROW(fire->get_Definitions()->Create("Lost", ParameterType::Text), InvalidOperationException);
  EXPECT_THROW(file->get_Groups()->Create("Lost"), InvalidOperationException);
  // The parameter is in this group already, yet setting the group still writes the file and so
  // fails as well.
  EXPECT_EQ(
      thrownBy<InvalidOperationException>([&] { as<ExternalDefinition>(rating)->set_OwnerGroup(fire); }).get_Message(),
      "The shared parameter file was not successfully saved.");
  EXPECT_EQ(fire->get_Definitions()->get_Size(), 1);
  EXPECT_EQ(file->get_Groups()->get_Size(), 1);
  EXPECT_EQ(text(), before);
}

TEST_F(SharedParameters, ADamagedFileIsRefused) {
  // In turn: a group number that is no number, two groups with the number 1, a malformed GUID, an
  // unknown type after a well-formed GUID, and bytes that form no entry.
  for (const char* damage :
       {"group\tx\tA\n", "group\t1\tA\ngroup\t1\tB\n", "parameter\t1234\tA\tText\t1\tvisible\n",
        "group\t1\tA\nparameter\tb8b7c1f0-1c5d-4a52-9d55-5d0d7e1f2a3b\tA\tDragon\t1\tvisible\n", "\x01\x02"}) {
    std::ofstream(path) << damage;
    EXPECT_EQ(thrownBy<InternalException>([&] { application->OpenSharedParameterFile(); }).get_Message(),
              "Error in readParamDatabase")
        << damage;
  }
}

TEST_F(SharedParameters, AreBoundToCategories) {
  const Ref<BindingMap> bindings = document->get_ParameterBindings();
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const auto doorsAndWalls = New<InstanceBinding>(categories({BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors}));
  // Counts the elements of all classes, so that helper elements made by a binding are noticed too.
  const auto count = [&] { return document->native().elements().idsOf(eng::classOf<eng::Element>()).size(); };
  const auto before = count();
  {
    Transaction t(document, "bind");
    t.Start();
    EXPECT_TRUE(bindings->Insert(rating, doorsAndWalls, BuiltInParameterGroup::PG_TEXT));
    EXPECT_EQ(count(), before + 3) << "the parameter, and a binding for each category";
    // Already bound, so the answer is false and no element is added, whatever categories or group
    // are given.
    EXPECT_FALSE(bindings->Insert(rating, doorsAndWalls));
    EXPECT_EQ(count(), before + 3);
    EXPECT_TRUE(bindings->Contains(rating));
    EXPECT_EQ(bindings->get_Size(), 1);
    EXPECT_EQ(as<ElementBinding>(bindings->get_Item(rating))->get_Categories()->get_Size(), 2);
    EXPECT_TRUE(wall->get_Parameter("Fire rating"));
    // Takes back the parameter and its bindings together. The map from before the transaction is
    // used again below and must not show what it held in between.
    t.RollBack();
  }
  EXPECT_FALSE(bindings->Contains(rating));
  EXPECT_TRUE(bindings->get_IsEmpty()) << "a map that was kept shows the document as it is";
  EXPECT_FALSE(wall->get_Parameter("Fire rating"));

  changed([&] { EXPECT_TRUE(bindings->Insert(rating, doorsAndWalls)); });
  const Ref<Parameter> own = wall->get_Parameter(rating);
  // Bound but never set: the text is null, which differs from a text without letters.
  EXPECT_FALSE(own->get_HasValue());
  EXPECT_TRUE(own->get_IsShared() && own->AsString().IsNull());
  EXPECT_EQ(own->get_GUID(), as<ExternalDefinition>(rating)->get_GUID());
  EXPECT_EQ(own->get_Definition()->get_ParameterGroup(), BuiltInParameterGroup::INVALID);
  changed([&] {
    EXPECT_TRUE(own->Set(String("F 30")));
    // Narrows the binding from walls and doors to walls. The wall is in both sets, so its value
    // and the Parameter object obtained earlier stay usable.
    EXPECT_TRUE(bindings->ReInsert(rating, New<InstanceBinding>(categories({BuiltInCategory::OST_Walls}))));
  });
  EXPECT_EQ(own->AsString(), String("F 30")) << "values outlive a new binding";
  changed([&] {
    // The definition taken from an element serves as a key just as the one from the file does.
    // Once it is removed, both further calls find nothing bound and return false.
    EXPECT_TRUE(bindings->Remove(own->get_Definition()));
    EXPECT_FALSE(bindings->Remove(rating));
    EXPECT_FALSE(bindings->ReInsert(rating, doorsAndWalls));
  });
  EXPECT_FALSE(wall->get_Parameter(rating));
}

TEST_F(SharedParameters, TypesCarryWhatIsBoundToThem) {
  const Ref<FamilyInstance> door = changed([&] { return newDoor(newWall(), XYZ(4, 0, 0)); });
  changed([&] {
    const auto doors = New<TypeBinding>(categories({BuiltInCategory::OST_Doors}));
    EXPECT_TRUE(document->get_ParameterBindings()->Insert(rating, doors));
    // With a type binding the door itself does not offer the parameter; its type does, and holds
    // the value.
    EXPECT_FALSE(door->get_Parameter(rating));
    EXPECT_TRUE(doorType->get_Parameter(rating)->Set(String("F 90")));
  });
  EXPECT_EQ(doorType->get_Parameter("Fire rating")->AsString(), String("F 90"));
  EXPECT_TRUE(as<TypeBinding>(document->get_ParameterBindings()->get_Item(rating)));
  EXPECT_EQ(wallType->get_Category()->get_Name(), String("Walls")) << "so wall types can carry parameters, too";
}

TEST_F(SharedParameters, StayInTheDocumentsFileAsItsUnitsDo) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  changed([&] {
    document->get_ParameterBindings()->Insert(rating, New<InstanceBinding>(categories({BuiltInCategory::OST_Walls})));
    wall->get_Parameter(rating)->Set(String("F 30"));
    first<ProjectUnit>()->get_FormatOptions(UT_Length)->set_Units(DUT_METERS);
  });
  eng::ADocument& again = host.newDocument();
  // The image passes from one document to another in memory. Elements keep their ids in it, so the
  // wall can be found by its old id.
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(document->native()));
  const Ref<Wall> same = wrap<Wall>(again.find(wall->get_Id()));
  EXPECT_EQ(same->get_Parameter(rating)->AsString(), String("F 30"));
  EXPECT_TRUE(Document::of(again)->get_ParameterBindings()->Contains(rating));
  EXPECT_EQ(same->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->get_DisplayUnitType(), DUT_METERS);
}

// Numbers of elements say nothing in another document.
TEST_F(SharedParameters, AreKnownByTheirGuidsInOtherDocuments) {
  // Smoke is bound in both documents and rating only in the first, where it comes before smoke.
  // The ids of smoke therefore need not agree, and only its GUID can connect the two.
  const auto smoke = file->get_Groups()->get_Item("Fire")->get_Definitions()->Create("Smoke", ParameterType::Text);
  const auto bound = [&](const Ref<Document>& to, std::initializer_list<Ref<Definition>> definitions) {
    Transaction t(to, "A wall with parameters");
    t.Start();
    const Ref<Wall> wall = to->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {9, 0, 0}),
                                                     wrap<Level>(to->native().only<eng::Level>()), false);
    const auto walls = New<CategorySet>();
    walls->Insert(to->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Walls));
    for (const Ref<Definition>& d : definitions) to->get_ParameterBindings()->Insert(d, New<InstanceBinding>(walls));
    t.Commit();
    return wall;
  };
  const Ref<Wall> here = bound(document, {rating, smoke}), there = bound(newProject(), {smoke});
  const auto own = [&](const Ref<Definition>& d) { return here->get_Parameter(d)->get_Definition(); };
  EXPECT_FALSE(there->get_Parameter(own(rating)));
  ASSERT_TRUE(there->get_Parameter(own(smoke)));
  EXPECT_EQ(there->get_Parameter(own(smoke))->get_Definition()->get_Name(), String("Smoke"));
  EXPECT_FALSE(there->get_Document()->get_ParameterBindings()->Contains(own(rating)));
}

TEST_F(SharedParameters, BindingsAreRefusedAsAWhole) {
  const Ref<BindingMap> bindings = document->get_ParameterBindings();
  Transaction t(document, "refused");
  t.Start();
  const Ref<Wall> wall = newWall();
  // Taken after the wall is made, so that an unchanged position later shows that none of the
  // refused calls left a trace.
  const auto position = document->native().position();
  // Walls alone would do, but one unsuitable category must refuse the whole set.
  const auto lines = New<InstanceBinding>(categories({BuiltInCategory::OST_Walls, BuiltInCategory::OST_Lines}));
  struct Case {
    std::function<void()> run;
    const char* message;
  };
  const Case cases[] = {
      {[&] { bindings->Insert(nullptr, lines); }, "Input key is null or it is not a Definition instance."},
      {[&] { bindings->Insert(rating, nullptr); }, "Input item is null or it is not an ElementBinding instance."},
      {[&] { bindings->Insert(rating, lines); }, "Binding the parameter to the category Lines is not allowed"},
      {[&] { bindings->Insert(rating, New<TypeBinding>()); }, "No categories found in the input item."},
      {[&] { bindings->Contains(nullptr); }, "Input key is null."},
      {[&] { bindings->Remove(nullptr); }, "Input key is null."},
      {[&] { bindings->Clear(); }, ""},
      {[&] { bindings->Erase(rating); }, ""},
  };
  for (const Case& c : cases) EXPECT_EQ(thrownBy<ApplicationException>(c.run).get_Message(), c.message);
  // This definition belongs to the program and not to a shared file, so Insert answers false
  // instead of throwing.
  const Ref<Definition> mark = wall->get_Parameter("Mark")->get_Definition();
  EXPECT_FALSE(bindings->Insert(mark, New<InstanceBinding>(categories({BuiltInCategory::OST_Walls}))));
  EXPECT_EQ(document->native().position(), position);
  const Ref<Definition> hidden = file->get_Groups()->get_Item("Fire")->get_Definitions()->Create(
      "Key", ParameterType::Integer, false);
  EXPECT_TRUE(bindings->Insert(hidden, lines)) << "users do not see it: any category will do";
  EXPECT_TRUE(wall->get_Parameter(hidden));
  // Succeeds only if the refused attempts above left the parameter unbound.
  EXPECT_TRUE(bindings->Insert(
      rating, New<InstanceBinding>(categories({BuiltInCategory::OST_Levels, BuiltInCategory::OST_Grids}))));
  EXPECT_TRUE(level->get_Parameter(rating));
}
