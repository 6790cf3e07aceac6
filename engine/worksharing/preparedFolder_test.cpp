/*
 * Puts unwelcome things beside shared models, such as a journal, links, a pipe and an endless
 * view, and checks that opening, changing, synchronising and saving leave a private letter as it
 * was. SetUp shares a model, opens it as a second document and saves that under another name, so
 * that both a central and a plain file can be tried. The first test sets each trap at each
 * neighbouring name and at last asks whether the model still synchronises. The second puts a link
 * in the place of an open model itself.
 */
#include <sys/stat.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <set>
#include "engine/application/ApplicationOptions.h"
#include "engine/documentFile/Database.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/testing/testModel.h"
#include "engine/worksharing/LocalCopy.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

namespace {

// What a killed program was writing, with the name of a further file that is to go when this has been taken back.
std::string journalThatNames(const std::string& file) {
  // Highest byte first: 512 gives the bytes 0, 0, 2, 0.
  const auto number = [](std::uint32_t n) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += char(n >> shift);
    return bytes;
  };
  const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
  std::string journal = magic + number(0) + number(1) + number(1) + number(512) + number(1024);
  // Zeros fill the header up to 512 bytes, the same number as is written in it, so the part that
  // names the file begins right after them.
  journal.resize(512);
  std::uint32_t sum = 0;
  // Signed, whatever char is on the platform: a byte of 200 adds -56. Sum and length are taken
  // from the name, so they fit whichever file is given.
  for (const char c : file) sum += std::uint32_t(static_cast<signed char>(c));
  return journal + number(0x40000000 / 1024 + 1) + file + number(std::uint32_t(file.size())) + number(sum) + magic;
}

// Somebody who may write in the common folder, and a letter that is nobody's business.
struct PreparedFolder : Model {
  const fs::path home = testing::TempDir() + "home-" + std::to_string(getpid()),
                 common = testing::TempDir() + "common-" + std::to_string(getpid());
  const std::string central = common / "central.tarsil", plain = common / "plain.tarsil", letter = home / "letter";
  ADocument* own = nullptr;

  void SetUp() override {
    Model::SetUp();
    for (const fs::path& folder : {home, common}) fs::create_directories(folder);
    {
      Transaction t(document, "wall");
      t.start();
      wall(10);
      t.commit();
    }
    std::ofstream(letter) << "Dear Ben";
    fs::permissions(letter, fs::perms::owner_read | fs::perms::owner_write);
    ASSERT_EQ(share(document, central), Err::None);
    own = &application.openDocument(central);
    ASSERT_EQ(application.saveDocument(*own, plain), Err::None);
  }
  void TearDown() override {
    for (const fs::path& folder : {home, common}) fs::remove_all(folder);
  }
  void changeSomething(ADocument& d) {
    Transaction t(d, "change");
    t.start();
    d.add<Level>()->elevation = 3;
    t.commit();
  }
  template<class F> static void attempt(F f) {  // it may work or be refused
    try {
      f();
    } catch (const std::exception&) {}
  }
};

TEST_F(PreparedFolder, CostsNobodyAFileOfHisOwn) {
  // Must not exist beforehand: whatever writes through the link to it would create it, and that is
  // how the test notices.
  const std::string nowhere = home / "nowhere";
  const std::pair<const char*, std::function<void(const std::string&)>> traps[]{
      {"a journal that names a file", [&](const std::string& at) { std::ofstream(at) << journalThatNames(letter); }},
      {"a link to a file", [&](const std::string& at) { fs::create_symlink(letter, at); }},
      {"a link to nothing", [&](const std::string& at) { fs::create_symlink(nowhere, at); }},
      {"a pipe", [&](const std::string& at) { ::mkfifo(at.c_str(), 0666); }},
      {"a view without an end", [&](const std::string& at) {
         Database(at, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE)
             .run(
                 "CREATE VIEW owner AS WITH RECURSIVE n(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM n) "
                 "SELECT id, 'ben' AS name FROM n");
       }}};
  std::set<std::string> names{"-journal", "-wal", ".saving", ".saving-journal", ".owners", ".owners-journal"};
  for (const auto& entry : fs::directory_iterator(common))  // what a good day leaves there
    for (const std::string& model : {central, plain})
      if (const std::string path = entry.path(); path.starts_with(model)) names.insert(path.substr(model.size()));
  // The models themselves are found as well and leave an empty name. With it the loop would remove
  // the model and set the trap in its place.
  names.erase("");
  const int started = int(::time(nullptr));
  for (const std::string& model : {central, plain})
    for (const std::string& name : names)
      for (const auto& [what, set] : traps) {
        const std::string at = model + name, about = fs::path(at).filename().string() + ": " + what;
        // Some of these files are there in normal work, and a link or a pipe cannot be made where
        // the name is taken.
        fs::remove(at);
        set(at);
        // These steps may touch different files beside the model, so they are tried one after the
        // other. A refusal is as good as success; what counts is the letter and that nowhere stays
        // missing.
        attempt([&] { application.closeDocument(application.openDocument(central)); });
        for (ADocument* d : {&document, own}) attempt([&] { changeSomething(*d); });
        for (ADocument* d : {&document, own}) attempt([&] { synchronize(*d, {}); });
        attempt([&] { application.saveDocument(*own, plain); });
        attempt([&] { DocumentFile::setOutsideFiles(plain, OutsideFiles::of(*own, plain)); });
        std::string text;
        // If the letter is gone, text stays empty and the comparison fails as well.
        std::getline(std::ifstream(letter), text);
        ASSERT_EQ(text, "Dear Ben") << about;
        ASSERT_EQ(fs::status(letter).permissions(), fs::perms::owner_read | fs::perms::owner_write) << about;
        ASSERT_FALSE(fs::exists(nowhere)) << about;
        fs::remove(at);
      }
  EXPECT_LT(int(::time(nullptr)) - started, 30) << "nothing hangs";
  EXPECT_EQ(synchronize(document, {}).err, Err::None) << "and the model goes on";
}

// A colleague puts a link to somebody's letter in the place of a model that is open.
TEST_F(PreparedFolder, SavingFollowsNoNewLink) {
  const std::string elsewhere = home / "new";
  // Once a file that is there and could be overwritten, once one that saving would have to create.
  for (const std::string& target : {letter, elsewhere}) {
    fs::remove(plain);
    fs::create_symlink(target, plain);
    changeSomething(*own);
    EXPECT_THROW(application.saveDocument(*own, plain), IOException) << target;
    EXPECT_FALSE(fs::exists(elsewhere));
  }
  fs::remove(plain);
  const std::string linked = home / "by-link.tarsil", real = home / "real.tarsil";
  ASSERT_EQ(application.saveDocument(*own, real), Err::None);
  fs::create_symlink(real, linked);
  ADocument& through = application.openDocument(linked);
  changeSomething(through);
  EXPECT_EQ(application.saveDocument(through, linked), Err::None) << "whoever came through a link goes on";
  // A save that put a new file in the place of the link would leave real.tarsil behind with the
  // old state.
  EXPECT_TRUE(fs::is_symlink(linked));
}

}  // namespace
