#include "engine/document/ADocument.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

ADocument::ADocument(IApplication& application) : application_(application), failures_(std::make_shared<Failures>()) {}
ADocument::~ADocument() = default;

// --- the write gate

void ADocument::requireTransaction() const {
  if (!isModifiable())
    throw ModificationOutsideTransactionException("The document can only be changed inside a transaction.");
}

void ADocument::throwMissing(const ARuntimeClass& c) {
  throw InvalidObjectException("An element refers to a " + c.name + " that is not there.");
}

void ADocument::admit(Element& e) {
  requireTransaction();
  if (table_.find(e.id_) != &e) throw InvalidObjectException("The element is not in the document any more.");
  std::ptrdiff_t before = -1;
  if (e.stamp_ < scopes_.back().stamp) {  // the first change in this scope
    log_.push_back({e.id_, e.clone()});
    before = std::ptrdiff_t(log_.size()) - 1;
  }
  touched_.push_back({e.id_, before});
  e.stamp_ = stamp_;
}

ElementBasis ADocument::getTimeInvariantId(ElementId id) const {
  const auto later = std::upper_bound(episodes_.begin(), episodes_.end(), id.get_IntegerValue(),
                                      [](int id, const Episode& e) { return id < e.firstId; });
  return {later == episodes_.begin() ? Tarsil::Guid() : later[-1].guid, id};
}

ElementId ADocument::currentId(const ElementBasis& name) const {
  return find(name.id()) && getTimeInvariantId(name.id()) == name ? name.id() : ElementId();
}

std::string ADocument::getFileName() const { return path_.substr(path_.rfind('/') + 1); }

bool ADocument::isModified() const { return !log_.empty() || committedState() != savedState_; }

Owner<Element> ADocument::sample(const ARuntimeClass& c) {
  Owner<Element> e = c.create();
  e->document_ = this;
  return e;
}

Element& ADocument::insert(Owner<Element> e) {
  requireTransaction();
  if (!std::exchange(inNewEpisode_, true)) episodes_.push_back({Tarsil::Guid::NewGuid(), table_.nextId()});
  e->document_ = this;
  e->id_ = table_.newId();
  e->listedIn_ = {};  // a copy comes with that of its original
  e->stamp_ = stamp_;
  e->mark_ = 0;  // a copy may come from another document, where marks count differently
  log_.push_back({e->id_, nullptr});
  touched_.push_back({e->id_, std::ptrdiff_t(log_.size()) - 1});
  changeOf(e->getRuntimeClass()).added = true;
  Owner<Element>& place = table_.place(e->id_);
  place = std::move(e);
  table_.enlist(*place);
  return *place;
}

void ADocument::load(Owner<Element> e, ElementId id) {
  e->document_ = this;
  e->id_ = id;
  Owner<Element>& place = table_.place(id);
  if (place) throw InvalidDataStreamException("The file is damaged: two elements have one id.");
  place = std::move(e);
  table_.enlist(*place);
  touched_.push_back({id, -1});
}

// What this earlier state shaped must be renewed: it may not be shaped by it any more.
void ADocument::leave(const Element& state) {
  for (const Field& f : state.getRuntimeClass().shapes) f.eachId(state, [&](ElementId id) { dirty_.push_back(id); });
}

// Finds an entry, or makes one. The next element is of the same kind, as a rule: so that is kept at the end.
template<class T, class Is> static T& recent(std::vector<T>& all, const T& made, Is is) {
  if (!all.empty() && is(all.back())) return all.back();
  const auto known = std::find_if(all.begin(), all.end(), is);
  if (known == all.end()) all.push_back(made);
  else std::swap(*known, all.back());
  return all.back();
}
ClassChange& ADocument::changeOf(const ARuntimeClass& c) {
  return recent(changedClasses_, {&c}, [&](const ClassChange& known) { return known.elementClass == &c; });
}
void ADocument::note(const Element& e) {
  const ElementKind kind = kindOf(e);
  recent(changedKinds_, kind, [&](const ElementKind& known) { return known == kind; });
}

// Records the links of a changed element, so that users can be asked for, and puts it down for regeneration.
void ADocument::soil(const Element& e, const Element* earlier, FieldSet changed) {
  const ARuntimeClass& c = e.getRuntimeClass();
  if (changed & c.linking) table_.link(e, earlier);
  changeOf(c).fields |= changed;
  if (changed && !(changed & c.loud)) {
    dirtyAlone_.push_back(e.id());
    return;
  }
  dirty_.push_back(e.id());
  if (earlier) leave(*earlier);
}

void ADocument::settle() {
  if (touched_.empty()) return;
  const auto earlier = [&](const Touched& t) { return t.before < 0 ? nullptr : log_[t.before].other.ptr(); };
  const auto prepare = [&](const Touched& t) {
    fetch(table_.find(t.id));
    fetch(earlier(t));
  };
  walk(std::exchange(touched_, {}), prepare, [&](const Touched& t) {
    const Element *e = table_.find(t.id), *before = earlier(t);
    if (!e) return;
    if (before) return soil(*e, before, e->getRuntimeClass().differences(*e, *before));
    if (t.before < 0) return soil(*e, nullptr, kAllFields);
    table_.link(*e, nullptr);  // a new one
    dirty_.push_back(t.id);
  });
  ++stamp_;
}

// How far a deletion goes. All that go with it have its mark.
struct ADocument::Deletion {
  std::uint32_t mark;
  std::vector<const Element*> gone, kept;  // kept: they name what goes
  bool held = false;                       // by one that stays
};

ADocument::Deletion ADocument::deletionOf(const std::vector<ElementId>& ids) {
  settle();
  Deletion d{newMark(), {}, {}};
  const std::uint32_t staying = newMark();
  const auto reach = [&](const Element& e, std::uint32_t mark, std::vector<const Element*>& list) {
    if (e.mark_ != d.mark && e.mark_ != mark) {
      e.mark_ = mark;
      list.push_back(&e);
    }
  };
  for (ElementId id : ids)
    if (const Element* e = table_.find(id)) reach(*e, d.mark, d.gone);
  kvx::map<ElementId, std::size_t> left;  // members of the groups that lose some
  for (std::size_t i = 0; i < d.gone.size(); ++i) {
    table_.eachUser(d.gone[i]->id(), Link::Belongs, [&](const Element& user, const Field& link) {
      if (link.traits.link != Link::Uses && link.traits.link != Link::Holds) reach(user, d.mark, d.gone);
    });
    const Element* group = table_.find(d.gone[i]->groupId);
    if (!group) continue;
    const auto [members, isFirst] = left.insert({group->id(), 0});
    if (isFirst) members->second = users<&Element::groupId>(group->id()).size();
    if (--members->second == 0) reach(*group, d.mark, d.gone);  // a group is nothing but its members
  }
  for (const Element* e : d.gone)
    table_.eachUser(e->id(), Link::Names, [&](const Element& user, const Field& link) {
      d.held |= link.traits.link == Link::Holds && user.mark_ != d.mark;
      reach(user, staying, d.kept);
    });
  return d;
}

bool ADocument::canDelete(const std::vector<ElementId>& ids) {
  return std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return find(id); }) && !deletionOf(ids).held;
}

std::vector<ElementId> ADocument::remove(const std::vector<ElementId>& ids) {
  requireTransaction();
  const Deletion deletion = deletionOf(ids);
  if (deletion.held) throw InvalidOperationException("The element is in use and cannot be deleted.");
  const auto clear = [&](ElementId id) {
    const Element* e = table_.find(id);
    return e && e->mark_ == deletion.mark ? ElementId() : id;
  };
  for (const Element* user : deletion.kept)
    for (const Field& f : user->getRuntimeClass().links) f.type->mapIds(f.of(*edit(*user)), clear);
  std::vector<ElementId> result;
  for (const Element* e : deletion.gone) {
    result.push_back(e->id());
    leave(*e);
    note(*e);
    changeOf(e->getRuntimeClass()).deleted = true;
    log_.push_back({e->id(), std::move(table_.place(e->id()))});
    for (auto& [kind, overview] : overviews_) overview->gone(*e);
  }
  ++stamp_;  // an Edit of a deleted element is refused from now on
  std::sort(result.begin(), result.end());
  return result;
}

std::vector<ElementId> ADocument::copy(const std::vector<ElementId>& ids) {
  kvx::map<ElementId, ElementId> copies;
  std::vector<ElementId> result;
  for (ElementId id : ids)
    if (const Element* e = table_.find(id)) result.push_back(copies[id] = insert(e->clone()).id());
  for (ElementId id : result) {
    Element& e = *table_.find(id);
    for (const Field& f : e.getRuntimeClass().links)
      f.type->mapIds(f.of(e), [&](ElementId id) {
        const auto copy = copies.find(id);
        return copy != copies.end()                                             ? copy->second
               : f.traits.link == Link::Joins || f.traits.link == Link::Belongs ? ElementId()
                                                                                : id;
      });
  }
  return result;
}

void ADocument::copyFrom(const ADocument& source, const std::vector<ElementId>& ids, IdMap& counterparts) {
  std::vector<const Element*> originals;
  const auto take = [&](ElementId id) {
    if (const Element* e = source.find(id); e && counterparts.find(id) == counterparts.end()) {
      counterparts[id] = insert(e->clone()).id();
      originals.push_back(e);
    }
  };
  for (ElementId id : ids) take(id);
  for (std::size_t i = 0; i < originals.size(); ++i)
    for (const Field& f : originals[i]->getRuntimeClass().uses) f.eachId(*originals[i], take);
  const auto follow = [&](ElementId id) {  // an id that is merely named and did not come along means nothing here
    const auto here = counterparts.find(id);
    return here == counterparts.end() ? ElementId() : here->second;
  };
  for (const Element* original : originals) {
    Element& e = *table_.find(counterparts[original->id()]);
    for (const Field& f : e.getRuntimeClass().links) f.type->mapIds(f.of(e), follow);
  }
  application_.eachService([&](Service& s) { s.copied(originals, *this); });
}

// --- regeneration

Err ADocument::regenerateNow() {
  if (forced_ != Err::None) return std::exchange(forced_, Err::None);
  std::vector<ElementId> failed;
  const auto retry = [&] {
    dirty_.insert(dirty_.end(), failed.begin(), failed.end());
    failed.clear();
  };
  for (int round = 0; round < 16 && !isCurrent(); ++round) {  // it may change further elements
    settle();
    retry();  // what has changed since may have been what was missing
    walk(affected(), fetch, [&](const Element* e) {
      if (table_.find(e->id()) == e && !renew(*e)) failed.push_back(e->id());
    });
  }
  const bool settled = isCurrent();
  const bool good = failed.empty();
  retry();  // next time
  return !settled ? Err::DoesNotSettle : good ? Err::None : Err::Failed;
}

bool ADocument::renew(const Element& e) {
  try {
    e.regenerate(*this);
    for (auto& [kind, overview] : overviews_) overview->changed(e);
    table_.classify(e);
    note(e);
    return true;
  } catch (const std::exception& x) {
    application_.writeJournal(e.getRuntimeClass().name + " " + std::to_string(e.id().get_IntegerValue()) + ": " +
                              x.what());
  } catch (...) {}
  return false;
}

// Tells the elements that one walk over the model has met from those of all others.
std::uint32_t ADocument::newMark() {
  if (mark_ == UINT32_MAX) {  // a busy hour is enough
    table_.each([](const Element& e) { e.mark_ = 0; });
    mark_ = 0;
  }
  return ++mark_;
}

// Adds an element to those that a walk has met already.
void ADocument::reach(const Element& e, std::uint32_t mark, std::vector<const Element*>& met) {
  if (e.mark_ == mark) return;
  e.mark_ = mark;
  met.push_back(&e);
}

// Adds these elements, all that use them, and what these shape.
void ADocument::reachWithFollowers(const std::vector<ElementId>& ids, std::uint32_t mark,
                                   std::vector<const Element*>& met) const {
  const auto take = [&](ElementId id) {
    if (const Element* e = table_.find(id)) reach(*e, mark, met);
  };
  std::size_t next = met.size();
  walk(
      ids, [&](ElementId id) { fetch(table_.find(id)); },
      [&](ElementId id) {
        for (take(id); next < met.size(); ++next) {
          const Element& e = *met[next];
          table_.eachUser(e.id(), Link::Uses, [&](const Element& user, const Field&) { reach(user, mark, met); });
          for (const Field& f : e.getRuntimeClass().shapes) f.eachId(e, take);
        }
      });
}

std::vector<const Element*> ADocument::withFollowers(const std::vector<ElementId>& ids) {
  std::vector<const Element*> met;
  reachWithFollowers(ids, newMark(), met);
  return met;
}

// What changed, all that use it and what these shape, each after the elements that it uses itself.
std::vector<const Element*> ADocument::affected() {
  const std::uint32_t reached = newMark(), opened = newMark(), done = newMark();
  std::vector<const Element*> all, ordered, stack;
  reachWithFollowers(std::exchange(dirty_, {}), reached, all);
  for (ElementId id : std::exchange(dirtyAlone_, {}))
    if (const Element* e = table_.find(id)) reach(*e, reached, all);
  const auto usedFirst = [&](ElementId id) {
    if (const Element* e = table_.find(id); e && e->mark_ == reached) stack.push_back(e);
  };
  ordered.reserve(all.size());
  walk(all, fetch, [&](const Element* first) {
    for (stack.push_back(first); !stack.empty();) {
      const Element* e = stack.back();
      if (e->mark_ == reached) {
        e->mark_ = opened;
        for (const Field& f : e->getRuntimeClass().uses) f.eachId(*e, usedFirst);
      } else {
        stack.pop_back();
        if (e->mark_ == opened) {
          e->mark_ = done;
          ordered.push_back(e);
        }
      }
    }
  });
  return ordered;
}

std::vector<Changed> ADocument::changedBetween(std::size_t from, std::size_t to) const {
  std::vector<Changed> all;
  all.reserve(to - from);
  for (std::size_t i = from; i < to; ++i) all.push_back({log_[i].id, log_[i].other.ptr(), nullptr});
  const auto inOrder = [](const Changed& a, const Changed& b) { return a.id < b.id; };
  if (!std::is_sorted(all.begin(), all.end(), inOrder)) std::stable_sort(all.begin(), all.end(), inOrder);
  const auto same = [](const Changed& a, const Changed& b) { return a.id == b.id; };
  all.erase(std::unique(all.begin(), all.end(), same), all.end());  // keeps the first state
  for (Changed& c : all) c.now = table_.find(c.id);
  std::erase_if(all, [](const Changed& c) { return !c.before && !c.now; });  // came and went
  return all;
}

void ADocument::withDeleted(std::size_t position, FunctionRef<void()> f) {
  struct Back {
    ElementTable& table;
    std::vector<Change*> deletions;
    ~Back() {
      for (Change* c : deletions) table.place(c->id).swap(c->other);
    }
  } back{table_, {}};
  for (std::size_t i = log_.size(); i > position; --i)  // the last state of what is gone is the element itself
    if (Change& c = log_[i - 1]; c.other && !table_.find(c.id)) {
      table_.place(c.id).swap(c.other);
      back.deletions.push_back(&c);
    }
  f();
}

void ADocument::eachChanged(FunctionRef<FieldSet(const ARuntimeClass&)> fields,
                            FunctionRef<void(const Element& now, const Element* before)> f) const {
  struct Sought {
    const ARuntimeClass* elementClass;
    std::vector<const Field*> fields;
  };
  std::vector<Sought> sought;
  for (const ClassChange& c : changedClasses_)
    if (const FieldSet asked = fields(*c.elementClass); asked && (c.added || c.fields & asked)) {
      sought.push_back({c.elementClass, {}});
      for (const Field& field : c.elementClass->fields)
        if (field.bit & asked) sought.back().fields.push_back(&field);
    }
  if (sought.empty()) return;
  for (const Change& change : log_) {
    const Element *now = table_.find(change.id), *before = change.other.ptr();
    if (!now) continue;
    const auto differs = [&](const Field* field) { return !field->equal(*now, *before); };
    for (const Sought& s : sought)
      if (s.elementClass == &now->getRuntimeClass() &&
          (!before || std::any_of(s.fields.begin(), s.fields.end(), differs)))
        f(*now, before);
  }
}

}  // namespace Vantrel::Engine
