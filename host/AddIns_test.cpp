/*
 * Tests the host at two levels. The fixture loads shared objects with known faults into an
 * application in this process and gives a session lists of words, as an operator would. The last
 * test starts the real host program instead, because its add-ins crash or end the whole process,
 * and then reads the journal that the runs have left. Session::run throws at the first command
 * that fails, so a bare call to it is a check as well.
 */
#include "host/AddIns.h"
#include <gtest/gtest.h>
#include <unistd.h>
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include "engine/ifcexchange/ExporterIFC.h"
#include "host/Session.h"
#include "interface/core/exports.h"
#include "runtime/files/runProgram.h"

using namespace Vantrel;

// The order of the members matters: the add-ins and the session refer to the application, so it is
// made before them and destroyed after them.
struct HostedAddIns : testing::Test {
  Engine::TarsilApplication application;
  // A member, so that it runs before addIns is made, whose constructor already creates an object
  // of the interface.
  const bool ready = apiInitialise();
  // Stands before addIns, because the destructor of that one stops what still runs and may report
  // into this text.
  std::string problems;
  Host::AddIns addIns{application, [this](const std::string& problem) { problems += problem + "\n"; }};
  Host::Session session{application};

  static std::string faulty(const std::string& fault) { return FOLDER "/" + fault + ".so"; }
  auto heard() const { return std::count(application.journal.begin(), application.journal.end(), "heard"); }
};

TEST_F(HostedAddIns, TheOthersGoOnWhenOneFails) {
  struct Case {
    const char *fault, *reported;
  };
  // Faults found while loading are reported by path, later ones by the add-in's own name, which is
  // known only once its entry has been read. The first two end the process that tries the loading
  // first. A missing file passes that trial, as dlopen merely returns null there, and is reported
  // by the second attempt.
  const Case cases[] = {
      {"CrashesOnLoad", "CrashesOnLoad.so crashed while it was loaded"},
      {"ThrowsOnLoad", "ThrowsOnLoad.so crashed while it was loaded"},
      {"ThrowsWhenMade", "Faulty could not start: char const*: made"},
      {"ThrowsAtStart", "Faulty could not start: std::runtime_error: no licence"},
      {"RefusesToStart", "Faulty could not start"},
      {"IsOfAnotherVersion", "IsOfAnotherVersion.so was built for another version of the library"},
      {"missing", "missing.so cannot be loaded: "},
      {"../libtarsil", "libtarsil.so is no add-in: it has no TARSIL_ADD_IN"},
  };
  EXPECT_TRUE(addIns.start(faulty("None")));
  for (const auto& [fault, reported] : cases) {
    problems.clear();
    EXPECT_FALSE(addIns.start(faulty(fault)));
    EXPECT_NE(problems.find(reported), std::string::npos) << problems;
  }
  problems.clear();
  EXPECT_TRUE(addIns.start(faulty("ThrowsAtEnd")));
  session.run({"new"});
  // One entry from each of the two that run, None and ThrowsAtEnd; those that failed to start were
  // dismissed and add nothing.
  EXPECT_EQ(heard(), 2) << "only those that run are called";
  EXPECT_EQ(application.activeAddIn(), nullptr);
  addIns.stop();
  // Compared as a whole, so it also shows that None ended without a report although the one
  // stopped before it threw.
  EXPECT_EQ(problems, "Faulty could not end: int\n");
  session.run({"new"});
  EXPECT_EQ(heard(), 2) << "nobody hears anything after its end";
}

TEST_F(HostedAddIns, PeopleLinkAndShareModelsFromTheCommandLine) {
  // The process number keeps test runs at the same time out of each other's folder.
  const std::filesystem::path folder = testing::TempDir() + "host-" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  const auto at = [&](const char* name) { return std::string(folder / name); };
  // The tower stays open at the end of this line, and the next one links the core into it.
  session.run({"new", "save-as", at("core.tarsil"), "close", "new", "save-as", at("tower.tarsil")});
  session.run({"link", at("core.tarsil"), "reload", "save", "share", at("central.tarsil"), "save", "close"});
  // Opening a central model gives a copy without a file, which is why save-as comes before
  // synchronise.
  session.run(
      {"open", at("central.tarsil"), "workset", "Facade", "save-as", at("mine.tarsil"), "synchronise", "close"});
  session.run({"open", at("mine.tarsil"), "close-workset", "Workset1", "open-workset", "Workset1", "abandon"});
  session.run({"open", at("tower.tarsil"), "synchronise", "close"});
  std::filesystem::remove_all(folder);
}

TEST_F(HostedAddIns, BuildingsOfOtherProgramsAreOpenedLikeModels) {
  // In capitals, because the session has to recognise the extension in either case.
  const std::string path = testing::TempDir() + "host-" + std::to_string(getpid()) + ".IFC";
  session.run({"new"});
  Engine::exportIFC(session.document(), path, {});
  session.run({"abandon", "open", path});
  EXPECT_EQ(session.document().getPathName(), "") << "it is a new project";
  std::filesystem::remove(path);
  EXPECT_THROW(session.run({"open", path}), std::exception);
  // The project from the first import is still open, and the failed attempt has added none.
  EXPECT_EQ(application.documents().size(), 1);
}

TEST_F(HostedAddIns, ASessionStopsAtTheFirstCommandThatFails) {
  // Gives the message of the failure, or an empty text when all the words were carried out.
  const auto fails = [&](const std::vector<std::string>& words) -> std::string {
    try {
      session.run(words);
    } catch (const std::exception& e) { return e.what(); }
    return "";
  };
  // The new after the failed save is not reached, which the next line confirms.
  EXPECT_EQ(fails({"save", "new"}), "save: there is no open document");
  EXPECT_TRUE(application.documents().empty());
  EXPECT_EQ(fails({"new", "undo"}), "undo: there is nothing to undo") << "what a project begins with stays";
  EXPECT_EQ(fails({"save"}), "save: the document has no file yet: say save-as");
  EXPECT_EQ(fails({"open"}), "open: its FILE is missing");
  EXPECT_EQ(fails({"new-from", "notes.txt"}), "new-from: notes.txt is no document");
  EXPECT_EQ(fails({"dance"}), "dance: no such command");
  // The close succeeds because an untouched new project does not count as modified. Two projects
  // are then left for end to close.
  EXPECT_EQ(fails({"close", "new", "new"}), "");
  session.end();
  EXPECT_TRUE(application.documents().empty());
}

// What an operator reads who was not there.
TEST(HostedDay, StandsInTheJournal) {
  const std::filesystem::path folder = testing::TempDir() + "day-" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  const auto at = [&](const char* name) { return std::string(folder / name); };
  // Each call is a process of its own, and all of them write to the same journal.
  const auto tarsil = [&](std::vector<std::string> words) {
    words.insert(words.begin(), {HOST, "--journal", at("journal")});
    return runProgram(words);
  };
  EXPECT_EQ(
      tarsil({"new", "save-as", at("tower.tarsil"), "share", at("central.tarsil"), "synchronise", "close"}).exitCode,
      0);
  EXPECT_EQ(tarsil({"open", at("missing.tarsil")}).exitCode, 1);
  const auto fault = [](const char* name) { return FOLDER "/" + std::string(name) + ".so"; };
  const ProgramResult crashed = tarsil(
                          {"--add-in", fault("CrashesAtWork"), "new", "save-as", at("tower.tarsil"), "save"}),
                      ended = tarsil({"--add-in", fault("EndsTheProgram"), "open", at("tower.tarsil"), "save"});
  EXPECT_NE(crashed.exitCode, 0);
  EXPECT_NE(crashed.errors.find("Faulty has crashed: Segmentation fault"), std::string::npos) << crashed.errors;
  EXPECT_EQ(ended.exitCode, 1);
  std::ifstream journal(at("journal"));
  std::string line;
  // The lines are sought in this order, with others allowed between them. Each of the four runs
  // has its own "Begun by".
  for (const char* next : {"Begun by .+", "Save .*/tower.tarsil: done", "Share as .*/central.tarsil: done",
                           "Synchronise with .*/central.tarsil: done", "Close .*/tower.tarsil: done", "Begun by .+",
                           "Open .*/missing.tarsil: failed\\. .+", "open: .*/missing.tarsil.+", "Begun by .+",
                           "Faulty has crashed: Segmentation fault", "Begun by .+", "Faulty has ended the program"}) {
    const std::regex wanted(R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d )" + std::string(next));
    // Reads on until a line matches as a whole. If none does, the stream ends in a failed state,
    // which the next line reports, and the later patterns fail with it.
    while (std::getline(journal, line) && !std::regex_match(line, wanted)) {}
    EXPECT_TRUE(journal) << next;
  }
  std::filesystem::remove_all(folder);
}
