/*
 * Checks that a library keeps its own copies of property sets and gives them back unchanged, to
 * documents and through XML files. Each test starts with a structural set "Mild" that has already
 * been put into the library "Steels". The tests then change the set, the library or the file and
 * look at which of the others follow. Refusals show as false or as an exception, and the last test
 * compares the whole document before and after.
 */
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;

struct PropertySetLibraries : TestModel {
  // The process id keeps test runs side by side from writing to the same file.
  const std::string file = testing::TempDir() + "steels" + std::to_string(getpid()) + ".xml";
  // Stays open for the whole test, so the tests change this document without transactions of their
  // own.
  Transaction open{document, "Libraries"};
  Ref<PropertySetElement> mild;
  Ref<PropertySetLibrary> library;
  PropertySetLibraries() {
    open.Start();
    mild = PropertySetElement::Create(document, MaterialAspect::Structural);
    mild->set_Name("Mild");
    // 0.1 has no exact binary form, so a digit lost in writing or reading the file would show.
    mild->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(0.1);
    // XML needs <, & and quotes escaped, and a plain line break inside an attribute would be read
    // back as a space.
    mild->get_Parameter(PHY_MATERIAL_PARAM_GRADE)->Set("<S 235> & \"more\"\nof it");
    mild->get_Parameter(PHY_MATERIAL_PARAM_SUBCLASS)->Set("Steel");
    library = PropertySetLibrary::Create(document);
    library->SetName("Steels");
    // The library now holds a copy with 0.1, which later changes to mild do not reach.
    library->AddPropertySet(mild->get_Id());
  }
  ~PropertySetLibraries() { std::filesystem::remove(file); }
  // The stream is a temporary, so the file is written and closed by the end of this statement,
  // before an import opens it.
  void write(const std::string& text) { std::ofstream(file) << text; }
};

TEST_F(PropertySetLibraries, KeepSetsForOtherDocuments) {
  // From here on mild has 7, while the library's "Mild" still has 0.1.
  mild->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(7.0);
  EXPECT_THROW(library->AddPropertySet(mild->get_Id()), ArgumentException) << "the name is taken";
  library->AddPropertySetWithName(mild->get_Id(), "Hard");
  // A level is an element, but no property set.
  EXPECT_THROW(library->AddPropertySet(level->get_Id()), ArgumentException);
  // "Mild" and "Hard" both came from mild with the subclass "Steel", hence 2. The same call again
  // finds none left.
  EXPECT_EQ(library->RenameSubclass("Steel", "Metal"), 2);
  EXPECT_EQ(library->RenameSubclass("Steel", "Metal"), 0);
  EXPECT_FALSE(library->RenamePropertySet("Hard", "Mild"));
  EXPECT_TRUE(library->RenamePropertySet("Hard", "Very hard"));
  EXPECT_TRUE(library->HasPropertySet("Very hard"));
  EXPECT_FALSE(library->RemovePropertySet("Hard"));
  EXPECT_EQ(PropertySetLibrary::Find(document, "Steels"), library->get_Id());
  EXPECT_EQ(PropertySetLibrary::Find(document, "Woods"), ElementId());

  const Ref<Document> elsewhere = newProject();
  Transaction there(elsewhere, "Take over");
  there.Start();
  const auto young = [](const Ref<PropertySetElement>& set) {
    return set->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->AsDouble();
  };
  const Ref<PropertySetElement> taken = library->AddToDocument("Mild", elsewhere, false);
  EXPECT_EQ(young(taken), 0.1) << "as it was when the library got it";
  EXPECT_EQ(taken->get_Parameter(PHY_MATERIAL_PARAM_SUBCLASS)->AsString(), String("Metal"));
  // "Mild" is taken in the other document and may not be overwritten, so the set that is there
  // comes back, still with 0.1.
  const auto same = library->AddToDocumentWithName("Very hard", elsewhere, false, "Mild");
  EXPECT_EQ(same->get_Id(), taken->get_Id());
  EXPECT_EQ(young(taken), 0.1);
  // Overwriting changes the element in place: taken, fetched earlier, now reads 7.
  library->AddToDocumentWithName("Very hard", elsewhere, true, "Mild");
  EXPECT_EQ(young(taken), 7);
  EXPECT_THROW(library->AddToDocument("Soft", elsewhere, true), ArgumentException);

  library->set_ReadOnly(true);
  EXPECT_THROW(library->RemovePropertySet("Mild"), InvalidOperationException);
  library->set_ReadOnly(false);
  EXPECT_TRUE(library->RemovePropertySet("Mild"));
}

TEST_F(PropertySetLibraries, GoThroughFiles) {
  EXPECT_TRUE(library->ExportXml(file));
  EXPECT_FALSE(library->ExportXml("/no/such/folder/steels.xml"));
  const auto another = PropertySetLibrary::ImportXml(document, file, false);
  EXPECT_EQ(another->GetName(), String("Steels 2"));
  // Neither the 7 nor "Hard" is in the file, so the import and AddToDocument below have something
  // to undo.
  mild->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(7.0);
  library->AddPropertySetWithName(mild->get_Id(), "Hard");
  EXPECT_EQ(PropertySetLibrary::ImportXml(document, file, true)->get_Id(), library->get_Id());
  // The file's sets replace those of the library and are not merged with them, so "Hard" is gone.
  EXPECT_FALSE(library->HasPropertySet("Hard"));
  library->AddToDocument("Mild", document, true);
  EXPECT_EQ(mild->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->AsDouble(), 0.1) << "to the last digit";
  EXPECT_EQ(mild->get_Parameter(PHY_MATERIAL_PARAM_GRADE)->AsString(), String("<S 235> & \"more\"\nof it"));

  write("<PropertySetLibrary name=\"Woods\" locked=\"true\"/>");
  const auto locked = PropertySetLibrary::ImportXml(document, file, true);
  EXPECT_TRUE(locked->get_Locked() && locked->get_ReadOnly());
  EXPECT_THROW(locked->set_ReadOnly(false), InvalidOperationException);
  EXPECT_THROW(locked->AddPropertySet(mild->get_Id()), InvalidOperationException);
  // The lock holds against an import too, even of the very file the library came from.
  EXPECT_THROW(PropertySetLibrary::ImportXml(document, file, true), InvalidOperationException);
}

// A file that anybody may have written leaves the document as it was.
TEST_F(PropertySetLibraries, TakeNothingFromHostileFiles) {
  // Stops inside the value of behavior. Each text that uses it goes on with a value and the
  // closing quote, such as Wild" or Isotropic".
  const std::string sets = "<PropertySetLibrary name=\"A\"><PropertySet name=\"B\" aspect=\"Thermal\" behavior=\"";
  // A million tags that are opened and not closed: a reader that calls itself for each level would
  // run out of stack.
  std::string deep;
  for (int i = 0; i < 1000000; ++i) deep += "<a>";
  const auto before = pictureOf(document->native());
  const std::string hostile[] = {
      "",
      "no XML",
      "<PropertySetLibrary>",
      "<PropertySetLibrary name=\"A\"><Wall/></PropertySetLibrary>",
      "<!DOCTYPE x [<!ENTITY a SYSTEM \"file:///etc/passwd\">]><PropertySetLibrary name=\"&a;\"/>",
      "<!DOCTYPE x [<!ENTITY a \"aaaaaaaaaa\"><!ENTITY b \"&a;&a;&a;&a;\">]><PropertySetLibrary name=\"&b;\"/>",
      sets + "Wild\"/></PropertySetLibrary>",
      sets +
          "Isotropic\"><Property name=\"PHY_MATERIAL_PARAM_YOUNG_MOD1\">nan</Property></PropertySet>"
          "</PropertySetLibrary>",
      sets +
          "Isotropic\"><Property name=\"PHY_MATERIAL_PARAM_YOUNG_MOD1\">7 N</Property></PropertySet>"
          "</PropertySetLibrary>",
      deep};
  for (const std::string& text : hostile) {
    write(text);
    // Shows only the start of the text on failure, as the last one is three million characters
    // long.
    EXPECT_THROW(PropertySetLibrary::ImportXml(document, file, true), InvalidDataStreamException)
        << text.substr(0, 200);
  }
  // Reading this device never comes to an end, so the import has to give up by itself.
  EXPECT_THROW(PropertySetLibrary::ImportXml(document, "/dev/zero", true), FileAccessException);
  EXPECT_THROW(PropertySetLibrary::ImportXml(document, "/no/such/file", true), FileNotFoundException);
  EXPECT_EQ(pictureOf(document->native()), before);
}
