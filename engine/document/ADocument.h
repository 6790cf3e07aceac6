// One open model: its elements, the one gate through which they change, undo, and regeneration.
#pragma once
#include <algorithm>
#include <deque>
#include "engine/document/ElementTable.h"
#include "engine/document/LastingNames.h"
#include "engine/document/Observers.h"
#include "engine/document/Overviews.h"
#include "engine/document/OwnFile.h"
#include "engine/document/Renewal.h"
#include "engine/document/UndoHistory.h"
#include "runtime/enumerations/Events.h"

namespace Vantrel::Tarsil::DB {
class FailureMessageKey;
}
namespace Vantrel::Engine {

using Tarsil::DB::FailureMessageKey, Tarsil::DB::TransactionStatus;
class FailureMessage;
class FailureMessageAccessor;
class FailuresAccessor;
class IApplication;
class UndoScope;
struct FailureHandlingOptions;

using Tarsil::DB::Events::UndoOperation;

enum class Err { None = 0, Failed = 1, DoesNotSettle = 2, Unfit = 5, Cancelled = 84 };  // Unfit: what was given

// Write access to an element. Every use passes the gate: outside a transaction it throws; else the state before is kept
// for undo, once in each scope, and the element is marked for regeneration. Keep the Edit, not a reference.
template<class E> class Edit {
  E* element_;
public:
  explicit Edit(E& e) : element_(&e) {}
  E* operator->() const;
  E& operator*() const { return *operator->(); }
};

// An element before and after a change. Null: it was not there yet, or is not any more.
struct Changed {
  ElementId id;
  const Element *before, *now;
};
class ADocument : public ReferenceableClass {
public:
  explicit ADocument(IApplication& application);
  ~ADocument();  // like the constructor compiled once, not again for each file that includes this
  ADocument(const ADocument&) = delete;
  IApplication& application() const { return application_; }

  // Names this document for good, also in its file and in copies of that.
  const Tarsil::Guid& identity() const { return names_.document; }
  // The element's lasting name: the same in every copy of the file, and in no other document. Also of one that is gone.
  ElementBasis getTimeInvariantId(ElementId id) const { return names_.of(id); }
  ElementId currentId(const ElementBasis& name) const;  // invalid when no such element lives here

  // Elements
  const Element* find(ElementId id) const { return table_.find(id); }
  template<class E> const E* find(ElementId id) const { return cast<E>(find(id)); }  // null for another class, too
  // For links that must lead somewhere, as a symbol's to its family does: a damaged file makes it throw, not crash.
  template<class E> const E& at(ElementId id) const {
    if (const E* e = find<E>(id)) return *e;
    throwMissing(classOf<E>());
  }
  const ElementTable& elements() const {  // with links and categories as they are now, also amid changes
    if (renewal_.hasNews()) const_cast<ADocument*>(this)->renewal_.noteSoFar();
    return table_;
  }
  // Every element of a class and of those below it, by ascending ids; f may add and delete, and what it adds is not
  // visited: document.each<VWall>([&](const VWall& wall) { … });
  template<class E, class F> void each(F f) const {
    elements().each(classOf<E>(), [&](const Element& e) { f(static_cast<const E&>(e)); });
  }
  // The one element of a class, as document settings are; null when there is none.
  template<class E> const E* only() const { return static_cast<const E*>(table_.first(classOf<E>())); }
  // The elements whose field names this one, each once, ascending: users<&Circuit::panelId>(panel.id()).
  template<auto field> auto users(ElementId target) const { return usersBy(field, target); }
  template<class O> O& overview() { return overviews_.get<O>(*this); }
  template<class E> Edit<E> add() { return Edit<E>(static_cast<E&>(insert(classOf<E>().create()))); }
  Edit<Element> add(const ARuntimeClass& c) { return Edit<Element>(insert(c.create())); }
  template<class E> Edit<E> edit(const E& e) { return Edit<E>(const_cast<E&>(e)); }
  // Opens one field, for a value that is written at once: document.open(wall, &VWall::height) = 9. Undo keeps no more
  // than the old value where that is a number; so thousands of these cost half of what they would through an Edit.
  template<class E, class Base, class T> T& open(const E& e, T Base::*field) {
    T& place = const_cast<E&>(e).*field;
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) passGate(const_cast<E&>(e), &place);
    else passGate(const_cast<E&>(e));
    return place;
  }
  void* open(const Element& e, const Field& f);
  Owner<Element> sample(const ARuntimeClass& c);  // what a new one would be; it is nowhere in the document
  std::vector<ElementId> remove(const std::vector<ElementId>& ids);  // and all that die with them; ascending
  bool canDelete(const std::vector<ElementId>& ids);                 // all are there, and nobody needs them
  std::vector<ElementId> copy(const std::vector<ElementId>& ids);    // links among the copies lead to copies
  // Copies elements of another document with all that they use. Counterparts leads from ids there to ids here: what it
  // names already is not copied, and it names the copies afterwards.
  void copyFrom(const ADocument& source, const std::vector<ElementId>& ids, IdMap& counterparts);

  // Brings all derived data up to date. Costs one test when nothing changed.
  Err regenerate() { return renewal_.isCurrent() && forced_ == Err::None ? Err::None : regenerateNow(); }
  std::vector<ElementId> unfinished() const { return renewal_.unfinished(); }
  void eachReshaped(FunctionRef<void(ElementId)> f);  // see Overview: asks all of them
  // Asks them and tells all of them. They forget what they have named: so whoever wants to know listens, and asks
  // nobody.
  void tellReshaped();

  // Runs an operation that may refuse with an Err; most cannot and give nothing.
  template<class F> Err attempt(F operation) {
    if (refusal_ != Err::None) return std::exchange(refusal_, Err::None);
    if constexpr (std::is_same_v<decltype(operation()), Err>) return operation();
    else return operation(), Err::None;
  }
  // For tests of what happens then.
  void failNextOperation(Err with) { refusal_ = with; }
  void failNextRegeneration(Err with) { forced_ = with; }

  // Scopes are objects: see UndoScope.h. A transaction lies in groups only, a sub-transaction in a transaction.
  enum class Kind { Group, Transaction, SubTransaction };
  bool hasOpenScope() const { return !scopes_.empty(); }
  bool isModifiable() const { return !scopes_.empty() && scopes_.back().kind != Kind::Group && !isLimited(Changing); }
  void requireTransaction() const;  // throws where the document is not modifiable
  bool isInDynamicUpdate() const { return inDynamicUpdate_; }

  // What the open transaction has done since that position in its log, or between two: each element once, by ascending
  // ids. The states before live until the scope ends in which they were left.
  std::size_t position() const { return log_.size(); }
  std::vector<Changed> changedSince(std::size_t position) { return changedBetween(position, log_.size()); }
  std::vector<Changed> changedBetween(std::size_t from, std::size_t to);
  // Makes these elements what they were when the open transaction began. New ones go.
  void takeBack(const std::vector<ElementId>& ids);
  // Runs f while find() also leads to the elements that were deleted since that position.
  void withDeleted(std::size_t position, FunctionRef<void()> f);
  // In short: what it has changed, and of what kinds the elements are that it has renewed or deleted; perhaps of some
  // others, too. Whoever looks for something asks here first: as a rule it has not happened.
  const std::vector<ClassChange>& changedClasses() const { return renewal_.classes(); }
  const std::vector<ElementKind>& changedKinds() const { return renewal_.kinds(); }
  // The elements that it has added, and those that differ in one of these fields of their class; some come twice. No
  // fields: no elements of that class. F changes nothing.
  void eachChanged(FunctionRef<FieldSet(const ARuntimeClass&)> fields,
                   FunctionRef<void(const Element& e, bool isNew)> f) const;
  // These elements and all that are renewed when these change.
  std::vector<const Element*> withFollowers(const std::vector<ElementId>& ids) { return renewal_.withFollowers(ids); }

  // For overviews that are asked amid changes: what has changed since the last regeneration, of which they are told
  // only by the next.
  using Heard = Renewal::Heard;
  void eachNotRenewed(Heard& heard, FunctionRef<void(const Element&)> f) { renewal_.eachPutDown(heard, f); }

  // Says what is wrong with the changes of the open transaction: see FailuresAccessor.h. Its end deals with that.
  FailureMessageKey postFailure(const FailureMessage& failure);
  void unpostFailure(const FailureMessageKey& key);  // which may be gone already, with the scope it was posted in

  // Undo leads back through the finished transactions, a redo forward again. False: there is none, or a scope is open.
  bool undo();
  bool redo();
  std::vector<std::string> undoNames() const;  // the latest last
  // Older steps are forgotten when there are more, or when all together keep more than so many bytes. The latest stays,
  // and those of an open group until it ends. Both outside of transactions.
  void setUndoLimit(std::size_t steps, std::size_t bytes = std::size_t(1) << 30);
  void forgetUndo();                        // nobody can go back behind this moment
  void interrupted(FunctionRef<void()> f);  // runs f on the last committed state

  // While somebody suspends updating, what follows from a change is left for later.
  struct Suspension {
    int holders = 0;
    bool afterTransformation = false, afterParameterSet = false;
  } suspension;

  // What may not be done for a while, such as closing the document from within one of its events.
  enum APILimitations : unsigned {
    Closing = 1,
    Saving = 2,
    Creating = 4,  // this and the next are the application's
    Opening = 8,
    Printing = 16,
    Exporting = 32,
    Importing = 64,
    Changing = 128
  };
  bool isLimited(unsigned what) const {
    return (pending_ ? limitations_ | Closing | Saving | Changing : limitations_) & what;
  }
  class APILimitationSetter {
    ADocument& document_;
    const unsigned outer_;
  public:
    APILimitationSetter(ADocument& d, unsigned more) : document_(d), outer_(d.limitations_) { d.limitations_ |= more; }
    APILimitationSetter(const APILimitationSetter&) = delete;
    ~APILimitationSetter() { document_.limitations_ = outer_; }
  };

  int number() const { return number_; }  // tells it from all others of this run of the application
  // Its application has it among the others now that it is complete. What it begins with cannot be undone.
  void enter(int number);
  void tellOfOpening();  // says what is wrong in its file, if anything is

  OwnFile file{};
  const std::string& getPathName() const { return file.path; }  // absolute; empty when it was never saved
  std::string getFileName() const;                              // the title
  bool isModified() const;                                      // since it was last saved or opened
  bool isReadOnly() const { return isLimited(Changing); }       // no transaction can begin now
  bool isReadOnlyFile() const { return file.wasReadOnly; }      // when it was opened

  Tarsil::Ref<Tarsil::Object> wrapper;  // the one public Document
  Observers observers;

private:
  template<class E, class T> std::vector<const E*> usersBy(T E::*field, ElementId target) const {
    std::vector<const E*> all;
    elements().eachUser(target, classOf<E>(), [&](const Element& user, const Field& link) {
      if (const E& e = static_cast<const E&>(user); link.of(e) == &(e.*field)) all.push_back(&e);
    });
    std::sort(all.begin(), all.end(), [](const E* a, const E* b) { return a->id() < b->id(); });
    all.erase(std::unique(all.begin(), all.end()), all.end());
    return all;
  }
  template<class> friend class Edit;
  friend class CentralFile;
  friend class DocumentFile;
  friend class FailuresAccessor;
  friend class UndoScope;
  friend class Renewal;
  using Log = UndoHistory::Log;
  struct Failures;  // see FailuresAccessor.h
  struct Scope {
    UndoScope* object;  // null when it was destroyed while its scope was ending
    Kind kind;
    std::size_t mark;  // its beginning in log_; of a group, in history_
    std::uint64_t stamp;
    bool ending = false;
    UndoHistory::Steps redo = {};  // what could be done again before the group changed anything
    std::size_t failures = 0;      // the beginning in their log
    std::string name = {};         // of an object that was destroyed
  };
  struct Ended;

  // --- the write gate: writeGate.cpp
  void passGate(Element& e) {
    if (e.stamp_ != stamp_) keepStateBefore(e);
  }
  void passGate(Element& e, const void* number) {
    if (e.stamp_ != stamp_) keepWordBefore(e, std::uint32_t((const Word*)number - reinterpret_cast<const Word*>(&e)));
  }
  void keepStateBefore(Element& e);
  void keepWordBefore(Element& e, std::uint32_t word);
  void requireChangeable(const Element& e);
  void log(Element& e, Owner<Element> before, std::uint32_t word = 0);
  Change* latestOf(const Element& e) {  // null: the open transaction has not changed it
    return e.change_ < log_.size() && log_[e.change_].id == e.id_ ? &log_[e.change_] : nullptr;
  }
  void makeWhole(const Element& e);
  Element& insert(Owner<Element> e);
  Element& insert(Owner<Element> e, ElementId id);
  void load(Owner<Element> e, ElementId id);  // from a file: no scope, nothing to undo
  void requireRoom() const;
  [[noreturn]] static void throwMissing(const ARuntimeClass& c);

  // --- deletion.cpp
  struct Deletion;
  Deletion deletionOf(const std::vector<ElementId>& ids);
  bool goesWithItsWhole(const Element& part, std::uint32_t mark) const;

  Err regenerateNow();

  // --- scopes.cpp
  void begin(UndoScope& scope);
  void handOverToOuter(std::size_t from);
  void cutLog(std::size_t length) {  // of which all is noted
    log_.resize(length);
    renewal_.logEndsAt(length);
  }
  void commitGroup(bool assimilate);
  void rollBack(UndoScope& scope, const FailureHandlingOptions& options);
  void rollBackTo(std::size_t depth, const FailureHandlingOptions* options = nullptr);
  void abandon(UndoScope& scope);  // which is being destroyed
  void endOrphans();
  Scope& innermost(const UndoScope& scope);
  Scope& transaction();  // the open one
  static std::string& nameOf(Scope& scope);

  // --- commit.cpp, in the order in which it runs
  TransactionStatus commit(UndoScope& scope, const FailureHandlingOptions& options, bool assimilate);
  TransactionStatus endTransaction(Owner<FailuresAccessor> processing);
  TransactionStatus settleFailures(FailuresAccessor& processing);
  Err bringUpToDate(std::size_t since);
  bool runAsStep(FailuresAccessor& processing, FunctionRef<bool()> operation);
  void record(Scope& scope, const FailureHandlingOptions& options);
  Log takeLog();
  void tellFinalizer(const Ended& transaction);
  struct Announcement;
  Announcement announcement(UndoOperation operation);

  // --- undo.cpp
  void revert(Log& log, std::size_t downTo);  // undoes the changes behind that mark, newest first
  void replay(Log& log);
  template<class Changes> void swapStates(const Changes& changes);  // in that order
  void swapState(Change& c);
  void requireNoScope() const;
  void keepRedo();
  void trimUndo() {
    if (!hasOpenScope()) history_.trim();
  }

  IApplication& application_;
  LastingNames names_{};
  ElementTable table_;
  Log log_;  // of the open transaction; sub-transactions are marks in it
  UndoHistory history_;
  Overviews overviews_;
  Renewal renewal_{*this, table_, log_};
  std::deque<Scope> scopes_;
  Owner<Failures> failures_;
  int lastFailure_ = 0;              // the key of the latest
  Owner<FailuresAccessor> pending_;  // the open transaction waits for those who deal with its failures
  // A new one makes every Edit pass the gate again. It grows by two: the odd ones are of those who opened one field.
  std::uint64_t stamp_ = 2;
  unsigned limitations_ = 0;
  bool inDynamicUpdate_ = false;
  int number_ = 0;
  Err forced_ = Err::None, refusal_ = Err::None;
};

template<class E> E* Edit<E>::operator->() const {
  element_->document().passGate(*element_);
  return element_;
}

}  // namespace Vantrel::Engine
