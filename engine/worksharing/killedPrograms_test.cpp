// Programs that work on one central model and are killed at any moment.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include "engine/application/ApplicationOptions.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/worksharing/LocalCopy.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine;
namespace fs = std::filesystem;

namespace {
// The process id keeps two runs at one time apart. path must stand before central: members are
// initialised in the order of their declaration, and central is made from it.
struct SharedFolder {
  const fs::path path = testing::TempDir() + "killed-" + std::to_string(::getpid());
  const std::string central = path / "central.tarsil";
  SharedFolder() { fs::create_directory(path); }
  ~SharedFolder() { fs::remove_all(path); }
  std::string copyOf(const char* user) const { return path / (std::string(user) + ".tarsil"); }
  std::string reportsOf(const char* user) const { return path / (std::string(user) + ".reports"); }
};
}  // namespace

// Whoever has saved a file of his own goes on with that. In his first run there is none yet, so he
// opens the central model.
static ADocument& openCopy(TarsilApplication& application, const SharedFolder& folder, const char* user) {
  application.service<ApplicationOptions>().userName = user;
  const std::string own = folder.copyOf(user);
  return application.openDocument(fs::exists(own) ? own : folder.central);
}

// Makes levels and gives them to the others, until somebody ends it. It saves now and then: so it often goes on with a
// file that is older than its latest synchronisation. Reported is what a synchronisation has done that returned.
[[noreturn]] static void work(const SharedFolder& folder, const char* user) {
  TarsilApplication application;
  ADocument& model = openCopy(application, folder, user);
  std::ofstream reports(folder.reportsOf(user), std::ios::app);
  for (int round = 0;; ++round) {
    // In rounds 0, 3, 6 and so on: whoever is killed in round 5 starts again from what was saved
    // at the beginning of round 3, though rounds 3 and 4 may have been synchronised.
    if (round % 3 == 0) application.saveDocument(model, folder.copyOf(user), Vantrel::Existing::Replaced);
    std::string report;
    Transaction t(model, "Work");
    t.start();
    for (int i = 0; i < 3; ++i) {
      const auto level = model.add<Level>();
      // Process id and number tell the levels of one user apart: round 2 with i = 1 gives 7. There
      // are no blanks in it, since the test reads the reports word by word.
      level->name = user + std::to_string(::getpid()) + "-" + std::to_string(3 * round + i);
      report += level->id().ToString() + " " + level->name + "\n";
    }
    t.commit();
    // Flushed at once, so that a later kill takes nothing from the file. A kill between
    // synchronisation and report loses only the report, and then the test asks for less.
    if (synchronize(model, {}).err == Err::None) reports << report << std::flush;
  }
}

TEST(KilledPrograms, NothingIsLostThatTheOthersWereGiven) {
  const SharedFolder folder;
  {
    // The application ends with this block, before the first fork, so that no child inherits its
    // open document.
    TarsilApplication application;
    ASSERT_EQ(share(application.newDocument(), folder.central), Err::None);
  }
  const char* const users[] = {"anna", "ben"};
  std::mt19937 random(7);
  pid_t programs[2] = {};
  // For a missing file the size is a huge error value, which would pass for enough reports; it
  // counts as 0.
  const auto sizeOf = [&](const char* user) {
    std::error_code none;
    const auto size = fs::file_size(folder.reportsOf(user), none);
    return none ? 0 : size;
  };
  for (int kills = 0; kills < Vantrel::rounds(30) || sizeOf("anna") < 500 || sizeOf("ben") < 500; ++kills) {
    for (int i = 0; i < 2; ++i)
      if (!programs[i] && (programs[i] = ::fork()) == 0) {
        // A child must not return from here: it would run the destructor of SharedFolder and
        // remove the folder that the others still use. _exit runs no destructors.
        try {
          work(folder, users[i]);
        } catch (...) { ::_exit(1); }
      }
    ::usleep(random() % (4000 * (kills + 5)));  // on a busy machine it takes longer until they get anywhere
    pid_t& one = programs[random() % 2];
    ::kill(one, SIGKILL);
    int status = 0;
    ::waitpid(std::exchange(one, 0), &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "it ended by itself";
  }
  for (const pid_t program : programs)
    if (program) ::kill(program, SIGKILL), ::waitpid(program, nullptr, 0);

  TarsilApplication application;
  ADocument* const copies[] = {&openCopy(application, folder, "anna"), &openCopy(application, folder, "ben")};
  // Anna gives, Ben gives and receives, Anna receives what Ben gave. The name is set again each
  // time, as both copies are open in one application.
  for (const int i : {0, 1, 0}) {
    application.service<ApplicationOptions>().userName = users[i];
    ASSERT_EQ(synchronize(*copies[i], {}).err, Err::None);
  }
  std::map<std::string, std::string> names;  // by ids
  for (const char* user : users) {
    std::ifstream reports(folder.reportsOf(user));
    for (std::string id, name; reports >> id >> name;) {
      EXPECT_TRUE(names.emplace(id, name).second) << id << " was given twice";
      for (const ADocument* copy : copies) {
        const auto* level = copy->find<Level>(ElementId(std::stoi(id)));
        ASSERT_TRUE(level) << name;
        EXPECT_EQ(level->name, name);
      }
    }
  }
  EXPECT_GT(names.size(), 30u);
}
