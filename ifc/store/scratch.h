// A file for what has no room in memory: records that this process alone writes, finds again and reads.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ifc {

// Doing: "opening", "writing" or "reading".
void reportScratch(std::string_view doing, const std::string& path = {}, const std::string& detail = {});

class Scratch {
  std::string path_;   // as it was given
  std::string place_;  // the same wherever the program goes
  int file_ = -1;
  std::uint64_t size_ = 0;
  // Records that belong together lie near each other, so what was read is kept in blocks, each at its place.
  static constexpr std::size_t blockSize = 1 << 14;
  struct Block {
    std::uint64_t number = UINT64_MAX;
    std::string bytes;
  };
  Block& placeOf(std::uint64_t number) { return blocks_[number % blocks_.size()]; }
  std::vector<Block> blocks_ = std::vector<Block>(64);
  std::string record_;  // one that does not lie in one block
  mutable bool full_ = false;
public:
  // It is made anew, as files/ownFile.h says, and removed at the end. Null: a file without a name.
  explicit Scratch(const char* path);
  Scratch(const Scratch&) = delete;
  Scratch& operator=(const Scratch&) = delete;
  ~Scratch();

  bool isOpen() const { return file_ >= 0; }
  const std::string& path() const { return path_; }
  std::string folder() const;
  std::uint64_t size() const { return size_; }

  bool append(std::string_view records);      // false: nothing of it counts
  std::uint64_t reserve(std::size_t length);  // at the end, for what is written later
  bool write(std::string_view records, std::uint64_t position);
  void reportFull() const;  // once, also for the others in its folder
  bool clear();
  // The bytes from a position on, as many as there are; valid until the next call.
  std::string_view read(std::uint64_t position, std::size_t length);
};

// Memory that the system can take for others, because it has a file without a name behind it: but for the first of it,
// which is spared that.
class FileBacking {
  bool tryToAttach(void* begin, std::size_t bytes);

  struct Part {
    void* begin;
    std::size_t bytes;
  };
  const Scratch* beside_;
  std::uint64_t spared_;
  int file_ = -1;
  std::uint64_t asked_ = 0, size_ = 0;
  std::vector<Part> parts_;
public:
  FileBacking(const Scratch* beside, std::uint64_t spared) : beside_(beside), spared_(spared) {}
  FileBacking(const FileBacking&) = delete;
  FileBacking& operator=(const FileBacking&) = delete;
  ~FileBacking();

  bool attach(void* begin, std::size_t bytes);  // to mapped memory; false: that stays as it was
  void releasePages();                          // all of it, until it is touched again
  void clear();                                 // once it is unmapped
};

}  // namespace ifc
