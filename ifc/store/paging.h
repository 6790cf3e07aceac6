// Models larger than their memory: instances whose values lie in a scratch file until they are asked for. Those of
// records that are read are on their way there from the beginning.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <queue>
#include <span>
#include <string>
#include <vector>
#include "ifc/store/memory.h"
#include "ifc/store/pending.h"
#include "ifc/store/scratch.h"

class IfcInstance;

namespace ifc {

struct Instance;
union Slot;
class Store;

class Paging {
  static constexpr std::size_t instanceSize = 24;  // with the word that leads to the values
  static constexpr std::size_t roomSize = 1 << 16;
  struct Present {
    std::uint32_t stamp;  // when it was last looked at: it may have been used since
    Instance* instance;
    bool operator<(const Present& other) const { return stamp > other.stamp; }
  };
  struct Queue : std::priority_queue<Present> {
    void askForRoom() { ifc::askForRoom(c); }
  };
  struct Looked;  // the values that somebody looks at

  void count(Instance&);  // its values are in memory from now on
  struct Leaving;
  void choose(std::uint64_t most, const Instance* kept, Leaving&);
  bool send(Records&, std::vector<Instance*>& leaving);
  void release(Instance&);
  bool read(const Instance&, Slot* values, Memory&);
  void stop();  // paging: what is in memory stays there

  Store& store_;
  Scratch scratch_;
  std::uint64_t lower_, upper_;  // 0 after an error: then all stay
  FileBacking backing_;
  Memory instances_, lent_;
  std::uint64_t bytes_ = 0;
  Queue present_;                // whose values could leave, the one used longest ago first
  Instance* awaited_ = nullptr;  // its values may lie in the room for records still
  Pending pending_;
  const std::unique_ptr<std::byte[]> room_ = std::make_unique<std::byte[]>(roomSize);  // of the record being read
  const std::unique_ptr<Looked> looked_;
  std::array<std::uintptr_t, 64> touchedPages_{};  // of instances: the last ones
  std::size_t touchedCount_ = 0;                   // since they were released
  bool lost_ = false;
public:
  // Above the upper limit of bytes, as Instance::GetMemSize counts them, the values that were used longest ago leave
  // until no more than the lower limit are there.
  Paging(Store&, const char* path, std::uint64_t lower, std::uint64_t upper);
  ~Paging();

  const Scratch& scratch() const { return scratch_; }
  bool hasLost() const { return lost_; }
  std::uint64_t bytes() const { return bytes_; }

  // Instances stay where they are. Their values lie elsewhere, behind a word that says where they are in the file.
  Instance& makePlaceholder(std::uint32_t number);
  void fill(Instance&, std::span<const Slot> values);
  Instance* at(std::uint64_t position) const { return static_cast<Instance*>(instances_.at(position, instanceSize)); }
  std::uint64_t positionOf(const Instance* i) const { return instances_.positionOf(i); }
  Memory& lent() { return lent_; }  // for what else grows with their number and is seldom looked at

  void await(Instance& i) { awaited_ = &i; }
  void arrived(Instance&);      // its values count from now on, and may leave with others
  void arrivedRead(Instance&);  // likewise; they were made in the room for records
  std::span<std::byte> room() const { return {room_.get(), roomSize}; }

  static bool hasValues(const Instance&);
  // One that was read and has no values of its own yet: whether its record has left, and what it counts.
  static bool isPending(const Instance&);
  bool hasLeft(const Instance&) const;
  std::uint64_t pendingSize(const Instance&);

  void changed(Instance&, std::uint64_t sizeBefore);
  void bringBack(Instance&);
  Slot* look(Instance&);  // at the values of one that has none of its own, and gets none; until the next look
  void makeRoom(std::uint64_t most, const Instance* kept = nullptr);
  void touched(const IfcInstance&);                 // by whoever goes over many: few pages of them stay in memory
  void releasePages() { backing_.releasePages(); }  // of these and the instances, until they are touched again
  void trim() { pending_.trim(); }
  void clear();
};

}  // namespace ifc
