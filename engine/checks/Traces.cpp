/*
 * Finds groups of elements whose traces overlap, without comparing each pair in the document.
 * changed only notes ids; meeting calls update, which turns them into sorted entries, then
 * standingAt collects who is in a place and group sweeps along their stretches. Entries are mere
 * hints that may be outdated, so elements are looked up and traced again before they count.
 */
#include "engine/checks/Traces.h"
#include "engine/options/Stay.h"
#include "foundation/hash.h"

namespace Vantrel::Engine {

std::uint64_t placeOf(std::initializer_list<std::int64_t> numbers) {
  std::uint64_t place = 0;
  for (const std::int64_t n : numbers) place = mixed(place, std::uint64_t(n));
  return place;
}

// --- who stands where

static std::uint64_t firstEntry(std::uint64_t place) { return place << 32; }

void Traces::list(const Element& e, Entries& entries) const {
  if (const std::optional<Trace> trace = traceOf(e))
    entries.push_back(firstEntry(trace->place) | std::uint32_t(e.id().get_IntegerValue()));
}

void Traces::changed(const Element& e) {
  // Before the first reading no notes are needed, as readAll walks through everything. Too many
  // notes lead back to that state and are thrown away.
  if (limit_ == 0) return;
  changed_.push_back(e.id());
  if (changed_.size() > limit_) limit_ = 0, changed_ = {};
}

void Traces::readAll() {
  entries_.clear();
  latest_.clear();
  changed_.clear();
  std::size_t read = 0;  // a tower has few levels: thousands of other changes are no reason to walk through it again
  document_.elements().each([&](const Element& e) { list(e, entries_), ++read; });
  std::sort(entries_.begin(), entries_.end());
  limit_ = entries_.size() + read + 1000;
}

static void join(std::vector<std::uint64_t>& all, const std::vector<std::uint64_t>& more) {
  // An offset, not an iterator, since insert may move the storage. Both lists must be sorted
  // already.
  const auto known = std::ptrdiff_t(all.size());
  all.insert(all.end(), more.begin(), more.end());
  std::inplace_merge(all.begin(), all.begin() + known, all.end());
  all.erase(std::unique(all.begin(), all.end()), all.end());
}

void Traces::update() {
  if (limit_ == 0 || entries_.size() + latest_.size() + changed_.size() > limit_) return readAll();
  Entries more;
  for (const ElementId id : std::exchange(changed_, {}))
    if (const Element* e = document_.find(id)) list(*e, more);
  if (more.empty()) return;
  std::sort(more.begin(), more.end());
  join(latest_, more);
  // Keeps the costly merge rare: with 10000 entries, 100 latest ones still wait, and the 101st
  // brings them over.
  if (latest_.size() * latest_.size() > entries_.size()) join(entries_, std::exchange(latest_, {}));
}

// --- who meets

struct Traces::Standing {
  Trace trace;
  const Element* element;
};

// Each once, by ascending ids.
std::vector<Traces::Standing> Traces::standingAt(std::uint64_t place) const {
  Ids ids;
  for (const Entries* entries : {&entries_, &latest_})
    for (auto entry = std::lower_bound(entries->begin(), entries->end(), firstEntry(place));
         entry != entries->end() && *entry >> 32 == (place & 0xffffffff); ++entry)
      ids.push_back(ElementId(int(*entry & 0xffffffff)));
  // An element may have entries in both lists, or several from earlier changes.
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  // Entries hold half a place, so the whole one is compared here; this also drops those that have
  // moved away.
  std::vector<Standing> standing;
  for (const ElementId id : ids)
    if (const Element* e = document_.find(id))
      if (const std::optional<Trace> trace = traceOf(*e); trace && trace->place == place)
        standing.push_back({*trace, e});
  return standing;
}

// Walks along the stretches, and keeps those that the next ones may still meet.
void Traces::group(std::vector<Standing>& standing, Groups& groups) const {
  // Stable, so that equal starts stay in order of their ids. Open points into this vector, which
  // must not change from here on.
  std::stable_sort(standing.begin(), standing.end(),
                   [](const Standing& a, const Standing& b) { return a.trace.from < b.trace.from; });
  constexpr std::size_t none = -1;
  struct Open {
    const Standing* standing;
    std::size_t group;  // none: it has met nobody yet
  };
  std::vector<Open> open;
  Groups found;
  for (const Standing& s : standing) {
    // Starts only ascend, so what ends here can meet nobody later. Touching is not meeting: 0 to 5
    // and 5 to 9 stay apart.
    std::erase_if(open, [&](const Open& o) { return o.standing->trace.to <= s.trace.from; });
    std::size_t own = none;
    bool covered = false;
    for (auto& [other, group] : open) {
      if (!s.trace.meets(other->trace) || !coexist(document_, Stay::of(*s.element), Stay::of(*other->element)))
        continue;
      if (group == none) {
        group = found.size();
        found.push_back({other->element->id()});
      }
      // Several open ones may share a group; as the newest member is last, looking at the back
      // prevents doubles.
      if (found[group].back() != s.element->id()) found[group].push_back(s.element->id());
      if (own == none) own = group;
      // With the same stay and a stretch inside the other's, whoever meets this one later meets
      // the other too, so it need not stay open: 2 to 4 within 0 to 10, for example.
      covered = other->trace.covers(s.trace) && Stay::of(*s.element) == Stay::of(*other->element);
      if (covered) break;
    }
    if (!covered) open.push_back({&s, own});
  }
  for (Ids& ids : found) {
    std::sort(ids.begin(), ids.end());
    groups.push_back(std::move(ids));
  }
}

Traces::Groups Traces::meeting(Ids ids) {
  // The binary search below needs them sorted.
  if (!std::is_sorted(ids.begin(), ids.end())) std::sort(ids.begin(), ids.end());
  std::vector<std::uint64_t> places;
  for (const ElementId id : ids)
    if (const Element* e = document_.find(id))
      if (const std::optional<Trace> trace = traceOf(*e)) places.push_back(trace->place);
  std::sort(places.begin(), places.end());
  places.erase(std::unique(places.begin(), places.end()), places.end());
  if (places.empty()) return {};
  update();
  Groups groups;
  for (const std::uint64_t place : places)
    if (std::vector<Standing> standing = standingAt(place); standing.size() > 1) group(standing, groups);
  // Others in the same place may form groups of their own, which nobody has asked about.
  std::erase_if(groups, [&](const Ids& group) {
    return std::none_of(group.begin(), group.end(),
                        [&](ElementId id) { return std::binary_search(ids.begin(), ids.end(), id); });
  });
  std::sort(groups.begin(), groups.end());
  return groups;
}

Traces::Groups Traces::meeting() {
  update();
  // Outdated and repeated ids do no harm: the other meeting looks each up again and takes each
  // place once.
  Ids all;
  for (const Entries* entries : {&entries_, &latest_})
    for (const std::uint64_t entry : *entries) all.push_back(ElementId(int(entry & 0xffffffff)));
  return meeting(std::move(all));
}

}  // namespace Vantrel::Engine
