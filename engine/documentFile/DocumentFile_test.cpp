/*
 * Saves small models into a folder of their own, reads the files back into fresh documents and
 * compares the pictures of both. Several tests first spoil a file by SQL through Database; sign
 * then renews the digest where the content itself has to reach the reader, and is left out where
 * the digest has to notice. The later tests are mostly about saving: two documents with one file,
 * links and rights, saves of a few changes against whole ones, and a process killed halfway. Class
 * descriptions that a test alters are put back within it, since saving and reading both go by
 * them.
 */
#include "engine/documentFile/DocumentFile.h"
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include "engine/documentFile/Database.h"
#include "engine/documentFile/Digest.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

struct Files : Model {
  // The process id keeps test programs that run at the same time out of each other's folder, which
  // TearDown removes as a whole.
  const fs::path folder = testing::TempDir() + "files-" + std::to_string(getpid());
  // The blank, %, # and ? have a meaning in an SQLite URI: a path handed on as one without
  // escaping would name another file.
  const std::string path = folder / "house 100% #1?.tarsil";

  void SetUp() override {
    Model::SetUp();
    fs::create_directory(folder);
    Transaction t(document);
    t.start();
    door(wall(10), 4);
    t.commit();
  }
  void TearDown() override { fs::remove_all(folder); }
  // Reads into a new document each time, so nothing can come from the one that was saved.
  // Exceptions pass through, and the tests for refusal count on that.
  std::string opened(const std::string& path) {
    ADocument d(application);
    DocumentFile::open(d, path);
    return picture(d);
  }
  // Counts links and temporary files too, so an exact number also shows that a save has left
  // nothing behind.
  int filesInFolder() const { return int(std::distance(fs::directory_iterator(folder), {})); }
};

TEST_F(Files, AFileHoldsTheLastCommittedState) {
  const std::string committed = picture(document);
  Transaction open(document);
  open.start();
  document.remove({type});
  // The save runs while the removal above is still uncommitted. The file therefore has to match
  // the picture taken before the transaction, and the document must still lack the type
  // afterwards.
  document.interrupted([&] { DocumentFile::save(document, path); });
  EXPECT_EQ(document.find(type), nullptr) << "the open transaction goes on";
  open.commit();
  EXPECT_EQ(opened(path), committed);
  EXPECT_EQ(filesInFolder(), 1);
}

TEST_F(Files, ADocumentCanBeKeptAsBytes) {
  const std::string image = DocumentFile::image(document);
  ADocument again(application);
  DocumentFile::openImage(again, image);
  EXPECT_EQ(picture(again), picture(document));
  EXPECT_EQ(again.identity(), document.identity());
  EXPECT_THROW(DocumentFile::openImage(application.newDocument(), "no database"), IOException);
  EXPECT_THROW(DocumentFile::openImage(application.newDocument(), ""), IOException);
}

// A damaged file is refused, or the damage is where nothing stands. Whatever it holds, nothing crashes.
TEST_F(Files, NoCutAndNoChangedByteGoesUnnoticed) {
  const std::string whole = DocumentFile::image(document), content = picture(document);
  int refused = 0;
  // Only an IOException counts as a refusal; another exception escapes and fails the test. Bytes
  // that do open must agree in the picture and also in the identity, the next id and the lasting
  // name of an element.
  const auto expectRefusedOrEqual = [&](const std::string& bytes, std::size_t at) {
    ADocument d(application);
    try {
      DocumentFile::openImage(d, bytes);
    } catch (const IOException&) {
      ++refused;
      return;
    }
    ASSERT_EQ(picture(d), content) << at;
    ASSERT_EQ(d.identity(), document.identity()) << at;
    ASSERT_EQ(d.elements().nextId(), document.elements().nextId()) << at;
    ASSERT_EQ(d.getTimeInvariantId(type), document.getTimeInvariantId(type)) << at;
  };
  std::mt19937 random(3);
  // Gives about rounds(500) places whatever the size. With 50,000 bytes and 500 rounds widest is 1
  // + 100,000 / 500 = 201, so the steps are 1 to 201, on average 101, which makes about 495
  // places.
  const std::size_t widest = 1 + 2 * whole.size() / std::size_t(rounds(500));
  for (std::size_t at = 0; at < whole.size(); at += 1 + random() % widest) {
    std::string changed = whole;
    // Adds 1 to 255, which modulo 256 is never nothing: each place tried really gets another byte.
    changed[at] = char(changed[at] + 1 + random() % 255);
    expectRefusedOrEqual(changed, at);
    // About one place in eight is also tried as the end of the bytes.
    if (random() % 8 == 0) expectRefusedOrEqual(whole.substr(0, at), at);
  }
  EXPECT_GT(refused, rounds(200) / 2);
}

// Makes the rows as they stand count as written.
static void sign(const Database& db) {
  // The digest covers three tables but not its own column, so it can be written last. Without this
  // step a forged row would be stopped at the digest, and the checks behind it would never run.
  Digest digest;
  for (Statement c(db, "SELECT id, name, fields FROM class"); c.step();)
    digest.add(Digest::Class, c.number(0), 0, c.bytes(1), c.bytes(2));
  for (Statement e(db, "SELECT id, class, data FROM element"); e.step();)
    digest.add(Digest::Element, e.number(0), e.number(1), e.bytes(2));
  Statement d(db, "SELECT format, next, identity, episodes FROM document");
  d.step();
  digest.add(Digest::Document, d.number(0), d.number(1), d.bytes(2), d.bytes(3));
  Statement(db, "UPDATE document SET digest = ?").run(digest.bytes());
}

TEST_F(Files, OtherVersionsAreReadOrRefused) {
  Field& elevation = *std::find_if(classOf<Level>().fields.begin(), classOf<Level>().fields.end(),
                                   [](const Field& f) { return std::string_view(f.name) == "elevation"; });
  // Saving under another field name makes a file as a different version would write it. The name
  // has to be back before the file is read, or writer and reader would agree again.
  const char* const name = std::exchange(elevation.name, "height");
  DocumentFile::save(document, path);
  elevation.name = name;
  EXPECT_EQ(opened(path), picture(document)) << "an unknown field is skipped, a missing one has its first value";
  // Called with the name found in the file when the class has no such field. The added 1 tells a
  // value that came this way from one that was read as usual.
  classOf<Level>().readEarlier = [](Element& e, std::string_view field, Reader& value) {
    if (field == "height") static_cast<Level&>(e).elevation = value.get<double>() + 1;
  };
  {
    ADocument d(application);
    DocumentFile::open(d, path);
    EXPECT_EQ(d.at<Level>(level).elevation, at<Level>(level).elevation + 1) << "unless the class knows what it was";
  }
  classOf<Level>().readEarlier = nullptr;
  const FieldType* const type = elevation.type;
  // A copy with another form stands for a field that kept its name but changed its type. It lives
  // only in this test, so elevation.type has to point to the real one again before the end.
  FieldType other = *type;
  ++other.form;
  elevation.type = &other;
  Transaction t(document);
  t.start();
  // With 7 in the file, the 0 expected below can only be the first value of the field: the stored
  // bytes were skipped, not reinterpreted.
  document.edit(at<Level>(level))->elevation = 7;
  t.commit();
  DocumentFile::save(document, path);
  elevation.type = type;
  ADocument fresh(application);
  DocumentFile::open(fresh, path);
  EXPECT_EQ(fresh.at<Level>(level).elevation, 0) << "of as many bytes, but something else";
  // None of these is signed afterwards. The last three change which tables and views there are;
  // the endless view shows that this has to be looked at before any row of class is fetched, or
  // the test would hang.
  const char* others[] = {
      "UPDATE class SET name = CAST('Zeppelin' AS BLOB)",
      "UPDATE element SET data = substr(data, 1, 20)",
      "UPDATE element SET class = 99",
      "UPDATE element SET id = -id",
      "DELETE FROM element WHERE id = 1",
      "UPDATE document SET next = next + 1",
      "UPDATE document SET format = 9",
      "CREATE TABLE news(text)",
      "ALTER TABLE element RENAME TO e; CREATE VIEW element AS SELECT * FROM e",
      ("DROP TABLE class; CREATE VIEW class AS WITH RECURSIVE n(id) AS (SELECT 1 UNION ALL SELECT id "
       "+ 1 FROM n) SELECT id, 'x' AS name, 'x' AS fields FROM n")};  // it would never end
  // Each statement needs a file of its own, as the one before has spoiled it.
  for (const char* sql : others) {
    DocumentFile::save(document, path);
    Database(path, SQLITE_OPEN_READWRITE).run(sql);
    EXPECT_THROW(opened(path), InvalidDataStreamException) << sql;
  }
  // Gives the words of the refusal, or nothing if the call went through. Exceptions outside
  // IOException are not caught here.
  const auto refusal = [&](const auto& open) -> std::string {
    try {
      open();
    } catch (const IOException& x) { return x.what(); }
    return "";
  };
  // Every way into a file of another version ends with the same words.
  for (const auto& [format, why] : {std::pair(2,
                                              "The file was written by an earlier version, whose files cannot be "
                                              "read any more."),
                                    std::pair(9, "The file was written by a newer version.")}) {
    DocumentFile::save(document, path);
    {
      const Database db(path, SQLITE_OPEN_READWRITE);
      db.run(("UPDATE document SET format = " + std::to_string(format)).c_str());
      // With the digest renewed, the format number is the only thing wrong, so the words must come
      // from the check of the version and not from that of the digest.
      sign(db);
    }
    const std::string words = path + ": " + why;
    EXPECT_EQ(refusal([&] { opened(path); }), words);
    EXPECT_EQ(refusal([&] { application.openDocument(path); }), words);
    EXPECT_EQ(refusal([&] { DocumentFile::openTemplate(application.newDocument(), path); }), words);
    EXPECT_EQ(refusal([&] { DocumentFile::outsideFiles(path); }), words);
    EXPECT_EQ(refusal([&] { DocumentFile::setOutsideFiles(path, {}); }), words);
    EXPECT_EQ(refusal([&] { DocumentFile::requireReadable(path); }), words);
  }
  DocumentFile::save(document, path);
  ADocument here(application);
  DocumentFile::openOwn(here, path);
  // From here the file differs from what the document remembers of it. Saving with Existing::Known
  // must refuse, and must name the newer version as the reason.
  Database(path, SQLITE_OPEN_READWRITE).run("CREATE TABLE news(text)");
  EXPECT_EQ(refusal([&] { opened(path); }), path + ": The file was written by a newer version.");
  const std::string why = refusal([&] { DocumentFile::saveCommitted(here, path, Existing::Known, false); });
  EXPECT_TRUE(why.starts_with("A later version has saved the file " + path)) << why;
  // A file that had been overwritten would open without complaint, so a refusal shows that the
  // table news still stands.
  EXPECT_NE(refusal([&] { opened(path); }), "") << "its work is still there";
  std::ofstream(path) << "no database";
  EXPECT_EQ(refusal([&] { opened(path); }), path + ": The file cannot be used: it holds no document.");
  EXPECT_THROW(opened(folder / "none"), FileAccessException);
}

// A forged file, whose elements hold anything: it opens, or an exception of the family says why not. What opened can be
// worked with.
TEST_F(Files, NoContentCanHarmTheModel) {
  DocumentFile::save(document, path);
  std::mt19937 random(3);
  int opened = 0;
  for (int i = 0; i < 600; ++i) {
    const std::string forged = folder / "forged";
    fs::copy_file(path, forged, fs::copy_options::overwrite_existing);
    {
      Database db(forged, SQLITE_OPEN_READWRITE);
      // Neither journal nor syncing is needed for a copy that the next round overwrites.
      db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF");
      // The order comes from SQLite's own generator, so the seed above does not fix which element
      // is hit.
      Statement all(db, "SELECT id, data FROM element ORDER BY random()");
      all.step();
      const int id = all.number(0);
      std::string data(all.bytes(1));
      // Three bytes at most change. Two times in three the new one is from 0 to 11, otherwise it
      // is arbitrary; small values give other errors than wild ones do.
      for (int k = 0; k < 3; ++k) data[random() % data.size()] = char(random() % 3 ? random() % 12 : random());
      Statement(db, "UPDATE element SET data = ? WHERE id = ?").run(std::string_view(data), id);
      sign(db);
    }
    try {
      ADocument d(application);
      DocumentFile::open(d, forged);
      // Counted before the work below, so a model that opens and then throws while it is edited
      // counts as well. The check at the end makes sure that enough files get past the reader.
      ++opened;
      Transaction t(d);
      t.start();
      d.elements().each([&](const Element& e) { d.edit(e)->pinned = true; });
      d.regenerate();
      d.remove({type});
      t.commit();
    } catch (const ApplicationException&) {}
  }
  EXPECT_GT(opened, 100);
}

// Replaces these bytes in the data of one element, as a faulty version might have written them.
static void forge(const std::string& path, ElementId id, std::string_view from, std::string_view to) {
  // Replaces the first place only. If the bytes are not found, ASSERT_NE leaves this function but
  // not the test that called it, and the file stays as it was.
  Database db(path, SQLITE_OPEN_READWRITE);
  Statement row(db, "SELECT data FROM element WHERE id = ?");
  row.bind(1, id.get_IntegerValue());
  row.step();
  std::string data(row.bytes(0));
  const std::size_t at = data.find(from);
  ASSERT_NE(at, std::string::npos);
  data.replace(at, from.size(), to);
  Statement(db, "UPDATE element SET data = ? WHERE id = ?").run(std::string_view(data), id.get_IntegerValue());
  sign(db);
}

// What the write gate refuses and what a file may not hold is one question.
TEST_F(Files, WhatMayNotBeInAModelNeitherGetsInNorKeepsTheRestFromBeingRead) {
  const std::function<void()> attempts[] = {
      [&] { document.edit(at<Level>(level))->elevation = 1 / 0.0; },
      [&] { document.edit(at<Level>(level))->name = "Erdgescho\xdf"; },
      [&] {
        // Even the square of this length, 1e200, is a finite double. A check for infinity alone
        // would let the wall in.
        document.edit(*document.find<VWall>(wall(5)))->axis = line({1e100, 0, 0}, {2e100, 0, 0});
      },
      [&] {
        // The square of 1e155 is 1e310, above the largest double of about 1.8e308, so a length
        // calculated from squares would be infinite although each coordinate is finite.
        document.edit(*document.find<VWall>(wall(5)))->axis = line({0, 0, 0}, {1e155, 0, 0});
      },
  };
  const std::string before = picture(document);
  for (const auto& attempt : attempts) {
    Transaction t(document);
    t.start();
    attempt();
    // The commit reports the refusal by its result and does not throw. The picture must then be
    // the old one, also without the wall that some attempts made first.
    EXPECT_EQ(t.commit(), TransactionStatus::RolledBack) << &attempt - attempts;
    EXPECT_EQ(picture(document), before);
  }
  DocumentFile::save(document, path);
  // A lone byte fc is not valid UTF-8. Both texts have six bytes, so whatever follows the name in
  // the data stays in its place.
  forge(path, level, "Ground", "Gr\xfcnd ");
  ADocument& rest = application.openDocument(path);
  EXPECT_EQ(rest.find(level), nullptr);
  EXPECT_NE(rest.find<WallType>(type), nullptr);
  const std::string warning = application.journal[application.journal.size() - 2];  // then it was opened
  EXPECT_NE(warning.find("left out: Level 0: name"), std::string::npos) << warning;
}

// Whoever asks for the shape of what hangs on itself never hears the end; and of a row of thousands, too late.
TEST_F(Files, WhatHangsOnItselfIsLeftOut) {
  Transaction t(document);
  t.start();
  std::vector<ElementId> levels;
  for (int i = 0; i < 5000; ++i) levels.push_back(make<Level>([](Level&) {}));
  t.commit();
  const auto putInto = [&](std::size_t inner, std::size_t outer) {
    // Writes past edit and outside a transaction, because a circle is to get into the file without
    // the write gate having a say.
    const_cast<Element*>(document.find(levels[inner]))->groupId = levels[outer];
  };
  putInto(0, 0);
  // 1 is in 2, 2 in 3 and 3 in 1 again.
  putInto(1, 2), putInto(2, 3), putInto(3, 1);
  putInto(4, 3), putInto(5, 4);  // in what is in a circle
  // A chain without a circle: 6 is in 7 and so on up to 4999, which makes 4993 links.
  for (std::size_t i = 6; i + 1 < levels.size(); ++i) putInto(i, i + 1);
  DocumentFile::save(document, path);
  const ADocument& opened = application.openDocument(path);
  // 0 to 3 are left out because they are in a circle themselves. 4 and 5 only hang on one and
  // stay.
  for (std::size_t i = 0; i < 6; ++i) EXPECT_EQ(!opened.find(levels[i]), i < 4) << i;
  // The end of the chain is in nothing and stays, while its beginning has too many groups above it
  // and goes.
  EXPECT_TRUE(opened.find(levels.back()));
  EXPECT_FALSE(opened.find(levels[6]));
}

TEST_F(Files, AnElementThatCannotBeRenewedIsToldOfAndKeepsNobodyFromWork) {
  Transaction t(document);
  t.start();
  const ElementId family = make<Family>([](Family& f) { f.name = "Door"; });
  const ElementId ill = make<FamilySymbol>([&](FamilySymbol& s) { s.familyId = family; });
  t.commit();
  DocumentFile::save(document, path);
  {
    Database db(path, SQLITE_OPEN_READWRITE);
    // Taken out by SQL, the family goes without its symbol, which then names an element that does
    // not exist.
    db.run(("DELETE FROM element WHERE id = " + std::to_string(family.get_IntegerValue())).c_str());
    sign(db);
  }
  std::string told;
  application.showToUser = [&](const std::string& what) { told = what; };
  ADocument& opened = application.openDocument(path);
  // At position 0: the text has to begin with the word, not merely contain it.
  EXPECT_EQ(told.find("Warning: "), 0u) << told;
  EXPECT_EQ(application.journal[application.journal.size() - 2], told);
  const auto commits = [&](auto change) {
    Transaction t(opened);
    t.start();
    change();
    return t.commit() == TransactionStatus::Committed;
  };
  ASSERT_TRUE(opened.find<FamilySymbol>(ill));
  const FamilySymbol& symbol = *opened.find<FamilySymbol>(ill);
  // The order matters. First another element and then the ill one itself can be edited while it is
  // ill; the next step gives it a family, and from then on a commit that takes the family away is
  // rolled back.
  EXPECT_TRUE(commits([&] { opened.edit(*opened.find<Level>(level))->elevation = 3; }));
  EXPECT_TRUE(commits([&] { opened.edit(symbol)->pinned = true; }));
  EXPECT_TRUE(commits([&] { opened.edit(symbol)->familyId = opened.add<Family>()->id(); })) << "it is well again";
  EXPECT_FALSE(commits([&] { opened.edit(symbol)->familyId = {}; })) << "and has to stay so";
}

TEST_F(Files, TheLaterOfTwoProgramsDoesNotWipeOutWhatTheEarlierHasSaved) {
  DocumentFile::save(document, path);
  // Both open the same file and remember the same state of it. The save of the first changes that
  // state, so the second no longer finds the file it knows.
  ADocument one(application), two(application);
  for (ADocument* d : {&one, &two}) {
    DocumentFile::openOwn(*d, path);
    Transaction t(*d);
    t.start();
    d->edit(*d->find<Level>(level))->elevation = d == &one ? 1 : 2;
    t.commit();
  }
  const auto save = [](ADocument& d, const std::string& path, bool rename = false) {
    return DocumentFile::saveCommitted(d, path, Existing::Known, rename);
  };
  EXPECT_TRUE(save(one, path));
  EXPECT_TRUE(save(one, path)) << "its own work is no news";
  EXPECT_THROW(save(two, path), FileAccessException);
  EXPECT_EQ(opened(path), picture(one));
  // A refused save must not mark the work as saved, or it could be lost on closing.
  EXPECT_TRUE(two.isModified());
  EXPECT_TRUE(DocumentFile::saveCommitted(two, path, Existing::Replaced, false)) << "who says so may";
  EXPECT_EQ(opened(path), picture(two));
  // Existing::Known also allows a path where there is no file yet. With rename the document
  // remembers the new file, which is why the second save to it passes.
  EXPECT_TRUE(save(two, path + "2", true));
  EXPECT_TRUE(save(two, path + "2"));
  fs::remove(path);
  EXPECT_TRUE(save(one, path)) << "nothing is lost";
}

TEST_F(Files, ASaveKeepsRightsLinksAndWhatItMayNotReplace) {
  const std::string link = folder / "link", real = folder / "real";
  // The target is relative, so it counts from the folder of the link and not from the working
  // directory.
  fs::create_symlink("real", link);
  EXPECT_TRUE(DocumentFile::save(document, link)) << "a link to a file that does not exist yet";
  // Replacing a file makes a new one, which would get the default rights if those of the old one
  // were not carried over.
  ASSERT_EQ(::chmod(real.c_str(), 0640), 0);
  EXPECT_TRUE(DocumentFile::save(document, link));
  EXPECT_TRUE(fs::is_symlink(link));
  EXPECT_EQ(fs::status(real).permissions(), fs::perms(0640));
  const auto before = fs::last_write_time(real);
  EXPECT_FALSE(DocumentFile::save(document, link, Existing::Kept));
  EXPECT_EQ(fs::last_write_time(real), before);
  // An exception from the writing function has to come out unchanged, and the half-written file
  // must not take the place of the real one, which is read again below.
  EXPECT_THROW(replaceFile(real, [](auto& fresh) { std::ofstream(fresh) << "half", throw 7; }), int);
  EXPECT_THROW(DocumentFile::save(document, folder), FileAccessException);
  EXPECT_THROW(DocumentFile::save(document, folder / "none" / "file"), FileAccessException);
  EXPECT_EQ(opened(real), picture(document));
  // A rename asks for rights to the folder, not to the file, and the superuser may write
  // regardless of them. The refusal therefore needs a look at the permission bits themselves.
  ASSERT_EQ(::chmod(real.c_str(), 0444), 0);
  EXPECT_THROW(DocumentFile::save(document, link), FileAccessException) << "write-protected, also for the superuser";
  ASSERT_EQ(::chmod(real.c_str(), 0640), 0);
  // The leftover must not count as a save that is under way, whereas the save nested in the next
  // statement must.
  std::ofstream(real + ".saving") << "left by a program that was killed";
  EXPECT_TRUE(replaceFile(
      real, [&](auto&) { EXPECT_THROW(DocumentFile::save(document, real), FileAccessException) << "two at once"; }));
  // The link and the real file; the leftover has to be gone.
  EXPECT_EQ(filesInFolder(), 2);
}

// All rows of a file, as they stand in it.
static std::vector<std::string> rowsOf(const std::string& path) {
  const Database db(path, SQLITE_OPEN_READONLY);
  // Comes first, so a comparison of two files also tells that each agrees with its own digest.
  DocumentFile::requireWhole(db);
  std::vector<std::string> all;
  for (const char* table : {"document", "class", "element", "reference", "preview"})
    for (Statement row(db, (std::string("SELECT * FROM ") + table).c_str()); row.step();) {
      all.push_back(table);
      for (int i = 0; i < row.columns(); ++i) all.back().append(" ").append(row.bytes(i));
    }
  return all;
}

// The system's own limit is eight times as far.
TEST_F(Files, APathThatIsTooLongIsRefusedInWords) {
  // Pieces of 60 stay below the limit for a single name, so the folders can be made. The whole is
  // at least 520 long, just past 4096 / 8 = 512.
  fs::path deep = folder;
  while (deep.string().size() < 520) deep /= std::string(60, 'x');
  fs::create_directories(deep);
  application.drawPreview = [](ADocument&) { ADD_FAILURE() << "all work is in vain"; };
  std::string why;
  try {
    application.saveDocument(document, deep / "house.tarsil");
  } catch (const IOException& x) { why = x.what(); }
  EXPECT_NE(why.find("its path is too long"), std::string::npos) << why;
}

TEST_F(Files, AFewChangesMakeTheSameFileAsAWholeSave) {
  std::vector<ElementId> walls;
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    t.commit();
  };
  change([&] {
    for (int i = 0; i < 200; ++i) walls.push_back(wall(i + 1));
  });
  // With rename the file becomes the document's own, and later saves to it may write no more than
  // the changes.
  ASSERT_TRUE(DocumentFile::saveCommitted(document, path, Existing::Known, true));
  const std::string whole = folder / "whole";
  std::mt19937 random(7);
  int rewritten = 0;
  for (int i = 0; i < rounds(150); ++i) {
    const auto some = [&] { return walls[random() % walls.size()]; };
    switch (random() % 8) {
      case 0:
        document.undo();
        break;
      case 1:
        document.redo();
        break;
      case 2:
        change([&] { document.remove({some()}); });
        break;
      case 3:  // the only one of its class comes, and goes with the next undo
        change([&] { make<Family>([](Family& f) { f.name = "Door"; }); });
        break;
      case 4:
        change([&] { walls.push_back(wall(7)); });
        break;
      case 5:
        change([&] {
          // Changes all walls still there at once, in contrast to the default case with a single
          // one. Walls that were removed or undone stay in the list, hence the find.
          for (const ElementId id : walls)
            if (const auto* w = document.find<VWall>(id)) document.edit(*w)->height = 9 + i % 5;
        });
        break;
      default:
        change([&] {
          if (const auto* w = document.find<VWall>(some())) document.edit(*w)->height = 11 + i % 7;
        });
    }
    // Leaves out about one save in three, so that several changes, also some that cancel each
    // other, come together in the next one.
    if (random() % 3 == 0) continue;
    // Declared outside the if so that the transaction stays open during both saves; the end of the
    // inner block would otherwise close it.
    std::optional<Transaction> open;
    if (random() % 4 == 0) {  // which is not saved
      open.emplace(document);
      open->start();
      document.remove({some()});
    }
    ASSERT_TRUE(DocumentFile::saveCommitted(document, path, Existing::Known, false));
    // Without rename, path stays the document's own file and this one is only the measure for it.
    ASSERT_TRUE(DocumentFile::saveCommitted(document, whole, Existing::Replaced, false));
    if (open) open->rollBack();
    ASSERT_EQ(rowsOf(path), rowsOf(whole)) << i;
    // The rows have just been found equal. Another size then shows that path was not built anew
    // like the other file, so the test really has covered saving by changes.
    rewritten += fs::file_size(path) != fs::file_size(whole);
  }
  EXPECT_GT(rewritten, 0);

  // A damaged row is none that anybody wants to keep.
  {
    Database db(path, SQLITE_OPEN_READWRITE);
    // Not signed, so the digest no longer fits. The wall added next does not touch element 1: a
    // save that wrote only its changes would leave the zeros in the file.
    db.run("UPDATE element SET data = zeroblob(length(data)) WHERE id = 1");
  }
  change([&] { walls.push_back(wall(8)); });
  ASSERT_TRUE(DocumentFile::saveCommitted(document, path, Existing::Known, false));
  EXPECT_EQ(opened(path), picture(document));
}

TEST_F(Files, AProgramKilledWhileSavingLeavesTheOldOrTheNewFile) {
  {
    Transaction t(document);
    t.start();
    for (int i = 0; i < 200; ++i) wall(i + 1);
    t.commit();
  }
  // The parts of a braced list are evaluated from left to right, so the first picture is taken
  // before the wall is added. The document ends in the second state, one undo away from the first.
  const std::string states[] = {picture(document), [&] {
                                  Transaction t(document);
                                  t.start();
                                  wall(7);
                                  t.commit();
                                  return picture(document);
                                }()};
  DocumentFile::saveCommitted(document, path, Existing::Known, true);
  std::mt19937 random(5);
  int seen[2] = {};
  for (int i = 0; i < rounds(60) || !seen[0] || !seen[1];
       ++i) {                    // on a busy machine it takes longer until a save succeeds
    const bool inPlace = i % 2;  // the file that it finds is the document's own
    // The killed child has changed the file behind the back of this process, so Existing::Known
    // would refuse here. This save brings file and memory together again before the fork.
    if (inPlace) DocumentFile::saveCommitted(document, path, Existing::Replaced, false);
    // The child works on its own copy of the document and saves both states in turn until it is
    // killed. The wait grows with the rounds: 500 to 999 microseconds in the first, up to 30,499
    // in the sixtieth.
    const pid_t child = ::fork();
    if (child == 0)
      for (bool undone = false;; undone = !undone) {
        undone ? document.redo() : document.undo();
        if (inPlace) DocumentFile::saveCommitted(document, path, Existing::Known, false);
        else DocumentFile::save(document, path);
      }
    ::usleep(500 + random() % (500 * (i + 1)));
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    const std::string found = opened(path);
    ASSERT_TRUE(found == states[0] || found == states[1]) << i;
    ++seen[found == states[1]];
  }
  DocumentFile::save(document, path);
  EXPECT_EQ(filesInFolder(), 1) << "what the killed ones left is gone";
}

TEST_F(Files, ElementsKeepTheirNamesInCopiesThatGrowApart) {
  const ElementBasis name = document.getTimeInvariantId(type);
  const std::string text = name.toString();
  EXPECT_EQ(text.size(), 45u);
  EXPECT_EQ(ElementBasis::fromString(text), name);
  // After the empty text come one character too many and one too few. The last two have the right
  // length and a single wrong character, at the beginning or at the end.
  for (const std::string& wrong :
       {std::string(), text + "0", text.substr(1), "{" + text.substr(1), text.substr(0, 44) + "G"})
    EXPECT_FALSE(ElementBasis::fromString(wrong)) << wrong;
  DocumentFile::save(document, path);
  ADocument& copy = application.openDocument(path);
  EXPECT_EQ(copy.currentId(name), type);
  ElementId made[2];
  for (ADocument* d : {&document, &copy}) {
    Transaction t(*d);
    t.start();
    made[d == &copy] = d->add<Level>()->id();
    t.commit();
  }
  // Both documents count on from the same next id, so the number alone cannot tell the two levels
  // apart; their lasting names must.
  ASSERT_EQ(made[0], made[1]);
  EXPECT_NE(document.getTimeInvariantId(made[0]), copy.getTimeInvariantId(made[1]));
  EXPECT_EQ(copy.currentId(document.getTimeInvariantId(made[0])), ElementId());
  EXPECT_EQ(copy.currentId(copy.getTimeInvariantId(made[1])), made[1]);
  // The name can still be asked for after the undo, but no longer leads to an element.
  copy.undo();
  EXPECT_EQ(copy.currentId(copy.getTimeInvariantId(made[1])), ElementId());
}
