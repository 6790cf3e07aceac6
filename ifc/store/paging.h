// Models larger than their memory: instances whose values lie in a scratch file until they are asked for.
#pragma once
#include <cstdint>
#include <queue>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "ifc/store/memory.h"
#include "ifc/store/scratch.h"

namespace ifc {

struct Instance;
union Slot;
class Store;

class Paging {
  static constexpr std::size_t instanceSize = 24;  // with the word that leads to the values
  struct Present {
    std::uint32_t stamp;  // when it was last looked at: it may have been used since
    Instance* instance;
    bool operator<(const Present& other) const { return stamp > other.stamp; }
  };

  void count(Instance&);  // its values are in memory from now on
  bool send(std::string& records, std::vector<Instance*>& leaving);
  void release(Instance&);

  Store& store_;
  Scratch scratch_;
  FileBacking backing_;
  Memory instances_, lent_;
  std::uint64_t lower_, upper_;  // 0 after an error: then all stay
  std::uint64_t bytes_ = 0;
  std::priority_queue<Present> present_;  // whose values could leave, the one used longest ago first
  bool lost_ = false;
public:
  // Above the upper limit of bytes, as Instance::GetMemSize counts them, the values that were used longest ago leave
  // until no more than the lower limit are there.
  Paging(Store&, const char* path, std::uint64_t lower, std::uint64_t upper);

  const Scratch& scratch() const { return scratch_; }
  bool hasLost() const { return lost_; }
  std::uint64_t bytes() const { return bytes_; }

  // Instances stay where they are. Their values lie elsewhere, behind a word that says where they are in the file.
  Instance& makePlaceholder(std::uint32_t number);
  void fill(Instance&, std::span<const Slot> values);
  Instance* at(std::uint64_t position) const { return static_cast<Instance*>(instances_.at(position, instanceSize)); }
  std::uint64_t positionOf(const Instance* i) const { return instances_.positionOf(i); }
  Memory& lent() { return lent_; }  // for what else grows with their number and is seldom looked at

  void arrived(Instance&);  // its values count from now on, and may leave with others
  void changed(Instance&, std::uint64_t sizeBefore);
  void bringBack(Instance&);
  void makeRoom(std::uint64_t most, const Instance* kept = nullptr);
  void releasePages() { backing_.releasePages(); }  // of these and the instances, until they are touched again
  void clear();
};

}  // namespace ifc
