/*
 * Tests the application through its interface: options, journal, templates, copies of models,
 * family descriptions, events, and what is left of an add-in after its end. Many tests change
 * state through the engine's host and read it through the interface, or the other way round, so
 * both have to work on the same data. Files go into a folder that the fixture makes before each
 * test and removes after it. Within a test the order of steps counts, since later ones use files
 * that earlier ones have saved.
 */
#include "interface/ApplicationServices/Application.h"
#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>
#include "engine/application/ApplicationOptions.h"
#include "engine/families/Family.h"
#include "interface/ApplicationServices/ControlledApplication.h"
#include "interface/Collections/StringStringMap.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/events/eventTable.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "interface/DB/site/City.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::ApplicationServices;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
namespace fs = std::filesystem;

// The paths are only names at first: a test that needs a house or a door has to save it before
// use.
struct Applications : TestModel {
  // The process number keeps test processes that run at the same time out of each other's folders.
  const fs::path folder = testing::TempDir() + "application-" + std::to_string(getpid());
  // Members are initialised in the order of their declaration, so folder has to stand before the
  // paths that are built from it.
  const std::string house = folder / "House.tarsil", door = folder / "Door.tarsilf", copy = folder / "Copy.tarsil";
  Applications() { fs::create_directory(folder); }
  // This also removes files that a test has made under names of its own.
  ~Applications() override { fs::remove_all(folder); }

  // Reads in binary mode, so that two models can be compared byte by byte. A file that cannot be
  // opened gives an empty text, just as an empty file does.
  static std::string textOf(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    return text.str();
  }
};

TEST_F(Applications, KnowTheLanguageByItsCode) {
  // This is a reference into the engine's options, so each assignment in the loop changes what
  // get_Language sees next.
  std::string& code = host.service<eng::ApplicationOptions>().language;
  EXPECT_EQ(application->get_Language(), LanguageType::English_USA);
  // The first entry spells out std::pair, from which the type of the list is deduced. SVE shows
  // that a code without a match gives Unknown and no exception.
  for (const auto& [text, language] : {std::pair{"enu", LanguageType::English_USA},
                                       {"CHS", LanguageType::Chinese_Simplified},
                                       {"PTB", LanguageType::Brazilian_Portuguese},
                                       {"SVE", LanguageType::Unknown},
                                       {"", LanguageType::Unknown}}) {
    code = text;
    EXPECT_EQ(application->get_Language(), language) << text;
  }
}

TEST_F(Applications, KeepLibraryPathsThatLeadSomewhere) {
  const auto paths = New<Collections::StringStringMap>();
  paths->Insert("Doors", "/library/doors");
  // A name without a path is dropped: the map read back below holds Doors alone.
  paths->Insert("Windows", nullptr);
  application->set_LibraryPaths(paths);
  using Map = std::map<std::string, std::string>;
  EXPECT_EQ(application->GetLibraryPaths(), (Map{{"Doors", "/library/doors"}}));
  // The text has 15 characters, the 14 of /library/walls and a zero at the end. It reads back
  // equal to the 14 without the zero.
  application->SetLibraryPaths({{"Walls", std::string("/library/walls\0", 15)}});
  // Setting the paths replaces the whole map, so Doors is gone and Walls is the only entry.
  EXPECT_EQ(application->get_LibraryPaths()->get_Size(), 1);
  EXPECT_EQ(application->get_LibraryPaths()->get_Item("Walls"), String("/library/walls"));
  EXPECT_THROW(application->set_LibraryPaths(nullptr), ArgumentNullException);
}

TEST_F(Applications, KnowWhereCitiesLie) {
  const Ref<CitySet> cities = application->get_Cities();
  // The set can be read but not changed by its callers.
  EXPECT_THROW(cities->Clear(), InvalidOperationException);
  // Cities give their angles in radians. The arc cosine of -1 is pi, so a degree is about 0.01745
  // and the limit of 90 degrees about 1.571.
  const double degree = std::acos(-1) / 180;
  int found = 0;
  for (const Ref<City>& city : cities) {
    EXPECT_LE(std::abs(city->get_Latitude()), 90 * degree);
    EXPECT_LE(std::abs(city->get_Longitude()), 180 * degree);
    if (!(city->get_Name() == String("Tokyo, Japan"))) continue;
    ++found;
    // A tenth of a degree either way is allowed, so any latitude from 35.55 to 35.75 degrees will
    // do.
    EXPECT_NEAR(city->get_Latitude(), 35.65 * degree, degree / 10);
    EXPECT_NEAR(city->get_Longitude(), 139.74 * degree, degree / 10);
    EXPECT_EQ(city->get_TimeZone(), 9);
    EXPECT_EQ(city->get_WeatherStation(), String("RJTI"));
  }
  // Without this count the test would pass if no city had the name, as the checks above would be
  // skipped. A second entry of that name would give 2.
  EXPECT_EQ(found, 1);
}

TEST_F(Applications, HaveASwitchForEachWarning) {
  // Two switches are turned off and all four are read, so a setter that also reached one of the
  // other two would show here.
  application->set_ShowGraphicalWarningPipeDisconnects(false);
  application->set_ShowGraphicalWarningElectricalDisconnects(false);
  EXPECT_TRUE(application->get_ShowGraphicalWarningDuctDisconnects());
  EXPECT_FALSE(application->get_ShowGraphicalWarningPipeDisconnects());
  EXPECT_TRUE(application->get_ShowGraphicalWarningCableTrayConduitDisconnects());
  EXPECT_FALSE(application->get_ShowGraphicalWarningElectricalDisconnects());
}

TEST_F(Applications, AreQuiescentWhileNobodyIsAtWork) {
  EXPECT_TRUE(application->get_IsQuiescent());
  int calls = 0;
  // The handler adds 1 only if the application is busy. The count of 1 below thus shows both that
  // it was called and that saving counts as work.
  application->add_DocumentSavingAs([&](auto&, auto&) { calls += !application->get_IsQuiescent(); });
  document->SaveAs(house);
  EXPECT_EQ(calls, 1);
  // A change counts as work as well, and the application is quiescent again as soon as it is over.
  changed([&] { EXPECT_FALSE(application->get_IsQuiescent()); });
  EXPECT_TRUE(application->get_IsQuiescent());
}

TEST_F(Applications, RecordEachCommentAsALine) {
  const std::string journal = folder / "journal.txt";
  EXPECT_EQ(application->get_RecordingJournalFilename(), String(""));
  host.journal.record(journal);
  EXPECT_EQ(application->get_RecordingJournalFilename(), String(journal));
  // The line break in the comment becomes a space, so that one comment stays one line. With true,
  // the date and time stand before the text.
  application->WriteJournalComment("first\nsecond", false);
  application->WriteJournalComment("later", true);
  // regex_match has to cover the whole file, so nothing but these two lines may be in it. The
  // eight characters of [\d:]{8} are a time such as 12:34:56.
  EXPECT_TRUE(std::regex_match(textOf(journal), std::regex("first second\n\\d{4}-\\d\\d-\\d\\d [\\d:]{8} later\n")))
      << textOf(journal);
  EXPECT_THROW(application->WriteJournalComment(nullptr, false), ArgumentNullException);
  host.journal.record({});
  // Naming the same file again must keep its content: the first comment still stands at position
  // 0.
  host.journal.record(journal);
  EXPECT_EQ(textOf(journal).find("first second\n"), 0u) << "it goes on where it ended";
  document->SaveAs(house);
  EXPECT_THROW(host.journal.record(std::string(house)), FileAccessException) << "that is a model";
  // A refused file changes nothing: the journal named before stays in use.
  EXPECT_EQ(host.journal.getRecordingJournalFilename(), journal);
}

TEST_F(Applications, OpenTheSharedParametersThatThereAre) {
  EXPECT_FALSE(application->OpenSharedParameterFile()) << "nobody has named a file";
  // Naming a file that does not exist is allowed. Only opening it shows that it is missing, by a
  // null result.
  application->set_SharedParametersFilename((folder / "none.txt").string());
  EXPECT_FALSE(application->OpenSharedParameterFile());
  application->set_SharedParametersFilename((folder / "empty.txt").string());
  // The stream creates the file after its name has been set, so it is looked for at opening and
  // not at naming. Even an empty file gives a definition file.
  std::ofstream(folder / "empty.txt").flush();
  EXPECT_TRUE(application->OpenSharedParameterFile());
}

TEST_F(Applications, MakeFamiliesFromFamilyTemplatesOnly) {
  // Both files come from the same document. Below, each serves as a template for one kind and is
  // refused for the other with the same message.
  document->SaveAs(house);
  document->SaveAs(door, false);
  const char* const refusal = "Input template file is invalid for the document type to be created!";
  EXPECT_EQ(thrownBy<ArgumentException>([&] { application->NewFamilyDocument(house); }).get_Message(), refusal);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { application->NewProjectDocument(door); }).get_Message(), refusal);
  // The same bytes without the ending .tarsil are refused too, so good content alone does not make
  // a template.
  fs::copy_file(house, folder / "House");
  EXPECT_EQ(
      thrownBy<ArgumentException>([&] { application->NewProjectDocument((folder / "House").string()); }).get_Message(),
      refusal);
  std::string made;
  // The handler is added after the refusals, so made lists just the two creations that follow, in
  // their order.
  application->add_DocumentCreating([&](auto&, const Ref<Events::DocumentCreatingEventArgs>& args) {
    made += Vantrel::nameOf(args->get_DocumentType()) + " ";
  });
  EXPECT_TRUE(application->NewFamilyDocument(door));
  EXPECT_TRUE(application->NewProjectTemplateDocument(house));
  EXPECT_EQ(made, "Family Template ");
}

TEST_F(Applications, CopyStoredModels) {
  document->SaveAs(house);
  const auto source = New<FilePath>(house);
  // With false, an existing target is kept: the first call finds none and copies, the second one
  // throws.
  application->CopyModel(source, copy, false);
  EXPECT_EQ(textOf(copy), textOf(house));
  EXPECT_THROW(application->CopyModel(source, copy, false), FileArgumentAlreadyExistsException);
  // The source has to change and be saved, or replacing the copy could not be told from leaving it
  // alone.
  changed([&] { newWall(); });
  document->Save();
  application->CopyModel(source, copy, true);
  // This is the good copy that has to survive all the failing calls below.
  const std::string stored = textOf(copy);
  EXPECT_EQ(stored, textOf(house));

  const std::string notes = folder / "Notes.tarsil";
  // The stream is a temporary and closes at the end of the statement, so the text is on disk
  // before CopyModel reads it.
  std::ofstream(notes) << "no model";
  EXPECT_THROW(application->CopyModel(New<FilePath>(notes), copy, true), IOException);
  EXPECT_THROW(application->CopyModel(New<FilePath>((folder / "none.tarsil").string()), copy, true),
               FileArgumentNotFoundException);
  EXPECT_THROW(application->CopyModel(New<ServerPath>("main", "House.tarsil"), copy, true),
               OptionalFunctionalityNotAvailableException);
  EXPECT_THROW(application->CopyModel(nullptr, copy, true), ArgumentNullException);
  EXPECT_EQ(textOf(copy), stored) << "what cannot be copied replaces nothing";
  // Once the target is open as a document, even true does not allow replacing it.
  application->OpenDocumentFile(copy);
  EXPECT_THROW(application->CopyModel(source, copy, true), InvalidOperationException) << "somebody works with it";
}

TEST_F(Applications, DescribeFamiliesForCatalogues) {
  const std::string xml = folder / "Door.xml";
  document->SaveAs(house);
  changed([&] {
    // The ampersand is there to test escaping: the XML below has to show it as &amp;.
    doorType->set_Name("Glass & steel");
    for (const Ref<Element>& family : New<FilteredElementCollector>(document)->OfClass<Family>())  // one is left
      if (family->get_Id() != doorType->get_Family()->get_Id()) document->Delete(family);
  });
  document->SaveAs(door, false);
  application->ExtractPartAtomFromFamilyFile(door, xml);
  const std::string text = textOf(xml);
  // Lengths are written in feet: the value 3 comes with the text 3' 0", whose quotation mark is
  // escaped as well.
  for (const char* part :
       {"<title>Single door</title>", "<category term=\"Doors\"/>", "<part:type name=\"Glass &amp; steel\">",
        "<part:parameter name=\"Width\" type=\"Length\" value=\"3\">3' 0&quot;</part:parameter>"})
    EXPECT_NE(text.find(part), std::string::npos) << part << " is not in\n" << text;
  EXPECT_EQ(application->get_Documents()->get_Size(), 1) << "the family was not opened for anybody else";
  // A family that is loaded in a model can describe itself, without a family file.
  doorType->get_Family()->ExtractPartAtom(xml);
  EXPECT_NE(textOf(xml).find("<title>Single door</title>"), std::string::npos);

  // The first three are turned down for their arguments, and the message names the parameter;
  // nothing has been saved at copy in this test. The last two fail in the work itself and share
  // one message: an XML file is no family, and the folder none does not exist.
  const struct {
    std::string from, to;
    const char* message;
  } cases[] = {
      {"", xml, "The familyFilePath should not be null or empty.\nParameter name: familyFilePath"},
      {door, "", "The xmlFilePath should not be null or empty.\nParameter name: xmlFilePath"},
      {copy, xml, "Input familyFilePath doesn't exist.\nParameter name: familyFilePath"},
      {xml, xml, "Failed to extract PartAtom from the family file."},
      {door, (folder / "none" / "Door.xml").string(), "Failed to extract PartAtom from the family file."},
  };
  for (const auto& [from, to, message] : cases)
    EXPECT_EQ(
        thrownBy<ApplicationException>([&] { application->ExtractPartAtomFromFamilyFile(from, to); }).get_Message(),
        message);
}

TEST_F(Applications, ShareTheirEventsWithAddIns) {
  const auto controlled = New<ControlledApplication>(application);
  int heard = 0;
  // The handler is kept in a variable because removing it takes the same handler that was added.
  const EventHandler<Events::DocumentCreatedEventArgs> handler = [&](auto& sender, auto&) {
    ++heard;
    EXPECT_EQ(as<Application>(sender), application);
  };
  document->SaveAs(house);
  controlled->add_DocumentCreated(handler);
  application->NewProjectDocument(house);
  // It was added through ControlledApplication and is removed at the Application. The first new
  // document brings heard to 1, and the second must leave it there.
  application->remove_DocumentCreated(handler);
  application->NewProjectDocument(house);
  EXPECT_EQ(heard, 1);
}

// Whatever an add-in has handed over, the application calls nothing of it after its end.
TEST_F(Applications, ForgetAnAddInThatHasEnded) {
  // These types do the least that their interfaces ask for, since only their registration matters
  // here.
  struct Engine : PointClouds::IPointCloudEngine {
    Ref<PointClouds::IPointCloudAccess> CreatePointCloudAccess(const String&) override { return nullptr; }
    void Free() override {}
  };
  struct Processor : IFailuresProcessor {
    FailureProcessingResult ProcessFailures(const Ref<FailuresAccessor>&) override {
      return FailureProcessingResult::Continue;
    }
    void Dismiss(const Ref<Document>&) override {}
  };
  struct Updater : IUpdater {
    void Execute(const Ref<UpdaterData>&) override {}
    Ref<UpdaterId> GetUpdaterId() override {
      // This is the id that addIn has below, so the updater belongs to the add-in that is
      // dismissed.
      return New<UpdaterId>(New<AddInId>(Guid("8e9f6b1a-6ab2-4b8e-9c9b-04b0b7e1b001")), Guid(1, 2));
    }
    ChangePriority GetChangePriority() override { return ChangePriority::Masses; }
    String GetUpdaterName() override { return "updater"; }
    String GetAdditionalInformation() override { return ""; }
  };
  const auto engine = New<Engine>();
  const auto processor = New<Processor>();
  const auto updater = New<Updater>();
  const EventHandler<Events::DocumentSavingEventArgs> saving = [](auto&, auto&) {};
  const eng::AddIn addIn{.name = "Tester", .id = "8e9f6b1a-6ab2-4b8e-9c9b-04b0b7e1b001", .vendorId = ""};
  const Type key = typeOf<Events::PreEventArgs>();
  {
    // While scope lives, addIn is the active add-in, and what is registered is credited to it. The
    // block ends before dismiss, as the add-in is no longer at work then.
    const eng::AddInScope scope(host, &addIn);
    PointClouds::PointCloudEngineRegistry::RegisterPointCloudEngine("tester", engine, false);
    Application::RegisterFailuresProcessor(processor);
    UpdaterRegistry::RegisterUpdater(updater);
    application->add_DocumentSaving(saving);
    document->add_DocumentSaving(saving);
    // Besides the handlers above, one is put straight into the event tables of the host and of the
    // document, so that both are seen to be cleared.
    EventTable::of(host).registerEvent(key, [](auto&, auto&) {});
    EventTable::of(document->native()).registerEvent(key, [](auto&, auto&) {});
  }
  host.dismiss(addIn);
  EXPECT_TRUE(PointClouds::PointCloudEngineRegistry::GetSupportedEngines().empty());
  EXPECT_FALSE(UpdaterRegistry::IsUpdaterRegistered(updater->GetUpdaterId()));
  // One handler was added at the application and one at the document; for this document neither
  // may be left.
  EXPECT_FALSE(host.hears(eng::ModelEvent::DocumentSaving, &document->native()));
  eng::TarsilEventArgs native;
  const auto args = New<Events::PreEventArgs>(native);
  // Inside the scope both tables had a handler for this argument type. NotNeeded shows that they
  // no longer find one to call.
  for (EventTable* table : {&EventTable::of(host), &EventTable::of(document->native())})
    EXPECT_STREQ(table->RaiseTarsilEvent(nullptr, args).toString(), "NotNeeded");
}
