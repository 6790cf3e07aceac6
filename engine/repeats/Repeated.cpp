/*
 * Keeps track of which groups and arrays hold each element, and brings those touched by a change
 * back into line. A change is noted under each whole concerned, and that whole is put in open_,
 * ordered by depth. Arrivals without a slot are matched to wholes later, in findWaiting. hold
 * deals early with wholes that do not know their members yet, and holdLast with all others that
 * wait, remembering first what each had seen. takenBack uses these memories when a scope is
 * undone.
 */
#include "engine/repeats/Repeated.h"
#include "engine/document/IApplication.h"
#include "engine/repeats/Repeating.h"
#include "engine/repeats/standing.h"

namespace Vantrel::Engine {

void Repeated::forget(int member, ElementId whole) {
  const auto [first, last] = wholes_.equal_range(member);
  // A member can be listed under several wholes, so only the entry for this one may go.
  const auto known = std::find_if(first, last, [&](const auto& entry) { return entry.second == whole; });
  if (known != last) wholes_.erase(known);
}

void Repeated::enlist(ElementId whole, const Slots& former, const Slots& now) {
  // With former slots 5, 7 and present ones 5, 8, this forgets 7 and the next pass adds 8, while 5
  // is not touched.
  former.eachUnlike(now, [&](int i) {
    if (former[i].id != ElementId()) forget(former[i].id.get_IntegerValue(), whole);
  });
  now.eachUnlike(former, [&](int i) {
    if (now[i].id != ElementId()) enlist(whole, now[i].id);
  });
}

std::vector<ElementId> Repeated::changedIn(ElementId whole) const {
  const auto known = changed_.find(whole.get_IntegerValue());
  if (known == changed_.end()) return {};
  // The stored list grows with each change and may hold an id twice, so a copy is sorted and
  // thinned out.
  std::vector<ElementId> ids = known->second;
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

void Repeated::eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const {
  if (wholes_.empty()) return;
  const auto tell = [&](ElementId member) {
    const auto [first, last] = wholes_.equal_range(member.get_IntegerValue());
    for (auto entry = first; entry != last; ++entry) f(entry->second);
  };
  tell(state.id());
  // An element without a slot of its own still reaches the wholes of what its carried links name.
  // The same whole may be told more than once.
  for (const Field& link : state.getRuntimeClass().links)
    if (link.role().carried) link.eachId(state, tell);
}

void Repeated::tellThoseBeside(ElementId neighbour, bool hasGone) {
  const auto known = beside_.find(neighbour.get_IntegerValue());
  if (known == beside_.end()) return;
  for (const auto& [whole, member] : known->second) {
    // The member is noted and not the neighbour, as it is the member that has to be compared
    // again.
    changed_[whole.get_IntegerValue()].push_back(member);
    if (hasGone) bereft_.insert({whole, member});
    open(whole);
  }
  // A watch serves once. The comparison that follows has to call watch again if the member still
  // depends on that neighbour.
  beside_.erase(known);
}

void Repeated::changed(const Element& e) {
  tellThoseBeside(e.id());
  eachRenewedBy(e, [&](ElementId whole) {
    changed_[whole.get_IntegerValue()].push_back(e.id());
    open(whole);
  });
  if (!wholes_.empty()) arrived_.push_back(e.id());
}

// No link of a shop front names the wall in which it stands. Who stands where is known when all is up to date.
void Repeated::findPlacesOfArrivals() {
  // The list is emptied before the loop, so each arrival is asked about once.
  for (const ElementId id : std::exchange(arrived_, {})) {
    const auto tell = [&](ElementId with) {
      const auto [first, last] = wholes_.equal_range(with.get_IntegerValue());
      for (auto entry = first; entry != last; ++entry) {
        changed_[entry->second.get_IntegerValue()].push_back(id);
        open(entry->second);
      }
      return true;
    };
    const Element* e = document_.find(id);
    // liesBetween is the last resort, for what neither comes along with something nor has a slot.
    if (e && !e->comesAlong(tell) && !wholes_.contains(id.get_IntegerValue())) liesBetween(*e, tell);
  }
}

int Repeated::depthOf(ElementId whole, int most) const {
  // The limit ends the recursion even if wholes should hold each other in a circle. A whole in
  // group A, itself in group B, has depth 2.
  if (most == 0) return 0;
  int depth = 0;
  const auto [first, last] = wholes_.equal_range(whole.get_IntegerValue());
  for (auto outer = first; outer != last; ++outer) depth = std::max(depth, 1 + depthOf(outer->second, most - 1));
  const Element* e = document_.find(whole);
  if (first == last && e && document_.find(e->groupId)) depth = 1 + depthOf(e->groupId, most - 1);  // it is new
  return depth;
}

void Repeated::eachAround(ElementId member, FunctionRef<void(const Element& whole)> f) const {
  // A whole reached by two ways is reported once, and a circle comes to an end.
  kvx::set<ElementId> met;
  for (std::vector open{member}; !open.empty();) {
    const auto [first, last] = wholes_.equal_range(open.back().get_IntegerValue());
    open.pop_back();
    for (auto whole = first; whole != last; ++whole)
      if (const Element* e = document_.find(whole->second); e && met.insert(e->id()).second) {
        f(*e);
        open.push_back(e->id());
      }
  }
}

void Repeated::open(ElementId whole) {
  // The depth is negated so that the set begins with the innermost whole: depth 2 gives -2, which
  // sorts before 0.
  const std::pair entry{-depthOf(whole), whole};
  open_.insert(entry);
  opened_.insert(entry);
}
void Repeated::close(ElementId whole) {  // it may have stood elsewhere when it was opened
  // With -2 as the lowest key, -2, -1 and 0 are tried. An empty set gives 1, and the loop does not
  // run.
  const int deepest = open_.empty() ? 1 : open_.begin()->first;
  for (int depth = deepest; depth <= 0; ++depth) open_.erase({depth, whole});
}

void Repeated::look(const Repeating& whole) {
  // Nothing catches an exception here, so a second failure reaches the caller and not just the
  // journal. The mark is erased first, so the whole waits its turn again next time.
  if (failed_.erase(whole.id()) > 0) whole.conform();
  else open(whole.id());
}

void Repeated::conform(ElementId id, std::vector<ElementId>& failed) {
  const auto* whole = document_.find<Repeating>(id);
  if (!whole) return;
  try {
    whole->conform();
  } catch (const std::exception& x) {
    document_.application().writeJournal(whole->getRuntimeClass().name + " " + id.ToString() + ": " + x.what());
    failed_.insert(id);
    failed.push_back(id);
  }
}

std::vector<ElementId> Repeated::findWaiting() {
  // This comes first because arrivals can open further wholes.
  findPlacesOfArrivals();
  std::vector<ElementId> waiting;
  for (const auto& [depth, id] : open_) waiting.push_back(id);
  return waiting;
}

// Each once: what comes of that is renewed first.
std::vector<ElementId> Repeated::holdLast(Scopes open) {
  if (open.empty() || scopes_.empty() || open.front() != scopes_.front()) {
    // A new outermost scope makes older memories useless: when scopes 3, 4 give way to 7, all from
    // before 7 go.
    for (auto& [id, all] : memories_)
      std::erase_if(all, [&](const Memory& m) { return open.empty() || m.scope < open.front(); });
    std::erase_if(memories_, [](const auto& known) { return known.second.empty(); });
  }
  scopes_.assign(open.begin(), open.end());
  std::vector<ElementId> failed;
  kvx::set<ElementId> done;
  while (!open_.empty()) {
    const ElementId id = open_.begin()->second;
    open_.erase(open_.begin());
    // Conforming can open the same whole again. Such an entry is dropped, which also makes the
    // loop end.
    if (!done.insert(id).second) continue;
    // This has to come before conform, which replaces what the whole has seen.
    if (const auto* whole = document_.find<Repeating>(id)) remember(*whole);
    conform(id, failed);
  }
  return failed;
}

void Repeated::remember(const Repeating& whole) {
  if (scopes_.empty()) return;
  std::vector<Memory>& all = memories_[whole.id()];
  // With scopes 3 and 8 open, a memory of 5 becomes one of 3. None may lie before the first open
  // scope, or std::prev would step off the list; holdLast drops those.
  for (Memory& memory : all)  // that of a scope which has ended is one of the scope around it
    memory.scope = *std::prev(std::ranges::upper_bound(scopes_, memory.scope));
  // Of memories that now share a scope the first stays, as it holds the oldest state, to which
  // that scope has to return.
  const auto [second, end] = std::ranges::unique(all, {}, &Memory::scope);
  all.erase(second, end);
  if (all.empty() || all.back().scope < scopes_.back()) remember(whole, scopes_.back());
}
void Repeated::remember(const Repeating& whole, std::uint64_t when) {
  memories_[whole.id()].push_back({when, whole.getSeen(), changedIn(whole.id())});
}

void Repeated::takenBack(std::uint64_t scope) {
  for (auto& [id, all] : memories_) {
    // The memories ascend by scope, so this is the state before the first comparison that is
    // undone, and later ones go with it.
    const auto first = std::ranges::lower_bound(all, scope, {}, &Memory::scope);
    if (first == all.end()) continue;
    if (const auto* whole = document_.find<Repeating>(id)) {
      const std::vector<Definition::Seen> now = whole->getSeen();
      const Slots none;
      // Leads the index back from the present slots to the remembered ones, place by place. Where
      // one side has fewer places, the empty list stands in.
      for (std::size_t i = 0; i < std::max(now.size(), first->seen.size()); ++i)
        enlist(id, i < now.size() ? now[i].slots : none, i < first->seen.size() ? first->seen[i].slots : none);
      std::vector<ElementId>& changed = changed_[id.get_IntegerValue()];
      changed.insert(changed.end(), first->changed.begin(), first->changed.end());
      for (const Definition::Seen& seen : first->seen)  // an edit that was renewed only in that scope
        for (int i = 0; i < std::min(seen.slots.size(), int(seen.stamps.size())); ++i)
          if (const Element* e = document_.find(seen.slots[i].id); e && e->changedAt() != seen.stamps[std::size_t(i)])
            changed.push_back(e->id());
      // Moved out only here, after the loops above have read it.
      whole->returnTo(std::move(first->seen));
      open(id);
    }
    all.erase(first, all.end());
  }
}

// What is new has to know its members before somebody edits them. Thousands may wait that know theirs.
std::vector<ElementId> Repeated::hold(bool) {
  std::vector<ElementId> fresh, failed;
  // Entries that have been closed or renewed since are no longer in open_ and are passed over.
  for (const auto& entry : std::exchange(opened_, {}))
    if (const auto* whole = document_.find<Repeating>(entry.second);
        whole && !whole->knowsItsMembers() && open_.contains(entry))
      fresh.push_back(entry.second);
  // Conformed in a pass of its own, since this may open more wholes; these are left for the next
  // call.
  for (const ElementId id : fresh) {
    conform(id, failed);
    close(id);
  }
  return failed;
}

}  // namespace Vantrel::Engine
