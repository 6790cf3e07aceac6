// One synchronisation, from the lock on the central model to its end. If it is not finished, that has not changed.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/documentFile/rows.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

class CentralFile::Exchange {
  ADocument& document_;
  const std::string user_;
  const int base_;  // the version that both sides knew
  int version_;     // the one that this makes
  CentralFile central_;
  Atomic change_;
  Digest digest_;
  std::function<IdRange()> moreIds_;              // of the document, when this is over
  std::unordered_map<int, std::uint64_t> known_;  // what the central model says, by ids
  Owner<StoredClasses> stored_;                   // of the central model
  std::vector<int> classes_;                      // their numbers there; -1: not looked for yet
  Writer data_;
  std::set<ElementId> lost_;
  std::map<ElementId, std::vector<ElementId>> placed_;  // by groups and arrays here that have given way since

  const Database& db() const { return central_.db_; }
  static std::uint64_t contentOf(const Element& e, Writer& data);
  void knowAgain();
  int numberOf(const ARuntimeClass& c);
  void joinEpisodes();
  void dropRow(int id);
  void put(ElementId id, Owner<Element> theirs);
  void removeWherePossible(const std::vector<ElementId>& ids);
  void removeLeftOver();
  void mend(const std::vector<ElementId>& taken);
  void leadOutsideFiles();
  void renameOwn(const std::vector<ElementId>& taken);
  std::set<ElementId> ownChanges();
  std::vector<ElementId> nearest(std::vector<ElementId> failing, const std::set<ElementId>& own) const;
  void giveWay(std::vector<ElementId> ids);
public:
  Exchange(ADocument& document, const LocalCopy& copy, const std::string& user);
  ~Exchange() { document_.table_.moreIds = moreIds_; }
  void take();  // what is new there, in the open transaction
  // What each side did may be sound, and both together not: then what was done here gives way, as far as it must.
  void reconcile();
  std::vector<ElementId> lost() const { return {lost_.begin(), lost_.end()}; }  // whose changes here are, ascending
  void give();                                                                  // what is new here
  void relinquish(const PartitionsSTCOptions& options);
  void finish(bool compact);  // it is done for good
  int version() const { return version_; }
  Arr<KnownElement> known() const;
  static Arr<KnownElement> contentsOf(const ADocument& document);  // of one that says the same as its central model
  static std::string describeClasses();                            // in short
};

}  // namespace Vantrel::Engine
