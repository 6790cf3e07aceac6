// Who refers to an instance, and by which relation. The inverse attributes are answered from this.
#pragma once
#include <cstdint>
#include <utility>
#include <vector>
#include "ifc/store/memory.h"

namespace ifc {

struct Instance;

// Each instance has a list, the newest entry first, and an entry for every place that refers to it: an instance
// that names it twice stands there twice. One context of a large model is named by a hundred thousand others.
class Referrers {
  struct Entry {
    Instance* from;                // null: dropped from a long list, and still in it
    std::uint32_t next, relation;  // 0: the last
  };
  struct LongList;   // finds the entries of one that is too long to search
  struct LongLists;  // by instance

  void release(std::uint32_t entry);
  LongList* index(Instance& to);  // null when there is no memory for it
  LongList* findLong(const Instance& to);
  void dropFromLong(LongList&, Instance& to, const Instance& from, std::uint32_t relation);

  std::vector<Entry, Pages<Entry>> entries_;  // by number; 0 is none
  std::uint32_t free_ = 0;
  LongLists* long_ = nullptr;  // none until one is edited
public:
  Referrers() : entries_(1) {}
  Referrers(const Referrers&) = delete;
  Referrers& operator=(const Referrers&) = delete;
  ~Referrers() { clear(); }

  void expect(std::size_t entries) { entries_.reserve(entries); }
  void askForRoom(std::size_t entries) { ifc::askForRoom(entries_, entries); }  // so many can be added without fail
  void add(Instance& to, Instance& from, std::uint32_t relation);
  void drop(Instance& to, const Instance& from, std::uint32_t relation);  // the newest such entry, if any
  void clear();

  // Calls f with every instance and relation, the newest first.
  template<class F> void each(std::uint32_t newest, F&& f) const {
    for (std::uint32_t e = newest; e; e = entries_[e].next)
      if (entries_[e].from) f(*entries_[e].from, entries_[e].relation);
  }
  // Drops the entries whose relation is not wanted, from a list that nobody has edited yet.
  template<class F> void filter(std::uint32_t& newest, F&& wanted) {
    for (std::uint32_t* at = &newest; *at;)
      if (wanted(entries_[*at].relation)) at = &entries_[*at].next;
      else release(std::exchange(*at, entries_[*at].next));
  }
  std::size_t count() const { return entries_.size() - 1; }
};

}  // namespace ifc
