/*
 * Lets several processes change one shared parameter file at once, then changes it through an
 * object opened before them, and checks that no group, parameter or comment is lost.
 */
#include "engine/parameters/ExternalParamDatabase.h"
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <sstream>

using namespace Vantrel;
using namespace Vantrel::Engine;
using Tarsil::DB::ParameterType;

TEST(ExternalParamDatabase, ManyWriteItAtOnceAndNothingIsLost) {
  const std::string path = testing::TempDir() + "shared-" + std::to_string(getpid()) + ".txt";
  std::ofstream(path) << "# Ask Anna before you change this.\n\ngroup\t1\tDoors\n";
  // Opened before the others write, so its lists are out of date when it makes its own changes
  // below.
  const auto early = ExternalParamDatabase::open(path);
  constexpr int programs = 4, each = 10;
  for (int p = 0; p < programs; ++p)
    if (::fork() == 0) {
      // A child must leave by _exit, or it would go on with the rest of the test run.
      try {
        const auto own = ExternalParamDatabase::open(path);
        own->addGroup("Windows");
        for (int i = 0; i < each; ++i)
          own->addParam(std::to_string(p) + "." + std::to_string(i), ParameterType::Text, 1, true);
      } catch (...) { ::_exit(1); }
      ::_exit(0);
    }
  for (int p = 0, status; p < programs; ++p) {
    ::wait(&status);
    EXPECT_EQ(status, 0);
  }
  const Tarsil::Guid mine = early->addParam("Mine", ParameterType::Text, 1, true);
  // "Windows" came from the children. It is found because addParam() has just refreshed the lists.
  early->setGroup(mine, early->getGroup("windows")->groupId);
  // A lone \xfc is not UTF-8, so the read-back refuses it.
  EXPECT_THROW(early->addGroup("T\xfcren"), Tarsil::Exceptions::IOException);
  const auto last = ExternalParamDatabase::open(path);
  EXPECT_EQ(last->groups().size(), 2u);
  // 4 * 10 from the children and one from here: 41.
  EXPECT_EQ(last->params().size(), programs * each + 1u);
  EXPECT_EQ(last->getParam(mine)->groupId, 2);
  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  EXPECT_EQ(text.str().find("# Ask Anna before you change this.\n\ngroup\t1\tDoors\n"), 0u);
  std::filesystem::remove(path);
}
