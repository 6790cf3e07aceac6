/*
 * Checks how model paths are read, shown, compared and disposed of. The first test sends texts
 * through ModelPathUtils and back; the second compares paths that were built directly.
 */
#include "interface/DB/document/ModelPath.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using ModelPaths = TestModel;

TEST_F(ModelPaths, AreWhatUsersRead) {
  const struct {
    const char *text, *server, *shown;  // no server: a file
  } cases[] = {
      {"/models/House.tarsil", "", "/models/House.tarsil"},
      {"House.tarsil", "", "House.tarsil"},
      {"tarsil://main/models/House.tarsil", "main", "tarsil://main/models/House.tarsil"},
      {"TARSIL://main//House.tarsil", "main", "tarsil://main/House.tarsil"},
  };
  // An empty server name marks a file, so *server != 0 is the expected answer for each question
  // about servers.
  for (const auto& [text, server, shown] : cases) {
    const Ref<ModelPath> path = ModelPathUtils::ConvertUserVisiblePathToModelPath(text);
    EXPECT_EQ(path->get_CentralServerPath(), String(server)) << text;
    EXPECT_EQ(path->get_ServerPath(), *server != 0) << text;
    EXPECT_EQ(bool(as<ServerPath>(path)), *server != 0) << text;
    EXPECT_EQ(bool(as<FilePath>(path)), *server == 0) << text;
    EXPECT_EQ(ModelPathUtils::IsValidUserVisibleFullServerPath(text), *server != 0) << text;
    EXPECT_EQ(ModelPathUtils::ConvertModelPathToUserVisiblePath(path), String(shown));
  }
  // An empty text, a missing server, a missing path and a climb above the server's root must fail
  // in both methods: one answers false, the other throws.
  for (const char* text : {"", "tarsil://", "tarsil://main", "tarsil://main/", "tarsil:///House.tarsil",
                           "tarsil://main/../other/House.tarsil"}) {
    EXPECT_FALSE(ModelPathUtils::IsValidUserVisibleFullServerPath(text)) << text;
    EXPECT_THROW(ModelPathUtils::ConvertUserVisiblePathToModelPath(text), InvalidPathArgumentException) << text;
  }
}

TEST_F(ModelPaths, AreEqualWhereTheyLeadToTheSamePlace) {
  // Also checks that swapping the two paths swaps the sign, which an ordering needs.
  const auto compare = [](const Ref<ModelPath>& a, const Ref<ModelPath>& b) {
    EXPECT_EQ(a->Compare(b) < 0, b->Compare(a) > 0);
    return a->Compare(b);
  };
  const auto file = New<FilePath>("/models/House.tarsil");
  EXPECT_EQ(compare(file, New<FilePath>("/models/old/../House.tarsil")), 0);
  // Case counts in file names, but not in the server's name below, where a leading slash makes no
  // difference either.
  EXPECT_NE(compare(file, New<FilePath>("/models/house.tarsil")), 0);
  EXPECT_NE(compare(file, New<ServerPath>("main", "models/House.tarsil")), 0);
  EXPECT_EQ(compare(New<ServerPath>("main", "House.tarsil"), New<ServerPath>("Main", "/House.tarsil")), 0);
  EXPECT_EQ(thrownBy<ArgumentNullException>([] { ServerPath(nullptr, nullptr); }).get_ParamName(), "centralServerName");
  file->Dispose();
  // A second Dispose does nothing; only use after it throws.
  file->Dispose();
  EXPECT_THROW(file->get_ServerPath(), InvalidObjectException);
}
