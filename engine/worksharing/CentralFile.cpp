#include "engine/worksharing/CentralFile.h"
#include <sys/stat.h>
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

static std::uint64_t inodeOf(const std::string& path) {
  struct stat file;
  return ::stat(path.c_str(), &file) == 0 ? file.st_ino : 0;
}

static Database openCentral(const std::string& path) {
  if (!DocumentFile::isCentral(path)) throw FileAccessException("There is no central model at " + path + ".");
  return Database::shared(path, SQLITE_OPEN_CREATE);  // which is for the file of owners
}

// Whoever may work on the model may say what he has.
static void shareOwners(const std::string& central) {
  std::error_code none;  // it belongs to somebody else, who does this himself
  const std::filesystem::perms wanted = std::filesystem::status(central, none).permissions();
  if (std::filesystem::status(central + ".owners", none).permissions() != wanted)
    std::filesystem::permissions(central + ".owners", wanted, none);
}

// What was reported as done outlives a power failure. Owners need not: so they cost a hundredth.
static const Database& prepare(const Database& db, const std::string& path) {
  Statement(db, "ATTACH CAST(? AS TEXT) AS owners").run(std::string_view(path + ".owners"));
  db.run(
      "PRAGMA main.synchronous=EXTRA; PRAGMA owners.synchronous=OFF;"
      "CREATE TABLE IF NOT EXISTS owners.owner(id INTEGER PRIMARY KEY, name BLOB);"
      "CREATE TABLE IF NOT EXISTS owners.request(id INTEGER, name BLOB, PRIMARY KEY(id, name))");
  shareOwners(path);
  return db;
}

CentralFile::CentralFile(const std::string& path)
    : path_(path),
      db_(openCentral(path)),
      inode_(inodeOf(path)),
      changes_(prepare(db_, path), "PRAGMA main.data_version"),
      ownerChanges_(db_, "PRAGMA owners.data_version") {}

bool CentralFile::isInPlace() const { return inodeOf(path_) == inode_; }

void CentralFile::create(const ADocument& document, const std::string& path, const std::string& user) {
  const bool isNew = replaceFile(
      path,
      [&](const std::string& fresh) {
        Database db(fresh, SQLITE_OPEN_READWRITE);
        DocumentFile::writeShared(document, db);
        Statement(db, "INSERT INTO share SELECT id, 1, ?1, ?1 FROM element").run(std::string_view(user));
        db.run("PRAGMA user_version=1");
      },
      Existing::Kept);
  if (!isNew) throw InvalidOperationException("File already exists!");
}

// Each range begins with a page of the element table; the id between is what a local copy keeps for itself.
IdRange CentralFile::takeIds(const Database& db) {
  constexpr int count = 4096;
  Statement given(db, "SELECT next FROM given");
  given.step();
  const int first = (given.number(0) / 512 + 1) * 512;
  given.reset();
  if (first > INT32_MAX - 2 * count) throw InvalidOperationException("The central model has no ids left.");
  Statement(db, "UPDATE given SET next = ?").run(first + count);
  return {first, first + count};
}
IdRange CentralFile::takeIds() {
  Atomic change(db_);
  const IdRange ids = takeIds(db_);
  change.commit();
  return ids;
}

CentralFile::Refused CentralFile::borrow(const std::vector<ElementId>& ids, const std::string& user, int version) {
  Refused refused;
  Atomic change(db_);  // which writes to the file of owners alone
  Statement state(db_, "SELECT version, name FROM share LEFT JOIN owner USING(id) WHERE id = ?");
  Statement take(db_, "INSERT INTO owner VALUES(?, ?)"), ask(db_, "INSERT OR IGNORE INTO request VALUES(?, ?)"),
      settle(db_, "DELETE FROM request WHERE id = ? AND name = ?");
  for (const ElementId id : ids) {
    state.bind(1, id.get_IntegerValue());
    if (state.step()) {
      const std::string_view owner = state.bytes(1);
      if (state.number(0) > version) refused.outOfDate.push_back(id);
      if (owner.empty()) {
        take.run(id.get_IntegerValue(), std::string_view(user));
        settle.run(id.get_IntegerValue(), std::string_view(user));
      } else if (owner != user) {
        ask.run(id.get_IntegerValue(), std::string_view(user));
        refused.owned.push_back(id);
      }
    }
    state.reset();
  }
  change.commit();
  return refused;
}

int CentralFile::release(const std::string& user) {
  Atomic change(db_);
  Statement owned(db_, "SELECT count(*) FROM owner WHERE name = ?");
  owned.bind(1, std::string_view(user));
  owned.step();
  const int count = owned.number(0);
  owned.reset();
  Statement(db_, "DELETE FROM owner WHERE name = ?").run(std::string_view(user));
  change.commit();
  return count;
}

kvx::map<ElementId, SharedState> CentralFile::states() const {
  kvx::map<ElementId, SharedState> all;
  Statement row(db_,
                "SELECT s.id, version, e.id IS NULL, name, creator, changer FROM share s "
                "LEFT JOIN element e ON e.id = s.id LEFT JOIN owner o ON o.id = s.id");
  while (row.step())
    all[ElementId(row.number(0))] = {row.number(1), row.number(2) != 0, std::string(row.bytes(3)),
                                     std::string(row.bytes(4)), std::string(row.bytes(5))};
  return all;
}

std::vector<std::string> CentralFile::requesters(ElementId id) const {
  std::vector<std::string> names;
  Statement row(db_, "SELECT name FROM request WHERE id = ? ORDER BY rowid");
  row.bind(1, id.get_IntegerValue());
  while (row.step()) names.emplace_back(row.bytes(0));
  return names;
}

static int next(Statement& number) {
  number.step();
  const int n = number.number(0);
  number.reset();
  return n;
}
std::pair<int, int> CentralFile::changes() { return {next(changes_), next(ownerChanges_)}; }
int CentralFile::version() const {
  Statement version(db_, "PRAGMA user_version");
  return next(version);
}

std::string CentralFile::detach(ADocument& document) {
  document.readOnlyFile_ = false;
  document.ownState_.clear();
  return std::exchange(document.path_, {});
}

void CentralFile::leave(ADocument& document, const LocalCopy& copy) {
  Transaction t(document, "Leave the central model");
  t.start();
  document.remove({copy.id()});
  t.commit();
  document.table_.moreIds = nullptr;
  document.table_.setIds({document.table_.nextId()});
}

// What a document keeps for itself is under an id that no range begins with, and has no name that others would learn.
void CentralFile::attach(ADocument& document, FunctionRef<void(LocalCopy&)> fill) {
  Transaction t(document, "Follow the central model");
  t.start();
  Owner<Element> copy = classOf<LocalCopy>().create();
  fill(static_cast<LocalCopy&>(*copy));
  document.insert(std::move(copy), ElementId(document.elements().nextId()));
  if (t.commit() != TransactionStatus::Committed)
    throw InvalidOperationException("The document cannot follow the central model.");
  document.forgetUndo();
}

// A session never goes on with the ids of an earlier one: that may have given some to the others and then have ended
// before its own file was saved.
void CentralFile::supplyIds(ADocument& document, const std::string& path) {
  if (document.table_.moreIds) return;
  document.table_.setIds({0, 0});
  document.table_.moreIds = [path] { return CentralFile(path).takeIds(); };
}

}  // namespace Vantrel::Engine
