/*
 * Offers one huge file to three readers in turn, each in a transaction of its own, and takes
 * either a false result or an ApplicationException without "An un" in its message as a proper
 * refusal.
 */
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using HugeFiles = TestModel;

// 20 GB of nothing, which no disk must have.
TEST_F(HugeFiles, AreRefusedBeforeMemoryEnds) {
  const std::string path = testing::TempDir() + "huge-" + std::to_string(getpid());
  std::ofstream(path) << "";
  // Growing a file this way writes no data, so a file system with sparse files stores almost
  // nothing. The suffix ull keeps 20 * 2^30 from overflowing an int.
  std::filesystem::resize_file(path, 20ull << 30);
  const std::pair<const char*, std::function<bool()>> readers[]{
      {"a family", [&] { return document->LoadFamily(String(path)); }},
      {"parameters of the office",
       [&] {
         application->set_SharedParametersFilename(path);
         return bool(application->OpenSharedParameterFile());
       }},
      {"a building", [&] { return bool(application->OpenIFCDocument(path)); }},
  };
  for (const auto& [what, read] : readers) {
    Transaction t(document, what);
    t.Start();
    try {
      EXPECT_FALSE(read()) << what;
    } catch (const ApplicationException& x) {
      EXPECT_EQ(x.get_Message().find("An un"), std::string::npos) << what << ": " << x.get_Message();
    }
  }
  std::filesystem::remove(path);
}
