// How the changes of a transaction reach the updaters, and what these change the others.
#include <algorithm>
#include "engine/core/parameters.h"
#include "engine/core/UndoScope.h"
#include "engine/failures/FailureMessage.h"
#include "engine/updaters/DocumentUpdaters.h"
#include "engine/updaters/UpdaterRegistry.h"

namespace Vantrel::Engine {

constexpr int kMostCalls = 16;  // of one updater in one transaction; more only happens to those that never settle

// --- what interests whom

bool UpdaterRegistry::Watch::hasHappened(const Changed& c) const {
  if (what.kind == ChangeType::Addition) return !c.before;
  if (what.kind == ChangeType::Deletion) return !c.now;
  if (!c.before || !c.now || what.kind == ChangeType::Geometry) return false;  // which is found by its followers
  if (what.kind == ChangeType::Any) return differs(*c.before, *c.now);
  if (field) return !field->equal(*c.before, *c.now);
  if (property) return !almostEqual(property->get(*c.before), property->get(*c.now));
  return differs(*c.before, *c.now, what.parameter);
}

const UpdaterRegistry::Plan& UpdaterRegistry::planFor(ADocument& document, const ElementKind& kind) {
  for (const auto& p : plans_)
    if (p->kind == kind && p->document.ptr() == &document) return *p;
  std::erase_if(plans_, [](const auto& p) { return !p->document; });
  plans_.push_back(Owner(new Plan{WeakPointer(&document), kind}));
  std::vector<Watch>& watches = plans_.back()->watches;
  const ElementTable& table = document.elements();
  const auto add = [&](const ChangeType::Item& what, const Watch::Asking& asking) {
    const auto known = std::find_if(watches.begin(), watches.end(), [&](const Watch& w) { return w.what == what; });
    if (known != watches.end()) return known->asking.push_back(asking);
    const auto id = BuiltInParameter(what.parameter.get_IntegerValue());
    const Watch made{what, kind.elementClass->field(id), kind.elementClass->property(id), {asking}};
    const bool isBuiltIn = what.kind == ChangeType::Parameter && what.parameter.get_IntegerValue() < 0;
    if (!isBuiltIn || made.field || made.property) watches.push_back(made);  // else such elements lack it
  };
  if (kind.elementClass->internal) return *plans_.back();
  for (const auto& r : registered_)
    for (const Trigger& t : r->triggers)
      if (r->place.has(document) && t.place.has(document)) {
        const ElementFilter::Lists lists = t.filter->candidates(table);
        if (!lists || table.mayName(*lists, *kind.elementClass, kind.category))
          for (const ChangeType::Item& what : t.change.items()) add(what, {r.ptr(), t.filter.ptr()});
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

// Puts down for each updater but the author what has changed since that position and triggers it.
void UpdaterRegistry::tell(ADocument& document, std::size_t since, const Registration* author,
                           std::vector<Waiting>& waiting) {
  bool watched = false, followed = false;
  for (const ElementKind& kind : document.changedKinds())
    for (const Watch& w : planFor(document, kind).watches) {
      watched |= !w.field || document.hasChanged(w.field->traits.concerns);
      followed |= w.isOfFollowers();
    }
  if (!watched) return;
  const Plan* plan = nullptr;
  const auto watchesOf = [&](const Element& e) -> const std::vector<Watch>& {
    const ElementKind kind = ADocument::kindOf(e);
    if (!plan || !(plan->kind == kind)) plan = &planFor(document, kind);
    return plan->watches;
  };
  const auto shapes = [&](const Changed& c) {
    return followed && (!c.before || !c.now || differsInShape(*c.before, *c.now));
  };
  const bool isConcerned = document.anyChangeSince(since, [&](const Changed& c) {
    if (!c.before && !c.now) return false;
    const std::vector<Watch>& watches = watchesOf(c.now ? *c.now : *c.before);
    return std::any_of(watches.begin(), watches.end(), [&](const Watch& w) { return w.hasHappened(c); }) || shapes(c);
  });
  if (!isConcerned) return;  // as a rule: so this is all that a commit pays for them

  std::vector<int> places(registered_.size(), -1);
  for (std::size_t i = 0; i < waiting.size(); ++i)
    if (const int turn = waiting[i].updater->turn; turn >= 0) places[turn] = int(i);
  const auto put = [&](const Watch& w, const Element& e) {
    for (const auto& [updater, filter] : w.asking)
      if (updater != author && filter->passes(e)) {
        int& place = places[updater->turn];
        if (place < 0) {
          place = int(waiting.size());
          waiting.push_back({registered_[updater->turn]});
        }
        waiting[place].hits.push_back({e.id(), w.what});
      }
  };

  const std::vector<Changed> changed = document.changedSince(since);
  std::vector<ElementId> shaped;  // whose shape has changed, or that of what shapes them
  bool deleted = false;
  for (const Changed& c : changed) {
    deleted |= !c.now;
    if (c.now)
      for (const Watch& w : watchesOf(*c.now))
        if (w.hasHappened(c)) put(w, *c.now);
    if (!shapes(c)) continue;
    if (c.now) shaped.push_back(c.id);
    if (c.before)
      for (const Field& f : c.before->getRuntimeClass().shapes)
        f.eachId(*c.before, [&](ElementId id) { shaped.push_back(id); });
  }
  if (deleted)
    document.withDeleted(since, [&] {
      for (const Changed& c : changed)
        if (!c.now)
          for (const Watch& w : watchesOf(*c.before))
            if (w.hasHappened(c)) put(w, *document.find(c.id));
    });
  if (shaped.empty()) return;
  const auto isNew = [&](const Element& e) {
    const auto at = std::lower_bound(changed.begin(), changed.end(), e.id(),
                                     [](const Changed& c, ElementId id) { return c.id < id; });
    return at != changed.end() && at->id == e.id() && !at->before;
  };
  for (const Element* e : document.withFollowers(shaped))
    for (const Watch& w : watchesOf(*e))
      if (w.isOfFollowers() && !isNew(*e)) put(w, *e);
}

// --- the calls

static std::string nameOf(IUpdater& updater) {
  try {
    return "\"" + updater.getUpdaterName() + "\"";
  } catch (...) { return "without a name"; }
}

Err UpdaterRegistry::execute(ADocument& document, Waiting& next, std::vector<Waiting>& waiting) {
  const RefPtr<Registration> own = next.updater;  // it may end its registration, and others may join those that wait
  UpdaterData data(document, std::exchange(next.hits, {}));
  if (data.isEmpty()) return Err::None;
  ++next.calls;
  const std::size_t since = document.position();
  SubTransaction scope(document);
  scope.start();
  const auto fail = [&](const std::string& why) {
    const auto& kind = BuiltInFailures::DocumentFailures::DUMisbehavingUpdater;
    scope.rollBack();
    document.postFailure(FailureMessage(kind).setDetail(nameOf(*own->updater) + ": " + why));
    return Err::Failed;
  };
  try {
    own->updater->execute(data);
  } catch (const std::exception& x) { return fail(x.what()); } catch (...) {
    return fail("an exception without a message");
  }
  if (!own->isOptional && document.position() > since)
    DocumentUpdaters::remember(document, {own->id.getAddInId().getGUID(), own->id.getGUID(),
                                          own->id.getAddInId().getAddInName(), own->updater->getUpdaterName()});
  if (document.regenerate() != Err::None) return fail("it leaves elements that cannot be brought up to date");
  tell(document, since, own.ptr(), waiting);
  scope.commit();
  return Err::None;
}

// Each is called when its turn comes, and again when others have changed what triggers it; never for what it has
// changed itself.
Err UpdaterRegistry::run(ADocument& document, std::size_t since) {
  std::vector<Waiting> waiting;
  tell(document, since, nullptr, waiting);
  for (;;) {
    Waiting* next = nullptr;
    for (Waiting& w : waiting)
      if (!w.hits.empty() && w.updater->turn >= 0 && (!next || w.updater->turn < next->updater->turn)) next = &w;
    if (!next) return Err::None;
    if (next->calls == kMostCalls) {
      std::string names;
      for (const Waiting& w : waiting)
        if (w.calls >= kMostCalls - 1) names += (names.empty() ? "" : ", ") + nameOf(*w.updater->updater);
      document.postFailure(FailureMessage(BuiltInFailures::DocumentFailures::DUExcessiveRegeneration).setDetail(names));
      return Err::DoesNotSettle;
    }
    if (const Err err = execute(document, *next, waiting); err != Err::None) return err;
  }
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
