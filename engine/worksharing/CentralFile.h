// A central model: the file in which the work of several people comes together. Others read it as the document that it
// is; unlike other files it is written in place, a change at a time, and whoever works with it has it alone meanwhile.
// Who owns which element stands in a file beside it. That one changes all the time and may be lost: then nobody owns
// anything.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/documentFile/History.h"

namespace Vantrel::Engine {

struct SharedState {  // of an element, in the central model
  int version = 0;    // the synchronisation with which it changed last
  bool isGone = false;
  std::string owner, creator, changedBy;  // owner: empty when it has none
};

class LocalCopy;

struct CentralState {
  int version = 0;            // the latest synchronisation. 0: there is no central model
  std::string state, origin;  // see History
};

// There is no central model any more, or it is not the one that the copy knows, or it is damaged. The message says how
// to go on.
struct LostCentralFile : FileAccessException {
  using FileAccessException::FileAccessException;
};

class CentralFile {
  const LocalCopy& copy_;
  const std::string path_;
  Database db_;
  const std::uint64_t inode_;
  Statement changes_, ownerChanges_;
  struct Busy : Service {  // the file that this program has for itself now
    std::uint64_t inode = 0;
  };
  void requireFree() const;
  Owner<History> requireSound() const;  // asked when nobody else can write it
public:
  // Nothing is read or made there before it is known to be the one that the copy follows. Also throws where others keep
  // it busy for half a minute.
  explicit CentralFile(const LocalCopy& copy);
  static CentralState stateOf(const std::string& path);
  static void create(const ADocument& document, const std::string& path, const std::string& user);
  void requireUsable() const;  // throws LostCentralFile unless the copy can go on with it
  bool isInPlace() const;      // no other file has taken its place since it was opened

  // For new elements of the copy; nobody else gets them, whatever becomes of these.
  IdRange takeIds(int count = kFewIds);
  static constexpr int kLeastIds = 256, kFewIds = 4096;
  // Makes the user the owner of those that have none. Gives the others, and those that have changed since that version.
  struct Refused {
    std::vector<ElementId> owned, outOfDate;
  };
  Refused borrow(const std::vector<ElementId>& ids, const std::string& user, int version);
  int release(const std::string& user);  // all that he owns; gives how many
  kvx::map<ElementId, SharedState> states() const;
  std::vector<std::string> requesters(ElementId id) const;  // who were refused it and have not got it since
  std::pair<int, int> changes();                            // others whenever somebody else has changed something
  void compact() const { db_.run("VACUUM"); }

  class Exchange;
  static std::string detach(ADocument& document);  // from its file, which is a central model. Gives the path
  static void leave(ADocument& document, const LocalCopy& copy);  // a central model that is lost
  static void standAlone(ADocument& document);                    // and give ids to itself
  static void attach(ADocument& document, FunctionRef<void(LocalCopy&)> fill);
  static void supplyIds(ADocument& document);
  static void keepSpareIds(ADocument& document);           // beside its own file
  static void reserveIds(ADocument& document, int count);  // so many new elements can be made without asking for more
};

}  // namespace Vantrel::Engine
