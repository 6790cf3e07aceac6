// A central model: the file in which the work of several people comes together. Others read it as the document that it
// is; unlike other files it is written in place, a change at a time, and whoever works with it has it alone meanwhile.
// Who owns which element stands in a file beside it. That one changes all the time and may be lost: then nobody owns
// anything.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/documentFile/Database.h"

namespace Vantrel::Engine {

struct SharedState {  // of an element, in the central model
  int version = 0;    // the synchronisation with which it changed last
  bool isGone = false;
  std::string owner, creator, changedBy;  // owner: empty when it has none
};

class LocalCopy;

class CentralFile {
  const std::string path_;
  Database db_;
  const std::uint64_t inode_;
  Statement changes_, ownerChanges_;
public:
  // Throws where there is no central model at that path, or where others keep it busy for half a minute.
  explicit CentralFile(const std::string& path);
  static void create(const ADocument& document, const std::string& path, const std::string& user);
  bool isInPlace() const;  // no other file has taken its place since it was opened

  IdRange takeIds();  // for new elements of a local copy; nobody else gets them
  static IdRange takeIds(const Database& db);
  // Makes the user the owner of those that have none. Gives the others, and those that have changed since that version.
  struct Refused {
    std::vector<ElementId> owned, outOfDate;
  };
  Refused borrow(const std::vector<ElementId>& ids, const std::string& user, int version);
  int release(const std::string& user);  // all that he owns; gives how many
  kvx::map<ElementId, SharedState> states() const;
  std::vector<std::string> requesters(ElementId id) const;  // who were refused it and have not got it since
  std::pair<int, int> changes();                            // others whenever somebody else has changed something
  int version() const;

  class Exchange;
  static std::string detach(ADocument& document);  // from its file, which is a central model. Gives the path
  static void leave(ADocument& document, const LocalCopy& copy);  // a central model that is lost
  static void attach(ADocument& document, FunctionRef<void(LocalCopy&)> fill);
  static void supplyIds(ADocument& document, const std::string& path);
};

}  // namespace Vantrel::Engine
