#include "engine/worksharing/CentralFile.h"
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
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

// --- the file of owners. It lies in a folder that others write, too, so anything may stand in its place

// Whoever may work on the model may say what he has. Only a file that is no link gets these rights, and it is not
// opened for that: closing it again would take away the locks that this program has on it.
static void shareOwners(const std::string& central, const std::string& owners) {
  struct stat model, own;
  const int file = ::open(owners.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
  if (file < 0) return;
  const bool isOther = ::stat(central.c_str(), &model) == 0 && ::fstat(file, &own) == 0 && S_ISREG(own.st_mode) &&
                       (own.st_mode & 0777) != (model.st_mode & 0777);
  // It may belong to somebody else, who does this himself.
  if (isOther) (void)!::chmod(("/proc/self/fd/" + std::to_string(file)).c_str(), model.st_mode & 0777);
  ::close(file);
}

static constexpr const char* kOwnerTables[] = {"CREATE TABLE owner(id INTEGER PRIMARY KEY, name BLOB)",
                                               "CREATE TABLE request(id INTEGER, name BLOB, PRIMARY KEY(id, name))"};

// Before anything is read or made there. Views and computed columns would run whatever somebody has written into them.
static bool isOurs(const Database& db) {
  std::size_t count = 0;
  for (Statement row(db, "SELECT sql FROM owners.sqlite_schema WHERE sql IS NOT NULL"); row.step(); ++count)
    if (count >= std::size(kOwnerTables) || row.bytes(0) != kOwnerTables[count]) return false;
  return true;
}

// What was reported as done outlives a power failure. Owners need not: so they cost a hundredth, and no journal has to
// name a further file for both.
static const Database& prepare(const Database& db, const std::string& path) {
  DocumentFile::requireTables(db);
  const std::string owners = path + ".owners";
  const auto refuse = [&](const std::string& why) {
    throw FileAccessException(owners + ": " + why + " It says who owns what. Remove it: it is made anew.");
  };
  struct stat there;
  if (::lstat(owners.c_str(), &there) == 0 && !S_ISREG(there.st_mode)) refuse("It is no ordinary file.");
  bool isSound = false;
  try {
    Statement(db, "ATTACH CAST(? AS TEXT) AS owners").run(std::string_view(owners));
    isSound = isOurs(db);
  } catch (const FileAccessException& x) { refuse(x.what()); }
  if (!isSound) refuse("It holds something else.");
  db.run(
      "PRAGMA main.synchronous=EXTRA; PRAGMA owners.synchronous=OFF;"
      "CREATE TABLE IF NOT EXISTS owners.owner(id INTEGER PRIMARY KEY, name BLOB);"
      "CREATE TABLE IF NOT EXISTS owners.request(id INTEGER, name BLOB, PRIMARY KEY(id, name))");
  shareOwners(path, owners);
  return db;
}

// Whoever comes through a link sees the same owners as the others: those beside the model itself.
static std::string realPathOf(const std::string& path) {
  std::error_code none;
  const std::filesystem::path real = std::filesystem::canonical(path, none);
  return none ? path : real.string();
}

CentralFile::CentralFile(const std::string& path)
    : path_(realPathOf(path)),
      db_(openCentral(path_)),
      inode_(inodeOf(path_)),
      changes_(prepare(db_, path_), "PRAGMA main.data_version"),
      ownerChanges_(db_, "PRAGMA owners.data_version") {}

bool CentralFile::isInPlace() const { return inodeOf(path_) == inode_; }

void CentralFile::create(const ADocument& document, const std::string& path, const std::string& user) {
  const bool isNew = replaceFile(
      path,
      [&](const std::string& fresh) {
        Database db = Database::fresh(fresh);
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
