// What an exchange leaves behind, whatever happens to it and to the central model.
#include <sys/resource.h>
#include <csignal>
#include <fstream>
#include <set>
#include <sstream>
#include "engine/document/FailuresAccessor.h"
#include "engine/testing/twoPeople.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

// Two people's documents, anna and ben, exchange their work through one central file while a test
// spoils the exchange, the file or the place it lies in. A test first brings both into a known
// state, then causes the trouble, and afterwards compares the model in memory, a model read anew
// from the file, or the raw bytes. Where work has to go on, expectWorkGoesOn lets both draw and
// exchange again. Trouble from within comes through application.dynamicUpdate, which points to a
// local updater and is taken away again before that updater's life ends.
static std::string bytesOf(const std::string& path) {
  std::ostringstream bytes;
  bytes << std::ifstream(path, std::ios::binary).rdbuf();
  return bytes.str();
}

struct ExchangeOfTwo : Worksharing {
  // Each makes five levels, and all have one model afterwards.
  void expectWorkGoesOn() {
    std::set<ElementId> ids;
    // The set swallows duplicates: were one id given to both, ten levels would leave nine entries.
    for (int i = 0; i < 5; ++i) ids.insert({newLevel(*anna), newLevel(*ben)});
    EXPECT_EQ(ids.size(), 10u) << "nobody else has an id of his";
    // Anna goes twice: her first turn brings her levels, Ben's takes them and brings his, and
    // without the last she would lack his five.
    for (ADocument* d : {anna, ben, anna}) sync(*d);
    for (const ElementId id : ids) EXPECT_TRUE(anna->find<Level>(id));
    EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
    // Two models in memory may agree while the file is wrong, so a third is read from the file
    // itself.
    ADocument fresh(application);
    DocumentFile::open(fresh, central);
    EXPECT_EQ(sharedPart(fresh), sharedPart(*ben));
  }
};

namespace {
struct ManyMore : DynamicUpdate {  // an updater that makes elements whenever it hears of a change
  int count;
  explicit ManyMore(int n) : count(n) {}
  Err run(ADocument& document, std::size_t) override {
    // The member itself counts down, so a further call, as after its own additions, finds 0 and
    // adds nothing.
    for (; count > 0; --count) document.add<Level>();
    return Err::None;
  }
};
}  // namespace

TEST_F(ExchangeOfTwo, HappensOnBothSidesOrOnNeither) {
  const std::pair<const char*, std::function<void()>> ends[]{
      {"the disk is full when all is written",
       [&] {
         // By default this signal ends the process; ignored, it leaves the write to fail with an
         // error that the program can report.
         std::signal(SIGXFSZ, SIG_IGN);
         rlimit usual;
         ::getrlimit(RLIMIT_FSIZE, &usual);
         // The soft limit is the size the file has now, so it cannot grow by a byte. The hard
         // limit stays as it was, or the usual one could not be set again afterwards.
         const rlimit full{fs::file_size(central), usual.rlim_max};
         ::setrlimit(RLIMIT_FSIZE, &full);
         try {
           synchronize(*ben, {});
           ADD_FAILURE() << "there was room";
         } catch (const FileAccessException&) {}
         ::setrlimit(RLIMIT_FSIZE, &usual);
       }},
      {"an add-in does not allow it",
       [&] {
         struct Refuses : DynamicUpdate {
           int calls = 0;
           // The first call passes (1 > 1 is false) and the second is refused, so the refusal
           // comes when something has already been accepted.
           Err run(ADocument&, std::size_t) override { return ++calls > 1 ? Err::Failed : Err::None; }
         } refuses;
         application.dynamicUpdate = &refuses;
         try {
           // The refusal may come back as a result or as an exception; both will do, as long as
           // the checks after the loop's fail() find nothing changed.
           EXPECT_EQ(synchronize(*ben, {}).err, Err::Failed);
         } catch (const InvalidOperationException&) {}
         application.dynamicUpdate = nullptr;
         // With one call or none nothing was refused, and the case would prove nothing.
         EXPECT_GT(refuses.calls, 1);
       }},
  };
  for (const auto& [what, fail] : ends) {
    SCOPED_TRACE(what);
    // One more than it is now, not a fixed height, so that the second round has a real change as
    // well.
    setHeight(*anna, high, heightIn(*anna, high) + 1);
    // Anna's work is in the central model first, so Ben's failing exchange has something to take
    // in as well as to give.
    newLevel(*anna), sync(*anna);
    // Some 30,000 characters of names have to go into the file; if they fitted into its present
    // size, the first case would end with "there was room".
    for (int i = 0; i < 300; ++i) newLevel(*ben, std::string(100, 'x') + std::to_string(i));
    const std::string before = picture(*ben), there = bytesOf(central);
    const auto steps = ben->undoNames();
    as("ben");
    fail();
    // Compared inside EXPECT_TRUE, because EXPECT_EQ would print both long texts on a failure.
    EXPECT_TRUE(picture(*ben) == before);
    EXPECT_TRUE(bytesOf(central) == there);
    EXPECT_EQ(ben->undoNames(), steps);
    expectWorkGoesOn();
  }
}

TEST_F(ExchangeOfTwo, MakesAsManyElementsAsItHasTo) {
  // Ben's exchange must bring him a change, for the updater to hear of.
  newLevel(*anna), sync(*anna);
  ManyMore more(9000);
  application.dynamicUpdate = &more;
  sync(*ben);
  application.dynamicUpdate = nullptr;
  expectWorkGoesOn();
}

// Each but the first is the file of somebody else by now.
TEST_F(ExchangeOfTwo, GoesOnWithTheCentralModelThatItKnowsAlone) {
  const std::string older = folder / "older.tarsil", other = folder / "other.tarsil", anew = folder / "anew.tarsil",
                    apart = folder / "apart.tarsil";
  // Taken before Ben's next exchange, so this copy lacks a level that his document knows to be in
  // the central model.
  fs::copy_file(central, older);
  newLevel(*ben), sync(*ben);
  fs::copy_file(central, apart);
  ADocument& stranger = application.newDocument();
  // Saved before it is shared: plain.tarsil stays a document without sharing, and other.tarsil
  // becomes the shared one.
  DocumentFile::save(stranger, folder / "plain.tarsil");
  ASSERT_EQ(share(stranger, other), Err::None);
  {
    ADocument& again = application.openDocument(apart);
    fs::remove(apart);
    ASSERT_EQ(share(again, anew), Err::None);
  }
  const auto overwrite = [&](const std::string& with) {
    fs::copy_file(with, central, fs::copy_options::overwrite_existing);
  };
  // The right state, from which the damaged ones are made and which is put back after each round.
  const std::string now = bytesOf(central);
  const std::pair<const char*, std::function<void()>> files[]{
      {"an older state, written over it", [&] { overwrite(older); }},
      {"an older state in its place",
       [&] {
         fs::copy_file(older, central + ".new");
         // A rename puts a different file under the name, whereas overwriting changes the contents
         // of the one that is there.
         fs::rename(central + ".new", central);
       }},
      {"an older state behind a link",
       [&] {
         fs::remove(central);
         fs::create_symlink(older, central);
       }},
      {"another project", [&] { overwrite(other); }},
      {"the same one, shared anew", [&] { overwrite(anew); }},
      {"a document that nobody shares", [&] { overwrite(folder / "plain.tarsil"); }},
      {"no document", [&] { std::ofstream(central) << "Dear Ben"; }},
      {"nothing", [&] { fs::remove(central); }},
      {"one changed bit",
       [&] {
         std::string bytes = now;
         // The r becomes an s, so the name reads "Gsound" and the file keeps its length.
         bytes[bytes.find("Ground") + 1] ^= 1;
         std::ofstream(central, std::ios::binary) << bytes;
       }},
      {"one changed bit at its very beginning",
       [&] {
         std::string bytes = now;
         bytes[2] ^= 1;
         std::ofstream(central, std::ios::binary) << bytes;
       }},
  };
  int count = 0;
  for (const auto& [what, lay] : files) {
    SCOPED_TRACE(what);
    // Each round has a height of its own, 31 in the first and 40 in the tenth, not yet exchanged
    // when the file is replaced.
    setHeight(*ben, high, 30 + ++count);
    const std::string mine = folder / ("mine" + std::to_string(count) + ".tarsil"), next = mine + ".central.tarsil";
    application.saveDocument(*ben, mine);
    lay();
    // Read after the replacement, since that is what must stay. A missing file reads as an empty
    // text.
    const std::string there = bytesOf(central), before = picture(*ben);
    // The second try shows that the first refusal has not made the strange file acceptable.
    for (int i = 0; i < 2; ++i) EXPECT_THROW(synchronize(*ben, {}), LostCentralFile);
    newLevel(*ben);
    EXPECT_TRUE(ben->undo());
    EXPECT_TRUE(picture(*ben) == before);
    EXPECT_TRUE(bytesOf(central) == there) << "nothing is done to a file of somebody else";

    // The ways on: to open it anew, if anybody can, and to share one's own.
    try {
      ADocument& opened = application.openDocument(central);
      newLevel(opened);
      // The plain document opens well but has no central model, so there is nothing to exchange.
      if (LocalCopy::of(opened)) { EXPECT_EQ(synchronize(opened, {}).err, Err::None); }
      application.closeDocument(opened);
    } catch (const IOException&) { EXPECT_FALSE(std::string(what).starts_with("an older")) << "it is whole"; }
    // Ben's own model becomes a new central one under another name, and the height of this round
    // must have come along.
    ASSERT_EQ(share(*ben, next), Err::None);
    EXPECT_EQ(heightIn(*ben, high), 30 + count);
    newLevel(*ben);
    EXPECT_EQ(synchronize(*ben, {}).err, Err::None);

    // Who puts the right one back has lost nothing.
    fs::remove(central);
    std::ofstream(central, std::ios::binary) << now;
    ben = &application.openDocument(central);
  }
}

// Damage hits anything: who goes on has a whole model.
TEST_F(ExchangeOfTwo, GoesOnWithNoDamagedCentralModel) {
  for (int i = 0; i < 20; ++i) newLevel(*anna);
  sync(*anna), sync(*ben);
  const std::string mine = folder / "ben.tarsil", whole = bytesOf(central);
  application.saveDocument(*ben, mine);
  application.closeDocument(*ben);
  int refused = 0;
  const std::size_t count = std::size_t(rounds(100));
  for (std::size_t i = 0; i < count; ++i) {
    std::string bytes = whole;
    // The place moves on by 7919 bytes and the bit by one each round. In a file of 50,000 bytes,
    // round 7 flips the highest bit of byte 5433 (55,433 less 50,000).
    bytes[i * 7919 % whole.size()] ^= char(1 << i % 8);
    // What the last round left beside the file does not belong to this one; removing a file that
    // is not there does no harm.
    fs::remove(central + ".owners");
    std::ofstream(central, std::ios::binary) << bytes;
    ADocument& d = application.openDocument(mine);
    // Two ends are good: an IOException, or an exchange after which the file holds the same model
    // as the document.
    try {
      newLevel(d);
      ASSERT_EQ(synchronize(d, {}).err, Err::None);
      ADocument fresh(application);
      DocumentFile::open(fresh, central);
      ASSERT_EQ(sharedPart(fresh), sharedPart(d)) << i;
    } catch (const IOException&) { ++refused; }
    application.closeDocument(d);
  }
  // Of 100 rounds at least 17 must be refused, or the damage would hardly have been noticed.
  EXPECT_GT(refused, int(count) / 6);
}

// What hangs on itself has no shape, and whoever asks for one would never hear the end.
TEST_F(ExchangeOfTwo, LeavesNothingInACircle) {
  const auto putInto = [](ADocument& d, ElementId inner, ElementId outer) {
    const_cast<Element*>(d.find(inner))->groupId = outer;
  };
  // Anna puts high into low and Ben low into high. Neither is a circle alone; together they are.
  change(*anna, [&] { anna->edit(anna->at<VWall>(high))->groupId = low; });
  change(*ben, [&] { ben->edit(ben->at<VWall>(low))->groupId = high; });
  sync(*anna);
  EXPECT_EQ(sync(*ben), std::vector{low}) << "each was right for himself: who comes later gives way";
  expectWorkGoesOn();

  struct Forges : DynamicUpdate {  // after all questions
    std::function<void()> forge;
    Err run(ADocument&, std::size_t) override {
      forge();
      return Err::None;
    }
  } forges;
  // High is in low since the first exchange, so this closes the circle behind the back of edit.
  forges.forge = [&] { putInto(*anna, low, high); };
  application.dynamicUpdate = &forges;
  setHeight(*anna, high, 11);
  sync(*anna);
  application.dynamicUpdate = nullptr;
  sync(*ben);
  // One of the two walls may stay, but not both.
  EXPECT_FALSE(ben->find<VWall>(high) && ben->find<VWall>(low));
  ADocument fresh(application);
  DocumentFile::open(fresh, central);
  EXPECT_EQ(sharedPart(fresh), sharedPart(*ben));
}

// What comes afterwards is no part of it.
TEST_F(ExchangeOfTwo, TellsWhatIsLostWhateverFailsAfterwards) {
  const std::string mine = folder / "ben.tarsil";
  as("ben");
  application.saveDocument(*ben, mine);
  // Ben's own file can be read but not written, so the save that follows the exchange fails.
  fs::permissions(mine, fs::perms::owner_read);
  setHeight(*anna, high, 11), setHeight(*ben, high, 12);
  sync(*anna);
  std::vector<std::string> told;
  application.showToUser = [&](const std::string& text) { told.push_back(text); };
  as("ben");
  PartitionsSTCOptions options;
  options.saveLocalFile = true;
  const Synchronised done = synchronize(*ben, options);
  EXPECT_EQ(done.err, Err::None);
  EXPECT_EQ(done.lost, std::vector{high});
  // The loss is told first and the failed save second; ASSERT, because both are indexed below.
  ASSERT_EQ(told.size(), 2u);
  EXPECT_NE(told[0].find("as the others have them: Generic (" + high.ToString() + ")"), std::string::npos) << told[0];
  EXPECT_NE(told[1].find("could not be saved"), std::string::npos);
  EXPECT_EQ(application.failures, 1) << "the program's status says so";
}

// He has his copy with him, and the office is far away.
TEST_F(ExchangeOfTwo, LetsPeopleWorkAwayFromTheOffice) {
  const std::string home = folder / "ben.tarsil", away = folder / "away";
  as("ben");
  application.saveDocument(*ben, home);
  application.closeDocument(*ben);
  fs::create_directory(away);
  // The name given here must be the central file's own, since the files later return under the
  // names they have in away.
  for (const char* end : {"", ".owners"})
    if (fs::exists(central + end)) fs::rename(central + end, away + "/central.tarsil" + end);
  std::set<ElementId> drawn;
  std::vector<ElementId> kept;
  for (int session = 0; session < 30; ++session) {
    ben = &application.openDocument(home);
    for (int i = 0; i < 20; ++i) {
      const ElementId id = newLevel(*ben);
      // Ids from abandoned sessions count too: no saved document holds them, yet they must not
      // come again.
      EXPECT_TRUE(drawn.insert(id).second) << "an id was given twice";
      if (session % 2 == 0) kept.push_back(id);
    }
    setHeight(*ben, high, 11 + session);
    EXPECT_EQ(getCheckoutStatus(*ben, low), CheckoutStatus::NotOwned);
    EXPECT_EQ(getModelUpdatesStatus(*ben, low), ModelUpdatesStatus::CurrentWithCentral);
    EXPECT_EQ(getModelUpdatesStatus(*ben, *drawn.begin()), ModelUpdatesStatus::NotYetInCentral);
    if (session % 2 == 0) application.saveDocument(*ben, home);
    application.closeDocument(*ben);  // else it was abandoned
  }
  // The copy takes the .ids file along under its new name, and still may not draw from it, or two
  // files would give the same ids.
  fs::copy(home, folder / "sent.tarsil");
  fs::copy(home + ".ids", folder / "sent.tarsil.ids");
  EXPECT_THROW(newLevel(application.openDocument(folder / "sent.tarsil")), IOException) << "a copy has no ids";
  for (const auto& file : fs::directory_iterator(away)) fs::rename(file.path(), folder / file.path().filename());
  newLevel(*anna), sync(*anna);
  ben = &application.openDocument(home);
  EXPECT_TRUE(sync(*ben).empty());
  expectWorkGoesOn();
  for (const ElementId id : kept) EXPECT_TRUE(anna->find<Level>(id));
  // The last session that was saved is number 28, and 11 + 28 is 39; the 40 of session 29 was
  // abandoned.
  EXPECT_EQ(heightIn(*anna, high), 39);
}

// A range of ids may be given while other things are done that are then undone.
TEST_F(ExchangeOfTwo, KnowsOfItsIdsWhateverIsUndone) {
  const std::string before = folder / "before.tarsil";
  fs::copy_file(central, before);
  as("ben");
  workIn(*ben, "Facade");
  newLevel(*ben);
  // Runs until undo finds nothing more. The document looks untouched, yet ids have been given to
  // it.
  while (ben->undo()) {}
  application.saveDocument(*ben, folder / "ben.tarsil");
  fs::rename(before, central);
  EXPECT_THROW(synchronize(*ben, {}), LostCentralFile) << "it would give the same ids to others";

  // Nor does it matter that his file was saved before he got those beside it.
  const std::string mine = folder / "later.tarsil";
  ben = &application.openDocument(central);
  // Copied before Ben's file is saved, so whatever the central model notes from then on is gone
  // once this copy is back.
  fs::copy_file(central, before);
  application.saveDocument(*ben, mine);
  application.closeDocument(*ben);
  fs::rename(before, central);
  ben = &application.openDocument(mine);
  newLevel(*ben);
  EXPECT_THROW(synchronize(*ben, {}), LostCentralFile);
}

// An add-in hears of a synchronisation and works on another copy, from within.
TEST_F(ExchangeOfTwo, NeverWaitsForItself) {
  newLevel(*anna), sync(*anna);
  ADocument& other = application.openDocument(central);
  struct Works : DynamicUpdate {
    std::function<void()> work;
    Err run(ADocument&, std::size_t) override {
      // The work is taken out before it runs, so a call from within, or a later one, finds nothing
      // to do.
      if (const auto once = std::exchange(work, nullptr)) once();
      return Err::None;
    }
  } works;
  const std::time_t started = std::time(nullptr);
  works.work = [&] {
    Transaction t(other, "From within");
    t.start();
    // The outer exchange cannot end before this returns, so waiting for it would last for ever;
    // the inner work has to be refused.
    EXPECT_THROW(other.add<Level>(), IOException);
  };
  application.dynamicUpdate = &works;
  sync(*ben);
  application.dynamicUpdate = nullptr;
  EXPECT_LT(std::time(nullptr) - started, 10);
  // The refusal was for that moment: once the exchange is over, the other copy gets its new level.
  newLevel(other);
}
