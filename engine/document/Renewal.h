// What has changed in a document, and what has to be renewed because of it.
//
// A change is noted first: its links are recorded, so that users can be asked for, and the element is put down. A
// regeneration renews what is put down, all that uses it, and what these shape.
#pragma once
#include "engine/document/Change.h"
#include "engine/document/ElementTable.h"

namespace Vantrel::Engine {

enum class Err;

struct ElementKind {
  const ARuntimeClass* elementClass;
  ElementId category;
  friend bool operator==(const ElementKind&, const ElementKind&) = default;
};
// What has happened to the elements of one class. It may say too much, never too little.
struct ClassChange {
  const ARuntimeClass* elementClass;
  bool added = false, deleted = false;
  FieldSet fields = 0;  // of those that stay
};

class Renewal {
public:
  using Log = std::vector<Change>;  // of the open transaction
  Renewal(ADocument& document, ElementTable& table, Log& log) : document_(document), table_(table), log_(log) {}

  // --- noting: noting.cpp
  bool hasNews() const { return noted_ < log_.size() || !again_.empty(); }
  using Renew = FunctionRef<bool(const Element&)>;
  static constexpr auto renewsNobody = [](const Element&) { return false; };
  void note(Renew alone = renewsNobody);  // links and lists are true again
  void noteSoFar();                       // all but what may still be written to
  void noteChange(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed);
  void renewWhatItShaped(const Element& earlier);
  void willChange(const Element& e);
  void changesAgain(const Element& e) {  // in this scope
    if (e.change_ < noted_) again_.push_back(e.id_);
  }
  void take(ElementId loaded) { again_.push_back(loaded); }
  void logEndsAt(std::size_t length) { noted_ = length; }  // all of it is noted
  bool isAmidChanges() const { return !again_.empty() || !asked_.empty(); }

  // --- regeneration: Renewal.cpp
  bool isCurrent() const { return !hasNews() && asked_.empty() && dirty_.empty() && dirtyAlone_.empty(); }
  Err run();
  bool renewOrThrow(const Element& e);        // false: it has found that nothing is left for it, and is gone
  std::vector<ElementId> unfinished() const;  // what has changed since, and what could not be renewed
  // Takes the model as it is: what could not be renewed keeps nobody from work.
  void accept(const std::vector<ElementId>& ailing);
  std::vector<ElementId> takeImpossible();
  std::vector<const Element*> withFollowers(const std::vector<ElementId>& ids);

  // What was put down since the last regeneration. Who comes again gets what is new since then; some come twice.
  struct Heard {
    std::uint32_t mark = 0;            // since then nobody has walked over the model
    std::size_t users = 0, alone = 0;  // so many of each list
  };
  void eachPutDown(Heard& heard, FunctionRef<void(const Element&)> f);

  // --- what the open transaction has done, in short
  void forgetKinds() {
    kinds_.clear();
    classes_.clear();
  }
  const std::vector<ElementKind>& kinds() const { return kinds_; }
  const std::vector<ClassChange>& classes() const { return classes_; }
  ClassChange& changeOf(const ARuntimeClass& c);
  void noteKind(const Element& e);
  static ElementKind kindOf(const Element& e) { return {&e.getRuntimeClass(), e.listedIn_}; }

private:
  void noteNews(Renew alone = renewsNobody);
  void noteLate(const Element& e);
  void noteNew(const Element& e);
  void noteAgain(const Element& e);
  void noteFields(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed);
  void putDown(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed);
  bool renew(const Element& e);
  std::vector<const Element*> due();
  // Those that a walk over the model has met, and hosts that it has met only because of what stands in them.
  struct Marks {
    std::uint32_t met, hosts;
    bool has(const Element& e) const { return e.mark_ == met || e.mark_ == hosts; }
  };
  void reachWithFollowers(const std::vector<ElementId>& ids, const Marks& marks,
                          std::vector<const Element*>& met) const;
  static void reach(const Element& e, std::uint32_t mark, std::vector<const Element*>& met);

  ADocument& document_;
  ElementTable& table_;
  Log& log_;
  // What has changed since links were last recorded: all behind this mark in the log, and elements that have been noted
  // there before.
  std::size_t noted_ = 0;
  std::vector<ElementId> again_;
  std::vector<ElementId> asked_;       // noted amid changes: somebody may still be writing to them
  bool othersConcerned_ = false;       // somebody uses one of them, or is shaped by it
  std::vector<ElementId> dirty_;       // changed since the last regeneration
  std::vector<ElementId> dirtyAlone_;  // and those whose change concerns no user
  kvx::set<ElementId> impossible_;     // these hold a value that may not be in a model
  kvx::set<ElementId> ailing_;         // could not be renewed when the document was opened: that keeps nobody from work
  std::vector<ElementKind> kinds_;
  std::vector<ClassChange> classes_;
};

}  // namespace Vantrel::Engine
