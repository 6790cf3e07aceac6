/*
 * Owns the elements in pages of 512 slots and keeps lists of ids beside them: by class, by
 * category and by the element referred to. Changes and deletions leave old ids in the lists, so
 * readers look up each element and, for users, check that the link still exists. Old entries go
 * when forgetTheDead finds enough of them, or when a long list of users is full. Walks count
 * themselves, which holds forgetTheDead back. An element put into its place has to be enlisted,
 * and its links and category recorded, before the lists can lead to it.
 */
#include "engine/document/ElementTable.h"
#include <algorithm>
#include <climits>
#include "engine/document/departures.h"
#include "engine/elements/ManyIds.h"

namespace Vantrel::Engine {

// Shared by all tables. While it stays the same, no table has given out a place for writing or
// been destroyed, so pointers to elements found earlier can be judged by it.
constinit std::uint64_t departures = 1;

ElementTable::ElementTable() = default;
ElementTable::~ElementTable() { ++departures; }

// listedIn_ remembers the list that the element was last added to, so an unchanged category costs
// one comparison. The former list keeps the id.
void ElementTable::classify(const Element& e) {
  if (const ElementId c = e.getCategoryId(); !(c == e.listedIn_)) byCategory_[e.listedIn_ = c].add(e.id());
}

// From a range of 5 to 7 it gives 5 and 6, then asks moreIds once. If that range is empty too, it
// throws.
ElementId ElementTable::newId() {
  if (ids_.next == ids_.end && moreIds) setIds(moreIds());
  if (ids_.next == ids_.end) throw InvalidOperationException("The document has no ids left for new elements.");
  beyond_ = std::max(beyond_, ids_.next + 1);
  return ElementId(ids_.next++);
}

void ElementTable::setIds(IdRange ids) {
  ids_ = ids;
  // Kept with its first id, as ids_.next moves on: a Moment taken earlier can then still recognise
  // what came from this range.
  ranges_.push_back(ids);
  beyond_ = std::max(beyond_, ids.next);
}

// Needed because a later range may lie below beyond_. If a Moment was taken at beyond_ = 5000 and
// the table goes on with 1000 to 1999, id 1000 is new all the same.
bool ElementTable::isInRangeSince(std::size_t count, int id) const {
  return std::any_of(ranges_.begin() + std::ptrdiff_t(count), ranges_.end(),
                     [&](const IdRange& r) { return id >= r.next && id < r.end; });
}

// Id 1030 stands on page 2 at place 6. Pages are allocated one by one, so a slot stays where it is
// when pages_ grows.
ElementTable::Slot& ElementTable::makeSlot(ElementId id) {
  ++departures;  // who asks for a place may take away the element that stands there
  const auto page = std::size_t(id.get_IntegerValue()) / kPage;
  if (page >= pages_.size()) pages_.resize(page + 1);
  if (!pages_[page]) pages_[page] = Owner(new Page);
  return pages_[page]->slots[placeOn(id)];
}

void ElementTable::enlist(const Element& e) {
  const int number = e.getRuntimeClass().number;
  if (number >= int(byClass_.size())) byClass_.resize(number + 1);
  byClass_[number].add(e.id());
  // forgetTheDead may have dropped it meanwhile, and classify would see no change of category.
  if (!(e.listedIn_ == ElementId())) byCategory_[e.listedIn_].add(e.id());  // it has come back
  const int id = e.id().get_IntegerValue();
  beyond_ = std::max(beyond_, id < INT_MAX ? id + 1 : id);  // it may come from others, and be forged
  ++alive_;
}

void ElementTable::forgetTheDead() {
  constexpr int kFew = 256;
  // With 1000 living elements it waits for more than 1256 dead ones, so that a pass over
  // everything is paid for by many deletions. During a walk it must not touch the lists or free
  // pages.
  if (dead_ <= alive_ + kFew || walks_ > 0) return;
  const auto isDead = [&](ElementId id) { return !find(id); };
  for (IdList& list : byClass_) list.removeIf(isDead);
  for (auto& [category, list] : byCategory_) list.removeIf(isDead);
  for (Owner<Page>& page : pages_) {
    if (!page) continue;
    bool any = false;
    for (Slot& s : page->slots) {
      any |= bool(s.element);
      for (Arr<ElementId>* users : {&s.users, &page->inserts[&s - page->slots]}) {
        if (!s.element) *users = {};  // with it, its users are recorded anew
        else users->removeIf(isDead);
      }
    }
    // Nothing is lost with the page: the users in its empty slots have just been cleared.
    if (!any) page = nullptr;
  }
  dead_ = 0;
}

static bool listNames(const Field& link, const Element& user, ElementId target) {
  if (const ManyIds* many = link.type->manyIds) return many->names(link.of(user), target);
  bool found = false;
  link.eachId(user, [&](ElementId id) { found |= id == target; });
  return found;
}

static inline bool names(const Field& link, const Element& user, ElementId target) {
  // The field of a single id is compared in place, as this is asked for every entry of the lists
  // of users.
  return link.isId() ? *static_cast<const ElementId*>(link.of(user)) == target : listNames(link, user, target);
}

static bool refers(const Element& user, ElementId target) {
  const std::vector<Field>& links = user.getRuntimeClass().links;
  return std::any_of(links.begin(), links.end(), [&](const Field& f) { return names(f, user, target); });
}

void ElementTable::addUser(ElementId target, ElementId user, bool standsIn) {
  // A forged id of 2,000,000,000 would otherwise make makeSlot lengthen pages_ to almost four
  // million entries.
  if (target.get_IntegerValue() >= beyond_) return;  // of a damaged file
  Slot& s = makeSlot(target);
  // The page cannot be null here, as makeSlot has just made it.
  Arr<ElementId>& users = standsIn ? page(target)->inserts[placeOn(target)] : s.users;
  // Sorting brings repeated users together for unique; then those go that are deleted or no longer
  // refer to the target.
  if (users.size() == users.capacity() && users.size() >= 64) {  // full: drop what is no longer true before growing
    std::sort(users.begin(), users.end());
    users.shrink(int(users.end() - std::unique(users.begin(), users.end())));
    users.removeIf([&](ElementId id) {
      const Element* e = find(id);
      return !e || !refers(*e, target);
    });
    // With 40 of 64 places still taken it grows to 128. With 30 it stays, and 34 more fit before
    // the next clearing, so that clearing does not come with each new user.
    if (users.size() > users.capacity() / 2) users.reserve(users.capacity() * 2);
  }
  users.appendOne(user);
}

// Without those that another state of the element names, too, where that is known without reading them.
static std::vector<ElementId> targetsOf(const Field& f, const Element& e, const Element* other) {
  std::vector<ElementId> targets;
  const auto add = [&](ElementId id) { targets.push_back(id); };
  // Both states are needed for this shortcut; without an earlier one all targets are read.
  if (const ManyIds* many = other ? f.type->manyIds : nullptr) many->readNew(f.of(e), f.of(*other), add);
  else f.eachId(e, add);
  return targets;
}

// As a rule, a list changes by an entry or two: only what lies between is sorted.
static void dropWhatIsAlike(std::vector<ElementId>& now, std::vector<ElementId>& before) {
  // For 1 2 9 4 now and 1 2 3 4 before, the 4 is cut off first, then 1 2, and only 9 and 3 are
  // left. A repeated id may come out as new, as with 1 1 against 1: its user is then recorded
  // twice, which the lists allow.
  const auto ends = std::mismatch(now.rbegin(), now.rend(), before.rbegin(), before.rend());
  now.erase(ends.first.base(), now.end());
  before.erase(ends.second.base(), before.end());
  const auto begins = std::mismatch(now.begin(), now.end(), before.begin(), before.end());
  now.erase(now.begin(), begins.first);
  before.erase(before.begin(), begins.second);
  std::sort(before.begin(), before.end());
  std::sort(now.begin(), now.end());
  now.erase(std::unique(now.begin(), now.end()), now.end());
}

// Only adds. Links that the earlier state had and this one lacks stay recorded until a clearing,
// and names sorts them out on reading.
void ElementTable::link(const Element& e, const Element* before, FieldSet among) {
  for (const Field& f : e.getRuntimeClass().links) {
    const auto add = [&](ElementId target) { addUser(target, e.id(), f.role().apart); };
    if (!(f.bit & among) || (before && f.equal(e, *before))) continue;
    if (f.isId()) {
      f.eachId(e, add);
      continue;
    }
    std::vector<ElementId> targets = targetsOf(f, e, before), known;  // which are linked already
    // Asked the other way round, so that ids which both states share are missing from both lists
    // and not from one alone.
    if (before) known = targetsOf(f, *before, &e);
    dropWhatIsAlike(targets, known);
    for (ElementId target : targets)
      if (!std::binary_search(known.begin(), known.end(), target)) add(target);
  }
}

void ElementTable::eachUser(ElementId target, bool LinkRole::*that, FunctionRef<bool(const Element&)> matters,
                            FunctionRef<void(const Element&, const Field&)> f, bool withInserts) const {
  const Page* p = page(target);
  if (!p) return;
  // Keeps forgetTheDead from emptying the lists or freeing p while f deletes elements.
  const Walk walk(*this);
  const std::uint32_t at = placeOn(target);
  const auto go = [&](const Arr<ElementId>& users, bool standIn) {
    for (int i = 0, count = users.size(); i < count; ++i) {
      const Element* user = find(users[i]);
      if (!user || !matters(*user)) continue;
      const ARuntimeClass& c = user->getRuntimeClass();
      for (const Field& link : that == &LinkRole::renews ? c.uses : c.links)
        if (link.role().apart == standIn && (!that || link.role().*that) && names(link, *user, target))
          f(*user, link);  // that is asked first: it is cheap
    }
  };
  go(p->slots[at].users, false);
  if (withInserts) go(p->inserts[at], true);
}

void ElementTable::eachUser(ElementId target, bool LinkRole::*that, FunctionRef<bool(const Element&)> matters,
                            FunctionRef<void(const Element&, const Field&)> f) const {
  eachUser(target, that, matters, f, true);
}

// Whether elements of the class can stand in others, as doors do: sketches cannot.
static bool canStandIn(const ARuntimeClass& c) {
  // The family has the classes below c as well, and one of them with such a link is enough.
  return std::any_of(c.family.begin(), c.family.end(), [](int number) {
    const std::vector<Field>& links = ARuntimeClass::all()[std::size_t(number)]->links;
    return std::any_of(links.begin(), links.end(), [](const Field& f) { return f.role().apart; });
  });
}

void ElementTable::eachUser(ElementId target, const ARuntimeClass& c,
                            FunctionRef<void(const Element&, const Field&)> f) const {
  constexpr int kFew = 16;
  const Page* p = page(target);
  if (!p) return;
  const int at = int(placeOn(target)), inserts = p->inserts[at].size();
  // Skips the inserts only when they are many and c cannot be among them. A roof with 8 other
  // users and 1000 inserts then costs 8 entries when asked for sketches.
  const bool withInserts = inserts <= kFew || canStandIn(c);
  const int all = p->slots[at].users.size() + (withInserts ? inserts : 0);
  int alike = 0;
  // If 20 elements of the class face 1008 users, going through the class is shorter. The sizes may
  // count deleted elements, but only the choice of the way depends on them, not the result.
  if (all > kFew)
    for (const Arr<ElementId>* list : listsOf(c)) alike += list->size();
  if (all <= kFew || alike >= all)
    return eachUser(
        target, nullptr, [&](const Element& user) { return user.getRuntimeClass().isKindOf(c); }, f, withInserts);
  each(c, [&](const Element& user) {  // there are fewer of these
    for (const Field& link : user.getRuntimeClass().links)
      if (names(link, user, target)) f(user, link);
  });
}

const Element* ElementTable::first(const ARuntimeClass& c) const {
  const Element* first = nullptr;
  for (const int k : c.family) {
    if (k >= int(byClass_.size())) continue;
    const auto& ids = byClass_[k].get();
    const auto alive = std::find_if(ids.begin(), ids.end(), [&](ElementId id) { return find(id); });
    if (alive == ids.end()) continue;
    // An element of exactly this class wins over those of the classes below it, even if one of
    // them with a smaller id was found before.
    if (k == c.number) return find(*alive);
    if (!first || *alive < first->id()) first = find(*alive);
  }
  return first;
}

ElementTable::Lists ElementTable::listsOf(const ARuntimeClass& c) const {
  Lists lists;
  for (const int k : c.family)
    if (k < int(byClass_.size()) && !byClass_[k].get().empty()) lists.push_back(&byClass_[k].get());
  return lists;
}

ElementTable::Lists ElementTable::listsOf(ElementId category) const {
  const auto found = byCategory_.find(category);
  // Looks up without operator[], so that asking for an unknown category does not create a list.
  return found == byCategory_.end() ? Lists() : Lists{&found->second.get()};
}

bool ElementTable::mayName(const Lists& lists, const ARuntimeClass& c, ElementId category) const {
  // Lists are told apart by their address. One of a class counts only for that very class, one of
  // a category only for that category.
  return std::any_of(lists.begin(), lists.end(), [&](const Arr<ElementId>* list) {
    for (int k = 0; k < int(byClass_.size()); ++k)
      if (list == &byClass_[k].get()) return k == c.number;
    for (const auto& [id, own] : byCategory_)
      if (list == &own.get()) return id == category;
    return true;  // somebody's own list
  });
}

std::vector<ElementId> ElementTable::merge(const Lists& lists) {
  std::vector<ElementId> ids;
  for (const Arr<ElementId>* list : lists) ids.insert(ids.end(), list->begin(), list->end());
  const auto inOrder = [](ElementId a, ElementId b) { return !(a < b); };
  // Lists of 2 5 and 7 9 join in order and need no sorting; 2 7 and 5 9 do. A single list is taken
  // as it is, so it must be in order already.
  if (lists.size() > 1 && std::adjacent_find(ids.begin(), ids.end(), inOrder) != ids.end()) {
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  }
  return ids;
}

std::uint32_t ElementTable::newMark() {
  if (mark_ == UINT32_MAX) {  // a busy hour is enough
    // Without this, a mark from long ago could equal a new one. Counting goes on with 1, so 0
    // stays free for elements that no walk has met.
    each([](const Element& e) { e.mark_ = 0; });
    mark_ = 0;
  }
  return ++mark_;
}

}  // namespace Vantrel::Engine
