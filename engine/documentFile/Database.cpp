#include "engine/documentFile/Database.h"
#include <sys/stat.h>
#include <filesystem>

namespace Vantrel::Engine {

namespace fs = std::filesystem;

// Whoever opens a pipe waits until somebody writes into it.
static bool isNoOrdinaryFile(const char* path) {  // null: that of a new file without a name
  struct stat there;
  return path && ::lstat(path, &there) == 0 && !S_ISREG(there.st_mode);
}

// The system's files, as documents need them. What a killed program was writing is taken back from the journal beside
// the file. Such a journal can name a further file: SQLite deletes that afterwards, and passes the journal over where
// there is none. Ours never name any. So there never is one, whatever somebody has put beside our files.
static const char* ownFiles() {
  static const char* const name = [] {
    static sqlite3_vfs files = *sqlite3_vfs_find(nullptr);
    static const auto open = files.xOpen;
    static const auto access = files.xAccess;
    files.zName = "documents";
    files.pNext = nullptr;
    files.xOpen = [](sqlite3_vfs* vfs, sqlite3_filename path, sqlite3_file* file, int flags, int* got) {
      file->pMethods = nullptr;
      if (flags & SQLITE_OPEN_SUPER_JOURNAL || isNoOrdinaryFile(path)) return SQLITE_CANTOPEN;
      return open(vfs, path, file, flags, got);
    };
    files.xAccess = [](sqlite3_vfs* vfs, const char* path, int flags, int* found) {
      const std::string_view name = path;
      *found = 0;
      return name.ends_with("-journal") || name.ends_with("-wal") ? access(vfs, path, flags, found) : SQLITE_OK;
    };
    sqlite3_vfs_register(&files, false);
    return files.zName;
  }();
  return name;
}

Database::Database(const std::string& path, int flags, int patience) {
  flags |= SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_NOFOLLOW;
  if (const int result = sqlite3_open_v2(path.c_str(), &db_, flags, ownFiles()); result != SQLITE_OK) {
    sqlite3_close(db_);
    failFor(result);
  }
  sqlite3_busy_timeout(db_, patience);
}

static std::string sentence(const std::string& why) { return "The file cannot be used: " + why + "."; }
void Database::fail(const std::string& why) { throw Tarsil::Exceptions::FileAccessException(sentence(why)); }

void Database::failFor(int result) {  // people have a document, and no database
  switch (result & 0xFF) {
    case SQLITE_BUSY:
      fail("others keep it busy");
    case SQLITE_FULL:
      fail("the disk is full");
    case SQLITE_NOMEM:
      fail("there is not enough memory");
    case SQLITE_CANTOPEN:
      fail("it cannot be opened");
    case SQLITE_IOERR:
      fail("the disk does not answer, or is full");
    case SQLITE_PERM:
    case SQLITE_READONLY:
      fail("it is write-protected");
    case SQLITE_NOTADB:
      throw DamagedFile(sentence("it holds no document"));
    default:
      throw DamagedFile(sentence("it is damaged"));
  }
}

// The journals beside it have longer names, and may have 512 bytes.
static const std::string& requireShort(const std::string& path) {
  constexpr std::size_t kMost = 504;
  if (path.size() > kMost) Database::fail("its path is too long. Choose a folder with a shorter one");
  return path;
}

// Where a file really lies: people may lead to it by links, and what belongs beside it lies there.
static std::string realPathOf(const std::string& path) {
  std::error_code none;
  if (!fs::exists(path, none)) Database::fail("there is none");
  if (!fs::is_regular_file(path, none)) Database::fail("it is no ordinary file");  // a pipe would never end
  return requireShort(fs::canonical(path, none).string());
}

Database Database::unlocked(const std::string& path) {
  std::string uri = "file://";
  for (const char c : realPathOf(path)) {
    const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '/';
    if (plain) uri += c;
    else uri.append("%").append(1, "0123456789ABCDEF"[c >> 4 & 15]).append(1, "0123456789ABCDEF"[c & 15]);
  }
  return Database(uri + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
}

Database Database::shared(const std::string& path, int flags) {
  constexpr int kPatience = 30'000;
  return Database(realPathOf(path), SQLITE_OPEN_READWRITE | flags, kPatience);
}

std::string Database::placeOfNew(const std::string& path) {
  const fs::path file(path);
  return requireShort(
      (fs::weakly_canonical(file.has_parent_path() ? file.parent_path() : ".") / file.filename()).string());
}

Database Database::fresh(const std::string& path) {
  const std::string real = placeOfNew(path);
  std::error_code none;
  for (const char* beside : {"-journal", "-wal", "-shm"}) fs::remove(real + beside, none);
  return Database(real, SQLITE_OPEN_READWRITE);
}

bool Database::isShared() const {
  Statement version(*this, "PRAGMA user_version");
  if (!version.step() || version.number(0) == 0) return false;
  return Statement(*this, "SELECT 1 FROM sqlite_schema WHERE name = 'share' AND type = 'table'").step();
}
bool Database::isShared(const std::string& path) {
  try {
    return unlocked(path).isShared();
  } catch (const Tarsil::Exceptions::FileAccessException&) {  // perhaps one that is being written at this moment
    return shared(path).isShared();
  }
}

}  // namespace Vantrel::Engine
