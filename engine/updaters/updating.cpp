// How the changes of a transaction reach the updaters, and what these change the others.
#include <algorithm>
#include <unordered_set>
#include "engine/document/departures.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/Reshaped.h"
#include "engine/document/UndoScope.h"
#include "engine/families/Family.h"
#include "engine/filters/filters.h"
#include "engine/repeats/Repeated.h"
#include "engine/updaters/DocumentUpdaters.h"
#include "engine/updaters/UpdaterRegistry.h"

namespace Vantrel::Engine {

constexpr int kMostIdlePasses = 16;  // one after the other; more only happens with updaters that never settle

// --- what interests whom

// Notes whether anything has happened to elements that triggers name one by one. Most transactions are about others.
class NamedElements final : public Overview {
  kvx::set<ElementId> ids_;  // some may have lost their trigger
  bool isMet_ = false;
  void meet(const Element& e) { isMet_ = isMet_ || ids_.find(e.id()) != ids_.end(); }
public:
  explicit NamedElements(const ADocument&) {}
  void add(ElementId id) { isMet_ |= ids_.insert(id).second; }  // who knows what has happened to it before
  void changed(const Element& e) override { meet(e); }
  void gone(const Element& e) override { meet(e); }
  void reshaped(ElementId id) override { isMet_ = isMet_ || ids_.find(id) != ids_.end(); }
  bool isMet() const { return isMet_; }
  void forget() { isMet_ = false; }
};

bool UpdaterRegistry::Watch::mayHaveHappened(const ClassChange& c) const {
  return what.kind == ChangeType::Addition   ? c.added
         : what.kind == ChangeType::Deletion ? c.deleted
                                             : c.fields & fields;
}

bool UpdaterRegistry::Watch::hasHappened(const Changed& c) const {
  if (what.kind == ChangeType::Addition) return !c.before;
  if (what.kind == ChangeType::Deletion) return !c.now;
  if (!c.before || !c.now || !fields) return false;
  if (what.kind == ChangeType::Any) return c.now->getRuntimeClass().differences(*c.before, *c.now);
  return field ? !field->equal(*c.before, *c.now) : differs(*c.before, *c.now, what.parameter);
}

static bool hasAny(const ElementTable& table, const ElementKind& kind) {
  const ARuntimeClass& c = *kind.elementClass;
  return table.mayName(table.listsOf(c), c, kind.category) &&
         (kind.category == ElementId() || !table.listsOf(kind.category).empty());
}

const UpdaterRegistry::Plan& UpdaterRegistry::planFor(ADocument& document, const ElementKind& kind) {
  const auto known = std::find_if(plans_.begin(), plans_.end(),
                                  [&](const auto& p) { return p->kind == kind && p->document.ptr() == &document; });
  if (known != plans_.end()) {
    if (!(*known)->isEarly || !hasAny(document.elements(), kind)) return **known;
    plans_.erase(known);
  }
  std::erase_if(plans_, [](const auto& p) { return !p->document; });
  plans_.push_back(Owner(new Plan{WeakPointer(&document), kind, !hasAny(document.elements(), kind)}));
  std::vector<Watch>& watches = plans_.back()->watches;
  const ElementTable& table = document.elements();
  const ARuntimeClass& c = *kind.elementClass;
  const auto add = [&](const ChangeType::Item& what, const Watch::Asking& asking, bool isBroad) {
    const auto known = std::find_if(watches.begin(), watches.end(), [&](const Watch& w) { return w.what == what; });
    if (known != watches.end()) {
      known->isBroad |= isBroad;
      return known->asking.push_back(asking);
    }
    const auto id = BuiltInParameter(what.parameter.get_IntegerValue());
    Watch made{what, c.field(id), c.property(id), 0, isBroad, {asking}};
    const bool isParameter = what.kind == ChangeType::Parameter, isBuiltIn = what.parameter.get_IntegerValue() < 0;
    if (what.kind == ChangeType::Any) made.fields = kAllFields;
    else if (made.field) made.fields = made.field->bit;
    else if (made.property) made.fields = made.property->from;
    else if (isParameter) made.fields = c.bitOf(isBuiltIn ? &Element::keptParameters : &Element::boundParameters);
    watches.push_back(made);
  };
  if (c.internal) return *plans_.back();
  for (const auto& r : registered_)
    for (const Trigger& t : r->triggers)
      if (!r->isDisabled && r->place.has(document) && t.place.has(document)) {
        const ElementFilter::Lists lists = t.filter->candidates(document);
        if (lists && !table.mayName(*lists, c, kind.category)) continue;
        const auto* named = dynamic_cast<const ElementSetFilter*>(t.filter.ptr());
        const bool isBroad = !named || named->getInverted();
        for (const ChangeType::Item& what : t.change.items()) add(what, {r.ptr(), t.filter.ptr()}, isBroad);
        if (isBroad) continue;
        namesElements_ = true;
        for (const ElementId id : named->ids) document.overview<NamedElements>().add(id);
      }
  return *plans_.back();
}

// --- what an updater is told

struct UpdaterRegistry::Waiting {
  RefPtr<Registration> updater;
  std::vector<UpdaterData::Hit> hits = {};
  int pass = 0;                          // the latest in which it was called
  int restless = 0;                      // passes in which it has changed something, since the last that got somewhere
  bool hasFailed = false;                // it has changed nothing, and is not called again
  std::unordered_set<int> heardOf = {};  // elements, after the first pass
};

UpdaterData::UpdaterData(ADocument& document, std::vector<Hit> hits)
    : document_(document),
      position_(document.position()),
      hits_(std::move(hits)) {
  const auto inOrder = [](const Hit& a, const Hit& b) { return a.id < b.id; };
  if (!std::is_sorted(hits_.begin(), hits_.end(), inOrder)) std::stable_sort(hits_.begin(), hits_.end(), inOrder);
  for (std::size_t i = 0; i < hits_.size();) {
    const ElementId id = hits_[i].id;
    bool added = false, deleted = false;
    for (; i < hits_.size() && hits_[i].id == id; ++i) {
      added |= hits_[i].what.kind == ChangeType::Addition;
      deleted |= hits_[i].what.kind == ChangeType::Deletion;
    }
    if (document.find(id)) (added ? added_ : modified_).push_back(id);
    else if (deleted && !added) deleted_.push_back(id);  // what came and went since the last call is no news
  }
}

bool UpdaterData::isChangeTriggered(ElementId id, const ChangeType& type) const {
  const auto [first, last] = std::equal_range(hits_.begin(), hits_.end(), Hit{id, {}},
                                              [](const Hit& a, const Hit& b) { return a.id < b.id; });
  bool any = false;
  for (auto hit = first; hit != last; ++hit) {
    if (type.contains(hit->what)) return true;
    any |= hit->what.kind == ChangeType::Any;
  }
  const Element* now = document_.find(id);
  if (!any || !now) return false;
  // It was triggered by whatever changes: look what it was.
  if (changed_.empty()) changed_ = document_.changedBetween(0, position_);
  const auto change = std::lower_bound(changed_.begin(), changed_.end(), id,
                                       [](const Changed& c, ElementId id) { return c.id < id; });
  if (change == changed_.end() || !(change->id == id) || !change->before) return false;
  return std::any_of(type.items().begin(), type.items().end(), [&](const ChangeType::Item& i) {
    return i.kind == ChangeType::Parameter  ? differs(*change->before, *now, i.parameter)
           : i.kind == ChangeType::Geometry ? differsInShape(*change->before, *now)
                                            : false;
  });
}

// --- whom the changes since a position of the log trigger

class UpdaterRegistry::Round {
  UpdaterRegistry& registry_;
  ADocument& document_;
  const std::size_t since_;
  const Registration* const author_;  // of the changes: it is not told of them
  std::vector<Waiting>& waiting_;
  std::vector<int> places_;  // in the list of those who wait, by their turns; -1: not there
  const Plan* plan_ = nullptr;
  bool followed_ = false;         // somebody watches what may follow from changes of other elements
  kvx::set<ElementId> reshaped_;  // what no link leads to from these: see Reshaped

  const std::vector<Watch>& watchesOf(const Element& e) {
    const ElementKind kind = Renewal::kindOf(e);
    if (!plan_ || !(plan_->kind == kind)) plan_ = &registry_.planFor(document_, kind);
    return plan_->watches;
  }
  bool isFollowed(const Changed& c) const {
    return followed_ && (!c.before || !c.now || differsInShape(*c.before, *c.now));
  }
  void put(const Watch& w, const Element& e) {
    for (const auto& [updater, filter] : w.asking)
      if (updater != author_ && filter->passes(e)) {
        int& place = places_[updater->turn];
        if (place < 0) {
          place = int(waiting_.size());
          waiting_.push_back({registry_.registered_[updater->turn]});
        }
        waiting_[place].hits.push_back({e.id(), w.what});
      }
  }
  void putChange(const Changed& c, const Element& e) {
    for (const Watch& w : watchesOf(e))
      if (w.hasHappened(c)) put(w, e);
  }
  void putFollowers(const std::vector<Changed>& changed);
  void addWholes(std::vector<const Element*>& elements) const;
public:
  Round(UpdaterRegistry& registry, ADocument& document, std::size_t since, const Registration* author,
        std::vector<Waiting>& waiting)
      : registry_(registry),
        document_(document),
        since_(since),
        author_(author),
        waiting_(waiting) {}
  bool concernsAnybody();
  void tell();
};

// As a rule nobody: so this is all that a commit pays for updaters, however many elements it has changed.
bool UpdaterRegistry::Round::concernsAnybody() {
  const std::vector<ClassChange>& changes = document_.changedClasses();
  const bool shaped = std::any_of(changes.begin(), changes.end(), [](const ClassChange& c) {
    return c.added || c.deleted || c.fields & fieldsOfShape(*c.elementClass);
  });
  const auto maySee = [&](const Watch& w) { return w.isBroad || document_.overview<NamedElements>().isMet(); };
  bool concerned = false;
  for (const ElementKind& kind : document_.changedKinds()) {
    const auto own = std::find_if(changes.begin(), changes.end(),
                                  [&](const ClassChange& c) { return c.elementClass == kind.elementClass; });
    for (const Watch& w : registry_.planFor(document_, kind).watches) {
      concerned |= own != changes.end() && w.mayHaveHappened(*own) && maySee(w);
      followed_ |= shaped && w.isOfFollowers() && maySee(w);
    }
  }
  reshaped_ = Reshaped::takeNews(document_);  // also where no shape has changed: a wall may no longer bound rooms
  for (ElementId id : reshaped_)
    if (const Element* e = followed_ ? nullptr : document_.find(id))
      for (const Watch& w : watchesOf(*e)) followed_ |= w.isOfFollowers() && maySee(w);
  return concerned || followed_;
}

void UpdaterRegistry::Round::tell() {
  places_.assign(registry_.registered_.size(), -1);
  for (std::size_t i = 0; i < waiting_.size(); ++i)
    if (const int turn = waiting_[i].updater->turn; turn >= 0) places_[turn] = int(i);
  const std::vector<Changed> changed = document_.changedSince(since_);
  bool deleted = false;
  for (const Changed& c : changed)
    if (c.now) putChange(c, *c.now);
    else deleted = true;
  if (deleted)
    document_.withDeleted(since_, [&] {
      for (const Changed& c : changed)
        if (!c.now) putChange(c, *document_.find(c.id));
    });
  if (followed_) putFollowers(changed);
}

// The groups and arrays in which these stand.
void UpdaterRegistry::Round::addWholes(std::vector<const Element*>& elements) const {
  const auto& repeated = document_.overview<Repeated>();
  kvx::set<ElementId> known;
  for (const Element* e : elements) known.insert(e->id());
  for (std::size_t i = 0; i < elements.size(); ++i)
    repeated.eachRenewedBy(*elements[i], [&](ElementId id) {
      if (const Element* whole = document_.find(id); whole && known.insert(id).second) elements.push_back(whole);
    });
}

// Elements whose shape may follow from these changes, their own included. New ones are told of as such.
void UpdaterRegistry::Round::putFollowers(const std::vector<Changed>& changed) {
  std::vector<ElementId> shaped;
  for (const Changed& c : changed) {
    if (!isFollowed(c)) continue;
    if (c.now) shaped.push_back(c.id);
    if (c.before)
      for (const Field& f : c.before->getRuntimeClass().shapes)
        f.eachId(*c.before, [&](ElementId id) { shaped.push_back(id); });
  }
  const auto isNew = [&](const Element& e) {
    const auto at = std::lower_bound(changed.begin(), changed.end(), e.id(),
                                     [](const Changed& c, ElementId id) { return c.id < id; });
    return at != changed.end() && at->id == e.id() && !at->before;
  };
  shaped.insert(shaped.end(), reshaped_.begin(), reshaped_.end());
  std::vector<const Element*> followers = document_.withFollowers(shaped);
  addWholes(followers);
  for (const Element* e : followers)
    for (const Watch& w : watchesOf(*e))
      if (w.isOfFollowers() && !isNew(*e)) put(w, *e);
}

void UpdaterRegistry::tell(ADocument& document, std::size_t since, const Registration* author,
                           std::vector<Waiting>& waiting) {
  Round round(*this, document, since, author, waiting);
  if (round.concernsAnybody()) round.tell();
}

// --- the calls

// Says that some updaters are in the way, and offers to go on without them.
FailureMessage UpdaterRegistry::failureOf(ADocument& document, const FailureDefinitionId& id,
                                          const std::vector<RefPtr<Registration>>& those, const std::string& why) {
  std::string detail;
  for (const auto& r : those) detail += (detail.empty() ? "\"" : ", \"") + r->name + "\"";
  const auto disable = [those](ADocument&) {
    for (const auto& r : those) r->isDisabled = true;
    get().forgetPlans();
  };
  FailureMessage message(id);
  message.setDetail(detail + why)
      .addResolution(Tarsil::DB::FailureResolutionType::Others, ResolutionPtr(new Remedy(document, disable)));
  return message;
}

// Calls the one that waits at that place. True: with news, of elements that it has not heard of before.
bool UpdaterRegistry::execute(ADocument& document, std::size_t place, const ElementTable::Moment& start,
                              std::vector<Waiting>& waiting) {
  const RefPtr<Registration> own = waiting[place].updater;  // it may end its registration, and others may join
  UpdaterData data(document, std::exchange(waiting[place].hits, {}));
  if (data.isEmpty()) return false;
  bool news = waiting[place].pass == 1;
  if (!news)
    for (const auto* ids : {&data.getAddedElementIds(), &data.getDeletedElementIds(), &data.getModifiedElementIds()})
      for (const ElementId id : *ids)
        if (!start.isBefore(id)) news |= waiting[place].heardOf.insert(id.get_IntegerValue()).second;
  const std::size_t since = document.position();
  SubTransaction scope(document);
  scope.start();
  std::string why;
  try {
    own->updater->execute(data);
    const bool hasChanged = document.position() > since;
    if (!own->isOptional && hasChanged) {
      const AddInId& addIn = own->id.getAddInId();
      DocumentUpdaters::remember(document, {addIn.getGUID(), own->id.getGUID(), addIn.getAddInName(), own->name});
    }
    if (FailuresAccessor::settle(document) == Err::None) {
      waiting[place].restless += hasChanged;
      tell(document, since, own.ptr(), waiting);
      scope.commit();  // throws when the updater has left a scope of its own open
      return news;
    }
    why = "It leaves elements that cannot be brought up to date.";
  } catch (const std::exception& x) { why = x.what(); } catch (...) {
    why = "It has thrown an exception without a message.";
  }
  scope.rollBack();
  waiting[place].hasFailed = true;
  document.postFailure(failureOf(document, BuiltInFailures::DocumentFailures::DUMisbehavingUpdater, {own}, ": " + why));
  return true;
}

// They run in passes: each once in its turn, then again those to whom others have given news; never for what they have
// changed themselves. That may take as many passes as it likes while it reaches further elements. If it only stirs the
// same ones, those who do it are given.
std::vector<RefPtr<UpdaterRegistry::Registration>> UpdaterRegistry::executeAll(ADocument& document,
                                                                               std::vector<Waiting>& waiting) {
  const ElementTable::Moment start = document.elements().now();
  bool news = true;
  for (int pass = 1, idle = 0;; ++pass) {
    for (int latest = -1;;) {
      std::size_t next = waiting.size();
      for (std::size_t i = 0; i < waiting.size(); ++i) {
        const Waiting& w = waiting[i];
        if (w.hits.empty() || w.updater->turn < 0 || w.hasFailed || w.pass == pass) continue;
        if (w.updater->turn < latest) continue;
        if (next == waiting.size() || w.updater->turn < waiting[next].updater->turn) next = i;
      }
      if (next == waiting.size()) break;
      waiting[next].pass = pass;
      news |= execute(document, next, start, waiting);
      latest = waiting[next].updater->turn;
    }
    const auto isDue = [](const Waiting& w) { return !w.hits.empty() && w.updater->turn >= 0 && !w.hasFailed; };
    if (std::none_of(waiting.begin(), waiting.end(), isDue)) return {};
    if (std::exchange(news, false)) {
      idle = 0;
      for (Waiting& w : waiting) w.restless = 0;
    } else if (++idle == kMostIdlePasses) {
      std::vector<RefPtr<Registration>> restless;
      for (const Waiting& w : waiting)
        if (w.restless >= kMostIdlePasses / 2) restless.push_back(w.updater);
      return restless;
    }
  }
}

// Asked with each transaction. Where no such element is yet, none can look different.
bool UpdaterRegistry::watchesShapes(const ADocument& document) const {
  if (watchesShapes_.document == &document && watchesShapes_.departures == departures) return watchesShapes_.answer;
  const auto isThere = [&](const ElementFilter& filter) {
    const ElementFilter::Lists lists = filter.candidates(document);
    return !lists || ElementFilter::length(*lists) > 0;
  };
  const bool answer = std::ranges::any_of(registered_, [&](const auto& r) {
    return !r->isDisabled && r->place.has(document) && std::ranges::any_of(r->triggers, [&](const Trigger& t) {
      return t.isOfShapes && t.place.has(document) && isThere(*t.filter);
    });
  });
  watchesShapes_ = {&document, departures, answer};
  return answer;
}

// One that fails has changed nothing, and the others have done their work. When some never settle, all is taken back
// and begins anew once the failure is settled.
Err UpdaterRegistry::run(ADocument& document, std::size_t since) {
  const bool isOpen = document.number() > 0;
  if (!isOpen && getOwnerFamily(document)) return Err::None;  // it is being drawn for a project: nobody else sees it
  std::vector<Waiting> waiting;
  tell(document, since, nullptr, waiting);
  if (!waiting.empty()) {
    SubTransaction changes(document);
    changes.start();
    if (const auto restless = executeAll(document, waiting); !restless.empty()) {
      changes.rollBack();
      document.postFailure(failureOf(document, BuiltInFailures::DocumentFailures::DUExcessiveRegeneration, restless));
      return Err::Failed;
    }
    changes.commit();
  }
  if (namesElements_) document.overview<NamedElements>().forget();
  return Err::None;
}

// --- suspension

SuspendUpdating::SuspendUpdating(ADocument& document, bool suspendForParameterSet) : document_(&document) {
  ADocument::Suspension& s = document.suspension;
  ++s.holders;
  s.afterTransformation = true;
  s.afterParameterSet |= suspendForParameterSet;
}
SuspendUpdating::~SuspendUpdating() {
  ADocument* document = document_.ptr();
  if (!document || --document->suspension.holders > 0) return;
  document->suspension = {};
  if (document->isModifiable()) document->regenerate();  // what fails now is tried again at the commit, and reported
}
bool SuspendUpdating::isNested() const { return document_ && document_.ptr()->suspension.holders > 1; }

}  // namespace Vantrel::Engine
