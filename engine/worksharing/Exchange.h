// One synchronisation, from the lock on the central model to its end: both that and the document go on, or neither
// does. See exchange.md.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/document/UndoScope.h"
#include "engine/documentFile/rows.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

class CentralFile::Exchange {
  ADocument& document_;
  const LocalCopy& copy_;
  const std::string user_;
  const std::vector<Episode> episodes_;  // as they were, as the next: no scope takes them back
  const std::string state_;
  const std::function<IdRange()> moreIds_;
  TransactionGroup group_;  // ends behind the change to the central model
  CentralFile central_;
  const struct Alone {
    Busy& busy;
    explicit Alone(const CentralFile& central);
    ~Alone() { busy.inode = 0; }
  } alone_;
  Atomic change_;
  Owner<History> history_;
  const int version_;  // the one that this makes
  bool& lacksIds_;
  bool isDone_ = false;
  Digest digest_;
  std::unordered_map<int, std::uint64_t> known_;  // what the central model says, by ids
  Owner<StoredClasses> stored_;                   // of the central model
  std::vector<int> classes_;                      // their numbers there; -1: not looked for yet
  Writer data_;
  // What the user hears of: his changes that others have made, too; what he has deleted and they need, or the others
  // and he.
  std::set<ElementId> lost_, back_, moved_, kept_;
  std::map<ElementId, std::set<ElementId>> notes_;  // on which was worked here, and what of theirs others have deleted
  std::map<ElementId, Owner<Element>> gaveWay_;     // groups and arrays, as they were here
  std::map<ElementId, Shared<geo::Curve>> lines_;   // of walls, as they were here before they came from there

  // See belongings.cpp.
  std::set<ElementId> own_;                             // what is new or changed here, and what was deleted
  std::set<ElementId> both_;                            // what was changed here and there
  std::set<ElementId> deleted_;                         // here, and not there
  std::set<ElementId> changedThere_;                    // or in somebody else's hands
  std::map<std::pair<ElementId, int>, bool> repeated_;  // by types of groups, and slots

  const Database& db() const { return central_.db_; }
  static std::uint64_t contentOf(const Element& e, Writer& data);
  void joinSameThings(const std::vector<ElementId>& taken);
  void joinValues(const Element& own, const Element& theirs);
  void knowAgain();
  int numberOf(const ARuntimeClass& c);
  IdRange throwWithoutIds();
  std::vector<Episode> episodesOfBoth() const;
  void joinEpisodes();
  Arr<KnownElement> known() const;
  void dropRow(int id);
  void put(ElementId id, Owner<Element> theirs);
  void learnWhereTheyStand(const std::vector<ElementId>& asThere);
  void learnWhereTheyLie(const std::vector<ElementId>& asThere);
  void learnRows(const std::vector<ElementId>& taken);
  Owner<Element> readTheirs(ElementId id) const;  // null: they have none
  void findDeleted();
  static std::optional<std::uint64_t> contentApart(const Element& e, Writer& data);
  std::uint64_t apart(const Element& e);
  bool isOnlyStruck(const Element& here, const Element& theirs, std::uint64_t before);
  Owner<Element> merge(const Element& here, Owner<Element> theirs, std::uint64_t before, std::uint64_t now);
  bool isOnlyStruck(const Element& e, std::uint64_t content) const;
  static bool isNobodysChange(const Element& before, const Element& now, std::uint64_t content);
  bool isRepeated(ElementId id);
  void bringBack(std::vector<ElementId> given, const std::vector<ElementId>& changed = {});
  void nameAgain(const std::set<ElementId>& went);
  std::vector<ElementId> keep(const std::vector<ElementId>& gone);
  void partFromTwins(const std::vector<ElementId>& going);
  void reunite(const std::vector<ElementId>& taken);
  void moveAside();
  void joinAgain(const std::vector<ElementId>& taken);
  void removeWherePossible(const std::vector<ElementId>& ids);
  void removeLeftOver();
  void mend(const std::vector<ElementId>& taken);
  void leadOutsideFiles();
  void renameOwn(const std::vector<ElementId>& taken);
  std::set<ElementId> ownChanges();
  std::vector<ElementId> nearest(std::vector<ElementId> failing, const std::set<ElementId>& own) const;
  void giveWay(std::vector<ElementId> ids);
  bool settles(std::vector<ElementId>& failing);  // which it names, if there are any
public:
  // Meanwhile nobody can give ids: where the document runs out of them, that is said, and all is in vain.
  Exchange(ADocument& document, const std::string& user, bool& lacksIds);
  ~Exchange();
  void take();  // what is new there, in the open transaction
  // What each side did may be sound, and both together not: then what was done here gives way, as far as it must.
  void reconcile();
  std::vector<ElementId> lost() const;      // whose changes here are, ascending
  std::vector<std::string> describeLost();  // for the user
  void give();                              // what is new here
  void relinquish(const PartitionsSTCOptions& options);
  void finish(const FailureHandlingOptions& handling);  // both sides have it for good
  // Whether somebody has done something to it. Null: it is gone.
  static bool hasChanged(const Element& before, const Element* now);
  // It only names no more what was deleted, or reports something else of its host.
  static bool isNobodysChange(const Element& before, const Element& now);
  static Arr<KnownElement> contentsOf(const ADocument& document);  // of one that says the same as its central model
  static Arr<KnownElement> contentsApart(const ADocument& document);
  static std::string describeClasses();  // in short
};

}  // namespace Vantrel::Engine
