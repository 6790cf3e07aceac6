#include "engine/documentFile/Database.h"
#include <filesystem>

namespace Vantrel::Engine {

namespace fs = std::filesystem;

// The system's files, but for one kind. What a killed program was writing is taken back from the journal beside the
// file. Such a journal can name a further file, which SQLite then deletes. Ours never do: whoever has put one there
// means somebody else's file.
static const char* ownFiles() {
  static const char* const name = [] {
    static sqlite3_vfs files = *sqlite3_vfs_find(nullptr);
    static const auto open = files.xOpen;
    files.zName = "documents";
    files.pNext = nullptr;
    files.xOpen = [](sqlite3_vfs* vfs, sqlite3_filename path, sqlite3_file* file, int flags, int* got) {
      file->pMethods = nullptr;
      return flags & SQLITE_OPEN_SUPER_JOURNAL ? SQLITE_CANTOPEN : open(vfs, path, file, flags, got);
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
    fail(wordsFor(result));
  }
  sqlite3_busy_timeout(db_, patience);
}

// Where a file really lies: people may lead to it by links, and what belongs beside it lies there.
static std::string realPathOf(const std::string& path) {
  std::error_code none;
  if (!fs::exists(path, none)) Database::fail("there is none");
  if (!fs::is_regular_file(path, none)) Database::fail("it is no ordinary file");  // a pipe would never end
  return fs::canonical(path, none).string();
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

Database Database::fresh(const std::string& path) {
  const fs::path file(path);
  const std::string real =
      (fs::canonical(file.has_parent_path() ? file.parent_path() : ".") / file.filename()).string();
  std::error_code none;
  for (const char* beside : {"-journal", "-wal", "-shm"}) fs::remove(real + beside, none);
  return Database(real, SQLITE_OPEN_READWRITE);
}

static bool isCentral(const Database& db) {
  Statement version(db, "PRAGMA user_version");
  if (!version.step() || version.number(0) == 0) return false;
  return Statement(db, "SELECT 1 FROM sqlite_schema WHERE name = 'share' AND type = 'table'").step();
}
bool Database::isShared(const std::string& path) {
  try {
    return isCentral(unlocked(path));
  } catch (const Tarsil::Exceptions::FileAccessException&) {  // perhaps one that is being written at this moment
    return isCentral(shared(path));
  }
}

}  // namespace Vantrel::Engine
