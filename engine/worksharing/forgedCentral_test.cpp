// A central model from somebody who may write it, or who sends one. All digests are right: they find damage, and no
// forger. Nobody crashes or waits for ever, and no element takes another's place.
#include <map>
#include "engine/documentFile/History.h"
#include "engine/files/ModelPath.h"
#include "engine/testing/twoPeople.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

namespace {

// Central files are altered by SQL behind the program's back, and then opened and exchanged with
// as if they were good. SetUp leaves Ben's closed local file and an untouched copy of the central
// one, from which putBack restores the start of a round. The first test changes single numbers and
// renews the digests, so that the number itself has to be judged; the second puts endless views
// and triggers into the schema. Refusal by an ApplicationException is a good end in both, and the
// first also accepts an exchange that leaves the elements their classes.
struct ForgedCentral : Worksharing {
  const std::string mine = folder / "ben.tarsil", whole = folder / "whole.tarsil";

  void SetUp() override {
    Worksharing::SetUp();
    newLevel(*anna), sync(*anna), sync(*ben);
    as("ben");
    application.saveDocument(*ben, mine);
    application.closeDocument(*ben);
    // Copied last, so that it holds whatever opening, saving and closing have written into the
    // central file.
    fs::copy_file(central, whole);
  }
  static void runIn(const std::string& path, const std::string& sql) {
    // The connection ends with this function, so the file is free before the program opens it.
    const Database db(path, SQLITE_OPEN_READWRITE);
    db.run(sql.c_str());
  }
  // As the file is now.
  static void renewDigests(const Database& db) {
    // One digest covers the document with its classes and elements, the other the shares, the
    // given ids and the newest state of the history. Forged values go in as they stand.
    Digest all, shares;
    {
      Statement head(db, "SELECT format, next, identity, episodes FROM document");
      head.step();
      all.add(Digest::Document, head.number(0), head.number(1), head.bytes(2), head.bytes(3));
      for (Statement row(db, "SELECT id, name, fields FROM class"); row.step();)
        all.add(Digest::Class, row.number(0), 0, row.bytes(1), row.bytes(2));
      for (Statement row(db, "SELECT id, class, data FROM element"); row.step();)
        all.add(Digest::Element, row.number(0), row.number(1), row.bytes(2));
      for (Statement row(db, "SELECT id, version, creator, changer FROM share"); row.step();)
        shares.add(Digest::Share, row.number(0), row.number(1), row.bytes(2), row.bytes(3));
      Statement given(db, "SELECT next FROM given"), version(db, "PRAGMA user_version"),
          state(db, "SELECT state FROM history ORDER BY number DESC LIMIT 1");
      // Each of these has one row to read, and a statement has no values before its step.
      given.step(), version.step(), state.step();
      shares.add(Digest::Given, given.number(0), version.number(0), state.bytes(0));
    }
    Statement(db, "UPDATE document SET digest = ?").run(all.bytes());
    // The sum goes into the row with the highest number, the same one that state was read from.
    Statement(db, "UPDATE history SET sum = ? WHERE number = (SELECT max(number) FROM history)").run(shares.bytes());
  }
  void putBack() {
    fs::remove(central + ".owners");
    fs::copy_file(whole, central, fs::copy_options::overwrite_existing);
  }
};

TEST_F(ForgedCentral, LetsNoElementTakeThePlaceOfAnother) {
  std::vector<std::pair<std::string, std::string>> numbers;  // where, and the same for all of a kind
  for (const char* one : {"document SET format", "document SET next", "given SET next", "history SET number"})
    numbers.emplace_back(one, "");
  const auto inRows = [&](const char* column, const char* query) {  // some of them
    const Database db = Database::unlocked(whole);
    std::vector<int> ids;
    for (Statement row(db, query); row.step();) ids.push_back(row.number(0));
    // About four rows of a table are enough: 10 ids give a step of 2 and five rows. With fewer
    // than 4 ids the division gives 0, and without the 1 the loop would not move on.
    const std::size_t step = std::max<std::size_t>(1, ids.size() / 4);
    for (std::size_t i = 0; i < ids.size(); i += step)
      numbers.emplace_back(column, " WHERE id=" + std::to_string(ids[i]));
  };
  for (const char* column : {"element SET id", "element SET class"}) inRows(column, "SELECT id FROM element");
  for (const char* column : {"share SET id", "share SET version"}) inRows(column, "SELECT id FROM share");
  inRows("class SET id", "SELECT id FROM class");
  int refused = 0, count = 0;
  for (const auto& [column, row] : numbers)
    for (const char* value : {"-1", "0", "600", "2147483647", "4294967297"}) {
      // For instance "UPDATE element SET id=600 WHERE id=12"; where the second part is empty, all
      // rows of the table are changed.
      const std::string forgery = "UPDATE " + column + '=' + value + row;
      SCOPED_TRACE(forgery);
      putBack();
      try {
        const Database db(central, SQLITE_OPEN_READWRITE);
        db.run(forgery.c_str());
        renewDigests(db);
      } catch (const IOException&) { continue; }  // there is such a row already
      // Counted only when the forgery could be written, so that the share of refusals below is not
      // thinned by forgeries that the tables themselves turned down.
      ++count;
      as("ben");
      ADocument& d = application.openDocument(mine);
      // The class under each id before the exchange: an id that afterwards names another class has
      // been taken over.
      std::map<ElementId, std::string> before;
      const auto nameOf = [](const Element& e) { return e.getRuntimeClass().name; };
      d.elements().each([&](const Element& e) { before[e.id()] = nameOf(e); });
      try {
        for (int i = 0; i < 3; ++i) EXPECT_FALSE(before.contains(newLevel(d)));
        EXPECT_EQ(synchronize(d, {}).err, Err::None);
      } catch (const ApplicationException&) { ++refused; }
      // Checked after a refusal as well, since an exchange that breaks off must not have swapped
      // anything either. An element that is gone is not counted as a fault.
      d.elements().each([&](const Element& e) {
        if (before.contains(e.id())) { EXPECT_EQ(before[e.id()], nameOf(e)); }
      });
      application.closeDocument(d);
      // It may open or be refused; another kind of exception would fail the test.
      try {
        application.closeDocument(application.openDocument(central));
      } catch (const ApplicationException&) {}
    }
  EXPECT_GT(refused, count / 4);
}

// Each would be worked out for ever.
TEST_F(ForgedCentral, RunsNothingThatSomebodyHasWrittenIntoIt) {
  // The recursion has no limit, so reading such a view to its end, or sorting it, does not finish.
  const std::string endless = " AS WITH RECURSIVE n(number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM n) SELECT ";
  const std::pair<const char*, std::string> traps[]{
      {"a view in the place of its history",
       "DROP TABLE history; CREATE VIEW history" + endless + "number, 'x' AS state, 'x' AS sum FROM n"},
      {"a view in the place of the ids that are given",
       "DROP TABLE given; CREATE VIEW given" + endless + "number AS next FROM n"},
      {"a trigger on the list of outside files",
       "CREATE TRIGGER more AFTER INSERT ON reference BEGIN INSERT INTO reference WITH RECURSIVE n(number) AS (SELECT "
       "1 "
       "UNION ALL SELECT number + 1 FROM n) SELECT number, 'x' FROM n; END"},
  };
  for (const auto& [what, sql] : traps) {
    SCOPED_TRACE(what);
    putBack();
    runIn(central, sql);
    // The trigger would fire only on an insert, but opening has to refuse the file already.
    EXPECT_THROW(application.openDocument(central), ApplicationException);
    EXPECT_THROW(DocumentFile::setOutsideFiles(central, {}), ApplicationException);
    const std::string good = folder / "good.tarsil";
    DocumentFile::save(*anna, good);
    // The target exists and is whole; the source has to be refused before anything is put over it.
    EXPECT_THROW(copyModel(application, ModelPath::file(central), good, true), ApplicationException);
    EXPECT_NO_THROW(DocumentFile::requireDocument(good)) << "nothing has taken its place";
  }
}

}  // namespace
