#include "engine/worksharing/CentralFile.h"
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <filesystem>
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/documentFile/rows.h"
#include "engine/documentFile/SpareIds.h"
#include "engine/worksharing/LocalCopy.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

constexpr int kPage = 512;  // of the element table: each range of ids begins with one

static int next(Statement& number) {
  number.step();
  const int n = number.number(0);
  number.reset();
  return n;
}
static std::uint64_t inodeOf(const std::string& path) {
  struct stat file;
  return ::stat(path.c_str(), &file) == 0 ? file.st_ino : 0;
}

// --- is it the one that the copy knows?

[[noreturn]] static void refuse(const std::string& path, const std::string& why) {
  throw LostCentralFile("The central model " + path + ' ' + why);
}
static constexpr const char* kShareAnew = " share this document anew, under another name.";

static void requireRights(const std::string& path) {
  const auto require = [&](const std::string& what, int rights, const char* otherwise) {
    if (::access(what.c_str(), rights) != 0 && errno == EACCES) throw FileAccessException(otherwise + path + '.');
  };
  require(path, R_OK | W_OK, "You may not change the central model ");
  require(fs::path(path).parent_path(), W_OK | X_OK, "You may not write in the folder of the central model ");
}

static Database openCentral(const std::string& path) {
  std::error_code none;
  if (!fs::exists(path, none)) refuse(path, std::string("is not there. Put it back, or") + kShareAnew);
  requireRights(path);
  return Database::shared(path, SQLITE_OPEN_CREATE);  // which is for the file of owners
}

// Runs f, and says how to go on where it finds damage.
template<class F> static auto unlessDamaged(const std::string& path, F f) {
  const auto refuseIt = [&] { refuse(path, std::string("is damaged. Put a copy in its place, or") + kShareAnew); };
  try {
    return f();
  } catch (const DamagedFile&) { refuseIt(); } catch (const InvalidDataStreamException&) {
    refuseIt();
  }
  throw;
}

// A central model has been in the state that the copy knows. An older one has not, and would give its ids again; nor
// has one that somebody else has made of the same document.
static void requireKnown(const Database& db, const std::string& path, const LocalCopy& copy) {
  const bool isKnown = unlessDamaged(path, [&] {
    if (!db.isShared()) return false;
    DocumentFile::requireTables(db);
    return History(db).hasBeenIn(copy.state);
  });
  if (!isKnown)
    refuse(path,
           std::string("is an older one, or another one than this document knows. Save your work under another name "
                       "and open the central model anew; or") +
               kShareAnew);
}

// Whoever got ids that are given already would put his elements in the place of others. Digests say nothing of that:
// who may write the file can write them, too.
static void requireUnusedIds(const Database& db, const ADocument& document) {
  Statement row(db,
                "SELECT g.next, d.next, (SELECT min(id) FROM element), (SELECT max(id) FROM element),"
                " (SELECT min(id) FROM share), (SELECT max(id) FROM share) FROM given g, document d");
  const int given = row.step() ? row.number(0) : 0;
  // What a copy keeps for itself lies behind its last range, and never where the next one begins.
  const int used = document.elements().nextId() - kPage;
  if (given < used || given < row.number(1) || std::min(row.number(2), row.number(4)) < 0 ||
      std::max(row.number(3), row.number(5)) >= given || row.step())
    refuseFile("it does not say which ids are given");
}

Owner<History> CentralFile::requireSound() const {
  requireKnown(db_, path_, copy_);
  return unlessDamaged(path_, [&] {
    DocumentFile::requireWhole(db_);
    Owner<History> history(new History(db_));
    history->requireWhole();
    requireUnusedIds(db_, copy_.document());
    return history;
  });
}

void CentralFile::requireUsable() const {
  const Atomic alone(db_);
  requireSound();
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
static const Database& prepare(const Database& db, const std::string& path, const LocalCopy& copy) {
  requireKnown(db, path, copy);
  const std::string owners = path + ".owners";
  const auto refuseOwners = [&](const std::string& why) {
    throw FileAccessException(owners + ": " + why + " It says who owns what. Remove it: it is made anew.");
  };
  struct stat there;
  if (::lstat(owners.c_str(), &there) == 0 && !S_ISREG(there.st_mode)) refuseOwners("It is no ordinary file.");
  bool isSound = false;
  try {
    Statement(db, "ATTACH CAST(? AS TEXT) AS owners").run(std::string_view(owners));
    isSound = isOurs(db);
  } catch (const FileAccessException& x) { refuseOwners(x.what()); }
  if (!isSound) refuseOwners("It holds something else.");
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
  const fs::path real = fs::canonical(path, none);
  return none ? path : real.string();
}

CentralFile::CentralFile(const LocalCopy& copy)
    : copy_(copy),
      path_(realPathOf(copy.central)),
      db_(openCentral(path_)),
      inode_(inodeOf(path_)),
      changes_(prepare(db_, path_, copy), "PRAGMA main.data_version"),
      ownerChanges_(db_, "PRAGMA owners.data_version") {}

bool CentralFile::isInPlace() const { return inodeOf(path_) == inode_; }

// An add-in that hears of a synchronisation may work on another copy. It would wait for itself.
void CentralFile::requireFree() const {
  if (copy_.document().application().service<Busy>().inode == inode_)
    throw FileAccessException("A document is being synchronised with the central model " + path_ + '.');
}

void CentralFile::create(const ADocument& document, const std::string& path, const std::string& user) {
  const bool isNew = replaceFile(
      path,
      [&](const std::string& fresh) {
        Database db = Database::fresh(fresh);
        DocumentFile::writeShared(document, db);
        Statement(db, "INSERT INTO share SELECT id, 1, ?1, ?1 FROM element").run(std::string_view(user));
        db.run("PRAGMA user_version=1");
        History::begin(db);
      },
      Existing::Kept);
  if (!isNew) throw InvalidOperationException("File already exists!");
}

CentralState CentralFile::stateOf(const std::string& path) {
  if (!DocumentFile::isCentral(path)) return {};
  const Database db = Database::shared(path);
  DocumentFile::requireTables(db);  // a view would be worked out
  const History history(db);
  Statement version(db, "PRAGMA user_version");
  return {next(version), history.state(), history.origin()};
}

// --- ids for new elements

// The id before a range is what a local copy keeps for itself.
IdRange CentralFile::takeIds(int count) {
  requireFree();
  Atomic change(db_);
  const Owner<History> history = requireSound();
  Statement given(db_, "SELECT next FROM given");
  given.step();
  const int next = std::max(given.number(0), copy_.document().elements().nextId() - 1);
  const int first = (next / kPage + 1) * kPage;
  given.reset();
  if (next > INT32_MAX - 2 * count - kPage) throw InvalidOperationException("The central model has no ids left.");
  Statement(db_, "UPDATE given SET next = ?").run(first + count);
  history->add();
  change.commit();
  copy_.know(history->state());  // one that has not given them would give them again
  return {first, first + count};
}

static int countOf(const IdRange& ids) { return ids.end - ids.next; }

// Those beside the document's own file. None of them stands for anything yet, unless somebody has put an older document
// beside them.
static IdRange takeSpareIds(const ADocument& document, const LocalCopy& copy, int most) {
  SpareIds spare(document.getPathName(), copy.origin);
  const auto [first, end] = spare.ids();
  const auto known = std::lower_bound(copy.known->begin(), copy.known->end(), first,
                                      [](const KnownElement& e, int id) { return e.id < id; });
  bool isUsed = known != copy.known->end() && known->id < end;
  for (int id = first; id < end; ++id) isUsed |= document.find(ElementId(id)) != nullptr;
  const IdRange taken = isUsed ? IdRange{0, 0} : spare.take(most);
  const auto numberOf = [](const std::string& state) { return std::atoi(state.c_str()); };
  if (countOf(taken) > 0 && numberOf(spare.state()) > numberOf(copy.state)) copy.know(spare.state());
  return taken;
}

// A session never goes on with the ids of an earlier one: that may have given some to the others and then have ended
// before its own file was saved. Few of them draw much.
static IdRange takeMoreIds(const ADocument& document, int wanted) {
  const LocalCopy& copy = *LocalCopy::of(document);
  const IdRange spare = takeSpareIds(document, copy, wanted);
  if (countOf(spare) == wanted) return spare;
  try {
    return CentralFile(copy).takeIds();
  } catch (const IOException&) {
    if (countOf(spare) == 0) throw;
  }
  return spare;
}
void CentralFile::supplyIds(ADocument& document) {
  if (document.table_.moreIds) return;
  document.table_.setIds({0, 0});
  document.table_.moreIds = [&document, wanted = kLeastIds / 2]() mutable {
    wanted *= 2;
    return takeMoreIds(document, wanted);
  };
}

void CentralFile::reserveIds(ADocument& document, int count) {
  if (countOf(document.table_.ids()) >= count) return;
  const LocalCopy& copy = *LocalCopy::of(document);
  IdRange more = takeSpareIds(document, copy, count);
  if (countOf(more) < count) more = CentralFile(copy).takeIds(std::max(count, kFewIds));
  document.table_.setIds(more);
  document.names_.endEpisode();
}

// Enough for some weeks away from the office.
void CentralFile::keepSpareIds(ADocument& document) {
  constexpr int kMany = 16384;
  const LocalCopy* copy = LocalCopy::of(document);
  if (!copy) return;
  SpareIds spare(document.getPathName(), copy->origin);
  if (spare.count() >= kMany / 2 || !spare.put(spare.ids(), copy->state)) return;
  try {
    const IdRange more = CentralFile(*copy).takeIds(kMany);
    spare.put(more, copy->state);
  } catch (const ApplicationException&) {}  // he is away
}

// --- who owns what

CentralFile::Refused CentralFile::borrow(const std::vector<ElementId>& ids, const std::string& user, int version) {
  Refused refused;
  requireFree();
  Atomic change(db_);  // which writes to the file of owners alone
  Statement state(db_, "SELECT version, name FROM share LEFT JOIN owner USING(id) WHERE id = ?");
  Statement take(db_, "INSERT OR REPLACE INTO owner VALUES(?, ?)"),
      ask(db_, "INSERT OR IGNORE INTO request VALUES(?, ?)"),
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
  requireFree();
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

std::pair<int, int> CentralFile::changes() { return {next(changes_), next(ownerChanges_)}; }
std::string CentralFile::detach(ADocument& document) {
  document.file.wasReadOnly = false;
  document.file.state.clear();
  return std::exchange(document.file.path, {});
}

void CentralFile::leave(ADocument& document, const LocalCopy& copy) {
  Transaction t(document, "Leave the central model");
  t.start();
  document.remove({copy.id()});
  t.commit();
  standAlone(document);
}
void CentralFile::standAlone(ADocument& document) {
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
}

}  // namespace Vantrel::Engine
