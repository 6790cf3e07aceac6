/*
 * Keeps for each instance a list of who refers to it by which relation, newest first. The lists
 * run through one vector: an entry holds the index of the next, 0 ends a list, and released
 * entries form a free list of the same kind. drop() searches from the head, and a list that proves
 * long gets a hash index, which add() and drop() then keep in step.
 */
#include "ifc/store/referrers.h"
#include <unordered_map>
#include "ifc/store/store.h"

namespace ifc {

static constexpr std::size_t mostSearched = 64;  // entries of a list, from its head

struct Referrers::LongList {
  struct Key {
    const Instance* from;
    std::uint32_t relation;
    bool operator==(const Key&) const = default;
  };
  struct Hash {
    std::size_t operator()(const Key& k) const {
      return (reinterpret_cast<std::uintptr_t>(k.from) + k.relation) * 0x9E3779B97F4A7C15 >> 16;
    }
  };
  std::unordered_map<Key, std::vector<std::uint32_t>, Hash> entries;  // the newest last
  std::size_t live = 0, dropped = 0;
};

struct Referrers::LongLists : std::unordered_map<const Instance*, LongList> {};

void Referrers::clear() {
  // Entry 0 is never handed out, so that 0 can mean none.
  entries_.assign(1, {});
  free_ = 0;
  delete std::exchange(long_, nullptr);
}

void Referrers::release(std::uint32_t entry) {
  entries_[entry] = {nullptr, free_, 0};
  free_ = entry;
}

void Referrers::add(Instance& to, Instance& from, std::uint32_t relation) {
  std::uint32_t entry = free_;
  if (entry) {
    free_ = entries_[entry].next;
  } else {
    entry = entries_.size();
    entries_.emplace_back();
  }
  entries_[entry] = {&from, to.referrers, relation};
  to.referrers = entry;
  LongList* const list = findLong(to);
  if (!list) return;
  try {
    list->entries[{&from, relation}].push_back(entry);
    ++list->live;
  } catch (const std::bad_alloc&) {
    // The entry is linked already; an index that lacks it must go, or drop() would not find it.
    long_->erase(&to);  // it is made anew when somebody needs it
  }
}

void Referrers::drop(Instance& to, const Instance& from, std::uint32_t relation) {
  if (LongList* const list = findLong(to)) return dropFromLong(*list, to, from, relation);
  std::size_t steps = 0;
  for (std::uint32_t* at = &to.referrers; *at; at = &entries_[*at].next) {
    const Entry entry = entries_[*at];
    if (entry.from == &from && entry.relation == relation) {
      release(std::exchange(*at, entry.next));
      return;
    }
    // Tries to build the index just once, at step 64; if memory is short, the search goes on.
    if (++steps != mostSearched) continue;
    if (LongList* const list = index(to)) return dropFromLong(*list, to, from, relation);
  }
}

Referrers::LongList* Referrers::findLong(const Instance& to) {
  if (!long_) return nullptr;
  const auto found = long_->find(&to);
  return found == long_->end() ? nullptr : &found->second;
}

Referrers::LongList* Referrers::index(Instance& to) try {
  LongList list;
  std::vector<std::uint32_t> newestFirst;
  for (std::uint32_t e = to.referrers; e; e = entries_[e].next)
    if (entries_[e].from) newestFirst.push_back(e);
    else ++list.dropped;
  // Goes from the oldest to the newest, so the newest ends up last, as add() leaves it.
  for (; !newestFirst.empty(); newestFirst.pop_back(), ++list.live) {
    const Entry& entry = entries_[newestFirst.back()];
    list.entries[{entry.from, entry.relation}].push_back(newestFirst.back());
  }
  if (!long_) long_ = new LongLists;
  return &long_->emplace(&to, std::move(list)).first->second;
} catch (const std::bad_alloc&) { return nullptr; }

// An entry in the middle cannot be taken out of a list that is linked one way. It stays as an empty one, until
// there are more of them than others.
void Referrers::dropFromLong(LongList& list, Instance& to, const Instance& from, std::uint32_t relation) {
  const auto found = list.entries.find({&from, relation});
  if (found == list.entries.end()) return;
  // The newest one with this key, the same that a search from the head would meet first.
  entries_[found->second.back()].from = nullptr;
  found->second.pop_back();
  if (found->second.empty()) list.entries.erase(found);
  // From 100 live ones and none dropped, the 51st drop sweeps the list (51 > 49); as 49 is below
  // 64, the index then goes too.
  if (++list.dropped <= --list.live) return;
  for (std::uint32_t* at = &to.referrers; *at;)
    if (entries_[*at].from) at = &entries_[*at].next;
    else release(std::exchange(*at, entries_[*at].next));
  list.dropped = 0;
  // list is destroyed here, so nothing may use it afterwards.
  if (list.live < mostSearched) long_->erase(&to);
}

}  // namespace ifc
