// How the changes of a transaction reach the updaters, and what these change the others.
#include <algorithm>
#include "engine/document/FailureMessage.h"
#include "engine/document/UndoScope.h"
#include "engine/filters/filters.h"
#include "engine/updaters/DocumentUpdaters.h"
#include "engine/updaters/UpdaterRegistry.h"

namespace Vantrel::Engine {

constexpr int kMostCalls = 16;  // of one updater in one transaction; more only happens to those that never settle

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

const UpdaterRegistry::Plan& UpdaterRegistry::planFor(ADocument& document, const ElementKind& kind) {
  for (const auto& p : plans_)
    if (p->kind == kind && p->document.ptr() == &document) return *p;
  std::erase_if(plans_, [](const auto& p) { return !p->document; });
  plans_.push_back(Owner(new Plan{WeakPointer(&document), kind}));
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
        const ElementFilter::Lists lists = t.filter->candidates(table);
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
  int calls = 0;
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
  bool followed_ = false;  // somebody watches what may follow from changes of other elements

  const std::vector<Watch>& watchesOf(const Element& e) {
    const ElementKind kind = ADocument::kindOf(e);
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
    return c.added || c.deleted || c.fields & c.elementClass->shaping;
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
  for (const Element* e : document_.withFollowers(shaped))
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
    get().plans_.clear();
  };
  FailureMessage message(id);
  message.setDetail(detail + why)
      .addResolution(Tarsil::DB::FailureResolutionType::Others, ResolutionPtr(new Remedy(document, disable)));
  return message;
}

std::optional<FailureMessage> UpdaterRegistry::execute(ADocument& document, Waiting& next,
                                                       std::vector<Waiting>& waiting) {
  const RefPtr<Registration> own = next.updater;  // it may end its registration, and others may join those that wait
  UpdaterData data(document, std::exchange(next.hits, {}));
  if (data.isEmpty()) return {};
  ++next.calls;
  const std::size_t since = document.position();
  SubTransaction scope(document);
  scope.start();
  std::string why;
  try {
    own->updater->execute(data);
    if (!own->isOptional && document.position() > since) {
      const AddInId& addIn = own->id.getAddInId();
      DocumentUpdaters::remember(document, {addIn.getGUID(), own->id.getGUID(), addIn.getAddInName(), own->name});
    }
    if (document.regenerate() == Err::None) {
      tell(document, since, own.ptr(), waiting);
      scope.commit();  // throws when the updater has left a scope of its own open
      return {};
    }
    why = "It leaves elements that cannot be brought up to date.";
  } catch (const std::exception& x) { why = x.what(); } catch (...) {
    why = "It has thrown an exception without a message.";
  }
  scope.rollBack();
  return failureOf(document, BuiltInFailures::DocumentFailures::DUMisbehavingUpdater, {own}, ": " + why);
}

// Each is called when its turn comes, and again when others have changed what triggers it; never for what it has
// changed itself.
std::optional<FailureMessage> UpdaterRegistry::executeAll(ADocument& document, std::vector<Waiting>& waiting) {
  for (;;) {
    Waiting* next = nullptr;
    for (Waiting& w : waiting)
      if (!w.hits.empty() && w.updater->turn >= 0 && (!next || w.updater->turn < next->updater->turn)) next = &w;
    if (!next) return {};
    if (next->calls == kMostCalls) {
      std::vector<RefPtr<Registration>> restless;
      for (const Waiting& w : waiting)
        if (w.calls >= kMostCalls - 1) restless.push_back(w.updater);
      return failureOf(document, BuiltInFailures::DocumentFailures::DUExcessiveRegeneration, restless);
    }
    if (auto failure = execute(document, *next, waiting)) return failure;
  }
}

// When one fails, none of them has changed anything: so all can begin anew once the failure is settled.
Err UpdaterRegistry::run(ADocument& document, std::size_t since) {
  std::vector<Waiting> waiting;
  tell(document, since, nullptr, waiting);
  if (!waiting.empty()) {
    SubTransaction changes(document);
    changes.start();
    if (const std::optional<FailureMessage> failure = executeAll(document, waiting)) {
      changes.rollBack();
      document.postFailure(*failure);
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
