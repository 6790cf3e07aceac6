/*
 * Ties a document to its central model: shares it, begins local copies, synchronises, tells who
 * has an element and sorts new elements into worksets. The LocalCopy element keeps what lasts,
 * such as the path, version, known contents and active workset, while a CentralView keeps what the
 * session last read from the central file. Questions of ownership and currency go through
 * CentralView::stateOf. Borrowing, releasing and synchronising call its forget(), so that the next
 * question reads anew. A synchronisation runs take, reconcile, commit, give, relinquish and finish
 * on one Exchange, and begins again with more ids if they ran out.
 */
#include "engine/worksharing/LocalCopy.h"
#include <chrono>
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/names.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/FamilyInstance.h"
#include "engine/worksets/worksets.h"
#include "engine/worksharing/Exchange.h"
#include "engine/worksharing/WorksharingViewModeSettings.h"

namespace Vantrel::Engine {

static const std::string& userOf(const ADocument& document) {
  return document.application().service<ApplicationOptions>().userName;
}

// One count for the whole application: when one document changes its central model, the views of
// the others see the count differ and look again before their pause is over.
struct OwnChanges : Service {  // of central models, by this program
  int count = 0;
};

// What this session knows of the central model and of the elements that it has borrowed. It looks there again when this
// program has changed something, and else at most every so often: whoever asks for one element asks for many. Away from
// the office, all is as it was known last.
class CentralView : public Overview {
  const ADocument& document_;
  Owner<CentralFile> file_;
  // What changes() said when states_ was read. While it says the same, the states are not read
  // again.
  std::pair<int, int> seen_;
  std::chrono::steady_clock::time_point lookedAt_;
  // The count starts at 0, so -1 differs from it and the first question looks in any case.
  int ownChanges_ = -1;
  kvx::map<ElementId, SharedState> states_;
public:
  // Those that checkOwnership has asked for already, the refused ones too. They are not asked for
  // again until a synchronisation or the user's own release empties this.
  kvx::set<ElementId> borrowed;
  // Keeps checkOwnership quiet while a synchronisation brings in the work of others, which this
  // user must not borrow.
  bool isExchanging = false;
  explicit CentralView(const ADocument& document) : Overview(classOf<LocalCopy>()), document_(document) {}
  void changed(const Element&) override {}
  void gone(const Element&) override { file_ = nullptr; }
  CentralFile& file() {
    if (file_ && file_->isInPlace()) return *file_;
    // Let go before the new one is opened: if its constructor throws, file_ stays null and the
    // next call tries again.
    file_ = nullptr;
    file_ = Owner(new CentralFile(*LocalCopy::of(document_)));
    // The pair belonged to the file before; an equal one from the new file would leave old states
    // standing.
    seen_ = {};
    return *file_;
  }
  void forget() {  // this program itself has changed something
    seen_ = {};
    ++document_.application().service<OwnChanges>().count;
  }
  // The pointer leads into states_, which a later call may replace: use it before asking for the
  // next element.
  const SharedState* stateOf(ElementId id) {  // null: the others do not know it yet
    constexpr std::chrono::milliseconds kPause(50);
    const int own = document_.application().service<OwnChanges>().count;
    if (std::chrono::steady_clock::now() - lookedAt_ > kPause || own != ownChanges_) {
      try {
        look();
      } catch (const IOException&) {
        // Where nothing was ever read, each known element gets the version of the copy itself, so
        // getModelUpdatesStatus finds none of them newer.
        if (states_.empty()) remember(*LocalCopy::of(document_));
      }
      // Set after a failure, too. Otherwise each element asked for would try the unreachable file
      // again, not just one in 50 ms.
      lookedAt_ = std::chrono::steady_clock::now();
      ownChanges_ = own;
    }
    const auto state = states_.find(id);
    return state == states_.end() ? nullptr : &state->second;
  }
private:
  void look() {
    // The pair is fetched before the states. What somebody writes in between leaves seen_ behind,
    // so the next look reads again instead of missing it.
    if (const auto changes = file().changes(); changes != seen_) {
      states_ = file_->states();
      seen_ = changes;
    }
  }
  void remember(const LocalCopy& copy) {
    for (const KnownElement& e : *copy.known) states_[ElementId(e.id)].version = copy.version;
  }
};

bool isPersonal(const Element& e) {
  const auto* own = cast<InternalElement>(&e);
  return own && own->staysBehind();
}

// An undo may bring back an older state. The last one passed to know() wins over it; the stored
// one counts only while latest_ is empty.
void LocalCopy::regenerate(ADocument& document) const {
  know(latest_.empty() ? state : latest_);
  CentralFile::supplyIds(document);
}
// Writes into the element directly and not through document.edit, so that the const regenerate can
// call it. Both fields are the same afterwards.
void LocalCopy::know(const std::string& now) const { const_cast<LocalCopy*>(this)->state = latest_ = now; }

// --- its beginning

static void follow(ADocument& document, const std::string& path, const CentralState& central) {
  // If several worksets are marked as default, the last one met is taken; if none is, 0 remains.
  int active = 0;
  for (const PartitionInterface* w : getWorksets(document))
    if (w->isDefault()) active = w->id().get_IntegerValue();
  // Records the contents as those of central.version. The document must therefore say the same as
  // the central model did at that version, or later synchronisations compare with a wrong
  // beginning.
  CentralFile::attach(document, [&](LocalCopy& copy) {
    copy.central = path;
    copy.version = central.version;
    copy.state = central.state;
    copy.origin = central.origin;
    copy.known = CentralFile::Exchange::contentsOf(document);
    copy.knownApart = CentralFile::Exchange::contentsApart(document);
    copy.classes = CentralFile::Exchange::describeClasses();
    copy.activeWorkset = active;
  });
}

// Judges the class by its prototype, so the document need not have an element of it. A class that
// is not internal or has no prototype does not count.
bool isThereOnce(const ARuntimeClass& c) {
  const Element* sample = c.internal ? c.prototype.ptr() : nullptr;
  return sample && sample->getNeeded() == Needed::Always && !canBeNamed(*sample) && !isPersonal(*sample);
}

// Those are there before others come.
static void completeSettings(ADocument& document) {
  for (const auto& c : ARuntimeClass::all())
    if (isThereOnce(*c) && !document.elements().first(*c)) document.add(*c);
  WorksharingViewModeSettings::getOrCreate(document);
}

// Gives it its worksets, and each element its own.
static void divide(ADocument& document) {
  Transaction t(document, "Share the model");
  t.start();
  // Comes first, so that the loop below meets the settings added here and gives them a workset as
  // well.
  completeSettings(document);
  addWorksets(document);
  document.elements().each([&](const Element& e) {
    // A negative number means not sorted yet; an element that has a workset keeps it.
    if (e.workset < 0 && e.getWorksetKind() == WorksetKind::UserWorkset)
      document.edit(e)->workset = getWorksetId(e).get_IntegerValue();
  });
  // Thrown before share() has written anything at the new path.
  if (t.commit() != TransactionStatus::Committed) throw InvalidOperationException("The model cannot be shared now.");
}

static const LocalCopy& requireCopy(const ADocument& document) {
  if (const LocalCopy* copy = LocalCopy::of(document)) return *copy;
  throw InvalidOperationException("The document has no central model.");
}

static void requireQuiet(const ADocument& document) {
  if (document.hasOpenScope()) throw InvalidOperationException("The document is being changed.");
}

// Whoever cannot go on with his central model shares his copy anew.
static void requireNoCentralFile(const LocalCopy& copy) {
  // Only a lost central file lets the document be shared anew. Any other exception passes through
  // and stops share(), too.
  try {
    CentralFile(copy).requireUsable();
  } catch (const LostCentralFile&) { return; }
  throw InvalidOperationException("The document has a central model already.");
}

Err share(ADocument& document, const std::string& path) {
  if (const LocalCopy* before = LocalCopy::of(document)) requireNoCentralFile(*before);
  requireQuiet(document);
  // The path is stored in the copy and must still hold when the working directory is another one.
  // The old name is kept for the event at the end.
  const std::string central = std::filesystem::absolute(path).lexically_normal(), original = document.getPathName();
  if (std::filesystem::exists(central)) throw InvalidOperationException("File already exists!");
  TarsilApplication& application = TarsilApplication::of(document);
  return application.perform(
      "Share as " + central, application.raise<DocumentSavingAsEventArgs>(&document, central, true),
      [&] {
        // Declared before the group, so it is destroyed after it. Only then does LocalCopy::of
        // tell whether the document ended up with a central model.
        const struct Otherwise {  // than it should
          ADocument& document;
          ~Otherwise() {
            if (!LocalCopy::of(document)) CentralFile::standAlone(document);
          }
        } otherwise{document};
        TransactionGroup all(document, "Share the model");
        all.start();
        if (const LocalCopy* before = LocalCopy::of(document)) CentralFile::leave(document, *before);
        // Before create(), so that the central file is made from a model that has its worksets
        // already.
        divide(document);
        CentralFile::create(document, central, userOf(document));
        // Version, state and origin are read back from the file just made, so the copy begins with
        // exactly what stands there.
        follow(document, central, CentralFile::stateOf(central));
        all.commit();
        // An undo would lead back to before the sharing, while the central file stays.
        document.forgetUndo();
        return Err::None;
      },
      [&](TarsilAPIEventStatus status) {
        application.report<DocumentSavedAsEventArgs>(&document, status, original, true);
      });
}

void beginLocalCopy(ADocument& document, const CentralState& central) {
  // The document must still go by the path of the central model here, for this becomes
  // copy.central.
  const std::string path = document.getPathName();
  std::vector<ElementId> ofOthers;  // of who shared the model
  // Collected first and removed afterwards, so that nothing is deleted under the running
  // iteration.
  document.each<InternalElement>([&](const InternalElement& e) {
    if (isPersonal(e)) ofOthers.push_back(e.id());
  });
  if (!ofOthers.empty()) {
    Transaction t(document, "Begin a local copy");
    t.start();
    document.remove(ofOthers);
    t.commit();
  }
  follow(document, path, central);  // what has come since that version is met again, and changes nothing
  document.forgetUndo();
}

// --- bringing both together

namespace {
// What the others have done stands already. Who finds an error in it, as updaters of this user may, keeps nobody from
// work: it is told as a warning.
struct Doubts final : IFailuresPreprocessor {
  FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    // Warnings alone pass as they are; only something graver leads to the replacement below.
    if (failures.getSeverity() <= FailureSeverity::Warning) return FailureProcessingResult::Continue;
    FailureMessage all(BuiltInFailures::GeneralFailures::GenericWarning);
    std::vector<ElementId> ids;
    std::string text;
    // Takes in the warnings, too, since replaceFailures puts one message in place of all. Texts
    // "A" and "B" become "A B".
    for (const FailuresAccessor::Failure& f : failures.getFailureMessages()) {
      ids.insert(ids.end(), f->getFailingElements().begin(), f->getFailingElements().end());
      text += (text.empty() ? "" : " ") + f->getDescriptionText();
    }
    failures.replaceFailures(all.setFailingElements(ids).setDetail(text));
    return FailureProcessingResult::Continue;
  }
};
}  // namespace

struct Lost {  // what was done here
  std::vector<ElementId> ids;
  std::vector<std::string> told;  // to the user
};

// Nothing where it was rolled back.
static std::optional<Lost> exchange(ADocument& document, const PartitionsSTCOptions& options, bool& lacksIds) {
  FailureHandlingOptions handling;
  handling.failuresPreprocessor = RefPtr<IFailuresPreprocessor>(new Doubts);
  // Declared before the transaction and so destroyed after it: on any early way out the
  // transaction ends first, then the exchange with its group and its change to the central model.
  CentralFile::Exchange exchange(document, userOf(document), lacksIds);
  Transaction t(document, "Synchronise");
  t.start();
  exchange.take();
  exchange.reconcile();
  const Lost lost{exchange.lost(), exchange.describeLost()};
  // Nothing has been given yet, and without finish() neither side keeps anything.
  if (t.commit(handling) != TransactionStatus::Committed) return {};
  // After the commit, so that the central model receives what the document says once both sides
  // are joined and failures are dealt with.
  exchange.give();
  exchange.relinquish(options);
  exchange.finish(handling);
  return lost;
}

// As a rule, a synchronisation makes few elements or none. Where it needs more, it begins anew.
static std::optional<Lost> exchangeWithIds(ADocument& document, const PartitionsSTCOptions& options) {
  constexpr int kMost = 1 << 20;
  // Each round reserves 64 times as many. If it began with 1024, it would go on with 65536 and
  // then 4194304; that is above kMost (1048576), so a failure there is final.
  for (int ids = CentralFile::kLeastIds;; ids *= 64) {
    CentralFile::reserveIds(document, ids);
    // Fresh for each round; the exchange sets it through the reference when the ids run out.
    bool lacksIds = false;
    try {
      return exchange(document, options, lacksIds);
    } catch (const ApplicationException&) {
      // Only a lack of ids is worth another round. By now the failed exchange has been destroyed,
      // so the next one starts from the document as it was.
      if (!lacksIds || ids >= kMost) throw;
    }
  }
}

// Does what the work of the others no longer depends on. What fails is told.
static void attempt(ADocument& document, const char* otherwise, FunctionRef<void()> step) {
  try {
    step();
  } catch (const std::exception& x) { document.application().reportFailure(otherwise + (' ' + std::string(x.what()))); }
}

Synchronised synchronize(ADocument& document, const PartitionsSTCOptions& options, const std::string& comments) {
  const LocalCopy& copy = requireCopy(document);
  requireQuiet(document);
  TarsilApplication& application = TarsilApplication::of(document);
  // Copied, so that the messages and events do not depend on an element that the exchange may
  // write to.
  const std::string central = copy.central;
  Synchronised result{Err::None, {}};
  const auto bringTogether = [&] {
    CentralView& view = document.overview<CentralView>();
    // The assignment sets the flag and also yields the reference that the destructor clears, so an
    // exception cannot leave checkOwnership switched off.
    const struct Exchanging {
      bool& flag;
      ~Exchanging() { flag = false; }
    } now{view.isExchanging = true};
    const auto lost = exchangeWithIds(document, options);
    // Rolled back: the borrowed elements stay noted and the undo stays as it is.
    if (!lost) return Err::Failed;
    result.lost = lost->ids;
    // The exchange may have given them back, so the next change to any of them asks the central
    // model again.
    view.borrowed.clear();
    view.forget();
    document.forgetUndo();  // a step back would take away what others have done
    for (const std::string& told : lost->told) application.tellUser(told);
    return Err::None;
  };
  const bool allowed = application.raise<DocumentSynchronizingWithCentralEventArgs>(&document, central, comments,
                                                                                    options);
  result.err = application.perform("Synchronise with " + central, allowed, bringTogether,
                                   [&](TarsilAPIEventStatus status) {
                                     application.report<DocumentSynchronizedWithCentralEventArgs>(&document, status);
                                   });
  if (result.err != Err::None) return result;
  // From here on the work is in the central model. A failure in compacting or saving is reported,
  // but result.err stays None.
  if (options.compactCentralFile)
    attempt(document, "The central model has all, but could not be compacted.",
            [&] { CentralFile(*LocalCopy::of(document)).compact(); });
  if (options.saveLocalFile && !document.getPathName().empty())
    attempt(document, "The central model has all, but the document could not be saved.",
            [&] { application.saveDocument(document, document.getPathName()); });
  return result;
}

// --- who has what

static CentralView& viewOf(const ADocument& document) {
  return const_cast<ADocument&>(document).overview<CentralView>();
}

// An element that the central model does not know yet counts as this user's. Without a central
// model, owner is left untouched; where nobody has the element, it becomes empty.
CheckoutStatus getCheckoutStatus(const ADocument& document, ElementId id, std::string* owner) {
  if (!LocalCopy::of(document)) return CheckoutStatus::NotOwned;
  const SharedState* state = viewOf(document).stateOf(id);
  const std::string& name = state ? state->owner : userOf(document);
  if (owner) *owner = name;
  if (name.empty()) return CheckoutStatus::NotOwned;
  return name == userOf(document) ? CheckoutStatus::OwnedByCurrentUser : CheckoutStatus::OwnedByOtherUser;
}

ModelUpdatesStatus getModelUpdatesStatus(const ADocument& document, ElementId id) {
  const LocalCopy* copy = LocalCopy::of(document);
  if (!copy) return ModelUpdatesStatus::CurrentWithCentral;
  const SharedState* state = viewOf(document).stateOf(id);
  if (!state) return ModelUpdatesStatus::NotYetInCentral;
  if (state->isGone) return ModelUpdatesStatus::DeletedInCentral;
  // With a copy of version 7, an element last changed in 9 is updated there, and one of 7 or less
  // is current.
  return state->version > copy->version ? ModelUpdatesStatus::UpdatedInCentral : ModelUpdatesStatus::CurrentWithCentral;
}

WorksharingTooltipInfo getWorksharingTooltipInfo(const ADocument& document, ElementId id) {
  if (!LocalCopy::of(document)) return {};
  CentralView& view = viewOf(document);
  const SharedState* state = view.stateOf(id);
  // Nobody else knows the element, so this user stands as owner, creator and last to change it,
  // and nobody can have requested it.
  if (!state) return {userOf(document), userOf(document), userOf(document), {}};
  WorksharingTooltipInfo info{state->owner, state->creator, state->changedBy, {}};
  try {
    info.requesters = view.file().requesters(id);
  } catch (const IOException&) {}  // away from the office nobody hears of them
  return info;
}

int releaseElementsOf(const ADocument& document, const std::string& user) {
  requireCopy(document);
  CentralView& view = viewOf(document);
  const int count = view.file().release(user);
  // Only the user's own release touches what this session has borrowed; his next change has to
  // borrow again.
  if (user == userOf(document)) view.borrowed.clear();
  view.forget();
  return count;
}

void checkOwnership(ADocument& document) {
  const LocalCopy* copy = LocalCopy::of(document);
  if (!copy) return;
  CentralView& view = document.overview<CentralView>();
  if (view.isExchanging) return;
  std::vector<ElementId> changed;
  const auto all = document.changedSince(0);
  // After a deletion, other elements may have changed merely by no longer naming what is gone.
  // Such changes need no borrowing.
  const bool areDeleted = std::ranges::any_of(all, [](const Changed& c) { return !c.now; });
  // New elements have no state before and are passed over, as others do not know them. A deleted
  // one cannot be excused as nobody's change, for there is nothing left to compare. That excuse is
  // tried only after a deletion or for family instances.
  for (const Changed& c : all)
    if (c.before && !isPersonal(*c.before) && view.borrowed.find(c.id) == view.borrowed.end() &&
        CentralFile::Exchange::hasChanged(*c.before, c.now) &&
        !(c.now && (areDeleted || cast<FamilyInstance>(c.now)) &&
          CentralFile::Exchange::isNobodysChange(*c.before, *c.now)))
      changed.push_back(c.id);
  if (changed.empty()) return;
  const auto warn = [&](const FailureDefinitionId& id, const std::vector<ElementId>& of) {
    if (!of.empty()) document.postFailure(FailureMessage(id).setFailingElements(of));
  };
  using Failures = BuiltInFailures::EditingFailures;
  try {
    // The version goes along so that elements changed there since the last synchronisation can be
    // told as out of date.
    const auto refused = view.file().borrow(changed, userOf(document), copy->version);
    view.forget();
    // Refused ones are noted as well, so each is reported once and not at every further change. If
    // borrow() throws, none is noted and the next change tries again.
    for (const ElementId id : changed) view.borrowed.insert(id);
    warn(Failures::OwnedByOther, refused.owned);
    warn(Failures::OutOfDateElements, refused.outOfDate);
  } catch (const IOException&) { warn(Failures::BorrowElementsAtRisk, changed); }  // the central model is out of reach
}

// --- worksets

WorksetId getActiveWorksetId(const ADocument& document) {
  const LocalCopy* copy = LocalCopy::of(document);
  return copy ? WorksetId(copy->activeWorkset) : kOnlyWorkset;
}

// Without a central model, or for an element of another kind, the workset is -1. That is the mark
// by which divide() finds what it still has to sort when the model is shared.
void sortIntoWorkset(const ADocument& document, Element& made) {
  const LocalCopy* copy = LocalCopy::of(document);
  const bool isSorted = copy && made.getWorksetKind() == WorksetKind::UserWorkset;
  made.workset = isSorted ? copy->activeWorkset : -1;
}

// A default ElementId means that there is none; worksets of other kinds are passed over even if
// the name fits.
static ElementId findWorkset(const ADocument& document, const std::string& name) {  // of those that users make
  for (const PartitionInterface* w : getWorksets(document))
    if (w->kind == WorksetKind::UserWorkset && w->name == name) return w->id();
  return {};
}

void workIn(ADocument& document, const std::string& worksetName) {
  const LocalCopy& copy = requireCopy(document);
  requireQuiet(document);
  Transaction t(document, "Work in " + worksetName);
  t.start();
  ElementId active = findWorkset(document, worksetName);
  // An unknown name makes a new workset within the same transaction, whereas openWorkset refuses
  // it.
  if (active == ElementId()) active = addWorkset(document, worksetName);
  const auto own = document.edit(copy);
  own->activeWorkset = active.get_IntegerValue();
  // With the refusal in openWorkset, this keeps the active workset from being among the closed
  // ones.
  own->closedWorksets.erase(active);  // what is made there is seen
  t.commit();
}

// Only closed worksets are stored, so an unknown id counts as open, as does any id without a
// central model.
bool isWorksetOpen(const ADocument& document, WorksetId id) {
  const LocalCopy* copy = LocalCopy::of(document);
  return !copy || copy->closedWorksets.find(ElementId(id.get_IntegerValue())) == copy->closedWorksets.end();
}

void openWorkset(ADocument& document, const std::string& worksetName, bool open) {
  const LocalCopy& copy = requireCopy(document);
  requireQuiet(document);
  const ElementId workset = findWorkset(document, worksetName);
  if (workset == ElementId()) throw InvalidOperationException("There is no workset " + worksetName + ".");
  // Otherwise whatever is made next would go into a closed workset. Another one has to be made
  // active first, by workIn.
  if (!open && workset.get_IntegerValue() == copy.activeWorkset)
    throw InvalidOperationException("New elements belong to the workset " + worksetName + ".");
  Transaction t(document, (open ? "Open " : "Close ") + worksetName);
  t.start();
  const auto own = document.edit(copy);
  if (open) own->closedWorksets.erase(workset);
  else own->closedWorksets.insert(workset);
  t.commit();
}

}  // namespace Vantrel::Engine
