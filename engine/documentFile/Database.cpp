#include "engine/documentFile/Database.h"
#include <fstream>

namespace Vantrel::Engine {

static bool hasVersion(const Database& db) {
  Statement version(db, "PRAGMA user_version");
  return version.step() && version.number(0) != 0;
}
bool Database::isShared(const std::string& path) {
  try {
    return hasVersion(unlocked(path));
  } catch (const Tarsil::Exceptions::FileAccessException&) {  // perhaps one that is being written at this moment
    return hasVersion(shared(path));
  }
}

// What a killed program was writing is taken back from the journal beside the file. Ours never name a further file,
// which SQLite would then delete.
static bool hasForeignJournal(const std::string& path) {
  static constexpr unsigned char kEndOfName[] = {0xd9, 0xd5, 0x05, 0xf9, 0x20, 0xa1, 0x63, 0xd7};
  std::ifstream journal(path + "-journal", std::ios::binary);
  char end[sizeof kEndOfName];
  return journal.seekg(-int(sizeof end), std::ios::end) && journal.read(end, sizeof end) &&
         std::memcmp(end, kEndOfName, sizeof end) == 0;
}

Database Database::shared(const std::string& path, int flags) {
  constexpr int kPatience = 30'000;
  if (hasForeignJournal(path)) fail("the journal beside it is none of ours");
  return Database(path, SQLITE_OPEN_READWRITE | flags, kPatience);
}

}  // namespace Vantrel::Engine
